// The game in a window of its own.

#include <getopt.h>

#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <limits>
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
constexpr const char* DeveloperHelp = "";
#else
constexpr const char* DeveloperHelp =
    "  --developer          shows the frame rate; a tap on it opens the developers' panel\n";
#endif

std::string usualDataFolder() {
  // A variable that is set but empty counts as not set. Without `HOME` the folder lies under the
  // current one.
  if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder) return std::string(folder) + "/spindlewick";
  const char* home = std::getenv("HOME");
  return std::string(home ? home : ".") + "/.local/share/spindlewick";
}

/// Beside the program itself, however it was started: never in whatever folder the player is in.
std::string usualContentFolder() {
  std::error_code none;
  // With the error code given, a failed read doesn't throw but yields an empty path; the result is
  // then plain `content`, relative to the current folder.
  return std::filesystem::read_symlink("/proc/self/exe", none).parent_path() / "content";
}

struct Options {
  glm::ivec2 size{720, 1280};
  // Worked out before the arguments are read, so an option simply replaces its default.
  std::string data = usualDataFolder(), content = usualContentFolder(), device, picture;
  double after = 3;
  int level = 0;
  int developer = false, help = false;  // as `getopt_long` sets them
};

/// The whole text as a number, from `least` to `most`.
template <class Number>
bool readNumber(std::string_view text, Number least, Number most, Number& number) {
  const auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The number must use up the whole text: "12a" is refused though 12 could be read from it.
  // `number` may have been changed even when the answer is false.
  return problem == std::errc() && end == text.data() + text.size() && least <= number && number <= most;
}

bool readSize(std::string_view text, glm::ivec2& size) {
  constexpr int Most = std::numeric_limits<int>::max();
  const size_t cross = text.find('x');
  // For "720x1280" the cross is at 3, which leaves "720" and "1280". A missing side is an empty
  // text and no number; zero is refused by the least of 1.
  return cross != text.npos && readNumber(text.substr(0, cross), 1, Most, size.x) &&
         readNumber(text.substr(cross + 1), 1, Most, size.y);
}

/// False when something is wrong with them, which has been told by name.
bool read(int count, char** arguments, Options& options) {
  constexpr double Day = 24 * 3600;
  // An entry without a name ends the list for `getopt_long`. The developers' entry has none when
  // `DeveloperHelp` is without text, so it must stay the last before the closing one: any option
  // after it would be lost too.
  const option known[] = {{"size", required_argument, nullptr, 's'},
                          {"data", required_argument, nullptr, 'd'},
                          {"content", required_argument, nullptr, 'c'},
                          {"device", required_argument, nullptr, 'e'},
                          {"picture", required_argument, nullptr, 'p'},
                          {"after", required_argument, nullptr, 'a'},
                          {"level", required_argument, nullptr, 'l'},
                          {"help", no_argument, &options.help, true},
                          {*DeveloperHelp ? "developer" : nullptr, no_argument, &options.developer, true},
                          {}};
  // `place` receives the index of the option just met, which names it in the message below.
  // Options that only set a flag return 0, so they pass all the letter tests untouched.
  for (int letter, place = 0; (letter = getopt_long(count, arguments, "", known, &place)) != -1;) {
    // `getopt_long` has already told what was wrong, so nothing is printed here.
    if (letter == '?') return false;
    bool fits = true;
    if (letter == 's') fits = readSize(optarg, options.size);
    if (letter == 'd') options.data = optarg;
    if (letter == 'c') options.content = optarg;
    if (letter == 'e') options.device = optarg;
    if (letter == 'p') options.picture = optarg;
    if (letter == 'a') fits = readNumber(optarg, 0.0, Day, options.after);
    if (letter == 'l') fits = readNumber(optarg, 1, std::numeric_limits<int>::max(), options.level);
    if (!fits) return std::fprintf(stderr, "--%s can't be \"%s\": see --help\n", known[place].name, optarg), false;
  }
  // Words that belong to no option are left over from `optind` on. The first of them is named, and
  // any of them makes the reading fail.
  if (optind < count) std::fprintf(stderr, "\"%s\" is no option: see --help\n", arguments[optind]);
  return optind == count;
}

void readDevice(const std::string& file) {
  const Json profile = parseJson(readFile(file).value_or(""));
  if (!profile.is_object()) throw std::runtime_error("There is no device profile in " + file);
  readValue(profile, deviceProfile());
}

/// Whatever keeps the player's progress from being kept; empty when all is well.
std::string openSavedGame(const Options& options) {
  try {
    // The store isn't opened on this path, and the folder is a separate one, so trying a level
    // leaves the player's saved progress alone.
    if (options.level > 0) return setDataFolder(options.data + "/tried_levels"), "";  // with reports of its own
    setDataFolder(options.data);
    // Only the default folder is closed to others; one that was chosen with `--data` keeps the
    // rights it has.
    if (options.data == usualDataFolder()) keepFromOthers(options.data);  // earlier versions left it open
    store().open(options.data + "/progress.db");
  } catch (const std::exception& problem) {
    // Handed back as text instead of thrown, so that a window can still be opened to tell the
    // player.
    return problem.what();
  }
  return "";
}

std::shared_ptr<Window> openWindow(const Options& options, const std::string& obstacle) {
  try {
    return std::make_shared<Window>(
        WindowOptions{.size = options.size, .visible = options.picture.empty(), .title = "Spindlewick"});
  } catch (const std::exception&) {
    // If there is no window either, the earlier obstacle is reported rather than the window's own
    // trouble, as it is what keeps the game from being played.
    if (obstacle.empty()) throw;
    throw std::runtime_error(obstacle);
  }
}

void run(const Options& options) {
  const bool visible = options.picture.empty();
  if (visible) askSystem();
  // Comes after the system was asked, so that what the file says has the last word.
  if (!options.device.empty()) readDevice(options.device);
  // Before the window, since the window's failure is told differently when there is an obstacle;
  // it is shown only once window, drawing and input are there.
  const std::string obstacle = openSavedGame(options);
  auto window = openWindow(options, obstacle);
  useDrawingBackend(makeOpenGlBackend(window));
  listenToWindow(window);
  gameClock().setStepped(!visible);
  // Without a window nobody can answer a system screen, so answers are given by name: the consent
  // is accepted, and every other screen gets "watch".
  if (!visible) scriptSystemScreens([](const std::string& name) { return name == "consent" ? "accept" : "watch"; });
  // Leaves before `startGame`: nothing may be played that can't be kept.
  if (!obstacle.empty()) {
    refuseToPlay(options.content, obstacle);
    return runUntilQuit();
  }
  startGame(options.content);
  if (options.level > 0) tryLevel(options.level);
  // The tools wait until the main part of the game is entered, as this listener is called only
  // then.
  if (options.developer) EventManager::Instance().AddListener(EventKeys::EnterGameMain, []() { showDeveloperTools(); });
  if (visible) {
    // The device may open later than the game starts; the game doesn't wait for it.
    openSoundDevice().then([](const auto& card) { audio().use(card.get()); });  // until then it is silent
    runUntilQuit();
    return audio().use(std::make_shared<SoundDevice>());  // the card is given back before the program ends
  }
  setDrawing(false);  // only the last frame is looked at
  // The game runs on for the given time without drawing. The one step after drawing is switched on
  // again makes the frame that is written.
  runFor(options.after);
  setDrawing(true);
  step();
  const bool isWritten = writePicture(options.picture);
  // The game is ended before a failed picture is reported, so it stops in order in both cases.
  quitNow();
  if (!isWritten) throw std::runtime_error("There is no picture in " + options.picture);
}

}  // namespace

// Ends with 2 for wrong options, with 0 after the help or a good run, and with 1 when anything was
// thrown.
int main(int count, char** arguments) {
  Options options;
  if (!read(count, arguments, options)) return 2;
  if (options.help) return std::printf("%s%s", Help, DeveloperHelp), 0;
  int answer = 0;
  try {
    run(options);
    // After damaged content the game quits by itself and `run` returns as usual. Throwing here
    // gives such a run the same message and answer as other failures.
    if (!contentDamage().empty()) throw std::runtime_error(contentDamage());
  } catch (const std::exception& problem) {
    std::fprintf(stderr, "%s\n", problem.what());
    answer = 1;
  }
  // `_Exit` below runs no destructors and doesn't promise to write out buffered streams. So the
  // store is closed and the streams are flushed by hand, after failures too; whatever else must
  // happen at the end has to be added before it.
  store().close();
  std::fflush(nullptr);
  std::_Exit(answer);  // nothing is taken apart under a sound system that answers just now
}
