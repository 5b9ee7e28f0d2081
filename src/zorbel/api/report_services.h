#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Zorbel::BLevelApi::Api {
struct ProgressLogRestControllerV2Api;
}
namespace Zorbel::BPurchaseVerificationApi::Api {
struct PurchaseVerificationRestControllerApi;
}

/// What the game tells the maker's backend. Nobody waits for an answer, nothing is told twice, and a report that can't
/// be sent is a line in the log.
namespace Zorbel::Api::Core::Services {

/// Before the log-in has worked there is nobody to tell.
bool isReady(const char* operation, bool hasClient);

class ProgressService {
 public:
  void Init();
  void SendLevelCompleteEventAsync(int level);
  void SendExtraLevelCompleteEventAsync(int level);
  void SendRewardedWatchedInfoEventAsync(int rewardCount);  ///< how many in all

 private:
  std::shared_ptr<BLevelApi::Api::ProgressLogRestControllerV2Api> _progressLogRestApi;
};

enum class ProductType { Consumable, NonConsumable, Subscription };

struct Product {
  std::string id;
  ProductType type = ProductType::Consumable;
  double localizedPrice = 0;
  std::string isoCurrencyCode;
};

/// What a player has bought.
struct Order {
  std::vector<std::optional<Product>> cart;  ///< the first one is reported
  std::string transactionId;
};

class PurchaseService {
 public:
  void Init();
  void SendPurchaseToServer(const Order& order, const std::function<int()>& levelGetter,
                            const std::function<bool()>& isPlayPassUserGetter);

 private:
  std::shared_ptr<BPurchaseVerificationApi::Api::PurchaseVerificationRestControllerApi> _purchaseVerificationApi;
};

}  // namespace Zorbel::Api::Core::Services
