#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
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

FtueMassBattleState* Battle() {
    return Main::m_currentGame->GetActiveStateOfType<FtueMassBattleState>();
}
bool IsReady() {
    return Battle() && (Battle()->IsReady() || Battle()->IsOver());
}
void BeginBattle() {
    Battle()->Begin();
}
bool IsOver() {
    return Battle() && Battle()->IsOver();
}
void LeaveBattle() {
    Battle()->Leave();
}
bool IsLeaving() {
    return Battle() && Battle()->IsLeaving();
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

constexpr Lesson kLessons[] = {
    {FtueSteps::massBattle, kGreatBattle, Where::Battle, &IsReady},
    {FtueSteps::giveName, kName},
};

}  // namespace

std::span<const Lesson> FirstBattleLessons() {
    return kLessons;
}

}  // namespace Brindlemark
