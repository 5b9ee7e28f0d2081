/*
 * Checks two ways of saving drawing work: joining quads into batches and finding the areas that
 * changed between two pictures. The batch tests paint numbered quads through one shared painter
 * and read the drawing order back from the colours in its list. The area test needs no painter: it
 * compares two lists of elements and asks whether the areas found hold the changes without growing
 * large.
 */
#include "engine/drawing/batch_painter.h"

#include <gtest/gtest.h>

#include <glm/gtc/matrix_transform.hpp>
#include <random>

namespace {

class Batches : public testing::Test {
 protected:
  void SetUp() override {
    painter.begin(glm::scale(glm::mat4(1), glm::vec3(0.01f)));
    for (auto& texture : textures) {
      texture = std::make_shared<const Texture>(Pixels{PixelFormat::Colour, 1, 1, {{1, 1, 1, 1}}});
    }
  }
  void paint(uint32_t number, int texture, glm::vec2 low, glm::vec2 size) {
    glm::vec2 high = low + size;
    PaintVertex corners[4] = {{{low, 0}, {}, number},
                              {{low.x, high.y, 0}, {}, number},
                              {{high, 0}, {}, number},
                              {{high.x, low.y, 0}, {}, number}};
    painter.quad(textures[texture], corners, nullptr);
  }
  /// The numbers of the elements as they are drawn: each travels in its colour.
  std::vector<uint32_t> order() const {
    std::vector<uint32_t> order;
    for (size_t i = 0; i < painter.list().count; ++i) {
      const auto& corners = painter.list().batches[i].corners;
      for (size_t corner = 0; corner < corners.size(); corner += 4) order.push_back(corners[corner].colour);
    }
    return order;
  }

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
    const std::vector<uint32_t> drawn = order();
    // Starts an empty list for the next round under the same camera; order() has copied the
    // numbers out by then.
    painter.begin(painter.list().camera);
    ASSERT_EQ(drawn.size(), places.size());
    for (size_t earlier = 0; earlier < places.size(); ++earlier) {
      for (size_t later = earlier + 1; later < places.size(); ++later) {
        // Only overlapping pairs matter, and a shared edge is no overlap. If quad 7 is drawn after
        // quad 9 and they touch, 7 < 9 shows that 7 now covers what was painted over it.
        const glm::vec4 &below = places[drawn[later]], &above = places[drawn[earlier]];
        bool touch = below.x < above.z && above.x < below.z && below.y < above.w && above.y < below.w;
        ASSERT_FALSE(touch && drawn[later] < drawn[earlier]) << "round " << round;
      }
    }
  }
}

TEST_F(Batches, CellsOfAListShareTheirDrawCalls) {
  for (uint32_t row = 0; row < 20; ++row) {
    float y = float(row) * 10;
    // The layers of a row overlap, from x 0, 1 and 2 up to 8, but rows 8 high and 10 apart never
    // do. So the 20 quads of each texture can go together, and 60 quads need 3 draws.
    for (int layer = 0; layer < 3; ++layer) paint(row * 3 + uint32_t(layer), layer, {layer, y}, {8 - layer, 8});
  }
  EXPECT_EQ(painter.list().count, 3u);
}

TEST(ChangedAreas, HoldWhatCameWentOrMovedAndLittleElse) {
  auto element = [](uint64_t print, float x) { return PaintedElement{print, {{x, 0}, {x + 0.1f, 0.1f}}}; };
  std::vector<PaintedElement> before, now;
  for (int i = 0; i < 18; ++i) before.push_back(element(uint64_t(i), float(i) / 10 - 0.9f));
  EXPECT_TRUE(changedAreas(before, before).empty());

  now = before;
  now[2] = element(100, before[2].area.min.x + 0.02f);  // moves a little
  now.erase(now.begin() + 10);                          // goes
  // Comes after the erasing, where index 10 still has to mean before[10].
  now.insert(now.begin() + 5, element(101, 0.85f));     // comes
  std::vector<PictureArea> areas = changedAreas(before, now);
  float size = 0;
  for (const PictureArea& area : areas) size += area.size();
  for (const PaintedElement& changed : {before[2], now[2], before[10], now[5]}) {
    EXPECT_TRUE(std::ranges::any_of(areas, [&](const PictureArea& area) {
      // An area that stays the same when the element is added already held it whole.
      PictureArea both = area;
      both.add(changed.area);
      return both == area;
    })) << changed.print;
  }
  EXPECT_LT(size, 0.05f);
  std::swap(now[14], now[15]);
  EXPECT_GT(changedAreas(before, now).size(), areas.size()) << "what lies on top has changed";
}

}  // namespace
