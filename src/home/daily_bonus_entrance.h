#pragma once

#include "shop/entrances.h"

/// The calendar of the seven-day bonus: a lock before it opens, a red dot until today's gift is taken, then the time to
/// the next one, by the server's clock.
class DailyBonusEntrance : public HomeEntrance {
 public:
  Ref<Object> markNode, timeNode, lockNode;
  Ref<Label> timeLabel;
  Ref<Image> picture;
  template <class F>
  void fields(F& f) {
    f("markNode", markNode), f("timeNode", timeNode), f("lockNode", lockNode), f("timeLabel", timeLabel);
    f("picture", picture);
  }
  void start() override;
  void onClick() override;

 protected:
  Events events() const override;
  bool isShown() override;
  void draw() override;

 private:
  static bool isLocked();
};
