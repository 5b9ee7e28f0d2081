#pragma once

#include <cstdio>
#include <memory>
#include <string>

#include "engine/data/json.h"

/// Lines of JSON in a file of the data folder, for developers to read. The local services write there what others would
/// send away.
class ReportFile {
 public:
  explicit ReportFile(std::string name) : _name(std::move(name)) {}
  void write(Json line);  ///< the time is added

 private:
  struct Close {
    void operator()(std::FILE* file) const { std::fclose(file); }
  };
  std::string _name;
  std::unique_ptr<std::FILE, Close> _file;
};
