// Packs the content folder into bundles: pack CONTENT OUTPUT

#include <cstdio>
#include <filesystem>

#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"
#include "activities/merge/merge_config_checks.h"
#include "assets/encrypt_util.h"
#include "engine/files/files.h"
#include "engine/format/format.h"
#include "game/components.h"
#include "game/table_records.h"
#include "packer/content_build.h"
#include "packer/table_checks.h"
#include "rules/level_builder.h"
#include "ui/core/ui_manager.h"

int main(int count, char** arguments) {
  // The comma prints first and then gives the number to return. Wrong usage ends with 2 and the
  // failures returned below with 1, so a calling script can tell them apart.
  if (count != 3) return std::fprintf(stderr, "usage: pack CONTENT OUTPUT\n"), 2;
  std::string content = arguments[1], output = arguments[2];
  registerComponents();
  std::string settings = readFile(content + "/cipher.json").value_or("");
  const auto cipher = readRecord<CipherSettings>(settings);
  // A missing cipher.json was read as empty text, so it ends here as well, like one that doesn't
  // parse.
  if (!cipher) return std::fprintf(stderr, "cipher.json: %s\n", whyNoJson(settings).c_str()), 1;
  EncryptUtil::setSettings(*cipher);

  ContentBuild build(content, output);
  build.buildLevel = [](const ContentFile& file, BundleWriter& writer, std::vector<std::string>& problems) {
    // The stem names the level, so levels/12.json gives "12". Problems go into a list of their own
    // first, because the path has to be put before each one. A plan that can't be read leaves only
    // its problems and builds nothing.
    std::string name = std::filesystem::path(file.path).stem().string();
    std::vector<std::string> own;
    if (auto plan = LevelPlan::read(file.bytes, own)) buildLevel(name, *plan, writer, own);
    for (const std::string& problem : own) problems.push_back(file.path + ": " + problem);
  };
  build.checkRecords = checkTableRecords;
  build.checkAll = [&content](std::vector<std::string>& problems) {
    const ContentOverview all = readOverview(content, problems);
    // The checks below use at() for tables and for the English texts, which throws when a key is
    // absent, so they may run only on a whole overview.
    if (!isWhole(all, problems)) return;  // the others read all of it
    EventConfigChecks{all.tables}.run(problems);
    MergeConfigChecks{all.tables, all.sprites, all.texts.at("en")}.run(problems);
    auto requireTemplate = [&](const std::string& folder, const std::string& name, const std::string& who) {
      const std::string file = "ui/" + lowerCase(folder) + "/" + name + ".json";
      if (!std::filesystem::exists(content + "/" + file))
        problems.push_back(file + ": is missing, and " + who + " opens it");
    };
    // For the path in the example the folder is Game and the name PausePop, so
    // ui/game/PausePop.json must exist: only the folder is put in lower case. Classes that aren't
    // registered are passed over, which is why registerComponents comes first.
    for (const auto& [className, path] : UIPathHelper::all()) {  // "UI/Game/PausePop"
      const std::filesystem::path place = path;
      if (componentClasses().find(className))
        requireTemplate(place.parent_path().filename(), place.filename(), className);
    }
    for (const EventKind& kind : eventKinds()) {
      // The second test looks at the first character, so a kind with an empty folder name needs no
      // entrance template.
      if (kind.icon.isShown && *kind.popupFolder)
        requireTemplate(std::string(kind.popupFolder) + "_entrance", "EntranceIcon", "the home screen");
    }
    for (const Json& event : memberOf(all.tables.at("merge_activity"), "merge_activity")) {
      const std::string name = readText(event, "activityName"), parcels = readText(event, "subActivityMultiTier");
      for (const std::string& icon : {name, parcels}) requireTemplate(icon + "_entrance", "EntranceIcon", name);
      requireTemplate(parcels, "MultiTierMainPopup", name);
      for (const char* page : {"MergeMainPopup", "MergeInfoPopup", "MergeGuide", "MergeChart", "MergeNewItemPopup",
                               "MergeUnClaimedPop"})  // those of every board
        requireTemplate(name, page, name);
    }
  };
  std::vector<std::string> problems;
  auto put = [&output](const char* file, const std::string& bytes) {
    return writeFile(output + file, bytes, Readers::Everybody);
  };
  // The && stops at the first failure, so neither file is written after a failed build.
  // cipher.json goes out with the very text that was read, and a missing servers.json becomes an
  // empty object.
  bool whole = build.run(problems) && put("/cipher.json", settings) &&
               put("/servers.json", readFile(content + "/servers.json").value_or("{}"));
  for (const std::string& problem : problems) std::fprintf(stderr, "%s\n", problem.c_str());
  if (whole && build.builtBundles() > 0) std::printf("%d bundles packed\n", build.builtBundles());
  return whole ? 0 : 1;
}
