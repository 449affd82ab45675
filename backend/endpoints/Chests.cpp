/*
 * Runs the camp's chest slots in a circle: a slot gathers keys from battles, its timer is started,
 * and its chest is opened by waiting, by paying gems or by watching ads. OpenSlot is where all
 * three ways meet; it gives the contents and puts the next chest of a fixed order into the slot.
 * The account's campChests counter is the place in that order, shared by all slots. ReadyChest
 * only looks, for the sake of reminders.
 */
#include "backend/endpoints/Chests.h"

#include <algorithm>
#include <cmath>

#include "backend/endpoints/Ads.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "data/Ads.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Quests.h"
#include "data/Units.h"

using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;

namespace Backend {

namespace {

// There is no state for a chest that is ready: it is still running, with an endTime that has
// passed.
constexpr std::string_view kGathering = "gatheringKeys", kRunning = "timerRunning";

GachaSlotDataObject& Slot(Call& call) {
    for (const Ref<GachaSlotDataObject>& slot : call.Player().gachaSlots) {
        if (slot->id == call.Text("id")) return *slot;
    }
    Refuse("NOT_FOUND");
}

/// Some promise mythic units, and beginners have none.
bool CanKeepPromise(const Call& call, std::string_view chest) {
    // A chest without a definition, or without a guaranteed mythic unit, passes. Otherwise the
    // player must have unlocked at least one unit group of that rarity.
    const GachaConfigDataObject* config =
        Find(call.Definitions().gachas, &GachaConfigDataObject::name, chest);
    const auto isMythic = [&](const std::string& group) {
        const UnitGroupDataObject* found = FindUnitGroup(call.Definitions(), group);
        return found && found->rarity == ItemKinds::GOLD;
    };
    const auto promises = [](const auto& entry) {
        return entry->category == ItemKinds::UNIT && entry->IsGuaranteedMythic();
    };
    return !config || std::ranges::none_of(config->gachaEntries, promises) ||
           std::ranges::any_of(call.Player().unlocks->unitGroups, isMythic);
}

// The order repeats and must not be empty. With 4 chests and a counter of 6, the one at index 2 is
// next and the counter becomes 7. If its promise can't be kept, index 3 follows and the counter
// becomes 8; that second chest is taken without a check.
const std::string& NextChest(Call& call) {
    const std::vector<std::string>& order = call.game.chestOrder;
    const auto next = [&]() -> const std::string& {
        return order[static_cast<size_t>(call.account.campChests++) % order.size()];
    };
    const std::string& chest = next();
    return CanKeepPromise(call, chest) ? chest : next();
}

/// Opens the slot's chest and puts the next one in its place.
ClaimedGachaData* OpenSlot(Call& call, GachaSlotDataObject& slot) {
    // Must come first, as it needs the old chest and rank. The rank isn't renewed here but with
    // the first key, in AddKeys.
    ClaimedGachaData* opened = OpenChest(call, slot.gacha, slot.rank);
    slot.gacha = NextChest(call);
    slot.state = kGathering;
    slot.keys = 0;
    slot.endTime = 0;
    // Puts the slot at the end of the line for keys.
    slot.lastOpened = call.now;
    CountForQuests(call, QuestDataObject::QUEST_OPEN_CAMP_WAGON);
    return opened;
}

const DataObject* ListSlots(Call& call) {
    GachaSlotList* list = New<GachaSlotList>();
    list->data = call.Player().gachaSlots;
    return list;
}

const DataObject* StartTimer(Call& call) {
    GachaSlotDataObject& slot = Slot(call);
    // The slot itself is still gathering, so it can't fail the check of the others below.
    Demand(slot.state == kGathering && slot.keys >= slot.maxProgression);
    // Only one chest opens at a time; those that are ready wait to be fetched.
    for (const Ref<GachaSlotDataObject>& other : call.Player().gachaSlots)
        Demand(other->state != kRunning || other->endTime <= call.now + kToleranceMs);
    slot.state = kRunning;
    slot.endTime = call.now + OpeningTime(call, slot);
    return &slot;
}

const DataObject* AnswerOpened(Call& call, GachaSlotDataObject& slot) {
    ClaimedGachaSlotData* answer = ClaimAnswer<ClaimedGachaSlotData>(call, {OpenSlot(call, slot)});
    // The slot already holds the next chest by now, and that is what the answer shows.
    answer->gachaSlot = &slot;
    return answer;
}

const DataObject* ClaimSlot(Call& call) {
    GachaSlotDataObject& slot = Slot(call);
    Demand(slot.state == kRunning && slot.endTime <= call.now + kToleranceMs);
    return AnswerOpened(call, slot);
}

const DataObject* SkipTimer(Call& call) {
    GachaSlotDataObject& slot = Slot(call);
    // A chest with all its keys can be skipped before its timer starts, at the price of the whole
    // opening time.
    Demand(slot.state == kRunning || slot.keys >= slot.maxProgression);
    const int64_t left =
        slot.state == kRunning ? std::max<int64_t>(slot.endTime - call.now, 0) : OpeningTime(call, slot);
    // At 20 gems an hour, 80 minutes left cost 26.67, so 26 is the least that is accepted. Even
    // with no time left it costs 1.
    const double price = call.Definitions().wagonSkipPricePerHour * static_cast<double>(left) / 3'600'000;
    // The game asked for what it cost a moment ago.
    const int offered = call.Int("gems");
    Demand(offered >= std::max(static_cast<int>(std::floor(price)), 1));
    // What was offered is paid, even if it is more than the price.
    Pay(call, PlayerResources::RESOURCE_GEM, offered);
    return AnswerOpened(call, slot);
}

const DataObject* ShortenTimer(Call& call) {
    GachaSlotDataObject& slot = Slot(call);
    Demand(slot.state == kRunning);
    CountAd(call, AdPlace::Chest);
    slot.endTime -= call.Player().configAdPlacement->wagonHurryUpAdTimeReduction * kMinuteMs;

    AdGachaReduceTimeData* answer = New<AdGachaReduceTimeData>();
    // If the ad used up the time, the chest opens in the same request. Otherwise the answer has
    // only the slot and the state of the ads.
    if (slot.endTime <= call.now) {
        answer->claimedGachas = {OpenSlot(call, slot)};
        answer->resources = &call.Resources();
    }
    answer->gachaSlot = &slot;
    answer->playerAdPlacement = call.Player().playerAdPlacement;
    return answer;
}

constexpr Route kChestEndpoints[] = {
    {"/v1/slot/all", &ListSlots},  {"/v1/slot/start", &StartTimer},    {"/v1/slot/claim", &ClaimSlot},
    {"/v1/slot/skip", &SkipTimer}, {"/v1/slot/update", &ShortenTimer},
};

}  // namespace

int64_t OpeningTime(const Context& context, const GachaSlotDataObject& slot) {
    // Definitions count in seconds, the answer is in milliseconds: 10,800 becomes 10,800,000. A
    // slot's own timer goes before that of its chest.
    const auto& chests = context.Definitions().gachas;
    return slot.customTimer.value_or(Get(chests, &GachaConfigDataObject::name, slot.gacha).timerDuration) *
           1000LL;
}

std::optional<int64_t> ReadyChest(const Context& context, const Account& account) {
    // The latest end counts, so that another chest getting ready makes a new occasion. With ends
    // at 100 and 200 and the time at 250, the answer is 200.
    std::optional<int64_t> last;
    for (const Ref<GachaSlotDataObject>& slot : account.player->gachaSlots) {
        if (slot->state == kRunning && slot->endTime <= context.now) last = std::max(last, {slot->endTime});
    }
    return last;
}

// Takes a chest from the shared order, so each new slot moves the counter on. The caller has to
// put the slot into the player's list.
Ref<GachaSlotDataObject> NewChestSlot(Call& call, int number) {
    GachaSlotDataObject* slot = New<GachaSlotDataObject>();
    slot->id = "slot" + std::to_string(number);
    slot->playerId = call.Player().playerId;
    slot->state = kGathering;
    slot->gacha = NextChest(call);
    slot->rank = call.Player().rank;
    slot->slotNumber = number;
    return slot;
}

void AddKeys(Call& call, int keys) {
    // All keys go to one slot, the one opened longest ago that still lacks some; among equals the
    // first in the list wins. If no slot lacks keys, they are lost.
    GachaSlotDataObject* next = nullptr;
    for (const Ref<GachaSlotDataObject>& slot : call.Player().gachaSlots) {
        if (slot->state == kGathering && slot->keys < slot->maxProgression &&
            (!next || slot->lastOpened < next->lastOpened))
            next = slot.Get();
    }
    if (!next) return;
    // A chest gives as much as at the rank at which its first key was won.
    if (next->keys == 0) next->rank = call.Player().rank;
    // Keys too many aren't passed on: 8 of 10 and 5 more make 10.
    next->keys = std::min(next->keys + keys, next->maxProgression);
}

const std::span<const Route> kChestRoutes = kChestEndpoints;

}  // namespace Backend
