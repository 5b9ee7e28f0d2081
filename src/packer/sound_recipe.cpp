#include "packer/sound_recipe.h"

#include <cmath>
#include <numbers>
#include <random>
#include <sstream>

#include "engine/data/fields.h"

namespace {

constexpr int Rate = 32000;
constexpr float Turn = 2 * std::numbers::pi_v<float>;

struct Partial {
  float ratio = 1, level = 1, decay = 1;  // decay: how long it sounds, against the whole note
};

/// An instrument, and with its layer's own members a layer.
struct Voice {
  std::string wave = "sine";
  std::vector<std::vector<float>> partials;  // ratio, level, decay
  float attack = 0.003f, decay = 0.3f, hold = 0, volume = 1;
  float slide = 0;             // semitones over the note
  std::vector<float> vibrato;  // Hz, semitones
  std::vector<float> filter;   // low pass from and to, Hz
  float highPass = 0;
  float click = 0;  // a short knock of noise at the start
  float drift = 0;  // semitones between two copies, one a little flat and one a little sharp: chorus
  // of a layer
  std::string notes = "C4";
  int times = 1;  // that the notes are played
  float step = 0.1f, at = 0;
  float swell = 0;             // each note louder than the one before by this share
  std::vector<float> accents;  // how loud each step of a bar is, over and over

  template <class F>
  void fields(F& f) {
    f("wave", wave), f("partials", partials), f("attack", attack), f("decay", decay), f("hold", hold);
    f("volume", volume), f("slide", slide), f("vibrato", vibrato), f("filter", filter), f("highPass", highPass);
    f("click", click), f("drift", drift), f("notes", notes), f("times", times), f("step", step), f("at", at),
        f("swell", swell), f("accents", accents);
  }
};

/// Hertz of "F#4", or 0.
float frequencyOf(const std::string& name) {
  static constexpr int Steps[] = {9, 11, 0, 2, 4, 5, 7};  // A to G, from C
  if (name.size() < 2 || name[0] < 'A' || name[0] > 'G') return 0;
  int step = Steps[name[0] - 'A'];
  size_t place = 1;
  if (name[1] == '#') ++step, ++place;
  if (name[1] == 'b') --step, ++place;
  if (place + 1 != name.size() || !std::isdigit((unsigned char)name[place])) return 0;
  int octave = name[place] - '0';
  return 440 * std::exp2((step - 9 + (octave - 4) * 12) / 12.0f);
}

/// The wave's next value. The phase stays below 1: a growing one would be rounded ever more, and long notes go flat.
float nextOf(const std::string& wave, float& phase, float hertz) {
  phase += hertz / Rate;
  phase -= std::floor(phase);
  if (wave == "triangle") return 1 - 4 * std::abs(phase - 0.5f);
  if (wave == "square") return std::tanh(6 * std::sin(Turn * phase));  // round corners: no harsh edge on a phone
  if (wave == "saw") return 2 * phase - 1;
  return std::sin(Turn * phase);
}

struct LowPass {
  float value = 0;
  float next(float input, float hertz) {
    float share = 1 - std::exp(-Turn * std::min(hertz, Rate * 0.45f) / Rate);
    return value += share * (input - value);
  }
};

void playNote(std::vector<float>& out, const Voice& voice, float frequency, double at, float length, float volume,
              std::minstd_rand& random) {
  std::uniform_real_distribution<float> noise(-1, 1);
  float sounding = std::max(voice.hold, length) + voice.decay;
  size_t first = size_t(at * Rate), count = size_t(sounding * 1.2f * Rate);
  if (out.size() < first + count) out.resize(first + count);
  std::vector<Partial> partials;
  for (const auto& given : voice.partials) {
    Partial partial;
    if (given.size() > 0) partial.ratio = given[0];
    if (given.size() > 1) partial.level = given[1];
    if (given.size() > 2) partial.decay = given[2];
    partials.push_back(partial);
  }
  if (partials.empty()) partials.push_back({});
  std::vector<float> phases(partials.size() * 2, 0);

  LowPass low, low2, high;
  for (size_t i = 0; i < count; ++i) {
    float time = float(i) / Rate, share = std::min(1.0f, time / sounding);
    float bend = voice.slide * share - voice.drift / 2;
    if (voice.vibrato.size() == 2) bend += voice.vibrato[1] * std::sin(Turn * voice.vibrato[0] * time);
    float hertz = frequency * std::exp2(bend / 12);
    float value = 0;
    if (voice.wave == "noise") {
      value = noise(random);
    } else {
      for (size_t p = 0; p < partials.size(); ++p) {
        if (hertz * partials[p].ratio > Rate * 0.45f) continue;
        float fading = voice.hold > 0 ? 1 : std::exp(-5 * time / (voice.decay * partials[p].decay + 0.001f));
        float wave = nextOf(voice.wave, phases[2 * p], hertz * partials[p].ratio);
        if (voice.drift > 0) {
          wave += nextOf(voice.wave, phases[2 * p + 1], hertz * partials[p].ratio * std::exp2(voice.drift / 12));
        }
        value += partials[p].level * fading * wave;
      }
      if (voice.drift > 0) value *= 0.6f;
    }
    float envelope = std::min(1.0f, time / std::max(voice.attack, 0.0005f));
    float released = time - std::max(voice.hold, 0.0f);
    if (released > 0) envelope *= std::exp(-5 * released / voice.decay);
    if (voice.filter.size() == 2) {
      float cut = voice.filter[0] * std::pow(voice.filter[1] / voice.filter[0], share);
      value = low2.next(low.next(value, cut), cut);
    }
    if (voice.highPass > 0) value -= high.next(value, voice.highPass);
    if (voice.click > 0) value += voice.click * noise(random) * std::exp(-time * 900);
    out[first + i] += value * envelope * volume;
  }
}

/// A layer's instrument with what the layer itself states; `voice` holds what counts for the whole recipe.
Voice readVoice(const Json& layer, const Json& instruments, Voice voice, std::vector<std::string>& problems) {
  std::string name = readText(layer, "play");
  const Json& instrument = memberOf(instruments, name);
  if (!name.empty() && !instrument.is_object()) problems.push_back("no such instrument: " + name);
  readValue(instrument, voice);
  float instrumentVolume = voice.volume;
  readValue(layer, voice);
  if (layer.contains("volume")) voice.volume *= instrumentVolume;
  return voice;
}

/// Plays its notes from `start` on, in seconds; says when the last one's time is over, though it may ring on.
double playLayer(std::vector<float>& out, const Voice& voice, double start, std::minstd_rand& random,
                 std::vector<std::string>& problems) {
  std::vector<std::string> notes;
  for (int time = 0; time < voice.times; ++time) {
    std::istringstream words(voice.notes);
    notes.insert(notes.end(), std::istream_iterator<std::string>(words), {});
  }
  double at = start + voice.at;
  float volume = voice.volume;
  std::erase(notes, "|");
  for (size_t i = 0; i < notes.size(); ++i, at += voice.step) {
    if (notes[i] == "." || notes[i] == "_") continue;
    const float accent = voice.accents.empty() ? 1 : voice.accents[i % voice.accents.size()];
    float held = 0;
    for (size_t next = i + 1; next < notes.size() && notes[next] == "_"; ++next) held += voice.step;
    std::istringstream chord(notes[i]);
    for (std::string name; std::getline(chord, name, '+');) {
      if (float frequency = frequencyOf(name)) {
        playNote(out, voice, frequency, at, held, volume * accent, random);
      } else {
        problems.push_back("no such note: " + name);
      }
    }
    volume *= 1 + voice.swell;
  }
  return at;
}

/// A small friendly room: four echoes that feed themselves, smeared by two more.
void addRoom(std::vector<float>& samples, float amount) {
  if (amount <= 0) return;
  samples.resize(samples.size() + Rate * 0.6f);
  std::vector<float> wet(samples.size());
  for (float delay : {0.0297f, 0.0371f, 0.0411f, 0.0437f}) {
    std::vector<float> echo(size_t(delay * Rate));
    LowPass soft;
    for (size_t i = 0; i < samples.size(); ++i) {
      float& place = echo[i % echo.size()];
      wet[i] += place * 0.25f;
      place = samples[i] + 0.76f * soft.next(place, 5000);
    }
  }
  for (float delay : {0.005f, 0.0017f}) {
    std::vector<float> echo(size_t(delay * Rate));
    for (size_t i = 0; i < wet.size(); ++i) {
      float& place = echo[i % echo.size()];
      float before = place;
      place = wet[i] + 0.7f * before;
      wet[i] = before - 0.7f * place;
    }
  }
  for (size_t i = 0; i < samples.size(); ++i) samples[i] += amount * wet[i];
}

/// Of the loudest twentieth of a second: what makes two sounds seem equally loud, whatever their peaks are.
float loudnessOf(const std::vector<float>& samples) {
  constexpr size_t Window = Rate / 20;
  double loudest = 1e-6;
  for (size_t first = 0; first < samples.size(); first += Window / 2) {
    double sum = 0;
    for (size_t i = first; i < std::min(first + Window, samples.size()); ++i) sum += double(samples[i]) * samples[i];
    loudest = std::max(loudest, sum / Window);
  }
  return float(std::sqrt(loudest));
}

}  // namespace

Sound renderSound(const Json& recipe, const Json& instruments, std::vector<std::string>& problems) {
  std::minstd_rand random(1);  // the same sound in every build
  std::vector<float> samples;
  Voice common;
  common.step = float(readNumber(recipe, "step", common.step));
  readValue(memberOf(recipe, "accents"), common.accents);
  double end = 0;
  auto playLayers = [&](const Json& layers) {
    const double start = end;
    for (const Json& layer : layers) {
      Voice voice = readVoice(layer, instruments, common, problems);
      end = std::max(end, playLayer(samples, voice, start, random, problems));
    }
  };
  playLayers(memberOf(recipe, "layers"));
  for (const Json& part : memberOf(recipe, "parts")) playLayers(memberOf(part, "layers"));
  if (samples.empty()) problems.push_back("no layers");
  addRoom(samples, float(readNumber(recipe, "room")));

  if (readBool(recipe, "loop")) {
    size_t length = size_t(end * Rate);
    for (size_t i = length; i < samples.size() && length > 0; ++i) samples[i % length] += samples[i];
    samples.resize(length);
  } else {
    size_t last = samples.size();
    while (last > 1 && std::abs(samples[last - 1]) < 0.001f) --last;
    samples.resize(last);
    size_t fade = std::min<size_t>(samples.size(), Rate / 100);
    for (size_t i = 0; i < fade; ++i) samples[samples.size() - 1 - i] *= float(i) / fade;
  }

  float gain = float(readNumber(recipe, "volume", 0.7)) * 0.45f / loudnessOf(samples);
  Sound sound{.rate = Rate, .channels = 1, .samples = {}};
  sound.samples.reserve(samples.size());
  for (float value : samples) sound.samples.push_back(int16_t(std::lround(std::tanh(value * gain) * 32000)));
  return sound;
}
