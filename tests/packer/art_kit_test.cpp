/*
 * Checks how the text of a drawing becomes pixels, and what is said of a text with mistakes.
 * expandArt() reads the text and renderArt() draws what came of it; both add their complaints to
 * one list of strings, which the tests compare with what they expect. The first test looks at
 * single pixels, the other two need no picture and stop after expandArt().
 */
#include "packer/art_kit.h"

#include <gtest/gtest.h>

#include "packer/atlas_builder.h"

namespace {

// At scale 1 the raster has one pixel for each unit of the drawing, so a place in the body is also
// a place among the pixels.
Raster drawn(const std::string& body, std::vector<std::string>& problems) {
  Art art = expandArt("<art width=\"100\" height=\"100\" scale=\"1\">" + body + "</art>", problems);
  return renderArt(art, problems);
}

TEST(ArtKit, FiguresTakeTheColourThatTheDrawingAsksFor) {
  std::vector<std::string> problems;
  // Brown's own name holds the word that stands for the wanted colour.
  Raster raster = drawn("<heart x=\"50\" y=\"50\" radius=\"48\" colour=\"brown\"/>", problems);
  EXPECT_EQ(problems, std::vector<std::string>());
  ASSERT_EQ(raster.width, 100);
  // Pixels lie row by row with four bytes each, alpha last: row 50, column 50 begins at byte (50 *
  // 100 + 50) * 4 = 20200.
  const uint8_t* middle = &raster.pixels[(50 * 100 + 50) * 4];
  EXPECT_NEAR(middle[0], 0xAA, 0x18);
  EXPECT_NEAR(middle[1], 0x75, 0x18);
  EXPECT_NEAR(middle[2], 0x4C, 0x18);
  EXPECT_EQ(middle[3], 255);
  EXPECT_EQ(raster.pixels[3], 0) << "nothing stands behind a figure";
}

TEST(ArtKit, WhatIsNotDrawnMayNameWhatNobodyKnows) {
  std::vector<std::string> problems;
  expandArt(R"(<art width="10" height="10"><!-- the <lid> of it --><coin x="5"/><rect width="9"><animate/></rect>
               <metadata><Project/></metadata><script><![CDATA[if (a<b) c();]]></script>
               <switch><foreignObject><body><p>Hi</p></body></foreignObject><text>Hi</text></switch></art>)",
            problems);
  EXPECT_EQ(problems, std::vector<std::string>{});
}

TEST(ArtKit, ProblemsNameTheElement) {
  struct {
    const char *body, *problem;
  } cases[] = {{"<slab width=\"wide\"/>", "slab: width is no number"},
               {"<coin x=\"10\" y=\"10\"/><slab colour=\"mauve\"/>", "slab: no colour mauve"},
               {"<rect fill=\"kit:mauve.lip\"/>", "no colour kit:mauve.lip"},
               {"<g><linearGradient/><hart/></g>", "nobody knows <hart>"},
               {"<coin x=\"5\" <star x=\"5\"/>", "coin: has no end"},
               {"<coin x=\"5/><star x=\"5\"/>", "coin: has no end"},
               {"<slab width=40 height=\"30\"/>", "slab: has no end"},
               {"<slab width=\"40 height=\"30\"/>", "slab: has no end"},
               {"<foreignObject/><hart/>", "nobody knows <hart>"},
               {"<coin/><!-- a note -> <star/>", "a comment has no end"}};
  for (const auto& [body, problem] : cases) {
    std::vector<std::string> problems;
    expandArt(std::string("<art width=\"10\" height=\"10\">") + body + "</art>", problems);
    ASSERT_FALSE(problems.empty()) << body;
    // Further complaints may follow from the first mistake, so the rest of the list is left open.
    EXPECT_EQ(problems[0], problem);
  }
}

}  // namespace
