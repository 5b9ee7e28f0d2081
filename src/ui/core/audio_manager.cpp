/*
 * Plays sounds in three groups and keeps the player's four switches, which are read from local
 * storage once and written back at each flip. With sound off, interface and effect sounds are not
 * started at all; music is started even when its switch is off, but paused at once. The current
 * music's name and id are kept so that the next piece can stop it.
 */
#include "ui/core/audio_manager.h"

#include "assets/res_manager.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/local_storage.h"

namespace {

// Stores 1 or 0, the form in which the constructor reads it back.
void flip(bool& value, const char* key) {
  value = !value;
  LocalStorage::SetInt(key, value ? 1 : 0);
}

/// Old devices rattle rather than tick: there the player has to switch it on.
bool vibratesAtFirst() { return DeviceHelper::Instance()->getAndroidApiLevel() >= 30; }

}  // namespace

AudioManager::AudioManager()
    : _isSoundOn(LocalStorage::GetInt("sound", 1) == 1),
      _isMusicOn(LocalStorage::GetInt("music", 1) == 1),
      _isVoiceOn(LocalStorage::GetInt("voice", 1) == 1) {
  // Here -1 means that the player has never chosen, which a stored 0 would not tell. Then API
  // level 29 starts with vibration off and 30 with it on; this default is not stored.
  int vibrate = LocalStorage::GetInt("VibrateOn", -1);
  _isVibrateOn = vibrate == -1 ? vibratesAtFirst() : vibrate == 1;
  DeviceHelper::Instance()->isVibrateOn = _isVibrateOn;
}

void AudioManager::init() {
  after(0.1, [] {
    for (const char* name : AudioNames::preLoadList) Instance().persistAudioMap[name] = load(name);
  });
}

void AudioManager::Release() {
  if (!InstanceExists()) return;
  Instance().stopAll();
  Singleton::Release();
}

AudioManager::AudioClip AudioManager::load(const std::string& name) {
  return ResManager::Instance()->LoadAudioClip("audios", name);
}

void AudioManager::switchSound() { flip(_isSoundOn, "sound"); }
void AudioManager::switchVoice() { flip(_isVoiceOn, "voice"); }
void AudioManager::switchVibrate() {
  flip(_isVibrateOn, "VibrateOn");
  DeviceHelper::Instance()->isVibrateOn = _isVibrateOn;
}
void AudioManager::switchMusic() {
  flip(_isMusicOn, "music");
  // The flag must be flipped before this, as resumeMusic() does nothing while it is off.
  _isMusicOn ? resumeMusic() : pauseMusic();
}

int AudioManager::playSound(const std::string& name) { return _isSoundOn ? playSound(load(name)) : -1; }
int AudioManager::playSound(const AudioClip& sound) {
  return _isSoundOn && sound ? audio().play(sound, SoundGroup::Interface) : -1;
}

int AudioManager::playEffectSound(const std::string& name, float pitch, bool loop) {
  if (!_isSoundOn) return -1;
  auto kept = persistAudioMap.find(name);
  // A clip that was not preloaded, or not yet, is loaded for this call and not added to the map.
  AudioClip clip = kept == persistAudioMap.end() ? load(name) : kept->second;
  return clip ? audio().play(clip, SoundGroup::Effect, 1, pitch, loop) : -1;
}

int AudioManager::playMusic(const std::string& name, bool loop, bool persist) {
  // The id is cleared along with the stop, so a new clip that fails to load leaves no stale id
  // behind.
  if (!musicName.empty() && musicId != -1) stopAudio(std::exchange(musicId, -1));
  musicName = name;
  return playMusic(load(name), loop, persist);
}

int AudioManager::playMusic(const AudioClip& music, bool loop, bool) {
  if (!music) return -1;
  musicId = audio().play(music, SoundGroup::Music, 1, 1, loop);
  if (_isMusicOn) return musicId;
  pauseMusic();  // so that the switch finds something to resume
  // The caller gets no id for paused music, but musicId still holds it for the next change of
  // piece.
  return -1;
}

void AudioManager::resumeMusic() {
  if (_isMusicOn) audio().resumeAll(SoundGroup::Music);
}

void AudioManager::stopAudio(int audioId) {
  if (audioId >= 0) audio().stop(audioId);
}

void AudioManager::stopAll() {
  musicName.clear();
  musicId = -1;
  for (SoundGroup group : {SoundGroup::Music, SoundGroup::Effect, SoundGroup::Interface}) audio().stopAll(group);
}
