#include "engine/drawing/batch_painter.h"

#include <gtest/gtest.h>

#include <random>

namespace {

/// Keeps what is painted, in its order: each element's number travels in its colour.
struct Recorder : DrawingBackend {
  std::vector<uint32_t> order;
  int batches = 0;
  void drawPaint(const std::vector<PaintBatch>& all, size_t count, const glm::mat4&, bool) override {
    order.clear();
    batches = int(count);
    for (size_t i = 0; i < count; ++i) {
      for (size_t corner = 0; corner < all[i].corners.size(); corner += 4)
        order.push_back(all[i].corners[corner].colour);
    }
  }
};

class Batches : public testing::Test {
 protected:
  void SetUp() override {
    auto made = std::make_unique<Recorder>();
    recorder = made.get();
    useDrawingBackend(std::move(made));
    for (auto& texture : textures) {
      texture = std::make_shared<const Texture>(Pixels{PixelFormat::Colour, 1, 1, {{1, 1, 1, 1}}});
    }
  }
  void TearDown() override {
    for (auto& texture : textures) texture.reset();
    useDrawingBackend(std::make_unique<DrawingBackend>());
  }
  void paint(uint32_t number, int texture, glm::vec2 low, glm::vec2 size) {
    glm::vec2 high = low + size;
    PaintVertex corners[4] = {{{low, 0}, {}, number},
                              {{low.x, high.y, 0}, {}, number},
                              {{high, 0}, {}, number},
                              {{high.x, low.y, 0}, {}, number}};
    painter.quad(textures[texture], corners, nullptr);
  }
  void flush() { painter.flush(glm::mat4(1), false); }

  Recorder* recorder;
  BatchPainter painter;
  std::shared_ptr<const Texture> textures[3];
};

TEST_F(Batches, JoiningNeverChangesWhatLiesOnTop) {
  std::minstd_rand random(5);
  for (int round = 0; round < 50; ++round) {
    std::vector<glm::vec4> places;
    for (uint32_t i = 0; i < 60; ++i) {
      glm::vec2 low(random() % 100, random() % 100), size(1 + random() % 20, 1 + random() % 20);
      places.emplace_back(low, low + size);
      paint(i, int(random() % 3), low, size);
    }
    flush();
    ASSERT_EQ(recorder->order.size(), places.size());
    for (size_t earlier = 0; earlier < places.size(); ++earlier) {
      for (size_t later = earlier + 1; later < places.size(); ++later) {
        const glm::vec4 &below = places[recorder->order[later]], &above = places[recorder->order[earlier]];
        bool touch = below.x < above.z && above.x < below.z && below.y < above.w && above.y < below.w;
        ASSERT_FALSE(touch && recorder->order[later] < recorder->order[earlier]) << "round " << round;
      }
    }
  }
}

TEST_F(Batches, CellsOfAListShareTheirDrawCalls) {
  for (uint32_t row = 0; row < 20; ++row) {
    float y = float(row) * 10;
    for (int layer = 0; layer < 3; ++layer) paint(row * 3 + uint32_t(layer), layer, {layer, y}, {8 - layer, 8});
  }
  flush();
  EXPECT_EQ(recorder->batches, 3);
}

}  // namespace
