/*
 * Turns the time since a player's last claim into gold, bonus points and auto rolls. Nothing grows
 * in the background: a claim counts whole ticks since the stored time, caps them, pays out and
 * moves that time on. Gold also draws on goldPoolLeft, which CatchUp refills on a new day.
 * FullGoldPile repeats the gold arithmetic without changing anything, so that a reminder can be
 * sent; the two must stay in step.
 */
#include "backend/endpoints/Camp.h"

#include <algorithm>

#include "backend/endpoints/Ads.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Tutorial.h"
#include "data/Ads.h"
#include "data/Inventory.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

// Counts whole ticks only: 95 seconds at a tick of 30 make 3. A tick length of zero or less gives
// 0, as does a time that lies ahead of now.
int64_t TicksSince(const Context& context, int64_t time, int tickSeconds) {
    return tickSeconds > 0 ? std::max<int64_t>((context.now - time) / (tickSeconds * 1000LL), 0) : 0;
}

/// Empties the camp's gold pile and answers what was in it.
int TakeGoldPile(Call& call) {
    PlayerData& player = call.Player();
    const InventoryConfigDataObject& rules = *call.Definitions().inventoryConfig;
    const double multiplier = GoldMultiplier(call.Definitions(), player.rank);
    const int64_t ticks = TicksSince(call, player.lastGoldPileClaim, rules.gpTickRate);
    // Ticks and pool are in units before the rank's multiplier, the pile is in gold after it. With
    // a multiplier of 2, 30 ticks, a pool of 100, a pile of 10 and a maxGoldPile of 25, 60 grows,
    // the limit is 50, and 50 is taken.
    const int64_t grown = std::min(TruncToInt64(static_cast<double>(ticks) * multiplier),
                                   TruncToInt64(player.goldPoolLeft * multiplier));
    const int64_t most = TruncToInt64(rules.maxGoldPile * multiplier);
    // A pile that is already above the limit isn't cut, it just doesn't grow.
    const int64_t gold = std::clamp<int64_t>(grown + player.goldPile, 0, std::max(most, player.goldPile));

    // Only new gold is charged to the pool, since the old pile was charged when it grew. In the
    // example above that is (50 - 10) / 2 = 20, which leaves 80.
    const double fromPool = static_cast<double>(gold - std::min(gold, player.goldPile)) / multiplier;
    player.goldPoolLeft = std::max(player.goldPoolLeft - TruncToInt32(fromPool), 0);
    player.goldPile = 0;
    player.lastGoldPileClaim = call.now;
    return static_cast<int>(gold);
}

const DataObject* ClaimGold(Call& call) {
    constexpr int kGoldLesson = 11;
    NoteLesson(call, kGoldLesson);
    const int gold = TakeGoldPile(call), asked = std::max(call.Int("amount"), 0);
    const int given = std::min(gold, asked);
    call.Resources().coins += given;
    // The rest goes back as pile, already paid for by the pool, so the next claim doesn't charge
    // it again.
    call.Player().goldPile = gold - given;
    return &call.Player();
}

const DataObject* ClaimGoldWithAd(Call& call) {
    CountAd(call, AdPlace::Camp);
    const int gold = TruncToInt32(TakeGoldPile(call) * call.Player().configAdPlacement->goldCoinsMultiplier);
    call.Resources().coins += std::min(gold, std::max(call.Int("amount"), 0));
    return &call.Player();
}

const DataObject* ClaimBonusPoints(Call& call) {
    PlayerData& player = call.Player();
    const InventoryConfigDataObject& rules = *call.Definitions().inventoryConfig;
    // One point grows per tick. With a maxBonusRP of 100, 90 in the pool and 30 ticks there are
    // 100; asking for 60 leaves 40 for the next time.
    const int64_t pool = std::min<int64_t>(
        TicksSince(call, player.lastBRPoolClaim, rules.brpTickRate) + player.bonusRankPointsPool,
        std::max(rules.maxBonusRP, player.bonusRankPointsPool));
    const int given = std::min(static_cast<int>(pool), std::max(call.Int("amount"), 0));
    player.resources->bonusRP += given;
    player.bonusRankPointsPool = static_cast<int>(pool) - given;
    player.lastBRPoolClaim = call.now;
    return &player;
}

const DataObject* ClaimAutoRolls(Call& call) {
    PlayerData& player = call.Player();
    const InventoryConfigDataObject& rules = *call.Definitions().inventoryConfig;
    // The pool of rolls isn't stored, it follows from the time of the last claim. A time of 0
    // means that there was no claim yet.
    const int64_t pool =
        player.lastAutoRollClaim == 0
            ? rules.initialAutoRollPool
            : std::min<int64_t>(TicksSince(call, player.lastAutoRollClaim, rules.autoRollTickRate),
                                rules.maxAutoRollPool);
    const int64_t room = std::max(rules.maxAutoRollResourceAmount - player.resources->autoRolls, 0);
    const int64_t given = std::min(pool, room);
    player.resources->autoRolls += static_cast<int>(given);
    // What there is no room for stays in the pool.
    player.lastAutoRollClaim = call.now - (pool - given) * rules.autoRollTickRate * 1000;
    return &player;
}

constexpr Route kCampEndpoints[] = {
    {"/v2/inventory/claimGold", &ClaimGold},
    {"/v2/inventory/claimGoldAdWatched", &ClaimGoldWithAd},
    {"/v2/inventory/claimBRP", &ClaimBonusPoints},
    {"/v1/inventory/claimAutoRoll", &ClaimAutoRolls},
};

}  // namespace

// Works in units before the multiplier. With a maxGoldPile of 100, a pile of 20 and a multiplier
// of 2 there is room for 90, but a pool of 60 makes the pile full after 60 ticks. The answer is
// the time of the last claim, which stays the same until the next one, so a full pile counts as
// one occasion.
std::optional<int64_t> FullGoldPile(const Context& context, const Account& account) {
    const PlayerData& player = *account.player;
    const InventoryConfigDataObject& rules = *context.Definitions().inventoryConfig;
    const double multiplier = GoldMultiplier(context.Definitions(), player.rank);
    // The account still has yesterday's pool until CatchUp runs, so a new day is reckoned with
    // here.
    const bool isNewDay = account.day != context.now / kDayMs;
    const int pool = isNewDay ? rules.goldPoolSize : player.goldPoolLeft;
    const double room =
        std::min(rules.maxGoldPile - static_cast<double>(player.goldPile) / multiplier, pool * 1.0);
    const double grown = static_cast<double>(TicksSince(context, player.lastGoldPileClaim, rules.gpTickRate));
    if (room <= 0 || grown < room) return std::nullopt;
    return player.lastGoldPileClaim;
}

const std::span<const Route> kCampRoutes = kCampEndpoints;

}  // namespace Backend
