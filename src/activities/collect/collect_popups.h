#pragma once

#include "engine/canvas/scroll_view.h"
#include "engine/text/label.h"
#include "foundation/item.h"
#include "ui/core/tips_base.h"
#include "ui/widgets/reward_popup.h"

class CollectActivity;

/// What a section pays: its item with the count, or a chest for several.
void showSectionReward(const std::vector<Item>& items, Image& picture, Label& count);
/// What a tap on it tells: what is in the chest, or what counts double. False when there is nothing to tell.
bool explainSectionReward(const std::vector<Item>& items, glm::vec3 position);

/// The hunt begins: what is sought, what the first chest pays, and the grand prize.
class CollectActivityWinController : public BasePopup {
 public:
  Ref<Image> img_progress, img_activity, img_reward;
  Ref<Label> text_time, text_progress, text_reward_count, text_content, text_grand_gold;
  template <class F>
  void fields(F& f) {
    f("img_progress", img_progress), f("img_activity", img_activity), f("img_reward", img_reward);
    f("text_time", text_time), f("text_progress", text_progress), f("text_reward_count", text_reward_count);
    f("text_content", text_content), f("text_grand_gold", text_grand_gold);
  }
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickPlay", &CollectActivityWinController::onClickPlay);
  }
  static void createAndPopup(CollectActivity& activity, std::function<void()> nextCallback);
  void Open() override;
  void onClickPlay();

 private:
  Ref<CollectActivity> _activity;
  bool _opensMap = false;
};

/// All sections as islands on a chain, from the first at the bottom up to the grand prize.
class CollectActivityDetailController : public UIPopupBase {
 public:
  Ref<Image> img_activity_progress, img_activity_icon, img_reward;
  Ref<Label> text_time, text_activity_progress, text_reward_count;
  Ref<ScrollView> scroll_items;
  template <class F>
  void fields(F& f) {
    f("img_activity_progress", img_activity_progress), f("img_activity_icon", img_activity_icon);
    f("img_reward", img_reward), f("text_time", text_time), f("text_activity_progress", text_activity_progress);
    f("text_reward_count", text_reward_count), f("scroll_items", scroll_items);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickItem", &CollectActivityDetailController::onClickItem);
    f("onClickInfo", &CollectActivityDetailController::onClickInfo);
  }
  static void createAndPopup(CollectActivity& activity, std::function<void()> closed = {});
  void Open() override;
  void onClickItem();
  void onClickInfo();

 private:
  void showSections();
  Ref<CollectActivity> _activity;
  std::vector<Item> _items;
};

/// One island.
class CollectActivityDetailItem : public Component {
 public:
  Ref<Label> text_level, text_count;
  Ref<Image> img_reward, img_dot, img_cur, img_bubble, img_line;
  Ref<Object> trans_lock, trans_light, trans_complete;
  template <class F>
  void fields(F& f) {
    f("text_level", text_level), f("text_count", text_count), f("img_reward", img_reward), f("img_dot", img_dot);
    f("img_cur", img_cur), f("img_bubble", img_bubble), f("img_line", img_line), f("trans_lock", trans_lock);
    f("trans_light", trans_light), f("trans_complete", trans_complete);
  }
  template <class F>
  void methods(F& f) {
    f("onClickItem", &CollectActivityDetailItem::onClickItem);
  }
  void init(int index, const std::vector<Item>& items, int curIndex, int count);
  void onClickItem() { explainSectionReward(_items, img_reward->object().position()); }

 private:
  std::vector<Item> _items;
};

/// Pays full chests.
class CollectActivityRewardController : public RewardPopup {
 public:
  /// While one is open, there is no second: what is owed is given at once.
  static void createAndPopup(std::shared_ptr<OwedReward> owed, std::function<void()> closed);
  void Open() override;
};

/// The keys of a level on their way to the bar on the home screen.
class CollectActivityFlyItem : public Component {
 public:
  Ref<Label> collectLabel;
  Ref<Image> backAlpha, doubleIcon;
  template <class F>
  void fields(F& f) {
    f("collectLabel", collectLabel), f("backAlpha", backAlpha), f("doubleIcon", doubleIcon);
  }
  static Ref<CollectActivityFlyItem> createFlyItem(int collectCount, Object& parent);
  void flyAnim(glm::vec3 endPos, int doubleFactor);  ///< it ends with the flight

 private:
  void showDouble(Sequence& flight, int doubleFactor);
  int _collectCount = 0;
};

/// Lists the events whose gains count double.
class DoubleRewardInfoController : public UITipsBase {
 public:
  Ref<Object> rootNode, arrow, badge, collectNode, battlePassNode, templeRunNode;
  Ref<Image> collectImage;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode), f("arrow", arrow), f("badge", badge), f("collectNode", collectNode);
    f("battlePassNode", battlePassNode), f("templeRunNode", templeRunNode), f("collectImage", collectImage);
  }
  static void createAndPopup(glm::vec3 position);
  void Open() override;

 private:
  glm::vec3 fromPos{0};
};
