/*
 * Simulates and draws clouds of short-lived sprites. Starting sets the clock and may release a
 * burst. From then on late() moves what lives, removes the dead and adds what the rate owes, and
 * paint() turns the survivors into quads, gathered while the texture stays the same. Both sides
 * meet in `_living`: a particle draws its random values once, at birth, and its look afterwards
 * follows from its age as a share of its life.
 */
#include "engine/drawing/particles.h"

#include <cmath>
#include <random>

#include "engine/drawing/camera.h"
#include "engine/drawing/painter.h"
#include "engine/object/resting.h"
#include "engine/time/clock.h"

namespace {

// Looks only: nothing that decides a game may draw from here.
std::minstd_rand particleRandom(7);
float between(glm::vec2 range) { return range.x + (range.y - range.x) * float(particleRandom() % 10001) / 10000.0f; }

/// Through a list of values, the first at 0 and the last at 1.
template <class T, class Blend>
T along(const std::vector<T>& values, float share, Blend blend) {
  if (values.size() < 2) return values.empty() ? T() : values.front();
  float place = share * float(values.size() - 1);
  // The last pair also serves share 1, where `place` would point past it. With three values, share
  // 0.75 gives place 1.5, so index 1 and halfway from the second to the third.
  size_t index = std::min(size_t(place), values.size() - 2);
  return blend(values[index], values[index + 1], place - float(index));
}

}  // namespace

void Particles::enabled() {
  Graphic::enabled();
  if (playsAtOnce) begin();
}

void Particles::play() {
  for (Particles* part : object().allBelow<Particles>()) part->begin();
}

// Leaves `_living` alone, so particles of an earlier run fly on to their end. A delay is time
// below zero: 0.5 starts at -0.5, and late() releases the burst when the clock crosses zero.
void Particles::begin() {
  if (_playing && _begunInFrame == gameClock().frame()) return;  // by itself, just before it was told to
  _begunInFrame = gameClock().frame();
  _due = 0;
  _time = -look.delay;
  _playing = true;
  if (_time >= 0) emit(look.burst);
}

void Particles::emit(int count) {
  // Births beyond this are dropped, not made up for later.
  constexpr size_t Most = 600;
  for (int i = 0; i < count && _living.size() < Most; ++i) {
    float angle = glm::radians(look.direction + between({-0.5f, 0.5f}) * look.spread);
    One one;
    one.position = {between({-look.area.x, look.area.x}), between({-look.area.y, look.area.y}), 0};
    one.speed = glm::vec3(glm::vec2(std::cos(angle), std::sin(angle)) * between(look.speed), between(look.lift));
    // Never zero, because paint() divides the age by it.
    one.life = std::max(0.01f, between(look.life));
    one.size = between(look.size);
    one.spin = between(look.spin) * (particleRandom() % 2 ? 1.0f : -1.0f);
    one.angle = look.spin == glm::vec2(0) ? 0 : between({0, 360});
    one.phase = between({0, 6.28f});
    one.sprite = uint16_t(particleRandom() % std::max<size_t>(1, sprites.size()));
    one.colour = uint16_t(particleRandom() % std::max<size_t>(1, look.colours.size()));
    _living.push_back(one);
  }
}

void Particles::late() {
  if (look.loop && isResting(object())) return;
  const float seconds = float(gameClock().frameTime());
  for (One& one : _living) {
    one.age += seconds;
    one.speed += glm::vec3(look.gravity, 0) * seconds;
    // An exponential, so that drag does not depend on the frame rate: two half frames multiply to
    // the same factor as a whole one.
    one.speed *= std::exp(-look.drag * seconds);
    one.position += one.speed * seconds;
    one.angle += one.spin * seconds;
  }
  // Before anything new is emitted, so paint() meets no share of 1 or more.
  std::erase_if(_living, [](const One& one) { return one.age >= one.life; });
  if (_playing) {
    bool waited = _time < 0;
    _time += seconds;
    if (waited && _time >= 0) emit(look.burst);
    if (look.rate > 0 && _time >= 0) {
      // Keeps the fraction for later frames. A rate of 40 at 60 frames a second owes 0.67, which
      // emits none, then 1.33, which emits one and leaves 0.33.
      _due += look.rate * seconds;
      emit(int(_due));
      _due -= std::floor(_due);
    }
    if (!look.loop && _time >= look.duration) _playing = false;
  }
  if (!endsObject || isPlaying()) return;
  auto parts = object().allBelow<Particles>();
  if (std::none_of(parts.begin(), parts.end(), [](Particles* part) { return part->isPlaying(); })) destroy(&object());
}

void Particles::paint(Painter& painter, float alpha) {
  if (sprites.empty()) return;
  const glm::mat4& place = object().worldMatrix();
  glm::vec3 right(place[0]), up(place[1]), eye(0);
  float closer = 0;
  if (const Camera* viewer = isOnCanvas() ? nullptr : Camera::ofScene()) {
    // Towards the eye and smaller by as much: it looks the same, but the model that it rises from does not cut it.
    constexpr float Before = 1.2f;
    eye = viewer->object().position();
    // At a distance of 12 this is 0.1: the middle moves a tenth of the way to the eye and the
    // picture shrinks to 0.9. An orthographic view does not enlarge what is nearer, so nothing
    // moves there.
    closer = viewer->orthographic ? 0 : std::min(0.5f, Before / glm::distance(eye, glm::vec3(place[3])));
    right = viewer->object().right() * glm::length(right) * (1 - closer);
    up = viewer->object().up() * glm::length(up) * (1 - closer);
  }
  static std::vector<PaintVertex> corners;  // of all that come from one texture, to be handed over together
  std::shared_ptr<const Texture> from;
  auto handOver = [&] {
    painter.quads(from, corners.data(), corners.size(), material);
    corners.clear();
  };
  for (const One& one : _living) {
    const auto& sprite = sprites[one.sprite];
    if (!sprite) continue;
    const auto [texture, low, high] = sprite->part();
    // Must come before `from` changes, since the gathered corners belong to the old texture.
    if (texture != from) handOver();
    from = texture;
    float share = one.age / one.life;
    Colour colour = look.anyColour ? look.colours[one.colour]
                                   : along(look.colours, share, [](const Colour& a, const Colour& b, float t) {
                                       return Colour::from(glm::mix(a.vector(), b.vector(), t));
                                     });
    float fade = share > look.fadeAfter ? (1 - share) / std::max(1 - look.fadeAfter, 0.001f) : 1;
    float size = one.size * along(look.growth, share, [](float a, float b, float t) { return a + (b - a) * t; });
    glm::vec2 half = glm::vec2(1, sprite->size.y / std::max(sprite->size.x, 1.0f)) * size * 0.5f;
    if (look.flutter) half.y *= std::cos(one.phase + one.age * 9);
    // Oldest first, the particle itself last. A trail of 2 gives pictures 0.04, 0.02 and 0 seconds
    // behind, with a third, two thirds and all of the size and opacity.
    for (int shadow = look.trail; shadow >= 0; --shadow) {
      float behind = float(shadow) * 0.02f, thin = 1 - float(shadow) / float(look.trail + 1);
      glm::vec3 middle = glm::mix(glm::vec3(place * glm::vec4(one.position - one.speed * behind, 1)), eye, closer);
      float angle = glm::radians(one.angle), c = std::cos(angle) * thin, s = std::sin(angle) * thin;
      uint32_t packed = colour.withAlpha(colour.a * fade * alpha * _colour.a * thin).packed();
      auto corner = [&](float x, float y, glm::vec2 texture) {
        return PaintVertex{middle + right * (x * c - y * s) + up * (x * s + y * c), texture, packed};
      };
      corners.insert(corners.end(), {corner(-half.x, -half.y, low), corner(-half.x, half.y, {low.x, high.y}),
                                     corner(half.x, half.y, high), corner(half.x, -half.y, {high.x, low.y})});
    }
  }
  handOver();
}
