#pragma once

#include "meta/raids/RaidKind.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// How a tier of rewards looks, in both raids.
struct RaidTierLook {
    std::string_view icon;  ///< the part of its chest's name that tells it apart
    /// Of the animated chests, which each raid has for itself.
    std::string_view clanChestSkin, worldChestSkin;
    UIColor name, badge, text;
    std::vector<UIColor> bevels;  ///< eight, as ColorsByDirection has them

    static const RaidTierLook& Of(const Data::RaidRewardTier& tier);
};

/// The picture of a tier's chest.
std::string RaidChestIcon(const RaidKind& kind, const Data::RaidRewardTier& tier);

/// The star that tells how hard a raid is. A loss may have cost one.
UIComponent* AddStarRating(UIComponent* parent, const UIPlace& place, const RaidKind& kind, int stars,
                           bool isLowered = false);
/// That of the raid's rewards.
UIComponent* AddRewardStars(UIComponent* parent, const UIPlace& place, const RaidKind& kind,
                            const Data::RaidState& raid);
/// How near a score is to the next star. A tap explains the score; its left end is for a picture. Where that
/// isn't the trophy, the number has it.
UICanvas* AddRaidScoreBar(UIComponent* parent, const UIPlace& place, const RaidKind& kind, int score,
                          bool showsTrophy = false);
/// A tier's chest with its name and the star of its rewards: the look of a button.
void AddRaidTierEmblem(UIComponent* button, const RaidKind& kind, const Data::RaidRewardTier& tier,
                       const Data::RaidState& raid);

/// A button of wood in a tier's colours, which leads to its rewards.
UIDrawDelegate DrawnForTier(const Data::RaidRewardTier& tier);

/// What one of the encounter's modifiers does, as a tooltip beside its picture. Unknown ones have none.
void AddRaidModifiers(UIComponent* list, const RaidKind& kind, const Data::RaidState& raid);
/// The boss's power stones, three at most. Those of the phases up to that one glow.
void AddPowerStones(UIComponent* list, const RaidKind& kind, const Data::RaidState& raid, int phase = 0);

/// The bundled picture of that name, the raid's own if it has one; else another.
std::string RaidBundle(const RaidKind& kind, const std::string& name, const std::string& otherwise);

/// White with a dark rim, in the font of headers.
FontData RaidFont(std::string color = "ffffff");
/// For what stands on a picture: the rim goes all around.
FontData RaidPictureFont(std::string color = "ffffff");
/// The same for numbers that run: all digits are equally wide.
FontData RaidCounterFont();

/// What a raid's score is for.
void ExplainRaidScore(State* screen, const RaidKind& kind);

}  // namespace Brindlemark
