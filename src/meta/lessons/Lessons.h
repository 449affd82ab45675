#pragma once

#include <span>
#include <vector>

#include "meta/lessons/Lesson.h"

namespace Brindlemark {

/// All lessons, by who has written them. Of several for a step the first one that fits is taken.
std::vector<std::span<const Lesson>> AllLessons();

/// Before anything else: a great battle, and a name.
std::span<const Lesson> FirstBattleLessons();
/// What every new player goes through after that.
std::span<const Lesson> MainRoadLessons();
/// Saga, events and spells, each when the player meets it first.
std::span<const Lesson> FeatureLessons();
/// Tomes and artifacts.
std::span<const Lesson> ItemLessons();
std::span<const Lesson> RaidLessons();
/// The lobby without tabs, its commanders, and what is found another way there.
std::span<const Lesson> SecondLobbyLessons();

}  // namespace Brindlemark
