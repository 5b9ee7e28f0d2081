#pragma once

#include "engine/lifetime/world_value.h"
#include "engine/text/label.h"
#include "foundation/item.h"

/// Coins that are the player's before they fly: the counters leave them out until this is gone.
class UncountedCoins {
 public:
  explicit UncountedCoins(int coins);
  UncountedCoins(const UncountedCoins&) = delete;
  ~UncountedCoins();

 private:
  int _coins;
};
int countedCoins();  ///< what the counters show

/// The bar with the player's coins and energy. Rewards fly to the one that was shown last.
class CoinController : public Component {
 public:
  Ref<Object> coinRoot, coinNode, energyRoot, energyNode, unlimitedNode, energyAddNode;
  Ref<Label> moneyLabel, energyLabel, energyTimeLabel, unlimitedTimeLabel;
  bool changeCoinEffect = true;
  bool coversBelow = false;  ///< lies exactly over the screen's own bar, so that nobody sees two
  /// What the two plus signs open. The program joins them, since the shop stands above the bar.
  static inline WorldValue<std::function<void()>> askForCoins, askForEnergy;
  template <class F>
  void fields(F& f) {
    f("coinRoot", coinRoot), f("coinNode", coinNode), f("energyRoot", energyRoot), f("energyNode", energyNode);
    f("unlimitedNode", unlimitedNode), f("energyAddNode", energyAddNode), f("moneyLabel", moneyLabel);
    f("energyLabel", energyLabel), f("energyTimeLabel", energyTimeLabel), f("unlimitedTimeLabel", unlimitedTimeLabel);
    f("changeCoinEffect", changeCoinEffect);
    f("coversBelow", coversBelow);
  }
  template <class F>
  void methods(F& f) {
    f("onClickAddMoney", &CoinController::onClickAddMoney), f("onClickAddEnergy", &CoinController::onClickAddEnergy);
  }

  static Ref<CoinController> CreateCoinController(Object& parent);

  void init();
  void show() { object().setActive(true); }
  void hide() { object().setActive(false); }
  void showEnergyRoot(bool show) { energyRoot->setActive(show); }
  /// The bar takes the place of a title behind it, which is hidden for as long as the bar is shown.
  void standInFor(const Ref<Object>& title);
  void setItems(const std::vector<Item>& items);
  void refreshMoney(bool anim);
  void refreshEnergy();
  void refreshTime() { refreshEnergy(); }
  void onMoneyChanged() { refreshMoney(true); }
  void onEnergyChanged() { refreshEnergy(); }
  void onClickAddMoney();
  void onClickAddEnergy();
  void ChangeCoinNode();
  void ResetCoinNode();

  void start() override { init(); }
  void enabled() override;
  void disabled() override;

  // --- not called by this game, but open to whoever builds on it ---
  /// A bar that stands in for a moment, so that the coins of an ad break have somewhere to fly.
  static void CreateAdBreakCoinNode();
  void showCoinRoot(bool show) { coinRoot->setActive(show); }

 private:
  void coverHome();
  void coverBar(const CoinController& below);
  Ref<Object> _hiddenTitle;
  int originMoney = 0;
  bool _inited = false;
};
