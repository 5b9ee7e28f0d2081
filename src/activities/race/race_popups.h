#pragma once

#include "activities/race/race_activity.h"
#include "engine/text/label.h"
#include "engine/time/routine.h"
#include "ui/core/tips_base.h"
#include "ui/widgets/chest_popup.h"

// What stands around the race's course: the way into it, and what its places pay.

/// Introduces a race, and starts it.
class RaceStartController : public BasePopup {
 public:
  Ref<Label> timeLabel, contentLabel;
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel), f("contentLabel", contentLabel);
  }
  static void createAndPopup(RaceActivity& race, std::function<void()> closed, const std::string& openType);
  void Open() override;

 private:
  void onClickStart();
  Ref<RaceActivity> _race;
  std::string _openType;
};

/// Looks for rivals. It stays for some seconds even when the server is quick, since a search is part of the fun.
class RaceSearchController : public UIPopupBase {
 public:
  static void createAndPopup(RaceActivity& race, std::function<void(bool found)> ended);
  void Open() override;

 private:
  Routine search();
  Ref<RaceActivity> _race;
  std::function<void(bool)> _ended;
  std::optional<bool> _found;
};

/// The chest of a place on the podium.
class RaceRewardController : public ChestPopup {
 public:
  static void createAndPopup(glm::vec3 from, std::shared_ptr<OwedReward> owed, int rank, std::function<void()> closed);
};

/// What is in a chest on the jetty.
class RaceRewardTipsController : public UITipsBase {
 public:
  static void createAndPopup(const std::vector<Item>& items, glm::vec3 position);
  void Open() override;

 private:
  std::vector<Item> _items;
  glm::vec3 _from{0};
};

/// What a place pays, beside its medal.
class RaceRankRewardTipController : public UITipsBase {
 public:
  static void createAndPopup(const std::vector<Item>& items, glm::vec3 position, int rank);
  void Open() override;

 private:
  std::vector<Item> _items;
  glm::vec3 _from{0};
  int _rank = 1;
};
