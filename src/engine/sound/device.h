#pragma once

#include <memory>

#include "engine/sound/sound.h"
#include "engine/time/task.h"

/// What makes sounds audible. The silent one accepts everything, so that the game runs without a sound card.
class SoundDevice {
 public:
  virtual ~SoundDevice() = default;
  virtual void start(int, const std::shared_ptr<const Sound>&, float /*volume*/, float /*pitch*/, bool /*loop*/) {}
  virtual void stop(int) {}
  virtual void letEnd(int) {}  ///< its time is over; what the card still holds of it may sound out
  virtual void pause(int) {}
  virtual void resume(int) {}
  virtual void setVolume(int, float) {}
};

/// The machine's sound card, or the silent device with one line in the log when it has none. The sound system may take
/// a minute to answer, or never do so: nobody has to wait for it.
Task<std::shared_ptr<SoundDevice>> openSoundDevice();
