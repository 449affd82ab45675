/*
 * Checks a sample game's loaded definitions, battles, clans and raids against rules it must meet,
 * and adds one sentence to a shared list of faults for each rule that fails. CheckRules is the way
 * in: it stops early without definitions or a new player, then hands a small function object to
 * one checker per area, so one run reports many faults. The tutorial check works differently: it
 * plays the lessons in order, keeping a running balance of gold and fragments. Helpers for raids
 * return a plain yes or no, which their caller turns into a single fault.
 */
#include <algorithm>
#include <map>

#include "backend/core/SampleGame.h"
#include "backend/core/SampleGameCheck.h"
#include "data/Abilities.h"
#include "data/ClanRules.h"
#include "data/Donations.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Ladder.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/Rations.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Units.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

/// On which members of clans say something.
constexpr const char* kOccasions[] = {"greeting", "hello",       "reply",   "answer", "thanks", "welcome",
                                      "farewell", "application", "victory", "defeat", "away"};

/// Beginners are led by the hand: what they are shown to buy has to be paid with what they were given. Of
/// chests, only what always lies in them counts.
void CheckTutorial(const SampleGame& game, std::vector<std::string>& faults) {
    constexpr std::string_view kGold = PlayerResources::RESOURCE_GOLD;
    const MetaDataObject& all = *game.definitions;
    // One balance for everything, keyed by name: gold under kGold, fragments under the name of
    // their unit group. A name that was never given starts at 0.
    std::map<std::string, int> owned;
    const auto add = [&owned](const Ref<GachaEntryDataObject>& item) {
        // Entries below 100 are left to luck, so a beginner can't count on them and they add
        // nothing here.
        if (item->chanceToAppear >= 100) owned[item->name] += item->amount;
    };
    const auto pay = [&](const std::string& group, int level) {
        const auto kind = std::ranges::find(all.groups, group, &UnitGroupDataObject::name);
        if (kind == all.groups.end()) return;  // another check tells it
        const UnitUpgradeConfigDataObject& costs = *all.unitUpgradeCostConfig;
        // Both references stay valid although the second lookup may insert, because std::map
        // doesn't move its elements.
        int &fragments = owned[group], &gold = owned[std::string(kGold)];
        // The cost is taken even if it can't be paid, so a debt carries over. With 50 gold and a
        // cost of 80 the balance is -30; 20 more gold makes it -10, and the next payment is a
        // fault too unless its cost is negative enough.
        fragments -= costs.GetUpgradeFragmentCost((*kind)->rarity, level);
        gold -= costs.GetUpgradeCoinCost((*kind)->rarity, level);
        if (fragments < 0 || gold < 0)
            faults.push_back("Beginners can't pay for level " + std::to_string(level) + " of " + group);
    };
    owned[std::string(kGold)] = game.beginner->resources->coins;
    for (const auto& [name, amount] : game.beginner->resources->fragments)
        owned[name] = amount;
    // Rating reached so far; it marks which steps of the ladder have already given their chest.
    int rating = game.beginner->mmr;
    for (const Ref<TutorialBattle>& battle : game.tutorial->battles) {
        // Income of a battle is added before its payments, so a lesson may spend what its own
        // battle brought. Moving the payments up would report faults for lessons that can be paid.
        owned[std::string(kGold)] += battle->gold;
        // Training comes with the lesson about the gold pile.
        if (!battle->train.empty()) owned[std::string(kGold)] += static_cast<int>(game.beginner->goldPile);
        for (const Brindlemark::LadderStep& step : Brindlemark::Ladder(all.progressionThresholds).steps) {
            // Counts steps above the old rating up to and including the new one. Going from 0 to
            // 30 takes the steps at 10 and 30; the next battle starts above 30, so no chest is
            // counted twice while the rating rises.
            if (step.rating <= rating || step.rating > battle->rating || step.reward.empty()) continue;
            for (const Ref<GachaConfigDataObject>& gacha : all.gachas)
                if (gacha->name == step.reward) std::ranges::for_each(gacha->gachaEntries, add);
        }
        rating = battle->rating;
        if (!battle->recruit.empty()) pay(battle->recruit, 1);
        // Recruiting pays for level 1, so training begins at 2: a trainTo of 3 pays for levels 2
        // and 3, and one below 2 pays nothing.
        for (int level = 2; level <= battle->trainTo; ++level)
            pay(battle->train, level);
    }
}

/// Somebody whose armour can be broken, and who strikes from the start: the world's boss uses an ability only
/// once so few of its hearts are left.
bool HasBoss(const RaidBoss& raid, const MetaDataObject& all) {
    // The boss must own an ability that affects moving. If it is tagged "grb", that ability must
    // also have a phaseHealthPercentage whose text is exactly "1"; a missing value or another
    // spelling such as "1.0" doesn't count.
    const auto strikes = [&](const UnitDataObject& boss) {
        return std::ranges::any_of(all.abilities, [&](const Ref<AbilityDataObject>& ability) {
            const std::string* share = ability->values.Find("phaseHealthPercentage");
            return ability->affectMoving && std::ranges::count(boss.abilityIds, ability->name) > 0 &&
                   (std::ranges::count(boss.unitTags, "grb") == 0 || (share && *share == "1"));
        });
    };
    // Follows each place in the level to its group and from there to its unit. One fitting boss is
    // enough, and a place whose group or unit is unknown just doesn't count. Needs raid.level to
    // be set, which IsWhole tests before it calls.
    return std::ranges::any_of(raid.level->unitGroupsOnSlide, [&](const auto& place) {
        const auto group =
            std::ranges::find(all.groups, place->levelInfo->unitType, &UnitGroupDataObject::name);
        if (group == all.groups.end()) return false;
        const auto unit = std::ranges::find(all.units, (*group)->unitName, &UnitDataObject::name);
        return unit != all.units.end() && std::ranges::count((*unit)->unitTags, "boss") > 0 &&
               strikes(**unit);
    });
}

/// Whether all that depends on the star rating has an entry for each.
bool IsWhole(const RaidRules* rules, const RaidRotationConfig* rotation, const SampleGame& game) {
    if (!rules || !rules->modifierScaling || !rotation || rotation->raidIds.empty()) return false;
    // The number of thresholds sets the length of the other lists. With 3 thresholds there must be
    // 3 unit levels, 3 modifier counts and 3 entries in each tier of scaling, but 4 reward ranks.
    // The first threshold has to be 0, so that a rating of 0 already falls under one.
    const size_t stars = rules->ratingThresholds.size();
    const std::vector<int>& days = rules->raidStartDays;
    const RaidBattleModifierScalingConfig& scaling = *rules->modifierScaling;
    if (stars == 0 || rules->ratingThresholds.front() != 0 || rules->unitLevels.size() != stars ||
        rules->modifierCount.size() != stars || rules->rewardRanks.size() != stars + 1 ||
        scaling.tier1.size() != stars || scaling.tier2.size() != stars || scaling.tier3.size() != stars)
        return false;
    // Testing just the first and last day against 1 to 7 is enough only because the list must also
    // be sorted: 1, 9, 5 passes both bounds but fails the order.
    if (days.empty() || days.front() < 1 || days.back() > 7 || !std::ranges::is_sorted(days) ||
        rules->raidDurationMinutes <= 0)
        return false;
    // Each id in the rotation needs a boss with that id whose health and attack lists also have
    // one entry per star rating. The null tests come first, since the later conditions and HasBoss
    // dereference raid and level.
    return std::ranges::all_of(rotation->raidIds, [&](const std::string& id) {
        return std::ranges::any_of(game.raids, [&](const Ref<RaidBoss>& boss) {
            return boss->raid && boss->level && boss->raid->_id.Text() == id &&
                   boss->raid->bossUnitHealth.size() == stars &&
                   boss->raid->bossUnitAttackPower.size() == stars && HasBoss(*boss, *game.definitions);
        });
    });
}

/// Adds a fault for each rule that isn't fulfilled.
struct Requirements {
    // Held by reference, so the list must outlive this object; it also lets the const call
    // operator add to it.
    std::vector<std::string>& faults;
    // The condition is evaluated before the call, so each caller has to guard its own null
    // pointers with && inside it. A failed rule is only noted; the caller carries on.
    void operator()(bool fulfilled, const char* rule) const {
        if (!fulfilled) faults.push_back(std::string("The sample game needs ") + rule);
    }
};

void CheckDefinitions(const MetaDataObject& all, const Requirements& require) {
    require(!all.rankConfigs.empty() && !all.progressionThresholds.empty(), "ranks");
    require(all.rankMultiplierConfig && !all.rankMultiplierConfig->goldMultiplier.empty(),
            "a gold multiplier");
    // Rewards are matched to requirements by count, so adding a step to one list means adding one
    // to the other.
    require(all.seasonData && all.seasonData->leagueConfig && all.seasonData->offseasonStepRp > 0 &&
                !all.seasonData->rpRequirements.empty() &&
                all.seasonData->freeRewards.size() == all.seasonData->rpRequirements.size(),
            "a season with a reward for each step, and leagues");
    require(all.inventoryConfig && all.unitUpgradeCostConfig && all.tomeConfig && all.shopData,
            "prices and a shop");
    require(all.topFiveRankedRewardConfig && all.topFiveRankedRewardConfig->gachaNames.size() == 5,
            "rewards for the first five");
    // The casts give the three kinds of rations one common pointer type, which a braced list in a
    // loop needs. Each kind that is missing or never recharges adds its own fault with the same
    // text.
    for (const RationsConfig* rations : {static_cast<const RationsConfig*>(all.energyRationsConfig.Get()),
                                         static_cast<const RationsConfig*>(all.raidRationsConfig.Get()),
                                         static_cast<const RationsConfig*>(all.etherealRationsConfig.Get())})
        require(rations && rations->rechargeFrequencyPerDay > 0, "rations that come in");
    require(std::ranges::any_of(
                all.translationConfigs,
                [](const auto& language) { return language->localeId == "en-US" && language->isLive; }),
            "the language en-US");
    require(std::ranges::any_of(all.units, [](const auto& unit) { return unit->name == "SpearmanUnit"; }),
            "a SpearmanUnit, whose skin stands in for unknown ones");
    require(all.gachaConfig && all.questConfig, "chances of rarities, and chests of quests");
}

void CheckBattles(const SampleGame& game, const Requirements& require) {
    require(!game.opponents.empty() && !game.newArmy.empty(), "opponents and a first army");
    const auto& encounters = game.definitions->sagaEncounters;
    // The test for emptiness is needed because all_of is true for an empty list.
    require(!encounters.empty() &&
                std::ranges::all_of(encounters,
                                    [&game](const auto& encounter) { return game.ArmyAt(*encounter); }),
            "a saga with an army at each encounter");
    // There must be strictly more contracts than are offered at once: with 3 at once, at least 4.
    // std::ssize keeps the comparison signed.
    require(game.hunt && !game.hunt->towns.empty() &&
                std::ssize(game.hunt->contracts) > game.hunt->contractsAtOnce,
            "a hunt with towns, and with contracts to choose from");
    require(game.skirmish && !game.skirmish->rewards.empty() && game.skirmish->dayLengthInMinutes > 0,
            "a skirmish with days");
    const auto isKnown = [&game](const std::string& name) {
        return std::ranges::count(game.opponentNames, name) > 0 ||
               std::ranges::count(game.wanderers, name) > 0 || std::ranges::count(game.champions, name) > 0 ||
               std::ranges::count(game.opponents, name, &Opponent::name) > 0;
    };
    // The sum of 2 together with "not 1 name" leaves two names or two ratings, and rejects one of
    // each. With two ratings there are no names, so the last test passes by itself.
    require(std::ranges::all_of(game.shownBattles,
                                [&](const Ref<ShownBattle>& battle) {
                                    return battle->names.size() + battle->ratings.size() == 2 &&
                                           battle->names.size() != 1 &&
                                           std::ranges::all_of(battle->names, isKnown);
                                }),
            "two known opponents or two ratings for each battle that is shown");
    require(game.rankedArmies >= 1 && game.rankedArmies <= 3, "one to three ranked armies");
    require(game.battleRewards && !game.chestOrder.empty(), "rewards of battles");
}

void CheckClans(const SampleGame& game, const Requirements& require) {
    const MetaDataObject& all = *game.definitions;
    // Stays null without an inventory config, so the rule below fails instead of dereferencing
    // nothing.
    const TeamConfigDataObject* prices =
        all.inventoryConfig ? all.inventoryConfig->teamPrices.Get() : nullptr;
    // Name and tag prices are compared by the name of their currency; their amounts may differ,
    // and the creation cost may use another currency.
    require(prices && prices->creationCost && prices->nameChangeCost && prices->tagChangeCost &&
                prices->nameChangeCost->name == prices->tagChangeCost->name,
            "prices of clans, with one currency for name and tag");
    // An empty answer from WhyNotName and WhyNotTag means that there is no objection.
    require(std::ranges::all_of(game.clans,
                                [](const auto& clan) {
                                    return WhyNotName(clan->name).empty() && WhyNotTag(clan->clanTag).empty();
                                }),
            "clans with names and tags that players could choose");
    require(all.donationConfig && !game.habits.IsEmpty(), "rules of donations, and habits");
    const auto isSaidOnEachOccasion = [](const auto& language) {
        return std::ranges::all_of(kOccasions, [&](const char* occasion) {
            const std::vector<std::string>* lines = language.value.Find(occasion);
            return lines && !lines->empty();
        });
    };
    // Checks both directions: each clan's language must have lines, and each language with lines
    // must cover all of kOccasions, even if no clan speaks it. A new occasion therefore needs
    // lines in every language.
    require(std::ranges::all_of(game.clans,
                                [&game](const auto& clan) { return game.lines.Contains(clan->language); }) &&
                std::ranges::all_of(game.lines, isSaidOnEachOccasion),
            "something to say in each language and on each occasion");
}

void CheckRaids(const SampleGame& game, const Requirements& require) {
    const MetaDataObject& all = *game.definitions;
    // Clan and world raids are held to the same rules and share one fault, so the text doesn't
    // tell which of them failed.
    require(IsWhole(all.raidConfig, all.raidRotationConfig, game) &&
                IsWhole(all.globalRaidConfig, all.globalRaidRotationConfig, game),
            "raids with days, bosses and rules for each star rating");
    for (const RaidState* raid :
         {static_cast<RaidState*>(New<RaidData>()), static_cast<RaidState*>(New<GlobalRaidData>())})
        require(std::ranges::all_of(raid->Tiers(),
                                    [&all](const RaidRewardTier& tier) {
                                        // A tier names its chest by text, which must match the
                                        // name of a gacha in the definitions.
                                        return std::ranges::count(all.gachas, tier.chest,
                                                                  &GachaConfigDataObject::name) > 0;
                                    }),
                "a chest for each tier of raids");
    require(game.raiders && !game.raiders->types.empty() && game.raiders->clanShare.size() == 2 &&
                game.raiders->worldShare.size() == 2 && game.raiders->worldHearts > 0,
            "somebody who fights raids");
}

}  // namespace

// Faults are appended, so what the list already holds stays.
void CheckRules(const SampleGame& game, std::vector<std::string>& faults) {
    const Requirements require{faults};
    require(game.definitions && game.newPlayer, "definitions and a new player");
    // The rule above only records the fault. The return is what keeps the checks below from
    // dereferencing missing definitions.
    if (!game.definitions || !game.newPlayer) return;

    CheckDefinitions(*game.definitions, require);
    require(!game.seasonTomes.empty(), "tomes for each season");
    CheckBattles(game, require);
    CheckClans(game, require);
    CheckRaids(game, require);
    // The tutorial is played through only if there is a beginner with resources and a tutorial;
    // without them it is skipped and no fault is added.
    if (game.beginner && game.beginner->resources && game.tutorial) CheckTutorial(game, faults);
}

}  // namespace Backend
