/*
 * Puts together pairs of armies for battles without stakes, both for players who ask and for
 * weekly battles that players are told about. A side is a profile with an army, which SideOf takes
 * from a bot or an account, and Meeting joins two of them. ShowBattles looks for a weekly battle
 * that began within the last hour, tells the player once and marks that in the account.
 */
#include "backend/endpoints/Exhibitions.h"

#include "backend/bots/Opponents.h"
#include "backend/endpoints/Routes.h"
#include "backend/raids/Raids.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/RealTime.h"

using Brindlemark::ExhibitionBattleDataObject, Brindlemark::OpponentData;

// Battles that count for nothing: only the armies come from here.

namespace Backend {

namespace {

// Lies outside the range of slots and stands for the army that the player has active.
constexpr int kOwnChoice = -1;

OpponentData* SideOf(const Context& context, const Opponent& opponent) {
    OpponentData* side = New<OpponentData>();
    side->profile = FindProfile(context, opponent.name);
    side->level = ArmyOfToday(context, opponent);
    return side;
}

/// Refuses strangers, and players without an army in that slot. Bots have one army.
OpponentData* SideOf(const Context& context, const std::string& id, int slot = kOwnChoice) {
    // Bots are looked up first, and the slot has no effect on them.
    if (const Opponent* opponent = FindOpponent(context.game, id)) return SideOf(context, *opponent);
    const Account* account = context.realm.Find<Account>(id);
    Demand(account, "NOT_FOUND");
    OpponentData* side = New<OpponentData>();
    side->profile = FindProfile(context, id);
    const Brindlemark::Data::PlayerData& player = *account->player;
    // The slot is used as an index as it comes, so callers check its range first, as
    // FindBothBySlot does.
    side->level = ArmyNow(
        context, *account, player.levels,
        slot == kOwnChoice ? std::string_view(player.activeArmy) : kRankedArmies[static_cast<size_t>(slot)]);
    Demand(side->level, "NOT_FOUND");
    return side;
}

const DataObject* FindFriend(Call& call) {
    auto* answer = New<Brindlemark::FriendlyMatchRequestResponse>();
    answer->opponent = SideOf(call, call.Text("opponentId"));
    DressAsRivals(call.Definitions(), *answer->opponent->level);
    return answer;
}

// Passes just the right side to DressAsRivals, so left and right can't be swapped freely.
ExhibitionBattleDataObject* Meeting(const Context& context, OpponentData* left, OpponentData* right) {
    auto* battle = New<ExhibitionBattleDataObject>();
    battle->left = left;
    battle->right = right;
    DressAsRivals(context.Definitions(), *right->level);
    return battle;
}

const DataObject* FindBoth(Call& call) {
    const Ref<OpponentData> left = SideOf(call, call.Text("left"));
    return Meeting(call, left, SideOf(call, call.Text("right")));
}

const DataObject* FindBothBySlot(Call& call) {
    const int left = call.Int("leftSlot"), right = call.Int("rightSlot"), count = call.game.rankedArmies;
    Demand(left >= 0 && left < count && right >= 0 && right < count, "NOT_FOUND");
    const Ref<OpponentData> side = SideOf(call, call.Text("left"), left);
    return Meeting(call, side, SideOf(call, call.Text("right"), right));
}

constexpr Route kExhibitionEndpoints[] = {
    {"/v1/exhibition/getOpponent", &FindFriend},
    {"/v1/exhibition/battle", &FindBoth},
    {"/v1/exhibition/battleWithArmySlots", &FindBothBySlot},
};

// --- Battles that are shown

constexpr int64_t kHourMs = 60 * kMinuteMs;

/// When the weekly battle began last.
int64_t BeginOf(const ShownBattle& battle, int64_t now) {
    // Unix time begins on a Thursday, so day 4 is a Monday, and weekday 1 means Monday.
    constexpr int64_t kFirstMonday = 4, kWeekMs = 7 * kDayMs;
    const int64_t first = (kFirstMonday + battle.weekday - 1) * kDayMs + battle.hour * kHourMs;
    // The division drops the part of a week. For weekday 3 at 18 hours, first is day 6, 18:00; on
    // day 20 at 17:00 one whole week has passed, which gives day 13, 18:00.
    return first + (now - first) / kWeekMs * kWeekMs;
}

/// Now and then, those whose clan fights a raid see one of its battles instead.
bool IsRaids(int64_t begin) {
    // A week moves the day by 7, which is 1 modulo 3, so a battle on a fixed weekday meets this
    // every third week: days 13 and 20 don't, day 27 does.
    return begin / kDayMs % 3 == 0;
}

ExhibitionBattleDataObject* ArmiesOf(const Context& context, const ShownBattle& battle, int64_t begin) {
    const Opponent *left = nullptr, *right = nullptr;
    if (battle.names.empty()) {
        // The seed comes from the begin alone, so all who are invited to this battle get the same
        // draw of opponents.
        Random chance(SeedOf(std::to_string(begin)));
        left = &ChooseOpponent(context.game, battle.ratings.front(), "", chance);
        right = &ChooseOpponent(context.game, battle.ratings.back(), left->name, chance);
    } else {
        left = FindOpponent(context.game, battle.names.front());
        right = FindOpponent(context.game, battle.names.back());
    }
    return Meeting(context, SideOf(context, *left), SideOf(context, *right));
}

}  // namespace

void ShowBattles(const Context& context, const std::string& id) {
    constexpr const char* kMark = "exhibition";
    for (const Ref<ShownBattle>& battle : context.game.shownBattles) {
        const int64_t begin = BeginOf(*battle, context.now);
        if (context.now >= begin + kHourMs) continue;  // whoever comes later has missed it
        // The entry holds a quick note that spares reading the account on later calls. The lasting
        // mark is the one in the account, from which the note is filled below.
        const PlayerEntry* player = context.realm.FindEntry<Account>(id);
        if (!player || player->m_lastShownBattle >= begin) continue;
        const Account& account = *context.realm.Find<Account>(id);
        const int64_t* last = account.reminded.Find(kMark);
        if (last && *last >= begin) {
            player->m_lastShownBattle = begin;
            continue;
        }
        const Call call(context, *context.realm.Edit<Account>(id));
        call.account.reminded.Set(kMark, begin);
        // Without a raid battle to show, the usual armies take its place.
        const DataObject* raids = IsRaids(begin) ? BattleOfBestMate(call) : nullptr;
        call.Tell(raids ? *raids : *ArmiesOf(context, *battle, begin));
    }
}

const std::span<const Route> kExhibitionRoutes = kExhibitionEndpoints;

}  // namespace Backend
