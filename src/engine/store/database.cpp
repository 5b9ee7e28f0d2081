/*
 * Wraps one sqlite connection and reuses its prepared commands. run takes a statement from _idle
 * or prepares it, binds the values and makes Rows, whose constructor takes the first step; when
 * the Rows go, Release resets the statement and puts it back under its text. check turns failed
 * results into exceptions. Rows point back to their Database and must be gone before it.
 */
#include "engine/store/database.h"

#include <sqlite3.h>

#include <cstdio>

#include "engine/files/files.h"
#include "engine/log/log.h"

// The header spells these two numbers out to do without sqlite3.h; the build stops if they differ.
static_assert(SQLITE_CORRUPT == 11 && SQLITE_NOTADB == 26);

Database::Database(const std::string& file) {
  int result = sqlite3_open_v2(file.c_str(), &_handle, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
  try {
    check(result);
    keepFromOthers(file);
    // Opening reads nothing yet, so a damaged file is first noticed here.
    runAll("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL");
  } catch (...) {
    // No destructor runs after a throwing constructor, so the handle is closed here.
    sqlite3_close(_handle);
    throw;
  }
}

Database::~Database() {
  for (auto& [command, statement] : _idle) sqlite3_finalize(statement);
  sqlite3_close(_handle);
}

void Database::check(int result) const {
  if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE) return;
  // The low byte holds the basic code: the extended 267 becomes 11 and still counts as damage.
  throw DatabaseError(std::string("database: ") + sqlite3_errmsg(_handle), result & 0xff);
}

void Database::runAll(const char* commands) { check(sqlite3_exec(_handle, commands, nullptr, nullptr, nullptr)); }

void Database::rollBack() {
  if (!sqlite3_get_autocommit(_handle)) sqlite3_exec(_handle, "ROLLBACK", nullptr, nullptr, nullptr);
}

sqlite3_stmt* Database::prepare(std::string_view command) {
  // Taken out while in use, so the same command nested in itself gets a statement of its own.
  if (auto idle = _idle.extract(std::string(command))) return idle.mapped();
  sqlite3_stmt* statement = nullptr;
  check(sqlite3_prepare_v2(_handle, command.data(), int(command.size()), &statement, nullptr));
  return statement;
}

void Database::bind(sqlite3_stmt* statement, int place, int64_t value) { sqlite3_bind_int64(statement, place, value); }
void Database::bind(sqlite3_stmt* statement, int place, double value) { sqlite3_bind_double(statement, place, value); }
void Database::bind(sqlite3_stmt* statement, int place, std::string_view value) {
  // sqlite copies the text, because later steps may come after the caller's string is gone.
  sqlite3_bind_text(statement, place, value.data(), int(value.size()), SQLITE_TRANSIENT);
}

// --- the lines of an answer ---

Database::Rows::Rows(Database& database, sqlite3_stmt* statement) : _statement(statement, Release{&database}) {
  step();
}
Database::Rows::~Rows() = default;

void Database::Rows::Release::operator()(sqlite3_stmt* statement) const {
  sqlite3_reset(statement);
  // The same command may have run inside itself: one of the two is enough.
  if (!database->_idle.emplace(sqlite3_sql(statement), statement).second) sqlite3_finalize(statement);
}

void Database::Rows::step() {
  int result = sqlite3_step(_statement.get());
  _statement.get_deleter().database->check(result);
  _hasRow = result == SQLITE_ROW;
}

bool Database::Rows::next() {
  if (!std::exchange(_isFirst, false) && _hasRow) step();
  return _hasRow;
}

int64_t Database::Rows::integer(int column) const { return sqlite3_column_int64(_statement.get(), column); }
double Database::Rows::number(int column) const { return sqlite3_column_double(_statement.get(), column); }
std::string Database::Rows::text(int column) const {
  auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(_statement.get(), column));
  return bytes ? std::string(bytes, size_t(sqlite3_column_bytes(_statement.get(), column))) : std::string();
}

void openOrStartAnew(const std::string& file, const std::function<void()>& open) {
  try {
    open();
  } catch (const DatabaseError& problem) {
    if (!problem.isDamaged) throw;
    logError("The file {} is damaged, and a new one is begun: {}", file, problem.what());
    std::rename(file.c_str(), (file + ".damaged").c_str());
    // A leftover log must not be applied to the new file.
    for (const char* companion : {"-wal", "-shm"}) std::remove((file + companion).c_str());
    open();
  }
}
