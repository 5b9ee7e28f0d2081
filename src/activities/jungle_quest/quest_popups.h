#pragma once

#include "activities/jungle_quest/quest_activity.h"
#include "engine/time/routine.h"
#include "ui/core/popup_base.h"

class OwedReward;

/// Grows from nothing to its own size, and a little beyond on the way.
void appear(const Ref<Object>& object, double delay = 0);

/// Introduces a quest, and shows how a hundred explorers gather for it.
class QuestActivityStartController : public UIPopupBase {
 public:
  Ref<Label> timeLabel, countLabel;
  Ref<Object> startNode, showNode, iconsNode, tapNode, planNode;
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel), f("countLabel", countLabel), f("startNode", startNode), f("showNode", showNode);
    f("iconsNode", iconsNode), f("tapNode", tapNode), f("planNode", planNode);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickStart", &QuestActivityStartController::onClickStart);
    f("onClickTap", &QuestActivityStartController::onClickTap);
  }
  static void createAndPopup(QuestActivity& quest, std::function<void()> closed, const std::string& openType);
  void Open() override;
  void onClickStart();
  void onClickTap();

 private:
  Routine gather();
  Ref<QuestActivity> _quest;
  std::string _openType;
  bool _gathered = false;
};

/// The treasure, and who shares it.
class QuestActivityFinishController : public UIPopupBase {
 public:
  Ref<Label> countLabel, textLabel;
  Ref<Object> shareNode, tapNode, meNode, othersNode;
  template <class F>
  void fields(F& f) {
    f("countLabel", countLabel), f("textLabel", textLabel), f("shareNode", shareNode), f("tapNode", tapNode);
    f("meNode", meNode), f("othersNode", othersNode);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickClaim", &QuestActivityFinishController::onClickClaim);
  }
  static void createAndPopup(QuestActivity& quest, std::function<void()> closed);
  void Open() override;
  void onClickClaim();

 private:
  static glm::vec3 placeOfSharer(size_t index, size_t count);
  Routine present();
  Routine collect();
  Ref<QuestActivity> _quest;
  bool _mayClaim = false;
};

/// Counts down to the next try.
class QuestActivityFailedController : public BasePopup {
 public:
  Ref<Label> timeLabel;
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel);
  }
  static void createAndPopup(int64_t endTime, std::function<void()> closed);
  void Open() override;

 private:
  void refresh();
  int64_t _endTime = 0;
};

/// The quest's time was up before the treasure was reached.
class QuestActivityEndController : public BasePopup {
 public:
  static void createAndPopup(std::function<void()> closed);
  void Open() override;
};
