#include <unistd.h>

#include <map>
#include <set>

#include "backend/storage/Realm.h"
#include "backend/storage/Tables.h"
#include "base/Log.h"
#include "engine/Files.h"

// The copies of the Realm, and how it goes on from them when it is damaged.

namespace Files = Engine::Files;

namespace Backend {

static constexpr const char* kUnfinished = ".unfinished";

static int64_t DayOf(int64_t time) {
    return time / 86'400'000;
}

std::string Realm::CopyFile(int number) const {
    return m_folder + "/copy-" + std::to_string(number % kCopies) + ".db";
}

void Realm::BeginCopy(int64_t now) {
    Commons& commons = *Edit<Commons>("");
    if (commons.copyDay != DayOf(now)) ++commons.copies;
    commons.copyDay = DayOf(now);
    try {
        Keep();
        const std::string draft = CopyFile(commons.copies) + kUnfinished;
        DeleteDatabase(draft);
        m_copy = std::make_unique<Database>(draft);
        MakeTables(*m_copy);
        m_copiedUntil.clear();
    } catch (const StorageTrouble& trouble) {
        LogWarning(std::string("There is no copy of today: ") + trouble.what());
        m_copy.reset();
        Undo();
    }
}

void Realm::CopyOn(int64_t now) {
    constexpr size_t kPiece = 2 << 20;
    const Commons& commons = *Find<Commons>("");
    if (!m_copy && commons.copyDay != DayOf(now)) BeginCopy(now);
    if (!m_copy) return;
    try {
        bool isComplete = false;
        Transaction transaction(*m_copy);
        for (size_t size = 0; size < kPiece && !isComplete;) {
            std::string last;
            ReadRecords(*m_database, kNextRecords,
                        [&](const RecordRow& row) {
                            if (!row.isWhole)
                                throw StorageTrouble(StorageTrouble::kDamaged, row.key + " is damaged");
                            PutRecord(*m_copy, row.key, row.content, row.checksum);
                            size += row.content.size();
                            last = row.key;
                        },
                        {m_copiedUntil});
            isComplete = last.empty();
            if (!isComplete) m_copiedUntil = last;
        }
        transaction.Commit();
        if (!isComplete) return;
        m_copy.reset();
        Finish(CopyFile(commons.copies) + kUnfinished, CopyFile(commons.copies));
    } catch (const StorageTrouble& trouble) {
        m_copy.reset();
        if (trouble.code == StorageTrouble::kDamaged) throw;
        LogWarning(std::string("There is no copy of today: ") + trouble.what());
    }
}

/// Those that can be read.
std::vector<std::string> Realm::CopiesFromNewest(int64_t version) const {
    std::map<int, std::string, std::greater<>> copies;
    for (int i = 0; i < kCopies; ++i) {
        if (!Files::Exists(CopyFile(i))) continue;
        Try([&] {
            Database copy(CopyFile(i));
            UpdateTables(copy, version);
            int number = 0;
            ReadRecords(copy, kOneRecord,
                        [&](const RecordRow& row) {
                            const auto* commons =
                                row.isWhole ? DataObject::FromBytes<Commons>(row.content) : nullptr;
                            if (commons) number = commons->copies;
                        },
                        {KeyOf<Commons>("")});
            copies[number] = CopyFile(i);
        });
    }
    std::vector<std::string> files;
    for (const auto& [number, file] : copies)
        files.push_back(file);
    return files;
}

/// Puts a new database in the place of a damaged one, with all of it that can be trusted. What is missing
/// comes out of the newest copy that has it; players are asked first.
void Realm::Rescue() const {
    DeleteDatabase(Draft());
    {
        std::unique_ptr<Database> old;
        int64_t version = kNewestVersion;
        bool isBehind = false;  // the last that was done is missing, and nobody knows whose it was
        Try([&] {
            old = std::make_unique<Database>(File());
            old->LeaveLog();
            version = VersionOf(*old);
            isBehind = CommitsIn(*old) < m_commits;
        });
        Database rescued(Draft());
        MakeTables(rescued, version);
        Transaction transaction(rescued);
        Ref<Commons> commons;
        std::set<std::string> found, damaged = m_unreadable;
        const std::string accounts = KeyOf<Account>("");
        const auto put = [&](const std::string& key, ByteView content) {
            if (found.insert(key).second) PutRecord(rescued, key, content);
        };
        const auto lose = [&](const std::string& key, Account* copy) {
            LostAccount* lost = New<LostAccount>();
            lost->copy = copy;
            found.insert(key);
            put(KeyOf<LostAccount>(key.substr(accounts.size())), lost->ToBSON());
        };
        const auto take = [&](const std::string& key, ByteView content, bool isOld) {
            if (found.contains(key)) return;
            if (key == KeyOf<Commons>("")) {
                if (!commons) commons = DataObject::FromBytes<Commons>(content);
            } else if (!isOld || !key.starts_with(accounts)) {
                put(key, content);
            } else if (Account* account = DataObject::FromBytes<Account>(content)) {
                lose(key, account);
            }
        };
        // From both ends, since reading stops at a damaged page.
        for (const char* sql : {kAllRecords, kAllBackwards}) {
            if (!old) break;
            Try([&] {
                ReadRecords(*old, sql, [&](const RecordRow& row) {
                    if (row.isWhole && !m_unreadable.contains(row.key))
                        take(row.key, row.content, isBehind);
                    else
                        damaged.insert(row.key);
                });
            });
        }
        if (old && version > 0) Try([&] { CopyRequests(*old, rescued); });
        for (const std::string& file : CopiesFromNewest(version)) {
            Database copy(file);
            ReadRecords(copy, kAllRecords, [&](const RecordRow& row) {
                // What isn't understood any more wouldn't be in a copy, either.
                if (row.isWhole && (row.key.starts_with(accounts) || !m_unreadable.contains(row.key)))
                    take(row.key, row.content, true);
            });
        }
        for (const std::string& key : damaged) {
            if (key.starts_with(accounts) && !found.contains(key)) lose(key, nullptr);
        }
        if (!commons) commons = New<Commons>();
        commons->hasLost = true;
        put(KeyOf<Commons>(""), commons->ToBSON());
        if (version > 0) SetCommits(rescued, m_commits);
        transaction.Commit();
    }
    int number = 1;
    while (Files::Exists(DamagedFile(number)))
        ++number;
    LogWarning(File() + " is damaged. What could be read goes on; all of it is in " + DamagedFile(number));
    if (link(File().c_str(), DamagedFile(number).c_str()) != 0)
        throw StorageTrouble(StorageTrouble::kClosed, "Can't write " + DamagedFile(number));
    if (Files::Size(File() + "-wal") > 0) Finish(File() + "-wal", DamagedFile(number) + "-wal");
    for (const char* part : {"-wal", "-shm"})
        Files::Delete(File() + part);
    Finish(Draft(), File());
}

}  // namespace Backend
