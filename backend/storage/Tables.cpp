#include "backend/storage/Tables.h"

#include <algorithm>
#include <iterator>

#include "base/Crypto.h"
#include "base/Log.h"

namespace Backend {

Bytes Checksum(const std::string& key, ByteView content) {
    Bytes bytes(content.begin(), content.end());
    bytes.insert(bytes.end(), key.begin(), key.end());
    return Sha256(bytes);
}

void PutRecord(Database& database, const std::string& key, ByteView content, ByteView checksum) {
    database.Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", {key, content, checksum});
}

void PutRecord(Database& database, const std::string& key, ByteView content) {
    PutRecord(database, key, content, Checksum(key, content));
}

void ReadRecords(Database& database, const char* sql, const TakeRecord& take,
                 std::initializer_list<Database::Value> values) {
    database.Run(sql, values, [&](const Database::Row& row) {
        const std::string key(row.Text(0));
        take({key, row.Blob(1), row.Blob(2), std::ranges::equal(Checksum(key, row.Blob(1)), row.Blob(2))});
    });
}

bool HasWholeRecords(Database& database) {
    bool areWhole = true;
    ReadRecords(database, kAllRecords, [&](const RecordRow& row) { areWhole &= row.isWhole; });
    return areWhole;
}

// --- Versions

namespace {

/// Answers get smaller and go with their session; of those from before, the requests are known. What is
/// searched and sorted has a table, instead of one row with the ratings of all.
void ListRecords(Database& database) {
    database.Run(
        "CREATE TABLE requests (player TEXT, signature TEXT, session TEXT, number INTEGER, answer BLOB, "
        "PRIMARY KEY (player, signature)) WITHOUT ROWID");
    database.Run("CREATE INDEX answered ON requests (player, number) WHERE answer IS NOT NULL");
    database.Run(
        "INSERT OR IGNORE INTO requests SELECT player, signature, '', rowid, NULL FROM answers "
        "WHERE player <> ''");
    database.Run("DROP TABLE answers");
    database.Run("CREATE TABLE list (key TEXT PRIMARY KEY, content BLOB) WITHOUT ROWID");
    database.Run("DELETE FROM records WHERE key = 'Ratings/'");
    database.Run("CREATE TABLE commits (number INTEGER)");
    database.Run("INSERT INTO commits VALUES (0)");
}

struct Step {
    void (*take)(Database& database);
    const char* noteVersion;
};
constexpr Step kSteps[] = {{&ListRecords, "PRAGMA user_version = 1"}};

void TakeSteps(Database& database, int64_t first, int64_t end) {
    for (int64_t i = first; i < end; ++i) {
        kSteps[i].take(database);
        database.Run(kSteps[i].noteVersion);
    }
}

}  // namespace

const int64_t kNewestVersion = std::size(kSteps);

int64_t VersionOf(Database& database) {
    int64_t version = 0;
    database.Run("PRAGMA user_version", {}, [&](const Database::Row& row) { version = row.Number(0); });
    if (version < 0 || version > kNewestVersion)
        throw StorageTrouble(StorageTrouble::kDamaged, "No game has made this version of the database");
    return version;
}

void MakeTables(Database& database, int64_t version) {
    Transaction transaction(database);
    // As the first games made them.
    database.Run("CREATE TABLE records (key TEXT PRIMARY KEY, content BLOB, checksum BLOB)");
    database.Run("CREATE TABLE answers (player TEXT, signature TEXT, body BLOB, checksum BLOB)");
    TakeSteps(database, 0, version);
    transaction.Commit();
}

void UpdateTables(Database& database, int64_t version) {
    const int64_t first = VersionOf(database);
    if (first >= version) return;
    Transaction transaction(database);
    TakeSteps(database, first, version);
    transaction.Commit();
    try {
        database.Run("VACUUM");  // most of it may be free now
    } catch (const StorageTrouble& trouble) {
        LogWarning(std::string("The database stays as large as it was: ") + trouble.what());
    }
}

void CopyRequests(Database& from, Database& to) {
    from.Run("SELECT player, signature, session, number, answer FROM requests", {},
             [&](const Database::Row& row) {
                 to.Run("INSERT OR REPLACE INTO requests VALUES (?, ?, ?, ?, ?)",
                        {row.Text(0), row.Text(1), row.Text(2), row.Number(3), row.Blob(4)});
             });
}

int64_t CommitsIn(Database& database) {
    int64_t number = 0;
    if (VersionOf(database) > 0)
        database.Run("SELECT number FROM commits", {},
                     [&](const Database::Row& row) { number = row.Number(0); });
    return number;
}

void SetCommits(Database& database, int64_t number) {
    database.Run("UPDATE commits SET number = ?", {number});
}

bool Try(const std::function<void()>& read) {
    try {
        read();
        return true;
    } catch (const StorageTrouble& trouble) {
        if (trouble.code != StorageTrouble::kDamaged) throw;
        return false;
    }
}

}  // namespace Backend
