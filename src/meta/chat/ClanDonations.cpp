#include "meta/chat/ClanDonations.h"

#include <algorithm>

#include "data/Definitions.h"
#include "data/Donations.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Units.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"
#include "meta/chat/ClanChat.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Awaited.h"
#include "net/Requests.h"

namespace Brindlemark {

using Data::FragmentDonationDataObject, Data::PlayerData;

void ClanDonations::Construct(ClanChat* chat, Lobby* lobby) {
    m_chat = chat;
    m_lobby = lobby;
}

// --- Rules

static std::string RarityOf(std::string_view unitGroup) {
    const Data::UnitGroupDataObject* group = Definitions::GetUnitGroup(unitGroup);
    return group ? group->rarity : "";
}

template <class Counts>
int ClanDonations::Waiting(Counts counts) const {
    int sum = 0;
    for (const Donation& donation : m_donations)
        if (counts(donation)) sum += donation.amount;
    return sum;
}

int ClanDonations::LeftOf(const Request& request) const {
    const auto isForIt = [id = request.GetId()](const Donation& donation) { return donation.request == id; };
    return std::max(0, request.donationsLeft - Waiting(isForIt));
}

int ClanDonations::OwnFragments(std::string_view unitGroup) const {
    const auto isSame = [=](const Donation& donation) { return donation.unitGroup == unitGroup; };
    return std::max(0, m_lobby->m_playerData->resources->GetFragmentAmount(unitGroup) - Waiting(isSame));
}

Data::DonationRoom ClanDonations::RoomFor(const Request& request) const {
    const PlayerData& player = *m_lobby->m_playerData;
    const Data::DonationConfig* rules = GameConfig::m_donationConfig;
    if (!rules || request.playerId == player.playerId) return {0, "clan_fragment_request_donation_limit"};
    const std::string rarity = RarityOf(request.unitGroup);
    const auto isMythic = [](const Donation& donation) {
        return ItemKinds::GetRarityValue(RarityOf(donation.unitGroup)) == 3;
    };
    const int left = LeftOf(request);
    Data::Donor donor;
    donor.rank = player.rank;
    donor.fragments = OwnFragments(request.unitGroup);
    donor.givenForRequest = request.GetDonationCount(player.playerId) + request.donationsLeft - left;
    if (const DonationLimits* limits = player.donationLimits) {
        const DateTime now = Corbeline::ServerTime::UtcNow();
        donor.givenToday = limits->Today(now);
        donor.givenMythicInWeek = limits->MythicThisWeek(now);
    }
    for (const Donation& donation : m_donations)
        if (!isMythic(donation))
            donor.givenToday += donation.amount * rules->GetDonationWeightByUnitGroup(donation.unitGroup);
    donor.givenMythicInWeek += Waiting(isMythic);
    donor.isNew = rules->DonationCooldownLeft(&player) > 0;
    return RoomToDonate(*rules, donor, left, rarity);
}

// --- Giving

bool ClanDonations::Give(const Request& request) {
    if (RoomFor(request).amount < 1) return false;
    const std::string id = request.GetId();
    const auto open = std::ranges::find_if(
        m_donations, [&id](const Donation& donation) { return donation.request == id && !donation.isSent; });
    if (open != m_donations.end())
        ++open->amount;
    else
        m_donations.push_back({id, request.unitGroup, 1});
    SendNext();
    return true;
}

void ClanDonations::SendNext() {
    // Nothing can be given for a request that is gone.
    std::erase_if(m_donations, [this](const Donation& donation) {
        return !donation.isSent && !m_chat->GetFragmentRequest(donation.request);
    });
    if (m_donations.empty() || m_donations.front().isSent) return;
    Donation& next = m_donations.front();
    next.isSent = true;
    FragmentDonationDataObject::Donate(
        {next.request, next.unitGroup, next.amount},
        m_chat->Holding(Answered(m_lobby, {this, &ClanDonations::Taken}, {this, &ClanDonations::Refused})));
}

void ClanDonations::Taken(HttpC* c) {
    const Donation sent = m_donations.front();
    m_donations.erase(m_donations.begin());
    const Ref<FragmentDonationDataObject> answer = Corbeline::AnswerOf<FragmentDonationDataObject>(c);
    if (!answer || !answer->request || !answer->resources) return SendNext();
    PlayerData& player = *m_lobby->m_playerData;
    PlayerInventoryData& inventory = *m_lobby->m_inventory;
    if (answer->resources->epochMs > player.resources->epochMs)
        // The gold flies only where the chat is open.
        m_chat->m_isOpen ? inventory.TakeRewards(answer->resources)
                         : inventory.SetNewResources(answer->resources);
    if (answer->donationLimits) player.donationLimits = answer->donationLimits;

    const Data::DonationConfig& rules = *GameConfig::m_donationConfig;
    const int value = answer->shardsDonated * rules.GetDonationWeightByUnitGroup(sent.unitGroup);
    player.totalDonations += value;
    if (player.team) player.team->IncreaceSeasonDonationValue(value);
    if (player.teamData) {
        player.teamData->IncreaceSeasonDonationValue(value);
        if (Data::PlayerProfileData* self = player.teamData->FindMember(player.playerId))
            self->SetData(player);
    }
    const Ref<Gift> gift = New<Gift>();
    gift->request = m_chat->GetFragmentRequest(sent.request);
    gift->gold = answer->shardsDonated * rules.GetDonationGold(RarityOf(sent.unitGroup));
    if (gift->request) {
        gift->request->donationsLeft = std::min(gift->request->donationsLeft, answer->request->donationsLeft);
        gift->request->UpdateDonors(answer->request->donors);
    }
    SendNext();
    EventS::SendEventImmidiately(EVENT_SOURCE, GIVEN, gift);
}

/// What waits for the same request would be refused as well.
void ClanDonations::Refused(const Any& code) {
    const std::string request = m_donations.front().request;
    std::erase_if(m_donations, [&request](const Donation& donation) { return donation.request == request; });
    SendNext();
    EventS::SendEventImmidiately(EVENT_SOURCE, REFUSED, code);
}

}  // namespace Brindlemark
