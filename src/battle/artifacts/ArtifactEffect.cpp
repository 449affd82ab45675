#include "battle/artifacts/ArtifactEffect.h"

#include "base/Guard.h"
#include "battle/abilities/Values.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "framework/Debug.h"

namespace Brindlemark::Artifacts {

std::vector<Maker<ArtifactEffect>>& ArtifactEffect::Classes() {
    static std::vector<Maker<ArtifactEffect>> s_classes = {MakerOf<ArtifactEffect, ArtifactEffect>()};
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
    // Units and effects hold each other until then.
    if (battle)
        BrindlemarkUnitSystem::Get().m_afterBattleCleanUpActions.emplace_back(this, &ArtifactEffect::Retire);
}

void TakeEffects(const ArtifactEffects& effects, Unit* unit, BattleFight* battle) {
    for (size_t i = effects.size(); i-- > 0;) {
        if (i >= effects.size()) continue;
        const Ref<ArtifactEffect> effect = effects[i];
        Guarded(effect, "artifact effect", [&] { effect->TakeEffectOnUnits(unit, battle); });
    }
}

}  // namespace Brindlemark::Artifacts
