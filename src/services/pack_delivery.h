#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/time/task.h"

enum class PackStatus {
  Pending,
  Retrieving,
  Available,
  Loading,
  Loaded,
  Failed,
  WaitingForWifi,
  RequiresUserConfirmation
};
enum class PackError {
  NoError = 0,
  AppUnavailable = 1,
  BundleUnavailable = 2,
  NetworkError = 3,
  AccessDenied = 4,
  InsufficientStorage = 7,
  AssetBundleLoadingError = 8,
  Canceled = 9,
  InternalError = 10,
  PlayStoreNotFound = 11,
  NetworkUnrestricted = 12,
  AppNotOwned = 13,
  ConfirmationNotRequired = 14,
  UnrecognizedInstallation = 15
};
const char* nameOf(PackStatus status);
const char* nameOf(PackError error);

enum class PackAnswer { Unknown, Accepted, Denied };
struct PackDialogResult {
  PackError error = PackError::NoError;
  PackAnswer answer = PackAnswer::Unknown;
};

/// A running delivery, asked each frame.
struct PackRequest {
  bool isDone = false;
  PackStatus status = PackStatus::Pending;
  PackError error = PackError::NoError;
  float progress = 0;
};

/// All level packs are named so, with a number behind it.
inline constexpr const char* LevelPackPrefix = "levels_ap_";

/// Brings level packs onto the device.
class PackDelivery {
 public:
  virtual ~PackDelivery() = default;
  /// Also brings a delivered pack up to date. May throw when the request can't even begin.
  virtual std::shared_ptr<PackRequest> retrieve(const std::string& pack) = 0;
  /// Whether a delivered pack is the one on offer. True as well while nobody can tell: then the old one serves.
  virtual bool isCurrent(const std::string& pack) = 0;
  /// A file of the pack turned out damaged: it is gone, and the pack no longer the one on offer. The others serve on.
  virtual void distrust(const std::string& pack, const std::string& file) = 0;
  virtual Task<PackDialogResult> showCellularDataConfirmation() = 0;
  virtual Task<PackDialogResult> showConfirmationDialog() = 0;
};
PackDelivery& packDelivery();
void usePackDelivery(std::unique_ptr<PackDelivery> delivery);

/// How the local delivery behaves: it copies packs from a folder, a file a frame, and checks every file. What lies in
/// another delivered pack already is taken from there. Both
/// confirmations can be switched on; `answer` is asked in the player's place where there is no window.
struct LocalDeliverySettings {
  std::string folder;
  bool waitsForWifi = false, asksConfirmation = false;
  std::function<PackAnswer()> answer;
};
LocalDeliverySettings& localDeliverySettings();
