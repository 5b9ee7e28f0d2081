/*
 * Copies level packs from a local folder into the data folder, file by file, and leaves alone what
 * is there already and whole. `retrieve` starts the `deliver` routine and hands back a request
 * that the routine fills in as it goes; the two dialogs release its waits through flags that both
 * sides share. A marker written after the last file holds the fingerprint of the list that was
 * used, and `isCurrent` compares it with the list on offer. Clearing out comes after the marker,
 * since a delivery may still take files from packs that no longer list them.
 */
#include "services/pack_delivery.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include "engine/data/bytes.h"
#include "engine/data/json.h"
#include "engine/files/files.h"
#include "engine/lifetime/world_value.h"
#include "engine/time/routine.h"
#include "services/device_profile.h"
#include "services/device_services.h"
#include "services/system_form.h"

const char* nameOf(PackStatus status) {
  // Indexed by the enum's value, so the order has to follow `PackStatus` exactly.
  static constexpr const char* Names[] = {"Pending", "Retrieving", "Available",      "Loading",
                                          "Loaded",  "Failed",     "WaitingForWifi", "RequiresUserConfirmation"};
  return Names[int(status)];
}
const char* nameOf(PackError error) {
  // `PackError` has no values 5 and 6. The two empty names hold their places, so that
  // `InsufficientStorage`, which is 7, finds its name at index 7.
  static constexpr const char* Names[] = {"NoError",
                                          "AppUnavailable",
                                          "BundleUnavailable",
                                          "NetworkError",
                                          "AccessDenied",
                                          "",
                                          "",
                                          "InsufficientStorage",
                                          "AssetBundleLoadingError",
                                          "Canceled",
                                          "InternalError",
                                          "PlayStoreNotFound",
                                          "NetworkUnrestricted",
                                          "AppNotOwned",
                                          "ConfirmationNotRequired",
                                          "UnrecognizedInstallation"};
  return Names[int(error)];
}

LocalDeliverySettings& localDeliverySettings() {
  static DeviceValue<LocalDeliverySettings> settings;
  return settings;
}

namespace {

std::string offered(const std::string& pack) { return localDeliverySettings().folder + "/" + pack; }
// A list that can't be read becomes empty text, which `isCurrent` takes as nothing to compare
// with.
std::string listOf(const std::string& pack) { return readFile(offered(pack) + "/files.json").value_or(""); }

std::string deliveredPacks() { return dataFolder() + "/packs"; }
std::string delivered(const std::string& pack) { return deliveredPacks() + "/" + pack; }
/// Says that all files have arrived whole, and by which list.
std::string markerOf(const std::string& pack) { return delivered(pack) + "/complete"; }

std::vector<std::string> foldersIn(const std::string& place) {
  std::vector<std::string> names;
  // Given an error code, the iterator of a missing folder is simply empty instead of throwing, so
  // a device without packs yields no names.
  std::error_code ignored;
  for (const auto& entry : std::filesystem::directory_iterator(place, ignored)) {
    if (entry.is_directory()) names.push_back(entry.path().filename());
  }
  return names;
}

/// Whether the delivery has made this folder. The player may keep other things beside it, or behind a link.
bool isOurs(const std::string& pack) {
  return pack.starts_with(LevelPackPrefix) && !std::filesystem::is_symlink(delivered(pack));
}

/// Removes what no pack on offer lists any more, halves of files that a killed game left, and models that an update has
/// moved to another pack. Those only once they have arrived there: until then the old pack is the only one with them.
void removeNeedless() {
  // For each file, the packs on offer that list it.
  std::map<std::string, std::set<std::string>> packsOfFile;
  for (const std::string& pack : foldersIn(localDeliverySettings().folder)) {
    const Json list = parseJson(listOf(pack));
    for (const auto& [file, about] : list.items()) packsOfFile[file].insert(pack);
  }
  std::error_code ignored;
  for (const std::string& pack : foldersIn(deliveredPacks())) {
    if (!isOurs(pack)) continue;
    bool isEmpty = true;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(delivered(pack), ignored)) {
      const std::string file = std::filesystem::relative(entry.path(), delivered(pack));
      // Folders and the marker are passed over, so they don't keep a pack from counting as empty.
      if (!entry.is_regular_file() || file == "complete") continue;
      // A file that no pack lists gets an empty set, for which `all_of` is true, so it goes at
      // once. One that moved from pack 1 to pack 2 has only pack 2 as its owner, and stays in pack
      // 1 until pack 2 has a copy.
      const std::set<std::string>& owners = packsOfFile[file];
      auto hasIt = [&](const std::string& owner) { return std::filesystem::exists(delivered(owner) + "/" + file); };
      const bool isNeedless = !owners.contains(pack) && std::ranges::all_of(owners, hasIt);
      // `isEmpty` stands last so that the removal is still tried after an earlier file had to
      // stay.
      isEmpty = isNeedless && std::filesystem::remove(entry.path(), ignored) && isEmpty;
    }
    // A pack still on offer keeps its folder and marker, even with no other file left in it.
    if (isEmpty && !std::filesystem::exists(offered(pack))) std::filesystem::remove_all(delivered(pack), ignored);
  }
}

/// The same file in any pack that is there already.
template <class Test>
std::optional<std::string> findDelivered(const std::string& file, Test isWhole) {
  // The caller's test also hears of absent files, as an empty optional. A copy that fails it is
  // passed over and the search goes on in the next pack.
  for (const std::string& pack : foldersIn(deliveredPacks())) {
    if (auto bytes = readFile(delivered(pack) + "/" + file); isWhole(bytes)) return bytes;
  }
  return {};
}

/// A list names files of its own pack, never one elsewhere on the device.
bool staysInPack(const std::string& file) {
  // Normalising resolves detours first: "a/../b" becomes "b" and passes, "a/../../b" becomes
  // "../b" and is refused. The file name is tested before the rest because that rules out an empty
  // path, which has no first part to look at.
  const std::filesystem::path path = std::filesystem::path(file).lexically_normal();
  return path.has_filename() && path.is_relative() && *path.begin() != "..";
}

/// Copies what is new or damaged in one pack. Its list names every file with its size and fingerprint; the pack counts
/// as delivered only when all of them have arrived whole. An older one serves until then.
Routine deliver(std::shared_ptr<PackRequest> request, std::string pack, std::shared_ptr<bool> wifiAllowed,
                std::shared_ptr<bool> confirmed) {
  auto finish = [request](PackStatus status, PackError error) {
    request->status = status;
    request->error = error;
    request->isDone = true;
  };
  // Puts the checks on a later frame, so that `retrieve` can hand out the request while it is
  // still pending.
  co_await nextFrame();
  if (!deviceProfile().network) co_return finish(PackStatus::Failed, PackError::NetworkError);
  if (localDeliverySettings().waitsForWifi && deviceProfile().networkKind != "wifi") {
    // A denial leaves the flag false and the routine waiting here; a later dialog may still
    // release it.
    request->status = PackStatus::WaitingForWifi;
    while (!*wifiAllowed) co_await nextFrame();
  }
  if (localDeliverySettings().asksConfirmation) {
    request->status = PackStatus::RequiresUserConfirmation;
    while (!*confirmed) co_await nextFrame();
  }
  request->status = PackStatus::Retrieving;

  // The text is kept beside the parsed list because the marker takes its fingerprint. Should the
  // list on offer change during the copying, the marker still speaks for this one and `isCurrent`
  // says no.
  const std::string listed = listOf(pack);
  const Json list = parseJson(listed);
  if (!list.is_object()) co_return finish(PackStatus::Failed, PackError::BundleUnavailable);
  size_t done = 0;
  for (const auto& [file, about] : list.items()) {
    if (!staysInPack(file)) co_return finish(PackStatus::Failed, PackError::BundleUnavailable);
    // The fingerprint is compared as decimal text, and only once the size fits.
    auto isWhole = [&about](const std::optional<std::string>& bytes) {
      return bytes && int64_t(bytes->size()) == readInteger(about, "size") &&
             std::to_string(fingerprint(*bytes)) == readText(about, "fingerprint");
    };
    // Counts the files begun before this one: with four files it shows 0, 0.25, 0.5 and 0.75, and
    // never 1. Completion is told by `isDone`.
    request->progress = float(done++) / float(list.size());
    const std::string target = delivered(pack) + "/" + file;
    // Whole files cost no frame of their own, and a delivery that failed halfway goes on from what
    // it had already written.
    if (isWhole(readFile(target))) continue;
    co_await nextFrame();
    // Asked again before each copy, as the network may go away between frames.
    if (!deviceProfile().network) co_return finish(PackStatus::Failed, PackError::NetworkError);
    auto bytes = findDelivered(file, isWhole);
    if (!bytes) bytes = readFile(offered(pack) + "/" + file);
    if (!isWhole(bytes)) co_return finish(PackStatus::Failed, PackError::AssetBundleLoadingError);
    if (!writeFile(target, *bytes)) co_return finish(PackStatus::Failed, PackError::InsufficientStorage);
  }
  // Written last: a delivery that stops earlier leaves the old marker, or none, and so doesn't
  // pass for the new list.
  bool complete = writeFile(markerOf(pack), std::to_string(fingerprint(listed)));
  if (complete) removeNeedless();
  finish(complete ? PackStatus::Available : PackStatus::Failed,
         complete ? PackError::NoError : PackError::InsufficientStorage);
}

// The two flags are shared with the running routine: `ask` writes them and `deliver` polls them.
class LocalDelivery final : public PackDelivery {
 public:
  std::shared_ptr<PackRequest> retrieve(const std::string& pack) override {
    auto request = std::make_shared<PackRequest>();
    // Each delivery gets flags of its own that start as false, so a yes to an earlier one doesn't
    // count for it. The dialogs speak to the latest delivery.
    _wifiAllowed = std::make_shared<bool>(false);
    _confirmed = std::make_shared<bool>(false);
    run(deliver(request, pack, _wifiAllowed, _confirmed));
    return request;
  }
  bool isCurrent(const std::string& pack) override {
    // Without a network the list counts as empty and the pack as current. With a list, a pack that
    // has no marker is not current.
    std::string list = deviceProfile().network ? listOf(pack) : "";
    return list.empty() || readFile(markerOf(pack)) == std::to_string(fingerprint(list));
  }
  void distrust(const std::string& pack, const std::string& file) override {
    std::error_code ignored;
    std::filesystem::remove(delivered(pack) + "/" + file, ignored);
    // The word can't equal a fingerprint, which is a decimal number, so `isCurrent` turns false
    // and the next `retrieve` replaces the missing file. The marker itself stays, and none is made
    // for a pack that had none.
    if (std::filesystem::exists(markerOf(pack))) writeFile(markerOf(pack), "damaged");
  }
  Task<PackDialogResult> showCellularDataConfirmation() override { return ask("system_download_mobile", _wifiAllowed); }
  Task<PackDialogResult> showConfirmationDialog() override { return ask("system_download_now", _confirmed); }

 private:
  Task<PackDialogResult> ask(const char* question, std::shared_ptr<bool> allowed) {
    Task<PackDialogResult> task;
    // The flag changes at once, but the task ends through the main queue. A scripted answer comes
    // before `ask` has even returned, and the caller gets to hold the task first this way too.
    auto answer = [task, allowed](PackAnswer given) {
      *allowed = given == PackAnswer::Accepted;
      mainQueue().push([task, given] { task.set({PackError::NoError, given}); });
    };
    if (localDeliverySettings().answer) {
      answer(localDeliverySettings().answer());
    } else {
      // Buttons count from 0, so 1 is the yes; whatever else comes back is a denial.
      deviceServices().showAlert(
          "Spindlewick", systemWords(question),
          {systemWords("system_download_later"), systemWords("system_download_yes")},
          [answer](int pressed) { answer(pressed == 1 ? PackAnswer::Accepted : PackAnswer::Denied); });
    }
    return task;
  }
  // Made here already so that a dialog shown before the first `retrieve` has flags to write to.
  std::shared_ptr<bool> _wifiAllowed = std::make_shared<bool>(), _confirmed = std::make_shared<bool>();
};

ServiceSlot<PackDelivery> current(&makeLocal<PackDelivery, LocalDelivery>);

}  // namespace

PackDelivery& packDelivery() { return *current; }
void usePackDelivery(std::unique_ptr<PackDelivery> delivery) { current = std::move(delivery); }
