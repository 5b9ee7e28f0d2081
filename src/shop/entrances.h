#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "foundation/event_keys.h"

/// A round icon beside the way on the home screen. It asks anew whether it has anything to say whenever one of its
/// events comes, and is gone while it has not.
class HomeEntrance : public Component {
 public:
  template <class F>
  void methods(F& f) {
    f("onClick", &HomeEntrance::onClick);
  }
  void created() override;
  void start() override { refresh(); }
  virtual void onClick() = 0;

  /// Whether its column has room for one more icon besides those that are shown.
  bool hasRoomInColumn() const;

 protected:
  using Events = std::vector<EventName>;
  virtual Events events() const = 0;
  virtual bool isShown() = 0;
  virtual void draw() {}
  void refresh();
  /// What a level has brought appears in the middle of the screen and jumps into the icon. Nobody can touch anything
  /// until `callback`.
  void jumpIn(const Ref<CanvasGroup>& gain, std::function<void()> landed, std::function<void()> callback);

 private:
  void onNews() { refresh(); }
};

/// One that also counts down to the end of its offer, and goes with it.
class TimedEntrance : public HomeEntrance {
 public:
  Ref<Label> timeLabel;
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel);
  }
  void start() override;

 protected:
  virtual int64_t end() const = 0;  ///< UTC milliseconds
  virtual bool showsHours() const { return false; }
  void draw() override { tick(); }
  void countDown();

 private:
  void tick();
};

class FirstPurchaseEntrance : public TimedEntrance {
 public:
  void onClick() override;

 protected:
  Events events() const override;
  bool isShown() override;
  int64_t end() const override;
};

/// It asks only when a level or the game begins and when the pack is bought, since asking opens the offer's window.
class ComboOfferEntrance : public TimedEntrance {
 public:
  void created() override;
  void start() override;
  void onClick() override;

 protected:
  Events events() const override;
  bool isShown() override;
  int64_t end() const override;

 private:
  void onPurchase(const PurchaseEventParam& purchase);
};

class WorldCupOfferEntrance : public TimedEntrance {
 public:
  static Ref<WorldCupOfferEntrance> createEntrance(Object& parent, int64_t startTime, int64_t endTime);
  void init(int64_t startTime, int64_t endTime);
  void onClick() override;

 protected:
  Events events() const override { return {}; }
  bool isShown() override;
  int64_t end() const override { return _endTime; }
  bool showsHours() const override { return true; }

 private:
  int64_t _startTime = 0, _endTime = 0;
};

class RemoveAdsEntrance : public HomeEntrance {
 public:
  void onClick() override;

 protected:
  Events events() const override;
  bool isShown() override;
};

/// For subscribers, of whom there may be some from an earlier version of the game.
class VipEntrance : public HomeEntrance {
 public:
  void onClick() override {}

 protected:
  Events events() const override;
  bool isShown() override;
};

/// The pig with its coins. After a won level they jump into it.
class PiggyBankEntrance : public HomeEntrance {
 public:
  static constexpr int ActivityId = 99;
  Ref<Image> progressImage;
  Ref<Label> coinLabel, coinAnimLabel;
  Ref<Object> markNode;
  Ref<CanvasGroup> coinAnim;
  template <class F>
  void fields(F& f) {
    f("progressImage", progressImage), f("coinLabel", coinLabel), f("coinAnimLabel", coinAnimLabel);
    f("markNode", markNode), f("coinAnim", coinAnim);
  }
  static Ref<PiggyBankEntrance> createEntrance(Object& parent);
  void created() override;
  void onClick() override;
  void showActivityAnim(std::function<void()> callback);

 protected:
  Events events() const override;
  bool isShown() override;
  void draw() override { refreshProgress(false); }

 private:
  void refreshProgress(bool anim);
  void onActivityValueChanged(const ActivityParam& change);
  int originCoin = 0;
};

class DailyRewardEntrance : public HomeEntrance {
 public:
  Ref<Object> markNode;
  Ref<Label> countLabel;
  template <class F>
  void fields(F& f) {
    f("markNode", markNode), f("countLabel", countLabel);
  }
  static Ref<DailyRewardEntrance> createEntrance(Object& parent);
  void start() override;
  void onClick() override;

 protected:
  Events events() const override;
  bool isShown() override;
  void draw() override;
};

/// How far the next free spin of the lucky wheel is.
class DailyWheelEntrance : public HomeEntrance {
 public:
  Ref<Label> countLabel, bubbleLabel;
  Ref<Object> adNode, bubbleNode;
  Ref<Image> progressImage;
  Ref<CanvasGroup> shipAnim;
  template <class F>
  void fields(F& f) {
    f("countLabel", countLabel), f("bubbleLabel", bubbleLabel), f("adNode", adNode), f("bubbleNode", bubbleNode);
    f("progressImage", progressImage), f("shipAnim", shipAnim);
  }
  void created() override;
  void onClick() override;
  void showActivityAnim(std::function<void()> callback);

 protected:
  Events events() const override;
  bool isShown() override;
  void draw() override;

 private:
  void showBubble();
  Sequence _bubble;
};
