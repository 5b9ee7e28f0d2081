/*
 * Passes each call on to a store from makeTestStore, so that a test can derive from it and
 * override only the method that should behave differently.
 */
#pragma once

#include "services/platform_store.h"

/// The test store, for a test that changes one thing about it.
class ChangedStore : public IStoreService {
 public:
  // The inner store gets the listener itself, so its reports do not pass through this class; a
  // test that changes them must override this.
  void listen(StoreListener* listener) override { _store->listen(listener); }
  Task<void> connect() override { return _store->connect(); }
  void fetchProducts(std::vector<StoreProductDefinition> all) override { _store->fetchProducts(std::move(all)); }
  const std::vector<StoreProduct>& products() const override { return _store->products(); }
  void purchase(const std::string& productId) override { _store->purchase(productId); }
  void confirm(const StoreOrder& order) override { _store->confirm(order); }
  void fetchPurchases() override { _store->fetchPurchases(); }
  void restoreTransactions(std::function<void(bool, const std::string&)> answer) override {
    _store->restoreTransactions(std::move(answer));
  }

 private:
  std::unique_ptr<IStoreService> _store = makeTestStore();
};
