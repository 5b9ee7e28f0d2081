/*
 * Describes the hunt to the code that handles events in general: how to make it, where its config
 * lies, which fields are saved, and which popups, components and checks belong to it. The home
 * checks are steps that each receive `next` and pass it on, so the queue continues when the bar or
 * the popup is done.
 */
#include "activities/activity_type.h"
#include "activities/collect/collect_activity.h"
#include "activities/collect/collect_info_bar.h"
#include "activities/collect/collect_popups.h"
#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"

namespace {

using Next = HomeCheck::Next;

// The bar takes over `next` and runs it after the keys have been counted and any reward shown.
void showKeys(EventHome& home, Next next) { home.keyBar().collectTarget(std::move(next)); }

/// The hunt introduces itself once.
void introduce(EventHome&, Next next) {
  CollectActivity* hunt = CollectActivity::getActivity();
  // With no hunt, or one already introduced, the queue must still go on, so `next` is called here
  // directly.
  if (!hunt || hunt->getActivityData()->isShowCollectActivityWinPopup == 1) return next();
  // Marked and saved before the popup opens, so leaving the game while it is on screen does not
  // bring it back.
  hunt->getActivityData()->isShowCollectActivityWinPopup = 1;
  hunt->saveToLocal();
  CollectActivityWinController::createAndPopup(*hunt, std::move(next));
}

void checkEntry(EventEntryCheck& check) {
  check.requireWindows();
  // Keys are shown on the home screen, so the hunt may not open at a level below the one from
  // which players return there. With a return level of 10, an openLevel of 10 passes and 9 is
  // reported.
  const int64_t home = readInteger(check.table("game_config"), "return_home_unlock");
  check.require(readInteger(check.entry, "openLevel") >= home, "opens before players come home after a level");
  const std::string list = readText(check.entry, "collectReward");
  // The entry names its list of sections, and the list itself is in another table. A failed rule
  // does not end the check, so the sections are still gone through.
  const Json& sections = memberOf(check.table("collectReward"), list);
  check.require(!sections.empty(), "there is no list " + list + " in collectReward");
  for (const Json& section : sections) {
    check.require(readInteger(section, "collectCount") > 0 && memberOf(section, "item").is_object(),
                  "a section asks for nothing or pays nothing");
  }
}

}  // namespace

EventKind collectKind() {
  return {
      .type = ActivityType::COLLECT,
      .make = makeEvent<CollectActivity>,
      .table = {"collect_activity", "collect"},
      .remoteOpenLevel = {"key_collection_start_level", &CollectActivity::remoteOpenLevel},
      .savedFields = {"collectCount", "collectRewardIndex", "isShowCollectActivityWinPopup", "rewardListIndex"},
      .popupFolder = "Activity",
      .popups = {popup<CollectActivityRewardController>("CollectActivityRewardPopup"),
                 popup<CollectActivityDetailController>("CollectActivityDetailPop"),
                 popup<CollectActivityWinController>("CollectActivityWinPopup"),
                 popup<DoubleRewardInfoController>("DoubleRewardInfo")},
      .addComponents = addComponents<CollectActivityInfoController, CollectRewardEffect, CollectActivityDetailItem,
                                     CollectActivityFlyItem>,
      .icon = {.isShown = false},  // the home screen has a bar for it
      .homeChecks = {{"checkCollectInfoAtLogin", showKeys},
                     {"checkCollectInfo", showKeys},
                     {"checkCollectActivityUnlock", introduce}},
      .checkEntry = checkEntry,
  };
}
