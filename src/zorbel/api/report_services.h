#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/time/task.h"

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

/// Its tasks are done at once: the reports go on by themselves.
class IProgressService {
 public:
  virtual ~IProgressService() = default;
  virtual Task<void> SendLevelCompleteEventAsync(int level) = 0;
  virtual Task<void> SendRewardedWatchedInfoEventAsync(int rewardCount) = 0;  ///< how many in all

  // --- not called by this game, but open to whoever builds on it ---
  virtual Task<void> SendExtraLevelCompleteEventAsync(int level) = 0;
};

class ProgressService final : public IProgressService {
 public:
  void Init();
  Task<void> SendLevelCompleteEventAsync(int level) override;
  Task<void> SendExtraLevelCompleteEventAsync(int level) override;
  Task<void> SendRewardedWatchedInfoEventAsync(int rewardCount) override;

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
