/*
 * Turns a comma-separated list of words into one collision mask, as seen from the applier's side.
 * GetCollisionMask picks the side and looks the text up in that side's cache; only on a first
 * request does Parse join the masks of the words found in kWords.
 */
#include "battle/abilities/CollisionMaskTable.h"

#include <algorithm>
#include <unordered_map>

#include "base/Text.h"
#include "battle/units/Unit.h"
#include "physics/CollisionTypes.h"

namespace Brindlemark {

namespace {

using namespace CollisionMasks;

struct Word {
    std::string_view word;
    uint32_t forPlayer, forEnemy;  // whose applier it is
};

// Makes two rows from one pair of masks. For a player's applier "EnemyAir" gives the enemy mask
// and "FriendlyAir" the player mask; for an enemy's applier they swap.
#define BOTH_WAYS(name, enemy, player) \
    {"Enemy" name, enemy, player}, {   \
        "Friendly" name, player, enemy \
    }
constexpr Word kWords[] = {
    BOTH_WAYS("", EnemyMask | EnemyStructureMask, PlayerMask | PlayerStructureMask),
    BOTH_WAYS("Ground", EnemyGroundMask | EnemyBufferGroundMask, PlayerGroundMask | PlayerBufferGroundMask),
    BOTH_WAYS("Air", EnemyAirMask | EnemyBufferAirMask, PlayerAirMask | PlayerBufferAirMask),
    BOTH_WAYS("AllGround", EnemyAllGroundMask, PlayerAllGroundMask),
    BOTH_WAYS("AllAir", EnemyAllAirMask, PlayerAllAirMask),
    BOTH_WAYS("StealthGround", EnemyStealthGroundMask, PlayerStealthGroundMask),
    BOTH_WAYS("StealthAir", EnemyStealthAirMask, PlayerStealthAirMask),
    BOTH_WAYS("Structure", EnemyStructureMask, PlayerStructureMask),
    BOTH_WAYS("ProjectileShield", EnemyProjectileShieldMask, PlayerProjectileShieldMask),
    {"Dead", DeadUnitMask, DeadUnitMask},
    {"DeadGround", DeadUnitGroundMask, DeadUnitGroundMask},
    {"DeadAir", DeadUnitAirMask, DeadUnitAirMask},
    {"projectileMask", ProjectileCollisionMask, ProjectileCollisionMask},
};
#undef BOTH_WAYS

uint32_t Parse(std::string_view text, bool enemy) {
    uint32_t mask = 0;
    for (const std::string& part : Split(text, ',')) {
        // Words must match exactly, case included. One that isn't in the table adds nothing, so a
        // text without known words gives 0.
        const auto* word = std::ranges::find(kWords, part, &Word::word);
        if (word != std::end(kWords)) mask |= enemy ? word->forEnemy : word->forPlayer;
    }
    return mask;
}

}  // namespace

uint32_t CollisionMaskTable::GetCollisionMask(const std::string& targetMask, const Unit* applier,
                                              bool isEnemy) {
    // One map for each side, since the same text means different masks there. An applier overrules
    // isEnemy.
    static std::unordered_map<std::string, uint32_t> known[2];
    const bool enemy = applier ? applier->m_enemy : isEnemy;
    const auto [entry, isNew] = known[enemy].try_emplace(targetMask, 0);
    if (isNew) entry->second = Parse(targetMask, enemy);
    return entry->second;
}

}  // namespace Brindlemark
