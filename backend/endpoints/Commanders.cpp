/*
 * Lets players choose commanders, raise their levels, and fit them with runes and talents. Most
 * handlers go the same way: find the player's commander by the request's id, look up the
 * definitions, demand what the rules ask for, take the price and change the commander in place.
 * Levels bring the points that talents cost. Runes wear out by time, which DropExpiredRunes
 * handles for CatchUp; it keeps what it drops in the account's leftRunes, so that BringRunesBack
 * can undo it if the clock turns out to have been ahead.
 */
#include "backend/endpoints/Commanders.h"

#include <algorithm>

#include "backend/endpoints/Items.h"
#include "backend/endpoints/Routes.h"
#include "data/Commanders.h"
#include "data/ItemKinds.h"

using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;
using Brindlemark::Artifacts::CommanderMetaData;

namespace Backend {

namespace {

const CommanderMetaData& DefinitionOf(const Call& call, const std::string& id) {
    return Get(call.Definitions().commander, &CommanderMetaData::commanderId, id);
}

// Looks only among the commanders the player has, and gives a reference into the player's data, so
// changes to it last.
CommanderSlotConfig& OwnedCommander(const Call& call) {
    return Get(call.Resources().commanders, &CommanderSlotConfig::commanderId, call.Text("commanderId"));
}

/// The first time, the commander joins the player.
const DataObject* ChooseCommander(Call& call) {
    const CommanderMetaData& chosen = DefinitionOf(call, call.Text("commanderId"));
    Demand(chosen.isLive &&
           call.Player().rank >= call.game.newPlayer->commanderUnlockRankConfig->minimumRank);
    std::vector<Ref<CommanderSlotConfig>>& commanders = call.Resources().commanders;
    // Choosing a commander that the player already has only makes it the active one; its level,
    // runes and talents stay.
    if (std::ranges::count(commanders, chosen.commanderId, &CommanderSlotConfig::commanderId) == 0) {
        CommanderSlotConfig* commander = New<CommanderSlotConfig>();
        commander->commanderId = chosen.commanderId;
        commanders.emplace_back(commander);
    }
    for (const Ref<CommanderSlotConfig>& commander : commanders)
        commander->active = commander->commanderId == chosen.commanderId;
    return &call.Resources();
}

const DataObject* LevelUpCommander(Call& call) {
    CommanderSlotConfig& commander = OwnedCommander(call);
    const CommanderBaseValue* costs = call.Definitions().commanderLevelUpCostConfig->CostsOf(
        DefinitionOf(call, commander.commanderId).commanderRarity);
    const int level = commander.level + 1;
    // The request names the level it wants, which must be the next one. If a request for level 5
    // comes twice, the second fails, as the commander is at 5 and the next is 6, and nothing is
    // paid twice.
    Demand(costs && call.Int("level") == level && costs->IsOpen(level, call.Player().rank));
    const int experience = TruncToInt32(costs->XpCost(level));
    Demand(commander.commanderXP >= experience, "RESOURCES_ERROR");
    // Experience beyond the cost stays and counts towards the next level.
    commander.commanderXP -= experience;
    Pay(call, ItemKinds::RESOURCE_GOLD, TruncToInt32(costs->GoldCost(level)));
    Pay(call, ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC, TruncToInt32(costs->PrismaticCost(level)));
    commander.level = level;
    ++commander.talentPoints;

    // Some levels bring a chest. Only then is the answer a claim, otherwise it is the player's
    // resources.
    const std::string* chest = call.game.commanderLevelChests.Find(level);
    if (!chest) return &call.Resources();
    return ClaimAnswer(call, {OpenChest(call, *chest, call.Player().rank)});
}

// Runes

const RunesDataObject& Rune(const Call& call, const std::string& id) {
    return Get(call.Definitions().runes, &RunesDataObject::runeId, id);
}

/// Takes a rune and puts it into the slot. A commander wears one of each family.
void Wear(Call& call, CommanderSlotConfig& commander, int slot, const std::string& runeId) {
    // UseRune and ReplaceRune share this and differ only in whether the slot must be empty or
    // taken. The slot's own rune is left out of the check of families, since it is about to go; a
    // rune can thus be replaced by one of its own family.
    const RunesDataObject& rune = Rune(call, runeId);
    Demand(call.Definitions().commanderLevelUpCostConfig->IsRuneSlotOpen(slot, commander.level));
    for (const auto& [otherSlot, worn] : commander.attachedRunes)
        Demand(otherSlot == slot || Rune(call, worn->runeId).runeFamily != rune.runeFamily);
    // The rune leaves the player's stock here and then exists only on the commander.
    Pay(call, ItemKinds::RUNE, runeId, 1);
    AttachedRuneConfig* worn = New<AttachedRuneConfig>();
    worn->runeId = runeId;
    constexpr double kHourMs = 3'600'000;
    // A duration is in hours: 1.5 becomes 5,400,000 milliseconds from now.
    worn->runeExpirationTime =
        DateTime::FromUnixMilliseconds(call.now + TruncToInt64(rune.duration * kHourMs));
    // Overwrites what was in the slot; the old rune doesn't return to the stock.
    commander.attachedRunes.Set(slot, worn);
}

const DataObject* UseRune(Call& call) {
    CommanderSlotConfig& commander = OwnedCommander(call);
    const int slot = call.Int("slotIdx");
    Demand(!commander.attachedRunes.Contains(slot));
    Wear(call, commander, slot, call.Text("runeId"));
    return nullptr;
}

const DataObject* ReplaceRune(Call& call) {
    CommanderSlotConfig& commander = OwnedCommander(call);
    const int slot = call.Int("slotIdx");
    Demand(commander.attachedRunes.Contains(slot), "NOT_FOUND");
    Wear(call, commander, slot, call.Text("newRuneId"));
    return &call.Resources();
}

const DataObject* RemoveRune(Call& call) {
    // A rune that is taken off is gone, it isn't given back to the stock.
    Demand(OwnedCommander(call).attachedRunes.Remove(call.Int("slotIdx")), "NOT_FOUND");
    return &call.Player();
}

const DataObject* CraftRunes(Call& call) {
    const RunesDataObject& rune = Rune(call, call.Text("baseRuneId"));
    const int amount = call.Int("amount");
    // The amount is that of the runes used up, not of those made. With an upgradeRequirement of 3,
    // an amount of 6 gives 2 and an amount of 7 is refused. The requirement must be checked before
    // the remainder is taken, as dividing by 0 is undefined.
    Demand(!rune.upgradeResult.empty() && rune.upgradeRequirement > 0 && amount > 0 &&
           amount % rune.upgradeRequirement == 0);
    Pay(call, ItemKinds::RUNE, rune.runeId, amount);
    ClaimedGachaData* crafted = New<ClaimedGachaData>();
    Give(call, *NewItem(ItemKinds::RUNE, rune.upgradeResult, amount / rune.upgradeRequirement), *crafted);
    return ClaimAnswer(call, {crafted});
}

// Talents

const TalentDataObject& Talent(const Call& call, const std::string& id) {
    return Get(call.Definitions().talents, &TalentDataObject::talentId, id);
}

bool CanLearn(const Call& call, const CommanderSlotConfig& commander, const TalentDataObject& talent) {
    // The commander's definition decides, and it needs the definitions of the talents learnt so
    // far where the commander has only their ids.
    std::vector<const TalentDataObject*> learnt;
    for (const std::string& id : commander.attachedTalents)
        learnt.push_back(&Talent(call, id));
    return DefinitionOf(call, commander.commanderId).CanLearn(talent, learnt);
}

const DataObject* UnlockTalent(Call& call) {
    CommanderSlotConfig& commander = OwnedCommander(call);
    const TalentDataObject& talent = Talent(call, call.Text("talentId"));
    Demand(commander.level >= 1 && CanLearn(call, commander, talent));
    // Talents are paid for with the commander's own points, one of which comes with each level,
    // and not from the player's resources.
    const int points = call.Definitions().commanderTalentConfig->UnlockCost(talent.talentRarity);
    Demand(commander.talentPoints >= points, "RESOURCES_ERROR");
    commander.talentPoints -= points;
    commander.attachedTalents.push_back(talent.talentId);
    return nullptr;
}

const DataObject* UpgradeTalent(Call& call) {
    CommanderSlotConfig& commander = OwnedCommander(call);
    const TalentDataObject& talent = Talent(call, call.Text("talentId"));
    Demand(std::ranges::count(commander.attachedTalents, talent.talentId) > 0);
    auto& upgraded = commander.upgradedTalents;
    auto record = std::ranges::find(upgraded, talent.talentId, &UpgradedTalentsConfig::talentId);
    // A learnt talent without a record is at level 1. The record is made at the first upgrade,
    // which therefore has to ask for targetLevel 2.
    if (record == upgraded.end()) {
        UpgradedTalentsConfig* first = New<UpgradedTalentsConfig>();
        first->talentId = talent.talentId;
        first->currentLevel = 1;
        record = upgraded.emplace(upgraded.end(), first);
    }
    const int level = (*record)->currentLevel + 1;
    const auto* costs = call.Definitions().commanderTalentConfig->UpgradeCostsOf(talent.talentRarity);
    // As with a commander's level, naming the target keeps a repeated request from paying for one
    // more upgrade.
    Demand(costs && call.Int("targetLevel") == level && level <= talent.maxLevel);
    Pay(call, ItemKinds::RESOURCE_GOLD, costs->GoldCost(level));
    Pay(call, ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC, costs->PrismaticCost(level));
    (*record)->currentLevel = level;
    return nullptr;
}

/// Talent points come back, upgrades don't, unless it was the lesson that took the talents.
const DataObject* ResetTalents(Call& call) {
    CommanderSlotConfig& commander = OwnedCommander(call);
    // The lesson that shows it costs nothing, once.
    constexpr int kTalentsLesson = 98;
    // Free only as long as the lesson isn't in the player's list; after that the same request
    // costs gems.
    const bool isLesson = call.Int("ftueStep") == kTalentsLesson &&
                          std::ranges::count(call.Player().ftueList, kTalentsLesson) == 0;
    if (!isLesson) {
        // The price depends on how many resets this commander has had, so it is read before the
        // count goes up.
        Pay(call, ItemKinds::RESOURCE_GEM,
            call.Definitions().resetTokenConfig->Cost(commander.resetTokensUsed));
        ++commander.resetTokensUsed;
        // The lesson leaves the upgrades alone, so a talent that is learnt again after it still
        // has its level.
        commander.upgradedTalents.clear();
    }
    // Each talent gives back its present unlock cost: with 3 points left and talents that cost 1,
    // 1 and 2, there are 7. The ids are needed for this, so the list is cleared afterwards.
    for (const std::string& id : commander.attachedTalents)
        commander.talentPoints +=
            call.Definitions().commanderTalentConfig->UnlockCost(Talent(call, id).talentRarity);
    commander.attachedTalents.clear();
    return nullptr;
}

// The paths that end in ftue share their handlers with the plain ones; what sets a lesson apart,
// where anything does, is read from the request.
constexpr Route kCommanderEndpoints[] = {
    {"/v1/player/addCommander", &ChooseCommander},  {"/v1/commander/levelup", &LevelUpCommander},
    {"/v1/inventory/rune/use", &UseRune},           {"/v1/inventory/rune/use/ftue", &UseRune},
    {"/v1/inventory/rune/replace", &ReplaceRune},   {"/v1/inventory/rune/remove", &RemoveRune},
    {"/v1/inventory/rune/craft", &CraftRunes},      {"/v1/inventory/rune/craft/ftue", &CraftRunes},
    {"/v1/inventory/talent/unlock", &UnlockTalent}, {"/v1/inventory/talent/upgrade", &UpgradeTalent},
    {"/v1/inventory/talent/reset", &ResetTalents},  {"/v1/inventory/talent/reset/ftue", &ResetTalents},
};

}  // namespace

void DropExpiredRunes(Call& call) {
    std::vector<Ref<LeftRunes>> dropped;
    for (const Ref<CommanderSlotConfig>& commander : call.Resources().commanders) {
        // A copy, because runes are removed from the original inside the loop.
        const auto runes = commander->attachedRunes;
        for (const auto& [slot, rune] : runes) {
            if (rune->runeExpirationTime.ToUnixMilliseconds() > call.now) continue;
            // Commanders are gone through one after the other, so comparing with the last entry is
            // enough to have one entry for each.
            if (dropped.empty() || dropped.back()->commander != commander->commanderId)
                dropped.emplace_back(New<LeftRunes>())->commander = commander->commanderId;
            dropped.back()->runes.Set(slot, rune);
            commander->attachedRunes.Remove(slot);
        }
    }
    // Replaces what was dropped before, so only the latest batch can come back. If nothing was
    // dropped, the former batch stays.
    if (!dropped.empty()) call.account.leftRunes = dropped;
}

void BringRunesBack(Call& call) {
    // The exchange empties the account's list at once, so no rune can come back twice.
    for (const Ref<LeftRunes>& left : std::exchange(call.account.leftRunes, {})) {
        auto* commander =
            Find(call.Resources().commanders, &CommanderSlotConfig::commanderId, left->commander);
        for (const auto& [slot, rune] : left->runes) {
            // A slot that has been filled since keeps its new rune, and the old one is lost, as it
            // is if the commander isn't found. Runes return with their old expiration time.
            if (commander && !commander->attachedRunes.Find(slot)) commander->attachedRunes.Set(slot, rune);
        }
    }
}

const std::span<const Route> kCommanderRoutes = kCommanderEndpoints;

}  // namespace Backend
