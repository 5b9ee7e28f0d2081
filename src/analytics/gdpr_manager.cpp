/*
 * Settles whether ads may be requested and then queues the ad start-up callback on
 * ThreadDispatcher, at most once per GdprManager. Init starts a consent update, whose answer leads
 * to the start-up directly or by way of a form; a later visit to the privacy form can still bring
 * it about. The do-not-sell choice and the region flag are cached here and backed by LocalStorage,
 * and a region not yet stored is looked up over HTTP.
 */
#include "analytics/gdpr_manager.h"

#include "engine/data/fields.h"
#include "engine/frame/frame.h"
#include "engine/http/http.h"
#include "engine/lifetime/world_value.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/thread_dispatcher.h"

PrivacySettings& privacySettings() {
  static DeviceValue<PrivacySettings> settings;
  return settings;
}

void GdprManager::Init(std::function<void()> initAdManager) {
  _initAdManager = std::move(initAdManager);
  ConsentRequest request{.testDevices = privacySettings().testDevices};
  consentService().update(request, [this](const auto& error) { OnConsentInfoUpdated(error); });
}

void GdprManager::OnConsentInfoUpdated(const std::optional<ConsentError>& error) {
  // A failed update still starts ads, with the error handed on for the log.
  if (error) return InitAdManager(error);
  consentService().showFormIfRequired([this](const auto& formError) {
    if (formError || consentService().canRequestAds()) InitAdManager(formError);
  });
  // Where consent already suffices, ads start without waiting for the form's callback. Whichever
  // call comes second stops at the flag in InitAdManager, before its error would be logged.
  if (consentService().canRequestAds()) InitAdManager({});
}

void GdprManager::InitAdManager(const std::optional<ConsentError>& formError) {
  {
    std::lock_guard lock(_initLock);
    // Test and set happen under one lock, so two callbacks on different threads cannot both pass.
    if (std::exchange(_isInitAdManagerCalled, true)) return;
  }
  if (formError) {
    Logging::LogErrorFormat("GoogleUMP formError: ErrorCode={0}, Message={1}", formError->errorCode,
                            formError->message);
  }
  ThreadDispatcher::AddAction(_initAdManager);
}

namespace {

/// Read once a run, from the store.
WorldValue<std::optional<bool>> doNotSell, customRegion;

}  // namespace

bool GdprManager::IsDoNotSell() {
  if (!doNotSell) doNotSell = LocalStorage::GetInt(DoNotSellKey) == 1;
  return *doNotSell;
}

void GdprManager::SetIsDoNotSell(bool value) {
  if (doNotSell == value) return;
  doNotSell = value;
  LocalStorage::SetInt(DoNotSellKey, value);
  tell(PrivacyChanged());
}

GdprType GdprManager::GdprType() {
  ConsentStatus status = consentService().status();
  if (status == ConsentStatus::Obtained) return ::GdprType::Default;
  // The region is asked for only when the status is NotRequired, because that question may block
  // on a look-up.
  bool isCustom = status == ConsentStatus::NotRequired && GdprUtilities::IsCustomGdprRegion();
  return isCustom ? ::GdprType::Custom : ::GdprType::None;
}

void GdprManager::ShowPrivacyOptionsForm() {
  // Captures nothing, so the load callback can keep its own copy after this function has returned.
  auto show = [] {
    consentService().showPrivacyForm([](const auto& error) {
      if (error) Logging::LogError("Show privacy options form with error: " + error->message);
      ThreadDispatcher::AddAction([] { tell(PrivacyChanged()); });
      // Who said no at first has ads from now on.
      if (Instance()._initAdManager && consentService().canRequestAds()) Instance().InitAdManager({});
    });
  };
  if (consentService().isFormAvailable()) return show();
  consentService().loadForm([show](const auto& error) {
    if (!error) return show();
    Logging::LogError("Loading consent form with error: " + error->message);
  });
}

void GdprManager::OpenCustomGdpr() {
  privacySettings().openPrivacyPopup([] {});
}

bool GdprUtilities::IsCustomGdprRegion() {
  if (!customRegion) {
    // -1 stands for nothing stored yet, 0 for no and 1 for yes.
    int stored = LocalStorage::GetInt(IsCustomGdprRegionKey, -1);
    if (stored == -1)
      SetCustomGdprRegion();
    else
      customRegion = stored == 1;
  }
  return *customRegion;
}

void GdprUtilities::SetCustomGdprRegion() {
  try {
    // wait() holds up the caller until the answer is there or the request fails.
    HttpResponse response =
        httpClient()
            .send({.address = privacySettings().ipInformationAddress, .secondsAtMost = privacySettings().lookupSeconds})
            .wait();
    auto info = response.status == 200 ? readRecord<IPInfo>(response.body) : std::nullopt;
    if (!info) throw std::runtime_error("the answer tells no region");
    customRegion = info->country == "US" && (info->region == "California" || info->region == "Virginia");
    LocalStorage::SetInt(IsCustomGdprRegionKey, *customRegion);
    LocalStorage::Save();
  } catch (const std::exception& problem) {
    Logging::LogErrorFormat("Exception : {0}", problem.what());
    // A failure is remembered in memory only; with nothing stored, the next run asks again.
    customRegion = false;
  }
}
