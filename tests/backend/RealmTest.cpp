#include "backend/Realm.h"

#include <algorithm>

#include "Long.h"
#include "backend/Backend.h"
#include "base/Random.h"
#include "data/Inventory.h"
#include "data/Player.h"

namespace Backend {
namespace {

namespace Files = Engine::Files;

class RealmTest : public BackendTest {
  protected:
    /// Answers the player; m_session is theirs then.
    Document LoginAs(const std::string& id, const std::string& session, const std::string& name = "Ada") {
        const Document player =
            Ask("/v2/auth/login",
                {{"playerId", id}, {"sessionId", session}, {"name", name}, {"locale", "en-US"}});
        if (m_error.empty()) m_session = player["sessionId"].AsText();
        return player;
    }
    std::string File() const { return m_folder + "/realm.db"; }
    std::vector<std::string> FilesLike(std::string_view part) const {
        std::vector<std::string> files = Files::List(m_folder);
        std::erase_if(files, [&](const std::string& name) { return name.find(part) == name.npos; });
        return files;
    }
};

TEST_F(RealmTest, PlayersOfAServerHaveTheirOwnAndOnlySessionsOpenIt) {
    m_key.clear();
    Restart();
    const Document ada = LoginAs("", ""), bela = LoginAs("", "", "Bela");
    const std::string adas = ada["sessionId"].AsText(), belas = bela["sessionId"].AsText();
    const std::string id = ada["playerId"].AsText();
    EXPECT_NE(id, bela["playerId"].AsText());
    Ask("/v4/shop/purchase?itemId=recruitersBundle");

    // Both send the same bytes.
    m_now += 3'600'000;
    Request claim = Signed("GET", "/v2/inventory/claimGold?ts=1&amount=100");
    const auto goldOf = [&](const std::string& session) {
        claim.sessionId = session;
        return ReadBson(m_service->Handle(claim, m_now).body).value()["resources"];
    };
    EXPECT_EQ(goldOf(belas)["gems"].AsInt32(), bela["resources"]["gems"].AsInt32() - 120);
    EXPECT_EQ(goldOf(adas)["gems"], ada["resources"]["gems"]);
    EXPECT_EQ(goldOf(adas)["coins"].AsInt32(), ada["resources"]["coins"].AsInt32() + 100);

    const struct {
        std::string session;
        const char* error;
    } logins[] = {{"", "SESSION_ERROR"},
                  {id, "SESSION_ERROR"},
                  {id + ".", "SESSION_ERROR"},
                  {belas, "SESSION_ERROR"},
                  {adas, ""},
                  {adas, ""}};
    for (const auto& [session, error] : logins) {
        LoginAs(id, session);
        EXPECT_EQ(m_error, error) << session;
        m_session = session;
        Ask("/v1/player/backup?id=" + id);
        EXPECT_EQ(m_error, *error ? "BACKUP_NOT_FOUND" : "") << session;
    }
    // The game has never heard of the sessions that it got for the last one, and asks with it for good.
    LoginAs(id, m_session);
    LoginAs(id, m_session);
    LoginAs(id, adas);
    EXPECT_EQ(m_error, "SESSION_ERROR") << "long over";
}

TEST_F(RealmTest, TheGamesOwnServerFindsThePlayersOfTheDevice) {
    const std::string ada = LoginAs("", "")["playerId"].AsText(), adas = m_session;
    EXPECT_EQ(LoginAs("", "")["playerId"].AsText(), ada) << "forgot who it is";
    const std::string bela = LoginAs("new", "", "Bela")["playerId"].AsText();
    EXPECT_NE(bela, ada);

    // What the first player did last comes late, and is still theirs.
    const std::string belas = std::exchange(m_session, adas);
    Ask("/v4/shop/purchase?itemId=recruitersBundle");
    EXPECT_EQ(m_error, "");
    m_session = belas;
    Ask("/v4/shop/purchase?itemId=recruitersBundle");
    EXPECT_EQ(m_error, "") << "each has gems for one";
    EXPECT_EQ(LoginAs("", "")["playerId"].AsText(), bela) << "the last one";
    EXPECT_EQ(Ask("/v1/player/backup?id=" + ada)["name"].AsText(), "Ada");
    EXPECT_EQ(LoginAs(ada, "")["playerId"].AsText(), ada);
    EXPECT_EQ(LoginAs("unknown", "")["playerId"].AsText(), ada);

    m_key = "another game's";
    LoginAs(ada, m_session);
    EXPECT_EQ(m_error, "SESSION_ERROR");
    Ask("/v2/inventory/claimGold?amount=1");
    EXPECT_EQ(m_error, "SESSION_ERROR");
}

TEST_F(RealmTest, AllChangesStayOrNone) {
    m_service.reset();
    const auto open = [&](auto use) {
        Realm realm(m_folder);
        realm.Open(m_now);
        use(realm);
    };
    open([](Realm& realm) {
        for (const char* id : {"b", "a", "c"})
            realm.Add<World>(id).seed = 1;
        realm.Keep();
    });
    open([](Realm& realm) {
        const auto change = [&] {
            realm.Edit<World>("a")->seed = 2;
            realm.Edit<World>("b")->seed = 3;
            realm.Add<World>("d");
            realm.Remove<World>("c");
            EXPECT_EQ(realm.Ids<World>(), (std::vector<std::string>{"a", "b", "d"}));
        };
        change();
        realm.Undo();
        EXPECT_EQ(realm.Ids<World>(), (std::vector<std::string>{"a", "b", "c"}));
        EXPECT_EQ(realm.Find<World>("a")->seed, 1);
        EXPECT_TRUE(realm.Changes().empty());
        change();
        EXPECT_EQ(realm.Changes().size(), 4u);
        realm.Keep();
        EXPECT_TRUE(realm.Changes().empty());
        realm.Edit<World>("a")->seed = 9;
    });
    open([](Realm& realm) {
        EXPECT_EQ(realm.Ids<World>(), (std::vector<std::string>{"a", "b", "d"}));
        EXPECT_EQ(realm.Find<World>("a")->seed, 2);
        EXPECT_EQ(realm.Find<World>("b")->seed, 3);
        EXPECT_EQ(realm.Find<World>("c"), nullptr);
    });
}

TEST_F(RealmTest, TheFileOfOlderGamesGoesOnInTheDatabase) {
    const Document player = Login();
    m_service.reset();
    Document world;
    {
        Realm realm(m_folder);
        realm.Open(m_now);
        world = ReadBson(realm.Find<World>(player["playerId"].AsText())->ToBSON()).value();
    }
    world.Set("files", {{"en-US.i18n", {{"md5", "0"}, {"version", 7}}}});
    const std::string old = m_folder + "/world";
    Files::Delete(File());
    Files::Write(old, WriteBson({{"world", world}, {"answers", Document::Array{}}}));
    m_service = std::make_unique<Service>(
        m_game.Get(), m_folder, std::map<std::string, Bytes>{{"en-US.i18n", WriteBson({{"ok", "OK"}})}},
        m_key);
    EXPECT_EQ(Login()["resources"]["units"], player["resources"]["units"]);
    EXPECT_EQ(Ask("/v3/auth/check", Document::Fields())["files"][0]["version"].AsText(), "8");
    EXPECT_FALSE(Files::Exists(old));

    // A damaged one costs nobody anything without a word.
    m_service.reset();
    Files::Delete(File());
    Files::Write(old, std::string_view("not a world"));
    Restart();
    LoginAs(player["playerId"].AsText(), "");
    EXPECT_EQ(m_error, "PROGRESS_LOST");
    EXPECT_EQ(AsText(*Files::Read(old + ".damaged")), "not a world");
    EXPECT_EQ(LoginAs("new", "")["name"].AsText(), "Ada");
}

/// What an account is worth.
std::string WorthOf(const Document& player) {
    const Document& has = player["resources"];
    return WriteJson({{"name", player["name"]},
                      {"coins", has["coins"]},
                      {"gems", has["gems"]},
                      {"units", has["units"]},
                      {"levels", player["levels"]}});
}

TEST_F(RealmTest, NoFlippedBitCostsAnythingWithoutAWord) {
    struct Account {
        std::string id, worth;
    };
    std::vector<Account> accounts;
    const auto play = [&](const std::string& id, const char* name) {
        LoginAs(id, "", name);
        Ask("/v4/shop/purchase?itemId=recruitersBundle");
        const Document player = LoginAs("", "");
        accounts.push_back({player["playerId"].AsText(), WorthOf(player)});
    };
    play("", "Ada");
    play("new", "Bela");
    Restart();
    Login();  // the first start that finds something makes a copy
    m_service.reset();
    const Bytes whole = Files::Read(File()).value();
    const std::vector<std::string> copies = FilesLike("copy-");
    ASSERT_EQ(copies.size(), 1u);

    Random chance(1);
    int asked = 0;
    const int flips = WholeOrShort(1000, 40);
    for (int i = 0; i < flips; ++i) {
        const int bit = chance.Range(0, static_cast<int>(whole.size()) * 8);
        SCOPED_TRACE(bit);
        Bytes damaged = whole;
        damaged[static_cast<size_t>(bit / 8)] ^= static_cast<uint8_t>(1 << bit % 8);
        Files::Write(File(), damaged);
        Restart();
        for (const Account& account : accounts) {
            Document player = LoginAs(account.id, "");
            if (m_error == "PROGRESS_LOST") {
                ++asked;
                Ask("/v1/player/restore?id=" + account.id);
                EXPECT_EQ(m_error, "");
                player = LoginAs(account.id, "");
            }
            ASSERT_EQ(m_error, "");
            ASSERT_EQ(player["playerId"].AsText(), account.id);
            ASSERT_EQ(WorthOf(player), account.worth);
        }
        m_service.reset();
        for (const std::string& file : FilesLike("damaged-")) {
            EXPECT_EQ(Files::Read(m_folder + "/" + file), damaged) << "it is kept as it was";
            Files::Delete(m_folder + "/" + file);
        }
    }
    EXPECT_GT(asked, 0);
    EXPECT_LT(asked, 2 * flips) << "one player's damage doesn't concern the other";
}

TEST_F(RealmTest, TheCopiesOfThreeDaysOfPlayAreKept) {
    Login();
    const auto play = [&](int day) {
        m_now += day * 86'400'000LL;
        Restart();
        return Login()["playerId"].AsText();
    };
    for (const int day : {0, 0, 1, 4, 300, -300, 1})
        play(day);
    EXPECT_EQ(FilesLike("copy-").size(), 3u);
    const std::string id = play(0);
    const int coins = Login()["resources"]["coins"].AsInt32();

    // The newest one that can be read serves, whatever the clock said.
    m_service.reset();
    Files::Write(File(), std::string_view("nothing"));
    Restart();
    LoginAs(id, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST");
    Ask("/v1/player/restore");
    EXPECT_EQ(LoginAs(id, "")["resources"]["coins"].AsInt32(), coins);
    Restart();
    EXPECT_EQ(LoginAs(id, "")["playerId"].AsText(), id) << "it is asked once";
}

}  // namespace
}  // namespace Backend
