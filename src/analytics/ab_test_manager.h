#pragma once

#include <map>
#include <string>

#include "analytics/firebase_manager.h"

/// Which variant of a trial this player has: "a" when none was chosen.
class ABTestManager : public Singleton<ABTestManager> {
 public:
  enum class ABTestGroup { test_difficult = 3 };

  /// What the remote settings say of the trials where their source says nothing.
  static RemoteValues getDefaultGroup() { return {{"test_difficult", "0"}}; }

  void setABGroup(ABTestGroup group, int groupVer) {
    const char* letter = groupVer == 1 ? "b" : groupVer == 2 ? "c" : groupVer == 3 ? "d" : "a";
    groupMap[group] = letter;
    FirebaseManager::Instance().setABTestGroup(int(group), letter);
  }
  void setABGroup(const std::string& group, int64_t groupVer) {
    if (group == "test_difficult") setABGroup(ABTestGroup::test_difficult, int(groupVer));
  }

  // --- not called by this game, but open to whoever builds on it ---
  std::string getGroup(ABTestGroup group) const {
    auto found = groupMap.find(group);
    return found == groupMap.end() ? "a" : found->second;
  }

 private:
  std::map<ABTestGroup, std::string> groupMap;
};
