#include "data/Player.h"

#include <algorithm>

#include "data/Ads.h"
#include "data/Artifacts.h"
#include "data/Clan.h"
#include "data/Commanders.h"
#include "data/Currencies.h"
#include "data/Definitions.h"
#include "data/Donations.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/ItemTable.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Members.h"
#include "data/News.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/RealTime.h"
#include "data/Saga.h"
#include "data/Season.h"
#include "data/SeasonPath.h"
#include "data/Shop.h"
#include "data/Units.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(PlayerResources, Corbeline::PlayerResources, masteryPoints, eternite, bonusRP, autoRolls,
               premiumRations, rations, energyRations, etherealRations, mana, items, units, tomes, fragments,
               artifactFragments, artifacts, elixirs, skins, banners, brindlemarks, portraits, titles, runes,
               commanders, epochMs)
RECORD_MEMBERS(PlayerData, Corbeline::PlayerData, purchaseData, resources, unlocks, lastSeenNews,
               lastMythicShardRequest, news, ftueList, rank, rankPoints, tutorialCompleted, gachas,
               bannerBgId, portraitId, titleId, titleUpgradeLevel, gachaSlots, goldPoolLeft,
               lastGoldPileClaim, lastBRPoolClaim, lastAutoRollClaim, slidingWinRate, activeArmy,
               bonusRankPointsPool, goldPile, quests, seasonData, levels, eventLevels, adSequence,
               countryCode, pendingIapIds, totalDonations, percentile, saga, playerEnergyModel, questProgress,
               seasonRecord, topSeason, topRewardMmr, seasonPathIndex, claimedSeasonPathRewards,
               previousSeasonRewards, uiLobbyItems, configAdPlacement, playerAdPlacement,
               autoElixirExpiration, configWebshop, playerWheelOfFortune, commanderUnlockRankConfig,
               isArtifactPurchaseTooltipFeatureActive, devAccount, currentTitleRank, previousTitleRank,
               rankTitleId, NotWritten(team), NotWritten(teamData), NotWritten(raidData),
               NotWritten(globalRaidData), NotWritten(activeRaid), NotWritten(activeGRBRaid),
               NotWritten(globalRaidScore), NotWritten(teamInvites), NotWritten(kicked),
               NotWritten(fragmentRequest), NotWritten(donationLimits), NotWritten(realtimeConfig),
               configHash, claimedRankRewards, claimedLeagueRewards, nameChanged, grbTopClan,
               NotWritten(leftBattle))
RECORD_MEMBERS(PlayerProfileData, DataObject, playerId, name, mmr, rank, leaderBoardPos, wins, losses,
               winStreak, bestWinStreak, spinWinRatio, uiState, uiSwitchingConfig, bannerBgId, portraitId,
               titleId, percentile, titleUpgradeLevel, countryCode, locale, lastLogin, lastSpin,
               slidingWinRate, totalDonations, rankTitleId, currentTitleRank, previousTitleRank, socialIds,
               NotWritten(team), seasonRecord, topSeason)
RECORD_MEMBERS(PlayerProfileList, DataObject, data)
RECORD_MEMBERS(BackupProfileData, Corbeline::BackupProfileData, rank)
RECORD_MEMBERS(ChangeAccountNameRequest, DataObject, name, gemPrice)
RECORD_MEMBERS(ChangeAccountNameRequestResponse, DataObject, player, resources, naughtyName)

// --- What the player has

PlayerResources::PlayerResources(const BasicResource& resource) {
    for (const std::string_view key : {RESOURCE_GOLD, RESOURCE_GEM, RESOURCE_ETERNITE, RESOURCE_AUTOROLLS,
                                       RESOURCE_BONUSRP, RESOURCE_MANA}) {
        if (key == resource.name) *FindCurrency(key) = resource.amount;
    }
}

int* PlayerResources::FindCurrency(std::string_view key) {
    const Currency* currency = Brindlemark::FindCurrency(key);
    return currency && currency->amount ? &(this->*currency->amount) : nullptr;
}

RationCounter* PlayerResources::FindRations(std::string_view key) {
    if (key == RESOURCE_RAID_RATION) return rations;
    if (key == RESOURCE_ENERGY_RATION) return energyRations;
    if (key == RESOURCE_ETHEREAL_RATION) return etherealRations;
    return nullptr;
}

int PlayerResources::GetCurrencyAmount(std::string_view key) {
    if (const int* amount = FindCurrency(key)) return *amount;
    RationCounter* counter = FindRations(key);
    return counter ? counter->CurrentAmount() : 0;
}

void PlayerResources::IncrementCurrency(std::string_view key, int amount) {
    if (int* owned = FindCurrency(key)) {
        *owned += amount;
        if (key == RESOURCE_RAID_RATION_PREMIUM)
            *owned = std::clamp(*owned, 0, std::max(GetMaxAmount(key), 0));
    } else if (RationCounter* counter = FindRations(key)) {
        counter->Increment(amount);
    }
}

int PlayerResources::GetMaxAmount(std::string_view key) {
    // Servers leave out the rations that they have no use for.
    const auto limitOf = [](const auto& rations) { return rations ? rations->maxAmount : -1; };
    const Currency* currency = Brindlemark::FindCurrency(key);
    if (currency && currency->most) return GameConfig::m_inventoryConfigData->*currency->most;
    if (key == RESOURCE_RAID_RATION) return limitOf(GameConfig::m_raidRationsConfig);
    if (key == RESOURCE_ENERGY_RATION) return limitOf(GameConfig::m_energyRationsConfig);
    if (key == RESOURCE_ETHEREAL_RATION) return limitOf(GameConfig::m_etherealRationsConfig);
    return -1;
}

int PlayerResources::GetTotalRationAmount() {
    return GetCurrencyAmount(RESOURCE_RAID_RATION) + premiumRations;
}

int PlayerResources::GetTotalEnergyRationAmount() {
    return GetCurrencyAmount(RESOURCE_ENERGY_RATION);
}

using Counts = OrderedMap<std::string, int>;

static int CountOf(const Counts& counts, std::string_view name) {
    const int* count = counts.Find(name);
    return count ? *count : 0;
}

static void Increment(Counts& counts, const std::string& name, int amount) {
    if (counts.Contains(name) || amount > 0) counts.Set(name, std::max(0, CountOf(counts, name) + amount));
}

int PlayerResources::GetFragmentAmount(std::string_view unitGroup) const {
    return CountOf(fragments, unitGroup);
}

int PlayerResources::GetTomeAmount(std::string_view tomeId) const {
    return CountOf(tomes, tomeId);
}

int PlayerResources::GetRuneAmount(std::string_view runeId) const {
    return CountOf(runes, runeId);
}

int PlayerResources::GetArtifactFragmentsOfAColor(std::string_view color) const {
    return CountOf(artifactFragments, color);
}

void PlayerResources::IncrementFragments(const std::string& unitGroup, int amount) {
    Increment(fragments, unitGroup, amount);
}

void PlayerResources::IncrementTomes(const std::string& tomeId, int amount) {
    Increment(tomes, tomeId, amount);
}

static std::vector<PlayerInventoryItem*> ItemsWith(const std::vector<Ref<PlayerInventoryItem>>& items,
                                                   std::string PlayerInventoryItem::* member,
                                                   std::string_view value) {
    std::vector<PlayerInventoryItem*> found;
    for (PlayerInventoryItem* item : items) {
        if (item->*member == value && item->amount > 0) found.push_back(item);
    }
    return found;
}

std::vector<PlayerInventoryItem*> PlayerResources::GetItems(std::string_view itemName) const {
    return ItemsWith(items, &PlayerInventoryItem::name, itemName);
}

std::vector<PlayerInventoryItem*> PlayerResources::GetItemsByCategory(std::string_view categoryName) const {
    return ItemsWith(items, &PlayerInventoryItem::category, categoryName);
}

int PlayerResources::ItemAmountInInventory(std::string_view itemName) const {
    int amount = 0;
    for (const PlayerInventoryItem* item : GetItems(itemName))
        amount += item->amount;
    return amount;
}

std::vector<InventoryUnit*> PlayerResources::GetUnits(std::string_view unitGroup) const {
    std::vector<InventoryUnit*> found;
    for (InventoryUnit* unit : units) {
        if (unit->groupName == unitGroup) found.push_back(unit);
    }
    return found;
}

int PlayerResources::UnitAmountInInventory(std::string_view unitGroup) const {
    return static_cast<int>(GetUnits(unitGroup).size());
}

InventoryTitle* PlayerResources::GetTitleItem(std::string_view name) const {
    const auto title = std::ranges::find(titles, name, [](const auto& owned) { return owned->name; });
    return title == titles.end() ? nullptr : title->Get();
}

CommanderSlotConfig* PlayerResources::GetActiveCommander() const {
    for (CommanderSlotConfig* commander : commanders) {
        if (commander->active && Definitions::GetCommanderMetaData(commander->commanderId)) return commander;
    }
    return nullptr;
}

CommanderSlotConfig* PlayerResources::FindCommander(std::string_view id) const {
    const auto commander = std::ranges::find(commanders, id, &CommanderSlotConfig::commanderId);
    return commander == commanders.end() ? nullptr : commander->Get();
}

auto PlayerResources::Cosmetics() -> const CosmeticNames& {
    if (!m_cosmetics.IsEmpty()) return m_cosmetics;
    for (const ItemKind& kind : ITEM_KINDS) {
        if (!kind.owned) continue;
        const std::vector<std::string>& names = this->*kind.owned;
        m_cosmetics[std::string(kind.name)] = {names.begin(), names.end()};
    }
    for (const InventoryTitle* title : titles)
        m_cosmetics[std::string(ItemKinds::TITLE)].insert(title->name);
    return m_cosmetics;
}

PlayerResources* PlayerResources::GetResourcesBeforePreviousSeasonRewards(const PlayerData& playerData) {
    auto* resources = New<PlayerResources>();
    if (!playerData.previousSeasonRewards) return resources;
    // New counters would first fill up.
    for (RationCounter* rations :
         {resources->FindRations(RESOURCE_ENERGY_RATION), resources->FindRations(RESOURCE_ETHEREAL_RATION)}) {
        rations->HasNewRations();
        rations->amount = 0;
    }
    for (const Ref<ClaimedGachaData>& chest : playerData.previousSeasonRewards->Chests()) {
        for (const GenericItemData* item : chest->addedResources) {
            if (item->category == ItemKinds::RESOURCE)
                resources->IncrementCurrency(item->name, -item->amount);
        }
    }
    return resources;
}

// --- The player

PlayerData* PlayerData::FromPlayerProfileData(const PlayerProfileData& profile) {
    auto* player = New<PlayerData>();
    player->playerId = profile.playerId;
    player->name = profile.name;
    player->rank = profile.rank;
    player->mmr = profile.mmr;
    player->leaderBoardPos = profile.leaderBoardPos;
    player->bannerBgId = profile.bannerBgId;
    player->portraitId = profile.portraitId;
    player->percentile = profile.percentile;
    player->titleUpgradeLevel = profile.titleUpgradeLevel;
    player->titleId = profile.titleId;
    player->countryCode = player->locale = profile.countryCode;
    player->lastLogin = profile.lastLogin;
    player->totalDonations = profile.totalDonations;
    player->slidingWinRate = profile.slidingWinRate;
    player->team = profile.team;
    player->seasonRecord = profile.seasonRecord;
    player->topSeason = profile.topSeason;
    player->wins = profile.wins;
    player->losses = profile.losses;
    player->winStreak = profile.winStreak;
    player->bestWinStreak = profile.bestWinStreak;
    player->spinWinRatio = profile.spinWinRatio;
    player->uiState = profile.uiState;
    *player->uiSwitchingConfig = *profile.uiSwitchingConfig;
    return player;
}

int PlayerData::GetSagaEncounterNumber() const {
    const SagaEncounterConfig* encounter =
        saga ? GameConfig::m_sagaConfig.GetSagaEncounterConfig(saga->Position()) : nullptr;
    return encounter ? encounter->number : 0;
}

static SeasonRecord* BetterResult(SeasonRecord* before, int mmr, int pos) {
    auto* result = New<SeasonRecord>();
    result->mmr = mmr;
    result->pos = pos;
    return result->GetTop(before);
}

void PlayerData::UpdateLocalSeasonRecord(int newMmr, int newPos) {
    seasonRecord = BetterResult(seasonRecord, newMmr, newPos);
}

void PlayerData::UpdateLocalTopSeason(int newMmr, int newPos) {
    topSeason = BetterResult(topSeason, newMmr, newPos);
}

int PlayerData::CalculateTopMmr() const {
    return std::max({topSeason ? topSeason->mmr : -1, seasonRecord ? seasonRecord->mmr : -1, mmr});
}

void PlayerData::UpdateClan(const ClanUpdateDataObject& update) {
    if (!update.clanUpdate || (!update.kicked && !update.newClan)) return;
    // What they have won with their last clan is still to be claimed.
    if (update.raidData ? update.raidData->MayReplace(activeRaid) : activeRaid.empty())
        raidData = update.raidData;
    if (update.kicked) {
        kicked = update.kicked;
        team = nullptr;
        teamData = nullptr;
        return;
    }
    teamData = update.newClan;
    // Without members there is nothing to index: who comes later would be taken for all there are.
    if (!teamData->members.IsNull()) teamData->IndexMembers();
    const PlayerProfileData* self = teamData->FindMember(playerId);
    if (self && self->team) {
        team = self->team->DeepCopy<TeamMembership>();
        return;
    }
    team = New<TeamMembership>();
    team->teamId = teamData->id.Value();
    team->clanTag = teamData->clanTag;
    team->role = TeamRole::Member;
    team->acceptorName = "-";
    team->joinDate = Corbeline::ServerTime::UtcNow();
}

// --- The season's path

void PlayerData::UpdateRankPointsAndSendEventForThat(int points) {
    rankPoints = points;
    EventS::SendEvent(EVENT_SOURCE, RANK_POINTS_CHANGED, points);
}

namespace {

/// Where a player is on the path.
struct PlaceOnPath {
    explicit PlaceOnPath(int rankPoints) {
        const SeasonPath path(*GameConfig::m_seasonConfig);
        step = path.StepAt(rankPoints);
        points = rankPoints - path.StartOf(step);
        // The path's very end is shown as a full step.
        const bool isAtEnd = step == path.StepCount() && points == 0;
        length = isAtEnd ? 0 : path.EndOf(step) - path.StartOf(step);
    }
    float ShareOf(int amount) const {
        return length == 0 ? 0 : static_cast<float>(amount) / static_cast<float>(length);
    }
    int step, points, length;
};

}  // namespace

float PlayerData::GetTotalPercentageProgressionOnRewards(int bonusRP, float& bonusRatio) const {
    const PlaceOnPath place(rankPoints);
    bonusRatio = place.ShareOf(bonusRP);
    return static_cast<float>(place.step) + place.ShareOf(place.points);
}

float PlayerData::GetPercentageProgressToNextSeasonReward(int bonusRP, float& bonusRatio) const {
    const PlaceOnPath place(rankPoints);
    bonusRatio = place.ShareOf(bonusRP);
    return place.length == 0 && place.points == 0 ? 1 : place.ShareOf(place.points);
}

static bool Contains(const std::vector<int>& numbers, int number) {
    return std::ranges::count(numbers, number) > 0;
}

int PlayerData::GetNumberOfUnclaimedSeasonPathRewards() const {
    int unclaimed = 0;
    for (int i = 0; i <= seasonPathIndex; ++i)
        unclaimed += !Contains(claimedSeasonPathRewards, i);
    return unclaimed;
}

int PlayerData::NumberOfUnclaimedOffSeasonRewards(int& firstUnclaimed) const {
    if (claimedSeasonPathRewards.IsNull()) return 0;
    const SeasonPath path(*GameConfig::m_seasonConfig);
    int unclaimed = 0;
    for (int step = path.StepAt(rankPoints) - 1; step >= path.StepCount(); --step) {
        if (Contains(claimedSeasonPathRewards, step)) continue;
        firstUnclaimed = step;
        ++unclaimed;
    }
    return unclaimed;
}

// --- Quests

std::vector<SortableDailyQuestEntry> PlayerData::GetDailyOrWeeklyQuestsThatPlayerCanProgress(
    std::string_view category) const {
    std::vector<SortableDailyQuestEntry> entries;
    const QuestProgressDataObject::Quests& quests = questProgress->QuestsOfType(category);
    for (size_t i = quests.size(); i-- > 0;) {
        const Ref<QuestDataObject>* quest =
            GameConfig::m_dailyAndWeeklyQuestsDictionary.Find(quests[i]->quest);
        if (quest) entries.push_back({*quest, quests[i], static_cast<int>(i), quests[i]->State(**quest)});
    }
    return entries;
}

/// Answers whether one of them can be claimed now.
static bool UpdateQuests(const QuestProgressDataObject::Quests quests,
                         const QuestRealTimeUpdatePackage& update, int targetAmount) {
    const Ref<QuestDataObject>* definition = GameConfig::m_dailyAndWeeklyQuestsDictionary.Find(update.quest);
    bool isCompleted = false;
    for (size_t i = quests.size(); i-- > 0;) {
        DailyWeeklyQuestProgressionStatusDataObject* quest = quests[i];
        if (quest->quest != update.quest) continue;
        const int oldAmount = std::exchange(quest->currentAmount, update.currentAmount);
        auto* event = New<DailyQuestProgressionUpdatedEvent>();
        event->targetAmount = targetAmount;
        event->newProgression = quest;
        EventS::SendEventImmidiately(PlayerData::EVENT_SOURCE, PlayerData::QUEST_PROGRESSED, event);
        if (!definition) continue;
        const int required = (*definition)->requiredAmount;
        if (oldAmount >= required || update.currentAmount < required) continue;
        EventS::SendEventImmidiately(PlayerData::EVENT_SOURCE, PlayerData::QUEST_COMPLETED, event);
        isCompleted = true;
    }
    return isCompleted;
}

bool PlayerData::UpdateDailyWeeklyQuestProgression(const QuestRealTimeUpdatePackage& update,
                                                   int targetAmount) const {
    if (!questProgress || !questProgress->questState) return false;
    const QuestProgressDataObject& quests = *questProgress;
    const PlayerQuestProgressionsDataObject& state = *quests.questState;
    // News of the day before changes nothing today.
    const auto isCurrent = [&](const DateTime& nextReset, int days) {
        return update.ts >= nextReset - TimeSpan::FromSeconds(days * 86400.0);
    };
    bool isCompleted = false;
    if (isCurrent(state.nextDailyReset, 1))
        isCompleted |= UpdateQuests(quests.dailyQuests, update, targetAmount);
    if (isCurrent(state.nextWeeklyReset, 7))
        isCompleted |= UpdateQuests(quests.weeklyQuests, update, targetAmount);
    if (isCurrent(state.nextSeasonalReset, 14))
        isCompleted |= UpdateQuests(quests.seasonalQuests, update, targetAmount);
    return isCompleted;
}

// --- The player as others see them

void PlayerProfileData::SetData(const PlayerData& playerData) {
    playerId = playerData.playerId;
    name = playerData.name;
    mmr = playerData.mmr;
    rank = playerData.rank;
    leaderBoardPos = playerData.leaderBoardPos;
    wins = playerData.wins;
    losses = playerData.losses;
    winStreak = playerData.winStreak;
    bestWinStreak = playerData.bestWinStreak;
    spinWinRatio = playerData.spinWinRatio;
    uiState = playerData.uiState;
    *uiSwitchingConfig = *playerData.uiSwitchingConfig;
    bannerBgId = playerData.bannerBgId;
    portraitId = playerData.portraitId;
    titleId = playerData.titleId;
    percentile = playerData.percentile;
    titleUpgradeLevel = playerData.titleUpgradeLevel;
    countryCode = playerData.countryCode;
    locale = playerData.locale;
    lastLogin = playerData.lastLogin;
    slidingWinRate = playerData.slidingWinRate;
    totalDonations = playerData.totalDonations;
    rankTitleId = playerData.rankTitleId;
    currentTitleRank = playerData.currentTitleRank;
    previousTitleRank = playerData.previousTitleRank;
    team = playerData.team;
    seasonRecord = playerData.seasonRecord;
    topSeason = playerData.topSeason;
}

DateTime PlayerProfileData::LastActivity() const {
    return std::max(lastLogin, lastSpin);
}

SeasonRecord* PlayerProfileData::GetTopSeason() const {
    return seasonRecord ? seasonRecord->GetTop(topSeason) : topSeason.Get();
}

int PlayerProfileData::GetDonationValueInCurrentSeason() const {
    return team ? team->GetDonationValueInCurrentSeason() : 0;
}

BackupProfileData* BackupProfileData::Of(const Data::PlayerData& player) {
    auto* profile = New<BackupProfileData>();
    profile->playerId = player.playerId;
    profile->name = player.name;
    profile->lastLogin = player.lastLogin;
    profile->mmr = player.mmr;
    profile->rank = player.rank;
    profile->resources = player.resources;
    profile->socialIds = player.socialIds;
    profile->isLoading = false;
    return profile;
}

}  // namespace Brindlemark::Data
