#pragma once

#include "meta/raids/RaidKind.h"
#include "meta/raids/RaidStatus.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

class Lobby;
class UIBossHealthBar;
class UIElixirSlots;
class UIRaidBossBanner;
class UIRaidTimer;

/// What a raid's screen shows beside its boss. Each status has a view of its own.
class UIRaidView final : public UICanvas {
  public:
    TYPE_NAME(UIRaidView)
    // Called on the state.
    static constexpr const char *ACTION_ELIXIR = "ACTION_ADD_CONSUMABLE",  // with the slot
        *ACTION_CLAIM = "ACTION_CLAIM_RAID", *ACTION_RATIONS = "ACTION_GET_RATIONS",
                                *ACTION_INFO = "ACTION_INFO_POPUP";

    void Construct(UIComponent* container, Lobby* lobby, const RaidKind& kind, RaidStatus status);

    /// The clock and the elixirs leave the screen while something else opens where they stand.
    void MakeRoom(bool isNeeded);
    /// What stands at the upper edge comes from above it.
    void SlideIn();
    /// The raid has ended.
    void LeaveBannerAlone();
    /// Says for a moment how.
    void ShowResult(bool isDefeated);
    /// The chest vanishes, and the reveal takes its place.
    void TakeChests();

    // None where the status has no such thing.
    Handle<UIRaidBossBanner> m_banner;
    Handle<UIRaidTimer> m_timer;
    Handle<UIElixirSlots> m_elixirs;
    Handle<UIBossHealthBar> m_health;

  private:
    void AddWaysOut();
    void AddElixirs();
    void AddFight();
    void AddCountdown(const std::string& key, Delegate<int()> secondsLeft);
    void AddNoRations();
    void AddChests(bool areOpen);
    void AddClan(bool hasChest);
    Corbeline::UICTextbox* Say(UIComponent* parent, const UIPlace& place, const std::string& key);

    const RaidKind* m_kind = nullptr;
    Link<Data::PlayerData> m_player{Self()};
    Handle<UIComponent> m_ground;  ///< rolls along with the battlefield
    Handle<UIComponent> m_countdown, m_elixirPlace;
    std::vector<Handle<UIRig>> m_chests;
    Handle<UIComponent> m_open;
};

}  // namespace Brindlemark
