#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/data/json.h"

/// What each remote setting changes in the game, by its name there. The rooms above fill it.
struct RemoteSettings {
  /// A setting that is a whole JSON value; one of another kind is refused.
  struct Structured {
    Json::value_t kind;
    std::function<void(const Json&)> apply;
  };
  std::map<std::string, std::function<void(int)>> numbers;
  std::map<std::string, Structured> structures;
  /// Kept by their owners, as the text that came.
  std::map<std::string, std::function<void(const std::string&)>> texts;
};
RemoteSettings& remoteSettings();
