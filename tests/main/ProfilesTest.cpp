/*
 * Plays through the profiles of clan mates, strangers and the own player. Other players act
 * through requests of their own to the server, while the own player mostly taps in the popup; the
 * outcome is read from the own team data or from the texts on the screen. Roles and buttons change
 * only after an answer has come, so the tests wait for the new state before they go on.
 */
#include "content/LanguageManager.h"
#include "data/Season.h"
#include "main/ClanScreens.h"
#include "meta/battle/ExhibitionBattles.h"
#include "meta/clans/MemberProfile.h"
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

class Profiles : public ClanScreens {
  protected:
    // Reads the own game's copy of the team, not the server, so waiting for a role here means
    // waiting until the game has learnt of it. Someone who isn't in the list gets the zero role
    // instead of a crash.
    Data::TeamRole RoleOf(const SecondPlayer& member) {
        const Data::PlayerProfileData* profile = Self().teamData->FindMember(member.Id());
        return profile ? profile->team->role : Data::TeamRole{};
    }
    void OpenMembers() {
        Open();
        m_player.Tap("clan_info_header");
        m_player.Wait(1);
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, Profiles, kAllScreensAndLobbies);
// This window is more than twice as wide as it is high, and runs all the tests of Profiles once
// more.
INSTANTIATE_TEST_SUITE_P(LongWindow, Profiles, testing::Values(PlayedOn{2100, 900}));

TEST_P(Profiles, LetLeadersDecideAboutTheirClan) {
    using enum Data::TeamRole;
    FoundClan("Night Owls", "OWL");
    SecondPlayer bela("Bela"), cato("Cato");
    for (SecondPlayer* mate : {&bela, &cato})
        mate->Ask("/v1/team/join?teamId=" + Self().team->teamId);
    // The mates have joined by their own requests. Without the old list, the member screen has
    // nothing from before that to show.
    Self().teamData->members = nullptr;
    OpenMembers();

    TapPlayer("Cato");
    TakePicture("popup_profile_mate");
    m_player.Tap("Demote");
    m_player.WaitFor(I18n::Translate("clan_cant_demote_target_player_is_member_floating_error"));
    m_player.Wait(3);  // the message goes
    // The first Remove only opens the question with its field for a reason; the second one, after
    // the text is written, removes Cato. The profile stays open and offers Invite instead.
    m_player.Tap("Remove");
    m_player.Wait(1);
    TakePicture("popup_profile_kick");
    Write(0, "Snores.");
    m_player.Tap("Remove");
    m_player.Tap("Invite");
    // The founder, Bela and Cato were three, so two are left.
    EXPECT_EQ(Self().teamData->memberCount, 2);
    m_player.Wait(1);
    // The first invitation is still unanswered, so this one is refused with a message.
    m_player.Tap("Invite");
    m_player.WaitFor(I18n::Translate("team_info_inviteSendFailedAlreadyPending"));
    TakePicture("profile_invited");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);

    TapPlayer("Bela");
    // Each tap on Promote is one step up, from Member to Elder to CoLeader. The wait is needed
    // because the next step starts from the role the game knows.
    for (const Data::TeamRole role : {Elder, CoLeader}) {
        m_player.Tap("Promote");
        m_player.WaitUntil([&] { return RoleOf(bela) == role; }, "the new role");
        m_player.Wait(0.5);
    }
    // Above CoLeader there is only the lead itself, so Promote now asks first. Handing over
    // changes two roles: Bela becomes Leader and the own player CoLeader, which is why the next
    // Promote is refused.
    m_player.Tap("Promote");
    m_player.Wait(1);
    TakePicture("popup_profile_handover");
    m_player.Tap("Hand over");
    m_player.WaitUntil([&] { return RoleOf(bela) == Leader; }, "the new leader");
    EXPECT_EQ(Self().team->role, CoLeader);
    m_player.Wait(1);
    m_player.Tap("Promote");
    m_player.WaitFor(I18n::Translate("clan_cant_promote_equal_or_lower_rank_floating_error"));
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    TakePicture("profile_members");
}

TEST_P(Profiles, KnowWhatHasChangedWhenOpenedAgain) {
    FoundClan("Night Owls", "OWL");
    SecondPlayer bela("Bela");
    bela.Ask("/v1/team/join?teamId=" + Self().team->teamId);
    Open();
    m_player.Tap("Search tab");
    m_player.Tap("Players");
    m_player.Wait(1);
    Write(0, "Bela");
    TapPlayer("Bela");
    m_player.Tap("Promote");
    m_player.WaitUntil([&] { return RoleOf(bela) == Data::TeamRole::Elder; }, "the new role");
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    // The search result was made before the promotion. Opened from it again, the profile must
    // still know the Elder, or there would be no step down to Member.
    TapPlayer("Bela");
    m_player.Tap("Demote");
    m_player.WaitUntil([&] { return RoleOf(bela) == Data::TeamRole::Member; }, "the former role");
    m_player.Wait(1);
    m_player.Tap("Remove");
    m_player.Wait(1);
    m_player.Tap("Remove");
    m_player.WaitFor("Invite");
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    TapPlayer("Bela");
    m_player.WaitFor("Invite");

    // What Bela does meanwhile, the list doesn't know.
    const Document clans = bela.Ask("/v1/team/search", {{"joinType", 1}, {"text", "Ford"}});
    bela.Ask("/v1/team/join?teamId=" + clans["data"][0]["id"].AsText());
    EXPECT_EQ(bela.m_error, "");
    // Closes the profile and opens it from the same old result, without a new search.
    const auto openAgain = [this] {
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
        TapPlayer("Bela");
    };
    openAgain();
    // Bela is in another clan now, so Invite must go, though the list still has the former state.
    // After Bela leaves that clan, it must come back.
    m_player.WaitUntilGone("Invite");
    bela.Ask("/v1/team/leave");
    openAgain();
    m_player.WaitFor("Invite");
}

TEST_P(Profiles, ChangeWhileTheyAreOpen) {
    FoundClan("Night Owls", "OWL");
    SecondPlayer bela("Bela"), cato("Cato");
    for (SecondPlayer* mate : {&bela, &cato})
        mate->Ask("/v1/team/join?teamId=" + Self().team->teamId);
    // Promote takes the role the player has now, not the new one: Member makes Bela an Elder, then
    // Elder makes a CoLeader. The second call fits only after the first is answered.
    for (const Data::TeamRole role : {Data::TeamRole::Member, Data::TeamRole::Elder}) {
        Data::TeamDataObject::Promote(bela.Id(), role, {});
        WaitForAnswers();
    }
    OpenMembers();
    TapPlayer("Cato");
    m_player.WaitFor("Member");
    // From here on Bela acts and nobody taps, so the open profile has to follow the news by
    // itself.
    bela.Ask("/v1/team/promote?fromRole=10&playerId=" + cato.Id());
    EXPECT_EQ(bela.m_error, "");
    m_player.WaitFor("Elder");
    bela.Ask("/v1/team/kick", {{"playerId", cato.Id()}, {"reason", "Snores."}});
    EXPECT_EQ(bela.m_error, "");
    m_player.WaitFor("Invite");
    EXPECT_FALSE(m_player.Sees("Remove"));
}

TEST_P(Profiles, CountBattlesSinceTheListWasMade) {
    FoundClan("Night Owls", "OWL");
    SecondPlayer bela("Bela");
    bela.Ask("/v1/team/join?teamId=" + Self().team->teamId);
    // FindMember answers null until the game has heard of the join, and the next line writes
    // through its result.
    m_player.WaitUntil([&] { return Self().teamData->FindMember(bela.Id()); }, "the member");
    Self().teamData->FindMember(bela.Id())->slidingWinRate = 12;
    OpenMembers();
    TapPlayer("Bela");
    m_player.WaitUntilGone("12%");
}

TEST_P(Profiles, OfPlayersKnowThatTheyHaveLostTheirClan) {
    FoundClan("Night Owls", "OWL");
    GoToStart();
    m_player.Tap("Ada");
    m_player.WaitFor("Leader");
    ClanState::Left(Lobby());
    m_player.WaitUntilGone("Leader");
}

TEST_P(Profiles, OpenWithATapOnTheOwnBanner) {
    GoToStart();
    m_player.Tap("Ada");
    m_player.WaitFor("Gift points");
    TakePicture("popup_profile_own");
    EXPECT_FALSE(m_player.Sees("Invite"));
    m_player.Tap("Duel");
    // The second lobby only shows a message, so the profile is still there to be closed with
    // Escape. Otherwise the battle takes over, and the test ends early.
    if (GetParam().isSecondLobby) {
        m_player.WaitFor("Duels begin from the camp, after the first lessons.");
    } else {  // against the own army
        m_player.WaitForState<FriendlyMatchBattleState>();
        return;
    }
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("Gift points"));
}

TEST_P(Profiles, LeadToAMatchForFun) {
    GoToCamp();
    Open();
    TapClan("Brothers of the Ford");
    TapPlayer();
    TakePicture("popup_profile_stranger");
    m_player.Tap("Duel");
    m_player.WaitForState<FriendlyMatchBattleState>();
    EXPECT_FALSE(IsOpen());
}

/// All that can stand in a profile, in all languages.
class LongProfiles : public Profiles {};
INSTANTIATE_TEST_SUITE_P(Screens, LongProfiles, kWideAndTablet);

TEST_P(LongProfiles, StayInTheirFrames) {
    FoundClan("WWWWWWWWWWWWWWWWWWWW", "WWW");
    const Ref<Data::PlayerProfileData> profile = New<Data::PlayerProfileData>(Self());
    profile->playerId = "somebody";
    profile->mmr = 12345;
    profile->leaderBoardPos = 123456;
    profile->slidingWinRate = 33.333;
    profile->totalDonations = 1234567;
    profile->seasonRecord = New<Data::SeasonRecord>();
    profile->seasonRecord->mmr = 23456;
    profile->seasonRecord->pos = 98765;
    for (const char* locale : {"ru-RU", "ko-KR", "zh-TW", "en-US"}) {
        Corbeline::LanguageManager::SetLocale(locale);
        // Only en-US begins with an e and gets sixteen wide letters. The other names hold a
        // closing noparse tag and mixed scripts, so a name read as markup or missing its glyphs
        // would show in the pictures.
        profile->name = locale[0] == 'e' ? "WWWWWWWWWWWWWWWW" : "</noparse>강철 Ж月";
        auto* popup = New<ViewOwnClanMemberProfile>(Lobby(), profile.Get());
        TakePicture(std::string("popup_profile_long_") + locale);
        m_player.ExpectTextsInPlace();
        popup->Close();
        m_player.Wait(1);
        Lobby()->CallAction(ClanState::ACTION_OPEN);
        m_player.Tap("Leaderboards tab");
        m_player.Tap(I18n::Translate("leaderboard_tab_topPlayers"));
        TakePicture(std::string("boards_") + locale);
        m_player.Tap("Search tab");
        TakePicture(std::string("search_") + locale);
        Close();
    }
}

}  // namespace
}  // namespace Brindlemark
