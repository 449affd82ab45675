#pragma once

#include <set>
#include <vector>

#include "battle/units/FloatArrayWithIDs.h"
#include "battle/units/ITomeEffect.h"
#include "framework/TransformS.h"
#include "physics/ChipmunkProS.h"

namespace Brindlemark {

class Ability;
class AnimationManager;
class BuffManager;
class HealthBar;
class MovementModule;
class TargetingModule;
class Unit;
class UnitData;

enum class UnitLocomotionState {
    Jumping,
    Knocked,  ///< thrown into the air
    Normal,
    Stopped,  ///< on the ground, without a way to move
};

/// What each tick reads of a unit. It lies side by side, in the order in which a tick comes to it: with 1,495
/// units a tick mostly waits for memory. What is needed more rarely belongs into Unit.
struct UnitState {
    // --- What others ask of it, too.
    bool m_removed = false;
    bool m_dead = false;
    bool m_started = false;  ///< took its first tick; touches and targets count from then on
    bool m_updated = false;  ///< in this tick
    bool m_moving = false, m_idling = false, m_animatingAbility = false;
    bool m_pushed = false, m_inAir = false;
    bool m_takesTurns = false;  ///< its abilities do
    bool _queueUpdateFlag = false;
    bool m_matChanged = false;
    bool m_looseFormation = false;
    bool m_targetFarthestPointOnTargetUnits = false;
    bool m_untimedForcedTarget = false;
    UnitLocomotionState m_locomotionState = UnitLocomotionState::Normal;
    // Each holds while it is above 0.
    int m_preventMovement = 0, m_preventAbilities = 0, m_stopAnimations = 0, m_invisible = 0,
        m_disableCollisions = 0;
    int unitFactionBitmap = 0, originalUnitFactionBitmap = 0;
    Handle<ChipmunkBodyC> m_cmb;
    Ref<const UnitData> m_data;
    Ref<Unit> m_charmedTarget;

    // --- What shows on it.
    Ref<HealthBar> m_healthBar;
    Ref<BuffManager> m_buffManager;
    Color m_fillColor{0, 0, 0, 1};  ///< r flashes, g and b tint, a is the opacity
    float m_whiteFlashTweenT = 0;

    // --- Where it goes, and whom it fights.
    int m_knockStartTick = -1;
    float m_knockVel = 0;  ///< upwards
    /// With which a blow throws it. While it jumps by itself these are no speeds, but seconds: x those that
    /// are left, y those of the whole jump.
    Vector2 m_knockVelocity{0};
    Ref<Unit> m_forcedTarget;  ///< has taunted it
    float m_forcedTargetDuration = 0;
    Ref<TargetingModule> m_targeting;
    Ref<MovementModule> m_movement;
    Ref<Unit> m_target;
    ucpShapeFilter m_targetingFilter;  ///< whom it targets
    int m_friendlyUnitFactionTargettingFilter = 0;
    Vector2 m_targetPos{0};        ///< where it goes
    float m_baseAbilityRange = 0;  ///< where it stops to use its abilities
    float m_slowReductionRate = 0;
    KeyedFloatArrayWithMinMemberValue m_movementSpeedModifiers{3};

    // --- What it does.
    FloatArrayWithIDs m_abilitySpeedMultipliers{3};
    std::vector<Ref<Ability>> m_abilities, m_onStartAbilities, m_alwaysTickAbilities;
    std::vector<CooldownTomeEffect> m_onCoolDownTomeEffects;
    std::set<int> m_lateCollisionTriggers;  ///< met while abilities were prevented
    float m_cooldownTomeEffectTimeMultiplier = 1;

    // --- How it moves its limbs.
    float m_baseAnimationSpeed = 1;
    Ref<AnimationManager> m_animation;
    Handle<TransformC> m_graphicsTransformC, m_skullTC;
    Vector3 m_skullOffset{0};
};

}  // namespace Brindlemark
