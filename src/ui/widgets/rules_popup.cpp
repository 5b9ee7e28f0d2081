/*
 * Fills the labels of a rules page from the texts given to createAndPopup(), then plays one
 * sequence that reveals its numbered pictures and ends by adding the button that closes it.
 */
#include "ui/widgets/rules_popup.h"

#include "engine/format/format.h"
#include "engine/text/label.h"
#include "foundation/device_helper.h"
#include "foundation/util.h"
#include "ui/core/ui_manager.h"

void RulesPopup::createAndPopup(const std::string& path, Texts texts) {
  if (UIManager::Instance()->ExistsUI<RulesPopup>()) return;  // a game that shows them by itself, and a quick finger
  UIPathHelper::setUIPath("RulesPopup", path);
  UIManager::Instance()->OpenPopup<RulesPopup>([&](RulesPopup& rules) { rules._texts = std::move(texts); });
}

void RulesPopup::Open() {
  constexpr float OnTablets = 0.75f;
  UIPopupBase::Open();
  if (DeviceHelper::Instance()->IsPad()) object().setLocalScale(OnTablets);
  for (const auto& [place, text] : _texts)
    if (Object* label = object().find(place)) label->get<Label>()->setText(text);
  Sequence story = CreateSequence();
  // The numbers must run on without a gap: the first one not found ends the loop, and the tip
  // before it counts as the last.
  for (int i = 1; Object* tip = object().find(format("tip{0}", i)); ++i) {
    tip->setActive(false);
    const bool isLast = !object().find(format("tip{0}", i + 1));
    // Four tips wait 0.2, 0.3, 0.3 and 0.5 seconds; a single one waits 0.2, as the first case
    // wins.
    const double pause = i == 1 ? 0.2 : isLast ? 0.5 : 0.3;
    story.wait(pause).call([tip = Ref(tip)] {
      tip->setActive(true);
      Util::popupAnim(tip);
    });
  }
  story.call([this] { addScreenButton(object()).onClick.add([self = Ref(this)] { self->Close(); }); });
}
