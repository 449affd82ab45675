/*
 * Answers the requests about a player's account: the client check, login, profile, names,
 * cosmetics and saved armies. Each handler reads its arguments or body from the Call, changes the
 * one player held in the world where needed, and returns the record to send, or null when it has
 * none. Login has to come before the handlers that use call.Player(), which refuses with
 * SESSION_ERROR while there is no player; the client check, the backup and the first battle work
 * without one. The table at the end ties paths to handlers and is the way in from outside.
 */
#include <algorithm>

#include "backend/Endpoints.h"
#include "backend/Opponents.h"
#include "base/Crypto.h"
#include "data/Account.h"
#include "data/Ads.h"
#include "data/ClientConfig.h"
#include "data/Commanders.h"
#include "data/Events.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Quests.h"
#include "data/RealTime.h"
#include "data/Saga.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Units.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

// The version of the army that a new player starts with. CreatePlayer stores it both on the army
// and as the active army, and the two must agree, since the active army is found by comparing
// versions.
constexpr std::string_view kRankedArmy = "0.0.1";

// Lists the world's files, with address, digest and version for each. It doesn't touch the player,
// so it can be answered before any login.
const DataObject* CheckClient(Call& call) {
    Corbeline::ClientConfigData* config = New<Corbeline::ClientConfigData>();
    config->minimumClientVersion = "0";
    config->serverTime = call.now;
    for (const auto& [name, file] : call.world.files) {
        Corbeline::FileMetaModel* entry = New<Corbeline::FileMetaModel>();
        entry->name = name;
        entry->url = "http://" + call.serverAddress + "/files/" + name;
        entry->md5 = file->md5;
        entry->version = std::to_string(file->version);
        entry->preload = true;
        config->files.push_back(entry);
    }
    return config;
}

// Login

/// Gives the player the units of an army, and the army their places in it.
void Recruit(PlayerData& player, LevelMeta& army) {
    // Each group gets a unit of its own, even when two groups are of the same type. The new id is
    // written to both sides, and it is what ties a place in the army to a unit in the inventory.
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& group : army.unitGroupsOnSlide.Edit()) {
        InventoryUnit* unit = New<InventoryUnit>();
        unit->groupName = group->unitType;
        unit->inventoryId = NewGuid();
        unit->unitLevel = group->unitLevel;
        player.resources->units.push_back(unit);
        group->inventoryId = unit->inventoryId;
    }
}

/// All steps up to the player's rating count as claimed: there is nothing to fetch for them.
void ClaimEarlierRanks(const MetaDataObject& definitions, PlayerData& player) {
    // The rank is -1 until the first threshold that opens one, and steps start again at 0 with
    // each rank. With ranks at 0 and 150, steps at 50 and 100 and a rating of 120, rank 0 gets the
    // steps 0, 1 and 2, and rank 1 gets none.
    int rank = -1, step = 0;
    for (const Ref<Brindlemark::RankThresholdDataObject>& threshold : definitions.progressionThresholds) {
        step = threshold->rank ? 0 : step + 1;
        if (threshold->rank) ++rank;
        if (threshold->mmr <= player.mmr) player.claimedRankRewards[rank].push_back(step);
    }
}

// Builds a player from the sample game's starting one. The copy has to be deep, since the sample
// is read again later: at every login for the shared settings, and by ChangeRating as the lowest
// rating.
void CreatePlayer(Call& call, const Corbeline::LoginData& login) {
    PlayerData* player = call.game.newPlayer->DeepCopy<PlayerData>();
    // Set before the rest is filled in, because call.Player() refuses until the world has a
    // player.
    call.world.player = player;
    call.world.seed = Wrap32(call.now);  // or all would have the same luck
    player->playerId = login.playerId.empty() ? NewGuid() : login.playerId;
    player->name = login.name.empty() ? "Commander" : login.name;
    // The first six characters in capitals: an id that starts with "3fa9c1d2" gives the tag
    // "3FA9C1". A shorter id is used whole.
    player->tag = ToUpper(player->playerId.substr(0, 6));
    player->uiState = "na";
    player->active = player->dataGatheringAccepted = player->tutorialCompleted = true;
    player->rank = RankAt(call.Definitions(), player->mmr);
    player->topRewardMmr = player->mmr;
    ClaimEarlierRanks(call.Definitions(), *player);

    LevelMeta* army = BuildArmy(call.Definitions(), call.game.newArmy, 1, "field_pineforest");
    // Fills the inventory and writes the new unit ids into the army, so it runs on the same army
    // that is stored in the player's levels below.
    Recruit(*player, *army);
    army->id = NewGuid();
    army->playerId = player->playerId;
    army->version = kRankedArmy;
    army->timeStamp = DateTime::FromUnixMilliseconds(call.now);
    player->levels = {army};
    player->activeArmy = kRankedArmy;

    player->socialIds = New<Corbeline::SocialIds>();
    player->lastGoldPileClaim = player->lastBRPoolClaim = call.now;
    player->goldPoolLeft = call.Definitions().inventoryConfig->goldPoolSize;
    // The number of whole days since the start of 1970, as the time is in Unix milliseconds.
    call.world.day = call.now / kDayMs;
    for (int i = 0; i < 4; ++i)
        player->gachaSlots.push_back(NewChestSlot(call, i));
    player->playerAdPlacement = New<PlayerAdPlacementConfig>();
    player->playerAdPlacement->playerId = player->playerId;
    player->playerWheelOfFortune = New<PlayerWheelOfFortune>();
    player->playerEnergyModel = New<SagaEnergyDataObject>();
    player->saga = New<SagaProgress>();
    player->seasonData = New<PlayerSeasonData>();
    player->seasonData->currentSeason = SeasonAt(call.now);
    player->seasonPathIndex = -1;
    player->claimedSeasonPathRewards.Edit();
}

// Makes progress without any quests, but with the times at which the client can expect the next
// resets.
QuestProgressDataObject* NoQuests(int64_t now) {
    QuestProgressDataObject* progress = New<QuestProgressDataObject>();
    progress->questState = New<PlayerQuestProgressionsDataObject>();
    // The next midnight in UTC. The division drops the part of the day that has passed: 1.4 days
    // become 1, and adding one gives the start of day 2. At midnight exactly the result is a full
    // day ahead, so it is later than now in any case.
    const int64_t tomorrow = (now / kDayMs + 1) * kDayMs;
    progress->questState->nextDailyReset = DateTime::FromUnixMilliseconds(tomorrow);
    // Six days after the next midnight, so between six and seven days from now. This isn't tied to
    // a weekday and moves along with each login.
    progress->questState->nextWeeklyReset = DateTime::FromUnixMilliseconds(tomorrow + 6 * kDayMs);
    progress->questState->nextSeasonalReset = DateTime::FromUnixMilliseconds(SeasonStart(SeasonAt(now) + 1));
    return progress;
}

// Creates the player on the first login and keeps the old one after that. Season, session and
// shared settings are then brought up to date for new and old players alike, and the whole player
// is the answer.
const DataObject* Login(Call& call) {
    const Corbeline::LoginData& login = call.Body<Corbeline::LoginData>();
    // There is one player here, whose game may have forgotten who it is.
    if (!call.world.player) CreatePlayer(call, login);
    BeginSeason(call);

    PlayerData& player = call.Player();
    // Has to be kept before the next line replaces it, or the id of the session before would be
    // lost.
    call.world.earlierSession = player.sessionId;
    player.sessionId = NewGuid();
    player.configHash = call.configHash;
    player.lastLogin = DateTime::FromUnixMilliseconds(call.now);
    player.locale = login.locale;
    // Takes the country from a locale of five characters, so "de-DE" gives "DE". Other lengths,
    // such as "en" or "zh-Hans", give "US".
    player.countryCode = login.locale.size() == 5 ? login.locale.substr(3) : "US";
    player.questProgress = NoQuests(call.now);

    // What the sample game has for everybody may have changed since the last time.
    const PlayerData& rules = *call.game.newPlayer;
    player.ad = rules.ad;
    player.configAdPlacement = rules.configAdPlacement;
    player.configWebshop = rules.configWebshop;
    player.commanderUnlockRankConfig = rules.commanderUnlockRankConfig;

    player.realtimeConfig = New<RealtimeConfig>();
    player.realtimeConfig->messagingUrl = "ws://" + call.serverAddress + "/connection/websocket";
    // The session id serves as the token as well, so this must follow the renewal of the session
    // id above.
    player.realtimeConfig->messagingToken = player.sessionId;
    player.realtimeConfig->userChannel = "player:" + player.playerId;
    return &player;
}

// Repeats the token that Login gave out and makes no new one, so that both stay the same for the
// whole session.
const DataObject* RenewMessagingToken(Call& call) {
    MessagingToken* token = New<MessagingToken>();
    token->messagingToken = call.Player().sessionId;
    return token;
}

// Reads the world's player directly, since call.Player() would refuse with SESSION_ERROR. Here
// both a missing player and a different id count as a backup that wasn't found.
const DataObject* ShowBackup(Call& call) {
    const PlayerData* player = call.world.player.Get();
    Demand(player && player->playerId == call.Text("id"), "BACKUP_NOT_FOUND");
    BackupProfileData* backup = New<BackupProfileData>();
    backup->playerId = player->playerId;
    backup->name = player->name;
    backup->lastLogin = player->lastLogin;
    backup->mmr = player->mmr;
    backup->rank = player->rank;
    backup->resources = player->resources;
    return backup;
}

const DataObject* ListEvents(Call&) {
    return New<EventListDataObject>();
}

// Builds both sides from the sample game alone: the starting army against the favourites of the
// first opponent, at the rank of the starting rating. It needs at least one opponent in the list.
const DataObject* ShowFirstBattle(Call& call) {
    const auto level = [&call](const ArmyRows& rows) {
        PremadeLevelData* premade = New<PremadeLevelData>();
        premade->level = BuildArmy(call.Definitions(), rows, 1, "field_pineforest");
        return premade;
    };
    FirstMatchMeta* battle = New<FirstMatchMeta>();
    // Has to be built first, since its power goes into composing the other side.
    battle->levelA = level(call.game.newArmy);
    Random chance(1);  // everybody sees the same battle
    battle->levelB = level(ComposeArmy(call.Definitions(), call.game.opponents.front()->favourites,
                                       RankAt(call.Definitions(), call.game.newPlayer->mmr),
                                       battle->levelA->level->armyPower, chance));
    return battle;
}

// Profile

const DataObject* ShowProfile(Call& call) {
    // Opponents are looked up by name, because FindMatch sends the name as their id. They are
    // shown with their minimum rating and the rank that belongs to it. An empty id stands for the
    // player, and an id that fits nobody is refused.
    const PlayerData& player = call.Player();
    PlayerProfileData* profile = New<PlayerProfileData>();
    const std::string id = call.Text("id");
    for (const Ref<Opponent>& opponent : call.game.opponents) {
        if (opponent->name != id) continue;
        profile->playerId = profile->name = opponent->name;
        profile->mmr = opponent->minMmr;
        profile->rank = RankAt(call.Definitions(), opponent->minMmr);
        profile->portraitId = opponent->portraitId;
        profile->countryCode = opponent->countryCode;
        return profile;
    }
    Demand(id.empty() || id == player.playerId, "NOT_FOUND");
    // The records share the names of what others may see.
    return DataObject::FromBytes<PlayerProfileData>(player.ToBSON());
}

const DataObject* ChangeLobby(Call& call) {
    call.Player().uiState = call.Text("uiState");
    return nullptr;
}

const DataObject* FinishTutorialStep(Call& call) {
    std::vector<int>& steps = call.Player().ftueList;
    const int step = call.Int("value");
    // A step that is reported twice is kept once, so the client may repeat the request.
    if (std::find(steps.begin(), steps.end(), step) == steps.end()) steps.push_back(step);
    return nullptr;
}

// Sets a choice if the player owns the thing. The check comes first, so a refused request leaves
// the earlier choice in place; the last parameter refers to the player's own field.
void Choose(const std::vector<std::string>& owned, const std::string& id, std::string& chosen) {
    Demand(std::find(owned.begin(), owned.end(), id) != owned.end(), "NOT_FOUND");
    chosen = id;
}

const DataObject* ChoosePortrait(Call& call) {
    Choose(call.Resources().portraits, call.Text("id"), call.Player().portraitId);
    return nullptr;
}

const DataObject* ChooseBanner(Call& call) {
    Choose(call.Resources().banners, call.Text("id"), call.Player().bannerBgId);
    return nullptr;
}

const DataObject* ChooseTitle(Call& call) {
    // Titles are records, not plain names like portraits and banners, so their names are collected
    // first for Choose.
    std::vector<std::string> owned;
    for (const Ref<InventoryTitle>& title : call.Resources().titles)
        owned.push_back(title->name);
    Choose(owned, call.Text("id"), call.Player().titleId);
    return nullptr;
}

/// A new player's first name, which costs nothing.
const DataObject* GiveName(Call& call) {
    const std::optional<Document> request = ReadBson(call.body);
    // A name of nothing but spaces is refused, though what gets stored is the text as sent, outer
    // spaces included. The mark for a changed name stays as it is, so the free change in
    // ChangeName isn't used up here.
    Demand(request && !Trim((*request)["name"].AsText()).empty());
    call.Player().name = (*request)["name"].AsText();
    return nullptr;
}

// The first change is free and sets the mark that makes later ones cost gems.
const DataObject* ChangeName(Call& call) {
    const ChangeAccountNameRequest& request = call.Body<ChangeAccountNameRequest>();
    PlayerData& player = call.Player();
    Demand(!Trim(request.name).empty());
    if (player.nameChanged) {
        // The client sends the price it has shown. If that isn't the current one, the request is
        // refused, so nobody pays a price they haven't seen.
        Demand(request.gemPrice == call.Definitions().inventoryConfig->nameChangeGemPrice);
        // Pays before the name is set: with too few gems this refuses, and the old name stays.
        Pay(call, PlayerResources::RESOURCE_GEM, request.gemPrice);
    }
    player.name = request.name;
    player.nameChanged = true;

    ChangeAccountNameRequestResponse* answer = New<ChangeAccountNameRequestResponse>();
    answer->player = &player;
    answer->resources = &call.Resources();
    return answer;
}

// Armies

/// Replaces armies by version, and adds new ones.
void KeepArmies(std::vector<Ref<LevelMeta>>& kept, const std::vector<Ref<LevelMeta>>& changed) {
    constexpr size_t kMostArmies = 30;
    for (const Ref<LevelMeta>& army : changed) {
        Demand(army.Get() != nullptr);
        // The version is the key. With 0.0.1 and 0.0.2 kept, saving 0.0.2 and 0.0.3 replaces the
        // second and adds a third. If one request holds a version twice, the later army wins.
        const auto old = std::find_if(kept.begin(), kept.end(), [&](const Ref<LevelMeta>& candidate) {
            return candidate->version == army->version;
        });
        if (old != kept.end())
            *old = army;
        else
            kept.push_back(army);
    }
    Demand(kept.size() <= kMostArmies);
}

const DataObject* SaveArmies(Call& call) {
    const LevelListUpdateData& update = call.Body<LevelListUpdateData>();
    KeepArmies(call.Player().levels, update.levels);
    // An empty version means that the choice stays as it was. A version that no army has is stored
    // too; OpponentLevel then falls back to the usual level.
    if (!update.activeArmy.empty()) call.Player().activeArmy = update.activeArmy;
    return nullptr;
}

// Armies for events live in a list of their own, so they count separately and can't replace the
// ranked ones.
const DataObject* SaveEventArmies(Call& call) {
    KeepArmies(call.Player().eventLevels, call.Body<LevelUpdateDataSkirmish>().eventLevels);
    return nullptr;
}

// Several paths may lead to one handler, as with the two logins.
constexpr Route kRoutes[] = {
    {"/v1/auth/check", &CheckClient},
    {"/v3/auth/check", &CheckClient},
    {"/v1/auth/login", &Login},
    {"/v2/auth/login", &Login},
    {"/v1/team/chat/token", &RenewMessagingToken},
    {"/v1/player/backup", &ShowBackup},
    {"/v1/gameEvent/getEvents", &ListEvents},
    {"/v1/match/show", &ShowFirstBattle},
    {"/v1/player/profile", &ShowProfile},
    {"/v1/player/updateUI", &ChangeLobby},
    {"/v2/player/ftue", &FinishTutorialStep},
    {"/v1/player/updatePortrait", &ChoosePortrait},
    {"/v1/player/updateBanner", &ChooseBanner},
    {"/v1/player/updateTitle", &ChooseTitle},
    {"/v1/player/changeName", &GiveName},
    {"/v1/player/paidChangeName", &ChangeName},
    {"/v1/level/save", &SaveArmies},
    {"/v1/level/event/save", &SaveEventArmies},
    // These serve players of a real server.
    {"/v1/player/pushToken", nullptr},
    {"/v1/player/removePushToken", nullptr},
    {"/v1/dataGathering/accept", nullptr},
};

}  // namespace

// The table itself is private to this namespace block, and other tables use the same name. It
// lasts as long as the program, so the span stays valid.
const std::span<const Route> kAccountRoutes = kRoutes;

}  // namespace Backend
