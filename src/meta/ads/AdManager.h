#pragma once

#include <string>
#include <vector>

#include "base/Delegate.h"
#include "engine/Sdk.h"

class UIComponent;

namespace Corbeline {

using AdResult = Engine::AdResult;

/// Who has advertisements to show.
struct AdNetwork {
    std::string name;
    /// Those with a lower one are asked first.
    int priority = 1;
    bool isEnabled = true;
    Delegate<bool()> isReady;
    Delegate<void(const std::string& placement, const Delegate<void(AdResult)>& done)> show;
};

/// Advertisements that players watch for rewards. Where no service has any, as on a desktop, a picture of the
/// game is shown instead, so that nobody misses a reward.
class AdManager {
  public:
    /// The device's service, and the game's own ones. A device with several services adds the others.
    static std::vector<AdNetwork> s_networks;

    /// What goes on when the advertisement service has started, whether that worked or not.
    static inline Delegate<void()> m_adMediationInitialized;

    /// Starts the service; only the first call does.
    static void Initialize(const std::string& playerId);
    static void Shutdown();

    static bool AdsAvailable();
    /// The game is silent meanwhile. Without an advertisement it has failed at once.
    static void ShowAd(const Delegate<void(AdResult)>& done, const std::string& placement);
    /// For buttons: tells the player when there is none, and calls back when one was watched to its end.
    /// Where failures are forgiven, one that couldn't be shown counts, too. Those without a placement aren't
    /// reported.
    static void Watch(const UIComponent* element, const std::string& placement,
                      const Delegate<void()>& earned, bool forgivesFailures = false);

    static bool IsShowing() { return static_cast<bool>(m_adCallback); }

  private:
    /// That whose turn it is; none when nobody has any.
    static const AdNetwork* Next();
    static void Report(AdResult result);
    static inline bool m_initialized = false, s_wasSkipped = false;
    static inline Delegate<void(AdResult)> m_adCallback;
};

}  // namespace Corbeline
