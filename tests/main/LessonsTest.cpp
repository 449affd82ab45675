#include <random>

#include "Long.h"
#include "battle/field/BrindlemarkLevel.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/GameConfig.h"
#include "data/Season.h"
#include "data/Units.h"
#include "engine/Skeleton.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/ServerTime.h"
#include "framework/TimerS.h"
#include "main/Learner.h"
#include "meta/army/ArmyUnitsState.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lessons/LessonPlayer.h"
#include "meta/lessons/LessonStage.h"
#include "meta/lessons/Lessons.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/progression/SeasonOverview.h"
#include "meta/widgets/LessonPopup.h"
#include "meta/widgets/PopupFrames.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {
namespace {

// A lesson for a screen of its own, written as docs/SCREENS.md says.

int g_pressed = 0;
bool g_isDue = false, g_isOpening = false, g_isTold = false, g_isReady = false;

bool IsPressed() {
    return g_pressed == 9 && !g_isOpening;
}

constexpr LessonRow kPressNine[] = {
    Say("ok", "ok"),
    Tap(&Tagged, "Number 9"),
    Until(&IsPressed),
    Tap(&CloseButton),
};
constexpr LessonRow kListen[] = {
    Say("ok"),
};
constexpr LessonRow kFight[] = {
    Flick(),
};
constexpr Lesson kLessons[] = {
    {FtueSteps::leaguesPopup, kPressNine, Where::Lobby, [] { return g_isDue; }},
    {FtueSteps::leaguesPopup, kListen, Where::Lobby, [] { return g_isTold; }},
    {FtueSteps::leaguesPopup, kFight, Where::Lobby, [] { return g_isReady; }},
};

/// A long list of buttons.
class Numbers final : public UIFramedPopup {
  public:
    TYPE_NAME(Numbers)
    void Construct(BmState* screen) {
        UIFramedPopup::Construct(screen, PopupSize::PURCHASE, "Numbers");
        UIComponent* list = AddScroller()->m_vertiList;
        for (int i = 1; i <= 12; ++i) {
            auto* button = Add<Corbeline::UICButton>(list, {.height = 0.12 * RelativeTo::ScreenHeight},
                                                     Delegate<void()>(this, [i] { g_pressed = i; }));
            EntityManager::AddTagForEntity(button->m_entity, "Number " + std::to_string(i));
            button->SetText(std::to_string(i), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        }
        Open();
    }
};

class Lessons : public Learner {
  protected:
    void SetUp() override {
        MainRoad::SetUp();
        g_pressed = 0;
        g_isDue = g_isOpening = g_isTold = g_isReady = false;
        m_screen = m_player.WaitForState<MenuBattleState>();
        m_player.Wait(3);
        TheGame().m_lessons->m_tables.emplace_back(kLessons);
    }
    void TearDown() override {
        m_screen = nullptr;
        MainRoad::TearDown();
    }
    /// While the player was away.
    void EndSeason() {
        const Ref<State> before = TheGame().m_stateMachine->GetCurrentState();
        GameConfig::m_seasonConfig->endTime = Corbeline::ServerTime::UtcNow() - TimeSpan::FromSeconds(60);
        LeaveForAWhile();
        m_player.WaitUntil([&] { return before->IsRetired(); }, "the new season");
    }
    static bool IsFinished() {
        return GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::leaguesPopup);
    }
    void TapAnywhere(int times) {
        for (int i = 0; i < times; ++i)
            m_player.TapAt(
                {std::uniform_real_distribution<float>(0, static_cast<float>(m_screenWidth))(m_random),
                 std::uniform_real_distribution<float>(0, static_cast<float>(m_screenHeight))(m_random)});
    }

    std::mt19937 m_random{1};
    Ref<BmState> m_screen;
};
INSTANTIATE_TEST_SUITE_P(Screens, Lessons, kAllScreens);

TEST_P(Lessons, LetPlayersTouchWhatTheyPointAtAlone) {
    const std::vector<UIComponent*> before = m_player.TouchableThings();
    const size_t cameras = CameraS::m_cameras.size();
    New<Numbers>(m_screen);
    g_isDue = true;
    m_player.WaitFor("Bubble");
    TakePicture("lesson_bubble");
    m_player.Tap("Bubble");
    m_player.Tap("Bubble");
    m_player.WaitFor("Lesson points");
    TakePicture("lesson_hand");
    TapAnywhere(60);
    EXPECT_TRUE(g_pressed == 0 || g_pressed == 9);

    // What has gone wrong comes first.
    bool isUnderstood = false;
    auto* failure = New<Corbeline::UINoticePopup>(
        m_screen, Corbeline::UINoticePopup::Notice{"Connection error", {"No server"}, "Retry"},
        Delegate<void()>(m_screen, [&] { isUnderstood = true; }));
    failure->CoverAll();
    m_player.WaitUntilGone("Lesson points");
    m_player.Tap("Retry");
    EXPECT_TRUE(isUnderstood);
    failure->Destroy();
    m_player.WaitFor("Lesson points");

    if (g_pressed == 0) m_player.Tap("Number 9");
    EXPECT_EQ(g_pressed, 9);
    EXPECT_TRUE(IsFinished());
    m_player.Tap("Exit button");
    m_player.WaitUntil([&] { return !TheGame().m_lessons->Current(); }, "the end of the lesson");
    m_player.Wait(0.5);
    EXPECT_EQ(m_player.TouchableThings(), before);
    EXPECT_EQ(CameraS::m_cameras.size(), cameras);
}

TEST_P(Lessons, TakeTheHandAwayWhileSomethingOpens) {
    New<Numbers>(m_screen);
    g_isDue = g_isOpening = true;
    m_player.Tap("Bubble");
    m_player.Tap("Bubble");
    m_player.WaitFor("Lesson points");
    m_player.Tap("Number 9");
    EXPECT_EQ(g_pressed, 9);
    m_player.WaitUntilGone("Lesson points");
    m_player.WaitFor("Lesson points");  // that took too long
    g_isOpening = false;
    m_player.WaitUntil(&IsFinished, "the step's end");
}

/// A price isn't paid by those who tap on through what was said before.
TEST_P(Lessons, StayWhileTapsComeTooSoon) {
    New<Numbers>(m_screen);
    auto* button = dynamic_cast<Corbeline::UICButton*>(m_player.WaitFor("Number 9"));
    button->SetNeedsPause(NeedsPause::Always);
    g_isDue = true;
    m_player.Tap("Bubble");
    for (int tap = 0; tap < 20; ++tap) {
        m_player.TapAt(PixelOf(button));
        m_player.Wait(0.4);
    }
    EXPECT_TRUE(m_player.Sees("One moment"));
    EXPECT_EQ(g_pressed, 0);
    m_player.WaitFor("Lesson points");
    m_player.Tap("Number 9");
    EXPECT_EQ(g_pressed, 9);
}

TEST_P(Lessons, WaitUntilPlayersHaveReadWhatIsOpen) {
    New<Numbers>(m_screen);
    g_isTold = true;
    m_player.Wait(2);
    EXPECT_FALSE(GameManager::m_ftueManager->m_isTeaching);
    m_player.Tap("Exit button");
    m_player.Tap("Bubble");
    m_player.WaitUntil([] { return IsFinished(); }, "the end of the lesson");
}

TEST_P(Lessons, ShowWhereCardsAreWhereverTheirListIs) {
    m_player.Tap(Lobby()->Find(LobbyControl::ArmyEdit));
    m_player.WaitForState<ArmyUnitsState>();
    m_player.Wait(1);
    const auto place = [] { return LessonPointer::PlaceOf(AmongCards()); };
    const Rect before = place();
    m_player.Drag("ContainerVerticalScroll", {0, 0.3f});
    m_player.Wait(0.5);
    EXPECT_EQ(place(), before);
}

TEST_P(Lessons, LeadNobodyIntoBattleWithoutAnArmy) {
    g_isReady = true;
    m_player.WaitFor("Lesson points");
    Lobby()->m_currentLevel->RemoveAllUnits();
    Lobby()->m_currentLevel->UpdateArmyCost();
    m_player.WaitUntilGone("Lesson points");
}

TEST_P(Lessons, WaitWhilePlayersAreAboutToLeave) {
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("Stay");
    New<Numbers>(m_screen);
    g_isDue = true;
    m_player.Wait(3);
    EXPECT_FALSE(m_player.Sees("Bubble"));
    for (const char* text : {"Numbers", "Stay"}) {
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntilGone(text);
    }
    New<Numbers>(m_screen);
    m_player.WaitFor("Bubble");
}

TEST_P(Lessons, WaitUntilPlayersHaveReadWhatWentWrong) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address, {.status = 0}, "");
    const ScopedValue troubled(address, server.Address());
    FtueManager::s_sendFinishedStep(FtueSteps::discordPopup);
    m_player.WaitFor("Retry");
    g_isTold = true;
    m_player.Wait(2);
    EXPECT_FALSE(m_player.Sees("Bubble"));
    server.Mend();
    m_player.Tap("Retry");
    m_player.WaitFor("Bubble");
}

/// Whenever its screen goes.
TEST_P(Lessons, EndWithTheirScreenInAnyFrame) {
    const std::vector<UIComponent*> before = m_player.TouchableThings();
    const size_t cameras = CameraS::m_cameras.size();
    const int moments = WholeOrShort(60, 6);
    for (int i = 0; i < moments; ++i) {
        auto* popup = New<Numbers>(m_screen);
        g_isDue = true;
        constexpr int kFrames = 240;  // until the hand points
        for (int frame = 0; frame < kFrames * i / moments; ++frame) {
            if (frame % 60 == 59 && m_player.CanTouch("Bubble")) m_player.Tap("Bubble");
            Step();
        }
        g_isDue = false;
        popup->DestroyNow();
        m_player.Wait(0.7);
        EXPECT_FALSE(m_player.Sees("Lesson points") || m_player.Sees("Bubble")) << i;
        EXPECT_EQ(CameraS::m_cameras.size(), cameras) << i;
        EXPECT_EQ(m_player.TouchableThings(), before) << i;
    }
}

/// A lesson whose screen ends, by a new login or with the season.
TEST_P(Lessons, LeaveNothingBehind) {
    const size_t cameras = CameraS::m_cameras.size(), places = m_player.TouchableThings().size();
    constexpr struct {
        const char* moment;
        bool isSeasonsEnd;
    } kEnds[] = {{"Bubble", false}, {"Lesson points", false}, {"Lesson points", true}};
    for (const auto& [moment, isSeasonsEnd] : kEnds) {
        SCOPED_TRACE(std::string(moment) + (isSeasonsEnd ? ", the season's end" : ", a new login"));
        New<Numbers>(m_screen);
        g_isDue = true;
        const auto isThere = [&] {
            if (!m_player.Sees(moment) && m_player.CanTouch("Bubble")) m_player.Tap("Bubble");
            return m_player.Sees(moment);
        };
        m_player.WaitUntil(isThere, moment);
        isSeasonsEnd ? EndSeason() : StartAnew();
        g_isDue = false;
        m_player.Wait(3);
        m_screen = m_player.WaitForState<MenuBattleState>();
        EXPECT_FALSE(m_player.Sees("Lesson points") || m_player.Sees("Bubble"));
        EXPECT_EQ(CameraS::m_cameras.size(), cameras);
        EXPECT_EQ(m_player.TouchableThings().size(), places);
    }
}

/// Somebody before the last battle of the first lessons.
class LateBeginners : public Learner {};
INSTANTIATE_TEST_SUITE_P(Screens, LateBeginners, kAllScreens);

/// The only way into a battle.
TEST_P(LateBeginners, ThrowTheFieldByDoingWhatTheHandDoes) {
    Begin({FtueSteps::ninthBattleEnd, FtueSteps::giveGemsToPlayer}, [](Data::PlayerData& player) {
        player.mmr = player.topRewardMmr = 60;
        player.rank = 1;
    });
    LearnUntil([this] { return Hand() && Hand()->m_gesture == "Flick"; }, "the way to the battle");
    const Vector2 start = Vector2(m_screenWidth, m_screenHeight) / 2.0f + Hand()->Start();
    EXPECT_FALSE(m_player.Sees("Fast, and let go while it moves!"));
    for (int slowThrow = 0; slowThrow < 3; ++slowThrow) {
        m_player.DragAt(start, {0, 0.15f});
        EXPECT_FALSE(FindHand(Lobby()->Overlay())) << "a second hand beside the lesson's";
        m_player.Wait(1);
        EXPECT_TRUE(m_player.Sees("Fast, and let go while it moves!"));
    }
    TakePictureNow("lesson_flick");

    constexpr int kFinger = 1;  // has to be faster than a mouse
    const auto* drawn = Hand()->m_TC->transform->FindAll<Engine::SkeletonAnimation>().front();
    const auto heightOf = [drawn](const char* bone) {
        return drawn->BoneLocalPosition(drawn->Data()->FindBone(bone)).y;
    };
    const auto fingertip = [&] {
        const Vector2 place = drawn->BonePosition(drawn->Data()->FindBone("hand"));
        return start + place * drawn->Owner()->LocalScale().x;
    };
    m_player.WaitUntil([&] { return heightOf("hand") == 0; }, "the hand's touch");
    Engine::Input::FingerDown(kFinger, fingertip());
    const auto letsGo = [&] {
        Engine::Input::FingerMove(kFinger, fingertip());
        return heightOf("ring") > 0;  // it marks the place
    };
    m_player.WaitUntil(letsGo, "the hand to let go");
    Engine::Input::FingerUp(kFinger, fingertip());
    m_player.WaitForState<BattleState>();
}

TEST_P(LateBeginners, ReadWhyTheyCantGoOnYet) {
    Begin({FtueSteps::ninthBattleEnd, FtueSteps::giveGemsToPlayer}, [](Data::PlayerData& player) {
        player.mmr = player.topRewardMmr = 60;
        player.rank = 1;
    });
    LearnUntil([this] { return Hand() && Hand()->m_gesture == "Flick"; }, "the way to the battle");
    const auto isTold = [] { return UIForegroundText::m_foregroundTextCamera->IsShown(); };
    m_player.Tap("Closed tab");
    m_player.WaitFor("Finish the lesson first");
    m_player.Wait(1);
    TakePictureNow("lesson_closed_tab");
    m_player.WaitUntil([&] { return !isTold(); }, "the end of the message");
    m_player.Tap(Lobby()->Find(LobbyControl::SeasonPath));
    m_player.WaitForState<MenuSeasonOverviewState>();
    m_player.Wait(1);
    m_player.Tap(FindShown([](const UIComponent* c) { return dynamic_cast<const UICSeasonPassIcon*>(c); }));
    m_player.WaitUntil(isTold, "the same message");
    m_player.Wait(1);
    TakePictureNow("lesson_closed_pass");
}

/// What somebody learns who knows the rest.
class LaterLessons : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            for (const FtueSteps step : kSteps)
                std::erase(player.ftueList, static_cast<int>(step));
            player.lastAutoRollClaim = DateTime::UtcNow().ToUnixMilliseconds() - 8 * 3'600'000;
        });
        MainRoad::SetUp();
    }
    void Learn(FtueSteps step, const char* text, const char* button) {
        m_player.WaitFor(text);
        TakePicture("lesson_later_" + std::to_string(static_cast<int>(step)));
        const auto isOver = [&] {
            if (m_player.CanTouch(button)) m_player.Tap(button);
            return GameManager::m_ftueManager->FtueStepIsFinished(step);
        };
        m_player.WaitUntil(isOver, "the lesson's end");
    }
    static constexpr FtueSteps kSteps[] = {FtueSteps::autoSpinPopup, FtueSteps::unitBoostingIntroduction,
                                           FtueSteps::abilitiesTestGroupBManaIntroduction};
};
INSTANTIATE_TEST_SUITE_P(Screens, LaterLessons, kWide);

TEST_P(LaterLessons, ComeWithWhatTheyAreAbout) {
    GoToCamp();
    const char* const aboutRolls = "Each one fights a battle for you without a touch.";
    m_player.Tap("Pool of autoRolls");
    m_player.WaitFor(aboutRolls);
    TakePictureNow("lesson_later_rolls");
    m_player.WaitUntilGone(aboutRolls);
    m_player.Tap("Auto-roll");
    Learn(FtueSteps::autoSpinPopup, "Let them roll", "All right");
    m_player.Tap("Auto-roll");
    const Ref<Data::UnitBoostingConfig> boosting = GameConfig::m_unitBoostingConfig;
    boosting->enabled = true;
    boosting->minRank = Self().rank;
    m_player.Tap("ENTER_ARMY_EDIT_STATE");
    Learn(FtueSteps::unitBoostingIntroduction, "Support for your army", "All right");
    m_player.Press(Engine::Key::Escape);
    // Armies that roll by themselves wait for the lesson, and go on after it.
    Self().topSeason = New<Data::SeasonRecord>();
    Self().topSeason->mmr = 1000;  // no new reward stops them
    const Ref<BattleState> battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    GameManager::EnableAutoplay();
    Lobby()->m_inventory->m_autoRolls->SetCurrentValue(0);
    DefeatOpponent();
    WaitForResult(battle);
    Learn(FtueSteps::abilitiesTestGroupBManaIntroduction, "Magic needs mana.", "Bubble");
    m_player.WaitUntil([&] { return battle->IsRetired(); }, "the way home");
    ComeHome();
    WaitForAnswers();
    for (const FtueSteps step : kSteps)
        EXPECT_EQ(std::ranges::count(Stored()->ftueList, static_cast<int>(step)), 1);
}

}  // namespace
}  // namespace Brindlemark
