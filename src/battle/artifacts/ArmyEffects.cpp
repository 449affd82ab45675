#include "battle/artifacts/ArmyEffects.h"

#include "base/Guard.h"
#include "base/Walk.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/SideDependantUnitValues.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/Player.h"

namespace Brindlemark::Artifacts {

using Corbeline::ServerTime;
using Data::CommanderEffectDataObject;

namespace {

bool IsPresetMode(GameMode mode) {
    return mode == GameMode::PVP || mode == GameMode::PVE || mode == GameMode::GRB;
}

/// The effect that all artifacts of a kind have.
ArtifactEffect* MakeMainEffect(const ArtifactInventoryItem& item, const ArtifactItemMetaData& kind,
                               bool enemy, BattleFight* battle) {
    const ArtifactPrimaryEffectMetaData& main = *kind.primaryEffect;
    ArtifactEffect* effect = ArtifactEffect::GetArtifactEffect(main.effectType, main.values);
    effect->InitializeUniqueInstance(main.GetTierValue(item.tier),
                                     main.GetArtifactLevelIncrementValue(item.tier, item.level), enemy,
                                     battle, item.artifactId);
    return effect;
}

bool ShowsInEditor(const ArtifactItemMetaData& kind) {
    return kind.values.Contains("applyEffectInEditor");
}

bool ShowsInEditor(const CommanderEffectDataObject& talent) {
    return talent.values.Contains("initEffect");
}

void ChangeEditorArmy(const ArmyEffects::ArtifactList& artifacts,
                      void (ArtifactEffect::*change)(SideDependantUnitValues&)) {
    for (const ArtifactInventoryItem* item : Backwards(artifacts)) {
        const ArtifactItemMetaData* kind =
            item ? Definitions::GetArtifactItemMetaData(item->artifactId) : nullptr;
        if (!kind || !kind->primaryEffect || !ShowsInEditor(*kind)) continue;
        Guarded("artifact", [&] {
            (MakeMainEffect(*item, *kind, false, nullptr)->*change)(*SideDependantUnitValues::InEditor());
        });
    }
}

/// Calls use(effect's data, value, talent's id).
template <class Use>
void ForEachTalent(const ArmyEffects::Commander& commander, Use use) {
    const std::vector<std::string>& talents = commander.attachedTalents;
    for (const std::string& name : Backwards(talents)) {
        const Data::TalentDataObject* talent = Definitions::GetTalentMetaData(name);
        if (!talent) return;
        if (talent->talentEffects.empty()) continue;
        const CommanderEffectDataObject& data = *talent->talentEffects.front();
        const bool hasValue = data.valueType != "na";
        const float value = hasValue ? data.ValueAt(commander.GetCurrentTalentLevel(name)) : 0;
        Guarded("talent", [&] { use(data, value, name); });
    }
}

}  // namespace

void ArmyEffects::ProcessArmy() {
    const Data::LevelData& army = m_enemy ? *m_battle.m_opponentLevelData : *m_battle.m_currentLevelData;
    Ref<Commander> commander = army.commander;
    if (!m_enemy) {
        const CommanderSlotConfig* own = m_battle.m_playerData->resources->GetActiveCommander();
        commander = own ? own->Equipped() : nullptr;
    }
    ProcessArtifacts(army.artifacts);
    if (commander) {
        ProcessRunes(*commander);
        ProcessTalents(*commander);
    }
    Guarded("elixir", [this] { ProcessElixirs(); });
}

void ArmyEffects::ProcessArtifacts(const ArtifactList& artifacts) {
    for (const ArtifactInventoryItem* item : Backwards(artifacts)) {
        if (!item) continue;
        const ArtifactItemMetaData* kind = Definitions::GetArtifactItemMetaData(item->artifactId);
        if (!kind) return;
        Guarded("artifact", [&] { ProcessArtifact(*item, *kind); });
    }
}

void ArmyEffects::ProcessArtifact(const ArtifactInventoryItem& item, const ArtifactItemMetaData& kind) {
    if (kind.primaryEffect) {
        ArtifactEffect* effect = MakeMainEffect(item, kind, m_enemy, &m_battle);
        effect->GetUnitsAddedInByArtifact(m_unitNames);
        ProcessArtifactEffectTriggerTypes(effect, kind.primaryEffect->triggers);
        if (m_enemy && ShowsInEditor(kind)) effect->ApplyEffectsInEditor(*m_battle.m_opponentSideValues);
    }
    const int attunedTier = item.attunements ? item.attunements->tier : 0;
    for (int index = static_cast<int>(kind.secondaryEffects.size()) - 1; index >= 0; --index) {
        if (!GameConfig::m_artifactMetagameConfig->ArtifactSecondaryEffectIndexIsAvailableOnTier(index,
                                                                                                 attunedTier))
            continue;
        const ArtifactSecondaryEffectMetaData& data = *kind.secondaryEffects[static_cast<size_t>(index)];
        const float value = data.CalculateSecondaryEffectValue(index, item.tier, item.attunements);
        ArtifactEffect* effect = ArtifactEffect::GetArtifactEffect(data.effectType, data.values);
        effect->InitializeUniqueInstance(value, value, m_enemy, &m_battle, item.artifactId);
        ProcessArtifactEffectTriggerTypes(effect, data.triggers);
    }
}

bool ArmyEffects::CommanderCounts() const {
    return IsPresetMode(m_battle.GetArmySlotsType()) && (m_enemy || Corbeline::Settings::isChinaUI);
}

ArtifactEffect* ArmyEffects::AddCommanderEffect(const CommanderEffectDataObject& data, float value,
                                                const std::string& id) {
    ArtifactEffect* effect = ArtifactEffect::GetArtifactEffect(data.effectType, data.values);
    effect->InitializeUniqueInstance(value, value, m_enemy, &m_battle, id);
    effect->GetUnitsAddedInByArtifact(m_unitNames);
    ProcessArtifactEffectTriggerTypes(effect, Split(data.triggers, ','));
    return effect;
}

void ArmyEffects::ProcessRunes(const Commander& commander) {
    if (!CommanderCounts()) return;
    const std::vector<std::string>& runes = commander.attachedRunes;
    for (const std::string& name : Backwards(runes)) {
        const Data::RunesDataObject* rune = Definitions::GetRunesMetaData(name);
        if (!rune) return;
        if (rune->runeEffects.empty()) continue;
        const CommanderEffectDataObject& data = *rune->runeEffects.front();
        Guarded("rune", [&] { AddCommanderEffect(data, data.ValueAt(rune->rank), name); });
    }
}

void ArmyEffects::ProcessTalents(const Commander& commander) {
    if (!CommanderCounts()) return;
    ForEachTalent(commander, [this](const auto& data, float value, const std::string& id) {
        ArtifactEffect* effect = AddCommanderEffect(data, value, id);
        if (m_enemy && ShowsInEditor(data)) effect->ApplyEffectsInEditor(*m_battle.m_opponentSideValues);
    });
}

const RaidConsumableMetaData* ArmyEffects::FindAutoConsumable() const {
    const auto find = [](const std::string& id) {
        const RaidConsumableMetaData* elixir = Definitions::GetRaidConsumableMetaData(id);
        return elixir && elixir->elixirType == "auto" ? elixir : nullptr;
    };
    if (!m_enemy) {
        const bool isOver = m_battle.m_playerData->autoElixirExpiration < ServerTime::UtcNow();
        return isOver ? nullptr : find(GameManager::autoElixirId);
    }
    for (const Data::LevelConsumableSlot* slot : m_battle.m_opponentLevelData->elixirs)
        if (const RaidConsumableMetaData* elixir = find(slot->elixirId)) return elixir;
    return nullptr;
}

void ArmyEffects::ProcessElixirs() {
    const GameMode mode = m_battle.GetArmySlotsType();
    if (mode == GameMode::PVP) {
        if (const RaidConsumableMetaData* elixir = FindAutoConsumable()) ProcessElixir(*elixir);
    }
    if (m_enemy || (mode != GameMode::PVE && mode != GameMode::GRB)) return;
    for (const Data::LevelConsumableSlot* slot : m_battle.m_currentLevelData->elixirs) {
        const RaidConsumableMetaData* elixir = Definitions::GetRaidConsumableMetaData(slot->elixirId);
        if (elixir && elixir->effectType != kRaidTimeElixir) ProcessElixir(*elixir);
    }
}

void ArmyEffects::ProcessElixir(const RaidConsumableMetaData& elixir) {
    ArtifactEffect* effect = ArtifactEffect::GetArtifactEffect(elixir.effectType, elixir.values);
    effect->InitializeUniqueInstance(elixir.mainGameplayValue, elixir.mainGameplayValue, false, &m_battle,
                                     elixir.elixirId);
    TeamArtifactEffectListing& affected =
        TeamArtifactEffectListing::Of(m_enemy != elixir.values.Contains("AffectsEnemies"));
    affected.m_playerOnStartArtifactEffects.push_back(effect);
    affected.m_onUnitSpawnEffects.push_back(effect);
}

void ArmyEffects::ProcessArtifactEffectTriggerTypes(ArtifactEffect* effect,
                                                    const std::vector<std::string>& triggers) {
    TeamArtifactEffectListing& own = TeamArtifactEffectListing::Of(effect->m_enemyArtifactEffect);
    TeamArtifactEffectListing& other = TeamArtifactEffectListing::Of(!effect->m_enemyArtifactEffect);
    const std::pair<std::string_view, ArtifactEffects*> lists[] = {
        {"OnStart", &own.m_playerOnStartArtifactEffects},
        {"OnSpawn", &own.m_onUnitSpawnEffects},
        {"OnceOnStart", &own.m_onceOnStartArtifactEffects},
        {"OnOpponentStart", &other.m_playerOnStartArtifactEffects},
        {"OnOpponentSpawn", &other.m_onUnitSpawnEffects},
        {"Cooldown", &BrindlemarkUnitSystem::Get().m_cooldownArtifactEffects},
    };
    for (const auto& trigger : Backwards(triggers))
        for (const auto& [name, list] : lists)
            if (Trim(trigger) == name) list->push_back(effect);
}

void ArmyEffects::ApplyAnyDynamicArtifactMainEffectsToEditorArmy(const ArtifactList& artifacts) {
    ChangeEditorArmy(artifacts, &ArtifactEffect::ApplyEffectsInEditor);
}

void ArmyEffects::RemoveAnyDynamicArtifactMainEffectsToEditorArmy(const ArtifactList& artifacts) {
    ChangeEditorArmy(artifacts, &ArtifactEffect::RemoveEffectsInEditor);
}

void ArmyEffects::ApplyAnyDynamicTalentToEditorArmy(const Data::PlayerData& player, GameMode mode) {
    const CommanderSlotConfig* own = player.resources->GetActiveCommander();
    if (!own || !IsPresetMode(mode)) return;
    const Ref<Commander> commander = own->Equipped();
    ForEachTalent(*commander, [](const auto& data, float value, const std::string& id) {
        if (!ShowsInEditor(data)) return;
        ArtifactEffect* effect = ArtifactEffect::GetArtifactEffect(data.effectType, data.values);
        effect->InitializeUniqueInstance(value, value, false, nullptr, id);
        effect->ApplyEffectsInEditor(*SideDependantUnitValues::InEditor());
    });
}

}  // namespace Brindlemark::Artifacts
