#pragma once

#include "app/ItemKinds.h"
#include "app/UnitAssets.h"
#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "engine/Material.h"

class UnloadUnusedAssets;

namespace Brindlemark {

class AssetPacker;
class FtueManager;

namespace Data {
class LevelMeta;
class PlayerData;
class SeasonConfigDataObject;
class TranslationConfig;
}  // namespace Data

/// Which abilities a player tries out for everybody else.
enum class AbTestGroups { BuffAbilities, DraggableAbilities, Commands, None, Saga };
ENUM_NAMES(AbTestGroups, BuffAbilities, DraggableAbilities, Commands)

/// What the server has configured and what the session has settled, for all screens and battles.
class GameManager : public ItemKinds, public UnitAssets {
  public:
    static void Shutdown();

    static inline Ref<Data::SeasonConfigDataObject> m_seasonConfig;
    /// All ranked armies, as the server sent them.
    static inline std::vector<Ref<Data::LevelMeta>> m_playerLevels;
    /// The languages that the game offers; none before the server has told.
    static inline std::vector<Ref<Data::TranslationConfig>> m_translationConfigs;
    static inline Ref<FtueManager> m_ftueManager;
    // On the main camera.
    static inline Handle<UnloadUnusedAssets> m_unloader;
    static inline Handle<AssetPacker> m_packer;

    /// When the program started, in tens of seconds since 1970: another seed for battles each time.
    static inline int SessionStartEpochTime = 0;
    /// Live units in the battle.
    static inline int unitCount = 0;

    /// Pictures of the UI's atlas in special looks, for sprites to share.
    static inline Ref<Engine::Material> m_sharedUIAtlasGrayscaleMaterial,
        m_sharedUIAtlasGrayscaleInactivityMaterial, m_sharedUIAtlasTransparentMaterial,
        m_sharedUIAtlasArtifactGlowMaterial, m_sharedUIAtlasTransparentMaterialPremultipliedAlpha;

    /// Seconds up to the next full second after a time of the server; negative once it is over.
    static int TimeLeftInSeconds(const DateTime& targetTime);

    static inline AbTestGroups m_abTestGroup = AbTestGroups::Saga;
    /// The last test in the player's list that names a group decides.
    static void UpdateTestGroup(const Data::PlayerData& player);

    enum class m_autoplayCondition { ENABLED, DISABLED, PAUSED };
    static inline m_autoplayCondition m_Autoplay = m_autoplayCondition::DISABLED;
    static bool GetAutoplayEnabled() { return m_Autoplay == m_autoplayCondition::ENABLED; }
};

}  // namespace Brindlemark
