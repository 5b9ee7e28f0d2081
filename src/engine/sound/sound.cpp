#include "engine/sound/sound.h"

#include "engine/bundles/bundle.h"
#include "engine/data/bytes.h"
#include "engine/object/component_class.h"

std::string packSound(const Sound& sound) {
  ByteWriter writer;
  writer.write(int32_t(sound.rate));
  writer.write(int32_t(sound.channels));
  writer.writeList(sound.samples);
  return writer.bytes;
}

void registerSound() {
  addAssetReader("sound", [](std::string_view bytes, Bundle&) {
    ByteReader reader(bytes);
    auto sound = std::make_shared<Sound>();
    sound->rate = reader.read<int32_t>();
    sound->channels = reader.read<int32_t>();
    sound->samples = reader.readList<int16_t>();
    if (sound->rate < 4000 || sound->rate > 192000 || sound->channels < 1 || sound->channels > 2) {
      throw std::runtime_error("a sound of an unknown kind");
    }
    return sound;
  });
}
