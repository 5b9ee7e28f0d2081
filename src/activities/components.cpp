#include "activities/components.h"

#include "activities/activity_entrance.h"
#include "activities/collect/collect_info_bar.h"
#include "activities/collect/collect_popups.h"
#include "activities/event_tips.h"
#include "activities/jungle_quest/quest_popups.h"
#include "activities/merge/area_board.h"
#include "activities/merge/board_popup.h"
#include "activities/merge/dig_board.h"
#include "activities/merge/generators.h"
#include "activities/merge/merge_chart.h"
#include "activities/merge/merge_entrance.h"
#include "activities/merge/merge_offers.h"
#include "activities/merge/merge_popups.h"
#include "activities/merge/stage_board.h"
#include "activities/pass/pass_entrance.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "activities/pinball/pinball_entrance.h"
#include "activities/pinball/pinball_main_popup.h"
#include "activities/pinball/pinball_popups.h"
#include "activities/pinball/pinball_score_effects.h"
#include "activities/race/race_entrance.h"
#include "activities/race/race_main_controller.h"
#include "activities/race/race_popups.h"
#include "activities/race/race_strip.h"
#include "activities/temple_run/temple_run_entrance.h"
#include "activities/temple_run/temple_run_popups.h"
#include "activities/tiers/multi_tier_popup.h"
#include "activities/weekly_quest/weekly_quest_popups.h"
#include "activities/win_streak/win_streak_cell.h"
#include "activities/win_streak/win_streak_entrance.h"
#include "activities/win_streak/win_streak_popups.h"
#include "foundation/add_components.h"

void registerActivityComponents() {
  addComponents<ActivityEntranceBase, ActivityEntranceLock, CommonPreShowEntrance, BattlePassRewardTipController,
                BattlePassTextTipController, BattlePassRewardAnim>();
  // the hunt for keys
  addComponents<CollectActivityInfoController, CollectRewardEffect, CollectActivityWinController,
                CollectActivityDetailController, CollectActivityDetailItem, CollectActivityRewardController,
                CollectActivityFlyItem, DoubleRewardInfoController>();
  // the pass
  addComponents<BattlePassEntranceController, BattlePassMainController, BattlePassCellController,
                BattlePassBonusCellController, BattlePassNameItem, BattlePassSpecialItem, BattlePassDesController,
                BattlePassStartController, BattlePassBuyController, BattlePassPurchaseOverController,
                BattlePassEndController, BattlePassPurchaseRewardController, BattlePassUnClaimedRewardController,
                BattlePassBonusClaimController, BattlePassLevelBottom>();
  // the chain of parcels
  addComponents<MultiTierMainPopup, MultiTierOneCell, MultiTierEntrance>();
  // the merge boards
  addComponents<MergeMainPopupController, MergeOneItem, MergeLockedCreatorItem, MergeItemHand, MergeOnePackage,
                MergeScrollProcess, MergeOneProcessImg, MergeGuide, MergeGetNewItemController,
                MergeUnClaimedRewardController, MergeNextStagePopup, MergeRetrieveItem, MergeChartController,
                MergeChartCell, MergeChartCellItem, MergeEntrance, MergeAreaEntrance, MergeCreator1, MergeCreator1Item,
                MergeCreator1Bubble, MergeCreator1Ratio, MergeCreator2, MergeAreaLock>();
  addComponents<MergeMainPopupSubStage, MergeOneItemSubStage, MergeScrollProcessSubStage>();
  addComponents<MergeMainPopupSubArea, MergeOneArea, MergeOneProcessImgSubArea, MergeScrollProcessSubArea>();
  addComponents<MergeMultiTierMainController, MergeMultiTierEntrance, MergePassMainController, MergePassCell,
                MergePassCellItem, MergePassEntrance>();
  addComponents<MergeOneItemSubDig, FireworksFlyAnim, DigProgress, DigRakes, CollectionRewardTab,
                CollectionMainPopupController, MergeBoxPopupController, MergeDigEntrence>();
  // pinball
  addComponents<PinballEntrance, PinballOfferEntrance, PinballMainPopupController, PinballScorePrompt,
                PinballScoreFloat, PinballOfferPopup, PinballBoxPopupController, PinballRewardTipsController,
                PinballGuide, PinballTest>();
  addComponents<Pinball, PinballSpring, PinballGameStartTrigger, CircularObstacle, PinballScore, PinballCircleScore,
                PinballDownScore, SyncColliderToRect>();
  // rivals
  addComponents<RaceEntranceController, RaceMainController, RaceStartController, RaceSearchController,
                RaceRewardController, RaceRewardTipsController, RaceRankRewardTipController, RaceLevelBottom>();
  addComponents<TempleRunEntranceController, TempleRunStartController, TempleRunMainController, TempleRunMainRankCell,
                TempleRunScroll, TempleRunRewardController>();
  addComponents<QuestActivityEntranceController, QuestActivityStartController, QuestActivityMainController,
                QuestActivityFinishController, QuestActivityFailedController, QuestActivityEndController,
                QuestActivityGuideController, QuestActivityTipController>();
  addComponents<WeeklyQuestEntranceController, WeeklyQuestController, WeeklyQuestCell, WeeklyQuestScroll,
                WeeklyQuestRewardController, WeeklyQuestRewardTipController>();
  // the winning streak
  addComponents<WinStreakEntrance, WinStreakMainPopupController, WinStreakOneCellController, WinStreakCloud,
                WinStreakStartPopupController, WinStreakFinishPopupController, WinStreakFailConfirmPopupController>();
}
