/*
 * Describes the pass to the event system: its table, saved fields, popups, components and the
 * checks that run on the home screen. Each home check is handed a next step and either calls it or
 * passes it to the popup or lesson it starts, so that the chain goes on afterwards. The static
 * GuideBattlePass carries the lesson from the icon here into the main popup, which goes on with it
 * at 10.
 */
#include "activities/activity_entrance.h"
#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"
#include "activities/event_tips.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/pass/pass_entrance.h"
#include "activities/pass/pass_lesson.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "engine/time/timers.h"
#include "ui/core/touch_lock.h"
#include "ui/guide/ui_guider.h"

void BattlePassActivity::openActivityMain(Callback closed, const std::string&) {
  BattlePassMainController::createAndPopup(*this, std::move(closed), false);
}

namespace {

using Next = HomeCheck::Next;

// A finished pass takes the next step along into its popup; with none, the chain goes on at once.
void windUp(EventHome&, Next next) {
  BattlePassActivity* pass = BattlePassActivity::getFinishActivity();
  pass ? pass->showFinishPopup(std::move(next)) : next();
}

/// Points at the icon of the first pass that a player has, and leads on into it.
Routine showThePass(Ref<Object> icon, Next next) {
  {
    // The inner block ends this Lesson before the pass is opened, so the two don't overlap.
    const Lesson lesson;
    co_await quietly(seconds(0.5));
    co_await teachPass(icon, {"", 0, {0, 0}, {0, -1.5f}, {0, -40}});
  }
  // The pass is asked for again because the player may have taken a while over the lesson, and the
  // one found before it may no longer be current.
  openOrGoOn(BattlePassActivity::getBattlePassActivity(), std::move(next));
}

void introduceOrCelebrate(EventHome&, Next next) {
  BattlePassActivity* pass = BattlePassActivity::getBattlePassActivity();
  if (!pass) return next();
  // Status 1 lasts until the main popup opens and sets it to 2, so the start popup comes before a
  // purchase is celebrated.
  if (pass->getStatus() == 1) return BattlePassStartController::createAndPopup(*pass, std::move(next));
  BattlePassActivity::buyBattlePass == 1 ? BattlePassMainController::celebratePurchase(std::move(next)) : next();
}

void teachOrIntroduce(EventHome& home, Next next) {
  BattlePassActivity* pass = BattlePassActivity::getBattlePassActivity();
  const bool isNew = pass && pass->getStatus() == 1 && BattlePassActivity::GuideBattlePass == 1 &&
                     !GuideUtil::IsGuideFinished(GuideStep::GuideBattlePass);
  if (!isNew) return introduceOrCelebrate(home, std::move(next));
  // This is marked before the icon is looked up, so a later check doesn't begin the lesson again,
  // even if there was no icon to point at.
  GuideUtil::SetGuideFinished(GuideStep::GuideBattlePass);
  auto icon = home.getActivityEntrance(pass->getActivityId());
  if (!icon) return introduceOrCelebrate(home, std::move(next));
  // With 10 the main popup's entrance() continues with its own lessons once the keys have been
  // shown.
  BattlePassActivity::GuideBattlePass = 10;
  run(Ref(&home.screen()), showThePass(&icon->object(), std::move(next)));
}

void checkEntry(EventEntryCheck& check) {
  check.requireWindows(true);
  const Json& steps = memberOf(check.table("pass_rewards"), "rewards");
  // Key counts such as 0, 5, 12 pass, while 0, 5, 5 is refused. An empty list fails here too.
  check.require(!steps.empty() && EventEntryCheck::ascends(steps, "collectCount", -1),
                "each step needs more keys than the one before");
  // The test for an empty list stands first because front() needs an element. A first count of 0
  // puts a player without keys on step 0.
  check.require(!steps.empty() && readInteger(steps.front(), "collectCount") == 0,
                "the first step is there from the start");
}

}  // namespace

// The paid test reads passActive, which is also one of the saved fields, so the two names must
// stay the same. Of the three home checks, the first deals with a finished pass, the second can
// start the lesson, and the third goes straight to the introduction or the celebration.
EventKind passKind() {
  return {
      .type = ActivityType::BATTLE_PASS,
      .make = makeEvent<BattlePassActivity>,
      .table = {"pass", "pass", true},
      .remoteOpenLevel = {"pass_start_level", &BattlePassActivity::remoteOpenLevel},
      .savedFields = {"passActive", "collectCount", "lastCollectCount", "bonusBankCoins", "claimedFreeRewardIndexes",
                      "claimedPassRewardIndexes", "oldFrame"},
      .isPaid = [](const Json& run) { return readInteger(run, "passActive") > 0; },
      .popupFolder = "PassActivity",
      .popups = {popup<BattlePassBonusClaimController>("BonusClaimPop"),
                 popup<BattlePassBuyController>("BattlePassBuyPopup"), popup<BattlePassDesController>("DesPopup"),
                 popup<BattlePassMainController>("BattlePassMainPopup"),
                 popup<BattlePassTextTipController>("BattlePassTextTip"),
                 popup<BattlePassEndController>("BattlePassEndPopup"),
                 popup<BattlePassStartController>("BattlePassStartPopup"),
                 popup<BattlePassUnClaimedRewardController>("BattlePassUnClaimedPop"),
                 popup<BattlePassPurchaseOverController>("BattlePassPurchaseOverPop"),
                 popup<BattlePassPurchaseRewardController>("BattlePassPurchaseRewardPop"),
                 popup<BattlePassRewardTipController>("BattlePassRewardTip")},
      .addComponents =
          addComponents<BattlePassEntranceController, BattlePassCellController, BattlePassBonusCellController,
                        BattlePassNameItem, BattlePassSpecialItem, BattlePassLevelBottom, BattlePassRewardAnim>,
      .icon = {.place = 0, .isAnnouncedWithProgress = true},
      .leap = {.isShown = true, .onlyWithGain = true, .inTurn = true},
      .homeChecks = {{"checkBattlePassFinishAtLogin", windUp},
                     {"checkBattlePass", teachOrIntroduce},
                     {"checkBattlePassOnReturnHome", introduceOrCelebrate}},
      .checkEntry = checkEntry,
  };
}
