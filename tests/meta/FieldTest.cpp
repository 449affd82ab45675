/*
 * Plays the lobby's two strips of battlefields with simulated fingers and checks where they roll,
 * land and come to rest. The left strip changes the player's army; the right one rolls from a camp
 * to an opponent's field and home again. A flick goes through a surface to a scroller, whose state
 * changes with the frames and whose events the fixture writes down as notes. BackgroundManager
 * holds the slides of both strips and their size, which depends on the rank. Positions are mostly
 * compared in multiples of its m_cutHeight, the distance between two slides.
 */
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/UnitDatabase.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/SoundManager.h"
#include "data/Config.h"
#include "data/FileVersions.h"
#include "engine/Particles.h"
#include "framework/CameraS.h"
#include "framework/RenderTextures.h"
#include "meta/Lobby.h"
#include "meta/Widgets.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/player/ArmySlots.h"
#include "support/Picture.h"

namespace Brindlemark {
namespace {

using Right = BackgroundScrollerRight;
using State = Right::DraggingState;

/// The lobby's two strips of battlefields, with three armies on the left one and a surface to flick on each.
class Strips : public WidgetsTest {
  protected:
    void SetUp() override {
        WidgetsTest::SetUp();
        UnitDatabase::Initialize();
        BrindlemarkUnitSystem::Initialize();
        Corbeline::Config::Initialize();
        Corbeline::FileVersions::Initialize();
        Corbeline::AssetBundleManager::LoadAssetBundles();
        // The jungle isn't live, so it must not turn up among the random and next fields; the
        // other three can.
        GameRules::Set(R"({"battlefields": [{"name": "field_city", "isLive": true},
            {"name": "field_jungle", "isLive": false}, {"name": "field_fortress", "isLive": true},
            {"name": "field_desert", "isLive": true}]})");
        GameManager::m_ftueManager = New<FtueManager>();
        Main::m_currentGame = m_game;
        // The lobby and its level come before the sound and the camera, which are set up through
        // them.
        m_game->m_lobby = New<TestLobby>(IBmState{.m_currentLevel = New<BrindlemarkLevel>(10, 10)});
        // With an invalid army the right strip refuses to roll, as a test below shows.
        m_game->m_lobby->m_currentLevel->m_isValidArmy = true;
        SoundManager::Initialize(m_game->m_lobby->m_stateEntity);
        SlideDataManager::Initialize(2, 1, -1);
        m_game->m_lobby->SetupCamera(BrindlemarkLevel::LayerWidthByRank(2));

        // Starts on the second of three armies, so there is one to flick to on either side. Its
        // field name is left empty on purpose, to see what is shown in that case.
        ArmySlotLevelManager::Start armies{.pvpIndex = 1};
        for (const char* slide : {"field_city", "", "field_fortress"}) {
            armies.pvpLevels.push_back(New<Data::LevelData>());
            armies.pvpLevels.back()->slide = slide;
        }
        m_armies = New<ArmySlotLevelManager>(nullptr, armies);
        m_strips = New<BackgroundManager>(m_armies, 2);
        m_left = New<BackgroundScrollerLeft>(m_strips);
        m_right = New<BackgroundScrollerRight>(m_strips);
        m_strips->m_rightScroller = m_right;
        m_left->SetTouchArea(AddSurface(0));
        m_right->SetTouchArea(AddSurface(1));
        m_listener = EntityManager::AddEntity("listener");
        for (const char* event :
             {Right::EVENT_SCROLL_STARTED, Right::EVENT_LANDING_JUMP_RIGHT, Right::EVENT_LANDING_JUMP_LEFT,
              Right::EVENT_ROLL_TO_HOME_STARTED, Right::EVENT_ROLL_TO_HOME_FINISHED,
              Right::EVENT_TRIED_TO_ROLL_INVALID_ARMY, Right::EVENT_CHANGE_PRESET,
              Right::EVENT_THROW_FELL_BACK, Right::EVENT_TAPPED})
            EventS::SubscribeToEvent(m_listener, Right::EVENT_SOURCE, event,
                                     {m_notes, [this](EventC* event, const Any& data) {
                                          // Cuts a prefix of six characters, which leaves names
                                          // such as SCROLL_STARTED to compare with.
                                          m_notes->Add(event->m_event.substr(6));
                                          // An int in an event is the army to change to. The strip
                                          // just asks for it; the listener here carries it out.
                                          if (data.Is<int>()) m_armies->ChangeArmySlotIndex(data.Get<int>());
                                      }});
        Step(3);
        // Drops what was noted while the strips settled, so a test begins with empty notes.
        m_notes->Take();
    }

    void TearDown() override {
        m_left->Destroy();
        m_right->Destroy();
        m_strips->Destroy();
        SlideDataManager::Shutdown();
        m_game->m_lobby->Exit();
        m_game->m_lobby = nullptr;
        // These are cleared before the step below, since DuringStates updates both strips as long
        // as m_right is set. The systems are shut down after that, when the strips are gone.
        m_left = nullptr;
        m_right = nullptr;
        m_strips = nullptr;
        m_armies = nullptr;
        Step();
        Main::m_currentGame = m_game = nullptr;
        GameManager::m_ftueManager = nullptr;
        BrindlemarkUnitSystem::Shutdown();
        UnitDatabase::Shutdown();
        Corbeline::FileVersions::Shutdown();
        WidgetsTest::TearDown();
        Corbeline::Config::Shutdown();
    }

    void DuringStates() override {
        WidgetsTest::DuringStates();
        // m_right is null until SetUp has made the strips and again once TearDown has let go of
        // them.
        if (!m_right) return;
        m_left->Update();
        m_right->Update();
    }

    TouchAreaC* AddSurface(float side) {
        // Half the screen wide; side 0 puts it at the left and 1 at the right. Drag finds a
        // surface by the same number, so they have to be added in this order.
        auto* surface = Add<UICanvas>(nullptr, {.width = 0.5 * RelativeTo::ScreenWidth, .align = {.x = side}},
                                      true, "surface");
        surface->Update();
        m_surfaces.push_back(surface);
        return surface->m_TAC;
    }

    /// By pixels for each frame.
    void Drag(int side, float speed, int frames = 6, bool rests = false) {
        Vector2 pixel = PixelOf(m_surfaces[static_cast<size_t>(side)]);
        Engine::Input::FingerDown(0, pixel);
        Step(2);
        for (int i = 0; i < frames; ++i) {
            pixel.y += speed;
            Engine::Input::FingerMove(0, pixel);
            Step();
        }
        // Ten frames without a movement take the speed out of the drag, so letting go is no flick.
        if (rests) Step(10);
        Engine::Input::FingerUp(0, pixel);
        Step(2);
    }
    // Looks at the state before it steps, so a strip that is already there costs no frame. It
    // gives up after the given frames and returns false.
    bool RunUntil(const Right* strip, State state, int frames = 600) {
        while (strip->m_draggingState != state && frames-- > 0)
            Step();
        return strip->m_draggingState == state;
    }
    std::string FieldOf(const BackgroundManager::Slides& slides, size_t index) const {
        return static_cast<SlideData*>(slides[index]->m_slideData.Get())->m_name;
    }

    Ref<LobbyGame> m_game = New<LobbyGame>();
    Ref<ArmySlotLevelManager> m_armies;
    Ref<BackgroundManager> m_strips;
    Ref<BackgroundScrollerLeft> m_left;
    Ref<BackgroundScrollerRight> m_right;
    std::vector<Ref<UICanvas>> m_surfaces;
    Handle<Entity> m_listener;
    Ref<Notes> m_notes = New<Notes>();
};

TEST_F(Strips, RollFromAFlickToABattleAndHome) {
    EXPECT_TRUE(m_right->IsIdle());
    // Six frames of 60 pixels, 360 in all, are enough for a roll; other tests use the same flick.
    Drag(1, -60);
    EXPECT_EQ(m_right->m_draggingState, State::ROLL);
    EXPECT_EQ(m_notes->Take(), "SCROLL_STARTED");
    float farthest = 0;
    // No field has been prepared yet, so the strip rolls on for as long as this takes and must
    // never get beyond its lower edge.
    for (int i = 0; i < 300; ++i) {
        Step();
        farthest = std::max(farthest, std::abs(m_right->AbsSlideYPos()));
    }
    EXPECT_LE(farthest, -m_strips->m_rightMinEdgeY) << "it goes round and round";

    // The name of the opponent's field is what lets the rolling strip land; it ends in slide 0, at
    // position 0.
    EventS::SendEventImmidiately(Right::EVENT_SOURCE, Right::EVENT_PREPARE_OPPONENT_SLIDE_BG,
                                 std::string("field_fortress"));
    EXPECT_TRUE(RunUntil(m_right, State::BATTLE));
    EXPECT_EQ(m_notes->Take(), "LANDING_JUMP_RIGHT");
    EXPECT_EQ(m_right->SlideYPos(), 0);
    EXPECT_EQ(FieldOf(m_strips->m_rightSlides, 0), "field_fortress");

    // Sends the strip home from the battle. Slide 0 gets its camp back as the way begins, not when
    // it ends.
    m_right->ResetDragState();
    Step();
    EXPECT_EQ(m_notes->Take(), "ROLL_TO_HOME_STARTED");
    EXPECT_EQ(FieldOf(m_strips->m_rightSlides, 0), "field_city") << "the camp of the second rank";
    const auto parts = m_strips->m_rightSlides[0]->m_rootTC->transform->FindAll<Engine::Renderer>();
    const auto lowest = std::ranges::min_element(parts, {}, &Engine::Renderer::m_sortingOrder);
    EXPECT_FALSE(dynamic_cast<Engine::SpriteRenderer*>(*lowest)) << "nothing lies under the ground";
    EXPECT_TRUE(RunUntil(m_right, State::IDLE));
    EXPECT_EQ(m_notes->Take(), "ROLL_TO_HOME_FINISHED");
    EXPECT_EQ(m_right->AbsSlideYPos(), 0);
}

TEST_F(Strips, FillTheViewWhileTheyRoll) {
    constexpr int kRank = 8;
    // The camera and the strips are set to the same rank; one without the other would leave the
    // view and the slides at different sizes.
    m_game->m_lobby->SetupCamera(BrindlemarkLevel::LayerWidthByRank(kRank));
    m_strips->ChangeSize(kRank);
    // The background is magenta, so a pixel of that color near the upper or lower edge means that
    // no slide covers it.
    CameraS::m_mainCamera->m_background = {1, 0, 1, 1};
    Drag(1, -60);
    Step(30);
    const int right = m_screenWidth - 10;
    for (int i = 0; i < 36; ++i) {  // once around
        Step();
        Engine::Graphics::DrawFrame();
        const Ref<Engine::Texture> screen = PictureTest::Screen();
        for (const int y : {5, m_screenHeight - 5})
            EXPECT_NE(screen->Pixel(right, y), (Engine::Color32{255, 0, 255, 255}))
                << "frame " << i << ", " << y;
    }
}

TEST_F(Strips, SpringBackWhenTheyArentFlicked) {
    // The same way as a flick that rolls, but the finger rests before it lifts, so the strip is
    // pulled out of place and then returns to 0.
    Drag(1, -60, 6, true);
    EXPECT_EQ(m_right->m_draggingState, State::RELEASE);
    EXPECT_LT(m_right->SlideYPos(), -1);
    EXPECT_TRUE(RunUntil(m_right, State::IDLE));
    EXPECT_EQ(m_right->SlideYPos(), 0);
    EXPECT_EQ(m_notes->Take(), "THROW_FELL_BACK");

    m_game->m_lobby->m_currentLevel->m_isValidArmy = false;
    Drag(1, -60);
    // The flick is refused by a note of its own, without SCROLL_STARTED.
    EXPECT_EQ(m_notes->Take(), "TRIED_TO_ROLL_INVALID_ARMY");
    EXPECT_TRUE(RunUntil(m_right, State::IDLE));
}

TEST_F(Strips, AreThrownByHowTheHandLetsGo) {
    constexpr int kMouse = 0, kThumb = 1;
    // The same movement can mean different things for the two fingers: six steps of 17 pixels, 102
    // in all, start a roll with finger 0 but fall back with finger 1. A rest counts by its length:
    // after three still frames finger 0 still throws, after six it doesn't.
    const struct {
        const char* name;
        int finger;
        std::vector<float> steps;  // pixels in each frame
        const char* notes;
    } cases[] = {
        {"a hand rests before it lets go", kMouse, {-50, -60, -50, -20, 0, 0, 0}, "SCROLL_STARTED"},
        {"all of it came at once", kMouse, {-300}, "SCROLL_STARTED"},
        {"pictures are rare", kThumb, {-180, 0, 0}, "SCROLL_STARTED"},
        {"a touchpad's short way", kMouse, {-17, -17, -17, -17, -17, -17}, "SCROLL_STARTED"},
        {"the same on a screen", kThumb, {-17, -17, -17, -17, -17, -17}, "THROW_FELL_BACK"},
        {"it rested", kMouse, {-60, -60, -60, 0, 0, 0, 0, 0, 0}, "THROW_FELL_BACK"},
        {"a finger rested", kThumb, {-60, -60, -60, 0, 0, 0, 0, 0}, "THROW_FELL_BACK"},
        {"it was taken back", kThumb, {-60, -60, -60, 12, 12}, "THROW_FELL_BACK"},
        {"so it was with a mouse", kMouse, {-60, -60, -60, 6, 6}, "THROW_FELL_BACK"},
        {"too slow", kMouse, {-8, -8, -8, -8, -8, -8, -8, -8}, "THROW_FELL_BACK"},
        {"hardly moved", kMouse, {-8, -8, -8, -8}, "THROW_FELL_BACK"},
        {"a tap", kMouse, {0}, "TAPPED"},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.name);
        Vector2 pixel = PixelOf(m_surfaces[1]);
        Engine::Input::FingerDown(expected.finger, pixel);
        Step();
        for (const float step : expected.steps) {
            pixel.y += step;
            // A still frame sends no movement at all but does take its time, so the strip has to
            // notice the rest by itself.
            if (step != 0) Engine::Input::FingerMove(expected.finger, pixel);
            Step();
        }
        Engine::Input::FingerUp(expected.finger, pixel);
        Step(2);
        EXPECT_EQ(m_notes->Take(), expected.notes);
        // Stops whatever this case has started. It must not send an event the listener hears,
        // since that would appear in the notes of the next case.
        m_right->ResetToIdleState();
        Step(2);
    }
}

TEST_F(Strips, LandAtOnceWhenTheyStandStill) {
    const auto prepare = [](const char* event) {
        EventS::SendEventImmidiately(Right::EVENT_SOURCE, event, std::string("field_desert"));
    };
    // Neither strip has been touched, so they can't land out of a roll. Both go to the battle
    // within a frame, but just the right one sends a note.
    prepare(Right::EVENT_PREPARE_PLAYER_SLIDE_BG);
    prepare(Right::EVENT_PREPARE_OPPONENT_SLIDE_BG);
    Step();
    EXPECT_EQ(m_notes->Take(), "LANDING_JUMP_RIGHT") << "the battle waits for it";
    EXPECT_EQ(m_left->m_draggingState, State::BATTLE);
    EXPECT_EQ(m_right->m_draggingState, State::BATTLE);
    // Slide 1 belongs to the second army, the one that is chosen.
    EXPECT_EQ(FieldOf(m_strips->m_leftSlides, 1), "field_desert");
}

TEST_F(Strips, ChangeTheArmyByAFlick) {
    const float height = m_strips->m_cutHeight;
    EXPECT_EQ(m_left->AbsSlideYPos(), 0);
    Drag(0, 40);
    EXPECT_EQ(m_notes->Take(), "CHANGE_PRESET");
    EXPECT_EQ(m_strips->CurrentArmyIndex(), 2);
    EXPECT_TRUE(RunUntil(m_left, State::IDLE));
    // The chosen army sets the resting place: (2 - 1) times the height for the third, 0 for the
    // second and minus one height for the first.
    EXPECT_EQ(m_left->AbsSlideYPos(), height);

    Drag(0, 40);
    EXPECT_EQ(m_notes->Take(), "") << "there is no fourth army";
    EXPECT_TRUE(RunUntil(m_left, State::IDLE));
    // Goes back from the third army to the first; the last flick finds none before it and leaves
    // the index at 0.
    for (const int army : {1, 0, 0}) {
        Drag(0, -40);
        EXPECT_TRUE(RunUntil(m_left, State::IDLE));
        EXPECT_EQ(m_strips->CurrentArmyIndex(), army);
        EXPECT_EQ(m_left->AbsSlideYPos(), static_cast<float>(army - 1) * height);
    }
    EXPECT_TRUE(m_right->IsIdle());
}

TEST_F(Strips, ComeHomeToTheCampTheyLeft) {
    // The strip starts at this camp, so there is nothing to move and the answer is false.
    EXPECT_FALSE(m_right->MoveToCamp(Camps::PVP));
    EXPECT_TRUE(m_right->MoveToCamp(Camps::SAGA));
    EXPECT_TRUE(RunUntil(m_right, State::IDLE));
    EXPECT_EQ(m_right->AbsSlideYPos(), m_strips->m_cutHeight);

    m_right->m_landingSound = "/Sliding_Stop_Raid";  // the server refused the raid
    // Puts the usual landing sound back, so one left over from a raid that never came about isn't
    // heard at the next landing.
    m_right->StartRolling({.isAutomatic = true});
    EXPECT_STREQ(m_right->m_landingSound, Right::kLandingSound);
    Step(30);
    EventS::SendEventImmidiately(Right::EVENT_SOURCE, Right::EVENT_PREPARE_OPPONENT_SLIDE_BG,
                                 std::string("field_desert"));
    EXPECT_TRUE(RunUntil(m_right, State::BATTLE));
    m_right->ResetDragState();
    Step();
    // The way home begins four heights away, not at 0, and ends at one height, the place of the
    // camp it left, rather than at the first camp.
    EXPECT_NEAR(m_right->AbsSlideYPos(), 4 * m_strips->m_cutHeight, 0.01f) << "where the last field is now";
    EXPECT_TRUE(RunUntil(m_right, State::IDLE));
    EXPECT_EQ(m_right->AbsSlideYPos(), m_strips->m_cutHeight);
}

TEST_F(Strips, RollToAnotherCampWhileTheViewNarrows) {
    m_game->m_lobby->m_isFastZoomChangeInProgress = true;
    m_strips->ChangeSize(1);
    EXPECT_TRUE(m_right->MoveToCamp(Camps::SAGA));
    // After 12 frames more than half of the way must be done, even though the size has just
    // changed and the zoom flag is set.
    Step(12);
    EXPECT_GT(m_right->AbsSlideYPos(), m_strips->m_cutHeight / 2);
    EXPECT_TRUE(RunUntil(m_right, State::IDLE));
    EXPECT_EQ(m_right->AbsSlideYPos(), m_strips->m_cutHeight);
}

TEST_F(Strips, GrowWithTheRank) {
    const auto placesOf = [](const BackgroundManager::Slides& slides, float height) {
        std::string text;
        // Divided by the height, the places read the same for each rank: three armies around 0 on
        // the left, and four slides going down from 0 on the right.
        for (const auto& slide : slides)
            text += FloatText(slide->m_rootTC->transform->LocalPosition().y / height) + " ";
        return text;
    };
    EXPECT_EQ(FieldOf(m_strips->m_leftSlides, 1), "field_pineforest") << "the army has no field of its own";
    float lastHeight = 0;
    for (const int rank : {2, 9, 16}) {
        m_strips->ChangeSize(rank);
        EXPECT_GT(m_strips->m_cutHeight, lastHeight);
        lastHeight = m_strips->m_cutHeight;
        EXPECT_EQ(placesOf(m_strips->m_leftSlides, lastHeight), "1 0 -1 ");
        EXPECT_EQ(placesOf(m_strips->m_rightSlides, lastHeight), "0 -1 -2 -3 ");
        // The width follows from the camera's size at 16 to 9: a size of 9 gives a width of 16.
        EXPECT_NEAR(m_strips->m_cutWidth, BackgroundManager::GetOrthoSizeForRank(rank) * 16 / 9, 0.01f);
    }
}

TEST_F(Strips, ShowTheCampOfTheRank) {
    const struct {
        int rank, league;
        const char* camp;
        const char* map;
    } cases[] = {{0, -1, "field_pineforest", "field_pineforest"},
                 {5, -1, "field_field", "field_campr5"},
                 {16, -1, "field_eternal", "field_eternal"},
                 {17, -1, "field_pineforest", "field_pineforest"},
                 {9, 0, "field_elven", "field_campr9"}};
    for (const auto& [rank, league, camp, map] : cases) {
        EXPECT_EQ(SlideDataCamp::SlideName(rank, league), camp);
        EXPECT_EQ(SlideDataSagaMap::SlideName(rank), map);
    }
    // The camp is one shared slide, the same object at each call. An ordinary field is made anew
    // for each caller, so two strips can show it at once.
    SlideData* home = SlideDataManager::GetSlide("field_camp");
    EXPECT_EQ(home, SlideDataManager::GetSlide("field_camp"));
    EXPECT_NE(SlideDataManager::GetSlide("field_city"), SlideDataManager::GetSlide("field_city"));
    EXPECT_EQ(SlideDataManager::GetSlide("nowhere")->m_name, "field_pineforest");
    // Repeated because the choice is random. The given field must not come back, nor the jungle,
    // which isn't live; the desert isn't expected here either, though it is live.
    for (int i = 0; i < 30; ++i)
        EXPECT_EQ(SlideDataManager::GetRandomSlideName("field_city"), "field_fortress");
    // The desert is the last live field, so the next one is the first again. A name that isn't in
    // the list also leads to the first.
    EXPECT_EQ(SlideDataManager::GetNextSlideName("field_desert"), "field_city");
    EXPECT_EQ(SlideDataManager::GetNextSlideName("field_camp"), "field_city");
}

TEST_F(Strips, HaveTheParticlesOfTheirRankBesideAnyArmy) {
    // Camps serve as indices of the right slides. A space follows each name, so a second particle
    // system on the same camp would make the comparison fail.
    const auto effectOf = [this](size_t camp) {
        std::string names;
        for (const auto* system :
             m_strips->m_rightSlides[camp]->m_rootTC->transform->FindAll<Engine::ParticleSystem>())
            names += system->Owner()->Name() + " ";
        return names;
    };
    m_strips->ChangeSize(9);
    // Goes to the other camp and back, so both have been visited at this rank before their effects
    // are read.
    EXPECT_TRUE(m_right->MoveToCamp(Camps::SAGA));
    EXPECT_TRUE(m_right->MoveToCamp(Camps::PVP));
    EXPECT_EQ(effectOf(Camps::SAGA), "EffectSlides_Rank1 ");
    EXPECT_EQ(effectOf(Camps::PVP), "EffectSlides_Rank2 ");
}

/// A bundle can be closed only when nobody has a reference any more.
TEST_F(Strips, GiveBackTheFieldsOfARankThatIsOver) {
    std::vector<std::string> closed;
    const Ref<Notes> notes = New<Notes>();
    const Delegate<void(const std::string&)> listener = {
        notes, [&](const std::string& name) { closed.push_back(name); }};
    Corbeline::AssetBundleManager::m_assetbundleUnloadedEvent.Add(listener);
    // Unloads what nobody uses before it looks, so the answer depends on the references that are
    // held at that moment. The list is never emptied: a bundle closed once stays in it.
    const auto isClosed = [&](const char* name) {
        Corbeline::AssetBundleManager::UnloadAllUnusedBundles();
        return std::ranges::any_of(
            closed, [&](const std::string& bundle) { return bundle.find(name) != bundle.npos; });
    };
    m_strips->SetRightSlideBG(0, "field_camp");
    SlideDataManager::PlayerRankedUp(4);
    // Takes the camp off the strip, which leaves the shared camp slide as the holder of the field
    // of rank 4. The next rank replaces that one too, and then the bundle can close.
    m_strips->SetRightSlideBG(0, "field_desert");
    EXPECT_FALSE(isClosed("field_frozen")) << "the camp still has its own reference";
    SlideDataManager::PlayerRankedUp(6);
    EXPECT_TRUE(isClosed("field_frozen"));
    // The listener writes into a local vector, so it must be gone before the test returns;
    // TearDown may still unload bundles.
    Corbeline::AssetBundleManager::m_assetbundleUnloadedEvent.Remove(listener);
}

}  // namespace
}  // namespace Brindlemark
