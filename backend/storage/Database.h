#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>

#include "base/Bytes.h"

struct sqlite3;
struct sqlite3_stmt;

namespace Backend {

/// Nothing can be kept, or what was kept can't be read. Games tell their players why, by the code.
class StorageTrouble : public std::runtime_error {
  public:
    static constexpr std::string_view kFull = "STORAGE_FULL", kClosed = "STORAGE_CLOSED",
                                      kInUse = "STORAGE_IN_USE", kDamaged = "STORAGE_DAMAGED";

    StorageTrouble(std::string_view itsCode, const std::string& text) : runtime_error(text), code(itsCode) {}
    const std::string_view code;
};

/// A file of SQLite. What was committed is on the disk. All that fails throws StorageTrouble.
class Database {
  public:
    enum class Use {
        Running,  ///< commits are quick: they go into a log, which gets into the file later
        Alone,    ///< the same; refuses when somebody else has it open
        Kept      ///< commits go into the file itself, so they tell when the disk is full
    };
    /// Begins an empty one when there is no such file.
    explicit Database(const std::string& file, Use use = Use::Running);
    ~Database();
    Database(const Database&) = delete;

    class Row {
      public:
        explicit Row(sqlite3_stmt* statement) : m_statement(statement) {}
        // By the column's place. They hold until the next row.
        std::string_view Text(int column) const { return AsText(Blob(column)); }
        ByteView Blob(int column) const;
        int64_t Number(int column) const;

      private:
        sqlite3_stmt* m_statement;
    };
    using Value = std::variant<std::string_view, ByteView, int64_t>;

    /// Runs one statement, whose text has to be a literal. Values stand for its question marks.
    void Run(const char* sql, std::initializer_list<Value> values = {},
             const std::function<void(const Row&)>& take = {});

    /// Whether all that SQLite knows of its file fits together.
    bool IsSound();
    /// What was committed last stays in the log when this closes, so that a damaged one can still be looked
    /// into.
    void LeaveLog();
    /// False once somebody has moved or deleted the file. It can still be read then, and copied.
    bool IsInPlace() const;
    /// In the place of all that the other one has.
    void CopyTo(Database& other) const;

  private:
    sqlite3_stmt* Prepare(const char* sql);
    [[noreturn]] void Fail() const;

    const std::string m_file;
    sqlite3* m_database = nullptr;
    std::map<const char*, sqlite3_stmt*> m_statements;
};

/// Moves a file that is complete to its place.
void Finish(const std::string& draft, const std::string& file);
/// What SQLite has left beside a database: it would be played back into the next one there.
void DeleteLeftovers(const std::string& file);

/// What is done in it stays as a whole or not at all.
class Transaction {
  public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    void Commit();

  private:
    Database& m_database;
    bool m_isOver = false;
};

}  // namespace Backend
