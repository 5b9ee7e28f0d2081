#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/files/files.h"

namespace {

/// Whatever a test stores goes into an empty folder of its own, which ends with it. A death test of the style
/// "threadsafe" runs without it, in the current folder.
class OwnFolder : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override { setDataFolder(_folder); }
  void OnTestEnd(const testing::TestInfo&) override { std::filesystem::remove_all(_folder); }

  const std::filesystem::path _folder =
      std::filesystem::temp_directory_path() / ("spindlewick-tests-" + std::to_string(getpid()));
};

[[maybe_unused]] const bool listening = (testing::UnitTest::GetInstance()->listeners().Append(new OwnFolder), true);

}  // namespace
