// The game in a window of its own.

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string_view>

#include "engine/drawing/backend.h"
#include "engine/files/files.h"
#include "engine/frame/frame.h"
#include "engine/input/input.h"
#include "engine/picture/draw_frame.h"
#include "engine/sound/audio.h"
#include "engine/sound/device.h"
#include "engine/store/store.h"
#include "engine/system_screen/system_screen.h"
#include "engine/time/clock.h"
#include "engine/window/window.h"
#include "foundation/event_manager.h"
#include "game/damaged_content.h"
#include "game/game.h"
#include "game/try_level.h"
#include "services/device_profile.h"
#include "tools/debug_overlays.h"

namespace {

constexpr const char* Help = R"(Usage: spindlewick [OPTION]...
  --size WIDTHxHEIGHT  the window's shape, as 720x1280 (the default), 768x1024 or 1080x2400
  --data FOLDER        where the player's progress is kept
  --content FOLDER     the packed content; by default beside the program
  --device FILE        a device profile: language, region, network, memory... Without one, a window asks the system
                       for its language and region
  --picture FILE       run without a window, write a picture and end
  --after SECONDS      when the picture is taken; by default after 3
  --level NUMBER       goes straight into that level, with a player of its own who is forgotten afterwards
  --help               this text
)";
#ifdef FOR_PLAYERS
constexpr const char* DeveloperHelp = nullptr;
#else
constexpr const char* DeveloperHelp =
    "  --developer          shows the frame rate; a tap on it opens the developers' panel\n";
#endif

void showHelp(std::FILE* place) {
  std::fputs(Help, place);
  if (DeveloperHelp) std::fputs(DeveloperHelp, place);
}

struct Options {
  glm::ivec2 size{720, 1280};
  std::string data, content, device, picture;
  double after = 3;
  int level = 0;
  bool developer = false;
};

std::string usualDataFolder() {
  if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder) return std::string(folder) + "/spindlewick";
  const char* home = std::getenv("HOME");
  return std::string(home ? home : ".") + "/.local/share/spindlewick";
}

/// Beside the program itself, however it was started: never in whatever folder the player is in.
std::string usualContentFolder() {
  std::error_code none;
  return std::filesystem::read_symlink("/proc/self/exe", none).parent_path() / "content";
}

bool read(int count, char** arguments, Options& options) {
  options.data = usualDataFolder();
  options.content = usualContentFolder();
  const std::pair<std::string_view, std::string*> texts[] = {{"--data", &options.data},
                                                             {"--content", &options.content},
                                                             {"--device", &options.device},
                                                             {"--picture", &options.picture}};
  for (int i = 1; i < count; ++i) {
    std::string_view name = arguments[i];
    if (DeveloperHelp && name == "--developer") {
      options.developer = true;
      continue;
    }
    if (++i == count) return false;
    const char* value = arguments[i];
    auto text = std::ranges::find(texts, name, &std::pair<std::string_view, std::string*>::first);
    if (text != std::end(texts)) {
      *text->second = value;
    } else if (name == "--size") {
      if (std::sscanf(value, "%dx%d", &options.size.x, &options.size.y) != 2 || options.size.x < 1 ||
          options.size.y < 1)
        return false;
    } else if (name == "--level") {
      options.level = std::atoi(value);
      if (options.level < 1) return false;
    } else if (name == "--after") {
      options.after = std::atof(value);
    } else {
      return false;
    }
  }
  return true;
}

void readDevice(const std::string& file) {
  const Json profile = parseJson(readFile(file).value_or(""));
  if (!profile.is_object()) throw std::runtime_error("There is no device profile in " + file);
  readValue(profile, deviceProfile());
}

/// Whatever keeps the player's progress from being kept; empty when all is well.
std::string openSavedGame(const Options& options) {
  try {
    if (options.level > 0) return setDataFolder(options.data + "/tried_levels"), "";  // with reports of its own
    setDataFolder(options.data);
    if (options.data == usualDataFolder()) keepFromOthers(options.data);  // earlier versions left it open
    store().open(options.data + "/progress.db");
  } catch (const std::exception& problem) {
    return problem.what();
  }
  return "";
}

std::shared_ptr<Window> openWindow(const Options& options, const std::string& obstacle) {
  try {
    return std::make_shared<Window>(
        WindowOptions{.size = options.size, .visible = options.picture.empty(), .title = "Spindlewick"});
  } catch (const std::exception&) {
    if (obstacle.empty()) throw;
    throw std::runtime_error(obstacle);
  }
}

void run(const Options& options) {
  const bool visible = options.picture.empty();
  if (visible) askSystem();
  if (!options.device.empty()) readDevice(options.device);
  const std::string obstacle = openSavedGame(options);
  auto window = openWindow(options, obstacle);
  useDrawingBackend(makeOpenGlBackend(window));
  listenToWindow(window);
  gameClock().setStepped(!visible);
  if (!visible) scriptSystemScreens([](const std::string& name) { return name == "consent" ? "accept" : "watch"; });
  if (visible) audio().use(openSoundDevice());
  if (!obstacle.empty()) {
    refuseToPlay(options.content, obstacle);
    return runUntilQuit();
  }
  startGame(options.content);
  if (options.level > 0) tryLevel(options.level);
  if (options.developer) EventManager::Instance().AddListener(EventKeys::EnterGameMain, []() { showDeveloperTools(); });
  if (visible) {
    runUntilQuit();
    return audio().use(std::make_unique<SoundDevice>());  // the card is given back before the program ends
  }
  setDrawing(false);  // only the last frame is looked at
  runFor(options.after);
  setDrawing(true);
  step();
  writePicture(options.picture);
  quitNow();
}

}  // namespace

int main(int count, char** arguments) {
  Options options;
  if (count == 2 && std::string_view(arguments[1]) == "--help") return showHelp(stdout), 0;
  if (!read(count, arguments, options)) return showHelp(stderr), 2;
  try {
    run(options);
    if (!contentDamage().empty()) throw std::runtime_error(contentDamage());
  } catch (const std::exception& problem) {
    return std::fprintf(stderr, "%s\n", problem.what()), 1;
  }
}
