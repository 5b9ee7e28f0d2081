#pragma once

#include "activities/activity_data.h"
#include "activities/activity_window.h"
#include "activities/record_bounds.h"
#include "activities/saved_runs.h"
#include "assets/configuration_rows.h"
#include "engine/lifetime/world_value.h"
#include "engine/object/world.h"
#include "foundation/dirty_tracker.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"

/// An event's entry in its own table; T is a row of its rewards.
template <class T>
struct BaseActivityData {
  int id = 0;
  std::string activityName;
  int activityType = 0;
  std::vector<ActivityStartTime> startTime;
  int64_t endTime = 0;
  int duration = 0, eventTime = 0, entry = 0, appVersion = 0, openLevel = 0;
  std::string rewards;        ///< the table that holds the rows
  std::vector<T> rewardList;  ///< and the rows, which the model fills in

  template <class F>
  void fields(F& f) {
    f("id", id), f("activityName", activityName), f("activityType", activityType), f("startTime", startTime);
    f("endTime", endTime), f("duration", duration), f("eventTime", eventTime), f("entry", entry);
    f("appVersion", appVersion), f("openLevel", openLevel), f("rewards", rewards);
  }
};

/// A row of rewards, as most events have them.
struct BaseActivityRewardData {
  int id = 0;
  std::vector<Item> rewards;
  template <class F>
  void fields(F& f) {
    f("id", id), f("rewards", rewards);
  }
};

/// One value of a saved model: assigning another one has the model saved at the next check. Some are copied into the
/// record that all events share.
template <class T>
class ModelValue {
 public:
  using Mirror = T ActivityData::*;
  ModelValue() = default;
  explicit ModelValue(DirtyTracker& tracker, T value = {}) : _tracker(&tracker), _value(std::move(value)) {}
  ModelValue(DirtyTracker& tracker, ActivityData& data, Mirror mirror)
      : _tracker(&tracker), _data(&data), _mirror(mirror) {}
  ModelValue(const ModelValue&) = delete;

  ModelValue& operator=(const ModelValue& other) { return *this = other._value; }
  ModelValue& operator=(T value) {
    if (_data) _data->*_mirror = value;
    _tracker->Track(_value, std::move(value));
    return *this;
  }
  ModelValue& operator+=(const T& more) { return *this = _value + more; }
  operator const T&() const { return _value; }
  const T& get() const { return _value; }
  const T* operator->() const { return &_value; }

 private:
  DirtyTracker* _tracker = nullptr;
  T _value{};
  ActivityData* _data = nullptr;
  Mirror _mirror = nullptr;
};
template <class T>
struct JsonConverter<ModelValue<T>> {
  static void read(const Json& json, ModelValue<T>& value) {
    T read = value.get();
    readValue(json, read);
    value = std::move(read);
  }
  static Json write(const ModelValue<T>& value) { return writeValue(value.get()); }
};

/// The saved state of an event that keeps more than the shared record holds. Self is the concrete model, T1 the entry
/// in its table, T2 a row of its rewards:
///
///   class StreakModel : public AbstractActivityModel<StreakModel, StreakData, StreakReward> {
///    public:
///     ModelValue<int> winNum{_dirtyTracker};
///     explicit StreakModel(bool isRecoverLocalData) {
///       init("win_streak", isRecoverLocalData);
///       if (!isLoadLocalCacheSucc) …      // the values of a new run
///       _dirtyTracker.TrackDictionary(…);  // containers last, or each start would save
///     }
///     template <class F> void fields(F& f) { AbstractActivityModel::fields(f), f("winNum", winNum); }
///
/// Changes are saved with the frame in which they happen, together with whatever they pay.
template <class Self, class T1, class T2>
class AbstractActivityModel {
 public:
  /// The entry in the table; all models of this class share it.
  static inline WorldValue<std::shared_ptr<T1>> Config;

  std::shared_ptr<ActivityData> oldData = std::make_shared<ActivityData>();  ///< what every event's users read
  bool isLoadLocalCacheSucc = false;                                         ///< an earlier run of the game left it

 protected:
  DirtyTracker _dirtyTracker{[this] { saveLocalData(); }};

 public:
  ModelValue<int> activityId{_dirtyTracker, *oldData, &ActivityData::activityId};
  ModelValue<int> activityType{_dirtyTracker, *oldData, &ActivityData::activityType};
  ModelValue<int64_t> startTime{_dirtyTracker, *oldData, &ActivityData::startTime};
  ModelValue<int64_t> endTime{_dirtyTracker, *oldData, &ActivityData::endTime};
  ModelValue<int> finish{_dirtyTracker, *oldData, &ActivityData::finish};  ///< 1: over
  ModelValue<int> status{_dirtyTracker, *oldData, &ActivityData::status};  ///< 1: the event has taken this model
  ModelValue<bool> isStart{_dirtyTracker};                                 ///< the player has joined

  template <class F>
  void fields(F& f) {
    f("oldData", *oldData), f("activityId", activityId), f("activityType", activityType), f("startTime", startTime);
    f("endTime", endTime), f("finish", finish), f("status", status), f("isStart", isStart);
  }

  AbstractActivityModel() = default;
  AbstractActivityModel(const AbstractActivityModel&) = delete;
  virtual ~AbstractActivityModel() = default;

  virtual std::vector<T2> initRewardDataList() = 0;
  virtual bool isGetAllReward() const = 0;
  virtual bool isAnyRewardCanGet() const = 0;

  bool loadLocalData(const std::string& key) {
    std::string text = LocalStorage::GetString(key);
    if (text.empty()) return false;
    Json saved = parseJson(text);
    if (!saved.is_object()) {
      Logging::LogErrorFormat("the saved event {0} can't be read: {1}", key, text);
      return false;
    }
    readValue(saved, static_cast<Self&>(*this));
    return true;
  }
  void saveLocalData() { LocalStorage::SetString(key(), writeRecord(static_cast<const Self&>(*this))); }
  /// For good: nothing that still changes in it brings it back.
  void deleteLocalData() {
    _dirtyTracker.Stop();
    LocalStorage::DeleteKey(key());
  }
  void checkSave() { _dirtyTracker.Update(); }
  /// What has changed is written now, and nothing from here on.
  void endSaving() {
    checkSave();
    _dirtyTracker.Stop();
  }
  static std::string key() { return ActivityData::storageKey(Config->activityName, Config->id); }

 protected:
  /// What was read and doesn't fit into the event's tables begins anew; what was paid for stays.
  virtual void mendSaved() {}

  /// The first thing that a concrete model's constructor does.
  void init(const std::string& configName, bool isRecoverLocalData) {
    if (!Config) {
      Config = std::make_shared<T1>(configurationRows<T1>(configName, configName).at(0));
      Config->rewardList = initRewardDataList();
    }
    begin(isRecoverLocalData);
  }
  /// The same for a model that has read its entry itself.
  void begin(bool isRecoverLocalData) {
    activityId = Config->id, activityType = Config->activityType;
    startTime = TimeUtil::getTimeStampUTC(), endTime = startTime + Config->duration;
    finish = 0, status = 0;
    isLoadLocalCacheSucc = isRecoverLocalData && SavedRuns::bringUp(key()) && loadLocalData(key());
    if (!isLoadLocalCacheSucc) return;
    activityId = Config->id, activityType = Config->activityType;
    const WithinReason bounds;
    static_cast<Self&>(*this).fields(bounds);
    mendSaved();
  }
};
