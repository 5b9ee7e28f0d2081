#pragma once

#include "engine/drawing/sprite.h"
#include "foundation/item.h"
#include "foundation/singleton.h"

class GameUIController;
class HomeUIController;
class MainCameraAdapter;

/// Owns the two screens of the game, the level's and the home screen, and shows one of them at a time. It also answers
/// when the game goes to the background and comes back.
class GameController : public SingletonPersistent<GameController> {
 public:
  Ref<GameUIController> gameUIController;
  Ref<HomeUIController> homeUIController;
  Ref<MainCameraAdapter> mainCameraAdapter;
  std::shared_ptr<const Atlas> commonAtlas;
  int64_t _hideTime = 0;  ///< when the player last looked away, in milliseconds
  bool EnterGameFinish = false;

  /// Makes both screens; once, while the game loads.
  void Init();
  void initManager();
  void initLocalNotification();
  void requestAndroidPermission();
  /// Into a saved level, the first level or the home screen; once, when everything is there.
  void EnterGameMain();

  void onHome(bool levelFailed);
  void onFinishLevel();
  void RecoverFailEnterHome();

  // --- where rewards fly ---
  Ref<Object> getCoinEffectRoot() const;
  Ref<Object> getItemNode(ItemType itemType) const;

  void updateHideTime(int64_t time) { _hideTime = time; }
  void scheduleLocalNotification();
  void unscheduleAllLocalNotification();

  void update() override;
  void paused() override;
  void resumed() override;
  void focus(bool focused) override;
  void quit() override { saveAll(); }

  // --- not called by this game, but open to whoever builds on it ---
  Ref<Object> getEnergyNodeRoot() const;

 private:
  void showScreen(bool level);
  void saveAll();
};
