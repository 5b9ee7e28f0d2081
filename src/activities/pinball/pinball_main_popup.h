#pragma once

#include "activities/pinball/pinball_board.h"
#include "activities/pinball/pinball_guide.h"
#include "activities/pinball/pinball_test_panel.h"
#include "engine/lifetime/world_value.h"
#include "foundation/event_keys.h"
#include "ui/core/popup_base.h"

/// The pinball event's main popup: balls go up the lane, points gather, a hole ends the turn, and the stage's bar
/// grows. What a turn brings is booked and paid at once; everything after that only shows it.
class PinballMainPopupController : public UIPopupBase {
 public:
  static inline WorldValue<bool> IsTesting;  ///< balls cost and bring nothing: the test panel counts them

  Ref<Pinball> ball;
  Ref<PinballSpring> Spring;
  Ref<PinballGameStartTrigger> GameStartTrigger;
  std::vector<Ref<PinballCircleScore>> list_HoodleCircleScore;
  std::vector<Ref<PinballDownScore>> list_PinballDownScore;
  Ref<Label> text_cur_score, text_progress, text_reward_progress, text_ball, text_bet, text_bet_x50, text_time,
      text_offer_time;
  Ref<Image> img_progress, btn_bet;
  Ref<Object> page, board, btn_offer_entrance, reward, node_cur_score, node_final_score, node_float, node_bottom,
      node_last_chance_tips, effect_ratio, effect_score, effect_light, effect_bet;
  std::vector<Ref<Object>> arr_node_safe_block;  ///< after a hit on full bumpers they lie over the poorest holes
  Ref<PinballGuide> guide;
  Ref<PinballTest> test;
  Ref<TextField> input;  ///< of the test panel: the speed of its next throw
  template <class F>
  void fields(F& f) {
    f("ball", ball), f("Spring", Spring), f("GameStartTrigger", GameStartTrigger);
    f("list_HoodleCircleScore", list_HoodleCircleScore), f("list_PinballDownScore", list_PinballDownScore);
    f("text_cur_score", text_cur_score), f("text_progress", text_progress);
    f("text_reward_progress", text_reward_progress), f("text_ball", text_ball), f("text_bet", text_bet);
    f("text_bet_x50", text_bet_x50), f("text_time", text_time), f("text_offer_time", text_offer_time);
    f("img_progress", img_progress), f("btn_bet", btn_bet), f("page", page), f("board", board);
    f("btn_offer_entrance", btn_offer_entrance), f("reward", reward), f("node_cur_score", node_cur_score);
    f("node_final_score", node_final_score), f("node_float", node_float), f("node_bottom", node_bottom);
    f("node_last_chance_tips", node_last_chance_tips), f("effect_ratio", effect_ratio);
    f("effect_score", effect_score), f("effect_light", effect_light), f("effect_bet", effect_bet);
    f("arr_node_safe_block", arr_node_safe_block), f("guide", guide), f("test", test), f("input", input);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickBet", &PinballMainPopupController::onClickBet);
    f("onClickInfo", &PinballMainPopupController::onClickInfo);
    f("onClickOfferEntrance", &PinballMainPopupController::onClickOfferEntrance);
    f("onClickReward", &PinballMainPopupController::onClickReward);
    f("onClickTest", &PinballMainPopupController::onClickTest);
  }

  /// The continuation runs once the board and what follows it are closed.
  static void createAndPopup(std::function<void()> nextCallback);
  void created() override;
  void start() override;
  void update() override;
  void Open() override;
  void Close() override;

  void onClickBet();
  void onClickInfo();
  void onClickOfferEntrance();
  void onClickReward();
  void onClickTest();
  bool isPlaying() const { return _isPlaying; }
  /// What the lever was pressed with is charged and scored: nobody changes it before the ball is home.
  bool isBetFixed() const { return _isPlaying || Spring->isInUse(); }

 private:
  PinballActivityModel& model() const { return *_activity->model; }
  void adaptUI();
  void openForTheFirstTime();
  void openForTheLastTime();
  void showStage(int score);
  void showProgress(int score);
  void showStageNumber(int score);
  void refreshTime();
  void refreshBalls();
  void refreshBet();
  void refreshReward(int score);
  void resetBoard();
  void onRefreshBall() {
    if (_activity) refreshBalls();  // else the next event has begun with them while this board closes
  }
  void onRefreshCommand(const RefreshCommand& wish);

  // --- a turn ---
  void costBall();
  void onPinballColliderTrigger(const PinballColliderTrigger& hit);
  void showHit(const PinballColliderTrigger& hit);
  void endTurn(const PinballColliderTrigger& hole);
  Routine showTurn(int ratio, glm::vec3 from, int lastScore, int curScore);
  Routine playProgressAnim(int startScore, int targetScore);
  void completeStage(int score);
  void playRewardFloatAnimWithScore(int score);
  void resetPanel();
  void rescueBall();
  void flash(const char* light);
  void showSafeBlocks(bool shown);

  Ref<PinballActivity> _activity;
  bool _isFromQueue = false;
  int _curTurnScore = 0, _costBall = 1;
  int _lastChanceStartStage = 0, _lastChanceStartBall = 0;
  bool _isPlaying = false, _isNeedShowOfferPopup = false;
  bool _isRolling = false;   ///< from the lane until it is in a hole
  bool _isTestBall = false;  ///< the one that rolls
  float _stillFor = 0;       ///< seconds that it has not moved, or not been on the board
};
