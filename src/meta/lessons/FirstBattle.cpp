#include "app/BmState.h"
#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "app/Settings.h"
#include "content/SoundManager.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "meta/battle/FtueMassBattleState.h"
#include "meta/field/Lobby.h"
#include "meta/lessons/Lessons.h"
#include "meta/settings/NameChange.h"

namespace Brindlemark {

namespace {

// --- The great battle, which only waits for a word before it and after it

FtueMassBattleState* GreatBattle() {
    return Main::m_currentGame->GetActiveStateOfType<FtueMassBattleState>();
}
bool IsReady() {
    return GreatBattle() && (GreatBattle()->IsReady() || GreatBattle()->IsOver());
}
void BeginBattle() {
    GreatBattle()->Begin();
}
bool IsOver() {
    return GreatBattle() && GreatBattle()->IsOver();
}
void LeaveBattle() {
    GreatBattle()->Leave();
}
bool IsLeaving() {
    return GreatBattle() && GreatBattle()->IsLeaving();
}
constexpr LessonRow kGreatBattle[] = {
    Say("ftue_massbattle_before").Tells("FTUE_start"),
    Do(&BeginBattle),
    Until(&IsOver),
    Do([] {}, 1.3f),  // while they cheer
    Say("ftue_massbattle_after"),
    Do(&LeaveBattle),
    Until(&IsLeaving),
};

// --- The name

void AskName() {
    auto* screen = dynamic_cast<BmState*>(Main::m_currentGame->GetCurrentState());
    if (!screen) return;
    if (!screen->m_subStateMachine) New<StateMachine>(screen);
    const auto named = [] {
        SoundManager::PlayUISound("/UIButtonSmall");
        Settings::accountCreationDate = Corbeline::ServerTime::UtcNow();
        GameManager::m_ftueManager->SetFtueStepFinished(Lobby::Current()->m_playerData, FtueSteps::giveName);
    };
    screen->m_subStateMachine->ChangeState(
        New<ChangePlayerNameState>(*screen, Delegate<void()>(Lobby::Current(), named)));
}
constexpr LessonRow kName[] = {
    Say("ftue_ask_name", "ftue_ask_name_1"),
    Do(&AskName).Tells("FTUE_name_dialog_start"),
    Until(),
};

constexpr Lesson kFirstLessons[] = {
    {FtueSteps::massBattle, kGreatBattle, Where::Battle, &IsReady},
    {FtueSteps::giveName, kName},
};

}  // namespace

std::span<const Lesson> FirstBattleLessons() {
    return kFirstLessons;
}

}  // namespace Brindlemark
