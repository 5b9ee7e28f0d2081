#pragma once

#include "activities/pinball/pinball_activity.h"
#include "activities/pinball/pinball_turn.h"
#include "engine/animation/animator.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer.h"
#include "engine/flat_physics/flat_body.h"
#include "engine/lifetime/world_value.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "foundation/event_keys.h"

// The pieces of the pinball board. What they have to say goes out as "PinballColliderTrigger".

class PinballSpring;

/// The ball. The lever's striker throws it up the lane.
class Pinball : public Component, public FlatContactHandler {
 public:
  static constexpr float Unit = 100;  ///< canvas units for one of the board's measures
  static constexpr float WeakLaunch = 10.5f, StrongLaunch = 18, RandomLaunch = 0.2f;

  Ref<PinballSpring> spring;
  Ref<Object> effect_star;  ///< once it has run for a while
  Ref<Object> effect_tail;  ///< its parts follow the ball
  template <class F>
  void fields(F& f) {
    f("spring", spring), f("effect_star", effect_star), f("effect_tail", effect_tail);
  }
  int springPer = 0;  ///< how far the lever was pulled for the latest launch, in percent

  void created() override;
  void enabled() override;
  void update() override;
  void touched(const FlatContact&) override;
  void entered(const FlatContact& contact) override;

  bool IsStopped() const;
  void hideAllEffectWithDuration(float duration);
  FlatBody& body() const { return *object().get<FlatBody>(); }

 private:
  void onTestStart(const PinballTestStart& test);
  void trail(float seconds);
  float _runTime = 0, _testSpeed = 0, _hideEffects = 0;
};

/// The lever: pulled down and let go, it snaps back and hits the ball.
class PinballSpring : public Component, public PressHandler, public DragHandler {
 public:
  Ref<Pinball> ball;
  Ref<FlatBody> spring_block;    ///< the striker; at rest it stands at the top of this object
  Ref<FlatCollider> spring_top;  ///< what the ball lies on
  Ref<Object> rect_spring, node_ball_start;
  template <class F>
  void fields(F& f) {
    f("ball", ball), f("spring_block", spring_block), f("spring_top", spring_top), f("rect_spring", rect_spring);
    f("node_ball_start", node_ball_start);
  }
  std::function<void()> guideAction;  ///< runs once, with the next release
  float lengthPercent = 0;            ///< of the latest pull, 0 to 1

  void setReady(bool isReady) { _ready = isReady; }
  bool isReady() const { return _ready; }
  /// From the finger on it until the ball lies on it again.
  bool isInUse() const { return _pressed || _thrown; }
  void resetBallPos();

  void created() override;
  void start() override;
  void update() override;
  void pressed(const PointerEvent& event) override;
  void released(const PointerEvent& event) override;
  void drag(const PointerEvent& event) override;

 private:
  bool hasBalls() const;
  void pullTo(float place);
  void letGo();
  void watchBall();
  void onTestStart(const PinballTestStart& test);

  bool _ready = true, _pressed = false, _dragged = false, _thrown = false;
  float _ballLies = 0;  ///< seconds
  float _springHeight = 0, _travel = 0, _pulled = 0, _pointer = 0, _soundWay = 0;
};

/// The way out of the lane. It shuts behind the ball.
class PinballGameStartTrigger : public Component, public FlatContactHandler {
 public:
  Ref<Object> gate;  ///< seen while it is shut
  template <class F>
  void fields(F& f) {
    f("gate", gate);
  }
  std::function<void()> onStartTriggerCallback;
  void resetTrigger() { shut(false); }
  void left(const FlatContact& contact) override;

 private:
  void shut(bool shut);
};

/// Throws back what touches it.
class CircularObstacle : public Component, public FlatContactHandler {
 public:
  float bounceForceMultiplier = 4.5f, minCollisionForce = 30;
  template <class F>
  void fields(F& f) {
    f("bounceForceMultiplier", bounceForceMultiplier), f("minCollisionForce", minCollisionForce);
  }
  void useLimitBounce() { _boosts = false; }
  void resetBounceForceMultiplierAndMinCollisionForce() { _boosts = true; }
  void touched(const FlatContact& contact) override;

 private:
  bool _boosts = true;
};

/// Pays for each touch.
class PinballScore : public Component, public FlatContactHandler {
 public:
  int baseScore = 0;
  template <class F>
  void fields(F& f) {
    f("baseScore", baseScore);
  }
  void touched(const FlatContact&) override;

 protected:
  static void report(const PinballColliderTrigger& hit);
};

/// A bumper. All of them share one turn, and show it together.
class PinballCircleScore : public PinballScore {
 public:
  Ref<Object> score, closed, full;
  Ref<Label> text;
  std::vector<Ref<Image>> progressList;  ///< a lamp for each hit
  template <class F>
  void fields(F& f) {
    PinballScore::fields(f);
    f("score", score), f("closed", closed), f("full", full), f("text", text), f("progressList", progressList);
  }
  static inline WorldValue<PinballTurn> turn;

  void created() override;
  void start() override { resetView(); }
  void touched(const FlatContact&) override;
  void resetView();
  void playScoreScaleTween();
  int getCurScore() const;

 private:
  void onTrigger(const PinballColliderTrigger& hit);
  void close();
  PinballTurn::Bumpers _status = PinballTurn::Bumpers::Filling;
  Tween _pop;
};

/// A hole at the bottom: its multiplier ends the turn.
class PinballDownScore : public PinballScore {
 public:
  int ratio = 1;
  bool isX10 = false;
  Ref<Object> node_desc, effect;
  template <class F>
  void fields(F& f) {
    PinballScore::fields(f);
    f("ratio", ratio), f("isX10", isX10), f("node_desc", node_desc), f("effect", effect);
  }
  void created() override;
  void touched(const FlatContact&) override {}
  void entered(const FlatContact& contact) override;
  void resetView();

 private:
  void onTrigger(const PinballColliderTrigger& hit);
  bool _isMaxTurn = false;
};

/// Gives its object's collider the shape of its rectangle.
class SyncColliderToRect : public Component {
 public:
  void start() override;
};
