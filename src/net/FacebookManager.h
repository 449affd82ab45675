#pragma once

#include <string>
#include <vector>

#include "base/Delegate.h"
#include "data/Callbacks.h"

namespace Corbeline {

class BackupProfileData;

/// Links the player's account with one of the social network, so that it is found again on other devices.
class FacebookManager {
  public:
    static void Initialize();
    static void ReturnedFromBackground();
    static void Shutdown() { Cancel(); }

    /// Logs in there, and links the accounts. Calls `done` once it has ended, however that was. When the
    /// network's account belongs to another player already, `choose` gets that one first, and waits for one
    /// of the two answers below.
    static void Login(Delegate<void()> done, Delegate<void(BackupProfileData* other)> choose);
    /// The network's account belongs to the current player from now on.
    static void KeepCurrentPlayer();
    /// `allowed` is called when the server lets this device log in as the other player.
    static void SwitchToOtherPlayer(Delegate<void()> allowed);
    /// Nobody waits for it any more. What the server doesn't know yet won't happen.
    static void Cancel();

    /// Ends the link, whether the server hears of it or not.
    static void Logout(Delegate<void()> done);
    static bool IsLinked();

    // For later screens.
    /// Of anybody in the network.
    static void GetPicture(const std::string& facebookId, const HttpCallback& okCallback,
                           const HttpCallback& failureCallback, bool largePicture);
    static void SendTutorialComplete(bool complete);

    /// Those who play, by their ids in the network.
    static inline std::vector<std::string> m_friends;

  private:
    class Link;
    static Ref<Link> s_link;
};

}  // namespace Corbeline
