#include "battle/artifacts/ArtifactEffect.h"

#include "base/Guard.h"
#include "base/Walk.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/Values.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "framework/Debug.h"

namespace Brindlemark::Artifacts {

std::vector<Maker<ArtifactEffect>>& ArtifactEffect::Classes() {
    static std::vector<Maker<ArtifactEffect>> s_classes = [] {
        std::vector<Maker<ArtifactEffect>> classes = {MakerOf<ArtifactEffect, ArtifactEffect>()};
        for (const ArtifactMakers family :
             {SideArtifacts(), ConditionArtifacts(), UnitArtifacts(), AreaArtifacts(), FactionArtifacts(),
              GiantArtifacts(), SummoningArtifacts(), MeteorArtifacts(), TendrilArtifacts(), TalentEffects()})
            classes.insert(classes.end(), family.begin(), family.end());
        return classes;
    }();
    return s_classes;
}

ArtifactEffect* ArtifactEffect::GetArtifactEffect(const std::string& type,
                                                  const OrderedMap<std::string, std::string>& values) {
    ArtifactEffect* effect = MakeByName(Classes(), type);
    if (!effect) {
        Debug::LogImportantLiveError("Tried to create artifact effect of type " + type +
                                     ", failed to create the effect");
        return New<ArtifactEffect>();
    }
    Values reader(values);
    effect->ReadValues(reader);
    if (!reader.Fault().empty()) Debug::LogError("artifact effect " + type + ": " + reader.Fault());
    return effect;
}

void ArtifactEffect::InitializeUniqueInstance(float primaryValue, float secondaryValue, bool enemy,
                                              BattleFight* battle, const std::string& artifactID) {
    m_primaryValue = primaryValue;
    m_secondaryValue = secondaryValue;
    m_enemyArtifactEffect = enemy;
    m_artifactID = artifactID;
    m_effectID = BattleFight::GetUniqueEffectID();
    // Units and effects hold each other, and let go only when the battle has been cleared away.
    if (battle)
        BrindlemarkUnitSystem::Get().m_afterBattleCleanUpActions.emplace_back(this, &ArtifactEffect::Retire);
    Prepare(battle);
}

SideDependantUnitValues& ArtifactEffect::OwnSide(const BattleFight& battle) const {
    return *(m_enemyArtifactEffect ? battle.m_opponentSideValues : battle.m_playerSideValues);
}

SideDependantUnitValues& ArtifactEffect::OtherSide(const BattleFight& battle) const {
    return *(m_enemyArtifactEffect ? battle.m_playerSideValues : battle.m_opponentSideValues);
}

bool ArtifactEffect::IsOwn(const Unit* unit) const {
    return unit->m_enemy == m_enemyArtifactEffect;
}

bool ArtifactEffect::CameWithArmy(const Unit* unit) const {
    return IsOwn(unit) != unit->m_teamSwitched;
}

int ArtifactEffect::LivingUnits(const BattleFight& battle) const {
    return m_enemyArtifactEffect ? battle.m_enemyUnitCount : battle.m_ownUnitCount;
}

bool ArtifactEffect::Give(Unit* unit, const std::string& buffName, float customValue) {
    return unit->m_buffManager->AddBuff(buffName, this, {.customValue = customValue});
}

void ArtifactEffect::AtBattleStart(Delegate<void(BattleFight*)> action) const {
    BrindlemarkUnitSystem::Get().m_onceOnStartArtifactCallbacks.push_back(std::move(action));
}

void ArtifactEffect::ShowActive(BattleFight* battle, bool active) const {
    if (battle) battle->SetArtifactMiniIconActivePulseState(m_artifactID, m_enemyArtifactEffect, active);
}

void ArtifactEffect::ShowActiveFromStart() {
    AtBattleStart({this, [this](BattleFight* battle) { ShowActive(battle); }});
}

void ArtifactEffect::Pulse(BattleFight* battle) const {
    if (battle) battle->ActivationPulseOnArtifactMiniIcon(m_artifactID, m_enemyArtifactEffect);
}

TeamArtifactEffectListing& TeamArtifactEffectListing::Of(bool enemy) {
    const BrindlemarkUnitSystem::Registry& system = BrindlemarkUnitSystem::Get();
    return *(enemy ? system.m_enemyArtifactEffects : system.m_playerArtifactEffects);
}

void TakeEffects(const ArtifactEffects& effects, Unit* unit, BattleFight* battle) {
    VisitEach<Walk::FromLast>(effects, [&](const Ref<ArtifactEffect>& effect) {
        Guarded(effect, "artifact effect", [&] { effect->TakeEffectOnUnits(unit, battle); });
    });
}

}  // namespace Brindlemark::Artifacts
