#include "game/damaged_content.h"

#include "assets/res_manager.h"
#include "engine/frame/frame.h"
#include "services/device_services.h"

namespace {

std::string damage;

void tellPlayer() {
  if (!defaultFont()) return requestQuit();  // not even this can be written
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
      damage = "The game's file " + bundle.substr(folder.size()) + " is damaged. Please install the game again.";
      tellPlayer();
    }
    throw std::runtime_error(damage);
  };
}

const std::string& contentDamage() { return damage; }
