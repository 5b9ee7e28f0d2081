#include "engine/sound/packed_samples.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>

namespace {

/// Widths of a step, each a tenth wider than the one before, in sixteenths of a sample's unit.
constexpr auto Widths = [] {
  std::array<int32_t, 104> widths{};
  double width = 16;
  for (int32_t& each : widths) each = int32_t(width), width *= 1.1;
  return widths;
}();
constexpr std::array<int8_t, 8> ScaleMoves = {-1, -1, -1, -1, 2, 4, 6, 8};  // small steps narrow it, large ones widen
constexpr int Sign = 8;

struct Track {
  int32_t last = 0, before = 0, scale = 40;

  int expected() const { return (last * 118 - before * 56) / 64; }

  /// What one half byte does, alike for packing and unpacking.
  int16_t follow(int half) {
    int size = half & (Sign - 1);
    int distance = Widths[scale] * (2 * size + 1) / 128;
    int sample = std::clamp(expected() + (half & Sign ? -distance : distance), -32768, 32767);
    before = std::exchange(last, sample);
    scale = std::clamp(scale + ScaleMoves[size], 0, int(Widths.size()) - 1);
    return int16_t(sample);
  }

  int halfTowards(int sample) const {
    int distance = sample - expected();
    int size = std::min(std::abs(distance) * 64 / Widths[scale], Sign - 1);
    return distance < 0 ? size | Sign : size;
  }
};

}  // namespace

std::vector<uint8_t> packSamples(const std::vector<int16_t>& samples) {
  Track track;
  std::vector<uint8_t> packed((samples.size() + 1) / 2);
  for (size_t i = 0; i < packed.size() * 2; ++i) {
    int half = track.halfTowards(samples[std::min(i, samples.size() - 1)]);
    track.follow(half);
    packed[i / 2] |= uint8_t(half << (i % 2 * 4));
  }
  return packed;
}

std::vector<int16_t> unpackSamples(const std::vector<uint8_t>& packed) {
  Track track;
  std::vector<int16_t> samples(packed.size() * 2);
  for (size_t i = 0; i < packed.size(); ++i) {
    samples[2 * i] = track.follow(packed[i] & 15);
    samples[2 * i + 1] = track.follow(packed[i] >> 4);
  }
  return samples;
}
