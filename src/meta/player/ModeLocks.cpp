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
    {GameMode::PVP, "pvp", "pvp_event", "#2a5f9e", "soldier", 1, 0.5, 0.36, Camps::PVP, ModeTab::BATTLE,
     false, [] { return 0; }, ""},
    {GameMode::SAGA, "saga", "saga_event", "#28711e", "sunseer", 1, 0.5, 0.73, Camps::SAGA, ModeTab::SAGA,
     false, [] { return ItemKinds::SAGA_UNLOCK_RANK; }, "reach_rank_2_to_unlock_saga"},
    {GameMode::SKIRMISH, "skirmish", "skirmish_event", "#df8a26", "knight", 1, 0.735, 0.67, Camps::EVENTS,
     ModeTab::EVENT, true, [] { return GameManager::EventsUnlocRank; }, "Reach Rank 3 to unlock Events"},
    {GameMode::HUNT, "hunt", "hunt_event", "#b04147", "archer", 1, 0.25, 0.25, Camps::EVENTS, ModeTab::EVENT,
     true, [] { return GameManager::EventsUnlocRank; }, "Reach Rank 3 to unlock Events"},
    {GameMode::PVE, "pve", "pve_event", "#28711e", "bramblejaw", 1.2f, 0.75, 0.25, Camps::RAIDS,
     ModeTab::RAID, false, [] { return FirstRankOf(GameConfig::m_raidConfig); }, "raid_rank_requirement"},
    {GameMode::GRB, "grb", "grb_event", "#28711e", "palecrown", 1.3f, 0.29, 0.67, Camps::RAIDS,
     ModeTab::EVENT, false, [] { return FirstRankOf(GameConfig::m_globalRaidConfig); },
     "grb_rank_requirement"},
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
