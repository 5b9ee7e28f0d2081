/*
 * Jumps into a chosen level by answering system screens from a script, marking four guides
 * finished and pressing play once the main screen is entered.
 */
#include "game/try_level.h"

#include "engine/system_screen/system_screen.h"
#include "foundation/event_manager.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "profile/profile_manager.h"
#include "ui/guide/ui_guider.h"

void tryLevel(int level) {
  scriptSystemScreens([](const std::string& name) { return name == "consent" ? "accept" : "watch"; });
  ProfileManager::Instance().setCurLevel(level);
  for (GuideStep step : {GuideStep::GuideNewBee, GuideStep::GuideDrill, GuideStep::GuideHammer, GuideStep::GuideBroom})
    GuideUtil::SetGuideFinished(step);
  EventManager::Instance().AddListener(EventKeys::EnterGameMain, []() {
    // The level is read again when the event comes; at level 1 nothing is pressed.
    if (ProfileManager::Instance().getCurLevel() > 1) GameController::Instance()->homeUIController->onClickPlay();
  });
}
