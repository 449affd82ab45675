#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "backend/Database.h"
#include "backend/World.h"

namespace Backend {

/// All that the server remembers: records by class and id, such as the World of each player. What a request
/// changes in them is written in one step, together with its answer, or taken back.
///
///     const Clan* clan = realm.Find<Clan>(id);        // to look at; none for an unknown id
///     realm.Edit<World>(playerId)->player->mmr += 5;  // to change
///     realm.Add<Clan>(id).name = "Night Owls";
///
/// Records share nothing with each other: what goes from one into another is copied with DeepCopy().
class Realm {
  public:
    /// It does nothing until it is opened.
    explicit Realm(std::string folder) : m_folder(std::move(folder)) {}
    ~Realm();
    Realm(const Realm&) = delete;

    /// Reads all of it once and copies it, when that hasn't been done yet. What can't be trusted is put
    /// aside: LostWorld tells what becomes of players. Throws StorageTrouble, and may be called again after
    /// that.
    void Open(int64_t now);

    template <class Record>
    const Record* Find(std::string_view id) {
        return static_cast<const Record*>(Load(KeyOf<Record>(id), &Read<Record>).Get());
    }
    template <class Record>
    Record* Edit(std::string_view id) {
        return static_cast<Record*>(Change(KeyOf<Record>(id), &Read<Record>));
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
    /// Of all records of a class, in alphabetical order.
    template <class Record>
    std::vector<std::string> Ids() {
        return IdsBehind(KeyOf<Record>(""));
    }

    /// Those that differ from what was kept last.
    std::vector<Ref<DataObject>> Changes() const;
    /// Writes them, and the answer that tells the player of it.
    void Keep(std::string_view player = {}, std::string_view signature = {}, ByteView answer = {});
    /// Takes back all that happened since the last Keep().
    void Undo();

    /// What the player was answered to that request, if it changed anything and is one of the last 60.
    std::optional<Bytes> FindAnswer(std::string_view player, std::string_view signature);

  private:
    using Reader = DataObject* (*)(ByteView);
    struct Entry {
        Ref<DataObject> record;  ///< none once it was removed
        Bytes checksum;          ///< of what was kept
        int64_t lastUse = 0;
    };

    template <class Record>
    static std::string KeyOf(std::string_view id) {
        return std::string(Record::kTypeName) + "/" + std::string(id);
    }
    template <class Record>
    static DataObject* Read(ByteView bytes) {
        return DataObject::FromBytes<Record>(bytes);
    }
    Ref<DataObject> Load(const std::string& key, Reader read);
    DataObject* Change(const std::string& key, Reader read);
    void Put(const std::string& key, DataObject* record);
    std::vector<std::string> IdsBehind(const std::string& prefix);
    void ForgetUnused();

    static constexpr int kCopies = 3;
    std::string File() const { return m_folder + "/realm.db"; }
    std::string Draft() const { return File() + ".unfinished"; }
    std::string DamagedFile(int number) const {
        return m_folder + "/damaged-" + std::to_string(number) + ".db";
    }
    std::string CopyFile(int number) const;
    std::vector<std::string> CopiesFromNewest() const;
    void Rescue() const;
    void TakeOldWorld();
    void CopyForToday(int64_t now);
    void ComeBack();

    const std::string m_folder;
    int m_lock = -1;
    std::unique_ptr<Database> m_database;
    std::unordered_map<std::string, Entry> m_entries;  ///< those in use, by key
    std::set<std::string> m_edited;                    ///< keys of those that may have changed
    int64_t m_uses = 0;
};

}  // namespace Backend
