/*
 * Renders recipes into samples and measures those, instead of comparing them with stored sounds.
 * render() expects a recipe without problems, and beatsOf() turns its sound into a list of the
 * steps that begin with a note. The tests cover the order of parts and layers, accents, drift,
 * pitch over time and the complaints about unknown names.
 */
#include "packer/sound_recipe.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

// So short a decay that a note has died away before the next step; otherwise a rest would still
// sound and be taken for a note.
const Json Instruments = parseJson(R"({"tick": {"decay": 0.02}})");

Sound render(const char* recipe) {
  std::vector<std::string> problems;
  Sound sound = renderSound(parseJson(recipe), Instruments, problems);
  EXPECT_EQ(problems, std::vector<std::string>());
  return sound;
}

/// At which steps of half a second a note begins.
std::vector<int> beatsOf(const char* recipe) {
  Sound sound = render(recipe);
  std::vector<int> beats;
  // Cuts the sound into steps of half a second and looks at the first hundredth of a second of
  // each. A sample above 1000 there counts as the beginning of a note.
  for (size_t step = 0, width = size_t(sound.rate) / 2; step * width < sound.samples.size(); ++step) {
    auto first = sound.samples.begin() + ptrdiff_t(step * width);
    if (std::any_of(first, first + sound.rate / 100, [](int16_t sample) { return sample > 1000; })) {
      beats.push_back(int(step));
    }
  }
  return beats;
}

}  // namespace

TEST(SoundRecipeTest, PartsFollowOneAnotherAndLayersRepeatTheirNotes) {
  // The first part repeats three steps twice, which gives beats 0 and 3, while its other layer
  // plays on 4. It is six steps long, so the second part starts at 6 and its notes on 1 and 3 come
  // at 7 and 9.
  EXPECT_EQ(beatsOf(R"({"step": 0.5, "loop": true, "parts": {
    "first": {"layers": [{"play": "tick", "notes": "C4 . .", "times": 2}, {"play": "tick", "notes": ". . . . C5"}]},
    "second": {"layers": [{"play": "tick", "notes": ". C4 | . C4"}]}
  }})"),
            (std::vector<int>{0, 3, 4, 7, 9}));
}

TEST(SoundRecipeTest, AccentsFollowTheStepsOfEachBarAndNotTheNotes) {
  Sound sound = render(R"({"step": 0.25, "accents": [1, 0.25, 0.5], "volume": 0.1, "loop": true, "layers": [
    {"play": "tick", "notes": "C4 C4 C4 | C4 . C4"},
    {"play": "tick", "notes": ". . . . . . C4 C4", "accents": [1]}
  ]})");
  const ptrdiff_t step = sound.rate / 4;
  std::vector<float> shares;
  // The walk stops only when it meets the end exactly, so the sound has to be a whole number of
  // steps long; here it is eight.
  for (auto beat = sound.samples.begin(); beat != sound.samples.end(); beat += step) {
    shares.push_back(*std::max_element(beat, beat + step));
  }
  // The loudest is copied before the first share is overwritten. Shares are rounded to twentieths,
  // which leaves room for small differences between the notes.
  for (float loudest = shares[0]; float& share : shares) share = std::round(share / loudest * 20) / 20;
  // In the second bar the rest uses up the accent 0.25, so the last note gets 0.5. The second
  // layer has its own accents and plays both its notes in full.
  EXPECT_EQ(shares, (std::vector<float>{1, 0.25, 0.5, 1, 0, 0.5, 1, 1}));
}

TEST(SoundRecipeTest, AChorusLiesAroundItsNoteAndNotAboveIt) {
  Sound chorus = render(R"({"loop": true, "layers": [{"notes": "A4", "drift": 12}]})");
  // Twelve semitones of drift are spread evenly: six below A4 is D#4, six above it is D#5.
  Sound chord = render(R"({"loop": true, "layers": [{"notes": "D#4+D#5"}]})");
  ASSERT_EQ(chorus.samples.size(), chord.samples.size());
  for (size_t i = 0; i < chord.samples.size(); ++i) ASSERT_NEAR(chorus.samples[i], chord.samples[i], 100) << i;
}

TEST(SoundRecipeTest, ALongNoteKeepsItsPitch) {
  Sound sound = render(R"({"layers": [{"notes": "A5", "hold": 6}]})");
  int waves = 0;
  // Counts the waves by their upward crossings of zero during the sixth second, where a small
  // error of pitch would have had time to grow. A5 makes 880 in a second.
  for (auto value = sound.samples.begin() + 5 * sound.rate; value != sound.samples.begin() + 6 * sound.rate; ++value) {
    waves += value[0] < 0 && value[1] >= 0;
  }
  EXPECT_NEAR(waves, 880, 1);
}

TEST(SoundRecipeTest, WhatATypingErrorLeavesSilentIsTold) {
  std::vector<std::string> problems;
  renderSound(parseJson(R"({"parts": {"a": {"layers": [{"play": "tick", "notes": "H4 C4"}, {"play": "tock"}]}}})"),
              Instruments, problems);
  // The good note and the known instrument bring no line, and the two mistakes come in the order
  // of the layers.
  EXPECT_EQ(problems, (std::vector<std::string>{"no such note: H4", "no such instrument: tock"}));
}
