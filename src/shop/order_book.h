#pragma once

#include "engine/data/fields.h"
#include "foundation/local_storage.h"

/// A delivered order on its way to the player.
struct PurchaseResultItem {
  std::string productId, transactionID, purchaseToken;
  template <class F>
  void fields(F& f) {
    f("productId", productId), f("transactionID", transactionID), f("purchaseToken", purchaseToken);
  }
};

/// A list of what has been done with orders, in the store, whatever became of the game right after it.
template <class Entry>
class OrderBook {
 public:
  explicit constexpr OrderBook(const char* key) : _key(key) {}
  bool contains(const Entry& entry) const { return std::ranges::count(entries(), entry) > 0; }
  void add(const Entry& entry) const {
    constexpr size_t Kept = 100;  // the store sends the unconfirmed ones alone, and those are new
    std::vector<Entry> all = entries();
    all.push_back(entry);
    if (all.size() > Kept) all.erase(all.begin());
    LocalStorage::SetString(_key, writeJson(writeValue(all)));
  }
  std::vector<Entry> takeAll() const {
    std::vector<Entry> all = entries();
    LocalStorage::DeleteKey(_key);
    return all;
  }

 private:
  std::vector<Entry> entries() const {
    return readAs<std::vector<Entry>>(parseJson(LocalStorage::GetString(_key, "[]")));
  }
  const char* _key;
};

/// The player has their goods, or is owed them by a record of ours. One of them that comes again was only never
/// confirmed.
constexpr OrderBook<std::string> takenOrders("takenOrders");
/// Who counts purchases has heard of them, or will from the list below.
constexpr OrderBook<std::string> reportedOrders("reportedOrders");
/// What was bought and is still to be reported, so that no purchase is missed when the game ends before that.
constexpr OrderBook<PurchaseResultItem> owedReports("owedPurchaseReports");
