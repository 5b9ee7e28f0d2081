#pragma once

#include <string>

/// An event's records in the store. The run at hand stands under the event's own key, where it is read and written.
///
/// A phone's clock can be wrong, for a start or for a day. So a record belongs to its run: one that lies ahead waits
/// beside the one at hand, untouched, until its time has come. And one that the clock has ended is kept a while: should
/// the clock go back, the player finds it as it was.
struct SavedRuns {
  /// Puts the run of this moment under the key, or one whose time has passed unseen. False when there is none.
  static bool bringUp(const std::string& key);
  /// The run at hand is over for the player, and the next may begin.
  static void leave(const std::string& key);
};
