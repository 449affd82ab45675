#include "backend/endpoints/Account.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "backend/bots/Opponents.h"
#include "backend/clans/Clans.h"
#include "backend/endpoints/Battles.h"
#include "backend/endpoints/Chests.h"
#include "backend/endpoints/Clock.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/News.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "backend/raids/Raids.h"
#include "base/AtClamped.h"
#include "base/Crypto.h"
#include "base/Signs.h"
#include "data/Account.h"
#include "data/Ads.h"
#include "data/ClientConfig.h"
#include "data/Commanders.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Ladder.h"
#include "data/Level.h"
#include "data/LobbyChoice.h"
#include "data/Match.h"
#include "data/News.h"
#include "data/Quests.h"
#include "data/RealTime.h"
#include "data/Saga.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Units.h"

using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;

namespace Backend {

namespace {

const DataObject* CheckClient(Call& call) {
    Corbeline::ClientConfigData* config = New<Corbeline::ClientConfigData>();
    config->minimumClientVersion = "0";
    config->serverTime = call.now;
    config->analyticsProxyUrl = "http://" + call.serverAddress;
    const Commons& commons = *call.realm.Find<Commons>("");
    config->serverId = Sha256Hex(commons.sessionKey);  // whoever has the key takes the same sessions
    for (const auto& [name, file] : commons.files) {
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
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& group : army.unitGroupsOnSlide.Edit()) {
        InventoryUnit* unit = New<InventoryUnit>();
        unit->groupName = group->unitType;
        unit->inventoryId = NewGuid();
        unit->unitLevel = group->unitLevel;
        player.resources->units.push_back(unit);
        group->inventoryId = unit->inventoryId;
    }
}

/// All steps up to where the player began count as claimed: there is nothing to fetch for them.
void ClaimEarlierRanks(const Call& call) {
    const PlayerData& start = call.account.beganAsBeginner ? *call.game.beginner : *call.game.newPlayer;
    for (const Brindlemark::LadderStep& step :
         Brindlemark::Ladder(call.Definitions().progressionThresholds).steps) {
        std::vector<int>& claimed = call.Player().claimedRankRewards[step.group];
        if (step.rating <= start.mmr && std::ranges::count(claimed, step.step) == 0)
            claimed.push_back(step.step);
    }
}

using Armies = std::vector<Ref<LevelMeta>>;

void AddArmy(const Call& call, Armies& armies, std::string_view version, LevelMeta* army) {
    army->id = NewGuid();
    army->playerId = call.Player().playerId;
    army->version = version;
    army->timeStamp = DateTime::FromUnixMilliseconds(call.now);
    armies.emplace_back(army);
}

/// An army of units that the player has. They close up: others leave no gaps.
LevelMeta* ArmyOfOwnUnits(const Call& call, ArmyRows rows) {
    std::vector<Ref<InventoryUnit>> left = call.Player().resources->units, taken;
    for (std::vector<std::string>& row : rows) {
        std::erase_if(row, [&](const std::string& group) {
            const auto own = std::ranges::find(left, group, &InventoryUnit::groupName);
            if (own == left.end()) return true;
            taken.push_back(*own);
            left.erase(own);
            return false;
        });
    }
    std::erase_if(rows, [](const auto& row) { return row.empty(); });
    LevelMeta* army = BuildArmy(call.Definitions(), rows, 1, "field_pineforest");
    for (size_t i = 0; i < taken.size(); ++i) {
        Brindlemark::UnitGroupLevelInfo& group = *army->unitGroupsOnSlide.Edit()[i];
        group.inventoryId = taken[i]->inventoryId;
        group.unitLevel = taken[i]->unitLevel;
    }
    return army;
}

/// Whether a beginner's army for events is as it was at first: of the few units that there were then.
bool IsOfFirstUnits(const Call& call, const LevelMeta& army) {
    const LevelMeta* first = BuildArmy(call.Definitions(), call.game.tutorial->newArmy, 1, "");
    const auto isSame = [](const Brindlemark::UnitGroupLevelInfo* a,
                           const Brindlemark::UnitGroupLevelInfo* b) {
        return a->unitType == b->unitType && std::abs(a->positionX - b->positionX) < 0.5f &&
               std::abs(a->positionY - b->positionY) < 0.5f;
    };
    return std::ranges::equal(*army.unitGroupsOnSlide, *first->unitGroupsOnSlide, isSame);
}

/// Only the first ranked army comes with units.
void AddMissingArmies(Call& call) {
    const auto add = [&call](Armies& armies, std::string_view version, const ArmyRows& rows) -> LevelMeta& {
        const auto old = std::ranges::find_if(
            armies, [version](const Ref<LevelMeta>& army) { return army->version == version; });
        if (old != armies.end()) return **old;
        AddArmy(call, armies, version, ArmyOfOwnUnits(call, rows));
        return *armies.back();
    };
    for (int i = 0; i < call.game.rankedArmies; ++i)
        add(call.Player().levels, kRankedArmies[i], {});
    Armies& others = call.Player().eventLevels;
    const bool isBeginners = call.account.beganAsBeginner;
    // A lesson shows beginners how to make it of their ranked army.
    add(others, ItemKinds::SAGA_LEVEL_VERION, isBeginners ? ArmyRows() : call.game.newSagaArmy);
    constexpr std::string_view kOfEvents[] = {ItemKinds::SKIRMISH_LEVEL_VERSION,
                                              ItemKinds::HUNT_EVENT_LEVEL_VERION, "pve_0", "global-raid_0"};
    for (const std::string_view version : kOfEvents) {
        LevelMeta& army = add(others, version, call.game.newArmy);
        if (!isBeginners || !IsOfFirstUnits(call, army)) continue;
        // Without an id, the game makes it of the ranked army when the player first comes there.
        army.id = nullptr;
        army.armyPower = 0;
        army.unitGroupsOnSlide.Edit().clear();
    }
    for (const char* version : {"pve_1", "pve_2", "global-raid_1", "global-raid_2"})
        add(others, version, {});
}

bool IsName(std::string_view name) {
    const int length = Utf16Length(name);
    return length >= ItemKinds::PLAYER_MIN_NAME_LENGTH && length < ItemKinds::PLAYER_MAX_NAME_LENGTH &&
           !Trim(name).empty() && name.find('\n') == name.npos;
}

/// In capitals, with a blank before and behind each, whatever stands between them.
std::string WordsOf(std::string_view text) {
    std::string words = " ";
    for (size_t i = 0; i < text.size();) {
        const char32_t character = NextCharacter(text, i);
        if (IsLetterOrDigit(character))
            AppendCharacter(words, character);
        else if (words.back() != ' ')
            words += ' ';
    }
    return ToUpper(words.back() == ' ' ? words : words + ' ');
}

/// Some of its words could offend others.
bool IsNaughty(const SampleGame& game, std::string_view name) {
    return std::ranges::any_of(game.refusedNames, [words = WordsOf(name)](const std::string& refused) {
        const std::string found = WordsOf(refused);
        return found != " " && words.find(found) != words.npos;
    });
}

Account& CreatePlayer(const Call& asked, const Corbeline::LoginData& login) {
    const std::string id = NewGuid();
    Call call(asked, asked.realm.Add<Account>(id));
    call.account.beganAsBeginner = call.game.hasBeginners;
    const PlayerData& start = call.game.hasBeginners ? *call.game.beginner : *call.game.newPlayer;
    const ArmyRows& units = call.game.hasBeginners ? call.game.tutorial->newArmy : call.game.newArmy;
    PlayerData* player = start.DeepCopy<PlayerData>();
    call.account.player = player;
    call.account.seed = Wrap32(call.now);  // or all would have the same luck
    player->playerId = id;
    player->name = IsName(login.name) && !IsNaughty(call.game, login.name) ? login.name : "Commander";
    player->tag = ToUpper(player->playerId.substr(0, 6));
    player->active = player->tutorialCompleted = true;
    // What greets everybody on its page is no news.
    call.account.readSupportMessages = static_cast<int>(call.game.supportMessages.size());
    // Beginners agree when they choose their name.
    call.account.acceptedTerms = call.game.hasBeginners ? 0 : call.game.termsVersion;
    player->rank = RankAt(call.Definitions(), player->mmr);
    player->topRewardMmr = player->mmr;

    LevelMeta* army = BuildArmy(call.Definitions(), units, 1, "field_pineforest");
    Recruit(*player, *army);
    player->activeArmy = kRankedArmies[0];
    AddArmy(call, player->levels, kRankedArmies[0], army);

    player->socialIds = New<Corbeline::SocialIds>();
    player->lastGoldPileClaim = player->lastBRPoolClaim = call.now;
    player->goldPoolLeft = call.Definitions().inventoryConfig->goldPoolSize;
    call.account.day = call.now / kDayMs;
    constexpr int kChestSlots = 3;  // the camp has room for so many
    for (int i = 0; i < kChestSlots; ++i)
        player->gachaSlots.push_back(NewChestSlot(call, i));
    player->playerAdPlacement = New<PlayerAdPlacementConfig>();
    player->playerAdPlacement->playerId = player->playerId;
    player->playerWheelOfFortune = New<PlayerWheelOfFortune>();
    player->playerEnergyModel = New<SagaEnergyDataObject>();
    const Brindlemark::SagaPosition first = call.Definitions().sagaEncounters.front()->Position();
    player->saga = New<SagaProgress>();
    player->saga->region = first.region;
    player->saga->chapter = first.chapter;
    player->saga->index = first.index;
    player->seasonData = New<PlayerSeasonData>();
    player->seasonData->currentSeason = SeasonAt(call.now);
    player->seasonPathIndex = -1;
    player->claimedSeasonPathRewards.Edit();
    return call.account;
}

/// Each session that this server ever gave to the player.
bool HasGiven(const Call& call, std::string_view session, std::string_view playerId) {
    return WasGiven(session, playerId, call.realm.Find<Commons>("")->sessionKey);
}

bool IsOf(const Call& call, const Account& account, std::string_view session) {
    const std::string& id = account.player->playerId;
    const Logins* logins = call.realm.Find<Logins>(id);
    return HasGiven(call, session, id) || account.IsOpenTo(session) ||
           (logins ? logins : Logins::Of(account))->Know(session);
}

/// To log in. The game's own server has the players of one device.
bool LetsIn(const Call& call, const Account& account, std::string_view session) {
    return call.isOwnGames || IsOf(call, account, session);
}

/// The last login has shown the same session and is no older: the game was closed while it waited for this
/// one, and has been started again since. Only for minutes: a device whose clock is behind would share the
/// session of another one.
bool IsOvertaken(const Call& call, const std::string& shown) {
    constexpr int64_t kLongestWay = 5 * kMinuteMs;
    const Account& account = call.account;
    return !shown.empty() && shown == account.earlierSession && call.Text("ts") <= account.loginTime &&
           call.now - account.player->lastLogin.ToUnixMilliseconds() < kLongestWay;
}

/// The device that fights the battle starts anew. After a login of another one it goes on, since its result
/// may still come.
bool IsLeft(const Account& account, const std::string& shown) {
    return shown.empty() ||
           (account.match && account.match->session == shown && account.player->sessionId == shown);
}

/// The session that the game has shown stays good, since it may never hear of the new one.
void BeginSession(Call& call, const std::string& shown) {
    Account& account = call.account;
    PlayerData& player = call.Player();
    const std::string& id = player.playerId;
    const bool isKnown = IsOf(call, account, shown);
    if (!player.sessionId.empty() && !HasGiven(call, player.sessionId, id) && !call.realm.Find<Logins>(id))
        call.realm.Add(id, Logins::Of(account));
    const std::string last =
        std::exchange(player.sessionId, NewSession(id, call.realm.Find<Commons>("")->sessionKey));
    account.earlierSession = isKnown ? shown : last;
    account.loginTime = call.Text("ts");
}

/// One that was lost goes on.
Account* BringBack(const Call& call, const std::string& id, Account* account) {
    call.realm.Remove<LostAccount>(id);
    return &call.realm.Add<Account>(id, account);
}

/// Whom the game's own server takes for its player when the device doesn't know; "" for a new one. The player
/// decides where it could be several. Lost ones count, too: whoever is left may be a friend.
std::string FindOwnPlayer(const Call& call) {
    const Commons& commons = *call.realm.Find<Commons>("");
    if (!commons.ownPlayer.empty()) return commons.ownPlayer;
    std::vector<std::string> ids;
    for (const auto& [id, entry] : call.realm.List<Account>())
        ids.emplace_back(id);
    for (const auto& [id, entry] : call.realm.List<LostAccount>())
        ids.emplace_back(id);
    if (ids.empty() || (ids.size() == 1 && ids.front() == commons.lastPlayer)) return commons.lastPlayer;
    throw Refusal("PLAYER_UNKNOWN", ::Join(ids, ","));
}

/// None for a new player.
Account* FindAccount(const Call& call, const std::string& id, const std::string& session) {
    if (id.empty() || id == Corbeline::LoginData::NEW_PLAYER) return nullptr;
    const auto demandSession = [&](const Account& account) {
        // There is no other way in, so they can only begin anew.
        Demand(LetsIn(call, account, session), "PROGRESS_LOST");
    };
    // Asked before it is edited: what a refusal takes back has to be read again.
    if (const Account* known = call.realm.Find<Account>(id)) demandSession(*known);
    if (Account* account = call.realm.EditGiven<Account>(id)) return account;
    const LostAccount* lost = call.realm.Find<LostAccount>(id);
    // Another game didn't understand it, but this one may.
    if (Account* unread = lost && !lost->isOld ? DataObject::FromBytes<Account>(lost->unread) : nullptr) {
        demandSession(*unread);
        return BringBack(call, id, unread);
    }
    const Commons& commons = *call.realm.Find<Commons>("");
    const bool isMissing = lost || id == commons.ownPlayer || id == commons.lastPlayer;
    // The device may have forgotten who plays on it, or has played with a copy of this folder, which has the
    // same key.
    const std::string own = !isMissing && call.isOwnGames ? FindOwnPlayer(call) : "";
    if (!own.empty()) return FindAccount(call, own, session);
    if (!isMissing && !HasGiven(call, session, id) && !commons.hasLostKey) return nullptr;
    // The player decides how to go on.
    const Account* copy = lost ? lost->Copy() : nullptr;
    const bool isTheirs = copy && LetsIn(call, *copy, session);
    throw Refusal("PROGRESS_LOST", isTheirs ? std::to_string(copy->changedAt) : "");
}

/// A player whose progress can't be read goes on from its last copy.
const DataObject* Restore(Call& call) {
    const bool isMeant = !call.isOwnGames || call.realm.Find<LostAccount>(call.Text("id"));
    const std::string id = isMeant ? call.Text("id") : FindOwnPlayer(call);
    const LostAccount* lost = call.realm.Find<LostAccount>(id);
    Account* copy = lost ? lost->Copy() : nullptr;
    Demand(copy && LetsIn(call, *copy, call.sessionId), "NOT_FOUND");
    BringBack(call, id, copy);
    return nullptr;
}

const DataObject* Login(Call& asked) {
    constexpr size_t kLongestLocale = 35;
    const Corbeline::LoginData& login = asked.Body<Corbeline::LoginData>();
    Demand(login.locale.size() <= kLongestLocale);
    const bool isLast = login.playerId.empty() && asked.isOwnGames;
    Account* const known =
        FindAccount(asked, isLast ? FindOwnPlayer(asked) : login.playerId, login.sessionId);
    Call call(asked, known ? *known : CreatePlayer(asked, login));
    CatchUp(call);
    AddMissingArmies(call);
    // There may be new ones.
    ClaimEarlierRanks(call);
    UnlockGroups(call);
    BeginSeason(call);
    BeginQuestPeriods(call);
    PlayerData& player = call.Player();
    if (IsLeft(call.account, login.sessionId)) EndLeftBattle(call);
    if (!IsOvertaken(call, login.sessionId)) BeginSession(call, login.sessionId);
    call.realm.ForgetAnswers(player.playerId);
    if (call.isOwnGames) call.realm.Edit<Commons>("")->ownPlayer = player.playerId;
    player.configHash = call.configHash;
    player.lastLogin = DateTime::FromUnixMilliseconds(call.now);
    call.account.changedAt = call.now;
    RefillMana(call);
    player.dataGatheringAccepted = call.account.acceptedTerms >= call.game.termsVersion;
    player.locale = login.locale;
    player.countryCode = login.locale.size() == 5 ? login.locale.substr(3) : "US";

    // What the sample game has for everybody may have changed since the last time.
    const PlayerData& rules = *call.game.newPlayer;
    player.ad = rules.ad;
    player.isArtifactPurchaseTooltipFeatureActive = rules.isArtifactPurchaseTooltipFeatureActive;
    player.configAdPlacement = rules.configAdPlacement;
    player.configWebshop = rules.configWebshop;
    player.uiSwitchingConfig = rules.uiSwitchingConfig;
    if (player.uiState == "na") player.uiState = "old";  // who never chose a lobby
    player.commanderUnlockRankConfig = rules.commanderUnlockRankConfig;

    player.news = LatestNews(call);
    player.uiLobbyItems = LobbyBanners(call);

    // What only the login tells isn't kept with the player.
    PlayerData& told = *player.DeepCopy<PlayerData>();
    told.resources = player.resources;
    told.leftBattle = std::exchange(call.account.leftBattle, nullptr);
    told.realtimeConfig = New<RealtimeConfig>();
    told.realtimeConfig->messagingUrl = "ws://" + call.serverAddress + "/connection/websocket";
    told.realtimeConfig->messagingToken = player.sessionId;
    told.realtimeConfig->userChannel = ChannelOf(player);
    AddClan(call, told);
    AddRaids(call, told);
    return &told;
}

/// What is told to everybody may have changed since the login.
const DataObject* ShowPlayer(Call& call) {
    PlayerData& told = *call.Player().DeepCopy<PlayerData>();
    told.sessionId = call.sessionId;  // another device may have a newer one
    told.news = LatestNews(call);
    told.uiLobbyItems = LobbyBanners(call);
    if (const Standing* standing = call.realm.Find<Standing>(told.playerId)) told.kicked = standing->kicked;
    return &told;
}

const DataObject* ShowBackup(Call& call) {
    const std::string id = call.Text("id");
    const LostAccount* lost = call.realm.Find<LostAccount>(id);
    const Account* known = call.realm.Find<Account>(id);
    const Account* account = known || !lost ? known : lost->Copy();
    if (!account && lost && !lost->unread.empty() &&
        (call.isOwnGames || HasGiven(call, call.sessionId, id))) {
        // Another game understands it, and the device forgets accounts that aren't found.
        PlayerData* player = New<PlayerData>();
        player->playerId = id;
        player->name = ReadBson(lost->unread).value_or(Document())["player"]["name"].AsText();
        return BackupProfileData::Of(*player);
    }
    Demand(account && LetsIn(call, *account, call.sessionId), "BACKUP_NOT_FOUND");
    return BackupProfileData::Of(*account->player);
}

// Profile

const DataObject* ShowProfile(Call& call) {
    const std::string id = call.Text("id");
    const PlayerProfileData* profile = FindProfile(call, id.empty() ? call.Player().playerId : id);
    Demand(profile, "NOT_FOUND");
    return profile;
}

const DataObject* ChangeLobby(Call& call) {
    const std::string lobby = call.Text("uiState");
    std::string& current = call.Player().uiState;
    Demand(lobby == "old" || lobby == "na" ||
           (lobby == "new" && (current == lobby || LobbyChoice::IsFree(call.Player()))));
    current = lobby;
    return nullptr;
}

void Choose(const std::vector<std::string>& owned, const std::string& id, std::string& chosen) {
    Demand(std::find(owned.begin(), owned.end(), id) != owned.end(), "NOT_FOUND");
    chosen = id;
}

const DataObject* ChoosePortrait(Call& call) {
    Choose(call.Resources().portraits, call.Text("id"), call.Player().portraitId);
    TellClanOfLook(call, call.Player().playerId);
    return nullptr;
}

const DataObject* ChooseBanner(Call& call) {
    Choose(call.Resources().banners, call.Text("id"), call.Player().bannerBgId);
    TellClanOfLook(call, call.Player().playerId);
    return nullptr;
}

const DataObject* ChooseTitle(Call& call) {
    const InventoryTitle* title = call.Resources().GetTitleItem(call.Text("id"));
    Demand(title != nullptr, "NOT_FOUND");
    call.Player().titleId = title->name;
    call.Player().titleUpgradeLevel = title->upgradeLevel;
    TellClanOfLook(call, call.Player().playerId);
    return nullptr;
}

const DataObject* AcceptTerms(Call& call) {
    call.account.acceptedTerms = call.game.termsVersion;
    call.Player().dataGatheringAccepted = true;
    return nullptr;
}

/// Changes the name, unless it offends: the answer says so then, and nothing is paid.
ChangeAccountNameRequestResponse* Rename(Call& call, const std::string& name, int price) {
    PlayerData& player = call.Player();
    Demand(IsName(name));
    ChangeAccountNameRequestResponse* answer = New<ChangeAccountNameRequestResponse>();
    answer->player = &player;
    answer->resources = &call.Resources();
    if (IsNaughty(call.game, name)) {
        answer->naughtyName = true;
        return answer;
    }
    if (price > 0) Pay(call, PlayerResources::RESOURCE_GEM, price);
    player.name = name;
    TellClanOfLook(call, player.playerId);
    return answer;
}

/// A new player's first name, which costs nothing until the lesson is over that asks for it.
const DataObject* GiveName(Call& call) {
    constexpr int kNameLesson = 1;
    const std::optional<Document> request = ReadBson(call.body);
    Demand(request && std::ranges::count(call.Player().ftueList, kNameLesson) == 0);
    return Rename(call, (*request)["name"].AsText(), 0);
}

const DataObject* ChangeName(Call& call) {
    const ChangeAccountNameRequest& request = call.Body<ChangeAccountNameRequest>();
    PlayerData& player = call.Player();
    const int price = player.nameChanged ? call.Definitions().inventoryConfig->nameChangeGemPrice : 0;
    Demand(price == 0 || request.gemPrice == price);
    const ChangeAccountNameRequestResponse* answer = Rename(call, request.name, price);
    player.nameChanged |= !answer->naughtyName.has_value();
    return answer;
}

// Armies

int PowerOf(const MetaDataObject& definitions, const LevelMeta& army) {
    int power = 0;
    for (const Ref<Brindlemark::UnitGroupLevelInfo>& group : army.unitGroupsOnSlide)
        power += UnitGroup(definitions, group->unitType).Cost();
    return power;
}

/// Whether the player has all groups of the army, and each stands somewhere and once.
bool HasUnitsOf(const PlayerResources& resources, const LevelMeta& army) {
    std::set<std::string> used;
    return std::ranges::all_of(
        army.unitGroupsOnSlide, [&](const Ref<Brindlemark::UnitGroupLevelInfo>& group) {
            const std::string id = group->inventoryId;
            const auto unit = std::ranges::find(resources.units, id, &InventoryUnit::inventoryId);
            return unit != resources.units.end() && (*unit)->groupName == group->unitType &&
                   std::isfinite(group->positionX) && std::isfinite(group->positionY) &&
                   used.insert(id).second;
        });
}

const DataObject* SaveArmies(Call& call) {
    const LevelListUpdateData& update = call.Body<LevelListUpdateData>();
    // Ranks can be lost again, the army that they allowed can't.
    const int rank = RankAt(call.Definitions(), call.Player().topRewardMmr);
    const int mostPower = AtClamped(call.Definitions().rankConfigs, rank)->armyPower;
    for (const Ref<LevelMeta>& army : update.levels)
        Demand(PowerOf(call.Definitions(), *army) <= mostPower);
    KeepArmies(call, call.Player().levels, update.levels);
    // Others meet it, so it has to be there.
    const auto isChosen = [&](const LevelMeta* army) { return army->version == update.activeArmy; };
    if (std::ranges::any_of(call.Player().levels, isChosen)) call.Player().activeArmy = update.activeArmy;
    return nullptr;
}

const DataObject* SaveEventArmies(Call& call) {
    KeepArmies(call, call.Player().eventLevels, call.Body<LevelUpdateDataSkirmish>().eventLevels);
    return nullptr;
}

constexpr Route kAccountEndpoints[] = {
    {"/v1/auth/check", &CheckClient},
    {"/v3/auth/check", &CheckClient},
    {"/v1/auth/login", &Login},
    {"/v2/auth/login", &Login},
    {"/v1/player", &ShowPlayer},
    {"/v1/player/backup", &ShowBackup},
    {"/v1/player/restore", &Restore},
    {"/v1/player/profile", &ShowProfile},
    {"/v1/player/updateUI", &ChangeLobby},
    {"/v1/player/updatePortrait", &ChoosePortrait},
    {"/v1/player/updateBanner", &ChooseBanner},
    {"/v1/player/updateTitle", &ChooseTitle},
    {"/v1/player/changeName", &GiveName},
    {"/v1/player/paidChangeName", &ChangeName},
    {"/v1/level/save", &SaveArmies},
    {"/v1/level/event/save", &SaveEventArmies},
    {"/v1/dataGathering/accept", &AcceptTerms},
};

}  // namespace

void KeepArmies(const Call& call, std::vector<Ref<LevelMeta>>& kept,
                const std::vector<Ref<LevelMeta>>& changed) {
    constexpr size_t kMostArmies = 30;
    constexpr size_t kLargestArmy = 64 << 10;  // all of them are written with each request, while others wait
    Demand(changed.size() <= kMostArmies);
    for (const Ref<LevelMeta>& army : changed) {
        Demand(HasUnitsOf(call.Resources(), *army) && army->ToBSON().size() <= kLargestArmy);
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

const std::span<const Route> kAccountRoutes = kAccountEndpoints;

}  // namespace Backend
