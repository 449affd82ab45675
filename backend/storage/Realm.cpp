#include "backend/storage/Realm.h"

#include <unistd.h>

#include <algorithm>

#include "backend/storage/Tables.h"
#include "base/Crypto.h"
#include "base/Log.h"
#include "base/Zip.h"
#include "data/Members.h"
#include "engine/Files.h"

namespace Files = Engine::Files;

namespace Backend {

namespace {

constexpr const char* kPutEntry = "INSERT OR REPLACE INTO list VALUES (?, ?)";

/// Behind all keys that begin with it.
std::string EndOf(std::string prefix) {
    ++prefix.back();
    return prefix;
}

// --- What games kept before there was a database

class OldFile : public DataObject {
  public:
    RECORD(OldFile)
    Ref<Account> world;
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
    m_copy.reset();
    const bool wasOpen = m_database != nullptr;
    m_database.reset();
    // When nothing is left in the log, nothing can be missing: the next start doesn't compare. Another
    // database may lie here then.
    if (wasOpen && Files::Size(File() + "-wal") <= 0 && ftruncate(m_lock, 0) != 0)
        LogWarning("Can't write the lock");
    if (m_lock >= 0) close(m_lock);
}

void Realm::Open(int64_t now) {
    if (m_database) return;
    if (!Files::MakeFolder(m_folder) || access(m_folder.c_str(), W_OK) != 0)
        throw StorageTrouble(StorageTrouble::kClosed, m_folder + " can't be written");
    if (m_lock < 0) m_lock = Files::Lock(File());
    if (m_lock < 0) throw StorageTrouble(StorageTrouble::kInUse, File() + " is in use");
    if (pread(m_lock, &m_commits, sizeof m_commits, 0) != sizeof m_commits) m_commits = 0;

    // They may have the room that a rescue needs.
    for (const std::string& file : {File(), RescuedFile()})
        Draft::DeleteUnfinished(file);
    for (int i = 0; i < kCopies; ++i)
        Draft::DeleteUnfinished(CopyFile(i));

    TakeRescued();
    const bool isMissing = !Files::Exists(File());
    bool isNew = isMissing;
    for (int i = 0; i < kCopies; ++i)
        isNew &= !Files::Exists(CopyFile(i));
    if (isNew) {
        // Under its own name it always has its tables: an empty one would pass for that of a new player.
        Draft draft(File());
        MakeTables(*draft);
        Commons* commons = New<Commons>();
        commons->sessionKey = NewGuid();  // not only in the log, which may get lost
        PutRecord(*draft, KeyOf<Commons>(""), commons->ToBSON());
        draft.TakePlace();
    } else if (isMissing || !IsWhole()) {
        Rescue();
    }
    m_unreadable.clear();
    m_isDoubtful = false;
    auto database = std::make_unique<Database>(File());
    UpdateTables(*database);
    m_commits = CommitsIn(*database);
    m_database = std::move(database);
    try {
        TakeOldFile();
        if (Commons& commons = *Edit<Commons>(""); commons.sessionKey.empty()) commons.sessionKey = NewGuid();
        Keep();
        if (isNew) return;
        BeginCopy(now);
        CopyOn(now);
    } catch (const StorageTrouble&) {
        Close();  // or the next call would find it open
        throw;
    }
}

void Realm::Close() {
    m_copy.reset();
    m_database.reset();
    m_records.clear();
    m_edited.clear();
    m_newSessions.clear();
    m_list.clear();
    m_listed.clear();
    m_ratings.clear();
    m_isDoubtful = true;
}

/// Whether the database can be trusted, as far as a start can tell. Brings an older one up to date.
bool Realm::IsWhole() const {
    // The records of larger ones are looked at when they are used or copied.
    constexpr int64_t kLargestSearched = 256 << 20;
    if (!m_unreadable.empty()) return false;
    return Try([&] {
        const auto demand = [&](bool isFulfilled) {
            if (!isFulfilled) throw StorageTrouble(StorageTrouble::kDamaged, File() + " is damaged");
        };
        // Whoever deletes the lock of a running server lets in another one.
        Database database(File(), Database::Use::Alone);
        database.LeaveLog();
        demand(CommitsIn(database) >= m_commits);
        const int64_t size = m_isDoubtful ? 0 : Files::Size(File());
        demand(size > kLargestSearched || database.IsSound());
        demand(size > kLargestRead || HasWholeRecords(database));
        bool hasCommons = false;
        ReadRecords(database, kOneRecord, [&](const RecordRow& row) { hasCommons = row.isWhole; },
                    {KeyOf<Commons>("")});
        demand(hasCommons);
        UpdateTables(database);
    });
}

/// Takes over what a game without a database has kept in a file, and deletes that.
void Realm::TakeOldFile() {
    const std::string file = m_folder + "/world";
    if (!Files::Exists(file)) return;
    const std::optional<Bytes> bytes = Files::Read(file);
    if (!bytes) throw StorageTrouble(StorageTrouble::kClosed, "Can't read " + file);
    const OldFile* old = DataObject::FromBytes<OldFile>(*bytes);
    const OldCommons* oldCommons = DataObject::FromBytes<OldCommons>(*bytes);
    Commons& commons = *Edit<Commons>("");
    if (!old || !old->world || !oldCommons) {
        LogWarning(file + " is damaged; it goes on as " + file + ".damaged");
        commons.hasLostKey = true;
        Keep();
        return Finish(file, file + ".damaged");
    }
    if (old->world->player && !Find<Account>(old->world->player->playerId)) {
        commons.files = oldCommons->world->files;
        commons.lastPlayer = old->world->player->playerId;
        Put(KeyOf<Account>(commons.lastPlayer), old->world);
    }
    Keep();
    Files::Delete(file);
    Files::Delete(file + ".lock");
}

/// Somebody has deleted the folder. What players have must not depend on it.
void Realm::ComeBack() {
    Files::MakeFolder(m_folder);
    {
        Draft draft(File());
        m_database->CopyTo(*draft);
        draft.TakePlace();
    }
    m_database = std::make_unique<Database>(File());
    close(m_lock);
    m_lock = Files::Lock(File());
}

/// The log of a database that was killed may have lost its end. Then it has fewer commits than stand beside
/// it, in the file that locks it.
void Realm::NoteCommits(int64_t number) {
    m_commits = number;
    if (pwrite(m_lock, &number, sizeof number, 0) != sizeof number)
        LogOnce(LogLevel::Warning, "Can't write the lock of " + File());
}

// --- Records

Ref<DataObject> Realm::Load(const std::string& key, Reader read) {
    const auto known = m_records.find(key);
    if (known != m_records.end()) {
        known->second.lastUse = ++m_uses;
        return known->second.record;
    }
    Used used;
    used.lastUse = ++m_uses;
    ReadRecords(*m_database, kOneRecord,
                [&](const RecordRow& row) {
                    used.checksum = Bytes(row.checksum.begin(), row.checksum.end());
                    used.record = row.isWhole ? read(row.content) : nullptr;
                    if (!used.record) Refuse(key, row.isWhole);
                },
                {key});
    if (!used.record && (m_list.contains(key) || key == KeyOf<Commons>(""))) Refuse(key);
    return used.record ? m_records.emplace(key, std::move(used)).first->second.record : nullptr;
}

/// Something is damaged: a record, or what leads to it. One that is whole isn't understood by this game.
void Realm::Refuse(const std::string& key, bool isWhole) {
    if (isWhole) m_unreadable.insert(key);
    throw StorageTrouble(StorageTrouble::kDamaged, key + " is damaged in " + File());
}

/// Looks at all records instead of the index.
void Realm::SearchFor(const std::string& key) {
    m_database->Run("SELECT key FROM records NOT INDEXED WHERE key = ?", {key},
                    [&](const Database::Row&) { Refuse(key); });
}

DataObject* Realm::Change(const std::string& key, Reader read) {
    const Ref<DataObject> record = Load(key, read);
    if (record) m_edited.insert(key);
    return record;
}

void Realm::Put(const std::string& key, DataObject* record) {
    m_records[key] = {record, {}, ++m_uses};
    m_edited.insert(key);
}

/// Keeps the memory small: what wasn't used for long is read again when it is needed.
void Realm::ForgetUnused() {
    constexpr size_t kMost = 1000;
    if (m_records.size() <= kMost) return;
    std::vector<int64_t> uses;
    for (const auto& [key, used] : m_records)
        uses.push_back(used.lastUse);
    const auto middle = uses.begin() + kMost / 2;
    std::ranges::nth_element(uses, middle);
    std::erase_if(m_records, [&](const auto& used) { return used.second.lastUse < *middle; });
}

// --- What is searched and sorted

static DataObject* EntryOf(const DataObject* record) {
    const auto* listed = dynamic_cast<const Listed*>(record);
    return listed ? listed->MakeEntry() : nullptr;
}

void Realm::ReadList(const Kind& kind) {
    if (m_listed.contains(kind.prefix)) return;
    // The row without an id tells that the others are complete.
    bool isWhole = false;
    m_database->Run("SELECT key, content FROM list WHERE key >= ? AND key < ?",
                    {kind.prefix, EndOf(kind.prefix)}, [&](const Database::Row& row) {
                        if (row.Text(0) == kind.prefix) return void(isWhole = true);
                        const ByteView content = row.Blob(1);
                        DataObject* entry = kind.readEntry(content);
                        isWhole &= entry != nullptr;
                        m_list.insert_or_assign(std::string(row.Text(0)),
                                                ListRow{entry, Bytes(content.begin(), content.end())});
                    });
    if (!isWhole) MakeList(kind);
    m_listed.insert(kind.prefix);
    m_ratings.clear();
    for (const auto& [key, row] : m_list)
        if (const auto* player = dynamic_cast<const PlayerEntry*>(row.entry.Get()))
            m_ratings[player->season].push_back(player->rating);
    for (auto& [season, ratings] : m_ratings)
        std::ranges::sort(ratings);
}

/// Makes the entries anew, out of the records: the database comes from an older game, or was damaged.
void Realm::MakeList(const Kind& kind) {
    std::erase_if(m_list, [&](const auto& row) { return row.first.starts_with(kind.prefix); });
    Transaction transaction(*m_database);
    m_database->Run("DELETE FROM list WHERE key >= ? AND key < ?", {kind.prefix, EndOf(kind.prefix)});
    ReadRecords(*m_database, kRecordsBetween,
                [&](const RecordRow& row) {
                    const Ref<DataObject> record = row.isWhole ? kind.readRecord(row.content) : nullptr;
                    if (!record) Refuse(row.key, row.isWhole);
                    ListRow listed{EntryOf(record), {}};
                    listed.content = listed.entry->ToBSON();
                    m_database->Run(kPutEntry, {row.key, listed.content});
                    m_list[row.key] = std::move(listed);
                },
                {kind.prefix, EndOf(kind.prefix)});
    m_database->Run(kPutEntry, {kind.prefix, ByteView()});
    transaction.Commit();
}

const DataObject* Realm::EntryAt(const std::string& key) const {
    if (m_edited.contains(key)) return EntryOf(m_records.at(key).record);
    const auto row = m_list.find(key);
    return row == m_list.end() ? nullptr : row->second.entry.Get();
}

std::vector<Realm::ListedEntry> Realm::EntriesBehind(const std::string& prefix) const {
    std::vector<ListedEntry> entries;
    entries.reserve(m_list.size() + m_edited.size());
    const auto add = [&](std::string_view key, const DataObject* entry) {
        if (entry) entries.emplace_back(key.substr(prefix.size()), entry);
    };
    const auto end = m_list.lower_bound(EndOf(prefix));
    auto edited = m_edited.lower_bound(prefix);
    const auto lastEdited = m_edited.lower_bound(EndOf(prefix));
    for (auto row = m_list.lower_bound(prefix); row != end; ++row) {
        for (; edited != lastEdited && *edited < row->first; ++edited)
            add(*edited, EntryAt(*edited));
        if (edited == lastEdited || *edited != row->first) add(row->first, row->second.entry);
    }
    for (; edited != lastEdited; ++edited)
        add(*edited, EntryAt(*edited));
    return entries;
}

void Realm::SetListRow(const std::string& key, ListRow row) {
    const auto known = m_list.find(key);
    const DataObject* old = known == m_list.end() ? nullptr : known->second.entry.Get();
    if (const auto* player = dynamic_cast<const PlayerEntry*>(old)) {
        std::vector<int>& ratings = m_ratings[player->season];
        ratings.erase(std::ranges::lower_bound(ratings, player->rating));
        if (ratings.empty()) m_ratings.erase(player->season);
    }
    if (const auto* player = dynamic_cast<const PlayerEntry*>(row.entry.Get())) {
        std::vector<int>& ratings = m_ratings[player->season];
        ratings.insert(std::ranges::lower_bound(ratings, player->rating), player->rating);
    }
    if (row.entry)
        m_list.insert_or_assign(key, std::move(row));
    else if (known != m_list.end())
        m_list.erase(known);
}

int Realm::PlayersAbove(int rating, const std::function<int(int last, int season)>& now) {
    ReadList(KindOf<Account>());
    int above = 0;
    for (const auto& [season, ratings] : m_ratings) {
        const auto isBelow = [&](int last) { return now(last, season) <= rating; };
        above += static_cast<int>(ratings.end() - std::ranges::partition_point(ratings, isBelow));
    }
    const std::string accounts = KeyOf<Account>("");
    for (auto key = m_edited.lower_bound(accounts); key != m_edited.end() && key->starts_with(accounts);
         ++key) {
        const auto kept = m_list.find(*key);
        const auto isAbove = [&](const DataObject* entry) {
            const auto* player = static_cast<const PlayerEntry*>(entry);
            return player && now(player->rating, player->season) > rating;
        };
        above += isAbove(EntryAt(*key)) - isAbove(kept == m_list.end() ? nullptr : kept->second.entry.Get());
    }
    return above;
}

// --- What a request changed

std::vector<Ref<DataObject>> Realm::Changes() const {
    std::vector<Ref<DataObject>> changes;
    for (const std::string& key : m_edited) {
        const Used& used = m_records.at(key);
        if (!used.record || Checksum(key, used.record->ToBSON()) != used.checksum)
            changes.push_back(used.record);
    }
    return changes;
}

void Realm::Keep(const Answered* answered) {
    if (!m_database->IsInPlace()) ComeBack();
    std::map<std::string, Bytes> checksums;
    std::map<std::string, ListRow> rows;
    Transaction transaction(*m_database);
    for (const std::string& key : m_edited) {
        const Used& used = m_records.at(key);
        ListRow& row = rows[key];
        if (!used.record) {
            m_database->Run("DELETE FROM records WHERE key = ?", {key});
            m_database->Run("DELETE FROM list WHERE key = ?", {key});
            continue;
        }
        const Bytes content = used.record->ToBSON();
        const Bytes checksum = Checksum(key, content);
        if (checksum == used.checksum) {
            rows.erase(key);
            continue;
        }
        PutRecord(*m_database, key, content, checksum);
        checksums[key] = checksum;
        row.entry = EntryOf(used.record);
        if (!row.entry) continue;
        row.content = row.entry->ToBSON();
        const auto known = m_list.find(key);
        if (known == m_list.end() || known->second.content != row.content)
            m_database->Run(kPutEntry, {key, row.content});
    }
    if (answered) KeepAnswer(*answered);
    const int64_t number = m_commits + 1;
    const bool hasChanged = answered || !rows.empty();
    if (hasChanged) SetCommits(*m_database, number);
    transaction.Commit();

    if (hasChanged) NoteCommits(number);
    for (auto& [key, row] : rows) {
        if (m_listed.contains(key.substr(0, key.find('/') + 1))) SetListRow(key, std::move(row));
    }
    for (const std::string& key : std::exchange(m_edited, {})) {
        if (!m_records.at(key).record) m_records.erase(key);
    }
    for (auto& [key, checksum] : checksums)
        m_records.at(key).checksum = std::move(checksum);
    m_newSessions.clear();
    ForgetUnused();
}

void Realm::Undo() {
    for (const std::string& key : std::exchange(m_edited, {}))
        m_records.erase(key);
    m_newSessions.clear();
}

void Realm::KeepAnswer(const Answered& answered) {
    const auto& [player, signature, session, answer] = answered;
    const Bytes packed = WriteZip({{"answer", Bytes(answer.begin(), answer.end())}}, 1);
    m_database->Run("INSERT OR REPLACE INTO requests VALUES (?, ?, ?, ?, ?)",
                    {player, signature, session, m_commits + 1, packed});
    // A game has at most 50 requests under way.
    m_database->Run(
        "UPDATE requests SET answer = NULL WHERE player = ?1 AND answer IS NOT NULL AND number < "
        "(SELECT number FROM requests WHERE player = ?1 AND answer IS NOT NULL "
        "ORDER BY number DESC LIMIT 1 OFFSET 59)",
        {player});
    // Whoever logs in again later may just as well get a new answer.
    m_database->Run(
        "DELETE FROM requests WHERE player = '' AND number < "
        "(SELECT number FROM requests WHERE player = '' ORDER BY number DESC LIMIT 1 OFFSET 4)");
    for (const std::string& id : m_newSessions) {
        const Account& account = *Find<Account>(id);
        m_database->Run("DELETE FROM requests WHERE player = ? AND session NOT IN (?, ?) AND answer IS NULL",
                        {id, account.player->sessionId, account.earlierSession});
    }
}

std::optional<Bytes> Realm::FindAnswer(std::string_view player, std::string_view signature) {
    std::optional<Bytes> answer;
    m_database->Run("SELECT answer FROM requests WHERE player = ? AND signature = ?", {player, signature},
                    [&](const Database::Row& row) {
                        const ByteView packed = row.Blob(0);
                        answer =
                            ZipReader(Bytes(packed.begin(), packed.end())).Read("answer").value_or(Bytes());
                    });
    return answer;
}

}  // namespace Backend
