/*
 * Runs the button of a merge event on the home screen: whether it is seen, the time left and the
 * number on its badge. A timer refreshes all of it, and the closing of one of three popups
 * refreshes the badge alone. After a level, showChange fetches the won pieces and lets them leap
 * into the icon; until the last has landed, _isLeaping keeps the badge as it was.
 */
#include "activities/merge/merge_entrance.h"

#include "activities/merge/board_popup.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "ui/core/fly_effects.h"

namespace {
constexpr EventName BoardEvents[] = {EventKeys::MergeMainClose, EventKeys::MergePassClose,
                                     EventKeys::MergeMultiTierClose};
}

void MergeEntrance::created() {
  ActivityEntranceBase::created();
  for (EventName event : BoardEvents) EventManager::Instance().AddListener(event, this, &MergeEntrance::onBoardClosed);
}

// Null without an activity, or with one of another kind, so callers test it first.
MergeActivity* MergeEntrance::merge() const { return dynamic_cast<MergeActivity*>(act.get()); }

void MergeEntrance::start() {
  every(this, 1, [this] { refreshUI(); });
}

void MergeEntrance::init(ActivityBase* activity) {
  ActivityEntranceBase::init(activity);
  refreshUI();
}

void MergeEntrance::refreshUI() {
  // An event whose time is out but which isn't finished stays visible, with node_finish switched
  // on.
  const bool runs = merge() && merge()->isOpen() && !merge()->isFinished();
  object().setActive(runs);
  if (!runs) return;
  node_finish->setActive(merge()->isTimeOut());
  text_time->setText(merge()->getLeftTimeInStr(true));
  refreshMark();
}

void MergeEntrance::refreshMark() {
  // The timer and closing popups come through here as well, so the test for the leap stands here
  // and not with the callers.
  if (_isLeaping || !merge() || !merge()->isOpen()) return;
  const int count = countMark();
  node_mark->setActive(count > 0);
  text_mark->setText(std::to_string(count));
}

int MergeEntrance::countMark() const { return int(merge()->model->packageList.size()); }
int MergeAreaEntrance::countMark() const { return merge()->model->creator1RestCount; }

void MergeEntrance::onClickEntrance() {
  if (merge()) MergeMainPopupController::CreateAndPopup();
}

void MergeEntrance::showChange(const ActivityParam& param) {
  refreshUI();
  // Without pieces, the base class shows the change and gets the whole param, with its callback.
  const std::vector<int> pieces = merge() && merge()->isOpen() ? merge()->takeWonPieces() : std::vector<int>();
  if (pieces.empty()) return ActivityEntranceBase::showChange(param);
  playActivityAnim(pieces, param.delay, param.onAnimFinish);
}

/// The first two kinds leap in, one after the other; the others are in the bag all the same.
void MergeEntrance::playActivityAnim(const std::vector<int>& pieces, double delay, std::function<void()> done) {
  constexpr double Turn = 0.25;
  std::vector<std::pair<int, int>> counts;
  // Counts by kind, in the order of first appearance: 5, 7, 5 becomes two of 5 and one of 7.
  for (int id : pieces) {
    auto known = std::ranges::find(counts, id, &std::pair<int, int>::first);
    known == counts.end() ? (void)counts.emplace_back(id, 1) : (void)++known->second;
  }
  const int groups = std::min(int(counts.size()), 2);
  // Shared by the callbacks, which run after this function has returned.
  auto landed = std::make_shared<int>(0);
  _isLeaping = true;
  for (int i = 0; i < groups; ++i) {
    Object* gain = object().find(format("gain{0}", i));
    gain->find("icon")->get<Image>()->setSprite(merge()->getMergeIcon(counts[size_t(i)].first));
    gain->find("count")->get<Label>()->setText(format("x{0}", counts[size_t(i)].second));
    leapInto(&object(), gain->get<CanvasGroup>(), delay + Turn * i, [self = Ref(this), landed, groups, done] {
      if (++*landed < groups) return;
      // If the entrance is gone by then, `done` is still called, so that whoever waits for it goes
      // on.
      if (!self) return done ? done() : void();
      self->_isLeaping = false;
      self->refreshMark();
      self->iconShake(done);  // whatever opens next would hide what has become of the badge
    });
  }
}

// Turns to 8 degrees, over to -8 and back to 0. The middle turn is twice as wide and takes twice
// as long, which keeps the speed even.
void MergeEntrance::iconShake(std::function<void()> ended) {
  sequence(iconNode)
      .append(turnLocal(iconNode, {0, 0, 8}, 0.11))
      .append(turnLocal(iconNode, {0, 0, -8}, 0.22))
      .append(turnLocal(iconNode, {0, 0, 0}, 0.11))
      .onEnd(std::move(ended));
}
