#include "meta/player/ModeLocks.h"

#include <algorithm>
#include <iterator>

#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Events.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Raid.h"

namespace Brindlemark {

namespace {

constexpr int kNever = 1000;

template <class Rules>
int FirstRankOf(const Rules& rules) {
    return rules ? rules->pveFeatureUnlockRank : kNever;
}

constexpr ModeRow kModes[] = {
    {.mode = GameMode::PVP,
     .event = "pvp",
     .title = "pvp_event",
     .ribbon = "#2a5f9e",
     .figure = "soldier",
     .x = 0.5,
     .y = 0.36,
     .camp = Camps::PVP,
     .tab = ModeTab::BATTLE,
     .firstRank = [] { return 0; }},
    {.mode = GameMode::SAGA,
     .event = "saga",
     .title = "saga_event",
     .ribbon = "#28711e",
     .figure = "sunseer",
     .x = 0.5,
     .y = 0.73,
     .camp = Camps::SAGA,
     .tab = ModeTab::SAGA,
     .firstRank = [] { return ItemKinds::SAGA_UNLOCK_RANK; },
     .lockText = "reach_rank_2_to_unlock_saga"},
    {.mode = GameMode::SKIRMISH,
     .event = "skirmish",
     .title = "skirmish_event",
     .ribbon = "#df8a26",
     .figure = "knight",
     .x = 0.735,
     .y = 0.67,
     .camp = Camps::EVENTS,
     .tab = ModeTab::EVENT,
     .comesAndGoes = true,
     .firstRank = [] { return GameManager::EventsUnlocRank; },
     .lockText = "Reach Rank 3 to unlock Events"},
    {.mode = GameMode::HUNT,
     .event = "hunt",
     .title = "hunt_event",
     .ribbon = "#b04147",
     .figure = "archer",
     .x = 0.25,
     .y = 0.25,
     .camp = Camps::EVENTS,
     .tab = ModeTab::EVENT,
     .comesAndGoes = true,
     .firstRank = [] { return GameManager::EventsUnlocRank; },
     .lockText = "Reach Rank 3 to unlock Events"},
    {.mode = GameMode::PVE,
     .event = "pve",
     .title = "pve_event",
     .ribbon = "#28711e",
     .figure = "bramblejaw",
     .figureSize = 1.2f,
     .x = 0.75,
     .y = 0.25,
     .camp = Camps::RAIDS,
     .tab = ModeTab::RAID,
     .firstRank = [] { return FirstRankOf(GameConfig::m_raidConfig); },
     .lockText = "raid_rank_requirement"},
    {.mode = GameMode::GRB,
     .event = "grb",
     .title = "grb_event",
     .ribbon = "#28711e",
     .figure = "palecrown",
     .figureSize = 1.3f,
     .x = 0.29,
     .y = 0.67,
     .camp = Camps::RAIDS,
     .tab = ModeTab::EVENT,
     .firstRank = [] { return FirstRankOf(GameConfig::m_globalRaidConfig); },
     .lockText = "grb_rank_requirement"},
};
static_assert(std::size(kModes) == GAME_MODES);

}  // namespace

Data::EventTypeBl ModeRow::Kind() const {
    return ParseEnum<Data::EventTypeBl>(event).value();
}

std::span<const ModeRow> ModeRow::All() {
    return kModes;
}

const ModeRow& ModeRow::Of(GameMode mode) {
    return *std::ranges::find(kModes, mode, &ModeRow::mode);
}

const ModeRow* ModeRow::Find(std::string_view event) {
    const auto row = std::ranges::find(kModes, event, &ModeRow::event);
    return row == std::end(kModes) ? nullptr : row;
}

std::string WhyLocked(GameMode mode, const Data::PlayerData& player) {
    const ModeRow& row = ModeRow::Of(mode);
    const int rank = row.firstRank();
    return player.rank >= rank ? "" : I18n::Translate(row.lockText, {rank});
}

}  // namespace Brindlemark
