#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include "backend/storage/Realm.h"
#include "backend/storage/Tables.h"
#include "base/Log.h"
#include "engine/Files.h"

// The copies of the Realm, and how it goes on from them when it is damaged.

namespace Files = Engine::Files;

namespace Backend {

static int64_t DayOf(int64_t time) {
    return time / 86'400'000;
}

std::string Realm::CopyFile(int number) const {
    return m_folder + "/copy-" + std::to_string(number % kCopies) + ".db";
}

void Realm::BeginCopy(int64_t now) {
    Commons& commons = *Edit<Commons>("");
    m_copyDay = DayOf(now);
    if (commons.copyDay != m_copyDay) ++commons.copies;
    commons.copyDay = m_copyDay;
    try {
        Keep();
        m_copy = std::make_unique<Draft>(CopyFile(commons.copies));
        MakeTables(**m_copy);
        m_copiedUntil.clear();
    } catch (const StorageTrouble& trouble) {
        LogWarning(std::string("There is no copy of today: ") + trouble.what());
        m_copy.reset();
        Undo();
    }
}

void Realm::CopyOn(int64_t now) {
    constexpr size_t kPiece = 2 << 20;
    if (!m_copy && m_copyDay != DayOf(now)) BeginCopy(now);
    if (!m_copy) return;
    try {
        bool isComplete = false;
        Transaction transaction(**m_copy);
        for (size_t size = 0; size < kPiece && !isComplete;) {
            std::string last;
            ReadRecords(*m_database, kNextRecords,
                        [&](const RecordRow& row) {
                            // One that nobody can read mustn't take the place of one that was readable.
                            if (!row.isWhole || (row.key.starts_with(KeyOf<Account>("")) &&
                                                 !DataObject::FromBytes<Account>(row.content)))
                                Refuse(row.key, row.isWhole);
                            PutRecord(**m_copy, row.key, row.content, row.checksum);
                            size += row.content.size();
                            last = row.key;
                        },
                        {m_copiedUntil});
            isComplete = last.empty();
            if (!isComplete) m_copiedUntil = last;
        }
        transaction.Commit();
        if (!isComplete) return;
        m_copy->TakePlace();
        m_copy.reset();
    } catch (const StorageTrouble& trouble) {
        m_copy.reset();
        if (trouble.code == StorageTrouble::kDamaged) throw;
        LogWarning(std::string("There is no copy of today: ") + trouble.what());
    }
}

/// Those that can be read.
std::vector<std::string> Realm::CopiesFromNewest(int64_t version) const {
    std::multimap<int, std::string, std::greater<>> copies;
    for (int i = 0; i < kCopies; ++i) {
        if (!Files::Exists(CopyFile(i))) continue;
        Try([&] {
            Database copy(CopyFile(i), Database::Use::Kept);
            Try([&] { UpdateTables(copy, version); });  // those of later games may be readable, too
            int number = 0;
            ReadRecords(copy, kOneRecord,
                        [&](const RecordRow& row) {
                            const std::optional<Document> commons = ReadBson(row.content);
                            if (row.isWhole && commons) number = (*commons)["copies"].AsInt32();
                        },
                        {KeyOf<Commons>("")});
            copies.emplace(number, CopyFile(i));
        });
    }
    std::vector<std::string> files;
    for (const auto& [number, file] : copies)
        files.push_back(file);
    return files;
}

/// A rescue that fails is tried again each second, so it doesn't begin where it can't end.
void Realm::DemandRoom() const {
    int64_t size = Files::Size(File());
    for (int i = 0; i < kCopies; ++i)
        size = std::max(size, Files::Size(CopyFile(i)));
    std::error_code unknown;
    if (std::filesystem::space(m_folder, unknown).available < static_cast<uintmax_t>(size))
        throw StorageTrouble(StorageTrouble::kFull,
                             File() + " is damaged, and there is no room to rescue it");
}

/// Fills a new database out of the damaged one and its copies. Of each record the first that can be trusted
/// counts.
class Realm::Salvage {
  public:
    Salvage(Database& rescued, const std::set<std::string>& unreadable)
        : m_rescued(rescued), m_unreadable(unreadable), m_damaged(unreadable) {}

    /// When it is behind, the last that was done is missing, and nobody knows whose it was.
    void ReadDamaged(Database& damaged, bool isBehind) {
        // From both ends, since reading stops at a damaged page.
        for (const char* sql : {kAllRecords, kAllBackwards}) {
            Try([&] {
                ReadRecords(damaged, sql, [&](const RecordRow& row) {
                    if (row.isWhole && IsUnderstood(row)) return Take(row.key, row.content, isBehind);
                    m_damaged.insert(row.key);
                    if (row.isWhole) m_unread[row.key] = {{row.content.begin(), row.content.end()}, isBehind};
                });
            });
        }
    }

    /// Answers whether all of it is understood.
    bool ReadCopy(const std::string& file) {
        return Try([&] {
            Database copy(file, Database::Use::Kept);
            ReadRecords(copy, kAllRecords, [&](const RecordRow& row) {
                // What isn't understood any more wouldn't be in a copy, either.
                if (row.isWhole && (row.key.starts_with(m_accounts) || !m_unreadable.contains(row.key)))
                    Take(row.key, row.content, true);
            });
            VersionOf(copy);
        });
    }

    void AddWhatIsMissing() {
        for (const std::string& key : m_damaged) {
            if (key.starts_with(m_accounts) && !m_found.contains(key)) Lose(key, nullptr);
        }
        if (!m_commons) {
            m_commons = New<Commons>();
            m_commons->hasLostKey = true;
        }
        Put(KeyOf<Commons>(""), m_commons->ToBSON());
    }

  private:
    struct Unread {
        Bytes content;
        bool isOld = false;
    };

    /// Where one isn't understood, there may be more.
    bool IsUnderstood(const RecordRow& row) const {
        return m_unreadable.empty() ||
               (!m_unreadable.contains(row.key) &&
                (!row.key.starts_with(m_accounts) || DataObject::FromBytes<Account>(row.content)));
    }

    void Take(const std::string& key, ByteView content, bool isOld) {
        if (m_found.contains(key)) return;
        if (key == KeyOf<Commons>("")) {
            TakeCommons(content);
        } else if (isOld && key.starts_with(m_lostOnes)) {
            TakeOldLoss(key, content);
        } else if (!isOld || !key.starts_with(m_accounts)) {
            Put(key, content);
        } else if (Account* account = DataObject::FromBytes<Account>(content)) {
            Lose(key, account);
        } else {
            m_unread.try_emplace(key, Bytes(content.begin(), content.end()), true);
            m_damaged.insert(key);
        }
    }

    void TakeCommons(ByteView content) {
        // Without the key that signs the sessions, nobody could come back to their account.
        if (m_commons && !m_commons->sessionKey.empty()) return;
        const Ref<Commons> next = DataObject::FromBytes<Commons>(content);
        if (next && (!m_commons || !next->sessionKey.empty())) m_commons = next;
    }

    /// The account was lost before. Its player may have gone on since then.
    void TakeOldLoss(const std::string& key, ByteView content) {
        const std::string account = m_accounts + key.substr(m_lostOnes.size());
        const LostAccount* lost = DataObject::FromBytes<LostAccount>(content);
        if (!lost || m_found.contains(account)) return;
        if (!DataObject::FromBytes<Account>(lost->unread)) m_unread.try_emplace(account, lost->unread, true);
        if (Account* copy = lost->Copy())
            Lose(account, copy);
        else
            m_damaged.insert(account);
    }

    /// The player is asked whether to go on with the copy.
    void Lose(const std::string& key, Account* copy) {
        LostAccount* lost = New<LostAccount>();
        if (copy) lost->copy = ReadBson(copy->ToBSON()).value();
        lost->unread = m_unread[key].content;
        lost->isOld = m_unread[key].isOld;
        m_found.insert(key);
        Put(m_lostOnes + key.substr(m_accounts.size()), lost->ToBSON());
    }

    void Put(const std::string& key, ByteView content) {
        if (m_found.insert(key).second) PutRecord(m_rescued, key, content);
    }

    Database& m_rescued;
    const std::set<std::string>& m_unreadable;
    const std::string m_accounts = KeyOf<Account>(""), m_lostOnes = KeyOf<LostAccount>("");
    Ref<Commons> m_commons;
    std::set<std::string> m_found, m_damaged;  ///< keys
    std::map<std::string, Unread> m_unread;    ///< whole, but not understood
};

/// Makes a new database of a damaged one, with all of it that can be trusted. What is missing comes out of
/// the newest copy that has it; players are asked first.
void Realm::Rescue() const {
    DemandRoom();
    std::vector<std::string> notUnderstood;  // copies
    Draft draft(RescuedFile());
    {
        std::unique_ptr<Database> old;
        int64_t version = kNewestVersion, commits = m_commits;
        bool isBehind = false;
        Try([&] {
            if (!Files::Exists(File())) return;
            old = std::make_unique<Database>(File());
            old->LeaveLog();
            version = VersionOf(*old);
            isBehind = CommitsIn(*old) < m_commits;
            commits = std::max(commits, CommitsIn(*old));  // answers are forgotten by their numbers
        });
        MakeTables(*draft, version);
        Transaction transaction(*draft);
        Salvage salvage(*draft, m_unreadable);
        if (old) salvage.ReadDamaged(*old, isBehind);
        if (old && version > 0) Try([&] { CopyRequests(*old, *draft); });
        for (const std::string& file : CopiesFromNewest(version))
            if (!salvage.ReadCopy(file)) notUnderstood.push_back(file);
        salvage.AddWhatIsMissing();
        if (version > 0) SetCommits(*draft, commits);
        transaction.Commit();
    }
    draft.TakePlace();
    TakeRescued();
    // The next ones would take their place, and may have less.
    for (const std::string& file : notUnderstood)
        Finish(file, NextDamagedFile());
}

std::string Realm::NextDamagedFile() const {
    int number = 1;
    while (Files::Exists(DamagedFile(number)))
        ++number;
    return DamagedFile(number);
}

/// Puts what was rescued in the place of the damaged database, which is kept. The next start goes on with it
/// when the server is killed meanwhile.
void Realm::TakeRescued() const {
    if (!Files::Exists(RescuedFile())) return;
    const std::string damaged = NextDamagedFile();
    // The log comes first, so that both get the same number.
    if (Files::Size(File() + "-wal") > 0) Finish(File() + "-wal", damaged + "-wal");
    if (Files::Exists(File())) {
        LogWarning(File() + " is damaged. What could be read goes on; all of it is in " + damaged);
        Finish(File(), damaged);
    }
    DeleteLeftovers(File());
    Finish(RescuedFile(), File());
}

}  // namespace Backend
