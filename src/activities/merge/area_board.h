#pragma once

#include "activities/merge/board_popup.h"
#include "activities/merge/generators.h"
#include "foundation/event_keys.h"

// The board under the leaves: each new height of the main line clears another part of the garden. What is on it grows
// out of pots, and a hive gives what its keys have filled it with.

/// Leaves over one cell.
class MergeOneArea : public Component {
 public:
  Ref<Image> img_area;
  std::shared_ptr<const Template> Effect_AreaBreak;
  template <class F>
  void fields(F& f) {
    f("img_area", img_area), f("Effect_AreaBreak", Effect_AreaBreak);
  }
  template <class F>
  void methods(F& f) {
    f("onClickArea", &MergeOneArea::onClickArea);
  }
  void init(MergeMainPopupController& board, int index);
  int index() const { return _index; }
  /// They thin out when the area is the next to open, and fly away when it opens.
  void refreshUI();
  void onClickArea();

 private:
  const MergeOneAreaVo& vo() const;
  Ref<MergeMainPopupController> _board;
  int _index = 0;
};

/// A level on the strip; a key hangs on the one that clears the next area.
class MergeOneProcessImgSubArea : public MergeOneProcessImg {
 public:
  void setKeyLevel(int level) { _keyLevel = level; }
  void setStatus(int reachedLevel) override;
  /// The key grows and flies into the lock; the callback comes when it is there, or when there is no key to be seen.
  void playKeyBubbleHideAnim(const Ref<Object>& target, std::function<void()> callback) override;
};

class MergeScrollProcessSubArea : public MergeScrollProcess {
 public:
  std::string formatSpriteName(int level) const override { return format("merge_item_{0}_small", 100 + level); }
  void initAllImgLevel() override;
  void refreshKeyLevel();
  int getCurAreaUnlockLevel() const;  ///< what clears the next area; 0 when all are open
};

class MergeMainPopupSubArea : public MergeMainPopupController {
 public:
  Ref<Object> node_area, node_area_lock, guide_area, node_multitier, node_purchase_arrow;
  Ref<MergeCreator1> mergeCreator1;
  Ref<MergeCreator2> mergeCreator2;
  std::shared_ptr<const Template> Prefab_MergeOneArea, Prefab_MergeAreaLock, Prefab_MergeCreator1Ratio;
  template <class F>
  void fields(F& f) {
    MergeMainPopupController::fields(f);
    f("node_area", node_area), f("node_area_lock", node_area_lock), f("guide_area", guide_area);
    f("node_multitier", node_multitier), f("node_purchase_arrow", node_purchase_arrow);
    f("mergeCreator1", mergeCreator1), f("mergeCreator2", mergeCreator2);
    f("Prefab_MergeOneArea", Prefab_MergeOneArea), f("Prefab_MergeAreaLock", Prefab_MergeAreaLock);
    f("Prefab_MergeCreator1Ratio", Prefab_MergeCreator1Ratio);
  }
  template <class F>
  void methods(F& f) {
    MergeMainPopupController::methods(f);
    f("onClickPurchaseArrow", &MergeMainPopupSubArea::onClickPurchaseArrow);
  }
  void created() override;
  void reduceOneSec() override;
  /// Folds the parcels' icon away, and out again.
  void onClickPurchaseArrow();

 protected:
  void initBlocks() override;
  void showRowsInWindow(bool all) override;
  void onCreateNewItem(const MergeCreateNewItemEvent& news) override;
  void onBoardQuiet() override;
  bool isMoveDue() const override;
  void onWindowMoved() override { quietDown(); }  ///< a lock may have come into sight
  bool checkHandGuideAnim() override;
  bool showPackageBubbleAnim() override;
  Routine startGuide() override;

 private:
  /// What the board has explained already; a bit each in the event's record.
  enum Told { FirstPot = 1, Hive = 2, Ratio = 4, RatioSign = 8 };
  /// Explains it, unless that was done before, or somebody explains something else now.
  void tellOnce(Told what, int text, const Ref<Object>& target, std::function<void()> tapped,
                const Ref<Object>& spot = {});
  Routine explain(Ref<Object> target, int text, std::function<void()> tapped, Ref<Object> spot);
  Routine showOpenAreas();
  Routine showRatioSign();
  void showNextLock();
  std::optional<glm::vec3> placeForLock() const;
  bool isClosed(int cell) const;
  void keyArrived(bool isForHive);
  MergeScrollProcessSubArea& strip() const { return dynamic_cast<MergeScrollProcessSubArea&>(*node_progress); }

  std::vector<Ref<MergeOneArea>> _areas;  // closed, as far as the player has seen
  Ref<MergeAreaLock> _lock;               // on the first of them
  int _lockRow = 0, _lockLevel = 0;       // where it hangs, and what opens it
};
