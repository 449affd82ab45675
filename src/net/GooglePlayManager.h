#pragma once

#include <string>
#include <vector>

#include "base/Bytes.h"
#include "base/Delegate.h"

namespace Corbeline {

/// The player's account with the platform's games service. What fails there ends quietly.
class GooglePlayManager {
  public:
    static void Shutdown();

    static bool IsSupported();
    static bool IsAuthenticated();
    /// Signs in, unless the player is; then nobody is called.
    static void Login(const Delegate<void(bool success)>& callback = {});
    /// Called after each attempt to sign in.
    static inline DelegateList<void()> d_loginSuccess, d_loginFail;

    /// Reads all saved games of a player who has signed in, and leaves out those that can't be read. Gives
    /// none when there are no saved games.
    static void LoadSavesFromCloud(Delegate<void(const std::vector<Bytes>*)> returnAction);
    /// Calls back when it is over, whether it worked or not.
    static void SaveToCloud(const std::string& fileName, const Bytes& bson,
                            const Delegate<void()>& returnCallback);
    static void DeleteFromCloud(const std::string& fileName);

    // For later screens. An achievement without an id is passed over.
    static std::string GetUserName();
    static void IncrementAchievement(const std::string& id, int amount);
    static void ReportProgress(const std::string& id, int amount);
};

}  // namespace Corbeline
