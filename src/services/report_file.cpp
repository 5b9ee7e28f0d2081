#include "services/report_file.h"

#include <fcntl.h>

#include "engine/files/files.h"
#include "engine/time/clock.h"

namespace {

/// In a folder that came from somebody else it may be a link, to a file where these lines would be obeyed, or a pipe
/// that nobody empties.
std::FILE* openOwn(const std::string& path) {
  const int handle = ::open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK, 0600);
  if (handle < 0) return nullptr;
  keepFromOthers(path);
  return fdopen(handle, "a");
}

}  // namespace

void ReportFile::write(Json line) {
  constexpr long Largest = 4 << 20;  // bytes; then the file becomes the old one, and a new one begins
  std::string path = dataFolder() + "/" + _name;
  if (!_file) _file.reset(openOwn(path));
  if (!_file) return;  // a report is never worth a word to the player
  line["time"] = gameClock().utcMilliseconds();
  std::string text = writeJson(line) + "\n";
  std::fwrite(text.data(), 1, text.size(), _file.get());
  std::fflush(_file.get());
  if (std::ftell(_file.get()) < Largest) return;
  _file.reset();
  std::rename(path.c_str(), (path + ".old").c_str());
}
