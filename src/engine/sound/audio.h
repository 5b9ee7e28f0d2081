#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/sound/device.h"

enum class SoundGroup { Music, Effect, Interface };

/// Everything that plays. Sounds end after their length by the game's own clock, on any device, silent ones included.
class Audio {
 public:
  Audio();
  /// Music and other loops begin anew on it; the rest of what sounds just now stays unheard.
  void use(std::shared_ptr<SoundDevice> device);

  static constexpr int Nothing = -1;
  /// An id that is never given again, or `Nothing`.
  int play(const std::shared_ptr<const Sound>& sound, SoundGroup group, float volume = 1, float pitch = 1,
           bool loop = false);
  void stop(int id);
  void stopAll(SoundGroup group);
  bool isPlaying(int id) const;  ///< or paused
  void pause(int id);
  void resume(int id);
  void pauseAll(SoundGroup group);
  void resumeAll(SoundGroup group);
  void setVolume(int id, float volume);

  /// Silence while the game is in the background; what plays goes on where it was.
  void setSuspended(bool suspended);

  /// Moves on by one frame; the frame calls it.
  void run(double seconds);
  void clear();
  size_t count() const { return _voices.size(); }

 private:
  struct Voice {
    int id;
    SoundGroup group;
    std::shared_ptr<const Sound> sound;
    float volume, pitch;
    bool loop, paused = false;
    double remaining = sound->seconds();
  };
  Voice* find(int id);
  void start(const Voice& voice);
  void setPaused(Voice& voice, bool paused);

  std::shared_ptr<SoundDevice> _device;
  std::vector<Voice> _voices;
  int _lastId = 0;
  bool _suspended = false;
};

Audio& audio();
