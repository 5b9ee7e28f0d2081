#include "services/pack_delivery.h"

#include <filesystem>

#include "engine/data/bytes.h"
#include "engine/data/json.h"
#include "engine/files/files.h"
#include "engine/time/routine.h"
#include "services/device_profile.h"
#include "services/device_services.h"

const char* nameOf(PackStatus status) {
  static constexpr const char* Names[] = {"Pending", "Retrieving", "Available",      "Loading",
                                          "Loaded",  "Failed",     "WaitingForWifi", "RequiresUserConfirmation"};
  return Names[int(status)];
}
const char* nameOf(PackError error) {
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
  static LocalDeliverySettings settings;
  return settings;
}

namespace {

/// Copies one pack. Its list names every file with its size and fingerprint; the pack counts as delivered only when all
/// of them have arrived whole, which one last small file says.
Routine deliver(std::shared_ptr<PackRequest> request, std::string pack, std::shared_ptr<bool> wifiAllowed,
                std::shared_ptr<bool> confirmed) {
  auto finish = [request](PackStatus status, PackError error) {
    request->status = status;
    request->error = error;
    request->isDone = true;
  };
  co_await nextFrame();
  if (!deviceProfile().network) co_return finish(PackStatus::Failed, PackError::NetworkError);
  if (localDeliverySettings().waitsForWifi && deviceProfile().networkKind != "wifi") {
    request->status = PackStatus::WaitingForWifi;
    while (!*wifiAllowed) co_await nextFrame();
  }
  if (localDeliverySettings().asksConfirmation) {
    request->status = PackStatus::RequiresUserConfirmation;
    while (!*confirmed) co_await nextFrame();
  }
  request->status = PackStatus::Retrieving;

  const std::string source = localDeliverySettings().folder + "/" + pack, target = dataFolder() + "/packs/" + pack;
  Json list = parseJson(readFile(source + "/files.json").value_or(""));
  if (!list.is_object()) co_return finish(PackStatus::Failed, PackError::BundleUnavailable);
  std::error_code ignored;
  std::filesystem::remove(target + "/complete", ignored);
  size_t done = 0;
  for (auto& [file, about] : list.items()) {
    if (!deviceProfile().network) co_return finish(PackStatus::Failed, PackError::NetworkError);
    auto bytes = readFile(source + "/" + file);
    bool whole = bytes && int64_t(bytes->size()) == readInteger(about, "size") &&
                 std::to_string(fingerprint(*bytes)) == readText(about, "fingerprint");
    if (!whole) co_return finish(PackStatus::Failed, PackError::AssetBundleLoadingError);
    if (!writeFile(target + "/" + file, *bytes)) co_return finish(PackStatus::Failed, PackError::InsufficientStorage);
    request->progress = float(++done) / float(list.size());
    co_await nextFrame();
  }
  bool complete = writeFile(target + "/complete", "");
  finish(complete ? PackStatus::Available : PackStatus::Failed,
         complete ? PackError::NoError : PackError::InsufficientStorage);
}

class LocalDelivery final : public PackDelivery {
 public:
  std::shared_ptr<PackRequest> retrieve(const std::string& pack) override {
    auto request = std::make_shared<PackRequest>();
    _wifiAllowed = std::make_shared<bool>(false);
    _confirmed = std::make_shared<bool>(false);
    run(deliver(request, pack, _wifiAllowed, _confirmed));
    return request;
  }
  Task<PackDialogResult> showCellularDataConfirmation() override {
    return ask("Download the next levels over cellular data?", _wifiAllowed);
  }
  Task<PackDialogResult> showConfirmationDialog() override { return ask("Download the next levels now?", _confirmed); }

 private:
  Task<PackDialogResult> ask(const std::string& question, std::shared_ptr<bool> allowed) {
    Task<PackDialogResult> task;
    auto answer = [task, allowed](PackAnswer given) {
      *allowed = given == PackAnswer::Accepted;
      mainQueue().push([task, given] { task.set({PackError::NoError, given}); });
    };
    if (localDeliverySettings().answer) {
      answer(localDeliverySettings().answer());
    } else {
      deviceServices().showAlert("Spindlewick", question, {"Not now", "Download"}, [answer](int pressed) {
        answer(pressed == 1 ? PackAnswer::Accepted : PackAnswer::Denied);
      });
    }
    return task;
  }
  std::shared_ptr<bool> _wifiAllowed = std::make_shared<bool>(), _confirmed = std::make_shared<bool>();
};

std::unique_ptr<PackDelivery>& current() {
  static std::unique_ptr<PackDelivery> delivery = std::make_unique<LocalDelivery>();
  return delivery;
}

}  // namespace

PackDelivery& packDelivery() { return *current(); }
void usePackDelivery(std::unique_ptr<PackDelivery> delivery) {
  current() = delivery ? std::move(delivery) : std::make_unique<LocalDelivery>();
}
