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
}

/// How many units a group has from some level on.
struct GroupLevelInfo {
    int level = 0;  ///< a tier, from 1
    int unitCount = 0;
};

/// A group that players own, upgrade and put into their armies, made of the server's record.
class UnitGroupData : public Object {
  public:
    TYPE_NAME(UnitGroupData)
    /// What a skill slot takes.
    enum class TOME_TYPE { OFFENSIVE, DEFENSIVE, MOVEMENT, RANGE, ABILITIES, NONE };
    static constexpr int MAX_NUMBER_OF_SLOTS = 4;

    UnitGroupData() = default;
    /// What battles can't do without has a usual value where the record is wrong, and the log says so.
    explicit UnitGroupData(const Data::UnitGroupDataObject& data);

    /// At an upgrade level of the group.
    GroupLevelInfo GetLevelInfo(int level) const;
    bool HasTag(std::string_view tag) const;
    bool HasSlots() const { return NumberOfValidSkillSlots() > 0; }
    /// Those that take something.
    int NumberOfValidSkillSlots() const;
    /// From slot 0.
    const std::vector<TOME_TYPE>& GetSlotTypesForIndex(int index) const {
        return m_slotTomeTypes.at(static_cast<size_t>(index));
    }
    /// Each type once. Slots that take nothing are the last ones.
    std::vector<TOME_TYPE> GetSlotTypesForAllSlots() const;
    /// Of a tome's class; NONE for an unknown one.
    static TOME_TYPE GetSlotTypeForString(std::string_view tomeClass);

    std::vector<GroupLevelInfo> groupInfos;  ///< from the lowest level
    std::string name;
    std::string unitName;
    std::string rarity;  ///< "bronze", "silver" or "gold"
    int unlockRank = 0;
    std::string formation;  ///< "line", "unevenLine" or "looseCircle"
    int cost = 0;           ///< of an army's power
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

  private:
    void ParseFactionsAndRoles(const Data::UnitGroupDataObject& data);
    void ParseLevelInfos(const Data::UnitGroupDataObject& data);
};

enum class UnitGroupAvailabilityStatus {
    OWNED_AND_DEPLOYED,
    OWNED_NOT_DEPLOYED,
    UNLOCKED_NO_SHARDS,
    NOT_UNLOCKED
};

struct UnitGroupWithAvailability {
    Ref<const UnitGroupData> group;
    UnitGroupAvailabilityStatus status = UnitGroupAvailabilityStatus::NOT_UNLOCKED;
};

/// A part of the unit inventory under a title.
struct UnitInventoryCategory {
    std::string categoryNameTranslationKey;
    bool createHeader = true;
    std::vector<UnitGroupWithAvailability> categoryContent;
};

/// Orders and splits lists of groups for the screens.
class UnitGroupSorting {
  public:
    // --- For QuickSortWithTiebreakers. They put the lower value first.
    static ComparisonResult SortGroupsBasedOnCost(const UnitGroupData* a, const UnitGroupData* b);
    static ComparisonResult SortGroupsBasedOnSortOrder(const UnitGroupData* a, const UnitGroupData* b);
    /// By where the saga gives them; those that it doesn't give come last.
    static ComparisonResult SortGroupsBasedUnlockLevel(const UnitGroupData* a, const UnitGroupData* b);
    using Entry = UnitGroupWithAvailability;
    static ComparisonResult GetUnitGroupOrderConsideringAvailability(const Entry& a, const Entry& b);
    static ComparisonResult GetUnitGroupOrderConsideringSheetOrder(const Entry& a, const Entry& b);
    static ComparisonResult GetUnitGroupOrderConsideringFaction(const Entry& a, const Entry& b);
    static ComparisonResult GetUnitGroupOrderConsideringRarity(const Entry& a, const Entry& b);

    using Groups = std::vector<const UnitGroupData*>;
    static void RemoveUnitsWhichAreNotLiveFromList(Groups& list);
    /// Only what is live, by cost and then by display order.
    static void SortUnitList(Groups& list);

    // --- Each category has its groups in the opposite order of the inventory's.
    using Inventory = std::vector<UnitGroupWithAvailability>;
    using Categories = std::vector<UnitInventoryCategory>;
    static Categories SplitInventoryIntoOneMasterList(const Inventory& all);
    /// The same without a title.
    static Categories TakeWholeUnitInventory(const Inventory& all);
    static Categories SplitUnitInventoryAccordingToRarity(const Inventory& all);
    // A group can be in several of these.
    static Categories SplitUnitInventoryAccordingToUnitRoles(const Inventory& all);
    static Categories SplitUnitInventoryAccordingToFaction(const Inventory& all);
};

}  // namespace Brindlemark
