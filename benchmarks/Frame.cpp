/*
 * Plays the real game without a person and times it: each contest hands CompareTimes a pair of
 * functions, one for what is measured and one to hold it against. The game objects bring the game
 * to the wanted screen in their constructors, are kept alive by the functions that share them, and
 * print what they gathered when they are destroyed. A step of the game is timed by thread time and
 * split among its passes, through a hook that the running game calls and two static variables that
 * all game objects share. The static state and the hook are why a game must be set up fully before
 * its frames count, and why its destructor puts back what it changed.
 */
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <map>

#include "backend/core/Call.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "benchmarks/Ratio.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "common/Settings.h"
#include "data/Clan.h"
#include "data/ClanRules.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/News.h"
#include "data/Player.h"
#include "data/Shop.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "engine/Input.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "main/Game.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIBattleState.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/chat/ClanChat.h"
#include "meta/clans/ClanLeaderboardState.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/Leaderboards.h"
#include "meta/home/HomeState.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/offers/RollOfferState.h"
#include "meta/player/ShopDataManager.h"
#include "meta/progression/MenuRankProgressionState.h"
#include "meta/progression/RatingPath.h"
#include "meta/raids/RaidBoard.h"
#include "meta/saga/WorldMapState.h"
#include "meta/startup/SyncMetagameState.h"
#include "meta/widgets/Badges.h"
#include "net/Requests.h"
#include "support/FilledRaids.h"
#include "support/PlayedGame.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {
namespace {

// Milliseconds on the given clock, with the part below a millisecond kept: 2 s and 500,000 ns give
// 2000.5.
double TimeOf(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

/// Milliseconds that this thread has worked, which a busy machine hardly changes.
double WorkTime() {
    return TimeOf(CLOCK_THREAD_CPUTIME_ID);
}

// Unlike WorkTime() this runs on while the thread sleeps or waits. The steady clock begins at no
// particular moment, so only the difference of two readings means something.
double RealTime() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

/// The whole game as it is played: its frames are measured by what they do.
class MeasuredGame : public PlayedGame {
  public:
    // SetUp() is called by hand, as no test runner does it here. The emptied folder and the
    // variable come before it, so that the game finds them when it starts. The hook comes after
    // it, so that passes during the setup are not booked.
    MeasuredGame() {
        std::filesystem::remove_all(m_data);
        Engine::Files::SetPersistentFolder(m_data);
        setenv("VARNHOLD_TUTORIAL", "0", true);
        m_isWatched = true;
        SetUp();
        Game::s_passEnded = &PassEnded;
    }
    // Destructors of the derived classes have run by now, so they could still ask the game for
    // their report. The hook goes first, which keeps the passes of the teardown out of the sums,
    // and the folder goes last, when the game no longer uses it.
    ~MeasuredGame() override {
        Game::s_passEnded = nullptr;
        TearDown();
        std::filesystem::remove_all(m_data);
    }
    // Stays empty because the frames are driven from outside, by the functions in the contests.
    void TestBody() override {}

    /// Answers how long the game worked in it, without drawing.
    double StepMeasured() {
        // Both begin at the same reading, so the passes booked during the step add up to what is
        // returned. If the step starts at 100, passes end at 103 and 107 and all is over at 108,
        // they get 3 and 4, "engine" gets the last 1, and the answer is 8.
        const double start = s_lastEnd = WorkTime();
        Step();
        PassEnded("engine");  // figures, particles, what the frame's end frees
        return s_lastEnd - start;
    }

    /// Answers how long all threads worked until the picture was there.
    static double Draw() {
        // The clock of the process counts the work of all its threads, so drawing that is done on
        // other threads is included, which WorkTime() would miss.
        const double start = TimeOf(CLOCK_PROCESS_CPUTIME_ID);
        Engine::Graphics::DrawFrame();
        // Asking for a pixel forces the drawing to be finished. Without it the time could be taken
        // while the picture is still in the making.
        Engine::Graphics::ReadPixels({0, 0, 1, 1})->Pixel(0, 0);
        return TimeOf(CLOCK_PROCESS_CPUTIME_ID) - start;
    }

    // Adds one frame to the sums that TellTimes() divides by m_frames. Frames stepped in another
    // way, as in Open() or while the player waits, are not in them.
    void Frame() {
        const double work = StepMeasured();
        m_work += work;
        m_longest = std::max(m_longest, work);
        m_drawing += Draw();
        ++m_frames;
    }

    /// A frame in which a finger drags from one place to the other, in shares of the screen, and back.
    void Drag(Vector2 from, Vector2 to) {
        constexpr int kThereAndBack = 60;
        // Falls from 1 to 0 and rises again within 60 frames: 1 at frame 0, 0.5 at frame 15, 0 at
        // frame 30. The finger therefore begins at "to", reaches "from" halfway and comes back.
        const float way = std::abs(m_frames % kThereAndBack - kThereAndBack / 2) / (kThereAndBack / 2.0f);
        const Vector2 finger = glm::mix(from, to, way) *
                               Vector2(static_cast<float>(m_screenWidth), static_cast<float>(m_screenHeight));
        if (m_frames % kThereAndBack == 0) {
            // Each round lifts the finger of the last one at the place where the new one is put
            // down. Before the very first round there is none to lift.
            if (m_frames > 0) Engine::Input::FingerUp(0, finger);
            Engine::Input::FingerDown(0, finger);
        } else {
            Engine::Input::FingerMove(0, finger);
        }
        // Also counts m_frames up, which is what moves the finger on at the next call.
        Frame();
    }

  protected:
    static Game& TheGame() { return *static_cast<Game*>(Main::m_currentGame.Get()); }

    // Tells the longest single stretch of work, be it the call that opens the screen or one of the
    // 30 frames after it, since a screen may build its content only in later frames. None of this
    // enters the sums of Frame().
    void Open(const char* what, const std::function<void()>& open) {
        const double start = WorkTime();
        open();
        double longest = WorkTime() - start;
        for (int i = 0; i < 30; ++i)
            longest = std::max(longest, StepMeasured());
        std::printf("%s in %.0f ms, and is drawn in %.0f ms\n", what, longest, Draw());
    }

    /// What the frames took.
    void TellTimes(const std::string& when) const {
        // The draws and triangles are those of the last picture alone, while the times are
        // averages over all counted frames.
        const auto& frame = Engine::Graphics::LastFrame();
        std::printf("%s: game %.2f ms, at most %.2f; drawing %.1f ms, %d draws, %d triangles\n", when.c_str(),
                    m_work / m_frames, m_longest, m_drawing / m_frames, frame.draws, frame.triangles);
    }

    // Leaves the lobby for a battle. It returns right after the flick, so the caller has to wait
    // for BattleState itself.
    void Flick() {
        m_player.WaitForState<MenuState>();
        m_player.Wait(3);
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    }

    // Milliseconds by the name of the pass, added up until somebody clears them. They are static
    // because the hook is a plain function that knows no object, so they also outlast a single
    // game.
    static inline std::map<std::string, double> s_passes;
    int m_frames = 0;
    double m_work = 0, m_longest = 0, m_drawing = 0;

  private:
    // Books the time since the last pass ended under this name. The exchange hands out the old end
    // and stores the new one in one go, so no time is lost or counted twice between two passes.
    static void PassEnded(const char* pass) {
        const double now = WorkTime();
        s_passes[pass] += now - std::exchange(s_lastEnd, now);
    }
    static inline double s_lastEnd = 0;

    // The process id in the name keeps two runs at the same time from deleting each other's data.
    const std::filesystem::path m_data =
        std::filesystem::temp_directory_path() / ("varnhold-benchmark-" + std::to_string(getpid()));
};

/// Frames of the lobby, or of the thick of a battle between armies of all kinds of units.
class Frames final : public MeasuredGame {
  public:
    // The army has to be given before the lobby is waited for, so that the lobby comes up with it.
    // Clearing the passes at the end drops what the hook booked while the game started and the
    // armies met, so that only the frames measured later are told.
    Frames(const char* name, int units) : m_name(name), m_units(units) {
        if (units > 0) GiveArmy();
        m_player.WaitForState<MenuState>();
        m_player.Wait(5);
        if (units > 0) BeginBattle();
        s_passes.clear();
    }

    ~Frames() override {
        TellTimes(m_name);
        std::vector<std::pair<double, std::string>> passes;
        // The time comes first in the pair, so that sorting goes by it, and is spread over the
        // frames: 240 ms in 100 frames are told as 2.40.
        for (const auto& [pass, time] : s_passes)
            passes.emplace_back(time / m_frames, pass);
        std::ranges::sort(passes, std::greater());
        for (size_t i = 0; i < 5; ++i)
            std::printf("    %-12s %.2f ms\n", passes[i].second.c_str(), passes[i].first);
    }

  private:
    // An army for one side, reckoned at six units to a group and rounded up. For 300 units that is
    // 150 / 6 + 1 = 26 groups, in rows of 8, 8, 8 and 2, with the 15 kinds taken in turn.
    // BeginBattle() removes the units that are too many.
    Data::LevelMeta* NewArmy() const {
        constexpr const char* kNames[] = {
            "SpearmanGroup", "SwordsmanGroup", "ArcherGroup",    "CrossbowmanGroup",  "WolfGroup",
            "PriestGroup",   "KnightGroup",    "BerserkerGroup", "ShieldbearerGroup", "FrostMageGroup",
            "FireMageGroup", "AssassinGroup",  "BallistaGroup",  "GolemGroup",        "GiantGroup"};
        constexpr int kUnitsInGroup = 6, kLevel = 8;
        Backend::ArmyRows rows;
        for (int i = 0; i < m_units / 2 / kUnitsInGroup + 1; ++i) {
            // True for the first group as well, so there is a row before anything is put into the
            // last one.
            if (i % 8 == 0) rows.emplace_back();
            rows.back().push_back(kNames[static_cast<size_t>(i) % std::size(kNames)]);
        }
        return Backend::BuildArmy(*SyncMetagameState::m_meta, rows, kLevel, "field_pineforest");
    }

    /// Between the login and the lobby, as if the server had sent it.
    void GiveArmy() {
        // NewArmy() needs the metadata, and the first of the player's levels is written to below,
        // so both must have arrived.
        m_player.WaitUntil([] { return SyncMetagameState::m_meta && !TheGame().m_playerLevels.empty(); });
        const Data::LevelMeta* army = NewArmy();
        Data::PlayerData& player = *TheGame().m_playerData;
        player.rank = 15;  // on the largest field
        // Each group on the field is also entered among the units that the player owns. The length
        // of the list serves as the id, and as the list grows by one each time, the new units get
        // different ones.
        for (const Ref<UnitGroupLevelInfo>& group : army->unitGroupsOnSlide) {
            auto* unit = New<Data::InventoryUnit>();
            unit->groupName = group->unitType;
            unit->inventoryId = std::to_string(player.resources->units.size());
            unit->unitLevel = group->unitLevel;
            player.resources->units.push_back(unit);
        }
        TheGame().m_playerLevels[0]->unitGroupsOnSlide = army->unitGroupsOnSlide;
    }

    void BeginBattle() {
        Flick();
        auto* battle = m_player.WaitForState<BattleState>();
        m_player.WaitUntil([&] { return battle->m_opponentLevelData; });
        // The opponent's army is exchanged after it has arrived and before the fight begins.
        battle->m_opponentLevelData->unitGroupsOnSlide = NewArmy()->unitGroupsOnSlide;
        m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::BATTLE; });
        auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        // Runs from the end, so that removing a unit does not shift those still to be visited.
        // With 1,600 units and 1,495 wanted, the indexes 1599 down to 1495 go; with too few units
        // nothing happens.
        for (int i = units.Count() - 1; i >= m_units; --i)
            units.At(i)->Destroy();
        for (Unit* unit : units)  // that nearly all live on while they are measured
            unit->m_uli.health = unit->m_uli.maxHealth *= 20;
        m_player.Wait(5);
    }

    // Only the pointer is kept, so the text must live as long as the contest. The callers pass
    // literals.
    const char* m_name;
    // Units on both sides together; 0 stays in the lobby.
    int m_units;
};

/// The second lobby, where it begins.
class Home final : public MeasuredGame {
  public:
    Home() {
        // The setting has to be there before the lobby is chosen, but after the login, so this
        // waits for the moment in between.
        m_player.WaitUntil([] { return SyncMetagameState::m_meta && !TheGame().m_playerLevels.empty(); });
        Settings::isChinaUI = true;  // as if the player had chosen it
        m_player.WaitForState<HomeState>();
        m_player.Wait(5);
    }
    ~Home() override {
        TellTimes("frame_home");
        // The setting is static and would otherwise lead the games of later contests to this lobby
        // too.
        Settings::isChinaUI = false;
    }
};

// The common measure for contests of whole frames. The function holds its own references to the
// material and the quad, which keeps both alive as long as it may be called. The cover is half
// transparent, so it is blended with what is there, and reading a pixel waits until that is done.
std::function<void()> PictureOverScreen() {
    Ref<Engine::Material> cover = New<Engine::Material>(Engine::Shader::Find("Sprites/Default"));
    cover->SetMainColor({1, 0.8f, 0.4f, 0.5f});
    Ref<Engine::Mesh> quad = Engine::Mesh::Quad(3200, 1800);
    return [cover, quad] {
        Engine::Graphics::DrawNow(*quad, *cover, Matrix4(1));
        Engine::Graphics::ReadPixels({0, 0, 1, 1})->Pixel(0, 0);
    };
}

// The game is shared because functions are copied. It ends, and tells its times, when the last
// copy is gone. It is made before the cover, which needs the graphics to be running.
Contest Compare(const char* name, int units) {
    auto frames = std::make_shared<Frames>(name, units);
    return {.measured = [frames] { frames->Frame(); }, .baseline = PictureOverScreen()};
}

Contest CompareHome() {
    auto home = std::make_shared<Home>();
    return {.measured = [home] { home->Frame(); }, .baseline = PictureOverScreen()};
}

/// Whole frames, against a picture drawn over the whole screen.
const bool g_frames =
    CompareTimes(
        "frame_lobby", [] { return Compare("frame_lobby", 0); }, 100) &&
    CompareTimes("frame_home", &CompareHome, 100) &&
    CompareTimes(
        "frame_battle_300", [] { return Compare("frame_battle_300", 300); }, 100) &&
    CompareTimes("frame_battle_1495", [] { return Compare("frame_battle_1495", 1495); }, 100);

/// The same for a screen that scrolls.
template <class Screen>
bool CompareScrolling(const char* name, int frames) {
    // The game starts only when the contest is prepared, not when it is declared. Screen needs a
    // Scroll() without arguments that plays one frame.
    const auto prepare = [] {
        auto screen = std::make_shared<Screen>();
        return Contest{[screen] { screen->Scroll(); }, PictureOverScreen()};
    };
    return CompareTimes(name, prepare, frames);
}

/// The army's editor, for a player who has far more than there is now: 60 kinds of units and 300 tomes.
class Collection final : public MeasuredGame {
  public:
    Collection() {
        m_player.WaitUntil([] { return SyncMetagameState::m_meta && !TheGame().m_playerLevels.empty(); });
        // Comes before the lobby is there, so that the lobby and the editor are built from the
        // enlarged data.
        GiveMore();
        m_player.WaitForState<MenuState>();
        m_player.Wait(5);
        Draw();  // what the lobby shows is there already
        auto* lobby = Main::m_currentGame->GetActiveStateOfType<LobbyBaseState>();
        Open("frame_army: the editor opens", [&] { lobby->CallAction("ENTER_ARMY_EDIT_STATE"); });
        m_player.Wait(2);
        auto* editor = Main::m_currentGame->GetActiveStateOfType<ArmyEditState>();
        Open("frame_army: the list of items opens", [&] { editor->OpenTab(ArmyEditState::ITEMS); });
        m_player.Wait(2);
    }

    ~Collection() override { TellTimes("frame_army, while 300 tomes scroll"); }

    // The finger begins at 0.8 of the height, goes to 0.1 within 30 frames and returns in the next
    // 30.
    void Scroll() { Drag({0.7f, 0.1f}, {0.7f, 0.8f}); }

  private:
    static void GiveMore() {
        constexpr size_t kGroups = 60, kTomes = 300;
        Data::MetaDataObject& meta = *SyncMetagameState::m_meta;
        Data::PlayerResources& has = *TheGame().m_playerData->resources;
        // Lengthens a list to the count by copying its own records, then gives the player the
        // first "count" of them, old and new. The list needs at least one record to begin with. It
        // grows by one in each round, so index i stays inside it even when the copies are copied
        // in turn: of 20 records, round 20 copies the copy made in round 0.
        const auto fill = [](auto& list, size_t count, auto name, auto give) {
            for (size_t i = 0; list.size() < count; ++i) {
                using Record = std::decay_t<decltype(*list[i])>;
                auto* copy = list[i]->template DeepCopy<Record>();
                // The number tells a copy from its model, as records are found by this name.
                copy->*name += std::to_string(i);
                list.emplace_back(copy);
            }
            for (size_t i = 0; i < count; ++i)
                give(list[i]->*name);
        };
        fill(meta.groups, kGroups, &Data::UnitGroupDataObject::name, [&has](const std::string& group) {
            auto* unit = New<Data::InventoryUnit>();
            unit->groupName = group;
            unit->inventoryId = group;
            unit->unitLevel = 5;
            has.units.push_back(unit);
        });
        fill(meta.tomes, kTomes, &Data::TomeDataObject::tomeId,
             [&has](const std::string& tome) { has.tomes.Set(tome, 3); });
        // Handed over once the lists are full, so that what is looked up there includes the added
        // records.
        GameManager::SetMetagame(meta);
    }
};

const bool g_collection = CompareScrolling<Collection>("frame_army", 100);

/// The way up through the ranks, for a player in its middle who has claimed nearly everything.
class RankPath final : public MeasuredGame {
  public:
    RankPath() {
        m_player.WaitForState<MenuState>();
        m_player.Wait(5);
        Data::PlayerData& self = *TheGame().m_playerData;
        const Ladder& ranks = RankLadders::s_ranks;
        // With 41 steps on the ladder the player stands on step 20, and the rewards of steps 0 to
        // 19 are claimed below. That of step 20 itself is left open.
        const int place = ranks.Size() / 2;
        self.mmr = self.topRewardMmr = ranks[place].rating;
        self.rank = ranks[place].group;
        for (int i = 0; i < place; ++i)
            self.claimedRankRewards[ranks[i].group].push_back(ranks[i].step);
        auto* tab = m_player.WaitForState<MenuBattleState>();
        // The change is immediate, so that building the path falls within the time that Open()
        // takes.
        Open("frame_ranks: the path opens",
             [&] { tab->m_subStateMachine->ChangeStateImmediately(New<MenuRankProgressionState>(tab)); });
    }

    ~RankPath() override { TellTimes("frame_ranks, while the path scrolls"); }

    /// All of it, at more than a screen each second.
    void Scroll() {
        constexpr int kFrames = 600;
        const auto* path = Main::m_currentGame->GetActiveStateOfType<MenuRankProgressionState>()->GetPath();
        // Goes from the start towards the end in 600 frames and then jumps back: frame 300 is at
        // 0.5. The position is set directly, without a finger, and Frame() counts on to the next
        // one.
        path->m_window->SetScrollPosition(static_cast<float>(m_frames % kFrames) / kFrames, 0);
        Frame();
    }
};

const bool g_ranks = CompareScrolling<RankPath>("frame_ranks", 200);

/// The saga's map with all of its regions.
class Map final : public MeasuredGame {
  public:
    Map() {
        m_player.WaitForState<MenuState>();
        m_player.Wait(2);
        Main::m_currentGame->GetActiveStateOfType<LobbyBaseState>()->CallAction(WorldMapState::ACTION_ENTER);
        m_player.WaitForState<WorldMapState>();
        m_player.Wait(2);
    }
    ~Map() override { TellTimes("frame_map, while it is dragged"); }
    void Scroll() { Drag({0.2f, 0.4f}, {0.8f, 0.6f}); }
};

const bool g_map = CompareScrolling<Map>("frame_map", 100);

/// The list of news, of which there are far more than the server sends.
class News final : public MeasuredGame {
  public:
    News() {
        constexpr size_t kMessages = 10'000;
        m_player.WaitForState<MenuState>();
        m_player.Wait(5);
        std::vector<Ref<Data::MessageDataObject>>& news = TheGame().m_playerData->news;
        // Copies the messages from the front, and then the copies, until there are enough, which
        // takes at least one message to begin with. The copies are not sticky, whatever their
        // model was.
        for (size_t i = 0; news.size() < kMessages; ++i)
            news.emplace_back(news[i]->DeepCopy<Data::MessageDataObject>())->sticky = false;
        auto* lobby = Main::m_currentGame->GetActiveStateOfType<LobbyBaseState>();
        Open("frame_news: the list opens", [&] { lobby->CallAction(UIMessageCenterButton::ACTION_OPEN); });
        m_player.Wait(2);
    }
    ~News() override { TellTimes("frame_news, while 10,000 messages scroll"); }
    void Scroll() { Drag({0.5f, 0.2f}, {0.5f, 0.8f}); }
};

const bool g_news = CompareScrolling<News>("frame_news", 100);

/// From the start to the lobby, to battles and back. Every tenth frame is drawn.
class Road final : public MeasuredGame {
  public:
    Road() {
        // From here on the player's waiting runs through the Frame() of this class, so the frames
        // of the start and of each wait are noted too.
        m_player = Player([this] { Frame(); });
        const double start = RealTime();
        m_player.WaitForState<MenuState>();
        std::printf("frame_road: the lobby is there after %d frames and %.1f s without waiting\n", m_frames,
                    (RealTime() - start) / 1000);
        m_player.Wait(3);
        std::printf("frame_road: %d MB in the lobby\n", MegabytesInUse());
    }

    ~Road() override {
        std::printf("frame_road: the longest frames\n");
        std::ranges::sort(m_times, std::greater());
        for (size_t i = 0; i < 12; ++i)
            std::printf("    %5.0f ms %s\n", m_times[i].first, m_times[i].second.c_str());
    }

    /// Against the same army and for as long each time. It is lost, so that the player has no more
    /// afterwards.
    void FightBattle() {
        constexpr int kFrames = 900;
        m_place = "lobby";
        Flick();
        m_place = "search";
        // Held by a reference, because it is still asked for its state after the game may have
        // moved on.
        const Ref<BattleState> battle = m_player.WaitForState<BattleState>();
        const auto isOffer = [] { return Main::m_currentGame->GetActiveStateOfType<RollOfferState>(); };
        m_player.WaitUntil([&] { return isOffer() || battle->m_opponentLevelData; }, "the opponent");
        if (isOffer()) {  // which comes in an opponent's place now and then
            m_player.Tap("Royal shipment");
            m_player.WaitFor(RollOfferState::ACTION_CONFIRM_PURCHASE);
            // The offer does not show the button for refusing each time. Where it is missing, the
            // one for confirming is pressed once more.
            const char* no = RollOfferState::ACTION_NO_THANKS_PRESSED;
            m_player.Tap(m_player.Sees(no) ? no : RollOfferState::ACTION_CONFIRM_PURCHASE);
            ComeHome();
            // An offer is no battle, so the whole way is begun again until an opponent is found.
            return FightBattle();
        }
        // The first opponent is remembered and its groups are put in place of those of each later
        // one. In the first battle the two are the same and nothing changes.
        if (!m_opponent) m_opponent = battle->m_opponentLevelData;
        battle->m_opponentLevelData->unitGroupsOnSlide = m_opponent->unitGroupsOnSlide;
        // Later states count as well, so that the wait also ends if the fight is over before
        // anybody looks.
        m_player.WaitUntil([&] { return battle->m_subState >= BattleSubState::BATTLE; }, "the fight");
        m_place = "fight";
        for (int i = 0; i < kFrames && battle->m_subState == BattleSubState::BATTLE; ++i)
            Frame();
        // Given up only if it still goes on after 900 frames. A fight that ended earlier has its
        // result already.
        if (battle->m_subState == BattleSubState::BATTLE) battle->CallAction(UIBattleState::ACTION_SURRENDER);
        m_player.WaitUntil([&] { return battle->m_subState >= BattleSubState::RESULTS; }, "the fight's end");
        m_place = "result";
        ComeHome();
        ++m_battles;
        std::printf("frame_road: %d MB after battle %d\n", MegabytesInUse(), m_battles);
    }

  private:
    void ComeHome() {
        // Asking also acts: each call closes what lies over the lobby, gives the game half a
        // second to react, and only then looks whether the lobby is seen. WaitUntil repeats it, so
        // several screens in a row are closed one by one.
        const auto isHome = [this] {
            // What the battle has brought, and a new rank.
            if (m_player.Sees("Reward screen") || m_player.Sees("Rating path"))
                m_player.Press(Engine::Key::Escape);
            if (m_player.CanTouch("Close")) m_player.Tap("Close");  // an offer may ask to watch an ad
            m_player.Wait(0.5);
            return m_player.Sees("SCROLL CANVAS");
        };
        m_player.WaitUntil(isHome, "the lobby");
    }

    // Takes the place of the inherited Frame(), which would keep only sums. The passes are cleared
    // each time, so the longest is that of this frame. There is at least one, as StepMeasured()
    // books "engine".
    void Frame() {
        s_passes.clear();
        const double work = StepMeasured();
        const auto longest =
            std::ranges::max_element(s_passes, {}, [](const auto& pass) { return pass.second; });
        Note(work, longest->first);
        // Of 30 frames three are drawn. No pixel is read here, so only the work of this thread is
        // noted, not the time until the picture is there.
        if (++m_frames % 10) return;
        const double start = WorkTime();
        Engine::Graphics::DrawFrame();
        Note(WorkTime() - start, "drawing");
    }

    // Gives lines such as "fight: engine in frame 812", which the destructor sorts by time.
    void Note(double time, const std::string& pass) {
        m_times.emplace_back(time, m_place + ": " + pass + " in frame " + std::to_string(m_frames));
    }

    static int MegabytesInUse() {
        long pages = 0, resident = 0;
        // The first two numbers there are the whole and the resident size in pages. 51,200
        // resident pages of 4,096 bytes are 200 MB. If the file cannot be read, the answer is 0.
        std::ifstream("/proc/self/statm") >> pages >> resident;
        return static_cast<int>(resident * sysconf(_SC_PAGESIZE) >> 20);
    }

    int m_battles = 0;
    Ref<Data::LevelData> m_opponent;
    std::string m_place = "start";
    std::vector<std::pair<double, std::string>> m_times;
};

/// Nothing may add up from battle to battle.
const bool g_road = CompareTimes(
    "frame_road",
    [] {
        auto road = std::make_shared<Road>();
        // Both sides fight the same kind of battle in the same game, so neither is the lighter
        // one. The memory printed after each battle shows whether something is left behind.
        return Contest{[road] { road->FightBattle(); }, [road] { road->FightBattle(); }};
    },
    5);

/// The chat of a clan, of which more or less is listed.
class ClanTalk final : public MeasuredGame {
  public:
    ClanTalk() {
        m_player.WaitForState<MenuState>();
        m_player.Wait(3);
        auto* lobby = Main::m_currentGame->GetActiveStateOfType<LobbyBaseState>();
        // The steps of joining a clan run backwards in the code: the search below answers to
        // "found", which joins the first clan, whose answer goes to "joined". Both are captured by
        // value, as the answers may come when this scope has moved on.
        const auto joined = [lobby](HttpC* c) {
            const Ref<Data::TeamJoinDataObject> answer = Corbeline::AnswerOf<Data::TeamJoinDataObject>(c);
            ClanState::Joined(lobby, answer->team, answer->raidData);
        };
        const auto found = [lobby, joined](HttpC* c) {
            const Ref<Data::TeamList> clans = Corbeline::AnswerOf<Data::TeamList>(c);
            Data::TeamDataObject::JoinTeam(clans->data.at(0)->id, {.ok = {lobby, joined}});
        };
        Data::TeamDataObject::FindTeam("Brothers of the Ford", {.ok = {lobby, found}});
        m_chat = lobby->m_clanChat;
        m_player.WaitUntil([&] { return m_chat->GetStatus() == ClanChat::Status::CONNECTED; }, "the chat");
        const std::string self = TheGame().m_playerData->playerId;
        for (int i = 0; i < 250; ++i) {
            const Ref<Data::Message> message = New<Data::Message>();
            message->type = message->KindName();
            message->id = "message " + std::to_string(i);
            // Two of three messages are the player's own: numbers 1 and 2 are, 0 and 3 are not.
            message->playerId = i % 3 ? self : "nobody";
            message->content = "What somebody says about the weather, number " + std::to_string(i);
            message->dt = Corbeline::ServerTime::UtcNow();
            // Goes in as JSON, the way a message from the stream would, so it is read and listed
            // by the same code.
            m_chat->RealtimeStreamUpdate(message->ToJSON());
        }
        // Keeps the full list, from which Scroll() can put back what it has removed.
        m_entries = m_chat->GetEntries();
        auto* screen = dynamic_cast<BmState*>(Main::m_currentGame->GetCurrentState());
        // The result is not stored here: the next line relies on the new machine having entered
        // itself in the screen.
        if (!screen->m_subStateMachine) New<StateMachine>(screen);
        screen->m_subStateMachine->ChangeStateImmediately(New<ClanState>(*screen));
        m_player.Wait(3);
    }

    /// Up and down while so many of the newest are there.
    void Scroll(size_t count) {
        // Of 250 entries and a count of 20, the first 230 are removed and the last 20 put back.
        // The count must not be above the number of entries, as the difference has no sign.
        const size_t first = m_entries.size() - count;
        for (size_t i = 0; i < m_entries.size(); ++i)
            i < first ? m_chat->Remove(m_entries[i]) : m_chat->PutBack(m_entries[i]);
        constexpr int kFrames = 600, kThereAndBack = 60;
        for (int i = 0; i < kFrames; ++i) {
            const int way = std::abs(i % kThereAndBack - kThereAndBack / 2);
            // The finger starts at a height of 300, is at 660 after 30 frames and returns. The
            // last move ends at 312, so lifting it at 300 below goes on evenly.
            const Vector2 finger(800, 660 - 12 * way);
            i == 0 ? Engine::Input::FingerDown(0, finger) : Engine::Input::FingerMove(0, finger);
            Step();
        }
        Engine::Input::FingerUp(0, {800, 300});
        // One more step, so that the game takes note of the lifted finger before the next round
        // puts it down again.
        Step();
    }

  private:
    Ref<ClanChat> m_chat;
    ClanChat::Entries m_entries;
};

const bool g_chat = CompareTimes(
    "frame_chat",
    [] {
        auto talk = std::make_shared<ClanTalk>();
        // The same scrolling with ten times the messages shows how much the length of the list
        // costs.
        return Contest{[talk] { talk->Scroll(200); }, [talk] { talk->Scroll(20); }};
    },
    20);

/// A shop with more or less to sell.
class Shop final : public MeasuredGame {
  public:
    Shop() {
        m_player.WaitForState<MenuState>();
        m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
        m_player.Wait(3);
        // The blocks as they came, from which Offer() starts afresh each time.
        m_blocks = ShopDataManager::CurrentShopData()->resourceShop;
        Offer(60);
        // Set only after the waits above, so that the frames of the start do not count as the
        // longest. From now on each frame that the player lets pass is compared.
        m_player = Player([this] { m_longest = std::max(m_longest, StepMeasured()); });
        Tap(MenuState::SubMenuState::SHOP);
        m_player.Tap("resources");
        m_longestOfAll = m_longest;
        Tap(MenuState::SubMenuState::BATTLE);
    }
    ~Shop() override {
        std::printf("frame_shop: at most %.0f ms for a frame with 60 blocks\n", m_longestOfAll);
    }

    /// With so many blocks and back to the lobby.
    void Open(size_t count) {
        // Changed while the lobby is shown, so that the shop opens with the new number of blocks.
        Offer(count);
        m_longest = 0;
        Tap(MenuState::SubMenuState::SHOP);
        m_player.Wait(1);
        // Read before the way back, so that only opening the full shop counts.
        if (count >= 60) m_longestOfAll = std::max(m_longestOfAll, m_longest);
        Tap(MenuState::SubMenuState::BATTLE);
        m_player.Wait(1);
    }

  private:
    void Offer(size_t count) {
        auto& sold = ShopDataManager::CurrentShopData()->resourceShop;
        // Begins again with the original blocks, so calls do not add up. Four blocks and a count
        // of 6 give the four and copies of the first two. It never goes below the original number,
        // and there has to be at least one block if any are to be added.
        sold = m_blocks;
        for (size_t i = 0; sold.size() < count; ++i)
            sold.push_back(m_blocks[i % m_blocks.size()]->DeepCopy<ShopBlock>());
    }

    void Tap(int tab) {
        m_player.Tap(
            m_player.WaitForState<MenuState>()->m_menu->m_tabbedContainer->m_tabs->m_childs.at(tab).Get());
    }

    std::vector<Ref<ShopBlock>> m_blocks;
    double m_longestOfAll = 0;
};

/// Boards of a clan's raid, in which so many have fought.
class Raids final : public MeasuredGame {
  public:
    Raids() {
        m_player.WaitForState<MenuState>();
        m_player.Wait(2);
        Engine::Graphics::isWatched = false;
        // The order matters to the contest below: raid 0 has 125 players and raid 1 has 10,000.
        for (const int players : {125, 10'000}) {
            FillRaids(Self(), players);
            m_raids.emplace_back(Self().raidData);
        }
    }
    void Open(size_t raid) {
        // Exchanged before the board is made, as the board reads the player's own data.
        Self().raidData = m_raids[raid];
        auto* screen = New<UIWholeScreen>(Main::m_currentGame->GetCurrentState(), "Board");
        New<UIRaidBoard>(screen, RaidKind::Of(GameMode::PVE), &Self())->ScrollToOwn();
        screen->Update();
        Step(2);
        screen->DestroyNow();
    }

  private:
    static Data::PlayerData& Self() { return *TheGame().m_playerData; }
    std::vector<Ref<Data::RaidData>> m_raids;
};

const bool g_raids = CompareTimes(
    "raid_board",
    [] {
        auto raids = std::make_shared<Raids>();
        return Contest{[raids] { raids->Open(1); }, [raids] { raids->Open(0); }};
    },
    30);

/// Leaderboards with so many clans.
class Boards final : public MeasuredGame {
  public:
    Boards() {
        m_player.WaitForState<MenuState>();
        m_player.Wait(2);
        Engine::Graphics::isWatched = false;
    }
    /// Until all rows that fit on the screen are there.
    void Open(int clans) {
        constexpr int kFrames = 20;
        using Cache = BoardCache<ClanLeaderboardEntries>;
        // A new cache each time, so that the board is loaded again and nothing of the last round
        // is reused. The loader makes up the clans and answers at once, without a request. It
        // keeps the number by value because it may be called later.
        Leaderboards::Current().m_clans =
            New<Cache>(1, Cache::Load(nullptr, [clans](int, const Cache::Callback& loaded) {
                           auto* board = New<ClanLeaderboardEntries>();
                           for (int i = 0; i < clans; ++i) {
                               auto* clan = New<Data::TeamDataObject>();
                               clan->id = clan->name = "Clan " + std::to_string(i);
                               // Goes through 1 to 10 and begins again, so clans share ten
                               // banners.
                               clan->bannerID = Data::ClanBannerId(1 + i % 10);
                               board->clans.emplace_back(clan);
                           }
                           loaded(board);
                       }));
        auto* tab = Main::m_currentGame->GetActiveStateOfType<MenuBattleState>();
        auto* screen = New<UIWholeScreen>(tab, "Board");
        screen->Update();
        tab->m_subStateMachine->ChangeStateImmediately(New<ClanLeaderboardState>(*tab, screen));
        Step(kFrames);
        // The state was given the screen, so it is ended before the screen is.
        tab->m_subStateMachine->Destroy();
        screen->DestroyNow();
    }
};

const bool g_boards = CompareTimes(
    "frame_board",
    [] {
        auto boards = std::make_shared<Boards>();
        return Contest{[boards] { boards->Open(100); }, [boards] { boards->Open(10); }};
    },
    30);

/// Only what is seen of a shop may take time.
const bool g_shop = CompareTimes(
    "frame_shop",
    [] {
        auto shop = std::make_shared<Shop>();
        // Ten times the blocks, on the same screen: the difference is what blocks out of sight
        // cost.
        return Contest{[shop] { shop->Open(60); }, [shop] { shop->Open(6); }};
    },
    10);

}  // namespace
}  // namespace Brindlemark
