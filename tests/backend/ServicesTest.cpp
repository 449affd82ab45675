/*
 * Plays a game client and the outside services it would call, against one test backend. AskService
 * sends signed JSON questions straight to the service's handler, while player calls go through
 * Ask; after either, a test looks in m_error for the refusal. LogInAs replaces m_session when it
 * succeeds, so the order of logins decides who speaks next. The tests cover social links, sessions
 * on several devices, support messages and the event log.
 */
#include <filesystem>
#include <fstream>

#include "backend/Backend.h"

namespace Backend {
namespace {

/// What stands in for outside services. It is asked in JSON, and answers in it.
class ServicesTest : public BackendTest {
  protected:
    // A null question becomes a GET without a body, and one with content becomes a POST. An answer
    // that isn't JSON comes back as a null document, so a refusal can be compared with Document().
    Document AskService(const std::string& path, const Document& question = {}) {
        // The counter makes repeated questions differ. With m_asked at 7, "/a" becomes "/a?ts=7"
        // and "/a?token=t" becomes "/a?token=t&ts=7".
        const std::string target =
            path + (path.find('?') == path.npos ? "?" : "&") + "ts=" + std::to_string(m_asked++);
        const std::string json = question.IsNull() ? "" : WriteJson(question);
        const Request request =
            Signed(question.IsNull() ? "GET" : "POST", target, {json.begin(), json.end()});
        const Answer answer = m_service->Handle(request, m_now);
        m_error = answer.playError;
        return ReadJson(AsText(answer.body)).value_or(Document());
    }

    /// Answers who the player is known as in the social network.
    std::string LogInAs(const std::string& player, const std::string& session) {
        const Document answer =
            Ask("/v2/auth/login",
                {{"playerId", player}, {"sessionId", session}, {"name", "Ada"}, {"locale", "en-US"}});
        // A refused login leaves the earlier session in place, so look at m_error before relying
        // on m_session.
        if (m_error.empty()) m_session = answer["sessionId"].AsText();
        return answer["socialIds"]["facebookId"].AsText();
    }
    struct Devices {
        // The order matters: the values are filled in and unpacked by position.
        std::string player, phone, tablet;  ///< the devices' sessions
    };
    /// The server then asks for sessions, as it does of other people's games.
    Devices LogInOnTwoDevices() {
        // Both logins come before the key is cleared, because the second one has no session to
        // show for a player who already exists.
        LogInAs("new", "");
        const std::string player = PlayerOf(m_session), phone = m_session;
        LogInAs(player, "");
        const std::string tablet = m_session;
        m_key.clear();
        Restart();
        return {player, phone, tablet};
    }
    // Needs a logged-in player, or the social login ends in SESSION_ERROR. Asking for the person
    // also counts as showing who sits at the device, which Link depends on.
    std::string ShowPerson() {
        const Document permissions = {{"permissions", Document::Array()}};
        const std::string token = AskService("/social/login", permissions)["token"].AsText();
        return AskService("/social/graph/me?token=" + token)["id"].AsText();
    }
    // Without a choice, a person who belongs to another player stays there and the answer sets
    // actionRequired. A choice settles the conflict.
    Document Link(const std::string& person, const char* choice = "") {
        return Ask("/v1/player/social",
                   {{"network", "facebook"}, {"networkUserId", person}, {"resolveAction", choice}});
    }
};

TEST_F(ServicesTest, OnePersonSitsAtTheDevice) {
    // No player has logged in yet.
    EXPECT_EQ(AskService("/social/login", {{"permissions", Document::Array()}}), Document());
    EXPECT_EQ(m_error, "SESSION_ERROR");
    Login();
    const std::string token =
        AskService("/social/login", {{"permissions", Document::Array{"user_friends"}}})["token"].AsText();
    const Document me = AskService("/social/graph/me?token=" + token);
    EXPECT_EQ(me["first_name"].AsText(), "Robin");
    EXPECT_EQ(me["permissions"]["data"][0]["permission"].AsText(), "user_friends");
    EXPECT_EQ(me["permissions"]["data"][0]["status"].AsText(), "granted");
    const Document friends = AskService("/social/graph/me/friends?token=" + token)["data"];
    ASSERT_EQ(friends.AsArray().size(), 3u);
    EXPECT_TRUE(friends[0]["installed"].AsBool());
    // The field is missing for this friend, which is not the same as false.
    EXPECT_TRUE(friends[2]["installed"].IsNull());

    AskService("/social/graph/me?token=guessed");
    EXPECT_EQ(m_error, "TOKEN_ERROR");
    // The token worked a moment ago, so the next refusal comes from the logout.
    AskService("/social/logout", {{"token", token}});
    AskService("/social/graph/me?token=" + token);
    EXPECT_EQ(m_error, "TOKEN_ERROR");
    m_game->personAtDevice = "";
    AskService("/social/login", {{"permissions", Document::Array()}});
    EXPECT_EQ(m_error, "LOGIN_REFUSED");
}

/// Two players of one device want the person who has logged in to the social network there.
TEST_F(ServicesTest, APersonIsLinkedWithOnePlayer) {
    LogInAs("new", "");
    const std::string first = PlayerOf(m_session), person = ShowPerson();
    EXPECT_FALSE(Link(person)["actionRequired"].AsBool());
    // Logging in again shows that the link was stored with the player, not just confirmed in the
    // answer.
    EXPECT_EQ(LogInAs(first, m_session), person);
    // Kept for later, since the next login overwrites m_session.
    const std::string firstSession = m_session;

    LogInAs("new", "");
    const std::string second = PlayerOf(m_session);
    Link(person);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "they haven't shown who they are";
    ShowPerson();
    Link(m_game->socialPeople.back()->id);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "that is somebody else";
    // The person has been shown now, so what stands in the way is the first player, whom the
    // answer names.
    const Document asked = Link(person);
    EXPECT_TRUE(asked["actionRequired"].AsBool());
    EXPECT_EQ(asked["existingUserId"].AsText(), first);
    EXPECT_EQ(asked["existingUser"]["name"].AsText(), "Ada");
    EXPECT_FALSE(Link(person, "switchToExisting")["actionRequired"].AsBool());

    // This choice moves the link: the second player gains the person and the first one loses it.
    Link(person, "disconnectExisting");
    EXPECT_EQ(LogInAs(second, m_session), person);
    EXPECT_EQ(LogInAs(first, firstSession), "");
    LogInAs(second, m_session);
    Ask("/v1/player/social/disconnect?network=facebook");
    EXPECT_EQ(LogInAs(second, m_session), "");
}

/// They would all be the person at its device, and get the account of whoever came first.
TEST_F(ServicesTest, WhoSharesAServerMeetsNobodyThere) {
    LogInAs("new", "");
    // Both are fetched while the server still has its key, so that the old person and token can be
    // tried after the restart.
    const std::string person = ShowPerson(),
                      token =
                          AskService("/social/login", {{"permissions", Document::Array()}})["token"].AsText();
    EXPECT_FALSE(person.empty());
    m_key.clear();
    Restart();
    AskService("/social/login", {{"permissions", Document::Array()}});
    EXPECT_EQ(m_error, "LOGIN_REFUSED");
    AskService("/social/graph/me?token=" + token);
    EXPECT_EQ(m_error, "TOKEN_ERROR");
    // The error is not SESSION_ERROR: the player is still accepted, and it is the person who is
    // refused.
    Link(person);
    EXPECT_EQ(m_error, "VALIDATION_ERROR");
}

TEST_F(ServicesTest, PlayersGoOnOnEachOfTheirDevices) {
    auto [player, phone, tablet] = LogInOnTwoDevices();
    for (std::string* device : {&phone, &tablet, &phone, &tablet}) {
        // The other device has logged in since this session was handed out, yet it must still be
        // good for a login.
        LogInAs(player, *device);
        EXPECT_EQ(m_error, "");
        LogInAs(player, m_session);
        *device = m_session;
        // Takes the session of the device that is not in use. It could log in again, but other
        // calls with it are refused until then.
        m_session = device == &phone ? tablet : phone;
        Ask("/v2/inventory/claimGold?amount=0");
        EXPECT_EQ(m_error, "SESSION_ERROR") << "one at a time";
    }
}

TEST_F(ServicesTest, NoDeviceLocksOutAnother) {
    auto [player, phone, tablet] = LogInOnTwoDevices();
    // The variable phone keeps its old session through all ten logins, as if each answer were
    // lost. Neither that session nor the tablet's may expire from this.
    for (int i = 0; i < 10; ++i)
        LogInAs(player, phone);  // which never hears the answers
    // Stores the new session in the caller's variable, like a device that did hear the answer.
    const auto goOn = [&](std::string& device) {
        LogInAs(player, device);
        EXPECT_EQ(m_error, "");
        device = m_session;
    };
    goOn(tablet);
    goOn(phone);
    goOn(tablet);

    // Somebody copies the phone's files.
    std::string copy = phone;
    // Phone and copy start from the same session and part ways after their first login. All nine
    // logins have to succeed.
    for (int i = 0; i < 3; ++i) {
        for (std::string* device : {&phone, &copy, &tablet})
            goOn(*device);
    }
}

TEST_F(ServicesTest, TheSupportWritesFirst) {
    Login();
    EXPECT_EQ(AskService("/support/unread")["count"].AsInt32(), 0) << "a greeting is no news";
    m_game->supportMessages.emplace_back("support_progress");
    EXPECT_EQ(AskService("/support/unread")["count"].AsInt32(), 1);
    const Document question = {{"metadata", {{"CurrentRank", "3"}}},
                               {"breadcrumbs", Document::Array{"Enter: MenuState"}}};
    // Opening the page marks the messages as read, so the count falls back to 0.
    const std::string page = AskService("/support/open", question)["page"].AsText();
    EXPECT_EQ(AskService("/support/unread")["count"].AsInt32(), 0);
    EXPECT_TRUE(page.ends_with("/pages/en-US/support")) << page;
    AskService("/support/open", {{"metadata", {{"name", std::string(1000, 'x')}}}});
    EXPECT_EQ(m_error, "VALIDATION_ERROR");
}

TEST_F(ServicesTest, EventsAreKeptApartFromPlayers) {
    Login();
    // A file that can't be opened gives an empty list.
    const auto written = [this](const char* file) {
        std::ifstream stream(m_folder + "/" + file);
        std::vector<std::string> lines;
        for (std::string line; std::getline(stream, line);)
            lines.push_back(line);
        return lines;
    };
    // The size of the database's write-ahead log shows whether something was written to the
    // database; an unreadable file counts as 0.
    const auto lastWrite = [this] {
        return Engine::Files::Read(m_folder + "/realm.db-wal").value_or(Bytes()).size();
    };
    const size_t before = lastWrite();
    // Without this, a missing log would compare 0 with 0 and the test would prove nothing.
    EXPECT_GT(before, 0u);
    constexpr const char* kPath = "/v1/clientAnalytics/sendEvent";
    // The quotes and the line break in the value must be escaped, or one event would spread over
    // several lines and the count of 1000 would be off.
    for (int i = 0; i < 1000; ++i)
        Ask(kPath, {{"eventName", "tap"}, {"values", {{"name", "a \"b\"\n"}}}});
    EXPECT_EQ(lastWrite(), before);
    ASSERT_EQ(written("events.jsonl").size(), 1000u);
    EXPECT_EQ(ReadJson(written("events.jsonl").back()).value()["values"]["name"].AsText(), "a \"b\"\n");

    // An empty name, a value that is a number instead of text, and a name that is too long.
    const Document wrong[] = {{{"eventName", ""}},
                              {{"eventName", "tap"}, {"values", {{"number", 3}}}},
                              {{"eventName", std::string(30'000, 'x')}}};
    for (const Document& event : wrong) {
        Ask(kPath, event);
        EXPECT_EQ(m_error, "VALIDATION_ERROR");
    }
    // 700 events of 15,000 characters make 10.5 million, more than two files of 5,000,000 bytes
    // can hold. The log has to move on to the old file and drop its earliest events.
    for (int i = 0; i < 700; ++i)
        Ask(kPath, {{"eventName", "long"}, {"values", {{"text", std::string(15'000, 'x')}}}});
    for (const char* file : {"events.jsonl", "events.old.jsonl"}) {
        // file_size throws when the file is missing, so this also proves that both exist.
        EXPECT_LE(std::filesystem::file_size(m_folder + "/" + file), 5'000'000u);
        EXPECT_GT(written(file).size(), 0u);
    }
}

}  // namespace
}  // namespace Backend
