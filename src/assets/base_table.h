#pragma once

#include "foundation/common_extension_methods.h"
#include "foundation/dic.h"
#include "foundation/logging.h"

/// A table in a configuration file of its own.
class BaseTableRoot {
 public:
  virtual ~BaseTableRoot() = default;
  std::string tableName;
  virtual void parse(const Json&) {}
  void LoadConfig();
};

struct BaseTableItem {
  int id = 0;
};

/// A table of rows in five sections: the default ones, those after a revive, and those of the three levels of help.
template <class T>
class BaseTable : public BaseTableRoot {
 public:
  using Section = Dic<int, T>;
  Section dic, reviveDic, dda1Dic, dda2Dic, dda3Dic;

  void parse(const Json& document) override {
    for (auto [section, name] : {std::pair(&dic, "common"),
                                 {&reviveDic, "revive"},
                                 {&dda1Dic, "dda1"},
                                 {&dda2Dic, "dda2"},
                                 {&dda3Dic, "dda3"}}) {
      *section = Section();
      ParseDic(*section, memberOf(document, name));
    }
  }

 private:
  void ParseDic(Section& section, const Json& array) {
    if (!array.is_array()) return;
    for (const Json& element : array) {
      auto row = readAs<T>(element);
      if (section.ContainsKey(row.id)) {
        Logging::LogError("表:" + tableName + "中存在相同id");
      } else {
        section.Add(row.id, std::move(row));
      }
    }
  }
};
