#pragma once

#include <memory>
#include <string>

class Template;

/// What was loaded for a popup: its template, and the bundle to give back when it closes.
struct ResLoader {
  std::string AssetName, PrefabName;
  std::shared_ptr<const Template> PrefabObj;
};
