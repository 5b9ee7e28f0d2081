#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

/// What the home screen goes through when the player arrives: one check after the other, in an order that never
/// changes, at most one popup at a time. It only shows: whatever a level has brought is the player's before. A feature
/// adds its check under its name; a name without one is passed over.
class HomeQueues {
 public:
  using Next = std::function<void()>;
  /// Opens something and calls `next` once that has closed, or calls it at once.
  using Check = std::function<void(Next next)>;

  enum class Kind { Login, LevelFinish, ReturnHome };
  enum class When { Always, AfterFailure, AfterBreak };
  struct Step {
    const char* name;
    When when = When::Always;
  };
  static const std::vector<Step>& order(Kind kind);

  /// What stands behind each name (`home_checks.cpp`). Queues share those of the same name.
  static std::map<std::string, Check, std::less<>>& checks();

  /// The player arrives.
  void run(Kind kind, bool levelFailed = false);
  /// The home screen goes, or a purchase has earned the player his peace. What he has not seen comes when he arrives
  /// again; a popup that closes later leads nowhere.
  void stop();

 private:
  struct Run {
    Kind kind;
    std::deque<const char*> left;
  };
  void next(std::shared_ptr<Run> run);

  std::shared_ptr<Run> _run;  // the one at work; whoever goes on with an earlier one holds the last of it
  bool _wasBroken = false;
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
