#pragma once

#include "engine/canvas/text_field.h"

/// For developers: throws balls with random pulls and counts what they bring. They cost nothing and pay nothing.
class PinballTest : public Component {
 public:
  Ref<TextField> input_spring_min, input_spring_max, input_loop;
  std::vector<Ref<TextField>> arr_input_range;  ///< what a ball may bring at most to count in the label below
  std::vector<Ref<Label>> arr_text_aim, arr_text_score;
  Ref<Label> text_allscore, text_times, text_average_score, text_times_x1, text_times_x2, text_times_x3, text_times_x10;
  Ref<Object> root, btn_start, btn_stop, btn_clear, btn_show, btn_hide;
  template <class F>
  void fields(F& f) {
    f("input_spring_min", input_spring_min), f("input_spring_max", input_spring_max), f("input_loop", input_loop);
    f("arr_input_range", arr_input_range), f("arr_text_aim", arr_text_aim), f("arr_text_score", arr_text_score);
    f("text_allscore", text_allscore), f("text_times", text_times), f("text_average_score", text_average_score);
    f("text_times_x1", text_times_x1), f("text_times_x2", text_times_x2), f("text_times_x3", text_times_x3);
    f("text_times_x10", text_times_x10), f("root", root), f("btn_start", btn_start), f("btn_stop", btn_stop);
    f("btn_clear", btn_clear), f("btn_show", btn_show), f("btn_hide", btn_hide);
  }
  template <class F>
  void methods(F& f) {
    f("onClickShow", &PinballTest::onClickShow), f("onClickHide", &PinballTest::onClickHide);
    f("onClickStart", &PinballTest::onClickStart), f("onClickStop", &PinballTest::onClickStop);
    f("onClickClear", &PinballTest::onClickClear);
  }
  void onClickShow() { showRoot(true); }
  void onClickHide() { showRoot(false); }
  void onClickStart();
  void onClickStop();
  void onClickClear();

  void runOnce();  ///< the next ball, a moment later
  void addRangeWithScore(int curTurnScore, int ratio);

 private:
  void showRoot(bool show);
  void showIdle(bool idle);
  void launch();
  int _restTimes = 0;
};
