#include "data/Tomes.h"

#include "data/Members.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(TomeEffectDataObject, DataObject, effectID, effectType, effectActivationType, values,
               sortOrder)
RECORD_MEMBERS(TomeDataObject, DataObject, tomeId, tomeClass, uiAssetName, rarity, unlockRank, isLive,
               displayOrder, effects, unique, family, tomeLevel, customPool, uiParsingLogic)
RECORD_MEMBERS(TomeRefundCostDataObject, DataObject, commonLevel1, commonLevel2, commonLevel3, rareLevel1,
               rareLevel2, rareLevel3, mythicLevel1, mythicLevel2, mythicLevel3)
RECORD_MEMBERS(TomeConfigDataObject, DataObject, level1TomeCost, level2TomeCost, level3TomeCost,
               level4TomeCost, tomeRefundTokenCosts, tomeSellPrices)

}  // namespace Brindlemark::Data
