/*
 * Takes the player from launch to the running game along two paths. One is a queue of load steps,
 * in which each step calls CheckNextLoadFun when it is done and an empty queue sets _loadFinish.
 * The other is the bar, whose timed filling, or a pack download that replaces it, sets
 * _progressFinish. Both paths end in CheckEnterGameMain, which lets the game begin only when both
 * flags are set, so either may finish last. The screen then fades out above the game.
 */
#include "game/app_loader.h"

#include "activities/activity_manager.h"
#include "ads/ad_manager.h"
#include "analytics/achievement_manager.h"
#include "analytics/adjust_helper.h"
#include "analytics/adjust_manager.h"
#include "analytics/att_tracking_check.h"
#include "analytics/facebook_manager.h"
#include "analytics/firebase_manager.h"
#include "analytics/gdpr_manager.h"
#include "analytics/log_manager.h"
#include "assets/asset_packs.h"
#include "assets/download_manager.h"
#include "assets/font_loader.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/fade.h"
#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/time/timers.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/logging.h"
#include "foundation/network_util.h"
#include "game/remote_settings.h"
#include "home/game_controller.h"
#include "profile/profile_manager.h"
#include "server_calls/http_manager.h"
#include "shop/store_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/notices.h"

// --- what everything else stands on ---

void AppLoader::created() {
  DeviceHelper::Instance()->Init();
  LocaleManager::Instance().Init();
  LocaleManager::Instance().ResetTexts();
  FontLoader::Instance()->Init();
  // isOlderModels is asked only after DeviceHelper has had its Init.
  setFrameLimit(DeviceHelper::Instance()->isOlderModels() ? 30 : Constants::targetFrameRate);
}

void AppLoader::start() {
  InitSDK();
  progressImage->setFill(0);
  // The bar stops at 0.8 and the last fifth is filled by CheckEnterGameMain, so a slow load waits
  // at 80%.
  _sequence = sequence(this).append(fill(progressImage, 0.8f, 0.8)).onComplete([this] {
    _progressFinish = true;
    CheckEnterGameMain();
  });
  after(this, 0, [this] { LoadGameAsync(); });  // the loading screen is seen first
  HttpManager::Instance()->init();
  // From here on, only errors are shown in the log.
  gameLog().setLowestShown(Severity::Error);
}

/// The order in which services and managers start. Each call returns at once.
void AppLoader::InitSDK() {
  AdjustManager::init();
  AdjustHelper::GetCachedOrFetchAdjustIdAsync();
  AdjustHelper::GetNetworkInfos();
  FirebaseManager::Instance().Init();
  FacebookManager::Instance().initFacebookSDK([](int) { LogManager::Instance().checkRetentionEvent(); });
  ProfileManager::Instance().initDataFromLocal();
  applyStoredRemoteSettings();
  StoreManager::Instance().initPurchaseData();
  AudioManager::Instance().init();
  // Ads start last in a chain: the consent step calls back, then the tracking check, and only then
  // is AdManager initialised. The settings are copied into the callbacks, so an answer that comes
  // after the loading screen has gone still finds them.
  GdprManager::Instance().Init([settings = adManagerSettings] {
    ATTrackingCheck::CheckATT(
        [settings] { AdManager::Instance().init(std::make_shared<Zorbel::Ads::Core::AdManagerSettings>(settings)); });
  });
  ResManager::Instance()->init();
  ActivityManager::Instance().initActivityFromLocal();
  AchievementManager::Instance().Init();
}

void AppLoader::update() {
  int percentage = int(progressImage->fill() * 100);
  // The label is written only when the whole percentage changes: fills of 0.421 and 0.428 both
  // give 42.
  if (!_isLoading || percentage == _progressValue) return;
  _progressValue = percentage;
  progressLabel->setText(std::to_string(percentage) + "%");
}

// --- the load steps: each ends by calling for the next ---

void AppLoader::LoadGameAsync() {
  // The scene comes first, so the asset pack is not looked at until ScrewScene has been made.
  loadQueue.push(&AppLoader::LoadMainGame);
  loadQueue.push(&AppLoader::CheckAndDownloadAssetPack);
  CheckNextLoadFun();
}

void AppLoader::CheckNextLoadFun() {
  if (loadQueue.empty()) {
    _loadFinish = true;
    return CheckEnterGameMain();
  }
  auto step = loadQueue.front();
  // The step is taken off the queue before it runs, because it may call CheckNextLoadFun before
  // returning and would otherwise be started again.
  loadQueue.pop();
  (this->*step)();
}

void AppLoader::LoadMainGame() {
  GameController::Instance()->Init();
  loadScene();
}

void AppLoader::loadScene() {
  ResManager::Instance()->LoadScrewCommonPrefabAsync("ScrewScene", [self = Ref(this)](auto scene) {
    // The answer may come after the loader has gone, hence the Ref and this check.
    if (!self) return;
    if (scene) {
      instantiate(*scene);
      return self->CheckNextLoadFun();
    }
    auto notice = NoticeController::createAndPopup(EnumTextKey::error_popup_32, {}, {}, EnumTextKey::common_retry);
    if (!notice) return;
    // The loading screen hides all that is being prepared, but not this question.
    self->canvasRoot->setSiblingIndex(notice->object().parent()->siblingIndex());
    notice->setCloseCallback([self] {  // also by the back key
      if (!self) return;
      // Puts the loading screen back on top of everything before the next try. The queue isn't
      // touched, so a retry repeats only this step.
      self->canvasRoot->setLastSibling();
      self->loadScene();
    });
  });
}

void AppLoader::CheckAndDownloadAssetPack() {
  auto [level, round] = ProfileManager::Instance().convertToCfgLevel(ProfileManager::Instance().getCurLevel());
  std::string model = TableManager::GetLevelInfoItem(level).prefabName;
  std::string pack = AssetPackConfig::GetOnDemandAssetPackName(model);
  // The next step goes first and the pack after this one is fetched behind it, so that fetch never
  // holds up the start.
  auto goOn = [this, current = AssetPackConfig::GetAssetPackNameInRunTime(model)] {
    CheckNextLoadFun();
    CheckAndDownloadNextAssetPack(current);
  };
  // Without a network the game goes on as well, and no download is tried.
  if (pack.empty() || Downloaders::IsAssetPackUpToDate(pack, model) || !NetworkUtil::isNetworkConnected())
    return goOn();

  // The download drives the bar from here. Killing the sequence also drops its onComplete, so
  // _progressFinish has to be set by hand or the game would never be entered.
  _sequence.kill();
  _progressFinish = true;
  auto task = DownloadManager::Instance()->StartOrAttach(pack, DownloadMode::Background);
  // Spreads the download over what is left up to 0.8: if the bar stood at 0.5, half a download
  // gives 0.5 + 0.3 * 0.5 = 0.65.
  task->OnProgress(this, [this, begin = progressImage->fill()](float share) {
    progressImage->setFill(begin + (0.8f - begin) * share);
  });
  task->OnComplete(this, [this, goOn] {
    progressImage->setFill(0.8f);
    goOn();
  });
  // A failed or cancelled download doesn't stop the load; it only skips goOn, and with it the
  // fetch of the following pack.
  task->OnError(this, [this, pack](const ODRException& problem) {
    std::string text = "download " + pack + " error: " + problem.what();
    Logging::LogError("[OnDemandResources][AppLoading] " + text);
    LogManager::Instance().LogOnDemandResourcesError(problem.ErrorType, "[AppLoading] " + text);
    CheckNextLoadFun();
  });
  task->OnCancel(this, [this] { CheckNextLoadFun(); });
}

/// Fetches the next levels while the player has others to play; nobody waits for it.
void AppLoader::CheckAndDownloadNextAssetPack(const std::string& assetPackName) {
  std::string next = AssetPackConfig::GetNextAssetPackName(assetPackName);
  if (!AssetPackConfig::IsOnDemandResources(next) || !NetworkUtil::isNetworkConnected()) return;
  const std::vector<std::string>* models = AssetPackConfig::GetPrefabNameListInAssetPack(next);
  // The pack's first model stands for the whole pack in this test.
  if (!models || models->empty() || Downloaders::IsAssetPackUpToDate(next, models->front())) return;
  auto manager = DownloadManager::Instance();
  // The handler is registered for the manager and not for the loader, and it holds only the pack's
  // name, so it works after the loading screen has gone.
  manager->StartOrAttach(next, DownloadMode::Background)->OnError(manager, [next](const ODRException& problem) {
    std::string text = "[Background] download " + next + " error: " + problem.what();
    Logging::LogError("[OnDemandResources]" + text);
    LogManager::Instance().LogOnDemandResourcesError(problem.ErrorType, text);
  });
}

// --- into the game ---

void AppLoader::CheckEnterGameMain() {
  // Called once from each path; the first call returns here and the second goes on.
  if (!_loadFinish || !_progressFinish) return;
  _sequence.kill();
  GameController::Instance()->EnterGameMain();
  fill(progressImage, 1, 0.2).onComplete([self = Ref(this)] {
    self->DestroyLoading();
    // The flag is set before the event, so listeners that read it find it true.
    GameController::Instance()->EnterGameFinish = true;
    EventManager::Instance().TriggerEvent(EventKeys::EnterGameMain);
    AudioManager::Instance().playMusic(AudioNames::HOME_BGM, true, true);
  });
}

/// The game is there at once; only the eye takes leave.
void AppLoader::DestroyLoading() {
  constexpr double Seconds = 0.25;
  // Must come before _isLoading is cleared, as update does nothing afterwards. The bar is full by
  // now, so the label shows 100%.
  update();  // the last percent
  _isLoading = false;
  CanvasGroup& group = canvasRoot->add<CanvasGroup>();
  // Touches reach the game while the screen is still fading.
  group.takesInput = group.blocksHits = false;
  fadeGroup(&group, 0, Seconds).onComplete([root = canvasRoot] { destroy(root); });
}
