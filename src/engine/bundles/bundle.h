#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/lifetime/world_value.h"
#include "engine/object/template.h"

class Bundle;

/// Makes an asset of one kind from its packed bytes; may throw, which is logged.
using AssetReader = std::function<std::shared_ptr<const void>(std::string_view bytes, Bundle& bundle)>;
void addAssetReader(const std::string& kind, AssetReader reader);

/// The tree of an asset that is kept as JSON; throws when it is none.
Json readPackedJson(std::string_view bytes);

/// Assets that lie inside another one, as sprites do in their atlas: "atlas/sprite".
using InnerAsset =
    std::function<std::shared_ptr<const void>(const std::shared_ptr<const void>& outer, const std::string& name)>;
void addInnerAsset(const std::string& kind, const std::string& outerKind, InnerAsset find);

/// One file of packed content: templates, atlases, fonts, sounds, meshes, materials, clips and texts, by kind and name.
/// What it hands out stays valid for as long as somebody holds it, also after the bundle is gone.
/// A damaged or missing bundle or asset reads as none, with one line in the log.
class Bundle : public std::enable_shared_from_this<Bundle> {
 public:
  static std::shared_ptr<Bundle> open(const std::string& file);
  static std::shared_ptr<Bundle> read(std::string bytes, const std::string& name);
  ~Bundle();

  template <class T>
  std::shared_ptr<const T> find(const std::string& name) {
    return std::static_pointer_cast<const T>(findAny(AssetKind<T>::name, name));
  }
  std::shared_ptr<const void> findAny(const std::string& kind, const std::string& name);
  bool contains(const std::string& kind, const std::string& name) const { return _places.contains({kind, name}); }
  const std::string& name() const { return _name; }
  void unloadUnused();
  /// Kind and name of everything in it.
  std::vector<std::pair<std::string, std::string>> list() const;
  /// An asset as the build wrote it; empty when it is not there; throws when it is damaged.
  std::string bytesOf(const std::string& kind, const std::string& name) const;
  /// The same for whoever needs them later, or again and again, also after the bundle is gone. Damage is told in the
  /// log and gives nothing.
  std::function<std::string()> later(const std::string& kind, const std::string& name) const;

 private:
  struct Place {
    uint64_t offset, packedSize, size;
  };
  class Memory;
  Bundle() = default;
  bool readIndex();

  std::string _name;
  std::shared_ptr<const Memory> _memory;
  std::map<std::pair<std::string, std::string>, Place> _places;
  std::map<std::pair<std::string, std::string>, std::shared_ptr<const void>> _loaded;
};

/// Any text: tables, configuration, whatever its owner reads from it.
struct TextAsset {
  std::string text;
};
template <>
struct AssetKind<TextAsset> {
  static constexpr const char* name = "text";
};
template <>
struct AssetKind<Template> {
  static constexpr const char* name = "template";
};

/// Finds what a template of `bundle` names as "folder/name": in the bundle itself, then in that folder's own, then in
/// any other that is open. Some may hold something else of the same name.
std::shared_ptr<const void> resolveAsset(Bundle* bundle, const std::string& kind, const std::string& name);

/// Opens the bundle of a folder for it: if there is one, or, when nobody else holds the asset, whatever must hold it.
enum class FolderSearch { IfThere, LastResort };
extern WorldValue<std::function<std::shared_ptr<Bundle>(const std::string& folder, FolderSearch search)>> openFolder;

/// Told the name of a bundle that turns out to be missing or damaged, after the log has been told. It may throw, to end
/// what was going on.
extern WorldValue<std::function<void(const std::string& bundle)>> onDamagedBundle;

/// Forgets what open bundles have handed out and nobody holds any more.
void unloadUnusedAssets();

/// Puts bundles together for the content build.
class BundleWriter {
 public:
  void add(const std::string& kind, const std::string& name, std::string bytes) {
    _assets[{kind, name}] = std::move(bytes);
  }
  bool empty() const { return _assets.empty(); }
  std::string write() const;

 private:
  std::map<std::pair<std::string, std::string>, std::string> _assets;
};

/// Readers for templates and texts; each other room adds its own kinds.
void registerBundleAssets();
