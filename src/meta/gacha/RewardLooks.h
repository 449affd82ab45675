#pragma once

#include "data/Gacha.h"
#include "ui/materials/FontData.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

struct IBmState;

/// The light that passes over a reward, and what is heard with it.
struct RewardShine {
    std::string_view sound;
    FlashSettings flash;
    /// When the light is over the picture's middle.
    float middle = 0.75f;
};

/// Everything about a reward's card that follows from the reward, as players read it.
struct RewardLook {
    std::string rarity, category, name, description;
    /// "" for that of the rarity.
    std::string rarityColor;
    /// White when it isn't given.
    std::optional<FontColors> nameColors;
    /// Above the name.
    std::string owner;
    /// "+120", or "x2" on the picture.
    std::string amount;
    bool isAmountOnPicture = false;
    /// Stands over it unless it is new; "" for most. Only Russian has a word for it.
    std::string badge;
    /// "Common", "Rare" or "Mythic".
    std::string_view glow;
    /// The lower texts, as a share of the card.
    float footerHeight = 0.15f;
    /// How far they lie below the card, likewise. 0 for close to the picture's foot.
    float footerDrop = 0;
    /// Of what is heard with it.
    float volume = 1;
    /// How dark the picture still is when it lands.
    ColorAdjustment landing{.saturation = -0.8f, .brightness = -0.6f, .contrast = -0.5f};

    static RewardLook Of(const GenericItemData& item, const IBmState& player);
    /// Only how much of it, for cards in a row.
    static RewardLook BriefOf(const GenericItemData& item, const IBmState& player);
    static RewardShine ShineOf(const GenericItemData& item);
    /// Over what the picture stands on, for some.
    static RewardShine GroundShineOf(const GenericItemData& item);
    /// Over money that a duplicate became.
    static RewardShine ShineOf(std::string_view currency);
};

/// The picture of an item in its area, and what it is made of: the thing itself comes first, then its frame.
struct RewardPicture {
    Handle<UIComponent> whole;
    std::vector<Handle<UISpriteBase>> sprites;
};
/// The season's elixir, which works while it lasts.
bool IsAutoElixir(const GenericItemData& item);
RewardPicture AddRewardPicture(UIComponent* area, const GenericItemData& item);

}  // namespace Brindlemark
