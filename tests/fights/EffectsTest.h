#pragma once

#include "Battlefield.h"
#include "battle/abilities/Effect.h"
#include "data/Abilities.h"
#include "data/Definitions.h"
#include "data/Metagame.h"

namespace Brindlemark {

/// Two groups of spearmen that haven't met yet.
class EffectsTest : public Battlefield {
  protected:
    void SetUp() override {
        Battlefield::SetUp();
        m_own = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left));
        m_enemies = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Right));
        Start();
        Tick();
        for (Unit* unit : m_own) {
            unit->m_uli.maxHealth = 100;
            unit->m_uli.health = 50;
            unit->m_uli.attackPower = 40;
            unit->m_critChance = 0;
        }
    }
    void TearDown() override {
        m_own.clear();
        m_enemies.clear();
        Battlefield::TearDown();
    }

    /// An effect as data would describe it; the values are a JSON object's members.
    static Effect* Make(const std::string& type, const std::string& values, Unit* applier,
                        Unit* target = nullptr, Buff* buff = nullptr) {
        static int s_count = 0;
        auto* data = Corbeline::DataObject::FromJSON<Data::EffectDataObject>(
            R"({"effectID": "test)" + std::to_string(++s_count) + R"(", "effectType": ")" + type +
            R"(", "values": {)" + values + "}}");
        return Effect::GetEffect(data, applier, target, buff);
    }
    static TargetList Targets(const std::vector<Unit*>& units) {
        TargetList targets;
        for (Unit* unit : units)
            targets.emplace_back(unit, Vector3(0), Vector3(0));
        return targets;
    }
    static void Use(Effect* effect, const std::vector<Unit*>& units = {}) {
        TargetList targets = Targets(units);
        effect->Apply(Vector3(0), Vector3(0), targets);
    }
    static void Undo(Effect* effect, const std::vector<Unit*>& units = {}) {
        TargetList targets = Targets(units);
        effect->Remove(targets);
    }
    /// More definitions beside those of the sample game.
    static void Define(const std::string& members) {
        auto* meta = Corbeline::DataObject::FromJSON<Data::MetaDataObject>("{" + members + "}");
        ASSERT_TRUE(meta);
        Definitions::AddDefinitions(*meta);
    }

    std::vector<Unit*> m_own, m_enemies;
};

}  // namespace Brindlemark
