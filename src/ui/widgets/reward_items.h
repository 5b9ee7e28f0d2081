#pragma once

#include "engine/animation/animator.h"
#include "engine/canvas/button.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "foundation/item.h"
#include "ui/core/ui_base.h"

/// One reward as an icon with its count.
class RewardItemController : public Component {
 public:
  Ref<Image> rewardImage;
  Ref<Label> rewardLabel;
  Ref<Object> trans_effect;
  Ref<Button> button;
  std::function<void()> clickAction;
  template <class F>
  void fields(F& f) {
    f("rewardImage", rewardImage), f("rewardLabel", rewardLabel);
    f("trans_effect", trans_effect, Presence::WhenSet), f("button", button, Presence::WhenSet);
  }
  template <class F>
  void methods(F& f) {
    f("onClick", &RewardItemController::onClick);
  }

  virtual void setItem(const Item& item, const std::string& suffix);
  void setBox(const Item& item, const std::string& suffix, const std::vector<Item>& subItems);
  void setBoxImage(std::shared_ptr<const Sprite> sprite);
  void setEffect(bool show);
  void onClick();
  const Item& getItem() const { return _item; }
  bool getIsBig() const { return _isBig; }
  void changeItem(const Item& item) { _item = item; }

  static Ref<RewardItemController> createRewardItem(Object& parent, const Item& item, const std::string& suffix = {},
                                                    bool isUseEffect = false);
  static Ref<RewardItemController> createRewardItem(Object& parent, const Item& item,
                                                    const std::shared_ptr<const Template>& itemTemplate,
                                                    const std::string& suffix, bool isUseEffect);
  static Ref<RewardItemController> createRewardItemWithSuffix(Object& parent, const Item& item,
                                                              const std::string& suffix, bool isUseEffect);
  static Ref<RewardItemController> createRewardBox(Object& parent, const Item& item, const std::vector<Item>& subItems,
                                                   const std::string& suffix);

  // --- not called by this game, but open to whoever builds on it ---
  void showLight() { setEffect(true); }

 protected:
  static RewardItemController* create(Object& parent, const std::shared_ptr<const Template>& itemTemplate);
  Item _item;
  bool _isBig = false;
  std::vector<Item> _subItems;
};

/// The one in race rankings, whose boxes have a label of their own.
class RewardItemRaceController : public RewardItemController {
 public:
  Ref<Label> label_rank, label_box;
  template <class F>
  void fields(F& f) {
    RewardItemController::fields(f);
    f("label_rank", label_rank), f("label_box", label_box);
  }
  void setItem(const Item& item, const std::string& suffix) override;

  // --- not called by this game, but open to whoever builds on it ---
  void changeItemLabel(bool isBox);
};

/// The small one in bubbles.
class RewardItem2Controller : public Component {
 public:
  Ref<Image> rewardImage;
  Ref<Label> rewardLabel;
  Ref<Animator> animator;
  template <class F>
  void fields(F& f) {
    f("rewardImage", rewardImage), f("rewardLabel", rewardLabel), f("animator", animator);
  }
  static Ref<RewardItem2Controller> createRewardItem(Object& parent, const Item& item);
  void setItem(const Item& item);

  // --- not called by this game, but open to whoever builds on it ---
  ItemType getItemType() const { return _item.itemType; }

 private:
  Item _item;
};

/// A gift box that opens.
class BoxController : public Component {
 public:
  Event<> animEndEvent;
  template <class F>
  void methods(F& f) {
    f("showBoxAnimEnd", &BoxController::showBoxAnimEnd);
  }
  void start() override { _animator = object().get<Animator>(); }
  void showBoxAnimEnd() { animEndEvent(); }

  // --- not called by this game, but open to whoever builds on it ---
  void showBoxAnim() { trigger("openBox"); }
  void closeBoxAnim() { trigger("closeBox"); }

 private:
  void trigger(const char* name);
  Ref<Animator> _animator;
};

class ActivityBoxController : public UIBase {
 public:
  void Open() override;
  void showBoxAnimEnd();

  // --- not called by this game, but open to whoever builds on it ---
  static Ref<ActivityBoxController> createActivityBox(int boxIndex);
  void showBoxAnim(std::function<void()> callback);
  void closeBoxAnim() { _boxController->closeBoxAnim(); }

 private:
  std::shared_ptr<const Template> _box;
  std::function<void()> closeCallback;
  Ref<BoxController> _boxController;
};

/// An arrow that runs along a bar and stops on one of its parts.
class MultiBar : public Component {
 public:
  int part = 5, loop = 2, targetPart = 1;
  float time = 2;
  Ref<Image> arrow, bg;
  template <class F>
  void fields(F& f) {
    f("part", part), f("loop", loop), f("targetPart", targetPart), f("time", time), f("arrow", arrow), f("bg", bg);
  }

  // --- not called by this game, but open to whoever builds on it ---
  void runToPart();
};
