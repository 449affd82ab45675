#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark {

/// What was donated since a moment.
class DonationCounter : public Corbeline::DataObject {
  public:
    RECORD(DonationCounter)
    int amount = 0;
    DateTime day;
};

/// What a player has donated of what they may.
class DonationLimits : public Corbeline::DataObject {
  public:
    RECORD(DonationLimits)
    Ref<DonationCounter> dailyDonations;
    Ref<DonationCounter> weeklyMythicDonations;

    // What counts at that moment: days and weeks end.
    int Today(const DateTime& now) const;
    int MythicThisWeek(const DateTime& now) const;
};

namespace Data {

using Corbeline::DataObject;

class PlayerData;
class PlayerResources;

// Members ask their clan for fragments of a unit group.

/// What one member gave for a request.
class DonorData : public DataObject {
  public:
    RECORD(DonorData)
    int dons = 0;  ///< what somebody gave
    int acks = 0;  ///< how much of it the player who asked has seen
};
using Donors = OrderedMap<std::string, Ref<DonorData>>;  ///< by player

/// Adds what is new. What is known already never gets less.
void MergeDonors(Donors& donors, const Donors& news);

/// A player's request.
class FragmentRequestDataObject : public DataObject {
  public:
    RECORD(FragmentRequestDataObject)
    static constexpr std::string_view SERVER_ERROR_NOT_MYTHIC_DAT = "donate_info_notMythicDay";

    ObjectId _id;
    bool active = false;
    std::string playerId;
    std::string clanId;
    DateTime dt;
    DateTime reservationEnd;  ///< when the player can ask again
    std::string unitGroup;
    std::string rarity;
    int donationsLeft = 0;
    int maxDonations = 0;
    Donors donors;
    std::optional<DateTime> lastMythicShardRequestUpdate;

    /// Until the player can ask again.
    int ReservationSeconds() const;
    void UpdateDonors(const Donors& news) { MergeDonors(donors, news); }
    bool HasUnseenDonors() const;
    /// By donor: how much of it the player hasn't seen.
    OrderedMap<std::string, int> GetUnseenDonationCounts() const;
    /// By donor: all that they gave.
    OrderedMap<std::string, int> GetDonationCounts(bool justUnseen) const;
    /// Whether the player may ask for mythic fragments today. Beginners have none to ask for.
    static bool CanRequestMythics(const PlayerData& playerData);

    /// The answer is the request.
    static HttpC* Request(std::string_view unitGroupName, const Corbeline::RequestCallbacks& callbacks);
    /// The player has seen who gave. The server is told, too.
    void AcknowledgeDonors();
};

/// What a player wants to donate.
struct DonateParameters {
    std::string requestId;
    std::string unitGroup;
    int amount = 0;
};

/// What follows from a donation.
class FragmentDonationDataObject : public DataObject {
  public:
    RECORD(FragmentDonationDataObject)
    static constexpr std::string_view SERVER_ERROR_NOT_REQUEST_FOUND = "donate_info_requestNotFound",
                                      SERVER_ERROR_REQUEST_FULL = "donate_info_requestFull",
                                      SERVER_ERROR_REQUEST_NOT_ACTIVE = "donate_info_requestNotActive",
                                      SERVER_ERROR_REQUEST_DONATION_LIMIT =
                                          "donate_info_perRequestDonationLimitMet";

    Ref<PlayerResources> resources;
    Ref<FragmentRequestDataObject> request;
    Ref<DonationLimits> donationLimits;
    int shardsDonated = 0;  ///< may be fewer than were offered

    /// The answer is such a record.
    static HttpC* Donate(const DonateParameters& parameters, const Corbeline::RequestCallbacks& callbacks);
};

/// The rules of requests and donations. Lists go by the player's rank, from rank 1.
class DonationConfig : public DataObject {
  public:
    RECORD(DonationConfig)
    int requestCooldownMinutes = 0;
    std::vector<int> commonRequestAmount;
    std::vector<int> rareRequestAmount;
    std::vector<int> mythicRequestAmount;
    std::vector<int> mythicRequestDays;  ///< 1 for Monday to 7 for Sunday
    // How much a fragment counts in the donations of a day.
    int commonDonationWeight = 0;
    int rareDonationWeight = 0;
    int mythicDonationWeight = 0;
    // What a donation earns.
    int commonDonationGold = 0;
    int rareDonationGold = 0;
    int mythicDonationGold = 0;
    std::vector<int> commonDonationsPerRequest;
    std::vector<int> rareDonationsPerRequest;
    std::vector<int> mythicDonationsPerRequest;
    std::vector<int> dailyDonationLimit;
    int dailyDonationResetHour = 0;
    int donationCooldownMinutes = 0;  ///< for new members
    int requestDurationMinutes = 0;
    std::vector<int> mythicDonationsPerWeek;

    // By the player's rank, and by a rarity's value or any of its names.
    int GetRequestAmount(int rank, int rarity) const;
    int GetRequestAmount(int rank, std::string_view rarity) const;
    int GetDonationsPerRequest(int rank, int rarity) const;
    int GetDailyDonationLimit(int rank) const;
    int GetWeeklyMythicDonationLimit(int rank) const;
    /// Of one fragment in the day's donations; more than there can be for an unknown rarity or group.
    int GetDonationWeight(std::string_view rarity) const;
    int GetDonationWeightByUnitGroup(std::string_view unitGroupName) const;
    int GetDonationGold(int rarity) const;
    int GetDonationGold(std::string_view rarity) const;

    /// Days begin with Sunday, which is 0.
    bool IsMythicDay(int dayOfWeek) const;
    /// Seconds until the new member may donate.
    float DonationCooldownLeft(const PlayerData* playerData) const;
    bool IsDonationCooldownOver(const PlayerData* playerData) const {
        return DonationCooldownLeft(playerData) == 0;
    }
};

}  // namespace Data
}  // namespace Brindlemark
