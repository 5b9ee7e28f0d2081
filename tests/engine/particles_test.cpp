/*
 * Checks how many particles are drawn at chosen moments, judged by the bytes that reach the
 * drawing back end.
 */
#include "engine/drawing/particles.h"

#include "canvas_world.h"
#include "engine/drawing/backend.h"
#include "engine/drawing/texture.h"

namespace {

class ParticlesTest : public CanvasWorld {
 protected:
  Particles& add(Object& parent, Particles::Look look) {
    auto& part = world().create("part", &parent).add<Particles>();
    part.sprites = {std::make_shared<Sprite>()};
    part.look = look;
    return part;
  }
  // A particle is a quad of four vertices, so this holds while nothing else is drawn in the frame.
  static int64_t countDrawn() { return drawingBackend().counts.bytes / int64_t(4 * sizeof(PaintVertex)); }
};

TEST_F(ParticlesTest, AnEffectOfSeveralPartsPlaysOnceAndEndsWithItsLastPart) {
  canvas->setActive(false);  // so that nothing plays before it is whole, as in a template
  Particles& effect = add(*canvas, {.burst = 3, .life = {0.2f, 0.2f}});
  // Its particles live from 0.5 to 0.8 seconds, the first part's until 0.2, so nothing is drawn in
  // between.
  add(effect.object(), {.delay = 0.5f, .burst = 5, .life = {0.3f, 0.3f}});
  effect.endsObject = true;
  canvas->setActive(true);
  effect.play();  // whoever shows it also starts it, though it has begun by itself
  Ref<Object> object = &effect.object();
  step();
  EXPECT_EQ(countDrawn(), 3);
  runFor(0.4);
  EXPECT_EQ(countDrawn(), 0);
  EXPECT_TRUE(object) << "its second part is still to come";
  runFor(0.2);
  EXPECT_EQ(countDrawn(), 5);
  runFor(0.3);
  EXPECT_FALSE(object);
}

TEST_F(ParticlesTest, AStreamGivesItsRateAtAnyFrameLength) {
  for (int length : {1, 3}) {
    canvas->setActive(false);
    // Nine seconds of life outlast the test, so what is drawn is what was given off. At 25 a
    // second a normal frame gives less than one particle, a tripled one more than one.
    Particles& stream = add(*canvas, {.rate = 25, .duration = 1, .life = {9, 9}});
    canvas->setActive(true);
    gameClock().setScale(length);
    runFor(2.0 / length);
    gameClock().setScale(1);
    EXPECT_NEAR(double(countDrawn()), 25, 1) << length;
    destroy(&stream.object());
  }
}

}  // namespace
