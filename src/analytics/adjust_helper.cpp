/*
 * Gets the player's attribution id and the network, campaign and tracker that brought the install,
 * from the store if known and from the attribution service otherwise. The two entry points at the
 * end return a Task at once: it is already answered when the value is stored, or answered later by
 * a coroutine. Only real answers are stored, so after a failure the next call asks again.
 */
#include "analytics/adjust_helper.h"

#include "engine/store/store.h"
#include "foundation/coroutine_manager.h"
#include "foundation/logging.h"
#include "foundation/zorbel_util.h"

std::string AdjustHelper::AdjustAdId() { return store().text(AdjustAdIdPpKey); }
void AdjustHelper::SetAdjustAdId(const std::string& id) { store().set(AdjustAdIdPpKey, id); }
// The fallback text stands in for a missing entry; HasNetworkInfo tells whether there is one.
std::string AdjustHelper::NetworkInfo() { return store().text(AdjustPpKeyNetwork, "ZorbelUnknownNetwork"); }
std::string AdjustHelper::CampaignInfo() { return store().text(AdjustPpKeyCampaign, "ZorbelUnknownCampaign"); }
std::string AdjustHelper::TrackerNameInfo() { return store().text(AdjustPpKeyTrackerName, "ZorbelUnknownTrackerName"); }
bool AdjustHelper::HasNetworkInfo() { return store().has(AdjustPpKeyNetwork); }

std::string AdjustHelper::shortNetworkName(const std::string& network) {
  std::string name = network;
  for (std::string_view part : {"Installs", " "}) {
    // Searching from the start each time also finds a match formed by an erasure. "Some Network
    // Installs" first loses "Installs", then its spaces, and ends as "SomeNetwork".
    for (size_t place; (place = name.find(part)) != name.npos;) name.erase(place, part.size());
  }
  return name;
}

Task<std::string> AdjustHelper::GetAdjustIdAsync() {
  // The service answers through a callback; the wrapper turns that into a Task which a coroutine
  // can await.
  return ZorbelUtil::ConvertToTaskOnMainThread<std::string>([](auto answer) { attributionService().getId(answer); });
}
Task<std::string> AdjustHelper::GetGoogleAdIdAsync() {
  return ZorbelUtil::ConvertToTaskOnMainThread<std::string>(
      [](auto answer) { attributionService().getGoogleAdId(answer); });
}
Task<std::string> AdjustHelper::GetIdfaAsync() {
  return ZorbelUtil::ConvertToTaskOnMainThread<std::string>([](auto answer) { attributionService().getIdfa(answer); });
}
Task<std::optional<AttributionRecord>> AdjustHelper::GetAttributionAsync() {
  return ZorbelUtil::ConvertToTaskOnMainThread<std::optional<AttributionRecord>>(
      [](auto answer) { attributionService().getAttribution(answer); });
}

namespace {

constexpr int Tries = 10;
constexpr double SecondsBetweenTries = 2;

// The Task is taken by value because the coroutine outlives the call that started it; the copy
// here and the one returned to the caller must share one answer.
Routine fetchId(Task<std::string> result) {
  for (int tried = 0; tried < Tries; ++tried) {
    std::string id = co_await AdjustHelper::GetAdjustIdAsync();
    if (!id.empty()) {
      AdjustHelper::SetAdjustAdId(id);
      result.set(id);
      co_return;
    }
    // The wait follows every empty answer, the tenth too, so giving up takes 10 x 2 = 20 seconds
    // plus the time of the requests.
    co_await realSeconds(SecondsBetweenTries);
  }
  Logging::LogError("AdjustAdId could not be retrieved after retries.");
  // Waiting callers still get an answer, so an empty id has to be read as a failure.
  result.set("");
}

Routine fetchNetworkInfos(Task<AdjustHelper::NetworkInfos> result) {
  std::optional<AttributionRecord> record;
  std::string problem;
  try {
    record = co_await AdjustHelper::GetAttributionAsync();
  } catch (const std::exception& error) {
    // Only the text is kept, as the exception is gone after the catch block.
    problem = error.what();
  }
  if (!problem.empty()) {
    Logging::LogErrorFormat("GetNetworkInfos exception : {0}", problem);
    result.set({"ZorbelErrorNetwork", "ZorbelErrorCampaign", "ZorbelErrorTrackerName"});
  } else if (!record) {
    result.set({"ZorbelUnknownNetwork", "ZorbelUnknownCampaign", "ZorbelUnknownTrackerName"});
  } else {
    // Only the network is shortened, and it is stored that way, so cached and fresh answers agree.
    // The order is network, campaign, tracker.
    AdjustHelper::NetworkInfos infos{AdjustHelper::shortNetworkName(record->network), record->campaign,
                                     record->trackerName};
    // HasNetworkInfo looks at this key alone, so the other two must be written along with it.
    store().set(AdjustHelper::AdjustPpKeyNetwork, infos[0]);
    store().set(AdjustHelper::AdjustPpKeyCampaign, infos[1]);
    store().set(AdjustHelper::AdjustPpKeyTrackerName, infos[2]);
    result.set(infos);
  }
}

}  // namespace

Task<std::string> AdjustHelper::GetCachedOrFetchAdjustIdAsync() {
  Task<std::string> result;
  if (std::string known = AdjustAdId(); !known.empty()) {
    result.set(known);
  } else {
    // Calls made before the id is stored each start a coroutine of their own.
    CoroutineManagerExtensions::StartCoroutine(fetchId(result));
  }
  return result;
}

Task<AdjustHelper::NetworkInfos> AdjustHelper::GetNetworkInfos() {
  Task<NetworkInfos> result;
  if (HasNetworkInfo()) {
    result.set({NetworkInfo(), CampaignInfo(), TrackerNameInfo()});
  } else {
    CoroutineManagerExtensions::StartCoroutine(fetchNetworkInfos(result));
  }
  return result;
}
