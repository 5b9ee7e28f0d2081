#include "packer/sound_recipe.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

const Json Instruments = parseJson(R"({"tick": {"decay": 0.02}})");

/// At which steps of half a second a note begins.
std::vector<int> beatsOf(const char* recipe) {
  std::vector<std::string> problems;
  Sound sound = renderSound(parseJson(recipe), Instruments, problems);
  EXPECT_EQ(problems, std::vector<std::string>());
  std::vector<int> beats;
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
  EXPECT_EQ(beatsOf(R"({"step": 0.5, "loop": true, "parts": {
    "first": {"layers": [{"play": "tick", "notes": "C4 . .", "times": 2}, {"play": "tick", "notes": ". . . . C5"}]},
    "second": {"layers": [{"play": "tick", "notes": ". C4 | . C4"}]}
  }})"),
            (std::vector<int>{0, 3, 4, 7, 9}));
}

TEST(SoundRecipeTest, WhatATypingErrorLeavesSilentIsTold) {
  std::vector<std::string> problems;
  renderSound(parseJson(R"({"parts": {"a": {"layers": [{"play": "tick", "notes": "H4 C4"}, {"play": "tock"}]}}})"),
              Instruments, problems);
  EXPECT_EQ(problems, (std::vector<std::string>{"no such note: H4", "no such instrument: tock"}));
}
