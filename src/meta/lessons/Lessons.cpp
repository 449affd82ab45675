/*
 * Joins the lesson tables in order of precedence, with the second lobby before the main road.
 */
#include "meta/lessons/Lessons.h"

namespace Brindlemark {

std::vector<std::span<const Lesson>> AllLessons() {
    return {FirstBattleLessons(), SecondLobbyLessons(), MainRoadLessons(),
            FeatureLessons(),     ItemLessons(),        RaidLessons()};
}

}  // namespace Brindlemark
