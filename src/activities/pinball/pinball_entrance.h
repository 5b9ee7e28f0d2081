#pragma once

#include "activities/activity_entrance.h"
#include "activities/pinball/pinball_activity.h"
#include "engine/animation/animator.h"
#include "foundation/event_keys.h"

/// The event's icon: the way to the next stage, and the balls that wait.
class PinballEntrance : public ActivityEntranceBase {
 public:
  Ref<Label> text_time, text_mark, text_key;
  Ref<Image> img_progress;
  Ref<Object> node_finish, node_mark;
  template <class F>
  void fields(F& f) {
    ActivityEntranceBase::fields(f);
    f("text_time", text_time), f("text_mark", text_mark), f("text_key", text_key), f("img_progress", img_progress);
    f("node_finish", node_finish), f("node_mark", node_mark);
  }
  void created() override;
  void init(ActivityBase* activity) override;
  void onClickEntrance() override;

 protected:
  void showChange(const ActivityParam& param) override;

 private:
  PinballActivity* event() const;  ///< none when it has nothing to show
  void refreshUI();
  void refreshMark(int balls);
  void playActivityAnim(double delay, std::function<void()> done);
};

/// The offer's own icon. It gives way when its column is full.
class PinballOfferEntrance : public ActivityEntranceBase {
 public:
  Ref<Label> text_time;
  template <class F>
  void fields(F& f) {
    ActivityEntranceBase::fields(f);
    f("text_time", text_time);
  }
  void created() override;
  void init(ActivityBase* activity) override;
  void onClickEntrance() override;

 protected:
  void showChange(const ActivityParam& param) override;

 private:
  void refresh();
};
