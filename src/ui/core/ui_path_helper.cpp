#include "engine/format/format.h"
#include "engine/lifetime/world_value.h"
#include "ui/core/ui_manager.h"

namespace {

struct Folder {
  const char* name;
  std::vector<std::pair<const char*, const char*>> templates;  // by class
};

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
    {"Activity",
     {{"RewardTipController", "CommonRewardTip"},
      {"CollectActivityRewardController", "CollectActivityRewardPopup"},
      {"CollectActivityDetailController", "CollectActivityDetailPop"},
      {"CollectActivityWinController", "CollectActivityWinPopup"},
      {"DoubleRewardInfoController", "DoubleRewardInfo"}}},
    {"OfferRemoveAds", {{"RemoveAdsController", "RemoveAdsPop"}}},
    {"OfferRookie", {{"FirstPurchaseController", "FirstPurchase"}}},
    {"OfferCombo", {{"OfferComboController", "OfferComboPopup"}}},
    {"OfferAddSlot", {{"OfferAddSlotController", "OfferAddSlotPopup"}}},
    {"OfferSpecial", {{"OfferSpecialController", "OfferSpecialPopup"}}},
    {"RaceActivity",
     {{"RaceMainController", "RacePopup"},
      {"RaceStartController", "RaceStartPopup"},
      {"RaceRankRewardTipController", "RaceRankRewardTip"},
      {"RaceRewardController", "RaceRewardPopup"},
      {"RaceSearchController", "RaceSearchPopup"},
      {"RaceRewardTipsController", "RaceRewardTips"}}},
    {"DailyWheel", {{"DailyWheelController", "DailyWheelPop"}}},
    {"Avatar",
     {{"AvatarController", "AvatarPop"},
      {"ChangeNameController", "ChangeNamePop"},
      {"GuideChangeNameController", "GuideChangeNamePop"}}},
    {"QuestActivity",
     {{"QuestActivityMainController", "QuestMainPopup"},
      {"QuestActivityInfoController", "QuestInfoPopup"},
      {"QuestActivityStartController", "QuestStartPopup"},
      {"QuestActivityFailedController", "QuestFailedPopup"},
      {"QuestActivityFinishController", "QuestFinishPopup"},
      {"QuestActivityTipController", "QuestTip"},
      {"QuestActivityGuideController", "QuestGuidePop"},
      {"QuestActivityEndController", "QuestEndPopup"}}},
    {"PassActivity",
     {{"BattlePassBonusClaimController", "BonusClaimPop"},
      {"BattlePassBuyController", "BattlePassBuyPopup"},
      {"BattlePassDesController", "DesPopup"},
      {"BattlePassMainController", "BattlePassMainPopup"},
      {"BattlePassTextTipController", "BattlePassTextTip"},
      {"BattlePassEndController", "BattlePassEndPopup"},
      {"BattlePassStartController", "BattlePassStartPopup"},
      {"BattlePassUnClaimedRewardController", "BattlePassUnClaimedPop"},
      {"BattlePassPurchaseOverController", "BattlePassPurchaseOverPop"},
      {"BattlePassPurchaseRewardController", "BattlePassPurchaseRewardPop"},
      {"BattlePassRewardTipController", "BattlePassRewardTip"}}},
    {"DailyBonus", {{"DailyBonusController", "DailyBonusPopup"}, {"DailyBonusRewardController", "DailyBonusReward"}}},
    {"PiggyBank", {{"PiggyBankController", "PiggyBankPopup"}}},
    {"DailyReward", {{"DailyRewardController", "DailyRewardPopup"}}},
    {"Subscription",
     {{"SubscriptionSuccessController", "SubscriptionSuccessPop"}, {"SubscriptionController", "SubscriptionPop"}}},
    {"TempleRunActivity",
     {{"TempleRunInfoController", "TempleRunInfoPopup"},
      {"TempleRunStartController", "TempleRunStartPopup"},
      {"TempleRunRewardController", "TempleRunRewardPopup"},
      {"TempleRunMainController", "TempleRunMainPopup"}}},
    {"WeeklyQuest",
     {{"WeeklyQuestController", "WeeklyQuestPopup"},
      {"WeeklyQuestInfoController", "WeeklyQuestInfoPopup"},
      {"WeeklyQuestRewardController", "WeeklyQuestRewardPopup"},
      {"WeeklyQuestRewardTipController", "WeeklyQuestRewardTip"},
      {"WeeklyQuestTipsController", "WeeklyQuestTips"}}},
    {"ActivityWinStreak",
     {{"WinStreakMainPopupController", "WinStreakMainPopup"},
      {"WinStreakStartPopupController", "WinStreakStartPopup"},
      {"WinStreakFinishPopupController", "WinStreakFinishPopup"},
      {"WinStreakFailConfirmPopupController", "WinStreakFailConfirmPopup"}}},
    {"ActivityMultiTier", {{"MultiTierMainPopup", "MultiTierMainPopup"}}},
    {"ActivityPinball",
     {{"PinballMainPopupController", "PinballMainPopup"},
      {"PinballInfoPopupController", "PinballInfoPopup"},
      {"PinballRewardTipsController", "PinballRewardTips"},
      {"PinballBoxPopupController", "PinballBoxPopup"},
      {"PinballOfferPopup", "PinballOfferPopup"}}},
    {"world_cup_offer", {{"WorldCupOfferController", "WorldCupOfferPopup"}}},
};

using Paths = std::map<std::string, std::string, std::less<>>;

Paths& uiPathDict() {
  static WorldValue<Paths> paths([] {
    Paths result;
    for (const Folder& folder : Folders) {
      for (auto [className, name] : folder.templates) result[className] = format("UI/{0}/{1}", folder.name, name);
    }
    return result;
  }());
  return paths;
}

}  // namespace

const std::string* UIPathHelper::GetUIPath(const std::string& uiCtrlName) {
  auto found = uiPathDict().find(uiCtrlName);
  return found == uiPathDict().end() ? nullptr : &found->second;
}

void UIPathHelper::setUIPath(const std::string& uiCtrlName, const std::string& path) {
  uiPathDict()[uiCtrlName] = path;
}

const Paths& UIPathHelper::all() { return uiPathDict(); }
