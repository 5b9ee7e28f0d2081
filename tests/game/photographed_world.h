#pragma once

#include <filesystem>
#include <set>

#include "engine/drawing/backend.h"
#include "engine/picture/draw_frame.h"
#include "game/device_covers.h"
#include "game/game_world.h"
#include "hidden_window.h"
#include "shapes.h"

/// A game that leaves pictures of its screens in `build/screens`, with what the device covers of them. Nothing that
/// is read or pressed may lie there.
template <class World = GameWorld>
class PhotographedWorld : public World {
 protected:
  void SetUp() override {
    useDrawingBackend(makeOpenGlBackend(openHiddenWindow()));
    setDrawing(false);
    std::filesystem::create_directories(folder);
    World::SetUp();
  }
  void TearDown() override {
    World::TearDown();
    setDrawing(true);
    useDrawingBackend(std::make_unique<DrawingBackend>());
  }

  /// One for each name.
  void photograph(const std::string& name) {
    if (!seen.insert(name).second) return;
    setDrawing(true);
    step();
    Pixels picture = lastPicture();
    drawDevice(picture);
    EXPECT_TRUE(writePicture(folder / (name + ".png"), picture));
    setDrawing(false);
    for (const std::string& covered : coveredByDevice()) ADD_FAILURE() << name << ": the device covers " << covered;
  }

  const std::filesystem::path folder = std::filesystem::path(PACKED_CONTENT).parent_path() / "screens";
  std::set<std::string> seen;
};
