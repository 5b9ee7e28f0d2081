#pragma once

#include "activities/activity_entrance.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "engine/canvas/image.h"
#include "engine/canvas/recycling_list.h"
#include "ui/widgets/chest_popup.h"

class WeeklyQuestController;

/// One task: how far it is, or what it pays.
class WeeklyQuestCell : public Component {
 public:
  template <class F>
  void methods(F& f) {
    f("OnClaimClicked", &WeeklyQuestCell::OnClaimClicked);
  }
  void show(WeeklyQuestController& popup, size_t task);
  void OnClaimClicked();

 private:
  Ref<WeeklyQuestController> _popup;
  size_t _task = 0;
};

/// The tasks: first what can be claimed, then what is on its way, then what is done.
class WeeklyQuestScroll : public RecyclingList {
 public:
  std::shared_ptr<const Template> cell;
  template <class F>
  void fields(F& f) {
    RecyclingList::fields(f);
    f("cell", cell);
  }
  void SetItems(WeeklyQuestController& popup);

 protected:
  std::unique_ptr<ListRow> CreateViewsHolder(int itemIndex) override;
  void UpdateViewsHolder(ListRow& row) override;

 private:
  Ref<WeeklyQuestController> _popup;
  std::vector<size_t> _tasks;
};

/// The weekly quest's night sky: a track of stars with three chests, and the tasks below.
class WeeklyQuestController : public UIPopupBase {
 public:
  Ref<Label> timeLabel, totalLabel;
  Ref<Image> starBar;
  std::vector<Ref<Object>> chests;
  std::vector<Ref<Label>> points;
  Ref<WeeklyQuestScroll> list;
  Ref<Object> allCompleteNode;
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel), f("totalLabel", totalLabel), f("starBar", starBar), f("chests", chests);
    f("points", points), f("list", list), f("allCompleteNode", allCompleteNode);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("OnInfo", &WeeklyQuestController::OnInfo), f("OnChest1Clicked", &WeeklyQuestController::clickChest<0>);
    f("OnChest2Clicked", &WeeklyQuestController::clickChest<1>);
    f("OnChest3Clicked", &WeeklyQuestController::clickChest<2>);
  }
  static void CreateAndPopup(WeeklyQuestActivity& quest, std::function<void()> closed);
  void Open() override;
  void OnInfo();

  WeeklyQuestActivity* quest() const { return _quest.get(); }
  /// Stars fly from a finished task to the next chest, which opens if they suffice.
  void claim(size_t task, const Ref<Object>& star);

 private:
  template <size_t Chest>
  void clickChest() {
    OnChestClicked(Chest);
  }
  void OnChestClicked(size_t chest);
  void refreshChests(int lastOpen);
  void showStars(int stars);
  void openChests(std::vector<WeeklyQuestActivity::ReachedChest> reached);

  Ref<WeeklyQuestActivity> _quest;
};

/// The chest of stars.
class WeeklyQuestRewardController : public ChestPopup {
 public:
  static void createAndPopup(glm::vec3 from, std::shared_ptr<OwedReward> owed, size_t chest,
                             std::function<void()> closed);
};

/// What is in a chest that is still closed.
class WeeklyQuestRewardTipController : public UITipsBase {
 public:
  static void createAndPopup(const std::vector<Item>& items, glm::vec3 position);
  void Open() override;

 private:
  std::vector<Item> _items;
  glm::vec3 _from{0};
};

/// Its icon: how far the furthest task is, and how many wait to be claimed.
class WeeklyQuestEntranceController : public ActivityEntranceBase {
 public:
  void created() override;
  void init(ActivityBase* activity) override;

 private:
  void refresh();
  void onChange() { refresh(); }
  void onEntered();
};

std::shared_ptr<const Sprite> questSprite(const std::string& name);
