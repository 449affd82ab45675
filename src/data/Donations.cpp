#include "data/Donations.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/AtClamped.h"
#include "data/Clan.h"
#include "data/ClanRules.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Units.h"
#include "framework/ServerTime.h"

using Corbeline::ServerTime;

namespace Brindlemark {

RECORD_MEMBERS(DonationCounter, Corbeline::DataObject, amount, day)
RECORD_MEMBERS(DonationLimits, Corbeline::DataObject, dailyDonations, weeklyMythicDonations)

/// A counter whose day is further away belongs to a period that is over.
static int CountWithin(const DonationCounter* counter, double days, const DateTime& now) {
    return counter && std::abs((now - counter->day).TotalDays()) <= days ? counter->amount : 0;
}

int DonationLimits::Today(const DateTime& now) const {
    return CountWithin(dailyDonations, 1, now);
}

int DonationLimits::MythicThisWeek(const DateTime& now) const {
    return CountWithin(weeklyMythicDonations, 7, now);
}

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(DonorData, DataObject, dons, acks)
RECORD_MEMBERS(FragmentRequestDataObject, DataObject, _id, active, playerId, clanId, dt, reservationEnd,
               unitGroup, rarity, donationsLeft, maxDonations, donors, lastMythicShardRequestUpdate)
RECORD_MEMBERS(FragmentDonationDataObject, DataObject, resources, request, donationLimits, shardsDonated)
RECORD_MEMBERS(DonationConfig, DataObject, requestCooldownMinutes, commonRequestAmount, rareRequestAmount,
               mythicRequestAmount, mythicRequestDays, commonDonationWeight, rareDonationWeight,
               mythicDonationWeight, commonDonationGold, rareDonationGold, mythicDonationGold,
               commonDonationsPerRequest, rareDonationsPerRequest, mythicDonationsPerRequest,
               dailyDonationLimit, dailyDonationResetHour, donationCooldownMinutes, requestDurationMinutes,
               mythicDonationsPerWeek)

void MergeDonors(Donors& donors, const Donors& news) {
    for (const auto& [player, incoming] : news) {
        const Ref<DonorData>* known = donors.Find(player);
        if (!known) {
            donors.Set(player, incoming);
            continue;
        }
        (*known)->dons = std::max((*known)->dons, incoming->dons);
        (*known)->acks = std::max((*known)->acks, incoming->acks);
    }
}

// --- Requests

int FragmentRequestDataObject::ReservationSeconds() const {
    const double seconds = (reservationEnd - ServerTime::UtcNow()).TotalSeconds();
    return static_cast<int>(std::ceil(std::max(seconds, 0.0)));
}

bool FragmentRequestDataObject::HasUnseenDonors() const {
    return std::ranges::any_of(donors,
                               [](const auto& donor) { return donor.value->acks < donor.value->dons; });
}

OrderedMap<std::string, int> FragmentRequestDataObject::GetUnseenDonationCounts() const {
    OrderedMap<std::string, int> counts;
    for (const auto& [player, donor] : donors)
        if (donor->acks < donor->dons) counts.Set(player, donor->dons - donor->acks);
    return counts;
}

OrderedMap<std::string, int> FragmentRequestDataObject::GetDonationCounts(bool justUnseen) const {
    OrderedMap<std::string, int> counts;
    for (const auto& [player, donor] : donors)
        if (!justUnseen || donor->acks < donor->dons) counts.Set(player, donor->dons);
    return counts;
}

static bool HasUnlockedMythics(const PlayerData& player) {
    return player.unlocks &&
           std::ranges::any_of(player.unlocks->GetUnitGroupList(), [](const UnitGroupDataObject* group) {
               return group->rarity == ItemKinds::GOLD;
           });
}

bool FragmentRequestDataObject::CanRequestMythics(const PlayerData& playerData) {
    return playerData.team && GameConfig::m_donationConfig &&
           IsMythicRequestDue(*GameConfig::m_donationConfig, playerData.lastMythicShardRequest,
                              ServerTime::UtcNow()) &&
           HasUnlockedMythics(playerData);
}

// --- Rules

/// Absent lists allow nothing.
static int AtRank(const std::vector<int>& values, int rank) {
    return values.empty() ? 0 : AtClamped(values, rank - 1);
}

/// The one for the rarity's value, from 1.
template <class T>
static T ForRarity(int rarity, const T& common, const T& rare, const T& mythic, const T& otherwise) {
    return rarity == 1 ? common : rarity == 2 ? rare : rarity == 3 ? mythic : otherwise;
}

int DonationConfig::GetRequestAmount(int rank, int rarity) const {
    return AtRank(ForRarity(rarity, commonRequestAmount, rareRequestAmount, mythicRequestAmount, {}), rank);
}

int DonationConfig::GetRequestAmount(int rank, std::string_view rarity) const {
    return GetRequestAmount(rank, ItemKinds::GetRarityValue(rarity));
}

int DonationConfig::GetDonationsPerRequest(int rank, int rarity) const {
    return AtRank(
        ForRarity(rarity, commonDonationsPerRequest, rareDonationsPerRequest, mythicDonationsPerRequest, {}),
        rank);
}

int DonationConfig::GetDailyDonationLimit(int rank) const {
    return AtRank(dailyDonationLimit, rank);
}

int DonationConfig::GetWeeklyMythicDonationLimit(int rank) const {
    return AtRank(mythicDonationsPerWeek, rank);
}

int DonationConfig::GetDonationWeight(std::string_view rarity) const {
    return ForRarity(ItemKinds::GetRarityValue(rarity), commonDonationWeight, rareDonationWeight,
                     mythicDonationWeight, std::numeric_limits<int>::max());
}

int DonationConfig::GetDonationWeightByUnitGroup(std::string_view unitGroupName) const {
    const UnitGroupDataObject* group = Definitions::GetUnitGroup(unitGroupName);
    return GetDonationWeight(group ? std::string_view(group->rarity) : "");
}

int DonationConfig::GetDonationGold(int rarity) const {
    return ForRarity(rarity, commonDonationGold, rareDonationGold, mythicDonationGold, 0);
}

int DonationConfig::GetDonationGold(std::string_view rarity) const {
    return GetDonationGold(ItemKinds::GetRarityValue(rarity));
}

bool DonationConfig::IsMythicDay(int dayOfWeek) const {
    const int day = dayOfWeek == 0 ? 7 : dayOfWeek;
    return day >= 1 && day <= 7 && std::ranges::count(mythicRequestDays, day) > 0;
}

float DonationConfig::DonationCooldownLeft(const PlayerData* playerData) const {
    if (!playerData || !playerData->team) return 0;
    return DonationCooldownLeftAt(*this, *playerData->team, ServerTime::UtcNow());
}

}  // namespace Brindlemark::Data
