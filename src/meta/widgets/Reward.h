#pragma once

#include "meta/widgets/ItemPicture.h"

namespace Brindlemark {

namespace Data {
class GachaConfigDataObject;
}

/// A reward at a glance: one picture for all that a chest holds, and a line below it.
struct RewardPreview {
    ItemLook picture;
    /// How much of it, or for mixed chests the rank that they are for; "" for none.
    std::string text;
    bool isRank = false;
};

/// How a chest was won.
struct RewardSource {
    /// Gold and fragments grow with it.
    int rank = 0;
    /// That of a raid; below 0 without one.
    int stars = -1;
    /// Its fields name amounts as they are, and no ranks.
    bool isWheelOfFortune = false;
    /// Its amounts are those of the rank already.
    bool isByRank = false;
    /// League titles are as wide as the card that tells of the league.
    bool isOnLeagueCard = false;
};
RewardPreview LookOf(const Data::GachaConfigDataObject& chest, const RewardSource& source);

/// Shows that, twice as high as wide:
///
///     Add<UICReward>(step, {.width = 0.4 * ParentWidth}, Definitions::GetGacha(step.reward), {.rank = 4});
class UICReward final : public UICanvas {
  public:
    TYPE_NAME(UICReward)
    /// Nothing is shown of an unknown or empty chest. League titles have a level, which grows when they are
    /// won again.
    void Construct(UIComponent* parent, const Data::GachaConfigDataObject* chest, const RewardSource& source,
                   int titleLevel = 0);

    // None where there is nothing to show.
    Handle<UIItemPicture> m_picture;
    Handle<UITextBase> m_text;
};

}  // namespace Brindlemark
