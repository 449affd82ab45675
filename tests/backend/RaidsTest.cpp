/*
 * Plays the raids of clans and of the world through the requests that games send, and checks the
 * answers, the errors in m_error and what clans are told. One table of paths and keys for either
 * kind lets the shared tests run for both, while smaller fixtures narrow them to one. A test reads
 * the id of the run from the current raid, begins a battle with it, finishes that battle and
 * claims the reward after the end. Time is m_now, which tests set forward and back, and the rules
 * of the game are changed through m_game. Several tests also restart the server or put its
 * database file back, to see what outlasts that.
 */
#include <map>
#include <set>

#include "Long.h"
#include "backend/Backend.h"
#include "backend/core/Call.h"
#include "backend/endpoints/Season.h"
#include "backend/raids/Raids.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Raid.h"

namespace Backend {
namespace {

constexpr int64_t kHourMs = 60 * kMinuteMs;

/// One of the two raids, for a player who can fight in it.
struct RaidPaths {
    // The id is the name of the query parameter for battles and claims, the state is the key of
    // the raid's data in the answer to a begun battle, and the run is the key of the player's or
    // clan's own record in the current raid.
    const char *name, *current, *battle, *result, *claim, *id, *state, *run;
    // It doubles as the switch between the two kinds: tests take zero for clans and anything else
    // for the world, so clans couldn't be given a later start without changing those conditions.
    int64_t start;  ///< hours after Monday

    // GoogleTest finds this by argument-dependent lookup and prints the name where it would
    // otherwise dump the bytes of the struct.
    friend void PrintTo(const RaidPaths& paths, std::ostream* out) { *out << paths.name; }
};
constexpr RaidPaths kClans = {"clan",
                              "/v1/raid/current",
                              "/v4/raid/battle",
                              "/v1/raid/battleResult",
                              "/v1/raid/claimRaid",
                              "teamRaidId",
                              "raidData",
                              "teamRaid",
                              0};
constexpr RaidPaths kWorlds = {"world",
                               "/v1/global-raid/current",
                               "/v4/global-raid/battleWithEthereal",
                               "/v1/global-raid/battleResult",
                               "/v1/global-raid/claimRaid",
                               "playerRaidId",
                               "globalRaidData",
                               "playerRaid",
                               24};

class RaidsTest : public BackendTest, public testing::WithParamInterface<RaidPaths> {
  protected:
    // Midnight in UTC, as it is a whole number of days after 1970: 20,836 times 86,400,000 ms.
    static constexpr int64_t kMonday = 1'800'230'400'000;  // 18 January 2027

    void SetUp() override {
        BackendTest::SetUp();
        // The template for new players has to be changed before the login below, which makes a
        // player from it. Five elixirs outlast the four battles that the rations allow at most, so
        // tests run out of rations first.
        PlayerData& player = *m_game->newPlayer;
        player.mmr = 5000;
        player.resources->elixirs = {{"elixir_power", 5}};
        player.resources->premiumRations = 1;
        for (const auto& [name, habit] : m_game->habits)
            habit->stays = 1e9;
        // Five minutes into the raid: Monday 00:05 for clans and Tuesday 00:05 for the world. It
        // comes before the login so that the player begins at that time.
        m_now = kMonday + GetParam().start * kHourMs + 5 * kMinuteMs;
        m_player = Login();
        JoinAClan();
    }
    /// The first that takes them. Answers its id.
    std::string JoinAClan(const std::string& butNot = "") {
        // A clan may refuse, which shows in m_error, and then the next one is tried. If none
        // accepts, the answer is empty and m_error keeps the last refusal.
        for (const auto& clan : m_game->clans) {
            if (clan->id == butNot) continue;
            Ask("/v1/team/join?teamId=" + clan->id);
            if (m_error.empty()) return clan->id;
        }
        return "";
    }
    /// Plays on from here as somebody new, whose session this answers.
    std::string BeginAnew() {
        // Both the login's answer and the session are replaced, as Army, Own and Rewards go by
        // m_player but requests by m_session. Tests that swap the session alone keep looking at
        // the earlier player.
        m_player = Ask("/v2/auth/login", {{"playerId", "new"}, {"name", "Bela"}});
        m_session = m_player["sessionId"].AsText();
        JoinAClan();
        return m_session;
    }

    Document Current() { return Ask(GetParam().current); }
    // Takes what Current answers, not the run itself.
    std::string Run(const Document& state) const { return state[GetParam().run]["_id"].AsObjectId().Text(); }

    // The army for this kind of raid as it was at the login that filled m_player; armies saved
    // later don't show here. It is an empty document if the player has none of that version.
    Document Army() const {
        Document army;
        for (const Document& each : m_player["eventLevels"].AsArray())
            if (each["version"].AsText() == (GetParam().start ? "global-raid_0" : "pve_0")) army = each;
        return army;
    }
    // Sends the army with one power elixir in its first slot, so a begun battle costs an elixir
    // besides the ration. Failures are left in m_error for the caller, and m_player stays as it
    // was.
    Document Begin(const std::string& run) {
        Document army = Army();
        army.Set("elixirs", Document::Array{Document{{"elixirId", "elixir_power"}, {"slot", 0}}});
        return Ask(std::string(GetParam().battle) + "?" + GetParam().id + "=" + run,
                   {{"activeArmy", army["version"]}, {"eventLevels", Document::Array{army}}});
    }
    // The body says teamRaidId for both kinds, unlike the query of battles and claims, which uses
    // the name from RaidPaths.
    Document Finish(const std::string& run, double damage) {
        return Ask(GetParam().result,
                   {{"teamRaidId", run}, {"damage", damage}, {"damageThresholdMet", true}});
    }
    const char* Update() const { return GetParam().start ? "playerRaidUpdate" : "teamRaidUpdate"; }
    // Raids last 47 hours here: those of clans until Tuesday 23:00, those of the world until
    // Wednesday 23:00.
    int64_t End() const { return kMonday + (GetParam().start + 47) * kHourMs; }
    std::string Claim(const std::string& run) const {
        return std::string(GetParam().claim) + "?" + GetParam().id + "=" + run;
    }
    /// What games add to that for the world's raid: the chests of the player's places, as they see them.
    std::string Rewards(const Document& over) {
        // Clans have no such chests, and the empty string lets tests append this for both kinds
        // without asking which it is.
        if (!GetParam().start) return "";
        using Data = Brindlemark::Data::GlobalRaidData;
        // Turned into the game's own type by way of BSON, so that RewardsOf can work out the
        // chests from the same data that a game would have.
        const Ref<Data> raid = Corbeline::DataObject::FromBytes<Data>(WriteBson(over));
        // The current raid comes without these two boards as games see them, so they are asked for
        // one by one and put into the player's raid through a pointer to the member. RewardsOf
        // needs both in place.
        for (const auto& [path, board] :
             {std::pair("topDamages", &Brindlemark::Data::PlayerRaidData::participants),
              std::pair("topTries", &Brindlemark::Data::PlayerRaidData::topTries)}) {
            const Document entries = Ask(std::string("/v1/global-raid/") + path +
                                         "Leaderboard?raidEncounterId=" + raid->raidEncounter->_id.Text());
            const auto* list =
                Corbeline::DataObject::FromBytes<Brindlemark::Data::GlobalRaidLeaderBoardEntries>(
                    WriteBson(entries));
            EXPECT_GT(list->data.size(), 0u);
            (*raid->playerRaid).*board = Brindlemark::Data::PlayerRaidData::LeaderboardOf(list->data);
        }
        std::string rewards;
        // Numbers start at 1, so two rewards give
        // &reward1=A&reward1Source=B&reward2=C&reward2Source=D.
        for (int i = 0; const auto& reward : raid->RewardsOf(m_player["playerId"].AsText())) {
            const std::string number = std::to_string(++i);
            rewards += "&reward" + number + "=" + reward.chest + "&reward" + number +
                       "Source=" + std::string(reward.source);
        }
        return rewards;
    }
    // The player's part in a run. Results are taken where the run has them, else the participant
    // with the id in m_player, so after a change of session m_player decides whose part this is.
    Document Own(const Document& run) const {
        const Document& results = run["results"];
        return results.IsNull() ? run["participants"][m_player["playerId"].AsText()] : results;
    }

    Document m_player;
};
// Runs the shared tests twice, with "clan" and "world" at the end of their names.
INSTANTIATE_TEST_SUITE_P(Kinds, RaidsTest, testing::Values(kClans, kWorlds),
                         [](const auto& kind) { return std::string(kind.param.name); });

/// What only raids of clans have.
class ClanRaidsTest : public RaidsTest {};
// A fixture of its own is what keeps these tests from running for the world: parameters are given
// out by fixture, and this one gets clans alone.
INSTANTIATE_TEST_SUITE_P(Kinds, ClanRaidsTest, testing::Values(kClans),
                         [](const auto& kind) { return std::string(kind.param.name); });

TEST_P(RaidsTest, BringAllModifiersOfABossInTurn) {
    std::map<std::string, std::set<std::string>> first;
    const int64_t begin = m_now;
    // Three raids a week for four weeks, counted from the first. A boss has to come back often
    // enough in these twelve to show its modifiers, and the set drops those that repeat.
    for (const int day : {0, 2, 4, 7, 9, 11, 14, 16, 18, 21, 23, 25}) {
        m_now = begin + day * kDayMs;
        const Document encounter = Current()["raidEncounter"];
        first[encounter["raidId"].AsText()].insert(encounter["modifiers"][0].AsText());
    }
    for (const auto& [id, modifiers] : first) {
        const auto boss =
            std::ranges::find(m_game->raids, id, [](const auto& each) { return each->raid->_id.Text(); });
        ASSERT_NE(boss, m_game->raids.end()) << id;
        EXPECT_EQ(modifiers.size(), (*boss)->modifiers.size()) << id;
    }
}

TEST_P(RaidsTest, LetPlayersBreakHearts) {
    const Document raid = Current();
    const std::string run = Run(raid);
    ASSERT_FALSE(run.empty()) << WriteJson(raid) << m_error;
    // The damage that breaks one heart. The hits below are parts of it, so that the test holds
    // whatever boss is on.
    const int armor = raid["raid"]["bossUnitHealth"][0].AsInt32();
    Finish(run, 5);
    EXPECT_EQ(m_error, "raid_info_noActiveRaid") << "no battle has begun";
    Begin("other");
    EXPECT_EQ(m_error, "raid_info_wrongTeamRaidId");

    const Document begun = Begin(run);
    EXPECT_EQ(begun["playerResources"]["elixirs"]["elixir_power"].AsInt32(), 4) << m_error;
    std::set<std::string> counted;
    for (const Document& message : m_messages)
        counted.insert(message["quest"].AsText());
    EXPECT_TRUE(counted.contains("seasonElixirs"));
    EXPECT_TRUE(counted.contains(GetParam().start ? "seasonWorldRaid" : "seasonClanRaid"));
    EXPECT_EQ(begun[GetParam().state]["activeRaid"].AsText(), run);
    // Far too much damage is refused, but the battle stays open: the next result is taken without
    // a new beginning.
    Finish(run, 1e9);
    EXPECT_EQ(m_error, "raid_unknown_error");
    const char* update = Update();
    const Document hit = Own(Finish(run, armor * 0.6)[update]);
    EXPECT_EQ(hit["lifeDamage"].AsInt32(), 0) << m_error;
    const bool isEvent = std::ranges::any_of(
        m_messages, [](const Document& message) { return message["quest"].AsText() == "seasonEvents"; });
    EXPECT_EQ(isEvent, GetParam().start != 0);
    Finish(run, armor * 0.6);
    EXPECT_EQ(m_error, "raid_info_noActiveRaid") << "once for each battle";

    // The hit of 0.6 has to come back from what was stored, or the next one of 0.5 wouldn't break
    // the heart.
    Restart();
    Begin(run);
    // 0.6 and 0.5 of the armor make 1.1, which is one heart. The 0.1 too much is lost and doesn't
    // count against the next one, so the accumulated damage is back at 0.
    const Document broken = Own(Finish(run, armor * 0.5)[update]);
    EXPECT_EQ(broken["lifeDamage"].AsInt32(), 1);
    EXPECT_EQ(broken["accumulatedArmorDamage"].AsInt32(), 0);
    EXPECT_EQ(broken["tries"].AsInt32(), 2);
    EXPECT_EQ(broken["damages"].AsArray().size(), 2u);

    // Two battles have begun by now, and a ration is spent on beginning, so none needs to be
    // finished. The count also goes up for the refused try, hence the one taken off below: in
    // clans the third and fourth begin, the fifth fails and leaves 5, so 4. The limit of 20 ends
    // the loop should rations not run out.
    int battles = 2;
    for (; m_error.empty() && battles < 20; ++battles)
        Begin(run);
    EXPECT_EQ(m_error, "raid_info_noRations");
    EXPECT_EQ(battles - 1, GetParam().start ? 3 : 4) << "and a premium one in clans";
}

TEST_P(RaidsTest, GiveTheirRewardOnceAndOnlyToWhoFought) {
    const std::string run = Run(Current());
    Begin(run);
    Finish(run, 100);
    const std::string claim = Claim(run);
    Ask(claim);
    EXPECT_EQ(m_error, "raid_info_cannotClaimRaidNotFinished");

    // One minute before the end no battle may begin any more, while other tests still begin one 80
    // seconds before it. The door closes somewhere between the two.
    m_now = kMonday + (GetParam().start + 46) * kHourMs + 59 * kMinuteMs;
    Begin(run);
    EXPECT_EQ(m_error, "raid_info_battlesClosed");
    // This is 59 hours after the end, when later raids have begun. The old one must still be
    // answered, or its reward couldn't be claimed.
    m_now += 60 * kHourMs;
    const Document over = Current();
    EXPECT_EQ(Run(over), run) << "as long as it isn't claimed";
    EXPECT_EQ(over["activeRaid"].AsText(), run);
    if (GetParam().start) {
        // Games name the chests they expect, and the server refuses those that aren't the
        // player's. The refusal must not use up the claim, which is made again with the right ones
        // below.
        Ask(claim + "&reward1=RaidChest_TierSPlus&reward1Source=DL&reward2=&reward2Source=");
        EXPECT_EQ(m_error, "raid_unknown_error") << "somebody else's chest";
    }
    const std::string rewards = Rewards(over);
    const Document claimed = Ask(claim + rewards);
    EXPECT_EQ(m_error, "");
    EXPECT_FALSE(claimed["claimReward"]["claimedGachas"].AsArray().empty());
    // The answer to a claim brings the next raid along, so the game needn't ask for it.
    EXPECT_NE(claimed["newRaidData"]["raidEncounter"]["_id"].AsObjectId().Text(),
              over["raidEncounter"]["_id"].AsObjectId().Text());
    Restart();
    // Logs in afresh to see what the server has stored, as one tuple that can be compared whole.
    const auto ownedNow = [this] {
        const Document resources = Login()["resources"];
        return std::tuple(resources["coins"].AsInt32(), resources["gems"].AsInt32(),
                          WriteJson(resources["fragments"]));
    };
    // Taken after the first claim and before the second, so that anything given twice would make a
    // difference.
    const auto owned = ownedNow();
    Ask(claim + rewards);
    EXPECT_EQ(m_error, "raid_info_noActiveRaid");
    EXPECT_EQ(ownedNow(), owned);
}

/// A slowed or paused fight takes longer than its seconds, and the server may have been away since: until the
/// next raid has begun, or the one after that.
TEST_P(RaidsTest, CountBattlesThatBeganInTime) {
    const int armor = Current()["raid"]["bossUnitHealth"][0].AsInt32();
    for (const int64_t late : {4 * kMinuteMs, 30 * kHourMs, 4 * kDayMs}) {
        SCOPED_TRACE(late);
        // The clock goes back here from the second round on, by up to four days. A new player is
        // needed each time, as the one before has already claimed this raid.
        m_now = End() - 80'000;
        BeginAnew();
        const std::string run = Run(Current());
        Begin(run);
        ASSERT_EQ(m_error, "");
        m_now = End() + late;
        // The raid with the open battle has to stay the active one even when others have begun
        // since, as the game sends its result to that run.
        EXPECT_EQ(Current()["activeRaid"].AsText(), run);
        const Document own = Own(Finish(run, armor)[Update()]);
        EXPECT_EQ(m_error, "");
        EXPECT_EQ(own["lifeDamage"].AsInt32(), 1);
        EXPECT_EQ(own["damage"].AsInt32(), armor);
        Finish(run, armor);
        EXPECT_EQ(m_error, "raid_info_noActiveRaid") << "once";
        Ask(Claim(run) + Rewards(Current()));
        EXPECT_EQ(m_error, "");
    }
    // The other order: the reward is claimed while the battle is still open, which closes it. A
    // result after that would change what the chest was given for.
    m_now = End() - 80'000;
    BeginAnew();
    const std::string run = Run(Current());
    Begin(run);
    m_now = End() + kMinuteMs;
    Ask(Claim(run) + Rewards(Current()));
    EXPECT_EQ(m_error, "");
    Finish(run, armor);
    EXPECT_EQ(m_error, "raid_info_noActiveRaid") << "the chest was opened before";
}

TEST_P(RaidsTest, GoOnWhenTheClockWasBehind) {
    const std::string run = Run(Current());
    Begin(run);
    Finish(run, 100);
    // Compared as text, so that a change in whatever field of the player's part shows.
    const auto own = [this] { return WriteJson(Own(Current()[GetParam().run])); };
    const std::string before = own();
    for (const int days : {3, 10}) {
        // Three days lie before this raid and ten before the week of it. The login and the look at
        // the raid happen in that past, and neither may wipe or replace what was played.
        m_now -= days * kDayMs;
        Login();
        Current();
        m_now += days * kDayMs;
    }
    EXPECT_EQ(own(), before);
    m_now += 3 * kDayMs;
    EXPECT_EQ(Current()["activeRaid"].AsText(), run) << "there is a reward to claim";
}

/// Those of the future stand in nobody's way, and their rewards aren't given twice.
TEST_P(RaidsTest, GoOnWhenTheClockWasAhead) {
    constexpr int64_t kWrongBy = 7 * kDayMs;
    const std::string run = Run(Current());
    // A week on, another raid is current. The player fights in it although its time hasn't really
    // come, then the clock is put right.
    m_now += kWrongBy;
    const std::string later = Run(Current());
    Begin(later);
    EXPECT_EQ(m_error, "");
    m_now -= kWrongBy;
    EXPECT_EQ(Run(Current()), run);
    Begin(run);
    EXPECT_EQ(m_error, "");
    if (GetParam().start) return;

    const std::string claim = Claim(run);
    // Ahead once more, the reward of the first raid is claimed, as that raid is over by this
    // clock. Back in its own time the run must then refuse battles, or its reward could be earned
    // again.
    m_now += kWrongBy;
    Ask(claim);
    EXPECT_EQ(m_error, "");
    Begin(later);
    EXPECT_EQ(m_error, "");
    m_now -= kWrongBy;
    Begin(run);
    EXPECT_EQ(m_error, "raid_info_wrongTeamRaidId") << "it is over for the player";

    Current();
    m_now += kWrongBy;
    // The two tries are the battles begun in the later raid on either visit. Neither was finished,
    // so tries count from the beginning of a battle, and going back in between has not wiped them.
    EXPECT_EQ(Own(Current()["teamRaid"])["tries"].AsInt32(), 2) << "it may have been behind since";
    Begin(later);
    EXPECT_EQ(m_error, "");
    // Two days further the later raid is over as well and its reward is given. The clock then goes
    // back nine days in all and a week ahead again, into the time of that raid, where it must stay
    // closed to the player.
    m_now += 2 * kDayMs;
    Ask(Claim(later));
    EXPECT_EQ(m_error, "");
    m_now -= 2 * kDayMs + kWrongBy;
    Current();
    m_now += kWrongBy;
    Begin(later);
    EXPECT_EQ(m_error, "raid_info_wrongTeamRaidId") << "its reward was given before its time";
}

TEST_P(ClanRaidsTest, AreTalkedAboutInClans) {
    // Asks for the chat anew at each call and keeps the entries of one type. As the tests below
    // ask for nothing else in between, this request alone has to make the server start and end
    // raids that are due.
    const auto told = [this](std::string_view type) {
        std::vector<Document> entries = Ask("/v1/team/chat/get")["data"].AsArray();
        std::erase_if(entries, [type](const Document& entry) { return entry["type"].AsText() != type; });
        return entries;
    };
    const std::string run = Run(Current());
    ASSERT_EQ(told("raidStart").size(), 1u);
    EXPECT_EQ(told("raidStart")[0]["teamRaidId"].AsText(), run);
    const int before = Login()["teamData"]["raidScore"].AsInt32();
    // From five minutes after the start to five minutes after the end.
    m_now += 47 * kHourMs;
    const std::vector<Document> results = told("raidResult");
    ASSERT_EQ(results.size(), 1u);
    EXPECT_EQ(results[0]["teamRaidId"].AsText(), run);
    // The player hasn't fought in this test, so the name is that of somebody else in the clan.
    EXPECT_FALSE(results[0]["topDamager"]["name"].AsText().empty());
    EXPECT_EQ(Login()["teamData"]["raidScore"].AsInt32(), before + results[0]["raidScoreDelta"].AsInt32());
    m_now += 2 * kHourMs;
    EXPECT_EQ(told("raidStart").size(), 2u);
}

/// Whatever a changed game has stored.
TEST_P(ClanRaidsTest, ShowMatesWithTheArmyOfNow) {
    const Document raid = Current();
    Begin(Run(raid));
    // The battle was begun with the army as it was. What is saved now differs, so the answer shows
    // which of the two mates get to see.
    Document army = Army();
    Document group = army["unitGroupsOnSlide"][0];
    // Neither this level nor the artifacts below are the player's. The saved army is accepted all
    // the same, but mates are shown the unit at level 1 and no artifacts.
    group.Set("unitLevel", 1000);
    army.Set("unitGroupsOnSlide", Document::Array{group});
    army.Set("artifacts", Document::Array(3, Document{{"artifactId", "none"}}));
    Ask("/v1/level/event/save", {{"eventLevels", Document::Array{army}}});
    EXPECT_EQ(m_error, "");
    const Document shown =
        Ask("/v1/exhibition/raidBattle?playerId=" + m_player["playerId"].AsText() +
            "&raidArmySlot=pve_0&raidEncounterId=" + raid["raidEncounter"]["_id"].AsObjectId().Text());
    EXPECT_EQ(m_error, "");
    const Document& level = shown["opponent"]["level"];
    ASSERT_EQ(level["unitGroupsOnSlide"].AsArray().size(), 1u);
    EXPECT_EQ(level["unitGroupsOnSlide"][0]["unitLevel"].AsInt32(), 1);
    EXPECT_TRUE(level["artifacts"].AsArray().empty());
}

TEST_P(ClanRaidsTest, AreWonByTheLastBattleOfAll) {
    Raiders& raiders = *m_game->raiders;
    // Takes the other members out of the reckoning and leaves the boss a single heart, so that the
    // player's one hit of full armor decides between defeat and victory.
    raiders.clanShare = {0, 0};
    raiders.heartsPerMember = 0;
    raiders.fewestHearts = 1;
    const auto result = [this] {
        std::vector<Document> entries = Ask("/v1/team/chat/get")["data"].AsArray();
        std::erase_if(entries, [](const Document& each) { return each["type"].AsText() != "raidResult"; });
        // There must be one entry both before and after the late battle: its result is corrected
        // where it stands and not told a second time.
        EXPECT_EQ(entries.size(), 1u);
        return entries.empty() ? Document() : entries.front();
    };
    const auto score = [this] { return Login()["teamData"]["raidScore"].AsInt32(); };
    const int before = score(), win = m_game->definitions->raidConfig->raidWinScoreAmount;
    const Document raid = Current();
    m_now = End() - 80'000;
    Begin(Run(raid));
    m_now = End() + kMinuteMs;
    // With a battle still open the clan has already been charged for a defeat. The result that
    // arrives a minute later has to take this back and add the win, so the score ends at that of
    // before plus the win.
    EXPECT_LT(result()["raidScoreDelta"].AsInt32(), 0) << "as it looks until then";
    EXPECT_LT(score(), before);
    m_now += kMinuteMs;
    Finish(Run(raid), raid["raid"]["bossUnitHealth"][0].AsInt32());
    ASSERT_EQ(m_error, "");
    // The waits add up: at once, after a minute, and after two hours more, when the next raid has
    // begun. The first is spelled int64_t because the values of such a list must share one type.
    for (const int64_t later : {int64_t{0}, kMinuteMs, 2 * kHourMs}) {
        m_now += later;
        EXPECT_EQ(result()["raidScoreBefore"].AsInt32(), before);
        EXPECT_EQ(result()["raidScoreDelta"].AsInt32(), win);
        EXPECT_EQ(score(), before + win);
    }
}

/// Else its boss would change its stars in the middle.
TEST_P(ClanRaidsTest, LeaveTheScoreAsItIsOnceTheNextOneHasBegun) {
    Raiders& raiders = *m_game->raiders;
    raiders.clanShare = {0, 0};
    raiders.heartsPerMember = 0;
    raiders.fewestHearts = 1;
    const Document raid = Current();
    m_now = End() - 80'000;
    Begin(Run(raid));
    m_now = End() + 2 * kHourMs;
    const auto score = [this] { return Login()["teamData"]["raidScore"].AsInt32(); };
    // Read after the end, so the defeat is already in it. The late heart counts for the player,
    // but the clan's score must not move any more.
    const int before = score();
    const Document own = Own(Finish(Run(raid), raid["raid"]["bossUnitHealth"][0].AsInt32())[Update()]);
    EXPECT_EQ(own["lifeDamage"].AsInt32(), 1) << "and the chest is that of a victory";
    EXPECT_EQ(score(), before);
}

TEST_P(ClanRaidsTest, TellTheirEndOnceWhenALateBattleChangesNothing) {
    const std::string run = Run(Current()), clan = Login()["teamData"]["id"].AsText();
    // Counts what was sent to the clan's connections, not the entries of the chat, where a result
    // that is told twice might not show.
    const auto told = [&] {
        return std::ranges::count_if(
            m_service->Connections().LastMessages("clan:" + clan),
            [](const std::string& message) { return message.find("raidResult") != message.npos; });
    };
    m_now = End() - 80'000;
    Begin(run);
    m_now = End() + kMinuteMs;
    Current();
    EXPECT_EQ(told(), 1);
    // A damage of 1 breaks no heart, so the result stays as it was told and there is nothing to
    // send again.
    Finish(run, 1);
    EXPECT_EQ(m_error, "");
    EXPECT_EQ(told(), 1);
}

TEST_P(ClanRaidsTest, CountForQuestsWithEitherRation) {
    // Answers -1 if the player has no such quest, which no count of battles matches.
    const auto counted = [this] {
        const Document quests = Login()["questProgress"]["seasonalQuests"];
        for (const Document& quest : quests.AsArray())
            if (quest["quest"].AsText() == "seasonClanRaid") return quest["currentAmount"].AsInt32();
        return -1;
    };
    const std::string run = Run(Current());
    int battles = 0;
    // The condition is looked at right after a battle was begun. This matters because counting
    // logs in, which sets m_error anew.
    for (Begin(run); m_error.empty(); Begin(run))
        EXPECT_EQ(counted(), ++battles);
    EXPECT_EQ(battles, 4) << "the last one with a premium ration";
}

/// Games take an update without a new ration for one that they know.
TEST_P(ClanRaidsTest, TellClansOfEachBattleWithANewRation) {
    const std::string run = Run(Current()), ada = m_player["playerId"].AsText(),
                      clan = Login()["teamData"]["id"].AsText(), session = m_session;
    Begin(run);
    // Only the session changes, so m_player is still Ada. The second player joins the same clan to
    // see what mates know of her while her battle goes on.
    m_session = Ask("/v2/auth/login", {{"playerId", "new"}, {"name", "Bela"}})["sessionId"].AsText();
    Ask("/v1/team/join?teamId=" + clan);
    ASSERT_EQ(m_error, "");
    const Document known = Current()["teamRaid"]["participants"][ada];
    ASSERT_FALSE(known.IsNull());
    m_session = session;
    Finish(run, 100);
    const Document told = ReadJson(m_service->Connections().LastMessages("clan:" + clan).back()).value();
    EXPECT_EQ(told["playerId"].AsText(), ada);
    // What mates see during the battle must not yet count its ration. If it did, the update after
    // it would bring the same number and be ignored.
    EXPECT_GT(told["rationsUsed"].AsInt32(), known["rationsUsed"].AsInt32());
}

TEST_P(ClanRaidsTest, CostClansNoMoreTrophiesThanTheyHave) {
    m_game->raiders->clanShare = {0.1, 0.1};  // the boss escapes
    // Far above what the clan has, so that its own score is the limit and not this one. The loss
    // told must be the loss taken: exactly the score of before, leaving 0.
    m_game->definitions->raidConfig->maxRaidScoreLoss = 100'000;
    const int before = Login()["teamData"]["raidScore"].AsInt32();
    ASSERT_GT(before, 0);
    m_now += 47 * kHourMs;
    std::vector<Document> told = Ask("/v1/team/chat/get")["data"].AsArray();
    std::erase_if(told, [](const Document& entry) { return entry["type"].AsText() != "raidResult"; });
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0]["raidScoreBefore"].AsInt32(), before);
    EXPECT_EQ(told[0]["raidScoreDelta"].AsInt32(), -before);
    EXPECT_EQ(Login()["teamData"]["raidScore"].AsInt32(), 0);
}

TEST_P(ClanRaidsTest, LeaveTheBoardsOfPastSeasonsAsTheyWere) {
    const std::string clan = Login()["teamData"]["id"].AsText();
    // Answers 0 if the clan isn't on the board of that season.
    const auto scoreIn = [&](int season) {
        const Document board = Ask("/v1/leaderboard/raid?seasonNumber=" + std::to_string(season));
        for (const Document& entry : board["entries"].AsArray())
            if (entry["_id"].AsObjectId().Text() == clan) return entry["raidScore"].AsInt32();
        return 0;
    };
    const int season = SeasonAt(m_now);
    // The last millisecond of the season, so its board is as full as it gets.
    m_now = SeasonStart(season + 1) - 1;
    Current();
    const int atEnd = scoreIn(season);
    EXPECT_GT(atEnd, 0);
    m_now += 10 * kDayMs;
    Current();
    // The score has to have changed since, or the next line would hold even if old boards simply
    // showed the score of now.
    EXPECT_NE(scoreIn(season + 1), atEnd);
    EXPECT_EQ(scoreIn(season), atEnd);
}

/// Days after the player joined a clan, and how many the clock is wrong by at a login then.
using WrongLogins = std::vector<std::pair<int, int>>;
class ClanRaidsWithAWrongClock : public ClanRaidsTest {
  protected:
    /// Those of the clan: now, and on the boards.
    std::vector<int> Scores() {
        const Document team = Login()["teamData"];
        std::vector<int> all{team["raidScore"].AsInt32()};
        // The current season and the five before it. A board without the clan adds nothing, so a
        // clan that is missing from one makes the list shorter and thus unequal.
        for (int season = SeasonAt(m_now) - 5; season <= SeasonAt(m_now); ++season) {
            const Document board = Ask("/v1/leaderboard/raid?seasonNumber=" + std::to_string(season));
            for (const Document& entry : board["entries"].AsArray())
                if (entry["_id"].AsObjectId().Text() == team["id"].AsText())
                    all.push_back(entry["raidScore"].AsInt32());
        }
        return all;
    }
    /// The raids of which the clan's chat tells that they are over, from the newest.
    std::vector<std::string> Ended() {
        std::vector<std::string> told;
        const Document chat = Ask("/v1/team/chat/get");
        for (const Document& entry : chat["data"].AsArray())
            if (entry["type"].AsText() == "raidResult") told.push_back(entry["teamRaidId"].AsText());
        return told;
    }
};
INSTANTIATE_TEST_SUITE_P(Kinds, ClanRaidsWithAWrongClock, testing::Values(kClans),
                         [](const auto& kind) { return std::string(kind.param.name); });

TEST_P(ClanRaidsWithAWrongClock, HaveTheSameScores) {
    const int64_t start = m_now;
    const std::string database = m_folder + "/realm.db";
    // The server is let go before its file is read, and again before the file is written, so that
    // it neither holds back changes nor writes over the copy.
    m_service.reset();
    const Bytes whole = Engine::Files::Read(database).value();
    std::vector<std::vector<int>> right;
    // The first case has no wrong login and sets the scores that the others must reach. A pair
    // such as 14 and -45 means a login on day 14 with a clock 45 days behind. Several on one day
    // happen in turn. The one of -20,000 days still lands after 1970, on its day 864.
    for (const WrongLogins& wrong : {WrongLogins{},
                                     {{7, -7}},
                                     {{14, -45}, {21, -365}},
                                     {{28, 30}},
                                     {{14, 45}, {28, 45}},
                                     {{28, 400}, {28, -3}, {28, -20'000}},
                                     {{28, 16}, {28, -400}, {28, 3}}}) {
        SCOPED_TRACE(testing::PrintToString(wrong));
        m_service.reset();
        ASSERT_TRUE(Engine::Files::Write(database, whole));
        Restart();
        std::vector<std::vector<int>> scores;
        for (int day = 0; day <= 42; day += 7) {
            m_now = start + day * kDayMs;
            scores.push_back(Scores());
            for (const auto& [when, by] : wrong) {
                if (when != day) continue;
                std::vector<std::string> before = Ended();
                // One look with the wrong clock, whose answer doesn't matter, then the clock is
                // put right. The scores of the same moment must be what they were just before.
                m_now += by * kDayMs;
                Scores();
                m_now -= by * kDayMs;
                EXPECT_EQ(Scores(), scores.back());
                std::vector<std::string> now = Ended();
                const std::string last = now.empty() ? "" : now.front();  // may be told again
                std::erase(now, last);
                std::erase(before, last);
                // The lists are compared where the clock was behind. After one that was ahead, the
                // scores must be equal and, at the end, no raid may be told twice.
                if (by < 0) EXPECT_EQ(now, before);
            }
        }
        if (right.empty()) right = scores;
        // Six weeks have to move the score, or equal lists would prove nothing.
        EXPECT_NE(right.front(), right.back());
        EXPECT_EQ(scores, right);
        const std::vector<std::string> ended = Ended();
        for (const std::string& each : ended)
            EXPECT_EQ(std::ranges::count(ended, each), 1) << each;
        EXPECT_FALSE(ended.empty());
    }
}

/// Raids have ended by the time that anybody comes back.
TEST_P(ClanRaidsWithAWrongClock, HaveTheSameScoresAfterABreak) {
    const int64_t start = m_now;
    const std::string database = m_folder + "/realm.db";
    m_service.reset();
    const Bytes whole = Engine::Files::Read(database).value();
    std::vector<std::vector<int>> right;
    // The day of a single look before the regular ones, with 0 as the measure for the others. Day
    // 5 is merely an additional visit, as it lies before day 7. After 40 and 400 the clock goes
    // back, and raids of days already seen come a second time.
    for (const int ahead : {0, 5, 40, 400}) {
        SCOPED_TRACE(ahead);
        m_service.reset();
        ASSERT_TRUE(Engine::Files::Write(database, whole));
        Restart();
        m_now = start + ahead * kDayMs;
        Scores();
        std::vector<std::vector<int>> scores;
        // Nobody looks in between, so several raids have to be settled at one request, in the
        // order in which they ended.
        for (const int day : {7, 14, 28, 42}) {
            m_now = start + day * kDayMs;
            scores.push_back(Scores());
        }
        if (right.empty()) right = scores;
        EXPECT_EQ(scores, right);
    }
    EXPECT_NE(right.front(), right.back());
}

TEST_P(ClanRaidsTest, AreWonAndLostByClansThatAskForARating) {
    const std::string own = Login()["teamData"]["id"].AsText();
    std::map<std::string, std::set<int>> scores;
    // A look at the board each day for two weeks. Sets keep the different scores, so a clan whose
    // score stands still has one entry.
    for (int day = 0; day < 14; ++day, m_now += kDayMs) {
        const Document board = Ask("/v1/leaderboard/raid");
        for (const Document& entry : board["entries"].AsArray())
            scores[entry["_id"].AsObjectId().Text()].insert(entry["raidScore"].AsInt32());
    }
    const int secondStar = m_game->definitions->raidConfig->ratingThresholds[1];
    for (const Ref<SampleClan>& clan : m_game->clans) {
        if (clan->id == own) continue;
        // Throws if the clan was on none of the boards, which fails the test.
        const std::set<int>& had = scores.at(clan->id);
        // Clans that ask for a rating must have won or lost something and stay above the second
        // star even at their lowest. The others keep one score, at or below it.
        EXPECT_EQ(had.size() > 1, clan->joinReq > 0) << clan->name;
        EXPECT_EQ(*had.begin() > secondStar, clan->joinReq > 0) << clan->name;
        EXPECT_LE(*had.rbegin(), 500) << clan->name;
    }
}

/// What only the world's raids have. Players fight them alone here.
class WorldRaidsTest : public RaidsTest {
  protected:
    void SetUp() override {
        RaidsTest::SetUp();
        // Set after the login but before a test asks for a raid.
        m_game->raiders->worldPlayers = 0;
    }
    /// By clan.
    std::map<std::string, int> Hearts(int season) {
        // The season goes by its number in eraNameUnique. Clans without an entry are missing from
        // the map, so comparing it whole also says that nobody else has hearts.
        std::map<std::string, int> hearts;
        const Document board =
            Ask("/v1/leaderboard/grbClans?eraName=x&eraNameUnique=" + std::to_string(season));
        for (const Document& entry : board["entries"].AsArray())
            hearts[entry["teamId"].AsText()] = entry["heartsClaimed"].AsInt32();
        return hearts;
    }
};
INSTANTIATE_TEST_SUITE_P(Kinds, WorldRaidsTest, testing::Values(kWorlds),
                         [](const auto& kind) { return std::string(kind.param.name); });

TEST_P(WorldRaidsTest, GiveTheirRewardThoughAPlaceHasJustChanged) {
    const std::string first = Run(Current()), ada = m_session;
    m_now = End() - 80'000;
    Begin(first);
    BeginAnew();
    const std::string run = Run(Current());
    Begin(run);
    Finish(run, 100);
    m_now = End() + kMinuteMs;
    // The chests as the second player's game sees them while the first player's battle is still
    // open.
    const std::string rewards = Rewards(Current());
    const std::string bela = std::exchange(m_session, ada);
    // The first player's late result overtakes the 100 of the second, whose places change between
    // the look and the claim. The chests named are then out of date, yet the claim must go through
    // and give what the new place is worth.
    Finish(first, 1000);
    ASSERT_EQ(m_error, "");
    m_session = bela;
    EXPECT_NE(Rewards(Current()), rewards);
    const Document claimed = Ask(Claim(run) + rewards);
    EXPECT_EQ(m_error, "");
    EXPECT_EQ(claimed["claimReward"]["claimedGachas"][0]["gachaId"].AsText(), "RaidChest_TierA")
        << "of the second";
}

TEST_P(WorldRaidsTest, LeaveHeartsToTheClanForWhichTheyWereTaken) {
    const int season = SeasonAt(m_now), armor = Current()["raid"]["bossUnitHealth"][0].AsInt32();
    const std::string run = Run(Current()), first = Login()["teamData"]["id"].AsText();
    // Costs a ration. The three that a player has for the world's raid are just enough for the
    // three hearts below.
    const auto takeAHeart = [&] {
        Begin(run);
        Finish(run, armor);
        EXPECT_EQ(m_error, "");
    };
    using ByClan = std::map<std::string, int>;
    takeAHeart();
    EXPECT_EQ(Hearts(season), (ByClan{{first, 1}}));
    // Leaving takes no heart away from the clan, and one that is taken without a clan goes to
    // nobody, not even to the clan joined after it.
    Ask("/v1/team/leave");
    EXPECT_EQ(Hearts(season), (ByClan{{first, 1}}));
    takeAHeart();
    EXPECT_EQ(Hearts(season), (ByClan{{first, 1}})) << "for nobody";
    const std::string second = JoinAClan(first);
    takeAHeart();
    EXPECT_EQ(Hearts(season), (ByClan{{first, 1}, {second, 1}}));

    // Keeps the time of the raid for later and goes an hour into the next season, from where the
    // boards of the past one are asked for.
    const int64_t during = std::exchange(m_now, SeasonStart(season + 1) + kHourMs);
    Ask("/v1/team/leave");
    EXPECT_EQ(Hearts(season), (ByClan{{first, 1}, {second, 1}})) << "on boards of the past, too";

    // Games of before have noted no clans.
    m_service.reset();
    {
        // Opened by hand while the server is gone, to empty the note of which clan the hearts were
        // for. The number of the raid at that time makes the key of its record, and the block
        // closes the realm before the server opens it again.
        Realm realm(m_folder);
        realm.Open(m_now);
        const int number = Encounter::At(*m_game->definitions->globalRaidConfig, during).number;
        realm.Edit<RaidParty>("world//" + std::to_string(number))->heartsFor.Clear();
        realm.Keep();
    }
    EndFrame();
    Restart();
    EXPECT_EQ(Hearts(season), ByClan());
    m_now = during;
    JoinAClan(first);
    // Without a note, hearts go to the clan that the player is in now. That makes three: also the
    // one taken for the first clan and the one taken without any.
    EXPECT_EQ(Hearts(season), (ByClan{{second, 3}}));
}

/// Asking is no deed: whoever looks all the time sees the same as who comes back after two weeks.
TEST_P(RaidsTest, GoOnByThemselves) {
    const int64_t start = m_now, end = kMonday + 14 * kDayMs + 12 * kHourMs,
                  step = WholeOrShort(kMinuteMs, 12 * kHourMs);
    const auto hearts = [](const Document& raid) {
        return raid["raidEncounter"]["bossLifeDamage"].AsInt32();
    };
    const std::string database = m_folder + "/realm.db", session = m_session;
    m_service.reset();
    const Bytes atStart = Engine::Files::Read(database).value();
    // First the player who stays away: two weeks pass without a request, and one look at the end
    // gives the text to match.
    Restart();
    m_now = end;
    const std::string later = WriteJson(Current()) + WriteJson(Login()["teamData"]["raidScore"]);
    m_service.reset();
    ASSERT_TRUE(Engine::Files::Write(database, atStart));
    Restart();
    // The file is that of the start again, so the session has to be the one it knew then.
    m_session = session;

    std::string encounter;
    int lost = 0, raids = 0;
    for (m_now = start; m_now < end; m_now += step) {
        const Document raid = Current();
        const std::string id = raid["raidEncounter"]["_id"].AsObjectId().Text();
        // Hearts start from none with a new raid. Within one raid the boss may lose more from one
        // look to the next, but must not get any back.
        if (encounter != id) {
            lost = 0;
            ++raids;
        }
        EXPECT_GE(hearts(raid), lost);
        lost = hearts(raid);
        encounter = id;
    }
    m_now = end;
    EXPECT_EQ(WriteJson(Current()) + WriteJson(Login()["teamData"]["raidScore"]), later);
    // With starts on days 0, 2 and 4 of a week, fourteen and a half days hold seven raids of clans
    // but six of the world's, which begin a day later.
    EXPECT_GE(raids, 6);
}

}  // namespace
}  // namespace Backend
