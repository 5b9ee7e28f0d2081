#pragma once

#include "engine/data/fields.h"
#include "engine/lifetime/world_value.h"

/// Where the game's own server is, and the secret that both share.
struct GameServerSettings {
  std::string address;     ///< ends in "/"
  std::string passPhrase;  ///< sixteen letters

  template <class F>
  void fields(F& f) {
    f("address", address), f("passPhrase", passPhrase);
  }
};

inline GameServerSettings& gameServerSettings() {
  static DeviceValue<GameServerSettings> settings;
  return settings;
}
