#pragma once

#include <span>
#include <string>

#include "common/GameMode.h"

namespace Brindlemark {

namespace Data {
enum class EventTypeBl;
class PlayerData;
}  // namespace Data

/// The camps that lie beside the player's army, one above the other.
struct Camps {
    static constexpr int PVP = 0, SAGA = 1, EVENTS = 2, RAIDS = 3;
};

/// The first lobby's tabs that lead to battles.
enum class ModeTab { BATTLE, SAGA, EVENT, RAID };

/// All about a kind of battles that tabs, slots and maps have to know.
struct ModeRow {
    GameMode mode;
    std::string_view event;  ///< what events call it, and the places of the map
    const char* title;       ///< a text's key
    const char* ribbon;      ///< the colour behind it
    const char* figure;      ///< who stands for it
    float figureSize = 1;
    double x, y;  ///< its place on the map, in shares from the lower left
    int camp;     ///< its place among the camps on the right of the lobby, one of Camps
    ModeTab tab;
    bool comesAndGoes = false;  ///< with its event

    int (*firstRank)();
    const char* lockText = "";  ///< with the rank

    /// The same for those who ask for an event.
    Data::EventTypeBl Kind() const;

    static std::span<const ModeRow> All();
    static const ModeRow& Of(GameMode mode);
    /// None for an event that this game doesn't know.
    static const ModeRow* Find(std::string_view event);
};

/// Why the player can't fight in that mode yet, in words; "" when nothing is in the way. Tabs, maps and
/// buttons ask here.
std::string WhyLocked(GameMode mode, const Data::PlayerData& player);

}  // namespace Brindlemark
