#pragma once

#include <deque>
#include <map>
#include <optional>

#include "activities/merge/board_item.h"
#include "activities/merge/merge_guide.h"
#include "activities/merge/package_button.h"
#include "activities/merge/progress_strip.h"
#include "foundation/event_keys.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/coin_controller.h"

/// The screen on which a merge event is played. `MergeActivity` changes the board and tells what happened; this shows
/// it: things fly in and out, rows open, new finds go into the album, and who hesitates gets a hint. Boards with areas
/// or stages derive from it. Everything about one subject stands in one file: board_popup.cpp: opening, cells, the
/// window over them; board_arrivals.cpp: what comes flying, the album, gifts; board_hints.cpp: hints and first steps.
class MergeMainPopupController : public UIPopupBase {
 public:
  static constexpr float CellSize = 104;

  // --- its parts, found by these names; a board may lack some ---
  Ref<Object> node_window, content_block, node_block_bg, node_item, poolNode;
  Ref<Animator> anim_book;
  Ref<Object> img_book, chartMark, guideProgressNode, guideBubbleNode, guideMoveNode, hero;
  Ref<Label> chartLabel, text_time, titleLabel;
  Ref<MergeItemHand> remindHand;
  Ref<MergeOnePackage> package;
  Ref<MergeScrollProcess> node_progress;
  std::shared_ptr<const Template> prefab_MergeOneItem;
  template <class F>
  void fields(F& f) {
    f("node_window", node_window), f("content_block", content_block), f("node_block_bg", node_block_bg);
    f("node_item", node_item), f("poolNode", poolNode), f("anim_book", anim_book), f("img_book", img_book);
    f("chartMark", chartMark), f("guideProgressNode", guideProgressNode, Presence::WhenSet);
    f("guideBubbleNode", guideBubbleNode, Presence::WhenSet), f("guideMoveNode", guideMoveNode, Presence::WhenSet);
    f("chartLabel", chartLabel), f("text_time", text_time);
    f("titleLabel", titleLabel), f("remindHand", remindHand), f("package", package);
    f("hero", hero), f("node_progress", node_progress, Presence::WhenSet);
    f("prefab_MergeOneItem", prefab_MergeOneItem);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickChart", &MergeMainPopupController::onClickChart),
        f("onClickInfo", &MergeMainPopupController::onClickInfo);
    f("OnBookAnimComplete", &MergeMainPopupController::OnBookAnimComplete);
  }

  /// Opens the board of the event that runs, whatever its kind; without one the callback runs at once.
  static void CreateAndPopup(std::function<void()> nextCallback = {});
  /// The board that is open now.
  static Ref<MergeMainPopupController> current() { return _current; }

  void created() override;
  void Open() override;
  void Close() override;
  void DestroySelf() override;
  void update() override;
  virtual void reduceOneSec();
  void onClickChart();
  void onClickInfo();

  // --- what the items need to know ---
  MergeActivity& activity() const { return *_act; }
  std::shared_ptr<const Sprite> pictureOf(int itemId) const { return _act->getMergeIcon(itemId); }
  Ref<MergeOneItem> CurTouchingItem;  ///< the one pressed, selected or merged into last
  Ref<MergeOneItem> heldItem;         ///< under a finger now
  bool IsTouching() const { return bool(heldItem); }
  bool IsScrolling = false;             ///< the board moves: nobody may touch its items
  bool ResetTouchingThreshold = false;  ///< the player did something: hints wait anew
  bool isPlayRakeAnim = false;
  void setRaking(bool raking);
  int NewItemCountFromDig() const { return _newItemCountFromDig; }

  // --- cells ---
  int columnOf(int index) const { return index % _act->board().GetCol(); }
  int rowOf(int index) const { return index / _act->board().GetCol(); }
  glm::vec3 cellPosition(int index) const;          ///< its middle, seen from `node_item`
  glm::vec3 getBlockPosWithIndex(int index) const;  ///< the same in the world
  int cellAt(glm::vec3 worldPoint) const;           ///< one that is in play, or -1

  // --- items ---
  Ref<MergeOneItem> viewOf(const MergeItemPointer& item) const;
  Ref<MergeOneItem> viewAt(int index) const { return viewOf(_act->board().GetVoWithIndex(index)); }
  std::vector<Ref<MergeOneItem>> views() const;
  MergeOneItem* showItem(const MergeItemPointer& item);
  void releaseMergeItem(MergeOneItem& view);
  /// Something was dropped on a cell: every item shows what became of it.
  void refreshItems(int targetIndex);
  void selectedAnother(const Ref<MergeOneItem>& item);
  virtual void onItemLevelUp();  ///< a merge has been shown
  void onFreezeToFree();

  /// A part that all boards share, as "EffectDrop".
  std::shared_ptr<const Template> sharedPart(const std::string& name);
  void spawnOneShotParticleEffect(const std::string& name, const Ref<Object>& parent);
  /// What is held or flies hangs here: above everything, and as large as on the board, which is smaller on a tablet.
  Object& air() const { return *object().find("page"); }
  /// The bar with the player's coins comes up for a while, for coins that fly there.
  Ref<Object> showCoinBar();

 protected:
  // --- building it ---
  virtual void adaptUI();
  virtual void initBlocks();
  void clearBlocks();

  // --- the window over the board ---
  void refreshBlockScrollView(bool isAnim);
  bool CanScroll() const;
  virtual bool isMoveDue() const;  ///< it only waits for a quiet moment
  virtual void showRowsInWindow(bool all);
  virtual void onWindowMoved() {}

  // --- what comes flying ---
  virtual void onCreateNewItem(const MergeCreateNewItemEvent& news);
  virtual void onRefreshChartRedDot(const MergeGetNewItemEvent& news);
  void createTempItemAndMove(int itemId, glm::vec3 from, glm::vec3 to, double delay,
                             std::function<void()> arrived = {});
  void flyToBook(int itemId, glm::vec3 from);
  void PlayBookFloatAnims();
  virtual void OnBookAnimComplete();
  /// Something has been shown to its end. What it leads to begins here, if nothing else is going on (`CanScroll`).
  virtual void onBoardQuiet();
  /// Tells that as soon as the hand is free: nothing moves under a piece that is held, or is taken out of it.
  void quietDown();
  void refreshChart();
  virtual bool checkNewItemRewardShow();
  Routine showMaxLevelDialog(int text);
  int maxLevelText = 5;  ///< the first of the hero's sentences about the ends of the two lines

  // --- hints ---
  void stopAllRemind();
  virtual bool checkHandGuideAnim();
  bool checkTwoItemMergeTipsAnim();
  virtual bool showPackageBubbleAnim();
  bool checkDigItemTip();
  void mergeItemDigTip(bool show);
  std::function<void()> hintEnds();  ///< what a hint calls at its end

  // --- first steps: told by the hero, done by the player ---
  Ref<MergeGuide> guide();
  std::string guideText(int step) const;
  virtual Routine startGuide();
  virtual Routine guideProgress();
  Routine guideBubble();
  virtual Routine guideMovePiece();
  Routine guideMove(int from, int to, int text = 4, glm::vec2 words = {0, 100});
  Routine guideDig(int digs, int step);
  /// Starts a lesson, unless there is one already. Between its steps nothing takes a touch; a closing board ends it.
  bool teach(const std::function<Routine()>& lesson);
  void showLessonInFront() const;
  void endGuide();

  Ref<MergeActivity> _act;
  std::map<MergeOneItemVo*, Ref<MergeOneItem>> mergeOneItemDic;
  Ref<CoinController> coinController;
  std::deque<std::function<void()>> _bookFloatAnimList;  // finds that wait for what made them to be over
  int _newItemCount = 0, _newItemCountFromDig = 0;       // on their way to a cell
  bool _isPlayBookAnim = false;
  bool _isFindNew = false;  // one has reached the album, and may be a new height
  int _guideStep = 0;       // above 0: somebody explains something

 private:
  void forget(const MergeOneItem& view);
  std::string blockSprite(int shade) const;
  bool isAtRest() const;  ///< but for what flies to a cell
  void letAllLand();
  void moveWindow(bool isAnim);
  Routine slideWindow(int rows);
  void packWhatLeft(const std::vector<MergeItemPointer>& before, std::optional<int> firstRow);
  void onPopupCount(const UIPopupCountChangedEvent& change);
  void landed(bool isDug);
  void addItem(const MergeItemPointer& item, const MergeCreateNewItemEvent& news);
  void nudge(const MergeItemPointer& item, const MergeItemPointer& other);
  Routine waitForTheHand();

  static inline Ref<MergeMainPopupController> _current;
  std::map<std::string, std::shared_ptr<const Template>> _sharedParts;
  std::vector<Ref<MergeOneItem>> _pool;
  int _firstRow = 0;
  double _coinShowDt = 0;
  std::vector<Sequence> _seqList;
  bool _isPlayingRemindAnim = false;
  double _touchingDuration = 0;
  Ref<MergeGuide> _mergeGuide;
  RoutineHandle _lesson, _waitForTheHand, _letAllLand;
};
