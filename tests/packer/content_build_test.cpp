/*
 * Runs the whole content build on a small folder and looks at what it writes and what it complains
 * about. A test changes files below the content folder with write(), calls build() and then
 * compares the list of problems, the number of bundles built or the bytes of a bundle in the
 * output folder. State carries over within a test: the second build finds the output of the first,
 * which is what the tests of rebuilding and of broken files rest on.
 */
#include "packer/sample_texts.h"
#include "small_content.h"

namespace {

using ContentBuildTest = SmallContent;

// Part of a line is enough: a broken file may bring several complaints, and the expected texts
// leave out what stands before or after them.
bool anyHolds(const std::vector<std::string>& problems, const std::string& text) {
  return std::any_of(problems.begin(), problems.end(),
                     [&](const std::string& problem) { return problem.find(text) != std::string::npos; });
}

TEST_F(ContentBuildTest, BuildsAgainOnlyWhatHasChanged) {
  ASSERT_EQ(build(), std::vector<std::string>());
  // One bundle each for ui/try, the fonts, the audios, the config and screw_common.
  EXPECT_EQ(builtBundles, 5);
  build();
  EXPECT_EQ(builtBundles, 0);

  // A changed table and a folder that is new: the configs are built again and UI/other.ab for the
  // first time, which makes two.
  write("config/names.json", R"([{"id": 1, "name": "Bo"}])");
  write("ui/other/Use.json", R"({"template": "try/Badge"})");
  build();
  EXPECT_EQ(builtBundles, 2);
  write("ui/try/Badge.json", R"({"size": [60, 60], "children": [{"name": "inner"}]})");
  build();
  EXPECT_EQ(builtBundles, 2);  // the badge's own, and the one that shows it

  // When the last source of a bundle is gone, its output has to go as well, or the game would
  // still find it there.
  std::filesystem::remove_all(folder / "content/ui/other");
  build();
  EXPECT_FALSE(std::filesystem::exists(output("UI/other.ab")));
}

// A short name is looked up beside the file that uses it. The set "moves" is found from ui/try,
// where the clips lie, but the same word in ui/other is a mistake and needs the folder before it.
TEST_F(ContentBuildTest, NamesEveryBrokenReferenceWithItsFile) {
  struct {
    const char *file, *text, *problem;
  } const cases[] = {
      {"ui/try/A.json", R"({"Imag": {}})", "try.ab/A: A: unknown class Imag"},
      {"ui/try/A.json", R"({"Image": {"sprit": "x"}})", "try.ab/A: A: unknown field sprit"},
      {"ui/try/A.json", R"({"ScrollView": {}, "children": [{"name": "contnt"}]})",
       "A: nothing below it is its content"},
      {"ui/try/A.json", R"({"Image": {"sprite": "try/moon"}})", "try.ab/A: A.sprite: no sprite try/moon"},
      {"ui/try/A.json", R"({"Animator": {"set": "tyr/moves"}})", "try.ab/A: A.set: no clips tyr/moves"},
      {"ui/other/A.json", R"({"Animator": {"set": "moves"}})", "other.ab/A: A.set: no clips moves"},
      {"ui/try/A.json", R"({"Layout": {"kind": "gird"}})", "try.ab/A: A.kind: nobody knows gird"},
      {"ui/try/A.json", R"({"template": "try/Nobody"})", "ui/try/A.json: no template try/Nobody"},
      {"ui/try/A.json", R"({"template": "try/Badge", "with": {"outer": {}}})", "has nothing at outer"},
      {"ui/try/A.json", R"({"template": "try/A"})", "ui/try/A.json: template try/A holds itself"},
      {"ui/try/A.json", R"({"Button": {"click": "Button.fly"}})", "no method Button.fly"},
      {"ui/try/A.json", R"({"Button": {}, "Image": {}, "children": [{"Button": {}, "Image": {"hits": true}}]})",
       "A: a button whose picture takes no \"hits\""},
      {"ui/try/A.json", R"({"Animator": {"set": "moves", "entry": "open"}})", "clip open: no object at back"},
      {"ui/try/A.json", R"({"Animator": {"clips": {"go": {"events": [[0, "ShowOvr"]]}}}})",
       "clip go: no method ShowOvr"},
      {"ui/try/A.json", R"({"Animator": {"triggers": {"open": "opne"}}})", "no clip opne"},
      {"ui/try/A.json", "{\n\"name\": }", "ui/try/A.json: no JSON from line 2 on"},
      {"ui/parts/Half.json", "{", "ui/parts/Half.json: no JSON from line 1 on"},
      {"ui/try/A.svg", "<art width='9' height='9'><slab colour='mud'/></art>", "no colour mud"},
      {"ui/try/A.txt", "?", "ui/try/A.txt: nobody knows this kind of file"},
      {"screw_common/A.mesh.json", R"({"solids": [{"shape": "bun"}]})", "screw_common/A.mesh.json: no such shape: bun"},
      {"audios/more.json", R"({"tock": {"layers": [{"play": "kazoo"}]}})", "audios/more.json: tock"},
      {"fonts/other.json", R"({"faces": [{"file": "nobody.ttf"}]})", "fonts/other.json: font file \"nobody.ttf\""},
      {"fonts/other.json", R"({"faces": [{"file": "quicksand"}]})", "fonts/other.json: font file \"quicksand\""},
      {"fonts/other.json", R"({"faces": [{"file": "quicksand/Quicksand-Bold.ttf", "index": 9}]})", "has no face 9"},
  };
  ASSERT_EQ(build(), std::vector<std::string>());
  // Each case puts one bad file into content that is otherwise whole. Some of the files are new
  // kinds or new folders, so a case must bring everything it needs in its own text.
  for (const auto& [file, text, problem] : cases) {
    write(file, text);
    std::vector<std::string> problems = build();
    EXPECT_TRUE(anyHolds(problems, problem)) << problem << "\n" << fmt::format("{}", fmt::join(problems, "\n"));
    // The file goes before the next case, and the build after it must be without complaint: a
    // problem may not outlive its cause in something the build has kept.
    std::filesystem::remove(folder / "content" / file);
    EXPECT_EQ(build(), std::vector<std::string>()) << "after " << problem;
  }
}

TEST_F(ContentBuildTest, ATableThatCannotBeReadIsToldAlone) {
  // Event 7 is named here but stands in no table that can be read. The exact comparison below
  // makes sure that this is not reported too, since it may merely follow from the table that is
  // broken.
  write("config/merge_activity_time.json", R"({"merge_activity_time": [{"eventId": 7}]})");
  // The colon is missing after the name on the second line, so that is the line the message has to
  // give.
  write("config/merge_activity.json", "{\n\"merge_activity\" []}");
  EXPECT_EQ(build(), std::vector<std::string>{"config/merge_activity.json: no JSON from line 2 on"});
}

/// What all share is always open in the game.
TEST_F(ContentBuildTest, SharedThingsCanBeNamedFromEverywhere) {
  // A clip set, a sprite, a mesh, a material and a font, each outside ui/other, are used from
  // there in one template.
  write("share_animation/glow.clips.json", R"({"shine": {"length": 1}})");
  write("share_animation/particles/ray.svg", "<art width='4' height='4'></art>");
  write("ui/other/A.json", R"({"Animator": {"set": "share_animation/glow", "entry": "shine"},
                               "Image": {"sprite": "particles/ray"}, "children": [
                                 {"MeshRenderer": {"mesh": "screw_common/plate", "materials": ["screw_common/gold"]}},
                                 {"size": [90, 40], "Label": {"text": "12", "font": "small"}}]})");
  EXPECT_EQ(build(), std::vector<std::string>());
}

TEST_F(ContentBuildTest, LettersKeepTheNoticesOfTheirMakers) {
  ASSERT_EQ(build(), std::vector<std::string>());
  const std::string font = Bundle::read(*readFile(output("UI/font.ab")), "font")->bytesOf("font", "small");
  for (std::string_view word : {"Copyright", "OFL"}) {
    // Each letter takes two bytes with the high one first, so "OFL" is sought as 0 O 0 F 0 L. A
    // plain search for the word would miss it.
    std::string written;  // as font files write their texts
    for (char letter : word) written += {'\0', letter};
    EXPECT_NE(font.find(written), std::string::npos) << word;
  }
}

TEST_F(ContentBuildTest, OnlyFixedTextsAndThoseOfAKeyReachThePlayer) {
  write("ui/try/Row.json", R"({"children": [{"name": "name", "Label": {"text": "Ruby"}, "Label#2": {"text": "Theo"}},
                                            {"name": "new", "Label": {"text": "!", "fixed": true}}]})");
  // The list replaces the text of a label that its template marks as fixed. The mark stays in
  // force, so the new "?" must be kept like the "!" before it.
  write("ui/try/List.json", R"({"children": [{"template": "try/Row", "with": {"new": {"Label": {"text": "?"}}}}]})");
  ASSERT_EQ(build(), std::vector<std::string>());
  auto bundle = Bundle::read(*readFile(output("UI/try.ab")), "try");
  const std::string list = bundle->bytesOf("template", "List");
  for (const char* sample : {"Ruby", "Theo"}) EXPECT_EQ(list.find(sample), std::string::npos) << list;
  EXPECT_NE(list.find("\"?\""), std::string::npos) << list;
  // The samples hold one entry for each label in the order of the tree: two texts taken out, and
  // an empty one for the label whose text stayed.
  EXPECT_EQ(parseJson(bundle->bytesOf("samples", "List")), Json({"Ruby", "Theo", ""})) << "for its maker";

  Json keyed = parseJson(R"({"Label": {"text": "Ranks"}, "LocaleText": {"key": "ranks"}})");
  const Json before = keyed;
  // A label beside a LocaleText with a key gets its text from there, so nothing is taken: the
  // result is null and the tree stays as it was.
  EXPECT_TRUE(takeSampleTexts(keyed).is_null());
  EXPECT_EQ(keyed, before);
}

}  // namespace
