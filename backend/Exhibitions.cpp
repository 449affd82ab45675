/*
 * Puts together pairs of armies for battles without consequences. Requests name the two sides by
 * id, with or without army slots, and SideOf finds each among the sample game's opponents or the
 * players. ShowBattles runs without a request: it takes the weekly shown battles, works out when
 * each began last and sends its armies to a listening player once. All pairs go through Meeting,
 * which prepares the right side as the rival.
 */
#include <algorithm>

#include "backend/Endpoints.h"
#include "backend/Opponents.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/RealTime.h"

using Brindlemark::ExhibitionBattleDataObject, Brindlemark::OpponentData;

// Battles that count for nothing: only the armies come from here.

namespace Backend {

namespace {

constexpr int kOwnChoice = -1;

OpponentData* SideOf(const Scene& scene, const Opponent& opponent) {
    OpponentData* side = New<OpponentData>();
    side->profile = FindProfile(scene, opponent.name);
    side->level = ArmyOfToday(scene, opponent);
    return side;
}

/// Refuses strangers, and players without an army in that slot. Bots have one army.
OpponentData* SideOf(const Scene& scene, const std::string& id, int slot = kOwnChoice) {
    // The sample game's opponents are looked up first, and for them the slot is ignored.
    if (const Opponent* opponent = FindOpponent(scene.game, id)) return SideOf(scene, *opponent);
    const World* world = scene.realm.Find<World>(id);
    Demand(world, "NOT_FOUND");
    OpponentData* side = New<OpponentData>();
    side->profile = FindProfile(scene, id);
    side->level = ArmyNow(*world, slot);
    // A known player may still have no army to show for this slot, and is refused like an unknown
    // one.
    Demand(side->level, "NOT_FOUND");
    return side;
}

const DataObject* FindFriend(Call& call) {
    auto* answer = New<Brindlemark::FriendlyMatchRequestResponse>();
    answer->opponent = SideOf(call, call.Text("opponentId"));
    // The asking player's own game has the other army, so just this one is sent, prepared like the
    // right side of a Meeting.
    DressAsRivals(call.Definitions(), *answer->opponent->level);
    return answer;
}

ExhibitionBattleDataObject* Meeting(const Scene& scene, OpponentData* left, OpponentData* right) {
    auto* battle = New<ExhibitionBattleDataObject>();
    battle->left = left;
    battle->right = right;
    DressAsRivals(scene.Definitions(), *right->level);
    return battle;
}

const DataObject* FindBoth(Call& call) {
    // A statement of its own makes sure that the left side is looked up first, as C++ leaves the
    // order of arguments open.
    const Ref<OpponentData> left = SideOf(call, call.Text("left"));
    return Meeting(call, left, SideOf(call, call.Text("right")));
}

const DataObject* FindBothBySlot(Call& call) {
    const int left = call.Int("leftSlot"), right = call.Int("rightSlot"), count = call.game.rankedArmies;
    // With three armies the slots 0 to 2 are valid. A -1 must not get through, since SideOf would
    // take it for kOwnChoice. A missing argument is 0 and means the first slot.
    Demand(left >= 0 && left < count && right >= 0 && right < count, "NOT_FOUND");
    const Ref<OpponentData> side = SideOf(call, call.Text("left"), left);
    return Meeting(call, side, SideOf(call, call.Text("right"), right));
}

constexpr Route kRoutes[] = {
    {"/v1/exhibition/getOpponent", &FindFriend},
    {"/v1/exhibition/battle", &FindBoth},
    {"/v1/exhibition/battleWithArmySlots", &FindBothBySlot},
};

// --- Battles that are shown

constexpr int64_t kHourMs = 60 * kMinuteMs;

/// When it began last.
int64_t BeginOf(const ShownBattle& battle, int64_t now) {
    // Day 0 was a Thursday, so the first Monday was day 4, and weekday 1 is Monday. For weekday 3
    // and hour 20, the first time is day 6 at 20:00 UTC. Whole weeks are added to that: nine days
    // later, the last begin was seven days after the first.
    constexpr int64_t kFirstMonday = 4, kWeekMs = 7 * kDayMs;
    const int64_t first = (kFirstMonday + battle.weekday - 1) * kDayMs + battle.hour * kHourMs;
    return first + (now - first) / kWeekMs * kWeekMs;
}

ExhibitionBattleDataObject* ArmiesOf(const Scene& scene, const ShownBattle& battle, int64_t begin) {
    const Opponent *left = nullptr, *right = nullptr;
    if (battle.names.empty()) {
        // The seed comes from the begin alone, so each player is shown the same pair, and another
        // one next week.
        Random chance(SeedOf(std::to_string(begin)));
        left = &ChooseOpponent(scene.game, battle.ratings.front(), "", chance);
        right = &ChooseOpponent(scene.game, battle.ratings.back(), left->name, chance);
    } else {
        // A list with one name gives the same opponent on both sides. The names must be known
        // ones, as the pointers are used directly.
        left = FindOpponent(scene.game, battle.names.front());
        right = FindOpponent(scene.game, battle.names.back());
    }
    return Meeting(scene, SideOf(scene, *left), SideOf(scene, *right));
}

}  // namespace

void ShowBattles(const Scene& scene, const std::string& id) {
    constexpr const char* kMark = "exhibition";
    const PlayerEntry* player = scene.realm.FindEntry<World>(id);
    if (!player) return;
    for (const Ref<ShownBattle>& battle : scene.game.shownBattles) {
        const int64_t begin = BeginOf(*battle, scene.now);
        if (scene.now >= begin + kHourMs) continue;  // whoever comes later has missed it
        // This mark on the entry spares looking into the world every second for an hour; the
        // lasting one is in `reminded`.
        if (player->m_lastShownBattle >= begin) continue;
        const World& world = *scene.realm.Find<World>(id);
        const int64_t* last = world.reminded.Find(kMark);
        // One mark serves all shown battles, so telling of a later one settles those that began
        // before it.
        if (last && *last >= begin) {
            player->m_lastShownBattle = begin;
            continue;
        }
        scene.realm.Edit<World>(id)->reminded.Set(kMark, begin);
        scene.Tell(*world.player, *ArmiesOf(scene, *battle, begin));
    }
}

const std::span<const Route> kExhibitionRoutes = kRoutes;

}  // namespace Backend
