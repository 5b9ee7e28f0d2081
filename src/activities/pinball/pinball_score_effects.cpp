/*
 * Creates the short-lived numbers of a turn from prefabs: a score where the ball hits, and ratios
 * or scores that fly across the popup. Both kinds go through `make`; if it finds no prefab, the
 * number is skipped and the turn goes on without it.
 */
#include "activities/pinball/pinball_score_effects.h"

#include "assets/res_manager.h"
#include "engine/object/world.h"

namespace {

Object* make(const char* name, Object& parent, glm::vec3 position) {
  auto source = ResManager::Instance()->LoadScenePrefab("ActivityPinball", name);
  if (!source) return nullptr;
  Object& made = instantiate(*source, &parent);
  made.setPosition(position);
  return &made;
}

}  // namespace

// --- where the ball hits ---

void PinballScorePrompt::show(int score, Object& parent, glm::vec3 pos, bool isMax) {
  Object* made = make("PinballScorePrompt", parent, pos);
  if (!made) return;
  auto& prompt = *made->get<PinballScorePrompt>();
  // The prefab holds both labels, so one is switched off each time and the text goes to the other.
  prompt.text_score_x1->object().setActive(!isMax);
  prompt.text_score_x10->object().setActive(isMax);
  (isMax ? prompt.text_score_x10 : prompt.text_score_x1)->setText("+" + std::to_string(score));
}

// --- numbers on their way ---

Ref<Object> PinballScoreFloat::showRatio(int ratio, Object& parent, const Flight& flight) {
  return show("x" + std::to_string(ratio), false, parent, flight);
}
Ref<Object> PinballScoreFloat::showScore(int score, Object& parent, const Flight& flight) {
  return show(std::to_string(score), true, parent, flight);
}

Ref<Object> PinballScoreFloat::show(const std::string& text, bool hasUnit, Object& parent, const Flight& flight) {
  Object* made = make("PinballScoreFloat", parent, flight.from);
  if (!made) return nullptr;
  auto& number = *made->get<PinballScoreFloat>();
  number.img_unit->setActive(hasUnit);
  // With the unit hidden, the label moves to the origin, where the flight's path runs.
  if (!hasUnit) number.text_score->object().setLocalPosition({0, 0, 0});
  number.text_score->setText(text);
  number.fly(flight);
  return made;
}

/// It swings out a little before it rises.
void PinballScoreFloat::fly(const Flight& flight) {
  const Ref<Object> number = &object();
  // At 0.5 the swing is about 0.85: after a fifth of the time the number is some 2% of the way
  // behind its start, and from about 46% on it moves past it.
  const float swing = 1.70158f * overshootMultiplier;
  moveX(number, flight.to.x, flight.seconds).delay(flight.delay).ease(sineIn);
  // Both tweens share delay and length, so the sideways one is over too when this one destroys the
  // number.
  moveY(number, flight.to.y, flight.seconds)
      .delay(flight.delay)
      .ease([swing](float t) { return t * t * ((swing + 1) * t - swing); })
      .onComplete([number] { destroy(number); });
}
