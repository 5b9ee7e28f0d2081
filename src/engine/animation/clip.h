#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/data/fields.h"
#include "engine/object/asset_kind.h"
#include "engine/object/object.h"
#include "engine/time/ease.h"

/// A value that clips can move: how it is written on an object. Rooms add theirs by name.
struct AnimatedProperty {
  void (*write)(Object& object, const glm::vec4& value) = nullptr;        ///< blended between keys
  void (*writeText)(Object& object, const std::string& value) = nullptr;  ///< switched at keys
};
void addAnimatedProperty(std::string name, AnimatedProperty property);
const AnimatedProperty* findAnimatedProperty(std::string_view name);

/// An authored movement, as JSON that a person can read and change:
///
///   "open": { "length": 0.4, "tracks": { "bg.scale": [[0, 0.5], [0.25, 1.1], [0.4, 1, "backOut"]] },
///             "events": [[0.4, "ShowOver"]], "next": "idle" }
///
/// A track names a path below the animated object and a property; a key is time, value and the ease towards it.
struct Clip {
  struct Key {
    float time = 0;
    glm::vec4 value{0};
    std::string text;
    Ease ease = sineInOut;
  };
  struct Track {
    std::string path, property;
    std::vector<Key> keys;
    glm::vec4 at(float time) const;
    const std::string& textAt(float time) const;
  };
  struct Moment {
    float time = 0;
    std::string method, text;
  };

  float length = 0;
  bool loop = false;
  std::string next;  ///< the clip that follows by itself
  std::vector<Track> tracks;
  std::vector<Moment> events;

  /// When an event comes, or -1.
  float timeOf(std::string_view event) const;
  /// What is wrong with it, for the content build.
  std::vector<std::string> problems() const;
};

template <>
struct JsonConverter<Clip> {
  static void read(const Json& json, Clip& clip);
  static Json write(const Clip& clip);
};

/// The clips of one file, by name.
using ClipSet = std::map<std::string, Clip>;

template <>
struct AssetKind<ClipSet> {
  static constexpr const char* name = "clips";
};

template <>
struct AssetKind<Curve> {
  static constexpr const char* name = "curve";
};
