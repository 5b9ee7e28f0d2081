#pragma once

#include "activities/merge/board_popup.h"
#include "activities/merge/merge_entrance.h"
#include "foundation/event_keys.h"
#include "ui/widgets/chest_popup.h"

// The board on the beach: mounds are raked up, pearls count for the next chest, and the sand moves down as it is
// cleared.

/// Also a mound, with a mark for each time that it can still be raked; and pearls, which fly to the bar.
class MergeOneItemSubDig : public MergeOneItem {
 public:
  Ref<Object> img_progresses_node;
  Ref<Image> img_progress_bottom;
  std::shared_ptr<const Template> rakeAnimPrefab, fireworksFlyAnimPrefab, effectPrefab, effectBoomPrefab, digAnim;
  template <class F>
  void fields(F& f) {
    MergeOneItem::fields(f);
    f("img_progresses_node", img_progresses_node), f("img_progress_bottom", img_progress_bottom);
    f("rakeAnimPrefab", rakeAnimPrefab), f("fireworksFlyAnimPrefab", fireworksFlyAnimPrefab);
    f("effectPrefab", effectPrefab), f("effectBoomPrefab", effectBoomPrefab), f("digAnim", digAnim);
  }
  void created() override;
  void refreshUI() override;
  void resetData() override;
  bool canBeDragged() const override { return !isMound() && MergeOneItem::canBeDragged(); }
  void HandleClickLogic() override;  ///< a mound is raked at the first tap
  void Use() override;
  void guideDrop(int) override { HandleClickLogic(); }

 private:
  bool isMound() const { return _vo && _vo->type == eMergeItemType::Dig; }
  void dig();
  void collectPoints();
  void refreshMarks();
  void OnMergeDigItemTip(const CommonIntParam& show);
  void OnMergeDigItemDigUsedUp();
  void showTip(bool show);
  Ref<Object> _tip;
};

/// A handful of small pictures that burst apart and fly to the bar, one after the other.
class FireworksFlyAnim : public Component {
 public:
  Ref<Label> point_txt;
  template <class F>
  void fields(F& f) {
    f("point_txt", point_txt);
  }
  void Init(glm::vec3 target, const std::shared_ptr<const Sprite>& picture, int points);

 private:
  void land(size_t index, bool isLast);
};

/// How many points the next chest still needs. What arrives is shown in order; each chest that it fills is paid.
class DigProgress : public Component {
 public:
  Ref<Label> txtPoint, txtLevel;
  Ref<Object> giftBox, Level;
  Ref<Image> imgProgressFill;
  template <class F>
  void fields(F& f) {
    f("txtPoint", txtPoint), f("txtLevel", txtLevel), f("giftBox", giftBox), f("Level", Level);
    f("imgProgressFill", imgProgressFill);
  }
  template <class F>
  void methods(F& f) {
    f("OnClickRewardInfo", &DigProgress::OnClickRewardInfo), f("OnClickGiftBox", &DigProgress::OnClickGiftBox);
  }
  void created() override;
  void start() override;
  void OnClickRewardInfo();
  void OnClickGiftBox();

 private:
  void OnAddPoint();
  void show(int level, int points);
  Routine catchUp();
  /// Every chest that is full and not paid yet; the player's from now on.
  Routine payChests();
  int scoreOf(int level) const;
  Ref<MergeActivity> _act;
  RoutineHandle _filling;
  int _level = 1, _point = 0;  // as shown
};

/// How many rakes are left.
class DigRakes : public Component {
 public:
  Ref<Label> rakeAmountTxt;
  template <class F>
  void fields(F& f) {
    f("rakeAmountTxt", rakeAmountTxt);
  }
  void created() override;
  void start() override { RefreshUI(); }
  void RefreshUI();

 private:
  void OnRakeAmountChanged() { RefreshUI(); }
};

/// A level of the dig in the list of chests.
class CollectionRewardTab : public Component {
 public:
  Ref<Object> rewardItemNode, bg1, bg2, bg3, complete;
  template <class F>
  void fields(F& f) {
    f("rewardItemNode", rewardItemNode), f("bg1", bg1), f("bg2", bg2), f("bg3", bg3), f("complete", complete);
  }
  enum class MyRewardTapStatus { collected, collecting, Uncollected };
  void Init(const std::vector<Item>& rewards, MyRewardTapStatus status);
};

/// Every chest of the beach, from the first to the last.
class CollectionMainPopupController : public UIPopupBase {
 public:
  Ref<Object> progressBG, levelNode, rewardTabNode, bottomRewardNode, bottomGameObj;
  Ref<Image> progressFillImg;
  Ref<Label> txtBottomLevel;
  Ref<ScrollView> scroll;
  std::shared_ptr<const Template> levelPrefab, rewardTabPrefab;
  template <class F>
  void fields(F& f) {
    f("progressBG", progressBG), f("levelNode", levelNode), f("rewardTabNode", rewardTabNode);
    f("bottomRewardNode", bottomRewardNode), f("bottomGameObj", bottomGameObj), f("progressFillImg", progressFillImg);
    f("txtBottomLevel", txtBottomLevel), f("scroll", scroll), f("levelPrefab", levelPrefab);
    f("rewardTabPrefab", rewardTabPrefab);
  }
  static void createAndPop();
  void Open() override;

 private:
  void showBanner() { bottomGameObj->setActive(scroll->position() > 0.01f); }
};

/// A chest of the beach opens in the crab's claws.
class MergeBoxPopupController : public ChestPopup {
 public:
  static void CreateAndPopup(glm::vec3 from, std::shared_ptr<OwedReward> owed, std::function<void()> closed);
};

/// The beach on the home screen, with the rakes that are left.
class MergeDigEntrence : public MergeEntrance {
  int countMark() const override;
};
