#include "data/Definitions.h"

#include "data/Abilities.h"
#include "data/Ads.h"
#include "data/Artifacts.h"
#include "data/Clan.h"
#include "data/Commanders.h"
#include "data/Config.h"
#include "data/Cosmetics.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/HashGenerator.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "support/GameRules.h"
#include "support/LogReader.h"

namespace Brindlemark::Data {
namespace {

TEST(Definitions, ApplyEffectsInTheirOrder) {
    GameRules rules;
    const MetaDataObject* meta = GameRules::Set(R"({
        "effects": [{"effectID": "hit", "effectType": "DamageInAreaOfEffect"},
                    {"effectID": "aim", "effectType": "TargetCircleEffect"},
                    {"effectID": "buff", "effectType": "ApplyBuff"},
                    {"effectID": "first", "effectType": "DestroyUnit", "values": {"sortOrder": "5"}},
                    {"effectID": "odd", "effectType": "DestroyUnit", "values": {"sortOrder": "soon"}}],
        "abilities": [{"name": "a", "effectIds": ["odd", "hit", "buff", "aim", "first"]}],
        "buffs": [{"name": "b", "onTickEffectIds": ["hit", "aim"], "onRemoveEffectIds": ["hit", "unknown"]}],
        "projectiles": [{"name": "p", "effectIds": ["buff", "aim"]}]})");
    using Ids = std::vector<std::string>;
    EXPECT_EQ(meta->abilities[0]->effectIds, (Ids{"first", "aim", "buff", "hit", "odd"}));
    EXPECT_EQ(meta->buffs[0]->onTickEffectIds, (Ids{"aim", "hit"}));
    EXPECT_EQ(meta->buffs[0]->onRemoveEffectIds, (Ids{"unknown", "hit"}));
    EXPECT_EQ(meta->projectiles[0]->effectIds, (Ids{"aim", "buff"}));
}

TEST(Definitions, StayUntilANewerOneComes) {
    GameRules rules;
    GameRules::Set(R"({"units": [{"name": "SpearmanUnit", "defaultSkin": "spear"}],
                       "skins": [{"skinID": "spear", "isLive": true, "assetName": "old"}, {"skinID": "hidden"}]})");
    GameRules::Set(R"({"skins": [{"skinID": "spear", "isLive": true, "assetName": "new"}]})");
    EXPECT_EQ(Definitions::GetSkin("spear")->assetName, "new");
    EXPECT_EQ(Definitions::GetSkin("hidden")->assetName, "new") << "for want of another";
    EXPECT_TRUE(Definitions::GetUnit("SpearmanUnit"));
    EXPECT_FALSE(Definitions::GetDefaultSkinData("ArcherUnit"));
}

/// The ids of definitions between blanks.
template <class T>
std::string Ids(const std::vector<T*>& definitions, std::string T::* id) {
    std::string ids;
    for (const T* definition : definitions)
        ids += (*definition).*id + " ";
    return ids;
}

TEST(Definitions, OfUnknownTomesShowAsAFault) {
    GameRules rules;
    LogReader log;
    GameRules::Set(
        R"({"tomes": [{"tomeId": "slash", "isLive": true, "family": "cuts"}, {"tomeId": "gone"}]})");
    EXPECT_EQ(Definitions::GetTome("slash")->family, "cuts");
    EXPECT_EQ(Definitions::GetAmountOfTomesInThisFamily("cuts"), 1);
    EXPECT_EQ(log.Text(), "");
    const TomeDataObject *fault = Definitions::GetTome("gone"), *other = Definitions::GetTome("gone");
    EXPECT_NE(log.Text().find("Could not find TomeData for tome ID gone"), std::string::npos) << log.Text();
    EXPECT_NE(fault, other);
    EXPECT_EQ(fault->tomeId, "error");
    EXPECT_TRUE(fault->isLive && fault->effects.empty());
    EXPECT_FALSE(Definitions::FindTome("gone"));
}

TEST(Definitions, OfPowersAreThoseOfTheSeason) {
    GameRules rules;
    GameRules::Set(R"({"seasonData": {"powers": ["frost", "fire"]}})");
    GameRules::Set(R"({"seasonData": {"powers": ["frost"]}})");
    GameRules::Set(R"({"seasonData": {}})");
    EXPECT_TRUE(Definitions::IsThisSeasonalPowerAvailableThisSeason("frost"));
    EXPECT_FALSE(Definitions::IsThisSeasonalPowerAvailableThisSeason("fire"));
}

TEST(Definitions, OfLooksHaveSomethingForEverybody) {
    GameRules rules;
    EXPECT_FALSE(Definitions::GetBanner("red") || Definitions::GetTitle("sir") ||
                 Definitions::GetPortrait("owl"));
    GameRules::Set(R"({
        "skins": [{"skinID": "a", "isLive": true, "assetName": "bear-red"}, {"skinID": "b"},
                  {"skinID": "c", "isLive": true, "values": {"hide": "TRUE"}},
                  {"skinID": "d", "isLive": true, "values": {"hide": "maybe"}}],
        "banners": [{"bannerId": "plank-banner"}, {"bannerId": "red"}], "titles": [{"titleId": "default"}],
        "portraits": [{"portraitId": "profileKnight", "uiAssetName": "Knight"}]})");
    EXPECT_EQ(Ids(Definitions::GetSkins({"d", "c", "b", "a", "x"}), &SkinDataObject::skinID), "d a ");
    EXPECT_EQ(Definitions::GetSkin("a")->spineAssetName, "bear");
    EXPECT_EQ(Definitions::GetBanner("red")->bannerId, "red");
    EXPECT_EQ(Definitions::GetBanner("")->bannerId, "plank-banner");
    EXPECT_FALSE(Definitions::FindBanner(""));
    EXPECT_EQ(Definitions::GetTitle("sir")->titleId, "default");
    EXPECT_EQ(Definitions::FindTitle("FTUE_OPPONENT_TITLE2")->titleText, "ftue_opponent_title_2");
    const PortraitDataObject* opponent = Definitions::GetPortrait("FTUE_OPPONENT_PORTRAIT_ID");
    EXPECT_EQ(opponent->uiAssetName, "ProfileSkullface");
    EXPECT_EQ(Definitions::GetPortrait("FTUE_OPPONENT_PORTRAIT_ID"), opponent);
    EXPECT_EQ(Definitions::GetPortraitAssetName("FTUE_OPPONENT_PORTRAIT_ID"), "Knight");
    EXPECT_EQ(Definitions::GetPortrait("owl")->uiAssetName, "Knight");
}

TEST(Definitions, JoinTheirPoolsOnce) {
    GameRules rules;
    for (int i = 0; i < 2; ++i) {
        GameRules::Set(R"({
            "groups": [{"name": "b", "customPool": ["p", "q", ""]}, {"name": "a", "customPool": ["p"]}, {"customPool": ["p"]}],
            "tomes": [{"tomeId": "t", "isLive": true, "customPool": ["p"]}, {"tomeId": "gone", "customPool": ["p"]}],
            "artifacts": [{"artifactId": "ring", "customPool": ["p"]}],
            "skins": [{"skinID": "s", "isLive": true, "cosmeticPools": ["p"]}, {"skinID": "old", "cosmeticPools": ["p"]}],
            "portraits": [{"portraitId": "owl", "cosmeticPools": ["p"]}],
            "battlefields": [{"name": "bog", "cosmeticPools": ["p"]}]})");
    }
    using Pool = Definitions::Pool;
    EXPECT_EQ(*Definitions::GetUnitPool("p"), (Pool{"b", "a"}));
    EXPECT_EQ(*Definitions::GetUnitPool("q"), Pool{"b"});
    EXPECT_FALSE(Definitions::GetUnitPool("") || Definitions::GetUnitPool("r"));
    EXPECT_EQ(*Definitions::GetPowerstonePool("p"), Pool{"t"});
    EXPECT_EQ(*Definitions::GetArtifactPool("p"), Pool{"ring"});
    EXPECT_EQ(
        *Definitions::GetCosmeticPool("p"),
        (OrderedMap<std::string, Pool>{{"skin", {"s"}}, {"portrait", {"owl"}}, {"brindlemark", {"bog"}}}));
}

TEST(Definitions, OfWhatPlayersCollectAreThoseInTheGame) {
    GameRules rules;
    GameRules::Set(R"({"artifacts": [{"artifactId": "ring"}, {"artifactId": "orb"}]})");
    GameRules::Set(R"({
        "artifacts": [{"artifactId": "orb"}],
        "elixirs": [{"elixirId": "gone"}, {"elixirId": "b", "isLive": true, "values": {"sortOrder": "7"}},
                    {"elixirId": "a", "isLive": true, "sortOrder": 5, "values": {"sortOrder": "first"}}],
        "runes": [{"runeId": "r", "isLive": true}, {"runeId": "s", "isLive": true, "runeFamily": "sample"}],
        "talents": [{"talentId": "t", "isLive": true}, {"talentId": "u"}],
        "commander": [{"commanderId": "c", "isLive": true}, {"commanderId": "d"}],
        "modifiers": [{"effectID": "m", "cooldown": 1}, {"effectID": "m", "cooldown": 2}]})");
    ASSERT_EQ(Definitions::GetArtifacts().size(), 1u);
    EXPECT_TRUE(Definitions::GetArtifactItemMetaData("ring")) << "players may have some";
    EXPECT_EQ(Ids(Definitions::GetRaidConsumables(), &Artifacts::RaidConsumableMetaData::elixirId), "b a ");
    EXPECT_EQ(Definitions::GetRaidConsumableMetaData("b")->sortOrder, 7);
    EXPECT_EQ(Definitions::GetRaidConsumableMetaData("a")->sortOrder, 0);
    EXPECT_EQ(Ids(Definitions::GetRunes(), &RunesDataObject::runeId), "r ");
    EXPECT_TRUE(Definitions::GetRunesMetaData("s"));
    EXPECT_EQ(Ids(Definitions::GetTalents(), &TalentDataObject::talentId), "t ");
    EXPECT_EQ(Ids(Definitions::GetCommanders(), &Artifacts::CommanderMetaData::commanderId), "c ");
    EXPECT_EQ(Definitions::GetRaidModifierMetaData("m")->cooldown, 1);
}

TEST(Definitions, MakeChestsOfRewards) {
    GameRules rules;
    GameRules::Set(R"({"gachas": [{"name": "WagonRank3"}]})");
    EXPECT_TRUE(Definitions::GetGachaByRank(3));
    EXPECT_FALSE(Definitions::GetGachaByRank(4));
    const auto reward = [](const char* category, const char* name, int amount) {
        auto* item = New<GenericItemData>();
        item->category = category;
        item->name = name;
        item->amount = amount;
        return Ref(item);
    };
    const Ref<GenericItemData> slash = reward("tome", "slash", 2), unit = reward("unit", "bear", 5),
                               stab = reward("tome", "stab", 3);
    const struct {
        std::vector<Ref<GenericItemData>> rewards;
        const char* name;
        int amount;
    } cases[] = {{{slash, unit, stab}, "slash", 5}, {{unit, unit, stab}, "bear", 5}};
    for (const auto& [rewards, name, amount] : cases) {
        const GachaConfigDataObject* chest = Definitions::GetGeneratedGachaConfig(rewards);
        ASSERT_EQ(chest->gachaEntries.size(), 1u);
        EXPECT_EQ(chest->gachaEntries[0]->name, name);
        EXPECT_EQ(chest->gachaEntries[0]->amount, amount);
    }
    EXPECT_FALSE(Definitions::GetGeneratedGachaConfig({}));
}

TEST(Definitions, AreReadFromTheDiskOnlyWhenTheServerMeansThem) {
    Corbeline::Config::m_config = New<Corbeline::Configuration>();
    Bytes answer =
        Corbeline::DataObject::FromJSON<MetaDataObject>(R"({"wagonSkipPricePerHour": 2.5})")->ToBSON();
    const std::string key = Corbeline::HashGenerator::GenerateHash(answer);
    MetaDataObject::Save(answer);
    const MetaDataObject* meta = MetaDataObject::Load(key);
    ASSERT_TRUE(meta);
    EXPECT_EQ(meta->wagonSkipPricePerHour, 2.5);
    EXPECT_EQ(meta->checkSum, key);
    EXPECT_FALSE(MetaDataObject::Load("another"));
    answer.back() ^= 1;
    MetaDataObject::Save(answer);
    EXPECT_FALSE(MetaDataObject::Load(key));
    Corbeline::Config::Shutdown();
}

TEST(Tomes, StandInTheOrderOfTheSkillScreens) {
    GameRules rules;
    GameRules::Set(R"({"tomes": [
        {"tomeId": "slash", "isLive": true, "tomeClass": "offensive", "rarity": "bronze"},
        {"tomeId": "Smash", "isLive": true, "tomeClass": "offensive", "rarity": "bronze"},
        {"tomeId": "cleave", "isLive": true, "tomeClass": "offensive", "rarity": "gold"},
        {"tomeId": "shield", "isLive": true, "tomeClass": "defensive", "rarity": "gold", "family": "wood,iron"},
        {"tomeId": "gone", "tomeClass": "offensive"}]})");
    const char* order[] = {"shield", "slash", "Smash", "cleave"};
    for (size_t i = 0; i + 1 < std::size(order); ++i) {
        EXPECT_LT(TomeDataObject::Compare(order[i], 1, order[i + 1], 1), 0) << order[i];
        EXPECT_GT(TomeDataObject::Compare(order[i + 1], 1, order[i], 1), 0) << order[i];
        EXPECT_GT(TomeDataObject::Compare(order[i], 0, order[i + 1], 1), 0) << order[i];
    }
    EXPECT_EQ(TomeDataObject::Compare("gone", 1, "slash", 0), 0);
    EXPECT_TRUE(Definitions::GetTome("shield")->ContainsFamily("iron"));
    EXPECT_FALSE(Definitions::GetTome("shield")->ContainsFamily("wo"));
}

TEST(BattleConfig, LetsHigherRanksFightLonger) {
    const auto timeAt = [](const char* times, int rank) {
        auto* config = Corbeline::DataObject::FromJSON<BattleConfigDataObject>(times);
        return config->GetBerserkingTimeAddByRank(rank);
    };
    const char* times = R"({"berserkingTimeAdd": {"0": 1.5, "1": 3, "3": 9}})";
    EXPECT_EQ(timeAt(times, -1), 1.5);
    EXPECT_EQ(timeAt(times, 1), 3);
    EXPECT_EQ(timeAt(times, 5), 3);
    EXPECT_EQ(timeAt("{}", 2), 10);
}

TEST(Season, KnowsItsPathAndItsEra) {
    GameRules rules;
    GameRules::SetTime("2024-03-17T23:59:00Z");
    auto* season = New<SeasonConfigDataObject>();
    season->rpRequirements = {100, 150, 200};
    season->endTime = GameRules::Time("2024-03-18T00:00:00Z");
    EXPECT_EQ(season->Thresholds(), (std::vector<int>{100, 250, 450}));
    EXPECT_EQ(season->MaxRankPointsNeededToCompletePath(), 450);
    season->seasonNumber = 8;
    EXPECT_EQ(season->SecondsLeftToEraEnd(), 61);
    season->seasonNumber = 5;
    EXPECT_EQ(season->SecondsLeftToEraEnd(), 61 + 3 * SeasonConfigDataObject::SECONDS_IN_A_SEASON);
}

TEST(Skirmish, HasADayForEachChallenge) {
    GameRules rules;
    auto* event = New<SkirmishEventDataObject>();
    event->startTime = GameRules::Time("2024-03-04T00:00:00Z");
    event->dayLengthInMinutes = 1440;
    EXPECT_EQ(event->CurrentDay(), -1);
    event->rewards = {"a", "b", "c"};
    const std::pair<const char*, int> cases[] = {{"2024-03-03T23:00:00Z", -1},
                                                 {"2024-03-05T06:00:00Z", 1},
                                                 {"2024-03-05T23:59:59.900Z", 1},
                                                 {"2024-03-06T00:00:00.100Z", 2},
                                                 {"2024-03-08T00:00:00Z", 3}};
    for (const auto& [now, day] : cases) {
        GameRules::SetTime(now);
        EXPECT_EQ(event->CurrentDay(), day) << now;
    }
    EXPECT_EQ(event->SecondsLeftChallengeToUnlock(5), 0);

    event->endTime = GameRules::Time("2024-03-07T00:00:00Z");
    GameRules::SetTime("2024-03-07T00:00:00.100Z");
    EXPECT_EQ(event->SecondsLeftEvent(), 1) << "rounded up";
    EXPECT_FALSE(event->IsRunning());
}

TEST(Ads, WaitForTheServer) {
    GameRules rules;
    GameRules::Set(R"({"adConfig": {"adCampAdCartResetTimer": 3600}})");
    GameRules::SetTime("2024-03-05T12:00:00Z");
    const Ref<AdSequenceDataObject> sequence = Corbeline::DataObject::FromJSON<AdSequenceDataObject>(R"({
        "intervalSeconds": 60, "lastActivity": "2024-03-05T12:00:00Z", "firstActivity": "2024-03-05T11:00:00Z",
        "rewards": [{"category": "resource", "name": "coins", "amount": 100}, {"amount": 5, "gachaId": "Wagon"}]})");
    EXPECT_EQ(sequence->TimeLeft(), 64);
    EXPECT_EQ(sequence->TimeLeftReset(), 4);
    EXPECT_EQ(sequence->GetActiveReward()->amount, 100);
    sequence->AdvanceIndex();
    EXPECT_EQ(sequence->GetActiveReward()->amount, 1) << "of a chest there is one";
    sequence->AdvanceIndex();
    EXPECT_FALSE(sequence->GetActiveReward());

    auto* limits = New<AdPlacementDataObject>();
    limits->goldCoinsDailyAvailability = 3;
    limits->goldCoinsCoolDownTimer = 10;
    const struct {
        const char* last;
        int index;
        bool canWatch;
    } cases[] = {{"2024-03-05T11:49:00Z", 1, true},
                 {"2024-03-05T11:51:00Z", 1, false},
                 {"2024-03-05T11:00:00Z", 2, false},
                 {"2024-03-04T23:59:00Z", 2, true}};
    for (const auto& [last, index, canWatch] : cases) {
        auto* watched = New<PlayerAdPlacementConfig>();
        watched->lastCoinsClaimed = GameRules::Time(last);
        watched->coinsIndex = index;
        EXPECT_EQ(watched->SecondsToCoinsAd(*limits) == 0, canWatch) << last;
    }
}

TEST(Rewards, OfContractsAreTheFirstCurrencyThatTheyHave) {
    const struct {
        const char *json, *name;
        int amount;
    } cases[] = {
        {R"({"gems": 50, "coins": 10})", "coins", 10}, {R"({"eternite": 5})", "eternite", 5}, {"{}", "", 0}};
    for (const auto& [json, name, amount] : cases) {
        const Ref<ResourceReward> reward = Corbeline::DataObject::FromJSON<ResourceReward>(json);
        EXPECT_EQ(reward->GetRewardAsBasicResource()->name, name);
        EXPECT_EQ(reward->GetRewardAsBasicResource()->amount, amount);
    }
}

TEST(Achievements, AreReportedOnce) {
    auto* achievements = New<AchievementDataObject>();
    achievements->AddAchievementData("a", "id", nullptr, "2");
    achievements->AddAchievementData("a", "id", "other");
    achievements->AddAchievementData("b", "id", "1", "2");
    achievements->AddAchievementData("c", "id");
    EXPECT_EQ(achievements->achievementData,
              (OrderedMap<std::string, std::string>{{"a", "id,2"}, {"b", "id,1,2"}, {"c", "id"}}));
}

TEST(Clans, ComeFromSomewhere) {
    const std::vector<LocationNameAndCode>& countries = TeamLocations::GetCountries();
    ASSERT_EQ(countries.size(), 250u);
    EXPECT_EQ(countries[1].countryCode + " " + countries[1].name + " " + countries[1].sprite,
              "AX Åland Islands 1f1e6-1f1fd");
    EXPECT_EQ(countries.back().countryCode, "XX");
    EXPECT_EQ(TeamLocations::GetEmojiSpriteFromCountryCode("US"), "1f1fa-1f1f8");
    EXPECT_TRUE((TeamJoinRequirement{5, 1000} < 1200));
    EXPECT_TRUE((1000 >= TeamJoinRequirement{5, 1000}));
}

}  // namespace
}  // namespace Brindlemark::Data
