#include "data/Ads.h"
#include "data/Events.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "data/Season.h"
#include "net/Net.h"

namespace Brindlemark::Data {
namespace {

using namespace Corbeline;

class RecordRequests : public NetTest {
  protected:
    /// "GET /path?name=value resource<gacha,resource", without what all requests have.
    static std::string Describe(const HttpC* request) {
        std::string address = request->url.substr(Config::m_config->SERVER_BASE.size());
        const size_t time = address.find("?ts=");
        address.erase(time, std::string("?ts=2024-03-05T07:08:09.123Z").size());
        if (time < address.size()) address[time] = '?';
        address = address.substr(
            0, std::min(address.find("&resourceRequestCounter"), address.find("?resourceRequestCounter")));
        return request->methodType + " " + address + " " + request->tag + "<" + Join(request->queueTags, ",");
    }
};

TEST_F(RecordRequests, SayWhatTheServerUnderstands) {
    Config::m_config->SERVER_BASE = "http://127.0.0.1:1";
    auto* player = New<PlayerData>();
    player->bannerBgId = "plain";
    auto* quest = New<PlayerQuestDataObject>("q-1", "Slayer");
    quest->currentAmount = 7;
    const std::pair<HttpC*, const char*> cases[] = {
        {PlayerData::SellFragments("Archers", 3, {Ok()}),
         "GET /v1/fragment/sell?groupName=Archers&amount=3 resource<gacha,resource,ftuestep"},
        {PlayerData::SellTomes("fire_1", 2, {Ok()}),
         "GET /v1/inventory/tome/sell?tomeId=fire_1&amount=2 resource<gacha,resource,ftuestep"},
        {PlayerData::ReplaceTomeRequest("fire_1", "u-1", 2, {Ok()}),
         "GET /v1/inventory/tome/replace?unitId=u-1&slotIdx=2&newTomeId=fire_1 "
         "resource<gacha,resource,ftuestep"},
        {PlayerData::RefundTome("fire_1", "Archers", "u-1", 0, {Ok()}),
         "GET /v1/inventory/tome/refund?tomeId=fire_1&unitName=Archers&unitId=u-1&slotIdx=0 "
         "resource<gacha,resource,ftuestep"},
        {PlayerData::ReplaceRuneRequest("astrid", 1, "might_1", {Ok()}),
         "GET /v1/inventory/rune/replace?commanderId=astrid&slotIdx=1&newRuneId=might_1 "
         "resource<gacha,resource,ftuestep"},
        {PlayerData::SendAutoRollClaim({Ok()}),
         "GET /v1/inventory/claimAutoRoll resource<gacha,resource,ftuestep"},
        {PlayerData::ClaimRankReward(Ok(), 200, 0),
         "GET /v1/inventory/claimRankReward?mmr=200&index=0 resource<gacha,resource"},
        {PlayerData::ClaimRankReward(Ok(), 200, 0, 2),
         "GET /v1/inventory/claimRankReward?mmr=200&index=0&ftueStep=2 resource<gacha,resource"},
        {PlayerData::ClaimSeasonPathReward(Ok(), 4, true),
         "GET /v1/inventory/claimSeasonReward?index=4&premium=true resource<gacha,resource"},
        {PlayerData::SendFtueStepUpdate(12, Ok()), "GET /v2/player/ftue?value=12 ftuestep<ftuestep"},
        {PlayerData::StartGiveGemsFtue(Ok(), 32),
         "GET /v2/player/ftue?value=32 ftuestep<gacha,resource,ftuestep"},
        {player->SendBannerUpdate({Ok()}), "GET /v1/player/updateBanner?id=plain <"},
        {PlayerData::RequestNameChangingAfterAccountCreation(Ok(), 50, "Mira"),
         "POST /v1/player/paidChangeName <"},
        {quest->ClaimTierReward(1, Ok(), "Slayer"),
         "GET /v1/inventory/claimQuest?tier=1&name=Slayer resource<resource"},
        {quest->UpdateQuest(Ok(), "Slayer"), "GET /v1/quest?questName=Slayer&amount=7 <"},
        {ClaimSeasonRewardDataObject::Send(3, Ok()), "GET /v1/inventory/claimSeasonReward?rewardIndex=3 <"},
        {SkirmishEventDataObject::UnlockDay(2, Ok()),
         "GET /v1/skirmish/unlock?day=2 resource<resource,skirmish"},
        {SkirmishMatchDataObject::GetSkirmish(2, *New<EventLevelUpdateData>(), Ok()),
         "POST /v2/skirmish/challenge?day=2 resource<raid,gacha,resource"},
        {SkirmishMatchDataObject::Complete(2, 40, Ok()),
         "GET /v1/skirmish/complete?day=2&enemiesKilled=40 skirmish<resource,skirmish"},
        {AdSequenceDataObject::AdWatched({}, "main_screen", "rewarded_video"),
         "GET /v1/ads/adWatched?source=main_screen&adType=rewarded_video resource<gacha,resource,ftuestep"},
        {PlayerProfileData::GetManyFromServer({"p-1", "p-2"}, {}),
         "GET /v1/team/getProfiles?playerIds=p-1,p-2 <"},
    };
    for (const auto& [request, description] : cases)
        EXPECT_EQ(Describe(request), description);
}

TEST_F(RecordRequests, GatherWhatPlayersDoWithTheirUnits) {
    TestServer server([](const TestRequest& request) { return Signed(request, {}); });
    UseServer(server);
    PlayerData::UpgradeItemByIndex("u-1", 5);
    PlayerData::DeployUnit("u-2", "Archers", 12);
    PlayerData::CraftRune("might_1", 3, "might_2");
    PlayerData::ResetTalentTree("astrid");
    EXPECT_TRUE(StepUntil([&] { return server.Requests().size() == 2 && HttpS::LiveComponents().empty(); }));
    std::string operations;
    for (const TestRequest& request : server.Requests()) {
        const Document bundle = ReadBson(AsBytes(request.body)).value();
        for (const Document& operation : bundle["operations"].AsArray())
            operations += WriteJson(operation) + "\n";
    }
    EXPECT_EQ(
        ReplaceAll(ReplaceAll(operations, " ", ""), "\n", ""),
        R"({"operation":"/v1/unit/upgrade","id":"u-1","newLevel":5})"
        R"({"operation":"/v1/unit/deploy/ftue","id":"u-2","groupName":"Archers","ftueStep":12})"
        R"({"operation":"/v1/inventory/rune/craft","baseRuneId":"might_1","amount":3,"upgradeResult":"might_2"})"
        R"({"operation":"/v1/inventory/talent/reset","commanderId":"astrid"})");
}

TEST_F(RecordRequests, ReadTheAnswer) {
    const Bytes meta = DataObject::FromJSON<MetaDataObject>(R"({"wagonSkipPricePerHour": 2.5})")->ToBSON();
    const Bytes profiles = WriteBson({{"data", Document::Array{{{"name", "Ada"}}, {{"name", "Bo"}}}}});
    TestServer server([&](const TestRequest& request) {
        const Bytes& body = request.target.starts_with("/v1/meta") ? meta : profiles;
        return Signed(request, std::string(body.begin(), body.end()));
    });
    UseServer(server);

    struct Keeper : Object {
        void OnMeta(MetaDataObject* answer) { meta = answer; }
        void OnProfiles(PlayerProfileList* answer) { profiles = answer; }
        Ref<MetaDataObject> meta;
        Ref<PlayerProfileList> profiles;
    };
    const Ref<Keeper> keeper = New<Keeper>();
    const std::string key = HashGenerator::GenerateHash(meta);
    MetaDataObject::GetFromServer({keeper, &Keeper::OnMeta}, key);
    PlayerProfileData::GetManyFromServer({"p-1", "p-2"}, {keeper, &Keeper::OnProfiles});
    ASSERT_TRUE(StepUntil([&] { return keeper->meta && keeper->profiles; }));
    EXPECT_EQ(keeper->meta->checkSum, key);
    EXPECT_EQ(keeper->profiles->data.at(1)->name, "Bo");
    const MetaDataObject* kept = MetaDataObject::Load(key);
    ASSERT_TRUE(kept) << "the next start needs no request";
    EXPECT_EQ(kept->wagonSkipPricePerHour, 2.5);
}

}  // namespace
}  // namespace Brindlemark::Data
