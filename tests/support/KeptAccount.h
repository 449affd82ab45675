#pragma once

#include "backend/storage/Realm.h"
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
inline Ref<Account> ReadAccount(const std::string& folder = ServerFolder()) {
    return ReadKept<Account>(ReadKept<Commons>("", folder)->ownPlayer, folder);
}

/// The same, to be changed. It waits until the server has ended, and keeps the changes when it goes.
class KeptAccount {
  public:
    explicit KeptAccount(const std::string& folder = ServerFolder()) : m_realm(folder) {
        m_realm.Open(DateTime::UtcNow().ToUnixMilliseconds());
        const std::string& last =
            m_realm.Find<Commons>("")->ownPlayer;  // only the game's own server knows it
        m_account =
            m_realm.Edit<Account>(last.empty() ? std::string(m_realm.List<Account>().front().id) : last);
    }
    ~KeptAccount() { m_realm.Keep(); }

    Account* operator->() const { return m_account; }
    Account& operator*() const { return *m_account; }

  private:
    Realm m_realm;
    Ref<Account> m_account;
};

}  // namespace Backend
