/*
 * Carries out the abilities that a player uses on the battlefield. Make looks the data's type up
 * in three tables and builds a spell that runs an ability, a command that redirects units, or a
 * spur that changes their values for a while. ShowCircle records the place and size that a spell
 * or command then reads in TakeEffect, so aiming comes first. Commands and spurs start a timer;
 * Update counts it down, undoes the effect through RemoveEffect and then calls m_ended.
 */
#include "battle/abilities/BattleAbility.h"

#include <algorithm>

#include "base/Numbers.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/MovementModule.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitObjectPool.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Abilities.h"
#include "engine/Camera.h"
#include "engine/Renderer.h"
#include "engine/Template.h"
#include "framework/CameraS.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/ToolBox.h"

namespace Brindlemark {

namespace {

// Played at the main camera's position, so the volume doesn't depend on where the circle is. A
// main camera has to exist.
void PlaySound(const char* sound, float volume) {
    SoundManager::PlaySingleShot(sound, CameraS::m_mainCamera->Owner()->Position(), volume);
}

bool HasTag(const Unit* unit, const char* tag) {
    return unit->m_data->unitTags.contains(tag);
}

/// Runs an ability that data describes, at the circle.
class Spell final : public BattleAbility {
  public:
    struct Kind {
        const char *type, *color;
        float alpha;
        const char* sound;
        bool summons;
    };
    static constexpr Kind kKinds[] = {
        {"FireBall", "FFAF00", 0.85f, "/Unit_VolcanusProjectileShoot", false},
        {"SpawnSkeletons", "A000D4", 1, "/Unit_RisenWarriorRise", true},
    };

    TYPE_NAME(Spell)
    void Construct(const Kind& kind, const Data::AbilityDataObject* data, int playerRank) {
        m_kind = &kind;
        // Kept as a float because it travels to the effects in the y of a position.
        m_playerRank = static_cast<float>(playerRank);
        m_ability = New<Ability>(nullptr, data);
    }
    void TakeEffect() override {
        BattleAbility::TakeEffect();
        TargetList targets;
        // Effects get the place that a fireball comes from. Those that summon read it otherwise: x is the
        // radius around the circle's middle, y the units' level.
        const Vector3 from =
            m_kind->summons ? Vector3(m_circleSize / 1.35f, m_playerRank, 0) : m_place + Vector3(-30, 0, -44);
        // A summoning with a circle size of 27 and rank 3 passes (20, 3, 0) as from. A fireball
        // with m_place at (100, 0, 50) passes (70, 0, 6).
        m_ability->UseAbility(from, m_place, &targets);
        PlaySound(m_kind->sound, 1.5f);
    }

  private:
    void Unlink() override {
        BattleAbility::Unlink();
        if (m_ability) m_ability->Destroy();
        m_ability = nullptr;
    }

    const Kind* m_kind = nullptr;
    float m_playerRank = 1;
    Ref<Ability> m_ability;
};

/// Sends some of the army to the enemies in the circle.
class Command final : public BattleAbility {
  public:
    struct Kind {
        const char *type, *color, *marker;
        Which which;
        IndicatorTypes indicator;
    };
    static constexpr Kind kKinds[] = {
        {"CommandMelee", "0033FF", "TargetingMarkerMelee_Template", Which::OwnMelee,
         IndicatorTypes::targetMarkerMelee},
        {"CommandRanged", "E70000", "TargetingMarkerRanged_Template", Which::OwnRanged,
         IndicatorTypes::targetMarkerRanged},
    };

    TYPE_NAME(Command)
    void Construct(const Kind& kind, const Data::BattleAbilityDataObject& data) {
        m_kind = &kind;
        // The reach of the command comes from the data, not from the size at which the circle is
        // drawn.
        m_radius = data.targetingSize;
        m_duration = data.effectDuration;
    }
    void TakeEffect() override {
        // The previous cast has to be undone before the base class sets a new cast id, because its
        // indicators are removed under the old one.
        RemoveEffect();
        BattleAbility::TakeEffect();
        StartTimer(m_duration);
        m_sent = FindUnits(m_kind->which);
        m_targets = FindUnits(Which::Enemies);
        std::erase_if(m_targets, [this](const Ref<Unit>& unit) { return !IsAimedAt(unit); });
        for (const Ref<Unit>& unit : m_targets)
            unit->AddIndicator(m_kind->indicator, CastId());
        for (const Ref<Unit>& unit : m_sent) {
            // Units that move "forward" and buffers get no new modules. A "static" unit stays
            // where it is but still gets the new targeting.
            if (unit->m_data->movementType == "forward" || HasTag(unit, "buffer")) continue;
            if (!HasTag(unit, "static") && !unit->m_movementMemory)
                unit->ReplaceMovementModule(New<MovementTowardsPosition>(unit, m_place, m_targets));
            // A unit that already has a remembered module keeps its present one, so that an
            // earlier replacement isn't overridden.
            if (!unit->m_targetingMemory)
                unit->ReplaceTargetingModule(New<TargetClosestFromUnitList>(unit, m_targets));
        }
    }
    void RemoveEffect() override {
        // The exchange empties the list before the loop, so a second call, as from Destroy after
        // the timer has run out, finds nothing to undo.
        for (const Ref<Unit>& unit : std::exchange(m_sent, {})) {
            if (unit->m_dead || unit->m_removed) continue;
            unit->BringBackOriginalMovementModule();
            unit->BringBackOriginalTargetingModule();
        }
        for (const Ref<Unit>& unit : std::exchange(m_targets, {}))
            unit->RemoveIndicator(m_kind->indicator, CastId());
    }

  private:
    // The distance has to be below m_radius; a unit exactly on the edge isn't aimed at. Traps and
    // invisible units are left out even in the middle.
    bool IsAimedAt(const Unit* unit) const {
        return !HasTag(unit, "trap") && !unit->m_buffManager->HasBuffWithTag(BuffTag::INVISIBLE_TAG_ID) &&
               glm::distance(unit->m_TC->transform->Position(), m_place) < m_radius;
    }
    void Unlink() override {
        BattleAbility::Unlink();
        m_sent.clear();
        m_targets.clear();
    }

    const Kind* m_kind = nullptr;
    float m_radius = 0, m_duration = 0;
    Units m_sent, m_targets;
};

/// Makes some of the army better for a while.
class Spur final : public BattleAbility {
  public:
    struct Kind {
        const char* type;
        float duration;
        Which which;
        std::vector<const char*> exceptTagged;
        // With 0, the unit keeps what it has.
        float abilitySpeed, movementSpeed, lessDamage, range;
        float healing = 0;  ///< of the full health, in each second
        bool holds = false;
    };
    // The table is built at the first call and lives until the program ends, so the m_kind
    // pointers into it stay valid.
    static const std::vector<Kind>& Kinds() {
        static const std::vector<Kind> kKinds{
            {"RainOfArrows", 3, Which::OwnRanged, {"trap", "buffer"}, 3, 0, 0, 5},
            {"RighteousFerver", 3, Which::OwnMelee, {"trap", "buffer", "structure"}, 1.5f, 1.5f, 0, 0},
            {"HeroicCharge", 4, Which::Own, {}, 0.5f, 1, 0.5f, 0},
            {"ShieldWall", 3, Which::OwnMelee, {}, 0, 0, 0.75f, 0, 0.2f, true},
        };
        return kKinds;
    }

    TYPE_NAME(Spur)
    void Construct(const Kind& kind) { m_kind = &kind; }
    void TakeEffect() override {
        // As with a command, the old cast goes first. It also keeps the range bonus and the hold
        // counters from being added twice to the same unit.
        RemoveEffect();
        BattleAbility::TakeEffect();
        StartTimer(m_kind->duration);
        // Zero makes the first healing come with the next Update instead of a second later.
        m_untilHealing = 0;
        m_units = FindUnits(m_kind->which);
        std::erase_if(m_units, [this](const Ref<Unit>& unit) {
            return std::ranges::any_of(m_kind->exceptTagged,
                                       [&](const char* tag) { return HasTag(unit, tag); });
        });
        for (const Ref<Unit>& unit : m_units)
            Give(unit);
    }
    void RemoveEffect() override {
        // Dead units are still restored, and just the removed ones are skipped.
        for (const Ref<Unit>& unit : std::exchange(m_units, {}))
            if (!unit->m_removed) Take(unit);
    }
    void Update() override {
        // The base class may end the effect in this very call, hence the check for running comes
        // after it.
        BattleAbility::Update();
        if (!IsRunning() || m_kind->healing == 0) return;
        m_untilHealing -= Main::m_gameDeltaTime;
        if (m_untilHealing > 0) return;
        // Adding 1 instead of setting it carries the overshoot along: -0.05 becomes 0.95. With
        // short frames, a ShieldWall of 3 seconds heals at about 0, 1 and 2 seconds.
        m_untilHealing += 1;
        PlaySound("/UICounterTick", 0.2f);
        // The search is made anew, so units that joined after the cast are healed too. The amount
        // is cut to a whole number: 0.2 of 333 health gives 66.
        for (const Ref<Unit>& unit : FindUnits(m_kind->which))
            unit->Heal(static_cast<float>(TruncToInt32(unit->m_uli.originalMaxHealth * m_kind->healing)),
                       nullptr);
    }

  private:
    // Give and Take both go through this list, so the indicators that are removed match those that
    // were added. A new bonus needs its line here as well.
    template <class Tell>
    void ForEachIndicator(Tell tell) const {
        if (m_kind->abilitySpeed != 0) tell(IndicatorTypes::abilitySpeedBuff);
        if (m_kind->movementSpeed != 0) tell(IndicatorTypes::movementSpeedBuff);
        if (m_kind->lessDamage != 0) tell(IndicatorTypes::defenseBuff);
        if (m_kind->range != 0) tell(IndicatorTypes::rangeBuff);
    }
    void Give(Unit* unit) {
        // The modifiers are stored under m_id, which stays the same between casts, while the
        // indicators use the id of the cast.
        if (m_kind->abilitySpeed != 0)
            unit->m_abilitySpeedMultipliers.AddOrReplace(m_kind->abilitySpeed, m_id);
        if (m_kind->movementSpeed != 0)
            unit->m_movementSpeedModifiers.AddOrReplace(m_kind->movementSpeed, m_id);
        if (m_kind->lessDamage != 0)
            unit->m_reduceAllTypeDamageMultipliers.AddOrReplace(m_kind->lessDamage, m_id);
        // The range is a plain sum without an id, so Take has to subtract the same amount exactly
        // once.
        if (m_kind->range != 0) unit->AddUnitRange(m_kind->range, true);
        ForEachIndicator([&](IndicatorTypes type) { unit->AddIndicator(type, CastId()); });
        if (!m_kind->holds) return;
        // These are counters, not flags: a unit held by two effects stays held until both have let
        // go. Each increment needs its decrement in Take.
        ++unit->m_preventMovement;
        unit->SetMoving(false);
        ++unit->m_preventAbilities;
    }
    void Take(Unit* unit) {
        // The first three can be called without looking at the kind, since a missing entry is
        // allowed. Range and counters have no such check and depend on the kind.
        unit->m_abilitySpeedMultipliers.RemoveIfExists(m_id);
        unit->m_movementSpeedModifiers.RemoveIfExists(m_id);
        unit->m_reduceAllTypeDamageMultipliers.RemoveIfExists(m_id);
        if (m_kind->range != 0) unit->AddUnitRange(-m_kind->range, true);
        ForEachIndicator([&](IndicatorTypes type) { unit->RemoveIndicator(type, CastId()); });
        if (!m_kind->holds) return;
        --unit->m_preventMovement;
        --unit->m_preventAbilities;
    }
    void Unlink() override {
        BattleAbility::Unlink();
        m_units.clear();
    }

    const Kind* m_kind = nullptr;
    float m_untilHealing = 0;
    Units m_units;
};

// Compares the text of the type and returns a pointer into the table, or null if no row matches.
// The table has to outlive the result.
template <class Kinds>
auto FindKind(const Kinds& kinds, const std::string& type) {
    const auto found = std::ranges::find_if(kinds, [&](const auto& kind) { return type == kind.type; });
    return found == std::end(kinds) ? nullptr : &*found;
}

}  // namespace

// Spurs key their modifiers on units with this id, so two abilities must not share one.
int BattleAbility::NextId() {
    return BattleFight::GetUniqueEffectID();
}

// Returns null for an unknown type, and for a spell whose ability data can't be found. A spur gets
// no circle, so showing one does nothing visible for it.
BattleAbility* BattleAbility::Make(const Data::BattleAbilityDataObject& data, int playerRank,
                                   TransformC* place) {
    if (const Spell::Kind* kind = FindKind(Spell::kKinds, data.abilityType)) {
        const Data::AbilityDataObject* ability = UnitDatabase::GetAbilityData(data.abilityAbilityId);
        if (!ability) return nullptr;
        auto* spell = New<Spell>(*kind, ability, playerRank);
        spell->MakeCircle(place, kind->color, kind->alpha, nullptr);
        return spell;
    }
    if (const Command::Kind* kind = FindKind(Command::kKinds, data.abilityType)) {
        auto* command = New<Command>(*kind, data);
        command->MakeCircle(place, kind->color, 0.85f, kind->marker);
        return command;
    }
    const Spur::Kind* kind = FindKind(Spur::Kinds(), data.abilityType);
    return kind ? New<Spur>(*kind) : nullptr;
}

void BattleAbility::MakeCircle(TransformC* place, std::string_view color, float alpha, const char* marker) {
    constexpr int kCommandOrder = 7;  // on the ground, below the shadows of those who are sent there
    const auto add = [place](std::string_view asset) {
        PrefabC* prefab = PrefabS::AddComponent(place, Vector3(0), ResourceManager::GetObjectTemplate(asset));
        PrefabS::SetCamera(prefab, CameraS::m_mainCamera);
        // Without a parent, the position and scale set later count in the world. The object stays
        // hidden until it is shown with a size.
        prefab->p_object->SetParent(nullptr);
        prefab->p_object->SetActive(false);
        return prefab;
    };
    m_circle = add("FireballTargetEffect_Template");
    if (auto* renderer = m_circle->p_object->Find<Engine::SpriteRenderer>()) {
        renderer->m_color = ToolBox::HexToColor(color);
        // The alpha has to be set after the colour, which overwrites all four channels.
        renderer->m_color.a = alpha;
        if (marker) renderer->m_sortingOrder = kCommandOrder;
    }
    if (!marker) return;
    m_marker = add(marker);
    m_marker->p_object->SetRotation(FromEuler({-45, 0, 0}));
}

void BattleAbility::ShowCircle(Vector3 place, float size) {
    constexpr float kGone = 0.01f;
    // Place and size are stored before the check for a circle, so they are recorded for abilities
    // without one too.
    m_place = BattleFight::PositionLimitedByLevelBounds(place);
    m_circleSize = size;
    if (!m_circle) return;
    m_circle->p_object->SetActive(size > kGone);
    m_circle->p_object->SetPosition(m_place);
    m_circle->p_object->SetLocalScale(Vector3(size));
}

void BattleAbility::ShowMarker(float size) {
    constexpr float kGone = 0.01f;
    if (!m_marker) return;
    m_marker->p_object->SetActive(size > kGone);
    m_marker->p_object->SetPosition(m_place);
    m_marker->p_object->SetLocalScale(Vector3(size));
}

BattleAbility::Units BattleAbility::FindUnits(Which which) {
    Units found;
    const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    for (Unit* unit : units) {
        // The comparison keeps enemies for Which::Enemies and the own side for the other values.
        // Which::Own passes both checks below, so it gets melee and ranged units alike.
        if (unit->m_dead || unit->m_removed || unit->m_enemy != (which == Which::Enemies)) continue;
        if (which == Which::OwnMelee && unit->m_isRangedUnit) continue;
        if (which == Which::OwnRanged && !unit->m_isRangedUnit) continue;
        found.emplace_back(unit);
    }
    return found;
}

void BattleAbility::TakeEffect() {
    // The product is formed in 64 bits and then wrapped, so it can't overflow an int: id 100000 at
    // cast 30000 gives 3000000000, which wraps to -1294967296.
    m_castId = Wrap32(int64_t{m_id} * ++s_casts);
}

void BattleAbility::StartTimer(float seconds) {
    // Replaces the time left instead of adding to it, so a repeated cast starts the full duration
    // again.
    m_timer = seconds;
}

void BattleAbility::Update() {
    // Covers a timer that was never started as well as one that has run out, so the end is
    // reported once per start.
    if (m_timer <= 0) return;
    m_timer -= Main::m_gameDeltaTime;
    if (m_timer > 0) return;
    // The effect is undone before the callback, which thus finds the units already restored.
    RemoveEffect();
    if (m_ended) m_ended();
}

void BattleAbility::Destroy() {
    if (IsRetired()) return;
    // Has to run while the unit lists are still filled: Unlink just clears them and restores
    // nothing on the units.
    RemoveEffect();
    for (Handle<PrefabC>* shown : {&m_circle, &m_marker})
        if (*shown) PrefabS::RemoveComponent(*shown);
    Retire();
}

void BattleAbility::Unlink() {
    // Lets go of the callback together with whatever it captured.
    m_ended = {};
}

}  // namespace Brindlemark
