#pragma once

#include <filesystem>

#include "assets/table_manager.h"
#include "engine/drawing/camera.h"
#include "engine/files/files.h"
#include "engine/frame/driving.h"
#include "engine/physics/collider.h"
#include "engine/system_screen/system_screen.h"
#include "foundation/local_storage.h"
#include "game/game.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "profile/profile_manager.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/rotate_object.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "test_world.h"
#include "ui/core/popup_base.h"
#include "ui/core/ui_manager.h"

/// The whole game from a first start, played through its screen by the hands of `driving.h`.
class GameWorld : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    scriptSystemScreens([](const std::string& name) { return name == "consent" ? "accept" : "watch"; });
    hasSeenOffers();
    start();
  }
  /// An error that the whole game logs is a fault, unless the test has asked for it.
  void TearDown() override {
    TestWorld::TearDown();
    for (const std::string& error : logged()) {
      if (isFault(error)) ADD_FAILURE() << "The game logged an error: " << error;
    }
    scriptSystemScreens({});
  }
  virtual bool isFault(const std::string& /*error*/) const { return true; }

  virtual void start() { startGame(PACKED_CONTENT); }
  /// Nothing opens by itself: this player has seen all offers, and taken today's gift. Before `start`.
  static void hasSeenOffers() {
    for (const char* key :
         {"firstPurchasePopOnce", "comboOfferPopOnce", "piggyBankGuide", "worldCupOfferPopOnce", "isClaimReward"})
      LocalStorage::SetInt(key, 1);
    for (const char* key : {"lastFirstOfferShowTime", "lastComboOfferShowTime"})
      LocalStorage::SetLong(key, gameClock().utcMilliseconds());
  }
  /// The player leaves the program and comes back.
  void startAgain() {
    quitNow();
    start();
  }
  /// And it is later then, or earlier: milliseconds since 1970. Events exist once the game has loaded
  /// (`EnterGameFinish`).
  void startAgainAt(int64_t time) {
    quitNow();
    gameClock().setUtcMilliseconds(time);
    start();
  }
  /// As if the player had come this far. Before the first frame.
  void atLevel(int level) { ProfileManager::Instance().setCurLevel(level); }
  /// For a test that needs this very toy: levels move when one is put between them.
  static int levelOf(const std::string& toy) {
    const int levels = TableManager::GetDefaultLevelInfoTable()->getTotalCount();
    for (int level = 1; level <= levels; ++level) {
      if (TableManager::GetLevelInfoItem(level).prefabName == toy) return level;
    }
    ADD_FAILURE() << "no level plays " << toy;
    return 1;
  }

  /// Runs until something has come true; false when it takes too long.
  static bool until(const std::function<bool()>& reached, double seconds = 20) {
    for (double passed = 0; passed < seconds; passed += 1.0 / 60) {
      if (reached()) return true;
      step();
    }
    return reached();
  }

  static ScrewGame& game() { return *ScrewGame::Instance(); }
  static GameController& controller() { return *GameController::Instance(); }
  static HomeUIController& home() { return *controller().homeUIController; }
  static GameUIController& hud() { return *controller().gameUIController; }
  static bool inLevel() {
    auto scene = ScrewGame::Instance();
    return controller().EnterGameFinish && scene && scene->GetScrewLevel() && scene->GetScrewLevel()->StartFinished &&
           UIManager::Instance()->canTouchPanel();
  }
  static bool atHome() {
    return controller().EnterGameFinish && home().object().isActiveInTree() && UIManager::Instance()->canTouchPanel();
  }

  /// The player is back, has seen what the events had to say, and can go on.
  static bool isBackHome(double seconds = 20) {
    for (double passed = 0; passed < seconds; ++passed) {
      if (Ref<UIPopupBase> popup = onTop()) {  // a second passes
        if (home().object().isActiveInTree()) popup->Close();
      } else if (atHome()) {
        return true;
      }
    }
    return false;
  }

  /// The popup opens by itself, after others that the player closes. A lesson keeps it away: `EventPlay::meets` goes
  /// through those, too.
  template <class Popup>
  static bool comesUp(double seconds = 20) {
    for (double passed = 0; passed < seconds; ++passed) {
      Ref<UIPopupBase> popup = onTop();  // a second passes
      if (dynamic_cast<Popup*>(popup.get())) return true;
      if (popup) popup->Close();
    }
    return false;
  }

  /// A player who has come this far plays it. Where a tool opens, its lesson comes first: `playLevel` waits in vain.
  void playLevel(int level) {
    atLevel(level);
    ASSERT_TRUE(isBackHome());
    home().show(false);
    hud().show(true);
    game().StartLevel(false, {});
    ASSERT_TRUE(until([] { return inLevel(); }));
    step(60);
  }
  /// A screw that the player sees, and that something blocks or not.
  static Ref<Screw> screwInSight(bool isBlocked) {
    const LayerMask layers = layerMask(layerNamed("Screw")) | layerMask(layerNamed("Part"));
    for (const Ref<Screw>& screw : game().GetScrewLevel()->GetScrewList()) {
      if (!screw || screw->isMoving()) continue;
      auto hit = castRay(Camera::ofScene()->ray(screenPointOf(screw->object())), 1000, layers);
      if (hit && hit->object == &screw->object() && screw->BlockedByOther() == isBlocked) return screw;
    }
    return nullptr;
  }

  /// A screw that can leave now and has a box, else any that can leave; none while anything still moves.
  static Ref<Screw> nextScrew() {
    Ref<Screw> any;
    const auto& screws = game().GetScrewLevel()->GetScrewList();
    if (game().play().isMoving()) return nullptr;
    for (const Ref<Screw>& screw : screws) {
      if (!screw || screw->isMoving() || screw->BlockedByOther()) continue;
      any = screw;
      for (const auto& box : game().screwBoxes) {
        if (box->CanReceiveScrew(screw->color())) return screw;
      }
    }
    return any;
  }
  /// A screw that no box wants: the surest way to lose.
  static Ref<Screw> worstScrew() {
    Ref<Screw> any = nextScrew();
    if (!any) return nullptr;
    for (const Ref<Screw>& screw : game().GetScrewLevel()->GetScrewList()) {
      if (!screw || screw->isMoving() || screw->BlockedByOther()) continue;
      if (std::ranges::none_of(game().screwBoxes, [&](auto& box) { return box->CanReceiveScrew(screw->color()); }))
        return screw;
    }
    return any;
  }
  /// Taps screws until the level ends.
  static bool playOn(double seconds = 300) {
    return until(
        [] {
          if (game().gameWin() || game().gameOver()) return true;
          if (Ref<Screw> screw = nextScrew()) screw->OnClickScrew();
          return false;
        },
        seconds);
  }

  /// The popup on top, once it stands still.
  static Ref<UIPopupBase> onTop() {
    step(60);
    auto screens = UIManager::Instance();
    for (const Ref<Object>& layer : {screens->_netHighestPopupNode, screens->_highestPopupNode, screens->_popupNode}) {
      for (size_t i = layer->children().size(); i-- > 0;) {
        if (auto* popup = layer->child(i)->get<UIPopupBase>(); popup && !popup->isClosing()) return popup;
      }
    }
    return nullptr;
  }
  template <class T>
  static T* on() {
    return dynamic_cast<T*>(onTop().get());
  }
  static bool press(const char* path) {
    Ref<UIPopupBase> popup = onTop();
    return popup && tap(Ref<Object>(popup->object().find(path)));
  }
};
