#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/drawing/sprite.h"
#include "foundation/item.h"

/// What the foundation asks of the rooms that stand on it. The program joins them at its start; until then the answers
/// are those of a game that has nothing yet.
struct FoundationHooks {
  std::function<bool()> isVibrateOn = [] { return false; };
  std::function<void(bool)> forbidInteract = [](bool) {};
  std::function<int()> currentLevel = [] { return 1; };
  std::function<int()> purchaseCount = [] { return 0; };
  std::function<std::string()> attributionId = [] { return std::string(); };
  std::function<void()> forbidBackgroundAd = [] {};
  std::function<std::string(const std::string& key)> text = [](const std::string& key) { return key; };
  std::function<std::string(int language)> languageName = [](int) { return std::string(); };
  std::function<std::string()> currentLanguageName = [] { return std::string(); };
  /// A sprite of the atlas that every screen shares, of the avatars', and of the running merge event.
  std::function<std::shared_ptr<const Sprite>(const std::string& name)> commonSprite = [](const std::string&) {
    return nullptr;
  };
  std::function<std::shared_ptr<const Sprite>(const std::string& name)> avatarSprite = [](const std::string&) {
    return nullptr;
  };
  std::function<std::shared_ptr<const Sprite>(const std::string& name)> mergeSprite = [](const std::string&) {
    return nullptr;
  };
  std::function<std::string(const std::string& productId)> localizedPrice = [](const std::string&) {
    return std::string();
  };
};
FoundationHooks& foundationHooks();
