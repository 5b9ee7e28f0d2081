/*
 * Sits between a level in play and the player's taps: it shows what the level has to offer and
 * passes button presses on to the boosters and the ways out. The node lists are parallel, and
 * slotOf turns an item type into the index into them, so one routine, refreshSlot, can serve the
 * four boosters. The private on... handlers keep the screen current by redrawing just the part
 * that a change concerns. The give-up warnings also read their keys and merge pieces from here,
 * through hud().
 */
#pragma once

#include <array>
#include <deque>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer.h"
#include "engine/text/label.h"
#include "engine/time/timers.h"
#include "foundation/event_keys.h"
#include "foundation/item.h"
#include "foundation/singleton.h"
#include "ui/widgets/coin_controller.h"

// The name is enough here, because the header holds a Ref to the bar and calls nothing on it.
class GameUIScrollBar;

/// The screen over a level: its name and progress, the four boosters, the ways out.
class GameUIController : public SingletonOnce<GameUIController>, public ClickHandler {
 public:
  using Nodes = std::vector<Ref<Object>>;
  using Action = std::function<void()>;

  // --- from the template; lists have one entry for each booster: drill, hammer, broom, rocket ---
  Ref<Object> levelNode, topLeftNode, topRightNode, bottomNode, bottomLeftNode, boosterRoot;
  Ref<Label> levelLabel, timeLabel;
  Ref<Image> hardIcon;
  Nodes itemNodeList, lockNode, markNode, boosterImgNodes, itemAddNodeList, itemCountNodeList, freeNode, adBtnNode;
  std::vector<Ref<CanvasGroup>> itemCanvasGroupList;
  std::vector<Ref<Label>> unlockLabel, itemLabelList;
  Ref<Object> boosterTipNode;
  Ref<Image> boosterIcon;
  Ref<Label> boosterNameLabel, boosterDescLabel;
  Ref<Label> text_screw, keyCountLabel, mergeCountLabel;
  Ref<Object> keyNode, keyTarget, mergeNode;
  Ref<Image> mergeIcon, mergeAnim;
  Ref<CoinController> coinController;
  Ref<GameUIScrollBar> gameUIScrollBar;
  Ref<Object> boxNode, supportNode, collectNode;  ///< places that the level's layout keeps free
  // Pairs a string with a reference to the member, so that the visitor can look the node up by
  // name and fill the member. The string is the link to the template: rename a member freely, but
  // keep its string unless the template changes with it. A new member needs its own entry, or the
  // visitor does not reach it.
  template <class F>
  void fields(F& f) {
    f("levelNode", levelNode), f("topLeftNode", topLeftNode), f("topRightNode", topRightNode);
    f("bottomNode", bottomNode), f("bottomLeftNode", bottomLeftNode), f("boosterRoot", boosterRoot);
    f("levelLabel", levelLabel), f("timeLabel", timeLabel), f("hardIcon", hardIcon);
    f("itemNodeList", itemNodeList), f("lockNode", lockNode), f("markNode", markNode);
    f("boosterImgNodes", boosterImgNodes), f("itemAddNodeList", itemAddNodeList);
    f("itemCountNodeList", itemCountNodeList), f("freeNode", freeNode), f("adBtnNode", adBtnNode);
    f("itemCanvasGroupList", itemCanvasGroupList), f("unlockLabel", unlockLabel), f("itemLabelList", itemLabelList);
    f("boosterTipNode", boosterTipNode), f("boosterIcon", boosterIcon), f("boosterNameLabel", boosterNameLabel);
    f("boosterDescLabel", boosterDescLabel), f("text_screw", text_screw), f("keyCountLabel", keyCountLabel);
    f("mergeCountLabel", mergeCountLabel), f("keyNode", keyNode), f("keyTarget", keyTarget), f("mergeNode", mergeNode);
    f("mergeIcon", mergeIcon), f("mergeAnim", mergeAnim), f("coinController", coinController);
    f("gameUIScrollBar", gameUIScrollBar), f("boxNode", boxNode), f("supportNode", supportNode);
    f("collectNode", collectNode);
  }
  // Gives button handlers a name to be found by, in the same way as the fields. A handler without
  // an entry can still be called from code, but not by its name.
  template <class F>
  void methods(F& f) {
    f("onClickAddHole", &GameUIController::onClickAddHole), f("onClickHammer", &GameUIController::onClickHammer);
    f("onClickCleaner", &GameUIController::onClickCleaner), f("onClickRocket", &GameUIController::onClickRocket);
    f("onClickSetting", &GameUIController::onClickSetting), f("onClickRetry", &GameUIController::onClickRetry);
    f("onClickShop", &GameUIController::onClickShop);
  }
  static int slotOf(ItemType itemType);
  // The slot goes into the list without a bounds check, and size_t would turn a negative slot into
  // a huge index. Pass a type that has a slot, once the list is filled.
  Ref<Object> getItemNode(ItemType itemType) const { return itemNodeList[size_t(slotOf(itemType))]; }

  ItemType useBoosterType = ItemType::None;  ///< the one that is aimed
  bool isTeaching = false;                   ///< a lesson uses a booster: its bar stays in sight

  void show(bool show);
  void adaptUI();
  void refreshLevel();
  void showInGameCheckQueue();
  void checkOfferNext();

  // --- boosters ---
  void RefreshBooster(ItemType itemType, bool anim = false);
  // The unnamed flag has no effect: a caller may pass it or not, and the slot is redrawn in the
  // same way.
  void refreshAddHoleCount(bool = false) { refreshSlot(ItemType::AddHole); }
  void refreshCleanerCount(bool = false) { refreshSlot(ItemType::Cleaner); }
  void ShowBoosterTip(ItemType itemType);
  void HideBoosterTip();
  void onClickAddHole();
  void onClickHammer();
  void onClickCleaner();
  void onClickRocket() {}
  void BoosterSupple(ItemType itemType);
  void spendHammer();
  void GuideBooster(const Ref<Object>& node, const std::string& text, int index, Action callback);

  // --- other buttons ---
  void onClickSetting();
  void onClickRetry();
  void onClickShop();
  void debugWin();

  // --- what is gathered in the level ---
  void AddKeyCount();
  void SetKeyCount(int count);
  // The give-up warnings ask for this number and not for the shown one, so a key in flight already
  // counts as something to lose.
  int GetKeyCount() const;  ///< also those that still fly to the counter
  void InitShowMerge();
  void RecoverMerge();
  void CollectMergePiece(int mergeId, glm::vec3 position);
  // Holds one id for each piece, with repeats: 7, 3, 7 stands for two pieces of 7 and one of 3,
  // and the give-up warnings count it that way. It is a reference, so copy the list if it has to
  // outlast a change.
  const std::vector<int>& GetMergeCollect() const;
  void refreshScrewCount();

  void refreshTime() {}

  void created() override;
  void update() override;
  void clicked(const PointerEvent& event) override;

  // --- not called by this game, but open to whoever builds on it ---
  void refreshHammerCount(bool = false) { refreshSlot(ItemType::Hammer); }
  void refreshRocketCount(bool = false) { refreshSlot(ItemType::Rocket); }
  // Levels have no clock.
  void PauseTimer() {}
  void ResumeTimer() {}
  void AddGameTime(int) {}
  void StartTimer() {}

 private:
  // Left incomplete on purpose of the interface: boosterOf returns a reference, so the layout can
  // change without a change to this header.
  struct Booster;
  static const Booster& boosterOf(ItemType itemType);
  void keepToolsUntilSeen(double covered = 0);
  void refreshSlot(ItemType itemType);
  void checkGuide();
  void checkQuestFail();
  void checkRemoveAds();
  void teachDrill();
  void teachHammer();
  void teachBroom();
  bool mayUse(ItemType itemType) const;
  void keepTool(ItemType itemType) const;
  void putHammerAway();
  void useSupplied(ItemType itemType);
  void SetMergeIcon(int mergeId);
  void onItemChanged(const ItemChangeParam& change);
  // A change in the screws concerns the Cleaner slot alone, while a move redraws AddHole as well.
  void onScrewChanged() { refreshCleanerCount(); }
  void onLevelMoved() { refreshAddHoleCount(), refreshCleanerCount(); }  ///< they may be needed no more, or again
  void onScrewBoxUp() { refreshScrewCount(); }
  void onEnterGameMain() { _canPause = true; }

  std::deque<Action> inGameCheckQueue;
  Timer _untilToolsSeen, _stillTapsPlay;
  // The class is merely named here. A shared_ptr may hold an incomplete type, as its deleter is
  // fixed where the object is made. Resetting the pointer gives up this screen's share in the
  // reward.
  std::shared_ptr<class OwedReward> _owedHammer;  ///< an ad has paid for it, and it is aimed
  int _keyCount = 0;                              ///< as it is shown
  bool _canPause = false;                         ///< not while the game still loads
};

// Dereferences the instance without a check, so the screen must exist when this is called. Code
// that may run without a level has to find that out first.
inline GameUIController& hud() { return *GameUIController::Instance(); }
