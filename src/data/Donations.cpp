#include "data/Donations.h"

#include "data/Members.h"
#include "data/Player.h"

namespace Brindlemark {

RECORD_MEMBERS(DonationCounter, Corbeline::DataObject, amount, day)
RECORD_MEMBERS(DonationLimits, Corbeline::DataObject, dailyDonations, weeklyMythicDonations)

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

}  // namespace Brindlemark::Data
