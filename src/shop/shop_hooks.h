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

  /// From which screen the next order would come.
  std::function<void(const std::string& scene)> pushLogicScene = [](const std::string&) {};
  std::function<void()> popLogicScene = [] {};

  std::function<void(Done closed)> openStore;  ///< set by the interface to its "coming soon" until a shop exists
  std::function<bool()> isStoreOpen = [] { return false; };
  std::function<bool()> sellsRemoveAds = [] { return false; };
  std::function<void(Done closed)> openRemoveAds = [](Done closed) {
    if (closed) closed();
  };
  std::function<void(int level)> openRateUs;  ///< none while nobody can be asked
  std::function<void(const std::string& from)> openSettings;

  /// Offer packs at the bottom of a popup: those of a list that may be shown now, and the page of one.
  std::function<std::vector<std::string>(const std::vector<std::string>& keys)> formatBottomPackList =
      [](const std::vector<std::string>&) { return std::vector<std::string>(); };
  std::function<Ref<Object>(const std::string& key, const std::string& place, Object& parent, UIPopupBase& popup)>
      createPackPage = [](const std::string&, const std::string&, Object&, UIPopupBase&) { return Ref<Object>(); };
  std::function<Ref<Object>(Object& parent)> createPiggyBankEntrance = [](Object&) { return Ref<Object>(); };
  /// After the paid side of the battle pass was bought in a popup.
  std::function<void()> showPassReward = [] {};

  /// Pages of the home screen behind its tabs; while there are none, there are no tabs.
  std::function<Ref<Object>(Object& parent, int tab)> createHomePage;
};
ShopHooks& shopHooks();

/// The last part of a product's full id: the name by which the game knows it.
std::string productKeyOf(const std::string& productId);
