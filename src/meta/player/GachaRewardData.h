#pragma once

#include "data/Gacha.h"

namespace Brindlemark {

/// A chest as players see it opened, or rewards without one.
class GachaRewardData final : public Object {
  public:
    TYPE_NAME(GachaRewardData)
    using Items = std::vector<Ref<GenericItemData>>;
    using Conversions = std::vector<Ref<ItemConversionInfo>>;

    GachaRewardData() = default;
    GachaRewardData(Items claimedRewards, Conversions conversionInfo, const std::string& gachaId,
                    int gachaRank, std::string gachaRankIcon);
    /// Several chests as one: resources with the same name become one item.
    explicit GachaRewardData(const std::vector<Ref<Data::ClaimedGachaData>>& claimedGachas);

    /// One for each chest, without what the player doesn't know yet.
    static std::vector<Ref<GachaRewardData>> FromClaimed(
        const std::vector<Ref<Data::ClaimedGachaData>>& claimed, const Data::PlayerData& player);
    /// Stacks what can be counted, and brings all into the order in which it is shown.
    void PrepareForReveal();
    /// The order in which rewards are shown.
    static bool ComesBefore(const GenericItemData& item, const ItemConversionInfo& duplicate);

    Items m_claimedRewards;
    /// Items that became gold, since the player had them already.
    Conversions m_conversionInfo;
    std::string m_gachaId;
    /// The skin of the chest's figure; "" shows no chest.
    std::string m_gachaSkinGfx;
    std::string m_gachaRigPrefab{Data::GachaConfigDataObject::DEFAULT_SPINE_PREFAB};
    /// Printed on the chest, unless it is less than 0.
    int m_gachaRank = 0;
    std::string m_gachaRankIcon;
};

}  // namespace Brindlemark
