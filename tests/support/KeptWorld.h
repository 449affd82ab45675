#pragma once

#include "backend/Realm.h"
#include "base/DateTime.h"
#include "engine/Files.h"

namespace Backend {

/// Where the game's own server keeps what it remembers.
inline std::string ServerFolder() {
    return Engine::Files::PersistentFolder() + "/Server";
}

/// A record as a server has kept it, by its id; none for an unknown one. The server may be running.
template <class Record>
Ref<Record> ReadKept(std::string_view id, const std::string& folder = ServerFolder()) {
    Database database(folder + "/realm.db");
    Bytes content;
    database.Run("SELECT content FROM records WHERE key = ?",
                 {std::string(Record::kTypeName) + "/" + std::string(id)},
                 [&](const Database::Row& row) { content = {row.Blob(0).begin(), row.Blob(0).end()}; });
    return DataObject::FromBytes<Record>(content);
}
/// What it has kept of whoever played last.
inline Ref<World> ReadWorld(const std::string& folder = ServerFolder()) {
    return ReadKept<World>(ReadKept<Commons>("", folder)->lastPlayer, folder);
}

/// The same, to be changed. It waits until the server has ended, and keeps the changes when it goes.
class KeptWorld {
  public:
    explicit KeptWorld(const std::string& folder = ServerFolder()) : m_realm(folder) {
        m_realm.Open(DateTime::UtcNow().ToUnixMilliseconds());
        m_world = m_realm.Edit<World>(m_realm.Find<Commons>("")->lastPlayer);
    }
    ~KeptWorld() { m_realm.Keep(); }

    World* operator->() const { return m_world; }
    World& operator*() const { return *m_world; }

  private:
    Realm m_realm;
    Ref<World> m_world;
};

}  // namespace Backend
