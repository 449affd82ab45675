#include "meta/clans/ClanNotes.h"

#include <algorithm>

#include "common/Settings.h"
#include "data/Player.h"
#include "framework/ServerTime.h"
#include "meta/clans/Leaderboards.h"
#include "meta/field/Lobby.h"

namespace Brindlemark {

using Corbeline::ServerTime;

/// When the player last looked, the clock may have been ahead. All that is new would seem old until then.
ClanNotes::ClanNotes() {
    const DateTime now = ServerTime::UtcNow(), soon = now + TimeSpan::FromSeconds(60);
    for (const auto* seen :
         {&Settings::lastReceivedClanChatTimestamp, &Settings::LastTimeInvitationViewWasOpened})
        if (seen->Get() > soon) *seen = now;
}

ClanNotes& ClanNotes::Current() {
    return *Lobby::Current()->m_clanNotes;
}

const ClanNotes::Members* ClanNotes::FindMembers(const std::string& clanId) const {
    const KnownMembers* known = m_members.Find(clanId);
    return known && known->until >= ServerTime::EpochSeconds() ? &known->members : nullptr;
}

void ClanNotes::KeepMembers(const std::string& clanId, const Members& members, int seconds) {
    m_members.Set(clanId, {members, ServerTime::EpochSeconds() + seconds});
}

bool ClanNotes::HasApplied(std::string_view clanId) const {
    return std::ranges::any_of(m_applications, [&](const Data::TeamApplicationDataObject* application) {
        return application->clanId == clanId && application->IsCooldownActive();
    });
}

}  // namespace Brindlemark
