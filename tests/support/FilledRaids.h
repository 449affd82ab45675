#pragma once

#include "data/Player.h"
#include "data/Raid.h"

namespace Brindlemark {

/// Puts the player into a raid of each kind in which so many have fought, the player in the upper third of
/// them. The boss is the one of the world's raid, if the player knows it; `names` are those of the first
/// others.
inline void FillRaids(Data::PlayerData& self, int players, const std::vector<std::string>& names = {}) {
    const Ref<Data::GlobalRaidData> known = self.globalRaidData;
    const auto begin = [&](Data::RaidState* raid, Data::RaidEncounter* encounter, Data::RaidRun* run) {
        if (known) {
            raid->raid = known->raid;
            raid->raidLevel = known->raidLevel;
            encounter->modifiers = known->raidEncounter->modifiers;
        }
        encounter->start = DateTime::UtcNow();
        encounter->end = encounter->start + TimeSpan::FromSeconds(100'000);
        encounter->bossLife = run->healthPool = 400;
        encounter->bossLifeDamage = run->healthPoolDamage = 130;
        run->_id.bytes[0] = static_cast<uint8_t>(1 + players % 200);
        run->starRating = 3;
    };
    auto* clans = New<Data::RaidData>();
    clans->teamRaid = New<Data::TeamRaidData>();
    clans->raidEncounter = New<Data::RaidEncounterData>();
    begin(clans, clans->raidEncounter, clans->teamRaid);
    auto* worlds = New<Data::GlobalRaidData>();
    worlds->playerRaid = New<Data::PlayerRaidData>();
    worlds->raidEncounter = New<Data::GlobalRaidEncounterData>();
    begin(worlds, worlds->raidEncounter, worlds->playerRaid);
    worlds->playerRaid->results = New<Data::PlayerRaidData::ResultsData>();

    const auto add = [&](auto* results, int place, auto& list) {
        results->tries = results->rationsUsed = 1 + (players - place) % 9;
        results->lifeDamage = (players - place) / 4;
        results->damage = 12'000'000 - place;
        results->damages = std::vector<int64_t>{results->damage};
        const auto index = static_cast<size_t>(place);
        const std::string name = index < names.size() ? names[index] : "somebody " + std::to_string(place);
        list.Set(place == players / 3 ? self.playerId : name, results);
    };
    for (int i = 0; i < players; ++i) {
        add(New<Data::TeamRaidData::ParticipationData>(), i, clans->teamRaid->participants);
        add(New<Data::PlayerRaidData::ResultsData>(), i, worlds->playerRaid->participants);
        add(New<Data::PlayerRaidData::ResultsData>(), i, worlds->playerRaid->topTries);
    }
    self.raidData = clans;
    self.globalRaidData = worlds;
}

}  // namespace Brindlemark
