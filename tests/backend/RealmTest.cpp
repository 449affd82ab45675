#include "backend/storage/Realm.h"

#include <algorithm>
#include <filesystem>

#include "Long.h"
#include "backend/Backend.h"
#include "backend/storage/Tables.h"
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

template <class Record>
std::vector<std::string> IdsIn(Realm& realm) {
    std::vector<std::string> ids;
    for (const auto& [id, entry] : realm.List<Record>())
        ids.emplace_back(id);
    return ids;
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
            realm.Add<Account>(id).seed = 1;
        realm.Keep();
    });
    open([](Realm& realm) {
        const auto change = [&] {
            realm.Edit<Account>("a")->seed = 2;
            realm.Edit<Account>("b")->seed = 3;
            realm.Add<Account>("d");
            realm.Remove<Account>("c");
            EXPECT_EQ(IdsIn<Account>(realm), (std::vector<std::string>{"a", "b", "d"}));
        };
        change();
        realm.Undo();
        EXPECT_EQ(IdsIn<Account>(realm), (std::vector<std::string>{"a", "b", "c"}));
        EXPECT_EQ(realm.Find<Account>("a")->seed, 1);
        EXPECT_TRUE(realm.Changes().empty());
        change();
        EXPECT_EQ(realm.Changes().size(), 4u);
        realm.Keep();
        EXPECT_TRUE(realm.Changes().empty());
        realm.Edit<Account>("a")->seed = 9;
    });
    open([](Realm& realm) {
        EXPECT_EQ(IdsIn<Account>(realm), (std::vector<std::string>{"a", "b", "d"}));
        EXPECT_EQ(realm.Find<Account>("a")->seed, 2);
        EXPECT_EQ(realm.Find<Account>("b")->seed, 3);
        EXPECT_EQ(realm.Find<Account>("c"), nullptr);
    });
}

TEST_F(RealmTest, TheFileOfOlderGamesGoesOnInTheDatabase) {
    const Document player = Login();
    m_service.reset();
    Document world;
    {
        Realm realm(m_folder);
        realm.Open(m_now);
        world = ReadBson(realm.Find<Account>(player["playerId"].AsText())->ToBSON()).value();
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

/// The copy of the account doesn't know the player's session.
TEST_F(RealmTest, WhoHasLoggedInSinceTheCopyWasMadeGetsIt) {
    m_key.clear();
    Restart();
    const std::string id = LoginAs("", "")["playerId"].AsText();
    Restart();
    LoginAs(id, m_session);  // the copy is made before it
    for (int i = 0; i < 3; ++i)
        LoginAs(id, m_session);
    m_service.reset();
    PutRecord(*std::make_unique<Database>(File()), "World/" + id, {}, {});
    Restart();
    LoginAs(id, m_session);
    EXPECT_EQ(m_error, "PROGRESS_LOST");
    const std::string session = std::exchange(m_session, id + ".guessed");
    Ask("/v1/player/restore?id=" + id);
    EXPECT_EQ(m_error, "NOT_FOUND");
    m_session = session;
    Ask("/v1/player/restore?id=" + id);
    EXPECT_EQ(m_error, "");
    EXPECT_EQ(LoginAs(id, session)["name"].AsText(), "Ada");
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

/// What a server leaves that is killed now.
std::string FolderOfKilled(const std::string& folder) {
    const std::string killed = folder + "/killed";
    std::filesystem::remove_all(killed);
    Files::MakeFolder(killed);
    for (const std::string& name : Files::List(folder))
        if (name.starts_with("realm.db")) Files::Copy(folder + "/" + name, killed + "/" + name);
    return killed;
}

TEST_F(RealmTest, ADamagedLogLosesNothingWithoutAWord) {
    Login();
    const int before = Ask("/v2/inventory/claimGold?amount=1")["resources"]["coins"].AsInt32();
    Restart();
    Login();
    m_now += 3'600'000;
    for (int i = 0; i < 5; ++i)
        Ask("/v2/inventory/claimGold?amount=10");
    const int coins = Login()["resources"]["coins"].AsInt32();
    EXPECT_GT(coins, before);
    const std::string folder = FolderOfKilled(m_folder), log = folder + "/realm.db-wal";
    m_service.reset();
    const Bytes whole = Files::Read(log).value();

    Random chance(1);
    int asked = 0;
    for (int i = 0; i < WholeOrShort(200, 20); ++i) {
        Bytes damaged = whole;
        damaged[static_cast<size_t>(chance.Range(0, static_cast<int>(whole.size())))] ^= 1;
        const std::string own = FolderOfKilled(folder);
        Files::Write(own + "/realm.db-wal", damaged);
        m_service = std::make_unique<Service>(m_game.Get(), own, std::map<std::string, Bytes>(), m_key);
        Document player = LoginAs("", "");
        if (m_error == "PROGRESS_LOST") {
            ++asked;
            Ask("/v1/player/restore");
            EXPECT_EQ(m_error, "");
            player = LoginAs("", "");
            EXPECT_EQ(Files::Read(own + "/damaged-1.db-wal"), damaged) << "it is kept as it was";
        } else {
            EXPECT_EQ(player["resources"]["coins"].AsInt32(), coins);
        }
        EXPECT_GE(player["resources"]["coins"].AsInt32(), before);
        m_service.reset();
    }
    EXPECT_GT(asked, 0);
}

TEST_F(RealmTest, WhatIsNoLongerUnderstoodCountsAsDamaged) {
    const std::string ada = LoginAs("", "")["playerId"].AsText();
    const std::string bela = LoginAs("new", "", "Bela")["playerId"].AsText();
    Restart();
    LoginAs(bela, "");
    m_now += 86'400'000;  // the copy of today has it, too
    const auto spoil = [&](const std::string& player) {
        // As if a later game had made a text of the number.
        m_service.reset();
        {
            Database database(File());
            const std::string key = "World/" + player;
            Document world;
            ReadRecords(database, kOneRecord,
                        [&](const RecordRow& row) { world = ReadBson(row.content).value(); }, {key});
            world.Set("seed", "one");
            PutRecord(database, key, WriteBson(world));
        }
        Restart();
    };
    spoil(ada);
    LoginAs(bela, "");
    EXPECT_EQ(Ask("/v1/team/findPlayer?query=ada")["data"].AsArray().size(), 0u);
    EXPECT_EQ(m_error, "") << "others go on";
    LoginAs(ada, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST");
    Ask("/v1/player/restore?id=" + ada);
    EXPECT_EQ(LoginAs(ada, "")["name"].AsText(), "Ada");

    spoil(bela);
    LoginAs(bela, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST") << "no search has met this one";
}

TEST_F(RealmTest, RequestsThatComeAgainAreNeverPaidTwice) {
    Login();
    m_now += 3'600'000;
    const auto coins = [this] { return Ask("/v1/player")["resources"]["coins"].AsInt32(); };
    const auto again = [this](const Request& request) {
        const Answer answer = m_service->Handle(request, m_now);
        return answer.playError.empty() ? ReadBson(answer.body).value()["resources"]["coins"].AsInt32() : -1;
    };
    const Request claim = Signed("GET", "/v2/inventory/claimGold?amount=20&ts=first");
    const int paid = again(claim);
    for (int i = 0; i < 59; ++i)
        Ask("/v2/inventory/claimGold?amount=1");
    const int later = coins();
    Restart();
    EXPECT_EQ(again(claim), paid) << "the same answer";
    for (int i = 0; i < 20; ++i)
        Ask("/v1/player/updateUI?uiState=" + std::string(i % 2 ? "old" : "na"));
    EXPECT_EQ(again(claim), -1);
    EXPECT_EQ(coins(), later);

    // They go with their session.
    const std::string first = m_session;
    for (int i = 0; i < 3; ++i)
        LoginAs("", m_session);
    EXPECT_EQ(m_service->Handle(claim, m_now).playError, "SESSION_ERROR");
    m_service.reset();
    int known = 0;
    Database(File()).Run("SELECT session FROM requests WHERE player <> ''", {},
                         [&](const Database::Row&) { ++known; });
    EXPECT_EQ(known, 0);
}

TEST_F(RealmTest, AServerThatRunsOnIsCopiedEachDay) {
    const std::string id = Login()["playerId"].AsText();
    for (int day = 0; day < 5; ++day) {
        Ask("/v2/inventory/claimGold?amount=1");
        m_service->DoWhatIsDue(m_now += 86'400'000);
    }
    EXPECT_EQ(FilesLike("copy-").size(), 3u);
    const int coins = Ask("/v1/player")["resources"]["coins"].AsInt32();
    m_service.reset();
    Files::Write(File(), std::string_view("nothing"));
    Restart();
    LoginAs(id, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST");
    Ask("/v1/player/restore");
    EXPECT_EQ(LoginAs(id, "")["resources"]["coins"].AsInt32(), coins);
}

TEST_F(RealmTest, AMonthOfPlayStaysSmall) {
    Login();
    const Document clans = Ask("/v1/team/search", {{"joinType", 1}, {"text", "Ford"}});
    Ask("/v1/team/join?teamId=" + clans["data"][0]["id"].AsText());
    const int days = WholeOrShort(30, 5);
    for (int battle = 0; battle < 100; ++battle) {
        if (battle % (100 / days) == 0) {
            m_now += 86'400'000;
            Restart();
            Login();
        }
        const std::string id = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
        Ask("/v7/match/ranked",
            {{"id", id}, {"playerValue", Sha256Hex(id + "1")}, {"opponentValue", Sha256Hex(id + "0")}});
        ASSERT_EQ(m_error, "");
        Ask("/v2/inventory/claimGold?amount=100");
    }
    m_service.reset();
    EXPECT_LT(Files::Size(File()), 800'000);
}

/// The first games with a database have left this one: Ada is in a clan, and Bela has just claimed gold.
TEST_F(RealmTest, StoredDatabasesGoOn) {
    constexpr const char *kBelasSession =
                             "80ccef75-cd10-4861-99dc-356d02a06306.44e6b8cd-8734-4bf2-9ae2-a68389f35173",
                         *kClan = "8d55c467abcddeb7dc7c41c4";
    m_service.reset();
    Files::Copy("tests/backend/realm-0.db", File());
    Restart();
    m_now = 1'800'003'600'000;
    m_session = kBelasSession;
    const Request claim = Signed("GET", "/v2/inventory/claimGold?amount=100&ts=last");
    EXPECT_EQ(m_service->Handle(claim, m_now).playError, "VALIDATION_ERROR") << "it is not paid again";
    const Document bela = LoginAs("", "");
    EXPECT_EQ(bela["name"].AsText(), "Bela");
    EXPECT_EQ(bela["resources"]["coins"].AsInt32(), 700);

    const Document found = Ask("/v1/team/findPlayer?query=ada")["data"];
    const auto ada = std::ranges::find(found.AsArray(), "Ada",
                                       [](const Document& player) { return player["name"].AsText(); });
    ASSERT_NE(ada, found.AsArray().end());
    const Document player = LoginAs((*ada)["playerId"].AsText(), "");
    EXPECT_EQ(player["teamData"]["id"].AsText(), kClan);
    EXPECT_EQ(player["resources"]["gems"].AsInt32(), 0);
    EXPECT_GT(player["mmr"].AsInt32(), bela["mmr"].AsInt32());
}

}  // namespace
}  // namespace Backend
