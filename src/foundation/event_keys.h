/*
 * Binds each event name to the type of its record, so the bus can carry records as untyped
 * pointers and still hand back the right type. TriggerEvent passes the address of the record as
 * const void*, and the listener's wrapper casts it back to the Record of the key it was registered
 * with. That cast is unchecked, so it holds only while one text stands for one record type. Names
 * must therefore be unique here and among the keys that other records declare for themselves, as
 * PlayerCreated does. Adding an event takes a constant in EventKeys and, if it carries something,
 * a declared record.
 */
#pragma once

/// What an event is called on the bus.
struct EventName {
  // Only the pointer is kept, so the text must outlive the key; string literals do. The bus looks
  // events up by these characters, not by the address, so two keys with equal text share one list
  // of listeners. It must not be null, since the lookup reads it as a string.
  const char* text;
};

/// The name of an event together with the record that travels with it, so that whoever sends or hears another one is
/// stopped by the compiler. Without a record the name says it all.
template <class Record = void>
struct EventKey : EventName {
  // Being explicit, it keeps a bare string from turning into a key by itself, so the record type
  // is always stated. Record is used nowhere in the body: keys differ in type alone and convert to
  // the plain EventName that the bus stores under.
  constexpr explicit EventKey(const char* text) : EventName{text} {}
};

// Declarations are enough, because a key never holds a record or needs its size. The definitions
// can't be included here: event_params.h includes event_manager.h, which includes this header, and
// that would close a circle. Whoever builds a record or reads its fields needs the full
// definition.
struct ActivityParam;
struct AutoCheckMsg;
struct BlockInvalid;
struct CommonIntParam;
struct CommonStringParam;
struct DoScrewOut;
struct IEventParam;
struct ItemChangeParam;
struct LevelWin;
struct MergeCreateNewItemEvent;
struct MergeDigItemDigUsedUpEvent;
struct MergeGetNewItemEvent;
struct MergeRefreshItemEvent;
struct MergeShowItemRewardEvent;
struct MultiTierUnlock;
struct PinballColliderTrigger;
struct PinballTestStart;
struct PurchaseEventParam;
struct QuestDataChanged;
struct RefreshCommand;
struct ScrewStatusChangedEventParam;
struct ScrollScaleChange;
struct ScrollScaleChangeWithPinch;
struct UIPopupCountChangedEvent;
struct UpdateWinStreakWinData;

/// Names of the events that travel on the bus.
struct EventKeys {
  // Static constexpr members are implicitly inline, so any number of sources may include this
  // header without a separate definition. A key without a record is fired with the key alone, and
  // its listeners are called with a null pointer that their wrappers ignore.
  static constexpr EventKey<> LoadAdOver{"LoadAdOver"};
  static constexpr EventKey<> LanguageChanged{"LanguageChanged"};
  static constexpr EventKey<> RemoveAd{"RemoveAd"};
  // The three purchase keys share a record type but not a list: a listener that wants more than
  // one of these moments must register under each.
  static constexpr EventKey<::PurchaseEventParam> OnPurchaseFinish{"OnPurchaseFinish"};
  static constexpr EventKey<::PurchaseEventParam> OnPurchaseSuccess{"OnPurchaseSuccess"};
  static constexpr EventKey<::PurchaseEventParam> OnPurchaseAnimOver{"OnPurchaseAnimOver"};
  static constexpr EventKey<::CommonStringParam> OnRestoreResult{"OnRestoreResult"};
  static constexpr EventKey<> OnStoreUpdate{"OnStoreUpdate"};
  static constexpr EventKey<> MoneyChanged{"MoneyChanged"};
  // A listener that has no use for the record may register a method without parameters, since the
  // key also converts to EventName. The sender has no such choice: a key with a record can't be
  // fired without one.
  static constexpr EventKey<::ItemChangeParam> ItemChanged{"ItemChanged"};
  static constexpr EventKey<> LevelChanged{"LevelChanged"};
  static constexpr EventKey<> EnergyChanged{"EnergyChanged"};
  static constexpr EventKey<> RefreshCollectActivity{"RefreshCollectActivity"};
  static constexpr EventKey<> CollectActivityChanged{"CollectActivityChanged"};
  static constexpr EventKey<> JoinActivity{"JoinActivity"};
  static constexpr EventKey<> CreateNewActivity{"CreateNewActivity"};
  static constexpr EventKey<::CommonStringParam> BattlePassBuyOver{"BattlePassBuyOver"};
  static constexpr EventKey<> UnlockSlotPermanent{"UnlockSlotPermanent"};
  static constexpr EventKey<> AvatarChanged{"AvatarChanged"};
  static constexpr EventKey<> RankUpdate{"RankUpdate"};
  // ActivityParam travels under four keys and has no field that tells which one was fired. A
  // method registered under several of them can't tell them apart, so use one method for each
  // where the difference matters.
  static constexpr EventKey<::ActivityParam> ActivityValueChanged{"ActivityValueChanged"};
  static constexpr EventKey<> RefreshRank{"RefreshRank"};
  static constexpr EventKey<::ActivityParam> ActivityStatusChanged{"ActivityStatusChanged"};
  // The leading :: is needed wherever constant and record have the same name. Without it the name
  // would mean the record before this declaration and the constant after it, which the language
  // forbids within one class.
  static constexpr EventKey<::QuestDataChanged> QuestDataChanged{"QuestDataChanged"};
  static constexpr EventKey<> DailyWheelSpin{"DailyWheelSpin"};
  static constexpr EventKey<> DailyWheelShowBubble{"DailyWheelShowBubble"};
  static constexpr EventKey<> RemoveAdsPop{"RemoveAdsPop"};
  static constexpr EventKey<> DailyBonusRefresh{"DailyBonusRefresh"};
  static constexpr EventKey<> LevelTest{"LevelTest"};
  static constexpr EventKey<> ServerTimeUpdate{"ServerTimeUpdate"};
  static constexpr EventKey<> EnterGameMain{"EnterGameMain"};
  static constexpr EventKey<> EliminateBlock{"EliminateBlock"};
  static constexpr EventKey<> EliminateKeyBlock{"EliminateKeyBlock"};
  static constexpr EventKey<> EliminateShearBlock{"EliminateShearBlock"};
  static constexpr EventKey<> RemoveConnect{"RemoveConnect"};
  static constexpr EventKey<::ActivityParam> ActivityExpired{"ActivityExpired"};
  static constexpr EventKey<::ActivityParam> ActivityProgressChange{"ActivityProgressChange"};
  static constexpr EventKey<> RefreshBattlePassRedDot{"RefreshBattlePassRedDot"};
  static constexpr EventKey<> HideBattlePassOpen{"HideBattlePassOpen"};
  static constexpr EventKey<> ActivityFinished{"ActivityFinished"};
  static constexpr EventKey<> PiggyBankChanged{"PiggyBankChanged"};
  static constexpr EventKey<> ReviveJump{"ReviveJump"};
  static constexpr EventKey<> RewardedAdInfoUpdate{"RewardedAdInfoUpdate"};
  static constexpr EventKey<> DailyRewardChange{"DailyRewardChange"};
  static constexpr EventKey<> SubscriptionSuccess{"SubscriptionSuccess"};
  static constexpr EventKey<> ResetTempleRunLastBet{"ResetTempleRunLastBet"};
  static constexpr EventKey<> ScrewBoxUp{"ScrewBoxUp"};
  static constexpr EventKey<::ScrollScaleChange> ScrollScaleChange{"ScrollScaleChange"};
  static constexpr EventKey<::ScrollScaleChangeWithPinch> ScrollScaleChangeWithPinch{"ScrollScaleChangeWithPinch"};
  static constexpr EventKey<::BlockInvalid> BlockInvalid{"BlockInvalid"};
  // Same record as BlockInvalid but a different text, so firing one does not reach the listeners
  // of the other.
  static constexpr EventKey<::BlockInvalid> BlockInvalidOnly{"BlockInvalidOnly"};
  static constexpr EventKey<> BlockRecalculation{"BlockRecalculation"};
  // Carries nothing, although a record of the same name exists: the key's type decides what
  // travels, and here a listener can't receive an id.
  static constexpr EventKey<> UpdateScrewPreferenceValue{"UpdateScrewPreferenceValue"};
  static constexpr EventKey<::ScrewStatusChangedEventParam> ScrewStatusChanged{"ScrewStatusChanged"};
  static constexpr EventKey<> PreferenceValueComplete{"PreferenceValueComplete"};
  static constexpr EventKey<> DebugShowHideAnalysis{"DebugShowHideAnalysis"};
  static constexpr EventKey<> RefreshPreferenceText{"RefreshPreferenceText"};
  static constexpr EventKey<> ScrewChanged{"ScrewChanged"};
  static constexpr EventKey<::DoScrewOut> DoScrewOut{"DoScrewOut"};
  // The text differs from the constant's name. The bus knows this event as "AddBoxOrRevive", so
  // search for both when tracing it, and don't give that text to another key.
  static constexpr EventKey<> AutoAddBoxOrRevive{"AddBoxOrRevive"};
  static constexpr EventKey<> ReviveSucc{"ReviveSucc"};
  // Typed with the base record, so a sender may pass any record derived from IEventParam. A
  // listener receives const IEventParam& and must cast to reach the fields; the base has a virtual
  // destructor, so dynamic_cast can check what really came.
  static constexpr EventKey<::IEventParam> AutoPlaySwitch{"AutoPlaySwitch"};
  static constexpr EventKey<> RaceMainPopupRefreshUI{"RaceMainPopupRefreshUI"};
  static constexpr EventKey<> RaceCloseEntrance{"RaceCloseEntrance"};
  static constexpr EventKey<> ChangeName{"ChangeName"};
  static constexpr EventKey<::UpdateWinStreakWinData> UpdateWinStreakWinData{"UpdateWinStreakWinData"};
  static constexpr EventKey<> RefreshMultiTierMainPopup{"RefreshMultiTierMainPopup"};
  // Here too the text on the bus, "AutoCheckWrongMsg", is not the constant's name.
  static constexpr EventKey<::AutoCheckMsg> AutoCheckMsg{"AutoCheckWrongMsg"};
  static constexpr EventKey<::MultiTierUnlock> MultiTierUnlock{"MultiTierUnlock"};
  static constexpr EventKey<::PinballColliderTrigger> PinballColliderTrigger{"PinballColliderTrigger"};
  static constexpr EventKey<::PinballTestStart> PinballTestStart{"PinballTestStart"};
  static constexpr EventKey<> PinballRefreshBall{"PinballRefreshBall"};
  static constexpr EventKey<::LevelWin> LevelWin{"LevelWin"};
  static constexpr EventKey<> LevelFail{"LevelFail"};
  static constexpr EventKey<> LevelRevive{"LevelRevive"};
  static constexpr EventKey<::RefreshCommand> RefreshCommand{"RefreshCommand"};
  // Without the :: this would find the constant MultiTierUnlock declared above instead of the
  // record.
  static constexpr EventKey<::MultiTierUnlock> MergeMultiTierUnlock{"MergeMultiTierUnlock"};
  static constexpr EventKey<> MergeMultiTierClose{"MergeMultiTierClose"};
  static constexpr EventKey<> MergePassClose{"MergePassClose"};
  static constexpr EventKey<> MergeMainClose{"MergeMainClose"};
  static constexpr EventKey<::MergeRefreshItemEvent> MergeRefreshItemEvent{"MergeRefreshItemEvent"};
  static constexpr EventKey<::MergeCreateNewItemEvent> MergeCreateNewItemEvent{"MergeCreateNewItemEvent"};
  static constexpr EventKey<> MergeItemLevelUpEvent{"MergeItemLevelUpEvent"};
  static constexpr EventKey<::MergeShowItemRewardEvent> MergeShowItemRewardEvent{"MergeShowItemRewardEvent"};
  static constexpr EventKey<> MergeOneItemSelectedEvent{"MergeOneItemSelectedEvent"};
  static constexpr EventKey<::MergeGetNewItemEvent> MergeGetNewItemEvent{"MergeGetNewItemEvent"};
  // Fired without a record, so the offsetCount and itemId of the record of that name don't reach
  // its listeners.
  static constexpr EventKey<> MergeRefreshPackgeVisibleEvent{"MergeRefreshPackgeVisibleEvent"};
  static constexpr EventKey<> MergeEnterNextStageEvent{"MergeEnterNextStageEvent"};
  static constexpr EventKey<::UIPopupCountChangedEvent> UIPopupCountChangedEvent{"UIPopupCountChangedEvent"};
  static constexpr EventKey<> EnterGameUI{"EnterGameUI"};
  static constexpr EventKey<> EnterHomeUI{"EnterHomeUI"};
  static constexpr EventKey<> PreShowDataUpdated{"PreShowDataUpdated"};
  static constexpr EventKey<> ActivityIconUpdate{"ActivityIconUpdate"};
  static constexpr EventKey<> MergeDigAddPoints{"MergeDigAddPoints"};
  static constexpr EventKey<> MergeDigChangeRakeAmount{"MergeDigChangeRakeAmount"};
  static constexpr EventKey<::MergeDigItemDigUsedUpEvent> MergeDigItemDigUsedUp{"MergeDigItemDigUsedUp"};
  static constexpr EventKey<::CommonIntParam> MergeDigItemTip{"MergeDigItemTip"};
  static constexpr EventKey<> MergeItemFreezeToFree{"MergeItemFreezeToFree"};
};
