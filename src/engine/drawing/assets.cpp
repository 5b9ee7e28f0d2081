#include "engine/drawing/assets.h"

#include "engine/bundles/bundle.h"
#include "engine/data/bytes.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/material.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/drawing/particles.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/object/component_class.h"

std::string packMesh(const Mesh& mesh) {
  ByteWriter writer;
  writer.writeList(mesh.vertices);
  writer.write(uint32_t(mesh.slots.size()));
  for (const auto& slot : mesh.slots) writer.writeList(slot);
  return writer.bytes;
}

namespace {

std::shared_ptr<const Mesh> unpackMesh(std::string_view bytes) {
  ByteReader reader(bytes);
  auto mesh = std::make_shared<Mesh>();
  mesh->vertices = reader.readList<MeshVertex>();
  auto slots = reader.read<uint32_t>();
  if (slots > 64) throw std::runtime_error("a mesh with too many slots");
  for (uint32_t i = 0; i < slots; ++i) {
    for (uint16_t index : mesh->slots.emplace_back(reader.readList<uint16_t>())) {
      if (index >= mesh->vertices.size()) throw std::runtime_error("a triangle outside its mesh");
    }
  }
  mesh->measure();
  return mesh;
}

std::shared_ptr<const Atlas> readAtlas(std::string_view bytes, Bundle& bundle) {
  auto atlas = std::make_shared<Atlas>();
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

PixelView unpackPixels(std::string_view bytes) {
  ByteReader reader(bytes);
  PixelView pixels;
  pixels.format = reader.read<uint8_t>() == 0 ? PixelFormat::Colour : PixelFormat::Field;
  pixels.width = int(reader.read<uint32_t>());
  pixels.height = int(reader.read<uint32_t>());
  auto levels = reader.read<uint32_t>();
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
  addAssetReader("picture",
                 [](std::string_view bytes, Bundle&) { return std::make_shared<const Texture>(unpackPixels(bytes)); });
  addInnerAsset("sprite", "atlas", [](const std::shared_ptr<const void>& atlas, const std::string& name) {
    return std::static_pointer_cast<const Atlas>(atlas)->find(name);
  });
  addAssetReader("material", [](std::string_view bytes, Bundle&) {
    auto material = std::make_shared<Material>();
    readValue(readPackedJson(bytes), *material);
    return material;
  });
}
