/*
 * Tests sound at three levels: the game's own count of what is playing, which needs no card, the
 * sources that a real OpenAL device plays, and the packing of music in a bundle. The first two
 * advance Audio by hand with `run`, so sounds end by the time given there and not by the clock on
 * the wall.
 */
#include "engine/sound/audio.h"

#include <al.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <typeinfo>

#include "engine/bundles/bundle.h"
#include "engine/sound/device.h"

TEST(AudioTest, SoundsEndAfterTheirLengthAlsoWithoutASoundCard) {
  Audio audio;
  // 200 samples in 2 channels at 100 per second last one second.
  auto second = std::make_shared<Sound>(Sound{.rate = 100, .channels = 2, .samples = std::vector<int16_t>(200)});
  EXPECT_EQ(audio.play(nullptr, SoundGroup::Effect), Audio::Nothing);
  // At half speed the second lasts two: 1.5 are gone before the suspension and the pause, whose 10
  // seconds must not count, and 0.6 more end it.
  int slow = audio.play(second, SoundGroup::Effect, 1, 0.5f);
  int music = audio.play(second, SoundGroup::Music, 1, 1, true);
  int empty = audio.play(std::make_shared<Sound>(), SoundGroup::Interface);
  audio.run(1.5);
  EXPECT_FALSE(audio.isPlaying(empty));
  EXPECT_TRUE(audio.isPlaying(slow));
  audio.setSuspended(true);
  audio.run(10);
  audio.setSuspended(false);
  EXPECT_TRUE(audio.isPlaying(slow));
  audio.pause(slow);
  audio.run(10);
  EXPECT_TRUE(audio.isPlaying(slow));
  audio.resume(slow);
  audio.run(0.6);
  EXPECT_FALSE(audio.isPlaying(slow));
  EXPECT_TRUE(audio.isPlaying(music));
  audio.stopAll(SoundGroup::Music);
  EXPECT_EQ(audio.count(), 0u);
}

TEST(AudioTest, ASoundCardPlaysWhatTheGamePlays) {
  // OpenAL Soft reads this when it starts, so it must be set before the device is opened.
  setenv("ALSOFT_DRIVERS", "null", 1);  // a card that nobody hears
  std::shared_ptr<SoundDevice> card = openSoundDevice().wait();
  const SoundDevice& opened = *card;
  // Through the reference typeid sees the real class, which must be a derived one and not the
  // plain SoundDevice.
  EXPECT_NE(typeid(opened), typeid(SoundDevice));
  constexpr size_t Endless = 8, All = 400;  // more than the card can mix
  auto countHeard = [] {
    size_t heard = 0;
    for (ALuint source = 1; source <= All; ++source) {
      ALint state = 0;
      // The names are simply tried from 1 to 400, and asking for the state of one that does not
      // exist would be an error.
      if (alIsSource(source)) alGetSourcei(source, AL_SOURCE_STATE, &state);
      heard += state == AL_PLAYING;
    }
    return heard;
  };
  Audio audio;
  auto second = std::make_shared<Sound>(Sound{.rate = 8000, .channels = 1, .samples = std::vector<int16_t>(8000)});
  // Speeds run from 1 to 1.06, so no sound that plays once outlasts a second, and `run(2)` leaves
  // just the 8 that loop.
  auto play = [&](size_t i) { audio.play(second, SoundGroup::Effect, 0.5f, 1 + 0.01f * float(i % 7), i < Endless); };
  for (size_t i = 0; i < Endless; ++i) play(i);
  audio.use(std::move(card));
  EXPECT_EQ(countHeard(), Endless) << "it may come when the music is already playing";
  for (size_t i = Endless; i < All; ++i) play(i);
  EXPECT_GE(countHeard(), Endless) << "the others may have ended by now";
  audio.run(2);
  EXPECT_EQ(audio.count(), Endless);
  audio.stopAll(SoundGroup::Effect);
  audio.use(std::make_shared<SoundDevice>());
}

TEST(AudioTest, MusicLiesInTheBundleInAQuarterOfItsBytes) {
  Sound original{.rate = 8000, .channels = 1, .samples = {}};
  for (int i = 0; i < 20 * original.rate; ++i) {
    // The drum strikes every 4000 samples, twice a second, and fades quickly. All parts together
    // stay below 13000, well within 16 bits.
    double turn = 2 * M_PI * i / original.rate, drum = std::exp(-0.01 * (i % 4000)) * std::sin(turn * 1500);
    original.samples.push_back(int16_t(6000 * std::sin(turn * 220) + 4000 * std::sin(turn * 330) + 3000 * drum));
  }
  std::string packed = packSound(original);
  EXPECT_LT(packed.size(), original.samples.size() * sizeof(int16_t) / 4 + 100);
  registerSound();
  BundleWriter writer;
  writer.add("sound", "tune", packed);
  auto tune = Bundle::read(writer.write(), "music")->find<Sound>("tune");
  ASSERT_TRUE(tune);
  // The loop below reads both by the same index, so a different length must stop the test here.
  ASSERT_EQ(tune->samples.size(), original.samples.size());
  double signal = 0, noise = 0;
  for (size_t i = 0; i < original.samples.size(); ++i) {
    signal += std::pow(original.samples[i], 2), noise += std::pow(original.samples[i] - tune->samples[i], 2);
  }
  // 30 decibels mean that the noise has less than a thousandth of the signal's power.
  EXPECT_GT(10 * std::log10(signal / noise), 30) << "decibels";
}
