#pragma once

#include "engine/drawing/graphic.h"
#include "engine/drawing/sprite.h"

/// A cloud of small pictures that fly, turn, grow and fade: sparks, confetti, dust. Units are those of its object. In
/// the scene the pictures face the viewer, however their object is turned. An effect may have more of them below it.
class Particles : public Graphic {
 public:
  struct Look {
    float delay = 0;  ///< seconds until it begins
    int burst = 0;    ///< at once
    float rate = 0;   ///< a second, for `duration` seconds
    float duration = 0;
    bool loop = false;
    glm::vec2 life{0.5f, 0.8f};  ///< from, to; drawn for each
    glm::vec2 speed{50, 100};
    float direction = 90, spread = 360;  ///< degrees
    glm::vec2 size{20, 20};
    std::vector<float> growth{1, 0};  ///< of the size, over its life
    std::vector<Colour> colours{Colour()};
    bool anyColour = false;  ///< each takes one of them; else all go through them over their life
    float fadeAfter = 0.6f;  ///< share of its life
    glm::vec2 lift{0, 0};    ///< speed out of its plane, along +z
    glm::vec2 gravity{0, 0};
    float drag = 0;
    glm::vec2 spin{0, 0};  ///< degrees a second
    glm::vec2 area{0, 0};  ///< where they start, half size
    bool flutter = false;  ///< turns over like paper
    int trail = 0;         ///< pictures that follow each

    template <class F>
    void fields(F& f) {
      f("delay", delay), f("burst", burst), f("rate", rate), f("duration", duration), f("loop", loop), f("life", life),
          f("speed", speed);
      f("direction", direction), f("spread", spread), f("size", size), f("growth", growth), f("colours", colours);
      f("anyColour", anyColour), f("fadeAfter", fadeAfter), f("gravity", gravity), f("drag", drag), f("spin", spin);
      f("area", area), f("flutter", flutter), f("trail", trail), f("lift", lift);
    }
  };

  template <class F>
  void fields(F& f) {
    f("sprites", sprites), f("look", look), f("plays", playsAtOnce), f("endsObject", endsObject), f("order", order);
  }
  std::vector<std::shared_ptr<const Sprite>> sprites;
  Look look;
  bool playsAtOnce = true;
  bool endsObject = false;  ///< destroys its object when the last one has died, there and below

  /// Begins anew, with everything below.
  void play();
  bool isPlaying() const { return _playing || !_living.empty(); }

  void enabled() override;
  void late() override;
  void paint(Painter& painter, float alpha) override;

 private:
  struct One {
    glm::vec3 position, speed;
    float age = 0, life = 1, size = 1, angle = 0, spin = 0, phase = 0;
    uint16_t sprite = 0, colour = 0;
  };
  void begin();
  void emit(int count);

  std::vector<One> _living;
  float _time = 0, _due = 0;  // since it began; what the rate owes
  uint64_t _begunInFrame = 0;
  bool _playing = false;
};
