/*
 * Builds one artifact effect from a type name and a few JSON members and applies it by hand, so
 * that a test sees what it does alone. Take makes the effect and ties it to the current battle;
 * Use and UseOnBattle then trigger it, while TakeMain also enters it in the unit system's list.
 */
#pragma once

#include "EffectsTest.h"
#include "base/Document.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitFactions.h"
#include "framework/Main.h"

namespace Brindlemark {

using Artifacts::ArtifactEffect;
using Artifacts::TeamArtifactEffectListing;
using SideValues = SideDependantUnitValues;

/// What single artifacts, runes and talents do in a battle.
class ArtifactsTest : public EffectsTest {
  protected:
    void SetUp() override {
        EffectsTest::SetUp();
        Define(R"("buffs": [{"name": "Marked", "duration": 60, "maxStacks": 9}])");
    }

    /// As data would describe it; the values are a JSON object's members.
    ArtifactEffect* Take(const std::string& type, const std::string& values = "", float primary = 0.2f,
                         float secondary = 0.3f, bool enemy = false) const {
        // The braces are added here, so callers pass bare members such as "chance": 0.5, and each
        // value goes on as text.
        const Document members = ReadJson("{" + values + "}").value();
        OrderedMap<std::string, std::string> read;
        for (const auto& [key, value] : members.AsFields())
            read.Set(key, value.AsText());
        ArtifactEffect* effect = ArtifactEffect::GetArtifactEffect(type, read);
        // An effect that still bears the base class's type name fails the test, so a misspelt type
        // can't pass unnoticed; only TalentEffect may have that name.
        EXPECT_TRUE(effect->TypeName() != ArtifactEffect::kTypeName || type == "TalentEffect") << type;
        effect->InitializeUniqueInstance(primary, secondary, enemy, m_battle, type);
        return effect;
    }
    void Use(ArtifactEffect* effect, const std::vector<Unit*>& units) const {
        for (Unit* unit : units)
            effect->TakeEffectOnUnits(unit, m_battle);
    }
    void UseOnBattle(ArtifactEffect* effect, int ticks = 1) const {
        for (int i = 0; i < ticks; ++i)
            effect->TakeEffectOnUnits(nullptr, m_battle);
    }
    /// A main effect that is used in each tick; its lesser ones find it there.
    ArtifactEffect* TakeMain(const std::string& type, const std::string& values, float primary,
                             float secondary) const {
        ArtifactEffect* effect = Take(type, values, primary, secondary);
        BrindlemarkUnitSystem::Get().m_cooldownArtifactEffects.emplace_back(effect);
        return effect;
    }
    /// What awaits the battle's start happens now.
    void BeginBattle() const {
        // The list is emptied before the actions run, so one that registers another doesn't change
        // the list under this loop, and a second call doesn't repeat them.
        const auto actions = std::exchange(BrindlemarkUnitSystem::Get().m_onceOnStartArtifactCallbacks, {});
        for (const auto& action : actions)
            action(m_battle);
    }
    static bool IsMarked(const Unit* unit) { return unit->m_buffManager->HasBuff("Marked"); }
    static int Marked(const std::vector<Unit*>& units) {
        return static_cast<int>(std::ranges::count_if(units, &IsMarked));
    }
    // Rounds up so that the whole time has passed: with ticks of 0.25 s, 0.6 s takes 3.
    static int TicksOf(float seconds) { return static_cast<int>(std::ceil(seconds / Main::m_gameDeltaTime)); }
};

}  // namespace Brindlemark
