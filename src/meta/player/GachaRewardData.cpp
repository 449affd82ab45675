#include "meta/player/GachaRewardData.h"

#include <algorithm>

#include "common/GameManager.h"
#include "data/Definitions.h"

namespace Brindlemark {

namespace {

/// What is shown first has the lower number: resources, then all else, tomes, and fragments last; the common
/// before the rare.
std::pair<int, int> PlaceOf(std::string_view category, std::string_view rarity) {
    const int group = category == ItemKinds::RESOURCE        ? 0
                      : category == ItemKinds::TOME          ? 2
                      : category == ItemKinds::UNIT_FRAGMENT ? 3
                                                             : 1;
    return {group, rarity == ItemKinds::BRONZE ? 0 : rarity == ItemKinds::SILVER ? 1 : 2};
}

}  // namespace

GachaRewardData::GachaRewardData(Items claimedRewards, Conversions conversionInfo, const std::string& gachaId,
                                 int gachaRank, std::string gachaRankIcon)
    : m_claimedRewards(std::move(claimedRewards)),
      m_conversionInfo(std::move(conversionInfo)),
      m_gachaId(gachaId),
      m_gachaRank(gachaRank),
      m_gachaRankIcon(std::move(gachaRankIcon)) {
    const Data::GachaConfigDataObject* chest = Definitions::GetGacha(gachaId);
    if (!chest) return;
    m_gachaSkinGfx = chest->spineSkinName;
    if (!chest->spinePrefabOverride.empty()) m_gachaRigPrefab = chest->spinePrefabOverride;
}

GachaRewardData::GachaRewardData(const std::vector<Ref<Data::ClaimedGachaData>>& claimedGachas)
    : GachaRewardData({}, {}, claimedGachas.empty() ? "" : claimedGachas.front()->gachaId, 0, "") {
    m_gachaId.clear();
    for (const Data::ClaimedGachaData* chest : claimedGachas) {
        for (GenericItemData* item : chest->addedResources) {
            const auto same = std::ranges::find_if(m_claimedRewards, [item](const GenericItemData* other) {
                return other->category == item->category && other->name == item->name;
            });
            if (item->category == ItemKinds::RESOURCE && same != m_claimedRewards.end()) {
                Ref<GenericItemData> sum = New<GenericItemData>(**same);
                sum->amount += item->amount;
                *same = sum;
            } else {
                m_claimedRewards.emplace_back(item);
            }
        }
        m_conversionInfo.insert(m_conversionInfo.end(), chest->conversionInfos.begin(),
                                chest->conversionInfos.end());
    }
}

std::vector<Ref<GachaRewardData>> GachaRewardData::FromClaimed(
    const std::vector<Ref<Data::ClaimedGachaData>>& claimed, const Data::PlayerData& player) {
    const bool showsMana = GameManager::ShowMana(player);
    std::vector<Ref<GachaRewardData>> rewards;
    for (const Data::ClaimedGachaData* chest : claimed) {
        Items items = chest->addedResources;
        std::erase_if(items, [showsMana](const GenericItemData* item) {
            return !showsMana && item->category == ItemKinds::RESOURCE &&
                   item->name == ItemKinds::RESOURCE_MANA;
        });
        rewards.emplace_back(New<GachaRewardData>(std::move(items), chest->conversionInfos, chest->gachaId,
                                                  chest->gachaRank, chest->gachaRankIcon));
    }
    return rewards;
}

void GachaRewardData::PrepareForReveal() {
    Items stacked;
    for (const GenericItemData* item : m_claimedRewards) {
        const bool isCounted = item->category == ItemKinds::RESOURCE || item->category == ItemKinds::TOME;
        const auto same = std::ranges::find_if(stacked, [item](const GenericItemData* other) {
            return other->category == item->category && other->name == item->name;
        });
        if (isCounted && same != stacked.end()) {
            (*same)->amount += item->amount;
            continue;
        }
        auto* own = New<GenericItemData>(*item);
        own->InitializeRarity();
        stacked.emplace_back(own);
    }
    m_claimedRewards = std::move(stacked);
    std::ranges::stable_sort(m_claimedRewards, {}, [](const GenericItemData* item) {
        return PlaceOf(item->category, item->rarity);
    });
    std::ranges::stable_sort(m_conversionInfo, {}, [](const ItemConversionInfo* item) {
        return PlaceOf(item->itemType, GenericItemData::GetItemRarity(item->itemType, item->item, 0));
    });
}

bool GachaRewardData::ComesBefore(const GenericItemData& item, const ItemConversionInfo& duplicate) {
    return PlaceOf(item.category, item.rarity) <=
           PlaceOf(duplicate.itemType, GenericItemData::GetItemRarity(duplicate.itemType, duplicate.item, 0));
}

}  // namespace Brindlemark
