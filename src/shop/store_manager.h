#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "foundation/singleton.h"
#include "services/platform_store.h"
#include "shop/order_book.h"
#include "shop/product_families.h"

struct TableStoreItem;

/// Owns everything that is bought with real money. It asks the device's store what is for sale, starts purchases, gives
/// what a paid order is for, by its family, and confirms the order with the store when the player has it.
///
/// What an order gives is written down in one step with a note that it was given. So an order that comes again, because
/// the game ended before it could confirm, is only confirmed.
class StoreManager : public Singleton<StoreManager>, private StoreListener {
 public:
  static constexpr const char* NothingToRestore = "nothing to restore";

  bool isPaymentInited = false;     ///< the products are known: the store sells
  bool purchaseInProgress = false;  ///< a purchase of ours waits for its outcome
  bool showRewardAtHome = true;     ///< bought goods fly to the counters in sight; in home's shop they bring their own
  bool storeRewardPopTransparent = false;  ///< the darkness goes even so
  bool useS2SIAPVerify = true;         ///< the backend hears of each order, and reports it to the attribution service
  bool debugFlag = false;              ///< for developers: tiers pay like any pack
  bool useExtraFirstPurchase = false;  ///< a trial of the welcome pack's price; so far it is sold at one

  StoreManager();

  void initPurchaseData();
  /// Packs that were paid for when the game ended, and never seen.
  void showLatePurchases();
  void buyProduct(const std::string& productKey);
  /// The outcome comes as "OnRestoreResult": "success", `NothingToRestore`, or why the store could not say. The
  /// callback tells whether it began at all.
  void restorePurchase(std::function<void(bool, const std::string&)> callback);

  // --- from which screen the next order starts ---
  void pushLogicScene(const std::string& scene);
  void popLogicScene();
  std::string getLogicScene() const { return orderSceneStack.empty() ? "none" : orderSceneStack.back(); }

  // --- what several screens offer ---
  /// Whether the combo offer's window is open. Asking opens the next one when its time has come.
  bool canShowComboPack();
  int64_t comboOfferEnd() const;  ///< milliseconds
  void endComboOffer();           ///< it was bought
  std::string get1Plus2PackProductKey() const;
  std::string getFirstPurchaseProductKey() const { return "firstpurchase"; }
  /// Those of a popup's packs that may be shown now, three at most.
  std::vector<std::string> formatBottomPackList(const std::vector<std::string>& packs);
  /// Number of the picture for so many coins.
  static int coinPicture(int coins);
  /// What a subscriber wore before the frame for subscribers; 0 while that one is still new.
  static int VipOldFrame();
  static void setVipOldFrame(int frame);
  void showLackCoinPop(std::function<void()> closed);

  // --- not called by this game, but open to whoever builds on it ---
  /// By full product id; empty until the store has answered.
  static const std::map<std::string, std::string>& getLocalizedPriceDic();

 private:
  void OnStoreConnected() override;
  void OnStoreDisconnected() override;
  void OnProductsFetched(const std::vector<StoreProduct>& products) override;
  void OnProductsFetchFailed(const std::string& message) override;
  void OnPurchasePending(const StoreOrder& order) override;
  void OnPurchaseFailedCallback(const std::string& productId, PurchaseFailure reason) override;
  void OnPurchasesFetched(const std::vector<StoreOrder>& confirmed) override;
  void OnPurchasesFetchedFailed(PurchaseFailure reason, const std::string& message) override;

  void endPurchase();
  void whenInGame(std::function<void()> call);
  void onEnterGameMain();
  void onShowPurchaseReward(const PurchaseResultItem& result);
  void onNewEvents();
  void take(const PurchaseResultItem& result, const TableStoreItem& row);
  void grant(const PurchaseResultItem& result, const TableStoreItem& row);
  void grantPass(const PurchaseResultItem& result, const TableStoreItem& row);
  void givePack(const PurchaseResultItem& result, const TableStoreItem& row);
  void consumeOrder(const PurchaseResultItem& result, bool sendLog);
  void sendOwedReports();  ///< as soon as the analytics service can hear them
  void logPurchaseEvent(const PurchaseResultItem& result);
  void handleRestoreNonConsumableProduct(const std::string& productId);
  void checkVipExpire();

  bool isInit = false;
  bool _isRestore = false;
  bool _isInGame = false;  ///< before that nobody would see what an order gives
  std::deque<std::function<void()>> _waitingForGame;
  std::map<std::string, StoreOrder> _purchasingDic;  ///< delivered and not yet confirmed, by order
  std::vector<PurchaseResultItem> _waitingForEvent;  ///< paid passes of events that don't run
  std::vector<std::string> _handledPendingOrders;    ///< transactions that this run has taken
  std::vector<std::string> orderSceneStack;
};
