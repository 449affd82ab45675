/*
 * Brings an account up to the present before its other data is used. CatchUp first repairs times
 * that lie ahead because the clock was set back, then drops runes that are over and updates clans,
 * and on a new day renews what is given daily. The order matters: later steps compare stored times
 * with now, and would go wrong on times from the future.
 */
#include "backend/endpoints/Clock.h"

#include <algorithm>

#include "backend/bots/ClanMates.h"
#include "backend/endpoints/Chests.h"
#include "backend/endpoints/Commanders.h"
#include "backend/endpoints/Quests.h"
#include "data/Ads.h"
#include "data/Inventory.h"
#include "data/Rations.h"
#include "data/Saga.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

// Both forms only ever lower a time, so times that are already in order stay as they are.
void NoLaterThan(int64_t latest, int64_t& time) {
    time = std::min(time, latest);
}
void NoLaterThan(int64_t latest, DateTime& time) {
    if (time.ToUnixMilliseconds() > latest) time = DateTime::FromUnixMilliseconds(latest);
}

/// The clock was ahead, and isn't any more. What began then begins now, so that nothing stands still for
/// longer than its own period.
void BeginNow(Call& call) {
    Account& account = call.account;
    PlayerData& player = call.Player();
    // The start of the next day, counted in whole days since 1970, the same way as account.day.
    const int64_t now = call.now, tomorrow = (now / kDayMs + 1) * kDayMs;
    // These are times at which something began or was last done, so none may be later than now.
    // Times at which something ends, further below, may lie ahead by one period at most.
    for (int64_t* since : {&player.lastGoldPileClaim, &player.lastBRPoolClaim, &player.lastAutoRollClaim,
                           &account.manaSince, &account.begunAt})
        NoLaterThan(now, *since);
    NoLaterThan(now, player.lastSeenNews);
    for (auto& [channel, last] : account.reminded)
        NoLaterThan(now, last);

    for (auto& [item, next] : account.claimTimes)
        NoLaterThan(tomorrow, next);
    // A copy, because offers are removed from the original inside the loop.
    const OrderedMap<std::string, Ref<Brindlemark::ShopBlock>> offers = account.directOffers;
    for (const auto& [item, offer] : offers) {
        if (offer->endTime.ToUnixMilliseconds() > tomorrow) account.directOffers.Remove(item);
    }
    for (const Ref<GachaSlotDataObject>& slot : player.gachaSlots) {
        NoLaterThan(now, slot->lastOpened);
        // An endTime of 0, as a slot has that isn't running, is left alone.
        NoLaterThan(now + OpeningTime(call, *slot), slot->endTime);
    }
    // Hunts of seasons that the player has left wait in leftHunts, and their cooldowns need the
    // same repair.
    std::vector<Ref<PlayerHuntDataObject>> hunts;
    if (account.hunt) hunts.push_back(account.hunt);
    for (const auto& [season, hunt] : account.leftHunts)
        hunts.push_back(hunt);
    for (const Ref<PlayerHuntDataObject>& hunt : hunts) {
        const int64_t cooldown = call.Definitions().huntConfig->contractCooldownMinutes * kMinuteMs;
        for (const Ref<HuntContractDataObject>& contract : hunt->contracts) {
            NoLaterThan(now, contract->cooldownStart);
            NoLaterThan(now + cooldown, contract->cooldownEnd);
        }
    }
    PlayerAdPlacementConfig& ads = *player.playerAdPlacement;
    for (DateTime* last : {&ads.lastCoinsClaimed, &ads.lastWagonHurryClaimed, &ads.lastVictoryClaimed,
                           &player.adSequence->firstActivity, &player.adSequence->lastActivity})
        NoLaterThan(now, *last);
    const PlayerResources& has = call.Resources();
    for (RationCounter* rations :
         std::initializer_list<RationCounter*>{has.rations, has.energyRations, has.etherealRations}) {
        // A player need not have all three counters.
        if (rations) NoLaterThan(now, rations->dt);
    }
    // Runes dropped while the clock was ahead may not be over yet. CatchUp calls DropExpiredRunes
    // right after this, which takes away again those that are.
    BringRunesBack(call);
}

/// Answers how many days there have been on which somebody played, with this one.
int CountDay(const Context& context) {
    // Days without a request aren't counted: after one on Friday and the next on Monday, the count
    // rises by one. The record is edited only when the day changes.
    const int64_t today = context.now / kDayMs;
    if (context.realm.Find<Commons>("")->day != today) {
        Commons& commons = *context.realm.Edit<Commons>("");
        commons.day = today;
        ++commons.days;
    }
    return context.realm.Find<Commons>("")->days;
}

}  // namespace

void CatchUp(Call& call) {
    Account& account = call.account;
    account.BringUpToDate();
    account.countedDay = CountDay(call);  // before the clan looks who is absent
    // A clock that is behind by up to a minute is tolerated and changes nothing.
    if (call.now < account.changedAt - kMinuteMs) BeginNow(call);
    DropExpiredRunes(call);
    BringClansUpToDate(call, account.player->playerId);
    // What follows happens once for each day on which the player comes, however many days were
    // missed. Any other day counts as new, even an earlier one.
    if (account.day == call.now / kDayMs) return;
    account.day = call.now / kDayMs;
    // The pool is set, not added to, so what was left of it yesterday is gone. FullGoldPile
    // foresees this by comparing the same day.
    account.player->goldPoolLeft = call.Definitions().inventoryConfig->goldPoolSize;
    account.player->playerEnergyModel = New<SagaEnergyDataObject>();
    account.player->playerWheelOfFortune = New<PlayerWheelOfFortune>();
    BeginQuestPeriods(call);
}

}  // namespace Backend
