#include "packer/content_build.h"

#include <atomic>
#include <filesystem>
#include <mutex>
#include <set>
#include <thread>

#include "assets/asset_packs.h"
#include "assets/encrypt_util.h"
#include "assets/level_tables.h"
#include "engine/animation/animator.h"
#include "engine/canvas/button.h"
#include "engine/data/bytes.h"
#include "engine/drawing/assets.h"
#include "engine/files/files.h"
#include "engine/object/world.h"
#include "engine/text/text_layout.h"
#include "packer/atlas_builder.h"
#include "packer/font_builder.h"
#include "packer/label_checks.h"
#include "packer/mesh_recipe.h"
#include "packer/sound_recipe.h"

namespace files = std::filesystem;

namespace {

constexpr int FormatVersion = 2;  // raise it when the same content must come out differently

std::string lower(std::string text) {
  for (char& c : text) c = char(std::tolower((unsigned char)c));
  return text;
}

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
  if (json.is_discarded()) problems.push_back(file.path + ": no JSON");
  return json;
}

}  // namespace

ContentBuild::ContentBuild(std::string contentFolder, std::string outputFolder)
    : _content(std::move(contentFolder)), _output(std::move(outputFolder)) {}

std::vector<ContentFile> ContentBuild::filesBelow(const std::string& folder) const {
  std::vector<ContentFile> result;
  std::error_code none;
  for (const auto& entry : files::recursive_directory_iterator(_content + "/" + folder, none)) {
    if (!entry.is_regular_file() || entry.path().filename().string().starts_with('.')) continue;
    std::string path = files::relative(entry.path(), _content).generic_string();
    result.push_back({path, readFile(entry.path()).value_or("")});
  }
  std::sort(result.begin(), result.end(), [](const ContentFile& a, const ContentFile& b) { return a.path < b.path; });
  return result;
}

// --- templates inside templates ---

namespace {

/// Lays what a use states over what the template gives: objects member by member, everything else whole.
void layOver(Json& base, const Json& given) {
  for (auto& [member, value] : given.items()) {
    if (value.is_object() && base.contains(member) && base[member].is_object()) {
      layOver(base[member], value);
    } else {
      base[member] = value;
    }
  }
}

Json* findChild(Json& node, const std::string& path) {
  Json* place = &node;
  for (size_t begin = 0; begin < path.size() && place;) {
    size_t end = std::min(path.find('/', begin), path.size());
    std::string step = path.substr(begin, end - begin);
    Json* next = nullptr;
    if (place->contains("children")) {
      for (Json& child : (*place)["children"]) {
        if (readText(child, "name") == step) next = &child;
      }
    }
    place = next;
    begin = end + 1;
  }
  return place;
}

}  // namespace

Json ContentBuild::expandTemplate(const Json& source, const std::string& file, std::vector<std::string>& problems,
                                  std::vector<std::string> around) const {
  Json result = source;
  if (source.contains("template")) {
    std::string name = readText(source, "template");
    size_t slash = name.find('/');
    auto found = _templates.find(lower(name.substr(0, slash)) + name.substr(std::min(slash, name.size())));
    if (found == _templates.end()) {
      problems.push_back(file + ": no template " + name);
      return result;
    }
    auto inner = around;
    inner.push_back(found->first);
    if (std::count(around.begin(), around.end(), found->first)) {
      problems.push_back(file + ": template " + name + " holds itself");
      return result;
    }
    result = expandTemplate(parseJson(found->second), file, problems, inner);
    Json given = source;
    given.erase("template");
    Json inside = given.contains("with") ? given["with"] : Json::object();
    Json added = given.contains("children") ? given["children"] : Json::array();
    given.erase("with");
    given.erase("children");
    layOver(result, given);
    for (auto& [path, members] : inside.items()) {
      if (Json* child = findChild(result, path)) {
        layOver(*child, members);
      } else {
        problems.push_back(file + ": template " + name + " has nothing at " + path);
      }
    }
    for (const Json& child : added) result["children"].push_back(expandTemplate(child, file, problems, around));
    return result;
  }
  if (result.contains("children")) {
    for (Json& child : result["children"]) child = expandTemplate(child, file, problems, around);
  }
  return result;
}

// --- bundles ---

void ContentBuild::addFolder(const std::string& folder, const BundlePlan& plan, BundleWriter& writer,
                             std::vector<std::string>& problems) const {
  std::map<std::string, std::vector<NamedArt>> atlases;
  for (const ContentFile& file : plan.inputs) {
    if (file.path.rfind(folder, 0) != 0) continue;
    std::string name = stemOf(file.path);
    auto is = [&](const char* ending) { return file.path.ends_with(ending); };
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
      Json json = expandTemplate(readContentJson(file, problems), file.path, problems);
      if (readText(json, "name").empty()) json["name"] = name;
      writer.add("template", name, writeJson(json));
    } else {
      problems.push_back(file.path + ": nobody knows this kind of file");
    }
  }
  for (auto& [name, drawings] : atlases) {
    std::vector<std::string> own;
    writer.add("atlas", name, buildAtlas(drawings, own));
    for (const std::string& text : own) problems.push_back(folder + ": " + text);
  }
}

namespace {

void buildSounds(const BundlePlan& plan, BundleWriter& writer, std::vector<std::string>& problems) {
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
      rows.push_back({{"id", rows.size() + 1}, {"key", textKey}, {"value", text}});
    }
    writer.add("text", "locale_" + code, writeJson(rows));
  }
  for (const auto& [name, table] : content.tables) {
    bool open = name.find("locale") != std::string::npos || name.find("robot") != std::string::npos;
    writer.add("text", name, open ? writeJson(table) : EncryptUtil::Encrypt(writeJson(table), key, vector));
  }
}

void buildFonts(const std::vector<FontOrder>& orders, LetterStock& stock, BundleWriter& writer,
                std::vector<std::string>& problems) {
  for (const FontOrder& order : orders) {
    std::vector<std::string> own;
    writer.add("font", order.name, buildFont(order.recipe, order.characters, own, &stock));
    for (const std::string& text : own) problems.push_back("fonts/" + order.name + ".json: " + text);
  }
}

}  // namespace

std::vector<BundlePlan> ContentBuild::plan(std::vector<std::string>& problems) {
  std::vector<BundlePlan> plans;
  auto addFolderPlan = [&](const std::string& folder, std::string bundle, bool enciphered) {
    BundlePlan plan{.bundle = std::move(bundle),
                    .inputs = filesBelow(folder),
                    .settings = {},
                    .enciphered = enciphered,
                    .build = {}};
    if (plan.inputs.empty()) return;
    for (const ContentFile& file : plan.inputs) {  // a better shape in the kit betters every drawing that uses it
      if (!file.path.ends_with(".svg")) continue;
      std::vector<std::string> later;  // the build itself will tell them
      Art art = expandArt(file.bytes, later);
      plan.settings += art.svg + writeJson({writeValue(art.size), writeValue(art.bleed), writeValue(art.border),
                                            writeValue(art.scale)});
    }
    plan.build = [this, folder](const BundlePlan& plan, BundleWriter& writer, std::vector<std::string>& problems) {
      addFolder(folder, plan, writer, problems);
    };
    plans.push_back(std::move(plan));
  };
  std::error_code none;
  for (const auto& entry : files::directory_iterator(_content + "/ui", none)) {
    std::string name = entry.path().filename().string();
    addFolderPlan("ui/" + name, "UI/" + lower(name) + ".ab", false);
  }
  addFolderPlan("share_animation", "ShareAnimation/shareanim.ab", false);
  addFolderPlan("screw_common", "Screw/screw_common.ab", true);

  for (const BundlePlan& plan : plans) {
    for (const ContentFile& file : plan.inputs) {
      std::string name = files::path(file.path).filename().string();
      if (name.ends_with(".json") && std::count(name.begin(), name.end(), '.') == 1) {
        _templates[lower(folderOf(file.path)) + "/" + stemOf(file.path)] = file.bytes;
      }
    }
  }
  for (BundlePlan& plan : plans) {
    for (const ContentFile& file : plan.inputs) {  // a template inside another counts as content of both
      std::vector<std::string> later;
      bool nested = file.path.ends_with(".json") && file.bytes.find("\"template\"") != std::string::npos;
      if (nested) plan.settings += writeJson(expandTemplate(parseJson(file.bytes), file.path, later));
    }
  }

  plans.push_back({"Audios/audios.ab", filesBelow("audios"), {}, false, buildSounds});

  ContentOverview content = readOverview(_content, problems);
  checkTables(content, problems);
  checkTexts(content, problems);
  std::string allTables;
  for (const auto* group : {&content.tables, &content.texts}) {
    for (const auto& [name, table] : *group) allTables += name + writeJson(table);
  }
  plans.push_back({"Config/configs.ab", {}, allTables, false, [content](const auto&, BundleWriter& writer, auto&) {
                     packTables(content, writer);
                   }});

  auto fonts = filesBelow("fonts");
  std::map<std::string, Json> recipes;
  for (const ContentFile& file : fonts) recipes[stemOf(file.path)] = readContentJson(file, problems);
  std::vector<FontOrder> orders = orderFonts(recipes, content.texts);
  // A new text needs no new letters as long as it is written with the old ones.
  std::string letters;
  for (const FontOrder& order : orders) letters += order.name + writeUtf8(order.characters);
  plans.push_back({FontBundle, fonts, letters, false,
                   [this, orders](const BundlePlan&, BundleWriter& writer, std::vector<std::string>& problems) {
                     LetterStock stock(_output + "/letters.stock");
                     buildFonts(orders, stock, writer, problems);
                   }});

  for (const ContentFile& level : filesBelow("levels")) {
    if (!buildLevel) break;
    plans.push_back({placeOfLevel(stemOf(level.path), content),
                     {level},
                     programStamp(),
                     true,
                     [this](const BundlePlan& plan, BundleWriter& writer, std::vector<std::string>& problems) {
                       buildLevel(plan.inputs[0], writer, problems);
                     }});
  }
  return plans;
}

std::string ContentBuild::placeOfLevel(const std::string& model, const ContentOverview& content) const {
  std::string bundle = "Screw/" + lower(model) + ".ab";
  auto levels = content.tables.find("level_info"), config = content.tables.find("game_config");
  if (levels == content.tables.end() || config == content.tables.end()) return bundle;
  TableLevelInfo table;
  table.parse(levels->second);
  auto packs = AssetPackConfig::build(table, int(readInteger(config->second, "repeat_start_level"))).packOfModel;
  auto pack = packs.find(model);
  bool shipped = pack == packs.end() || !AssetPackConfig::IsOnDemandResources(pack->second);
  return shipped ? bundle : PacksFolder + pack->second + "/" + bundle;
}

bool ContentBuild::run(std::vector<std::string>& problems) {
  _built = 0;
  std::vector<BundlePlan> plans = plan(problems);
  if (!problems.empty()) return false;
  const std::string stampsFile = _output + "/stamps.json";
  Json stamps = parseJson(readFile(stampsFile).value_or(""));
  if (!stamps.is_object()) stamps = Json::object();
  uint64_t everything = fingerprint(programStamp());
  std::vector<std::pair<const BundlePlan*, std::string>> changed;
  for (const BundlePlan& plan : plans) {
    uint64_t stamp = fingerprint(plan.settings, FormatVersion);
    for (const ContentFile& file : plan.inputs) stamp = fingerprint(file.bytes, fingerprint(file.path, stamp));
    everything = fingerprint(plan.bundle, everything ^ stamp);
    bool there = files::exists(_output + "/" + plan.bundle);
    if (!there || readText(stamps, plan.bundle) != std::to_string(stamp)) {
      changed.emplace_back(&plan, std::to_string(stamp));
    }
  }

  std::mutex mutex;
  std::atomic<size_t> next = 0;
  auto work = [&] {
    for (size_t i; (i = next++) < changed.size();) {
      const auto& [plan, stamp] = changed[i];
      BundleWriter writer;
      std::vector<std::string> own;
      try {
        plan->build(*plan, writer, own);
      } catch (const std::exception& problem) {
        own.push_back(plan->bundle + ": " + problem.what());
      }
      std::string bytes = writer.write();
      if (plan->enciphered) bytes = EncryptUtil::EncryptBytes(bytes, contentKey(), EncryptUtil::settings().vector);
      std::lock_guard lock(mutex);
      if (own.empty() && !writeFile(_output + "/" + plan->bundle, bytes)) {
        own.push_back(plan->bundle + " can't be written");
      }
      if (own.empty()) stamps[plan->bundle] = stamp;
      problems.insert(problems.end(), own.begin(), own.end());
      ++_built;
    }
  };
  std::vector<std::thread> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) workers.emplace_back(work);
  for (std::thread& worker : workers) worker.join();

  // A class or a field that the program no longer knows breaks templates that nobody has touched.
  const std::string checked = std::to_string(everything);
  if (problems.empty() && readText(stamps, "checked") != checked) {
    finishOutput(plans);
    checkReferences(plans, problems);
    if (problems.empty() && checkAll) checkAll(problems);
    stamps["checked"] = problems.empty() ? checked : "";
  }
  writeFile(stampsFile, writeJson(stamps, true));
  return problems.empty();
}

/// Clears away what no content stands for any more, and lists the files of each level pack for its delivery.
void ContentBuild::finishOutput(const std::vector<BundlePlan>& plans) const {
  std::set<std::string> planned;
  std::map<std::string, Json> packs;
  for (const BundlePlan& plan : plans) {
    planned.insert(plan.bundle);
    if (!plan.bundle.starts_with(PacksFolder)) continue;
    size_t end = plan.bundle.find('/', PacksFolder.size()) + 1;
    std::string bytes = readFile(_output + "/" + plan.bundle).value_or("");
    packs[plan.bundle.substr(0, end)][plan.bundle.substr(end)] = {{"size", bytes.size()},
                                                                  {"fingerprint", std::to_string(fingerprint(bytes))}};
  }
  for (const auto& [folder, list] : packs) writeFile(_output + "/" + folder + "files.json", writeJson(list, true));

  std::vector<files::path> old;
  for (const auto& entry : files::recursive_directory_iterator(_output)) {
    std::string path = files::relative(entry.path(), _output).generic_string();
    if (path.ends_with(".ab") && !planned.contains(path)) old.push_back(entry.path());
  }
  for (const files::path& path : old) files::remove(path);
}

// --- references ---

namespace {

struct CheckingSource : TemplateSource {
  CheckingSource(Bundle& bundle, std::string file, std::vector<std::string>& problems)
      : bundle(bundle), file(std::move(file)), problems(problems) {}
  std::shared_ptr<const void> asset(const char* kind, const std::string& name) override {
    return resolveAsset(&bundle, kind, name);
  }
  void problem(const std::string& text) override { problems.push_back(file + ": " + text); }
  Bundle& bundle;
  std::string file;
  std::vector<std::string>& problems;
};

void checkAnimator(const Animator& animator, const std::string& file, std::vector<std::string>& problems) {
  auto requireClip = [&](const std::string& name) {
    if (!name.empty() && !animator.find(name)) problems.push_back(file + ": no clip " + name);
  };
  auto check = [&](const std::string& name, const Clip& clip) {
    auto report = [&](const std::string& text) { problems.push_back(file + ": clip " + name + ": " + text); };
    for (const std::string& text : clip.problems()) report(text);
    for (const Clip::Track& track : clip.tracks) {
      if (!animator.object().find(track.path)) report("no object at " + track.path);
    }
    for (const Clip::Moment& event : clip.events) {
      bool awaited = std::count(animator.awaited.begin(), animator.awaited.end(), event.method);
      if (!awaited && !findMethodOn(animator.object(), event.method)) {
        report("no method " + event.method + "; an event that code waits for stands in \"awaited\"");
      }
    }
    requireClip(clip.next);
  };
  for (const auto& [name, clip] : animator.clips) check(name, clip);
  if (animator.set) {
    for (const auto& [name, clip] : *animator.set) {
      if (!animator.clips.contains(name)) check(name, clip);
    }
  }
  requireClip(animator.entry);
  for (const auto& [trigger, clip] : animator.triggers) requireClip(clip);
  for (const auto& [parameter, choices] : animator.choices) {
    for (const auto& [value, clip] : choices) requireClip(clip);
  }
}

}  // namespace

void ContentBuild::checkReferences(const std::vector<BundlePlan>& plans, std::vector<std::string>& problems) const {
  std::vector<std::shared_ptr<Bundle>> bundles;
  for (const BundlePlan& plan : plans) {
    std::string bytes = readFile(_output + "/" + plan.bundle).value_or("");
    if (plan.enciphered) bytes = EncryptUtil::DecryptBytes(bytes, contentKey());
    if (auto bundle = Bundle::read(std::move(bytes), plan.bundle)) {
      bundles.push_back(bundle);
    } else {
      problems.push_back(plan.bundle + " can't be read back");
    }
  }
  std::vector<std::string> told;  // by the build already
  auto fonts = std::find_if(bundles.begin(), bundles.end(), [](auto& bundle) { return bundle->name() == FontBundle; });
  std::optional<LabelCheck> labels;
  if (fonts != bundles.end()) labels.emplace(readOverview(_content, told), **fonts);
  Object& holder = world().create("checked");
  holder.setActive(false);
  for (const auto& bundle : bundles) {
    for (const auto& [kind, name] : bundle->list()) {
      if (kind != "template") continue;
      std::string file = bundle->name() + "/" + name;
      CheckingSource source(*bundle, file, problems);
      auto made = Template::read(parseJson(bundle->packed(kind, name)), source);
      if (!made) continue;
      Object& object = made->instantiate(&holder);
      for (auto* animator : object.allBelow<Animator>(true)) checkAnimator(*animator, file, problems);
      if (labels) labels->check(object, file, problems);
      for (auto* button : object.allBelow<Button>(true)) {
        if (!button->method().empty() && !findMethodUpwards(button->object(), button->method())) {
          problems.push_back(file + ": " + button->object().name + ": no method " + button->method());
        }
      }
      destroyNow(&object);
    }
  }
  destroyNow(&holder);
  world().buryDoomed();
}
