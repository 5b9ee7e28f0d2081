#pragma once

#include <cstdint>
#include <vector>

/// Samples of one channel in half a byte each: minutes of music in a few megabytes of the bundle.
/// Each half byte says how far a sample lies from where the two before it point, on a scale that follows the sound.
std::vector<uint8_t> packSamples(const std::vector<int16_t>& samples);
/// Of an odd number of samples the last one comes twice.
std::vector<int16_t> unpackSamples(const std::vector<uint8_t>& packed);
