/*
 * Runs a clan chat against prepared server answers, feeds it events as the live channel would, and
 * checks both its entries and what the news did to the player, the clan and the raid. The fixture
 * enters a lobby as ada of the clan owls, then makes the connection and the chat on top of it.
 * Hear builds an event and hands it over as JSON; its effects are read back from m_player and
 * m_chat. Answers are set with Answer or Refuse before the step that needs them, and steps then
 * run until the requests are done.
 */
#include "meta/chat/ClanChat.h"

#include "common/Settings.h"
#include "data/Clan.h"
#include "data/Raid.h"
#include "framework/HttpS.h"
#include "meta/LobbyTest.h"
#include "meta/chat/ClanDonations.h"
#include "meta/clans/ClanNotes.h"
#include "meta/raids/RaidKind.h"
#include "net/Realtime.h"

namespace Brindlemark {
namespace {

using namespace Data;
using Corbeline::RequestCallbacks;

/// What the player's game makes of the clan's news. Nothing was said before they came.
class ClanChats : public LobbyTest {
  protected:
    void SetUp() override {
        LobbyTest::SetUp();
        // Several tests count on these numbers: a bronze gift weighs 2 against a daily limit of
        // 12, one request takes at most 4 gifts from a player, and a request lasts 60 minutes.
        GameRules::Set(R"({"raidRationsConfig": {"maxAmount": 3}, "energyRationsConfig": {},
            "etherealRationsConfig": {},
            "donationConfig": {"commonDonationWeight": 2, "requestDurationMinutes": 60,
                "commonDonationsPerRequest": [4], "dailyDonationLimit": [12]},
            "units": [{"name": "U", "colliderShape": "circle"}],
            "groups": [{"name": "Spears", "unitName": "U", "formation": "line", "rarity": "bronze"}]})");
        // The empty history is laid ready before the chat connects, so connecting adds no entries
        // and the tests can count from zero.
        Answer<ChatHistory>(R"({"data": []})");
        EnterLobby(R"({"playerId": "ada", "name": "Ada", "rank": 3, "team": {"teamId": "owls", "role": 10},
            "resources": {"epochMs": 100, "fragments": {"Spears": 3}},
            "teamData": {"id": "owls", "name": "Night Owls", "memberCount": 2, "members": [
                {"playerId": "ada", "name": "Ada", "mmr": 400, "team": {"teamId": "owls", "role": 10}},
                {"playerId": "bela", "name": "Bela", "mmr": 300, "team": {"teamId": "owls", "role": 99}}]}})");
        LobbyBaseState& lobby = *m_lobbyGame->m_lobby;
        lobby.m_clanNotes = New<ClanNotes>();
        m_connection = New<Centrifugo::CentrifugoWebsocketProtobuf>("", "", Delegate<void()>(), 0);
        m_chat = New<ClanChat>(&lobby, m_connection.Get());
        Connect();
    }
    // Also used to connect again after Disconnect. The first step starts the attempt, then the
    // server's clock jumps 6 seconds ahead so that the test needn't sit through the wait; the chat
    // has to become CONNECTED even without the live channel.
    void Connect() {
        m_chat->Step();
        // Nobody answers on the live channel.
        Corbeline::ServerTime::Sync(Corbeline::ServerTime::Epoch() + 6000);
        EXPECT_TRUE(StepUntil([&] { return m_chat->GetStatus() == ClanChat::Status::CONNECTED; }));
    }
    // The chat was given a bare pointer to the connection, so it goes first, and both go before
    // the lobby they were built on.
    void TearDown() override {
        m_chat->Destroy();
        m_chat = nullptr;
        m_connection->Destroy();
        m_connection = nullptr;
        LobbyTest::TearDown();
    }
    // The chat is null until SetUp has built it and again after TearDown, hence the check. The
    // count of gift requests that are fired but not done is kept as a maximum over the whole test,
    // so even a short overlap of two would show.
    void DuringStates() override {
        LobbyTest::DuringStates();
        if (m_chat) m_chat->Step();
        const auto isGift = [](const HttpC* c) {
            return c->fired && c->url.find("donateMany") != std::string::npos && !c->request->IsDone();
        };
        m_mostGifts = std::max<int64_t>(m_mostGifts, std::ranges::count_if(HttpS::LiveComponents(), isGift));
    }

    /// From the live channel, with an id of its own.
    template <class T>
    T* Hear(const std::function<void(T&)>& change = {}) {
        // The change runs last, so it can replace the id and time set here, as Give does with the
        // id. Times grow by one second with each event, which keeps later news newer. The chat
        // gets a copy made through JSON, so what is returned is the chat's own entry, looked up by
        // the final id, or null if it lists none of that type.
        const Ref<T> event = New<T>();
        event->type = event->KindName();
        event->id = std::to_string(++m_lastId);
        if constexpr (std::derived_from<T, ChatEntryDataObject>)
            event->dt = Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(m_lastId);
        if (change) change(*event);
        m_chat->RealtimeStreamUpdate(event->ToJSON());
        return dynamic_cast<T*>(m_chat->Find(event->GetId()));
    }
    void Say(const char* who) {
        Hear<Message>([who](Message& message) { message.playerId = who; });
    }
    FragmentRequest* Ask(const char* who) {
        return Hear<FragmentRequest>([who](FragmentRequest& request) {
            request.playerId = who;
            request.unitGroup = "Spears";
            request.donationsLeft = request.maxDonations = 10;
        });
    }
    // The number given is bela's total so far, not an addition: 2 of 10 leaves 8, and a later 5
    // leaves 5. The update bears the id of the request it is about instead of one of its own.
    void Give(const FragmentRequest& request, int given, int64_t epochMs = 0) {
        Hear<FragmentRequestUpdate>([&](FragmentRequestUpdate& update) {
            update.id = request.GetId();
            update.donationsLeft = request.maxDonations - given;
            update.epochMs = epochMs;
            update.donors["bela"] = New<DonorData>();
            update.donors["bela"]->dons = given;
        });
    }
    // For players still on the clan's list; FindMember finds nothing for one who has left, and the
    // result is used unchecked.
    TeamRole RoleOf(const char* player) { return m_player->teamData->FindMember(player)->team->role; }

    Ref<Centrifugo::CentrifugoWebsocketProtobuf> m_connection;
    Ref<ClanChat> m_chat;
    // Serves both as the id of the next event and as its distance in seconds from the server's
    // time.
    int m_lastId = 0;
    int64_t m_mostGifts = 0;  ///< on their way at once
};

TEST_F(ClanChats, GiveInOneRequestAtATimeUntilALimit) {
    m_player->resources->fragments.Set("Spears", 20);
    const FragmentRequest &first = *Ask("bela"), &second = *Ask("cora"), &own = *Ask("ada");
    ClanDonations& donations = *m_chat->m_donations;
    // The same answer serves all the gifts below. Its 14 fragments are what remains after all six,
    // 20 - 6, so the final count is right once nothing is waiting.
    Answer<FragmentDonationDataObject>(
        R"({"resources": {"epochMs": 200, "coins": 60, "fragments": {"Spears": 14}},
        "request": {"donationsLeft": 10}, "shardsDonated": 1})");
    const auto give = [&](const FragmentRequest& request, int times) {
        int given = 0;
        for (int i = 0; i < times; ++i)
            given += donations.Give(request);
        return given;
    };
    EXPECT_EQ(give(own, 1), 0);
    // Four of six tries succeed because of the limit for one request. The second request then gets
    // two, since six gifts of weight 2 make up the daily 12. Gifts count before the server has
    // answered: 10 - 4 leaves 6 for the first request, and 20 - 6 leaves 14 fragments.
    EXPECT_EQ(give(first, 6), 4) << "so many for one";
    EXPECT_EQ(donations.RoomFor(first).reason, "clan_fragment_request_donation_limit");
    EXPECT_EQ(give(second, 6), 2) << "so many on one day";
    EXPECT_EQ(donations.RoomFor(second).reason, "clan_fragment_request_donation_daily_limit");
    EXPECT_EQ(donations.LeftOf(first), 6);
    EXPECT_EQ(donations.OwnFragments("Spears"), 14);
    std::vector<std::string> sent;
    EXPECT_TRUE(StepUntil([&] {
        // The condition runs again after further steps and reads all requests from the start, so
        // the list is emptied first. One digit is taken behind "amount=", which is enough for
        // amounts below 10.
        sent.clear();
        for (const TestRequest& request : m_server.Requests())
            if (const size_t at = request.target.find("amount="); at != std::string::npos)
                sent.push_back(request.target.substr(at + 7, 1));
        return sent.size() == 3 && HttpS::LiveComponents().empty();
    }));
    // The first gift leaves at once. The three that follow for the same request gather while it is
    // on its way and go as one, and the two for the other request come last.
    EXPECT_EQ(sent, (std::vector<std::string>{"1", "3", "2"}));
    EXPECT_EQ(m_mostGifts, 1);
    EXPECT_EQ(donations.OwnFragments("Spears"), 14) << "nothing waits any more";
    EXPECT_EQ(m_inventory->m_coins->GetUIValue(), 60) << "no gold flies where nobody looks";
}

TEST_F(ClanChats, CountWhatOthersHaveSaidSinceThePlayerLooked) {
    Say("bela");
    Say("ada");
    Ask("ada");
    Hear<Leave>();
    // The two are bela's message and the Leave; what ada said and asked for herself doesn't count.
    EXPECT_EQ(m_chat->CountUnread(), 2);
    m_chat->SeeEverything();
    EXPECT_EQ(m_chat->CountUnread(), 0);
    Say("bela");
    EXPECT_EQ(m_chat->CountUnread(), 1);
}

TEST_F(ClanChats, RememberWhatWasReadOverTheGame) {
    const auto say = [this] { return Hear<Message>([](Message& message) { message.playerId = "bela"; }); };
    // Plays a restart: the entries are held by Ref over the disconnect, the chat connects with an
    // empty history, and the same entries are told again. What counts as unread then depends on
    // what was remembered outside the list.
    const auto countAfterANewStart = [this] {
        const std::vector<Ref<ChatEntryDataObject>> entries = m_chat->GetEntries();
        m_chat->Disconnect();
        Connect();
        for (const Ref<ChatEntryDataObject>& entry : entries)
            m_chat->RealtimeStreamUpdate(entry->ToJSON());
        return m_chat->CountUnread();
    };
    m_chat->See(say());
    EXPECT_EQ(countAfterANewStart(), 0);
    // Of three messages the first and the third have been seen. The mark can't pass the unread
    // second one, so after the restart both the second and the third count.
    say();
    m_chat->See(say());
    EXPECT_EQ(countAfterANewStart(), 2) << "an older one wasn't read";
}

TEST_F(ClanChats, CountAgainWhenTheClockWasAhead) {
    // The remembered time lies 1,000,000 seconds ahead, far later than the message below. New
    // notes and a new connection follow it, so that the chat starts out from this value; the
    // message must count as unread all the same.
    Settings::lastReceivedClanChatTimestamp =
        Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(1'000'000);
    m_lobbyGame->m_lobby->m_clanNotes = New<ClanNotes>();
    m_chat->Disconnect();
    Connect();
    Say("bela");
    EXPECT_EQ(m_chat->CountUnread(), 1);
}

TEST_F(ClanChats, KeepRequestsAndTheNewestOfAllElse) {
    // The id is copied because the request is dropped from the chat before the end of the test,
    // and a pointer to it wouldn't outlive that.
    const std::string first = Ask("bela")->GetId();
    for (int i = 0; i < 250; ++i)
        Say("bela");
    // The 201 are the request and the newest 200 of the 250 messages. The request is older than
    // all of them and still stands in front.
    EXPECT_EQ(m_chat->GetEntries().size(), 201u);
    EXPECT_EQ(m_chat->GetEntries().front()->GetId(), first);
    m_chat->RealtimeStreamUpdate(m_chat->GetEntries().back()->ToJSON());
    EXPECT_EQ(m_chat->GetEntries().size(), 201u) << "told twice, listed once";
    // 3,700 seconds pass, a little more than the 60 minutes a request lasts plus the second by
    // which Hear dated it ahead.
    Corbeline::ServerTime::Sync(Corbeline::ServerTime::Epoch() + 3'700'000);
    Step(2);
    EXPECT_FALSE(m_chat->Find(first)) << "it has ended";
}

TEST_F(ClanChats, WaitForRequestsThatTellTheSame) {
    // As long as one of these is held, news waits and isn't listed. Releasing the first isn't
    // enough; the message appears after the second has gone too.
    std::optional<RequestCallbacks> first = m_chat->Holding({}), second = m_chat->Holding({});
    Say("bela");
    Step(3);
    first.reset();
    Step(3);
    EXPECT_TRUE(m_chat->GetEntries().empty());
    second.reset();
    Step(3);
    EXPECT_EQ(m_chat->GetEntries().size(), 1u);
}

TEST_F(ClanChats, HearOfAnOwnRaidBattleOnceItsAnswerIsThere) {
    Lobby& lobby = *m_lobbyGame->m_lobby;
    // The lobby has to know the chat here, as the raid's result is handed in through the lobby and
    // must hold back the news until its answer has come.
    lobby.m_clanChat = m_chat;
    Answer<RaidBattleResultResponse>("{}");
    RaidBattleResultMessage result;
    bool isAnswered = false;
    RaidKind::Of(GameMode::PVE).Finish(&lobby, result, {m_chat, [&] { isAnswered = true; }}, {});
    Say("bela");
    // Looks at the order on the way, not just at the end: while the answer is out, the list has to
    // be empty at each check.
    EXPECT_TRUE(StepUntil([&] {
        if (!isAnswered) {
            EXPECT_TRUE(m_chat->GetEntries().empty());
        }
        return !m_chat->GetEntries().empty();
    }));
    EXPECT_TRUE(isAnswered);
    // Taken out again before TearDown destroys the chat.
    lobby.m_clanChat = nullptr;
}

TEST_F(ClanChats, CountGiftsOnce) {
    FragmentRequest* request = Ask("ada");
    m_player->fragmentRequest = New<FragmentRequestDataObject>();
    request->id.clear();
    // The clan's entry and the player's own record get the same ObjectId, so that news about the
    // one is also counted for the other.
    request->_id = m_player->fragmentRequest->_id = ObjectId::Parse("0123456789abcdef01234567").value();
    const auto fragments = [this] { return m_player->resources->GetFragmentAmount("Spears"); };
    // The player starts with 3 fragments from a record stamped 100. News stamped 101 that tells of
    // 2 gifts makes 5, and the clan's donation value rises by 2 x 2 = 4.
    Give(*request, 2, 101);
    EXPECT_EQ(request->donationsLeft, 8);
    EXPECT_EQ(fragments(), 5);
    EXPECT_TRUE(m_player->fragmentRequest->HasUnseenDonors());
    m_player->fragmentRequest->AcknowledgeDonors();
    EXPECT_FALSE(m_player->fragmentRequest->HasUnseenDonors()) << "however slow the server is";
    EXPECT_EQ(m_player->teamData->GetDonationValueInCurrentSeason(), 4);
    Give(*request, 2, 101);
    Give(*request, 1, 101);
    EXPECT_EQ(fragments(), 5) << "old news";
    // The entry follows this total, 10 - 5 = 5, but the fragments don't: its stamp of 100 is no
    // later than that of the player's resources.
    Give(*request, 5, 100);
    EXPECT_EQ(fragments(), 5) << "the player's record has them already";
    EXPECT_EQ(request->donationsLeft, 5);
    // With 10 of 10 given nothing is left to ask for, and the entry goes. The pointer to it
    // mustn't be used after this.
    Give(*request, 10, 102);
    EXPECT_TRUE(m_chat->GetEntries().empty()) << "it has got all";
}

TEST_F(ClanChats, NeverGiveABossItsHeartsBack) {
    RaidData* raid = m_player->raidData = New<RaidData>();
    TeamRaidData* run = raid->teamRaid = New<TeamRaidData>();
    run->participants.Set("bela", New<TeamRaidData::ParticipationData>());
    run->healthPoolDamage = 2;  // as the answer to the player's own battle has told
    // The member's own damage takes over each value, 1 and then 3. The damage to the boss keeps
    // the larger one: 2 stays at the first news, and 3 replaces it at the second.
    for (const int lost : {1, 3}) {
        Hear<RaidPlayerUpdate>([&](RaidPlayerUpdate& update) {
            update.id = run->_id.Text();
            update.playerId = "bela";
            update.rationsUsed = update.lifeDamage = update.healthPoolDamage = lost;
        });
        EXPECT_EQ(run->GetParticipationData("bela")->lifeDamage, lost);
        EXPECT_EQ(run->healthPoolDamage, std::max(lost, 2));
    }
}

TEST_F(ClanChats, BringTheNextRaid) {
    GameConfig::m_raidConfig = New<RaidConfig>();
    Answer<RaidData>(R"({"teamRaid": {"raidEncounterId": "first"}})");
    Hear<RaidStart>();
    EXPECT_TRUE(StepUntil([&] { return m_player->raidData != nullptr; }));
    // Holding the old raid keeps its address in use, so the comparison below can't mistake a new
    // object for it.
    const Ref<RaidData> first = m_player->raidData;
    first->teamRaid->_id = ObjectId::Parse("0123456789abcdef01234567").value();
    Answer<RaidData>(R"({"teamRaid": {"raidEncounterId": "second"}})");
    Hear<RaidStart>();
    EXPECT_TRUE(StepUntil([&] { return m_player->raidData != first; }));
    EXPECT_EQ(m_player->raidData->teamRaid->raidEncounterId, "second");
}

TEST_F(ClanChats, LeaveTheLastRaidInPlaceUntilItsChestIsOpened) {
    GameConfig::m_raidConfig = New<RaidConfig>();
    const Ref<RaidData> won = m_player->raidData = New<RaidData>();
    won->teamRaid = New<TeamRaidData>();
    won->teamRaid->_id = ObjectId::Parse("0123456789abcdef01234567").value();
    // This is what differs from the test before: the raid is still the player's active one, so
    // neither the news nor a load of the raid may replace it.
    m_player->activeRaid = won->teamRaid->_id.Text();
    Answer<RaidData>(R"({"teamRaid": {"raidEncounterId": "next"}})");
    Hear<RaidStart>();
    // Waiting for the requests to end makes the next check mean something; before that the raid
    // would be unchanged in any case.
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    EXPECT_EQ(m_player->raidData, won);
    bool isLoaded = false;
    RaidKind::Of(GameMode::PVE).Load(m_lobbyGame->m_lobby, {m_chat, [&] { isLoaded = true; }});
    EXPECT_TRUE(StepUntil([&] { return isLoaded; }));
    EXPECT_EQ(m_player->raidData, won);
    EXPECT_EQ(m_player->activeRaid, won->teamRaid->_id.Text());
}

TEST_F(ClanChats, KeepTheMembersUpToDate) {
    // The player named becomes the leader and the one who did it steps down to co-leader. Ada's
    // role is kept twice, in the clan's list and in her own membership, and both have to follow.
    Hear<LeadershipChange>([](LeadershipChange& change) {
        change.playerId = "ada";
        change.operatorId = "bela";
    });
    EXPECT_EQ(RoleOf("ada"), TeamRole::Leader);
    EXPECT_EQ(RoleOf("bela"), TeamRole::CoLeader);
    EXPECT_EQ(m_player->team->role, TeamRole::Leader);
    Hear<Demoted>([](Demoted& change) {
        change.playerId = "bela";
        change.newRole = TeamRole::Elder;
    });
    EXPECT_EQ(RoleOf("bela"), TeamRole::Elder);
    // Here the event's id is that of the player, so it replaces the one from Hear. The change is
    // added: 300 + 20 = 320.
    Hear<PlayerMmrChange>([](PlayerMmrChange& change) {
        change.id = "bela";
        change.mmrChange = 20;
    });
    EXPECT_EQ(m_player->teamData->FindMember("bela")->mmr, 320);
    // No event tells of this one; the next step has to carry the player's own trophies into the
    // clan's sum, 415 + 320 = 735.
    m_player->mmr = 415;  // after a victory of their own
    Step();
    EXPECT_EQ(m_player->teamData->mmr, 415 + 320);
    Hear<Leave>([](Leave& leave) { leave.playerId = "bela"; });
    EXPECT_FALSE(m_player->teamData->FindMember("bela"));
    EXPECT_EQ(m_player->teamData->memberCount, 1);
    EXPECT_EQ(m_chat->GetProfile("bela")->name, "Bela") << "what they said still has a portrait";
    // A loss of 500 ends at 0, not below.
    Hear<RaidResult>([](RaidResult& result) { result.raidScoreDelta = -500; });
    EXPECT_EQ(m_player->teamData->raidScore, 0);
}

TEST_F(ClanChats, ShowPlayersAsTheyLookNow) {
    // The profile of the player themself follows m_player, which changes here without any news
    // from the clan.
    m_player->portraitId = "cat";
    EXPECT_EQ(m_chat->GetProfile("ada")->portraitId, "cat");
}

TEST_F(ClanChats, EndWithAKick) {
    Say("bela");
    Hear<Kicked>([](Kicked& kick) {
        kick.playerId = "ada";
        kick.operatorName = "Bela";
        kick.reason = "Snores.";
    });
    // One event ends the membership, leaves a note of who did it and why, and empties the chat.
    // The message after it checks that the list stays empty.
    EXPECT_FALSE(m_player->team);
    EXPECT_EQ(m_player->kicked->kickerName + ": " + m_player->kicked->reason, "Bela: Snores.");
    EXPECT_TRUE(m_chat->GetEntries().empty());
    Say("bela");
    Step(3);
    EXPECT_TRUE(m_chat->GetEntries().empty()) << "nothing is heard any more";
}

/// Since then the player has come back, or the server's clock was put back.
TEST_F(ClanChats, AskWhetherAKickFromBeforeTheyCameHolds) {
    // With a joinDate an hour ahead the kick is older than the membership. The player therefore
    // stays in at first while the server is asked: an ordinary answer keeps them, and a refusal in
    // the second round puts them out.
    m_player->team->joinDate = Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(3600);
    for (const bool isOut : {false, true}) {
        if (isOut) Refuse("team_info_chatFailedNotInClan");
        // Counted before the news, so that the wait below can't end before the new request has
        // been made.
        const size_t asked = m_server.Requests().size();
        Hear<Kicked>([](Kicked& kick) { kick.playerId = "ada"; });
        EXPECT_TRUE(m_player->team);
        EXPECT_TRUE(
            StepUntil([&] { return m_server.Requests().size() > asked && HttpS::LiveComponents().empty(); }));
        EXPECT_EQ(m_player->team.Get() == nullptr, isOut);
    }
}

TEST_F(ClanChats, CountARaidOnceWhoseEndIsToldAgain) {
    m_player->teamData->raidScore = 100;
    // Both results start from the score before the raid: 100 - 40 = 60, then 100 + 50 = 150 and
    // not 110. The second has the same teamRaidId and takes the place of the first in the list.
    for (const int change : {-40, 50}) {
        Hear<RaidResult>([change](RaidResult& result) {
            result.teamRaidId = "raid";
            result.raidScoreBefore = 100;
            result.raidScoreDelta = change;
        });
        EXPECT_EQ(m_player->teamData->raidScore, 100 + change);
        EXPECT_EQ(m_chat->GetEntries().size(), 1u);
    }
}

TEST_F(ClanChats, ListOwnMessagesAtOnceAndOnce) {
    std::string reason;
    const Delegate<void(const std::string&)> refused(m_chat, [&](const std::string& code) { reason = code; });
    Answer<Message>(R"({"type": "message", "id": "7", "playerId": "ada", "content": "Hello!"})");
    // The message is listed before the server has answered. The answer, with the id 7, then takes
    // over that entry and doesn't add a second one. The reason stays empty because nothing was
    // refused.
    m_chat->SendMessage("Hello!", refused);
    EXPECT_EQ(m_chat->GetEntries().size(), 1u) << "at once";
    EXPECT_TRUE(StepUntil([&] { return m_chat->Find("7"); }));
    EXPECT_EQ(m_chat->GetEntries().size(), 1u);
    EXPECT_EQ(reason, "");
}

}  // namespace
}  // namespace Brindlemark
