#pragma once

#include "activities/activity_base.h"
#include "activities/activity_model.h"
#include "activities/saved_runs.h"
#include "profile/profile_manager.h"

/// An event whose state is a model of its own (see `AbstractActivityModel`). Its `onInit` calls the base's, and then
/// `openRun`; without a model it is closed.
template <class T>
class ActivityCustom : public ActivityBase {
 public:
  std::shared_ptr<T> model;

  bool isStart() const override { return model && model->isStart; }
  bool isFinished() const override { return model && model->finish == 1; }
  virtual bool isTimeOut() const { return model && model->endTime < TimeUtil::getTimeStampUTC(); }

  /// Gives the model its window by the entry's schedule. Whether that is now, and the player far enough.
  virtual bool checkNewActivityValid() {
    ActivityWindow window = _activityConfig.contains("startTime")
                                ? initActivityTime()
                                : ActivityWindow::between(0, readInteger(_activityConfig, "endTime"));
    model->startTime = window.startTime, model->endTime = window.endTime;
    return window.isNow && isLevelReached();
  }

  void saveToLocal() override {
    if (model) model->saveLocalData();
  }
  /// The object goes. Its run stays while its time is now, and the next object finds it.
  void release() override {
    if (!model) return;
    ActivityWindow::between(model->startTime, model->endTime).isNow ? model->endSaving() : leaveRun();
  }

 protected:
  bool isRunOpen() const override {
    return model && isLevelReached() && ActivityWindow::between(model->startTime, model->endTime).isNow;
  }
  /// Goes on with the saved run; one that `isOver` for the player is left. Without one a new run begins, when it is
  /// time.
  bool openRun(const std::function<bool()>& isOver) {
    return openRun(isOver, [] { return std::make_shared<T>(true); });
  }
  /// The same for a model that needs more to be made with what was saved.
  bool openRun(const std::function<bool()>& isOver, const std::function<std::shared_ptr<T>()>& makeModel) {
    for (model = makeModel(); model->isLoadLocalCacheSucc; model = makeModel()) {
      if (!ActivityWindow{model->startTime, model->endTime}.isSound()) checkNewActivityValid();
      if (!isOver()) break;
      leaveRun();
    }
    if (!model->isLoadLocalCacheSucc && !checkNewActivityValid()) {
      std::exchange(model, nullptr)->deleteLocalData();
      return false;
    }
    model->status = 1;
    setActivityData(model->oldData);
    return true;
  }
  /// The run is over for the player, and the next may begin.
  void leaveRun() {
    setActivityData(nullptr);
    model->endSaving();
    SavedRuns::leave(T::key());
    model = nullptr;
  }
};
