#include "meta/lessons/Lessons.h"

namespace Brindlemark {

std::vector<std::span<const Lesson>> AllLessons() {
    return {MainRoadLessons()};
}

}  // namespace Brindlemark
