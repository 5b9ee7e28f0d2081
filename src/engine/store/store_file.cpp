#include "engine/store/store_file.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "engine/files/files.h"
#include "engine/log/log.h"

/// One connection.
class StoreFile::Database {
 public:
  /// Creates no file.
  explicit Database(const std::string& path)
      : _result(sqlite3_open_v2(path.c_str(), &_handle, SQLITE_OPEN_READWRITE, nullptr)) {}
  ~Database() {
    for (sqlite3_stmt* statement : {_put, _remove}) sqlite3_finalize(statement);
    sqlite3_close(_handle);
  }
  Database(const Database&) = delete;

  /// What went wrong last.
  int result() const { return _result; }
  const char* problem() const { return sqlite3_errmsg(_handle); }
  bool run(const char* command) { return note(sqlite3_exec(_handle, command, nullptr, nullptr, nullptr)); }
  /// The first column of the first row.
  std::string ask(const char* question);
  bool isInTransaction() const { return !sqlite3_get_autocommit(_handle); }
  /// Also false when a damaged header says so.
  bool isWritable() const { return sqlite3_db_readonly(_handle, "main") == 0; }
  void keepCompanions(bool keep) { sqlite3_db_config(_handle, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, int(keep), nullptr); }

  bool read(StoreValues& values, const char* order);
  bool put(std::string_view key, const StoreValue& value);
  bool remove(std::string_view key);
  std::string bytes();
  void flush();
  void reserve();

 private:
  bool note(int result) {
    _result = result;
    return result == SQLITE_OK || result == SQLITE_DONE;
  }
  sqlite3_stmt* prepared(sqlite3_stmt*& statement, const char* command) {
    if (!statement) note(sqlite3_prepare_v2(_handle, command, -1, &statement, nullptr));
    return statement;
  }
  bool finish(sqlite3_stmt* statement) {
    bool done = note(sqlite3_step(statement));
    sqlite3_reset(statement);
    return done;
  }

  sqlite3* _handle = nullptr;
  sqlite3_stmt *_put = nullptr, *_remove = nullptr;
  int _result;
};

std::string StoreFile::Database::ask(const char* question) {
  sqlite3_stmt* statement = nullptr;
  std::string answer;
  if (!prepared(statement, question)) return answer;
  if (sqlite3_step(statement) == SQLITE_ROW) {
    auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0));
    if (text) answer = text;
  }
  note(sqlite3_finalize(statement));
  return answer;
}

/// Adds what is not there yet. False when a damaged place stopped it.
bool StoreFile::Database::read(StoreValues& values, const char* order) {
  sqlite3_stmt* all = nullptr;
  if (!prepared(all, (std::string("SELECT key, value FROM pairs ORDER BY key ") + order).c_str())) return false;
  auto text = [&](int column) {  // as it was written, whatever a damaged header says of letters
    auto* bytes = static_cast<const char*>(sqlite3_column_blob(all, column));
    return bytes ? std::string(bytes, size_t(sqlite3_column_bytes(all, column))) : std::string();
  };
  while (sqlite3_step(all) == SQLITE_ROW) {
    std::string key = text(0);
    switch (sqlite3_column_type(all, 1)) {
      case SQLITE_INTEGER:
        values.try_emplace(key, int32_t(sqlite3_column_int64(all, 1)));
        break;
      case SQLITE_FLOAT:
        values.try_emplace(key, float(sqlite3_column_double(all, 1)));
        break;
      default:
        values.try_emplace(key, text(1));
    }
  }
  return note(sqlite3_finalize(all));
}

bool StoreFile::Database::put(std::string_view key, const StoreValue& value) {
  sqlite3_stmt* statement = prepared(_put, "INSERT OR REPLACE INTO pairs (key, value) VALUES (?, ?)");
  if (!statement) return false;
  sqlite3_bind_text(statement, 1, key.data(), int(key.size()), SQLITE_STATIC);
  if (auto* integer = std::get_if<int32_t>(&value)) sqlite3_bind_int(statement, 2, *integer);
  if (auto* number = std::get_if<float>(&value)) sqlite3_bind_double(statement, 2, *number);
  if (auto* text = std::get_if<std::string>(&value)) {
    sqlite3_bind_text(statement, 2, text->data(), int(text->size()), SQLITE_STATIC);
  }
  return finish(statement);
}

bool StoreFile::Database::remove(std::string_view key) {
  sqlite3_stmt* statement = prepared(_remove, "DELETE FROM pairs WHERE key = ?");
  if (!statement) return false;
  sqlite3_bind_text(statement, 1, key.data(), int(key.size()), SQLITE_STATIC);
  return finish(statement);
}

std::string StoreFile::Database::bytes() {
  sqlite3_int64 size = 0;
  std::unique_ptr<unsigned char, void (*)(void*)> whole(sqlite3_serialize(_handle, "main", &size, 0), sqlite3_free);
  return whole ? std::string(reinterpret_cast<const char*>(whole.get()), size_t(size)) : std::string();
}

void StoreFile::Database::flush() {
  sqlite3_file* log = nullptr;
  sqlite3_file_control(_handle, "main", SQLITE_FCNTL_JOURNAL_POINTER, &log);
  if (log && log->pMethods) log->pMethods->xSync(log, SQLITE_SYNC_NORMAL);
}

/// The file takes its room in large steps, the first one now: a full disk would leave it none for what the log has. The
/// log needs room, too: where little is left, the file gets a quarter of that, however often the game starts. But no
/// step is shorter than the file: the library would lengthen that to whole steps by a hole, which has no room.
void StoreFile::Database::reserve() {
  constexpr uintmax_t Page = 4096, MostPages = 64;
  const std::filesystem::path file = sqlite3_db_filename(_handle, "main");
  std::error_code unknown;
  const uintmax_t used = std::strtoull(ask("PRAGMA page_count").c_str(), nullptr, 10);
  const uintmax_t has = std::max(used, std::filesystem::file_size(file, unknown) / Page);
  const uintmax_t left = std::filesystem::space(file, unknown).available / Page;
  int step = int(Page * std::max(has, used + std::min(MostPages, (has - used + left) / 4)));
  sqlite3_int64 size = step;
  sqlite3_file_control(_handle, "main", SQLITE_FCNTL_CHUNK_SIZE, &step);
  sqlite3_file_control(_handle, "main", SQLITE_FCNTL_SIZE_HINT, &size);
}

// --- one change after the other ---

bool StoreFile::begin() { return _database && (_database->isInTransaction() || _database->run("BEGIN")); }
bool StoreFile::put(std::string_view key, const StoreValue& value) { return begin() && _database->put(key, value); }
bool StoreFile::remove(std::string_view key) { return begin() && _database->remove(key); }
bool StoreFile::removeAll() { return begin() && _database->run("DELETE FROM pairs"); }
bool StoreFile::commit() { return begin() && _database->run("COMMIT"); }
void StoreFile::flush() {
  if (_database) _database->flush();
}
std::string StoreFile::problem() const { return _database ? _database->problem() : "there is no file"; }

namespace {

/// What may be over with the next frame, as a full disk. Everything else is the file's own fault.
bool isPassing(int result) {
  constexpr int Passing[] = {SQLITE_FULL, SQLITE_IOERR, SQLITE_NOMEM, SQLITE_BUSY, SQLITE_LOCKED};
  return std::ranges::count(Passing, result) > 0;
}

}  // namespace

bool StoreFile::writeAll(const StoreValues& values) {
  if (_database) {
    if (_database->isInTransaction()) _database->run("ROLLBACK");
    // It may be the log that has taken a full disk's last room. It begins anew, and gets only what it lacks.
    _database->run("PRAGMA wal_checkpoint");
    StoreValues kept;
    bool whole = _database->read(kept, "ASC");
    for (const auto& [key, value] : kept) whole = whole && (values.contains(key) || remove(key));
    for (const auto& [key, value] : values) {
      const auto found = kept.find(key);
      whole = whole && ((found != kept.end() && found->second == value) || put(key, value));
    }
    if (whole && commit()) return true;
    int result = _database->result();
    if (_database->isInTransaction()) _database->run("ROLLBACK");
    if (isPassing(result & 0xff)) return false;
  }
  return replace(values);
}

// --- the whole file ---

StoreFile::StoreFile(std::string path) : _path(std::move(path)), _copy(_path + ".copy") {}
StoreFile::~StoreFile() = default;

std::string StoreFile::pack(const StoreValues& values) {
  Database memory(":memory:");
  memory.run("CREATE TABLE pairs (key TEXT PRIMARY KEY, value) WITHOUT ROWID; BEGIN");
  for (const auto& [key, value] : values) memory.put(key, value);
  memory.run("COMMIT");
  return memory.bytes();
}

static bool may(int access, const std::string& file) {
  return faccessat(AT_FDCWD, file.c_str(), access, AT_EACCESS) == 0;
}

std::string StoreFile::unwritable() const {
  return "The saved game can't be written to " + _path + ": the disk is full, or nobody may write there.";
}

StoreValues StoreFile::open() {
  StoreValues values;
  for (const std::string& file : {_path, _path + "-wal"}) {
    // It is sound, as far as anybody knows: no new game may take its place.
    if (may(F_OK, file) && !may(R_OK, file))
      throw std::runtime_error("The saved game " + file + " can't be read: it belongs to another user.");
    keepFromOthers(file);  // earlier versions let them read
  }
  // Where the library can't read a file, it throws away the log that belongs to it.
  const std::string log = readFile(_path + "-wal").value_or("");
  State state = read(values);
  if (state == State::InUse) throw std::runtime_error("Another game already runs on this data folder.");
  if (state == State::Sound) {
    writeFile(_copy, pack(values));
    return values;
  }
  bool isNew = true;
  for (const std::string& file : {_path, _path + "-wal", _copy}) isNew = isNew && !std::filesystem::exists(file);
  size_t readable = values.size();
  if (state == State::Damaged && std::filesystem::exists(_copy)) Database(_copy).read(values, "ASC");
  if (!replace(values, log)) throw std::runtime_error(unwritable());
  if (state == State::Unwritable) {
    logError("The saved game could not be written to. A new file goes on with all that it holds.");
  } else if (!isNew) {
    logError("The saved game was damaged. {} of its {} values could be read, the others are from its last good start.",
             readable, values.size());
  }
  return values;
}

/// Where nobody may write, the library reads no file with a log beside it. A copy of both will do.
StoreFile::State StoreFile::readUnwritable(StoreValues& values) const {
  const std::string copy = _path + ".readable";
  const auto removeCopy = [&copy] {
    std::error_code ignored;
    for (const char* companion : {"", "-wal"}) std::filesystem::remove(copy + companion, ignored);
  };
  removeCopy();  // of a start that was killed
  bool isCopied = true;
  for (const char* companion : {"", "-wal"}) {
    if (auto bytes = readFile(_path + companion)) isCopied = writeFile(copy + companion, *bytes) && isCopied;
  }
  bool isWhole = false;
  if (isCopied) {
    Database copied(copy);
    copied.run("PRAGMA locking_mode = EXCLUSIVE");  // else it needs one more file, and room for that
    isWhole = copied.read(values, "ASC");
  }
  removeCopy();
  // It is sound, as far as anybody knows, and newer than what its last good start has left.
  if (!isCopied) throw std::runtime_error(unwritable());
  return isWhole ? State::Unwritable : State::Damaged;
}

StoreFile::State StoreFile::read(StoreValues& values) {
  // An empty file would be taken for a new one, and its companions thrown away.
  std::error_code ignored;
  auto size = std::filesystem::file_size(_path, ignored);
  if (ignored || size == 0) return State::Damaged;

  if (!may(W_OK, _path)) return readUnwritable(values);
  auto database = std::make_unique<Database>(_path);
  database->keepCompanions(true);  // until all is known to be sound
  database->run("PRAGMA locking_mode = EXCLUSIVE");
  bool isSound = database->ask("PRAGMA quick_check(1)") == "ok";
  if (database->result() == SQLITE_BUSY) return State::InUse;
  bool isWhole = database->read(values, "ASC") && isSound;
  if (!isWhole) {
    database->read(values, "DESC");  // what lies behind the damaged place
    return State::Damaged;
  }
  if (!database->isWritable()) return State::Unwritable;
  for (const char* command : {"PRAGMA journal_mode = WAL", "PRAGMA synchronous = NORMAL"}) {
    if (!database->run(command)) return database->result() == SQLITE_BUSY ? State::InUse : State::Unwritable;
  }
  database->keepCompanions(false);
  database->reserve();
  _database = std::move(database);
  return State::Sound;
}

bool StoreFile::replace(const StoreValues& values, const std::string& log) {
  _database.reset();
  // The copy comes first: whenever the game is killed from here on, its next start finds everything there.
  const std::string bytes = pack(values), kept = _path + ".damaged";
  if (bytes.empty() || !writeFile(_copy, bytes)) return false;
  std::error_code ignored;
  bool isThere = std::filesystem::exists(_path);
  for (const char* companion : {"", "-wal", "-shm", "-journal"}) {
    if (isThere) std::filesystem::remove(kept + companion, ignored);
    std::filesystem::rename(_path + companion, kept + companion, ignored);
  }
  if (!log.empty()) writeFile(kept + "-wal", log);
  StoreValues written;
  return writeFile(_path, bytes) && read(written) == State::Sound;
}
