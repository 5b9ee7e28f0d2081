/*
 * Turns wishes such as "move there in so many seconds" into tweens. Most functions pick a
 * `Property`, a pair of functions that read and write one trait of an object as a `glm::vec4`, and
 * hand it with the end value to `tween`, which fills a `TweenData` for `addTween`. Curved and
 * shaking movements first add such a tween, then find it again by its id and give it a path
 * function that computes the value from start, end and share.
 */
#include <algorithm>
#include <cmath>

#include "engine/time/running_tweens.h"

namespace {

// The cast is unchecked, so the properties below may only be used on a target that is an `Object`.
// `tweenObject` sees to that by its parameter type.
Object& asObject(Referable& target) { return static_cast<Object&>(target); }
const Object& asObject(const Referable& target) { return static_cast<const Object&>(target); }

template <glm::vec3 (Object::*Get)() const, void (Object::*Set)(glm::vec3)>
constexpr Property whole{[](const Referable& target) { return glm::vec4((asObject(target).*Get)(), 0); },
                         [](Referable& target, const glm::vec4& value) { (asObject(target).*Set)(glm::vec3(value)); }};

template <glm::vec3 (Object::*Get)() const, void (Object::*Set)(glm::vec3), int Axis>
constexpr Property oneAxis{[](const Referable& target) { return glm::vec4((asObject(target).*Get)()[Axis]); },
                           [](Referable& target, const glm::vec4& value) {
                             // The vector is read afresh at each write, so the other two axes keep
                             // what was set meanwhile, for example by a second tween on another
                             // axis.
                             glm::vec3 changed = (asObject(target).*Get)();
                             changed[Axis] = value.x;
                             (asObject(target).*Set)(changed);
                           }};

constexpr Property anchoredPosition{
    [](const Referable& target) { return glm::vec4(asObject(target).anchoredPosition(), 0, 0); },
    [](Referable& target, const glm::vec4& value) { asObject(target).setAnchoredPosition(glm::vec2(value)); }};
constexpr Property rectangleSize{
    [](const Referable& target) { return glm::vec4(asObject(target).size(), 0, 0); },
    [](Referable& target, const glm::vec4& value) { asObject(target).setSize(glm::vec2(value)); }};

constexpr auto& LocalPlace = whole<&Object::localPosition, &Object::setLocalPosition>;
constexpr auto& WorldPlace = whole<&Object::position, &Object::setPosition>;

Tween tweenObject(const Ref<Object>& object, const Property& property, glm::vec4 end, double seconds) {
  return tween(Ref<Referable>(object), property, end, seconds);
}

}  // namespace

Tween tween(const Ref<Referable>& target, const Property& property, glm::vec4 end, double seconds) {
  TweenData data;
  data.target = target;
  // Only the address is kept, so a property must outlive its tween. Those above are constants that
  // last as long as the program.
  data.property = &property;
  data.end = end;
  data.duration = seconds;
  return addTween(std::move(data));
}

// A tween without target or property: its path function hands the number to `step`, and the vector
// that it returns carries nothing. From 10 to 20, a share of 0.25 calls `step` with 12.5. From a
// share of 1 on it is `to` itself, free of rounding.
Tween tweenValue(double from, double to, double seconds, std::function<void(double)> step) {
  TweenData data;
  data.duration = seconds;
  data.more().path = [=, step = std::move(step)](const glm::vec4&, const glm::vec4&, float share) {
    step(share >= 1 ? to : from + (to - from) * double(share));
    return glm::vec4(0);
  };
  return addTween(std::move(data));
}

Tween moveLocal(const Ref<Object>& object, glm::vec3 end, double seconds) {
  return tweenObject(object, LocalPlace, glm::vec4(end, 0), seconds);
}
Tween moveLocalX(const Ref<Object>& object, float end, double seconds) {
  return tweenObject(object, oneAxis<&Object::localPosition, &Object::setLocalPosition, 0>, glm::vec4(end), seconds);
}
Tween moveLocalY(const Ref<Object>& object, float end, double seconds) {
  return tweenObject(object, oneAxis<&Object::localPosition, &Object::setLocalPosition, 1>, glm::vec4(end), seconds);
}
Tween move(const Ref<Object>& object, glm::vec3 end, double seconds) {
  return tweenObject(object, WorldPlace, glm::vec4(end, 0), seconds);
}
Tween moveX(const Ref<Object>& object, float end, double seconds) {
  return tweenObject(object, oneAxis<&Object::position, &Object::setPosition, 0>, glm::vec4(end), seconds);
}
Tween moveY(const Ref<Object>& object, float end, double seconds) {
  return tweenObject(object, oneAxis<&Object::position, &Object::setPosition, 1>, glm::vec4(end), seconds);
}
Tween moveAnchored(const Ref<Object>& object, glm::vec2 end, double seconds) {
  return tweenObject(object, anchoredPosition, glm::vec4(end, 0, 0), seconds);
}
Tween resize(const Ref<Object>& object, glm::vec2 end, double seconds) {
  return tweenObject(object, rectangleSize, glm::vec4(end, 0, 0), seconds);
}
Tween scale(const Ref<Object>& object, float end, double seconds) { return scale(object, glm::vec3(end), seconds); }
Tween scale(const Ref<Object>& object, glm::vec3 end, double seconds) {
  return tweenObject(object, whole<&Object::localScale, &Object::setLocalScale>, glm::vec4(end, 0), seconds);
}
Tween turnLocal(const Ref<Object>& object, glm::vec3 endAngles, double seconds) {
  return tweenObject(object, whole<&Object::localAngles, &Object::setLocalAngles>, glm::vec4(endAngles, 0), seconds);
}
Tween turn(const Ref<Object>& object, glm::vec3 endAngles, double seconds) {
  return tweenObject(object, whole<&Object::angles, &Object::setAngles>, glm::vec4(endAngles, 0), seconds);
}

namespace {

/// Leads a movement along a cubic Bezier path; its two control points are found when the start is known.
template <class Controls>
Tween bend(Tween tween, Controls controls) {
  // What one bent movement works out once and then keeps. It is held by a shared pointer because
  // the path function cannot change its own captures, and copies of it then share one measurement.
  struct Path {
    glm::vec4 first{0}, second{0};
    std::vector<float> lengths;  // up to each of its pieces' ends: the share of the way is measured along the path
  };
  constexpr int Pieces = 32;
  findTween(tween.id())->more().path = [=, path = std::make_shared<Path>()](const glm::vec4& start,
                                                                            const glm::vec4& end, float share) {
    // The Bezier formula: t = 0 gives the start, t = 1 the end, and the control points pull the
    // way between.
    auto at = [&](float t) {
      float u = 1 - t;
      return u * u * u * start + 3 * u * u * t * path->first + 3 * u * t * t * path->second + t * t * t * end;
    };
    std::vector<float>& lengths = path->lengths;
    // Empty lengths mark the first call, the earliest moment at which the start is known. The
    // control points stay fixed from then on.
    if (lengths.empty()) {
      std::tie(path->first, path->second) = controls(start, end);
      lengths.push_back(0);
      for (int i = 1; i <= Pieces; ++i) {
        // Each entry adds the straight distance across one more piece, so the last entry is about
        // the length of the whole path.
        lengths.push_back(lengths.back() + glm::distance(at(float(i) / Pieces), at(float(i - 1) / Pieces)));
      }
    }
    float wanted = share * lengths.back();
    // The search stops at the last piece even when the share is above 1, so an ease that
    // overshoots carries the movement on past the end along the same formula.
    int piece = 1;
    while (piece < Pieces && lengths[size_t(piece)] < wanted) ++piece;
    float before = lengths[size_t(piece) - 1], covered = lengths[size_t(piece)] - before;
    // Back from length to t: halfway through the fourth piece gives (3 + 0.5) / 32, about 0.109. A
    // piece without length counts as covered, which avoids a division by zero.
    return at((float(piece - 1) + (covered > 0 ? (wanted - before) / covered : 1)) / Pieces);
  };
  return tween;
}

}  // namespace

// The control points are places, not offsets, in the same space as `end`: the parent's when
// `local`, else the world's.
Tween moveAlong(const Ref<Object>& object, glm::vec3 end, glm::vec3 firstControl, glm::vec3 secondControl,
                double seconds, bool local) {
  return bend(tweenObject(object, local ? LocalPlace : WorldPlace, glm::vec4(end, 0), seconds),
              [=](const glm::vec4&, const glm::vec4&) {
                return std::pair(glm::vec4(firstControl, 0), glm::vec4(secondControl, 0));
              });
}

Tween moveInArc(const Ref<Object>& object, glm::vec3 end, float height, double seconds, bool local) {
  return bend(tweenObject(object, local ? LocalPlace : WorldPlace, glm::vec4(end, 0), seconds),
              [=](const glm::vec4& start, const glm::vec4& end) {
                // Both control points lie over the middle, `height` above the higher end. The
                // curve comes only three quarters of the way to them: between two ends at 0, a
                // height of 100 peaks at 75.
                glm::vec4 top((start.x + end.x) / 2, std::max(start.y, end.y) + height, (start.z + end.z) / 2, 0);
                return std::pair(top, top);
              });
}

Tween shakePosition(const Ref<Object>& object, double seconds, glm::vec3 strength, int vibrato, float randomness,
                    bool fadeOut) {
  Tween result = tweenObject(object, LocalPlace, glm::vec4(0), seconds);
  TweenData& data = *findTween(result.id());
  data.isRelative = true;  // it ends where it began
  data.ease = linear;
  // A vibrato of 10 over half a second makes 5 swings.
  int swings = std::max(1, int(vibrato * seconds));
  data.more().path = [=](const glm::vec4& start, const glm::vec4&, float share) {
    // Returns the start itself, so that no rounding is left over from the shaking.
    if (share >= 1) return start;
    // Each swing goes to the other side, turned by a share of a right angle that looks random and never repeats.
    auto target = [&](int swing) {
      // The first and the last target are the resting place, so the shake begins and ends without
      // a jump.
      if (swing <= 0 || swing >= swings) return glm::vec3(0);
      // Odd swings add half a turn, which puts them on the other side. The sine depends on the
      // number of the swing alone, so the same call shakes the same way each time; `randomness` is
      // in degrees.
      float turn = glm::radians(randomness) * std::sin(swing * 12.9898f) + (swing % 2) * 3.14159265f;
      // With 5 swings that fade, the targets 1 to 4 have the force 0.8, 0.6, 0.4 and 0.2.
      float force = fadeOut ? 1 - float(swing) / swings : 1;
      return strength * force * glm::vec3(std::cos(turn), std::sin(turn), std::cos(turn));
    };
    // With 5 swings, a share of 0.5 gives 2.5: halfway from the second target to the third.
    float place = share * swings;
    int swing = int(place);
    return start + glm::vec4(glm::mix(target(swing), target(swing + 1), sineInOut(place - swing)), 0);
  };
  return result;
}
