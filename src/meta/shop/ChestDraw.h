#pragma once

#include "data/Gacha.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class BmState;

/// What one draw from a chest can bring this player.
struct ChestDraw {
    std::string category;  ///< that of the things
    int amount = 0;        ///< in all
    int kinds = 1;         ///< of as many each, since a draw brings one thing several times
    double chanceToAppear = 100;
    /// As the server draws: a rarity without things counts for the next lower one. For looks, whatever the
    /// player has of them, those that the game is configured with.
    RarityChances chances;
    std::vector<Ref<GenericItemData>> things;  ///< the rarest first

    /// Draws of as many with the same chances are one. The chest is of that rank, on which amounts depend.
    static std::vector<ChestDraw> Of(const Data::GachaConfigDataObject& chest, const BmState& screen,
                                     int rank);
};

}  // namespace Brindlemark
