/*
 * Gives the request handlers their common tools: reading arguments, refusing, paying and giving
 * things, opening chests and building armies. A refusal is an exception, so it ends the handler at
 * the point where it happens. OpenChest rolls the entries of a chest and passes each result to
 * Give, which adds it to the player and notes it in the record of what was opened. As a chest may
 * hold another chest, Give calls OpenChest in turn.
 */
#include "backend/Call.h"

#include <algorithm>

#include "base/Text.h"
#include "data/Cosmetics.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Rations.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Tomes.h"
#include "data/Units.h"

using namespace Brindlemark::Data;

namespace Backend {

// Doesn't return, so functions with a result may end with it, as OutcomeOf does.
void Refuse(std::string_view code) {
    throw Refusal{std::string(code), {}};
}

// Arguments

std::string Call::Text(std::string_view name) const {
    return arguments[name].AsText();
}

// Takes a number as it is or written as text, so 12 and "12" are the same. Text that isn't a
// number is refused and not read as 0.
int Call::Int(std::string_view name) const {
    const Document& value = arguments[name];
    if (value.Kind() != ValueKind::Text) return value.AsInt32();
    const std::optional<int32_t> number = ParseInt32(value.AsText());
    Demand(number.has_value());
    return *number;
}

// Unlike Int, this refuses nothing for text that it can't read and takes it as false.
bool Call::Flag(std::string_view name) const {
    const Document& value = arguments[name];
    return value.Kind() == ValueKind::Text ? ParseBool(value.AsText()).value_or(false) : value.AsBool();
}

PlayerData& Call::Player() const {
    Demand(world.player.Get() != nullptr, "SESSION_ERROR");
    return *world.player;
}

// Rank

int RankAt(const MetaDataObject& definitions, int mmr) {
    // Needs the thresholds in rising order, as it stops at the first one above the rating. Those
    // that open no rank are steps in between and aren't counted. With ranks at 0 and 300 and a
    // step at 150, a rating of 200 is rank 0 and 300 is rank 1. Below the first rank the result is
    // -1.
    int rank = -1;
    for (const Ref<Brindlemark::RankThresholdDataObject>& threshold : definitions.progressionThresholds) {
        if (threshold->mmr > mmr) break;
        if (threshold->rank) ++rank;
    }
    return rank;
}

/// The value for a rank; those beyond the list have its last one.
template <class T>
static T AtRank(const std::vector<T>& values, int rank, T otherwise) {
    // Has to be checked first: without values the clamp would have an upper end of -1, below its
    // lower one. A rank of -1 gets the first value.
    if (values.empty()) return otherwise;
    return values[static_cast<size_t>(std::clamp<int>(rank, 0, static_cast<int>(values.size()) - 1))];
}

double GoldMultiplier(const MetaDataObject& definitions, int rank) {
    return AtRank(definitions.rankMultiplierConfig->goldMultiplier, rank, 1.0);
}

// The rarities "gold" and "silver" go with the mythic and rare multipliers, the same pairs that
// RollRarity uses. Any other rarity counts as common.
static int FragmentMultiplier(const MetaDataObject& definitions, int rank, const std::string& rarity) {
    const RankMultiplierConfigDataObject& config = *definitions.rankMultiplierConfig;
    return AtRank(rarity == "gold"     ? config.shardMultiplierMythic
                  : rarity == "silver" ? config.shardMultiplierRare
                                       : config.shardMultiplierCommon,
                  rank, 1);
}

// Resources

/// Where an amount is kept, or none for what is no currency.
static int* Currency(PlayerResources& resources, std::string_view name) {
    // The two rations are records with an amount of their own, so they are handled before the
    // plain currencies. The pointer leads into the player's resources, and callers change the
    // amount through it.
    if (name == PlayerResources::RESOURCE_ENERGY_RATION) return &resources.energyRations->amount;
    if (name == PlayerResources::RESOURCE_ETHEREAL_RATION) return &resources.etherealRations->amount;
    return resources.FindCurrency(name);
}

void Pay(Call& call, std::string_view currency, int amount) {
    int* owned = Currency(call.Resources(), currency);
    // An unknown currency is refused, and so is a negative amount, which would add to the balance.
    Demand(owned && amount >= 0);
    // Checked before anything is taken, so a balance can't fall below zero here and a refused
    // payment costs nothing.
    Demand(*owned >= amount, "RESOURCES_ERROR");
    *owned -= amount;
}

GenericItemData* NewItem(std::string_view category, std::string_view name, int amount) {
    GenericItemData* item = New<GenericItemData>();
    item->category = category;
    item->name = name;
    item->amount = amount;
    return item;
}

/// Adds a thing that players have once at most; false when it was there.
static bool AddOnce(std::vector<std::string>& owned, const std::string& name) {
    if (std::find(owned.begin(), owned.end(), name) != owned.end()) return false;
    owned.push_back(name);
    return true;
}

static bool AddTitle(PlayerResources& resources, const std::string& name) {
    for (const Ref<InventoryTitle>& title : resources.titles) {
        if (title->name == name) return false;
    }
    InventoryTitle* title = New<InventoryTitle>();
    title->name = name;
    resources.titles.push_back(title);
    return true;
}

void Give(Call& call, const GenericItemData& item, ClaimedGachaData& opened) {
    PlayerResources& resources = call.Resources();
    // Stays true for whatever adds up, such as currencies, fragments and tomes. It turns false
    // only for things owned once at most.
    bool isNew = true;
    if (item.category == "gacha") {
        // An amount of 0 or less still opens one chest. What comes out is listed in the outer
        // record in place of the chest itself.
        for (int i = 0; i < std::max(item.amount, 1); ++i) {
            const ClaimedGachaData* inner = OpenChest(call, item.name, call.Player().rank);
            opened.addedResources.insert(opened.addedResources.end(), inner->addedResources.begin(),
                                         inner->addedResources.end());
        }
        return;
    }
    if (item.category == "resource") {
        int* owned = Currency(resources, item.name);
        Demand(owned != nullptr, "FATAL_ERROR");
        *owned += item.amount;
    } else if (item.category == "unit" || item.category == "fragment") {
        // Units are given as fragments, and the first of them also unlocks the group.
        resources.fragments[item.name] += item.amount;
        AddOnce(call.Player().unlocks->unitGroups, item.name);
    } else if (item.category == "tome") {
        resources.tomes[item.name] += item.amount;
    } else if (item.category == "elixir") {
        resources.elixirs[item.name] += item.amount;
    } else if (item.category == "skin") {
        isNew = AddOnce(resources.skins, item.name);
    } else if (item.category == "portrait") {
        isNew = AddOnce(resources.portraits, item.name);
    } else if (item.category == "banner") {
        isNew = AddOnce(resources.banners, item.name);
    } else if (item.category == "brindlemark") {
        isNew = AddOnce(resources.brindlemarks, item.name);
    } else if (item.category == "title") {
        isNew = AddTitle(resources, item.name);
    } else {
        Refuse("FATAL_ERROR");
    }
    if (isNew) {
        // The record gets its own copy, so later changes to the item don't show in it.
        opened.addedResources.push_back(item.DeepCopy<GenericItemData>());
        return;
    }
    // Something the player has already turns into 300 gold, whatever its category. The record
    // lists it as a conversion and not as an added item, so that the client can show the exchange.
    constexpr int kGoldForOwned = 300;
    Brindlemark::ItemConversionInfo* conversion = New<Brindlemark::ItemConversionInfo>();
    conversion->item = item.name;
    conversion->itemType = item.category;
    conversion->currency = PlayerResources::RESOURCE_GOLD;
    conversion->convertedAmount = kGoldForOwned;
    opened.conversionInfos.push_back(conversion);
    resources.coins += kGoldForOwned;
}

// Chests

static std::string RollRarity(const GachaEntryDataObject& entry, Random& chance) {
    // A single roll decides between all three. With 5 for mythic and 20 for rare, a roll of 3 is
    // gold, 12 is silver, and from 25 on it is bronze.
    const double roll = chance.NextDouble() * 100;
    if (roll < entry.mythicChance) return "gold";
    return roll < entry.mythicChance + entry.rareChance ? "silver" : "bronze";
}

/// One of them by chance, or "" when there is none.
static std::string PickOne(const std::vector<std::string>& names, Random& chance) {
    return names.empty() ? "" : names[static_cast<size_t>(chance.Range(0, static_cast<int>(names.size())))];
}

/// One of the player's unit groups of that rarity, or else of a lower one.
static std::string PickUnitGroup(const Call& call, const std::string& rarity, Random& chance) {
    const std::vector<std::string>& unlocked = call.Player().unlocks->unitGroups;
    std::vector<std::string> names;
    for (const Ref<UnitGroupDataObject>& group : call.Definitions().groups) {
        if (group->isLive && group->rarity == rarity &&
            std::find(unlocked.begin(), unlocked.end(), group->name) != unlocked.end())
            names.push_back(group->name);
    }
    // Goes down from gold to silver to bronze and stops there, so the recursion ends. If there is
    // no bronze group either, the name is empty.
    if (names.empty() && rarity != "bronze")
        return PickUnitGroup(call, rarity == "gold" ? "silver" : "bronze", chance);
    return PickOne(names, chance);
}

// Works like PickUnitGroup, but goes by the player's rank, as tomes have no list of unlocked ones.
static std::string PickTome(const Call& call, const std::string& rarity, Random& chance) {
    std::vector<std::string> names;
    for (const Ref<TomeDataObject>& tome : call.Definitions().tomes) {
        if (tome->isLive && tome->rarity == rarity && tome->unlockRank <= call.Player().rank)
            names.push_back(tome->tomeId);
    }
    if (names.empty() && rarity != "bronze")
        return PickTome(call, rarity == "gold" ? "silver" : "bronze", chance);
    return PickOne(names, chance);
}

// The rank sets the multipliers and is passed in separately, so it may differ from the player's
// current one. A name that no chest has is refused.
ClaimedGachaData* OpenChest(Call& call, const std::string& gacha, int rank) {
    const auto& gachas = call.Definitions().gachas;
    const auto chest = std::find_if(gachas.begin(), gachas.end(),
                                    [&](const auto& candidate) { return candidate->name == gacha; });
    Demand(chest != gachas.end(), "NOT_FOUND");

    ClaimedGachaData* opened = New<ClaimedGachaData>();
    opened->gachaId = gacha;
    opened->gachaRank = rank;
    Random chance = call.Chance();
    for (const Ref<GachaEntryDataObject>& entry : (*chest)->gachaEntries) {
        // The chance is in percent. A draw of 0.3 makes 30, so an entry with 25 is left out and
        // one with 40 appears.
        if (chance.NextDouble() * 100 >= entry->chanceToAppear) continue;
        GenericItemData* item = NewItem(entry->category, entry->name, entry->amount);
        if (entry->category == "resource" && entry->name == PlayerResources::RESOURCE_GOLD) {
            item->amount = TruncToInt32(entry->amount * GoldMultiplier(call.Definitions(), rank));
        } else if (entry->category == "unit") {
            // Rolled even when the entry names its unit, because the multiplier for the fragments
            // depends on it as well.
            const std::string rarity = RollRarity(*entry, chance);
            if (item->name.empty()) item->name = PickUnitGroup(call, rarity, chance);
            if (!(*chest)->doNotScaleShards)
                item->amount *= FragmentMultiplier(call.Definitions(), rank, rarity);
        } else if (entry->category == "tome" && item->name.empty()) {
            item->name = PickTome(call, RollRarity(*entry, chance), chance);
        }
        // An empty name means that nothing could be picked, so the entry yields nothing. Each item
        // is given right away; a group unlocked by one entry can therefore be picked by the next.
        if (!item->name.empty()) Give(call, *item, *opened);
    }
    return opened;
}

// Armies

const UnitGroupDataObject* FindUnitGroup(const MetaDataObject& definitions, std::string_view name) {
    for (const Ref<UnitGroupDataObject>& group : definitions.groups) {
        if (group->name == name) return group.Get();
    }
    return nullptr;
}

// For callers that can't go on without the group: unknown names are refused, where FindUnitGroup
// returns null.
const UnitGroupDataObject& UnitGroup(const MetaDataObject& definitions, std::string_view name) {
    const UnitGroupDataObject* group = FindUnitGroup(definitions, name);
    Demand(group != nullptr, "NOT_FOUND");
    return *group;
}

LevelMeta* BuildArmy(const MetaDataObject& definitions, const ArmyRows& rows, int unitLevel,
                     const std::string& slide) {
    // Rows stand one behind the other along x: the first at -3, the second at -6.5, the third at
    // -10.
    constexpr float kFirstRow = -3, kRowDepth = 3.5f, kGroupHeight = 4;
    LevelMeta* army = New<LevelMeta>();
    army->slide = slide;
    army->skins.Edit();
    army->skills.Edit();
    std::vector<Ref<Brindlemark::UnitGroupLevelInfo>>& groups = army->unitGroupsOnSlide.Edit();
    for (size_t row = 0; row < rows.size(); ++row) {
        // Centres the row around 0: three groups stand at 4, 0 and -4, two at 2 and -2. The size
        // becomes a float before 1 is subtracted, since an unsigned 0 would wrap around for an
        // empty row.
        const float top = kGroupHeight * (static_cast<float>(rows[row].size()) - 1) / 2;
        for (size_t i = 0; i < rows[row].size(); ++i) {
            Brindlemark::UnitGroupLevelInfo* group = New<Brindlemark::UnitGroupLevelInfo>();
            group->unitType = rows[row][i];
            group->unitLevel = unitLevel;
            group->positionX = kFirstRow - kRowDepth * static_cast<float>(row);
            group->positionY = top - kGroupHeight * static_cast<float>(i);
            // Counts on from 1 through all rows, so the same rows give the same formations each
            // time.
            group->formationSeed = 1 + static_cast<int>(groups.size());
            groups.push_back(group);
            // Adds the cost of the group, which doesn't take the unit level into account here. A
            // type missing from the definitions refuses the whole army.
            army->armyPower += UnitGroup(definitions, group->unitType).Cost();
        }
    }
    return army;
}

}  // namespace Backend
