/*
 * Decides whether a unit can learn a tome and how two tomes are ordered. CanBeLearnt judges by
 * what the caller passes in, while Compare looks both tomes up in Definitions and ranks them with
 * the slot numbers of SlotTypeOf.
 */
#include "data/Tomes.h"

#include <algorithm>

#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Members.h"
#include "data/Units.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(TomeEffectDataObject, DataObject, effectID, effectType, effectActivationType, values,
               sortOrder)
RECORD_MEMBERS(TomeDataObject, DataObject, tomeId, tomeClass, uiAssetName, rarity, unlockRank, isLive,
               displayOrder, effects, unique, family, tomeLevel, customPool, uiParsingLogic)
RECORD_MEMBERS(TomeRefundCostDataObject, DataObject, commonLevel1, commonLevel2, commonLevel3, rareLevel1,
               rareLevel2, rareLevel3, mythicLevel1, mythicLevel2, mythicLevel3)
RECORD_MEMBERS(TomeConfigDataObject, DataObject, level1TomeCost, level2TomeCost, level3TomeCost,
               level4TomeCost, tomeRefundTokenCosts, tomeSellPrices)

bool TomeDataObject::ContainsFamily(std::string_view name) const {
    // Matches whole names between commas: "fire,ice" contains "ice" but not "ic".
    return std::ranges::count(GetTomeFamilies(), name) > 0;
}

bool TomeDataObject::CanBeLearnt(const UnitGroupDataObject& group, int slot, int playerRank,
                                 const std::vector<const TomeDataObject*>& otherSlots) const {
    // `otherSlots` must hold no null pointers, since the family is read through them; leave empty
    // slots out.
    return isLive && playerRank >= unlockRank && std::ranges::count(group.TomesOfSlot(slot), tomeClass) > 0 &&
           !(unique && std::ranges::count(otherSlots, family, &TomeDataObject::family) > 0);
}

int TomeDataObject::SlotTypeOf(std::string_view tomeClass) {
    constexpr std::string_view kClasses[] = {"offensive", "defensive", "movement", "ranged", "ability"};
    // A miss yields the array's end, hence 5. Reordering the names also reorders Compare.
    return static_cast<int>(std::ranges::find(kClasses, tomeClass) - kClasses);
}

int TomeDataObject::Compare(std::string_view tomeA, int amountA, std::string_view tomeB, int amountB) {
    const TomeDataObject *a = Definitions::FindTome(tomeA), *b = Definitions::FindTome(tomeB);
    if (!a || !b || a == b) return 0;
    if ((amountA > 0) != (amountB > 0)) return amountA > 0 ? -1 : 1;
    // Higher slot types come first: ability against offensive gives 0 - 4, which is negative.
    // Rarity below runs the other way, lowest value first.
    if (a->SlotType() != b->SlotType()) return b->SlotType() - a->SlotType();
    const int rarityA = ItemKinds::GetRarityValue(a->rarity), rarityB = ItemKinds::GetRarityValue(b->rarity);
    if (rarityA != rarityB) return rarityA - rarityB;
    return ToLower(a->tomeId).compare(ToLower(b->tomeId));
}

}  // namespace Brindlemark::Data
