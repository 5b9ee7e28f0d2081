#pragma once

#include "activities/race/race_activity.h"
#include "engine/animation/animator.h"
#include "engine/text/label.h"
#include "engine/time/routine.h"
#include "ui/core/popup_base.h"

/// The race at the foot of a won level: an invitation, the five boats in their order, or the place on the podium. Right
/// after a win the player's boat sails past those that it has overtaken.
class RaceLevelBottom : public Component {
 public:
  Ref<Object> startNode, cellNode, finishNode, terminalLine;
  Ref<Label> finishLabel;
  std::vector<Ref<Object>> cellList;
  template <class F>
  void fields(F& f) {
    f("startNode", startNode), f("cellNode", cellNode), f("finishNode", finishNode), f("terminalLine", terminalLine);
    f("finishLabel", finishLabel), f("cellList", cellList);
  }
  template <class F>
  void methods(F& f) {
    f("onClickStart", &RaceLevelBottom::onClickStart), f("onClickInfo", &RaceLevelBottom::onClickInfo);
  }

  /// None while no race is open.
  static Ref<Object> createBottomView(Object& parent, UIPopupBase& popup);
  void onClickStart();
  void onClickInfo();

 private:
  void init(bool showAnim);
  void layOut(bool beforeLastWin);
  Routine overtake(float from, float to);
  void comeUp();
  std::function<void()> leavePopup();

  Ref<RaceActivity> _race;
  Ref<UIPopupBase> _popup;
  Ref<Object> _ownCell;
  RoutineHandle _overtaking;
};
