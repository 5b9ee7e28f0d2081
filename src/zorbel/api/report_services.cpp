#include "zorbel/api/report_services.h"

#include "engine/log/log.h"
#include "foundation/thread_dispatcher.h"
#include "foundation/zorbel_logger.h"
#include "services/device_profile.h"
#include "zorbel/api/zorbel_api.h"
#include "zorbel/rest/client_utils.h"

namespace Zorbel::Api::Core::Services {

using namespace Client;
using ZorbelApiClient::ApiUtil;

namespace {

/// Before the log-in has worked there is nobody to tell.
bool isReady(const char* operation, bool hasClient) {
  if (hasClient && ZorbelApi::AuthenticationService().IsAuthenticated()) return true;
  logWarning("Cannot run {}. Authentication is not completed.", operation);
  return false;
}

}  // namespace

// --- progress ---

void ProgressService::Init() { _progressLogRestApi = ApiUtil::ProgressLogApi(); }

void ProgressService::SendLevelCompleteEventAsync(int level) {
  send("SendLevelCompleteEventAsync", level, LevelTypeEnum::TYPE1);
}
void ProgressService::SendExtraLevelCompleteEventAsync(int level) {
  send("SendExtraLevelCompleteEventAsync", level, LevelTypeEnum::TYPE2);
}
void ProgressService::SendRewardedWatchedInfoEventAsync(int rewardCount) {
  send("SendRewardedWatchedInfoEventAsync", rewardCount, LevelTypeEnum::TYPE5);
}

void ProgressService::send(const char* operation, int value, LevelTypeEnum levelType) {
  if (isReady(operation, _progressLogRestApi != nullptr)) run(SendDataAsync(value, levelType));
}

Routine ProgressService::SendDataAsync(int value, LevelTypeEnum levelType) {
  const std::string type = ClientUtils::ParameterToString(levelType);
  try {
    IAttributionFetcher& fetcher = ZorbelApi::AttributionFetcher();
    std::string deviceId = co_await fetcher.GetAdjustIdAsync();
    std::string vendorAdId = co_await fetcher.GetVendorIdAsync();
    BLevelApi::Model::ProgressLogRequest request{.Level = value,
                                                 .LevelType = levelType,
                                                 .Platform = PlatformEnum::ANDROID,
                                                 .Network = fetcher.GetNetworkInfo(),
                                                 .Campaign = fetcher.GetCampaignInfo(),
                                                 .Channel = fetcher.GetChannelInfo(),
                                                 .DeviceId = deviceId,
                                                 .VendorAdId = vendorAdId,
                                                 .AppVersion = deviceProfile().versionName};
    co_await _progressLogRestApi->SubmitProgressWithHttpInfoAsync(request);
  } catch (const ApiException& problem) {
    logError("[ZorbelAPI] Exception ProgressLog send failed (type={}, value={}): {}", type, value, problem.what());
    logError("[ZorbelAPI] ProgressLogException : {} - {}", problem.ErrorCode, problem.ErrorContent.value_or(""));
  } catch (const std::exception& problem) {
    logError("[ZorbelAPI] ProgressLog send failed (type={}, value={}): {}", type, value, problem.what());
  }
}

// --- purchases ---

void PurchaseService::Init() { _purchaseVerificationApi = ApiUtil::PurchaseVerificationApi(); }

void PurchaseService::SendPurchaseToServer(const Order& order, const std::function<int()>& levelGetter,
                                           const std::function<bool()>& isPlayPassUserGetter) {
  if (!isReady("SendPurchaseToServer", _purchaseVerificationApi != nullptr)) return;
  if (isPlayPassUserGetter && isPlayPassUserGetter()) return;
  if (order.cart.empty() || !order.cart.front()) {
    logError("Product is null. Cannot send purchase to server.");
    return;
  }
  run(SendIapDataToServerAsync(*order.cart.front(), order.transactionId, levelGetter ? levelGetter() : 0));
}

Routine PurchaseService::SendIapDataToServerAsync(Product product, std::string transactionId, int level) {
  using Request = BPurchaseVerificationApi::Model::PurchaseVerificationRequest;
  static constexpr Request::ProductTypeEnum Types[] = {Request::ProductTypeEnum::CONSUMABLE,
                                                       Request::ProductTypeEnum::NONCONSUMABLE,
                                                       Request::ProductTypeEnum::SUBSCRIPTION};  // by `ProductType`
  try {
    IAttributionFetcher& fetcher = ZorbelApi::AttributionFetcher();
    std::string deviceId = co_await fetcher.GetAdjustIdAsync();
    std::string vendorAdId = co_await fetcher.GetVendorIdAsync();
    std::string idfv = co_await fetcher.GetAdjustIdfvAsync();
    Request request{.ProductId = product.id,
                    .PurchaseToken = transactionId,  // the service gets it under both names
                    .TransactionId = transactionId,
                    .Price = product.localizedPrice,
                    .PriceCurrencyCode = product.isoCurrencyCode,
                    .Level = level,
                    .ProductType = Types[int(product.type)],
                    .Idfv = idfv,
                    .DeviceId = deviceId,
                    .VendorAdId = vendorAdId,
                    .AppVersion = deviceProfile().versionName,
                    .Network = fetcher.GetNetworkInfo(),
                    .Campaign = fetcher.GetCampaignInfo(),
                    .Channel = fetcher.GetChannelInfo()};
    if (ZorbelUtil::IsAndroid()) {
      co_await _purchaseVerificationApi->VerifyGooglePurchaseWithHttpInfoAsync(request);
    } else if (ZorbelUtil::IsIOS()) {
      co_await _purchaseVerificationApi->VerifyAppStorePurchaseWithHttpInfoAsync(request);
    } else {
      throw std::out_of_range("no store of this platform is known to the backend");
    }
  } catch (const ApiException& problem) {
    logError("[ZorbelAPI] Exception Purchase send failed (productId={}, level={}): {}", product.id, level,
             problem.what());
    logError("[ZorbelAPI] Exception : {} - {}", problem.ErrorCode, problem.ErrorContent.value_or(""));
  } catch (const std::exception& problem) {
    ZorbelLogger::LogError(std::string("SendIapDataToServerAsync failed: ") + problem.what());
  }
}

// --- performance, and the player's tag ---

void LoggerService::Init() {
  _profilerLogRestControllerApi = ApiUtil::ProfilerApi();
  _userTagRestControllerApi = ApiUtil::UserTagApi();
}

void LoggerService::SendProfilerRecorderDataToServerAsync(std::vector<std::optional<PerformanceLogFile>> logfiles,
                                                          std::function<void(bool)> onComplete) {
  if (!isReady("SendProfilerRecorderDataToServerAsync", _profilerLogRestControllerApi != nullptr)) return;
  run(upload(std::move(logfiles), std::move(onComplete)));
}

namespace {

BConfigApi::Model::ProfilerLog toProfilerLog(const PerformanceLogFile& file) {
  return {.VersionName = file.VersionName,
          .VersionCode = file.VersionCode,
          .Platform = ZorbelUtil::IsAndroid() ? BothPlatformsEnum::ANDROID : BothPlatformsEnum::IOS,
          .Device = file.DeviceModel,
          .Ram = double(file.DeviceRAM),
          .ProfiledAt = file.Created_At,
          .ProfilerData = file.ProfilerDatas,
          .EventData = file.EventDatas};
}

}  // namespace

Routine LoggerService::upload(std::vector<std::optional<PerformanceLogFile>> logfiles,
                              std::function<void(bool)> onComplete) {
  bool sent = true;
  try {
    for (const auto& file : logfiles) {
      if (!file) {
        logError("Profiler Recorder log returned null or empty!");
        co_return;
      }
      co_await _profilerLogRestControllerApi->SaveAsync(toProfilerLog(*file));
    }
    logInformation("Profiler log data has been sent successfully!");
  } catch (const std::exception& problem) {
    logError("{} --> {}", "SendProfilerRecorderDataToServerAsync", problem.what());
    sent = false;
  }
  if (onComplete) onComplete(sent);
}

namespace {

using TagApi = std::shared_ptr<BUserApi::Api::UserTagRestControllerApi>;

Routine readTag(TagApi api, Task<std::optional<BUserApi::Model::UserTag>> result) {
  try {
    if (!api) throw InvalidOperation("There is no client for user tags yet.");
    auto tag = co_await api->Get1Async();
    if (tag) logInformation("User Tag is : {}", tag->ToString());
    result.set(tag);
  } catch (...) {
    result.fail(std::current_exception());
  }
}

Routine saveTag(TagApi api, std::string tag, std::string company) {
  try {
    co_await api->SaveAsync(tag, company);
    logInformation("User Tag Saved : {}", tag);
  } catch (const std::exception& problem) {
    logError("User Tag not saved : {}", problem.what());
  }
}

}  // namespace

Task<std::optional<BUserApi::Model::UserTag>> LoggerService::GetUserTag() {
  Task<std::optional<BUserApi::Model::UserTag>> result;
  run(readTag(_userTagRestControllerApi, result));
  return result;
}

void LoggerService::SetUserTag(const std::string& tag, const std::string& company) {
  if (isReady("SetUserTag", _userTagRestControllerApi != nullptr))
    run(saveTag(_userTagRestControllerApi, tag, company));
}

}  // namespace Zorbel::Api::Core::Services
