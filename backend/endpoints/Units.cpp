#include <algorithm>

#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "base/Log.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Quests.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "data/UnitRules.h"
#include "data/Units.h"

using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;

namespace Backend {

namespace {

InventoryUnit& OwnedUnit(Call& call, const std::string& id) {
    return Get(call.Resources().units, &InventoryUnit::inventoryId, id);
}

/// Takes what it costs to bring a unit of the group to a level.
void PayForLevel(Call& call, const UnitGroupDataObject& group, int level) {
    const UnitUpgradeConfigDataObject& costs = *call.Definitions().unitUpgradeCostConfig;
    Demand(level >= 1 && level <= costs.maxLevel);
    const int gold = costs.GetUpgradeCoinCost(group.rarity, level);
    Pay(call, ItemKinds::UNIT_FRAGMENT, group.name, costs.GetUpgradeFragmentCost(group.rarity, level));
    Pay(call, PlayerResources::RESOURCE_GOLD, gold);
}

const DataObject* UpgradeUnit(Call& call) {
    InventoryUnit& unit = OwnedUnit(call, call.Text("id"));
    Demand(call.Int("newLevel") == unit.unitLevel + 1);
    PayForLevel(call, UnitGroup(call.Definitions(), unit.groupName), unit.unitLevel + 1);
    ++unit.unitLevel;
    CountForQuests(call, QuestDataObject::QUEST_UPGRADE_UNIT);
    return &call.Player();
}

const DataObject* DeployUnit(Call& call) {
    const UnitGroupDataObject& group = UnitGroup(call.Definitions(), call.Text("groupName"));
    const std::vector<std::string>& unlocked = call.Player().unlocks->unitGroups;
    Demand(group.isLive && std::find(unlocked.begin(), unlocked.end(), group.name) != unlocked.end());

    std::vector<Ref<InventoryUnit>>& units = call.Resources().units;
    const std::string id = call.Text("id");
    constexpr size_t kLongestId = 64;
    Demand(id.size() <= kLongestId);
    Demand(!id.empty() && std::none_of(units.begin(), units.end(),
                                       [&](const auto& unit) { return unit->inventoryId == id; }));
    const auto same = std::count_if(units.begin(), units.end(),
                                    [&](const auto& unit) { return unit->groupName == group.name; });
    Demand(same < MostUnits(group.rarity));

    PayForLevel(call, group, 1);
    InventoryUnit* unit = New<InventoryUnit>();
    unit->groupName = group.name;
    unit->inventoryId = id;
    unit->unitLevel = 1;
    units.push_back(unit);
    return &call.Player();
}

// Selling

/// Takes the wares; refuses an amount of nothing.
void TakeWares(Call& call, std::string_view category, const std::string& name, int amount) {
    Demand(amount > 0);
    Pay(call, category, name, amount);
}

int PriceOf(const OrderedMap<std::string, int>& prices, const std::string& rarity) {
    const int* price = prices.Find(rarity);
    return price ? *price : 0;
}

const TomeDataObject& Tome(const Call& call, std::string_view id) {
    return Get(call.Definitions().tomes, &TomeDataObject::tomeId, id);
}

const DataObject* SellFragments(Call& call) {
    const UnitGroupDataObject& group = UnitGroup(call.Definitions(), call.Text("groupName"));
    const int amount = call.Int("amount");
    TakeWares(call, ItemKinds::UNIT_FRAGMENT, group.name, amount);
    call.Resources().coins +=
        amount * PriceOf(call.Definitions().inventoryConfig->fragmentSellPrices, group.rarity);
    return &call.Player();
}

const DataObject* SellTomes(Call& call) {
    const TomeDataObject& tome = Tome(call, call.Text("tomeId"));
    const int amount = call.Int("amount");
    TakeWares(call, ItemKinds::TOME, tome.tomeId, amount);
    call.Resources().coins += amount * PriceOf(call.Definitions().tomeConfig->tomeSellPrices, tome.rarity);
    return &call.Player();
}

// Skills

int TomesForLevel(const TomeConfigDataObject& costs, int level) {
    const int amounts[] = {costs.level1TomeCost, costs.level2TomeCost, costs.level3TomeCost};
    Demand(level >= 0 && level < 3);
    return amounts[level];
}

/// The slot of a unit that a request names; the unit must be far enough for it.
int SkillSlotOf(const Call& call, const InventoryUnit& unit) {
    const std::vector<int>& levels = call.Definitions().unitUpgradeCostConfig->skillSlotUnlockLevel;
    const int slot = call.Int("slotIdx");
    Demand(slot >= 0 && slot < static_cast<int>(levels.size()) &&
           unit.unitLevel >= levels[static_cast<size_t>(slot)]);
    return slot;
}

/// Puts what the tome teaches into the slot; refuses a tome that doesn't fit there.
void Learn(Call& call, InventoryUnit& unit, int slot, const TomeDataObject& tome) {
    std::vector<const TomeDataObject*> others;
    for (const auto& [otherSlot, skill] : unit.attachedSkills) {
        const TomeDataObject* other = Find(call.Definitions().tomes, &TomeDataObject::tomeId, skill->tomeId);
        if (otherSlot != slot && other) others.push_back(other);
    }
    Demand(tome.CanBeLearnt(UnitGroup(call.Definitions(), unit.groupName), slot, call.Player().rank, others));
    unit.attachedSkills.Set(slot, New<InventorySkill>(tome.tomeId));
    CountForQuests(call, QuestDataObject::QUEST_USE_POWERSTONE);
    const auto& powers = call.Definitions().seasonData->powers;
    if (!powers.IsNull() && std::ranges::count(*powers, tome.tomeId) > 0)
        CountForQuests(call, QuestDataObject::QUEST_USE_SEASONAL_POWERSTONE);
}

const DataObject* UseTome(Call& call) {
    InventoryUnit& unit = OwnedUnit(call, call.Text("unitId"));
    const int slot = SkillSlotOf(call, unit);
    Demand(!unit.attachedSkills.Contains(slot));
    const TomeDataObject& tome = Tome(call, call.Text("tomeId"));
    Pay(call, ItemKinds::TOME, tome.tomeId, TomesForLevel(*call.Definitions().tomeConfig, 0));
    Learn(call, unit, slot, tome);
    return &call.Player();
}

InventorySkill& LearntSkill(InventoryUnit& unit, int slot) {
    Ref<InventorySkill>* skill = unit.attachedSkills.Find(slot);
    Demand(skill && *skill, "NOT_FOUND");
    return **skill;
}

const DataObject* UpgradeTome(Call& call) {
    InventoryUnit& unit = OwnedUnit(call, call.Text("unitId"));
    InventorySkill& skill = LearntSkill(unit, SkillSlotOf(call, unit));
    Pay(call, ItemKinds::TOME, skill.tomeId,
        TomesForLevel(*call.Definitions().tomeConfig, skill.skillLevel + 1));
    ++skill.skillLevel;
    return &call.Player();
}

const DataObject* RemoveTome(Call& call) {
    InventoryUnit& unit = OwnedUnit(call, call.Text("unitId"));
    Demand(unit.attachedSkills.Remove(call.Int("slotIdx")), "NOT_FOUND");
    return &call.Player();
}

const DataObject* ReplaceTome(Call& call) {
    InventoryUnit& unit = OwnedUnit(call, call.Text("unitId"));
    const int slot = SkillSlotOf(call, unit);
    LearntSkill(unit, slot);
    const TomeDataObject& tome = Tome(call, call.Text("newTomeId"));
    // Replacing takes as many as a new skill does, but is content with one.
    int& owned = call.Resources().tomes[tome.tomeId];
    Demand(owned >= 1, "RESOURCES_ERROR");
    owned = std::max(owned - TomesForLevel(*call.Definitions().tomeConfig, 0), 0);
    Learn(call, unit, slot, tome);
    return &call.Resources();
}

// Several at once

/// Runs all operations or none, and answers with the chests that they opened.
const DataObject* RunBundle(Call& call) {
    const std::optional<Document> bundle = ReadBson(call.body);
    constexpr size_t kMostOperations = 1000;
    Demand(bundle && (*bundle)["operations"].AsArray().size() <= kMostOperations);
    std::vector<Ref<ClaimedGachaData>> opened;
    for (const Document& operation : (*bundle)["operations"].AsArray()) {
        const std::string& path = operation["operation"].AsText();
        const Route* route = FindRoute(path);
        // Games put together what spends resources. A thousand searches would hold up all others.
        Demand(!route || path.starts_with("/v1/unit/") || path.starts_with("/v1/inventory/") ||
               path.starts_with("/v1/artifact/"));
        if (!route) LogWarning("Nothing answers to " + path + " in a bundle");
        if (!route) continue;
        Call part = call;
        part.arguments = operation;
        part.body = {};
        if (const auto* claim = dynamic_cast<const ClaimedPlayerGachaData*>(RunEndpoint(*route, part)))
            opened.insert(opened.end(), claim->claimedGachas.begin(), claim->claimedGachas.end());
    }
    return ClaimAnswer(call, std::move(opened));
}

constexpr Route kUnitEndpoints[] = {
    {"/v1/resource/bundle", &RunBundle},        {"/v1/unit/upgrade", &UpgradeUnit},
    {"/v1/unit/upgrade/ftue", &UpgradeUnit},    {"/v1/unit/deploy", &DeployUnit},
    {"/v1/unit/deploy/ftue", &DeployUnit},      {"/v1/fragment/sell", &SellFragments},
    {"/v1/inventory/tome/sell", &SellTomes},    {"/v1/inventory/tome/use", &UseTome},
    {"/v1/inventory/tome/use/ftue", &UseTome},  {"/v1/inventory/tome/upgrade", &UpgradeTome},
    {"/v1/inventory/tome/remove", &RemoveTome}, {"/v1/inventory/tome/replace", &ReplaceTome},
};

}  // namespace

const std::span<const Route> kUnitRoutes = kUnitEndpoints;

}  // namespace Backend
