/*
 * These tests drive the message hub and the backend's timed messages in memory, with no socket in
 * between. A Listener packs commands into protobuf frames, hands them to Messaging and turns
 * whatever its callback gets into a short text log, which the tests compare as a whole. Taking the
 * log empties it, so an expectation sees just what came since the last one, and the order of the
 * steps matters. The first tests build a hub of their own with simple rights; the later ones
 * connect to the hub inside the service and move a clock by hand, because reminders and
 * invitations come out of DoWhatIsDue.
 */
#include "backend/core/Messaging.h"

#include <google/protobuf/util/delimited_message_util.h>

#include <sstream>

#include "RealtimeMessages.pb.h"
#include "backend/Backend.h"
#include "backend/core/Call.h"
#include "backend/storage/Tables.h"
#include "base/Numbers.h"
#include "data/Player.h"
#include "support/Damage.h"

namespace Backend {
namespace {

using namespace Centrifugo::Messages;
namespace util = google::protobuf::util;

// The parameters are serialized first because Command carries them as plain bytes; the command
// then gets a length in front, so several can follow one another in a stream. The id is the same
// for all commands, but it must not be 0, since Listener takes a reply with id 0 for a push.
std::string FrameOf(MethodType method, const google::protobuf::MessageLite& parameters) {
    Command command;
    command.set_id(1);
    command.set_method(method);
    command.set_params(parameters.SerializeAsString());
    std::ostringstream stream;
    util::SerializeDelimitedToOstream(command, &stream);
    return stream.str();
}

/// A game's live connection. It writes down what it gets.
class Listener {
  public:
    // Connect is sent from the body because m_connection gets its value from its initializer,
    // which has run by then.
    Listener(Messaging& messaging, const std::string& token) : m_messaging(messaging) {
        TokenRequest request;
        request.set_token(token);
        Send(FrameOf(MethodType::Connect, request));
    }
    // The callback holds this object's address, so the connection has to end before the object
    // does. Tests also use the end of a block to let somebody leave.
    ~Listener() { m_messaging.Disconnect(m_connection); }

    /// With a position, what was said after it.
    void Listen(const std::string& channel, uint32_t position = 0, const std::string& epoch = {}) {
        ChannelRequest request;
        request.set_channel(channel);
        // Position 0 stands for a fresh subscription, so a real position must be above 0 to be of
        // use here.
        request.set_recover(position > 0);
        request.set_seq(position);
        request.set_epoch(epoch);
        // Set before sending, because the answer is expected while Send still runs: the tests read
        // the log right after it.
        m_answers = MethodType::Subscribe;
        Send(FrameOf(MethodType::Subscribe, request));
    }
    void Ask(MethodType method, const std::string& channel) {
        ChannelRequest request;
        request.set_channel(channel);
        m_answers = method;
        Send(FrameOf(method, request));
    }
    void Send(const std::string& frame) { m_messaging.Receive(m_connection, AsBytes(frame)); }

    std::string TakeLog() { return std::exchange(m_log, {}); }

    uint32_t m_position = 0;
    std::string m_epoch;

  private:
    // A frame may hold several replies, each with its length in front; the loop ends when no
    // further one can be read. Parsing merges into the message, so without Clear an error or
    // result of one reply would show up in the next.
    void Receive(const Bytes& frame) {
        google::protobuf::io::ArrayInputStream stream(frame.data(), static_cast<int>(frame.size()));
        for (Reply reply; util::ParseDelimitedFromZeroCopyStream(&reply, &stream, nullptr); reply.Clear()) {
            // A refusal logs its code and leaves position and epoch as they were.
            if (reply.has_error())
                m_log += "error " + IntText(static_cast<int>(reply.error().code())) + ";";
            else
                reply.id() == 0 ? TakePush(reply.result()) : TakeAnswer(reply.result());
        }
    }
    void TakePush(const std::string& bytes) {
        Push push;
        push.ParseFromString(bytes);
        if (push.type() == PushType::PublicationPush) {
            Publication publication;
            publication.ParseFromString(push.data());
            // The position follows each publication, so a later Listen can go on right behind the
            // last one seen.
            m_position = publication.seq();
            m_log += publication.data() + ";";
            return;
        }
        Visit visit;
        visit.ParseFromString(push.data());
        m_log += (push.type() == PushType::JoinPush ? "+" : "-") + visit.info().user() + ";";
    }
    // A result doesn't say what kind it is, so the method asked last decides how it is read.
    // Answers to Connect and Unsubscribe leave nothing in the log.
    void TakeAnswer(const std::string& bytes) {
        if (m_answers == MethodType::Presence) {
            PresenceResult result;
            result.ParseFromString(bytes);
            // Presence is kept per connection, so one user with two devices is in it twice. The
            // set drops the second and sorts the names, which makes the text independent of the
            // map's order.
            std::set<std::string> users;
            for (const auto& [connection, info] : result.presence())
                users.insert(info.user());
            m_log += "with " + Join({users.begin(), users.end()}, " ") + ";";
        } else if (m_answers == MethodType::Subscribe) {
            SubscribeResult result;
            result.ParseFromString(bytes);
            // Walks from the last entry to the first: with two publications i is 1, then 0, and
            // with none the body doesn't run. The tests expect the oldest first in the log, so the
            // hub has to answer with the newest first.
            for (int i = result.publications_size(); i-- > 0;)
                m_log += result.publications(i).data() + ";";
            m_log += result.recovered() ? "recovered;" : "";
            m_position = result.seq();
            m_epoch = result.epoch();
        }
    }

    Messaging& m_messaging;
    MethodType m_answers = MethodType::Connect;
    std::string m_log;
    // Declared last on purpose of order: members are initialized as declared, so m_messaging is
    // bound and m_log exists before the callback is handed over.
    const int m_connection = m_messaging.Connect([this](const Bytes& frame) { Receive(frame); });
};

/// Tokens are names behind a "!".
Messaging::Rights TestRights() {
    // "!ada" becomes the user "ada", while "ada" becomes an empty name, which the hub refuses.
    // Everybody may enter "clan", and otherwise just the channel with one's own name.
    return {[](std::string_view token) { return std::string(token.starts_with('!') ? token.substr(1) : ""); },
            [](const std::string& user, const std::string& channel) {
                return channel == "clan" || channel == user;
            }};
}

// Ada stays subscribed throughout, so the channel lives on while bela is away. Bela leaves after
// message 2 and returns with that position, which makes 3 to 12 the missed ones.
TEST(MessagingTest, WhoComesBackGetsWhatWasMissed) {
    Messaging messaging(TestRights());
    const auto say = [&](int from, int to) {
        for (int i = from; i <= to; ++i)
            messaging.Publish({"clan", IntText(i)});
    };
    Listener ada(messaging, "!ada");
    ada.Listen("clan");
    std::string epoch;
    uint32_t position = 0;
    {
        Listener bela(messaging, "!bela");
        bela.Listen("clan");
        say(1, 2);
        EXPECT_EQ(bela.TakeLog(), "1;2;");
        epoch = bela.m_epoch;
        position = bela.m_position;
    }
    say(3, 12);
    EXPECT_EQ(ada.TakeLog(), "+bela;1;2;-bela;3;4;5;6;7;8;9;10;11;12;");

    Listener bela(messaging, "!bela");
    bela.Listen("clan", position, epoch);
    EXPECT_EQ(bela.TakeLog(), "3;4;5;6;7;8;9;10;11;12;recovered;");
    // The position now stands behind message 12, so there is nothing to send again, yet the
    // recovery still counts as complete.
    bela.Ask(MethodType::Unsubscribe, "clan");
    bela.Listen("clan", bela.m_position, epoch);
    EXPECT_EQ(bela.TakeLog(), "recovered;") << "nothing was missed";
    // A position means something only together with its epoch. With a foreign one there is neither
    // a replay nor "recovered;".
    bela.Listen("clan", position, "another start of the server");
    EXPECT_EQ(bela.TakeLog(), "");
    // The position is still the one behind message 2, so 110 messages, 3 to 112, are missing. The
    // hub must not send a part of them and call it recovered.
    say(13, 112);
    bela.TakeLog();
    bela.Listen("clan", position, epoch);
    EXPECT_EQ(bela.TakeLog(), "") << "more than is remembered";

    // Who came before anything was said has a position, too.
    ada.Listen("ada");
    const uint32_t first = ada.m_position;
    EXPECT_GT(first, 0u);
    ada.Ask(MethodType::Unsubscribe, "ada");
    messaging.Publish({"ada", "hello"});
    ada.TakeLog();
    // The epoch was learned on "clan" but is used for "ada" here: it belongs to the hub and not to
    // a single channel.
    ada.Listen("ada", first, epoch);
    EXPECT_EQ(ada.TakeLog(), "hello;recovered;");
}

TEST(MessagingTest, ListenersAreSeenOnceAndOnlyWhereTheyMayBe) {
    Messaging messaging(TestRights());
    Listener ada(messaging, "!ada");
    ada.Listen("clan");
    {
        // Two connections of one user count as one visitor: a single "+bela;" for both, nothing
        // when the phone goes, and "-bela;" once the tablet, too, is gone at the end of the block.
        Listener phone(messaging, "!bela"), tablet(messaging, "!bela");
        phone.Listen("clan");
        tablet.Listen("clan");
        ada.Ask(MethodType::Presence, "clan");
        EXPECT_EQ(ada.TakeLog(), "+bela;with ada bela;");
        phone.Ask(MethodType::Unsubscribe, "clan");
        EXPECT_EQ(ada.TakeLog(), "");
    }
    EXPECT_EQ(ada.TakeLog(), "-bela;");

    // The token lacks its "!", so the first error answers the connection itself and the next two
    // the subscription and the question about presence.
    Listener stranger(messaging, "ada");
    stranger.Listen("clan");
    stranger.Ask(MethodType::Presence, "clan");
    EXPECT_EQ(stranger.TakeLog(), "error 109;error 103;error 103;");
    ada.Listen("bela");
    ada.Ask(MethodType::Presence, "bela");
    // Ada's subscription was refused, so this text must not turn up in her log.
    messaging.Publish({"bela", "secret"});
    EXPECT_EQ(ada.TakeLog(), "error 103;error 103;");
}

TEST(MessagingTest, GuestsAreThereWithoutAConnection) {
    Messaging messaging(TestRights());
    Listener ada(messaging, "!ada");
    ada.Listen("clan");
    messaging.SetGuests("clan", {"odo", "una"});
    // The second list replaces the first, and only the difference is told: odo goes, while una
    // stays without being announced again.
    messaging.SetGuests("clan", {"una"});
    ada.Ask(MethodType::Presence, "clan");
    EXPECT_EQ(ada.TakeLog(), "+odo;+una;-odo;with ada una;");

    // Whoever has to go hears that, and nothing more.
    Listener bela(messaging, "!bela");
    bela.Listen("clan");
    // The third value names a user who still gets this message and is then taken off the channel.
    // So bela misses "ha", and ada sees the leaving between the two messages.
    messaging.Publish({"clan", "bela is out", "bela"});
    messaging.Publish({"clan", "ha"});
    EXPECT_EQ(bela.TakeLog(), "bela is out;");
    EXPECT_EQ(ada.TakeLog(), "+bela;bela is out;-bela;ha;");
}

TEST(MessagingTest, ChannelsWithoutListenersAreForgotten) {
    // Here a token is the name itself and each channel is allowed, so that channels can be made up
    // freely.
    Messaging messaging({[](std::string_view token) { return std::string(token); },
                         [](const std::string&, const std::string&) { return true; }});
    Listener ada(messaging, "ada"), bela(messaging, "bela");
    ada.Listen("ada's");
    bela.Listen("bela's");
    messaging.Publish({"bela's", "1"});
    const uint32_t position = bela.m_position;
    const std::string epoch = bela.m_epoch;
    // Without a listener the channel may be dropped, and the 5000 others then push it out.
    bela.Ask(MethodType::Unsubscribe, "bela's");
    for (int i = 0; i < 5000; ++i)
        messaging.Publish({"made up " + IntText(i), "x"});
    // The sum is 0 only if both histories are empty. The newest channel, checked next, must still
    // have its message.
    EXPECT_LE(messaging.LastMessages("made up 0").size() + messaging.LastMessages("bela's").size(), 0u);
    EXPECT_EQ(messaging.LastMessages("made up 4999").size(), 1u);
    // The channel starts again with two messages. The epoch still fits, but the old position comes
    // from before the channel was forgotten, so nothing may be passed off as a recovery.
    messaging.Publish({"bela's", "2"});
    messaging.Publish({"bela's", "3"});
    bela.TakeLog();
    bela.Listen("bela's", position, epoch);
    EXPECT_EQ(bela.TakeLog(), "") << "nobody knows what was missed";
    messaging.Publish({"ada's", "still here"});
    EXPECT_EQ(ada.TakeLog(), "still here;");

    // One connection may hold only so many subscriptions; somewhere among these hundred the hub
    // begins to refuse.
    for (int i = 0; i < 100; ++i)
        ada.Listen("made up " + IntText(i));
    EXPECT_NE(ada.TakeLog().find("error 103"), std::string::npos) << "one game needs a few";
}

TEST(MessagingTest, DamagedFramesHarmNobody) {
    Messaging messaging(TestRights());
    Listener ada(messaging, "!ada");
    ada.Listen("clan");
    // The frame to be damaged asks for a recovery, so that more of its fields are filled than in a
    // plain subscription.
    ChannelRequest request;
    request.set_channel("clan");
    request.set_recover(true);
    request.set_seq(1);
    const std::string sound = FrameOf(MethodType::Subscribe, request);
    Random random(1);
    // Keeps protobuf from logging its parse errors while the loop runs.
    const google::protobuf::LogSilencer silencer;
    for (int i = 0; i < 5000; ++i) {
        // A new connection per round, so that no round depends on what an earlier frame did to its
        // connection.
        Listener other(messaging, "!bela");
        other.Send(std::string(AsText(Damaged(AsBytes(sound), random))));
    }
    // Some damaged frames may still subscribe bela, whose coming and going ada would see; that is
    // dropped before the check.
    ada.TakeLog();
    messaging.Publish({"clan", "still here"});
    EXPECT_EQ(ada.TakeLog(), "still here;");
}

TEST_F(BackendTest, PlayersAreRemindedOnceWhileTheirDeviceListens) {
    Login();
    const Document tokens = {{"token", "device"}, {"oldToken", ""}};
    Ask("/v1/player/pushToken", tokens);
    const auto second = [&] { m_service->DoWhatIsDue(m_now += 1000); };
    // The log is cut at each ";", which leaves an empty piece at the end to skip. Titles are
    // joined, so a reminder sent twice would show as two words.
    const auto titles = [&](Listener& device) {
        std::vector<std::string> told;
        for (const std::string& text : Split(device.TakeLog(), ';')) {
            if (!text.empty()) told.push_back(ReadJson(text).value()["title"].AsText());
        }
        return Join(told, " ");
    };
    for (int i = 0; i < 3; ++i)
        Fight("1", "0");
    const std::string slot = "?id=" + Login()["gachaSlots"][0]["id"].AsText();
    Ask("/v1/slot/start" + slot);
    // Empties the gold store, so that in the hour to come the chest is the only thing to be
    // reminded of.
    Ask("/v2/inventory/claimGold?amount=1000");
    {
        Listener device(m_service->Connections(), m_session);
        device.Listen("push:device");
        second();
        EXPECT_EQ(titles(device), "");
        m_now += 3'600'000;
        // Two steps in a row show that the reminder comes once and isn't repeated a second later.
        second();
        second();
        EXPECT_EQ(titles(device), "push_chest_title");
    }
    // A day passes. Nobody listens at first, and the server starts anew.
    m_now += kDayMs;
    second();
    // Restart replaces the service, and a Listener holds a reference to its hub. The earlier
    // device is gone by now, and the next one is made from the new service.
    Restart();
    second();
    Listener device(m_service->Connections(), m_session);
    device.Listen("push:device");
    second();
    second();
    EXPECT_EQ(titles(device), "push_gold_title");
    Ask("/v2/inventory/claimGold?amount=1000");
    Ask("/v1/slot/claim" + slot);
    second();
    EXPECT_EQ(titles(device), "");

    const Document clans = Ask("/v1/team/search", {{"joinType", 1}, {"text", "Ford"}});
    Ask("/v1/team/join?teamId=" + clans["data"][0]["id"].AsText());
    Ask("/v1/team/request?unitGroupName=ArcherGroup");
    second();
    EXPECT_EQ(titles(device), "");
    m_now += 8 * 3'600'000;
    // Eight hours would also fill the gold store; claiming leaves the donation request as the only
    // reminder.
    Ask("/v2/inventory/claimGold?amount=1000");
    second();
    second();
    EXPECT_EQ(titles(device), "push_donation_request_title");

    // The device goes to another player, and the gold of both gets full.
    m_session =
        Ask("/v2/auth/login", {{"playerId", "new"}, {"name", "Bela"}, {"locale", "en-US"}})["sessionId"]
            .AsText();
    // The same token now belongs to the new player. Both have full gold stores a day later, but a
    // single title arrives, so the former owner no longer reaches this device.
    Ask("/v1/player/pushToken", tokens);
    m_now += kDayMs;
    second();
    second();
    EXPECT_EQ(titles(device), "push_gold_title");
}

TEST_F(BackendTest, WhatFailsForOnePlayerHappensForOthers) {
    m_key = "the game's";
    // Leaves m_session at the player made last, so the requests after both calls are bela's.
    const auto begin = [this](const char* name) {
        const Document player =
            Ask("/v2/auth/login", {{"playerId", "new"}, {"name", name}, {"locale", "en-US"}});
        m_session = player["sessionId"].AsText();
        Ask("/v1/player/pushToken", {{"token", name}, {"oldToken", ""}});
        return player["playerId"].AsText();
    };
    const std::string ada = begin("ada");
    begin("bela");
    // The service is ended before the test opens its database file, and the inner block closes the
    // file again before the restart.
    m_service.reset();
    {
        Database database(m_folder + "/realm.db");
        // Text in place of a number makes ada's world unreadable, so the work due for her fails.
        // Bela's reminder has to come nevertheless.
        PutRecord(database, "World/" + ada, WriteBson({{"seed", "no number"}}));
    }
    Restart();
    Ask("/v1/player");
    Listener device(m_service->Connections(), m_session);
    device.Listen("push:ada");
    device.Listen("push:bela");
    m_service->DoWhatIsDue(m_now += kDayMs);
    m_service->DoWhatIsDue(m_now += 1000);
    EXPECT_NE(device.TakeLog().find("push_gold_title"), std::string::npos);
}

TEST_F(BackendTest, PlayersAreInvitedOnceToEachBattleThatIsShown) {
    ShownBattle* battle = New<ShownBattle>();
    battle->weekday = 5;  // 15 January 2027 is a Friday
    battle->hour = 9;
    battle->names = {"Rurik", "Ivo"};
    m_game->shownBattles = {battle};
    Login();
    Listener game(m_service->Connections(), m_session);
    game.Listen("player:" + PlayerOf(m_session));
    // Runs what is due twice, a second apart, so a repeated invitation would show as a second pair
    // of names.
    const auto invitations = [&](int64_t now) {
        m_service->DoWhatIsDue(now);
        m_service->DoWhatIsDue(now + 1000);
        std::vector<std::string> names;
        for (const std::string& text : Split(game.TakeLog(), ';')) {
            if (text.size() < 3) continue;
            // The message is a quoted text: what stands between its first two quotation marks is
            // Base64 of a BSON document.
            const Document told = ReadBson(Base64Decode(Split(text, '"')[1]).value()).value();
            names.push_back(told["left"]["profile"]["name"].AsText() + "-" +
                            told["right"]["profile"]["name"].AsText());
        }
        return Join(names, " ");
    };
    constexpr int64_t kNine = 1'800'003'600'000, kWeek = 7 * kDayMs;
    EXPECT_EQ(invitations(kNine - 2000), "");
    // Without units there are no armies. Nothing stays of a step that is refused.
    auto units = std::exchange(m_game->definitions->units, {});
    EXPECT_EQ(invitations(kNine + 30'000), "");
    m_game->definitions->units = std::move(units);
    EXPECT_EQ(invitations(kNine + 60'000), "Rurik-Ivo");
    EXPECT_EQ(invitations(kNine + 120'000), "");
    EXPECT_EQ(invitations(kNine + kWeek + 3'600'000), "") << "it is over";
    EXPECT_EQ(invitations(kNine + 2 * kWeek), "Rurik-Ivo");
}

TEST_F(BackendTest, ClansThatFightARaidAreNowAndThenInvitedToOneOfItsBattles) {
    ShownBattle* battle = New<ShownBattle>();
    battle->weekday = 6;  // 16 January 2027 is a Saturday, and the raid began on Friday
    battle->hour = 12;
    battle->names = {"Rurik", "Ivo"};
    m_game->shownBattles = {battle};
    m_game->newPlayer->mmr = 2000;
    Login();
    Listener game(m_service->Connections(), m_session);
    game.Listen("player:" + PlayerOf(m_session));
    Document told;
    // Gives the first invitation found, either to a raid or to a shown battle, and leaves its
    // document in told for closer checks. It also sets m_now, so later requests happen at the same
    // time.
    const auto invitation = [&](int64_t now) {
        m_now = now;
        m_service->DoWhatIsDue(now);
        for (const std::string& text : Split(game.TakeLog(), ';')) {
            if (text.size() < 3) continue;
            told = ReadBson(Base64Decode(Split(text, '"')[1]).value()).value();
            if (!told["raidData"].IsNull())
                return "raid of " + told["raidData"]["teamRaid"]["teamId"].AsText();
            if (!told["left"].IsNull()) return told["left"]["profile"]["name"].AsText();
        }
        return std::string();
    };
    constexpr int64_t kNoon = 1'800'100'800'000, kWeek = 7 * kDayMs;
    EXPECT_EQ(invitation(kNoon + kWeek), "Rurik") << "the player has no clan";
    const std::string clan =
        Ask("/v1/team/search", {{"joinType", 1}, {"text", "Ford"}})["data"][0]["id"].AsText();
    Ask("/v1/team/join?teamId=" + clan);
    ASSERT_EQ(m_error, "");
    // Being in a clan isn't enough: without a raid battle fought, the shown battle is still the
    // one offered.
    EXPECT_EQ(invitation(kNoon + 2 * kWeek), "Rurik");
    // The player has yet to claim the reward of Wednesday's raid.
    m_now = kNoon + 4 * kWeek - 3 * kDayMs;
    const Document player = Login(), raid = Ask("/v1/raid/current");
    Document army;
    // The battle request wants the whole event level back, so the one with the version used as
    // active army is picked from the login.
    for (const Document& each : player["eventLevels"].AsArray())
        if (each["version"].AsText() == "pve_0") army = each;
    Ask("/v4/raid/battle?teamRaidId=" + raid["teamRaid"]["_id"].AsObjectId().Text(),
        {{"activeArmy", "pve_0"}, {"eventLevels", Document::Array{army}}});
    ASSERT_EQ(m_error, "");
    EXPECT_EQ(invitation(kNoon + 4 * kWeek), "raid of " + clan);
    // The invitation is to the encounter after the one seen on Wednesday, since that one has been
    // fought in the meantime.
    EXPECT_EQ(told["raidData"]["raidEncounter"]["runningNumber"].AsInt32(),
              raid["raidEncounter"]["runningNumber"].AsInt32() + 1);
    EXPECT_FALSE(told["opponent"]["profile"]["team"]["clanTag"].AsText().empty()) << "for the flag";
}

}  // namespace
}  // namespace Backend
