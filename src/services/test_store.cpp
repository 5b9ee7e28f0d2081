/*
 * Plays a shop whose only till is a dialog and whose memory is a file. connect() loads the account
 * and tells of its pending orders again; fetchProducts() must have run before purchase() can find
 * anything. Choosing to buy makes a pending order, which is saved and told to the listener, and
 * confirm() then ends it, keeping it as owned unless it is consumable. News to the listener goes
 * through the main queue, not out of the call that caused it.
 */
#include <algorithm>
#include <stdexcept>

#include "engine/ciphers/ciphers.h"
#include "engine/data/fields.h"
#include "engine/files/files.h"
#include "engine/format/format.h"
#include "engine/frame/frame.h"
#include "engine/lifetime/world_value.h"
#include "engine/system_screen/system_screen.h"
#include "engine/time/main_queue.h"
#include "services/device_profile.h"
#include "services/platform_store.h"
#include "services/system_form.h"

namespace {

constexpr const char *Buy = "buy", *Cancel = "cancel", *Fail = "fail";

// The cents are padded to two digits: 499 gives $4.99 and 1005 gives $10.05.
std::string priceText(int cents) { return fmt::format("${}.{:02}", cents / 100, cents % 100); }

/// What the store knows of the player, whatever becomes of the game's own memory.
struct Account {
  // Pending orders are bought but not yet confirmed. Owned ones are confirmed and not consumable;
  // a consumable leaves the account once it is confirmed.
  std::vector<StoreOrder> pending, owned;
  template <class F>
  void fields(F& f) {
    f("pending", pending), f("owned", owned);
  }
};

class TestStore final : public IStoreService {
 public:
  void listen(StoreListener* listener) override { _listener = listener; }

  Task<void> connect() override {
    Task<void> connection;
    // The network is asked first, so an attempt without one does not use up a planned failure.
    if (!deviceProfile().network || countDown(testStoreSettings().failingConnections)) {
      connection.fail(std::runtime_error("The test store can't be reached."));
      return connection;
    }
    // No file, or one that yields no record, means an empty account.
    _account = readRecord<Account>(readFile(testStoreFile()).value_or("")).value_or(Account());
    connection.set();
    tell([this](StoreListener& listener) {
      listener.OnStoreConnected();
      for (const StoreOrder& order : _account.pending) {
        // Orders left unconfirmed by an earlier run come back here, after OnStoreConnected. Each
        // is copied into its own message, because confirm() may erase it from the list before the
        // message is delivered.
        tell([order](StoreListener& listener) { listener.OnPurchasePending(order); });
      }
    });
    return connection;
  }

  void fetchProducts(std::vector<StoreProductDefinition> definitions) override {
    // A planned failure leaves the former definitions and products as they were.
    if (countDown(testStoreSettings().failingFetches)) {
      return tell([](StoreListener& listener) { listener.OnProductsFetchFailed("The test store has no list."); });
    }
    _definitions = std::move(definitions);
    _products.clear();
    for (const StoreProductDefinition& definition : _definitions) {
      // An unavailable product stays in the list and is only marked as such.
      bool available = !std::ranges::count(testStoreSettings().unavailable, definition.id);
      _products.push_back({definition.id, available, priceText(definition.cents)});
    }
    tell([this](StoreListener& listener) { listener.OnProductsFetched(_products); });
  }
  const std::vector<StoreProduct>& products() const override { return _products; }

  void purchase(const std::string& productId) override {
    auto product = std::ranges::find(_definitions, productId, &StoreProductDefinition::id);
    // This also answers a purchase made before the first successful fetch, as the definitions are
    // then empty.
    if (product == _definitions.end()) return fail(productId, PurchaseFailure::StoreUnavailable);
    if (std::ranges::count(_account.owned, productId, &StoreOrder::productId))
      return fail(productId, PurchaseFailure::AlreadyOwned);
    SystemForm sheet{.title = "Test purchase",
                     .text = product->name + "\n" + priceText(product->cents) +
                             "\n\nThis is a test store: nothing is charged, and no card is asked for.",
                     .choices = {{Buy, "Buy"}, {Cancel, "Cancel"}, {Fail, "Let the payment fail"}}};
    openSystemScreen({"purchase", [sheet](Object& canvas) { buildSystemForm(canvas, sheet); },
                      [this, product = *product](const std::string& answer) {
                        if (answer == Buy) return sell(product);
                        fail(product.id,
                             answer == Fail ? PurchaseFailure::PaymentDeclined : PurchaseFailure::UserCancelled);
                      }});
  }

  void confirm(const StoreOrder& order) override {
    auto known = std::ranges::find(_account.pending, order.transactionId, &StoreOrder::transactionId);
    // Confirming the same transaction twice is harmless: the second time it is no longer pending.
    if (known == _account.pending.end()) return;
    // Must come before the erase, which would end the order that known points to.
    if (!known->consumable) _account.owned.push_back(*known);
    _account.pending.erase(known);
    save();
  }

  void fetchPurchases() override {
    tell([this](StoreListener& listener) { listener.OnPurchasesFetched(std::vector(_account.owned)); });
  }
  void restoreTransactions(std::function<void(bool, const std::string&)> answer) override {
    mainQueue().push([this, answer = std::move(answer)] {
      answer(true, "");
      // This queues its news in turn, so the listener gets the purchases after the answer.
      fetchPurchases();
    });
  }

 private:
  // Uses up one planned failure for each call: from 2 it gives true, true, then false, and it does
  // not go below 0.
  static bool countDown(int& failing) { return failing > 0 && failing-- > 0; }
  void tell(std::function<void(StoreListener&)> news) {
    mainQueue().push([this, news = std::move(news)] {
      // The listener is looked up on delivery, so news already queued goes to whoever listens by
      // then, or to nobody.
      if (_listener) news(*_listener);
    });
  }
  void fail(const std::string& productId, PurchaseFailure reason) {
    tell([productId, reason](StoreListener& listener) { listener.OnPurchaseFailedCallback(productId, reason); });
  }
  void sell(const StoreProductDefinition& product) {
    StoreOrder order{product.id,           product.consumable, makeUuid(), "TEST-" + makeUuid(),
                     "test-" + makeUuid(), product.cents,      "USD"};
    _account.pending.push_back(order);
    // Saved before it is told: if the game ends in between, the next connect() still finds the
    // order.
    save();
    tell([order](StoreListener& listener) { listener.OnPurchasePending(order); });
  }
  void save() const { writeFile(testStoreFile(), writeRecord(_account, true)); }

  StoreListener* _listener = nullptr;
  Account _account;
  std::vector<StoreProductDefinition> _definitions;
  std::vector<StoreProduct> _products;
};

ServiceSlot<IStoreService, onWorldReset> current(&makeLocal<IStoreService, TestStore>);

}  // namespace

const char* nameOf(PurchaseFailure failure) {
  // In the order of the PurchaseFailure values, which index it.
  constexpr const char* Names[] = {"UserCancelled", "PaymentDeclined", "AlreadyOwned", "StoreUnavailable"};
  return Names[size_t(failure)];
}

TestStoreSettings& testStoreSettings() {
  static DeviceValue<TestStoreSettings> settings;
  return settings;
}

std::unique_ptr<IStoreService> makeTestStore() { return std::make_unique<TestStore>(); }
std::string testStoreFile() { return dataFolder() + "/test_store.json"; }
IStoreService& storeService() { return *current; }
void useStoreService(std::unique_ptr<IStoreService> service) { current = std::move(service); }
