/*
 * Gathers names, tables and template sources from the content folder, so that rules can look
 * across files. `readOverview` loads the JSON of config/ and texts/, then walks the whole tree for
 * templates and sprites, and last turns the level list into rows through `spellOutLevels`. What
 * goes wrong is added to `problems` and the reading goes on.
 */
#include "packer/content_overview.h"

#include <filesystem>

#include "engine/files/files.h"

Json spellOutLevels(const Json& list, std::vector<std::string>& problems) {
  Json rows = Json::array();
  for (const Json& level : memberOf(list, "levels")) {
    // A faulty level still leaves a row, so that later numbers hold: if the third entry fails, its
    // row is just {"id": 3} and the next one gets 4.
    Json row{{"id", rows.size() + 1}};
    const std::string kind = readText(level, "kind");
    const Json& shared = memberOf(memberOf(list, "kinds"), kind);
    if (!level.is_object() || !shared.is_object()) {
      problems.push_back(fmt::format("config/level_info.json: level {} ({}): {}", rows.size() + 1,
                                     readText(level, "prefab_name"),
                                     level.is_object() ? "no kind " + kind : "no row of members"));
      rows.push_back(std::move(row));
      continue;
    }
    row.update(shared);
    row.update(level);
    // "colours": 4 becomes screw_counts [1, 1, 1, 1], with 99 entries at most. At 0 or below,
    // screw_counts stays as the kind or the level gave it.
    if (int64_t colours = readInteger(level, "colours"); colours > 0) {
      row["screw_counts"] = std::vector<int>(size_t(std::min<int64_t>(colours, 99)), 1);
    }
    row.erase("kind");
    row.erase("colours");
    rows.push_back(std::move(row));
  }
  return rows;
}

ContentOverview readOverview(const std::string& contentFolder, std::vector<std::string>& problems) {
  ContentOverview content;
  auto forEachFile = [&](const char* folder, auto take) {
    // With an error code to fill, a missing folder yields no entries instead of throwing.
    std::error_code none;
    for (const auto& entry : std::filesystem::directory_iterator(contentFolder + "/" + folder, none)) {
      if (entry.path().extension() == ".json") take(entry.path().stem().string(), entry.path());
    }
  };
  auto readInto = [&](std::map<std::string, Json>& tables) {
    return [&](const std::string& name, const std::filesystem::path& path) {
      const std::string text = readFile(path).value_or("");
      Json json = parseJson(text);
      if (json.is_discarded()) {
        problems.push_back(path.parent_path().filename().string() + "/" + name + ".json: " + whyNoJson(text));
      } else {
        tables[name] = std::move(json);
      }
    };
  };
  forEachFile("config", readInto(content.tables));
  forEachFile("texts", readInto(content.texts));
  forEachFile("levels", [&](const std::string& name, const auto&) { content.levels.insert(name); });
  forEachFile("fonts", [&](const std::string& name, const auto&) { content.fonts.insert(name); });

  std::error_code none;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(contentFolder, none)) {
    const std::filesystem::path& path = entry.path();
    const std::filesystem::path folder = path.parent_path(), name = folder.filename() / path.stem();
    if (path.extension() == ".json") content.templates.add(name, readFile(path).value_or(""));
    if (path.extension() == ".svg") {
      // ui/mergebakery/activityAtlas/merge_book.svg is entered twice: as
      // "activityAtlas/merge_book" here and with "mergebakery/" before it below.
      content.sprites.insert(name);
      content.sprites.insert(folder.parent_path().filename() / name);  // an atlas inside a folder of templates
    }
  }

  auto levels = content.tables.find("level_info"), config = content.tables.find("game_config");
  if (levels == content.tables.end()) return content;
  // Has to come before the count below: a list by kind is an object, whose size is its number of
  // members, not of levels.
  if (!levels->second.is_array()) levels->second = spellOutLevels(levels->second, problems);
  // Half of the levels ship with the game; the other half comes as a pack and goes round after the last one.
  if (config != content.tables.end() && !config->second.contains("repeat_start_level")) {
    // Rounds down: 7 levels give 3.
    config->second["repeat_start_level"] = levels->second.size() / 2;
  }
  return content;
}
