/*
 * Answers what screens and battles ask about the server's configuration, mostly by combining it
 * with a player's rank, tests and finished lessons. SetMetagame has to come first, as many getters
 * read the configuration without testing that it is there. UpdateTestGroup then settles the
 * player's ability group, on which mana and the choice of spell lessons depend. Everything is
 * static, so Shutdown has to let go of it explicitly.
 */
#include "common/GameManager.h"

#include "common/FtueManager.h"
#include "common/Settings.h"
#include "data/Clan.h"
#include "data/Definitions.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Units.h"
#include "framework/ToolBox.h"

namespace Brindlemark {

using namespace Data;

void GameManager::Shutdown() {
    UnitGraphics::Shutdown();
    Definitions::Shutdown();
    GameConfig::Shutdown();
    LeagueInfos::Shutdown();
    s_packedTexture = nullptr;
    m_leagueThresholds.clear();
    s_ranks = s_leagues = {};
    PlayerMemory::Clear();
    // From here on the questions about lessons and offer popups can't be asked, as they use the
    // manager untested.
    m_ftueManager = nullptr;
    // Goes over the addresses of the members, so that the shared references themselves are
    // released and not copies of them.
    for (Ref<Engine::Material>* material :
         {&m_sharedUIAtlasGrayscaleMaterial, &m_sharedUIAtlasGrayscaleInactivityMaterial,
          &m_sharedUIAtlasTransparentMaterial, &m_sharedUIAtlasArtifactGlowMaterial,
          &m_sharedUIAtlasTransparentMaterialPremultipliedAlpha})
        *material = nullptr;
}

void GameManager::SetMetagame(MetaDataObject& meta) {
    // The ladders are built without being handed the metadata, from what is already stored, so the
    // configuration goes first.
    SetConfig(meta);
    BuildLadders();
    Definitions::AddDefinitions(meta);
}

// --- Abilities that only some players have

void GameManager::UpdateTestGroup(const PlayerData& player) {
    // Reset first, so a group from an earlier list doesn't outlive its test. Until the first call
    // the group is Saga, not None.
    m_abTestGroup = AbTestGroups::None;
    for (const Ref<Corbeline::AbTestDataObject>& test : player.abTests) {
        // Only names of two parts count: "x.Commands" gives Commands, while "x.y.Commands" is
        // passed over and leaves the group found so far.
        const std::vector<std::string> parts = Split(test->groupId, '.');
        const auto group = parts.size() == 2 ? ParseEnum<AbTestGroups>(parts[1]) : std::nullopt;
        if (group) m_abTestGroup = *group;
        // Saga isn't among the enum's listed names, so its test is matched by its full name.
        if (test->groupId == "sagamap.on") m_abTestGroup = AbTestGroups::Saga;
    }
}

static bool IsFinished(FtueSteps step) {
    return GameManager::m_ftueManager->FtueStepIsFinished(step);
}

// Exactly that many, not at least: a lesson due at 3 is no longer offered at 4.
static bool HasPlayed(int battlesWithAbilities) {
    return Settings::playedMatchesWithAbilities == battlesWithAbilities;
}

// Mana stays hidden until the fireball lesson has been finished, and disappears again at the rank
// that locks abilities.
bool GameManager::ShowMana(const PlayerData& player) {
    return HasManaRequiringAbilities() && IsFinished(FtueSteps::abilitiesTestGroupBFireball) &&
           player.rank < LOCK_ABILITIES_RANK;
}

// This and its siblings don't look at the player's group, only at progress and battles.
bool GameManager::ShowGroupA1Ftue() {
    return !IsFinished(FtueSteps::abilitiesTestGroupARainOfArrows) && HasPlayed(GroupA1FtueBattleCount);
}

// A second lesson needs the first one finished as well as its own count of battles, here 3.
bool GameManager::ShowGroupA2Ftue() {
    return IsFinished(FtueSteps::abilitiesTestGroupARainOfArrows) &&
           !IsFinished(FtueSteps::abilitiesTestGroupARighteousFervor) && HasPlayed(GroupA2FtueBattleCount);
}

bool GameManager::ShowGroupB1Ftue() {
    return !IsFinished(FtueSteps::abilitiesTestGroupBFireball) && HasPlayed(GroupB1FtueBattleCount);
}

bool GameManager::ShowGroupB2Ftue() {
    return IsFinished(FtueSteps::abilitiesTestGroupBFireball) &&
           !IsFinished(FtueSteps::abilitiesTestGroupBSpawnSkeletons) && HasPlayed(GroupB2FtueBattleCount);
}

// The only one of these lessons without a count: due as soon as the fireball is learnt.
bool GameManager::ShowGroupBManaFtue() {
    return IsFinished(FtueSteps::abilitiesTestGroupBFireball) &&
           !IsFinished(FtueSteps::abilitiesTestGroupBManaIntroduction);
}

bool GameManager::ShowGroupC1Ftue() {
    return !IsFinished(FtueSteps::abilitiesTestGroupCCommandRanged) && HasPlayed(GroupC1FtueBattleCount);
}

bool GameManager::ShowGroupC2Ftue() {
    return IsFinished(FtueSteps::abilitiesTestGroupCCommandRanged) &&
           !IsFinished(FtueSteps::abilitiesTestGroupCCommandMelee) && HasPlayed(GroupC2FtueBattleCount);
}

// The configuration can switch the saga off for everybody, a test for single players.
bool GameManager::IsSagaDisabled(const PlayerData& player) {
    if (m_sagaConfig.m_sagaEndConfig->sagaDisabled) return true;
    return std::ranges::any_of(player.abTests,
                               [](const auto& test) { return test->groupId == "saga_disabled.on"; });
}

// --- Seasons

int GameManager::GetSeasonNumber(int total) {
    constexpr int kSeasons = SeasonConfigDataObject::SEASONS_IN_AN_ERA;
    // The remainder of a negative number is negative in C++, hence the added era. If an era had 4
    // seasons, total 5 would give 1, and total 0 would give -1, then 3, then season 4.
    return ((total - 1) % kSeasons + kSeasons) % kSeasons + 1;  // also before the first one
}

int GameManager::GetCurrentSeasonNumber() {
    return GetSeasonNumber(m_seasonConfig->seasonNumber);
}

int GameManager::GetPreviousSeasonNumber() {
    // Wraps by way of the rolling number: before season 1 of an era comes the last season of the
    // one before, not 0.
    return GetSeasonNumber(GetPreviousSeasonRollingNumber());
}

int GameManager::GetPreviousSeasonRollingNumber() {
    return m_seasonConfig->seasonNumber - 1;
}

float GameManager::GetSeasonPassPopupPercentage() {
    return m_seasonPassPopupConfig->seasonPassPopupPercentage;
}

// --- Quests

GameManager::QuestAndProgress GameManager::GetDailyWeeklyQuestMetaDataAndProgressionUsingQuestIdentifier(
    std::string_view questId, const QuestProgressDataObject& progress) {
    const Ref<QuestDataObject>* quest = m_dailyAndWeeklyQuestsDictionary.Find(questId);
    if (!quest) return {};
    return {*quest, progress.GetProgressionObjectForQuest(**quest)};
}

AchievementData* GameManager::GetQuestConfig(std::string_view questId) {
    for (AchievementData* quest : m_questConfigurations) {
        if (quest->identifier == questId) return quest;
    }
    return nullptr;
}

// --- Units

bool GameManager::IsUnitUnlocked(const PlayerData& player, std::string_view groupName) {
    // The list of unlocks decides alone here; rank and saga count only in the other overload.
    return std::ranges::count(player.unlocks->unitGroups, groupName) > 0;
}

bool GameManager::IsUnitUnlocked(std::string_view groupName, int rank, int encounterNumber) {
    const UnitGroupDataObject* group = Definitions::GetUnitGroup(groupName);
    if (group && rank >= group->unlockRank) return true;
    const SagaEncounterConfig* encounter = m_sagaConfig.GetSagaEncounterConfig(groupName);
    // Strictly less, as the number is that of the next encounter: a unit from encounter 5 is
    // unlocked at 6, not yet at 5. A group without a definition can still be unlocked this way.
    return encounter && encounter->number < encounterNumber;
}

bool GameManager::IsUnitBoostingActive(int rank) {
    // The fixed rank serves only while there is no configuration; once there is one, its switch
    // and its rank decide.
    if (!m_unitBoostingConfig) return rank >= HARD_CODED_MIN_UNIT_BOOSTING_RANK;
    return m_unitBoostingConfig->enabled && rank >= m_unitBoostingConfig->minRank;
}

// Gives null for an unknown set, which both colour getters below turn into an empty text.
UnitSetConfigDataObject* GameManager::FindUnitSetConfig(std::string_view unitSet) {
    for (UnitSetConfigDataObject* config : m_unitSetConfigs) {
        if (config->unitSetId == unitSet) return config;
    }
    return nullptr;
}

std::string GameManager::GetHeaderColorForUnitView(std::string_view unitSet) {
    const UnitSetConfigDataObject* config = FindUnitSetConfig(unitSet);
    return config ? config->unitHeaderColor : "";
}

std::string GameManager::GetTooltipHeaderColor(std::string_view unitSet) {
    const UnitSetConfigDataObject* config = FindUnitSetConfig(unitSet);
    return config ? config->tooltipHeaderColor : "";
}

// --- The rest

bool GameManager::ShouldShowOfferPopup(const ShopData* shop, bool areOffersFresh) {
    // A pending lesson suppresses offers altogether. Fresh offers are enough without any popups,
    // but not without a shop.
    return !m_ftueManager->RunFtue() && shop && (!shop->offerPopups.IsEmpty() || areOffersFresh);
}

bool GameManager::UseOfferCarousel() {
    return m_shopConfig->offerCarouselEnabled;
}

TeamConfigDataObject* GameManager::GetTeamConfig() {
    return m_inventoryConfigData->teamPrices;
}

int GameManager::GetRequestForReviewRewardAmount() {
    return m_inventoryConfigData->reviewRewardAmount;
}

std::string GameManager::GetRequestForReviewRewardResource() {
    return m_inventoryConfigData->reviewRewardCurrency;
}

Color GameManager::GetSagaBannerBgTintColor() {
    // Fixed in the code, unlike the unit colours, which come from the configuration.
    return ToolBox::HexToColor("E4D97C");
}

}  // namespace Brindlemark
