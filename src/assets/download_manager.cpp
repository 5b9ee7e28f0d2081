/*
 * Runs each fetch as one shared task and tells its subscribers how it goes and ends. StartOrAttach
 * finds or makes the task for a key, sets its mode and starts the routine that its factory makes.
 * That routine reports progress; its normal return becomes Succeed, and an exception becomes Fail.
 * A finished state is final, so StartOrAttach puts a new task in place of a failed or cancelled
 * one. The code also judges whether a level can do without a fetch, and reads and writes level
 * versions.
 */
#include "assets/download_manager.h"

#include <filesystem>

#include "assets/asset_packs.h"
#include "assets/res_manager.h"
#include "engine/files/files.h"
#include "engine/format/format.h"
#include "engine/time/clock.h"
#include "foundation/device_helper.h"
#include "services/pack_delivery.h"

DownloadTask::DownloadTask(std::string key, RoutineFactory routineFactory, const Ref<Component>& runner)
    : Key(std::move(key)), _routineFactory(std::move(routineFactory)), _runner(runner) {}

void DownloadTask::SetMode(DownloadMode newMode) {
  // The mode only rises. A background fetch that a foreground caller joins may ask the player from
  // then on, and a later background caller doesn't undo that.
  if (Mode != DownloadMode::Foreground) Mode = newMode;
}

void DownloadTask::StartIfNeeded() {
  if (State != DownloadState::Idle) return;
  // Set before the routine starts, so that a second call returns above and an end reached during
  // the start isn't overwritten.
  State = DownloadState::Running;
  _runningCo = run(_runner, runDownload(shared_from_this()));
}

// Static, with the task as a parameter: the coroutine holds its own share, so the task lives until
// the routine has ended.
Routine DownloadTask::runDownload(std::shared_ptr<DownloadTask> task) {
  try {
    co_await task->_routineFactory(task);
    task->Succeed();
  } catch (const std::exception& problem) {
    task->Fail(problem);
  }
}

void DownloadTask::ReportProgress(float value) {
  // Late reports are dropped, so progress can't change after the end has been announced.
  if (_finished()) return;
  Progress = std::clamp(value, 0.0f, 1.0f);
  _onProgress(Progress);
}

void DownloadTask::Succeed() {
  if (_finished()) return;
  // The state changes before the callbacks run: one that calls Cancel or Fail has no effect, and
  // one that subscribes is answered at once.
  State = DownloadState::Succeeded;
  Progress = 1;
  _onProgress(1);
  _onComplete();
}

void DownloadTask::Fail(const std::exception& problem) {
  if (_finished()) return;
  auto* known = dynamic_cast<const ODRException*>(&problem);
  // Copied, because the caught exception ends with its handler while Error must serve late
  // subscribers. Other exceptions keep their message and get the type "Unknown".
  Error = std::make_shared<const ODRException>(known ? *known : ODRException(problem.what(), "Unknown"));
  State = DownloadState::Failed;
  _onError(*Error);
}

void DownloadTask::Cancel() {
  if (_finished()) return;
  State = DownloadState::Canceled;
  // fetchPack calls Cancel from inside this very routine, so it must wait for a frame afterwards
  // to be stopped.
  _runningCo.stop();
  _onCancel();
}

template <class... Arguments>
DownloadTask::SubscriptionPointer DownloadTask::subscribe(Event<Arguments...>& list, const Ref<Component>& owner,
                                                          std::function<void(Arguments...)> cb) {
  // Remembered now, since later an empty owner could mean either that none was given or that it is
  // gone. Without an owner the callback keeps being called; with one it falls silent when the
  // owner goes.
  const bool owned = bool(owner);
  auto id = list.add([owner, owned, cb = std::move(cb)](Arguments... arguments) {
    if (!owned || owner) cb(arguments...);
  });
  // The list is a member of the task, so it may be touched only while the task lives. Dropping the
  // subscription removes nothing; that takes Dispose.
  return std::make_shared<Subscription>([self = weak_from_this(), &list, id] {
    if (auto living = self.lock()) list.remove(id);
  });
}

DownloadTask::SubscriptionPointer DownloadTask::OnProgress(const Ref<Component>& owner, std::function<void(float)> cb) {
  auto subscription = subscribe<float>(_onProgress, owner, cb);
  // A new subscriber gets the present value at once, for instance 0.4 when joining midway, and
  // doesn't wait for the next report. After success or failure it gets none.
  if (State != DownloadState::Succeeded && State != DownloadState::Failed) cb(Progress);
  return subscription;
}
DownloadTask::SubscriptionPointer DownloadTask::OnError(const Ref<Component>& owner,
                                                        std::function<void(const ODRException&)> cb) {
  auto subscription = subscribe<const ODRException&>(_onError, owner, cb);
  // The event has already passed in this state, so calling directly doesn't report the error
  // twice.
  if (State == DownloadState::Failed) cb(*Error);
  return subscription;
}
DownloadTask::SubscriptionPointer DownloadTask::OnComplete(const Ref<Component>& owner, std::function<void()> cb) {
  auto subscription = subscribe<>(_onComplete, owner, cb);
  if (State == DownloadState::Succeeded) cb();
  return subscription;
}
DownloadTask::SubscriptionPointer DownloadTask::OnCancel(const Ref<Component>& owner, std::function<void()> cb) {
  auto subscription = subscribe<>(_onCancel, owner, cb);
  if (State == DownloadState::Canceled) cb();
  return subscription;
}

// --- the manager ---

DownloadManager::TaskPointer DownloadManager::StartOrAttach(const std::string& assetPackName,
                                                            DownloadMode downloadMode) {
  return StartOrAttach(assetPackName, Downloaders::PAD_AssetBundle(assetPackName), downloadMode);
}

DownloadManager::TaskPointer DownloadManager::StartOrAttach(const std::string& key,
                                                            DownloadTask::RoutineFactory routineFactory,
                                                            DownloadMode downloadMode) {
  if (key.empty()) throw std::invalid_argument("key is null or empty");
  TaskPointer& task = _tasks[key];
  // A succeeded task is joined too, and its subscribers hear of the success at once. To fetch the
  // pack again, ForgetIfFinished must drop the task first.
  bool joins = task && (task->State == DownloadState::Running || task->State == DownloadState::Succeeded);
  if (!joins) task = std::make_shared<DownloadTask>(key, std::move(routineFactory), Ref<Component>(this));
  // Own share of the task: the reference into the map would dangle if the start led to the key
  // being erased.
  TaskPointer result = task;
  result->SetMode(downloadMode);
  result->StartIfNeeded();
  return result;
}

bool DownloadManager::TryGetTask(const std::string& key, TaskPointer& task) const {
  auto found = _tasks.find(key);
  task = found == _tasks.end() ? nullptr : found->second;
  return task != nullptr;
}

void DownloadManager::Cancel(const std::string& key) {
  TaskPointer task;
  if (!TryGetTask(key, task)) return;
  // Does nothing to a finished task, but the entry is erased in either case, so the next
  // StartOrAttach begins anew.
  task->Cancel();
  _tasks.erase(key);
}

void DownloadManager::ForgetIfFinished(const std::string& key) {
  TaskPointer task;
  // Relies on the order of DownloadState, where the three final states come after Running.
  if (TryGetTask(key, task) && task->State > DownloadState::Running) _tasks.erase(key);
}

// --- downloads ---

namespace {

/// Asks the player, once a download; whatever is not a yes ends it.
Routine askPlayer(Task<PackDialogResult> dialog, std::string failure, std::string refusal, std::string refusalType) {
  // Either exception passes through fetchPack to runDownload and fails the task. A broken dialog
  // is reported under the name of its error, a refusal under the type given.
  PackDialogResult result = co_await dialog;
  if (result.error != PackError::NoError)
    throw ODRException(format(failure, nameOf(result.error)), nameOf(result.error));
  if (result.answer != PackAnswer::Accepted) throw ODRException(refusal, refusalType);
}

constexpr double LongestSilence = 15;  // seconds; then the request has been forgotten somewhere

// Parameters are taken by value, since a coroutine outlives the call and references could dangle
// after the first wait.
Routine fetchPack(std::shared_ptr<DownloadTask> task, std::string pack) {
  std::shared_ptr<PackRequest> request;
  try {
    request = packDelivery().retrieve(pack);
  } catch (const std::exception& problem) {
    throw ODRException(std::string("[PAD] 启动 Asset Pack 请求失败: ") + problem.what(), "InitError");
  }
  bool askedForData = false, askedForConfirmation = false;
  std::pair lastNews(request->status, request->progress);
  double silence = 0;
  while (!request->isDone) {
    std::pair news(request->status, request->progress);
    // Any change of status or progress sets the silence back to 0. With frames of 0.5 seconds, 30
    // unchanged ones make 15 and still pass; the next one throws. The loop stands still while a
    // dialog is awaited, so the player's thinking time isn't counted.
    silence = std::exchange(lastNews, news) == news ? silence + gameClock().unscaledFrameTime() : 0;
    if (silence > LongestSilence)
      throw ODRException(format("[PAD] Asset Pack 没有进展: pack={0}, Status={1}", pack, nameOf(request->status)),
                         "TimeOut");
    task->ReportProgress(request->progress);
    bool needsData = request->status == PackStatus::WaitingForWifi;
    bool needsConfirmation = request->status == PackStatus::RequiresUserConfirmation;
    // Read anew each frame, so a task raised to the foreground in the meantime goes on to the
    // dialogs instead of being cancelled.
    if (task->IsBackground() && (needsData || needsConfirmation)) {
      task->Cancel();
      // The exchange sets the flag on the first visit, so the dialog isn't shown again while the
      // status stays the same after a yes.
      co_await nextFrame();  // the cancelled task is stopped here
    } else if (needsData && !std::exchange(askedForData, true)) {
      co_await askPlayer(packDelivery().showCellularDataConfirmation(), "[PAD] 蜂窝数据确认对话框错误: {0}",
                         "[PAD] 用户拒绝使用蜂窝数据下载。", "CellularDataDenied");
    } else if (needsConfirmation && !std::exchange(askedForConfirmation, true)) {
      co_await askPlayer(packDelivery().showConfirmationDialog(), "[PAD] 确认对话框错误: {0}",
                         "[PAD] 用户拒绝继续下载/更新资源。", "UserDenied");
    }
    co_await nextFrame();
  }
  // Being done isn't enough: only an available pack without an error lets the routine return,
  // which runDownload takes as success.
  if (request->error == PackError::NoError && request->status == PackStatus::Available) co_return;
  throw ODRException(format("[PAD] Asset Pack 不可用: pack={0}, Status={1}, Error={2}", pack, nameOf(request->status),
                            nameOf(request->error)),
                     nameOf(request->error));
}

Routine pretendDownload(std::shared_ptr<DownloadTask> task, float simulateSeconds) {
  // With 2 seconds, half a second reports 0.25. At 0 seconds the loop is skipped, so nothing is
  // divided by zero; an overshoot is clamped by ReportProgress.
  for (float time = 0; time < simulateSeconds;) {
    time += float(gameClock().unscaledFrameTime());
    task->ReportProgress(time / simulateSeconds);
    co_await nextFrame();
  }
  task->ReportProgress(1);
}

}  // namespace

DownloadTask::RoutineFactory Downloaders::PAD_AssetBundle(const std::string& assetPackName) {
  // The name is captured by value, because the factory is kept in the task and called after this
  // function has returned.
  return [assetPackName](std::shared_ptr<DownloadTask> task) { return fetchPack(std::move(task), assetPackName); };
}
DownloadTask::RoutineFactory Downloaders::Editor_InstantSuccess(const std::string&, float simulateSeconds) {
  return [simulateSeconds](std::shared_ptr<DownloadTask> task) {
    return pretendDownload(std::move(task), simulateSeconds);
  };
}
bool Downloaders::IsAssetPackUpToDate(const std::string& assetPackName, const std::string& prefabName) {
  // Without a delivered copy of the level nothing else counts: it must be fetched.
  if (AssetPackMan::PackThatHolds(ResManager::LevelPath(prefabName), assetPackName).empty()) return false;
  DownloadManager::TaskPointer task;
  // After a failed fetch the delivered copy will do, even if it isn't current. This holds while
  // the failed task is kept; a cancelled one doesn't count.
  bool failed = DownloadManager::Instance()->TryGetTask(assetPackName, task) && task->State == DownloadState::Failed;
  return failed || packDelivery().isCurrent(assetPackName);
}

// --- versions ---

std::optional<ProjectVersion> ProjectVersion::Parse(const std::string& text) {
  Json json = parseJson(text);
  if (json.is_discarded()) return {};
  ProjectVersion version;
  // A text without app_version counts as version 1.
  version.app_version = int(readInteger(json, "app_version", 1));
  readValue(memberOf(memberOf(json, "fileList"), "levels"), version._levels);
  return version;
}
std::string ProjectVersion::GetMd5(const std::string& prefabName) const {
  auto found = _levels.find(prefabName);
  return found == _levels.end() ? "" : found->second;
}
void ProjectVersion::SaveTo(const std::string& filePath) const {
  // Writes the same nesting that Parse reads, so the two must be changed together.
  writeFile(filePath, writeJson({{"app_version", app_version}, {"fileList", {{"levels", writeValue(_levels)}}}}));
}
