/*
 * Answers whether a network's ad of some kind is withheld on this device, by matching its model
 * and memory against two JSON documents. Init hands over the getters for both; each document is
 * parsed at its first use and then kept in static state. Either question takes the same way: the
 * document, its part about the network, the entry for all kinds, then the one for the kind asked
 * about. IsAdTypeBlocked joins the two answers and says no before Init.
 */
#include "zorbel/ads/ad_block_helper.h"

#include <algorithm>
#include <charconv>
#include <sstream>

#include "engine/format/format.h"
#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/store/store.h"
#include "services/device_profile.h"

namespace Zorbel::Ads::Core {

namespace {

std::string_view trimmed(std::string_view text) {
  size_t first = text.find_first_not_of(" \t");
  // The second search can't fail once the first has found something. Only spaces and tabs count as
  // blank here, so a line break stays part of the text.
  return first == text.npos ? "" : text.substr(first, text.find_last_not_of(" \t") - first + 1);
}

/// A member whatever the case of its name.
const Json& member(const Json& json, const std::string& name) {
  static const Json none;
  if (!json.is_object()) return none;
  // Only the key is put into lower case, so `name` has to come in lower case already. The first
  // key that fits wins, and the reference returned lives no longer than `json`.
  for (const auto& [key, value] : json.items()) {
    if (lowerCase(key) == name) return value;
  }
  return none;
}

/// The part of a document about one of the networks that it may speak of.
const Json& networkIn(const Json& document, const std::string& name) {
  using Names = AdConstants;
  constexpr std::string_view Known[] = {Names::Admob,        Names::Applovin, Names::AmazonAPS,
                                        Names::Odeeo,        Names::AppOpen,  Names::AudioMob,
                                        Names::ImmersiveAds, Names::AdInMo,   Names::PlayGap};
  static const Json none;
  std::string network = lowerCase(name);
  // A network outside the list gets nothing, even where the document has a member for it.
  return std::ranges::count(Known, network) ? member(document, network) : none;
}

bool isListed(const std::string& commaSeparated, const std::string& model) {
  std::istringstream names(commaSeparated);
  for (std::string name; std::getline(names, name, ',');) {
    // "Model One, Model Two" splits into "Model One" and " Model Two", hence the trimming. The
    // comparison minds case, and skipping empty pieces keeps an unknown, empty model from matching
    // "" or ",".
    if (std::string_view piece = trimmed(name); !piece.empty() && piece == model) return true;
  }
  return false;
}

std::optional<int> number(std::string_view text) {
  text = trimmed(text);
  int value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  // The whole text has to be used up: "2048" counts, while "2048MB", "+5" and a number too large
  // for int give nothing.
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return value;
}

/// Ranges are written as "0-2048", both ends included; what is written otherwise counts for nothing.
bool isInRanges(const Json& ranges, int memory) {
  if (!ranges.is_array()) return false;
  return std::ranges::any_of(ranges, [memory](const Json& entry) {
    std::string range = toText(entry);
    size_t hyphen = range.find('-');
    if (hyphen == range.npos) return false;
    // The first hyphen divides, so "3000-3100" gives 3000 and 3100 and takes in both. In "-5-10"
    // the part before it is empty, and the entry matches no memory at all.
    auto least = number(std::string_view(range).substr(0, hyphen)), most = number(range.substr(hyphen + 1));
    return least && most && *least <= memory && memory <= *most;
  });
}

/// Read once; as long as there is none, the next question asks again.
const Json& document(std::optional<Json>& kept, const AdBlockHelper::Document& getter) {
  static const Json none;
  if (kept) return *kept;
  std::string text = getter ? getter() : "";
  if (text.empty()) return none;
  Json json = parseJson(text);
  // Thrown before anything is kept, so a later question calls the getter again.
  if (!json.is_object()) throw std::runtime_error("no JSON object");
  return kept.emplace(std::move(json));
}

// Expects lower case. Any other kind, "all" among them, is matched by a network's "all" entry
// alone.
bool isKind(const std::string& type) {
  return type == AdConstants::Banner || type == AdConstants::Inter || type == AdConstants::Rewarded;
}

}  // namespace

const char* AdConstants::nameOf(AdFormat format) {
  return format == AdFormat::Banner ? Banner : format == AdFormat::Rewarded ? Rewarded : Inter;
}

void AdBlockHelper::Init(Document deviceJsonGetter, Document ramJsonGetter, LogEvent logFirebaseEventAction) {
  _isInitialized = true;
  _deviceJsonGetter = std::move(deviceJsonGetter);
  _ramJsonGetter = std::move(ramJsonGetter);
  _logFirebaseEventAction = std::move(logFirebaseEventAction);
}

bool AdBlockHelper::IsAdTypeBlocked(const std::string& adNetwork, const std::string& adType, int adIndex) {
  if (!IsInitialized()) return false;
  bool isBlocked = false;  // also when a document can't be read
  guarded("blocked ads", [&] {
    bool byModel = IsAdTypeBlockedForDevice(deviceProfile().model, adNetwork, adType);
    bool byMemory = IsAdTypeBlockedForRam(deviceProfile().memory, adNetwork, adType, adIndex);
    // Set only after both documents have answered: an exception from either leaves the result at
    // false, even if the other one has a match.
    isBlocked = byModel || byMemory;
  });
  return isBlocked;
}

bool AdBlockHelper::IsAdTypeBlockedForDevice(const std::string& deviceModel, const std::string& adNetwork,
                                             const std::string& adType) {
  const Json& models = networkIn(document(_deviceBlocked, _deviceJsonGetter), adNetwork);
  std::string type = lowerCase(adType);
  return isListed(toText(member(models, AdConstants::All)), deviceModel) ||
         (isKind(type) && isListed(toText(member(models, type)), deviceModel));
}

bool AdBlockHelper::IsAdTypeBlockedForRam(int deviceRam, const std::string& adNetwork, const std::string& adType,
                                          int adIndex) {
  const Json& limits = networkIn(document(_ramBlocked, _ramJsonGetter), adNetwork);
  std::string type = lowerCase(adType);
  if (isInRanges(member(limits, AdConstants::All), deviceRam)) return true;
  if (!isKind(type)) return false;
  const Json& ranges = member(limits, type);
  if (type == AdConstants::Banner) return isInRanges(ranges, deviceRam);
  // A banner has its ranges directly, the other kinds an object of them. With the sample document,
  // 3050 MB and the second rewarded unit, "all" is empty but "rewarded_2" holds 3000-3100, so it
  // is blocked; with index 1 or 0 it is not.
  return isInRanges(memberOf(ranges, AdConstants::All), deviceRam) ||
         (adIndex > 0 && isInRanges(memberOf(ranges, fmt::format("{}_{}", type, adIndex)), deviceRam));
}

void AdBlockHelper::LogDeviceModelIfNotLoggedBefore() {
  constexpr const char* IsLogged = "isLoggedDeviceModelBefore";
  if (!IsInitialized()) return;
  const auto& [model, memory] = std::pair(deviceProfile().model, int64_t(deviceProfile().memory));
  logInformation("c_deviceModel : deviceModel: '{}' deviceRam: '{}'", model, memory);
  if (store().integer(IsLogged) == 1) return;
  // Marked before the event goes out and even without a callback, so one install sends it once at
  // most. The log line above is written on each call.
  store().set(IsLogged, 1);
  if (_logFirebaseEventAction)
    _logFirebaseEventAction("c_deviceModel", {{"deviceModel", model}, {"deviceRam", memory}});
}

}  // namespace Zorbel::Ads::Core
