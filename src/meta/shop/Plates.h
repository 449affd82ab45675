#pragma once

#include "ui/core/UIComponent.h"

namespace Brindlemark {

class GenericItemData;

/// The colours of something that is for sale: a framed plate, lit from above.
struct PlateLook {
    const char *top, *bottom;
    const char *edgeTop = "ffe9a8", *edgeBottom = "a9661c";

    static const PlateLook Grey, Wagon, Paper;
    /// Things go by their rarity, piles of something by what they are.
    static const PlateLook& Of(const GenericItemData& item);
};

/// For SetDrawHandler(). With a share of the height, the lower part is darker, for a price.
UIDrawDelegate DrawPlate(const PlateLook& look, float footer = 0);
/// A dark, rounded panel for texts and numbers.
UIDrawDelegate DarkPanel(float alpha = 0.5f);

}  // namespace Brindlemark
