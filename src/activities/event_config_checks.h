#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/data/json.h"

/// What the tables of timed events have to hold for their rules to work. A week's new event is a few lines; whatever is
/// wrong with them is named before anybody meets it.
struct EventConfigChecks {
  const std::map<std::string, Json>& tables;  ///< by file
  void run(std::vector<std::string>& problems) const;
};

/// One entry while it is checked: each kind of event looks after what its own rules rely on.
class EventEntryCheck {
 public:
  EventEntryCheck(const std::map<std::string, Json>& tables, std::vector<std::string>& problems, std::string file,
                  const Json& entry);

  const Json& entry;
  void require(bool holds, const std::string& rule) const;
  const Json& table(const std::string& name) const;
  /// The list of a name such as win_streak_tiers_1, which lies in the file without its last part.
  const Json& listOf(const std::string& name) const { return memberOf(table(name.substr(0, name.rfind('_'))), name); }
  /// A window is looked for in the week or month of the moment only, so it has to end there.
  void requireWindows(bool monthly = false) const;
  void requireGifts(const Json& row, const std::string& what) const;
  /// Strictly ascending by one member.
  static bool ascends(const Json& rows, const char* member, int64_t above);

 private:
  const std::map<std::string, Json>& _tables;
  std::vector<std::string>& _problems;
  std::string _file, _name;
};
