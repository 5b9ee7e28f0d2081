/*
 * Times the rebuilding of 60 labels in Latin or Arabic script, with their size changed before each
 * rebuild or left alone. buildHomeLabels makes the font, the canvas and the labels, and
 * layOutLabels then goes through the same labels in each iteration.
 */
#include <benchmark/benchmark.h>

#include "engine/canvas/canvas.h"
#include "engine/object/world.h"
#include "engine/text/label.h"
#include "packer/font_builder.h"
#include "scene.h"

namespace {

/// The labels of a full home screen: counters, buttons, timers, and a few lines of text.
std::vector<Label*> buildHomeLabels(bool arabic) {
  static const char* const Latin[] = {"1,250",      "Play", "Level 128", "02:59:14", "+20",
                                      "Daily gift", "Shop", "5/5",       "Rankings", "Unscrew every last piece today!"};
  static const char* const Arabic[] = {
      "1,250",      "العب",   "المستوى 128", "02:59:14", "+20",
      "هدية اليوم", "المتجر", "5/5",         "الترتيب",  "فك كل القطع اليوم واربح المزيد!"};
  // Built on the first call and shared by later ones, so it must hold the characters of both
  // scripts, whichever is asked for first.
  static const auto font = [] {
    std::u32string characters;
    for (const char* text : Latin) characters += readUtf8(text);
    for (const char* text : Arabic) characters += readUtf8(text);
    std::vector<std::string> problems;
    Json recipe =
        parseJson(R"({"faces": [{"file": "quicksand/Quicksand-Bold.ttf"}, {"file": "noto/NotoKufiArabic-Bold.ttf"}]})");
    return std::make_shared<const Font>(buildFont(recipe, characters + U"0123456789", problems));
  }();
  setDefaultFont(font);
  Object& canvas = world().create("canvas");
  canvas.add<Canvas>();
  std::vector<Label*> labels;
  for (int i = 0; i < 60; ++i) {
    Object& object = world().create("label", &canvas);
    object.setSize({160, 60});
    labels.push_back(&object.add<Label>());
    // Ten texts over 60 labels: each is used six times.
    labels.back()->setText((arabic ? Arabic : Latin)[i % 10]);
  }
  return labels;
}

void layOutLabels(benchmark::State& state) {
  const bool arabic = state.range(0), changed = state.range(1);
  startBenchmark();
  std::vector<Label*> labels = buildHomeLabels(arabic);
  float size = 36;
  for (auto _ : state) {
    // Alternates between 37 and 36, so in the changed runs the size always differs from that of
    // the iteration before.
    size = size == 36 ? 37 : 36;
    for (Label* label : labels) {
      if (changed) label->setSize(size);
      label->rebuild();
    }
  }
}
// Four runs, one for each pairing of script and change.
BENCHMARK(layOutLabels)->ArgNames({"arabic", "changed"})->ArgsProduct({{0, 1}, {0, 1}})->Unit(benchmark::kMicrosecond);

}  // namespace
