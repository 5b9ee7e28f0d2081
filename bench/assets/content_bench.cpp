/*
 * Times three kinds of content loading: the configuration tables, the texts after a change of
 * language, and an encrypted level bundle. Each benchmark calls openContent first, which sets the
 * cipher and the data path without starting the game. The level is built and encrypted in memory
 * before the loop, so only reading it back is timed.
 */
#include <benchmark/benchmark.h>

#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/drawing/assets.h"
#include "engine/drawing/shapes.h"
#include "engine/files/files.h"
#include "engine/frame/frame.h"
#include "engine/object/world.h"
#include "rules/screw_shape.h"
#include "scene.h"

namespace {

void openContent() {
  startBenchmark();
  // A missing or unreadable file falls back to default settings instead of stopping the run.
  EncryptUtil::setSettings(
      readRecord<CipherSettings>(readFile(PACKED_CONTENT "/cipher.json").value_or("")).value_or(CipherSettings()));
  ResUtil::SetDataPath(PACKED_CONTENT);
}

/// Every table of the game, from the closed bundle on.
void allTables(benchmark::State& state) {
  openContent();
  for (auto _ : state) {
    // Runs inside the timed loop, so its cost is part of the result.
    resetWorld();
    benchmark::DoNotOptimize(&TableManager::getGameConfig());
    TableManager::getStoreConfig();
    TableManager::getDailyWheel();
    TableManager::getDailyBonusConfig();
    TableManager::getEncourageContent();
    TableManager::GetTableMergeActivityTime();
    TableManager::GetUnlockElementInfo(1);
    for (int level = 1; level <= 100; ++level) {
      TableManager::GetTableDiffcultConfig(TableManager::GetLevelInfoItem(level).difficult_config_ref);
    }
    TableManager::GetLocaleList();
  }
}
BENCHMARK(allTables)->Unit(benchmark::kMillisecond);

void switchLanguage(benchmark::State& state) {
  openContent();
  LocaleManager& texts = LocaleManager::Instance();
  for (auto _ : state) {
    // Each iteration changes the language: German gives way to French, and whatever else is set
    // gives way to German.
    texts.SetLanguage(texts.CurrentLanguage() == LocaleManager::German ? LocaleManager::French : LocaleManager::German);
    TableManager::resetLocaleList();
    texts.ResetTexts();
  }
}
BENCHMARK(switchLanguage)->Unit(benchmark::kMillisecond);

/// A level of 60 screws and 40 pieces: deciphered, read and made.
void openLevel(benchmark::State& state) {
  openContent();
  BundleWriter writer;
  writer.add("mesh", "screw", packMesh(screwMesh(0.22f)));
  Json level{{"name", "Level"}, {"children", Json::array()}};
  for (int piece = 0; piece < 40; ++piece) {
    std::string name = "piece" + std::to_string(piece);
    // One side grows from 0.2 to 4.1, so no two pieces share a mesh, while all screws refer to the
    // single one added above.
    writer.add("mesh", name, packMesh(plateMesh(boxOutline({1, 0.1f * float(piece + 2)}, 0.1f), 0.1f, 0.03f)));
    Json part{{"name", name}, {"MeshRenderer", {{"mesh", name}}}, {"children", Json::array()}};
    // Even pieces get one screw and odd ones two: 20 + 40 = 60.
    for (int screw = 0; screw < 1 + piece % 2; ++screw) {
      part["children"].push_back({{"name", "screw"}, {"pos", {screw, 0, -0.1}}, {"MeshRenderer", {{"mesh", "screw"}}}});
    }
    level["children"].push_back(std::move(part));
  }
  writer.add("template", "Level", writeJson(level));
  const std::string key = ResManager::GetBundleKey();
  const std::string packed = EncryptUtil::EncryptBytes(writer.write(), key, EncryptUtil::settings().vector);
  for (auto _ : state) {
    auto bundle = Bundle::read(EncryptUtil::DecryptBytes(packed, ResManager::GetBundleKey()), "level");
    Object& made = bundle->find<Template>("Level")->instantiate();
    // Destroying the object is not timed, but the bundle leaves its scope after timing has
    // resumed.
    state.PauseTiming();
    destroyNow(&made);
    state.ResumeTiming();
  }
  state.counters["kB"] = double(packed.size()) / 1000;
}
BENCHMARK(openLevel)->Unit(benchmark::kMillisecond);

}  // namespace
