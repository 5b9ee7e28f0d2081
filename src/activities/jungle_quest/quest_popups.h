#pragma once

#include "activities/activity_entrance.h"
#include "activities/jungle_quest/quest_activity.h"
#include "engine/animation/animator.h"
#include "engine/time/routine.h"
#include "ui/core/popup_base.h"
#include "ui/core/tips_base.h"

class OwedReward;

/// Introduces a quest, and shows how a hundred explorers gather for it.
class QuestActivityStartController : public UIPopupBase {
 public:
  Ref<Label> timeLabel, countLabel;
  Ref<Object> startNode, showNode, iconsNode, tapNode;
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel), f("countLabel", countLabel), f("startNode", startNode), f("showNode", showNode);
    f("iconsNode", iconsNode), f("tapNode", tapNode);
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

/// The river: heads hop from stone to stone, or fall in.
class QuestActivityMainController : public UIPopupBase {
 public:
  Ref<Label> timeLabel, levelLabel, playersLabel;
  Ref<Object> playNode, failNode, tapNode, arrowNode, topNode;
  std::vector<Ref<Object>> stones, levels, waters;  ///< levels begin with the raft
  std::vector<Ref<Object>> heads;                   ///< the player's first
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel), f("levelLabel", levelLabel), f("playersLabel", playersLabel), f("playNode", playNode);
    f("failNode", failNode), f("tapNode", tapNode), f("arrowNode", arrowNode), f("topNode", topNode);
    f("stones", stones), f("levels", levels), f("waters", waters), f("heads", heads);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickClose", &QuestActivityMainController::onClickClose);
    f("onClickInfo", &QuestActivityMainController::onClickInfo);
  }
  /// Begins with how the last level has ended, unless that was seen before.
  static void createAndPopup(std::function<void()> closed);
  void Open() override;
  void Close() override;
  void handleEscapeClose() override { onClickClose(); }
  void onClickClose();
  void onClickInfo();

 private:
  void place(int level, int survivors, int fallen);
  Routine showResult();
  Routine hop(Ref<Object> head, Ref<Object> slot, bool isHeard);
  Routine sink(Ref<Object> head, Ref<Object> slot, bool isHeard);
  Routine countDown(int from, int to);
  void sinkStone(int stone);
  void checkPrize();
  void allowClosing();
  void onClickStone(int stone);
  bool isPrizeDue() const;

  Ref<QuestActivity> _quest;
  bool _showResult = false, _hasLost = false, _mayClose = false;
  int _survivors = 0, _fallen = 0;  // heads beside the player's own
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
  void onClose() override { Close(); }

 private:
  void refresh();
  int64_t _endTime = 0;
};

/// The quest's time was up before the treasure was reached.
class QuestActivityEndController : public BasePopup {
 public:
  static void createAndPopup(std::function<void()> closed);
  void Open() override;
  void onClose() override { Close(); }
};

/// Three sentences for the first visit; a tap leads to the next.
class QuestActivityGuideController : public UIPopupBase {
 public:
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickNext", &QuestActivityGuideController::onClickNext);
  }
  static void createAndPopup();
  void Open() override;
  void late() override;
  void onClickNext();

 private:
  static void letPageSpeak(bool speaks);
  void show();
  int _step = 0;
};

/// What a stone says.
class QuestActivityTipController : public UITipsBase {
 public:
  static void createAndPopup(glm::vec3 position, const std::string& text);
  void Open() override;

 private:
  glm::vec3 _from{0};
  std::string _text;
};

class QuestActivityEntranceController : public ActivityEntranceBase {
 public:
  void created() override;
  void init(ActivityBase* activity) override;

 private:
  void refresh();
  void onChange() { refresh(); }
};
