/*
 * Turns a sound into bytes for a bundle and back: rate, channels, a flag for packing, then the
 * samples. Writer and reader must keep the same order and widths.
 */
#include "engine/sound/sound.h"

#include "engine/bundles/bundle.h"
#include "engine/data/bytes.h"
#include "engine/object/component_class.h"
#include "engine/sound/packed_samples.h"

std::string packSound(const Sound& sound) {
  constexpr double LongestEffect = 15;  // seconds; what lasts longer is music, and worth packing
  // Packing predicts a sample from the two before it, which interleaved channels would mix up. The
  // samples of 20 seconds of mono at 44100 shrink from 1764000 bytes to 441000.
  const bool isMusic = sound.channels == 1 && sound.seconds() > LongestEffect;
  ByteWriter writer;
  writer.write(int32_t(sound.rate));
  writer.write(int32_t(sound.channels));
  writer.write(uint8_t(isMusic));
  isMusic ? writer.writeList(packSamples(sound.samples)) : writer.writeList(sound.samples);
  return writer.bytes;
}

void registerSound() {
  addAssetReader("sound", [](std::string_view bytes, Bundle&) {
    ByteReader reader(bytes);
    auto sound = std::make_shared<Sound>();
    sound->rate = reader.read<int32_t>();
    sound->channels = reader.read<int32_t>();
    const bool isMusic = reader.read<uint8_t>() != 0;
    sound->samples = isMusic ? unpackSamples(reader.readList<uint8_t>()) : reader.readList<int16_t>();
    if (sound->rate < 4000 || sound->rate > 192000 || sound->channels < 1 || sound->channels > 2) {
      throw std::runtime_error("a sound of an unknown kind");
    }
    return sound;
  });
}
