#pragma once

#include "base/Delegate.h"
#include "base/Log.h"

namespace Brindlemark::Data {
class PlayerData;
}

namespace Corbeline {

/// Backups of the accounts that were played on this device, in all places that keep such.
class PersistentData {
  public:
    /// Called when all places have told what they hold.
    static inline Delegate<void()> m_syncCallback;

    static void Init(bool refresh) { LogMissing("backups of accounts"); }
    static void Shutdown() { m_syncCallback = nullptr; }

    /// Keeps the player's account with their rank, in place of an older backup of it.
    static void SaveBackup(const Brindlemark::Data::PlayerData& player) {}
    /// Writes all known backups to the places that lack them.
    static void SaveAllBackups() {}
    /// What is kept has to be compared with the places anew.
    static void ResetSyncStatus() {}
};

}  // namespace Corbeline
