/*
 * Plays sounds through OpenAL, with one source for each running id and one buffer for each
 * distinct sound, shared by its sources. An id leaves _sources by stop, which silences it at once,
 * or by letEnd, which moves the source to _ending to play out until a later start or the
 * destructor frees it. Opening and closing the card run on threads of their own, since either may
 * hang.
 */
#include "engine/sound/device.h"

#include <al.h>
#include <alc.h>

#include <chrono>
#include <future>
#include <map>
#include <thread>

#include "engine/log/log.h"

namespace {

class OpenAlDevice final : public SoundDevice {
 public:
  OpenAlDevice(ALCdevice* device, ALCcontext* context) : _device(device), _context(context) {}

  // Sources go before buffers, because OpenAL refuses to delete a buffer that a source still uses.
  ~OpenAlDevice() override {
    while (!_sources.empty()) stop(_sources.begin()->first);
    freeEnded(true);
    for (auto& [sound, buffer] : _buffers) alDeleteBuffers(1, &buffer.name);
    alcMakeContextCurrent(nullptr);
    giveBack();
  }

  void start(int id, const std::shared_ptr<const Sound>& sound, float volume, float pitch, bool loop) override {
    stop(id);
    freeEnded();
    ALuint source = 0;
    // Clears an older error, so that the check below speaks of alGenSources alone.
    alGetError();
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR) return;  // more at once than the card can mix: this one stays unheard
    alSourcei(source, AL_BUFFER, ALint(bufferOf(sound)));
    alSourcef(source, AL_GAIN, volume);
    alSourcef(source, AL_PITCH, pitch);
    alSourcei(source, AL_LOOPING, loop);
    alSourcePlay(source);
    _sources[id] = source;
  }
  void stop(int id) override {
    auto found = _sources.find(id);
    if (found == _sources.end()) return;
    alSourceStop(found->second);
    alDeleteSources(1, &found->second);
    _sources.erase(found);
  }
  void letEnd(int id) override {
    auto found = _sources.find(id);
    if (found == _sources.end()) return;
    _ending.push_back(found->second);
    _sources.erase(found);
  }
  void pause(int id) override { forSource(id, alSourcePause); }
  // alSourcePlay carries a paused source on but begins a playing one anew, so only a paused one
  // may be resumed.
  void resume(int id) override { forSource(id, alSourcePlay); }
  void setVolume(int id, float volume) override {
    forSource(id, [volume](ALuint source) { alSourcef(source, AL_GAIN, volume); });
  }

 private:
  /// A sound system that has stopped answering keeps nobody in the game.
  void giveBack() {
    constexpr std::chrono::seconds Longest(1);
    // The task copies both pointers, as it may outlast this object. A future from a packaged_task,
    // unlike one from std::async, doesn't wait when destroyed, so this step holds the destructor
    // up for about a second at most.
    std::packaged_task<void()> close([device = _device, context = _context] {
      alcDestroyContext(context);
      alcCloseDevice(device);
    });
    const std::future<void> closed = close.get_future();
    std::thread(std::move(close)).detach();
    closed.wait_for(Longest);
  }

  struct Buffer {
    ALuint name;
    std::shared_ptr<const Sound> sound;  // keeps the address that finds it taken
  };

  void freeEnded(bool all = false) {
    std::erase_if(_ending, [all](ALuint source) {
      // Should the query fail, the source counts as ended and is freed.
      ALint state = AL_STOPPED;
      alGetSourcei(source, AL_SOURCE_STATE, &state);
      if (state == AL_PLAYING && !all) return false;
      alSourceStop(source);
      alDeleteSources(1, &source);
      return true;
    });
  }

  template <class Act>
  void forSource(int id, Act act) {
    auto found = _sources.find(id);
    if (found != _sources.end()) act(found->second);
  }
  ALuint bufferOf(const std::shared_ptr<const Sound>& sound) {
    // A sound is uploaded once, at its first start; one second of mono at 44100 takes 44100 * 2 =
    // 88200 bytes.
    auto [place, added] = _buffers.try_emplace(sound.get(), Buffer{0, sound});
    if (added) {
      alGenBuffers(1, &place->second.name);
      alBufferData(place->second.name, sound->channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16,
                   sound->samples.data(), ALsizei(sound->samples.size() * sizeof(int16_t)), sound->rate);
    }
    return place->second.name;
  }

  ALCdevice* _device;
  ALCcontext* _context;
  std::map<int, ALuint> _sources;
  std::vector<ALuint> _ending;
  std::map<const Sound*, Buffer> _buffers;
};

std::shared_ptr<SoundDevice> openCard() {
  if (ALCdevice* device = alcOpenDevice(nullptr)) {
    ALCcontext* context = alcCreateContext(device, nullptr);
    if (context && alcMakeContextCurrent(context)) return std::make_shared<OpenAlDevice>(device, context);
    if (context) alcDestroyContext(context);
    alcCloseDevice(device);
  }
  logInformation("No sound card: the game plays silently");
  return std::make_shared<SoundDevice>();
}

}  // namespace

Task<std::shared_ptr<SoundDevice>> openSoundDevice() {
  Task<std::shared_ptr<SoundDevice>> opened;
  // The thread has its own copy of the task, since this function may return before the card
  // answers.
  std::thread([opened] { opened.set(openCard()); }).detach();
  return opened;
}
