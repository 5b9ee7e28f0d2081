#pragma once

#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>

#include "engine/object/event.h"
#include "engine/time/routine.h"
#include "foundation/singleton.h"

enum class DownloadState { Idle, Running, Succeeded, Failed, Canceled };
enum class DownloadMode { Background, Foreground };

/// Why a download failed: its message and the kind that is reported.
class ODRException : public std::runtime_error {
 public:
  ODRException(const std::string& message, std::string errorType)
      : runtime_error(message), ErrorType(std::move(errorType)) {}
  std::string ErrorType;
};

/// One download, joined by everybody who wants the same thing. Who subscribes late still learns how it ended; a
/// subscription ends with the component that made it.
class DownloadTask : public std::enable_shared_from_this<DownloadTask> {
 public:
  using RoutineFactory = std::function<Routine(std::shared_ptr<DownloadTask>)>;

  /// Takes a callback off its list; a second time does nothing.
  class Subscription {
   public:
    explicit Subscription(std::function<void()> dispose) : _dispose(std::move(dispose)) {}

    // --- not called by this game, but open to whoever builds on it ---
    void Dispose() {
      if (auto dispose = std::exchange(_dispose, {})) dispose();
    }

   private:
    std::function<void()> _dispose;
  };
  using SubscriptionPointer = std::shared_ptr<Subscription>;

  DownloadTask(std::string key, RoutineFactory routineFactory, const Ref<Component>& runner);

  const std::string Key;
  DownloadState State = DownloadState::Idle;
  float Progress = 0;
  std::shared_ptr<const ODRException> Error;
  DownloadMode Mode = DownloadMode::Background;

  bool IsBackground() const { return Mode == DownloadMode::Background; }
  void SetMode(DownloadMode newMode);
  void StartIfNeeded();
  void ReportProgress(float value);
  void Succeed();
  void Fail(const std::exception& problem);
  void Cancel();

  SubscriptionPointer OnProgress(const Ref<Component>& owner, std::function<void(float)> cb);
  SubscriptionPointer OnError(const Ref<Component>& owner, std::function<void(const ODRException&)> cb);
  SubscriptionPointer OnComplete(const Ref<Component>& owner, std::function<void()> cb);
  SubscriptionPointer OnCancel(const Ref<Component>& owner, std::function<void()> cb);

 private:
  template <class... Arguments>
  SubscriptionPointer subscribe(Event<Arguments...>& list, const Ref<Component>& owner,
                                std::function<void(Arguments...)> cb);
  static Routine runDownload(std::shared_ptr<DownloadTask> task);
  bool _finished() const { return State > DownloadState::Running; }

  Event<float> _onProgress;
  Event<const ODRException&> _onError;
  Event<> _onComplete, _onCancel;
  RoutineFactory _routineFactory;
  Ref<Component> _runner;
  RoutineHandle _runningCo;
};

/// Keeps one task for each thing that is being fetched.
class DownloadManager : public SingletonPersistent<DownloadManager> {
 public:
  using TaskPointer = std::shared_ptr<DownloadTask>;
  TaskPointer StartOrAttach(const std::string& assetPackName, DownloadMode downloadMode);
  TaskPointer StartOrAttach(const std::string& key, DownloadTask::RoutineFactory routineFactory,
                            DownloadMode downloadMode);
  bool TryGetTask(const std::string& key, TaskPointer& task) const;
  void Cancel(const std::string& key);
  void ForgetIfFinished(const std::string& key);

 private:
  std::map<std::string, TaskPointer> _tasks;
};

struct Downloaders {
  /// Fetches a level pack. In the background it never asks the player anything.
  static DownloadTask::RoutineFactory PAD_AssetBundle(const std::string& assetPackName);
  /// Whether a model can be played without fetching its pack first. An older pack serves where the new one can't come.
  static bool IsAssetPackUpToDate(const std::string& assetPackName, const std::string& prefabName);

  // --- not called by this game, but open to whoever builds on it ---
  static DownloadTask::RoutineFactory SmartPack(const std::string& packOrTag) { return PAD_AssetBundle(packOrTag); }
  static DownloadTask::RoutineFactory Editor_InstantSuccess(const std::string& key, float simulateSeconds);
};

/// Versions of level models; nothing reads them yet.
class ProjectVersion {
 public:
  int app_version = 1;
  static ProjectVersion Create() { return {}; }
  static std::optional<ProjectVersion> Parse(const std::string& text);

  // --- not called by this game, but open to whoever builds on it ---
  std::string GetMd5(const std::string& prefabName) const;
  void UpdateMd5(const std::string& prefabName, const std::string& md5) { _levels[prefabName] = md5; }
  void SaveTo(const std::string& filePath) const;

 private:
  std::map<std::string, std::string> _levels;
};
