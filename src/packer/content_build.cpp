/*
 * Turns a content folder into the bundles of the game and rebuilds only what has changed. A plan
 * holds a bundle's place, its input files, further text that its result depends on, and the
 * function that builds it. run() makes a stamp of each plan, compares it with the one kept from
 * the last build and lets threads build those that differ; then it clears the output, checks
 * references and writes manifests. Planning also fills `_overview`, which the build functions
 * read, so it has to come first.
 */
#include "packer/content_build.h"

#include <atomic>
#include <filesystem>
#include <mutex>
#include <set>
#include <thread>

#include "assets/asset_packs.h"
#include "assets/encrypt_util.h"
#include "assets/level_tables.h"
#include "assets/res_manager.h"
#include "engine/data/bytes.h"
#include "engine/drawing/assets.h"
#include "engine/files/files.h"
#include "engine/format/format.h"
#include "engine/text/text_layout.h"
#include "packer/atlas_builder.h"
#include "packer/font_builder.h"
#include "packer/mesh_recipe.h"
#include "packer/reference_checks.h"
#include "packer/sample_texts.h"
#include "packer/sound_recipe.h"
#include "packer/table_checks.h"

namespace files = std::filesystem;

namespace {

// It seeds the stamps and is stored beside them. With a new value each bundle is built again, and
// none of the last build is opened to take pictures from.
constexpr int FormatVersion = 9;  // raise it when the same content must come out differently

// Cuts at the first dot, so "jump.clips.json" gives "jump".
std::string stemOf(const std::string& path) {
  std::string name = files::path(path).filename().string();
  return name.substr(0, name.find('.'));
}
std::string folderOf(const std::string& path) { return files::path(path).parent_path().filename().string(); }

/// The delivery service fetches level packs from here; they don't ship with the game.
const std::string PacksFolder = "packs/";
const std::string FontBundle = "UI/font.ab";

/// Changes with the program that builds, for whatever its code decides.
std::string programStamp() {
  std::error_code none;
  // Size and time of the running program stand for its code, so linking it anew counts as a change
  // even if the code is the same.
  const files::path self = files::read_symlink("/proc/self/exe", none);
  return fmt::format("{} {}", files::file_size(self, none),
                     files::last_write_time(self, none).time_since_epoch().count());
}

std::string contentKey() {
  const CipherSettings& settings = EncryptUtil::settings();
  return EncryptUtil::Decrypt(settings.keyBlob, settings.key);
}

Json readContentJson(const ContentFile& file, std::vector<std::string>& problems) {
  Json json = parseJson(file.bytes);
  if (!json.is_discarded()) return json;
  problems.push_back(file.path + ": " + whyNoJson(file.bytes));
  // An empty object lets the caller go on and find further problems; the one told here keeps the
  // bundle from being written.
  return Json::object();
}

}  // namespace

ContentBuild::ContentBuild(std::string contentFolder, std::string outputFolder)
    : _content(std::move(contentFolder)), _output(std::move(outputFolder)) {}

std::vector<ContentFile> ContentBuild::filesBelow(const std::string& folder) const {
  std::vector<ContentFile> result;
  std::error_code none;
  // With an error code, a folder that doesn't exist, or a plain file in its place, gives an empty
  // list and no exception.
  for (const auto& entry : files::recursive_directory_iterator(_content + "/" + folder, none)) {
    if (!entry.is_regular_file() || entry.path().filename().string().starts_with('.')) continue;
    std::string path = entry.path().lexically_relative(_content).generic_string();  // a link keeps its own place
    result.push_back({path, readFile(entry.path()).value_or("")});
  }
  // Directories come in no fixed order, but the stamps chain the files one after another;
  // unsorted, they could change without any new content.
  std::sort(result.begin(), result.end(), [](const ContentFile& a, const ContentFile& b) { return a.path < b.path; });
  return result;
}

// --- bundles ---

void ContentBuild::addFolder(const std::string& folder, const BundlePlan& plan, BundleWriter& writer,
                             std::vector<std::string>& problems) const {
  // Drawings are grouped by the folder they lie in directly: "ui/shop/icons/star.svg" goes to the
  // atlas "icons". Folders of the same name within one bundle share an atlas.
  std::map<std::string, std::vector<NamedArt>> atlases;
  for (const ContentFile& file : plan.inputs) {
    if (file.path.rfind(folder, 0) != 0) continue;
    std::string name = stemOf(file.path);
    auto is = [&](const char* ending) { return file.path.ends_with(ending); };
    // The special endings are asked before ".json", which would match them as well.
    if (is(".svg")) {
      atlases[folderOf(file.path)].push_back({name, file.bytes});
    } else if (is(".clips.json") || is(".material.json") || is(".curve.json")) {
      std::string kind = is(".clips.json") ? "clips" : is(".material.json") ? "material" : "curve";
      writer.add(kind, name, writeJson(readContentJson(file, problems)));
    } else if (is(".mesh.json")) {
      std::vector<std::string> own;
      writer.add("mesh", name, packMesh(buildMesh(readContentJson(file, problems), own)));
      for (const std::string& text : own) problems.push_back(file.path + ": " + text);
    } else if (is(".json")) {
      Json json = _overview.templates.expand(readContentJson(file, problems), file.path, problems);
      if (readText(json, "name").empty()) json["name"] = name;
      if (Json samples = takeSampleTexts(json); !samples.is_null()) writer.add("samples", name, writeJson(samples));
      writer.add("template", name, writeJson(json));
    } else {
      problems.push_back(file.path + ": nobody knows this kind of file");
    }
  }
  // An atlas is written whole, so this waits until the files have been gone through. `before` is
  // null if there is no earlier bundle to take pictures from.
  for (auto& [name, drawings] : atlases) {
    std::vector<std::string> own;
    buildAtlas(name, drawings, plan.before.get(), writer, own);
    for (const std::string& text : own) problems.push_back(folder + ": " + text);
  }
}

namespace {

void buildSounds(const BundlePlan& plan, BundleWriter& writer, std::vector<std::string>& problems) {
  // The instruments are looked for in a pass of their own, as sorted files may put recipes before
  // them and each recipe needs them.
  Json instruments;
  for (const ContentFile& file : plan.inputs) {
    if (stemOf(file.path) == "instruments") instruments = readContentJson(file, problems);
  }
  for (const ContentFile& file : plan.inputs) {
    if (stemOf(file.path) == "instruments") continue;
    Json recipes = readContentJson(file, problems);
    for (auto& [name, recipe] : recipes.items()) {
      std::vector<std::string> own;
      writer.add("sound", name, packSound(renderSound(recipe, instruments, own)));
      for (const std::string& text : own) problems.push_back(file.path + ": " + name + ": " + text);
    }
  }
}

/// Texts become tables with numbered rows; other tables are enciphered.
void packTables(const ContentOverview& content, BundleWriter& writer) {
  const std::string key = contentKey(), vector = EncryptUtil::settings().vector;
  for (const auto& [code, texts] : content.texts) {
    Json rows = Json::array();
    for (auto& [textKey, text] : texts.items()) {
      // The number is taken before the row is added, so the first text gets 1. A text put in
      // between shifts the numbers after it; the key stays.
      rows.push_back({{"id", rows.size() + 1}, {"key", textKey}, {"value", text}});
    }
    writer.add("text", "locale_" + code, writeJson(rows));
  }
  for (const auto& [name, table] : content.tables) {
    std::string text = writeJson(table);
    // The bundle around the tables isn't enciphered, so those that need it are enciphered one by
    // one.
    writer.add("text", name, ResManager::needEncrypt(name) ? EncryptUtil::Encrypt(text, key, vector) : text);
  }
}

void buildFonts(const std::vector<FontOrder>& orders, BundleWriter& writer, std::vector<std::string>& problems) {
  for (const FontOrder& order : orders) {
    std::vector<std::string> own;
    writer.add("font", order.name, buildFont(order.recipe, order.characters, own));
    for (const std::string& text : own) problems.push_back("fonts/" + order.name + ".json: " + text);
  }
}

}  // namespace

// The order of the steps matters: folder plans come first, then the overview, whose templates
// complete their settings and whose tables and texts give the plans for configs, fonts and levels.
// Nothing is built or written here.
std::vector<BundlePlan> ContentBuild::plan(std::vector<std::string>& problems) {
  std::vector<BundlePlan> plans;
  auto addFolderPlan = [&](const std::string& folder, std::string bundle, bool enciphered) {
    BundlePlan plan{.bundle = std::move(bundle),
                    .inputs = filesBelow(folder),
                    .settings = {},
                    .enciphered = enciphered,
                    .build = {},
                    .before = nullptr};
    // No files, no bundle. This also drops plain files that lie directly in "ui".
    if (plan.inputs.empty()) return;
    for (const ContentFile& file : plan.inputs) {  // a better shape in the kit betters every drawing that uses it
      if (!file.path.ends_with(".svg")) continue;
      std::vector<std::string> later;  // the build itself will tell them
      Art art = expandArt(file.bytes, later);
      plan.settings += art.svg + writeJson({writeValue(art.size), writeValue(art.bleed), writeValue(art.border),
                                            writeValue(art.scale)});
    }
    // `folder` is captured as a copy because the function runs long after this call; `this` has to
    // outlive the plans.
    plan.build = [this, folder](const BundlePlan& plan, BundleWriter& writer, std::vector<std::string>& problems) {
      addFolder(folder, plan, writer, problems);
    };
    plans.push_back(std::move(plan));
  };
  std::error_code none;
  for (const auto& entry : files::directory_iterator(_content + "/ui", none)) {
    std::string name = entry.path().filename().string();
    if (name != "parts") addFolderPlan("ui/" + name, "UI/" + lowerCase(name) + ".ab", false);
  }
  addFolderPlan("share_animation", "ShareAnimation/shareanim.ab", false);
  addFolderPlan("screw_common", "Screw/screw_common.ab", true);

  // Counted before parts and overview are read, so the test below sees whether they or the record
  // checks brought new problems.
  const size_t before = problems.size();
  const std::vector<ContentFile> parts = filesBelow("ui/parts");
  for (const ContentFile& part : parts) readContentJson(part, problems);  // no bundle of their own tells what is broken
  _overview = readOverview(_content, problems);
  const ContentOverview& content = _overview;
  // So far `plans` holds just the folder bundles, the ones with templates. Their expanded text
  // joins the settings, so a change in a nested template changes the stamp of each bundle that
  // contains it.
  for (BundlePlan& plan : plans) {
    for (const ContentFile& file : plan.inputs) {  // a template inside another counts as content of both
      // Problems found while expanding are dropped here, because addFolder expands the same file
      // again and tells them.
      std::vector<std::string> later;
      bool nested = file.path.ends_with(".json") && file.bytes.find("\"template\"") != std::string::npos;
      if (nested) plan.settings += writeJson(content.templates.expand(parseJson(file.bytes), file.path, later));
    }
  }

  plans.push_back({"Audios/audios.ab", filesBelow("audios"), {}, false, buildSounds});

  if (checkRecords) checkRecords(content.tables, problems);
  if (problems.size() == before) {  // else whatever names a row of the broken file would be told as well
    checkTables(content, problems);
    checkTexts(content, problems);
  }
  // The configs have no input files in their plan; the names and contents of tables and texts are
  // what their stamp rests on.
  std::string allTables;
  for (const auto* group : {&content.tables, &content.texts}) {
    for (const auto& [name, table] : *group) allTables += name + writeJson(table);
  }
  plans.push_back({"Config/configs.ab", {}, allTables, false, [this](const auto&, BundleWriter& writer, auto&) {
                     packTables(_overview, writer);
                   }});

  auto fonts = filesBelow("fonts");
  std::map<std::string, Json> recipes;
  for (const ContentFile& file : fonts) recipes[stemOf(file.path)] = readContentJson(file, problems);
  // Which letters a font needs follows from the texts, so it is settled here. The build function
  // keeps its own copy of the orders, as this list ends with the call.
  std::vector<FontOrder> orders = orderFonts(recipes, content.texts);
  // A new text needs no new letters as long as it is written with the old ones.
  std::string letters;
  for (const FontOrder& order : orders) letters += order.name + writeUtf8(order.characters);
  plans.push_back({FontBundle, fonts, letters, false,
                   [orders](const BundlePlan&, BundleWriter& writer, std::vector<std::string>& problems) {
                     buildFonts(orders, writer, problems);
                   }});

  for (const ContentFile& level : filesBelow("levels")) {
    if (!buildLevel) break;
    // The program's stamp is part of the settings, as a level's result depends on code: a new
    // program builds all levels again. The place comes from the tables, so the overview has to be
    // read by now.
    plans.push_back({placeOfLevel(stemOf(level.path)),
                     {level},
                     programStamp(),
                     true,
                     [this](const BundlePlan& plan, BundleWriter& writer, std::vector<std::string>& problems) {
                       buildLevel(plan.inputs[0], writer, problems);
                     }});
  }
  return plans;
}

std::string ContentBuild::placeOfLevel(const std::string& model) const {
  std::string bundle = "Screw/" + lowerCase(model) + ".ab";
  const auto& tables = _overview.tables;
  auto levels = tables.find("level_info"), config = tables.find("game_config");
  // Without both tables nothing can be said about packs, and the level counts as shipped.
  if (levels == tables.end() || config == tables.end()) return bundle;
  TableLevelInfo table;
  table.parse(levels->second);
  auto packs = AssetPackConfig::build(table, int(readInteger(config->second, "repeat_start_level"))).packOfModel;
  auto pack = packs.find(model);
  // A level ships if it is in no pack or in one that isn't fetched on demand. A model "Level_12"
  // in an on-demand pack "p3" goes to "packs/p3/Screw/level_12.ab", otherwise to
  // "Screw/level_12.ab".
  bool shipped = pack == packs.end() || !AssetPackConfig::IsOnDemandResources(pack->second);
  return shipped ? bundle : PacksFolder + pack->second + "/" + bundle;
}

bool ContentBuild::run(std::vector<std::string>& problems) {
  _built = 0;
  std::vector<BundlePlan> plans = plan(problems);
  // Problems in the plans end the run before anything in the output is touched.
  if (!problems.empty()) return false;
  const std::string stampsFile = _output + "/stamps.json";
  Json stamps = parseJson(readFile(stampsFile).value_or(""));
  // Missing or broken stamps count as none, so each bundle is built again.
  if (!stamps.is_object()) stamps = Json::object();
  // Has to be read before the next line overwrites the stored version.
  const bool readable = readInteger(stamps, "format") == FormatVersion;
  stamps["format"] = FormatVersion;
  // Sums up the program and all plans, built or not. It decides below whether the checks have to
  // be repeated, which a new program alone can cause.
  uint64_t everything = fingerprint(programStamp());
  std::vector<std::pair<BundlePlan*, std::string>> changed;
  for (BundlePlan& plan : plans) {
    uint64_t stamp = fingerprint(plan.settings, FormatVersion);
    // Paths go in as well as bytes, because a renamed file changes the names inside a bundle.
    for (const ContentFile& file : plan.inputs) stamp = fingerprint(file.bytes, fingerprint(file.path, stamp));
    everything = fingerprint(plan.bundle, everything ^ stamp);
    // A bundle missing from the output is built even if its stamp still fits.
    bool there = files::exists(_output + "/" + plan.bundle);
    if (!there || readText(stamps, plan.bundle) != std::to_string(stamp)) {
      changed.emplace_back(&plan, std::to_string(stamp));
      // Opened before the threads start, while the old file is still there to be read.
      if (there && readable) plan.before = openBuilt(plan);
    }
  }

  std::mutex mutex;
  std::atomic<size_t> next = 0;
  // Each thread draws the next number until the list ends; the atomic counter gives no bundle to
  // two of them. The pointers in `changed` hold because `plans` no longer grows.
  auto work = [&] {
    for (size_t i; (i = next++) < changed.size();) {
      const auto& [plan, stamp] = changed[i];
      BundleWriter writer;
      std::vector<std::string> own;
      // An exception that left a thread would end the whole program, so it becomes a problem of
      // this bundle.
      try {
        plan->build(*plan, writer, own);
      } catch (const std::exception& problem) {
        own.push_back(plan->bundle + ": " + problem.what());
      }
      std::string bytes = writer.write();
      if (plan->enciphered) bytes = EncryptUtil::EncryptBytes(bytes, contentKey(), EncryptUtil::settings().vector);
      // Building and enciphering run side by side; the lock covers writing and what the threads
      // share: stamps, problems and the count.
      std::lock_guard lock(mutex);
      // With problems neither the file nor the stamp is replaced, so the stamp still differs and
      // the next run tries again.
      if (own.empty() && !writeFile(_output + "/" + plan->bundle, bytes, Readers::Everybody)) {
        own.push_back(plan->bundle + " can't be written");
      }
      if (own.empty()) stamps[plan->bundle] = stamp;
      problems.insert(problems.end(), own.begin(), own.end());
      ++_built;
    }
  };
  std::vector<std::thread> workers;
  // The number of cores may be reported as 0, and then one thread does the work.
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) workers.emplace_back(work);
  for (std::thread& worker : workers) worker.join();
  for (BundlePlan& plan : plans) plan.before.reset();

  // A class or a field that the program no longer knows breaks templates that nobody has touched.
  const std::string checked = std::to_string(everything);
  // Skipped if the same program and content passed before. A failed check stores an empty text
  // below, so the next run checks again.
  if (problems.empty() && readText(stamps, "checked") != checked) {
    // Old bundles have to go first, because writeManifests asks the output folder which bundles
    // exist.
    finishOutput(plans);
    auto bundles = openOutput(plans, problems);
    auto fonts = std::find_if(bundles.begin(), bundles.end(), [](auto& each) { return each->name() == FontBundle; });
    // Manifests are written even when the references bring problems; the further checks run only
    // without any.
    writeManifests(checkReferences(bundles, fonts == bundles.end() ? nullptr : *fonts, _overview, problems));
    if (problems.empty() && checkAll) checkAll(problems);
    stamps["checked"] = problems.empty() ? checked : "";
  }
  // Saved after a failure too, so bundles that were built well aren't built again.
  writeFile(stampsFile, writeJson(stamps, true), Readers::Everybody);
  return problems.empty();
}

/// Clears away what no content stands for any more, and lists the files of each level pack for its delivery.
void ContentBuild::finishOutput(const std::vector<BundlePlan>& plans) const {
  std::set<std::string> planned;
  std::map<std::string, Json> packs;
  for (const BundlePlan& plan : plans) {
    planned.insert(plan.bundle);
    if (!plan.bundle.starts_with(PacksFolder)) continue;
    // Ends behind the pack's own folder: "packs/p3/Screw/level_12.ab" splits into "packs/p3/" and
    // "Screw/level_12.ab".
    size_t end = plan.bundle.find('/', PacksFolder.size()) + 1;
    // Size and fingerprint are those of the file as it lies there, enciphered, which is what gets
    // delivered.
    std::string bytes = readFile(_output + "/" + plan.bundle).value_or("");
    packs[plan.bundle.substr(0, end)][plan.bundle.substr(end)] = {{"size", bytes.size()},
                                                                  {"fingerprint", std::to_string(fingerprint(bytes))}};
  }
  for (const auto& [folder, list] : packs)
    writeFile(_output + "/" + folder + "files.json", writeJson(list, true), Readers::Everybody);

  // Gathered first and removed afterwards, since removing files during the walk could upset the
  // iterator.
  std::vector<files::path> old;
  for (const auto& entry : files::recursive_directory_iterator(_output)) {
    std::string path = files::relative(entry.path(), _output).generic_string();
    // The list of a pack that no planned bundle belongs to any more.
    bool list = path.ends_with("/files.json") && !packs.contains(path.substr(0, path.rfind('/') + 1));
    if (list || (path.ends_with(".ab") && !planned.contains(path))) old.push_back(entry.path());
  }
  for (const files::path& path : old) files::remove(path);
}

/// Lists for the bundles of each folder which others they need.
void ContentBuild::writeManifests(const std::map<std::string, std::set<std::string>>& named) const {
  std::map<std::string, ResManager::Manifest> manifests;
  for (const auto& [bundle, atlases] : named) {
    const std::string folder = files::path(bundle).parent_path().string();
    if (bundle.starts_with(PacksFolder) || bundle.starts_with("Screw/")) continue;  // those stand alone
    for (const std::string& atlas : atlases) {
      std::string other = "UI/" + lowerCase(atlas) + ".ab";
      // A bundle doesn't need itself, and an atlas without a bundle of its own in the output isn't
      // listed. A folder where nothing is needed gets no manifest.
      if (other != bundle && files::exists(_output + "/" + other))
        manifests[folder][bundle].push_back(std::move(other));
    }
  }
  for (const auto& [folder, manifest] : manifests) {
    BundleWriter writer;
    writer.add("text", "AssetBundleManifest", writeJson(writeValue(manifest)));
    writeFile(_output + "/" + ResManager::manifestOf(folder), writer.write(), Readers::Everybody);
  }
}

/// A bundle as it lies in the output folder, from this build or the last one.
std::shared_ptr<Bundle> ContentBuild::openBuilt(const BundlePlan& plan) const {
  auto bytes = readFile(_output + "/" + plan.bundle);
  if (!bytes) return nullptr;
  // Undoes what run() did when writing, so the plan has to carry the same flag as then.
  if (plan.enciphered) bytes = EncryptUtil::DecryptBytes(*bytes, contentKey());
  return Bundle::read(std::move(*bytes), plan.bundle);
}

std::vector<std::shared_ptr<Bundle>> ContentBuild::openOutput(const std::vector<BundlePlan>& plans,
                                                              std::vector<std::string>& problems) const {
  std::vector<std::shared_ptr<Bundle>> bundles;
  for (const BundlePlan& plan : plans) {
    if (auto bundle = openBuilt(plan)) {
      bundles.push_back(bundle);
    } else {
      // Goes on after a failure so that each unreadable bundle is told; the result can then be
      // shorter than the plans.
      problems.push_back(plan.bundle + " can't be read back");
    }
  }
  return bundles;
}
