#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/object/object.h"

class UIPopupBase;

/// What the screens ask of the shop. A shop that is not there yet offers nothing, and whoever wants to open it reads
/// that it is coming soon.
struct ShopHooks {
  using Done = std::function<void()>;

  std::function<void(Done closed)> openStore;  ///< set by the interface to its "coming soon" until a shop exists
  std::function<bool()> isStoreOpen = [] { return false; };
  std::function<bool()> sellsRemoveAds = [] { return false; };
  std::function<void(Done closed)> openRemoveAds = [](Done closed) {
    if (closed) closed();
  };
  std::function<void(int level)> openRateUs;  ///< none while nobody can be asked
  std::function<void(const std::string& from)> openSettings;

  /// The page of one of the offer packs at the bottom of a popup.
  std::function<Ref<Object>(const std::string& key, const std::string& place, Object& parent, UIPopupBase& popup)>
      createPackPage = [](const std::string&, const std::string&, Object&, UIPopupBase&) { return Ref<Object>(); };
  std::function<Ref<Object>(Object& parent)> createPiggyBankEntrance = [](Object&) { return Ref<Object>(); };
  /// After the paid side of the battle pass was bought in a popup.
  std::function<void()> showPassReward = [] {};

  /// Pages of the home screen behind its tabs; while there are none, there are no tabs.
  std::function<Ref<Object>(Object& parent, int tab)> createHomePage;
};
ShopHooks& shopHooks();
