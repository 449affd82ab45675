#pragma once

#include "meta/lessons/Lesson.h"

namespace Brindlemark {

// What lessons point at and ask for, in whichever lobby. Each answers what can be seen now, and none while it
// isn't there. What only one lesson needs stands beside it.

// --- The lobby.
LessonTarget ArmyEditButton();
LessonTarget RankButton();
LessonTarget SeasonPathButton();
/// Of the camp.
LessonTarget GoldPool();
LessonTarget BonusPointsPool();
/// Of the popup or the screen that lies on top.
LessonTarget CloseButton();

// --- The army's editor.
/// The first card of the group.
LessonTarget UnitCard(std::string_view group);
/// The army's third group of that name, or the last one, on the field.
LessonTarget GroupOnField(std::string_view group);
/// Where a group can be put down.
LessonTarget FreePlace();
LessonTarget ArmyPower();
/// Of the unit's page: what recruits one, and the button that pays for it.
LessonTarget RecruitPlus();
LessonTarget RecruitButton();
LessonTarget UpgradeButton();

// --- What is so.
/// No unit of the group can be recruited any more.
bool NoneToRecruit(std::string_view group);
/// All units of the group stand in the army.
bool AllInArmy(std::string_view group);

}  // namespace Brindlemark
