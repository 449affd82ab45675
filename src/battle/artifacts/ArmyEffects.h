#pragma once

#include <set>
#include <string>
#include <vector>

#include "common/GameMode.h"
#include "data/Level.h"

namespace Brindlemark {

class BattleFight;

namespace Data {
class CommanderEffectDataObject;
class PlayerData;
}  // namespace Data

namespace Artifacts {

class ArtifactEffect;
class ArtifactItemMetaData;
class RaidConsumableMetaData;

/// What an army brings into a battle beside its units: artifacts, the runes and talents of its commander, and
/// elixirs. Each has an effect, which is listed in the unit system by what triggers it. Those whose
/// definition is missing are passed over.
class ArmyEffects {
  public:
    using ArtifactList = Data::LevelMeta::ArtifactList;
    using Commander = Data::EquippedCommanderInfo;
    /// The effect of an elixir that only lets a raid's battle last longer.
    static constexpr std::string_view kRaidTimeElixir = "AddTimeToRaidClock";

    /// For the army of one side. Adds the names of units that its effects may call.
    ArmyEffects(BattleFight& battle, bool enemy, std::set<std::string>& unitNames)
        : m_battle(battle), m_enemy(enemy), m_unitNames(unitNames) {}

    /// All that the side has.
    void ProcessArmy();
    // Some battles allow only a part of it.
    void ProcessArtifacts(const ArtifactList& artifacts);
    /// In ranked battles and raids. The player's own count only in the new lobby, which alone shows them.
    void ProcessRunes(const Commander& commander);
    void ProcessTalents(const Commander& commander);
    /// In ranked battles the one that works by itself; in raids those that the army has drunk.
    void ProcessElixirs();

    /// Triggers are "OnStart", "OnSpawn", "OnOpponentStart", "OnOpponentSpawn", "OnceOnStart" and "Cooldown",
    /// and an effect may have several. Others are passed over.
    static void ProcessArtifactEffectTriggerTypes(ArtifactEffect* effect,
                                                  const std::vector<std::string>& triggers);

    // --- On the army that the lobby shows, as far as it can be seen there.
    static void ApplyAnyDynamicArtifactMainEffectsToEditorArmy(const ArtifactList& artifacts);
    static void RemoveAnyDynamicArtifactMainEffectsToEditorArmy(const ArtifactList& artifacts);
    static void ApplyAnyDynamicTalentToEditorArmy(const Data::PlayerData& player, GameMode mode);

  private:
    void ProcessArtifact(const ArtifactInventoryItem& item, const ArtifactItemMetaData& kind);
    bool CommanderCounts() const;
    ArtifactEffect* AddCommanderEffect(const Data::CommanderEffectDataObject& data, float value,
                                       const std::string& id);
    const RaidConsumableMetaData* FindAutoConsumable() const;
    void ProcessElixir(const RaidConsumableMetaData& elixir);

    BattleFight& m_battle;
    bool m_enemy;
    std::set<std::string>& m_unitNames;
};

}  // namespace Artifacts
}  // namespace Brindlemark
