/*
 * Throws test balls in a row and keeps statistics of what they bring. Starting raises the shared
 * `IsTesting` flag and schedules a launch, which sends the main popup a random spring strength as
 * an event. The finished turn is booked by `addRangeWithScore`. The counters live in the labels
 * themselves, so clearing the texts clears the statistics.
 */
#include "activities/pinball/pinball_test_panel.h"

#include "activities/pinball/pinball_main_popup.h"
#include "engine/format/format.h"
#include "engine/random/random.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"

namespace {

/// What a label has counted; "-" is nothing yet.
int countOf(const Label& label) { return std::atoi(label.text().c_str()); }
// `atoi` reads "-" as 0, so the first addition replaces the dash with a number.
void add(const Ref<Label>& label, int more) { label->setText(std::to_string(countOf(*label) + more)); }

}  // namespace

void PinballTest::showRoot(bool show) {
  root->setActive(show);
  btn_hide->setActive(show);
  btn_show->setActive(!show);
}

void PinballTest::showIdle(bool idle) {
  btn_start->setActive(idle);
  btn_clear->setActive(idle);
}

void PinballTest::onClickStart() {
  // An empty or unreadable field gives 0, and the first launch then stops the test without a
  // throw.
  _restTimes = std::atoi(input_loop->text().c_str());
  showIdle(false);
  PinballMainPopupController::IsTesting = true;
  runOnce();
}

void PinballTest::onClickStop() {
  showIdle(true);
  PinballMainPopupController::IsTesting = false;
}

void PinballTest::onClickClear() {
  for (const auto* counters : {&arr_text_aim, &arr_text_score}) {
    for (const Ref<Label>& counter : *counters) counter->setText("0");
  }
  for (const Ref<Label>& total : {text_allscore, text_times, text_average_score}) total->setText("-");
  for (const Ref<Label>& times : {text_times_x1, text_times_x2, text_times_x3, text_times_x10}) times->setText("0");
}

void PinballTest::runOnce() {
  constexpr double Pause = 0.5;
  after(this, Pause, [this] { launch(); });
}

void PinballTest::launch() {
  // Stopping does not cancel timers that are already set; they end here.
  if (!PinballMainPopupController::IsTesting) return;
  // A count of 3 shows 2, 1 and 0 for its three throws, and the fourth call stops.
  if (--_restTimes < 0) return onClickStop();
  input_loop->setText(std::to_string(_restTimes));
  PinballTestStart start;
  start.springPer = gameRandom().number(std::strtof(input_spring_min->text().c_str(), nullptr),
                                        std::strtof(input_spring_max->text().c_str(), nullptr));
  EventManager::Instance().TriggerEvent(EventKeys::PinballTestStart, start);
  constexpr double BackOnLever = 3;  // a weak throw never leaves the lane
  // If no turn is running by then, the throw is given back and repeated: 5 went down to 4, becomes
  // 5 again, and `launch` takes it anew.
  after(this, BackOnLever, [this] {
    if (object().getInParents<PinballMainPopupController>()->isPlaying()) return;
    ++_restTimes;
    launch();
  });
}

void PinballTest::addRangeWithScore(int curTurnScore, int ratio) {
  // Sorted by points before the ratio: 60 at ratio 3 goes to counter 20, or to the last one if
  // there are fewer. The ratio must not be 0.
  add(arr_text_score.at(std::min(size_t(curTurnScore / ratio), arr_text_score.size() - 1)), 1);
  size_t aim = 0;
  // The limits must rise, and each belongs to its own range: with limits 10 and 20, a score of 20
  // goes to the second counter and 21 to the third. The last counter takes whatever lies above.
  while (aim + 1 < arr_text_aim.size() && aim < arr_input_range.size() &&
         std::atoi(arr_input_range[aim]->text().c_str()) < curTurnScore)
    ++aim;
  add(arr_text_aim.at(aim), 1);
  add(text_allscore, curTurnScore);
  add(text_times, 1);
  // Comes after both additions, so the average includes this turn and the count is no longer 0.
  text_average_score->setText(format("{0}", float(countOf(*text_allscore)) / float(countOf(*text_times))));
  const std::pair<int, Ref<Label>> counters[] = {
      {1, text_times_x1}, {2, text_times_x2}, {3, text_times_x3}, {10, text_times_x10}};
  // A ratio outside this list still enters the totals but has no counter of its own.
  for (const auto& [of, counter] : counters) {
    if (of == ratio) add(counter, 1);
  }
}
