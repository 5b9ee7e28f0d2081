#pragma once

#include "backend/apis/configuration.h"
#include "backend/apis/level_progress.h"
#include "backend/apis/purchase_verification.h"
#include "backend/apis/user.h"
#include "engine/time/routine.h"

/// What the game tells the maker's backend. Nobody waits for an answer, nothing is told twice, and a report that can't
/// be sent is a line in the log.
namespace Zorbel::Api::Core::Services {

class ProgressService {
 public:
  void Init();
  void SendLevelCompleteEventAsync(int level);
  void SendExtraLevelCompleteEventAsync(int level);
  void SendRewardedWatchedInfoEventAsync(int rewardCount);  ///< how many in all

 private:
  using LevelTypeEnum = BLevelApi::Model::ProgressLogRequest::LevelTypeEnum;
  void send(const char* operation, int value, LevelTypeEnum levelType);
  Routine SendDataAsync(int value, LevelTypeEnum levelType);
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
  Routine SendIapDataToServerAsync(Product product, std::string transactionId, int level);
  std::shared_ptr<BPurchaseVerificationApi::Api::PurchaseVerificationRestControllerApi> _purchaseVerificationApi;
};

/// One record of how well the game ran.
struct PerformanceLogFile {
  std::string VersionName;
  int VersionCode = 0;
  std::string Platform;
  Client::DateTime Created_At;
  std::string DeviceModel;
  int DeviceRAM = 0;
  std::vector<BConfigApi::Model::PerformanceLogEntry> ProfilerDatas;
  std::vector<BConfigApi::Model::EventDataLogEntry> EventDatas;
};

class LoggerService {
 public:
  void Init();
  /// One after the other. An empty entry ends the upload without a word to the caller.
  void SendProfilerRecorderDataToServerAsync(std::vector<std::optional<PerformanceLogFile>> logfiles,
                                             std::function<void(bool)> onComplete);
  Task<std::optional<BUserApi::Model::UserTag>> GetUserTag();
  void SetUserTag(const std::string& tag, const std::string& company);

 private:
  Routine upload(std::vector<std::optional<PerformanceLogFile>> logfiles, std::function<void(bool)> onComplete);
  std::shared_ptr<BConfigApi::Api::ProfilerLogRestControllerApi> _profilerLogRestControllerApi;
  std::shared_ptr<BUserApi::Api::UserTagRestControllerApi> _userTagRestControllerApi;
};

}  // namespace Zorbel::Api::Core::Services
