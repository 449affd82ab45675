#include <cmath>
#include <functional>
#include <tuple>

#include "base/Numbers.h"
#include "data/Raid.h"

namespace Brindlemark::Data {

static constexpr RaidRewardTier kClanTiers[] = {
    {"sPlusTier", "raid_SPlusTier", "RaidChest_TierSPlus", 0, 50, 2},
    {"sTier", "raid_STier", "RaidChest_TierS", 1, 50, 2},
    {"aTier", "raid_ATier", "RaidChest_TierA", 2, 50, 2},
    {"bTier", "raid_BTier", "RaidChest_TierB", 3, 25, 1},
    {"cTier", "raid_CTier", "RaidChest_TierC", 4},
};

static constexpr RaidRewardTier kGlobalTiers[] = {
    {"sPlusTier", "1st", "RaidChest_TierSPlus", 0, 0, 0, 1},
    {"sTier", "2nd", "RaidChest_TierS", 1, 0, 0, 1},
    {"aTier", "3rd", "RaidChest_TierA", 2, 0, 0, 1},
    {"bTier", "4-5", "RaidChest_TierB", 3, 0, 0, 2},
    {"bTier", "6-10", "RaidChest_TierB", 3, 0, 0, 5},
    {"cTier", "11-20", "RaidChest_TierC", 4, 0, 0, 10},
    {"cTier", "21-35", "RaidChest_TierC", 4, 0, 0, 15},
    {"cTier", "36-60", "RaidChest_TierC", 4, 0, 0, 25},
    {"cTier", "61-90", "RaidChest_TierC", 4, 0, 0, 30},
    {"cTier", "91-125", "RaidChest_TierC", 4, 0, 0, 35},
    {"cTier", "Unranked", "RaidChest_TierC", 4},
};

std::span<const RaidRewardTier> RaidData::Tiers() const {
    return kClanTiers;
}

std::span<const RaidRewardTier> GlobalRaidData::Tiers() const {
    return kGlobalTiers;
}

std::string RaidEncounterData::GetGachaName(const RaidRewardTier& tier) const {
    const Ref<RewardData>* reward = raidRewards.Find(tier.id);
    return std::string(reward && *reward && !(*reward)->gachaName.empty() ? (*reward)->gachaName
                                                                          : tier.chest);
}

int RaidEncounterData::GetDamageThreshold(const RaidRewardTier& tier) const {
    int most = 0;
    bool isReached = false;
    for (const auto& [id, reward] : raidRewards) {
        isReached = isReached || id == tier.id;
        if (isReached && reward) most = std::max(most, reward->damageThreshold);
    }
    return most;
}

int RaidData::LifeDamageRequirement(const RaidRewardTier& tier) const {
    const bool hasOwn = raidEncounter && raidEncounter->raidRewards.Contains(tier.id);
    const int threshold = hasOwn ? raidEncounter->GetDamageThreshold(tier) : tier.damageThreshold;
    const float share = static_cast<float>(threshold) * static_cast<float>(Lives()) / 1000;
    return std::max(TruncToInt32(std::ceil(share)), tier.minLifeDamage);
}

template <class Results>
static std::vector<RaidBoardEntry> WhoFought(const OrderedMap<std::string, Ref<Results>>& players) {
    std::vector<RaidBoardEntry> entries;
    entries.reserve(static_cast<size_t>(players.Count()));
    for (const auto& [player, results] : players) {
        if (results && results->tries > 0) entries.emplace_back(0, player, results);
    }
    return entries;
}

/// Who reaches no tier isn't on the board.
std::vector<RaidBoardEntry> RaidData::GetLeaderboardEntries(RaidBoard) const {
    if (!teamRaid) return {};
    std::vector<RaidBoardEntry> entries = WhoFought(teamRaid->participants);
    std::vector<int> needed;
    for (const RaidRewardTier& tier : Tiers())
        needed.push_back(LifeDamageRequirement(tier));
    for (RaidBoardEntry& entry : entries) {
        const auto isMissed = [&entry](int hearts) { return entry.results->lifeDamage < hearts; };
        entry.tier = static_cast<int>(std::ranges::count_if(needed, isMissed)) + 1;
    }
    std::erase_if(entries, [this](const RaidBoardEntry& entry) { return entry.tier > std::ssize(Tiers()); });
    // Thousands of entries take longer to move about than to compare.
    std::vector<std::tuple<int, int64_t, int64_t, size_t>> order;
    order.reserve(entries.size());
    for (const RaidBoardEntry& entry : entries)
        order.emplace_back(entry.tier, -entry.results->damage, -entry.results->lifeDamage, order.size());
    std::ranges::sort(order);
    std::vector<RaidBoardEntry> sorted;
    sorted.reserve(entries.size());
    for (const auto& place : order)
        sorted.push_back(std::move(entries[std::get<3>(place)]));
    return sorted;
}

/// A tier takes so many, and the last one all others.
std::vector<RaidBoardEntry> GlobalRaidData::GetLeaderboardEntries(RaidBoard board) const {
    if (!playerRaid) return {};
    std::vector<RaidBoardEntry> entries =
        WhoFought(board == RaidBoard::Damage ? playerRaid->participants : playerRaid->topTries);
    auto next = entries.begin();
    for (int number = 1; const RaidRewardTier& tier : Tiers()) {
        const auto left = entries.end() - next;
        const auto end = next + (tier.playerLimit > 0 ? std::min<ptrdiff_t>(tier.playerLimit, left) : left);
        for (; next != end; ++next)
            next->tier = number;
        ++number;
    }
    return entries;
}

int RaidState::GetPosition(std::string_view playerId, RaidBoard board) const {
    const std::vector<RaidBoardEntry> entries = GetLeaderboardEntries(board);
    const auto own = std::ranges::find(entries, playerId, &RaidBoardEntry::playerId);
    return own == entries.end() ? 0 : static_cast<int>(own - entries.begin()) + 1;
}

int RaidState::GetRewardTier(std::string_view playerId, RaidBoard board) const {
    const std::vector<RaidBoardEntry> entries = GetLeaderboardEntries(board);
    const auto own = std::ranges::find(entries, playerId, &RaidBoardEntry::playerId);
    return own == entries.end() ? static_cast<int>(Tiers().size()) : own->tier;
}

}  // namespace Brindlemark::Data
