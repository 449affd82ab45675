#include "net/ScreenTracker.h"

#include <gtest/gtest.h>

namespace Brindlemark {
namespace {

TEST(ScreenTracker, KnowsWhereThePlayerIs) {
    ScreenTracker::Reset();
    const struct {
        const char *entered, *left, *current;
    } steps[] = {
        {"BaseState", "", ""},
        {"MenuState", "", ""},
        {"MenuBattleState", "", "default_screen"},
        {"ArmyEditState", "", "menu_army"},
        {"ArmyUnitsState", "", "menu_army"},
        {"SagaBattleState", "", "menu_army"},  // isn't known
        {"", "ArmyEditState", "menu_army"},    // something lies over it
        {"", "ArmyUnitsState", "menu_army"},
        {"", "ArmyEditState", "default_screen"},
        {"", "MenuBattleState", "default_screen"},
    };
    for (const auto& [entered, left, current] : steps) {
        ScreenTracker::EnterScreen(entered);
        ScreenTracker::ExitScreen(left);
        EXPECT_EQ(ScreenTracker::CurrentScreen(), current) << entered << left;
    }
    ScreenTracker::Reset();
}

}  // namespace
}  // namespace Brindlemark
