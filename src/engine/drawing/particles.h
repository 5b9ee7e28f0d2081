#pragma once

#include "engine/canvas/graphic.h"
#include "engine/drawing/sprite.h"

/// A cloud of small pictures that fly, turn, grow and fade: sparks, confetti, dust. Units are those of its object.
class Particles : public Graphic {
 public:
  struct Look {
    int burst = 0;   ///< at once
    float rate = 0;  ///< a second, for `duration` seconds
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
    glm::vec2 gravity{0, 0};
    float drag = 0;
    glm::vec2 spin{0, 0};  ///< degrees a second
    glm::vec2 area{0, 0};  ///< where they start, half size
    bool flutter = false;  ///< turns over like paper
    int trail = 0;         ///< pictures that follow each

    template <class F>
    void fields(F& f) {
      f("burst", burst), f("rate", rate), f("duration", duration), f("loop", loop), f("life", life), f("speed", speed);
      f("direction", direction), f("spread", spread), f("size", size), f("growth", growth), f("colours", colours);
      f("anyColour", anyColour), f("fadeAfter", fadeAfter), f("gravity", gravity), f("drag", drag), f("spin", spin);
      f("area", area), f("flutter", flutter), f("trail", trail);
    }
  };

  template <class F>
  void fields(F& f) {
    f("sprites", sprites), f("look", look), f("plays", playsAtOnce), f("endsObject", endsObject), f("order", order);
  }
  std::vector<std::shared_ptr<const Sprite>> sprites;
  Look look;
  bool playsAtOnce = true;
  bool endsObject = false;  ///< destroys its object when the last one has died

  void play();
  bool isPlaying() const { return _playing || !_living.empty(); }

  void enabled() override;
  void late() override;
  void paint(Painter& painter, float alpha) override;

 private:
  struct One {
    glm::vec2 position, speed;
    float age = 0, life = 1, size = 1, angle = 0, spin = 0, phase = 0;
    uint16_t sprite = 0, colour = 0;
  };
  void emit(int count);

  std::vector<One> _living;
  float _time = 0, _due = 0;
  bool _playing = false;
};
