#pragma once

#include <deque>

#include "activities/merge/merge_activity.h"
#include "engine/canvas/scroll_view.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/coin_controller.h"

class MergeChartCell;

/// One piece in the album: a shadow until it is found, then with a coin to take.
class MergeChartCellItem : public Component {
 public:
  Ref<Object> unknown, known, golden, coin;
  Ref<Image> mergeItemImage, shadow;
  Ref<Button> collectButton;
  template <class F>
  void fields(F& f) {
    f("unknown", unknown), f("known", known), f("golden", golden), f("coin", coin);
    f("mergeItemImage", mergeItemImage), f("shadow", shadow), f("collectButton", collectButton);
  }
  template <class F>
  void methods(F& f) {
    f("onClick", &MergeChartCellItem::onClick);
  }
  void init(MergeChartCell& row, int itemId);
  void refreshUI();
  void onClick();
  bool hasReward() const { return _hasReward; }

 private:
  Ref<MergeChartCell> _controller;
  int _mergeId = 0;
  bool _hasReward = false;
};

/// A page of the album: the pieces of one line, and what is paid when all coins are taken.
class MergeChartCell : public Component {
 public:
  Ref<Object> contentNode, rewardNode;
  Ref<Label> titleLabel;
  std::shared_ptr<const Template> itemPrefab, itemCompletePrefab;
  template <class F>
  void fields(F& f) {
    f("contentNode", contentNode), f("rewardNode", rewardNode), f("titleLabel", titleLabel);
    f("itemPrefab", itemPrefab), f("itemCompletePrefab", itemCompletePrefab);
  }
  float init(const MergeActivityChartData& page, MergeActivity& activity, std::function<void()> taken);  ///< its height
  void refreshCellReward();
  bool hasUnclaimedReward() const;
  void onClaimPiece(int itemId, glm::vec3 place);

  const MergeActivityChartData& page() const { return *_chartData; }
  MergeActivity& activity() const { return *_mergeActivity; }

 private:
  const MergeActivityChartData* _chartData = nullptr;
  Ref<MergeActivity> _mergeActivity;
  std::function<void()> _taken;
  std::vector<Ref<MergeChartCellItem>> _items;
  std::vector<Ref<Object>> _rewardItems;
  bool _isMarkedPaid = false;
};

/// The album of a merge event. Each piece that was found pays once, a full page pays more, and the full album most.
class MergeChartController : public UIPopupBase {
 public:
  Ref<Label> progressLabel, finalCoinLabel, titleLabel;
  Ref<Object> prize, taken;
  Ref<Image> progressImage;
  Ref<ScrollView> scrollView;
  std::shared_ptr<const Template> cellPrefab;
  template <class F>
  void fields(F& f) {
    f("progressLabel", progressLabel), f("finalCoinLabel", finalCoinLabel), f("titleLabel", titleLabel);
    f("prize", prize), f("taken", taken);
    f("progressImage", progressImage), f("scrollView", scrollView), f("cellPrefab", cellPrefab);
  }
  static void createAndPop(MergeActivity& activity, std::function<void()> callback);
  void Open() override;
  bool isAwaited() const override { return false; }  ///< the board follows
  void ShowOver() override;
  void onClose() override;

 private:
  void refreshUI();
  void refreshProgress();
  void scrollToReward();
  /// Pays the next page that is full, or the whole album; one popup after the other.
  void checkNextChartItem();
  void pay(const MergeActivityChartData& page, const char* reason);

  Ref<MergeActivity> _mergeActivity;
  std::vector<Ref<MergeChartCell>> _cells;  // page by page
  Ref<CoinController> coinController;
  int _totalRewards = 0, _totalClaim = 0;
  int _rewardIndex = -1;  // the page last scrolled to
  bool _isPaying = false;
};
