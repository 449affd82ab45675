/*
 * Checks which requests the data types build and what they make of the answers. Some tests only
 * build requests and compare them as text: an HttpC goes through Describe, or its BSON body is
 * turned into JSON, and no answer is awaited. The others start a TestServer, direct the game to it
 * with UseServer, make their calls and run StepUntil until callbacks or the list of live HttpS
 * show the end. Then they look at the requests that came or the objects kept. Config is shared by
 * all of them, so each test sets its server before it builds a request.
 */
#include <set>

#include "base/Document.h"
#include "data/Ads.h"
#include "data/ClanChat.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "data/Saga.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "net/Net.h"

namespace Brindlemark::Data {
namespace {

using namespace Corbeline;

// Holds the helpers for tests that only look at a request. A test hands ExpectRequests pairs of a
// request and its expected text, and Describe makes the text to compare.
class RecordRequests : public NetTest {
  protected:
    /// "GET /path?name=value resource<gacha,resource", without what all requests have.
    static std::string Describe(const HttpC* request) {
        // The base is cut off by length, not by comparison, so SERVER_BASE must still be what it
        // was when the request was built; a longer one would eat into the path.
        std::string address = request->url.substr(Config::m_config->SERVER_BASE.size());
        // The time has to be the first parameter. Without "?ts=" the position is npos, and the
        // erase below throws std::out_of_range.
        const size_t time = address.find("?ts=");
        // The time differs on each run, so it is cut by the length of a sample, 28 characters.
        // This holds as long as the format keeps its width.
        address.erase(time, std::string("?ts=2024-03-05T07:08:09.123Z").size());
        // What followed the time began with '&' and now leads the query: "/v1/slot/claim&id=s-1"
        // becomes "/v1/slot/claim?id=s-1". If nothing followed, time equals the size and there is
        // no character to change.
        if (time < address.size()) address[time] = '?';
        // The counter and whatever follows it are dropped, as its value isn't part of what a case
        // describes. It starts with '?' if the line above made it the first parameter, else with
        // '&'. A search without a match gives npos, the largest value, so min takes the one that
        // matched, and with neither the address stays whole.
        address = address.substr(
            0, std::min(address.find("&resourceRequestCounter"), address.find("?resourceRequestCounter")));
        // An empty tag and an empty list leave just "<", as in "GET /v1/shop <". The order of the
        // queue tags counts in the comparison.
        return request->methodType + " " + address + " " + request->tag + "<" +
               ::Join(request->queueTags, ",");
    }

    using Cases = std::initializer_list<std::pair<HttpC*, const char*>>;
    // The requests are built while the braces are evaluated, from the top down, so all of them
    // exist before the first is described.
    static void ExpectRequests(Cases cases) {
        // EXPECT_EQ notes a mismatch and goes on, so one run shows each case that differs.
        for (const auto& [request, description] : cases)
            EXPECT_EQ(Describe(request), description);
    }
};

// Some parameters depend on how a call is made: ClaimRankReward writes ftueStep only in the case
// that passes a fourth argument. GetManyFromServer joins its ids with a bare comma, unlike
// TeamDataObject::GetMany below, which encodes it.
TEST_F(RecordRequests, SayWhatTheServerUnderstands) {
    // The address is only built into the URLs and cut off again by Describe; the test never steps
    // a frame to wait for an answer.
    Config::m_config->SERVER_BASE = "http://127.0.0.1:1";
    auto* player = New<PlayerData>();
    // SendBannerUpdate takes its id from this field, not from an argument.
    player->bannerBgId = "plain";
    auto* quest = New<PlayerQuestDataObject>("q-1", "Slayer");
    // Becomes amount=7 in the case of UpdateQuest. Both quest requests name the quest as "Slayer";
    // "q-1" is in neither address.
    quest->currentAmount = 7;
    ExpectRequests({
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
        {PlayerData::ClaimRankReward({Ok()}, 200, 0),
         "GET /v1/inventory/claimRankReward?mmr=200&index=0 resource<gacha,resource"},
        {PlayerData::ClaimRankReward({Ok()}, 200, 0, 2),
         "GET /v1/inventory/claimRankReward?mmr=200&index=0&ftueStep=2 resource<gacha,resource"},
        {PlayerData::SendFtueStepUpdate(12, Ok()), "GET /v2/player/ftue?value=12 ftuestep<ftuestep"},
        {PlayerData::StartGiveGemsFtue({Ok()}, 32),
         "GET /v2/player/ftue?value=32 ftuestep<gacha,resource,ftuestep"},
        {player->SendBannerUpdate({Ok()}), "GET /v1/player/updateBanner?id=plain look<look"},
        {PlayerData::RequestNameChangingAfterAccountCreation(Ok(), 50, "Mira"),
         "POST /v1/player/paidChangeName <"},
        {quest->ClaimTierReward(1, {Ok()}, "Slayer"),
         "GET /v1/inventory/claimQuest?tier=1&name=Slayer resource<resource"},
        {quest->UpdateQuest(Ok(), "Slayer"), "GET /v1/quest?questName=Slayer&amount=7 <"},
        {ClaimSeasonRewardDataObject::Send(3, {Ok()}), "GET /v1/inventory/claimSeasonReward?rewardIndex=3 <"},
        {SkirmishEventDataObject::UnlockDay(2, {Ok()}),
         "GET /v1/skirmish/unlock?day=2 resource<resource,skirmish"},
        {SkirmishMatchDataObject::GetSkirmish(2, *New<EventLevelUpdateData>(), {Ok()}),
         "POST /v2/skirmish/challenge?day=2 resource<raid,gacha,resource"},
        {SkirmishMatchDataObject::Complete(2, 40, {Ok()}),
         "GET /v1/skirmish/complete?day=2&enemiesKilled=40 skirmish<resource,skirmish"},
        {AdSequenceDataObject::AdWatched({}, "main_screen", "rewarded_video"),
         "GET /v1/ads/adWatched?source=main_screen&adType=rewarded_video resource<gacha,resource,ftuestep"},
        {PlayerProfileData::GetManyFromServer({"p-1", "p-2"}, {}),
         "GET /v1/team/getProfiles?playerIds=p-1,p-2 <"},
    });
}

// LevelList::GetFromServer leaves pageKey out when the key is empty, so one call serves for the
// first page and for a later one. UpgradeItem and PlayerInventoryItem::Upgrade have different
// methods, versions and tags, "resource" and "resources". Only addresses and tags are compared
// here, not the bodies of POST and PUT.
TEST_F(RecordRequests, TellOfAccounts) {
    Config::m_config->SERVER_BASE = "http://127.0.0.1:1";
    auto* account = New<SocialConnectData>();
    // Shows up in the address only for the disconnect, which is a GET; the connect and resolve
    // cases have no parameter for it.
    account->network = "facebook";
    ExpectRequests({
        {PlayerData::GetFromServer({Ok()}), "GET /v1/player resource<gacha,resource,ftuestep"},
        {New<PlayerData>()->SendToServer({Ok()}), "PUT /v1/player <"},
        {PlayerData::ChangeName("Mira", {Ok()}), "PUT /v1/player/changeName <"},
        {PlayerData::SendDataGathering({Ok()}), "GET /v1/dataGathering/accept <"},
        {PlayerData::UpgradeItem("key", 3, {Ok()}),
         "GET /v2/inventory/upgrade?name=key&level=3 resource<resource"},
        {New<PlayerInventoryItem>()->Upgrade(Ok()), "POST /v1/inventory/upgrade resources<resources"},
        {New<MessageData>()->SetRead({Ok()}), "POST /v1/message <"},
        {PlayerProfileData::GetFromServer("p-1", {Ok()}), "GET /v1/player/profile?id=p-1 <"},
        {account->SendConnectToServer({Ok()}), "PUT /v1/player/social <"},
        {account->SendResolveToServer({Ok()}), "POST /v1/player/social <"},
        {account->SendDisconnectToServer({Ok()}), "GET /v1/player/social/disconnect?network=facebook <"},
        {New<PushTokenData>()->UpdateToken({Ok()}), "POST /v1/player/pushToken <"},
        {New<PushTokenData>()->RemoveToken({Ok()}), "POST /v1/player/removePushToken <"},
        {LevelList::GetFromServer(20, "", {Ok()}), "GET /v1/level/list?limit=20 <"},
        {LevelList::GetFromServer(20, "next", {Ok()}), "GET /v1/level/list?limit=20&pageKey=next <"},
        {LevelList::GetByPlayerIdFromServer("p-1", {Ok()}), "GET /v1/level/player?playerId=p-1 <"},
        {New<ProgressionNode>()->SendToServer({Ok()}), "PUT /v1/progression <"},
    });
}

/// The server takes the same bytes for a repetition, and would give both the same new player.
TEST_F(RecordRequests, DifferForTwoLoginsInTheSameMoment) {
    Config::m_config->SERVER_BASE = "http://127.0.0.1:1";
    // Gives the query after the time. With the whole URL the test would pass as soon as the clock
    // moved between the two calls.
    const auto withoutTime = [this] {
        const std::string url = New<LoginData>()->SendToServer({Ok()})->url;
        // The time comes first, so the first '&' ends it. Without an '&', substr would throw on
        // npos; min turns that into the size, and the text is empty.
        return url.substr(std::min(url.find('&'), url.size()));
    };
    // Two empty texts are equal, so a login that sends nothing beyond the time fails here too.
    EXPECT_NE(withoutTime(), withoutTime());
}

// The texts pin how arguments are written: Elder goes out as 20 and CoLeader as 50. The '&' of
// "Night & Day" is encoded, since a bare one would start a new parameter. FindTeam adds limit=50
// by itself, and Donate leaves the group name out of the address.
TEST_F(RecordRequests, AskForClansAndWhatIsInThem) {
    Config::m_config->SERVER_BASE = "http://127.0.0.1:1";
    using Application = TeamApplicationDataObject;
    using Invitation = TeamInviteDataObject;
    // The same invitation is passed twice below and its id is sent twice, so duplicates are not
    // dropped.
    const Ref<Invitation> invitation = New<Invitation>();
    ExpectRequests({
        {TeamDataObject::GetRecommendedTeams({Ok()}), "GET /v1/team/recommended <"},
        {TeamDataObject::GetMany({"a", "b"}, {Ok()}), "GET /v1/team/getMany?teamIds=a%2Cb <"},
        {TeamDataObject::JoinTeam("a", {Ok()}), "GET /v1/team/join?teamId=a <"},
        {TeamDataObject::Promote("p-1", TeamRole::Elder, {Ok()}),
         "GET /v1/team/promote?playerId=p-1&fromRole=20 <"},
        {TeamDataObject::TransferLeadership("p-1", TeamRole::CoLeader, {Ok()}),
         "GET /v1/team/transferLeadership?playerId=p-1&fromRole=50 <"},
        {TeamDataObject::FindTeam("Night & Day", {Ok()}),
         "GET /v1/team/find?query=Night%20%26%20Day&limit=50 <"},
        {TeamSearchDataObject::SearchTeamByTag("ab12cd", {Ok()}), "GET /v1/team/searchByTag?query=ab12cd <"},
        {Application::AcceptApplication("7", {Ok()}), "GET /v1/team/acceptApplication?applicationId=7 <"},
        {Invitation::Invite("p-1", {Ok()}), "GET /v1/team/invite?playerId=p-1 <"},
        {Invitation::GetInviteDatas({invitation, invitation}, {Ok()}),
         "GET /v1/team/getInviteDatas?inviteIds=000000000000000000000000%2C000000000000000000000000 <"},
        {FragmentRequestDataObject::Request("ArcherGroup", {Ok()}),
         "GET /v1/team/request?unitGroupName=ArcherGroup <"},
        {FragmentDonationDataObject::Donate({"r-1", "ArcherGroup", 3}, {Ok()}),
         "GET /v1/team/donateMany?requestId=r-1&amount=3 resource<gacha,resource"},
    });

    TeamDataObject team;
    TeamSearchDataObject search;
    PlayerSearchDataObject players;
    // The body is BSON, so it is read back and written as JSON to be compared as text. Removing
    // spaces and line breaks makes the layout irrelevant, but it would take them out of values
    // too, so the values here have none. The order of the fields still counts.
    const auto body = [](const HttpC* request) {
        return ReplaceAll(ReplaceAll(WriteJson(ReadBson(request->postData).value()), " ", ""), "\n", "");
    };
    // Fields that nobody has set are not written, so a fresh search sends an empty document.
    EXPECT_EQ(body(search.SearchTeam({Ok()})), "{}");
    EXPECT_EQ(body(players.SearchPlayer({Ok()})), "{}");
    search.text = "Owls";
    // The two enums travel differently: the bucket by its name, the join type as the number 1.
    search.ratingBucket = RatingBucket::mmr1000to1500;
    search.joinType = TeamDataObject::JoinType::Open;
    // Is sent as a boolean under another name: notInClan becomes inClan with the value false.
    players.status = PlayerSearchDataObject::ClanMemberShipStatus::notInClan;
    EXPECT_EQ(body(search.SearchTeam({Ok()})),
              R"({"text":"Owls","ratingBucket":"mmr1000to1500","joinType":1})");
    EXPECT_EQ(body(players.SearchPlayer({Ok()})), R"({"inClan":false})");
    EXPECT_EQ(body(TeamDataObject::Kick("p-1", "Snores.", {Ok()})),
              R"({"reason":"Snores.","playerId":"p-1"})");
    // The name of this team was never set, so the update must not mention one. The rest of the
    // body is not checked.
    const std::string settings = body(TeamSettingsDataObject::UpdateTeamSettings(team, {Ok()}));
    EXPECT_EQ(settings.find("\"name\""), std::string::npos) << "it stays as it is";
}

// An entry of an unknown type must not spoil the rest: of three entries "dance" is left out, and
// the two others keep their order.
TEST_F(RecordRequests, ReadTheChatWithoutWhatThisGameDoesntKnow) {
    // Declared before the server, whose handler refers to it, so it is destroyed after the server.
    const Bytes history = WriteBson({{"data", Document::Array{{{"type", "message"}, {"content", "Hello"}},
                                                              {{"type", "dance"}, {"content", "?"}},
                                                              {{"type", "created"}, {"name", "Ada"}}}}});
    TestServer server([&](const TestRequest& request) {
        return Signed(request, std::string(history.begin(), history.end()));
    });
    UseServer(server);
    // The answer comes in a later frame as a plain pointer; the Ref keeps it for the checks that
    // follow.
    struct Reader : Object {
        void Read(ChatHistory* answer) { history = answer; }
        Ref<ChatHistory> history;
    };
    const Ref<Reader> reader = New<Reader>();
    ChatDataObject::GetMessages({reader, &Reader::Read}, {}, {});
    // ASSERT here and on the next line, because what follows goes through the pointer and the
    // index.
    ASSERT_TRUE(StepUntil([&] { return reader->history; }));
    ASSERT_EQ(reader->history->data.size(), 2u);
    // The third entry has moved up to index 1, and its type "created" has made it a ClanCreated.
    EXPECT_TRUE(dynamic_cast<ClanCreated*>(reader->history->data[1].Get()));
}

// Both start objects share one match, so their texts differ only through the other fields and
// arguments. SendToServer goes to /v2/match for start and to /v7/match/ranked for ranked, while
// AdResultRewardMultiply takes a ranked address even for start.
TEST_F(RecordRequests, AskForBattlesAndTellTheirResults) {
    Config::m_config->SERVER_BASE = "http://127.0.0.1:1";
    auto* start = New<MatchStartDataObject>();
    auto* ranked = New<MatchStartDataObject>();
    start->match = ranked->match = New<MatchDataObject>();
    // Gives autoRoll=true for this object; start, where it is not set, sends autoRoll=false and no
    // currentClientClan.
    ranked->ranked = ranked->m_autoRolling = true;
    ranked->currentClientClan = "c-1";
    // Goes out as region=1, chapter=2 and index=3. StartSagaBattle writes its options after them,
    // including energyUsed=0 and ads=false, which the caller doesn't name.
    const SagaPosition place{1, 2, 3};
    using Saga = SagaMatchStartDataObject;
    ExpectRequests({
        {start->GetRankedMatchmaking(Ok(), true),
         "GET /v6/match/ranked?autoRoll=false resource<gacha,resource,ftuestep"},
        {ranked->GetRankedMatchmaking(Ok(), false),
         "GET /v6/match/ranked?autoRoll=true&currentClientClan=c-1&rollOffer=false "
         "resource<gacha,resource,ftuestep"},
        {MatchStartDataObject::GetHuntMatchmaking({Ok()}, "k", 7, true),
         "GET /v1/hunt/start?contractId=k&huntId=7&autoSpin=true resource<gacha,resource,ftuestep"},
        {MatchStartDataObject::GetFtueMatchmaking(Ok(), 2, 1),
         "GET /v2/match/tutorial?index=2&rank=1 resource<gacha,resource,ftuestep"},
        {start->SendToServer(Ok()), "POST /v2/match resource<All"},
        {ranked->SendToServer(Ok()), "POST /v7/match/ranked resource<All"},
        {MatchStartDataObject::SendToServerFtue(Ok(), 2, 1),
         "GET /v3/match/completeTutorial?index=2&rank=1 resource<All"},
        {start->AdResultRewardMultiply({Ok()}), "POST /v7/match/rankedAdWatch resource<All"},
        {Saga::GetSagaMatchmaking(Ok(), place),
         "GET /v1/saga/getMatch?region=1&chapter=2&index=3 resource<gacha,resource,ftuestep"},
        {Saga::StartSagaBattle(Ok(), place, {.useGems = true, .usedGemIndex = 4}),
         "GET /v1/saga/startMatchWithEnergy?region=1&chapter=2&index=3&energyUsed=0&ads=false&useGems=true"
         "&usedGemIndex=4 resource<gacha,resource,ftuestep"},
        {Saga::SendToServerSaga(Ok(), place, "win", 40),
         "GET /v1/saga/completeMatch?region=1&chapter=2&index=3&matchResult=win&enemiesKilled=40 "
         "resource<All"},
        {New<LevelListUpdateData>()->SendToServer(Ok(), {}),
         "POST /v1/level/save resource<gacha,resource,ftuestep"},
        {New<LevelUpdateDataSkirmish>()->SendToServer(Ok(), {}),
         "POST /v1/level/event/save resource<gacha,resource,ftuestep"},
        {LevelMeta::GetDebugMatch(Ok()), "GET /v1/match/debug <"},
    });
}

TEST_F(RecordRequests, BuyAndOpenChests) {
    Config::m_config->SERVER_BASE = "http://127.0.0.1:1";
    // The part of the shop that holds a product decides the shop parameter: "free" is in wagonShop
    // and gives shop=wagons. "gone" is nowhere in it, yet the request is still built, with
    // shop=none.
    const Ref<ShopData> shop = DataObject::FromJSON<ShopData>(
        R"({"wagonShop": [{"items": [{"identifier": "free", "uiCategory": "dailyWagon"}]}]})");
    auto* slot = New<GachaSlotDataObject>();
    // The four slot calls send this id from the object, while the gems and minutes come from the
    // caller.
    slot->id = "s-1";
    ExpectRequests({
        {ShopData::GetFromServer(Ok(), {}), "GET /v1/shop <"},
        {ShopData::GetSingleTabFromServer(ShopTab::cosmetics, Ok()), "GET /v1/shop/tab?shop=cosmetics <"},
        {ShopData::PurchaseItem("army", {Ok()}),
         "GET /v4/shop/purchase?itemId=army resource<gacha,resource,ftuestep"},
        {ShopData::PurchaseItem("army", {Ok()}, 30),
         "GET /v4/shop/purchase?itemId=army&ftueStep=30 resource<gacha,resource,ftuestep"},
        {shop->OpenDailyWagon("free", {Ok()}),
         "GET /v1/shop/openDailyGacha?shop=wagons&productId=free resource<gacha,resource,ftuestep"},
        {shop->OpenDailyWagon("gone", {Ok()}),
         "GET /v1/shop/openDailyGacha?shop=none&productId=gone resource<gacha,resource,ftuestep"},
        {ShopData::AcceptRequestForReviewReward({Ok()}), "GET /v1/review/accept <"},
        {slot->StartTimer({Ok()}), "GET /v1/slot/start?id=s-1 gacha<gacha,resource"},
        {slot->SkipTimer({Ok()}, 12), "GET /v1/slot/skip?id=s-1&gems=12 gacha<gacha,resource"},
        {slot->AdGachaReduceTimer({Ok()}, 30),
         "GET /v1/slot/update?id=s-1&timerReductionInMins=30 gacha<gacha,resource"},
        {slot->Claim({Ok()}), "GET /v1/slot/claim?id=s-1 gacha<gacha,resource"},
    });
}

TEST_F(RecordRequests, ShowEachOfferOnce) {
    TestServer server([](const TestRequest& request) { return Signed(request, {}); });
    UseServer(server);
    const Ref<ShopData> shop = DataObject::FromJSON<ShopData>(R"({
        "offerShop": [{"displayOrder": 5, "items": [{"identifier": "pass"}]},
                      {"displayOrder": 3, "items": [{"identifier": "army"}]}],
        "offerPopups": {"pass": 2, "army": 7, "gone": 1}})");
    // "coins" is not in offerShop. The 4 is not its rotation number, which is reported as 1 below.
    shop->AddOfferPopUp("coins", 4);
    // The first offer in line is one the shop doesn't have, which gives an item without an
    // identifier rather than the next one known.
    EXPECT_EQ(shop->GetNextPopupItem(false).identifier, "");
    std::string shown;
    for (const Brindlemark::PurchasableItem& item : shop->GetAllOfferPopupsAndSetThemSeen())
        shown += item.identifier + ";";
    // The order fits the displayOrder: first "gone", which has none, then "army" with 3, "coins"
    // with the 4 from above and "pass" with 5. The two unknown ones add only their ";".
    EXPECT_EQ(shown, ";army;;pass;") << "the shop has neither \"gone\" nor \"coins\"";
    EXPECT_EQ(shop->GetNextPopupItem(true).identifier, "");
    // Showing an offer sends a request, so wait until all are done before counting what came.
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    // The order of arrival doesn't matter, so a set is compared. The cut at "&id=" drops the path
    // and the time.
    std::set<std::string> seen;
    for (const TestRequest& request : server.Requests())
        seen.insert(request.target.substr(request.target.find("&id=")));
    // The numbers in offerPopups come back as rotationNumber, such as 7 for "army".
    EXPECT_EQ(seen, (std::set<std::string>{"&id=army&rotationNumber=7", "&id=coins&rotationNumber=1",
                                           "&id=gone&rotationNumber=1", "&id=pass&rotationNumber=2"}));
}

TEST_F(RecordRequests, FetchWhatALevelHolds) {
    TestServer server([](const TestRequest& request) { return Signed(request, "no list"); });
    TestServer files([](const TestRequest&) { return TestAnswer{.body = "army"}; });
    UseServer(server);
    // The content of a level is fetched from this address, not from the game's server. The second
    // server plays that part and answers with bare text that doesn't go through Signed.
    Config::m_config->LEVEL_S3 = files.Address("");
    Config::m_serverUrls = New<Brindlemark::ServerUrls>();
    struct Keeper : Object {
        void OnLevel(LevelData* answer) { level = answer; }
        void OnSlots(GachaSlotList* answer) { slots = answer; }
        Ref<LevelData> level;
        Ref<GachaSlotList> slots;
    };
    const Ref<Keeper> keeper = New<Keeper>();
    auto* army = New<LevelData>();
    army->storageKey = "a-1";
    army->GetFromServerV2({keeper, &Keeper::OnLevel});
    GachaSlotList::Get({keeper, &Keeper::OnSlots});
    ASSERT_TRUE(StepUntil([&] { return keeper->level && keeper->slots; }));
    // The call fills the object it was made on and hands that same object to the callback.
    EXPECT_EQ(keeper->level, army);
    EXPECT_EQ(AsText(*army->data), "army");
    // The storageKey alone is the path of the file.
    EXPECT_TRUE(files.Requests().at(0).target.starts_with("/a-1?ts="));
    EXPECT_TRUE(keeper->slots->data.empty()) << "though the answer was no list";
}

TEST_F(RecordRequests, GatherWhatPlayersDoWithTheirUnits) {
    TestServer server([](const TestRequest& request) { return Signed(request, {}); });
    UseServer(server);
    // The first call leaves at once and the other three gather in a second bundle while it is on
    // its way, which makes two requests for four operations.
    PlayerData::UpgradeItemByIndex("u-1", 5);
    PlayerData::DeployUnit("u-2", "Archers", 12);
    PlayerData::CraftRune("might_1", 3, "might_2");
    PlayerData::ResetTalentTree("astrid");
    // The count shows that the second bundle has come, the empty list that no request is still
    // waiting for its answer.
    EXPECT_TRUE(StepUntil([&] { return server.Requests().size() == 2 && HttpS::LiveComponents().empty(); }));
    std::string operations;
    for (const TestRequest& request : server.Requests()) {
        const Document bundle = ReadBson(AsBytes(request.body)).value();
        // Operations of both bundles go into one text, so the check covers their order and fields
        // but not where the split falls.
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
        // One server answers both calls, told apart by the path; whatever isn't /v1/meta gets the
        // profiles.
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
    // The hash is taken over the very bytes the server sends, so it must match the checkSum of the
    // object made from them.
    const std::string key = HashGenerator::GenerateHash(meta);
    MetaDataObject::GetFromServer({keeper, &Keeper::OnMeta}, key);
    PlayerProfileData::GetManyFromServer({"p-1", "p-2"}, {keeper, &Keeper::OnProfiles});
    ASSERT_TRUE(StepUntil([&] { return keeper->meta && keeper->profiles; }));
    EXPECT_EQ(keeper->meta->checkSum, key);
    EXPECT_EQ(keeper->profiles->data.at(1)->name, "Bo");
    // Loads by the same key what GetFromServer has stored on the way.
    const MetaDataObject* kept = MetaDataObject::Load(key);
    ASSERT_TRUE(kept) << "the next start needs no request";
    // 2.5 has an exact binary form, so comparing with == is sound.
    EXPECT_EQ(kept->wagonSkipPricePerHour, 2.5);
}

}  // namespace
}  // namespace Brindlemark::Data
