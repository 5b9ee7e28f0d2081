#pragma once

#include "activities/merge/merge_activity.h"
#include "engine/canvas/scroll_view.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/reward_items.h"

/// A new highest level of one of the two lines, in all its beauty.
class MergeGetNewItemController : public UIPopupBase {
 public:
  Ref<Image> itemImage;
  template <class F>
  void fields(F& f) {
    f("itemImage", itemImage);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickCollect", &MergeGetNewItemController::onClickCollect);
  }
  /// The template as "UI/MergeBakery/MergeNewItemPopup".
  static void createAndPopup(const std::string& path, const std::shared_ptr<const Sprite>& sprite,
                             std::function<void()> callback);
  void Open() override;
  bool isAwaited() const override { return false; }  ///< the board follows
  void onClickCollect();

 private:
  std::shared_ptr<const Sprite> _sprite;
  bool clickFlag = false;
};

/// An event is over, and something of it is still the player's. Pieces are paid as coins.
class MergeUnClaimedRewardController : public UIPopupBase {
 public:
  Ref<ScrollView> scrollView;
  Ref<Object> rootNode;
  std::shared_ptr<const Template> rewardItemPrefab;
  template <class F>
  void fields(F& f) {
    f("scrollView", scrollView), f("rootNode", rootNode), f("rewardItemPrefab", rewardItemPrefab);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickCollect", &MergeUnClaimedRewardController::onClickCollect);
  }
  static void createAndPopup(MergeActivity& activity, std::function<void()> callback);
  void Open() override;
  void onClickCollect();

 private:
  Item goodsFor(const Item& item) const;
  std::vector<Ref<RewardItemController>> _rewardItems;
  Ref<MergeActivity> _activity;
  bool onceFlag = false;
};

/// Asks whether the player goes on to the next board.
class MergeNextStagePopup : public BasePopup {
 public:
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickNextStage", &MergeNextStagePopup::onClickNextStage);
  }
  static void CreateAndPopup(std::function<void()> next = {});
  void onClickNextStage();
};

/// A piece and how many of it, for popups that list what a level has brought.
class MergeRetrieveItem : public Component {
 public:
  Ref<Image> mergeIcon;
  Ref<Label> countLabel;
  template <class F>
  void fields(F& f) {
    f("mergeIcon", mergeIcon), f("countLabel", countLabel);
  }
  static Ref<MergeRetrieveItem> createOneItem(MergeActivity& activity, int itemId, int count, Object& parent);
};
