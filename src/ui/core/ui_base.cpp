#include "ui/core/ui_base.h"

#include "engine/time/timers.h"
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
  for (Sequence& running : std::exchange(_sequenceList, {})) running.kill();
}

void Delay::start() {
  object().setActive(false);
  after(this, delayTime, [this] { object().setActive(true); });
}
