#pragma once

#include "activities/activity_base.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "foundation/event_keys.h"

class ActivityEntranceLock;

/// An event's icon on the home screen. A tap opens the event. After a level the home screen asks the icons to show what
/// it has brought, and waits until each has answered.
class ActivityEntranceBase : public Component {
 public:
  std::vector<Ref<Image>> lockEffectedImgList;  ///< grey while the event is locked
  Ref<ActivityEntranceLock> entranceLock;
  template <class F>
  void fields(F& f) {
    f("lockEffectedImgList", lockEffectedImgList);
  }
  template <class F>
  void methods(F& f) {
    f("onClickEntrance", &ActivityEntranceBase::onClickEntrance);
  }

  /// From the template "EntranceIcon" of the event's folder; none when there is none, or one without an icon's class.
  static Ref<ActivityEntranceBase> createEntrance(const ActivityBase& activity, Object& parent);
  static Ref<ActivityEntranceBase> createSubEntrance(const std::string& rootPath, Object& parent);

  /// Binds it to its event: once made, and again whenever events have changed. An override calls this one first.
  virtual void init(ActivityBase* activity);
  virtual void onClickEntrance();

  int getActivityId() const { return _activityId; }
  int getActivityType() const { return _activityType; }

  /// An override calls these, too.
  void created() override;

 protected:
  /// What the last level has brought. Whatever happens, `param.onAnimFinish` is called once, also after a while.
  virtual void showChange(const ActivityParam& param);
  Ref<ActivityBase> act;

 private:
  void onValueChanged(const ActivityParam& change);
  int _activityId = 0, _activityType = 0;
};

/// Lies over an icon while its feature is announced but not open yet: grey, with a lock and the level that opens it.
class ActivityEntranceLock : public Component {
 public:
  Ref<ActivityEntranceBase> entranceBase;  ///< none: it stands alone, and needs a name and an open level
  std::vector<Ref<Image>> effectedImageList;
  std::string activityName;
  Ref<Image> img_lock;
  Ref<Label> text_unlock_lv;
  Colour greyColor{0, 0, 0, 0};  ///< all zero: the usual grey
  std::function<int()> getOpenLevelFunc;
  template <class F>
  void fields(F& f) {
    f("entranceBase", entranceBase), f("effectedImageList", effectedImageList), f("activityName", activityName);
    f("img_lock", img_lock), f("text_unlock_lv", text_unlock_lv), f("greyColor", greyColor);
  }
  template <class F>
  void methods(F& f) {
    f("onClickLockEntrance", &ActivityEntranceLock::onClickLockEntrance);
  }

  void checkPreLock();
  bool isAllowPreShow() const;
  int getPreLevel() const;
  bool getLockVisible() const { return img_lock && img_lock->object().isActive(); }
  void onClickLockEntrance();

  void created() override;
  void start() override;
  void enabled() override { refresh(); }

  // --- not called by this game, but open to whoever builds on it ---
  void SetOpenLevelFunc(std::function<int()> openLevel) { getOpenLevelFunc = std::move(openLevel); }

 private:
  void refresh();
  void onLevelChanged() { refresh(); }
};

/// Announces an event that opens some levels later.
class CommonPreShowEntrance : public Component {
 public:
  Ref<Image> img_entrance, img_progress_back;
  Ref<Label> text_unlock_lv;
  int customActivityType = 0;  ///< of an icon that a screen already holds: whose announcement it shows
  template <class F>
  void fields(F& f) {
    f("img_entrance", img_entrance), f("img_progress_back", img_progress_back), f("text_unlock_lv", text_unlock_lv);
    f("customActivityType", customActivityType);
  }
  template <class F>
  void methods(F& f) {
    f("onClickLockEntrance", &CommonPreShowEntrance::onClickLockEntrance);
  }

  /// As `ProfileManager::PreShowData` lists it.
  void setData(const std::array<std::string, 8>& record);
  void checkPreLock();
  void showProgressBack() { img_progress_back->object().setActive(true); }
  void onClickLockEntrance();

  void created() override;
  void start() override;

 private:
  void onLevelChanged() { checkPreLock(); }
  void showOpenLevel();
  int _activityId = 0, _preShowLevel = 0, _openLevel = 0;
  std::string _activityName, _preShowStatus;
};

/// Keeps a label at the time that is left of an event, as long as its screen lives.
void showLeftTime(Component& owner, const Ref<Label>& label, const Ref<ActivityBase>& activity);

/// Asked by every button that joins an event. Who comes too late is told.
bool isTooLateToJoin(const ActivityBase* activity);
