/*
 * Brings a player's world up to the time of a request. CatchUp counts the day, repairs times that
 * lie ahead when the clock has gone back, lets runes and clans follow, and renews what is given
 * daily. The repair in BeginNow rests on EndBy, which lowers a time to a limit and never raises
 * it. Whether a day is new is decided by the day numbers kept in the shared Commons record and in
 * the world.
 */
#include <algorithm>

#include "backend/Clans.h"
#include "backend/Endpoints.h"
#include "backend/Raids.h"
#include "data/Ads.h"
#include "data/Inventory.h"
#include "data/Rations.h"
#include "data/Saga.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

void EndBy(int64_t latest, int64_t& time) {
    time = std::min(time, latest);
}
void EndBy(int64_t latest, DateTime& time) {
    if (time.ToUnixMilliseconds() > latest) time = DateTime::FromUnixMilliseconds(latest);
}

/// The clock was ahead, and isn't any more. What began then begins now, so that nothing stands still for
/// longer than its own period.
void BeginNow(Call& call) {
    World& world = call.world;
    PlayerData& player = call.Player();
    // Days are counted in UTC from 1970, so at noon of day 2 this is the start of day 3.
    const int64_t now = call.now, tomorrow = (now / kDayMs + 1) * kDayMs;
    for (int64_t* since : {&player.lastGoldPileClaim, &player.lastBRPoolClaim, &player.lastAutoRollClaim,
                           &world.manaSince, &world.begunAt})
        EndBy(now, *since);
    EndBy(now, player.lastSeenNews);
    for (auto& [channel, last] : world.reminded)
        EndBy(now, last);

    // These times may rightly lie ahead, but by no more than the next midnight.
    for (auto& [item, next] : world.claimTimes)
        EndBy(tomorrow, next);
    // The loop goes over a copy, because it removes entries from the map itself.
    const OrderedMap<std::string, Ref<Brindlemark::ShopBlock>> offers = world.directOffers;
    for (const auto& [item, offer] : offers) {
        if (offer->endTime.ToUnixMilliseconds() > tomorrow) world.directOffers.Remove(item);
    }
    for (const Ref<GachaSlotDataObject>& slot : player.gachaSlots) {
        EndBy(now, slot->lastOpened);
        // An opening chest keeps what it has left, but never more than its full opening time from
        // now.
        EndBy(now + OpeningTime(call, *slot), slot->endTime);
    }
    for (const Ref<PlayerHuntDataObject>& hunt : {world.hunt, world.leftHunt}) {
        if (!hunt) continue;
        const int64_t cooldown = call.Definitions().huntConfig->contractCooldownMinutes * kMinuteMs;
        for (const Ref<HuntContractDataObject>& contract : hunt->contracts) {
            EndBy(now, contract->cooldownStart);
            EndBy(now + cooldown, contract->cooldownEnd);
        }
    }
    PlayerAdPlacementConfig& ads = *player.playerAdPlacement;
    for (DateTime* last : {&ads.lastCoinsClaimed, &ads.lastWagonHurryClaimed, &ads.lastVictoryClaimed,
                           &player.adSequence->firstActivity, &player.adSequence->lastActivity})
        EndBy(now, *last);
    const PlayerResources& has = call.Resources();
    for (RationCounter* rations :
         std::initializer_list<RationCounter*>{has.rations, has.energyRations, has.etherealRations}) {
        if (rations) EndBy(now, rations->dt);
    }
    for (const RaidKind* kind : {&kClanRaid, &kWorldRaid}) {
        Ref<RaidProgress>& raid = world.*kind->progress;
        // A raid that begins in the future is undone and the one left before it takes its place.
        // That one is checked too, and as the exchange empties its place, the loop can run out.
        while (raid && raid->start > now) {
            GoBackFrom(call, *kind, *raid);
            raid = std::exchange(world.*kind->left, nullptr);
        }
    }
    BringRunesBack(call);
}

/// Answers how many days there have been on which somebody played, with this one.
int CountDay(const Scene& scene) {
    const int64_t today = scene.now / kDayMs;
    // The record is edited only by the first request of a day; others just read it. Days without a
    // request don't count: after day 100, a request on day 103 adds one.
    if (scene.realm.Find<Commons>("")->day != today) {
        Commons& commons = *scene.realm.Edit<Commons>("");
        commons.day = today;
        ++commons.days;
    }
    return scene.realm.Find<Commons>("")->days;
}

}  // namespace

void CatchUp(Call& call) {
    World& world = call.world;
    world.countedDay = CountDay(call);  // before the clan looks who is absent
    // Setbacks of up to a minute are ignored. If the last change was at 10:05:00, a request at
    // 10:04:30 repairs nothing, and one at 10:03:59 does.
    if (call.now < world.changedAt - kMinuteMs) BeginNow(call);
    // Comes after BeginNow, which may bring runes back whose time has to be checked again.
    DropExpiredRunes(call);
    LiveInClans(call, world.player->playerId);
    // What follows happens once for a new day, however many have passed, so missed days don't add
    // up.
    if (world.day == call.now / kDayMs) return;
    world.day = call.now / kDayMs;
    world.player->goldPoolLeft = call.Definitions().inventoryConfig->goldPoolSize;
    world.player->playerEnergyModel = New<SagaEnergyDataObject>();
    world.player->playerWheelOfFortune = New<PlayerWheelOfFortune>();
    BeginQuestPeriods(call);
}

}  // namespace Backend
