/*
 * Turns meshes, pixels and atlases into byte strings and back, and registers the readers that make
 * assets of them. The bytes carry neither field names nor a version, so each pack function and its
 * unpack counterpart must agree on order and types, and changing one means changing the other and
 * packing the data anew. Vertices are stored column by column, a sprite refers to its picture by
 * name, and registerDrawing() ties the readers to the kinds of asset and makes the component
 * classes known.
 */
#include "engine/drawing/assets.h"

#include "engine/bundles/bundle.h"
#include "engine/data/bytes.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/material.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/drawing/particles.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/object/component_class.h"

namespace {

// Meshes are most of what a level weighs. Their numbers are rounded to steps that nobody sees, and each is written as
// its difference from the one before: neighbours are alike, so little is left of them once they are compressed.
constexpr float PlaceSteps = 65535, NormalSteps = 2047, ShadeSteps = 255;

// Differences wrap around at 65536, which loses nothing: 10, 12, 11 become 10, 2, 65535.
void writeSteps(ByteWriter& writer, const std::vector<uint16_t>& numbers) {
  std::vector<uint16_t> steps;
  uint16_t last = 0;
  for (uint16_t number : numbers) steps.push_back(uint16_t(number - std::exchange(last, number)));
  writer.writeList(steps);
}

std::vector<uint16_t> readSteps(ByteReader& reader) {
  auto numbers = reader.readList<uint16_t>();
  uint16_t last = 0;
  // Adding wraps in the same way, so a falling number comes back exactly: 12 + 65535 is 65547,
  // which is 11 in sixteen bits.
  for (uint16_t& number : numbers) last = number = uint16_t(number + last);
  return numbers;
}

}  // namespace

std::string packMesh(const Mesh& mesh) {
  Bounds bounds;
  for (const MeshVertex& vertex : mesh.vertices) bounds.add(vertex.position);
  // An empty mesh has no lowest corner, so zero is written in its place.
  const glm::vec3 low = mesh.vertices.empty() ? glm::vec3(0) : bounds.min, size = bounds.size();
  ByteWriter writer;
  writer.write(low);
  writer.write(size);
  auto writeColumn = [&](auto&& numberOf) {
    std::vector<uint16_t> column;
    // The way through int matters for normals, which may be negative: -1 becomes -2047 and then
    // 63489, and unpackMesh() gets -2047 back by reading the number as int16_t.
    for (const MeshVertex& vertex : mesh.vertices) column.push_back(uint16_t(int(std::lround(numberOf(vertex)))));
    writeSteps(writer, column);
  };
  for (int axis = 0; axis < 3; ++axis) {
    writeColumn([&](const MeshVertex& vertex) {
      // Places are fractions of the mesh's own box, so the error is about half a step of its size
      // at most. With low -1 and size 2, a place of 0 becomes 32768 and is read back as about
      // 0.000015. A mesh that is flat along an axis would divide by zero there, so it stores 0 and
      // gets `low` back.
      return size[axis] > 0 ? (vertex.position[axis] - low[axis]) / size[axis] * PlaceSteps : 0;
    });
    writeColumn([&](const MeshVertex& vertex) { return vertex.normal[axis] * NormalSteps; });
  }
  writeColumn([&](const MeshVertex& vertex) { return vertex.shade * ShadeSteps; });
  writer.write(uint32_t(mesh.slots.size()));
  for (const auto& slot : mesh.slots) writeSteps(writer, slot);
  return writer.bytes;
}

namespace {

// Reads in the order in which packMesh() writes: the box, then place and normal for each axis, the
// shades and the slots. Data that does not fit together throws, so no half-read mesh gets out.
std::shared_ptr<const Mesh> unpackMesh(std::string_view bytes) {
  ByteReader reader(bytes);
  auto mesh = std::make_shared<Mesh>();
  const auto low = reader.read<glm::vec3>(), size = reader.read<glm::vec3>();
  auto readColumn = [&](auto&& set) {
    const auto column = readSteps(reader);
    // The first column with anything in it sets the number of vertices; each later one must be
    // just as long.
    if (mesh->vertices.empty()) mesh->vertices.resize(column.size());
    if (column.size() != mesh->vertices.size()) throw std::runtime_error("a mesh whose vertices are not whole");
    for (size_t i = 0; i < column.size(); ++i) set(mesh->vertices[i], column[i]);
  };
  for (int axis = 0; axis < 3; ++axis) {
    readColumn([&](MeshVertex& vertex, uint16_t number) {
      vertex.position[axis] = low[axis] + float(number) / PlaceSteps * size[axis];
    });
    readColumn(
        [&](MeshVertex& vertex, uint16_t number) { vertex.normal[axis] = float(int16_t(number)) / NormalSteps; });
  }
  readColumn([](MeshVertex& vertex, uint16_t number) { vertex.shade = float(number) / ShadeSteps; });
  auto slots = reader.read<uint32_t>();
  // Checked before the loop, so that a damaged count cannot make it read and store slots without
  // end.
  if (slots > 64) throw std::runtime_error("a mesh with too many slots");
  for (uint32_t i = 0; i < slots; ++i) {
    for (uint16_t index : mesh->slots.emplace_back(readSteps(reader))) {
      // An index is good only below the number of vertices, which is known by now because the
      // columns come first.
      if (index >= mesh->vertices.size()) throw std::runtime_error("a triangle outside its mesh");
    }
  }
  mesh->measure();
  return mesh;
}

std::shared_ptr<const Atlas> readAtlas(std::string_view bytes, Bundle& bundle) {
  auto atlas = std::make_shared<Atlas>();
  // Sprites that name the same picture share one SpritePicture, made from the pixel count of the
  // first of them. The sharing reaches no further than this one atlas.
  std::map<std::string, std::shared_ptr<const SpritePicture>> pictures;
  for (PackedSprite& packed : unpackAtlas(bytes)) {
    auto sprite = std::make_shared<Sprite>();
    sprite->name = std::move(packed.name);
    auto& picture = pictures[packed.picture];
    if (!picture) {
      picture = std::make_shared<const SpritePicture>(packed.pixels, bundle.later("picture", packed.picture));
    }
    sprite->picture = picture;
    sprite->size = packed.size;
    sprite->bleed = packed.bleed;
    sprite->border = packed.border;
    sprite->isOpaque = packed.isOpaque != 0;
    // std::move() is only a cast here, so the name can still be read as the key; the pointer is
    // moved in the assignment after that. A second sprite of the same name replaces the first.
    atlas->sprites[sprite->name] = std::move(sprite);
  }
  return atlas;
}

}  // namespace

std::string packPixels(const Pixels& pixels) {
  ByteWriter writer;
  writer.write(uint8_t(pixels.format));
  writer.write(uint32_t(pixels.width));
  writer.write(uint32_t(pixels.height));
  writer.write(uint32_t(pixels.levels.size()));
  for (const auto& level : pixels.levels) writer.writeList(level);
  return writer.bytes;
}

// The levels point into `bytes`, which must therefore outlive the result. They are written with
// writeList() and read with readText(), so both must lay out a run of bytes alike.
PixelView unpackPixels(std::string_view bytes) {
  ByteReader reader(bytes);
  PixelView pixels;
  // Every number other than 0 is taken for a field.
  pixels.format = reader.read<uint8_t>() == 0 ? PixelFormat::Colour : PixelFormat::Field;
  pixels.width = int(reader.read<uint32_t>());
  pixels.height = int(reader.read<uint32_t>());
  auto levels = reader.read<uint32_t>();
  // Sixteen levels are enough for halving 32768 down to 1. A larger count is cut off here, and
  // isWhole() then decides whether what was read fits the width and height.
  for (uint32_t i = 0; i < levels && i < 16; ++i) pixels.levels.push_back(reader.readText());
  if (!pixels.isWhole()) throw std::runtime_error("a picture of the wrong size");
  return pixels;
}

std::string packAtlas(const std::vector<PackedSprite>& sprites) {
  ByteWriter writer;
  for (const PackedSprite& sprite : sprites) {
    writer.writeText(sprite.name);
    writer.writeText(sprite.picture);
    writer.write(sprite.pixels);
    writer.write(sprite.size);
    writer.write(sprite.bleed);
    writer.write(sprite.border);
    writer.write(sprite.isOpaque);
  }
  return writer.bytes;
}

std::vector<PackedSprite> unpackAtlas(std::string_view bytes) {
  std::vector<PackedSprite> sprites;
  // There is no count in front: sprites follow one another until the bytes end, so nothing else
  // may be written after them.
  for (ByteReader reader(bytes); !reader.atEnd();) {
    PackedSprite& sprite = sprites.emplace_back();
    sprite.name = reader.readText();
    sprite.picture = reader.readText();
    sprite.pixels = reader.read<glm::ivec2>();
    sprite.size = reader.read<glm::vec2>();
    sprite.bleed = reader.read<glm::vec4>();
    sprite.border = reader.read<glm::vec4>();
    sprite.isOpaque = reader.read<uint8_t>();
  }
  return sprites;
}

void registerDrawing() {
  componentClasses().add<Camera>("Camera");
  componentClasses().add<MeshRenderer>("MeshRenderer");
  componentClasses().add<SpriteRenderer>("SpriteRenderer");
  componentClasses().add<Particles>("Particles");
  addAssetReader("mesh", [](std::string_view bytes, Bundle&) { return unpackMesh(bytes); });
  addAssetReader("atlas", readAtlas);
  // readAtlas() asks the bundle for its pictures by this same word, so the two must stay alike.
  addAssetReader("picture",
                 [](std::string_view bytes, Bundle&) { return std::make_shared<const Texture>(unpackPixels(bytes)); });
  addInnerAsset("sprite", "atlas", [](const std::shared_ptr<const void>& atlas, const std::string& name) {
    // The cast from void is unchecked. It holds because the reader for "atlas" above returns an
    // Atlas and nothing else.
    return std::static_pointer_cast<const Atlas>(atlas)->find(name);
  });
  addAssetReader("material", [](std::string_view bytes, Bundle&) {
    auto material = std::make_shared<Material>();
    readValue(readPackedJson(bytes), *material);
    return material;
  });
}
