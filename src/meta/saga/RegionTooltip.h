#pragma once

class UIComponent;

namespace Brindlemark {

enum class RegionState;

namespace Data {
class PlayerData;
}

/// Tells about a region of the saga: how far the player is or what is in the way, and the unit groups that
/// it brings. The player's own region has a button that leaves the map.
void ShowRegionTooltip(UIComponent* node, int region, RegionState state, const Data::PlayerData& player);

}  // namespace Brindlemark
