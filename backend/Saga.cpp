/*
 * Serves the three requests of the saga, a list of encounters that the player beats one after the
 * other. ShowEncounter() only builds the enemy's army; StartEncounter() takes an ad, gems or
 * energy for it and notes the encounter in paidEncounter; FinishEncounter() needs that note,
 * clears it and, for a first win, gives rewards and moves progress on. All three go through
 * ReachedEncounter(), so the player's progress decides what can be played.
 */
#include <algorithm>

#include "backend/Endpoints.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Rations.h"
#include "data/Units.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

/// The encounter's place in the list; refuses one that doesn't exist or that the player hasn't reached.
size_t ReachedEncounter(const Call& call) {
    const SagaProgress& progress = *call.Player().saga;
    const auto at = [&call](int region, int chapter, int index) {
        for (size_t i = 0; i < call.game.encounters.size(); ++i) {
            const Encounter& encounter = *call.game.encounters[i];
            if (encounter.region == region && encounter.chapter == chapter && encounter.index == index)
                return i;
        }
        Refuse("NOT_FOUND");
    };
    // Places in the list are compared, not the three numbers, so the order of the list is the
    // order of play. Progress names the next encounter to win: at place 4, places 0 to 4 pass and
    // 5 is refused.
    const size_t asked = at(call.Int("region"), call.Int("chapter"), call.Int("index"));
    Demand(progress.sagaComplete || asked <= at(progress.region, progress.chapter, progress.index));
    return asked;
}

const DataObject* ShowEncounter(Call& call) {
    const Encounter& encounter = *call.game.encounters[ReachedEncounter(call)];
    const LevelMeta* army =
        BuildArmy(call.Definitions(), encounter.army, encounter.unitLevel, encounter.slide);
    SagaMatchStartDataObject* answer = New<SagaMatchStartDataObject>();
    // Goes through the bytes because the answer holds LevelData, while BuildArmy() makes a
    // LevelMeta.
    answer->level = DataObject::FromBytes<LevelData>(army->ToBSON());
    answer->match = New<MatchDataObject>();
    answer->match->id = "saga" + std::to_string(encounter.number);
    return answer;
}

const DataObject* StartEncounter(Call& call) {
    const Encounter& encounter = *call.game.encounters[ReachedEncounter(call)];
    const SagaEnergyConfig& rules = *call.Definitions().journeyAdsAndGemsConfig;
    SagaEnergyDataObject& used = *call.Player().playerEnergyModel;
    // Comes before the price is taken, so that rations due by now count.
    call.Resources().energyRations->Refill(*call.Definitions().energyRationsConfig,
                                           DateTime::FromUnixMilliseconds(call.now));
    if (call.Flag("ads")) {
        Demand(used.watchedAd < rules.dailyAdsLimit);
        ++used.watchedAd;
    } else if (call.Flag("useGems")) {
        // The index in the request must match the count here, so a second request with the old
        // index is refused instead of paying the next price. An empty list is refused too, or
        // size() - 1 below would wrap around.
        Demand(!rules.gemConfig.empty() && call.Int("usedGemIndex") == used.usedGemIndex);
        // The last price holds for all further purchases: with three prices, the fifth purchase
        // has index 4 and pays the one at index 2.
        const size_t price = std::min(static_cast<size_t>(used.usedGemIndex), rules.gemConfig.size() - 1);
        Pay(call, PlayerResources::RESOURCE_GEM, rules.gemConfig[price]);
        ++used.usedGemIndex;
    } else {
        Pay(call, PlayerResources::RESOURCE_ENERGY_RATION, encounter.energyCost);
    }

    // Holds one encounter; starting another before finishing replaces it.
    call.world.paidEncounter = encounter.number;
    PlayerResourcesDataObject* answer = New<PlayerResourcesDataObject>();
    answer->resources = &call.Resources();
    answer->playerEnergyModel = &used;
    return answer;
}

void Advance(Call& call, size_t won) {
    SagaProgress& progress = *call.Player().saga;
    if (won + 1 == call.game.encounters.size()) {
        // Progress stays on the last encounter, so sagaComplete has to be checked along with it,
        // or that one would give its rewards again.
        progress.sagaComplete = true;
        return;
    }
    const Encounter& next = *call.game.encounters[won + 1];
    progress.region = next.region;
    progress.chapter = next.chapter;
    progress.index = next.index;
}

ClaimedPlayerGachaData* GiveRewards(Call& call, const Encounter& encounter) {
    ClaimedGachaData* opened = New<ClaimedGachaData>();
    if (encounter.rewards) {
        for (const std::string& group : encounter.rewards->unitUnlocks)
            Give(call, *NewItem("unit", group, 1), *opened);
        for (const Ref<GenericItemData>& item : encounter.rewards->resources)
            Give(call, *item, *opened);
    }
    return ClaimAnswer(call, {opened});
}

const DataObject* FinishEncounter(Call& call) {
    const size_t place = ReachedEncounter(call);
    const Encounter& encounter = *call.game.encounters[place];
    Demand(call.world.paidEncounter == encounter.number);
    // Cleared whatever the result, so that one payment is good for one finish.
    call.world.paidEncounter = 0;

    PlayerData& player = call.Player();
    SagaProgress& progress = *player.saga;
    SagaMatchResultData* answer = New<SagaMatchResultData>();
    answer->result = call.Text("matchResult");
    // Each encounter gives its rewards once.
    const bool isNext = !progress.sagaComplete && encounter.region == progress.region &&
                        encounter.chapter == progress.chapter && encounter.index == progress.index;
    // isNext has to be known before Advance() moves progress. Winning an earlier encounter again
    // changes neither progress nor rewards.
    if (answer->result == "win" && isNext) {
        answer->sagaRewards = GiveRewards(call, encounter);
        answer->seasonXpGain = encounter.seasonXp;
        AddSeasonPoints(call, encounter.seasonXp);
        Advance(call, place);
    }
    // Filled in after the rewards, so that the totals include them.
    answer->saga = &progress;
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

constexpr Route kRoutes[] = {
    {"/v1/saga/getMatch", &ShowEncounter},
    {"/v1/saga/startMatchWithEnergy", &StartEncounter},
    {"/v1/saga/completeMatch", &FinishEncounter},
};

}  // namespace

const std::span<const Route> kSagaRoutes = kRoutes;

}  // namespace Backend
