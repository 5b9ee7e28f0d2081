#pragma once

#include <cstdint>
#include <functional>
#include <glm/glm.hpp>
#include <memory>

#include "engine/object/object.h"
#include "engine/time/ease.h"

/// A value of a component or object that a tween can move: how it is read and written, in up to four numbers.
struct Property {
  glm::vec4 (*read)(const Referable& target);
  void (*write)(Referable& target, const glm::vec4& value);
};

enum class Repeat { FromStart, BackAndForth };
inline constexpr int Forever = -1;

/// A handle to a running movement of one value. It starts with the next frame and reads its start value when it
/// begins. Whatever ends it early (`kill`, a dead target or owner) leaves the value where it is and calls nobody.
class Tween {
 public:
  Tween() = default;
  explicit Tween(uint64_t id) : _id(id) {}

  Tween& ease(Ease ease);
  Tween& ease(std::function<float(float)> ease);
  Tween& ease(std::shared_ptr<const Curve> curve);
  Tween& delay(double seconds);
  Tween& from(glm::vec4 start);  ///< sets the start value, at once visible, and runs to the end value
  Tween& from(glm::vec3 start) { return from(glm::vec4(start, 0)); }
  Tween& from(float start) { return from(glm::vec4(start)); }
  Tween& relative();  ///< the end counts from the start value
  Tween& additive();  ///< adds its movement to whatever else moves the value
  Tween& loops(int times, Repeat repeat = Repeat::FromStart);
  Tween& unscaled();
  Tween& owner(const Ref<Referable>& owner);
  Tween& onStart(std::function<void()> call);
  Tween& onStep(std::function<void()> call);
  Tween& onComplete(std::function<void()> call);

  void kill();
  void complete();  ///< jumps to the end and runs the callbacks
  void pause();
  void resume();
  bool isRunning() const;
  double remaining() const;
  uint64_t id() const { return _id; }

 private:
  uint64_t _id = 0;
};

/// Steps one after the other or side by side. Time that one step leaves over goes to the next.
/// With an owner it ends with it; without one it always finishes, and steps whose target is gone only pass their time.
class Sequence {
 public:
  Sequence() = default;
  explicit Sequence(uint64_t id) : _id(id) {}

  Sequence& append(Tween tween);
  Sequence& append(Sequence inner);
  Sequence& join(Tween tween);  ///< starts with the step appended last
  Sequence& insert(double at, Tween tween);
  Sequence& wait(double seconds);
  Sequence& call(std::function<void()> call);
  Sequence& callAt(double at, std::function<void()> call);
  Sequence& loops(int times, Repeat repeat = Repeat::FromStart);
  Sequence& delay(double seconds);
  Sequence& unscaled();
  Sequence& onComplete(std::function<void()> call);
  /// Runs however it ends: finished, killed or with its owner. Locks that it holds are released here.
  Sequence& onEnd(std::function<void()> call);

  void kill();
  void complete();
  void pause();
  void resume();
  bool isRunning() const;
  double remaining() const;
  double length() const;
  uint64_t id() const { return _id; }

 private:
  uint64_t _id = 0;
};

Sequence sequence();
Sequence sequence(const Ref<Referable>& owner);

/// Moves any property of a living target.
Tween tween(const Ref<Referable>& target, const Property& property, glm::vec4 end, double seconds);
/// Counts from one value to another and hands over each step.
Tween tweenValue(double from, double to, double seconds, std::function<void(double)> step);

Tween moveLocal(const Ref<Object>& object, glm::vec3 end, double seconds);
Tween moveLocalX(const Ref<Object>& object, float end, double seconds);
Tween moveLocalY(const Ref<Object>& object, float end, double seconds);
Tween move(const Ref<Object>& object, glm::vec3 end, double seconds);  ///< in the world
Tween moveX(const Ref<Object>& object, float end, double seconds);
Tween moveY(const Ref<Object>& object, float end, double seconds);
Tween moveAnchored(const Ref<Object>& object, glm::vec2 end, double seconds);
Tween resize(const Ref<Object>& object, glm::vec2 end, double seconds);
Tween scale(const Ref<Object>& object, float end, double seconds);
Tween scale(const Ref<Object>& object, glm::vec3 end, double seconds);
/// To these angles, number by number, never the short way: -360 is a whole turn.
Tween turnLocal(const Ref<Object>& object, glm::vec3 endAngles, double seconds);
Tween turn(const Ref<Object>& object, glm::vec3 endAngles, double seconds);
/// A cubic Bezier path at constant speed.
Tween moveAlong(const Ref<Object>& object, glm::vec3 end, glm::vec3 firstControl, glm::vec3 secondControl,
                double seconds, bool local = false);
/// Up and over: such a path with both control points halfway across, so much above the higher end.
Tween moveInArc(const Ref<Object>& object, glm::vec3 end, float height, double seconds, bool local = false);
Tween shakePosition(const Ref<Object>& object, double seconds, glm::vec3 strength, int vibrato, float randomness,
                    bool fadeOut);

/// All running movements; the frame runs them.
void runTweens();
void clearTweens();  ///< with their world: nobody is called any more, and what they hold is let go
size_t countTweens();
/// Ends every tween of a target where it stands.
void killTweens(const Ref<Referable>& target);
