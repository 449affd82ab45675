#pragma once

#include <string>
#include <string_view>

#include "data/Clan.h"

namespace Brindlemark::Data {

// Who may do what in clans, for the game and its server alike. Each function answers "" when they may, else
// the key of the text that says why not.

class DonationConfig;

/// What clans and their texts can be. Lengths are in UTF-16 units.
struct ClanLimits {
    static constexpr int kMembers = 20;
    static constexpr int kShortestName = 6, kLongestName = 20;
    static constexpr int kShortestTag = 2, kLongestTag = 3;
    static constexpr int kLongestDescription = 180, kLongestMessage = 180, kLongestReason = 180;
    static constexpr int kLongestApplication = 90;
    static constexpr int kBanners = 10;
};

/// "clan_banner_001" and so on, from 1.
std::string ClanBannerId(int number);

/// The next one up or down. Nobody rises to leader: that is handed over.
TeamRole NextRole(TeamRole role);
TeamRole PreviousRole(TeamRole role);

// --- What members do to each other
std::string_view WhyNotPromote(const TeamMembership& who, const TeamMembership& whom);
std::string_view WhyNotDemote(const TeamMembership& who, const TeamMembership& whom);
std::string_view WhyNotKick(const TeamMembership& who, const TeamMembership& whom);
/// Whether promoting them makes them the leader in the player's place.
bool IsHandover(const TeamMembership& who, const TeamMembership& whom);

// --- What members do for their clan. Both are none for a player without one.
std::string_view WhyNotInvite(const TeamMembership* who, const TeamDataObject* clan);
std::string_view WhyNotEdit(const TeamMembership* who);
std::string_view WhyNotEditName(const TeamMembership* who);
std::string_view WhyNotEditTag(const TeamMembership* who);
/// Both want {0} for the fewest and {1} for the most letters.
std::string_view WhyNotName(std::string_view name);
std::string_view WhyNotTag(std::string_view tag);

// --- How players get in
struct Newcomer {
    int mmr = 0;
    bool isInClan = false;
    bool isInvited = false;   ///< into this clan
    bool hasApplied = false;  ///< to this clan, lately
    bool operator==(const Newcomer&) const = default;
};
/// The same for applying: the clan's join type decides which of both it is.
std::string_view WhyNotJoin(const Newcomer& who, const TeamDataObject& clan);

// --- Fragments
bool IsMythicRequestDue(const DonationConfig& rules, const DateTime& lastOne, const DateTime& now);
/// Seconds until a new member may donate.
float DonationCooldownLeftAt(const DonationConfig& rules, const TeamMembership& who, const DateTime& now);

/// What a player may still give for a request. The game counts in what the server hasn't answered yet.
struct Donor {
    int rank = 0;
    int fragments = 0;          ///< of that unit group that they have
    int givenForRequest = 0;    ///< by them
    int givenToday = 0;         ///< in all, by weight
    int givenMythicInWeek = 0;  ///< in all
    bool isNew = false;         ///< and must wait before they can give anything
};
struct DonationRoom {
    int amount = 0;
    std::string_view reason;  ///< why there can't be more, also when there is some left
};
/// `left` is what the request still takes, `rarity` that of its unit group.
DonationRoom RoomToDonate(const DonationConfig& rules, const Donor& who, int left, std::string_view rarity);

}  // namespace Brindlemark::Data
