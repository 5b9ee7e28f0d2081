#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

class DatabaseError : public std::runtime_error {
 public:
  DatabaseError(const std::string& text, int code) : std::runtime_error(text), isDamaged(code == 11 || code == 26) {}
  const bool isDamaged;  ///< the file holds no readable database
};

/// A file of tables. Each command is prepared once; values always travel apart from its text.
///
///   Rows rows = database.run("SELECT name, level FROM people WHERE level > ?", 30);
///   while (rows.next()) list.emplace_back(rows.text(0), rows.integer(1));
///
/// Whatever fails throws a DatabaseError. For one thread at a time.
class Database {
 public:
  /// The lines of an answer, one after the other. A command without an answer has done its work when it is made.
  class Rows {
   public:
    Rows(Rows&&) = default;
    ~Rows();
    bool next();
    int64_t integer(int column) const;
    double number(int column) const;
    std::string text(int column) const;

   private:
    friend class Database;
    Rows(Database& database, sqlite3_stmt* statement);
    void step();
    struct Release {
      Database* database;
      void operator()(sqlite3_stmt* statement) const;
    };
    std::unique_ptr<sqlite3_stmt, Release> _statement;
    bool _hasRow = false, _isFirst = true;
  };

  /// Makes the file when there is none. Nobody else on the machine can read it.
  explicit Database(const std::string& file);
  ~Database();
  Database(const Database&) = delete;

  template <class... Values>
  Rows run(std::string_view command, const Values&... values) {
    sqlite3_stmt* statement = prepare(command);
    int place = 0;
    (bind(statement, ++place, values), ...);
    return Rows(*this, statement);
  }
  /// Several commands without values.
  void runAll(const char* commands);
  /// All of it is kept, or, when it throws, none.
  template <class Work>
  void transaction(Work&& work) {
    runAll("BEGIN IMMEDIATE");
    try {
      work();
      runAll("COMMIT");
    } catch (...) {
      rollBack();
      throw;
    }
  }

 private:
  sqlite3_stmt* prepare(std::string_view command);
  static void bind(sqlite3_stmt* statement, int place, int64_t value);
  static void bind(sqlite3_stmt* statement, int place, int value) { bind(statement, place, int64_t(value)); }
  static void bind(sqlite3_stmt* statement, int place, double value);
  static void bind(sqlite3_stmt* statement, int place, std::string_view value);
  void rollBack();
  void check(int result) const;

  sqlite3* _handle = nullptr;
  std::unordered_map<std::string, sqlite3_stmt*> _idle;  // by their text
};

/// Calls `open`, which makes a database of this file. When the file is damaged it is put aside, and a new one begun.
void openOrStartAnew(const std::string& file, const std::function<void()>& open);
