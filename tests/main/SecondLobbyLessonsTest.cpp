/*
 * Plays the lessons of the lobby whose uiState is "new" on the screens of kAllScreens and checks
 * what they leave behind. A test hands its lessons to Begin, which also sets up the account, then
 * takes turns between Learn or LearnUntil and taps that lead to where the next lesson waits. What
 * came of it is read through Self() and Stored(). The steps build on one another, so a tap moved
 * before its lesson changes what is tested.
 */
#include "data/Commanders.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Saga.h"
#include "main/Learner.h"
#include "meta/commanders/CommanderState.h"
#include "meta/home/HomeState.h"
#include "meta/home/ModeCampState.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lessons/Lessons.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/saga/SagaBattleState.h"
#include "meta/widgets/Badges.h"

namespace Brindlemark {
namespace {

using enum FtueSteps;

class SecondLobbyLessons : public Learner {
  protected:
    // Hides Learner::Begin and fills in a common account first. The test's own change runs last
    // and so wins: rank 7 becomes 1 in ComeBeforeTheMapIsShown. It is held by reference, so it is
    // valid no longer than this call.
    void Begin(std::initializer_list<FtueSteps> steps,
               const std::function<void(Data::PlayerData&)>& change = {}) {
        Learner::Begin(steps, [&](Data::PlayerData& player) {
            player.uiState = "new";
            player.mmr = player.topRewardMmr = 600;
            player.rank = 7;
            player.resources->coins = 20000;
            player.resources->artifactFragments.Set("prismatic", 900);
            if (change) change(player);
        });
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, SecondLobbyLessons, kAllScreens);

TEST_P(SecondLobbyLessons, ShowTheShopAndAllWaysToBattles) {
    Begin({shopIntro, lobbyIntro, gamemodeIntro, sagaIntroduction, firstSagaBattle, sagaPopup,
           eventsIntroduction});
    const int gems = Self().resources->gems;
    Learn(shopIntro);
    EXPECT_GT(Self().resources->gems, gems);
    Learn(lobbyIntro);
    m_player.Wait(2.5);
    EXPECT_TRUE(m_player.CanTouch("SCROLL CANVAS")) << "the way into battle leads there";
    m_player.Tap(Lobby()->Find(LobbyControl::Home));
    Learn(gamemodeIntro);
    // Being in the state isn't enough, its sub-state must have reached BATTLE too.
    const auto isFighting = [] {
        const auto* battle = TheGame().GetActiveStateOfType<SagaBattleState>();
        return battle && battle->m_subState == BattleSubState::BATTLE;
    };
    // Counts the groups in the stored "saga" army. The entry must exist, as the iterator found is
    // dereferenced at once.
    const auto sagaArmy = [] {
        const auto& armies = Stored()->eventLevels;
        return (*std::ranges::find(armies, "saga", [](const auto& army) { return army->version.Value(); }))
            ->unitGroupsOnSlide->size();
    };
    const size_t groups = sagaArmy();
    LearnUntil(isFighting, "the first encounter");
    EXPECT_EQ(sagaArmy(), groups) << "the player's own";
    DefeatOpponent();
    Learn(sagaPopup);
    m_player.Tap(Lobby()->Find(LobbyControl::Exit));
    Learn(eventsIntroduction);
    WaitForAnswers();
    // A count of 0 would be a lesson that wasn't stored, 2 one that was stored twice.
    // WaitForAnswers comes before, so that no answer is still on its way.
    for (const FtueSteps step : {shopIntro, lobbyIntro, gamemodeIntro, sagaIntroduction, firstSagaBattle,
                                 sagaPopup, eventsIntroduction})
        EXPECT_EQ(std::ranges::count(Stored()->ftueList, static_cast<int>(step)), 1)
            << static_cast<int>(step);
}

// Calls no Learn: with rank 1 the way out of the camp has to end at home although gamemodeIntro
// was named.
TEST_P(SecondLobbyLessons, ComeBeforeTheMapIsShown) {
    Begin({gamemodeIntro}, [](Data::PlayerData& player) {
        player.mmr = player.topRewardMmr = 50;
        player.rank = 1;
    });
    m_player.Tap("Fight");
    m_player.WaitForState<ModeCampState>();
    m_player.Tap(Lobby()->Find(LobbyControl::Exit));
    m_player.WaitForState<HomeState>();
}

TEST_P(SecondLobbyLessons, ComeBeforeTheNews) {
    Begin({ninthBattleEnd, giveGemsToPlayer}, [](Data::PlayerData& player) {
        player.mmr = player.topRewardMmr = 60;
        player.rank = 1;
    });
    m_player.Tap("Bubble");
    m_player.Tap(Lobby()->Find(LobbyControl::Options));
    // What is found may lie deep inside its row, so climb to the row. The climb counts on there
    // being one.
    const UIComponent* row = m_player.WaitFor("Messages");
    while (!dynamic_cast<const UISettingsComponent*>(row))
        row = row->m_parent;
    EXPECT_FALSE(FindShown([row](const UIComponent* component) {
        // Must be settled before the loop, which moves component upwards until it meets the row
        // or, outside it, becomes null. So a badge elsewhere doesn't count.
        const bool isBadge = dynamic_cast<const UICNotificationSingle*>(component);
        while (component && component != row)
            component = component->m_parent;
        return isBadge && component;
    }));
}

TEST_P(SecondLobbyLessons, ShowWhatCommandersCanDo) {
    Begin({commanderIntro, commanderProgression});
    Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::PVP});
    m_player.WaitForState<ModeCampState>();
    m_player.Wait(2.5);
    EXPECT_TRUE(m_player.CanTouch("ENTER_ARMY_EDIT_STATE")) << "commanders wait at home";
    m_player.Tap(Lobby()->Find(LobbyControl::Home));
    Learn(commanderProgression);
    EXPECT_TRUE(Self().resources->GetActiveCommander());
}

TEST_P(SecondLobbyLessons, ShowRunesAndTalents) {
    Begin({commanderRuneCraft, commanderRuneEquip, commanderTalents}, [](Data::PlayerData& player) {
        player.resources->runes = {{"emberRune1", 3}};
        auto* commander = New<CommanderSlotConfig>();
        commander->commanderId = "captainAda";
        commander->active = true;
        commander->level = commander->talentPoints = 2;
        player.resources->commanders = {commander};
    });
    m_player.WaitFor("Fight");
    Lobby()->CallAction(CommanderState::ACTION_OPEN);
    m_player.WaitForState<CommanderState>();
    const auto isAtAnvil = [] {
        const LessonRow* row = TheGame().m_lessons->PointingRow();
        return row && row->controls[0].name == "More runes";
    };
    LearnUntil(isAtAnvil, "the anvil");
    // Three taps on "More runes" and the wait for "Bubble" share 2.5 seconds of game time, so a
    // pause of one second after each tap would fail.
    const double begin = Main::m_gameTimeSinceAppStarted;
    for (int i = 0; i < 3; ++i)
        m_player.Tap("More runes");
    m_player.WaitFor("Bubble");
    EXPECT_LT(Main::m_gameTimeSinceAppStarted - begin, 2.5) << "each tap counts at once";
    Learn(commanderRuneEquip);
    EXPECT_EQ(Self().resources->GetActiveCommander()->attachedRunes.At(0)->runeId, "emberRune2");
    m_player.Press(Engine::Key::Escape);
    LearnUntil([this] { return m_player.CanTouch("Free"); }, "the price of taking talents back");
    m_player.Tap("Free");
    // Both must be true or both false: a lesson known while talents are still attached fails, and
    // so does the reverse.
    EXPECT_EQ(Knows(commanderTalents), Self().resources->GetActiveCommander()->attachedTalents.empty())
        << "a server that hears of the lesson's end before would take gems";
    Learn(commanderTalents);
    EXPECT_EQ(Self().resources->GetActiveCommander()->talentPoints, 2);
}

TEST_P(SecondLobbyLessons, LeadToTheArmyFromHome) {
    Begin({trainFirstSkill}, [](Data::PlayerData& player) {
        // One tome is given and none may be left, which shows that the lesson spent it. The units
        // all get level 4, so it doesn't matter which one the lesson picks.
        player.resources->tomes.Set("power_1", 1);
        for (const Ref<Data::InventoryUnit>& unit : player.resources->units)
            unit->unitLevel = 4;
    });
    Learn(trainFirstSkill);
    EXPECT_EQ(Self().resources->tomes.At("power_1"), 0);
}

}  // namespace
}  // namespace Brindlemark
