/*
 * Turns the name of a screen's class into the path of its template. The table lists the names by
 * folder; the first access flattens it into one map, which UIManager searches through GetUIPath
 * whenever it has to make a new instance. setUIPath writes into the same map, so a screen that
 * isn't in the table has to be entered there before it is first opened.
 */
#include "engine/format/format.h"
#include "engine/lifetime/world_value.h"
#include "ui/core/ui_manager.h"

namespace {

// One folder below "UI" with its screens. A new screen needs a pair here or a call of setUIPath,
// otherwise LoadUI returns null for it.
struct Folder {
  // Middle part of the path, spelled exactly as the folder is.
  const char* name;
  std::vector<std::pair<const char*, const char*>> templates;  // by class
};

/// Those of timed events stand with each event.
const Folder Folders[] = {
    {"Setting",
     {{"SettingController", "Setting"}, {"LocalePopupController", "LocalePopup"}, {"UpdateController", "UpdatePop"}}},
    {"Game",
     {{"GDPRPopController", "GDPRPopup"},
      {"PauseController", "PausePop"},
      {"NoNetWorkController", "NoNetworkPop"},
      {"OdrNoNetWorkController", "OdrNoNetworkPop"},
      {"ReviveController", "Revive"},
      {"NoticeController", "NoticePop"},
      {"StoreRewardController", "StoreRewardPopup"},
      {"TipsController", "Tips"},
      {"Tips2Controller", "Tips2"},
      {"BoosterSuppleController", "BoosterSupple"},
      {"EnergySuppleController", "EnergySupple"},
      {"RetryConfirmController", "RetryConfirmPop"},
      {"QuitConfirmController", "QuitConfirmPop"},
      {"LevelFailedController", "LevelFailed"},
      {"LevelCompleteController", "LevelComplete"},
      {"LikeusController", "LikeusPopup"},
      {"LikeusRewardController", "LikeusReward"},
      {"DifficultShowController", "DifficultShopPop"},
      {"BoosterUnlockController", "BoosterUnlockPop"},
      {"ElementUnlockController", "ElementUnlockPop"},
      {"GameVideoRewardController", "VideoRewardPopup"},
      {"VideoTimeRewardController", "VideoTimeRewardPopup"},
      {"EncourageOneTips", "EncourageOneTips"}}},
    {"Rateus", {{"RateusController", "Rateus"}, {"ContactUsController", "ContactUs"}}},
    {"Tips",
     {{"TipController", "Tips"},
      {"CoinFlyEffectController", "CoinFlyEffect"},
      {"CoinFlyEffectController2", "CoinFlyEffect2"},
      {"StarFlyEffectController", "StarFlyEffect"},
      {"ItemFlyEffectController", "ItemFlyEffect"},
      {"TextTipController", "CommonTextTip"},
      {"TextTip2Controller", "CommonTextTip2"},
      {"VipTipController", "VipTextTip"}}},
    {"Shop", {{"StorePopupController", "ShopPopup"}}},
    {"Guide",
     {{"GuideDialogController", "GuideDialog"},
      {"GuideArrowController", "GuideArrow"},
      {"GuideMaskController", "GuideMask"},
      {"GuideMaskWithTipController", "GuideMaskWithTip"},
      {"GuideDialog2Controller", "GuideDialog2"},
      {"GuideDialog3Controller", "GuideDialog3"}}},
    {"Common",
     {{"AdFreeCoinController", "AdFreeCoin"},
      {"BoxGetController", "BoxGet"},
      {"BoxController", "Box"},
      {"CommonRewardController", "CommonRewardPopup"}}},
    {"Loading", {{"LoadingController", "LoadingPop"}, {"LoadingLevelController", "LoadingLevelPop"}}},
    {"Activity", {{"RewardTipController", "CommonRewardTip"}}},
    {"OfferRemoveAds", {{"RemoveAdsController", "RemoveAdsPop"}}},
    {"OfferRookie", {{"FirstPurchaseController", "FirstPurchase"}}},
    {"OfferCombo", {{"OfferComboController", "OfferComboPopup"}}},
    {"OfferAddSlot", {{"OfferAddSlotController", "OfferAddSlotPopup"}}},
    {"OfferSpecial", {{"OfferSpecialController", "OfferSpecialPopup"}}},
    {"DailyWheel", {{"DailyWheelController", "DailyWheelPop"}}},
    {"Avatar",
     {{"AvatarController", "AvatarPop"},
      {"ChangeNameController", "ChangeNamePop"},
      {"GuideChangeNameController", "GuideChangeNamePop"}}},
    {"DailyBonus", {{"DailyBonusController", "DailyBonusPopup"}, {"DailyBonusRewardController", "DailyBonusReward"}}},
    {"PiggyBank", {{"PiggyBankController", "PiggyBankPopup"}}},
    {"DailyReward", {{"DailyRewardController", "DailyRewardPopup"}}},
    {"Subscription",
     {{"SubscriptionSuccessController", "SubscriptionSuccessPop"}, {"SubscriptionController", "SubscriptionPop"}}},
    {"WeeklyQuest", {{"WeeklyQuestTipsController", "WeeklyQuestTips"}}},
    {"world_cup_offer", {{"WorldCupOfferController", "WorldCupOfferPopup"}}},
};

using Paths = std::map<std::string, std::string, std::less<>>;

// Built by the lambda at the first call and shared by the three functions below. The reference is
// not const because setUIPath changes the map through it.
Paths& uiPathDict() {
  static WorldValue<Paths> paths([] {
    Paths result;
    for (const Folder& folder : Folders) {
      // NoticeController in "Game" becomes "UI/Game/NoticePop". The folder matters: TipsController
      // leads to "UI/Game/Tips", but TipController to "UI/Tips/Tips". A class listed twice would
      // keep the path of its later row.
      for (auto [className, name] : folder.templates) result[className] = format("UI/{0}/{1}", folder.name, name);
    }
    return result;
  }());
  return paths;
}

}  // namespace

// The name must match what `classNameOf` yields, letter for letter. An unknown one gives null,
// which the manager logs. The pointer leads into the map and survives new entries, but the text
// behind it changes if setUIPath is called for the same class.
const std::string* UIPathHelper::GetUIPath(const std::string& uiCtrlName) {
  auto found = uiPathDict().find(uiCtrlName);
  return found == uiPathDict().end() ? nullptr : &found->second;
}

// Adds a class or replaces its path. The path is stored as it comes, so it must be complete, in
// the form "UI/Folder/Template". Screens that already exist are not touched; the next one made
// from a template uses it.
void UIPathHelper::setUIPath(const std::string& uiCtrlName, const std::string& path) {
  uiPathDict()[uiCtrlName] = path;
}

// The live map, sorted by class name, and not a copy: entries added later show up in it too.
const Paths& UIPathHelper::all() { return uiPathDict(); }
