#pragma once

#include <functional>
#include <string>

#include "backend/storage/Database.h"

// The tables of the Realm's database, as this game has them and as older ones have left them.

namespace Backend {

/// Of a row. It counts the key in, so that content under a wrong key is found out, too.
Bytes Checksum(const std::string& key, ByteView content);
void PutRecord(Database& database, const std::string& key, ByteView content, ByteView checksum);
void PutRecord(Database& database, const std::string& key, ByteView content);

struct RecordRow {
    std::string key;
    ByteView content, checksum;
    bool isWhole = false;
};
using TakeRecord = std::function<void(const RecordRow& row)>;
inline constexpr const char *kAllRecords = "SELECT key, content, checksum FROM records",
                            *kAllBackwards = "SELECT key, content, checksum FROM records ORDER BY rowid DESC",
                            *kOneRecord = "SELECT key, content, checksum FROM records WHERE key = ?",
                            *kRecordsBetween =
                                "SELECT key, content, checksum FROM records WHERE key >= ? AND key < ?",
                            *kNextRecords =
                                "SELECT key, content, checksum FROM records WHERE key > ? "
                                "ORDER BY key LIMIT 10";
void ReadRecords(Database& database, const char* sql, const TakeRecord& take,
                 std::initializer_list<Database::Value> values = {});

/// All records of a database up to this size are read before it is trusted. More would hold everybody up.
inline constexpr int64_t kLargestRead = 16 << 20;
bool HasWholeRecords(Database& database);

/// Versions are counted by the steps that lead to them. A new database takes them all.
extern const int64_t kNewestVersion;
int64_t VersionOf(Database& database);
void MakeTables(Database& database, int64_t version = kNewestVersion);
/// Takes the steps that the database has yet to take, and keeps all that players have.
void UpdateTables(Database& database, int64_t version = kNewestVersion);

/// The requests that were answered, from one database into another of the same version.
void CopyRequests(Database& from, Database& to);

/// How often something was committed. Older games didn't count.
int64_t CommitsIn(Database& database);
void SetCommits(Database& database, int64_t number);

/// Does what it can with a file that may be damaged; answers whether that was everything.
bool Try(const std::function<void()>& read);

}  // namespace Backend
