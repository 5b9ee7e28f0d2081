/*
 * Describes the popup that closes a won level. createAndPopup is the way in and takes the level's
 * worth, from which the labels, the factor row and the coins in flight are derived. The buttons
 * are found by name through methods(). Several flags guard against steps that could otherwise
 * happen twice, as taps, ads and timers may overlap.
 */
#pragma once

#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "foundation/event_keys.h"
#include "puzzle/settle_level.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/coin_controller.h"

/// Ends a won level: shows what it was worth, and leads on. All of it is the player's before this opens; only the ad at
/// the bar adds to it.
class LevelCompleteController : public UIPopupBase {
 public:
  // The arrow travels over BarWidth units, cut into Parts equal pieces of 107.2 units.
  static constexpr int BarWidth = 536, Parts = 5;

  Ref<CoinController> coinController;
  Ref<Label> coinLabel, multiCoinLabel, hardMultiLabel, superHardMultiLabel, text_encourage;
  Ref<Button> adBtn;
  Ref<Object> trans_root, panel, above, arrowRoot, rewardNode, multiNode, multiBtn, nextNode, hardNode, superHardNode,
      activityRightNode, activityBottom;
  std::vector<Ref<Label>> multiLabels;
  template <class F>
  void fields(F& f) {
    f("coinController", coinController), f("coinLabel", coinLabel), f("multiCoinLabel", multiCoinLabel);
    f("hardMultiLabel", hardMultiLabel), f("superHardMultiLabel", superHardMultiLabel);
    f("text_encourage", text_encourage), f("adBtn", adBtn), f("trans_root", trans_root), f("arrowRoot", arrowRoot);
    f("panel", panel), f("above", above);
    f("rewardNode", rewardNode), f("multiNode", multiNode), f("multiBtn", multiBtn), f("nextNode", nextNode);
    f("hardNode", hardNode), f("superHardNode", superHardNode), f("activityRightNode", activityRightNode);
    f("activityBottom", activityBottom), f("multiLabels", multiLabels);
  }
  // Registers the base's handlers first, so the inherited buttons keep working.
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickNext", &LevelCompleteController::onClickNext);
    f("onDoubleCollect", &LevelCompleteController::onDoubleCollect);
  }

  static void createAndPopup(const LevelWorth& worth);
  void Open() override;
  void Close() override;
  void DestroySelf() override;
  void ShowOver() override;
  void onClickNext();
  void onDoubleCollect();
  // Follows the arrow while it moves: 40 coins give 80 at factor 2 and 200 at factor 5. The result
  // is the whole sum, with the 40 included.
  int MultiWinCoins() const { return _factorInt * _worth.won.coins; }

 private:
  // Static, like goOn(), because the game must be able to move on even if no popup could be
  // opened.
  static bool leadsHome();
  static void goOn();
  void showRewards();
  void layOut();
  void askForRating();
  void runMultiplierBar();
  void showOpening();
  void showPiggyBank();
  void showRaceBanner();
  void showEncouragement();
  void flyCoins(bool thenInterstitial);
  void leaveBarBehind();
  void onPurchaseSuccess(const PurchaseEventParam& purchase);
  void onRaceClose();

  LevelWorth _worth;
  std::shared_ptr<UncountedCoins> _uncounted;  ///< while they lie here and fly
  // _totalCoins is set by the chosen button and tells flyCoins how much to send.
  int _factorInt = 1, _totalCoins = 0;
  std::vector<int> factorList{1, 1, 1};  ///< centre, middle, edge
  // _isOpen falls in DestroySelf, not in Close. animFlag marks coins in flight, _adOnce a rewarded
  // ad, _onceFlag a finished Close and _isShowOver the effect already shown.
  bool _isOpen = false, animFlag = false, _adOnce = false, _onceFlag = false, _isShowOver = false;
  // The swinging arrow repeats forever, so it has to be killed on closing.
  Tween _sequence;
  // Both stay null if their entrance was not created; check before use.
  Ref<Object> _piggyBankEntrance, _activityBottom;
};
