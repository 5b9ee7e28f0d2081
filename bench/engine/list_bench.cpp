#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "engine/canvas/canvas.h"
#include "engine/canvas/recycling_list.h"
#include "engine/frame/frame.h"
#include "engine/object/world.h"
#include "engine/text/label.h"
#include "scene.h"

namespace {

/// A ranking: each row has a slab, a picture and three texts; every eighth one is higher.
class Ranking : public RecyclingList {
 public:
  std::shared_ptr<const Template> rowTemplate = rowOfRanking();
  size_t filled = 0;

 protected:
  struct Row : ListRow {
    bool high;
    Label* texts[3];
  };
  static bool isHigh(int item) { return item % 8 == 0; }
  std::unique_ptr<ListRow> CreateViewsHolder(int itemIndex) override {
    auto row = std::make_unique<Row>();
    row->high = isHigh(itemIndex);
    row->root = &rowTemplate->instantiate(content().get());
    row->root->setHeight(row->high ? 180 : 100);
    for (size_t i = 0; i < 3; ++i) row->texts[i] = row->root->child(i + 1)->get<Label>();
    return row;
  }
  void UpdateViewsHolder(ListRow& row) override {
    static constexpr const char* Names[] = {"Mira", "Otto", "Jun", "Zoe", "Ana", "Finn", "Ida", "Lev"};
    auto& texts = static_cast<Row&>(row).texts;
    texts[0]->setText(std::to_string(row.itemIndex + 1));
    texts[1]->setText(Names[row.itemIndex * 7 % 8]);
    texts[2]->setText(std::to_string(2000 - row.itemIndex / 8));
    ++filled;
  }
  bool IsRecyclable(const ListRow& row, int item) override { return static_cast<const Row&>(row).high == isHigh(item); }
};

/// Seconds that this thread has worked, whoever else the machine serves.
double ownSeconds() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

/// 10,000 rows flung from one end to the other: the usual frame, the slowest of a thousand, and what a new row costs in
/// memory.
void flungList(benchmark::State& state) {
  startBenchmark();
  componentClasses().add<Ranking>("Ranking");
  auto& list = *buildListView("Ranking").get<Ranking>();
  list.startList();
  list.resetItems(10000);
  step(3);
  constexpr float Speed = 8000 / 60.0f;  // a strong thumb
  std::vector<float> frames;
  frames.reserve(1 << 20);
  size_t allocations = 0, rows = 0;
  float place = 0, direction = Speed;
  auto fling = [&] {
    if (place + direction < 0 || place + direction > list.room()) direction = -direction;
    place += direction;
    list.setPosition(1 - place / list.room());
  };
  for (int i = 0; i < 60; ++i) fling(), runFrame();  // until every kind of row was needed
  for (auto _ : state) {
    size_t before = countAllocations(), filled = list.filled;
    const double begun = ownSeconds();
    fling();
    runFrame();
    if (frames.size() < frames.capacity()) frames.push_back(float(ownSeconds() - begun));
    allocations += countAllocations() - before;
    rows += list.filled - filled;
  }
  std::sort(frames.begin(), frames.end());
  state.counters["slow us"] = frames[frames.size() * 999 / 1000] * 1e6;
  state.counters["rows a frame"] = double(rows) / double(state.iterations());
  state.counters["allocations a row"] = double(allocations) / double(std::max(rows, size_t(1)));
}
BENCHMARK(flungList)->Unit(benchmark::kMicrosecond);

}  // namespace
