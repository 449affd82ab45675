/*
 * Works out what the draws of a chest can bring to one player, and with which chances. For each
 * entry ChestDraw::Of collects the possible things with ThingsFor, then takes the chances of the
 * rarities from the game's configuration for cosmetics, or from the entry by way of Effective for
 * the rest. Draws that are alike are merged at the end. The rank given to Of sets the amounts,
 * while the player's own rank and unlocks decide which things are possible.
 */
#include "meta/shop/ChestDraw.h"

#include <algorithm>

#include "common/BmState.h"
#include "common/Economy.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Tomes.h"
#include "data/Units.h"

namespace Brindlemark {

using Kind = ItemKinds;

namespace {

// The result may be empty, when the player has unlocked nothing suitable or the pool is unknown.
// Of then leaves the draw out.
std::vector<Ref<GenericItemData>> ThingsFor(const Data::GachaEntryDataObject& entry,
                                            const Data::GachaConfigDataObject& chest, const BmState& screen) {
    std::vector<Ref<GenericItemData>> things;
    // The entry's own pool goes before that of the chest. If both are empty, add lets everything
    // through.
    const std::string& pool = entry.cosmeticPool.empty() ? chest.customPool : entry.cosmeticPool;
    const auto add = [&](std::string_view category, const std::string& name,
                         const std::vector<std::string>& pools) {
        if (pool.empty() || std::ranges::count(pools, pool) > 0)
            things.emplace_back(New<GenericItemData>(std::string(category), name, 0, 1));
    };
    const std::string_view category = entry.category;
    if (!entry.name.empty()) {
        // A named entry brings exactly that thing, without a look at pools, ranks or unlocks.
        things.emplace_back(New<GenericItemData>(entry.category, entry.name, 0, entry.amount));
    } else if (category == Kind::UNIT || category == Kind::UNIT_FRAGMENT) {
        const std::string_view from = pool.empty() ? Kind::DEFAULT_GACHA_POOL : std::string_view(pool);
        const std::vector<std::string>& unlocked = screen.m_playerData->unlocks->unitGroups;
        const Definitions::Pool* units = Definitions::GetUnitPool(from);
        for (const std::string& name : units ? *units : Definitions::Pool()) {
            // A pool of its own also has units that the player will meet later.
            if (from != Kind::DEFAULT_GACHA_POOL || std::ranges::count(unlocked, name) > 0)
                add(Kind::UNIT_FRAGMENT, name, {pool});
        }
    } else if (category == Kind::TOME || category == Kind::RANDOM_TOME) {
        for (const Data::TomeDataObject* tome : Definitions::GetTomes()) {
            // What counts here is the player's present rank, not the rank of the chest.
            if (tome->unlockRank <= screen.m_playerData->rank &&
                Definitions::IsThisSeasonalPowerAvailableThisSeason(tome->tomeId))
                add(Kind::TOME, tome->tomeId, tome->customPool);
        }
    } else if (category == Kind::ARTIFACT) {
        for (const Artifacts::ArtifactItemMetaData* artifact : Definitions::GetArtifacts())
            add(Kind::ARTIFACT, artifact->artifactId, artifact->customPool);
    } else if (category == Kind::ELIXIR) {
        for (const Artifacts::RaidConsumableMetaData* elixir : Definitions::GetRaidConsumables())
            add(Kind::ELIXIR, elixir->elixirId, {pool});
    } else if (category == Kind::RUNE || category == Kind::RANDOM_RUNE) {
        for (const Data::RunesDataObject* rune : Definitions::GetRunes()) {
            if (rune->isLive && rune->rank <= 1) add(Kind::RUNE, rune->runeId, {pool});
        }
    } else if (const auto* looks = Definitions::GetCosmeticPool(pool)) {
        // The pool says which kind each look is, so one entry can bring things of several
        // categories.
        for (const auto& [kind, names] : *looks) {
            for (const std::string& name : names)
                add(kind, name, {pool});
        }
    }
    // Of relies on this order: it takes the category from the first thing and compares draws by
    // its name. The sort is stable, so things of equal rarity keep the order of their definitions.
    std::ranges::stable_sort(things, std::greater(), [](const auto& thing) {
        return Kind::GetRarityValue(Kind::GetRarityNameForRarityMedal(thing->rarity));
    });
    return things;
}

/// What is rolled but isn't there comes as the next lower rarity, or else as the next higher one.
RarityChances Effective(double rare, double mythic, const std::vector<Ref<GenericItemData>>& things) {
    // Index 0 is common, 1 rare and 2 mythic, one less than the rarity's value. The three add up
    // to 100, and moving shares about below keeps it so.
    double chances[] = {100 - rare - mythic, rare, mythic};
    const auto has = [&](int rarity) {
        return std::ranges::any_of(things, [&](const auto& thing) {
            // Common runes have a word of their own.
            return std::max(Kind::GetRarityValue(thing->rarity), 1) == rarity + 1;
        });
    };
    // It goes from the top down, so that a share can fall two steps. With 75, 20 and 5 and nothing
    // but common things, the 5 makes rare 25, and that makes common 100.
    for (int rarity = 2; rarity > 0; --rarity) {
        if (!has(rarity)) chances[rarity - 1] += std::exchange(chances[rarity], 0);
    }
    // With mythic things alone, 75, 20 and 5 first become 95, 0 and 5, and then 0, 0 and 100.
    // There must be at least one thing, which Of makes sure of before.
    if (!has(0)) chances[has(1) ? 1 : 2] += std::exchange(chances[0], 0);
    return {chances[0], chances[1], chances[2]};
}

}  // namespace

std::vector<ChestDraw> ChestDraw::Of(const Data::GachaConfigDataObject& chest, const BmState& screen,
                                     int rank) {
    std::vector<ChestDraw> draws;
    for (const Data::GachaEntryDataObject* entry : chest.gachaEntries) {
        ChestDraw draw{.amount = Economy::AmountIn(chest, *entry, rank),
                       .chanceToAppear = entry->chanceToAppear};
        draw.things = ThingsFor(*entry, chest, screen);
        if (draw.things.empty()) continue;
        // This is the category of the things, not of the entry, so a random tome and a plain tome
        // can be merged below.
        draw.category = draw.things.front()->category;
        // These shares stay as configured, even if the pool lacks a rarity. One that isn't
        // configured counts as 0.
        if (Kind::IsCosmetic(entry->category)) {
            const auto& shares = GameConfig::m_globalGachaConfig->genericRarityProbabilities;
            const auto share = [&](std::string_view rarity) {
                const double* found = shares.Find(rarity);
                return found ? *found : 0;
            };
            const double rare = share(Kind::SILVER), mythic = share(Kind::GOLD);
            draw.chances = {100 - rare - mythic, rare, mythic};
        } else {
            draw.chances = Effective(entry->rareChance, entry->mythicChance, draw.things);
        }
        // The amount of a merged draw is divided among its kinds. One with amount 20 and 2 kinds
        // takes in another draw of 10, as 20 == 2 * 10, and becomes 30 with 3 kinds. A draw of 5
        // stays apart. The common chance needs no comparison, since it is what the other two leave
        // of 100.
        const auto same = std::ranges::find_if(draws, [&](const ChestDraw& other) {
            return other.category == draw.category && other.chanceToAppear == draw.chanceToAppear &&
                   other.chances.rare == draw.chances.rare && other.chances.mythic == draw.chances.mythic &&
                   other.things.front()->name == draw.things.front()->name &&
                   other.amount == other.kinds * draw.amount;
        });
        if (same == draws.end()) {
            draws.push_back(std::move(draw));
        } else {
            same->amount += draw.amount;
            ++same->kinds;
        }
    }
    return draws;
}

}  // namespace Brindlemark
