#include "net/GooglePlayManager.h"

#include "base/DateTime.h"
#include "engine/Sdk.h"

using Engine::Sdk;

namespace Corbeline {

void GooglePlayManager::Shutdown() {
    d_loginSuccess.Clear();
    d_loginFail.Clear();
}

bool GooglePlayManager::IsSupported() {
    return Sdk::games->IsSupported();
}

bool GooglePlayManager::IsAuthenticated() {
    return IsSupported() && Sdk::games->IsSignedIn();
}

void GooglePlayManager::Login(const Delegate<void(bool)>& callback) {
    if (IsAuthenticated()) return;
    const auto report = [callback](bool success) {
        if (callback) callback(success);
        (success ? d_loginSuccess : d_loginFail)();
    };
    Sdk::games->SignIn({callback.Target(), report});
}

namespace {

/// Reads one saved game after the other.
class SavesReader final : public Object {
  public:
    TYPE_NAME(SavesReader)
    explicit SavesReader(Delegate<void(const std::vector<Bytes>*)> done) : m_done(std::move(done)) {}

    void OnNames(const std::vector<std::string>* names) {
        if (!names || names->empty()) return m_done(nullptr);
        m_names = *names;
        ReadNext();
    }

  private:
    void ReadNext() {
        if (m_next == m_names.size()) return m_done(&m_contents);
        Sdk::games->ReadSave(m_names[m_next++], {this, &SavesReader::OnContent});
    }
    void OnContent(const Bytes* content) {
        if (content) m_contents.push_back(*content);
        ReadNext();
    }

    const Delegate<void(const std::vector<Bytes>*)> m_done;
    std::vector<std::string> m_names;
    std::vector<Bytes> m_contents;
    size_t m_next = 0;
};

}  // namespace

void GooglePlayManager::LoadSavesFromCloud(Delegate<void(const std::vector<Bytes>*)> returnAction) {
    if (!IsAuthenticated()) return;
    Sdk::games->ListSaves({New<SavesReader>(std::move(returnAction)), &SavesReader::OnNames});
}

void GooglePlayManager::SaveToCloud(const std::string& fileName, const Bytes& bson,
                                    const Delegate<void()>& returnCallback) {
    if (!IsAuthenticated()) return returnCallback();
    Sdk::games->WriteSave(fileName, bson,
                          "google play backup, saved: " + DateTime::Now().Format("yyyy-MM-dd HH:mm:ss"),
                          {returnCallback.Target(), [returnCallback] { returnCallback(); }});
}

void GooglePlayManager::DeleteFromCloud(const std::string& fileName) {
    if (IsAuthenticated()) Sdk::games->DeleteSave(fileName);
}

std::string GooglePlayManager::GetUserName() {
    return Sdk::games->PlayerName();
}

void GooglePlayManager::IncrementAchievement(const std::string& id, int amount) {
    if (!id.empty()) Sdk::games->IncrementAchievement(id, amount);
}

void GooglePlayManager::ReportProgress(const std::string& id, int amount) {
    if (!id.empty()) Sdk::games->ReportAchievement(id, amount);
}

}  // namespace Corbeline
