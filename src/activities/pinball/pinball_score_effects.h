#pragma once

#include "engine/object/component.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"

/// The "+5" that pops up where the ball has hit something. Its clip ends it.
class PinballScorePrompt : public Component {
 public:
  Ref<Label> text_score_x1, text_score_x10;  ///< the second one for a hit on full bumpers
  template <class F>
  void fields(F& f) {
    f("text_score_x1", text_score_x1), f("text_score_x10", text_score_x10);
  }
  template <class F>
  void methods(F& f) {
    f("hide", &PinballScorePrompt::hide);
  }
  static void show(int score, Object& parent, glm::vec3 pos, bool isMax);
  void hide() { destroy(&object()); }
};

/// A number that flies from one place of the popup to another, and is gone when it has arrived.
class PinballScoreFloat : public Component {
 public:
  Ref<Label> text_score;
  Ref<Object> img_unit;
  float overshootMultiplier = 0.5f;
  template <class F>
  void fields(F& f) {
    f("text_score", text_score), f("img_unit", img_unit), f("overshootMultiplier", overshootMultiplier);
  }
  struct Flight {
    glm::vec3 from, to;
    double delay, seconds;
  };
  static Ref<Object> showRatio(int ratio, Object& parent, const Flight& flight);
  static Ref<Object> showScore(int score, Object& parent, const Flight& flight);

 private:
  static Ref<Object> show(const std::string& text, bool hasUnit, Object& parent, const Flight& flight);
  void fly(const Flight& flight);
};
