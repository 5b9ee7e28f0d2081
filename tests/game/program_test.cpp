/*
 * Starts the built program as a process of its own, from a shell, and judges it by its exit code
 * and by what it prints. runProgram makes the command, gathers the output and hands back an
 * Ending; the tests prepare the data folder beforehand, and the second one looks at what is left
 * in it.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdio>
#include <filesystem>

#include "engine/files/files.h"
#include "engine/store/store.h"

namespace {

struct Ending {
  // -1 stays when the pipe can't be opened, and equals none of the codes that are expected.
  int code = -1;
  std::string said;
};

/// The program on a machine without a display.
Ending runProgram(const std::string& options) {
  // A leak report at the end would change the exit code that is compared, so it is switched off. A
  // program that hangs is ended after 60 seconds, and its code is then 124. 2>&1 joins both
  // streams, so a message is found whichever it went to.
  std::string command =
      "env -u DISPLAY -u WAYLAND_DISPLAY -u SDL_VIDEODRIVER ASAN_OPTIONS=detect_leaks=0 timeout 60 '" +
      std::string(PACKED_CONTENT) + "/../spindlewick' " + options + " 2>&1";
  Ending ending;
  FILE* output = popen(command.c_str(), "r");
  if (!output) return ending;
  char part[256];
  while (size_t size = fread(part, 1, sizeof part, output)) ending.said.append(part, size);
  ending.code = WEXITSTATUS(pclose(output));
  return ending;
}

TEST(Program, SaysWhatIsWrongAndEnds) {
  const std::string free = dataFolder() + "/free", taken = dataFolder() + "/taken";
  ASSERT_TRUE(writeFile(taken + "/note", ""));
  Store other;
  // The store stays open through the loop, so that the program finds this folder in use. The note
  // is a plain file, so no folder can be made below it.
  other.open(taken + "/progress.db");
  struct {
    std::string options;
    int code;
    const char* said;
  } const cases[] = {
      {"--help", 0, "--picture FILE"},
      {"--colour red", 2, "'--colour'"},
      {"--data", 2, "'--data'"},
      {"--after x", 2, "--after can't be \"x\""},
      {"--level 0", 2, "--level can't be \"0\""},
      {"--size 720", 2, "--size can't be \"720\""},
      {"--size 720x1280px", 2, "--size can't be \"720x1280px\""},
      {"picture.png", 2, "\"picture.png\" is no option"},
      {"--data " + free, 1, "There is no display"},
      {"--data " + taken, 1, "Another game already runs on this data folder."},
      {"--data " + taken + "/note/below", 1, "can't be made"},
      {"--data " + free + " --device " + taken + "/note", 1, "There is no device profile"},
      {"--data " + free + " --content " + taken + " --picture " + free + "/picture.png", 1, "There is no content"},
      {"--data " + free + " --after 0 --picture " + taken + "/note/picture.png", 1, "There is no picture"},
  };
  for (const auto& [options, code, said] : cases) {
    Ending ending = runProgram(options);
    EXPECT_EQ(ending.code, code) << options << ": " << ending.said;
    EXPECT_NE(ending.said.find(said), std::string::npos) << options << ": " << ending.said;
  }
}

TEST(Program, ATriedLevelLeavesThePlayersFolderAsItIs) {
  const std::string folder = dataFolder() + "/player";
  const Ending ending =
      runProgram("--data " + folder + " --level 2 --after 2 --picture " + dataFolder() + "/picture.png");
  EXPECT_EQ(ending.code, 0) << ending.said;
  std::vector<std::string> left;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) left.push_back(entry.path().filename());
  EXPECT_EQ(left, std::vector<std::string>{"tried_levels"});
}

}  // namespace
