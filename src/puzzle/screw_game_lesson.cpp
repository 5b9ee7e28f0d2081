// The lesson of level 1: tap a screw, turn the toy, go on.

#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screens/game_ui_scroll_bar.h"
#include "puzzle/screw.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "rules/level_times.h"
#include "ui/guide/ui_guider.h"

/// The bars come while the lesson's bubble goes.
void ScrewGame::showHud(bool show) {
  constexpr double BubbleGoes = 0.2, Seconds = 0.4;
  for (const Ref<Object>& node :
       {Ref<Object>(&hud().gameUIScrollBar->object()), hud().boosterRoot, hud().topLeftNode, hud().topRightNode}) {
    // Bars that are already in the wanted state are left alone, so a second call doesn't restart
    // their fade. One that comes back starts invisible and is fully there after 0.2 + 0.4 = 0.6
    // seconds.
    if (node->isActive() == show) continue;
    node->setActive(show);
    if (!show) continue;
    CanvasGroup* group = node->get<CanvasGroup>();
    group->alpha = 0;
    fadeGroup(group, 1, Seconds).delay(BubbleGoes);
  }
}

void ScrewGame::showGuideText(const char* key) {
  glm::vec2 place = glm::vec2(hud().boosterRoot->position()) * 100.0f;
  if (DeviceHelper::Instance()->IsPad()) place *= Constants::PadScale;
  UIGuider::Instance().getOrCreateDialogGuide()->Show(LocaleManager::L(key), place, false, 0, {});
}

void ScrewGame::CheckGuide() {
  _guideStep = 0;
  if (_play.setting().level != 1 || GuideUtil::IsGuideFinished(GuideStep::GuideNewBee)) return;
  showHud(false);
  after(this, 0.5, [this] {
    // `ScrewLevel::created` names the screws by their id, so this is the fifth in the toy's order.
    // Without it, `EndGuide` brings the bars back instead of leaving them hidden.
    Ref<Screw> first = _screwLevel ? _screwLevel->GetScrewByName("screw_4") : nullptr;
    if (!first) return EndGuide();
    showGuideText("guide_desc_1");
    UIGuider::Instance().GetOrCreateArrowGuide()->Show(glm::vec3(TargetToUIPos(first->object()), 0), true);
    // Set only once the arrow is shown; a screw taken earlier doesn't move the lesson on.
    _guideStep = 1;
  });
}

/// The first screw is on its way. Nothing more is said until it has landed.
void ScrewGame::GuideRotateScreen() {
  UIGuider::Instance().Hide();
  _guideStep = 2;
  after(this, LevelTimes::Flight, [this] {
    // The step may have changed during the flight, for instance through a win, and then the hint
    // must not appear.
    if (_guideStep == 2) showHowToTurn();
  });
}

void ScrewGame::showHowToTurn() {
  if (auto hint = ResManager::Instance()->LoadScenePrefab("Guide", "GuideRotate3D")) {
    _rotateGo = &instantiate(*hint, levelNode.get());
    // Swings to 10 degrees, across to -10 and back to 0 in two seconds, without end; `GuideText`
    // or `EndGuide` has to destroy it.
    sequence(_rotateGo)
        .append(turnLocal(_rotateGo, {0, 10, 0}, 0.5).ease(linear))
        .append(turnLocal(_rotateGo, {0, -10, 0}, 1).ease(linear))
        .append(turnLocal(_rotateGo, {0, 0, 0}, 0.5).ease(linear))
        .loops(Forever);
  }
  showGuideText("guide_desc_2");
}

void ScrewGame::GuideText() {
  // Answers only while the turning is being taught, so repeated calls are harmless.
  if (_guideStep != 2) return;
  showGuideText("guide_desc_3");
  destroy(_rotateGo);
  _guideStep = 3;
}

void ScrewGame::CheckNextGuide() {
  // Only the first screw matters; later ones find the step at 2 or 3.
  if (_guideStep == 1) GuideRotateScreen();
}

void ScrewGame::EndGuide() {
  // A win calls this on any level, but only level 1 may end the lesson. There it is marked as
  // finished even if no step was showing.
  if (_play.setting().level != 1) return;
  UIGuider::Instance().Hide();
  destroy(_rotateGo);
  _guideStep = 0;
  showHud(true);
  GuideUtil::SetGuideFinished(GuideStep::GuideNewBee);
}
