#pragma once

#include "assets/level_tables.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "ui/core/popup_base.h"

/// Covers the screen until a level stands: its pack is fetched when it is not there yet, then the model is built.
class LoadingLevelController : public UIHighestPopupBase {
 public:
  using Action = std::function<void()>;
  Ref<Image> progressImage;
  Ref<Label> progressLabel;
  template <class F>
  void fields(F& f) {
    f("progressImage", progressImage), f("progressLabel", progressLabel);
  }
  static Ref<LoadingLevelController> createAndPopup(bool showLoading, const TableLevelItem& levelItem,
                                                    std::function<void(LoadingLevelController&)> resReadyCallback,
                                                    Action closeCallback);
  void Open() override;
  void update() override;
  /// Behind the game's own loading screen it goes at once: two that fade are a blur.
  void Hide() override { _showLoading ? UIHighestPopupBase::Hide() : HideOver(); }
  void OnLevelLoaded();
  void CheckAndDownloadAssetPack();
  /// The model could not be read. When that was its pack's fault, the pack is fetched again, once.
  bool tryAgain();

 private:
  void progressFinished();
  void checkClose();
  void askAgain();
  void showFill(float share);

  bool _showLoading = true, _progressFinish = false, _loadFinish = false, _triedAgain = false;
  TableLevelItem _levelItem;
  std::function<void(LoadingLevelController&)> _resReadyCallback;
  Action _afterLoading;
  int _progressValue = -1;
  Sequence _sequence;
};
