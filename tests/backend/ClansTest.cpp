#include <algorithm>
#include <map>
#include <set>

#include "backend/Backend.h"
#include "backend/core/Call.h"
#include "backend/endpoints/Season.h"
#include "data/ClanChat.h"
#include "data/Donations.h"
#include "data/Inventory.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Season.h"
#include "support/KeptAccount.h"

namespace Backend {
namespace {

constexpr int64_t kHourMs = 60 * kMinuteMs;

/// Two players on one server. All else that happens is told in m_log, as "KIND NAMES".
class ClansTest : public BackendTest {
  protected:
    void SetUp() override {
        BackendTest::SetUp();
        m_key.clear();
        Restart();
        Begin("Bela");
        Begin("Ada");
    }

    /// A new player, who is the one who asks from then on.
    Document Begin(const std::string& name) {
        const Document player =
            Ask("/v2/auth/login", {{"playerId", "new"}, {"name", name}, {"locale", "en-US"}});
        m_session = m_sessions[name] = player["sessionId"].AsText();
        m_ids[name] = player["playerId"].AsText();
        return player;
    }
    void As(const std::string& name) { m_session = m_sessions.at(name); }
    /// What the login tells them now.
    Document Again(const std::string& name) {
        As(name);
        const Document player =
            Ask("/v2/auth/login",
                {{"playerId", m_ids[name]}, {"sessionId", m_session}, {"name", name}, {"locale", "en-US"}});
        m_session = m_sessions[name] = player["sessionId"].AsText();
        return player;
    }

    /// Changes what a player has, behind the server's back.
    void Change(const std::string& name, const std::function<void(Brindlemark::Data::PlayerData&)>& change) {
        m_service.reset();
        {
            Realm realm(m_folder);
            realm.Open(m_now);
            change(*realm.Edit<Account>(m_ids.at(name))->player);
            realm.Keep();
        }
        EndFrame();
        Restart();
    }
    void MakeRich(const std::string& name) {
        Change(name, [](Brindlemark::Data::PlayerData& player) {
            player.resources->coins = 5000;
            player.resources->gems = 1000;
            player.rank = 3;
        });
    }

    static Document Settings(const std::string& name = "Night Owls", const std::string& tag = "OWL") {
        return {{"name", name},
                {"clanTag", tag},
                {"joinType", 1},
                {"location", "DE"},
                {"joinReq", 0},
                {"desc", ""},
                {"bannerID", "clan_banner_002"}};
    }
    /// By the player who asks. Answers the clan.
    Document Found(int joinType = 1) {
        Document settings = Settings();
        settings.Set("joinType", joinType);
        return Ask("/v1/team/create", settings)["team"];
    }

    /// "" when that was allowed.
    std::string Refusal(const std::string& path, const Document& body = {}) {
        Ask(path, body);
        return m_error;
    }
    /// All that was said and happened, from the oldest.
    std::vector<Document> History() {
        std::vector<Document> entries = Ask("/v1/team/chat/get")["data"].AsArray();
        std::ranges::reverse(entries);
        return entries;
    }
    std::string Kinds() {
        std::vector<std::string> kinds;
        for (const Document& entry : History())
            kinds.push_back(entry["type"].AsText());
        return Join(kinds, " ");
    }
    static const Document& Find(const Document& list, std::string_view field, const std::string& value) {
        static const Document none;
        for (const Document& item : list.AsArray())
            if (item[field].AsText() == value) return item;
        return none;
    }
    int RoleOf(const Document& members, const std::string& name) {
        return Find(members, "playerId", m_ids.at(name))["team"]["role"].AsInt32();
    }

    std::map<std::string, std::string> m_sessions, m_ids;
};

TEST_F(ClansTest, ArePlacesWherePlayersRiseAndLeave) {
    EXPECT_EQ(Refusal("/v1/team/create", Settings()), "team_info_creationNotEnoughResources");
    MakeRich("Ada");
    const Document clan = Found();
    ASSERT_EQ(m_error, "");
    EXPECT_EQ(clan["memberCount"].AsInt32(), 1);
    EXPECT_EQ(Again("Ada")["resources"]["coins"].AsInt32(), 4000);

    As("Bela");
    const std::string id = "?teamId=" + clan["id"].AsText(), tag = clan["uniqueTag"].AsText();
    EXPECT_EQ(Ask("/v1/team/searchByTag?query=" + ToUpper(tag))["data"][0]["id"], clan["id"]);
    const Document joined = Ask("/v1/team/join" + id)["team"];
    EXPECT_EQ(joined["members"].AsArray().size(), 2u);
    EXPECT_EQ(joined["mmr"].AsInt32(), 180);
    EXPECT_EQ(Refusal("/v1/team/join" + id), "team_error_alreadyInClan");
    const std::string ada = "?playerId=" + m_ids["Ada"], bela = "?playerId=" + m_ids["Bela"];
    EXPECT_EQ(Refusal("/v1/team/promote" + ada + "&fromRole=99"), "team_info_roleTooLow");

    As("Ada");
    EXPECT_EQ(Refusal("/v1/team/promote" + bela + "&fromRole=20"), "team_info_roleNotAsExpected");
    EXPECT_EQ(RoleOf(Ask("/v1/team/promote" + bela + "&fromRole=10")["members"], "Bela"), 20);
    EXPECT_EQ(Refusal("/v1/team/transferLeadership" + bela + "&fromRole=20"),
              "team_info_roleLeaderCanOnlyBeTransferredToCoLeaders");
    EXPECT_EQ(RoleOf(Ask("/v1/team/promote" + bela + "&fromRole=20")["members"], "Bela"), 50);
    EXPECT_EQ(Refusal("/v1/team/promote" + bela + "&fromRole=50"), "team_info_roleChangeFailed");
    EXPECT_EQ(RoleOf(Ask("/v1/team/demote" + bela + "&fromRole=50")["members"], "Bela"), 20);
    Ask("/v1/team/promote" + bela + "&fromRole=20");
    const Document members = Ask("/v1/team/transferLeadership" + bela + "&fromRole=50")["members"];
    EXPECT_EQ(RoleOf(members, "Bela"), 99);
    EXPECT_EQ(RoleOf(members, "Ada"), 50);

    As("Bela");
    const Document kick = {{"playerId", m_ids["Ada"]}, {"reason", "Snores."}};
    EXPECT_EQ(Ask("/v1/team/kick", kick)["members"].AsArray().size(), 1u);
    EXPECT_EQ(Refusal("/v1/team/kick", kick), "team_info_operateFailedTargetNotInClan");
    EXPECT_EQ(Kinds(), "created join promoted promoted demoted promoted leadershipChange kicked");

    // The game of the one who was kicked hears of it when it looks for an opponent.
    As("Ada");
    EXPECT_EQ(Refusal("/v1/team/chat/get"), "team_info_chatFailedNotInClan");
    const Document search = Ask("/v6/match/ranked?rollOffer=false&currentClientClan=" + clan["id"].AsText());
    EXPECT_TRUE(search["clanUpdate"].AsBool());
    EXPECT_EQ(search["kicked"]["kickerName"].AsText(), "Bela");
    EXPECT_EQ(search["kicked"]["reason"].AsText(), "Snores.");
    EXPECT_TRUE(Ask("/v6/match/ranked?rollOffer=false")["clanUpdate"].AsBool())
        << "also when it knows already that the clan is closed to it";
    const Document player = Again("Ada");
    EXPECT_EQ(player["kicked"]["teamName"].AsText(), "Night Owls");
    EXPECT_TRUE(player["team"].IsNull());
    Ask("/v1/team/acknowledgeKick");
    EXPECT_TRUE(Again("Ada")["kicked"].IsNull());
    EXPECT_FALSE(Ask("/v6/match/ranked?rollOffer=false")["clanUpdate"].AsBool());

    As("Bela");
    Ask("/v1/team/leave");
    EXPECT_EQ(Refusal("/v1/team/get" + id), "team_info_teamDoesNotExist") << "nobody is left";
}

TEST_F(ClansTest, HeirsAreTheNextInRole) {
    MakeRich("Ada");
    const std::string id = "?teamId=" + Found()["id"].AsText();
    Begin("Cara");
    Ask("/v1/team/join" + id);
    m_now += 1000;
    As("Bela");
    Ask("/v1/team/join" + id);

    // Two games may say the same in the same moment.
    const Request said = Signed("POST", "/v1/team/chat/send?ts=1", WriteBson({{"message", "Hello!"}}));
    m_session = m_sessions["Ada"];
    const Request again = Signed("POST", "/v1/team/chat/send?ts=1", WriteBson({{"message", "Hello!"}}));
    for (const Request& request : {said, again, said})
        m_service->Handle(request, m_now);
    std::string authors;
    for (const Document& entry : History())
        if (entry["type"].AsText() == "message") authors += entry["name"].AsText() + " ";
    EXPECT_EQ(authors, "Bela Ada ");

    Ask("/v1/team/promote?fromRole=10&playerId=" + m_ids["Bela"]);
    Ask("/v1/team/leave");
    const auto leader = [&] {
        As("Bela");
        const Document members = Ask("/v1/team/members" + id)["members"];
        for (const Document& member : members.AsArray())
            if (member["team"]["role"].AsInt32() == 99) return member["name"].AsText();
        return std::string();
    };
    EXPECT_EQ(leader(), "Bela");
    As("Bela");
    Ask("/v1/team/leave");
    EXPECT_EQ(leader(), "Cara");
}

TEST_F(ClansTest, LetInWhoAppliesOrIsInvited) {
    MakeRich("Ada");
    const std::string clan = Found(2)["id"].AsText();
    As("Bela");
    EXPECT_EQ(Refusal("/v1/team/join?teamId=" + clan), "team_info_joinApplicationIsRequired");
    const Document application = {{"clanId", clan}, {"application", "Let me in!"}};
    const std::string first = Ask("/v1/team/apply", application)["id"].AsText();
    EXPECT_EQ(Refusal("/v1/team/apply", application), "team_info_applicationAlreadyPending");
    EXPECT_EQ(Ask("/v1/team/playerApplications")["data"][0]["id"].AsText(), first);

    As("Ada");
    EXPECT_EQ(Ask("/v1/team/getApplications")["data"][0]["application"].AsText(), "Let me in!");
    Ask("/v1/team/declineApplication?applicationId=" + first);
    EXPECT_EQ(Refusal("/v1/team/acceptApplication?applicationId=" + first),
              "team_info_applicationDoesNotExist");
    As("Bela");
    EXPECT_EQ(Refusal("/v1/team/canApply?clanId=" + clan), "team_info_applicationAlreadyRejected");
    m_now += 49 * kHourMs;
    const std::string second = Ask("/v1/team/apply", application)["id"].AsText();
    As("Ada");
    Ask("/v1/team/acceptApplication?applicationId=" + second);
    EXPECT_EQ(m_error, "");
    As("Bela");
    const Document found = Ask("/v6/match/ranked?rollOffer=false");
    const Document self = Find(found["newClan"]["members"], "playerId", m_ids["Bela"]);
    EXPECT_EQ(self["team"]["acceptorName"].AsText(), "Ada");
    EXPECT_TRUE(Ask("/v6/match/ranked?rollOffer=false&currentClientClan=" + clan)["clanUpdate"].IsNull() ||
                !Ask("/v6/match/ranked?rollOffer=false&currentClientClan=" + clan)["clanUpdate"].AsBool());
    Ask("/v1/team/leave");

    As("Ada");
    Ask("/v1/team/invite?playerId=" + m_ids["Bela"]);
    EXPECT_EQ(Refusal("/v1/team/invite?playerId=" + m_ids["Bela"]),
              "team_info_inviteSendFailedAlreadyPending");
    const Document invitation = Again("Bela")["teamInvites"][0];
    const std::string invite = invitation["_id"].AsObjectId().Text();
    const Document details = Ask("/v1/team/getInviteDatas?inviteIds=" + invite);
    EXPECT_EQ(details["clans"][0]["name"].AsText(), "Night Owls");
    EXPECT_EQ(details["invitors"][0]["name"].AsText(), "Ada");
    EXPECT_EQ(Ask("/v1/team/acceptInvite?inviteId=" + invite)["team"]["id"].AsText(), clan);
    EXPECT_EQ(Refusal("/v1/team/declineInvite?inviteId=" + invite), "team_info_inviteDoesNotExist");
}

TEST_F(ClansTest, DontWaitForApplicantsWhoFoundAnother) {
    MakeRich("Ada");
    const std::string clan = Found(2)["id"].AsText();
    As("Bela");
    Ask("/v1/team/apply", {{"clanId", clan}, {"application", "Let me in!"}});
    MakeRich("Bela");
    Found();
    Ask("/v1/team/leave");
    EXPECT_EQ(Refusal("/v1/team/canApply?clanId=" + clan), "");
    As("Ada");
    EXPECT_EQ(Ask("/v1/team/getApplications")["data"].AsArray().size(), 0u);
    EXPECT_EQ(Kinds(), "created");
}

TEST_F(ClansTest, GiveFragmentsOnceAndWithinLimits) {
    MakeRich("Ada");
    const std::string id = "?teamId=" + Found(3)["id"].AsText();
    const auto setFragments = [&](const std::string& name, int amount) {
        Change(name, [=](Brindlemark::Data::PlayerData& player) {
            player.resources->fragments = {{"ArcherGroup", amount}};
        });
    };
    setFragments("Bela", 9);
    setFragments("Ada", 0);
    As("Ada");
    Ask("/v1/team/invite?playerId=" + m_ids["Bela"]);
    Ask("/v1/team/acceptInvite?inviteId=" + Again("Bela")["teamInvites"][0]["_id"].AsObjectId().Text());
    ASSERT_EQ(m_error, "");

    As("Ada");
    const Document request = Ask("/v1/team/request?unitGroupName=ArcherGroup");
    EXPECT_EQ(request["donationsLeft"].AsInt32(), 20);
    EXPECT_EQ(Refusal("/v1/team/request?unitGroupName=WolfGroup"), "team_unknown_error") << "too soon";
    const std::string give =
        "/v1/team/donateMany?requestId=" + request["_id"].AsObjectId().Text() + "&amount=";
    EXPECT_EQ(Refusal(give + "1"), "team_unknown_error") << "to herself";

    const int64_t epoch = Again("Ada")["resources"]["epochMs"].AsInt64();
    const int coins = Again("Bela")["resources"]["coins"].AsInt32();
    const Document given = Ask(give + "3");
    int64_t toldAt = 0;
    for (const std::string& told :
         m_service->Connections().LastMessages("clan:" + id.substr(id.find('=') + 1)))
        toldAt = std::max(toldAt, ReadJson(told).value()["epochMs"].AsInt64());
    EXPECT_GT(toldAt, epoch) << "or Ada's game would take the gift for one that she has";
    EXPECT_EQ(given["shardsDonated"].AsInt32(), 3);
    EXPECT_EQ(given["request"]["donationsLeft"].AsInt32(), 17);
    EXPECT_EQ(given["resources"]["fragments"]["ArcherGroup"].AsInt32(), 6);
    EXPECT_EQ(given["resources"]["coins"].AsInt32(), coins + 30);
    EXPECT_EQ(given["donationLimits"]["dailyDonations"]["amount"].AsInt32(), 3);
    EXPECT_EQ(Ask(give + "50")["shardsDonated"].AsInt32(), 2) << "five for each request";
    EXPECT_EQ(Refusal(give + "1"), "donate_info_perRequestDonationLimitMet");

    const Document ada = Again("Ada");
    EXPECT_EQ(ada["resources"]["fragments"]["ArcherGroup"].AsInt32(), 5);
    EXPECT_GT(ada["resources"]["epochMs"].AsInt64(), epoch) << "or games would count the gift twice";
    const auto donor = [&](const Document& player) {
        return player["fragmentRequest"]["donors"][m_ids["Bela"]];
    };
    EXPECT_EQ(donor(ada)["acks"].AsInt32(), 0);
    Ask("/v1/team/acknowledgeDonations",
        {{"requestId", request["_id"].AsObjectId().Text()}, {"donors", {{m_ids["Bela"], 70}}}});
    EXPECT_EQ(donor(Again("Ada"))["acks"].AsInt32(), 5);

    m_now += 9 * kHourMs;
    As("Bela");
    EXPECT_EQ(Refusal(give + "1"), "donate_info_requestNotActive");
    EXPECT_EQ(Refusal("/v1/team/donateMany?amount=1&requestId=none"), "donate_info_requestNotFound");
}

TEST_F(ClansTest, GiftsAreNoVisitsOfWhoGetsThem) {
    MakeRich("Ada");
    Change("Bela",
           [](Brindlemark::Data::PlayerData& player) { player.resources->fragments = {{"ArcherGroup", 9}}; });
    As("Ada");
    const std::string clan = Found()["id"].AsText();
    const std::string give = "/v1/team/donateMany?amount=1&requestId=" +
                             Ask("/v1/team/request?unitGroupName=ArcherGroup")["_id"].AsObjectId().Text();
    As("Bela");
    Ask("/v1/team/join?teamId=" + clan);
    const auto lastSeen = [this] { return Ask("/v1/player/profile?id=" + m_ids["Ada"])["lastSpin"]; };
    const Document before = lastSeen();
    m_now += kHourMs;
    EXPECT_EQ(Refusal(give), "");
    EXPECT_EQ(lastSeen(), before);

    // Nor do they hide that the clock was ahead.
    m_now += 5 * kDayMs;
    Again("Ada");
    Ask("/v2/inventory/claimGold?amount=1000000");
    m_now -= 5 * kDayMs;
    As("Bela");
    EXPECT_EQ(Refusal(give), "");
    EXPECT_LE(Again("Ada")["lastGoldPileClaim"].AsInt64(), m_now);
}

TEST_F(ClansTest, TellWhoHasLeftWhenTheyCanAskForFragmentsAgain) {
    MakeRich("Ada");
    Found();
    const Document request = Ask("/v1/team/request?unitGroupName=ArcherGroup");
    Ask("/v1/team/leave");
    const auto end = [](const Document& asked) {
        return asked["reservationEnd"].AsTime().ToUnixMilliseconds();
    };
    EXPECT_EQ(end(Again("Ada")["fragmentRequest"]), end(request));
    m_now = end(request);
    EXPECT_TRUE(Again("Ada")["fragmentRequest"].IsNull());
}

TEST_F(ClansTest, ChatsTellEverybodyInOrder) {
    MakeRich("Ada");
    const std::string clan = Found(3)["id"].AsText();
    Ask("/v1/team/chat/send", {{"message", "  Hello\nthere  "}});
    EXPECT_EQ(History().back()["content"].AsText(), "Hello there");
    EXPECT_EQ(Refusal("/v1/team/chat/send", {{"message", " \n "}}), "team_unknown_error");
    EXPECT_EQ(Refusal("/v1/team/chat/send", {{"message", std::string(181, 'x')}}), "team_unknown_error");
    const std::vector<std::string> told = m_service->Connections().LastMessages("clan:" + clan);
    ASSERT_EQ(told.size(), 2u);
    using Brindlemark::Data::ChatEventDataObject;
    const Ref<ChatEventDataObject> last = DataObject::FromJSON<ChatEventDataObject>(told.back());
    const auto* message = dynamic_cast<const Brindlemark::Data::Message*>(last.Get());
    ASSERT_TRUE(message);
    EXPECT_EQ(message->GetId(), History().back()["_id"].AsObjectId().Text());
    EXPECT_EQ(message->dt.ToUnixMilliseconds(), m_now);

    const std::string report = History().back()["_id"].AsObjectId().Text();
    EXPECT_EQ(Refusal("/v1/report/message", {{"id", report}, {"reason", ""}}), "");
    EXPECT_EQ(Refusal("/v1/report/message", {{"id", report}, {"reason", ""}}),
              "report_info_messageReportAlreadyExists");
    for (int i = 0; i < 250; ++i)
        Ask("/v1/team/chat/send", {{"message", std::to_string(i)}});
    const std::vector<Document> kept = History();
    EXPECT_EQ(kept.size(), 200u);
    EXPECT_EQ(kept.back()["content"].AsText(), "249");
}

TEST_F(ClansTest, ThatHaveEndedFillNobodysInvitations) {
    for (int i = 0; i < 7; ++i, m_now += 1000) {
        MakeRich("Ada");
        As("Ada");
        Found();
        ASSERT_EQ(m_error, "");
        EXPECT_EQ(Refusal("/v1/team/invite?playerId=" + m_ids["Bela"]), "") << i;
        Ask("/v1/team/leave");
    }
}

/// What lives in them when somebody is there.
class LivingClans : public ClansTest {
  protected:
    /// The first recommended clan. Answers its id.
    std::string JoinOne() {
        const Document clans = Ask("/v1/team/recommended")["data"];
        EXPECT_GE(clans.AsArray().size(), 8u);
        for (const Document& clan : clans.AsArray())
            if (clan["joinType"].AsInt32() == 1) {
                Ask("/v1/team/join?teamId=" + clan["id"].AsText());
                return clan["id"].AsText();
            }
        return "";
    }
};

TEST_F(LivingClans, GreetNewcomersAndHelpThem) {
    const std::string clan = JoinOne();
    ASSERT_EQ(m_error, "");
    EXPECT_GE(History().size(), 10u) << "the day before";
    m_now += 60'000;
    Ask("/v1/team/chat/send", {{"message", "Hello!"}});
    m_now += 26'000;
    const Document answer = History().back();
    EXPECT_EQ(answer["type"].AsText(), "message");
    EXPECT_NE(answer["playerId"].AsText(), m_ids["Ada"]);
    EXPECT_NE(answer["content"].AsText().find("Ada"), std::string::npos) << answer["content"].AsText();

    const int before = Again("Ada")["resources"]["fragments"]["ArcherGroup"].AsInt32();
    Ask("/v1/team/request?unitGroupName=ArcherGroup");
    ASSERT_EQ(m_error, "");
    m_now += 3 * kMinuteMs;
    const Document player = Again("Ada");
    const int received = player["resources"]["fragments"]["ArcherGroup"].AsInt32() - before;
    EXPECT_GE(received, 3);
    EXPECT_EQ(player["fragmentRequest"]["donationsLeft"].AsInt32(), 20 - received);
    const std::string request = player["fragmentRequest"]["_id"].AsObjectId().Text();
    int gifts = 0;
    for (const std::string& told : m_service->Connections().LastMessages("clan:" + clan))
        gifts += ReadJson(told).value()["id"].AsText() == request;
    EXPECT_GT(gifts, 0);
    EXPECT_LE(gifts, received / 4) << "of several at once";
}

TEST_F(LivingClans, LetFriendsGiveFirst) {
    const std::string clan = JoinOne();
    As("Bela");
    Ask("/v1/team/join?teamId=" + clan);
    ASSERT_EQ(m_error, "");
    As("Ada");
    Ask("/v1/team/request?unitGroupName=ArcherGroup");
    const auto left = [this] { return Again("Ada")["fragmentRequest"]["donationsLeft"].AsInt32(); };
    m_now += 2 * kMinuteMs;
    EXPECT_EQ(left(), 20);
    m_now += kMinuteMs;
    EXPECT_LT(left(), 15) << "bots give a lot then";
}

TEST_F(LivingClans, SayNothingToWhoHasLeft) {
    const std::string clan = JoinOne();
    As("Bela");
    Ask("/v1/team/join?teamId=" + clan);
    EXPECT_EQ(Refusal("/v1/team/leave"), "");
    As("Ada");
    m_now += kMinuteMs;
    for (const Document& entry : History())
        EXPECT_EQ(entry["content"].AsText().find("Bela"), std::string::npos) << entry["content"].AsText();
}

TEST_F(LivingClans, LiveForDaysWithoutGettingBoring) {
    const std::string clan = JoinOne();
    std::map<std::string, Document> entries;
    std::vector<std::string> lines;
    int hoursWithRequest = 0;
    constexpr int kHours = 72;
    for (int hour = 1; hour <= kHours; ++hour) {
        m_now += kHourMs;
        bool canGive = false;
        for (const Document& entry : History()) {
            const bool isNew = entries.emplace(entry["_id"].AsObjectId().Text(), entry).second;
            if (isNew && entry["type"].AsText() == "message") lines.push_back(entry["content"].AsText());
            if (entry["type"].AsText() != "fragmentRequest" || canGive) continue;
            const std::string give =
                "/v1/team/donateMany?amount=1&requestId=" + entry["_id"].AsObjectId().Text();
            canGive = hour % 3 == 0 ? Refusal(give).empty() : entry["donationsLeft"].AsInt32() > 0;
        }
        hoursWithRequest += canGive;
        int leaders = 0;
        const Document members = Ask("/v1/team/members?teamId=" + clan)["members"];
        for (const Document& member : members.AsArray())
            leaders += member["team"]["role"].AsInt32() == 99;
        ASSERT_EQ(leaders, 1);
    }
    EXPECT_GE(lines.size(), 60u);
    EXPECT_LE(lines.size(), 600u);
    for (size_t i = 0; i < lines.size(); ++i)
        EXPECT_EQ(std::count(lines.begin() + std::max<ptrdiff_t>(0, i - 20), lines.begin() + i, lines[i]), 0)
            << lines[i];
    EXPECT_GE(hoursWithRequest, kHours * 9 / 10);

    // Two servers live the same, and one that nobody asks writes nothing.
    Restart();
    const size_t count = History().size();
    const std::optional<Bytes> before = Engine::Files::Read(m_folder + "/realm.db-wal");
    for (int i = 0; i < 5; ++i)
        m_service->DoWhatIsDue(m_now += 1000);
    EXPECT_EQ(Engine::Files::Read(m_folder + "/realm.db-wal"), before);
    EXPECT_EQ(History().size(), count);
}

TEST_F(LivingClans, TellInOrderWhatHappenedWhileNobodyWasThere) {
    const std::string clan = JoinOne();
    const auto expectOrder = [this] {
        const std::vector<Document> entries = History();
        for (size_t i = 1; i < entries.size(); ++i)
            EXPECT_LE(entries[i - 1]["dt"].AsTime(), entries[i]["dt"].AsTime())
                << entries[i]["type"].AsText();
    };
    Ask("/v1/team/chat/send", {{"message", "Good night!"}});  // will be answered
    m_now += 5 * kDayMs;
    expectOrder();
    Ask("/v1/team/chat/send", {{"message", "Good night!"}});
    m_now += 10 * kHourMs;
    As("Bela");
    Ask("/v1/team/join?teamId=" + clan);
    ASSERT_EQ(m_error, "");
    m_now += kMinuteMs;
    expectOrder();

    // The same when all players had left.
    Ask("/v1/team/chat/send", {{"message", "Shall we go?"}});
    for (const char* player : {"Ada", "Bela"}) {
        As(player);
        EXPECT_EQ(Refusal("/v1/team/leave"), "");
    }
    m_now += 30 * kHourMs;
    Ask("/v1/team/join?teamId=" + clan);
    ASSERT_EQ(m_error, "");
    m_now += 1000;
    expectOrder();
}

TEST_F(LivingClans, KeepTheirRatingOfASeasonWhenMembersLeave) {
    Change("Ada", [](Brindlemark::Data::PlayerData& player) { player.mmr = 9000; });  // less in the next one
    const int season = SeasonAt(m_now);
    m_now = SeasonStart(season + 1) - kMinuteMs;
    const std::string clan = JoinOne();
    const auto rating = [&] {
        const Document board = Ask("/v1/leaderboard/team?seasonNumber=" + std::to_string(season));
        return board["leaderboardMmr"][clan].AsInt32();
    };
    const int atItsEnd = rating();
    m_now += 2 * kDayMs;
    Again("Ada");
    Ask("/v1/team/leave");
    EXPECT_EQ(rating(), atItsEnd);
}

TEST_F(LivingClans, StandOnNoBoardFromBeforeTheirTime) {
    MakeRich("Ada");
    const std::string id = Found()["id"].AsText();
    // A clock that was behind must not make them older.
    m_now -= 40 * kDayMs;
    Again("Ada");
    m_now += 40 * kDayMs;
    Again("Ada");
    for (const int ago : {0, 1, 2}) {
        const Document board =
            Ask("/v1/leaderboard/team?seasonNumber=" + std::to_string(SeasonAt(m_now) - ago));
        EXPECT_EQ(board["leaderboardMmr"][id].AsInt32() > 0, ago == 0) << ago;
    }
}

TEST_F(LivingClans, GrowAroundTheirFounder) {
    MakeRich("Ada");
    const std::string id = "?teamId=" + Found()["id"].AsText();
    const auto count = [&] { return std::ssize(Ask("/v1/team/members" + id)["members"].AsArray()); };
    m_now += kMinuteMs;
    EXPECT_EQ(count(), 2);
    for (int hour = 0; hour < 24; ++hour) {
        m_now += kHourMs;
        int64_t latest = 0;
        const Document members = Ask("/v1/team/members" + id)["members"];
        for (const Document& member : members.AsArray())
            if (member["playerId"].AsText() != m_ids["Ada"])
                latest = std::max(latest, member["lastLogin"].AsTime().ToUnixMilliseconds());
        EXPECT_GT(latest, m_now - 10 * kMinuteMs) << "one of them is there at any hour";
    }
    EXPECT_GE(count(), 6);
    for (int day = 0; day < 7; ++day) {
        m_now += kDayMs;
        count();
    }
    EXPECT_GE(count(), 15);

    // Others apply where that is the way. It is for players to decide.
    As("Bela");
    MakeRich("Bela");
    Found(2);
    m_now += 2 * kMinuteMs;
    const Document application = Ask("/v1/team/getApplications")["data"][0];
    EXPECT_NE(application["application"].AsText(), "");
    EXPECT_EQ(Ask("/v1/team/acceptApplication?applicationId=" + application["id"].AsText())["members"]
                  .AsArray()
                  .size(),
              2u);
}

TEST_F(LivingClans, GoOnWhenTheClockWasAhead) {
    JoinOne();
    m_now += 20 * kDayMs;
    Ask("/v1/team/request?unitGroupName=ArcherGroup");
    Ask("/v1/team/chat/send", {{"message", "Hello!"}});
    m_now -= 20 * kDayMs;
    const size_t count = History().size();
    m_now += 10 * kHourMs;
    EXPECT_GT(History().size(), count + 5);
    EXPECT_EQ(Refusal("/v1/team/request?unitGroupName=ArcherGroup"), "");
}

TEST_F(LivingClans, DecideOverApplications) {
    const Document clans = Ask("/v1/team/search", {{"joinType", 2}})["data"];
    const std::string clan = clans[0]["id"].AsText();
    Ask("/v1/team/apply", {{"clanId", clan}, {"application", "Hello!"}});
    ASSERT_EQ(m_error, "");
    m_now += 70'000;
    EXPECT_EQ(Ask("/v6/match/ranked?rollOffer=false")["newClan"]["id"].AsText(), clan);
}

TEST_F(LivingClans, AreFollowedByManyWhomTheyInviteEachInTheirOwnTime) {
    MakeRich("Ada");
    const std::string clan = Found()["id"].AsText();
    const Document free = Ask("/v1/team/searchPlayer", {{"inClan", false}})["data"];
    std::set<std::string> invited;
    for (const Document& player : free.AsArray())
        if (player["playerId"].AsText() != m_ids["Bela"] && invited.size() < 16) {
            invited.insert(player["playerId"].AsText());
            EXPECT_EQ(Refusal("/v1/team/invite?playerId=" + player["playerId"].AsText()), "");
        }
    m_now += 5 * kMinuteMs;
    std::set<DateTime> arrivals;
    const Document members = Ask("/v1/team/members?teamId=" + clan)["members"];
    for (const Document& member : members.AsArray())
        if (invited.contains(member["playerId"].AsText()))
            arrivals.insert(member["team"]["joinDate"].AsTime());
    EXPECT_GT(arrivals.size(), 1u);
}

TEST_F(LivingClans, PromoteWhoGivesALot) {
    Change("Ada", [](Brindlemark::Data::PlayerData& player) {
        player.resources->fragments = {{"ArcherGroup", 100}};
    });
    const std::string clan = JoinOne();
    int given = 0;
    for (int hour = 0; hour < 48 && given < 30; ++hour) {
        m_now += kHourMs;
        for (const Document& entry : History())
            if (entry["type"].AsText() == "fragmentRequest")
                given += Ask("/v1/team/donateMany?amount=5&requestId=" +
                             entry["_id"].AsObjectId().Text())["shardsDonated"]
                             .AsInt32();
    }
    const auto role = [&] { return RoleOf(Ask("/v1/team/members?teamId=" + clan)["members"], "Ada"); };
    EXPECT_EQ(role(), 10);
    m_now += 10 * kMinuteMs;
    EXPECT_EQ(role(), 20);
}

TEST_F(LivingClans, LoseTheAbsentAndNobodyWithAWrongClock) {
    const std::string clan = JoinOne();
    As("Bela");
    Ask("/v1/team/join?teamId=" + clan);
    for (const int64_t wrongBy : {400 * kDayMs, -800 * kDayMs, 400 * kDayMs}) {
        m_now += wrongBy;
        for (const char* player : {"Ada", "Bela"})
            EXPECT_FALSE(Again(player)["team"].IsNull()) << player << " " << wrongBy / kDayMs;
    }
    for (int day = 0; day < 32; ++day) {
        m_now += kDayMs;
        EXPECT_FALSE(Again("Bela")["team"].IsNull());
    }
    const Document player = Again("Ada");
    EXPECT_TRUE(player["team"].IsNull());
    EXPECT_NE(player["kicked"]["reason"].AsText(), "");
}

TEST_F(ClansTest, RefuseWhatMakesNoSense) {
    MakeRich("Ada");
    MakeRich("Bela");
    const Document clan = Found();
    const auto with = [](const char* field, const Document& value) {
        Document settings = Settings();
        settings.Set(field, value);
        return settings;
    };
    const std::string bela = m_ids["Bela"];
    struct Case {
        const char* path;
        Document body;
        const char* error;
    };
    const auto check = [&](const std::vector<Case>& cases) {
        const auto kept = [&] {
            std::string all;
            for (const char* path :
                 {"/v1/team/chat/get", "/v1/team/playerApplications", "/v1/team/getInvites"})
                all += WriteJson(Ask(path));
            return all + WriteJson(Ask("/v1/team/get?teamId=" + clan["id"].AsText()));
        };
        const std::string before = kept();
        for (const auto& [path, body, error] : cases)
            EXPECT_EQ(Refusal(path, body), error) << path << " " << (body.IsNull() ? "" : WriteJson(body));
        EXPECT_EQ(kept(), before);
    };
    const Document junk = {{"joinType", "x"}, {"ratingBucket", "x"}, {"message", 7}};
    check({
        {"/v1/team/create", Settings(), "team_info_creatorAlreadyInTeam"},
        {"/v1/team/update", with("name", "Owls"), "team_info_badDataClanNameIsTooShort"},
        {"/v1/team/update", with("name", "123456789012345678901"), "team_info_badDataClanNameIsTooLong"},
        {"/v1/team/update", with("name", "Night\nOwls"), "team_unknown_error"},
        {"/v1/team/update", with("clanTag", "O\nL"), "team_unknown_error"},
        {"/v1/team/update", with("clanTag", "O"), "team_info_badDataClanTagIsTooShort"},
        {"/v1/team/update", with("clanTag", "OWLS"), "team_info_badDataClanTagIsTooLong"},
        {"/v1/team/update", with("location", "QQ"), "team_info_creationInvalidLocationCode"},
        {"/v1/team/update", with("desc", std::string(181, 'x')), "team_info_badDataDescriptionIsTooLong"},
        {"/v1/team/update", with("joinType", 5), "team_unknown_error"},
        {"/v1/team/update", with("joinReq", -1), "team_unknown_error"},
        {"/v1/team/update", with("bannerID", "clan_banner_011"), "team_unknown_error"},
        {"/v1/team/update", junk, "team_unknown_error"},
        {"/v1/team/get?teamId=x", {}, "team_info_teamDoesNotExist"},
        {"/v1/team/getMany?teamIds=x,y", {}, "team_info_teamDoesNotExist"},
        {"/v1/team/members", {}, "team_info_teamDoesNotExist"},
        {"/v1/team/join?teamId=x", {}, "team_info_teamDoesNotExist"},
        {"/v1/team/search", junk, "team_unknown_error"},
        {"/v1/team/search", {{"text", " "}}, "team_info_searchQueryEmpty"},
        {"/v1/team/find?query=", {}, "team_info_searchQueryEmpty"},
        {"/v1/team/searchByTag", {}, "team_info_searchQueryEmpty"},
        {"/v1/team/searchPlayer", junk, "team_unknown_error"},
        {"/v1/team/findPlayer", {}, "team_info_searchQueryEmpty"},
        {"/v1/team/searchPlayerByTag", {}, "team_info_searchQueryEmpty"},
        {"/v1/team/promote?playerId=x&fromRole=10", {}, "team_info_operateFailedTargetNotInClan"},
        {"/v1/team/demote?playerId=x&fromRole=ten", {}, "team_info_operateFailedTargetNotInClan"},
        {"/v1/team/transferLeadership", {}, "team_info_operateFailedTargetNotInClan"},
        {"/v1/team/kick", {{"playerId", m_ids["Ada"]}}, "team_info_operateFailedTargetNotInClan"},
        {"/v1/team/apply", {{"clanId", clan["id"]}}, "team_info_applierAlreadyInClan"},
        {"/v1/team/canApply?clanId=x", {}, "team_info_teamDoesNotExist"},
        {"/v1/team/acceptApplication", {}, "team_info_applicationDoesNotExist"},
        {"/v1/team/declineApplication?applicationId=x", {}, "team_info_applicationDoesNotExist"},
        {"/v1/team/invite?playerId=nobody", {}, "team_unknown_error"},
        {"/v1/team/acceptInvite?inviteId=x", {}, "team_info_inviteDoesNotExist"},
        {"/v1/team/declineInvite", {}, "team_info_inviteDoesNotExist"},
        {"/v1/team/request?unitGroupName=x", {}, "team_unknown_error"},
        {"/v1/team/donateMany?requestId=x&amount=1", {}, "donate_info_requestNotFound"},
        {"/v1/team/chat/send", junk, "team_unknown_error"},
        {"/v1/team/chat/getSince", junk, "team_unknown_error"},
        {"/v1/report/clan", {{"id", "x"}}, "team_info_teamDoesNotExist"},
        {"/v1/report/message", {{"id", "x"}}, "team_unknown_error"},
        {"/v1/leaderboard/team?seasonNumber=0", {}, "team_unknown_error"},
        {"/v1/leaderboard/player?seasonNumber=x", {}, "team_unknown_error"},
        {"/v1/leaderboard/raid?seasonNumber=9999", {}, "team_unknown_error"},
    });
    // Who is in no clan can do nothing in one.
    As("Bela");
    for (const char* path : {"/v1/team/promote", "/v1/team/leave", "/v1/team/request", "/v1/team/donateMany",
                             "/v1/team/invite", "/v1/team/acceptApplication"})
        EXPECT_EQ(Refusal(path), "team_info_playerNotInClan") << path;
    for (const char* path : {"/v1/team/create", "/v1/team/update", "/v1/team/kick", "/v1/team/apply",
                             "/v1/team/search", "/v1/team/chat/send", "/v1/report/clan"}) {
        const std::string target = std::string(path) + "?ts=" + std::to_string(m_asked++);
        const Answer answer = m_service->Handle(Signed("POST", target, {1, 2, 3}), m_now);
        EXPECT_TRUE(answer.playError.starts_with("team_")) << path << " " << answer.playError;
    }
}

TEST_F(ClansTest, FindClansAndPlayersByWhatIsKnown) {
    const auto names = [](const Document& list) {
        std::vector<std::string> found;
        for (const Document& item : list.AsArray())
            found.push_back(item["name"].AsText());
        return Join(found, ", ");
    };
    const struct {
        Document filters;
        const char* found;
    } cases[] = {
        {{{"text", "LANTERN"}}, "Lantern Keepers"},
        {{{"text", "ВЕТЕР"}}, "Северный ветер"},
        {{{"memberCountBucket", "full"}}, "Lantern Keepers"},
        {{{"joinType", 4}}, "Quiet Company"},
        {{{"ratingBucket", "mmr1000to1500"}}, "Crown of Embers"},
        {{{"location", "KZ"}}, "Тихая роща"},
        {{{"text", "nobody"}}, ""},
    };
    for (const auto& [filters, found] : cases)
        EXPECT_EQ(names(Ask("/v1/team/search", filters)["data"]), found);
    EXPECT_EQ(names(Ask("/v1/team/searchByTag?query=bof")["data"]), "Brothers of the Ford");
    EXPECT_EQ(names(Ask("/v1/team/findPlayer?query=bela")["data"]), "Bela");
    EXPECT_EQ(names(Ask("/v1/team/searchPlayerByTag?query=" + m_ids["Bela"].substr(0, 6))["data"]), "Bela");
    const Document free = Ask("/v1/team/searchPlayer", {{"inClan", false}, {"ratingBucket", "mmr0to500"}});
    ASSERT_GE(free["data"].AsArray().size(), 10u);
    for (const Document& player : free["data"].AsArray())
        EXPECT_TRUE(player["team"].IsNull() && player["mmr"].AsInt32() < 500);
}

TEST_F(ClansTest, StayAsPlayersHaveSeenThemBeforeTheyJoined) {
    m_now += 4 * kDayMs;  // several would leave that day
    const Document clans = Ask("/v1/team/search", {{"joinType", 1}})["data"];
    int joinedClans = 0;
    for (const Document& clan : clans.AsArray()) {
        const std::string id = "?teamId=" + clan["id"].AsText(), &name = clan["name"].AsText();
        const Document seen = Ask("/v1/team/members" + id)["members"];
        const Document joined = Ask("/v1/team/join" + id)["team"];
        if (!m_error.empty()) continue;  // full, or not for beginners
        ++joinedClans;
        EXPECT_EQ(joined["raidScore"].AsInt32(), clan["raidScore"].AsInt32()) << name;
        std::vector<Document> members = joined["members"].AsArray();
        EXPECT_EQ(members.back()["playerId"].AsText(), m_ids["Ada"]) << name;
        members.pop_back();
        EXPECT_TRUE(members == seen.AsArray()) << "other members, roles, ratings or gifts: " << name;
        // Nor does the chat tell of anybody who came, left or rose.
        std::set<std::string> kinds;
        for (const Document& entry : History())
            kinds.insert(entry["type"].AsText());
        for (const char* kind : {"message", "fragmentRequest", "raidStart", "join"})
            kinds.erase(kind);
        EXPECT_EQ(kinds, std::set<std::string>()) << name;
        Ask("/v1/team/leave");
    }
    EXPECT_GE(joinedClans, 5);
}

TEST_F(ClansTest, BoardsAgreeWithWhatPlayersAreTold) {
    const Document metas = Ask("/v1/leaderboard/metas");
    const int current = metas["teamMetas"].AsArray().back()["seasonNumber"].AsInt32();
    EXPECT_EQ(current - metas["firstPlayerLeaderboardSeason"].AsInt32(), 5);
    for (const int season : {current, current - 1}) {
        const std::string query = "?seasonNumber=" + std::to_string(season);
        const Document players = Ask("/v1/leaderboard/player" + query),
                       clans = Ask("/v1/leaderboard/team" + query);
        EXPECT_EQ(players["players"].AsArray().size(), 100u);
        EXPECT_EQ(players["top5players"][0], players["players"][0]["playerId"]);
        EXPECT_EQ(clans["clans"].AsArray().size(), 16u);
        int last = std::numeric_limits<int>::max();
        for (const Document& clan : clans["clans"].AsArray()) {
            const int rating = clans["leaderboardMmr"][clan["id"].AsText()].AsInt32();
            EXPECT_LE(rating, last);
            last = rating;
        }
        if (season != current) continue;
        for (const Document& player : players["players"].AsArray())
            EXPECT_GE(player["totalDonations"].AsInt32(),
                      player["team"]["seasonDonations"]["value"].AsInt32());
        const Document tenth = players["players"][9];
        const Document profile = Ask("/v1/player/profile?id=" + tenth["playerId"].AsText());
        EXPECT_EQ(profile["leaderBoardPos"].AsInt32(), 10);
        EXPECT_GE(profile["seasonRecord"]["mmr"].AsInt32(), profile["mmr"].AsInt32());
        EXPECT_GE(profile["topSeason"]["mmr"].AsInt32(), profile["seasonRecord"]["mmr"].AsInt32());
    }
}

TEST_F(ClansTest, BoardsKeepHowASeasonEnded) {
    const int season = SeasonAt(m_now);
    m_now = SeasonStart(season + 1) - kHourMs;
    const auto ratings = [&] {
        const std::string query = "?seasonNumber=" + std::to_string(season);
        return WriteJson(Ask("/v1/leaderboard/player" + query)["leaderboardMmr"]) +
               WriteJson(Ask("/v1/leaderboard/team" + query)["leaderboardMmr"]);
    };
    const std::string atItsEnd = ratings();
    for (int week = 0; week < 2; ++week) {
        m_now += 6 * kDayMs;
        EXPECT_EQ(ratings(), atItsEnd);
    }
}

TEST_F(ClansTest, GoOnOnTheirBoardAfterTheClockWasAMonthAhead) {
    MakeRich("Ada");
    const std::string clan = Found(3)["id"].AsText();
    const int season = SeasonAt(m_now);
    // As somebody sees it who isn't in the clan.
    const auto rating = [&] {
        As("Bela");
        const Document board = Ask("/v1/leaderboard/team?seasonNumber=" + std::to_string(season));
        As("Ada");
        return board["leaderboardMmr"][clan].AsInt32();
    };
    const auto rise = [this](int mmr) {
        Change("Ada", [mmr](Brindlemark::Data::PlayerData& player) { player.mmr = mmr; });
    };
    rise(1000);
    Again("Ada");
    m_now += 30 * kDayMs;
    Ask("/v1/team/chat/get");
    m_now -= 30 * kDayMs;
    rise(1500);
    EXPECT_EQ(rating(), 1500);
    Ask("/v1/team/chat/get");
    m_now = SeasonStart(season + 1) + kHourMs;
    Ask("/v1/team/chat/get");
    rise(500);
    EXPECT_EQ(rating(), 1500);
}

TEST_F(ClansTest, KeepTheirScoresOnBoardsWhenSomebodyJoins) {
    Change("Ada", [](Brindlemark::Data::PlayerData& player) { player.mmr = 5000; });
    // The season's first raid has just ended.
    m_now = SeasonStart(SeasonAt(m_now) + 1) + 2 * kDayMs;
    const auto boards = [&] {
        std::map<std::string, std::vector<int>> scores;
        for (int season = SeasonAt(m_now) - 2; season <= SeasonAt(m_now); ++season) {
            const Document board = Ask("/v1/leaderboard/raid?seasonNumber=" + std::to_string(season));
            for (const Document& entry : board["entries"].AsArray())
                scores[entry["_id"].AsObjectId().Text()].push_back(entry["raidScore"].AsInt32());
        }
        return scores;
    };
    const auto before = boards();
    int joined = 0;
    for (const auto& [clan, scores] : before) {
        Ask("/v1/team/join?teamId=" + clan);
        joined += m_error.empty();
        Ask("/v1/team/leave");
    }
    EXPECT_GE(joined, 5);
    EXPECT_EQ(boards(), before);
}

TEST_F(ClansTest, AreOnNoBoardOfRaidsBeforeTheyWereFounded) {
    MakeRich("Ada");
    const std::string clan = Found()["id"].AsText();
    const int season = SeasonAt(m_now);
    m_now = SeasonStart(season + 5) - 1;
    EXPECT_GT(Again("Ada")["teamData"]["memberCount"].AsInt32(), 1);
    const auto isOnBoard = [&](int of) {
        const std::string path = "/v1/leaderboard/grbClans?eraName=x&eraNameUnique=" + std::to_string(of);
        return std::ranges::any_of(Ask(path)["entries"].AsArray(),
                                   [&](const Document& entry) { return entry["teamId"].AsText() == clan; });
    };
    EXPECT_FALSE(isOnBoard(season - 1));
    // Whether its members take a heart in a season is left to chance.
    int later = season + 4;
    while (!isOnBoard(later) && later < season + 12)
        m_now = SeasonStart(++later + 1) - 1;
    EXPECT_TRUE(isOnBoard(later));
}

TEST_F(ClansTest, MostWhoFightTheWorldsBossAreInClans) {
    const Document board =
        Ask("/v1/leaderboard/grbClans?eraName=x&eraNameUnique=" + std::to_string(SeasonAt(m_now) - 1));
    int hearts = 0;
    for (const Document& entry : board["entries"].AsArray())
        hearts += entry["heartsClaimed"].AsInt32();
    EXPECT_GT(hearts, 10 * m_game->raiders->worldPlayers);
}

/// Each season begins lower down, also for those who have yet to come back.
TEST_F(ClansTest, ANewSeasonsBoardsStandStillWhenFriendsComeBack) {
    using Player = Brindlemark::Data::PlayerData;
    const Brindlemark::LeagueConfigDataObject& rules = *m_game->definitions->seasonData->leagueConfig;
    const int leagues = rules.leagues.front()->mmr, less = rules.seasonChangeLeaguePullbackAmount;
    MakeRich("Ada");
    const std::string clan = Found()["id"].AsText();
    As("Bela");
    Ask("/v1/team/join?teamId=" + clan);
    ASSERT_EQ(m_error, "");
    const auto look = [&] {
        As("Ada");
        const Document profile = Ask("/v1/player/profile?id=" + m_ids["Bela"]);
        const Document battle = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"];
        std::string seen = "Ada #" + std::to_string(battle["position"].AsInt32());
        for (const auto& [board, who] : {std::pair("player", m_ids["Bela"]), {"team", clan}})
            seen += ", " + std::to_string(
                               Ask("/v1/leaderboard/" + std::string(board))["leaderboardMmr"][who].AsInt32());
        for (const char* what : {"mmr", "rank", "leaderBoardPos", "seasonRecord"})
            seen += ", " + WriteJson(profile[what]);
        return seen;
    };
    const int high = 8000 + less / 2;
    for (const auto& [last, now] :
         {std::pair(high, high - less), {leagues + less / 2, leagues}, {300, 300}}) {
        SCOPED_TRACE(last);
        Change("Ada", [&](Player& player) { player.mmr = 8000 + less; });
        Change("Bela", [&](Player& player) { player.mmr = last; });
        m_now += 14 * kDayMs;
        Again("Ada");
        const std::string before = look();
        EXPECT_EQ(Again("Bela")["mmr"].AsInt32(), now);
        EXPECT_EQ(look(), before);
    }
}

TEST_F(ClansTest, WhoHasTheSameRatingHasTheSamePlaceAndReward) {
    Begin("Carl");
    for (const char* name : {"Ada", "Bela", "Carl"})
        Change(name, [&](Brindlemark::Data::PlayerData& player) { player.mmr = *name == 'C' ? 8000 : 9000; });
    m_now += 14 * kDayMs;
    const auto& chests = m_game->definitions->topFiveRankedRewardConfig->gachaNames;
    for (const auto& [name, place] : {std::pair("Ada", 1u), {"Bela", 1u}, {"Carl", 3u}}) {
        const Document player = Again(name);
        EXPECT_EQ(player["seasonRecord"]["pos"].AsInt32(), static_cast<int>(place)) << name;
        EXPECT_EQ(player["previousSeasonRewards"]["claimedGachas"][0]["gachaId"].AsText(), chests[place - 1])
            << name;
    }
}

TEST_F(ClansTest, TheBestOfASeasonKeepTheirPlacesUntilTheyComeBack) {
    Change("Bela", [](Brindlemark::Data::PlayerData& player) { player.mmr = 9000; });
    Change("Ada", [](Brindlemark::Data::PlayerData& player) { player.mmr = 8000; });
    m_now += 14 * kDayMs;
    const auto& chests = m_game->definitions->topFiveRankedRewardConfig->gachaNames;
    for (const auto& [name, chest] : {std::pair("Ada", chests[1]), {"Bela", chests[0]}}) {
        const Document rewards = Again(name)["previousSeasonRewards"]["claimedGachas"];
        ASSERT_EQ(rewards.AsArray().size(), 1u) << name;
        EXPECT_EQ(rewards[0]["gachaId"].AsText(), chest);
    }
}

}  // namespace
}  // namespace Backend
