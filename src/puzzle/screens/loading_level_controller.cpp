/*
 * Keeps the screen covered while a level's asset pack is fetched and the level is built. Open
 * schedules CheckAndDownloadAssetPack, which calls _resReadyCallback as soon as the pack is there.
 * The popup then waits for two flags, set in either order: _progressFinish by the bar and
 * _loadFinish by OnLevelLoaded. checkClose fills the bar to the end, closes and runs _afterLoading
 * once both are set.
 */
#include "puzzle/screens/loading_level_controller.h"

#include "analytics/log_manager.h"
#include "assets/asset_packs.h"
#include "assets/download_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/network_util.h"
#include "puzzle/leave_level.h"
#include "ui/core/notices.h"
#include "ui/core/ui_manager.h"

namespace {
constexpr float WaitingPoint = 0.8f;  // how full the bar is while the level is being built
}

Ref<LoadingLevelController> LoadingLevelController::createAndPopup(
    bool showLoading, const TableLevelItem& levelItem, std::function<void(LoadingLevelController&)> resReadyCallback,
    Action closeCallback) {
  auto popup = UIManager::Instance()->OpenPopup<LoadingLevelController>([&](LoadingLevelController& popup) {
    popup._showLoading = showLoading;
    popup._levelItem = levelItem;
    popup._resReadyCallback = std::move(resReadyCallback);
    popup._afterLoading = std::move(closeCallback);
  });
  if (popup) popup->object().setFirstSibling();
  return popup;
}

void LoadingLevelController::Open() {
  backAlpha = 0;
  logicCanCloseFlag = false;  // closed half-way it would leave the HUD without a level
  UIPopupBase::Open();
  if (_showLoading) {
    showFill(0);
    // The bar reaches 80% in half a second and rests there until OnLevelLoaded, so it can't look
    // full before the level exists.
    _sequence = CreateSequence().append(fill(progressImage, WaitingPoint, 0.5)).call([this] { progressFinished(); });
  } else {
    // With no bar to wait for, only OnLevelLoaded holds the popup open.
    _progressFinish = true;
    showFill(1);
  }
  // The check may call _resReadyCallback straight away, so it is put off until opening is over.
  after(this, 0, [this] { CheckAndDownloadAssetPack(); });
}

void LoadingLevelController::showFill(float share) {
  progressImage->setFill(share);
  int percent = int(share * 100);
  // The text is rewritten only when the whole percent changes; 0.557 gives 55%. _progressValue
  // starts at -1, so that 0% is written too.
  if (percent != std::exchange(_progressValue, percent)) progressLabel->setText(format("{0}%", percent));
}

void LoadingLevelController::update() { showFill(progressImage->fill()); }

void LoadingLevelController::CheckAndDownloadAssetPack() {
  std::string pack = AssetPackConfig::GetOnDemandAssetPackName(_levelItem.prefabName);
  if (pack.empty() || Downloaders::IsAssetPackUpToDate(pack, _levelItem.prefabName)) return _resReadyCallback(*this);

  // The download moves the bar from here on. The killed sequence will never call progressFinished,
  // so its flag is set by hand, or checkClose would wait forever.
  _sequence.kill();
  _progressFinish = true;
  if (!NetworkUtil::isNetworkConnected()) return askAgain();

  auto task = DownloadManager::Instance()->StartOrAttach(pack, DownloadMode::Foreground);
  // Progress covers the stretch from where the bar stands to WaitingPoint: from 0.4, half a
  // download gives 0.4 + 0.4 * 0.5 = 0.6.
  float start = progressImage->fill();
  task->OnProgress(this, [this, start](float share) {
    if (_showLoading) showFill(start + (WaitingPoint - start) * share);
  });
  task->OnComplete(this, [this] {
    if (_showLoading) showFill(WaitingPoint);
    _resReadyCallback(*this);
  });
  task->OnError(this, [this, pack](const ODRException& problem) {
    std::string text = format("[LevelLoading] download {0} error: {1}", pack, problem.what());
    Logging::LogError("[OnDemandResources]" + text);
    LogManager::Instance().LogOnDemandResourcesError(problem.ErrorType, text);
    askAgain();
  });
}

bool LoadingLevelController::tryAgain() {
  std::string pack = AssetPackConfig::GetOnDemandAssetPackName(_levelItem.prefabName);
  // A level without a pack gives false without using up the one retry. On false nothing has been
  // started.
  if (pack.empty() || std::exchange(_triedAgain, true)) return false;
  CheckAndDownloadAssetPack();
  return true;
}

void LoadingLevelController::askAgain() {
  OdrNoNetWorkController::CreateAndPopup(
      [self = Ref(this)] {
        if (self) self->CheckAndDownloadAssetPack();
      },
      [self = Ref(this)] {
        leaveLevel(LevelEnd::GivenUp);
        if (self) self->Close();
      });
}

void LoadingLevelController::OnLevelLoaded() {
  _loadFinish = true;
  checkClose();
}

void LoadingLevelController::progressFinished() {
  _progressFinish = true;
  checkClose();
}

void LoadingLevelController::checkClose() {
  // Called from both sides; whichever finishes last gets past this line.
  if (!_loadFinish || !_progressFinish) return;
  _sequence.kill();
  CreateSequence().append(fill(progressImage, 1, 0.2)).call([this] {
    Close();
    if (Action loaded = std::exchange(_afterLoading, nullptr)) loaded();
  });
}
