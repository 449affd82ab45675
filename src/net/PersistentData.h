#pragma once

#include <string>
#include <vector>

#include "data/Account.h"

namespace Corbeline {

/// One place that keeps backups of accounts.
class Backup : public Object {
  public:
    /// Only a place that is ready takes new backups.
    enum class Status { Loading, Ready };

    explicit Backup(std::string fileName) : m_fileName(std::move(fileName)) {}

    /// Lists what the place holds. It is ready when that is known or can't be found out.
    virtual void ReadBackups() = 0;
    /// Writes the backup; a profile that is listed already stays as it is.
    void SaveBackup(const BackupData& data);
    virtual void Delete(const std::string& playerId) = 0;

    Status m_status = Status::Loading;
    std::vector<Ref<BackupProfileData>> m_backups;

  protected:
    virtual void SaveBackupFile(const BackupData& data) = 0;
    /// Takes the documents that were read; the place is ready then.
    void SetBackups(const std::vector<Bytes>& documents);
    /// Under which name an account is kept.
    std::string NameFor(const std::string& playerId) const;

    const std::string m_fileName;
};

/// Files on the device. Those in its shared storage outlast the game, but the player has to allow them.
class BackupLocalAndroid final : public Backup {
  public:
    TYPE_NAME(BackupLocalAndroid)
    using Backup::Backup;
    void ReadBackups() override;
    void Delete(const std::string& playerId) override;

  private:
    void SaveBackupFile(const BackupData& data) override;
    std::vector<std::string> Folders() const;
};

/// Saved games of the player's account with the platform.
class BackupGooglePlay final : public Backup {
  public:
    TYPE_NAME(BackupGooglePlay)
    using Backup::Backup;
    void ReadBackups() override;
    void Delete(const std::string& playerId) override;

  private:
    void SaveBackupFile(const BackupData& data) override;
    void OnLoaded(const std::vector<Bytes>* documents) {
        SetBackups(documents ? *documents : std::vector<Bytes>());
    }
    void BecomeReady() { m_status = Status::Ready; }
};

/// Backups of the accounts that were played on this device, in all places that keep such. The places are
/// brought into line with each other once they have told what they hold.
class PersistentData {
  public:
    /// Reads all places, also again.
    static void Init();
    static void Shutdown();

    static bool BackupsLoaded();
    /// One profile for each account but the current player's and those of other servers.
    static std::vector<Ref<BackupProfileData>> GetBackups();
    /// Takes profiles in place of those that are known of the same accounts.
    static void UpdateBackupDatas(const std::vector<Ref<BackupProfileData>>& profiles);

    static void SaveBackup(const BackupData& data);
    static void DeleteBackup(const std::string& playerId);

    /// Lets the places be brought into line once more.
    static void ResetSyncStatus() { m_savesSynced = false; }

  private:
    friend class Backup;
    /// Copies the accounts that some place may lack, when all have told what they hold.
    static void CheckForSync();
    static std::vector<Ref<BackupProfileData>> GetAllBackups();  ///< those of other servers, too

    static inline std::vector<Ref<Backup>> m_backups;
    static inline bool m_savesSynced = false;
};

}  // namespace Corbeline
