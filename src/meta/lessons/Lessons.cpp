#include "meta/lessons/Lessons.h"

namespace Brindlemark {

std::vector<std::span<const Lesson>> AllLessons() {
    return {FirstBattleLessons(), MainRoadLessons(), FeatureLessons(),
            ItemLessons(),        RaidLessons(),     SecondLobbyLessons()};
}

}  // namespace Brindlemark
