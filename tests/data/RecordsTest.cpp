#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "base/Document.h"
#include "data/Ads.h"
#include "data/Artifacts.h"
#include "data/Clan.h"
#include "data/ClanChat.h"
#include "data/ClientConfig.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Donations.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Metagame.h"
#include "data/News.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/RealTime.h"
#include "data/Saga.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "support/Damage.h"

namespace Brindlemark::Data {
namespace {

struct Kind {
    std::string_view name;
    DataObject* (*make)();
};

template <class... Records>
std::vector<Kind> KindsOf() {
    return {{Records::kTypeName, []() -> DataObject* { return New<Records>(); }}...};
}

std::vector<Kind> AllRecords() {
    return KindsOf<
        SegmentDataObject, UISwitchingConfig, Corbeline::ClientInfoModel, Corbeline::AbTestDataObject,
        Corbeline::LoginData, Corbeline::PlayerInventoryItem, Corbeline::PlayerResources,
        Corbeline::SocialIds, Corbeline::MessageData, Corbeline::PlayerData, Corbeline::PlayerProfileData,
        Corbeline::SocialConnectData, Corbeline::PushTokenData, Corbeline::BackupData,
        Corbeline::BackupProfileData, Corbeline::AdNetworkConfig, Corbeline::FileMetaModel,
        Corbeline::ServerProduct, Corbeline::ClientConfigData, Corbeline::LevelMeta, Corbeline::LevelData,
        Corbeline::LevelList, Corbeline::NodeRoute, Corbeline::ProgressionNode, UnitGroupLevelInfo,
        LevelConsumableSlot, UnitSkill, BossEncounterUnitGroupLevelInfo, LevelMeta, LevelData,
        SkirmishLevelData, PremadeLevelData, RaidBossCreationData, LevelListUpdateData,
        LevelUpdateDataSkirmish, EventLevelUpdateData, FirstMatchMeta, ShopBlock, PurchaseLimitDataObject,
        ShopRotationGemsDeductionConfig, ShopData, ShopConfig, PurchaseDataObject, WheelOfFortuneConfig,
        PlayerWheelOfFortune, WheelOfFortuneResponseDataObject, WebShopItems, WebShopTransaction,
        WebShopDataObject, WebShopConfig, Corbeline::GachaDataObject, GenericItemData, ItemConversionInfo,
        BasicResource, ResourceReward, GachaEntryDataObject, GachaConfigDataObject,
        GlobalGachaConfigDataObject, GachaSlotDataObject, GachaSlotList, GachaSlotUpdateData,
        ClaimedGachaData, ClaimedPlayerGachaData, ClaimedGachaSlotData, UnitParameterDataObject,
        UnitDataObject, UnitGroupDataObject, UnitSetConfigDataObject, UnitUpgradeConfigDataObject,
        UnitBoostingConfig, PlayerUnlocks, EffectDataObject, AbilityDataObject, BuffDataObject,
        ProjectileDataObject, BattleConfigDataObject, SkinDataObject, PortraitDataObject, TitleDataObject,
        BannerDataObject, BattleFieldDataObject, TomeEffectDataObject, TomeDataObject,
        TomeRefundCostDataObject, TomeConfigDataObject, Artifacts::ArtifactPrimaryEffectMetaData,
        Artifacts::ArtifactSecondaryEffectMetaData, Artifacts::ArtifactItemMetaData,
        Artifacts::ArtifactAttunementValues, Artifacts::ArtifactInventoryItem,
        Artifacts::RaidConsumableMetaData, ArtifactMetaGameConfig, ArtifactSlotMetaSetting,
        ArtifactSlotConfig, ArtifactRewardConfig, AttachedRuneConfig, UpgradedTalentsConfig,
        CommanderSlotConfig, Artifacts::CommanderMetaData, EquippedCommanderInfo, CommanderBaseValue,
        CommanderLevelUpConfig, CommanderUnlockRankConfig, CommanderTalentUnlockRequirement,
        CommanderTalentUpgradeBaseValue, CommanderTalentConfig, ResetTokenConfig, CommanderEffectDataObject,
        TalentDataObject, RunesDataObject, InventorySkill, InventoryUnit, InventoryTome, InventoryRune,
        InventoryTitle, PlayerInventoryItem, ItemDataObject, InventoryConfigDataObject, RationsConfig,
        RaidRationsConfig, PlayerRations, EtherealRationsConfig, EtherealRations, EnergyRationsConfig,
        SagaEnergyRations, RankThresholdDataObject, LeaguesThresholdDataObject, LeagueVisualsDataObject,
        League, LeagueConfigDataObject, RankVisualsDataObject, RankConfigDataObject,
        RankMultiplierConfigDataObject, TopFiveRankedRewardConfig, RewardDataObject, ChestTierDataObject,
        SeasonConfigDataObject, EraConfigDataObject, SeasonPassPopupConfig, SeasonChangedDataObject,
        PreviousSeasonRewards, SeasonRecord, PlayerSeasonData, SagaEncounterReward, SagaEncounterConfig,
        SagaEndConfig, SagaProgress, SagaEnergyDataObject, SagaEnergyConfig, AdConfigDataObject,
        AdRewardDataObject, AdSequenceDataObject, AdWatchedResult, AdPlacementDataObject,
        PlayerAdPlacementConfig, AdGachaReduceTimeData, AdResultResponseData, RaidBattleModifierScalingConfig,
        RaidRules, RaidConfig, GlobalRaidConfig, RaidRotationConfig, Raid, RaidModifierData, RaidEncounter,
        RaidEncounterData, RaidEncounterData::RewardData, GlobalRaidEncounterData,
        GlobalRaidEncounterData::RewardData, TeamRaidData, TeamRaidData::ParticipationData, PlayerRaidData,
        PlayerRaidData::ResultsData, RaidData, GlobalRaidData, RaidClaimData, GlobalRaidClaimData, GRBTopClan,
        UnitBossDamageEntry, RaidBattleResultMetrics, RaidBattleResultMessage, RaidBattleRequestResult,
        GlobalRaidBattleRequestResult, RaidBattleResultResponse, GlobalRaidBattleResultResponse,
        GlobalRaidLeaderBoardEntries, RaidLeaderboardEntry, RaidLeaderboard, KickReason, TeamDataObject,
        TeamMembership, TeamConfigDataObject, TeamBanDataObject, TeamCreationDataObject, TeamUpdateDataObject,
        TeamJoinDataObject, ClanUpdateDataObject, TeamApplicationDataObject, TeamInviteDataObject,
        TeamInviteDataObject::InviteDatas, PlayerSearchDataObject, ReportingDataObject, DonationCounter,
        DonationLimits, DonorData, FragmentRequestDataObject, FragmentDonationDataObject, DonationConfig,
        ChatEventDataObject, ChatEntryDataObject, Message, AdminMessage, MemberEvent, ClanCreated, Leave,
        Join, Apply, ApplicationAnswer, ApplicationAccepted, ApplicationDeclined, InvitationAccepted,
        MemberChange, Promoted, Demoted, Kicked, LeadershipChange, FragmentRequest, RaidResult,
        RaidResult::TopDamager, RaidStart, PlayerMmrChange, RaidPlayerUpdate, ClanChange, RemoveMessage,
        FragmentRequestUpdate, QuestDataObject, QuestChestDataObject, QuestChestsConfigDataObject,
        DailyWeeklyQuestProgressionStatusDataObject, PlayerQuestProgressionsDataObject,
        QuestProgressDataObject, ClaimDailyQuestRequestResponse, ClaimDailyQuestRewardChestResponse,
        FetchAllQuestsFromServerAgainResponse, AchievementTierData, AchievementData, PlayerQuestDataObject,
        AchievementDataObject, EventDataObject, EventListDataObject, SkirmishEventDataObject,
        SkirmishUnlockDataObject, SkirmishMatchDataObject, HuntConfig, HuntLogicDataObject,
        HuntContractDataObject, PlayerHuntDataObject, HuntTownDataObject, HuntEventDataObject,
        HuntBattleTriggerDataObject, HuntMatchResultData, HuntScalableResourceReward, HuntTownReward,
        HuntTownRewardConfig, ImageDataObject, LinkDataObject, MessageBlockDataObject, MessageDataObject,
        MessageCenterDataObject, LobbyDataObject, RealtimeConfig, UserChannelMessage,
        QuestRealTimeUpdatePackage, OpponentData, ExhibitionBattleDataObject, ExhibitionRaidBattleDataObject,
        AbilityMetricData, MatchDataObject, MatchStartDataObject, SagaMatchStartDataObject,
        MatchResponseDataObject, SagaMatchResultData, PlayerResourcesDataObject, PlayerResources, PlayerData,
        PlayerProfileData, PlayerProfileList, BackupProfileData, ChangeAccountNameRequest,
        ChangeAccountNameRequestResponse, TranslationConfig, MetaDataObject>();
}

/// None when the document is refused.
DataObject* Read(const Kind& kind, const Bytes& document) {
    DataObject* record = kind.make();
    return record->Read(BsonReader(document)) ? record : nullptr;
}

/// All members of a record as JSON has them, those that are absent or not written too.
Document AllOf(const DataObject& record) {
    return ReadJson(record.ToJSON()).value();
}

/// Where the first lacks something that the second has; "" for nowhere.
std::string FirstDifference(const Document& all, const Document& some) {
    if (some.Kind() == ValueKind::Document) {
        for (const auto& [name, value] : some.AsFields()) {
            const std::string difference = FirstDifference(all[name], value);
            if (!difference.empty()) return name + "." + difference;
        }
        return all.Kind() == ValueKind::Document ? "" : WriteJson(all);
    }
    if (some.Kind() == ValueKind::Array && all.AsArray().size() == some.AsArray().size()) {
        for (size_t i = 0; i < some.AsArray().size(); ++i) {
            const std::string difference = FirstDifference(all.AsArray()[i], some.AsArray()[i]);
            if (!difference.empty()) return std::to_string(i) + "." + difference;
        }
        return "";
    }
    return WriteJson(all) == WriteJson(some) ? "" : WriteJson(all) + " for " + WriteJson(some);
}

/// Finds out by trial what each member takes, and gives each a value that nothing else has.
class Filler {
  public:
    Document Fill(const Kind& kind) {
        Document filled{Document::Fields()};
        const Document members = AllOf(*kind.make());
        for (const auto& [name, value] : members.AsFields()) {
            const Attempt attempt = [&, &name = name](const Document& value) -> std::optional<Document> {
                const DataObject* record = Read(kind, WriteBson(Document{{name, value}}));
                if (!record) return {};
                return AllOf(*record)[name];
            };
            if (const std::optional<Document> found = Find(attempt, 2))
                filled.Set(name, *found);
            else
                unfilled.push_back(name);
            EndFrame();
        }
        return filled;
    }

    std::vector<std::string> unfilled;

  private:
    /// Puts the value into a place and answers what is there then; absent when it was refused.
    using Attempt = std::function<std::optional<Document>(const Document&)>;

    std::optional<Document> Find(const Attempt& attempt, int depth) {
        const int n = ++m_count;
        ObjectId id;
        id.bytes = {1, 2, static_cast<uint8_t>(n >> 8), static_cast<uint8_t>(n)};
        const Document values[] = {n + 0.5,
                                   (int64_t{1} << 40) + n,
                                   n,
                                   "text " + std::to_string(n),
                                   DateTime::FromUnixMilliseconds(1600000000000 + n),
                                   id,
                                   Bytes{1, static_cast<uint8_t>(n >> 8), static_cast<uint8_t>(n)},
                                   true,
                                   false};
        const std::optional<Document> before = attempt(Document(Document::Fields()));
        for (const Document& value : values) {
            const std::optional<Document> taken = attempt(value);
            if (taken && WriteJson(*taken) == WriteJson(value)) return value;
        }
        if (attempt(Document::Array())) return FindArray(attempt, depth);
        return before ? FindDocument(attempt, *before, depth) : std::nullopt;
    }

    std::optional<Document> FindArray(const Attempt& attempt, int depth) {
        const std::optional<Document> item = Find(
            [&](const Document& value) -> std::optional<Document> {
                const std::optional<Document> list = attempt(Document::Array{value});
                if (!list || list->AsArray().empty()) return {};
                return list->AsArray().back();
            },
            depth);
        if (!item) return {};
        return Document(Document::Array{*item});
    }

    /// A record with a value in its first member that takes a simple one, or a map with one entry.
    std::optional<Document> FindDocument(const Attempt& attempt, const Document& empty, int depth) {
        std::vector<std::string> names;
        for (const auto& [name, value] : empty.AsFields())
            names.push_back(name);
        if (names.empty()) names = {"7", "elite"};
        if (depth < 0) return {};
        for (const std::string& name : names) {
            const std::optional<Document> value = Find(
                [&](const Document& value) -> std::optional<Document> {
                    const std::optional<Document> taken = attempt(Document{{name, value}});
                    if (!taken || (*taken)[name].IsNull()) return {};
                    return (*taken)[name];
                },
                depth - 1);
            if (value) return Document{{name, *value}};
        }
        return {};
    }

    int m_count = 0;
};

TEST(Records, KeepEveryMemberAndRefuseDamagedBytes) {
    std::string unfilled;
    Random random(1);
    for (const Kind& kind : AllRecords()) {
        SCOPED_TRACE(kind.name);
        Filler filler;
        const Document filled = filler.Fill(kind);
        for (const std::string& name : filler.unfilled)
            unfilled += std::string(kind.name) + "." + name + " ";

        const DataObject* record = Read(kind, WriteBson(filled));
        ASSERT_TRUE(record);
        EXPECT_EQ(FirstDifference(AllOf(*record), filled), "");
        const Bytes written = record->ToBSON();
        const DataObject* copy = Read(kind, written);
        ASSERT_TRUE(copy);
        EXPECT_EQ(copy->ToBSON(), written);

        for (size_t size = 0; size < written.size(); size += 1 + written.size() / 20)
            EXPECT_FALSE(Read(kind, Bytes(written.begin(), written.begin() + static_cast<ptrdiff_t>(size))));
        for (int i = 0; i < 50; ++i)
            Read(kind, Damaged(written, random));
        EndFrame();
    }
    // Profiles never tell a session, and events say in a field what they are.
    EXPECT_EQ(unfilled,
              "PlayerProfileData.sessionId BackupProfileData.sessionId EventListDataObject.events "
              "SkirmishUnlockDataObject.skirmishEventData BackupProfileData.sessionId ");
}

/// A document as the server sends it, from tests/data/.
Document Sample(const std::string& name) {
    std::ifstream file("tests/data/" + name);
    std::stringstream text;
    text << file.rdbuf();
    return ReadJson(text.str()).value();
}

TEST(Records, TakeAllThatTheServerSends) {
    const Document playerSample = Sample("player.json");
    const PlayerData* player = DataObject::FromBytes<PlayerData>(WriteBson(playerSample));
    ASSERT_TRUE(player);
    EXPECT_EQ(FirstDifference(AllOf(*player), playerSample), "");
    EXPECT_EQ(player->resources->units.at(0)->attachedSkills.At(0)->tomeId, "fire_1");
    EXPECT_EQ(player->levels.at(0)->unitGroupsOnSlide->at(0)->positionX, -2.5f);
    EXPECT_EQ(player->claimedRankRewards.At(1), (std::vector<int>{0, 1}));
    EXPECT_FALSE(player->team || player->raidData || player->previousSeasonRewards);

    const Document metagameSample = Sample("metagame.json");
    const MetaDataObject* metagame = DataObject::FromBytes<MetaDataObject>(WriteBson(metagameSample));
    ASSERT_TRUE(metagame);
    EXPECT_EQ(FirstDifference(AllOf(*metagame), metagameSample), "");
    EXPECT_EQ(metagame->units.at(0)->sortingOrder, 50);
    EXPECT_EQ(metagame->units.at(0)->customRotation, -45);
    EXPECT_EQ(metagame->seasonData->leagueConfig->maxSubstepsCountPerLeague, 5);
    EXPECT_EQ(metagame->commanderTalentConfig->unlockRequirements.At(TalentRarity::basic)->talentPoint, 1);
}

std::string Names(const Document& document) {
    std::string names;
    for (const auto& [name, value] : document.AsFields())
        names += name + " ";
    return names;
}

TEST(Records, WriteOnlyWhatTheServerWants) {
    MatchDataObject* match = New<MatchDataObject>();
    match->opponentArmy = New<LevelMeta>();
    match->id = "abc";
    TeamDataObject* clan = New<TeamDataObject>();
    clan->online = {"p-1"};
    clan->playerIDToPlayerProfileIndex.Edit();
    LevelMeta* army = New<LevelMeta>();
    army->id = "a-1";
    army->storageKey = "key";
    army->slide = "field_city";
    army->unitGroupsOnSlide.Edit();
    army->raidGroupsOnSlide = {New<BossEncounterUnitGroupLevelInfo>()};
    PlayerData* player = New<PlayerData>();
    player->team = New<TeamMembership>();
    const struct {
        const DataObject* record;
        const char* names;
    } cases[] = {
        {match, "id elixirs playerRating playerRank position usedMana enemiesKilled "},
        {clan,
         "bannerID desc joinType location joinReq memberCount mmr raidScore heartsClaimed seasonDonations "},
        {army, "elixirs id version timeStamp storageKey armyPower slide unitGroupsOnSlide artifacts "},
        {New<TeamApplicationDataObject>(), "clanId application "},
        {New<Corbeline::SocialConnectData>(), "actionRequired "},
        {New<EventLevelUpdateData>(), "activeArmy eventLevels "},
    };
    for (const auto& [record, names] : cases)
        EXPECT_EQ(Names(ReadBson(record->ToBSON()).value()), names) << record->TypeName();
    EXPECT_TRUE(ReadBson(player->ToBSON()).value()["team"].IsNull());

    Corbeline::PlayerProfileData* profile = New<Corbeline::PlayerProfileData>();
    profile->sessionId = "secret";
    EXPECT_EQ(ReadBson(profile->ToBSON()).value()["sessionId"], Document(""));
}

TEST(Records, AFieldTellsWhatAMessageIs) {
    const auto classOf = [](const DataObject* record) { return record ? record->TypeName() : "none"; };
    const struct {
        Document type;
        std::string_view event, chat, userChannel;
    } cases[] = {
        {"hunt", "HuntEventDataObject", "none", "none"},
        {"skirmish", "SkirmishEventDataObject", "none", "none"},
        {"grb", "none", "none", "none"},
        {"message", "none", "Message", "none"},
        {"created", "none", "ClanCreated", "none"},
        {"Created", "none", "none", "none"},
        {"raidPlayerUpdate", "none", "RaidPlayerUpdate", "none"},
        {2, "none", "none", "QuestRealTimeUpdatePackage"},
        {"exhibitionBattleRaid", "none", "none", "ExhibitionRaidBattleDataObject"},
        {3, "none", "none", "none"},
        {4, "none", "none", "ClanNews"},
        {nullptr, "none", "none", "none"},
    };
    for (const auto& [type, event, chat, userChannel] : cases) {
        const Bytes bytes = WriteBson({{"type", type}, {"eventType", type}, {"other", "hunt"}});
        EXPECT_EQ(classOf(DataObject::FromBytes<EventDataObject>(bytes)), event) << WriteJson(type);
        EXPECT_EQ(classOf(DataObject::FromBytes<ChatEventDataObject>(bytes)), chat) << WriteJson(type);
        EXPECT_EQ(classOf(DataObject::FromBytes<UserChannelMessage>(bytes)), userChannel) << WriteJson(type);
    }
    EXPECT_FALSE(DataObject::FromBytes<EventDataObject>(WriteBson({{"other", "hunt"}})));
}

}  // namespace
}  // namespace Brindlemark::Data
