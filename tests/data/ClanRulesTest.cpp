/*
 * Feeds the clan rules with small records and tables of cases and compares their verdicts. The
 * WhyNot functions answer with a text that is empty when the act is allowed, so a case can check
 * both the permission and which objection comes first. Later tests set rules and the clock through
 * static calls of GameRules, while their fixture holds a GameRules object. They then change
 * requests, clans and invitations step by step, so the order of their statements matters.
 */
#include "data/ClanRules.h"

#include "base/Any.h"
#include "data/ClanChat.h"
#include "data/Player.h"
#include "data/Units.h"
#include "support/Framework.h"
#include "support/GameRules.h"

namespace Brindlemark::Data {
namespace {

using enum TeamRole;

// Makes a membership that has nothing but its role set, so the verdicts in the table below can
// differ by role alone.
const TeamMembership& With(TeamRole role) {
    auto* member = New<TeamMembership>();
    member->role = role;
    return *member;
}

TEST(ClanRules, LetMembersRuleThoseBelowThem) {
    // Equal roles can do nothing to each other. A plain member can be kicked but not demoted,
    // having no lower role to go to. Promoting a co-leader is the one case here that counts as a
    // handover, since it makes the other the leader.
    const struct {
        TeamRole who, whom;
        bool promotes, demotes, kicks, handsOver;
    } cases[] = {
        {Leader, CoLeader, true, true, true, true},       {Leader, Elder, true, true, true, false},
        {Leader, Member, true, false, true, false},       {CoLeader, Leader, false, false, false, false},
        {CoLeader, CoLeader, false, false, false, false}, {CoLeader, Elder, true, true, true, false},
        {CoLeader, Member, true, false, true, false},     {Elder, Elder, false, false, false, false},
        {Elder, Member, true, false, true, false},        {Member, Member, false, false, false, false},
    };
    for (const auto& [who, whom, promotes, demotes, kicks, handsOver] : cases) {
        // Names the pair in a failure message, because the four checks below look alike for every
        // row.
        SCOPED_TRACE(std::string(EnumText(who)) + " and " + std::string(EnumText(whom)));
        EXPECT_EQ(WhyNotPromote(With(who), With(whom)).empty(), promotes);
        EXPECT_EQ(WhyNotDemote(With(who), With(whom)).empty(), demotes);
        EXPECT_EQ(WhyNotKick(With(who), With(whom)).empty(), kicks);
        EXPECT_EQ(IsHandover(With(who), With(whom)), handsOver);
    }
}

TEST(ClanRules, SayWhoGetsIn) {
    using enum TeamDataObject::JoinType;
    // The clan below asks for a rating of 200, so 100 falls short and 300 is enough.
    const Newcomer weak{.mmr = 100}, strong{.mmr = 300}, invited{.mmr = 100, .isInvited = true},
        applied{.mmr = 300, .hasApplied = true}, taken{.mmr = 300, .isInClan = true, .isInvited = true};
    // The rows also fix which objection wins: somebody already in a clan hears that before hearing
    // that the clan is full. An invitation makes up for a low rating when the clan takes
    // applications, but not when it is open. A pending application blocks a second one, yet
    // doesn't keep its maker out of an open clan. Nineteen members leave room and twenty don't,
    // even for the invited.
    const struct {
        Newcomer who;
        TeamDataObject::JoinType joinType;
        int members;
        const char* reason;  ///< within "clan_cant_join_clan_..._floating_error"
    } cases[] = {
        {strong, Open, 19, ""},
        {weak, Open, 19, "too_low_rank"},
        {invited, Open, 19, "too_low_rank"},
        {strong, Open, 20, "clan_is_full"},
        {taken, Open, 20, "already_in_clan"},
        {strong, Apply, 1, ""},
        {weak, Apply, 1, "too_low_rank"},
        {applied, Apply, 1, "already_have_application_pending"},
        {applied, Open, 1, ""},
        {invited, Apply, 1, ""},
        {strong, Invitation, 1, "need_invitation"},
        {invited, Invitation, 1, ""},
        {invited, Invitation, 20, "clan_is_full"},
        {strong, Closed, 1, "clan_closed"},
    };
    for (const auto& [who, joinType, members, reason] : cases) {
        auto* clan = New<TeamDataObject>();
        clan->joinType = joinType;
        clan->memberCount = members;
        clan->joinReq = 200;
        // An empty reason must stay empty, as the prefix and suffix alone would no longer mean
        // that joining is allowed.
        const std::string text =
            *reason ? "clan_cant_join_clan_" + std::string(reason) + "_floating_error" : std::string();
        EXPECT_EQ(WhyNotJoin(who, *clan), text) << EnumText(joinType) << " " << who.mmr;
    }
}

TEST(ClanRules, MeasureNamesInWhatPlayersType) {
    // Outer spaces don't count: " Owls " is still four long and too short, and twenty digits
    // between spaces still fit. Three emoji pass where four letters fail, which fits a count in
    // UTF-16 units, where they make six.
    const struct {
        const char* name;
        bool isGood;
    } names[] = {{"Owls", false},
                 {" Owls ", false},
                 {"Nights", true},
                 {"밤의 올빼미", true},
                 {"😀😀😀", true},
                 {"12345678901234567890", true},
                 {" 12345678901234567890 ", true},
                 {"123456789012345678901", false},
                 {"", false}};
    for (const auto& [name, isGood] : names)
        EXPECT_EQ(WhyNotName(name).empty(), isGood) << name;
    // Two and three characters pass, one and four don't. Two Korean syllables pass although they
    // take six bytes in UTF-8, and two spaces count as nothing.
    for (const auto& [tag, isGood] : std::initializer_list<std::pair<const char*, bool>>{
             {"A", false}, {"AB", true}, {"ABC", true}, {"ABCD", false}, {"  ", false}, {"밤올", true}})
        EXPECT_EQ(WhyNotTag(tag).empty(), isGood) << tag;
}

TEST(ClanRules, TellWhatStopsADonor) {
    // Bronze goes by the common numbers, silver by the rare and gold by the mythic. Each list has
    // one entry, so the donor of rank 5 in the first case shows that a rank past the end takes the
    // last one.
    auto* rules = DataObject::FromJSON<DonationConfig>(R"({
        "commonDonationsPerRequest": [4], "rareDonationsPerRequest": [2], "mythicDonationsPerRequest": [1],
        "dailyDonationLimit": [10], "mythicDonationsPerWeek": [3],
        "commonDonationWeight": 1, "rareDonationWeight": 5, "mythicDonationWeight": 10})");
    // The amount is the smallest of several bounds, and the reason names the bound that set it,
    // even when something can still be given. With 9 fragments and 8 places left, the 4 per
    // request decide; with 3 places left, the request itself does. After 9 of 10 for the day, one
    // bronze still fits, but a silver weighs 5 and doesn't. Gold passes although the day's limit
    // is used up, as it answers to the weekly count instead.
    const struct {
        Donor who;
        int left;
        const char* rarity;
        int amount;
        const char* reason;
    } cases[] = {
        {{.rank = 5, .fragments = 9}, 8, "bronze", 4, "clan_fragment_request_donation_limit"},
        {{.fragments = 9}, 3, "bronze", 3, "donate_info_requestFull"},
        {{.fragments = 9}, 0, "bronze", 0, "donate_info_requestFull"},
        {{.fragments = 2}, 8, "bronze", 2, "clan_no_required_fragments_for_donation"},
        {{.fragments = 9, .isNew = true}, 8, "bronze", 0, "clan_fragment_request_donation_cooldown"},
        {{.fragments = 9, .givenForRequest = 4}, 8, "bronze", 0, "clan_fragment_request_donation_limit"},
        {{.fragments = 9, .givenToday = 9}, 8, "bronze", 1, "clan_fragment_request_donation_daily_limit"},
        {{.fragments = 9, .givenToday = 9}, 8, "silver", 0, "clan_fragment_request_donation_daily_limit"},
        {{.fragments = 9, .givenToday = 10}, 8, "gold", 1, "clan_fragment_request_donation_limit"},
        {{.fragments = 9, .givenMythicInWeek = 3},
         8,
         "gold",
         0,
         "clan_fragment_request_donation_weekly_mythic_limit"},
    };
    for (const auto& [who, left, rarity, amount, reason] : cases) {
        const DonationRoom room = RoomToDonate(*rules, who, left, rarity);
        EXPECT_EQ(room.amount, amount) << reason;
        EXPECT_EQ(room.reason, reason);
    }
}

// Keeps a GameRules object alive for the length of a test, for those that set rules or the time.
class Donations : public FrameworkTest {
  protected:
    GameRules m_rules;
};

TEST_F(Donations, GoByRankAndDay) {
    auto* rules = DataObject::FromJSON<DonationConfig>(
        R"({"commonRequestAmount": [10, 20, 30], "mythicRequestDays": [6, 7], "donationCooldownMinutes": 60})");
    // Ranks count from 1 and are held within the list: 7 gets the last amount and 0 the first.
    for (const auto& [rank, amount] : {std::pair{1, 10}, {3, 30}, {7, 30}, {0, 10}})
        EXPECT_EQ(rules->GetRequestAmount(rank, "bronze"), amount) << rank;
    EXPECT_EQ(rules->GetRequestAmount(1, "silver"), 0) << "has no list";

    const auto time = [](const char* text) { return DateTime::ParseIso(text).value(); };
    // A request is due on a listed weekday if the last one was made on another date. Forty minutes
    // across midnight are therefore enough, while 23 hours within one Saturday are not. The same
    // day a year earlier counts as another date, and so does Saturday when it is Sunday. The last
    // case falls on a Monday, which isn't listed, so ten days of waiting don't help.
    const struct {
        const char *last, *now;
        bool isDue;
    } days[] = {{"2024-03-08T23:30:00Z", "2024-03-09T00:10:00Z", true},
                {"2024-03-09T00:10:00Z", "2024-03-09T23:10:00Z", false},
                {"2023-03-09T00:10:00Z", "2024-03-09T00:10:00Z", true},
                {"2024-03-09T00:10:00Z", "2024-03-10T23:10:00Z", true},
                {"2024-03-01T00:10:00Z", "2024-03-11T00:10:00Z", false}};
    for (const auto& [last, now, isDue] : days)
        EXPECT_EQ(IsMythicRequestDue(*rules, time(last), time(now).ToLocal()), isDue) << now;

    GameRules::SetTime("2024-03-09T12:00:00Z");
    auto* player = New<PlayerData>();
    EXPECT_TRUE(rules->IsDonationCooldownOver(player)) << "without a clan";
    player->team = New<TeamMembership>();
    player->team->joinDate = time("2024-03-09T11:45:00Z");
    // Fifteen of the sixty minutes have passed since joining, and the other 45 are 2700 seconds.
    EXPECT_EQ(rules->DonationCooldownLeft(player), 2700);
    player->team->joinDate = time("2024-03-09T10:00:00Z");
    EXPECT_TRUE(rules->IsDonationCooldownOver(player));
    // One second ahead of the clock set above. Counting from this date would leave a second to
    // wait even with a cooldown of zero.
    player->team->joinDate = time("2024-03-09T12:00:01Z");  // by the server's clock
    rules->donationCooldownMinutes = 0;
    EXPECT_TRUE(rules->IsDonationCooldownOver(player)) << "nobody has to wait";
}

TEST_F(Donations, AreMythicForThoseWhoHaveMetSome) {
    GameRules::Set(R"({"donationConfig": {"mythicRequestDays": [6]},
        "groups": [{"name": "Archers", "rarity": "bronze"}, {"name": "Giants", "rarity": "gold"}]})");
    // The weekday is a listed one throughout, so the unlocked groups alone change the answer: a
    // bronze group isn't enough, a gold one is.
    GameRules::SetTime("2024-03-09T12:00:00Z");  // a Saturday
    auto* player = New<PlayerData>();
    player->team = New<TeamMembership>();
    player->unlocks = New<PlayerUnlocks>();
    player->unlocks->unitGroups = {"Archers"};
    EXPECT_FALSE(FragmentRequestDataObject::CanRequestMythics(*player));
    player->unlocks->unitGroups.emplace_back("Giants");
    EXPECT_TRUE(FragmentRequestDataObject::CanRequestMythics(*player));
}

TEST_F(Donations, TellOnceWhoGave) {
    auto* request = DataObject::FromJSON<FragmentRequestDataObject>(
        R"({"donors": {"a": {"dons": 3, "acks": 0}, "b": {"dons": 3, "acks": 3}}})");
    // Merging keeps the higher of two numbers, so an older answer can't take a donation back. For
    // "a", 3 donations stay and 1 acknowledgement comes in, which leaves 2 unseen. "b" rises to 4
    // and keeps its 3 acknowledgements, although the update doesn't mention them.
    request->UpdateDonors(
        DataObject::FromJSON<FragmentRequestDataObject>(
            R"({"donors": {"a": {"dons": 2, "acks": 1}, "b": {"dons": 4}, "c": {"dons": 1, "acks": 1}}})")
            ->donors);
    EXPECT_TRUE(request->HasUnseenDonors());
    const OrderedMap<std::string, int> unseen{{"a", 2}, {"b", 1}}, counts{{"a", 3}, {"b", 4}};
    EXPECT_EQ(request->GetUnseenDonationCounts(), unseen);
    // With true, donors whose gifts have all been acknowledged are left out, here "c"; with false,
    // all three are counted.
    EXPECT_EQ(request->GetDonationCounts(true), counts);
    EXPECT_EQ(request->GetDonationCounts(false).Count(), 3);
}

// Adds nothing to the fixture but a suite name of its own.
class ClanRecords : public Donations {};

TEST_F(ClanRecords, CountWhatTheirMembersBring) {
    // Makes 12 the current season, against which the donation totals below are judged.
    GameRules::Set(R"({"seasonData": {"seasonNumber": 12}})");
    auto* clan = DataObject::FromJSON<TeamDataObject>(R"({"mmr": 30, "seasonDonations": {"seasonNumber": 11,
        "value": 300}, "members": [{"playerId": "a", "mmr": 10}, {"playerId": "b", "mmr": 20}]})");
    auto* newcomer = New<PlayerProfileData>();
    newcomer->playerId = "c";
    newcomer->mmr = 5;
    clan->AddPlayerToTeam(newcomer);
    EXPECT_EQ(clan->mmr, 30) << "before its members were indexed";
    // Adding works after this step. From here on a member already known is recognized, so the
    // second of the two calls adds no rating: 30 + 5 = 35.
    clan->IndexMembers();
    for (int i = 0; i < 2; ++i)
        clan->AddPlayerToTeam(newcomer);
    EXPECT_EQ(clan->mmr, 35);
    clan->RemovePlayerFromTeam("b");
    clan->RemovePlayerFromTeam("stranger");
    // Member "b" takes 20 along, while removing the stranger changes nothing.
    EXPECT_EQ(clan->mmr, 15);
    EXPECT_EQ(clan->memberCount, 2);
    EXPECT_FALSE(clan->FindMember("b"));

    EXPECT_EQ(clan->GetDonationValueInCurrentSeason(), 0) << "those were of another season";
    // The first gift of the season replaces the 300 of season 11 instead of adding to it, and the
    // second adds up: 40 + 5 = 45.
    clan->IncreaceSeasonDonationValue(40);
    clan->IncreaceSeasonDonationValue(5);
    EXPECT_EQ(clan->GetDonationValueInCurrentSeason(), 45);
    // The stored total is now of season 13 while the rules still say 12, so a local gift must not
    // overwrite or raise it.
    clan->seasonDonations = {13, 10};
    clan->IncreaceSeasonDonationValue(5);
    EXPECT_EQ(clan->seasonDonations.value, 10) << "the next season has begun on the server";
}

TEST_F(ClanRecords, KnowWhenSomebodyMayApplyAgain) {
    GameRules::SetTime("2024-03-09T12:00:00Z");
    auto* application = New<TeamApplicationDataObject>();
    // Made 47 and 49 hours before the set time, these two applications enclose the end of the
    // cooldown.
    for (const auto& [made, isActive] :
         {std::pair{"2024-03-07T13:00:00Z", true}, {"2024-03-07T11:00:00Z", false}}) {
        application->creationTime = DateTime::ParseIso(made).value();
        EXPECT_EQ(application->IsCooldownActive(), isActive) << made;
    }
}

TEST_F(ClanRecords, ShowInvitationsOfWhichAllIsKnown) {
    const auto invite = [](const char* id, const char* inviter) {
        // A Ref holds the new invitation while its fields are filled and it is handed out.
        Ref<TeamInviteDataObject> made = New<TeamInviteDataObject>();
        made->_id = ObjectId::Parse(id).value();
        made->clanId = "owls";
        made->inviterId = inviter;
        return made;
    };
    const std::vector invites{invite("5f5e100000000000000000a1", "odo"),
                              invite("5f5e100000000000000000a2", "ada"),
                              invite("5f5e100000000000000000a3", "odo")};
    // The answer knows "odo" but not "ada", so the second invitation can't be completed and is
    // dropped. The third then stands at index 1, in its old order.
    const auto* answer = DataObject::FromJSON<TeamInviteDataObject::InviteDatas>(
        R"({"invitors": [{"playerId": "odo"}], "clans": [{"id": "owls", "name": "Night Owls"}]})");
    const auto resolved = TeamInviteDataObject::Resolve(invites, *answer);
    ASSERT_EQ(resolved.size(), 2u);
    EXPECT_EQ(resolved[1].inviteId, "5f5e100000000000000000a3");
    EXPECT_EQ(resolved[1].clan->name, "Night Owls");
    // The first four bytes of an ObjectId are its creation time in Unix seconds: hexadecimal
    // 5f5e1000 is 1,600,000,000.
    EXPECT_EQ(invites[0]->GetTimeStamp(), DateTime::FromUnixMilliseconds(1'600'000'000'000));

    EXPECT_EQ(TeamErrors::GetError("team_info_roleTooLow"), TeamError::team_info_roleTooLow);
    // A part of an error's name, a number and an empty value all fall back to the unknown error.
    for (const Any& other : {Any("roleTooLow"), Any(7), Any()})
        EXPECT_EQ(TeamErrors::GetError(other), TeamError::team_unknown_error);
}

}  // namespace
}  // namespace Brindlemark::Data
