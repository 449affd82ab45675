#pragma once

#include "backend/Realm.h"
#include "base/DateTime.h"
#include "engine/Files.h"

namespace Backend {

/// Where the game's own server keeps what it remembers.
inline std::string ServerFolder() {
    return Engine::Files::PersistentFolder() + "/Server";
}

/// What a server has kept of whoever played last. It may be running.
inline Ref<World> ReadWorld(const std::string& folder = ServerFolder()) {
    Database database(folder + "/realm.db");
    const auto read = [&](const std::string& key) {
        Bytes content;
        database.Run("SELECT content FROM records WHERE key = ?", {key}, [&](const Database::Row& row) {
            content = {row.Blob(0).begin(), row.Blob(0).end()};
        });
        return content;
    };
    const Ref<Commons> commons = DataObject::FromBytes<Commons>(read("Commons/"));
    return DataObject::FromBytes<World>(read("World/" + commons->lastPlayer));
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
