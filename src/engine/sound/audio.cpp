/*
 * Keeps a list of playing voices and passes changes to them on to the current sound device. play
 * adds a voice and starts it; run, called once a frame, takes the elapsed time off the running
 * voices and drops those that reach zero, so an ending never depends on the device. Loops stay
 * until stopped. A voice's own pause and the suspension of all are held apart, and a voice sounds
 * only when neither holds.
 */
#include "engine/sound/audio.h"

#include <algorithm>

Audio::Audio() : _device(std::make_shared<SoundDevice>()) {}

void Audio::use(std::shared_ptr<SoundDevice> device) {
  for (const Voice& voice : _voices) _device->stop(voice.id);
  _device = std::move(device);
  for (const Voice& voice : _voices) voice.loop ? start(voice) : void();
}

int Audio::play(const std::shared_ptr<const Sound>& sound, SoundGroup group, float volume, float pitch, bool loop) {
  // A null sound has no length to read, and with a pitch of zero or less the remaining time would
  // never fall.
  if (!sound || pitch <= 0) return Nothing;
  start(_voices.emplace_back(Voice{++_lastId, group, sound, volume, pitch, loop}));
  return _lastId;
}

void Audio::start(const Voice& voice) {
  _device->start(voice.id, voice.sound, voice.volume, voice.pitch, voice.loop);
  // Started first and then paused, so that a later resume finds something to go on with.
  if (voice.paused || _suspended) _device->pause(voice.id);
}

Audio::Voice* Audio::find(int id) {
  auto found = std::find_if(_voices.begin(), _voices.end(), [id](const Voice& voice) { return voice.id == id; });
  return found == _voices.end() ? nullptr : &*found;
}

void Audio::stop(int id) {
  if (!find(id)) return;
  _device->stop(id);
  std::erase_if(_voices, [id](const Voice& voice) { return voice.id == id; });
}

void Audio::stopAll(SoundGroup group) {
  std::erase_if(_voices, [&](const Voice& voice) {
    if (voice.group != group) return false;
    _device->stop(voice.id);
    return true;
  });
}

bool Audio::isPlaying(int id) const { return const_cast<Audio*>(this)->find(id) != nullptr; }

void Audio::setPaused(Voice& voice, bool paused) {
  // While suspended only the wish is noted; setSuspended(false) then resumes just the voices not
  // paused themselves.
  if (std::exchange(voice.paused, paused) == paused || _suspended) return;
  paused ? _device->pause(voice.id) : _device->resume(voice.id);
}

void Audio::pause(int id) {
  if (Voice* voice = find(id)) setPaused(*voice, true);
}
void Audio::resume(int id) {
  if (Voice* voice = find(id)) setPaused(*voice, false);
}
void Audio::pauseAll(SoundGroup group) {
  for (Voice& voice : _voices) voice.group == group ? setPaused(voice, true) : void();
}
void Audio::resumeAll(SoundGroup group) {
  for (Voice& voice : _voices) voice.group == group ? setPaused(voice, false) : void();
}

void Audio::setVolume(int id, float volume) {
  if (Voice* voice = find(id)) _device->setVolume(id, voice->volume = volume);
}

void Audio::setSuspended(bool suspended) {
  if (std::exchange(_suspended, suspended) == suspended) return;
  for (const Voice& voice : _voices) {
    if (!voice.paused) suspended ? _device->pause(voice.id) : _device->resume(voice.id);
  }
}

void Audio::run(double seconds) {
  std::erase_if(_voices, [&](Voice& voice) {
    if (voice.paused || voice.loop || _suspended) return false;
    // At pitch 1.5 a 3-second sound is over after 2 seconds.
    voice.remaining -= seconds * voice.pitch;
    if (voice.remaining > 0) return false;
    _device->letEnd(voice.id);
    return true;
  });
}

void Audio::clear() {
  for (const Voice& voice : _voices) _device->stop(voice.id);
  // _lastId runs on, so an old id can't reach a new voice.
  _voices.clear();
  _suspended = false;
}

Audio& audio() {
  static Audio audio;
  return audio;
}
