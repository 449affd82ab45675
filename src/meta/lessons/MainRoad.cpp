#include "app/FtueManager.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lessons/Lessons.h"

namespace Brindlemark {

namespace {

/// The first archers join.
constexpr LessonRow kRecruitArchers[] = {
    Say("ftue_deploy_unit"),
    Tap(&ArmyEditButton).Tells("FTUE_deployment_start"),
    Tap(&UnitCard, "ArcherGroup").Tells("FTUE_deployment_first_click"),
    Tap(&RecruitPlus).Tells("FTUE_deployment_second_click"),
    Tap(&RecruitButton).Tells("FTUE_deployment_third_click"),
    Until(&NoneToRecruit, "ArcherGroup"),
    Tap(&CloseButton),
};

/// They take their place in the army.
constexpr LessonRow kPlaceArchers[] = {
    Say("ftue_drag_unit"),
    Tap(&ArmyEditButton),
    Drag(&UnitCard, "ArcherGroup", &FreePlace).Tells("FTUE_drag_tutorial_start"),
    Until(&AllInArmy, "ArcherGroup"),
    Tap(&EditorsCloseButton),
};

constexpr LessonRow kFlick[] = {Flick()};

constexpr Lesson kLessons[] = {
    {FtueSteps::deployUnit1, kRecruitArchers},
    {FtueSteps::addUnits1, kPlaceArchers},
    {FtueSteps::secondBattleEnd, kFlick},
};

}  // namespace

std::span<const Lesson> MainRoadLessons() {
    return kLessons;
}

}  // namespace Brindlemark
