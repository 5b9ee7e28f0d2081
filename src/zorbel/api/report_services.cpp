/*
 * Sends level progress and purchases to the backend as reports that run by themselves. A public
 * call checks that there is a client and a log-in, then starts a routine and returns without
 * waiting. The routine renews the token, fetches a fresh client, gathers the attribution ids and
 * sends one request. Failures end in the log, and a refused token is also passed on to the
 * authentication client.
 */
#include "zorbel/api/report_services.h"

#include "engine/log/log.h"
#include "foundation/thread_dispatcher.h"
#include "foundation/zorbel_logger.h"
#include "foundation/zorbel_util.h"
#include "services/device_profile.h"
#include "zorbel/api/api_util.h"
#include "zorbel/api/zorbel_api.h"
#include "zorbel/services/level_progress.h"
#include "zorbel/services/purchase_verification.h"

namespace Zorbel::Api::Core::Services {

using namespace Client;
using ZorbelApiClient::ApiUtil;

bool isReady(const char* operation, bool hasClient) {
  // Both are needed: the client exists only after Init, and the log-in can be lost again later, so
  // this is asked anew for each report.
  if (hasClient && ZorbelApi::AuthenticationService().IsAuthenticated()) return true;
  logWarning("Cannot run {}. Authentication is not completed.", operation);
  return false;
}

/// A token that a service refuses is not used again, though it should still last: the service has another clock, or has
/// logged everybody out.
void noteRefusal(const ApiException& problem) {
  const auto client = ZorbelApiClient::Authentication::Instance();  // none when the game has ended meanwhile
  if (client && problem.RefusesToken()) client->TokenRefused();
}

// --- progress ---

namespace {

using ProgressApi = std::shared_ptr<BLevelApi::Api::ProgressLogRestControllerV2Api>;
using LevelTypeEnum = BLevelApi::Model::ProgressLogRequest::LevelTypeEnum;

Routine SendDataAsync(ProgressApi api, int value, LevelTypeEnum levelType) {
  // Worked out before the try, because the handlers below name it in their log lines.
  const std::string type = viewOf(levelType).shape->text(&levelType);
  try {
    co_await ZorbelApi::AuthenticationService().RenewTokenAsync();
    // The client passed in served for the readiness check. It is replaced after the renewal, so
    // that the request goes out with one fetched when the token is up to date.
    api = ApiUtil::ProgressLogApi();
    IAttributionFetcher& fetcher = ZorbelApi::AttributionFetcher();
    std::string deviceId = co_await fetcher.GetAdjustIdAsync();
    std::string vendorAdId = co_await fetcher.GetVendorIdAsync();
    // Level carries whatever is counted: a level number or the number of rewards watched.
    // LevelType tells the service which.
    BLevelApi::Model::ProgressLogRequest request{.Level = value,
                                                 .LevelType = levelType,
                                                 .Platform = PlatformEnum::ANDROID,
                                                 .Network = fetcher.GetNetworkInfo(),
                                                 .Campaign = fetcher.GetCampaignInfo(),
                                                 .Channel = fetcher.GetChannelInfo(),
                                                 .DeviceId = deviceId,
                                                 .VendorAdId = vendorAdId,
                                                 .AppVersion = deviceProfile().versionName};
    co_await api->SubmitProgressWithHttpInfoAsync(request);
  } catch (const ApiException& problem) {
    logError("[ZorbelAPI] Exception ProgressLog send failed (type={}, value={}): {}", type, value, problem.what());
    logError("[ZorbelAPI] ProgressLogException : {} - {}", problem.ErrorCode, problem.ErrorContent.value_or(""));
    noteRefusal(problem);
  } catch (const std::exception& problem) {
    logError("[ZorbelAPI] ProgressLog send failed (type={}, value={}): {}", type, value, problem.what());
  }
}

Task<void> send(const char* operation, const ProgressApi& api, int value, LevelTypeEnum levelType) {
  // When it isn't ready the report is dropped, not queued. The task is finished in either case, so
  // it says nothing about whether the report arrived.
  if (isReady(operation, api != nullptr)) run(SendDataAsync(api, value, levelType));
  Task<void> done;
  done.set();
  return done;
}

}  // namespace

void ProgressService::Init() { _progressLogRestApi = ApiUtil::ProgressLogApi(); }

Task<void> ProgressService::SendLevelCompleteEventAsync(int level) {
  return send("SendLevelCompleteEventAsync", _progressLogRestApi, level, LevelTypeEnum::TYPE1);
}
Task<void> ProgressService::SendExtraLevelCompleteEventAsync(int level) {
  // The same request as for an ordinary level, told apart by its level type alone.
  return send("SendExtraLevelCompleteEventAsync", _progressLogRestApi, level, LevelTypeEnum::TYPE2);
}
Task<void> ProgressService::SendRewardedWatchedInfoEventAsync(int rewardCount) {
  return send("SendRewardedWatchedInfoEventAsync", _progressLogRestApi, rewardCount, LevelTypeEnum::TYPE5);
}

// --- purchases ---

namespace {

using PurchaseApi = std::shared_ptr<BPurchaseVerificationApi::Api::PurchaseVerificationRestControllerApi>;
using BPurchaseVerificationApi::Model::PurchaseVerificationRequest;
using ProductTypeEnum = PurchaseVerificationRequest::ProductTypeEnum;

ProductTypeEnum GetProductType(const Product& product) {
  if (product.type == ProductType::Subscription) return ProductTypeEnum::SUBSCRIPTION;
  // Whatever is neither a subscription nor non-consumable is reported as consumable, which is also
  // the default type of a Product.
  return product.type == ProductType::NonConsumable ? ProductTypeEnum::NONCONSUMABLE : ProductTypeEnum::CONSUMABLE;
}

// The three device ids come in as arguments because they have to be awaited, which this plain
// function can't do; the rest of the attribution is read at once.
PurchaseVerificationRequest CreateVerificationRequest(const Product& product, const std::string& transactionId,
                                                      int level, const std::string& deviceId,
                                                      const std::string& vendorAdId, const std::string& idfv) {
  IAttributionFetcher& fetcher = ZorbelApi::AttributionFetcher();
  return {.ProductId = product.id,
          .PurchaseToken = transactionId,  // the service gets it under both names
          .TransactionId = transactionId,
          .Price = product.localizedPrice,
          .PriceCurrencyCode = product.isoCurrencyCode,
          .Level = level,
          .ProductType = GetProductType(product),
          .Idfv = idfv,
          .DeviceId = deviceId,
          .VendorAdId = vendorAdId,
          .AppVersion = deviceProfile().versionName,
          .Network = fetcher.GetNetworkInfo(),
          .Campaign = fetcher.GetCampaignInfo(),
          .Channel = fetcher.GetChannelInfo()};
}

// Product and transaction id are copies, since the caller's order may be gone before the routine
// resumes.
Routine SendIapDataToServerAsync(PurchaseApi api, Product product, std::string transactionId, int level) {
  try {
    co_await ZorbelApi::AuthenticationService().RenewTokenAsync();
    // As with progress, the client is fetched again after the renewal, and the one passed in is
    // dropped.
    api = ApiUtil::PurchaseVerificationApi();
    IAttributionFetcher& fetcher = ZorbelApi::AttributionFetcher();
    std::string deviceId = co_await fetcher.GetAdjustIdAsync();
    std::string vendorAdId = co_await fetcher.GetVendorIdAsync();
    std::string idfv = co_await fetcher.GetAdjustIdfvAsync();
    const auto request = CreateVerificationRequest(product, transactionId, level, deviceId, vendorAdId, idfv);
    // The platform picks the store's endpoint; both get the same request. On any other platform
    // the exception is caught below and becomes a log line, so no purchase is sent.
    if (ZorbelUtil::IsAndroid()) {
      co_await api->VerifyGooglePurchaseWithHttpInfoAsync(request);
    } else if (ZorbelUtil::IsIOS()) {
      co_await api->VerifyAppStorePurchaseWithHttpInfoAsync(request);
    } else {
      throw std::out_of_range("no store of this platform is known to the backend");
    }
  } catch (const ApiException& problem) {
    logError("[ZorbelAPI] Exception Purchase send failed (productId={}, level={}): {}", product.id, level,
             problem.what());
    logError("[ZorbelAPI] Exception : {} - {}", problem.ErrorCode, problem.ErrorContent.value_or(""));
    noteRefusal(problem);
  } catch (const std::exception& problem) {
    ZorbelLogger::LogError(std::string("SendIapDataToServerAsync failed: ") + problem.what());
  }
}

}  // namespace

void PurchaseService::Init() { _purchaseVerificationApi = ApiUtil::PurchaseVerificationApi(); }

void PurchaseService::SendPurchaseToServer(const Order& order, const std::function<int()>& levelGetter,
                                           const std::function<bool()>& isPlayPassUserGetter) {
  // The checks run before the getters are called, so a game without a log-in isn't asked for its
  // level.
  if (!isReady("SendPurchaseToServer", _purchaseVerificationApi != nullptr)) return;
  // Purchases of Play Pass users are left out without a log line. Without a getter the player
  // counts as an ordinary one.
  if (isPlayPassUserGetter && isPlayPassUserGetter()) return;
  // The order of the two tests matters: front() on an empty cart is undefined. The second catches
  // an entry that holds no product.
  if (order.cart.empty() || !order.cart.front()) {
    logError("Product is null. Cannot send purchase to server.");
    return;
  }
  // The level is read now, not when the request leaves: a purchase at level 12 is reported with 12
  // even if the player reaches 13 meanwhile. Without a getter it is 0.
  run(SendIapDataToServerAsync(_purchaseVerificationApi, *order.cart.front(), order.transactionId,
                               levelGetter ? levelGetter() : 0));
}

}  // namespace Zorbel::Api::Core::Services
