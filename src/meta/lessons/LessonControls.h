#pragma once

#include <functional>

#include "framework/Main.h"
#include "meta/lessons/Lesson.h"
#include "meta/widgets/FindShown.h"

namespace Brindlemark {

class LobbyBaseState;
enum class LobbyControl;

// What lessons point at and ask for, in whichever lobby. Each answers what can be seen now, and none while it
// isn't there. What only one lesson needs stands beside that lesson.

/// The screen or battle of that class that runs now, if one does.
template <class T>
T* Active() {
    return Main::m_currentGame->GetActiveStateOfType<T>();
}

// --- By what stands on it. The one on top counts.
LessonTarget Tagged(std::string_view tag);
/// That which calls the state's action.
LessonTarget Calling(std::string_view action);

// --- The lobby.
LobbyBaseState* LessonLobby();
/// None while the button does something else, as that of the army does in the editor.
LessonTarget ButtonOf(LobbyControl control);
LessonTarget ArmyEditButton();
LessonTarget RankButton();
LessonTarget SeasonPathButton();
/// Where a flick begins a battle, once the army has somebody who can win.
LessonTarget BattleSurface();
LessonTarget GoldPool();
LessonTarget BonusPointsPool();
/// Of whatever lies over the army's editor or the lobby.
LessonTarget CloseButton();
LessonTarget EditorsCloseButton();

// --- The army's editor.
/// The first card of the group.
LessonTarget UnitCard(std::string_view group);
/// The army's third group of that name, or the last one, on the field.
LessonTarget GroupOnField(std::string_view group);
/// The one that the player has chosen, or that stands highest; but any will do.
LessonTarget AnyGroupOnField();
/// Where the army has room for those who fight at close range, and for those who shoot.
LessonTarget PlaceInFront();
LessonTarget PlaceBehind();
/// Off the field.
LessonTarget AmongCards();
LessonTarget ArmyPower();
/// Of a group's page: what asks for another unit, what pays for it, and the first unit that is there.
LessonTarget RecruitPlus();
LessonTarget RecruitButton();
LessonTarget FirstUnit();
/// None while the player can't pay for it.
LessonTarget UpgradeButton();

/// To the ranked army, in the lobby where it doesn't stand on all screens.
LessonTarget WayToArmy();

// --- What is done.
/// Who has no army for the saga yet begins with the ranked one: as many groups as there is power for,
/// ordinary units first.
void MakeSagaArmy();

// --- What is so.
/// A finger drags one over the field.
bool IsGroupHeld();
/// The player has no fragments left for another one.
bool NoneToRecruit(std::string_view group);
/// All of the player's units of the group stand in the army, or there is none.
bool AllInArmy(std::string_view group);

}  // namespace Brindlemark
