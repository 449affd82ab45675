/*
 * Names the members that make up each cosmetic record, and answers questions about skins and
 * titles from the text in their `values`. The getters here keep no parsed copy, so they look their
 * key up again at each call.
 */
#include "data/Cosmetics.h"

#include "data/Members.h"
#include "data/PictureValues.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(SkinDataObject, DataObject, skinID, isLive, skinRarity, skinUnlockRank, assetName, uiAssetName,
               parentSkin, idleEffect, audioUnitMovementLoop, audioUnitFlavorLoop, audioUnitDeath,
               effectBiasColor, displayOrder, notInGacha, values, cosmeticPools)
RECORD_MEMBERS(PortraitDataObject, DataObject, portraitId, isLive, rarity, uiAssetName, displayOrder,
               effectBiasColor, notInGacha, values, cosmeticPools)
RECORD_MEMBERS(TitleDataObject, DataObject, titleId, isLive, titleText, displayOrder, values)
RECORD_MEMBERS(BannerDataObject, DataObject, bannerId, isLive, uiAssetName, displayOrder, values)
RECORD_MEMBERS(BattleFieldDataObject, DataObject, name, rarity, isLive, effectBiasColor, displayOrder,
               cosmeticPools)

static std::string_view Find(const OrderedMap<std::string, std::string>& values, std::string_view name) {
    // The view points into the map's own string, so it mustn't outlive that entry. A missing key
    // and an empty value look the same to callers.
    const std::string* value = values.Find(name);
    return value ? *value : std::string_view();
}

std::optional<SkinDataObject::UnitSkinPair> SkinDataObject::GetSpawnedSkins() const {
    // Needs exactly two parts: "imp,frost" gives unit "imp" in skin "frost", while "imp" or
    // "a,b,c" gives nothing.
    const std::vector<std::string> parts = Split(Find(values, "spawnedUnitNameAndSkin"), ',');
    if (parts.size() != 2) return {};
    return UnitSkinPair{parts[0], parts[1]};
}

float SkinDataObject::UiWidthMpl() const {
    return Data::UiWidthMpl(values);
}

Vector2 SkinDataObject::UiOffset() const {
    return Data::UiOffset(values);
}

int SkinDataObject::Gender() const {
    // Text that is no number counts as 0, as a missing key does.
    return ParseInt32(Find(values, "gender")).value_or(0);
}

bool TitleDataObject::IsLeagueTitle() const {
    return EqualsIgnoreCase(Find(values, "leagueTitle"), "true");
}

bool TitleDataObject::IsRankedTitle() const {
    return EqualsIgnoreCase(Find(values, "rankTitle"), "true");
}

int TitleDataObject::TitleRankValue() const {
    return ParseInt32(Find(values, "rank")).value_or(0);
}

NullableText TitleDataObject::LeagueId() const {
    // Asks the map itself, because the helper above can't tell a missing key from an empty value.
    const std::string* league = values.Find("leagueId");
    return league ? NullableText(ToLower(Trim(*league))) : NullableText();
}

}  // namespace Brindlemark::Data
