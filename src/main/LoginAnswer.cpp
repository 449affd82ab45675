#include "base/Memory.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/WebTextureService.h"
#include "data/Account.h"
#include "data/Clan.h"
#include "data/Config.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/LobbyChoice.h"
#include "data/News.h"
#include "data/Player.h"
#include "data/RealTime.h"
#include "data/Season.h"
#include "engine/WebRequest.h"
#include "framework/HttpS.h"
#include "main/Game.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/player/ArmySlots.h"
#include "net/Metrics.h"
#include "net/PersistentData.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

// What the game makes of the server's answer to a login.

namespace Brindlemark {

using Data::LevelData;
using Data::LevelMeta;
using Data::PlayerData;
using Armies = std::vector<Ref<LevelData>>;

/// Tells analytics which test the player takes part in, and whether their account is the device's first.
static void ReportABTest(const PlayerData& player) {
    if (player.abTests->empty()) return;
    const bool isFirstAccount =
        !Settings::hasExistingAccounts || Settings::firstAbilititesABTestId == player.playerId;
    const Corbeline::AbTestDataObject& test = *player.abTests->front();
    Metrics::SetABTestProperties(test.analyticsId, test.groupId, isFirstAccount);
    if (Settings::hasExistingAccounts) return;
    Settings::hasExistingAccounts = true;
    Settings::firstAbilititesABTestId = player.playerId;
}

static void CacheImage(const Data::ImageDataObject* image) {
    if (image) WebTextureService::PreDiskCacheImage(image->uri);
}

/// Fetches what news and banners will show.
static void CacheImages(const PlayerData& player) {
    for (const Ref<Data::MessageDataObject>& message : player.news) {
        CacheImage(message->bannerImage);
        for (const Ref<Data::MessageBlockDataObject>& block : message->content)
            CacheImage(block->image);
    }
    for (const Ref<LobbyDataObject>& item : player.uiLobbyItems)
        CacheImage(item->bannerImage);
}

// --- Armies

static LevelData* ToLevelData(const LevelMeta& meta) {
    return meta.DeepCopy<LevelData>();
}

static Armies TakeRankedArmies(const std::vector<Ref<LevelMeta>>& levels) {
    constexpr int kMostSlots = ItemKinds::PRESET_LEVEL_COUNT;
    Armies armies;
    int slotsSeen = 0;
    for (const Ref<LevelMeta>& level : levels) {
        const int slot = ArmySlotLevelData::GetIndexByVersion(GameMode::PVP, level->version);
        if (slot < 0) continue;
        if (++slotsSeen > kMostSlots) break;
        if (level->unitGroupsOnSlide.IsNull()) continue;
        const size_t index = static_cast<size_t>(slot);
        if (armies.size() <= index) armies.resize(index + 1);
        armies[index] = ToLevelData(*level);
    }
    return armies;
}

/// Nobody in it, but with all that the player gave the army it is copied from.
static LevelData* MakeEmptyArmy(const LevelData* from, const std::string& version, const char* slide) {
    LevelData* army = from ? from->DeepCopy<LevelData>() : New<LevelData>();
    army->id = nullptr;
    army->skills = nullptr;
    army->armyPower = 0;
    army->data = nullptr;
    army->skins = nullptr;
    army->flags = "";
    army->unitGroupsOnSlide.Edit().clear();
    army->version = version;
    army->slide = slide;
    return army;
}

/// One army for each mode, or for each number that versions of the mode end with.
struct ArmyKind {
    std::string_view mode;
    const char* slide;
    /// What comes before the number in the version of an army that the game makes; none for a single army.
    const char* newVersion;
    std::vector<int> missing{0, 1, 2};

    bool IsNumbered() const { return newVersion != nullptr; }
    bool Matches(std::string_view version) const {
        return IsNumbered() ? version.find(mode) != std::string_view::npos : version == mode;
    }
    /// Whether the player keeps this army; what it stands for isn't missing any more.
    bool Take(std::string_view version) {
        if (!IsNumbered()) return !std::exchange(missing, {}).empty();
        const char last = version.back();
        std::erase(missing, last - '0');
        return last >= '0' && last <= '9';
    }
};

static Armies TakeEventArmies(const std::vector<Ref<LevelMeta>>& levels, const LevelData* firstArmy) {
    ArmyKind kinds[] = {{ItemKinds::SKIRMISH_LEVEL_VERSION, "field_city", nullptr},
                        {ItemKinds::HUNT_EVENT_LEVEL_VERION, "field_city", nullptr},
                        {ItemKinds::SAGA_LEVEL_VERION, "field_pineforest", nullptr},
                        {ItemKinds::GRB_LEVEL_VERSION, "field_fortress", "global-raid_"},
                        {ItemKinds::PVE_LEVEL_VERSION, "field_fortress", "pve__"}};
    static_assert(std::size(kinds) == GAME_MODES - 1, "all but the ranked ones");
    Armies armies;
    for (const Ref<LevelMeta>& level : levels) {
        const std::string& version = level->version;
        const auto kind =
            std::ranges::find_if(kinds, [&](const ArmyKind& other) { return other.Matches(version); });
        if (kind != std::end(kinds) && kind->Take(version)) armies.emplace_back(ToLevelData(*level));
    }
    for (const ArmyKind& kind : kinds) {
        if (kind.IsNumbered()) {
            for (const int number : kind.missing)
                armies.emplace_back(
                    MakeEmptyArmy(firstArmy, kind.newVersion + std::to_string(number), kind.slide));
        } else if (!kind.missing.empty()) {
            armies.emplace_back(MakeEmptyArmy(firstArmy, std::string(kind.mode), kind.slide));
        }
    }
    return armies;
}

// --- Settings

static void RememberPlayer(const PlayerData& player) {
    Settings::oldUnitNotifications = "";
    // Older games only noted who plays.
    const std::string noted = Settings::lastPlayerId;
    const std::string last = noted.empty() ? Settings::playerId.Get() : noted;
    if (last != player.playerId) {
        Settings::ResetAllNotifications();
        Settings::persistentFunnelEvents = "";
    }
    // First what opens the account: the game may be killed in between.
    Settings::SetSessionOf(player.playerId, player.sessionId);
    Settings::playerId = player.playerId;
    Settings::playedAt = Settings::server;
    Settings::playerName = player.name;
    // Defeats that the game didn't see end: the player left the battle, or was on another device.
    if (player.winStreak == 0) Settings::winCount = Settings::streakCount = 0;
    if (player.socialIds) {
        Settings::facebookId = player.socialIds->facebookId;
        Settings::appleId = player.socialIds->appleId;
    }
    if (player.ad) {
        Settings::paymentTier = player.ad->paymentTier;
        Settings::adProbability = player.ad->adProbability;
    }
    Settings::devAccount = player.devAccount;
    Settings::KeepCopy();
}

/// Lets the account be found again after a new installation, with the player's rank while the game runs.
static void BackUp(const PlayerData& player) {
    const Ref<Corbeline::BackupData> backup = New<Corbeline::BackupData>(player);
    Corbeline::PersistentData::SaveBackup(*backup);
    auto* profile = New<Data::BackupProfileData>(*backup);
    profile->rank = player.rank;
    Corbeline::PersistentData::UpdateBackupDatas({profile});
}

/// Decides which of the two lobbies the player sees, and tells the server when it believes otherwise.
static void ChooseLobby(const PlayerData& player) {
    const Data::UISwitchingConfig& switching = *player.uiSwitchingConfig;
    if (player.uiState == "na" || player.uiState == "new") Settings::isChinaUI = switching.forceSwitchToNew;
    if (player.uiState == "old")
        Settings::isChinaUI = switching.forceSwitchToNew && !switching.allowSwitching;

    const std::string chosen = Settings::isChinaUI ? "new" : "old";
    const std::string state = switching.forceSwitchToNew ? chosen : "na";
    if (state != player.uiState) Data::LobbyChoice::SendToServer(state, {});
}

// --- All of it

void Game::ProcessAuthenticationResponse(HttpC* c) {
    PlayerData* player = Corbeline::DataObject::FromBytes<PlayerData>(c->request->Body());
    if (!player || TakeRankedArmies(player->levels).empty())
        ThrowNone("player with an army in the answer to the login");
    SetPlayerData(player);
}

void Game::SetPlayerData(PlayerData* player) {
    // A battle that was left is told once. The player may have yet to hear of it when another login follows.
    const bool isSame = m_playerData->playerId == player->playerId;
    if (isSame && !player->leftBattle) player->leftBattle = m_playerData->leftBattle;
    if (!isSame) PlayerMemory::Clear();
    m_playerData = player;
    GameManager::UpdateTestGroup(*player);
    if (player->realtimeConfig) m_services->SetServer(*player->realtimeConfig);
    ReportABTest(*player);
    if (player->teamData && !player->teamData->members.IsNull()) player->teamData->IndexMembers();
    CacheImages(*player);

    GameManager::m_playerLevels = player->levels;
    m_playerLevels = TakeRankedArmies(player->levels);
    m_eventLevels =
        TakeEventArmies(player->eventLevels, m_playerLevels.empty() ? nullptr : m_playerLevels[0].Get());

    BackUp(*player);
    RememberPlayer(*player);
    ChooseLobby(*player);

    GameManager::m_ftueManager->UpdateFinishedFtueStepList(player, false);
    GameManager::m_ftueManager->FinishPreviousFtueSteps(player);
    GameManager::m_ftueManager->DetermineNextFtueStep(player, false);

    const bool hasSeasonPass = player->seasonData && player->seasonData->seasonPass;
    Metrics::Login(GameManager::GetAutoplayEnabled(), hasSeasonPass, player->rank);
    Metrics::SetSessionID();

    // After a re-login the lobby is already there.
    if (auto* lobby = dynamic_cast<LobbyBaseState*>(m_stateMachine->GetCurrentState()))
        lobby->SetPlayerData(player);
    Corbeline::PersistentData::ResetSyncStatus();
}

}  // namespace Brindlemark
