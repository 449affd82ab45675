#include <algorithm>

#include "backend/bots/Opponents.h"
#include "backend/endpoints/Boards.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Quests.h"
#include "data/Rations.h"
#include "data/Units.h"

using Brindlemark::SagaEncounterConfig;
using namespace Brindlemark::Data;

namespace Backend {

namespace {

/// The encounter's place in the list; refuses one that doesn't exist or that the player hasn't reached.
size_t ReachedEncounter(const Call& call) {
    const SagaProgress& progress = *call.Player().saga;
    const auto& encounters = call.Definitions().sagaEncounters;
    const auto at = [&encounters](const Brindlemark::SagaPosition& position) {
        const auto there = std::ranges::find(encounters, position, &SagaEncounterConfig::Position);
        if (there == encounters.end()) Refuse("NOT_FOUND");
        return static_cast<size_t>(there - encounters.begin());
    };
    const size_t asked = at({call.Int("region"), call.Int("chapter"), call.Int("index")});
    Demand(progress.sagaComplete || asked <= at(progress.Position()));
    return asked;
}

const DataObject* ShowEncounter(Call& call) {
    const SagaEncounterConfig& encounter = *call.Definitions().sagaEncounters[ReachedEncounter(call)];
    LevelMeta* army = BuildSagaArmy(call.Definitions(), *call.game.ArmyAt(encounter));
    DressAsRivals(call.Definitions(), *army);
    SagaMatchStartDataObject* answer = New<SagaMatchStartDataObject>();
    answer->level = DataObject::FromBytes<LevelData>(army->ToBSON());
    answer->match = New<MatchDataObject>();
    answer->match->id = "saga" + std::to_string(encounter.number);
    return answer;
}

const DataObject* StartEncounter(Call& call) {
    const SagaEncounterConfig& encounter = *call.Definitions().sagaEncounters[ReachedEncounter(call)];
    const SagaEnergyConfig& rules = *call.Definitions().journeyAdsAndGemsConfig;
    SagaEnergyDataObject& used = *call.Player().playerEnergyModel;
    call.Resources().energyRations->Refill(*call.Definitions().energyRationsConfig,
                                           DateTime::FromUnixMilliseconds(call.now));
    if (call.Flag("ads")) {
        Demand(used.watchedAd < rules.dailyAdsLimit);
        ++used.watchedAd;
    } else if (call.Flag("useGems")) {
        // A new day may have begun since the player saw the price, which has only fallen then.
        Demand(!rules.gemConfig.empty() && call.Int("usedGemIndex") >= used.usedGemIndex);
        Pay(call, PlayerResources::RESOURCE_GEM, rules.GemPrice(used));
        ++used.usedGemIndex;
    } else {
        Pay(call, PlayerResources::RESOURCE_ENERGY_RATION, encounter.energyCost);
    }

    call.account.paidEncounter = encounter.number;
    PlayerResourcesDataObject* answer = New<PlayerResourcesDataObject>();
    answer->resources = &call.Resources();
    answer->playerEnergyModel = &used;
    return answer;
}

void Advance(Call& call, size_t won) {
    SagaProgress& progress = *call.Player().saga;
    if (won + 1 == call.Definitions().sagaEncounters.size()) {
        progress.sagaComplete = true;
        return;
    }
    const SagaEncounterConfig& next = *call.Definitions().sagaEncounters[won + 1];
    progress.region = next.region;
    progress.chapter = next.chapter;
    progress.index = next.index;
}

ClaimedPlayerGachaData* GiveRewards(Call& call, const SagaEncounterConfig& encounter) {
    using Brindlemark::ItemKinds;
    ClaimedGachaData* loose = New<ClaimedGachaData>();
    std::vector<Ref<ClaimedGachaData>> opened = {loose};
    if (encounter.rewards) {
        for (const std::string& group : encounter.rewards->unitUnlocks)
            Give(call, *NewItem(ItemKinds::UNIT_FRAGMENT, group, 1), *loose);
        for (const Ref<GenericItemData>& item : encounter.rewards->resources) {
            const bool isChest = item->category == ItemKinds::GACHA;
            if (!isChest) Give(call, *item, *loose);
            for (int i = 0; isChest && i < item->amount; ++i)
                opened.emplace_back(OpenChest(call, item->name, call.Player().rank));
        }
    }
    if (encounter.seasonXp > 0)
        Give(call, *NewItem(ItemKinds::RESOURCE, ItemKinds::RESOURCE_SEASON_EXP, encounter.seasonXp), *loose);
    return ClaimAnswer(call, std::move(opened));
}

const DataObject* FinishEncounter(Call& call) {
    const size_t place = ReachedEncounter(call);
    const SagaEncounterConfig& encounter = *call.Definitions().sagaEncounters[place];
    // On a dead line the fight begins unpaid. When the game is closed after it, only the result comes.
    if (call.account.paidEncounter != encounter.number) StartEncounter(call);
    call.account.paidEncounter = 0;
    CountKills(call, call.Int("enemiesKilled"));

    PlayerData& player = call.Player();
    SagaProgress& progress = *player.saga;
    SagaMatchResultData* answer = New<SagaMatchResultData>();
    answer->result = call.Text("matchResult");
    if (answer->result == "win") CountForQuests(call, QuestDataObject::QUEST_COMPLETE_SAGA_MATCH);
    // Each encounter gives its rewards once.
    const bool isNext = !progress.sagaComplete && encounter.Position() == progress.Position();
    if (answer->result == "win" && isNext) {
        answer->sagaRewards = GiveRewards(call, encounter);
        answer->seasonXpGain = encounter.seasonXp;
        Advance(call, place);
    }
    answer->saga = &progress;
    answer->quests = player.quests;
    answer->newPlayerRating = player.mmr;
    answer->position = LeaderboardPosition(call);
    answer->playerSeasonXp = player.rankPoints;
    answer->seasonRewardIndex = player.seasonPathIndex;
    answer->claimedSeasonRewards = player.claimedSeasonPathRewards;
    answer->unitUnlocks = player.unlocks->unitGroups;
    answer->gachaSlots = player.gachaSlots;
    answer->goldPoolLeft = player.goldPoolLeft;
    answer->totalMana = player.resources->mana;
    answer->bonusXpLeft = player.resources->bonusRP;
    return answer;
}

constexpr Route kSagaEndpoints[] = {
    {"/v1/saga/getMatch", &ShowEncounter},
    {"/v1/saga/startMatchWithEnergy", &StartEncounter},
    {"/v1/saga/completeMatch", &FinishEncounter},
};

}  // namespace

const std::span<const Route> kSagaRoutes = kSagaEndpoints;

}  // namespace Backend
