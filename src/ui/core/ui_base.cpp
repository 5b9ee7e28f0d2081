/*
 * Gives screens their plain way of showing, hiding and ending, and has two small helpers.
 * DestroySelf() stops the screen's sequences, reports to the manager and, unless the screen is
 * permanent, destroys the object and then gives back its bundle.
 */
#include "ui/core/ui_base.h"

#include "assets/res_manager.h"
#include "engine/canvas/image.h"
#include "engine/object/world.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "ui/core/ui_manager.h"

void UIBase::Show() { object().setActive(true); }
void UIBase::Hide() { object().setActive(false); }

void UIBase::Close() {
  Hide();
  DestroySelf();
}

void UIBase::DestroySelf() {
  if (object().isDoomed()) return;
  ClearSequence();
  object().setActive(false);
  UIManager::Instance()->OnUIClosed(*this, IsPermanent);
  if (IsPermanent) return;
  destroy(&object());
  if (!_loader.AssetName.empty()) ResManager::Instance()->UnloadAssetBundle(_loader.AssetName, true);
}

Sequence UIBase::CreateSequence() { return _sequenceList.emplace_back(sequence(this)); }

void UIBase::ClearSequence() {
  // The list is emptied first, so a callback set off by kill() can't change the list being walked.
  for (Sequence& running : std::exchange(_sequenceList, {})) running.kill();
}

Button& addScreenButton(Object& parent) {
  Object& cover = world().create("closeButton", &parent);
  // At twice the screen size it still covers everything when the parent sits off centre by up to
  // half a screen.
  cover.setAnchoring({.size = DeviceHelper::Instance()->getUIScreenSize() * 2.0f});
  Image& surface = cover.add<Image>();
  surface.setColour({0, 0, 0, 0});
  surface.takesHits = true;
  return cover.add<Button>();
}

void Delay::start() {
  object().setActive(false);
  after(this, delayTime, [this] { object().setActive(true); });
}
