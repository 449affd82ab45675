#pragma once

#include "data/DataObject.h"

namespace Brindlemark::Data {

using Corbeline::DataObject;

/// What a skill does.
class TomeEffectDataObject : public DataObject {
  public:
    RECORD(TomeEffectDataObject)
    std::string effectID;
    std::string effectType;  ///< the effect's class
    std::string effectActivationType;
    OrderedMap<std::string, std::string> values;
    int sortOrder = 0;
};

class UnitGroupDataObject;

/// A skill that units can learn. Players know tomes as power stones.
class TomeDataObject : public DataObject {
  public:
    RECORD(TomeDataObject)
    std::string tomeId;
    std::string tomeClass;  ///< the skill slots that it fits into
    std::string uiAssetName;
    std::string rarity;
    int unlockRank = 0;
    bool isLive = false;
    int displayOrder = 0;
    std::vector<Ref<TomeEffectDataObject>> effects;
    bool unique = false;  ///< a unit can have only one of its family
    std::string family;   ///< one or more, between commas
    int tomeLevel = 0;    ///< in its family
    std::vector<std::string> customPool;
    std::string uiParsingLogic;  ///< how its description finds its numbers

    std::vector<std::string> GetTomeFamilies() const { return Split(family, ','); }
    bool ContainsFamily(std::string_view name) const;

    /// Whether a unit of the group can learn it in a slot, now that it has the given tomes in its other
    /// slots. Game and server go by the same rule.
    bool CanBeLearnt(const UnitGroupDataObject& group, int slot, int playerRank,
                     const std::vector<const TomeDataObject*>& otherSlots) const;

    int SlotType() const { return SlotTypeOf(tomeClass); }
    /// The place of a class of tomes among offensive, defensive, movement, ranged and ability; 5 for another
    /// one.
    static int SlotTypeOf(std::string_view tomeClass);
    /// Orders tomes as players choose among them: first those that there are, then by slot type, rarity and
    /// id. Negative when A comes first; 0 for unknown ones.
    static int Compare(std::string_view tomeA, int amountA, std::string_view tomeB, int amountB);
};

/// The tokens that it takes to remove a skill.
class TomeRefundCostDataObject : public DataObject {
  public:
    RECORD(TomeRefundCostDataObject)
    int commonLevel1 = 0;
    int commonLevel2 = 0;
    int commonLevel3 = 0;
    int rareLevel1 = 0;
    int rareLevel2 = 0;
    int rareLevel3 = 0;
    int mythicLevel1 = 0;
    int mythicLevel2 = 0;
    int mythicLevel3 = 0;
};

/// What skills cost and give.
class TomeConfigDataObject : public DataObject {
  public:
    RECORD(TomeConfigDataObject)
    int level1TomeCost = 0;
    int level2TomeCost = 0;
    int level3TomeCost = 0;
    int level4TomeCost = 0;
    Ref<TomeRefundCostDataObject> tomeRefundTokenCosts;
    OrderedMap<std::string, int> tomeSellPrices;  ///< by rarity
};

}  // namespace Brindlemark::Data
