#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/object/template.h"

/// The packed content that is open: templates, atlases, fonts, sounds, meshes, materials, clips and texts, each found
/// by bundle and name. What is handed out stays valid for as long as somebody holds it.
class Assets {
 public:
  virtual ~Assets() = default;

  /// Opens a bundle, or counts one more user of an open one. False, with one line in the log, when it can't be read.
  virtual bool open(const std::string& bundle, const std::string& file) = 0;
  virtual bool openFromMemory(const std::string& bundle, std::string bytes) = 0;
  virtual bool isOpen(const std::string& bundle) const = 0;
  /// One user less; at none the bundle is closed.
  virtual void close(const std::string& bundle) = 0;

  template <class T>
  std::shared_ptr<const T> find(const std::string& bundle, const std::string& name) {
    return std::static_pointer_cast<const T>(findAny(AssetKind<T>::name, bundle, name));
  }
  virtual std::shared_ptr<const void> findAny(const char* kind, const std::string& bundle, const std::string& name) = 0;

  /// Asked for an atlas that no open bundle holds: the game opens the bundle that does.
  std::function<bool(const std::string& atlas)> onMissingAtlas;
};

Assets& assets();

template <>
struct AssetKind<Template> {
  static constexpr const char* name = "template";
};
