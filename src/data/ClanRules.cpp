#include "data/ClanRules.h"

#include <algorithm>

#include "base/Text.h"
#include "data/Donations.h"
#include "data/ItemKinds.h"

namespace Brindlemark::Data {

using enum TeamRole;

std::string ClanBannerId(int number) {
    const std::string digits = std::to_string(number);
    return "clan_banner_" + std::string(3 - std::min<size_t>(digits.size(), 3), '0') + digits;
}

TeamRole NextRole(TeamRole role) {
    return role == Member ? Elder : CoLeader;
}

TeamRole PreviousRole(TeamRole role) {
    return role == CoLeader ? Elder : Member;
}

// --- What members do to each other

static bool IsAbove(const TeamMembership& who, const TeamMembership& whom) {
    return who.role > whom.role;
}

bool IsHandover(const TeamMembership& who, const TeamMembership& whom) {
    return who.role == Leader && whom.role == CoLeader;
}

std::string_view WhyNotPromote(const TeamMembership& who, const TeamMembership& whom) {
    return IsAbove(who, whom) ? "" : "clan_cant_promote_equal_or_lower_rank_floating_error";
}

std::string_view WhyNotDemote(const TeamMembership& who, const TeamMembership& whom) {
    if (whom.role == Member) return "clan_cant_demote_target_player_is_member_floating_error";
    return IsAbove(who, whom) ? "" : "clan_cant_demote_equal_or_lower_rank_floating_error";
}

std::string_view WhyNotKick(const TeamMembership& who, const TeamMembership& whom) {
    return IsAbove(who, whom) ? "" : "clan_cant_kick_equal_or_lower_rank_floating_error";
}

// --- What members do for their clan

std::string_view WhyNotInvite(const TeamMembership* who, const TeamDataObject* clan) {
    if (!who || !clan) return "clan_invite_not_in_a_clan_error_floating";
    if (clan->joinType == TeamDataObject::JoinType::Closed) return "clan_invite_clan_closed_error_floating";
    if (who->role <= Member) return "clan_invite_not_high_enough_rank_to_invite_error_floating";
    if (clan->memberCount >= ClanLimits::kMembers) return "clan_invite_clan_is_already_full_error_floating";
    return "";
}

std::string_view WhyNotEdit(const TeamMembership* who) {
    return who && who->role >= CoLeader ? "" : "clan_cant_enter_own_clan_settings_view_floating_error";
}

std::string_view WhyNotEditName(const TeamMembership* who) {
    return who && who->role == Leader ? "" : "clan_cant_edit_name_not_leader_floating_error";
}

std::string_view WhyNotEditTag(const TeamMembership* who) {
    return who && who->role == Leader ? "" : "clan_cant_edit_tag_not_leader_floating_error";
}

static bool HasLength(std::string_view text, int shortest, int longest) {
    const int length = Utf16Length(text);
    return length >= shortest && length <= longest;
}

std::string_view WhyNotName(std::string_view name) {
    return HasLength(Trim(name), ClanLimits::kShortestName, ClanLimits::kLongestName)
               ? ""
               : "clan_clan_name_not_long_enough_error";
}

std::string_view WhyNotTag(std::string_view tag) {
    return HasLength(tag, ClanLimits::kShortestTag, ClanLimits::kLongestTag) && !Trim(tag).empty()
               ? ""
               : "clan_clan_tag_not_long_enough_error";
}

// --- How players get in

std::string_view WhyNotJoin(const Newcomer& who, const TeamDataObject& clan) {
    using enum TeamDataObject::JoinType;
    if (who.isInClan) return "clan_cant_join_clan_already_in_clan_floating_error";
    if (clan.memberCount >= ClanLimits::kMembers) return "clan_cant_join_clan_clan_is_full_floating_error";
    if (who.isInvited && clan.joinType != Open) return "";
    if (clan.joinType == Invitation) return "clan_cant_join_clan_need_invitation_floating_error";
    if (clan.joinType == Closed) return "clan_cant_join_clan_clan_closed_floating_error";
    if (clan.joinType == Apply && who.hasApplied)
        return "clan_cant_join_clan_already_have_application_pending_floating_error";
    return who.mmr >= clan.joinReq ? "" : "clan_cant_join_clan_too_low_rank_floating_error";
}

// --- Fragments

bool IsMythicRequestDue(const DonationConfig& rules, const DateTime& lastOne, const DateTime& now) {
    constexpr int64_t kDay = 864'000'000'000;
    return rules.IsMythicDay(now.ToUtc().DayOfWeek()) && lastOne.Ticks() / kDay != now.Ticks() / kDay;
}

float DonationCooldownLeftAt(const DonationConfig& rules, const TeamMembership& who, const DateTime& now) {
    if (rules.donationCooldownMinutes < 1) return 0;  // also when the game's clock is a little behind
    const double minutes = rules.donationCooldownMinutes - (now - who.joinDate).TotalMinutes();
    return static_cast<float>(std::max(minutes, 0.0) * 60);
}

DonationRoom RoomToDonate(const DonationConfig& rules, const Donor& who, int left, std::string_view rarity) {
    const int value = ItemKinds::GetRarityValue(rarity);
    const bool isMythic = value == 3;
    const int weight = std::max(rules.GetDonationWeight(rarity), 1);
    // Of several that allow the same, the first is told.
    const DonationRoom limits[] = {
        {left, "donate_info_requestFull"},
        {who.isNew ? 0 : left, "clan_fragment_request_donation_cooldown"},
        {who.fragments, "clan_no_required_fragments_for_donation"},
        {rules.GetDonationsPerRequest(who.rank, value) - who.givenForRequest,
         "clan_fragment_request_donation_limit"},
        isMythic ? DonationRoom{rules.GetWeeklyMythicDonationLimit(who.rank) - who.givenMythicInWeek,
                                "clan_fragment_request_donation_weekly_mythic_limit"}
                 : DonationRoom{(rules.GetDailyDonationLimit(who.rank) - who.givenToday) / weight,
                                "clan_fragment_request_donation_daily_limit"}};
    DonationRoom room = *std::ranges::min_element(
        limits, {}, [](const DonationRoom& limit) { return std::max(limit.amount, 0); });
    room.amount = std::max(room.amount, 0);
    return room;
}

}  // namespace Brindlemark::Data
