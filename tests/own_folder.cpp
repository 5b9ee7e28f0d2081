#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/files/files.h"

namespace {

/// Whatever the game stores while it is tested goes into a folder that ends with the run.
class OwnFolder : public testing::Environment {
 public:
  void SetUp() override { setDataFolder(_folder); }
  void TearDown() override { std::filesystem::remove_all(_folder); }

 private:
  std::filesystem::path _folder =
      std::filesystem::temp_directory_path() / ("spindlewick-tests-" + std::to_string(getpid()));
};

[[maybe_unused]] auto* const ownFolder = testing::AddGlobalTestEnvironment(new OwnFolder);

}  // namespace
