/*
 * Makes an opponent whose army suits the player: as much power as the player's active army has,
 * groups that the player's rank has unlocked, levels near the player's own. OpponentArmy()
 * measures with StrengthOf(), has ComposeArmy() spend that power through Recruiter and line the
 * groups up with AddRows(), then sets levels and skins on what BuildArmy() returns.
 * ChooseOpponent() stands apart and picks by rating who the opponent is.
 */
#include "backend/Opponents.h"

#include <algorithm>
#include <deque>
#include <tuple>

#include "data/Cosmetics.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Units.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

using Group = const UnitGroupDataObject*;

// --- Armies

constexpr size_t kRowLength = 4;

/// From the front to the back. Healers only reach those who stand close.
enum class Place { Shield, Melee, Support, Shooter };

// Only the first role counts; none, or one not named here, means Melee.
Place PlaceOf(const UnitGroupDataObject& group) {
    const std::string_view role = group.roles.empty() ? "" : std::string_view(group.roles.front());
    if (role == "tank") return Place::Shield;
    if (role == "damageRanged") return Place::Shooter;
    return role == "support" ? Place::Support : Place::Melee;
}

/// Fills one part of an army.
class Recruiter {
  public:
    Recruiter(const std::vector<std::string>& favourites, Random& chance)
        : m_favourites(favourites), m_chance(chance) {}

    /// Answers how much power was left over.
    int Hire(const std::vector<Group>& candidates, int power, std::vector<Group>& army) {
        // Each hire changes the power left and the counts, so the weights are worked out anew. It
        // ends even for groups that cost nothing, since each may come only so often.
        while (const Group group = Pick(candidates, power, army)) {
            army.push_back(group);
            power -= group->Cost();
        }
        return power;
    }

  private:
    Group Pick(const std::vector<Group>& candidates, int power, const std::vector<Group>& army) {
        const auto weight = [&](Group group) {
            const auto same = std::ranges::count(army, group);
            // Counted over the army passed in, so a second Hire() into the same army goes on from
            // the first.
            const int most = PlaceOf(*group) == Place::Support || group->Cost() > 2 ? 1 : 4;
            if (group->Cost() > power || same >= most) return 0;
            return std::ranges::count(m_favourites, group->name) > 0 ? 4 : 1;
        };
        int sum = 0;
        for (const Group group : candidates)
            sum += weight(group);
        // With weights 4, 0 and 1 the sum is 5: draws 0 to 3 give the first group, 4 gives the
        // third. A weight of 0 takes nothing off the draw, so that group can't come up; if all are
        // 0, nobody is hired.
        int draw = m_chance.Range(0, sum);
        for (const Group group : candidates) {
            draw -= weight(group);
            if (draw < 0) return group;
        }
        return nullptr;
    }

    const std::vector<std::string>& m_favourites;
    Random& m_chance;
};

/// Spreads groups over as few rows as they need, with the same ones on both wings.
void AddRows(std::vector<Group> groups, ArmyRows& rows) {
    // The name comes last, so that equal groups stand side by side for the wings below.
    std::ranges::sort(groups, {}, [](Group group) {
        return std::tuple(PlaceOf(*group), group->displayOrder, std::string_view(group->name));
    });
    size_t next = 0;
    for (size_t row = (groups.size() + kRowLength - 1) / kRowLength; row > 0; --row) {
        // Rounded up, so that rows stay even: 9 groups make 3, 3 and 3, and 5 make 3 and 2.
        const size_t length = (groups.size() - next + row - 1) / row;
        std::deque<std::string> names;
        for (size_t i = 0; i < length; ++i) {
            const std::string& name = groups[next++]->name;
            // A, A, B, B becomes B A A B.
            i % 2 == 0 ? names.push_back(name) : names.push_front(name);
        }
        rows.emplace_back(names.begin(), names.end());
    }
}

// --- How strong the player is

struct Strength {
    int power = 0;
    double level = 1;  ///< on average
};

int LevelOf(const PlayerResources& resources, const Brindlemark::UnitGroupLevelInfo& group) {
    // The level in the inventory wins; the army's own serves only when no unit has that id.
    for (const Ref<InventoryUnit>& unit : resources.units) {
        if (group.inventoryId == unit->inventoryId) return unit->unitLevel;
    }
    return group.unitLevel;
}

Strength StrengthOf(const Call& call) {
    const PlayerData& player = call.Player();
    Strength strength;
    int count = 0, levels = 0;
    for (const Ref<LevelMeta>& army : player.levels) {
        if (army->version != player.activeArmy) continue;
        for (const Ref<Brindlemark::UnitGroupLevelInfo>& info : army->unitGroupsOnSlide) {
            const Group group = FindUnitGroup(call.Definitions(), info->unitType);
            if (!group) continue;
            strength.power += group->Cost();
            levels += LevelOf(*player.resources, *info);
            ++count;
        }
    }
    if (count > 0) strength.level = static_cast<double>(levels) / count;
    // Nobody can fight an army without units.
    strength.power = std::max(strength.power, 1);
    return strength;
}

/// The level that units of players with that rating have on average.
double UsualLevel(const Call& call, int mmr) {
    constexpr double kMmrForLevel = 75;
    // A rating 150 above a new player's gives 3; one below it still gives 1.
    return 1 + std::max(mmr - call.game.newPlayer->mmr, 0) / kMmrForLevel;
}

}  // namespace

ArmyRows ComposeArmy(const MetaDataObject& definitions, const std::vector<std::string>& favourites, int rank,
                     int power, Random& chance) {
    std::vector<Group> fighters, shooters;
    for (const Ref<UnitGroupDataObject>& group : definitions.groups) {
        if (group->isLive && group->unlockRank <= rank)
            (PlaceOf(*group) == Place::Shooter ? shooters : fighters).push_back(group.Get());
    }
    // Armies with more or fewer fighters lose to the others.
    const int forFighters = RoundToInt32(power * chance.Range(0.55f, 0.7f));
    Recruiter recruiter(favourites, chance);
    std::vector<Group> front, back;
    // What one kind leaves goes to the other: of 10 power at a share of 0.6, fighters get 6, and
    // if they leave 1, shooters get 5.
    int left = power - forFighters + recruiter.Hire(fighters, forFighters, front);
    left = recruiter.Hire(shooters, left, back);
    recruiter.Hire(fighters, left, front);

    ArmyRows rows;
    AddRows(std::move(front), rows);
    AddRows(std::move(back), rows);
    return rows;
}

const Opponent& ChooseOpponent(const SampleGame& game, int mmr, std::string_view last, Random& chance) {
    constexpr int kClosest = 6;
    // The list must be sorted by minMmr and not empty. Walking back from the first minimum above
    // mmr gives the highest ones within reach, and the last opponent is passed over without using
    // up a place.
    const auto above = std::ranges::upper_bound(game.opponents, mmr, {}, &Opponent::minMmr);
    std::vector<const Opponent*> close;
    for (auto next = above; next != game.opponents.begin() && close.size() < kClosest;) {
        --next;
        if ((*next)->name != last) close.push_back(next->Get());
    }
    // Nobody else is within reach, so the first in the list plays, even twice in a row.
    if (close.empty()) return *game.opponents.front();
    return *close[static_cast<size_t>(chance.Range(0, static_cast<int>(close.size())))];
}

LevelMeta* OpponentArmy(const Call& call, const Opponent& opponent, Random& chance) {
    const PlayerData& player = call.Player();
    const Strength strength = StrengthOf(call);
    const ArmyRows rows =
        ComposeArmy(call.Definitions(), opponent.favourites, player.rank, strength.power, chance);
    LevelMeta* army = BuildArmy(call.Definitions(), rows, 1, opponent.slide);
    army->playerId = opponent.name;
    // Close to the player's own level, so that battles are close, but not the same, so that upgrades pay.
    const double level = 0.75 * strength.level + 0.25 * UsualLevel(call, player.mmr);
    const int most = call.Definitions().unitUpgradeCostConfig->maxLevel;
    // The fraction of the level becomes a matter of chance: at 4.3 a draw of 0.8 gives level 5,
    // and one of 0.5 gives 4.
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& group : army->unitGroupsOnSlide.Edit())
        group->unitLevel = std::clamp(TruncToInt32(level + chance.NextDouble()), 1, most);
    for (const Ref<UnitDataObject>& unit : call.Definitions().units) {
        const std::string skin = "rival_" + unit->defaultSkin;
        // Units without a rival skin in the definitions get no entry.
        if (std::ranges::count(call.Definitions().skins, skin, &SkinDataObject::skinID) > 0)
            army->skins.Edit().Set(unit->name, skin);
    }
    return army;
}

}  // namespace Backend
