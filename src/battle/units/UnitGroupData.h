#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "battle/units/UnitFactions.h"
#include "framework/SortingAlgorithms.h"

namespace Brindlemark {

namespace Data {
class UnitGroupDataObject;
class UnitParameterDataObject;
}  // namespace Data

/// How many units a group has from some level on.
struct GroupLevelInfo {
    int level = 0;  ///< the tier, from 1
    int unitCount = 0;
};

/// A group that players own, upgrade and put into their armies, made of the server's record.
class UnitGroupData : public Object {
  public:
    TYPE_NAME(UnitGroupData)
    enum class TOME_TYPE { OFFENSIVE, DEFENSIVE, MOVEMENT, RANGE, ABILITIES, NONE };
    static constexpr std::array<std::string_view, 5> TOME_STRINGS{"offensive", "defensive", "movement", "ranged",
                                                                  "ability"};
    static constexpr const char* UNIT_COUNT = "unitCount";
    static constexpr int MAX_NUMBER_OF_SLOTS = 4;

    UnitGroupData() = default;
    explicit UnitGroupData(const Data::UnitGroupDataObject& data);

    /// One unit when the record tells nothing.
    GroupLevelInfo GetLevelInfo(int level) const;
    bool HasTag(std::string_view tag) const;
    bool HasSlots() const { return NumberOfValidSkillSlots() > 0; }
    int NumberOfValidSkillSlots() const;
    const std::vector<TOME_TYPE>& GetSlotTypesForIndex(int index) const {
        return m_slotTomeTypes.at(static_cast<size_t>(index));
    }
    std::vector<TOME_TYPE> GetSlotTypesForAllSlots() const;
    static TOME_TYPE GetSlotTypeForString(std::string_view name);

    std::vector<GroupLevelInfo> groupInfos;
    std::string name;
    std::string unitName;
    std::string rarity;
    int unlockRank = 0;
    std::string formation;
    int cost = 0;  ///< of an army's power
    bool isLive = false;
    std::vector<std::string> tags;
    int displayOrder = 0;
    int unitFactionBitmap = 0;
    bool ignoreLevelSaving = false;
    std::vector<std::string> customPool;
    std::string unitSet;
    bool isRequestable = false;
    std::vector<UnitRoles> unitRoles;
    std::array<std::vector<TOME_TYPE>, MAX_NUMBER_OF_SLOTS> m_slotTomeTypes;
};

enum class UnitGroupAvailabilityStatus { OWNED_AND_DEPLOYED, OWNED_NOT_DEPLOYED, UNLOCKED_NO_SHARDS, NOT_UNLOCKED };

using UnitGroupWithAvailability = std::pair<Ref<const UnitGroupData>, UnitGroupAvailabilityStatus>;

/// A part of the unit inventory under a title.
struct UnitInventoryCategory {
    std::string categoryNameTranslationKey;
    bool createHeader = true;
    std::vector<UnitGroupWithAvailability> categoryContent;
};

/// Orders and splits lists of groups for the screens.
class UnitGroupSorting {
  public:
    using Groups = std::vector<Ref<const UnitGroupData>>;

    static ComparisonResult SortGroupsBasedOnCost(const UnitGroupData* a, const UnitGroupData* b);
    static ComparisonResult SortGroupsBasedOnSortOrder(const UnitGroupData* a, const UnitGroupData* b);
    /// By where the saga gives them.
    static ComparisonResult SortGroupsBasedUnlockLevel(const UnitGroupData* a, const UnitGroupData* b);
    static ComparisonResult GetUnitGroupOrderConsideringAvailability(const UnitGroupWithAvailability& a,
                                                                     const UnitGroupWithAvailability& b);
    static ComparisonResult GetUnitGroupOrderConsideringSheetOrder(const UnitGroupWithAvailability& a,
                                                                   const UnitGroupWithAvailability& b);
    static ComparisonResult GetUnitGroupOrderConsideringFaction(const UnitGroupWithAvailability& a,
                                                                const UnitGroupWithAvailability& b);
    static ComparisonResult GetUnitGroupOrderConsideringRarity(const UnitGroupWithAvailability& a,
                                                               const UnitGroupWithAvailability& b);
    static void RemoveUnitsWhichAreNotLiveFromList(Groups& list);
    static void SortUnitList(Groups& list);

    using Inventory = std::vector<UnitGroupWithAvailability>;
    using Categories = std::vector<UnitInventoryCategory>;
    static Categories SplitInventoryIntoOneMasterList(const Inventory& all);
    static Categories TakeWholeUnitInventory(const Inventory& all);
    static Categories SplitUnitInventoryAccordingToRarity(const Inventory& all);
    static Categories SplitUnitInventoryAccordingToUnitRoles(const Inventory& all);
    static Categories SplitUnitInventoryAccordingToFaction(const Inventory& all);
};

}  // namespace Brindlemark
