/*
 * Moves the ball and the lever of the pinball board and reports what the ball hits. Dragging the
 * lever pulls a striker down; let go, it is thrown up, and on meeting it the ball sets its own
 * speed from the length of the pull. When the ball leaves the lane, the way back is shut behind
 * it. Bumpers and holes talk through PinballColliderTrigger events: hits of type 1 redraw the
 * bumpers and tell the holes of a maximum, and a hole ends the run with type 2. resetView() and
 * resetBallPos() bring the board back for another ball.
 */
#include "activities/pinball/pinball_board.h"

#include <cmath>

#include "assets/locale_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/fade.h"
#include "engine/random/random.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "foundation/logging.h"
#include "ui/core/audio_manager.h"
#include "ui/widgets/tips.h"

namespace {

void playSound(const std::string& name) { AudioManager::Instance().playEffectSound(name); }

/// Halves go to the even neighbour.
int toPercent(float share) { return int(std::nearbyint(share * 100)); }

int currentBet() {
  PinballActivity* activity = PinballActivity::existing();
  return activity ? activity->getCurBetCount() : 1;
}

}  // namespace

// --- the ball ---

void Pinball::created() {
  EventManager::Instance().AddListener(EventKeys::PinballTestStart, this, &Pinball::onTestStart);
}

void Pinball::enabled() {
  _runTime = _testSpeed = 0;
  if (effect_star) effect_star->setActive(false);
}

bool Pinball::IsStopped() const { return glm::length(body().velocity()) < Unit; }

void Pinball::update() {
  constexpr float StarAfter = 0.5f;
  const auto passed = float(gameClock().frameTime());
  trail(passed);
  _hideEffects = std::max(0.0f, _hideEffects - passed);
  _runTime = IsStopped() ? 0 : _runTime + passed;
  if (effect_star) effect_star->setActive(_runTime >= StarAfter && _hideEffects <= 0);
  if (effect_tail) effect_tail->setActive(_hideEffects <= 0);
}

/// Each part of the tail runs after the one before it.
void Pinball::trail(float seconds) {
  if (!effect_tail) return;
  constexpr float Haste = 45;
  glm::vec3 ahead = object().position();
  for (Object* part : effect_tail->children()) {
    // The exponent makes the chase independent of the frame rate: a frame of 1/60 second covers 1
    // - e^-0.75 = 53 percent of the way, two of them 78, as does one of 1/30. While hidden, the
    // parts sit on the ball, so no tail sweeps across the board after a jump.
    part->setPosition(_hideEffects > 0 ? ahead : glm::mix(part->position(), ahead, 1 - std::exp(-Haste * seconds)));
    ahead = part->position();
  }
}

void Pinball::hideAllEffectWithDuration(float duration) {
  _hideEffects = duration;
  for (const Ref<Object>& effect : {effect_star, effect_tail}) {
    if (effect) effect->setActive(false);
  }
}

void Pinball::touched(const FlatContact&) {
  playSound(AudioNames::pinball_hit + std::to_string(gameRandom().integer(1, 4)));
}

void Pinball::entered(const FlatContact& contact) {
  if (contact.other->object().name != "spring_block") return;
  if (body().velocity().y > WeakLaunch * Unit / 2) return;  // the striker overtakes a ball that it has thrown
  // A test speed serves one launch and is cleared, so the next follows the lever again. 0 means
  // that none is set.
  float speed = std::exchange(_testSpeed, 0.0f);
  if (speed == 0) {
    const float pull = spring ? spring->lengthPercent : 0;
    springPer = toPercent(pull);
    speed = glm::mix(WeakLaunch, StrongLaunch, pull);
    constexpr int LoudBet = 50;
    playSound(currentBet() == LoudBet ? AudioNames::pinball_lever_put_high : AudioNames::pinball_lever_put_low);
  }
  // Replaces whatever speed the ball had: straight up, with some chance on top, so that equal
  // pulls don't fly alike.
  body().setVelocity({0, (speed + gameRandom().number(0, RandomLaunch)) * Unit});
}

void Pinball::onTestStart(const PinballTestStart& test) {
  _testSpeed = glm::mix(WeakLaunch, StrongLaunch, test.springPer / 100);
}

// --- the lever ---

void PinballSpring::created() {
  if (rect_spring) _springHeight = rect_spring->size().y;
  EventManager::Instance().AddListener(EventKeys::PinballTestStart, this, &PinballSpring::onTestStart);
}

// Has to be above 0, since drag() and letGo() divide by it.
void PinballSpring::start() { _travel = object().size().y - spring_block->object().size().y; }

// Asks for enough balls for the present bet: 3 balls with a bet of 5 give false, and pressed()
// then shows a tip instead.
bool PinballSpring::hasBalls() const {
  PinballActivity* activity = PinballActivity::existing();
  return activity && !activity->isFinished() && activity->model->curBallCount >= activity->getCurBetCount();
}

void PinballSpring::update() {
  Object& striker = spring_block->object();
  if (_pressed) {  // held by the finger, whatever lies on it
    striker.setAnchoredPosition({striker.anchoredPosition().x, _pulled});
    spring_block->setVelocity({0, 0});
  }
  // The striker rests at 0 and goes below it when pulled, so a pull of 100 draws the spring 100
  // shorter, down to a height of 1.
  if (rect_spring) rect_spring->setHeight(std::max(1.0f, _springHeight + striker.anchoredPosition().y));
  if (_thrown) watchBall();
}

/// A ball that turns round in the air stands still, too, but not for long.
void PinballSpring::watchBall() {
  constexpr float AtHome = 0.4f;
  const bool lies = !_pressed && ball->object().isActive() && ball->IsStopped();
  _ballLies = lies ? _ballLies + float(gameClock().frameTime()) : 0;
  _thrown = _ballLies < AtHome;
}

void PinballSpring::pressed(const PointerEvent& event) {
  if (!_ready) return;
  PinballActivity* activity = PinballActivity::existing();
  if (!hasBalls()) {
    const bool hasAny = activity && !activity->isFinished() && activity->model->curBallCount > 0;
    const bool isOver = !activity || activity->isFinished() || activity->isTimeOut();  // no level brings another one
    return TipsController::showBlackTips(hasAny   ? EnumTextKey::pinball_tips_not_enough
                                         : isOver ? EnumTextKey::common_event_over
                                                  : EnumTextKey::pinball_tips_no_balls);
  }
  playSound(AudioNames::pinball_lever_click);
  _pressed = true, _dragged = false;
  _pulled = 0, _soundWay = 0;
  // Just a starting point: drag() works with differences from it, so the lever doesn't jump to the
  // finger.
  _pointer = screenToLocal(object(), event.position).y;
  // Spring and gravity would work against the finger. Both have to be on again after the press:
  // letGo() sees to it after a drag, released() after a mere touch.
  spring_block->object().get<FlatSpring>()->setEnabled(false);
  spring_block->setGravity(0);
}

void PinballSpring::drag(const PointerEvent& event) {
  if (!_ready || !_pressed || !hasBalls()) return;
  _dragged = true;
  const float pointer = screenToLocal(object(), event.position).y;
  const float before = _pulled;
  // Adds the finger's way since the last event. What pullTo() cuts off is forgotten: 50 beyond the
  // end and then 10 back lifts the lever by 10 at once.
  pullTo(_pulled + pointer - std::exchange(_pointer, pointer));
  _soundWay += std::abs(_pulled - before);
  constexpr float SoundEvery = 20;
  if (_soundWay < SoundEvery) return;
  _soundWay = 0;
  static constexpr const char* Sounds[] = {AudioNames::pinball_lever1, AudioNames::pinball_lever2,
                                           AudioNames::pinball_lever3, AudioNames::pinball_lever4};
  // One sound for each quarter of the way: 0.6 gives int(2.4) = 2, the third sound. A full pull
  // gives 4 and is held at 3.
  playSound(Sounds[std::min(3, int(-_pulled / _travel * 4))]);
}

void PinballSpring::pullTo(float place) { _pulled = std::clamp(place, -_travel, 0.0f); }

void PinballSpring::released(const PointerEvent& event) {
  if (!std::exchange(_pressed, false)) return;
  if (event.isLost) pullTo(0);  // the ball hops, and falls back into the lane
  if (_dragged) return letGo();
  spring_block->object().get<FlatSpring>()->setEnabled(true);  // only touched
  spring_block->setGravity(1);
}

void PinballSpring::letGo() {
  constexpr float LeastPull = 0.13f;
  _dragged = false, _thrown = true, _ballLies = 0;
  // Taken before the least pull is applied, so the ball's speed follows the real pull. With a
  // travel of 200 and a pull of 10, lengthPercent is 0.05 while the striker starts from min(-10,
  // -26) = -26.
  lengthPercent = -_pulled / _travel;
  pullTo(std::min(_pulled, -LeastPull * _travel));
  Object& striker = spring_block->object();
  // Placed at once, since update() no longer moves the striker when nothing is pressed.
  striker.setAnchoredPosition({striker.anchoredPosition().x, _pulled});
  spring_block->setVelocity({0, 0});
  spring_block->setGravity(1);
  striker.get<FlatSpring>()->setEnabled(true);
  // What the ball lies on gives way, so that the striker can reach it.
  constexpr double Away = 0.3;
  spring_top->setEnabled(false);
  after(this, Away, [this] { spring_top->setEnabled(true); });
  if (guideAction) std::exchange(guideAction, {})();
}

void PinballSpring::onTestStart(const PinballTestStart& test) {
  pullTo(-_travel * test.springPer / 100);
  letGo();
}

void PinballSpring::resetBallPos() {
  constexpr float Hop = 5.3f;
  constexpr double Through = 0.3;
  const Ref<FlatCollider> striker = spring_block->object().get<FlatCollider>();
  // Off for 0.3 seconds, so that they don't stop the ball on its hop.
  for (const Ref<FlatCollider>& collider : {spring_top, striker}) collider->setEnabled(false);
  Object& thrown = ball->object();
  thrown.setActive(false);
  thrown.setPosition(node_ball_start->position());
  thrown.setActive(true);
  ball->hideAllEffectWithDuration(1);
  ball->body().setVelocity({0, Hop * Pinball::Unit});
  after(this, Through, [this, striker] {
    for (const Ref<FlatCollider>& collider : {spring_top, striker}) collider->setEnabled(true);
  });
}

// --- the way out of the lane ---

void PinballGameStartTrigger::left(const FlatContact& contact) {
  // Once shut, the collider is solid and no longer a sensor, so later contacts end here and the
  // callback doesn't come again until shut(false).
  if (!contact.own->isSensor() || contact.other->object().get<Pinball>() == nullptr) return;
  // A weak ball that falls back into the lane has not begun anything.
  if (object().toLocal(contact.other->object().position()).y < 0) return;
  Logging::Log("---  PinballGameStartTrigger exit  ---");
  shut(true);
  if (onStartTriggerCallback) onStartTriggerCallback();
}

void PinballGameStartTrigger::shut(bool shut) {
  object().get<FlatCollider>()->setSensor(!shut);
  if (gate) gate->setActive(shut);
}

// --- what pays ---

void CircularObstacle::touched(const FlatContact& contact) {
  FlatBody* body = contact.other->body();
  if (!_boosts || !body) return;
  constexpr float Nothing = 1e-5f;
  // Normalizing a vector of length 0 would give NaN and spoil the ball's velocity, so such a
  // vector stays 0.
  auto unit = [](glm::vec2 v) { return glm::length(v) > Nothing ? glm::normalize(v) : glm::vec2(0); };
  const glm::vec2 velocity = contact.velocity / Pinball::Unit, way = unit(velocity);
  const glm::vec2 outwards = unit(glm::vec2(body->object().position() - object().position()));
  const float force = std::max(minCollisionForce, glm::length(velocity) * bounceForceMultiplier);
  body->setVelocity({0, 0});
  // Mirrors the direction at the surface: falling (0, -1) onto the top, where outwards is (0, 1),
  // has a dot product of -1 and gives (0, 1). The old speed is cleared first, so the force alone
  // counts. A ball without direction gets just the small random push below.
  body->push((way - 2 * glm::dot(way, outwards) * outwards) * force * Pinball::Unit);
  const glm::vec2 chance(gameRandom().number(-1, 1), gameRandom().number(-1, 1));
  body->push(chance * force * 0.1f * Pinball::Unit);
}

void PinballScore::report(const PinballColliderTrigger& hit) {
  EventManager::Instance().TriggerEvent(EventKeys::PinballColliderTrigger, hit);
}

void PinballScore::touched(const FlatContact&) {
  PinballColliderTrigger hit;
  hit.param = baseScore;
  report(hit);
}

// --- bumpers ---

void PinballCircleScore::created() {
  if (PinballActivity* activity = PinballActivity::existing()) {
    turn = PinballTurn(activity->model->Config->score_times, activity->model->Config->score_levels);
  }
  EventManager::Instance().AddListener(EventKeys::PinballColliderTrigger, this, &PinballCircleScore::onTrigger);
}

int PinballCircleScore::getCurScore() const { return turn.points(currentBet()); }

void PinballCircleScore::touched(const FlatContact&) {
  if (_status == PinballTurn::Bumpers::Closed) return;
  const PinballTurn::Hit scored = turn.hit(currentBet());
  if (scored.isUpgrade) playSound(AudioNames::pinball_upgrade);
  // With hits at 1 to 9 each has its own sound, 10 is silent, 11 plays the tenth sound, and later
  // ones are silent again.
  if (turn.hits <= 9 || turn.hits == 11) playSound(AudioNames::pinball_score + std::to_string(std::min(turn.hits, 10)));
  scale(score, 1, 0.3).from(glm::vec3(1.2f));
  if (auto* animator = object().get<Animator>()) animator->trigger("collider");
  playScoreScaleTween();
  PinballColliderTrigger hit;
  hit.param = scored.points;
  hit.isMaxScore = scored.isMax;
  report(hit);
}

void PinballCircleScore::playScoreScaleTween() {
  _pop.complete();
  _pop = scale(&text->object(), 1, 0.3).from(glm::vec3(1.3f));
}

// Runs for hits of type 1 wherever they come from, its own included, so text and lamps are changed
// here and not in touched().
void PinballCircleScore::onTrigger(const PinballColliderTrigger& hit) {
  if (hit.type != 1) return;
  text->setText(std::to_string(getCurScore()));
  const size_t lit = std::min(size_t(turn.hits), progressList.size());
  if (lit > 0 && turn.bumpers != PinballTurn::Bumpers::Closed) {
    Ref<Image> lamp = progressList[lit - 1];
    if (!lamp->object().isActive()) {
      lamp->object().setActive(true);
      lamp->setAlpha(0);
      fade(lamp, 1, 1);
    }
  }
  // The exchange yields the old state, so what follows runs just when the state has changed.
  if (std::exchange(_status, turn.bumpers) == turn.bumpers) return;
  full->setActive(_status == PinballTurn::Bumpers::Full);
  if (_status == PinballTurn::Bumpers::Closed) close();
}

void PinballCircleScore::close() {
  text->setText("");
  closed->setActive(true);
  closed->setLocalScale(0);
  scale(closed, 1, 0.5);
  turnLocal(closed, {0, 0, 0}, 0.5).from(glm::vec3(0, 0, -90));
  scale(score, 0.8f, 0.5);
  object().get<CircularObstacle>()->useLimitBounce();
  object().get<FlatCollider>()->setSurface(0.2f, 0.1f);  // the ball rolls off it
}

void PinballCircleScore::resetView() {
  turn.reset();
  object().get<CircularObstacle>()->resetBounceForceMultiplierAndMinCollisionForce();
  object().get<FlatCollider>()->setSurface(0, 0.4f);
  double delay = 0;
  // Goes from the last lamp to the first and counts the lit ones alone: three lit lamps begin to
  // fade after 0, 0.05 and 0.1 seconds.
  for (auto lamp = progressList.rbegin(); lamp != progressList.rend(); ++lamp) {
    if (!(*lamp)->object().isActive()) continue;
    const Ref<Object> lit = &(*lamp)->object();
    fade(*lamp, 0, 0.2).delay(delay).onComplete([lit] {
      if (lit) lit->setActive(false);
    });
    delay += 0.05;
  }
  text->setText(std::to_string(getCurScore()));
  full->setActive(false);
  // The closed look is undone where it was shown; for other bumpers the reset ends here.
  if (std::exchange(_status, PinballTurn::Bumpers::Filling) != PinballTurn::Bumpers::Closed) return;
  turnLocal(closed, {0, 0, -90}, 0.5);
  const Ref<Object> leaves = closed;
  scale(closed, 0, 0.5).onComplete([leaves] {
    if (leaves) leaves->setActive(false);
  });
  scale(score, 1, 0.5);
  playScoreScaleTween();
}

// --- holes ---

void PinballDownScore::created() {
  EventManager::Instance().AddListener(EventKeys::PinballColliderTrigger, this, &PinballDownScore::onTrigger);
}

void PinballDownScore::onTrigger(const PinballColliderTrigger& hit) {
  if (hit.type == 1 && hit.isMaxScore) _isMaxTurn = true;
}

void PinballDownScore::entered(const FlatContact& contact) {
  if (!contact.other->object().get<Pinball>()) return;
  if (effect) effect->setActive(true);
  if (auto* animator = object().get<Animator>()) animator->trigger("gulp");
  // A ratio up to 3 sounds small even in a turn that reached the maximum. Above that, _isMaxTurn
  // picks the large sound.
  playSound(ratio <= 3   ? AudioNames::pinball_inhole1_small
            : _isMaxTurn ? AudioNames::pinball_inhole3_large
                         : AudioNames::pinball_inhole2_medium);
  PinballColliderTrigger end;
  end.type = 2;
  // Carries the hole's multiplier, not points as in a bumper's hit.
  end.param = ratio;
  end.startPos = glm::vec2(node_desc->position());
  report(end);
}

void PinballDownScore::resetView() {
  _isMaxTurn = false;
  if (effect) effect->setActive(false);
}

// Read once at the start, so a later change of the rectangle doesn't reach the collider.
void SyncColliderToRect::start() {
  const Rectangle area = object().rectangle();
  object().get<FlatCollider>()->setShapes({FlatShape::box(area.centre(), area.size())});
}
