#include <set>
#include <span>

#include "Long.h"
#include "backend/endpoints/Season.h"
#include "base/Numbers.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitGroup.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/ClanChat.h"
#include "data/Raid.h"
#include "data/Rations.h"
#include "data/SettingsRecords.h"
#include "framework/ServerTime.h"
#include "framework/SpriteS.h"
#include "main/MainRoad.h"

#include "meta/army/ArmyEditState.h"
#include "meta/battle/UIBattleState.h"
#include "meta/chat/ClanChat.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/Leaderboards.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/ShopDataManager.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/Elixirs.h"
#include "meta/raids/RaidBattleState.h"
#include "meta/raids/RaidOverview.h"
#include "meta/raids/RaidTab.h"
#include "meta/raids/RaidTimer.h"
#include "meta/raids/RaidView.h"
#include "meta/raids/WatchedRaid.h"
#include "meta/shop/MenuShopState.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/PopupFrames.h"
#include "ui/widgets/UIHoldToConfirmButton.h"

namespace Brindlemark {
namespace {

constexpr int64_t kHour = 3'600'000;

/// A player in the middle of both raids, whose clan is called for one of them.
class Raids : public MainRoad {
  protected:
    /// On a season's first days few clans stand on their board, so it's noon in the middle of the next one.
    Raids() {
        const int64_t now = DateTime::UtcNow().ToUnixMilliseconds(),
                      next = Backend::SeasonStart(Backend::SeasonAt(now) + 1),
                      noon = next + Backend::kSeasonMs / 2 + 12 * kHour;
        Backend::LocalServer::s_hoursAhead = static_cast<int>((noon - now) / kHour);
    }
    void SetUp() override {
        PrepareAccount([this](Backend::Account& account) {
            if (!m_hasRations) {
                Data::EtherealRations& rations = *account.player->resources->etherealRations;
                rations.amount = 0;
                rations.dt = ServersNow();
            }
            account.player->rank = 6;
            account.player->mmr = 900;
            account.player->resources->coins = 100'000;
            account.player->resources->elixirs["elixir_stone"] = 1;  // more kinds than fit into an army
        });
        const std::string clan = PrepareClan();
        {
            const Backend::KeptAccount account;
            account->worldRaid = NearlyWon(*account, "", 595'000);
            account->clanRaid = NearlyWon(*account, clan, 655'000);
            account->worldRaidScore = 10;
        }
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(1);
    }

    /// One more battle breaks the armour.
    Backend::RaidProgress* NearlyWon(const Backend::Account& account, const std::string& clan,
                                     float armor) const {
        Backend::RaidProgress* raid = InRaid(account, m_timeLeft, clan);
        raid->results->accumulatedArmorDamage = armor;
        raid->results->damage = m_damage;
        return raid;
    }
    Ref<RaidScreen> Open(GameMode mode) {
        Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = mode});
        return m_player.WaitForState<RaidScreen>();
    }
    /// That of a boss which the player hasn't met yet.
    void CloseBossPage() {
        m_player.WaitFor("I'm ready!");
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
    }
    static const char* OverviewOf(GameMode mode) {
        return mode == GameMode::PVE ? "ACTION_ENTER_RAID_REWARDS_OVERVIEW"
                                     : "ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW";
    }
    void Fight(GameMode mode);
    Ref<GrbClanLeaderboardData> LookAtBoard();
    void LookOn(GameMode mode);
    static void HearOfBattle(const std::string& member, int64_t damage, int bossDamage);
    using WaitForStatus = std::function<void(RaidStatus)>;
    template <class Course>
    void Wait(Data::RaidEncounter& encounter, Ref<Course>& run, const std::string& name,
              const WaitForStatus& waitFor);
    template <class State>
    void Lose(Ref<State>& raid, const std::string& path, const std::string& name,
              const WaitForStatus& waitFor);
    int64_t m_timeLeft = 5 * kHour, m_damage = 0;
    bool m_hasRations = true;
};
INSTANTIATE_TEST_SUITE_P(Screens, Raids, kAllScreensAndLobbies);

TEST_P(Raids, OfTheWorldAreFought) {
    Fight(GameMode::GRB);
}
TEST_P(Raids, OfClansAreFought) {
    Fight(GameMode::PVE);
}

void Raids::Fight(GameMode mode) {
    const RaidKind& kind = RaidKind::Of(mode);
    const std::string name = mode == GameMode::PVE ? "clan_raid_" : "world_raid_";
    const Ref<RaidScreen> screen = Open(mode);
    const auto heightOfClock = [&screen] { return screen->View()->m_timer->m_TC->transform->Position().y; };
    const float first = heightOfClock();
    m_player.Wait(0.6);
    EXPECT_GT(first, heightOfClock() + 20) << "it comes from above the screen";
    TakePictureNow(name + "arrival");
    Lobby()->CallAction("ACTION_OWN_PLAYER_BANNER_SELECTED");
    m_player.Wait(5);
    EXPECT_FALSE(m_player.Sees("I'm ready!"));  // the player's profile is open
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("I'm ready!");
    TakePictureNow(name + "boss_new");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_EQ(screen->Status(), RaidStatus::RUNNING);
    TakePicture(name + "menu");
    const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    const auto hasLevel = [&units](bool isBoss) {
        for (const Unit* unit : units) {
            if (unit->m_data->boss == isBoss && unit->m_parent->GetGroupOffset() != Vector3(0)) return true;
        }
        return false;
    };
    EXPECT_TRUE(hasLevel(false));
    EXPECT_FALSE(hasLevel(true)) << "it would stick out behind the armour";

    m_player.Tap(OverviewOf(mode));
    m_player.WaitForState<RaidOverviewState>();
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("Elixir 1");
    Ref<GrbClanLeaderboardData> board;
    if (mode == GameMode::GRB) board = LookAtBoard();
    m_player.Tap("Elixir 1");
    TakePicture(name + "elixirs");
    for (const char* elixir : {"elixir_power", "elixir_health"}) {
        m_player.Tap(elixir);
        m_player.Tap("Take along");
    }
    TakePicture(name + "elixirs_taken");
    const Ref<Data::PlayerData> stored = Stored();
    const auto army = std::ranges::find_if(stored->eventLevels, [](const Data::LevelMeta* level) {
        return level->version == Lobby()->m_currentLevelData->version;
    });
    ASSERT_NE(army, stored->eventLevels.end());
    EXPECT_EQ((*army)->elixirs.size(), 2u) << "what was chosen is gone after a new start";
    m_player.Flick("Left scroller", {0, 0.3f});
    m_player.Wait(2);
    EXPECT_FALSE(m_player.Sees("Remove 1")) << "this army has none";
    m_player.Flick("Left scroller", {0, -0.3f});
    m_player.WaitFor("Remove 1");
    m_player.Wait(1);
    m_player.Tap("ENTER_ARMY_EDIT_STATE");
    m_player.WaitForState<ArmyEditState>();
    EXPECT_FALSE(m_player.Sees("Remove 1")) << "the editor lies there";
    m_player.Wait(0.5);
    TakePictureNow(name + "elixirs_below_editor");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("Elixir 1");
    m_player.Wait(1);

    const int rations = kind.Rations(*Self().resources);
    const OrderedMap<std::string, int> elixirs = Self().resources->elixirs;
    EXPECT_TRUE(m_player.Sees("1%")) << "what earlier battles have left of the armour";
    GameManager::EnableAutoplay();
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const Ref<RaidBattleState> battle = m_player.WaitForState<RaidBattleState>();
    m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::BATTLE; }, "the fight");
    TakePictureNow(name + "battle_begins");
    EXPECT_TRUE(m_player.Sees("Elixir 2")) << "what the army has drunk";
    EXPECT_FALSE(m_player.CanTouch("Auto-roll")) << "raids don't follow each other";
    GameManager::DisableAutoplay();
    m_player.WaitUntil([&] { return battle->HasTakenHeart(); }, "the bolt");
    m_player.Wait(0.8);
    TakePictureNow(name + "bolt");
    if (!GetParam().isSecondLobby) {
        const auto* banner = dynamic_cast<UIRaidBossBanner*>(m_player.WaitFor("Boss banner"));
        const Rect heart = banner->m_heart->GetRectInScreenSpace();
        EXPECT_LE(heart.x + heart.width, m_player.WaitFor("ACTION_SETTINGS")->GetRectInScreenSpace().x);
    }
    m_player.Wait(1);
    TakePictureNow(name + "heart");
    ASSERT_GT(elixirs.At("elixir_health"), 1);
    EXPECT_EQ(m_player.TextOf("Elixir 2"), IntText(elixirs.At("elixir_health") - 1)) << "what is left";
    const Data::RaidState& raid = *kind.State(Self());
    m_player.Tap(UIRaidBossBanner::ACTION_INFO);
    m_player.WaitFor(IntText(raid.LivesLeft() - 1) + "<color=#ded3ae>/" + IntText(raid.Lives()));
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    DefeatOpponent();
    m_player.WaitUntil([&] { return battle->m_ended; }, "the end");
    // Somebody else takes the last heart, which is heard before the server answers.
    if (mode == GameMode::PVE) HearOfBattle("Ysmay", 0, Self().raidData->teamRaid->healthPool);
    m_player.WaitUntil([&] { return battle->IsResultKnown(); }, "the result");
    m_player.WaitFor("Reward screen");
    m_player.Press(Engine::Key::Escape);  // it needn't slide in
    m_player.Wait(1.5);
    TakePictureNow(name + "result_comes");
    m_player.Press(Engine::Key::Escape);  // nor count
    m_player.Wait(3.5);
    TakePicture(name + "result");
    EXPECT_TRUE(m_player.Sees("Tap to go on"));

    EXPECT_EQ(kind.Rations(*Self().resources), rations - 1);
    const Data::RaidParticipation* own = kind.State(Self())->Own(Self().playerId);
    EXPECT_EQ(own->tries, 2);
    EXPECT_EQ(own->lifeDamage, 1);
    EXPECT_EQ(own->GetTotalDamage(), battle->Damage());
    EXPECT_TRUE(m_player.Sees(ClansStateUI::GroupDigits(battle->Damage()))) << "on the board";
    for (const char* elixir : {"elixir_power", "elixir_health"})
        EXPECT_EQ(Self().resources->elixirs.At(elixir), elixirs.At(elixir) - 1) << elixir;
    m_player.TapAt({30, 300});
    const Ref<RaidScreen> again = m_player.WaitForState<RaidScreen>();
    m_player.Wait(1);
    TakePicture(name + "menu_again");
    EXPECT_EQ(again->Status(), RaidStatus::RUNNING);
    EXPECT_TRUE(m_player.Sees("100%")) << "the next battle begins with whole armour";
    if (board) {
        EXPECT_NE(LookAtBoard(), board) << "it counts the heart";
    }
}

/// Looks at the best clans.
Ref<GrbClanLeaderboardData> Raids::LookAtBoard() {
    m_player.Tap("ACTION_TOP_GRB_CLAN_BUTTON");
    const Ref<ClanState> clans = m_player.WaitForState<ClanState>();
    m_player.WaitFor("5.");
    Ref<GrbClanLeaderboardData> shown;
    EXPECT_TRUE(Leaderboards::Current().m_worldRaids->GetEntries(
        0, {clans, [&shown](GrbClanLeaderboardData* board) { shown = board; }}));
    clans->Close();
    m_player.Wait(1);
    return shown;
}

/// Somebody of the clan has fought.
void Raids::HearOfBattle(const std::string& member, int64_t damage, int bossDamage) {
    const Data::TeamRaidData& run = *Self().raidData->teamRaid;
    const auto* known = run.GetParticipationData(member);
    auto* told = New<Data::RaidPlayerUpdate>();
    told->type = told->KindName();
    told->id = run._id.Text();
    told->playerId = member;
    told->rationsUsed = (known ? known->rationsUsed : 0) + 1;
    told->damages = std::vector{damage};
    told->healthPoolDamage = bossDamage;
    Lobby()->m_clanChat->RealtimeStreamUpdate(told->ToJSON());
}

/// Whatever happens while the raid is on the screen, also below something else.
void Raids::LookOn(GameMode mode) {
    const RaidKind& kind = RaidKind::Of(mode);
    const std::string name = mode == GameMode::PVE ? "clan_raid_" : "world_raid_";
    Data::PlayerData& self = Self();
    const Ref<RaidScreen> screen = Open(mode);
    const auto waitFor = [&](RaidStatus status) {
        m_player.WaitUntil([&] { return screen->Status() == status; }, "the raid's change");
        m_player.Wait(0.5);
    };
    CloseBossPage();

    Data::PlayerResources& own = *self.resources;
    const int spare = std::exchange(own.premiumRations, 0);
    Data::RationCounter* rations = own.rations;
    if (mode == GameMode::GRB) rations = own.etherealRations;
    const int amount = std::exchange(rations->amount, 0);
    m_player.WaitUntil([&] { return !m_player.Sees("SCROLL CANVAS"); }, "the end of the rations");
    m_player.Wait(0.5);
    TakePicture(name + "no_rations");
    rations->amount = amount;
    own.premiumRations = spare + 1;
    EXPECT_EQ(kind.NewRations(self), 0) << "who has bought some knows it";
    m_player.WaitFor("SCROLL CANVAS");

    if (mode == GameMode::PVE) {
        Data::TeamRaidData& run = *self.raidData->teamRaid;
        const int place = self.raidData->GetPosition(self.playerId);
        m_player.WaitFor("#" + std::to_string(place));
        run.participants.Set("Ysmay", New<Data::TeamRaidData::ParticipationData>());
        HearOfBattle("Ysmay", 1'000'000'000, run.healthPoolDamage);
        m_player.WaitFor("#" + std::to_string(place + 1));
        m_player.Tap(OverviewOf(mode));
        const auto heightOf = [this](const std::string& text) {
            const UIComponent* shown = m_player.WaitFor(text);
            return shown->m_camera->WorldToScreen(shown->m_TC->transform->Position()).y;
        };
        const std::string earlier = ClansStateUI::GroupDigits(1'000'000'000);
        m_player.Drag(earlier, {0, -0.1f});
        m_player.Wait(1);
        const float height = heightOf(earlier);
        m_player.Tap(earlier);
        EXPECT_TRUE(UIFramedPopup::IsAnyOpen());
        HearOfBattle("Ysmay", 1'200'000'000, run.healthPoolDamage);
        const std::string score = ClansStateUI::GroupDigits(1'200'000'000);
        m_player.Wait(1);
        EXPECT_FALSE(m_player.Sees(score)) << "the profile belongs to a row";
        m_player.TapAt({30, 300});
        EXPECT_NEAR(heightOf(score), height, 1) << "the board is scrolled by itself";
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntilGone(score);

        const std::string beaten = I18n::Translate("raid_boss_beaten");
        EXPECT_FALSE(m_player.Sees(beaten));
        const int before = run.healthPoolDamage;
        HearOfBattle("Verena", 0, run.healthPool);  // who took the last heart
        m_player.WaitFor(beaten);
        run.healthPoolDamage = before;
        m_player.WaitUntilGone(beaten);

        const Ref<Data::TeamMembership> team = std::exchange(self.team, nullptr);
        waitFor(RaidStatus::NO_CLAN_PREVIOUS_RAID_UNFINISHED);
        TakePicture(name + "left_clan");
        EXPECT_EQ(Lobby()->m_inventory->m_armySlots->m_currentArmySlotsType, GameMode::NONE);
        const std::string unclaimed = std::exchange(self.activeRaid, "");
        waitFor(RaidStatus::NO_CLAN);
        TakePicture(name + "no_clan");
        self.activeRaid = unclaimed;
        self.team = team;
        waitFor(RaidStatus::RUNNING);
        EXPECT_EQ(Lobby()->m_inventory->m_armySlots->m_currentArmySlotsType, GameMode::PVE);
    }

    screen->m_currentLevelData->SetConsumableSlotContent(0, "elixir_time");
    const int rank = std::exchange(self.rank, 2);
    waitFor(RaidStatus::LOCKED);
    TakePicture(name + "locked");
    EXPECT_EQ(m_player.TextOf("Locked tab"), mode == GameMode::PVE ? "4" : "5") << "the rank's badge";
    EXPECT_TRUE(mode == GameMode::PVE || GetParam().isSecondLobby || m_player.CanTouch("Back"));
    self.rank = rank;
    waitFor(RaidStatus::RUNNING);
    m_player.Wait(1);
    TakePictureNow(name + "used_up");
    EXPECT_TRUE(screen->m_currentLevelData->elixirs.empty()) << "what the player has no more of";
    WaitForAnswers();  // they bring other records
    mode == GameMode::PVE
        ? Wait(*self.raidData->raidEncounter, self.raidData->teamRaid, name, waitFor)
        : Wait(*self.globalRaidData->raidEncounter, self.globalRaidData->playerRaid, name, waitFor);
    mode == GameMode::PVE ? Lose(self.raidData, "/v1/raid/current", name, waitFor)
                          : Lose(self.globalRaidData, "/v1/global-raid/current", name, waitFor);

    // However it is when the end comes, it is seen once.
    constexpr int kKnown = -1000;  // so long ago that the server isn't asked how it was
    const struct {
        const char* name;
        std::function<void()> open;
    } kOpen[] = {{"editor", [] { Lobby()->CallAction("ENTER_ARMY_EDIT_STATE"); }},
                 {"elixirs", [&] { m_player.Tap("Elixir 1"); }},
                 {"boss", [&] { m_player.Tap(UIRaidBossBanner::ACTION_INFO); }},
                 {"menu", nullptr}};
    const auto endIn = [&](int seconds) {
        WaitForAnswers();
        kind.State(self)->Encounter()->end = ServersNow() + TimeSpan::FromSeconds(seconds);
    };
    for (const auto& [what, open] : kOpen) {
        SCOPED_TRACE(what);
        endIn(5000);
        kind.SetSeen(*New<RaidKind::Seen>());
        waitFor(RaidStatus::RUNNING);
        m_player.Wait(3);  // the boss arrives
        if (open) open();
        if (what == std::string("editor")) {
            endIn(40);
            m_player.Wait(1);
            TakePicture(name + what);
            const Rect rewards = m_player.WaitFor(OverviewOf(mode))->GetRectInScreenSpace();
            EXPECT_LT(rewards.x + rewards.width, 1) << "they make room for the army";
        }
        const RaidStatus before = screen->Status();
        endIn(kKnown);
        if (open) {
            m_player.Wait(1);
            EXPECT_EQ(screen->Status(), before);
            m_player.Press(Engine::Key::Escape);
        }
        m_player.Wait(1.5);
        if (!open) TakePictureNow(name + "end_seen");
        EXPECT_TRUE(screen->IsShowingNews());
        waitFor(RaidStatus::CLAIM_REWARD);
        m_player.Wait(3);
        EXPECT_FALSE(screen->IsShowingNews());
    }
    endIn(40);
    waitFor(RaidStatus::WAITING_RESULTS);
    TakePicture(name + "waiting");
    endIn(kKnown);
    waitFor(RaidStatus::CLAIM_REWARD);

    // The server knows better, and says so.
    m_player.Tap("Open");
    m_player.WaitFor("The raid isn't over yet.");
    m_player.Wait(0.5);
    TakePicture(name + "refused");
    m_player.Press(Engine::Key::Escape);
    waitFor(RaidStatus::RUNNING);
    m_player.WaitFor("SCROLL CANVAS");
}

/// The next raid is still to come.
template <class Course>
void Raids::Wait(Data::RaidEncounter& encounter, Ref<Course>& run, const std::string& name,
                 const WaitForStatus& waitFor) {
    const Ref<Course> known = std::exchange(run, nullptr);
    const DateTime start = std::exchange(encounter.start, ServersNow() + TimeSpan::FromSeconds(5000));
    waitFor(RaidStatus::WAITING_NEXT_RAID);
    TakePicture(name + "between");
    run = known;
    encounter.start = start;
    waitFor(RaidStatus::RUNNING);
}

/// The server doesn't tell of it, and is asked three times.
template <class State>
void Raids::Lose(Ref<State>& raid, const std::string& path, const std::string& name,
                 const WaitForStatus& waitFor) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    const TestAnswer refusal{.headers = {{"play_status", "ERROR"}, {"play_error", "raid_unknown_error"}}};
    TroubledServer server(address, refusal, path);
    const ScopedValue troubled(address, server.Address());
    const Ref<State> known = std::exchange(raid, nullptr);
    waitFor(RaidStatus::LOADING);
    TakePicture(name + "loading");
    waitFor(RaidStatus::NOT_AVAILABLE);
    TakePicture(name + "not_available");
    raid = known;
    waitFor(RaidStatus::RUNNING);
    WaitForAnswers();
}

/// All that players read before they fight.
TEST_P(Raids, SpeakAllLanguages) {
    const char* languages[] = {"ru-RU", "zh-TW", "ko-KR", "en-US"};
    for (const GameMode mode : {GameMode::PVE, GameMode::GRB}) {
        const std::string name = mode == GameMode::PVE ? "clan_raid_" : "world_raid_";
        Corbeline::LanguageManager::SetLocale("en-US");
        Open(mode);
        CloseBossPage();
        for (const char* language : std::span(languages).first(WholeOrShort(4, 1))) {
            Corbeline::LanguageManager::SetLocale(language);
            GoToCamp();
            const Ref<RaidScreen> screen = Open(mode);
            m_player.WaitFor("Elixir 1");
            m_player.Wait(2);
            TakePicture(name + "menu_" + language);
            std::vector<const char*> actions = {"Elixir 1", UIRaidBossBanner::ACTION_INFO, "Raid score"};
            if (mode == GameMode::GRB) actions.push_back(UIRaidView::ACTION_INFO);
            for (const char* action : actions) {
                m_player.Tap(action);
                TakePicture("popup_" + name + action + "_" + language);
                m_player.Press(Engine::Key::Escape);
                m_player.Wait(1);
            }
        }
    }
}

/// The way home is there, and the next battle can be fought.
TEST_P(Raids, MayRefuseBattles) {
    const Ref<RaidScreen> screen = Open(GameMode::PVE);
    CloseBossPage();
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    const auto refusal = [](const char* code) {
        return TestAnswer{.headers = {{"play_status", "ERROR"}, {"play_error", code}}};
    };
    TroubledServer server(address, refusal("raid_info_noRations"), "/v4/raid/battle");
    TroubledServer results(server.Address(), refusal("raid_info_notInRaid"), "/v1/raid/battleResult");
    const ScopedValue troubled(address, server.Address());
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const Ref<RaidBattleState> refused = m_player.WaitForState<RaidBattleState>();
    m_player.WaitFor("You have no ration for another battle.");
    TakePictureNow("clan_raid_no_battle");
    const Ref<RaidScreen> again = m_player.WaitForState<RaidScreen>();
    EXPECT_TRUE(refused->IsRetired());
    server.MendAll();
    address = results.Address();
    m_player.WaitFor("SCROLL CANVAS");
    m_player.Wait(3);
    TakePicture("clan_raid_no_battle_home");
    EXPECT_EQ(again->Status(), RaidStatus::RUNNING);
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    WaitFor(m_player.WaitForState<RaidBattleState>(), BattleSubState::BATTLE);

    // The clan throws the player out before the bolt hits.
    const auto* battle = TheGame().GetActiveStateOfType<RaidBattleState>();
    m_player.WaitUntil([&] { return battle->HasTakenHeart(); }, "the bolt");
    const Ref<Data::RaidData> raid = std::exchange(Self().raidData, nullptr);
    m_player.Wait(2);
    EXPECT_EQ(battle->m_subState, BattleSubState::BATTLE);

    Self().raidData = raid;
    DefeatOpponent();
    m_player.WaitFor("You can't take part in this raid. Wait for the next one.");
    EXPECT_EQ(m_player.WaitForState<RaidScreen>()->Status(), RaidStatus::RUNNING);
    m_player.Wait(2);
    EXPECT_EQ(Backend::ReadAccount()->clanRaid->results->tries, 3) << "no other battle was asked for";
}
TEST_P(Raids, OfTheWorldChange) {
    LookOn(GameMode::GRB);
}
TEST_P(Raids, OfClansChange) {
    LookOn(GameMode::PVE);
}

/// The clan's mates can be seen fighting its boss. The second lobby shows no others' battles.
class WatchedRaids : public Raids {};
INSTANTIATE_TEST_SUITE_P(Screens, WatchedRaids, kAllScreens);

TEST_P(WatchedRaids, LookLikeOnesOwn) {
    const Ref<ExhibitionRaidBattleDataObject> battle = New<ExhibitionRaidBattleDataObject>();
    ExhibitionBattleDataObject::GetExhibitionBattle(
        "Rurik", "The Hollow Crown",
        {Lobby(), [held = battle](ExhibitionBattleDataObject* others) { held->opponent = others->left; }});
    m_player.WaitUntil([&] { return battle->opponent; }, "the army");
    battle->raidData = Self().raidData->DeepCopy<Data::RaidData>();
    battle->starRating = 1;
    const int rations = RaidKind::Of(GameMode::PVE).Rations(*Self().resources);
    GoToCamp();
    m_player.Wait(1);
    Lobby()->m_modeBattles->Invite(battle);
    const auto* fight = m_player.WaitForState<ExhibitionRaidBattleState>();
    m_player.WaitFor("One of your clan is fighting the boss. Enjoy the show!");
    WaitFor(fight, BattleSubState::BATTLE);
    m_player.WaitUntil([&] { return fight->Damage() > 0; }, "damage");
    TakePicture("raid_watched");
    int ballistas = 0;
    const auto& groups = BrindlemarkUnitSystem::Get().m_unitGroups;
    for (const UnitGroup* group : groups)
        ballistas += group->m_data->name == "RaidBallistaGroup" && group->LevelUsedForUnitInfo() == 120;
    EXPECT_EQ(ballistas, 1);
    EXPECT_TRUE(m_player.Sees("Rurik"));
    EXPECT_FALSE(m_player.CanTouch(Lobby()->Find(LobbyControl::Clan))) << "it would be Rurik's";
    m_player.Hold(fight->m_menu->m_surrenderButton->m_clearButton, 2);  // who has seen enough
    WaitFor(fight, BattleSubState::RESULTS);
    m_player.Wait(1);
    m_player.Tap("Way home");
    WaitForHome();
    EXPECT_EQ(RaidKind::Of(GameMode::PVE).Rations(*Self().resources), rations);
    EXPECT_EQ(Self().name, "Ada");
}

/// What doesn't depend on the screen.
class RaidsOnWide : public Raids {};
INSTANTIATE_TEST_SUITE_P(Screens, RaidsOnWide, kWide);

TEST_P(RaidsOnWide, ShowHowTheyBeginToWhoTapsTheFieldAndNotASign) {
    Open(GameMode::GRB);
    CloseBossPage();
    const std::vector<UIComponent*> things = m_player.TouchableThings();
    const auto sign = std::ranges::find_if(things, [](const UIComponent* c) {
        return c->m_TC->transform->Name().find("modifier_icon") != std::string::npos;
    });
    ASSERT_NE(sign, things.end());
    m_player.Tap(*sign);
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("Hand"));
    m_player.Press(Engine::Key::Escape);  // closes what the sign means
    m_player.Tap("SCROLL CANVAS");
    m_player.WaitFor("Fast, and let go while it moves!");
}

TEST_P(RaidsOnWide, LendABallistaThatStaysWhileTheArmyIsEdited) {
    Open(GameMode::PVE);
    CloseBossPage();
    const BrindlemarkLevel& field = *Lobby()->m_currentLevel;
    const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    int enemies = 0;
    for (const Unit* unit : units) {
        if (!unit->m_enemy) continue;
        ++enemies;
        const std::string& group = unit->m_parent->m_data->name;
        const auto own = std::ranges::count_if(field.GetUnitGroupNodes(), [&group](const auto& node) {
            return node->m_groupData->name == group;
        });
        EXPECT_EQ(field.GetUnitCount(group), own) << group << " doesn't count as the player's";
    }
    EXPECT_GT(enemies, 0);
    Lobby()->CallAction("ENTER_ARMY_EDIT_STATE");
    m_player.WaitForState<ArmyEditState>();
    m_player.Wait(1);
    BrindlemarkLevel& army = *Lobby()->m_currentLevel;
    army.RemoveAllUnits();  // the player's own
    const auto left = army.GetUnitGroupNodes();
    ASSERT_EQ(left.size(), 1U);
    EXPECT_EQ(left.front()->m_groupName, "RaidBallistaGroup");
}

TEST_P(RaidsOnWide, AreFoughtWithAnotherElixirInAFullSlot) {
    const Ref<RaidScreen> screen = Open(GameMode::PVE);
    CloseBossPage();
    const auto taken = [&screen] {
        const ArmyElixirs elixirs(*screen);
        return std::vector{elixirs.In(0), elixirs.In(1), elixirs.In(2)};
    };
    m_player.Tap("Elixir 1");
    for (const char* elixir : {"elixir_power", "elixir_health", "elixir_range", "elixir_stone"}) {
        m_player.Tap(elixir);
        m_player.Tap("Take along");
    }
    m_player.WaitFor("All slots are full. Which elixir should make room?");
    TakePicture("popup_elixir_for_another");
    m_player.Tap("Cancel");
    m_player.Tap("Take along");
    m_player.Tap("Slot 2");
    EXPECT_EQ(taken(), (std::vector<std::string>{"elixir_power", "elixir_stone", "elixir_range"}));
    m_player.Tap("Remove 3");
    EXPECT_EQ(taken(), (std::vector<std::string>{"elixir_power", "elixir_stone", ""}));
    TakePicture("popup_elixir_changed");
    WaitForAnswers();
    std::set<std::string> stored;
    const Ref<Data::PlayerData> player = Stored();
    for (const Ref<Data::LevelMeta>& army : player->eventLevels)
        for (const Ref<Data::LevelConsumableSlot>& slot : army->elixirs)
            stored.insert(slot->elixirId);
    EXPECT_EQ(stored, (std::set<std::string>{"elixir_power", "elixir_stone"}));
}

TEST_P(RaidsOnWide, OfTheWorldShowHowOthersFight) {
    Open(GameMode::GRB);
    CloseBossPage();
    WaitForAnswers();
    const int left = Self().globalRaidData->LivesLeft();
    --Self().globalRaidData->raidEncounter->bossLifeDamage;  // before somebody took a heart
    Corbeline::ServerTime::Sync(Corbeline::ServerTime::Epoch() + 21'000, 0);
    m_player.WaitUntil([left] { return Self().globalRaidData->LivesLeft() <= left; }, "the heart");
}

TEST_P(RaidsOnWide, OfTheWorldShowOthersOnAnOpenBoard) {
    Open(GameMode::GRB);
    CloseBossPage();
    m_player.Tap(OverviewOf(GameMode::GRB));
    m_player.WaitForState<RaidOverviewState>();
    m_player.Wait(1);
    WaitForAnswers();
    auto& fighters = Self().globalRaidData->playerRaid->participants;
    EXPECT_FALSE(std::exchange(fighters, {}).IsEmpty());  // before they fought
    m_player.Wait(20);
    m_player.WaitUntil([&] { return !fighters.IsEmpty(); }, "those who have fought");
}

TEST_P(RaidsOnWide, StayOpenWhileTheGameLogsInAgain) {
    const Ref<RaidScreen> screen = Open(GameMode::GRB);
    CloseBossPage();
    LeaveForAWhile();
    EXPECT_EQ(TheGame().GetActiveStateOfType<RaidScreen>(), screen);
}

/// Such as one about the connection.
TEST_P(RaidsOnWide, ExplainTheirBossOnceAnotherPopupIsClosed) {
    const Ref<RaidScreen> screen = Open(GameMode::GRB);
    auto* failure = New<Corbeline::UIPopupInformativeFailure>("Connection error", "Connection error", screen,
                                                              Delegate<void()>(screen, [] {}));
    m_player.Wait(3);
    EXPECT_FALSE(UIFramedPopup::IsAnyOpen());
    failure->Destroy();
    CloseBossPage();
}

/// A battle against the boss before may count only now, since the server was away.
TEST_P(RaidsOnWide, TellOfHeartsOfTheirOwnBossOnly) {
    const Data::RaidData& raid = *Self().raidData;
    const std::string boss = I18n::Translate("raid_boss_realname_" + raid.raid->name);
    const auto hearOf = [&](const std::string& run) {
        auto* told = New<Data::RaidPlayerUpdate>();
        told->type = told->KindName();
        told->id = run;
        told->playerId = "Ysmay";
        told->lifeDamage = 99;
        Lobby()->m_clanChat->RealtimeStreamUpdate(told->ToJSON());
    };
    const auto isTold = [&] {
        return std::ranges::any_of(m_player.Texts(),
                                   [&](const std::string& text) { return text.find(boss) != text.npos; });
    };
    hearOf("the last one");
    m_player.Wait(3);
    EXPECT_FALSE(isTold());
    hearOf(raid.teamRaid->_id.Text());
    m_player.WaitUntil(isTold, "the news");
}

TEST_P(RaidsOnWide, EndWhileTheirBoardIsOpen) {
    Open(GameMode::GRB);
    CloseBossPage();
    WaitForAnswers();
    Data::GlobalRaidData& raid = *Self().globalRaidData;
    raid.raidEncounter->end = raid.raidEncounter->end -
                              (raid.BattleLock() - Corbeline::ServerTime::UtcNow()) +
                              TimeSpan::FromSeconds(5);
    m_player.Tap(OverviewOf(GameMode::GRB));
    m_player.WaitForState<RaidOverviewState>();
    m_player.WaitFor(I18n::Translate("raid_has_ended"));
    m_player.Wait(0.5);
}

TEST_P(RaidsOnWide, WaitUntilThePlayerHasReadOfTheBoss) {
    Open(GameMode::PVE);
    CloseBossPage();
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const Ref<RaidBattleState> battle = m_player.WaitForState<RaidBattleState>();
    WaitFor(battle, BattleSubState::BATTLE);
    m_player.Tap(UIRaidBossBanner::ACTION_INFO);
    m_player.Wait(1);
    m_program.OnPauseChanged(true);
    m_program.OnPauseChanged(false);
    const int ticks = battle->m_ticks;
    m_player.Wait(1);
    EXPECT_EQ(battle->m_ticks, ticks);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_GT(battle->m_ticks, ticks);
    EXPECT_FALSE(UIFramedPopup::IsAnyOpen()) << "the fight goes on behind the boss's page";

    // Two quick taps at its button close the page and open it anew.
    const UIComponent* button = m_player.WaitFor(UIRaidBossBanner::ACTION_INFO);
    const Vector2 pixel(button->m_camera->WorldToScreen(button->m_TC->transform->Position()));
    m_player.Tap(button);
    m_player.Wait(1);
    m_player.TapAt(pixel);
    m_player.Wait(0.05);
    m_player.TapAt(pixel);
    m_player.Wait(1);
    EXPECT_TRUE(UIFramedPopup::IsAnyOpen());
    const int ticksBehindPage = battle->m_ticks;
    m_player.Wait(1);
    EXPECT_EQ(battle->m_ticks, ticksBehindPage);
}

class SquareRaids : public Raids {};
INSTANTIATE_TEST_SUITE_P(Screens, SquareRaids, testing::Values(PlayedOn{1280, 1024}));

TEST_P(SquareRaids, ShowTheHeartsOfTheirBossBesideTheSettings) {
    Open(GameMode::PVE);
    CloseBossPage();
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const Ref<RaidBattleState> battle = m_player.WaitForState<RaidBattleState>();
    m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::BATTLE; }, "the fight");
    m_player.Wait(1);
    TakePictureNow("clan_raid_square");
    const auto* banner = dynamic_cast<UIRaidBossBanner*>(m_player.WaitFor("Boss banner"));
    const Rect heart = banner->m_heart->GetRectInScreenSpace();
    EXPECT_LE(heart.x + heart.width, m_player.WaitFor("ACTION_SETTINGS")->GetRectInScreenSpace().x);
}

/// The clan's are fought with the second army. In that of the world nobody stands yet.
class FirstWorldRaid : public Raids {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            const auto army = [&](const char* version) {
                return *std::ranges::find(player.eventLevels, version, &Data::LevelMeta::version);
            };
            army("pve_1")->unitGroupsOnSlide = army("pve_0")->unitGroupsOnSlide;
            army("global-raid_0")->id = nullptr;
            army("global-raid_0")->unitGroupsOnSlide.Edit().clear();
        });
        Raids::SetUp();
    }
    const Data::LevelData& ArmyIn(GameMode mode) {
        Open(mode);
        m_player.Wait(6);
        if (m_player.Sees("I'm ready!")) CloseBossPage();
        return *Lobby()->m_currentLevelData;
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, FirstWorldRaid, kBothLobbies);

TEST_P(FirstWorldRaid, IsFoughtWithTheRankedArmy) {
    ArmyIn(GameMode::PVE);
    m_player.Flick("Left scroller", {0, 0.3f});
    m_player.Wait(2);
    StartAnew();
    EXPECT_EQ(ArmyIn(GameMode::PVE).version, "pve_1");
    const Data::LevelData& army = ArmyIn(GameMode::GRB);
    EXPECT_EQ(army.version, "global-raid_0");
    EXPECT_FALSE(army.unitGroupsOnSlide->empty());
    TakePicture("world_raid_first_army");
}

/// Two armies have the same elixir with them, of which the player has one.
class LastElixir : public Raids {
  protected:
    void SetUp() override {
        PrepareAccount(
            [](Backend::Account& account) { account.player->resources->elixirs = {{"elixir_power", 1}}; });
        Raids::SetUp();
    }
    static bool ShowsPlus(const UIComponent& slot) {
        const auto* sprite = dynamic_cast<const UISpriteBase*>(&slot);
        const Ref<Frame> plus = SpriteS::GetFrame("skill_available_plus");
        return (sprite && sprite->m_frame && sprite->m_frame->sheet == plus->sheet &&
                sprite->m_frame->x == plus->x && sprite->m_frame->y == plus->y) ||
               std::ranges::any_of(slot.m_childs, [](const auto& child) { return ShowsPlus(*child); });
    }
    /// In armies that the server has.
    static size_t Taken() {
        size_t count = 0;
        const Ref<Data::PlayerData> player = Stored();
        for (const Ref<Data::LevelMeta>& army : player->eventLevels)
            count += army->elixirs.size();
        return count;
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, LastElixir, kWide);

TEST_P(LastElixir, MakesRoomForAnother) {
    const auto roll = [this](float way) {
        m_player.Flick("Left scroller", {0, way});
        m_player.Wait(1.5);
    };
    const Ref<RaidScreen> screen = Open(GameMode::PVE);
    CloseBossPage();
    ArmyElixirs(*screen).Put(1, "elixir_power");
    roll(0.3f);
    ArmyElixirs(*screen).Put(1, "elixir_power");
    roll(-0.3f);
    WaitForAnswers();
    ASSERT_EQ(Taken(), 2U);
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    WaitFor(m_player.WaitForState<RaidBattleState>(), BattleSubState::BATTLE);
    m_player.Wait(1);
    DefeatOpponent();
    const auto isBack = [&] {
        m_player.TapAt({30, 300});
        m_player.Wait(0.1);
        return TheGame().GetActiveStateOfType<RaidScreen>() != nullptr;
    };
    m_player.WaitUntil(isBack, "the raid");
    for (const size_t left : {1U, 0U}) {
        EXPECT_FALSE(ShowsPlus(*m_player.WaitFor("Elixir 2"))) << "the player sees that it was the last one";
        m_player.Wait(2.5);
        EXPECT_TRUE(ShowsPlus(*m_player.WaitFor("Elixir 2")));
        WaitForAnswers();
        EXPECT_EQ(Taken(), left) << "it would be back after the next start";
        if (left > 0) roll(0.3f);
    }
}

/// The server has its bad days.
class TroubledRaids : public Raids {
  protected:
    void SetUp() override {
        PrepareAccount([](Backend::Account& account) { account.player->resources->premiumRations = 20; });
        Raids::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, TroubledRaids, kWide);

/// The server does all that it is asked, but its answers get lost on the way.
TEST_P(TroubledRaids, CostOneRation) {
    const RaidKind& kind = RaidKind::Of(GameMode::PVE);
    Open(GameMode::PVE);
    CloseBossPage();
    m_player.WaitFor("SCROLL CANVAS");
    m_player.Wait(1);
    const int rations = kind.Rations(*Self().resources);
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer search(address, {.status = 0}, "/v4/raid/battle");
    TroubledServer result(search.Address(), {.status = 0}, "/v1/raid/battleResult");
    const ScopedValue troubled(address, result.Address());
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const Ref<RaidBattleState> battle = m_player.WaitForState<RaidBattleState>();
    m_player.WaitFor("Retry");
    search.Mend();
    m_player.Tap("Retry");
    WaitFor(battle, BattleSubState::BATTLE);
    m_player.Wait(1);
    DefeatOpponent();
    m_player.WaitFor("Retry");
    result.Mend();
    m_player.Tap("Retry");
    m_player.WaitUntil([&] { return battle->IsResultKnown(); }, "the result");
    EXPECT_EQ(kind.Rations(*Self().resources), rations - 1);
    const Ref<Data::RaidParticipation> own = Backend::ReadAccount()->clanRaid->results.Get();
    EXPECT_EQ(own->tries, 2);
    EXPECT_EQ(own->rationsUsed, 1);
    EXPECT_EQ(own->damages->size(), 1u);
    WaitForAnswers();
}

/// Whoever helps there doesn't go alone.
TEST_P(TroubledRaids, AreFoughtByThePlayersArmy) {
    Open(GameMode::PVE);
    CloseBossPage();
    m_player.WaitFor("SCROLL CANVAS");
    Lobby()->m_currentLevel->RemoveAllUnits();
    ASSERT_FALSE(Lobby()->m_currentLevel->GetAllUnitGroups().empty()) << "a helper stays";
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    m_player.WaitFor(I18n::Translate("No active units on the field."));
    m_player.Wait(1);
    EXPECT_FALSE(TheGame().GetActiveStateOfType<RaidBattleState>());
}

/// What the server tells makes no sense. It can be looked at, fought and left.
TEST_P(TroubledRaids, HarmNobody) {
    constexpr void (*kSpoil[])(Data::RaidData&) = {
        [](Data::RaidData& raid) { raid.raidLevel->unitGroupsOnSlide.clear(); },  // nor a boss
        [](Data::RaidData& raid) { raid.raidLevel = nullptr; },
        [](Data::RaidData& raid) { raid.raid->bossUnitHealth = {0}; },
        [](Data::RaidData& raid) {
            raid.raid->bossUnitHealth.clear();
            raid.raid->bossUnitAttackPower.clear();
            raid.teamRaid->healthPool = 0;
        },
        [](Data::RaidData& raid) {
            raid.raidEncounter->modifiers = {"nothing", "Ambush", "Ambush", "Ambush"};
        },
        [](Data::RaidData& raid) { raid.raid->battleDurationSeconds = 0; },
    };
    for (int number = 0; const auto spoil : kSpoil) {
        SCOPED_TRACE(number++);
        spoil(*Self().raidData);
        Open(GameMode::PVE);
        m_player.Wait(1);
        WaitForAnswers();  // it was loaded anew
        const auto canFight = [this] {
            if (m_player.Sees("I'm ready!")) m_player.Press(Engine::Key::Escape);
            m_player.Wait(1);
            return m_player.CanTouch("SCROLL CANVAS");
        };
        m_player.WaitUntil(canFight, "the field");
        spoil(*Self().raidData);
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
        const Ref<RaidBattleState> battle = m_player.WaitForState<RaidBattleState>();
        WaitFor(battle, BattleSubState::BATTLE);
        m_player.Wait(0.5);
        DefeatOpponent();
        const auto isHome = [&] {
            m_player.TapAt({30, 300});
            m_player.Wait(0.5);
            return battle->IsRetired();
        };
        m_player.WaitUntil(isHome, "the raid");
        GoToCamp();
    }
}

/// The last soldiers fall in the moment in which the boss's armour breaks.
class LastBlow final : public Artifacts::ArtifactEffect {
  public:
    TYPE_NAME(LastBlow)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* /*battle*/) override {
        ForEachUnit([](Unit* unit) {
            if (unit->m_data->boss) unit->m_uli.health = 0;
            if (!unit->m_enemy) unit->EmergencyKill();
        });
    }
};
TEST_P(TroubledRaids, TakeAHeartInTheLastMoment) {
    Open(GameMode::PVE);
    CloseBossPage();
    m_player.WaitFor("SCROLL CANVAS");
    m_player.Wait(1);
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const Ref<RaidBattleState> battle = m_player.WaitForState<RaidBattleState>();
    WaitFor(battle, BattleSubState::BATTLE);
    BrindlemarkUnitSystem::Get().m_cooldownArtifactEffects.emplace_back(New<LastBlow>());
    WaitFor(battle, BattleSubState::RESULTS);
    EXPECT_EQ(battle->GetEndResult(), BattleFight::EndResult::Victory);
    WaitForAnswers();
}

/// All rations are gone.
class HungryRaids : public Raids {
  protected:
    HungryRaids() { m_hasRations = false; }
};
INSTANTIATE_TEST_SUITE_P(Screens, HungryRaids, kAllScreens);

TEST_P(HungryRaids, WaitForRations) {
    const RaidKind& kind = RaidKind::Of(GameMode::GRB);
    Open(GameMode::GRB);
    CloseBossPage();
    TakePicture("world_raid_no_rations");
    EXPECT_FALSE(m_player.Sees("SCROLL CANVAS"));
    // The device has one, and can flick at once; its server knows better. There is a way home, and no battle.
    Self().resources->IncrementCurrency(Data::PlayerResources::RESOURCE_ETHEREAL_RATION, 1);
    m_player.WaitFor("SCROLL CANVAS");
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    m_player.WaitForState<RaidBattleState>();
    m_player.WaitForState<RaidScreen>();
    EXPECT_EQ(kind.State(Self())->Own(Self().playerId)->tries, 1);
    m_player.WaitFor("SCROLL CANVAS");
    const auto isAtEvents = [this] {
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
        return m_player.Sees("Event skirmish");
    };
    m_player.WaitUntil(isAtEvents, "the list of events");
    EXPECT_EQ(Lobby()->m_rightScroller->m_ySlideIndex, Camps::EVENTS) << "which is in no snow";
    // Quests lead from one event to another.
    Open(GameMode::GRB);
    m_player.Wait(1);
    Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::SKIRMISH});
    m_player.WaitFor("Event skirmish");
}

TEST_P(HungryRaids, LeadToTheShop) {
    Open(GameMode::GRB);
    CloseBossPage();
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    m_player.Tap("Get more");
    m_player.WaitForState<ShopSubMenuState>();
    TakePicture("world_raid_shop");
    m_player.TapTwice("etherealKey");
    m_player.Wait(0.4);
    m_player.Tap("ACTION_CONFIRM_PURCHASE");
    m_player.WaitUntil([] { return RaidKind::Of(GameMode::GRB).Rations(*Self().resources) == 1; }, "the key");
    m_player.Wait(1);
    Open(GameMode::GRB);
    m_player.WaitFor("SCROLL CANVAS");
    m_player.Wait(1);
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    WaitFor(m_player.WaitForState<RaidBattleState>(), BattleSubState::BATTLE);
}

/// The player has fought in both, and comes back after their end.
class EndedRaids : public Raids {
  protected:
    EndedRaids() {
        m_timeLeft = -1000;
        m_damage = 1'000'000'000;  // the first place on one of the boards
    }
    static int CountChests(const UIComponent& parent) {
        if (dynamic_cast<const UIRaidBossBanner*>(&parent)) return 0;  // its stones glow
        int count = dynamic_cast<const UIRig*>(&parent) != nullptr;
        for (const Ref<UIComponent>& child : parent.m_childs)
            count += CountChests(*child);
        return count;
    }
    void TakeReward(GameMode mode) {
        const RaidKind& kind = RaidKind::Of(mode);
        const std::string name = mode == GameMode::PVE ? "clan_raid_" : "world_raid_";
        Ref<RaidScreen> screen = Open(mode);
        EXPECT_FALSE(screen->View()->m_elixirs) << "there is nothing left to fight for";
        m_player.Wait(1);
        TakePictureNow(name + "end");
        const auto waitForChests = [&] {
            m_player.WaitUntil([&] { return screen->Status() == RaidStatus::CLAIM_REWARD; }, "the chest");
            const int chests = mode == GameMode::GRB ? 2 : 1;
            m_player.WaitUntil([&] { return CountChests(*screen->View()) == chests; }, "all chests");
            m_player.Wait(1);
        };
        waitForChests();
        TakePicture(name + "chest");
        if (mode == GameMode::GRB) {
            std::string& address = Corbeline::Config::m_config->SERVER_BASE;
            TroubledServer slow(address, {.delay = 3}, "/v1/global-raid/topDamagesLeaderboard");
            const ScopedValue troubled(address, slow.Address());
            GoToCamp();
            screen = Open(mode);
            m_player.WaitUntil([&] { return slow.HadTrouble(); }, "a question for the boards");
            m_player.Wait(1);
            EXPECT_EQ(CountChests(*screen->View()), 2) << "while the boards are on their way";
            WaitForAnswers();
        }
        // They are the same for who comes back later, though the login tells of no boards.
        StartAnew();
        screen = Open(mode);
        waitForChests();
        const int coins = Self().resources->coins;
        m_player.Tap("Open");
        m_player.WaitFor("Reward screen");
        m_player.Wait(1);
        TakePictureNow(name + "opened");
        m_player.WaitUntil(
            [&] {
                LookAtRewards();
                return !m_player.Sees("Reward screen");
            },
            "the raid");
        EXPECT_GT(Self().resources->coins, coins);
        EXPECT_TRUE(kind.Unclaimed(Self()).empty());
        if (mode == GameMode::GRB) {
            EXPECT_EQ(kind.Score(Self()), Backend::ReadAccount()->worldRaidScore);
            EXPECT_NE(kind.Score(Self()), 10) << "it moves with each raid";
        }
        m_player.WaitUntil([&] { return screen->Status() != RaidStatus::LOADING; }, "the next raid");
        EXPECT_NE(screen->Status(), RaidStatus::CLAIM_REWARD);
        m_player.Wait(1);
        TakePicture(name + "next");
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, EndedRaids, kAllScreensAndLobbies);

TEST_P(EndedRaids, OfTheWorldGiveAChest) {
    TakeReward(GameMode::GRB);
}
TEST_P(EndedRaids, OfClansGiveAChest) {
    TakeReward(GameMode::PVE);
}

class RaidsOfLeftClans : public EndedRaids {};
INSTANTIATE_TEST_SUITE_P(Screens, RaidsOfLeftClans, kBothLobbies);

TEST_P(RaidsOfLeftClans, CallToTheirChest) {
    const RaidKind& kind = RaidKind::Of(GameMode::PVE);
    const Ref<RaidKind::Seen> seen = New<RaidKind::Seen>();
    seen->m_raidID = Self().raidData->teamRaid->_id.Text();  // as for who has fought in it
    kind.SetSeen(*seen);
    bool hasLeft = false;
    Data::TeamDataObject::LeaveTeam({.ok = {Lobby(), [&](HttpC*) { hasLeft = true; }}});
    m_player.WaitUntil([&] { return hasLeft; }, "the server's answer");
    StartAnew();
    ASSERT_FALSE(Self().team);
    EXPECT_EQ(kind.News(Self()).rewards, 1);
    m_player.Wait(1.5);  // the tabs look each second
    TakePicture("left_clan_1_news");

    if (GetParam().isSecondLobby) {
        GoToEvents();
        m_player.Wait(1);
        TakePicture("left_clan_2_map");
        m_player.Tap("Event pve");
    } else {
        m_player.Tap("raid_tab tab");
    }
    const Ref<RaidScreen> screen = m_player.WaitForState<RaidScreen>();
    m_player.WaitUntil([&] { return screen->Status() == RaidStatus::CLAIM_REWARD; }, "the chest");
    m_player.Wait(1);
    TakePicture("left_clan_3_chest");
    const int coins = Self().resources->coins;
    m_player.Tap("Open");
    m_player.WaitFor("Reward screen");
    OpenChests();
    EXPECT_GT(Self().resources->coins, coins);
    m_player.WaitUntil([&] { return screen->Status() == RaidStatus::NO_CLAN; }, "the way to a clan");
    m_player.Wait(1);
    TakePicture("left_clan_4_opened");
    EXPECT_EQ(kind.News(Self()).TotalNotificationCount(), 0);
}

class EndedRaidsOnWide : public EndedRaids {};
INSTANTIATE_TEST_SUITE_P(Screens, EndedRaidsOnWide, kWide);

TEST_P(EndedRaidsOnWide, GiveWayToThatOfAServerThatKnowsAnother) {
    const Ref<RaidScreen> screen = Open(GameMode::GRB);
    WaitForAnswers();
    m_player.WaitUntil([&] { return screen->Status() == RaidStatus::CLAIM_REWARD; }, "the chest");
    const std::string known = Self().activeGRBRaid;
    Self().globalRaidData->playerRaid->_id = ObjectId::Parse("0123456789abcdef01234567").value();
    Self().activeGRBRaid = Self().globalRaidData->playerRaid->_id.Text();
    m_player.Wait(1);  // the screen shows the other raid, with another button
    m_player.Tap("Open");
    m_player.WaitUntil([&] { return Self().activeGRBRaid == known; }, "the server's raid");
}

TEST_P(EndedRaidsOnWide, EndAsTheyDidForAll) {
    const Ref<RaidScreen> screen = Open(GameMode::GRB);
    WaitForAnswers();
    m_player.WaitUntil([&] { return screen->Status() == RaidStatus::CLAIM_REWARD; }, "the chest");
    // As for who has looked on for an hour, while others took the last hearts.
    Data::RaidEncounter& encounter = *Self().globalRaidData->raidEncounter;
    encounter.bossLifeDamage = 0;
    encounter.end = ServersNow() + TimeSpan::FromSeconds(2);
    RaidKind::Of(GameMode::GRB).SetSeen(*New<RaidKind::Seen>());
    m_player.WaitUntil([&] { return screen->Status() == RaidStatus::WAITING_RESULTS; }, "the last seconds");
    m_player.WaitFor(I18n::Translate("raid_menu_victory"));
}

}  // namespace
}  // namespace Brindlemark
