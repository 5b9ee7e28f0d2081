/*
 * Checks that a label too small for one of its translations is named with its language. The test
 * builds a real font from the texts, hangs two labels with text keys below a popup and lets
 * LabelCheck measure them in each language.
 */
#include "packer/label_checks.h"

#include "assets/locale_text.h"
#include "engine/text/label.h"
#include "packer/font_builder.h"
#include "test_world.h"

class LabelCheckTest : public TestWorld {};

TEST_F(LabelCheckTest, TextsWithoutRoomAreNamedWithTheirLanguage) {
  ContentOverview content;
  // Thai is listed for the font but has no texts here, and that must bring no complaint.
  content.tables["sdf_fonts"] = parseJson(R"({"sdfFonts": [{"name": "small", "locales": ["en", "de", "th"]}]})");
  content.texts["en"] = {{"task", "Box {0}"}, {"hint", "Pull the screws"}};
  content.texts["de"] = {{"task", "Schraubenkiste Nummer {0}"}, {"hint", "Zieh die Schrauben heraus"}};
  std::vector<std::string> problems;
  BundleWriter writer;
  Json recipe = parseJson(R"({"faces": [{"file": "quicksand/Quicksand-Bold.ttf"}]})");
  // The order gathers the characters to put into the font from the texts, so these have to be
  // filled in first.
  const FontOrder order = orderFonts({{"small", recipe}}, content.texts)[0];
  writer.add("font", "small", buildFont(order.recipe, order.characters, problems));
  auto fonts = Bundle::read(writer.write(), "fonts");

  Object& popup = world().create("popup");
  for (const char* key : {"task", "hint"}) {
    Object& object = world().create(key, &popup);
    object.setSize({200, 100});  // one line of the one or two of the other, at a size of 40
    object.add<Label>().setSize(40);
    object.add<LocaleText>().key = key;
  }
  // The first label is the task. Without wrapping, its German text has to fit into 200 on one line
  // and doesn't; the hint may break into two.
  popup.allBelow<Label>()[0]->setWraps(false);
  LabelCheck(content, *fonts).check(popup, "Popup", problems);
  EXPECT_EQ(problems, std::vector<std::string>({"Popup: task: no room for \"task\" in de"}));
}
