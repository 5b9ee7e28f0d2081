#pragma once

#include <queue>

#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "zorbel/ads/ad_manager_settings.h"

/// The loading screen. It starts every manager in its order, runs the load steps while the bar fills, and hands over to
/// the game when both are done.
class AppLoader : public Component {
 public:
  Ref<Object> canvasRoot;
  Ref<Image> progressImage;
  Ref<Label> progressLabel;
  Zorbel::Ads::Core::AdManagerSettings adManagerSettings;
  template <class F>
  void fields(F& f) {
    f("canvasRoot", canvasRoot), f("progressImage", progressImage), f("progressLabel", progressLabel);
    f("adManagerSettings", adManagerSettings);
  }

  void created() override;
  void start() override;
  void update() override;

 private:
  void InitSDK();
  void LoadGameAsync();
  void LoadMainGame();
  void loadScene();
  void CheckAndDownloadAssetPack();
  void CheckAndDownloadNextAssetPack(const std::string& assetPackName);
  void CheckNextLoadFun();
  void CheckEnterGameMain();
  void DestroyLoading();

  std::queue<void (AppLoader::*)()> loadQueue;
  bool _progressFinish = false, _loadFinish = false, _isLoading = true;
  Sequence _sequence;
  int _progressValue = 0;
};
