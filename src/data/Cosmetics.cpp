#include "data/Cosmetics.h"

#include "data/Members.h"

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

}  // namespace Brindlemark::Data
