#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

/// What the home screen goes through when the player arrives: one check after the other, in an order that never
/// changes, at most one popup at a time. A feature adds its check under its name; a name without one is passed over.
class HomeQueues {
 public:
  using Next = std::function<void()>;
  /// Opens something and calls `next` once that has closed, or calls it at once.
  using Check = std::function<void(Next next)>;

  enum class Kind { Login, LevelFinish, ReturnHome };
  struct Step {
    const char* name;
    bool onlyAfterFailure = false;
  };
  static const std::vector<Step>& order(Kind kind);

  /// What stands behind each name (`home_checks.cpp`). Queues share those of the same name.
  static std::map<std::string, Check, std::less<>>& checks();

  /// Starts anew; what is left of an earlier run of the same queue is dropped.
  void run(Kind kind, bool levelFailed = false);
  /// A purchase ends a queue on the spot.
  void clear(Kind kind) { queue(kind).clear(); }
  bool isRunning(Kind kind) { return !queue(kind).empty(); }

  int levelFinishKey = 0;  ///< keys won in the level just finished

 private:
  std::deque<std::string>& queue(Kind kind) { return _queues[size_t(kind)]; }
  void next(Kind kind);
  void end(Kind kind);
  std::deque<std::string> _queues[3];
};

/// Event icons that show what a level has brought, all at once. The queue goes on when the last one has reported.
class EntranceAnimations {
 public:
  explicit EntranceAnimations(std::function<void()> finished) : _finished(std::move(finished)) {}
  /// Counts first and asks the icon then: it may answer inside the call. `ended` runs once.
  static void play(const std::shared_ptr<EntranceAnimations>& all, int activityId, int doubleRewardFactor, float delay,
                   std::function<void()> ended);
  /// Call it after the last `play`: without any, the queue goes on at once.
  static void wait(const std::shared_ptr<EntranceAnimations>& all);

 private:
  void onOtherActivityFinishCollect();
  int otherActivityNum = 1;  // one for whoever still adds
  std::function<void()> _finished;
};
