#include "backend/storage/Realm.h"

#include <fcntl.h>

#include <algorithm>
#include <filesystem>
#include <functional>

#include "Long.h"
#include "backend/Backend.h"
#include "backend/FullDisk.h"
#include "backend/storage/Tables.h"
#include "base/Random.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "support/LogReader.h"

static std::function<void()> s_beforeMove;

/// Each move of a file in this program comes by here.
extern "C" int rename(const char* file, const char* place) noexcept {
    if (s_beforeMove) s_beforeMove();
    return renameat(AT_FDCWD, file, AT_FDCWD, place);
}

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
    /// As another game would have written it.
    template <class Edit>
    void ChangeRecord(const std::string& key, const Edit& edit) {
        m_service.reset();
        {
            Database database(File());
            Document record;
            ReadRecords(database, kOneRecord,
                        [&](const RecordRow& row) { record = ReadBson(row.content).value(); }, {key});
            edit(record);
            PutRecord(database, key, WriteBson(record));
        }
        Restart();
    }
    std::vector<std::string> FilesLike(std::string_view part) const {
        std::vector<std::string> files = Files::List(m_folder);
        std::erase_if(files, [&](const std::string& name) { return name.find(part) == name.npos; });
        return files;
    }
};

/// What a server leaves that is killed now.
std::string FolderOfKilled(const std::string& folder) {
    const std::string killed = folder + "/killed";
    std::filesystem::remove_all(killed);
    Files::MakeFolder(killed);
    for (const std::string& name : Files::List(folder))
        if (name.starts_with("realm.db")) Files::Copy(folder + "/" + name, killed + "/" + name);
    return killed;
}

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
    } logins[] = {{"", "PROGRESS_LOST"},
                  {id, "PROGRESS_LOST"},
                  {id + ".", "PROGRESS_LOST"},
                  {belas, "PROGRESS_LOST"},
                  {adas, ""},
                  {adas, ""}};
    for (const auto& [session, error] : logins) {
        LoginAs(id, session);
        EXPECT_EQ(m_error, error) << session;
        m_session = session;
        Ask("/v1/player/backup?id=" + id);
        EXPECT_EQ(m_error, *error ? "BACKUP_NOT_FOUND" : "") << session;
    }
    for (int i = 0; i < 3; ++i)
        LoginAs(id, m_session);
    m_session = adas;
    Ask("/v1/player");
    EXPECT_EQ(m_error, "SESSION_ERROR") << "it only serves to log in";

    m_key = "the host's game's";
    Restart();
    LoginAs("", "");
    EXPECT_EQ(m_error, "PLAYER_UNKNOWN") << "a friend's account isn't the host's";
    const std::string host = LoginAs("new", "")["playerId"].AsText();
    EXPECT_EQ(LoginAs("", "")["playerId"].AsText(), host);
}

/// Older servers noted whoever came last, also friends.
TEST_F(RealmTest, WhereSeveralHavePlayedTheHostSaysWhoTheyAre) {
    const std::string ada = LoginAs("", "")["playerId"].AsText();
    const auto noteAsBefore = [](Document& commons) {
        commons.Set("lastPlayer", commons["ownPlayer"]);
        commons.Remove("ownPlayer");
    };
    ChangeRecord("Commons/", noteAsBefore);
    EXPECT_EQ(LoginAs("", "")["playerId"].AsText(), ada) << "nobody else has played here";

    const std::string bela = LoginAs("new", "", "Bela")["playerId"].AsText();
    ChangeRecord("Commons/", noteAsBefore);
    for (const char* forgotten : {"", "unknown"}) {
        const Request login = Signed("POST", "/v2/auth/login", WriteBson({{"playerId", forgotten}}));
        const Answer answer = m_service->Handle(login, m_now);
        EXPECT_EQ(answer.playError, "PLAYER_UNKNOWN") << forgotten;
        EXPECT_EQ(AsText(answer.body), std::min(ada, bela) + "," + std::max(ada, bela)) << forgotten;
    }
    EXPECT_EQ(LoginAs(ada, "")["playerId"].AsText(), ada);
    EXPECT_EQ(LoginAs("", "")["playerId"].AsText(), ada) << "they are asked once";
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

    const std::string copy = FolderOfKilled(m_folder);
    m_service = std::make_unique<Service>(m_game.Get(), copy, std::map<std::string, Bytes>(), m_key);
    const std::string cleo = LoginAs("new", "", "Cleo")["playerId"].AsText(), cleos = m_session;
    Restart();
    EXPECT_EQ(LoginAs(cleo, cleos)["playerId"].AsText(), ada) << m_error << ": Cleo only plays in the copy";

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

/// Players of a server for several, who lose what the server has kept of them.
class LostWays : public RealmTest {
  protected:
    /// It shows what it heard last, its session only to the server that gave it.
    struct Device {
        std::string id, session, server = {};
    };
    /// What its player sees of a start.
    std::string Play(Device& device) {
        m_session = "";
        const std::string server = Ask("/v3/auth/check")["serverId"].AsText();
        const std::string shown =
            device.server.empty() || device.server == server ? device.session : std::string();
        m_session = shown;
        Ask("/v1/player/backup?id=" + device.id);
        const bool isListed = m_error.empty();
        Document player = LoginAs(device.id, shown);
        std::string seen = "own progress";
        if (m_error == "PROGRESS_LOST") {
            Ask("/v1/player/restore?id=" + device.id);
            if (!m_error.empty()) return "a loss";
            seen = "the copy";
            player = LoginAs(device.id, shown);
        }
        if (!m_error.empty()) return m_error;
        const Device known = std::exchange(device, {player["playerId"].AsText(), m_session, server});
        if (device.id != known.id) return "a new player";
        return isListed ? seen : "no account to change to";
    }
    void PlayAgain(Device& device, int times) {
        for (int i = 0; i < times; ++i)
            EXPECT_EQ(Play(device), "own progress");
    }
    void PutFolder(const std::map<std::string, Bytes>& files) {
        m_service.reset();
        for (const std::string& name : Files::List(m_folder))
            Files::Delete(m_folder + "/" + name);
        for (const auto& [name, content] : files)
            Files::Write(m_folder + "/" + name, content);
        Restart();
    }
    std::map<std::string, Bytes> ReadFolder() {
        m_service.reset();
        std::map<std::string, Bytes> files;
        for (const std::string& name : Files::List(m_folder))
            files[name] = Files::Read(m_folder + "/" + name).value();
        Restart();
        return files;
    }
    void LoseDatabase() {
        m_service.reset();
        Files::Write(File(), std::string_view("nothing"));
        Restart();
    }

    /// Ada plays on a new server, which is killed and loses its log.
    void BeginWithoutLog(bool isOlder = false) {
        PutFolder({});
        m_phone = {};
        Play(m_phone);
        if (isOlder) {
            m_service->DoWhatIsDue(m_now);  // makes a copy
            PlayAgain(m_phone, 3);
        }
        std::map<std::string, Bytes> files;
        for (const std::string& name : Files::List(m_folder))
            if (!name.ends_with("-wal") && !name.ends_with("-shm"))
                files[name] = Files::Read(m_folder + "/" + name).value();
        if (isOlder) {
            const std::string older = m_folder + "/older";
            Files::Write(older, files["realm.db"]);
            PutRecord(*std::make_unique<Database>(older), "Commons/", New<Commons>()->ToBSON());
            files["realm.db"] = Files::Read(older).value();
        }
        PutFolder(files);
    }

    Device m_phone, m_laptop, m_belas;
};

TEST_F(LostWays, LeadBackOrTellOfIt) {
    constexpr const char *kOwn = "own progress", *kCopy = "the copy", *kLoss = "a loss",
                         *kNew = "a new player";
    const auto playOnLaptop = [&](int times) {
        m_laptop = m_phone;  // with the game's files
        PlayAgain(m_laptop, times);
    };
    const struct {
        const char* name;
        std::function<void()> happens;  ///< Ada has played, and a copy was made
        const char *phone, *laptop, *belas;
    } cases[] = {
        {"the folder comes back from a backup",
         [&] {
             const auto backup = ReadFolder();
             playOnLaptop(3);
             PlayAgain(m_phone, 3);
             Play(m_belas);
             PutFolder(backup);
         },
         kOwn, kOwn, kLoss},
        {"the database is lost",
         [&] {
             playOnLaptop(2);
             PlayAgain(m_phone, 2);
             LoseDatabase();
         },
         kCopy, kOwn, kNew},
        {"another device plays", [&] { playOnLaptop(3); }, kOwn, kOwn, kNew},
        {"an account and its logins are lost, and a session of long ago is shown first",
         [&] {
             const Device before = m_phone;
             PlayAgain(m_phone, 13);
             m_laptop = std::exchange(m_phone, before);
             m_service.reset();
             for (const char* kind : {"World/", "Logins/"})
                 PutRecord(*std::make_unique<Database>(File()), kind + m_phone.id, {}, {});
             Restart();
         },
         kCopy, kOwn, kNew},
        {"only the copies are left",
         [&] {
             m_service.reset();
             Files::Delete(File());
             Restart();
         },
         kCopy, kNew, kNew},
        {"the log is lost in the first run",
         [&] {
             BeginWithoutLog();
             m_laptop = {};
         },
         kLoss, kNew, kNew},
        {"the log is lost in the first run, and only copies have the key, as older games leave it",
         [&] {
             BeginWithoutLog(true);
             m_laptop = {};
         },
         kCopy, kNew, kNew},
        {"the folder is deleted, to begin anew", [&] { PutFolder({}); }, kNew, kNew, kNew},
        {"a game without signed sessions is brought up to date, and the database is lost",
         [&] {
             constexpr const char* kId = "80ccef75-cd10-4861-99dc-356d02a06306";
             m_laptop = m_phone = {kId, std::string(kId) + ".44e6b8cd-8734-4bf2-9ae2-a68389f35173"};
             PutFolder({{"realm.db", Files::Read("tests/backend/realm-0.db").value()}});
             PlayAgain(m_phone, 5);
             PlayAgain(m_laptop, 1);
             LoseDatabase();
         },
         kCopy, kOwn, kNew},
    };
    m_key.clear();
    for (const auto& [name, happens, phone, laptop, belas] : cases) {
        SCOPED_TRACE(name);
        m_phone = m_laptop = m_belas = {};
        PutFolder({});
        Play(m_phone);
        Restart();
        Play(m_phone);
        happens();
        EXPECT_EQ(Play(m_phone), phone);
        EXPECT_EQ(Play(m_laptop), laptop);
        EXPECT_EQ(Play(m_belas), belas);
    }
}

TEST_F(LostWays, AreClosedToStrangers) {
    m_key.clear();
    Restart();
    Play(m_phone);
    Restart();
    Play(m_phone);
    Play(m_belas);
    LoseDatabase();
    const std::string& session = m_belas.session;
    for (const std::string& guessed :
         {std::string(), m_phone.id + ".guessed", session, m_phone.id + session.substr(session.rfind('.'))}) {
        Device strangers{m_phone.id, guessed};
        EXPECT_EQ(Play(strangers), "a loss") << guessed;
        const Request login = Signed("POST", "/v2/auth/login?guessed=" + guessed,
                                     WriteBson({{"playerId", m_phone.id}, {"sessionId", guessed}}));
        EXPECT_TRUE(m_service->Handle(login, m_now).body.empty()) << "no copy is offered to them";
    }
    EXPECT_EQ(Play(m_phone), "the copy");
}

/// Older games noted each rescue, and then took all who came from elsewhere for players who were lost.
TEST_F(LostWays, DontConcernVisitors) {
    m_key.clear();
    Restart();
    Play(m_phone);
    ChangeRecord("Commons/", [](Document& commons) { commons.Set("hasLost", true); });
    m_belas = {"bela", "bela.session"};  // of another server
    EXPECT_EQ(Play(m_belas), "a new player");
}

/// They have other tables, and the newest one has other accounts, too.
TEST_F(LostWays, LeadThroughTheCopiesOfLaterGames) {
    m_key.clear();
    Restart();
    Play(m_phone);
    for (int day = 0; day < 2; ++day) {
        m_now += 86'400'000;
        Restart();
        PlayAgain(m_phone, 1);
    }
    m_service.reset();
    const std::vector<std::string> copies = FilesLike("copy-");
    ASSERT_EQ(copies.size(), 2u);
    for (const std::string& name : copies) {
        Database copy(m_folder + "/" + name, Database::Use::Kept);
        copy.Run("PRAGMA user_version = 99");
        if (name == copies.back()) PutRecord(copy, "World/" + m_phone.id, WriteBson({{"seed", "one"}}));
    }
    LoseDatabase();
    LoginAs(m_phone.id, m_phone.session);
    ChangeRecord("LostWorld/" + m_phone.id, [](const Document& lost) {
        EXPECT_EQ(ReadBson(lost["unread"].AsBinary()).value()["seed"].AsText(), "one") << "for later games";
    });
    EXPECT_EQ(Play(m_phone), "the copy");
    EXPECT_EQ(FilesLike("damaged-").size(), 3u) << "they are kept";
}

/// Older servers noted whoever came last. A friend who is left isn't the host, whose copy waits for them.
TEST_F(LostWays, LetTheHostSayWhoTheyAre) {
    const std::string ada = LoginAs("", "")["playerId"].AsText(),
                      bela = LoginAs("new", "", "Bela")["playerId"].AsText();
    Restart();
    LoginAs(ada, "");  // the first in a start makes a copy
    const auto whole = ReadFolder();
    const struct {
        const char* name;
        std::string last;
        std::vector<std::string> damaged;
        bool hasCopies = true;
    } cases[] = {{"the host's, who came last", ada, {ada}},
                 {"the host's, and a friend came last", bela, {ada}},
                 {"the host's, without a copy", bela, {ada}, false},
                 {"a friend's, who came last", bela, {bela}},
                 {"both", bela, {ada, bela}}};
    for (const auto& [name, last, damaged, hasCopies] : cases) {
        SCOPED_TRACE(name);
        PutFolder(whole);
        ChangeRecord("Commons/", [&last](Document& commons) {
            commons.Remove("ownPlayer");
            commons.Set("lastPlayer", last);
        });
        m_service.reset();
        for (const std::string& id : damaged)
            PutRecord(*std::make_unique<Database>(File()), "World/" + id, {}, {});
        for (const std::string& copy : FilesLike("copy-"))
            if (!hasCopies) Files::Delete(m_folder + "/" + copy);
        Restart();
        const Answer answer =
            m_service->Handle(Signed("POST", "/v2/auth/login", WriteBson({{"playerId", ""}})), m_now);
        EXPECT_EQ(answer.playError, "PLAYER_UNKNOWN");
        std::vector<std::string> offered = Split(AsText(answer.body), ',');
        std::ranges::sort(offered);
        EXPECT_EQ(offered, (std::vector{std::min(ada, bela), std::max(ada, bela)}));
        if (!hasCopies) continue;
        EXPECT_EQ(Ask("/v1/player/backup?id=" + ada)["name"].AsText(), "Ada");
        LoginAs(ada, "");
        if (m_error == "PROGRESS_LOST") Ask("/v1/player/restore?id=" + ada);
        EXPECT_EQ(LoginAs(ada, "")["name"].AsText(), "Ada");
    }
}

/// Ada has more than her last copy. Each test of these finds the same files again, and less room beside them.
class FullDisks : public RealmTest {
  protected:
    void SetUp() override {
        RealmTest::SetUp();
        m_bela = LoginAs("", "", "Bela")["playerId"].AsText();
        m_ada = LoginAs("new", "")["playerId"].AsText();
        Restart();
        m_copied = WorthOf(LoginAs(m_ada, ""));
        Ask("/v4/shop/purchase?itemId=recruitersBundle");
        m_worth = WorthOf(LoginAs(m_ada, ""));
        ASSERT_NE(m_worth, m_copied);
        m_service.reset();
        for (const std::string& name : Files::List(m_folder))
            m_files[name] = Files::Read(m_folder + "/" + name).value();
    }

    /// What goes wrong does so at some sizes only.
    template <class Play>
    void PlayWithLittleRoom(const Play& play) {
        constexpr int kSteps = 24;
        const int64_t size = std::ssize(m_files["realm.db"]);
        for (int step = 0; step < kSteps && !HasFatalFailure(); ++step) {
            SCOPED_TRACE(step);
            m_service.reset();
            Files::DeleteFolder(m_folder);
            Files::MakeFolder(m_folder);
            for (const auto& [name, content] : m_files)
                Files::Write(m_folder + "/" + name, content);
            play(size * step / 8);
        }
    }

    std::string m_ada, m_bela, m_copied, m_worth;
    std::map<std::string, Bytes> m_files;
};

TEST_F(FullDisks, SpoilNoRescue) {
    Database(File()).Run("UPDATE records SET checksum = '' WHERE key = ?", {"World/" + m_bela});
    m_files["realm.db"] = Files::Read(File()).value();
    int refused = 0;
    PlayWithLittleRoom([&](int64_t room) {
        {
            const FullDisk disk(m_folder, room);
            Restart();
            const Document player = LoginAs(m_ada, "");
            if (m_error.empty()) {
                EXPECT_EQ(WorthOf(player), m_worth);
            } else {
                EXPECT_EQ(m_error, "STORAGE_FULL");
                ++refused;
            }
            m_service.reset();
        }
        Restart();
        ASSERT_EQ(WorthOf(LoginAs(m_ada, "")), m_worth) << m_error;
        LoginAs(m_bela, "");
        ASSERT_EQ(m_error, "PROGRESS_LOST");
    });
    EXPECT_GT(refused, 0);
}

TEST_F(FullDisks, SpoilNoCopy) {
    int old = 0;
    PlayWithLittleRoom([&](int64_t room) {
        {
            const FullDisk disk(m_folder, room);
            Restart();
            LoginAs(m_ada, "");
            m_service.reset();
        }
        DeleteLeftovers(File());
        Files::Write(File(), std::string_view("nothing"));
        Restart();
        LoginAs(m_ada, "");
        ASSERT_EQ(m_error, "PROGRESS_LOST");
        Ask("/v1/player/restore?id=" + m_ada);
        ASSERT_EQ(m_error, "");
        const std::string worth = WorthOf(LoginAs(m_ada, ""));
        if (worth != m_worth) {
            ASSERT_EQ(worth, m_copied);
            ++old;
        }
    });
    EXPECT_GT(old, 0);
}

TEST_F(FullDisks, SpoilNoReturnOfADeletedFolder) {
    int refused = 0;
    PlayWithLittleRoom([&](int64_t room) {
        Restart();
        LoginAs(m_ada, "");
        Files::DeleteFolder(m_folder);
        {
            const FullDisk disk(m_folder, room);
            Ask("/v1/player/updateUI?uiState=na");
        }
        if (!m_error.empty()) {
            EXPECT_EQ(m_error, "STORAGE_FULL");
            ++refused;
            Ask("/v1/player/updateUI?uiState=na");
        }
        ASSERT_EQ(m_error, "");
        Restart();
        ASSERT_EQ(WorthOf(LoginAs(m_ada, "")), m_worth) << m_error;
    });
    EXPECT_GT(refused, 0);
}

TEST_F(FullDisks, LetNoRescueBeginThatCantEnd) {
    Files::Write(File(), std::string_view("nothing"));
    std::filesystem::resize_file(File(), std::filesystem::space(m_folder).available + (1 << 30));
    // A server that was killed has left these.
    for (const char* name : {"realm.db.unfinished", "realm.db.unfinished-journal", "copy-2.db.unfinished"})
        Files::Write(m_folder + "/" + name, std::string_view("half"));
    Restart();
    LoginAs(m_ada, "");
    EXPECT_EQ(m_error, "STORAGE_FULL");
    EXPECT_TRUE(FilesLike("unfinished").empty()) << "they take the room";
    EXPECT_TRUE(FilesLike("damaged-").empty());
    std::filesystem::resize_file(File(), 100);
    LoginAs(m_ada, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST") << "it goes on by itself";
}

TEST_F(FullDisks, MissOneCopyADay) {
    const FullDisk disk(m_folder, 1 << 30);
    Restart();
    LoginAs(m_ada, "");
    disk.Leave(0);
    const LogReader log;
    m_now += 86'400'000;
    for (int second = 0; second < 3; ++second)
        m_service->DoWhatIsDue(m_now);
    EXPECT_EQ(
        std::ranges::count_if(
            log.Lines(), [](const std::string& line) { return line.find("no copy of today") != line.npos; }),
        1);
}

/// Large databases aren't read as a whole at each start. Of the very large ones, nothing is looked through.
TEST_F(RealmTest, ADamagedIndexHidesNobody) {
    const std::string bela = LoginAs("", "", "Bela")["playerId"].AsText();
    const std::string ada = LoginAs("new", "")["playerId"].AsText();
    Ask("/v4/shop/purchase?itemId=recruitersBundle");
    const std::string worth = WorthOf(LoginAs(ada, ""));
    LoginAs(bela, "");
    m_service.reset();
    int64_t page = 0, size = 0;
    {
        Database database(File());
        for (int i = 0; i < 20; ++i)  // the copy gets to the players later
            PutRecord(database, "Filler/" + std::to_string(i), Bytes(200'000));
        database.Run("SELECT rootpage FROM sqlite_schema WHERE name = 'sqlite_autoindex_records_1'", {},
                     [&](const Database::Row& row) { page = row.Number(0); });
        database.Run("PRAGMA page_size", {}, [&](const Database::Row& row) { size = row.Number(0); });
    }
    const Bytes whole = Files::Read(File()).value();
    for (const std::string& key : {"World/" + ada, std::string("Commons/")}) {
        for (const int megabytes : {20, 300}) {
            SCOPED_TRACE(key + " " + std::to_string(megabytes));
            m_service.reset();
            Bytes damaged = whole;
            const auto index = damaged.begin() + (page - 1) * size;
            const auto found = std::search(index, index + size, key.begin(), key.end());
            ASSERT_NE(found, index + size);
            *(found + std::ssize(key) - 1) ^= 1;
            Files::Write(File(), damaged);
            std::filesystem::resize_file(File(), static_cast<uintmax_t>(megabytes) << 20);
            Restart();
            const Document player = LoginAs(ada, "");
            EXPECT_EQ(player["playerId"].AsText(), ada) << m_error;
            EXPECT_EQ(WorthOf(player), worth);
        }
    }
    m_service.reset();
    Database(File()).Run("DELETE FROM records WHERE key = 'Commons/'");
    Restart();
    EXPECT_EQ(WorthOf(LoginAs(ada, "")), worth) << m_error;
}

TEST_F(RealmTest, ASecondServerFindsTheDatabaseInUse) {
    Login();
    Files::Delete(File() + ".lock");
    Realm second(m_folder);
    try {
        second.Open(m_now);
        FAIL();
    } catch (const StorageTrouble& trouble) {
        EXPECT_EQ(trouble.code, StorageTrouble::kInUse);
    }
    Login();
    EXPECT_EQ(m_error, "");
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

TEST_F(RealmTest, AServerThatIsKilledInARescueLosesNothing) {
    const std::string bela = LoginAs("", "", "Bela")["playerId"].AsText();
    const std::string ada = LoginAs("new", "")["playerId"].AsText();
    Restart();
    LoginAs(ada, "");
    Ask("/v4/shop/purchase?itemId=recruitersBundle");
    const std::string worth = WorthOf(LoginAs(ada, ""));
    const std::string folder = FolderOfKilled(m_folder);
    m_service.reset();
    {
        Database damaged(folder + "/realm.db");
        damaged.LeaveLog();  // what Ada did last is only there
        damaged.Run("UPDATE records SET checksum = '' WHERE key = ?", {"World/" + bela});
    }
    const auto play = [&](const std::string& own) {
        m_service = std::make_unique<Service>(m_game.Get(), own, std::map<std::string, Bytes>(), m_key);
        EXPECT_EQ(WorthOf(LoginAs(ada, "")), worth) << m_error;
        LoginAs(bela, "");
        EXPECT_EQ(m_error, "PROGRESS_LOST");
        m_service.reset();
        EXPECT_TRUE(Files::Exists(own + "/damaged-1.db"));
        EXPECT_TRUE(Files::Exists(own + "/damaged-1.db-wal"));
    };
    std::vector<std::string> killed;
    s_beforeMove = [&] {
        killed.push_back(m_folder + "/killed-" + std::to_string(killed.size()));
        std::filesystem::copy(folder, killed.back());
    };
    play(folder);
    s_beforeMove = nullptr;
    EXPECT_GT(killed.size(), 2u);
    for (const std::string& own : killed) {
        SCOPED_TRACE(own);
        play(own);
    }
}

TEST_F(RealmTest, WhatIsNoLongerUnderstoodCountsAsDamaged) {
    const std::string ada = LoginAs("", "")["playerId"].AsText();
    const std::string bela = LoginAs("new", "", "Bela")["playerId"].AsText();
    Restart();
    LoginAs(bela, "");
    // As if a later game had made a text of the number.
    const auto spoil = [&](const std::string& player) {
        ChangeRecord("World/" + player, [](Document& account) { account.Set("seed", "one"); });
    };
    spoil(ada);
    LoginAs(bela, "");
    EXPECT_EQ(Ask("/v1/team/findPlayer?query=ada")["data"].AsArray().size(), 0u);
    EXPECT_EQ(m_error, "") << "others go on";
    LoginAs(ada, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST");
    Ask("/v1/player/restore?id=" + ada);
    EXPECT_EQ(LoginAs(ada, "")["name"].AsText(), "Ada");

    LoginAs(bela, "");
    Ask("/v4/shop/purchase?itemId=recruitersBundle");
    const std::string worth = WorthOf(LoginAs(bela, ""));
    spoil(bela);
    LoginAs(bela, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST") << "no search has met this one";

    // The later game finds all of it again.
    ChangeRecord("LostWorld/" + bela, [](Document& lost) {
        Document account = ReadBson(lost["unread"].AsBinary()).value();
        EXPECT_EQ(account["seed"].AsText(), "one");
        account.Set("seed", 1);
        lost.Set("unread", WriteBson(account));
    });
    EXPECT_EQ(WorthOf(LoginAs(bela, "")), worth) << m_error;
    Restart();
    EXPECT_EQ(WorthOf(LoginAs(bela, "")), worth) << m_error;
}

/// Ada has gone on in an earlier game from her copy, and that account is lost, too.
TEST_F(RealmTest, WhatAnotherGameKnewBeforeReturnsOnlyWhenAsked) {
    const std::string ada = LoginAs("", "")["playerId"].AsText();
    Restart();
    LoginAs(ada, "");
    ChangeRecord("World/" + ada, [](Document& account) { account.Set("seed", "one"); });
    LoginAs(ada, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST");
    Restart();  // the copy has it like that
    Ask("/v1/player/restore?id=" + ada);
    LoginAs(ada, "");
    Ask("/v4/shop/purchase?itemId=recruitersBundle");
    EXPECT_EQ(m_error, "");
    m_service.reset();
    Database(File()).Run("UPDATE records SET checksum = '' WHERE key = ?", {"World/" + ada});
    Restart();
    LoginAs(ada, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST");

    ChangeRecord("LostWorld/" + ada, [](Document& lost) {
        Document account = ReadBson(lost["unread"].AsBinary()).value();
        EXPECT_EQ(account["seed"].AsText(), "one");
        account.Set("seed", 1);
        lost.Set("unread", WriteBson(account));
    });
    LoginAs(ada, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST") << "what she has done since then is missing";
    Ask("/v1/player/restore?id=" + ada);
    EXPECT_EQ(LoginAs(ada, "")["name"].AsText(), "Ada");
}

TEST_F(RealmTest, AnAccountThatOnlyAnotherGameUnderstandsCanStillBeFound) {
    const std::string ada = LoginAs("", "")["playerId"].AsText();
    ChangeRecord("World/" + ada, [](Document& account) { account.Set("seed", "one"); });
    LoginAs(ada, "");
    EXPECT_EQ(m_error, "PROGRESS_LOST");
    EXPECT_EQ(Ask("/v1/player/backup?id=" + ada)["name"].AsText(), "Ada") << m_error;
}

/// As if the other game had texts for the seeds: what one understands, the other doesn't.
TEST_F(RealmTest, GamesInTurnKeepWhatTheyDontUnderstand) {
    const auto turn = [](Document& account) {
        const Document seed = account["seed"];
        account.Set("seed", seed.Kind() == ValueKind::Text ? Document(std::stoi(seed.AsText()))
                                                           : Document(std::to_string(seed.AsInt32())));
    };
    const auto turnLost = [&](Document& lost) {
        Document copy = lost["copy"], unread = ReadBson(lost["unread"].AsBinary()).value();
        turn(copy);
        turn(unread);
        lost.Set("copy", copy);
        lost.Set("unread", WriteBson(unread));
    };
    const auto switchGames = [&](std::string_view files) {
        m_service.reset();
        for (const std::string& name : FilesLike(files)) {
            if (!name.ends_with(".db")) continue;
            Database database(m_folder + "/" + name);
            std::map<std::string, Document> records;
            ReadRecords(database, kAllRecords,
                        [&](const RecordRow& row) { records[row.key] = ReadBson(row.content).value(); });
            for (auto& [key, record] : records) {
                if (key.starts_with("World/"))
                    turn(record);
                else if (key.starts_with("LostWorld/"))
                    turnLost(record);
                PutRecord(database, key, WriteBson(record));
            }
        }
        Restart();
    };
    const auto play = [&] {
        m_now += 3'600'000;
        Ask("/v2/inventory/claimGold?amount=1");
        return WorthOf(LoginAs("", ""));
    };

    const std::string id = LoginAs("", "")["playerId"].AsText();
    Restart();
    std::string worth = play();
    switchGames("realm");  // the copy is still of this game
    for (int i = 0; i < 2; ++i) {
        SCOPED_TRACE(i);
        LoginAs(id, "");
        EXPECT_EQ(m_error, "PROGRESS_LOST");
        switchGames(".db");
        EXPECT_EQ(WorthOf(LoginAs(id, "")), worth) << m_error;
        worth = play();
        switchGames(".db");
    }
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

    // A rescue takes them along, and the next ones are still the newest.
    m_service.reset();
    PutRecord(*std::make_unique<Database>(File()), "Filler/", {}, {});
    Restart();
    EXPECT_EQ(again(claim), -1);
    const Request next = Signed("GET", "/v2/inventory/claimGold?amount=1&ts=next");
    EXPECT_EQ(again(next), later + 1);
    EXPECT_EQ(again(next), later + 1);

    // Without their answers they go with their session. A battle's result comes again in a later one.
    for (int i = 0; i < 3; ++i)
        LoginAs("", m_session);
    EXPECT_EQ(m_service->Handle(claim, m_now).playError, "SESSION_ERROR");
    EXPECT_EQ(again(Signed("GET", next.target)), later + 1);
    EXPECT_EQ(coins(), later + 1);
    m_service.reset();
    int known = 0;
    Database(File()).Run("SELECT session FROM requests WHERE player <> ''", {},
                         [&](const Database::Row&) { ++known; });
    EXPECT_EQ(known, 60);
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
    const Document bela = LoginAs(PlayerOf(kBelasSession), "");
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
