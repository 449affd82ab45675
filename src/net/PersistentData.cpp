#include "net/PersistentData.h"

#include <algorithm>

#include "base/Crypto.h"
#include "common/Settings.h"
#include "data/HashGenerator.h"
#include "engine/Files.h"
#include "engine/Sdk.h"
#include "framework/Main.h"
#include "net/GooglePlayManager.h"

namespace Files = Engine::Files;

namespace Corbeline {

// --- A place

void Backup::SaveBackup(const BackupData& data) {
    m_status = Status::Loading;
    SaveBackupFile(data);
    const auto isSame = [&](const auto& profile) { return profile->playerId == data.playerId; };
    if (std::ranges::none_of(m_backups, isSame)) m_backups.push_back(New<BackupProfileData>(data));
}

void Backup::SetBackups(const std::vector<Bytes>& documents) {
    m_backups.clear();
    for (const Bytes& document : documents) {
        if (const auto* data = DataObject::FromBytes<BackupData>(document))
            m_backups.push_back(New<BackupProfileData>(*data));
    }
    m_status = Status::Ready;
    PersistentData::CheckForSync();
}

std::string Backup::NameFor(const std::string& playerId) const {
    return m_fileName + HashGenerator::GenerateHash(playerId);
}

// --- The device

std::vector<std::string> BackupLocalAndroid::Folders() const {
    std::vector<std::string> folders;
    const std::string shared =
        Engine::Sdk::android->HasStoragePermission() ? Engine::Sdk::android->StoragePath() : "";
    if (!shared.empty()) folders.push_back(shared + "/." + HashGenerator::GenerateHash(m_fileName));
    folders.push_back(Files::PersistentFolder() + "/.Backups");
    return folders;
}

void BackupLocalAndroid::ReadBackups() {
    std::vector<Bytes> documents;
    for (const std::string& folder : Folders()) {
        for (const std::string& name : Files::List(folder)) {
            // Those of the game's other editions lie here too.
            const auto contains = [&](std::string_view part) { return name.find(part) != name.npos; };
            if (!contains(m_fileName) || contains("Staging") || contains("Dev")) continue;
            const std::optional<Bytes> text = Files::Read(folder + "/" + name);
            std::optional<Bytes> document = text ? Base64Decode(Trim(AsText(*text))) : std::nullopt;
            if (document && std::ranges::find(documents, *document) == documents.end())
                documents.push_back(std::move(*document));
        }
    }
    SetBackups(documents);
}

void BackupLocalAndroid::SaveBackupFile(const BackupData& data) {
    for (const std::string& folder : Folders()) {
        if (Files::MakeFolder(folder))
            Files::Write(folder + "/" + NameFor(data.playerId), Base64Encode(data.ToBSON()) + "\n");
    }
    m_status = Status::Ready;
}

void BackupLocalAndroid::Delete(const std::string& playerId) {
    for (const std::string& folder : Folders())
        Files::Delete(folder + "/" + NameFor(playerId));
}

// --- The platform's account

void BackupGooglePlay::ReadBackups() {
    if (!GooglePlayManager::IsSupported()) return BecomeReady();
    if (GooglePlayManager::IsAuthenticated())
        return GooglePlayManager::LoadSavesFromCloud({this, &BackupGooglePlay::OnLoaded});
    const Delegate<void()> signedIn(this, &BackupGooglePlay::ReadBackups);
    const Delegate<void()> failed(this, &BackupGooglePlay::BecomeReady);
    if (!GooglePlayManager::d_loginSuccess.Contains(signedIn))
        GooglePlayManager::d_loginSuccess.Add(signedIn);
    if (!GooglePlayManager::d_loginFail.Contains(failed)) GooglePlayManager::d_loginFail.Add(failed);
}

void BackupGooglePlay::SaveBackupFile(const BackupData& data) {
    GooglePlayManager::SaveToCloud(NameFor(data.playerId), data.ToBSON(),
                                   {this, &BackupGooglePlay::BecomeReady});
}

void BackupGooglePlay::Delete(const std::string& playerId) {
    const auto isSame = [&](const auto& profile) { return profile->playerId == playerId; };
    if (std::ranges::any_of(m_backups, isSame)) GooglePlayManager::DeleteFromCloud(NameFor(playerId));
}

// --- All places

void PersistentData::Init() {
    if (m_backups.empty()) {
        const std::string& name = Main::m_currentGame->m_projectCode;
        m_backups = {New<BackupLocalAndroid>(name), New<BackupGooglePlay>(name)};
    }
    for (Backup* place : m_backups) {
        place->m_status = Backup::Status::Loading;
        place->m_backups.clear();
    }
    for (Backup* place : m_backups)
        place->ReadBackups();
}

void PersistentData::Shutdown() {
    m_backups.clear();
    m_savesSynced = false;
}

bool PersistentData::BackupsLoaded() {
    return std::ranges::all_of(m_backups,
                               [](const auto& place) { return place->m_status == Backup::Status::Ready; });
}

void PersistentData::CheckForSync() {
    if (m_savesSynced || !BackupsLoaded()) return;
    m_savesSynced = true;
    for (BackupProfileData* profile : GetAllBackups())
        SaveBackup(*New<BackupData>(*profile));
}

std::vector<Ref<BackupProfileData>> PersistentData::GetBackups() {
    std::vector<Ref<BackupProfileData>> profiles = GetAllBackups();
    std::erase_if(profiles, [](const auto& profile) { return !Settings::MayBeHere(profile->playerId); });
    return profiles;
}

std::vector<Ref<BackupProfileData>> PersistentData::GetAllBackups() {
    const std::string currentPlayer = Settings::playerId;
    OrderedMap<std::string, Ref<BackupProfileData>> found;
    for (const Backup* place : m_backups) {
        for (const Ref<BackupProfileData>& profile : place->m_backups) {
            const std::string& id = profile->playerId;
            if (!id.empty() && id != currentPlayer) found.Set(id, profile);
        }
    }
    std::vector<Ref<BackupProfileData>> profiles;
    for (const auto& [playerId, profile] : found)
        profiles.push_back(profile);
    return profiles;
}

void PersistentData::UpdateBackupDatas(const std::vector<Ref<BackupProfileData>>& profiles) {
    for (const Ref<BackupProfileData>& profile : profiles) {
        for (Backup* place : m_backups) {
            for (Ref<BackupProfileData>& known : place->m_backups) {
                if (known->playerId == profile->playerId) known = profile;
            }
        }
    }
}

void PersistentData::SaveBackup(const BackupData& data) {
    for (Backup* place : m_backups) {
        if (place->m_status == Backup::Status::Ready) place->SaveBackup(data);
    }
}

void PersistentData::DeleteBackup(const std::string& playerId) {
    for (Backup* place : m_backups)
        place->Delete(playerId);
}

}  // namespace Corbeline
