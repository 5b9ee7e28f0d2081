#pragma once

#include "activities/activity_entrance.h"
#include "activities/merge/merge_activity.h"
#include "engine/canvas/canvas.h"
#include "foundation/event_keys.h"

/// A merge event on the home screen, with how many things wait in its bag. After a level it shows the pieces that leap
/// in; by then they are in the bag.
class MergeEntrance : public ActivityEntranceBase {
 public:
  Ref<Label> text_time, text_mark;
  Ref<Object> node_finish, node_mark, iconNode;
  template <class F>
  void fields(F& f) {
    ActivityEntranceBase::fields(f);
    f("text_time", text_time), f("text_mark", text_mark), f("node_finish", node_finish), f("node_mark", node_mark);
    f("iconNode", iconNode);
  }
  void created() override;
  void start() override;
  void init(ActivityBase* activity) override;
  void onClickEntrance() override;
  void refreshMark();

 protected:
  /// What the badge counts.
  virtual int countMark() const;
  MergeActivity* merge() const;

 private:
  void showChange(const ActivityParam& param) override;
  void refreshUI();
  void onBoardClosed() { refreshMark(); }
  void playActivityAnim(const std::vector<int>& pieces, double delay, std::function<void()> done);
  void iconShake(std::function<void()> ended);
  bool _isLeaping = false;  // until they have landed, the badge counts what was there
};

/// The one of a garden: charges of its first generator.
class MergeAreaEntrance : public MergeEntrance {
  int countMark() const override;
};
