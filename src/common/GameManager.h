#pragma once

#include "base/EnumNames.h"
#include "base/Maths.h"
#include "base/Memory.h"
#include "common/Economy.h"
#include "common/RankLadders.h"
#include "common/UnitAssets.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "engine/Material.h"
#include "framework/ServerTime.h"

class UnloadUnusedAssets;

namespace Brindlemark {

class AssetPacker;
class FtueManager;

namespace Data {
class DailyWeeklyQuestProgressionStatusDataObject;
class EventDataObject;
class LevelMeta;
class PlayerData;
class QuestProgressDataObject;
class ShopData;
class TeamConfigDataObject;
}  // namespace Data

/// Which abilities a player tries out for everybody else.
enum class AbTestGroups { BuffAbilities, DraggableAbilities, Commands, None, Saga };
ENUM_NAMES(AbTestGroups, BuffAbilities, DraggableAbilities, Commands)

/// What the server has configured and what the session has settled, for all screens and battles.
class GameManager : public GameConfig,
                    public ItemKinds,
                    public RankLadders,
                    public Economy,
                    public UnitAssets {
  public:
    static void Shutdown();

    /// Takes over all that the server has defined and configured.
    static void SetMetagame(Data::MetaDataObject& meta);

    /// All ranked armies, as the server sent them.
    static inline PlayerMemory::Value<std::vector<Ref<Data::LevelMeta>>> m_playerLevels;
    static inline Ref<FtueManager> m_ftueManager;
    /// All events of now and soon.
    static inline PlayerMemory::Value<std::vector<Ref<Data::EventDataObject>>> m_eventDatas;
    // On the main camera.
    static inline Handle<UnloadUnusedAssets> m_unloader;
    static inline Handle<AssetPacker> m_packer;

    /// When the program started, in tens of seconds since 1970: another seed for battles each time.
    static inline int SessionStartEpochTime = 0;

    /// Pictures of the UI's atlas in special looks, for sprites to share.
    static inline Ref<Engine::Material> m_sharedUIAtlasGrayscaleMaterial,
        m_sharedUIAtlasGrayscaleInactivityMaterial, m_sharedUIAtlasTransparentMaterial,
        m_sharedUIAtlasArtifactGlowMaterial, m_sharedUIAtlasTransparentMaterialPremultipliedAlpha;

    /// An elixir that the player uses in every battle, by itself.
    static inline PlayerMemory::Value<std::string> autoElixirId;
    /// The player's banner moves in when it is shown next.
    static inline PlayerMemory::Value<bool> m_tweenInPlayerBanner;
    static inline PlayerMemory::Value<bool> m_firstTimeInSeasonOverviewAfterSeasonPassPurchase;
    static inline PlayerMemory::Value<bool> shownArtifactPurchaseTooltip;

    static constexpr const char *GAME_MANAGER_EVENT = "gameManagerEvent",
                                *EVENT_AUTOPLAY_REACHED_0 = "ranOutOfAutoplay";
    enum class m_autoplayCondition { ENABLED, DISABLED, PAUSED };
    static inline PlayerMemory::Value<m_autoplayCondition> m_Autoplay = m_autoplayCondition::DISABLED;
    static void EnableAutoplay() { m_Autoplay = m_autoplayCondition::ENABLED; }
    static void DisableAutoplay() { m_Autoplay = m_autoplayCondition::DISABLED; }
    static void PauseAutoplay() { m_Autoplay = m_autoplayCondition::PAUSED; }
    static bool GetAutoplayEnabled() { return m_Autoplay == m_autoplayCondition::ENABLED; }
    static bool GetAutoplayDisabled() { return m_Autoplay == m_autoplayCondition::DISABLED; }
    static bool GetAutoplayPaused() { return m_Autoplay == m_autoplayCondition::PAUSED; }

    /// ServerTime::SecondsLeft() tells what is counted.
    static int TimeLeftInSeconds(const DateTime& targetTime) {
        return Corbeline::ServerTime::SecondsLeft(targetTime);
    }
    static int TimeLeftInSeconds(int64_t targetMilliseconds) {
        return Corbeline::ServerTime::SecondsLeft(targetMilliseconds);
    }

    // --- Abilities that only some players have, and the lessons on them. Each is due after so many battles
    // with abilities.
    static inline PlayerMemory::Value<AbTestGroups> m_abTestGroup = AbTestGroups::Saga;
    static constexpr int GroupA1FtueBattleCount = 0, GroupB1FtueBattleCount = 0, GroupC1FtueBattleCount = 0;
    static constexpr int GroupA2FtueBattleCount = 3, GroupB2FtueBattleCount = 3, GroupC2FtueBattleCount = 2;
    /// The last test in the player's list that names a group decides.
    static void UpdateTestGroup(const Data::PlayerData& player);
    static bool TryToFindAbilityFtueSteps() { return m_abTestGroup != AbTestGroups::None; }
    static bool HasManaRequiringAbilities() { return m_abTestGroup == AbTestGroups::DraggableAbilities; }
    static bool ShowMana(const Data::PlayerData& player);
    static bool ShowGroupA1Ftue();
    static bool ShowGroupA2Ftue();
    static bool ShowGroupB1Ftue();
    static bool ShowGroupB2Ftue();
    static bool ShowGroupBManaFtue();
    static bool ShowGroupC1Ftue();
    static bool ShowGroupC2Ftue();
    static bool IsSagaDisabled(const Data::PlayerData& player);

    // --- Seasons. Numbers are those in an era, from 1, where they don't say otherwise.
    static int GetSeasonNumber(int total);
    static int GetCurrentSeasonNumber();
    static int GetPreviousSeasonNumber();
    /// Counted from the first season of all.
    static int GetPreviousSeasonRollingNumber();
    static int GetEraNumber() { return ERA_NUMBER; }
    /// The chance of the offer in the lobby, from 0 to 1.
    static float GetSeasonPassPopupPercentage();

    // --- Quests.
    struct QuestAndProgress {
        Ref<Data::QuestDataObject> quest;
        Ref<Data::DailyWeeklyQuestProgressionStatusDataObject> status;
    };
    /// Both are none for an unknown quest, and the status for one that the player doesn't have.
    static QuestAndProgress GetDailyWeeklyQuestMetaDataAndProgressionUsingQuestIdentifier(
        std::string_view questId, const Data::QuestProgressDataObject& progress);
    /// An achievement, or none.
    static Data::AchievementData* GetQuestConfig(std::string_view questId);

    // --- Units.
    static constexpr int EventsUnlocRank = 3;
    static bool IsUnitUnlocked(const Data::PlayerData& player, std::string_view groupName);
    /// By rank, or by the number of the next encounter in the saga.
    static bool IsUnitUnlocked(std::string_view groupName, int rank, int encounterNumber);
    static bool IsUnitBoostingActive(int rank);
    static Data::UnitSetConfigDataObject* FindUnitSetConfig(std::string_view unitSet);
    // "" for an unknown set.
    static std::string GetHeaderColorForUnitView(std::string_view unitSet);
    static std::string GetTooltipHeaderColor(std::string_view unitSet);

    // --- The rest.
    /// Whether the lobby shows offers by itself. The shop is none while it isn't loaded; `areOffersFresh`
    /// says that it has offers to show once after a login.
    static bool ShouldShowOfferPopup(const Data::ShopData* shop, bool areOffersFresh);
    static bool UseOfferCarousel();
    static Data::TeamConfigDataObject* GetTeamConfig();
    static int GetRequestForReviewRewardAmount();
    static std::string GetRequestForReviewRewardResource();
    static Color GetSagaBannerBgTintColor();
};

}  // namespace Brindlemark
