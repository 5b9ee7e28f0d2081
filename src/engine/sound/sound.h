/*
 * Holds decoded 16-bit samples with the rate and channels that give their length.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/object/asset_kind.h"

/// Samples as the device plays them.
struct Sound {
  int rate = 44100;
  int channels = 1;
  std::vector<int16_t> samples;  ///< interleaved

  // In stereo at 44100, 88200 samples last 1 second.
  double seconds() const { return rate > 0 && channels > 0 ? double(samples.size()) / channels / rate : 0; }
};

std::string packSound(const Sound& sound);
void registerSound();

template <>
struct AssetKind<Sound> {
  static constexpr const char* name = "sound";
};
