/*
 * Creates the level's screen and the home screen, decides which one is seen, and handles the app's
 * pauses and returns. Init has to come before EnterGameMain and the ways home, since these use
 * both screens without asking whether they exist. The ways home prepare the home screen, switch to
 * it and then start what should happen there. Pausing plans reminders, notes the time and saves;
 * resuming withdraws the reminders and uses the noted time to decide about an ad.
 */
#include "home/game_controller.h"

#include "activities/activity_manager.h"
#include "ads/ad_manager.h"
#include "assets/atlas_loader.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/local_notification.h"
#include "foundation/screen_adapters.h"
#include "foundation/thread_dispatcher.h"
#include "foundation/time_util.h"
#include "foundation/util.h"
#include "foundation/zorbel_util.h"
#include "home/home_ui_controller.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_game.h"
#include "services/device_services.h"
#include "shop/store_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/home_landings.h"
#include "ui/core/ui_manager.h"

namespace {

template <class T>
Ref<T> createScreen(const char* folder, const char* name) {
  auto screen = ResManager::Instance()->LoadScenePrefab(folder, name);
  // Gives null when the prefab can't be loaded, which is why Init and the node getters ask before
  // they use a screen.
  return screen ? instantiate(*screen, UIManager::Instance()->_sceneNode.get()).get<T>() : nullptr;
}

}  // namespace

void GameController::Init() {
  initManager();
  commonAtlas = AtlasLoader::Instance()->GetAtlas(AtlasLoader::AtlasName::Common);
  gameUIController = createScreen<GameUIController>("Game", "GameUI");
  homeUIController = createScreen<HomeUIController>("Home", "HomeUI");
  if (homeUIController) homeUIController->init();
  // Taken from the screens just made, so this must follow their creation. Where the home screen or
  // its button is missing, the entry is null.
  homeLandings = {getCoinEffectRoot(), homeUIController ? homeUIController->energyNode : nullptr,
                  homeUIController ? homeUIController->avatarGuideNode : nullptr,
                  homeUIController && homeUIController->homeButton ? &homeUIController->homeButton->object() : nullptr};
  UIManager::Instance()->AttachSubNode();
  ScrewGame::isUseAnalysis = false;
}

void GameController::initManager() { initLocalNotification(); }

void GameController::initLocalNotification() {
  // Reminders planned before an earlier run ended may still be waiting, and the player is here
  // now.
  unscheduleAllLocalNotification();
  requestAndroidPermission();
  notifications().registerChannel({"AndroidChannel", "Default Android Channel", "Generic notifications", true});
}

void GameController::requestAndroidPermission() {
  // Static, so the callback can use it without a capture, even when the answer comes after this
  // method has returned.
  static const std::string Permission = "android.permission.POST_NOTIFICATIONS";
  // Android asks the user for this permission from API level 33 on; up to 32 there is nothing to
  // request.
  if (DeviceHelper::Instance()->getAndroidApiLevel() <= 32) return;
  if (notifications().isPermitted()) return Logging::Log("permission granted!!");
  notifications().askPermission([](bool granted) {
    Logging::Log(Permission +
                 (granted ? " PermissionCallbacks_PermissionGranted" : " PermissionCallbacks_PermissionDenied"));
  });
}

// --- which screen ---

void GameController::showScreen(bool level) {
  gameUIController->show(level);
  homeUIController->show(!level);
}

void GameController::EnterGameMain() {
  gameUIController->adaptUI();
  gameUIController->refreshLevel();
  // Late purchases and owed rewards come before the choice of a screen, so they are handled
  // whichever way the game goes on.
  StoreManager::Instance().showLatePurchases();
  OwedReward::payLeftovers();
  // Asked before the level number: a saved first level is resumed here and not begun anew by the
  // next branch.
  if (SaveManager::Instance().NeedRecoverLevel()) {
    showScreen(true);
    ScrewGame::Instance()->RecoverLevel();
  } else if (ProfileManager::Instance().getCurLevel() == 1) {
    showScreen(true);
    ScrewGame::Instance()->StartLevel(false, {});
  } else {
    showScreen(false);
    homeUIController->firstEnter();
  }
  // Set last, so it turns true after a screen has been chosen and entered.
  EnterGameFinish = true;
}

// The event comes at the end, when the home screen is already shown and its checks have been
// started.
void GameController::onHome(bool levelFailed) {
  homeUIController->onHome();
  showScreen(false);
  homeUIController->showReturnHomeCheck(levelFailed);
  EventManager::Instance().TriggerEvent(EventKeys::EnterHomeUI);
}

void GameController::onFinishLevel() {
  homeUIController->onHome();
  showScreen(false);
  homeUIController->finishLevel();
}

// Goes on with firstEnter, as after loading, and so runs neither the checks of onHome nor the
// steps of a finished level.
void GameController::RecoverFailEnterHome() {
  homeUIController->onHome();
  showScreen(false);
  homeUIController->firstEnter();
}

// --- where rewards fly ---

Ref<Object> GameController::getCoinEffectRoot() const {
  return homeUIController ? homeUIController->coinNode : nullptr;
}

Ref<Object> GameController::getEnergyNodeRoot() const {
  // A node set in the effect manager goes before the home screen's own.
  if (Ref<Object> node = EffectManager::Instance()->energyNode) return node;
  return homeUIController ? homeUIController->energyNode : nullptr;
}

Ref<Object> GameController::getItemNode(ItemType itemType) const {
  return gameUIController ? gameUIController->getItemNode(itemType) : nullptr;
}

// --- days ---

/// A day begins wherever the player is, also with the game left open overnight. A page that is open keeps the day that
/// it shows, and what is done there still counts for that.
void GameController::update() {
  ProfileManager& profile = ProfileManager::Instance();
  // Runs in each update, also under an open popup; the change of day below waits until none is
  // left.
  profile.checkLimitedTimeItemsExpired();
  if (UIManager::Instance()->getPopupCount() == 0) profile.rollDay();
}

// --- away and back ---

void GameController::saveAll() {
  ProfileManager::Instance().checkLimitedTimeItemsExpired(true);
  SaveManager::Instance().SaveGameData();
  AdManager::Instance().saveAdRevenue();
  ActivityManager::Instance().checkSaveData();
}

void GameController::paused() {
  scheduleLocalNotification();
  _hideTime = TimeUtil::getTimeStamp();
  saveAll();
}

void GameController::resumed() {
  unscheduleAllLocalNotification();
  // Zero means that no time away has been noted yet; without the first test the difference would
  // be the whole timestamp and look like a very long absence.
  if (_hideTime >= 1 && TimeUtil::getTimeStamp() - _hideTime >= AdManager::CDForBackgroundAd)
    AdManager::Instance().showInterstitialFromBackGround();
}

void GameController::focus(bool focused) {
  // Losing the focus without a pause counts as leaving too. Where both happen, the later one sets
  // the time; gaining focus changes nothing.
  if (!focused) _hideTime = TimeUtil::getTimeStamp();
}

void GameController::unscheduleAllLocalNotification() { Util::unscheduleAllLocalNotification(); }

void GameController::scheduleLocalNotification() {
  constexpr int Texts = 15, Days = 5;
  if (!AudioManager::Instance().getVoiceSwitch()) return;
  const char* key = ZorbelUtil::IsIOS() ? "ios_notification_{0}" : "android_notification_{0}";
  std::vector<LocalNotification> reminders;
  // Starting at -1 means the first day has no earlier text to avoid, because the texts count from
  // 0.
  for (int day = 1, text = -1; day <= Days; ++day) {
    text = Util::getRandomNumNoRepeating(0, Texts, text);  // never the same on two days in a row
    // Reminders lie 86400 seconds apart, so day 3 comes after 259200. The keys count from 1: text
    // 4 becomes android_notification_5.
    reminders.push_back({"dailypush", 86400 * day, Config::displayName, LocaleManager::L(format(key, text + 1))});
  }
  Util::startNotification(reminders);
}
