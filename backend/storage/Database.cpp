#include "backend/storage/Database.h"

#include <sqlite3.h>
#include <unistd.h>

#include <cerrno>

#include "engine/Files.h"

namespace Files = Engine::Files;

namespace Backend {

namespace {

std::string_view CodeOf(int error, int systemError) {
    for (const int full : {ENOSPC, EDQUOT, EFBIG}) {
        if (error == SQLITE_FULL || (error == SQLITE_IOERR && systemError == full))
            return StorageTrouble::kFull;
    }
    switch (error) {
        case SQLITE_BUSY:
        case SQLITE_LOCKED:
            return StorageTrouble::kInUse;
        case SQLITE_READONLY:
        case SQLITE_CANTOPEN:
        case SQLITE_PERM:
        case SQLITE_IOERR:
            return StorageTrouble::kClosed;
        default:
            return StorageTrouble::kDamaged;
    }
}

}  // namespace

Database::Database(const std::string& file, Use use) : m_file(file) {
    constexpr int kPatienceMs = 5000;
    const int error =
        sqlite3_open_v2(file.c_str(), &m_database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
    try {
        if (error != SQLITE_OK) Fail();
        sqlite3_busy_timeout(m_database, kPatienceMs);
        if (use == Use::Alone) Run("PRAGMA locking_mode = EXCLUSIVE");
        Run(use == Use::Kept ? "PRAGMA journal_mode = DELETE" : "PRAGMA journal_mode = WAL");
        Run("PRAGMA synchronous = FULL");
        // A damaged file may also pass for one that only others write.
        if (sqlite3_db_readonly(m_database, "main"))
            throw StorageTrouble(
                access(file.c_str(), W_OK) == 0 ? StorageTrouble::kDamaged : StorageTrouble::kClosed,
                file + " can't be written");
    } catch (...) {
        for (const auto& [sql, statement] : m_statements)
            sqlite3_finalize(statement);
        sqlite3_close(m_database);
        throw;
    }
}

Database::~Database() {
    for (const auto& [sql, statement] : m_statements)
        sqlite3_finalize(statement);
    sqlite3_close(m_database);
}

void Database::Fail() const {
    // SQLite doesn't hand on what the system says of its writing.
    const int systemError = errno;
    throw StorageTrouble(CodeOf(sqlite3_errcode(m_database), systemError),
                         m_file + ": " + sqlite3_errmsg(m_database));
}

sqlite3_stmt* Database::Prepare(const char* sql) {
    sqlite3_stmt*& statement = m_statements[sql];
    if (!statement && sqlite3_prepare_v3(m_database, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr))
        Fail();
    return statement;
}

void Database::Run(const char* sql, std::initializer_list<Value> values,
                   const std::function<void(const Row&)>& take) {
    sqlite3_stmt* const statement = Prepare(sql);
    int place = 0;
    for (const Value& value : values) {
        ++place;
        // Without an address it would be none instead of an empty one.
        if (const auto* text = std::get_if<std::string_view>(&value)) {
            sqlite3_bind_text64(statement, place, text->empty() ? "" : text->data(), text->size(),
                                SQLITE_STATIC, SQLITE_UTF8);
        } else if (const auto* number = std::get_if<int64_t>(&value)) {
            sqlite3_bind_int64(statement, place, *number);
        } else {
            const ByteView bytes = std::get<ByteView>(value);
            sqlite3_bind_blob64(statement, place, bytes.empty() ? "" : static_cast<const void*>(bytes.data()),
                                bytes.size(), SQLITE_STATIC);
        }
    }
    struct Reset {
        sqlite3_stmt* statement;
        ~Reset() {
            sqlite3_reset(statement);
            sqlite3_clear_bindings(statement);
        }
    } const reset{statement};
    errno = 0;
    int result;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
        if (take) take(Row(statement));
    }
    if (result != SQLITE_DONE) Fail();
}

ByteView Database::Row::Blob(int column) const {
    const void* bytes = sqlite3_column_blob(m_statement, column);
    return {static_cast<const uint8_t*>(bytes),
            static_cast<size_t>(sqlite3_column_bytes(m_statement, column))};
}

int64_t Database::Row::Number(int column) const {
    return sqlite3_column_int64(m_statement, column);
}

bool Database::IsSound() {
    bool isSound = false;
    Run("PRAGMA integrity_check(1)", {}, [&](const Row& row) { isSound = row.Text(0) == "ok"; });
    return isSound;
}

void Database::LeaveLog() {
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
}

bool Database::IsInPlace() const {
    int hasMoved = 0;
    sqlite3_file_control(m_database, "main", SQLITE_FCNTL_HAS_MOVED, &hasMoved);
    return !hasMoved;
}

void Database::CopyTo(Database& other) const {
    sqlite3_backup* backup = sqlite3_backup_init(other.m_database, "main", m_database, "main");
    if (!backup) other.Fail();
    errno = 0;
    const int result = sqlite3_backup_step(backup, -1);
    sqlite3_backup_finish(backup);
    if (result != SQLITE_DONE) other.Fail();
    other.Run("PRAGMA journal_mode = DELETE");  // it has taken over the log of this one
}

void Finish(const std::string& draft, const std::string& file) {
    if (!Files::Move(draft, file)) throw StorageTrouble(StorageTrouble::kClosed, "Can't write " + file);
}

void DeleteLeftovers(const std::string& file) {
    for (const char* part : {"-journal", "-wal", "-shm"})
        Files::Delete(file + part);
}

Transaction::Transaction(Database& database) : m_database(database) {
    m_database.Run("BEGIN IMMEDIATE");
}

Transaction::~Transaction() {
    if (m_isOver) return;
    try {
        m_database.Run("ROLLBACK");
    } catch (const StorageTrouble&) {
        // SQLite has done it already.
    }
}

void Transaction::Commit() {
    m_database.Run("COMMIT");
    m_isOver = true;
}

}  // namespace Backend
