#include "game/damaged_content.h"

#include "assets/res_manager.h"
#include "engine/bundles/bundle.h"
#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/text/font.h"
#include "game/components.h"
#include "services/device_services.h"

namespace {

std::string damage;

/// The player may have to be told before the game has chosen its letters.
bool findFont() {
  if (defaultFont()) return true;
  guarded("letters for a notice", [] {
    auto bundle = Bundle::open(ResUtil::DataPath() + "UI/font.ab");
    if (!bundle) return;
    for (const auto& [kind, name] : bundle->list()) {
      if (kind == AssetKind<Font>::name && !defaultFont()) setDefaultFont(bundle->find<Font>(name));
    }
  });
  return defaultFont() != nullptr;
}

void tellPlayer() {
  if (!findFont()) return requestQuit();  // not even this can be written
  deviceServices().showAlert("Spindlewick", damage, {"Close"}, [](int) { requestQuit(); });
}

}  // namespace

void watchContent() {
  damage.clear();
  onDamagedBundle = [](const std::string& bundle) {
    const std::string& folder = ResUtil::DataPath();
    if (!ResManager::InstanceExists() || !bundle.starts_with(folder)) return;  // levels can be fetched again
    const bool isFirst = damage.empty();
    if (isFirst) {
      damage =
          "The game's file " + bundle.substr(folder.size()) + " is missing or damaged. Please install the game again.";
      tellPlayer();
    }
    throw std::runtime_error(damage);
  };
}

void refuseToPlay(const std::string& contentFolder, const std::string& why) {
  registerComponents();
  ResUtil::SetDataPath(contentFolder);
  damage = why;
  tellPlayer();
}

const std::string& contentDamage() { return damage; }
