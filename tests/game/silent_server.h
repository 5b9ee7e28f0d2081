#pragma once

#include <chrono>
#include <thread>

#include "game/game_world.h"
#include "ui/widgets/no_answer.h"

/// Whether a page says that nobody answers. The real network takes real time, while the game's own would run out.
inline bool saysThatNobodyAnswers(const Ref<NoAnswer>& sign) {
  constexpr int MostFrames = 4000;
  for (int frame = 0; frame < MostFrames && !sign->object().isActive(); ++frame) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    step();
  }
  return sign->object().isActive();
}
