#pragma once

#include <map>

#include "engine/sound/audio.h"
#include "foundation/singleton.h"
#include "ui/core/audio_names.h"

/// The player's switches for sound, music, notifications and vibration, and every sound that the game makes, by name.
class AudioManager : public Singleton<AudioManager> {
 public:
  using AudioClip = std::shared_ptr<const Sound>;

  AudioManager();
  void init();  ///< loads what must sound at once, a moment later
  static void Release();

  void switchSound();
  void switchMusic();
  void switchVoice();
  void switchVibrate();
  bool getSoundSwitch() const { return _isSoundOn; }
  bool getMusicSwitch() const { return _isMusicOn; }
  bool getVoiceSwitch() const { return _isVoiceOn; }  ///< labelled "notifications"
  bool getVibrateOn() const { return _isVibrateOn; }

  // Each answers with an id for `stopAudio`, or -1 when nothing plays.
  int playButtonSound() { return playSound(AudioNames::Button); }
  int playSound(const std::string& name);
  int playSound(const AudioClip& sound);
  int playEffectSound(const std::string& name, float pitch = 1, bool loop = false);
  int playMusic(const std::string& name, bool loop, bool persist);
  int playMusic(const AudioClip& music, bool loop, bool persist);
  void pauseMusic() { audio().pauseAll(SoundGroup::Music); }
  void resumeMusic();
  void stopAudio(int audioId);
  void stopAll();

  // --- not called by this game, but open to whoever builds on it ---
  void disableAudio() { _isSoundOn = _isMusicOn = false; }

 private:
  static AudioClip load(const std::string& name);

  bool _isSoundOn, _isMusicOn, _isVoiceOn, _isVibrateOn;
  std::string musicName;
  int musicId = -1;
  std::map<std::string, AudioClip> persistAudioMap;
};
