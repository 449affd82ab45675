/*
 * Keeps records in a SQLite database and in memory, and saves what it can when the file is
 * damaged. Open() takes the lock, checks the rows against their checksums, has Rescue() build a
 * new file if needed, takes in the old world and makes the copy of the day. After that Load()
 * fills m_entries on demand, Change() and Put() mark keys in m_edited, and a request ends with
 * Keep(), which writes these in one transaction, or with Undo(), which drops them. Each key in
 * m_edited must have an entry in m_entries.
 */
#include "backend/Realm.h"

#include <unistd.h>

#include <algorithm>
#include <set>

#include "base/Crypto.h"
#include "base/Log.h"
#include "data/Members.h"
#include "engine/Files.h"

namespace Files = Engine::Files;

namespace Backend {

namespace {

// A game has at most 50 requests under way.
constexpr const char* kForgetAnswers =
    "DELETE FROM answers WHERE rowid IN "
    "(SELECT rowid FROM answers WHERE player = ? ORDER BY rowid DESC LIMIT -1 OFFSET 60)";
constexpr const char* kPutRecord = "INSERT OR REPLACE INTO records VALUES (?, ?, ?)";
constexpr const char* kPutAnswer = "INSERT INTO answers VALUES (?, ?, ?, ?)";

// Must build the same keys as Realm::KeyOf(), which finds the Commons that MakeTables() writes
// with this one.
template <class Record>
std::string KeyOf(std::string_view id) {
    return std::string(Record::kTypeName) + "/" + std::string(id);
}

/// Of a row: its content, and what it is found by.
Bytes Checksum(const std::string& key, ByteView content) {
    // The key is in it so that good content under a wrong key counts as damaged too.
    Bytes bytes(content.begin(), content.end());
    bytes.insert(bytes.end(), key.begin(), key.end());
    return Sha256(bytes);
}

void PutRecord(Database& database, const std::string& key, ByteView content) {
    database.Run(kPutRecord, {key, content, ByteView(Checksum(key, content))});
}

Bytes AnswerChecksum(std::string_view player, std::string_view signature, ByteView body) {
    return Checksum(std::string(player) + "/" + std::string(signature), body);
}

void PutAnswer(Database& database, std::string_view player, std::string_view signature, ByteView body) {
    database.Run(kPutAnswer, {player, signature, body, ByteView(AnswerChecksum(player, signature, body))});
}

/// What is done in it stays as a whole or not at all.
class Transaction {
  public:
    // BEGIN IMMEDIATE takes the write lock at once, not at the first write. SQLite doesn't nest
    // transactions, so only one of these may be alive for a database.
    explicit Transaction(Database& database) : m_database(database) { m_database.Run("BEGIN IMMEDIATE"); }
    ~Transaction() {
        if (m_isOver) return;
        try {
            m_database.Run("ROLLBACK");
        } catch (const StorageTrouble&) {
            // SQLite has done it already.
        }
    }
    void Commit() {
        m_database.Run("COMMIT");
        // Set only after COMMIT went through; if that throws, the destructor still rolls back.
        m_isOver = true;
    }

  private:
    Database& m_database;
    bool m_isOver = false;
};

void MakeTables(Database& database) {
    Transaction transaction(database);
    database.Run("CREATE TABLE records (key TEXT PRIMARY KEY, content BLOB, checksum BLOB)");
    database.Run("CREATE TABLE answers (player TEXT, signature TEXT, body BLOB, checksum BLOB)");
    database.Run("CREATE INDEX answers_by_player ON answers (player)");
    // CopyForToday() and TakeOldWorld() count on this record: editing a missing one gives null.
    PutRecord(database, KeyOf<Commons>(""), New<Commons>()->ToBSON());
    transaction.Commit();
}

using TakeRecord = std::function<void(const std::string& key, ByteView content, bool isWhole)>;

constexpr const char *kAllRecords = "SELECT key, content, checksum FROM records",
                     *kAllBackwards = "SELECT key, content, checksum FROM records ORDER BY rowid DESC";

void ReadRecords(Database& database, const char* sql, const TakeRecord& take) {
    database.Run(sql, {}, [&](const Database::Row& row) {
        const std::string key(row.Text(0));
        const Bytes checksum = Checksum(key, row.Blob(1));
        take(key, row.Blob(1), std::ranges::equal(checksum, row.Blob(2)));
    });
}

using TakeAnswer =
    std::function<void(std::string_view player, std::string_view signature, ByteView body, bool isWhole)>;

void ReadAnswers(Database& database, const TakeAnswer& take) {
    database.Run("SELECT player, signature, body, checksum FROM answers", {}, [&](const Database::Row& row) {
        const Bytes checksum = AnswerChecksum(row.Text(0), row.Text(1), row.Blob(2));
        take(row.Text(0), row.Text(1), row.Blob(2), std::ranges::equal(checksum, row.Blob(3)));
    });
}

/// Whether everything in it can be trusted.
bool IsWhole(Database& database) {
    bool isWhole = database.IsSound();
    ReadRecords(database, kAllRecords,
                [&](const std::string&, ByteView, bool isRowWhole) { isWhole &= isRowWhole; });
    ReadAnswers(database, [&](std::string_view, std::string_view, ByteView, bool isRowWhole) {
        isWhole &= isRowWhole;
    });
    return isWhole;
}

/// Does what it can with a file that may be damaged; answers whether that was everything.
bool Try(const std::function<void()>& read) {
    try {
        read();
        return true;
    } catch (const StorageTrouble& trouble) {
        // Only damage is swallowed; other trouble goes on to the caller.
        if (trouble.code != StorageTrouble::kDamaged) throw;
        return false;
    }
}

// --- What games kept before there was a database

class OldFile : public DataObject {
  public:
    RECORD(OldFile)
    Ref<World> world;
};

/// The same file, as far as it belongs to nobody.
class OldCommons : public DataObject {
  public:
    RECORD(OldCommons)
    Ref<Commons> world;
};

RECORD_MEMBERS(OldFile, DataObject, world)
RECORD_MEMBERS(OldCommons, DataObject, world)

}  // namespace

// --- Opening

Realm::~Realm() {
    // The database has to be closed before the lock goes, or another process could open the file
    // while this one still has it.
    m_database.reset();
    if (m_lock >= 0) close(m_lock);
}

/// Moves what is complete to its place.
static void Finish(const std::string& draft, const std::string& file) {
    if (!Files::Move(draft, file)) throw StorageTrouble(StorageTrouble::kClosed, "Can't write " + file);
}

void Realm::Open(int64_t now) {
    if (m_database) return;
    if (!Files::MakeFolder(m_folder) || access(m_folder.c_str(), W_OK) != 0)
        throw StorageTrouble(StorageTrouble::kClosed, m_folder + " can't be written");
    // A lock from an earlier try that failed further down is still held, so it isn't taken again.
    if (m_lock < 0) m_lock = Files::Lock(File());
    if (m_lock < 0) throw StorageTrouble(StorageTrouble::kInUse, File() + " is in use");

    const bool isNew = !Files::Exists(File());
    if (isNew) {
        // Under its own name it always has its tables: an empty one would pass for that of a new player.
        Files::Delete(Draft());
        // The temporary closes the draft at the end of this statement, before Finish() moves it.
        MakeTables(*std::make_unique<Database>(Draft()));
        Finish(Draft(), File());
    }
    // A bad checksum is thrown as damage, so that it ends in the same false as a page that can't
    // be read. The file is closed again before Rescue() replaces it.
    const bool isWhole = Try([&] {
        if (!IsWhole(*std::make_unique<Database>(File())))
            throw StorageTrouble(StorageTrouble::kDamaged, File() + " is damaged");
    });
    if (!isWhole) Rescue();
    m_database = std::make_unique<Database>(File());
    TakeOldWorld();
    if (!isNew) CopyForToday(now);
}

std::string Realm::CopyFile(int number) const {
    return m_folder + "/copy-" + std::to_string(number % kCopies) + ".db";
}

void Realm::CopyForToday(int64_t now) {
    constexpr int64_t kDayMs = 86'400'000;
    Commons& commons = *Edit<Commons>("");
    // The number goes up once a day, so a second start on that day writes the same file again.
    // Going from 3 to 4 writes copy-1.db over number 1, while 2 and 3 stay in copy-2.db and
    // copy-0.db.
    if (commons.copyDay != now / kDayMs) ++commons.copies;
    commons.copyDay = now / kDayMs;
    try {
        // Kept first, since CopiesFromNewest() reads the number out of the copy itself.
        Keep();
        m_database->CopyTo(CopyFile(commons.copies));
    } catch (const StorageTrouble& trouble) {
        LogWarning(std::string("There is no copy of today: ") + trouble.what());
        Undo();
    }
}

/// Puts a new database in the place of a damaged one, with all of it that can be trusted. What is missing
/// comes out of the newest copy that has it; players are asked first.
void Realm::Rescue() const {
    Files::Delete(Draft());
    {
        // Lives in a block of its own, so that it is closed before the draft is moved.
        Database rescued(Draft());
        MakeTables(rescued);
        Transaction transaction(rescued);
        Ref<Commons> commons;
        std::set<std::string> found, damaged;
        const auto take = [&](const std::string& key, ByteView content, bool isWhole) {
            // The first whole version of a key wins, so the second pass and the older copies add
            // only what is still missing. Damaged keys are noted, because a copy may still have
            // them whole. Commons waits for the end, where hasLost is set.
            if (!isWhole) return void(damaged.insert(key));
            if (!found.insert(key).second) return;
            if (key == KeyOf<Commons>(""))
                commons = DataObject::FromBytes<Commons>(content);
            else
                PutRecord(rescued, key, content);
        };
        Try([&] {
            Database old(File());
            // From both ends, since reading stops at a damaged page.
            for (const char* sql : {kAllRecords, kAllBackwards})
                Try([&] { ReadRecords(old, sql, take); });
            // Each pass has its own Try, so that damage that ends one doesn't keep the next from
            // running.
            Try([&] {
                ReadAnswers(old, [&](auto player, auto signature, ByteView body, bool isWhole) {
                    if (isWhole) PutAnswer(rescued, player, signature, body);
                });
            });
        });

        const std::string worlds = KeyOf<World>("");
        const auto lose = [&](const std::string& key, World* copy) {
            // A player's world is not put back by itself: LostWorld, under the same id, holds the
            // copy, or null if there is none.
            LostWorld* lost = New<LostWorld>();
            lost->copy = copy;
            take(KeyOf<LostWorld>(key.substr(worlds.size())), lost->ToBSON(), true);
        };
        for (const std::string& file : CopiesFromNewest()) {
            Database copy(file);
            ReadRecords(copy, kAllRecords, [&](const std::string& key, ByteView content, bool isWhole) {
                if (!isWhole || found.contains(key)) return;
                if (!key.starts_with(worlds)) return take(key, content, true);
                // Marks the world as dealt with, so that older copies of it are passed over and
                // the loop below doesn't enter it without a copy.
                found.insert(key);
                lose(key, DataObject::FromBytes<World>(content));
            });
        }
        for (const std::string& key : damaged) {
            if (key.starts_with(worlds) && !found.contains(key)) lose(key, nullptr);
        }
        if (!commons) commons = New<Commons>();
        commons->hasLost = true;
        // Replaces the one from MakeTables(). It comes from the old file, else from the newest
        // copy that has it, else it is new.
        PutRecord(rescued, KeyOf<Commons>(""), commons->ToBSON());
        transaction.Commit();
    }
    int number = 1;
    while (Files::Exists(DamagedFile(number)))
        ++number;
    LogWarning(File() + " is damaged. What could be read goes on; all of it is in " + DamagedFile(number));
    // A second name for the damaged file instead of a move: its own name stays taken until
    // Finish() puts the new file there. Were it vacant and the server stopped, the next Open()
    // would start a new, empty database.
    if (link(File().c_str(), DamagedFile(number).c_str()) != 0)
        throw StorageTrouble(StorageTrouble::kClosed, "Can't write " + DamagedFile(number));
    // SQLite would take a -wal left beside the new database for its own.
    for (const char* part : {"-wal", "-shm"}) {
        if (Files::Exists(File() + part)) Finish(File() + part, DamagedFile(number) + part);
    }
    Finish(Draft(), File());
}

/// Those that can be read.
std::vector<std::string> Realm::CopiesFromNewest() const {
    std::map<int, std::string, std::greater<>> copies;
    for (int i = 0; i < kCopies; ++i) {
        if (!Files::Exists(CopyFile(i))) continue;
        Try([&] {
            Database copy(CopyFile(i));
            int number = 0;
            ReadRecords(copy, kAllRecords, [&](const std::string& key, ByteView content, bool isWhole) {
                // A copy whose Commons isn't whole keeps number 0 and comes last. One that is
                // damaged so that reading throws is left out, since it never gets to the line that
                // adds it.
                if (isWhole && key == KeyOf<Commons>(""))
                    number = DataObject::FromBytes<Commons>(content)->copies;
            });
            copies[number] = CopyFile(i);
        });
    }
    std::vector<std::string> files;
    for (const auto& [number, file] : copies)
        files.push_back(file);
    return files;
}

/// It goes once the database holds what was in it.
void Realm::TakeOldWorld() {
    const std::string file = m_folder + "/world";
    if (!Files::Exists(file)) return;
    const std::optional<Bytes> bytes = Files::Read(file);
    if (!bytes) throw StorageTrouble(StorageTrouble::kClosed, "Can't read " + file);
    const OldFile* old = DataObject::FromBytes<OldFile>(*bytes);
    const OldCommons* oldCommons = DataObject::FromBytes<OldCommons>(*bytes);
    Commons& commons = *Edit<Commons>("");
    if (!old || !old->world || !oldCommons) {
        LogWarning(file + " is damaged; it goes on as " + file + ".damaged");
        commons.hasLost = true;
        Keep();
        return Finish(file, file + ".damaged");
    }
    // The world may be there already, when an earlier run stopped between Keep() and Delete();
    // what the player has done since then must not be overwritten.
    if (old->world->player && !Find<World>(old->world->player->playerId)) {
        commons.files = oldCommons->world->files;
        commons.lastPlayer = old->world->player->playerId;
        Put(KeyOf<World>(commons.lastPlayer), old->world);
    }
    Keep();
    Files::Delete(file);
    Files::Delete(file + ".lock");
}

/// Somebody has deleted the folder. What players have must not depend on it.
void Realm::ComeBack() {
    Files::MakeFolder(m_folder);
    // The open connection still reaches the deleted file, so everything is copied from it before
    // it is replaced. The old lock belongs to what was deleted, so a new one is taken.
    m_database->CopyTo(File());
    m_database = std::make_unique<Database>(File());
    close(m_lock);
    m_lock = Files::Lock(File());
}

// --- Records

Ref<DataObject> Realm::Load(const std::string& key, Reader read) {
    const auto known = m_entries.find(key);
    // An entry with no record means removed but not kept yet; it answers null without asking the
    // database, which still has the row.
    if (known != m_entries.end()) {
        known->second.lastUse = ++m_uses;
        return known->second.record;
    }
    Entry entry;
    entry.lastUse = ++m_uses;
    m_database->Run("SELECT content, checksum FROM records WHERE key = ?", {key},
                    [&](const Database::Row& row) {
                        entry.checksum = Checksum(key, row.Blob(0));
                        // Both a wrong checksum and content that read() gives null for count as
                        // damage. Nothing goes into m_entries then, nor for a key without a row.
                        if (std::ranges::equal(entry.checksum, row.Blob(1))) entry.record = read(row.Blob(0));
                        if (!entry.record)
                            throw StorageTrouble(StorageTrouble::kDamaged, key + " is damaged in " + File());
                    });
    return entry.record ? m_entries.emplace(key, std::move(entry)).first->second.record : nullptr;
}

DataObject* Realm::Change(const std::string& key, Reader read) {
    const Ref<DataObject> record = Load(key, read);
    if (record) m_edited.insert(key);
    return record;
}

void Realm::Put(const std::string& key, DataObject* record) {
    // An empty checksum equals no real one, so Keep() writes the record even if its content is the
    // same as before. A null record stands for a removal.
    m_entries[key] = {record, {}, ++m_uses};
    m_edited.insert(key);
}

std::vector<std::string> Realm::IdsBehind(const std::string& prefix) {
    std::string end = prefix;
    // The end lies just behind all keys with this prefix: "a/" gives "a0", and whatever starts
    // with "a/" sorts between the two.
    ++end.back();
    std::set<std::string> keys;
    m_database->Run("SELECT key FROM records WHERE key >= ? AND key < ?", {prefix, end},
                    [&](const Database::Row& row) { keys.emplace(row.Text(0)); });
    for (const std::string& key : m_edited) {
        if (!key.starts_with(prefix)) continue;
        m_entries.at(key).record ? void(keys.insert(key)) : void(keys.erase(key));
    }
    std::vector<std::string> ids;
    for (const std::string& key : keys)
        ids.push_back(key.substr(prefix.size()));
    return ids;
}

// --- What a request changed

std::vector<Ref<DataObject>> Realm::Changes() const {
    std::vector<Ref<DataObject>> changes;
    for (const std::string& key : m_edited) {
        const Entry& entry = m_entries.at(key);
        // m_edited only tells what may have changed; the bytes decide. A removed record appears as
        // an empty Ref.
        if (!entry.record || Checksum(key, entry.record->ToBSON()) != entry.checksum)
            changes.push_back(entry.record);
    }
    return changes;
}

void Realm::Keep(std::string_view player, std::string_view signature, ByteView answer) {
    // Has to come before the transaction, which holds a reference to the database that ComeBack()
    // replaces.
    if (!m_database->IsInPlace()) ComeBack();
    std::map<std::string, Bytes> checksums;
    Transaction transaction(*m_database);
    for (const std::string& key : m_edited) {
        const Entry& entry = m_entries.at(key);
        if (!entry.record) {
            m_database->Run("DELETE FROM records WHERE key = ?", {key});
            continue;
        }
        const Bytes content = entry.record->ToBSON();
        const Bytes checksum = Checksum(key, content);
        if (checksum == entry.checksum) continue;
        m_database->Run(kPutRecord, {key, content, checksum});
        // Set aside until the commit: if anything throws before, the entries still carry the
        // checksums of what the database has, and another Keep() compares with those.
        checksums[key] = checksum;
    }
    if (!signature.empty()) {
        PutAnswer(*m_database, player, signature, answer);
        m_database->Run(kForgetAnswers, {player});
    }
    transaction.Commit();

    // m_edited is emptied only after the commit, and ForgetUnused() comes after that, or it could
    // drop a change that isn't written.
    for (const std::string& key : std::exchange(m_edited, {})) {
        if (!m_entries.at(key).record) m_entries.erase(key);
    }
    for (auto& [key, checksum] : checksums)
        m_entries.at(key).checksum = std::move(checksum);
    ForgetUnused();
}

void Realm::Undo() {
    // Entries are dropped, not restored: the next Load() reads them from the database.
    for (const std::string& key : std::exchange(m_edited, {}))
        m_entries.erase(key);
}

/// Players come and go; the records of those who are about stay.
void Realm::ForgetUnused() {
    constexpr size_t kMost = 1000;
    if (m_entries.size() <= kMost) return;
    std::vector<int64_t> uses;
    for (const auto& [key, entry] : m_entries)
        uses.push_back(entry.lastUse);
    // No two entries share a lastUse, so exactly the 500 used longest ago go: of 1001 entries, 501
    // stay.
    const auto middle = uses.begin() + kMost / 2;
    std::ranges::nth_element(uses, middle);
    std::erase_if(m_entries, [&](const auto& entry) { return entry.second.lastUse < *middle; });
}

std::optional<Bytes> Realm::FindAnswer(std::string_view player, std::string_view signature) {
    std::optional<Bytes> answer;
    m_database->Run("SELECT body FROM answers WHERE player = ? AND signature = ?", {player, signature},
                    [&](const Database::Row& row) {
                        const ByteView body = row.Blob(0);
                        answer = Bytes(body.begin(), body.end());
                    });
    return answer;
}

}  // namespace Backend
