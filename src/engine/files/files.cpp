/*
 * Reads whole files, replaces them in one step and remembers the path of the data folder. A write
 * goes to a neighbour ending in .new, is flushed to the disk and only then renamed over the old
 * file, and this order keeps half a file from being met. Reading and writing report failure by
 * their result, while setDataFolder throws and keeps the former path.
 */
#include "engine/files/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>

#include "engine/log/log.h"

namespace {
std::string theDataFolder = ".";
}

void setDataFolder(const std::string& folder) {
  std::error_code problem;
  const bool isNew = std::filesystem::create_directories(folder, problem);
  if (problem) throw std::runtime_error("The data folder " + folder + " can't be made: " + problem.message() + ".");
  if (isNew) keepFromOthers(folder);
  theDataFolder = folder;
}
const std::string& dataFolder() { return theDataFolder; }

std::optional<std::string> readFile(const std::string& path) {
  int handle = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (handle < 0) return {};
  struct stat about{};
  std::string bytes;
  // A folder can be opened for reading too, so what is not a regular file is refused here.
  bool whole = fstat(handle, &about) == 0 && S_ISREG(about.st_mode);
  if (whole) {
    bytes.resize(size_t(about.st_size));
    size_t done = 0;
    // One read may give less than asked. A file that shrinks meanwhile ends the loop early and
    // counts as not there.
    while (done < bytes.size()) {
      ssize_t got = ::read(handle, bytes.data() + done, bytes.size() - done);
      if (got < 0 && errno == EINTR) continue;
      if (got <= 0) break;
      done += size_t(got);
    }
    whole = done == bytes.size();
  }
  ::close(handle);
  if (!whole) return {};
  return bytes;
}

void keepFromOthers(const std::string& path) {
  using std::filesystem::perms;
  std::error_code hasNoOwners;
  // Takes rights away and grants none: 0755 becomes 0700.
  std::filesystem::permissions(path, perms::group_all | perms::others_all, std::filesystem::perm_options::remove,
                               hasNoOwners);
}

bool writeFile(const std::string& path, std::string_view bytes, Readers readers) {
  std::error_code ignored;
  std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
  std::string next = path + ".new";
  ::unlink(next.c_str());  // half a file of a killed game, or in a shared folder somebody's link to another place
  // O_EXCL fails if the name has come back since the unlink, even as a link.
  int handle = ::open(next.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, readers == Readers::Owner ? 0600 : 0644);
  bool whole = handle >= 0;
  for (size_t done = 0; whole && done < bytes.size();) {
    ssize_t put = ::write(handle, bytes.data() + done, bytes.size() - done);
    if (put < 0 && errno == EINTR) continue;
    whole = put > 0;
    if (whole) done += size_t(put);
  }
  whole = whole && fsync(handle) == 0;
  // Closes first and looks at the result after, so the handle is given back on failure too.
  if (handle >= 0) whole = ::close(handle) == 0 && whole;
  whole = whole && ::rename(next.c_str(), path.c_str()) == 0;
  if (whole) return true;
  logError("File {} can't be written: {}", path, std::strerror(errno));
  ::unlink(next.c_str());  // half of it would keep a full disk full
  return false;
}
