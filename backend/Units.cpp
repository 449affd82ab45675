/*
 * Upgrades, deploys and sells what the player owns, and teaches skills to units. A handler finds
 * the unit or the definition that the request names, checks the request, takes the cost through
 * PayForLevel or TakeOwned and then makes the change; each of them answers with the whole player.
 * RunBundle calls such handlers one after the other on the same world, for a single answer.
 */
#include <algorithm>

#include "backend/Endpoints.h"
#include "base/Log.h"
#include "data/Inventory.h"
#include "data/Tomes.h"
#include "data/Units.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

// The unit is the player's own, so changes to it are changes to the world. An unknown id ends in a
// refusal, and callers need no check.
InventoryUnit& OwnedUnit(Call& call, const std::string& id) {
    for (const Ref<InventoryUnit>& unit : call.Resources().units) {
        if (unit->inventoryId == id) return *unit;
    }
    Refuse("NOT_FOUND");
}

/// Takes what it costs to bring a unit of the group to a level.
void PayForLevel(Call& call, const UnitGroupDataObject& group, int level) {
    const UnitUpgradeConfigDataObject& costs = *call.Definitions().unitUpgradeCostConfig;
    // The level is the one to be reached, so a unit at the highest level is refused here.
    Demand(level >= 1 && level <= costs.maxLevel);
    const int gold = costs.GetUpgradeCoinCost(group.rarity, level);
    const int fragments = costs.GetUpgradeFragmentCost(group.rarity, level);
    int& owned = call.Resources().fragments[group.name];
    Demand(owned >= fragments, "RESOURCES_ERROR");
    owned -= fragments;
    Pay(call, PlayerResources::RESOURCE_GOLD, gold);
}

const DataObject* UpgradeUnit(Call& call) {
    InventoryUnit& unit = OwnedUnit(call, call.Text("id"));
    // Only the next level can be asked for. When a unit has just risen to 5, the same request
    // again names 5 instead of 6 and is refused before anything is paid.
    Demand(call.Int("newLevel") == unit.unitLevel + 1);
    PayForLevel(call, UnitGroup(call.Definitions(), unit.groupName), unit.unitLevel + 1);
    ++unit.unitLevel;
    return &call.Player();
}

const DataObject* DeployUnit(Call& call) {
    const UnitGroupDataObject& group = UnitGroup(call.Definitions(), call.Text("groupName"));
    const std::vector<std::string>& unlocked = call.Player().unlocks->unitGroups;
    // A group has to be live in the definitions and also unlocked by this player.
    Demand(group.isLive && std::find(unlocked.begin(), unlocked.end(), group.name) != unlocked.end());

    std::vector<Ref<InventoryUnit>>& units = call.Resources().units;
    const std::string id = call.Text("id");
    // The client chooses the id. It must be new, since OwnedUnit stops at the first match and a
    // second unit of that id could not be reached.
    Demand(!id.empty() && std::none_of(units.begin(), units.end(),
                                       [&](const auto& unit) { return unit->inventoryId == id; }));
    const auto same = std::count_if(units.begin(), units.end(),
                                    [&](const auto& unit) { return unit->groupName == group.name; });
    // How many units of one group a player may have depends on its rarity: a third gold one, a
    // fifth silver one or a ninth of any other is refused.
    Demand(same < (group.rarity == "gold" ? 2 : group.rarity == "silver" ? 4 : 8));

    // Deploying costs what level 1 costs, and the unit begins there; its first upgrade is paid as
    // level 2.
    PayForLevel(call, group, 1);
    InventoryUnit* unit = New<InventoryUnit>();
    unit->groupName = group.name;
    unit->inventoryId = id;
    unit->unitLevel = 1;
    units.push_back(unit);
    return &call.Player();
}

// Selling

void TakeOwned(OrderedMap<std::string, int>& owned, const std::string& name, int amount) {
    int* count = owned.Find(name);
    // A negative amount would pass the comparison below and add to what is owned.
    Demand(amount > 0);
    Demand(count && *count >= amount, "RESOURCES_ERROR");
    *count -= amount;
}

int PriceOf(const OrderedMap<std::string, int>& prices, const std::string& rarity) {
    const int* price = prices.Find(rarity);
    // A rarity without a price sells for nothing, but what is sold is still taken.
    return price ? *price : 0;
}

const TomeDataObject& Tome(const Call& call, std::string_view id) {
    for (const Ref<TomeDataObject>& tome : call.Definitions().tomes) {
        if (tome->tomeId == id) return *tome;
    }
    Refuse("NOT_FOUND");
}

const DataObject* SellFragments(Call& call) {
    const UnitGroupDataObject& group = UnitGroup(call.Definitions(), call.Text("groupName"));
    const int amount = call.Int("amount");
    // Comes before the coins, so a refused sale brings none. Selling 30 at a price of 2 brings 60
    // coins.
    TakeOwned(call.Resources().fragments, group.name, amount);
    call.Resources().coins +=
        amount * PriceOf(call.Definitions().inventoryConfig->fragmentSellPrices, group.rarity);
    return &call.Player();
}

const DataObject* SellTomes(Call& call) {
    const TomeDataObject& tome = Tome(call, call.Text("tomeId"));
    const int amount = call.Int("amount");
    TakeOwned(call.Resources().tomes, tome.tomeId, amount);
    call.Resources().coins += amount * PriceOf(call.Definitions().tomeConfig->tomeSellPrices, tome.rarity);
    return &call.Player();
}

// Skills

int TomesForLevel(const TomeConfigDataObject& costs, int level) {
    // The index is one less than the level in the names: learning asks for 0 and pays
    // level1TomeCost, and an upgrade passes the skill's level plus one. A skill at level 2 would
    // ask for 3 and is refused.
    const int amounts[] = {costs.level1TomeCost, costs.level2TomeCost, costs.level3TomeCost};
    Demand(level >= 0 && level < 3);
    return amounts[level];
}

/// The slot of a unit that a request names; the unit must be far enough for it.
int SkillSlotOf(const Call& call, const InventoryUnit& unit) {
    const std::vector<int>& levels = call.Definitions().unitUpgradeCostConfig->skillSlotUnlockLevel;
    const int slot = call.Int("slotIdx");
    // There are as many slots as unlock levels. With levels 5 and 10, a unit at level 7 can use
    // slot 0, but not slot 1.
    Demand(slot >= 0 && slot < static_cast<int>(levels.size()) &&
           unit.unitLevel >= levels[static_cast<size_t>(slot)]);
    return slot;
}

void Learn(InventoryUnit& unit, int slot, const std::string& tomeId) {
    // A new skill takes the place of whatever was in the slot, so the upgrades of an earlier tome
    // are lost with it.
    InventorySkill* skill = New<InventorySkill>();
    skill->tomeId = tomeId;
    unit.attachedSkills.Set(slot, skill);
}

const DataObject* UseTome(Call& call) {
    InventoryUnit& unit = OwnedUnit(call, call.Text("unitId"));
    const int slot = SkillSlotOf(call, unit);
    // A slot in use is left to ReplaceTome, which has another price.
    Demand(!unit.attachedSkills.Contains(slot));
    const TomeDataObject& tome = Tome(call, call.Text("tomeId"));
    TakeOwned(call.Resources().tomes, tome.tomeId, TomesForLevel(*call.Definitions().tomeConfig, 0));
    Learn(unit, slot, tome.tomeId);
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
    // An upgrade consumes more of the tome that is in the slot already; the request doesn't name
    // one.
    TakeOwned(call.Resources().tomes, skill.tomeId,
              TomesForLevel(*call.Definitions().tomeConfig, skill.skillLevel + 1));
    ++skill.skillLevel;
    return &call.Player();
}

const DataObject* RemoveTome(Call& call) {
    InventoryUnit& unit = OwnedUnit(call, call.Text("unitId"));
    // Needs no unlocked slot, only one with a skill in it. The tomes that went into the skill
    // aren't given back.
    Demand(unit.attachedSkills.Remove(call.Int("slotIdx")), "NOT_FOUND");
    return &call.Player();
}

const DataObject* ReplaceTome(Call& call) {
    InventoryUnit& unit = OwnedUnit(call, call.Text("unitId"));
    const int slot = SkillSlotOf(call, unit);
    // Called for its check alone: an empty slot is refused, since the cheaper price below is meant
    // for slots in use.
    LearntSkill(unit, slot);
    const TomeDataObject& tome = Tome(call, call.Text("newTomeId"));
    // One is enough for a slot that was learnt in before.
    int& owned = call.Resources().tomes[tome.tomeId];
    Demand(owned >= 1, "RESOURCES_ERROR");
    // Takes the full price as far as the tomes reach. At a price of 5, who owns 8 keeps 3, and who
    // owns 2 keeps none.
    owned = std::max(owned - TomesForLevel(*call.Definitions().tomeConfig, 0), 0);
    Learn(unit, slot, tome.tomeId);
    return &call.Player();
}

// Several at once

const DataObject* RunBundle(Call& call) {
    const std::optional<Document> bundle = ReadBson(call.body);
    Demand(bundle.has_value());
    for (const Document& operation : (*bundle)["operations"].AsArray()) {
        const std::string& path = operation["operation"].AsText();
        const Route* route = FindRoute(path);
        // A bundle within a bundle is refused, or the nesting could go as deep as the request
        // likes.
        Demand(!route || route->endpoint != &RunBundle);
        if (!route) LogWarning("Nothing answers to " + path + " in a bundle");
        if (!route || !route->endpoint) continue;
        // Each operation gets a call of its own, with its own fields as arguments, but they share
        // the world: a later one sees what the earlier ones changed. What they return is dropped.
        Call part(call.game, call.world, call.now);
        part.arguments = operation;
        route->endpoint(part);
    }
    return &call.Player();
}

// The paths that end in "ftue" share the handlers, and thus the costs and checks, of those
// without.
constexpr Route kRoutes[] = {
    {"/v1/resource/bundle", &RunBundle},        {"/v1/unit/upgrade", &UpgradeUnit},
    {"/v1/unit/upgrade/ftue", &UpgradeUnit},    {"/v1/unit/deploy", &DeployUnit},
    {"/v1/unit/deploy/ftue", &DeployUnit},      {"/v1/fragment/sell", &SellFragments},
    {"/v1/inventory/tome/sell", &SellTomes},    {"/v1/inventory/tome/use", &UseTome},
    {"/v1/inventory/tome/use/ftue", &UseTome},  {"/v1/inventory/tome/upgrade", &UpgradeTome},
    {"/v1/inventory/tome/remove", &RemoveTome}, {"/v1/inventory/tome/replace", &ReplaceTome},
};

}  // namespace

const std::span<const Route> kUnitRoutes = kRoutes;

}  // namespace Backend
