#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UILock;

namespace Data {
class PlayerData;
class SagaProgress;
}  // namespace Data

/// TapToUnlock: the player has reached it, and may enter it now.
enum class RegionState { Completed, CurrentLocation, TapToUnlock, LockedOutside, UnReleased };

/// In the region where the player is; none in others.
int EncountersWonIn(int region, const Data::SagaProgress& progress);

/// A region on the world map: how far the player is there, and what is to know about it at a tap.
class UIWorldMapLocationNode final : public UICanvas {
  public:
    TYPE_NAME(UIWorldMapLocationNode)
    /// When the player's region is new, it is still closed, and the player in the one before.
    void Construct(UIComponent* map, int region, const Data::PlayerData* player, bool isRegionNew);

    /// What it shows shrinks away, and comes back in the new state.
    void ChangeTo(RegionState state);
    void BreakLock();
    RegionState State() const { return m_state; }

    /// Called when the player enters it.
    Dropped<Delegate<void()>> m_entered{Self()};
    /// Not while the map moves by itself.
    bool m_hasTooltip = true;

  private:
    void ShowState();
    void AddMarker(UIComponent* place);
    void AddPointer(UIComponent* place);
    void AddName();
    void AddProgress();
    void Tapped();

    int m_region = 1;
    Link<const Data::PlayerData> m_player{Self()};
    RegionState m_state = RegionState::UnReleased;
    Handle<UICanvas> m_content;
    Handle<UIComponent> m_mist;
    Handle<UILock> m_lock;
};

}  // namespace Brindlemark
