#pragma once

#include "activities/activity_base.h"
#include "activities/activity_model.h"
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
  /// It is gone for good: the next run starts anew.
  void release() override { closeRun(); }

 protected:
  bool isRunOpen() const override {
    return model && isLevelReached() && ActivityWindow::between(model->startTime, model->endTime).isNow;
  }
  /// Goes on with the saved run, unless `isOver` says that it has ended; else begins a new one, when it is time.
  bool openRun(const std::function<bool()>& isOver) {
    model = std::make_shared<T>(true);
    if (model->isLoadLocalCacheSucc && isOver()) {
      closeRun();
      model = std::make_shared<T>(false);
    }
    if (!model->isLoadLocalCacheSucc && !checkNewActivityValid()) return closeRun(), false;
    takeModel();
    return true;
  }
  /// The model is this event's run from now on.
  void takeModel() {
    model->status = 1;
    setActivityData(model->oldData);
  }
  /// Forgets the run, also in the store.
  void closeRun() {
    setActivityData(nullptr);
    if (auto closed = std::exchange(model, nullptr)) closed->deleteLocalData();
  }
};
