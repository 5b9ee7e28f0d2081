/*
 * Registers the parcel chain as a kind of event, naming its activity class, table, saved fields,
 * popup and components, and adds the check that opens it on the home screen.
 */
#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"
#include "activities/tiers/multi_tier_activity.h"
#include "activities/tiers/multi_tier_popup.h"

void MultiTierActivity::openActivityMain(Callback closed, const std::string&) {
  MultiTierMainPopup::createAndPopup(std::move(closed));
}

namespace {

void openOnceADay(EventHome&, HomeCheck::Next next) {
  MultiTierActivity* offer = MultiTierActivity::getActivity();
  // isNeedAutoPop stores the time of opening when it answers yes, so it is asked just once here.
  // No offer, or one that opened within the last day, is passed on as null.
  openOrGoOn(offer && offer->isNeedAutoPop() ? offer : nullptr, std::move(next));
}

}  // namespace

EventKind multiTierKind() {
  return {
      .type = ActivityType::MULTI_TIERS_PACK,
      .make = makeEvent<MultiTierActivity>,
      .table = {"multi_tiers_activity", "multi_tiers_activity", true},
      .remoteOpenLevel = {"multi_tier_offer_start_level", &MultiTierActivity::RemoteOpenLevel},
      .savedFields = {"tierIndex", "buyCounts"},
      .popupFolder = "ActivityMultiTier",
      .popups = {popup<MultiTierMainPopup>("MultiTierMainPopup")},
      .addComponents = addComponents<MultiTierOneCell, MultiTierEntrance>,
      .homeChecks = {{"checkShowMultiTierMainPopup", openOnceADay}},
      .checkEntry = [](EventEntryCheck& check) { check.requireWindows(); },
  };
}
