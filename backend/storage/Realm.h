#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "backend/storage/Draft.h"
#include "backend/storage/Records.h"

namespace Backend {

/// All that the server remembers: records by class and id, such as the Account of each player. What a request
/// changes in them is written in one step, together with its answer, or taken back.
///
///     const Clan* clan = realm.Find<Clan>(id);          // to look at; none for an unknown id
///     realm.Edit<Account>(playerId)->player->mmr += 5;  // to change
///     realm.Add<Clan>(id).name = "Night Owls";
///
/// Records share nothing with each other: what goes from one into another is copied with DeepCopy().
class Realm {
  public:
    /// It does nothing until it is opened.
    explicit Realm(std::string folder) : m_folder(std::move(folder)) {}
    ~Realm();
    Realm(const Realm&) = delete;

    /// What can't be trusted is put aside: LostAccount tells what becomes of players. Throws StorageTrouble,
    /// and may be called again after that.
    void Open(int64_t now);
    /// Something is damaged, or may be: the next Open() looks through everything.
    void Close();
    /// Copies a piece of it, when the day's copy isn't there yet. Called again and again.
    void CopyOn(int64_t now);

    template <class Record>
    const Record* Find(std::string_view id) {
        return static_cast<const Record*>(Load(KeyOf<Record>(id), &Read<Record>).Get());
    }
    template <class Record>
    Record* Edit(std::string_view id) {
        return static_cast<Record*>(Change(KeyOf<Record>(id), &Read<Record>));
    }
    /// The same for an id that somebody was given. It also looks past the index, which takes time: a record
    /// that only the index has lost is damaged.
    template <class Record>
    Record* EditGiven(std::string_view id) {
        Record* const record = Edit<Record>(id);
        if (!record && !id.empty()) SearchFor(KeyOf<Record>(id));
        return record;
    }
    /// A new one, also in place of another.
    template <class Record>
    Record& Add(std::string_view id, Record* record = New<Record>()) {
        Put(KeyOf<Record>(id), record);
        return *record;
    }
    template <class Record>
    void Remove(std::string_view id) {
        Put(KeyOf<Record>(id), nullptr);
    }

    // Entries are always in memory, so many of them can be searched and sorted. They hold until something is
    // kept.

    template <class Record>
    const typename Record::Entry* FindEntry(std::string_view id) {
        ReadList(KindOf<Record>());
        return static_cast<const typename Record::Entry*>(EntryAt(KeyOf<Record>(id)));
    }
    template <class Record>
    struct Listing {
        std::string_view id;
        const typename Record::Entry* entry;
    };
    /// All of a class, in alphabetical order of their ids.
    template <class Record>
    std::vector<Listing<Record>> List() {
        ReadList(KindOf<Record>());
        const std::vector<ListedEntry> entries = EntriesBehind(KeyOf<Record>(""));
        std::vector<Listing<Record>> list;
        list.reserve(entries.size());
        for (const auto& [id, entry] : entries)
            list.push_back({id, static_cast<const typename Record::Entry*>(entry)});
        return list;
    }
    /// How many players have a higher rating now, which follows from their last one and its season. It
    /// doesn't change their order.
    int PlayersAbove(int rating, const std::function<int(int last, int season)>& now);

    /// Those that differ from what was kept last.
    std::vector<Ref<DataObject>> Changes() const;
    /// A request that has changed something, and what its player was answered.
    struct Answered {
        std::string_view player, signature;  ///< "" for whoever had yet to log in
        std::string_view session;
        ByteView answer;
    };
    /// Writes them, and the answer that tells the player of it.
    void Keep(const Answered* answered = nullptr);
    /// Takes back all that happened since the last Keep().
    void Undo();

    /// What the player was answered to that request, if it changed anything. It is empty for an old one,
    /// whose answer is forgotten.
    std::optional<Bytes> FindAnswer(std::string_view player, std::string_view signature);
    /// A new session has begun. Of those that are over, what was asked is only known as long as its answer
    /// is: a battle's result may still come again.
    void ForgetAnswers(const std::string& player) { m_newSessions.insert(player); }

  private:
    using Reader = DataObject* (*)(ByteView);
    struct Used {
        Ref<DataObject> record;  ///< none once it was removed
        Bytes checksum;          ///< of what was kept
        int64_t lastUse = 0;
    };
    struct ListRow {
        Ref<DataObject> entry;
        Bytes content;
    };
    class Salvage;
    using ListedEntry = std::pair<std::string_view, const DataObject*>;
    struct Kind {
        std::string prefix;  ///< of its keys
        Reader readRecord, readEntry;
    };

    template <class Record>
    static std::string KeyOf(std::string_view id) {
        return std::string(Record::kTypeName) + "/" + std::string(id);
    }
    template <class Record>
    static DataObject* Read(ByteView bytes) {
        return DataObject::FromBytes<Record>(bytes);
    }
    template <class Record>
    static Kind KindOf() {
        return {KeyOf<Record>(""), &Read<Record>, &Read<typename Record::Entry>};
    }
    Ref<DataObject> Load(const std::string& key, Reader read);
    void SearchFor(const std::string& key);
    [[noreturn]] void Refuse(const std::string& key, bool isWhole = false);
    DataObject* Change(const std::string& key, Reader read);
    void Put(const std::string& key, DataObject* record);
    void ForgetUnused();
    void KeepAnswer(const Answered& answered);

    void ReadList(const Kind& kind);
    void MakeList(const Kind& kind);
    const DataObject* EntryAt(const std::string& key) const;
    std::vector<ListedEntry> EntriesBehind(const std::string& prefix) const;
    void SetListRow(const std::string& key, ListRow row);

    static constexpr int kCopies = 3;
    std::string File() const { return m_folder + "/realm.db"; }
    std::string DamagedFile(int number) const {
        return m_folder + "/damaged-" + std::to_string(number) + ".db";
    }
    std::string NextDamagedFile() const;
    std::string RescuedFile() const { return m_folder + "/rescued.db"; }
    std::string CopyFile(int number) const;
    std::vector<std::string> CopiesFromNewest(int64_t version) const;
    bool IsWhole() const;
    void DemandRoom() const;
    void Rescue() const;
    void TakeRescued() const;
    void TakeOldFile();
    void BeginCopy(int64_t now);
    void ComeBack();
    void NoteCommits(int64_t number);

    const std::string m_folder;
    int m_lock = -1;
    std::unique_ptr<Database> m_database;
    std::unordered_map<std::string, Used> m_records;  ///< those in use, by key
    std::set<std::string> m_edited;                   ///< keys of those that may have changed
    int64_t m_uses = 0;

    std::map<std::string, ListRow, std::less<>> m_list;  ///< by key
    std::set<std::string> m_listed;                      ///< the kinds that were read
    std::map<int, std::vector<int>> m_ratings;           ///< of all players there, by season, sorted

    int64_t m_commits = 0;  ///< so many have to be in the database
    std::set<std::string> m_newSessions;
    std::set<std::string> m_unreadable;  ///< keys of records that are whole, but no longer understood
    bool m_isDoubtful = false;

    std::unique_ptr<Draft> m_copy;  ///< while it is being made
    std::string m_copiedUntil;      ///< the last key that is in it
    int64_t m_copyDay = 0;          ///< that of the last try
};

}  // namespace Backend
