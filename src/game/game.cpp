/*
 * Brings the game up from a content folder to its loading screen. Hooks and components are
 * registered first, then the data path and the two watchers are set, and only then is anything
 * loaded. The last step reads the cipher, loads the loading prefab, finds the servers and puts the
 * prefab under the screens' object.
 */
#include "game/game.h"

#include <filesystem>

#include "assets/res_manager.h"
#include "engine/drawing/camera.h"
#include "engine/frame/frame.h"
#include "engine/object/world.h"
#include "foundation/screen_adapters.h"
#include "game/components.h"
#include "game/damaged_content.h"
#include "game/join_rooms.h"
#include "game/local_servers.h"
#include "services/device_services.h"
#include "services/pack_delivery.h"
#include "ui/core/ui_manager.h"

namespace {

void createCamera() {
  Object& node = world().create("camera");
  node.setLocalPosition({0, 0.95f, -30});  // so that the model stands between the tray and the boosters
  Camera& camera = node.add<Camera>();
  node.setActive(false);  // until the adapter knows its camera
  node.add<MainCameraAdapter>().camera = &camera;
  node.setActive(true);
}

void openLoadingScreen(const std::string& contentFolder) {
  Ref<UIManager> screens = UIManager::Instance();
  Ref<ResManager> resources = ResManager::Instance();
  // Must come before the prefab is loaded: without the cipher the content counts as damaged.
  readCipher(contentFolder);
  auto loading = resources->LoadScenePrefab("Start", "AppLoading");
  if (!loading) throw std::runtime_error("There is no loading screen in " + contentFolder);
  // The server addresses are settled before the loading screen exists, so nothing on it can ask
  // for them too early.
  findServers(contentFolder);
  instantiate(*loading, &screens->object());
}

}  // namespace

void startGame(const std::string& contentFolder) {
  if (!std::filesystem::exists(contentFolder + "/UI")) {
    throw std::runtime_error("There is no content in " + contentFolder);
  }
  registerComponents();
  joinRooms();
  whileAway([] { notifications().showDue(); });
  ResUtil::SetDataPath(contentFolder);
  watchContent();
  watchProgress();
  localDeliverySettings().folder = contentFolder + "/packs";
  createCamera();
  try {
    openLoadingScreen(contentFolder);
  } catch (const std::exception&) {
    if (contentDamage().empty()) throw;  // else the player is told, and the game ends in order
  }
}
