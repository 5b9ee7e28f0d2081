#pragma once

#include "activities/jungle_quest/quest_activity.h"
#include "engine/time/routine.h"
#include "ui/core/popup_base.h"
#include "ui/core/tips_base.h"

/// The river: heads hop from stone to stone, or fall in.
class QuestActivityMainController : public UIPopupBase {
 public:
  Ref<Label> timeLabel, levelLabel, playersLabel, treasureLabel;
  Ref<Object> playNode, failNode, tapNode, arrowNode, topNode;
  std::vector<Ref<Object>> stones, levels, waters;  ///< levels and waters begin with the raft
  std::vector<Ref<Object>> heads;                   ///< the player's first
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel), f("levelLabel", levelLabel), f("playersLabel", playersLabel);
    f("treasureLabel", treasureLabel), f("playNode", playNode);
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
  void onClose() override { onClickClose(); }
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
