#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "foundation/saved_value.h"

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
  /// The player wants to play. Whoever went on before the last queue was through sees first what is due now: else he
  /// who never rests would miss it for ever. Then `play` follows, unless he has met a page. False: he may go.
  bool hurryOn(std::function<void()> play);
  bool isPlayWanted() const;
  void forgetPlay();  ///< he has gone to another tab instead, or out of the game

 private:
  struct Run {
    std::deque<const char*> left;
    bool followsBroken = false;  ///< the player has not waited for the last one
    std::function<void()> play;  ///< what he wants to do after it...
    double playSince = 0;        ///< ...and when he has said so: whatever he presses later is the newer wish
    int pagesBefore = 0;         ///< he means it while no more than these have opened since the start
  };
  void next(std::shared_ptr<Run> run);
  static bool waitsForFinger(const Run& run);

  std::shared_ptr<Run> _run;  // the one at work; whoever goes on with an earlier one holds the last of it
  SavedValue<int> _wasBroken{"homeQueueBroken"};
};
