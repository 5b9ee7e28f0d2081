/*
 * Works out what leaving the level would cost in the running events, and fills the pictures and
 * sentences that say so. build() hides the nodes, lets collectTips gather the losses, words them,
 * and then looks at the battle pass. Its three flags tell the popup which panels have something to
 * say, and showOnly brings up one of them. anythingAtStake asks the same questions without
 * touching a node. The small helpers return 0 when their event is not running, so both paths need
 * just a comparison.
 */
#include "puzzle/screens/give_up_warnings.h"

#include "activities/collect/collect_activity.h"
#include "activities/jungle_quest/quest_activity.h"
#include "activities/merge/merge_popups.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/temple_run/temple_run_activity.h"
#include "activities/win_streak/win_streak_activity.h"
#include "assets/locale_manager.h"
#include "foundation/event_params.h"
#include "profile/profile_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "ui/core/popup_base.h"

namespace {

constexpr const char* Progress = "{0}/{1}";

/// A single item stands smaller than a chest.
void fit(const Ref<Object>& reward, bool isBox) {
  if (reward && !isBox) reward->setLocalScale(0.8f);
}

// A bet of 1 multiplies nothing, so callers treat a loss as real from 2 upwards.
int templeRunBet() {
  const TempleRunActivity* run = TempleRunActivity::getTempleRunActivity();
  return run && run->inCompetition() ? run->getBet() : 0;
}
/// The stone that a quest leads to, from 1; 0 while no quest is on.
int questLevel() {
  const QuestActivity* quest = QuestActivity::getQuestActivity();
  return quest && quest->inQuest() ? quest->getQuestLevel() + 1 : 0;
}
/// The wins in a row that end with this level, or 0.
int streakAtStake() {
  const WinStreakActivity* streak = WinStreakActivity::getActivity();
  const bool isAtStake = streak && streak->isFailConfirmPanelAvailable(ProfileManager::Instance().isLevelUnderWay());
  return isAtStake ? streak->model->curWinNum.get() : 0;
}
int keysOfLevel() { return hud().GetKeyCount(); }
const std::vector<int>& piecesOfLevel() { return hud().GetMergeCollect(); }

}  // namespace

void GiveUpWarnings::hideAll() {
  for (const Ref<Object>& node :
       {templeRunNode, questFailIcon, winStreakNode, collectNode, collectRoot, collectFull, passFullNode}) {
    if (node) node->setActive(false);
  }
}

// Null nodes are passed over, so a popup can do without some of these panels.
void GiveUpWarnings::showOnly(const Ref<Object>& panel) {
  for (const Ref<Object>& node : {collectRoot, collectFull, passFullNode}) {
    if (node) node->setActive(node == panel);
  }
  object().getInParents<UIPopupBase>()->listenOnceSeen();  // the button that has led here answers this as well
}

// The order of the checks is also a ranking: build() switches on the pictures of the first two
// tips, so a loss that is found later may show up in the general sentence alone.
std::vector<GiveUpWarnings::ActivityTip> GiveUpWarnings::collectTips(Scope scope, bool& withMerge) {
  std::vector<ActivityTip> tips;
  if (int bet = templeRunBet(); bet > 1) {
    templeRunLabel->setText(format("x{0}", bet));
    tips.push_back({LocaleManager::L(EnumTextKey::level_fail_confirm_temple), {templeRunNode}});
  }
  if (int level = questLevel(); level > 0) {
    questLabel->setText(format("{0}/7", level));
    tips.push_back({LocaleManager::LFormat(EnumTextKey::level_fail_confirm_jungle, level), {questFailIcon}});
  }
  // What follows concerns the streak and the goods of this level. Leaving here also keeps hud()
  // out of it, which needs the level's screen.
  if (scope == Scope::WithoutLevelGoods) return tips;

  if (int wins = streakAtStake(); wins > 0) {
    winStreakLabel->setText(std::to_string(wins));
    tips.push_back({LocaleManager::L(EnumTextKey::level_fail_confirm_win_streak), {winStreakNode}});
  }
  if (auto* hunt = CollectActivity::getActivity(); hunt && keysOfLevel() > 0) {
    collectLabel->setText(format("x{0}", keysOfLevel()));
    tips.push_back({LocaleManager::L(EnumTextKey::level_fail_confirm_collect), {collectNode}});
    const int target = hunt->getCollectMax();
    // With a count of 7, 3 keys from this level and a target of 10, the section is full. The label
    // then shows 10/10 even if the sum is higher.
    _collectEnough = hunt->getCollectLeftCount() + keysOfLevel() >= target;
    if (_collectEnough) {
      const std::vector<Item>& items = hunt->getCurrentSectionItem()->items;
      progressLabel->setText(format(Progress, target, target));
      fit(CollectActivity::createCollectRewardItem(items, *collectRewardNode), items.size() > 1);
    }
  }
  if (auto merge = MergeActivity::getActivity()) {
    std::vector<std::pair<int, int>> counts;  // pieces by id, in the order in which they came
    for (int id : piecesOfLevel()) {
      // Counts without sorting: 7, 3, 7 becomes (7, 2), (3, 1). The linear search suits the
      // handful of ids in a level.
      auto known = std::ranges::find(counts, id, &std::pair<int, int>::first);
      known == counts.end() ? void(counts.push_back({id, 1})) : void(++known->second);
    }
    for (auto [id, count] : counts) {
      MergeRetrieveItem::createOneItem(*merge, id, count, *collectContent);
      // This tip has no nodes to switch on, as its picture has just been put into collectContent.
      // Its phrase is not quoted either: withMerge makes build() choose the general sentence.
      tips.push_back({LocaleManager::L(EnumTextKey::level_fail_confirm_all), {}});
      withMerge = true;
    }
  }
  return tips;
}

void GiveUpWarnings::build(Scope scope) {
  hideAll();
  // The component may be built more than once, so results of an earlier run must not survive.
  _showCollect = _passEnough = _collectEnough = false;
  bool withMerge = false;
  std::vector<ActivityTip> tips = collectTips(scope, withMerge);
  _showCollect = !tips.empty();
  for (size_t i = 0; i < std::min<size_t>(tips.size(), 2); ++i) {
    for (const Ref<Object>& node : tips[i].activityObj) node->setActive(true);
  }
  // One or two losses are named in the sentence. From three on, or with merge pieces, a general
  // phrase takes their place.
  if (withMerge || tips.size() > 2) {
    collectTipLabel->setText(LocaleManager::L(EnumTextKey::level_fail_confirm_all));
  } else if (tips.size() == 2) {
    collectTipLabel->setText(
        LocaleManager::LFormat(EnumTextKey::revive_give_up_confirm2, tips[0].content, tips[1].content));
  } else if (tips.size() == 1) {
    collectTipLabel->setText(LocaleManager::LFormat(EnumTextKey::revive_give_up_confirm, tips[0].content));
  }
  // Three tips shrink the row to 0.8, four or more to 0.6; with fewer the scale is left as it is.
  if (collectContent && tips.size() > 2) collectContent->setLocalScale(tips.size() == 3 ? 0.8f : 0.6f);

  if (BattlePassActivity::passCollectEnough()) {
    _passEnough = true;
    const BattlePassActivity& pass = *BattlePassActivity::getBattlePassActivity();
    const PassStages::Step& step = pass.stages().steps[size_t(pass.getCurStage())];
    // The golden reward is shown if the pass is active and this step has one; otherwise the normal
    // reward stands in.
    const bool isGolden = pass.isPassActive() && !step.passReward.items.empty();
    const BattlePassRewardItem& reward = isGolden ? step.passReward : step.normalReward;
    passProgressLabel->setText(format(Progress, pass.getCurCollectMax(), pass.getCurCollectMax()));
    fit(BattlePassActivity::createPassRewardItem(reward, *passRewardNode), reward.boxRef > 0);
  }
}

// Uses the same thresholds as collectTips, plus the battle pass. Change both together, or a popup
// warns of nothing or stays silent about a loss. The events are asked before hud(), so without
// them the level's screen is not needed.
bool GiveUpWarnings::anythingAtStake() {
  return (CollectActivity::getActivity() && keysOfLevel() > 0) || questLevel() > 0 ||
         BattlePassActivity::passCollectEnough() || templeRunBet() > 1 || streakAtStake() > 0 ||
         (MergeActivity::getActivity() && !piecesOfLevel().empty());
}
