#pragma once

#include "activities/activity_entrance.h"
#include "activities/merge/merge_activity.h"
#include "activities/tiers/multi_tier_popup.h"
#include "engine/canvas/scroll_view.h"
#include "foundation/event_keys.h"

// What a merge event sells beside its board: a chain of parcels, and a pass whose steps are the finds of the album.

// --- parcels ---

class MergeMultiTierMainController : public ParcelChainPopup {
 public:
  Ref<Label> text_title;
  template <class F>
  void fields(F& f) {
    ParcelChainPopup::fields(f);
    f("text_title", text_title);
  }
  static void createAndPopup(std::function<void()> checkNextAction);
  /// It has not shown itself yet, and still has something to offer.
  static bool isDue();
  void Open() override;
  void Close() override;

 protected:
  std::vector<Parcel> parcels() const override;
  int firstLeft() const override;
  int64_t leftTime() const override;
  std::shared_ptr<const Template> cellTemplate() const override;
  const char* reason() const override { return "merge_tiers"; }
  std::string param() const override;
  std::function<bool()> stillHas(const TableStoreItem& parcel) const override;

 private:
  Ref<MergeActivity> _mergeActivity;
};

// --- the pass ---

class MergePassMainController;

/// One reward of a step: a tap claims it, or says what is missing.
class MergePassCellItem : public Component {
 public:
  Ref<Image> rewardImage;
  Ref<Label> rewardLabel;
  Ref<Object> showNode, getNode, button, finishNode, lockNode;
  template <class F>
  void fields(F& f) {
    f("rewardImage", rewardImage), f("rewardLabel", rewardLabel), f("showNode", showNode), f("getNode", getNode);
    f("button", button), f("finishNode", finishNode), f("lockNode", lockNode);
  }
  template <class F>
  void methods(F& f) {
    f("onClick", &MergePassCellItem::onClick);
  }
  void created() override;
  void init(const Item& item, bool isFree, int mergeId, MergePassMainController& pass);
  void refreshUI();
  void onClick();
  void showNormal();  ///< as before its step was reached
  void unlockAnim();
  bool hasUnclaimedReward() const;

 private:
  void lockAnim();
  void showClaimable(bool claimable);
  glm::vec3 _countPlace{0};
  bool _isFree = true;
  int _mergeId = 0;
  Ref<MergePassMainController> _controller;
};

/// A step: the find that reaches it, a free reward and a paid one.
class MergePassCell : public Component {
 public:
  Ref<Image> mergeIcon, progressImage;
  Ref<Label> progressLabel;
  Ref<Object> ring_off;
  Ref<MergePassCellItem> freeItem, passItem;
  template <class F>
  void fields(F& f) {
    f("mergeIcon", mergeIcon), f("progressImage", progressImage), f("progressLabel", progressLabel);
    f("ring_off", ring_off), f("freeItem", freeItem), f("passItem", passItem);
  }
  void init(const MergePassData& step, MergePassMainController& pass);
  bool isUnlock() const { return _isUnlock; }
  bool hasUnclaimedReward() const { return freeItem->hasUnclaimedReward() || passItem->hasUnclaimedReward(); }

 private:
  bool _isUnlock = false;
};

class MergePassMainController : public UIPopupBase {
 public:
  Ref<ScrollView> scrollView;
  Ref<Label> timeLabel, moneyLabel, tipLabel;
  Ref<Object> vipBuyNode, vipNode, animNode;
  std::shared_ptr<const Template> cellPrefab;
  template <class F>
  void fields(F& f) {
    f("scrollView", scrollView), f("timeLabel", timeLabel), f("moneyLabel", moneyLabel), f("tipLabel", tipLabel);
    f("vipBuyNode", vipBuyNode), f("vipNode", vipNode), f("animNode", animNode), f("cellPrefab", cellPrefab);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickBuy", &MergePassMainController::onClickBuy);
  }
  static void createAndPopup(std::function<void()> checkNextAction);
  void created() override;
  void Open() override;
  void Close() override;
  void onClickBuy();

  MergeActivity& activity() const { return *_mergeActivity; }
  MergeSideOffers offers() const { return _mergeActivity->offers(); }
  /// The reward of a step that is reached and, where it must be, paid for.
  void claim(int mergeId, bool isFree, glm::vec3 place);

 private:
  void refreshUI();
  void showSteps();
  void refreshBuyNode();
  void refreshLocalizedPrice();
  void onPurchaseSuccess(const PurchaseEventParam& purchase);
  Ref<MergeActivity> _mergeActivity;
  std::vector<Ref<MergePassCell>> _cellList;
};

// --- on the home screen ---

/// An offer's icon: how long it stands, and what waits in it.
class MergeOfferEntrance : public ActivityEntranceBase {
 public:
  Ref<Label> text_time, countLabel;
  Ref<Object> img_red;
  template <class F>
  void fields(F& f) {
    ActivityEntranceBase::fields(f);
    f("text_time", text_time), f("countLabel", countLabel), f("img_red", img_red);
  }
  void start() override;
  void init(ActivityBase* activity) override;

 protected:
  virtual int64_t leftTime(const MergeActivity& event) const = 0;  ///< 0 when there is nothing to offer
  virtual int countWaiting(const MergeActivity& event) const = 0;
  void showChange(const ActivityParam&) override {}  ///< the board's own icon answers when its pieces have landed

 private:
  void refreshUI();
};

class MergeMultiTierEntrance : public MergeOfferEntrance {
 public:
  void onClickEntrance() override { MergeMultiTierMainController::createAndPopup({}); }

 protected:
  int64_t leftTime(const MergeActivity& event) const override;
  int countWaiting(const MergeActivity& event) const override;
};

class MergePassEntrance : public MergeOfferEntrance {
 public:
  void onClickEntrance() override { MergePassMainController::createAndPopup({}); }

 protected:
  int64_t leftTime(const MergeActivity& event) const override { return event.offers().getPassActLeftTime(); }
  int countWaiting(const MergeActivity& event) const override { return event.offers().getPassUnClaimRewardCount(); }
};
