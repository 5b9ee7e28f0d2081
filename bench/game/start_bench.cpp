/*
 * Times the whole game program from spawning the process to its exit, once per iteration. Each
 * pass starts the executable, waits for it, and fails the benchmark if the exit status isn't zero
 * or the picture isn't there.
 */
#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <string>
#include <vector>

namespace {

/// The program from its first moment to the picture of its loading screen, the graphics driver's start included.
void loadingScreenIsThere(benchmark::State& state) {
  const std::string folder = (std::filesystem::temp_directory_path() / "spindlewick-bench-start").string();
  std::string program = PACKED_CONTENT "/../spindlewick", picture = folder + "/loading.png";
  std::string options[] = {program, "--data", folder, "--after", "0", "--picture", picture};
  // `posix_spawn` wants mutable pointers with a null at the end. They point into `options`, which
  // has to outlive the loop.
  std::vector<char*> arguments;
  for (std::string& option : options) arguments.push_back(option.data());
  arguments.push_back(nullptr);
  for (auto _ : state) {
    pid_t process = 0;
    int status = -1;
    if (posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments.data(), environ) == 0) {
      waitpid(process, &status, 0);
    }
    if (status != 0 || !std::filesystem::exists(picture)) return state.SkipWithError("the game did not start");
  }
  std::filesystem::remove_all(folder);
}
// The work is done in a child process, so this one's own processor time would miss it.
BENCHMARK(loadingScreenIsThere)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
