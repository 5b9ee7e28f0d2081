#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/time/task.h"

/// What the game wants to sell for money.
struct StoreProductDefinition {
  std::string id;
  bool consumable = true;  ///< else it is bought once, for good
  std::string name;
  int cents = 0;  ///< what it costs where the store has no price of its own
};

/// What the store says about a product.
struct StoreProduct {
  std::string id;
  bool availableToPurchase = true;
  std::string localizedPrice;
};

/// Something that the player has paid.
struct StoreOrder {
  std::string productId;
  bool consumable = true;
  std::string transactionId;
  std::string orderId, purchaseToken;  ///< of stores that name orders apart from transactions
  int cents = 0;
  std::string currency;
  template <class F>
  void fields(F& f) {
    f("productId", productId), f("consumable", consumable), f("transactionId", transactionId), f("orderId", orderId);
    f("purchaseToken", purchaseToken), f("cents", cents), f("currency", currency);
  }
};

enum class PurchaseFailure { UserCancelled, PaymentDeclined, AlreadyOwned, StoreUnavailable };
const char* nameOf(PurchaseFailure failure);

/// Hears what the store has to say: on the main thread, on a later frame, and never inside a call to the store.
class StoreListener {
 public:
  virtual ~StoreListener() = default;
  virtual void OnStoreConnected() = 0;
  virtual void OnStoreDisconnected() = 0;
  virtual void OnProductsFetched(const std::vector<StoreProduct>& products) = 0;
  virtual void OnProductsFetchFailed(const std::string& message) = 0;
  /// A paid order that nobody has confirmed yet. It comes again with each connection until somebody does.
  virtual void OnPurchasePending(const StoreOrder& order) = 0;
  virtual void OnPurchaseFailedCallback(const std::string& productId, PurchaseFailure reason) = 0;
  virtual void OnPurchasesFetched(const std::vector<StoreOrder>& confirmed) = 0;  ///< what is the player's for good
  virtual void OnPurchasesFetchedFailed(PurchaseFailure reason, const std::string& message) = 0;
};

/// The device's own store, where things cost real money.
class IStoreService {
 public:
  virtual ~IStoreService() = default;
  virtual void listen(StoreListener* listener) = 0;  ///< none: nobody hears it any more
  virtual Task<void> connect() = 0;                  ///< fails with an exception when there is no way to the store
  virtual void fetchProducts(std::vector<StoreProductDefinition> definitions) = 0;
  virtual const std::vector<StoreProduct>& products() const = 0;
  /// Opens the store's own sheet. It ends in a pending order or a failure, and the game waits for one of them: whoever
  /// is yet to pay in cash has cancelled for now, and the order comes once he has paid.
  virtual void purchase(const std::string& productId) = 0;
  virtual void confirm(const StoreOrder& order) = 0;  ///< the player has what the order was for
  virtual void fetchPurchases() = 0;
  virtual void restoreTransactions(std::function<void(bool restored, const std::string& message)> answer) = 0;
};

/// How the test store behaves.
struct TestStoreSettings {
  int failingConnections = 0, failingFetches = 0;  ///< so many of the next ones fail
  std::vector<std::string> unavailable;            ///< full ids of products that are listed and not for sale
};
TestStoreSettings& testStoreSettings();

/// A store in which nothing costs money, and which says so. Paid orders and what was bought for good are kept in a file
/// of its own, as another company would. Scripts answer the system screen "purchase" with "buy", "cancel" or "fail".
std::unique_ptr<IStoreService> makeTestStore();
std::string testStoreFile();
IStoreService& storeService();
void useStoreService(std::unique_ptr<IStoreService> service);
