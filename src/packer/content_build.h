#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/bundles/bundle.h"
#include "packer/content_overview.h"

/// One file of content with its bytes.
struct ContentFile {
  std::string path;  ///< below the content folder
  std::string bytes;
};

/// What goes into one bundle.
struct BundlePlan {
  std::string bundle;  ///< below the output folder, as in "UI/common.ab"
  std::vector<ContentFile> inputs;
  std::string settings;  ///< whatever else its content depends on, to notice change
  bool enciphered = false;
  std::function<void(const BundlePlan&, BundleWriter&, std::vector<std::string>& problems)> build;
  std::shared_ptr<Bundle> before = nullptr;  ///< what the last build made of it
};

/// Turns `content/` into bundles: one folder and one bundle for each owner. What has not changed is not built again.
/// A broken reference is named with its file and stops the build.
///
///   content/ui/<name>/          UI/<name>.ab               templates, drawings, clips, materials, meshes
///   content/ui/parts/           none                       templates that only serve inside others
///   content/share_animation/    ShareAnimation/shareanim.ab
///   content/screw_common/       Screw/screw_common.ab      enciphered
///   content/levels/<name>.json  Screw/<name>.ab            enciphered, one bundle a level; in packs/<pack>/ for those
///                                                          that don't ship with the game
///   content/audios/             Audios/audios.ab           recipes, rendered
///   content/config/, texts/     Config/configs.ab          tables, enciphered but for texts
///   content/fonts/              UI/font.ab
///
/// In a folder, "X.json" is the template X, "X.clips.json" a set of clips, "X.material.json", "X.mesh.json" and
/// "X.curve.json" what they say; all SVG files of a folder are one atlas with the folder's name, and a folder inside is
/// an atlas of its own.
class ContentBuild {
 public:
  ContentBuild(std::string contentFolder, std::string outputFolder);

  /// Rooms below hand in what only they can build or check.
  std::function<void(const ContentFile& level, BundleWriter&, std::vector<std::string>& problems)> buildLevel;
  std::function<void(const std::map<std::string, Json>& tables, std::vector<std::string>& problems)> checkRecords;
  std::function<void(std::vector<std::string>& problems)> checkAll;

  /// True when everything stands in the output folder; else `problems` says what is wrong.
  bool run(std::vector<std::string>& problems);
  int builtBundles() const { return _built; }

 private:
  std::vector<ContentFile> filesBelow(const std::string& folder) const;
  /// Where the game will look for a level's bundle.
  std::string placeOfLevel(const std::string& model) const;
  void finishOutput(const std::vector<BundlePlan>& plans) const;
  std::vector<BundlePlan> plan(std::vector<std::string>& problems);
  void addFolder(const std::string& folder, const BundlePlan& plan, BundleWriter& writer,
                 std::vector<std::string>& problems) const;
  void writeManifests(const std::map<std::string, std::set<std::string>>& named) const;
  std::shared_ptr<Bundle> openBuilt(const BundlePlan& plan) const;
  std::vector<std::shared_ptr<Bundle>> openOutput(const std::vector<BundlePlan>& plans,
                                                  std::vector<std::string>& problems) const;

  std::string _content, _output;
  ContentOverview _overview;
  int _built = 0;
};
