/*
 * Prepares units with round numbers and gives tests the means to try one effect at a time. Make
 * turns a type and its values into an effect, while Use and Undo wrap units into a target list and
 * call Apply and Remove. ExpectChanges runs that cycle over a table and compares a measured number
 * before and after. To watch an ability instead of an effect, AddRecorder puts a Recorder into it.
 */
#pragma once

#include "Battlefield.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/Buff.h"
#include "battle/abilities/Effect.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/units/HealthBar.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"
#include "data/Definitions.h"
#include "data/Metagame.h"

namespace Brindlemark {

/// Takes down with which targets its ability was used, and for whom it ended.
class Recorder final : public Effect {
  public:
    TYPE_NAME(Test.Recorder)
    Effect* GetCopy() const override { return New<Recorder>(*this); }
    void Apply(Vector3, Vector3, TargetList& targets) override { m_uses.push_back(targets); }
    void Remove(TargetList& targets) override { m_ends.push_back(targets); }

    // One entry per call, each a copy of the list at that moment, so the sizes tell how often the
    // ability was used and ended.
    std::vector<TargetList> m_uses, m_ends;

  private:
    // The lists name units, so they are dropped when the effect is unlinked; tests have to read
    // them before that.
    void Unlink() override {
        Effect::Unlink();
        m_uses.clear();
        m_ends.clear();
    }
};

/// What single effects do to units.
class EffectsTest : public Skirmish {
  protected:
    void SetUp() override {
        Skirmish::SetUp();
        for (Unit* unit : m_own) {
            unit->m_uli.originalMaxHealth = unit->m_uli.maxHealth = 100;
            // Half of the maximum leaves room for healing as well as damage. The health bar keeps
            // its own number, which is set along with it.
            unit->m_uli.health = unit->m_healthBar->m_currentHealth = 50;
            unit->m_uli.attackPower = 40;
            // Without critical hits the damage of own units can be predicted.
            unit->m_critChance = 0;
        }
        // Enemies keep the health from their data; a test that needs round numbers sets them
        // itself.
        for (Unit* unit : m_enemies)
            unit->m_uli.attackPower = 12;
    }

    /// An effect as data would describe it; the values are a JSON object's members.
    static Effect* Make(const std::string& type, const std::string& values, Unit* applier,
                        Unit* target = nullptr, Buff* buff = nullptr, Ability* ability = nullptr) {
        // Gives every record an id of its own: test1, test2 and so on.
        static int s_count = 0;
        // The texts are pasted in unescaped, so values must be valid members such as "dead":
        // "true", or nothing at all.
        auto* data = Corbeline::DataObject::FromJSON<Data::EffectDataObject>(
            R"({"effectID": "test)" + std::to_string(++s_count) + R"(", "effectType": ")" + type +
            R"(", "values": {)" + values + "}}");
        return Effect::GetEffect(data, applier, target, buff, ability);
    }
    static TargetList Targets(const std::vector<Unit*>& units) {
        TargetList targets;
        for (Unit* unit : units)
            targets.emplace_back(unit, Vector3(0), Vector3(0));
        return targets;
    }
    static void Use(Effect* effect, const std::vector<Unit*>& units = {}) {
        // The list is local, so whatever Apply does to it is lost afterwards. Without units it is
        // empty, which suits effects that act on their applier or on the target given to Make.
        TargetList targets = Targets(units);
        effect->Apply(Vector3(0), Vector3(0), targets);
    }
    static void Undo(Effect* effect, const std::vector<Unit*>& units = {}) {
        TargetList targets = Targets(units);
        effect->Remove(targets);
    }

    /// Gives the unit an ability that others may use, unless its members say when it does so itself.
    static Recorder* AddRecorder(Unit* unit, const std::string& name,
                                 const std::string& members = R"("triggers": "noTrigger")") {
        // The definition has to exist before GetAbilityData can look it up by name.
        Define(R"("abilities": [{"name": ")" + name + "\", " + members + "}]");
        auto* ability = New<Ability>(unit, UnitDatabase::GetAbilityData(name));
        auto* recorder = New<Recorder>();
        ability->m_effects.emplace_back(recorder);
        unit->m_abilities.emplace_back(ability);
        // The ability holds the recorder, so the pointer is good for as long as the ability keeps
        // it.
        return recorder;
    }

    static Vector2 Place(const Unit* unit) { return ChipmunkProWrapper::ucpBodyGetPos(unit->m_cmb->body); }
    static void Put(Unit* unit, Vector2 place) {
        // The place is kept by both the physics body and the transform, so both are set. The speed
        // is cleared so that the unit does not drift on.
        ChipmunkProWrapper::ucpBodySetVel(unit->m_cmb->body, Vector2(0));
        ChipmunkProWrapper::ucpBodySetPos(unit->m_cmb->body, place);
        TransformS::SetGlobalPosition(unit->m_TC, Vector3(place, 0));
    }

    using Measure = float (*)(const Unit&);
    /// What an effect on a unit by itself changes, and takes back unless it stays. The buff comes from an
    /// artifact with the values 0.2 and 0.3, and has the value 0.5.
    struct Change {
        const char *type, *values;
        Measure measure;
        float applied;
        bool stays = false;
    };
    /// Takes it back also when the unit has changed sides or died meanwhile.
    static void ExpectChanges(Unit* unit, std::initializer_list<Change> changes) {
        auto* artifact = New<Artifacts::ArtifactEffect>();
        artifact->m_primaryValue = 0.2f;
        artifact->m_secondaryValue = 0.3f;
        for (const char* meanwhile : {"", "switched", "died"})
            for (const Change& change : changes)
                if (!*meanwhile || !change.stays) ExpectChange(unit, change, artifact, meanwhile);
    }

  private:
    static void ExpectChange(Unit* unit, const Change& change, Artifacts::ArtifactEffect* artifact,
                             const std::string& meanwhile) {
        SCOPED_TRACE(std::string(change.type) + " " + change.values + " " + meanwhile);
        Buff* buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), artifact, unit, 5);
        buff->m_customValueSetPerBuffInstance = 0.5f;
        Effect* effect = Make(change.type, change.values, unit, unit, buff);
        // Catches a type that yields no real effect before its numbers are looked at.
        EXPECT_NE(effect->TypeName(), EmptyEffect::kTypeName);
        const float before = change.measure(*unit);
        Use(effect, {unit});
        EXPECT_NEAR(change.measure(*unit) - before, change.applied, 1e-5f);
        if (meanwhile == "switched") unit->SwitchTeam();
        // Only the flag changes, and it is cleared again after Undo, so the unit must be alive
        // when this is called.
        unit->m_dead = meanwhile == "died";
        Undo(effect, {unit});
        unit->m_dead = false;
        // Switched back before measuring, so that both numbers are taken on the same side.
        if (meanwhile == "switched") unit->SwitchTeam();
        if (change.stays) {
            EXPECT_NEAR(change.measure(*unit) - before, change.applied, 1e-5f);
            // What stays would add to the next change in the table, so these modifiers start
            // afresh. A staying change to any other field needs its own reset here.
            for (FloatArrayWithIDs* modifiers :
                 {&unit->m_attackPowerMultipliers, &unit->m_abilitySpeedMultipliers,
                  &unit->m_reduceMeleeDamageMultipliers, &unit->m_reduceRangedDamageMultipliers,
                  &unit->m_reduceAllTypeDamageMultipliers})
                *modifiers = FloatArrayWithIDs(3);
            unit->m_movementSpeedModifiers = KeyedFloatArrayWithMinMemberValue(3);
        } else {
            EXPECT_NEAR(change.measure(*unit), before, 1e-5f);
        }
        effect->Destroy();
        buff->Destroy();
    }
};

}  // namespace Brindlemark
