/*
 * Plays through life in a clan: founding, editing, joining, applying, being invited or kicked, and
 * leaving. Clans adds requests that wait for their answers, and its subclasses prepare different
 * situations: founders, views of made-up clans, a member who gets news, and a player with
 * invitations. Some tests go through the screens, others send requests directly or let a
 * SecondPlayer act on the same server, and then check what the player sees or what Self() holds.
 * Requests that bypass the screens need ClanState::Joined or ClanState::Left where the game should
 * take note at once.
 */
#include "backend/clans/Clans.h"
#include "content/LanguageManager.h"
#include "data/ClanRules.h"
#include "framework/EventS.h"
#include "main/ClanScreens.h"
#include "meta/clans/ClanCountries.h"
#include "meta/clans/ClanNotes.h"
#include "meta/clans/Leaderboards.h"
#include "meta/clans/OtherClan.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/PlayerBanner.h"
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

using Data::TeamDataObject;

class Clans : public ClanScreens {
  protected:
    // Turns a request with callbacks into a step that blocks. The request gets callbacks whose ok
    // sets isDone, and the wait ends with that. No callback for failure is given, so a refused
    // request doesn't end the wait.
    void Ask(const std::function<void(const Corbeline::RequestCallbacks&)>& request) {
        bool isDone = false;
        request({.ok = {&TheGame(), [&](HttpC*) { isDone = true; }}});
        m_player.WaitUntil([&] { return isDone; }, "the answer");
    }
    /// The player founds a clan, and somebody else helps to lead it.
    void LeadClanWith(SecondPlayer& other) {
        FoundClan("Night Owls", "OWL");
        // Works without an invitation because FoundClan makes the clan open, and needs the id in
        // Self().team, which is there once FoundClan has returned.
        other.Ask("/v1/team/join?teamId=" + Self().team->teamId);
        // Two promotions, one after the other: the first is asked for with Member, the second with
        // Elder. After them the other player can change the clan, which is for leaders and
        // co-leaders.
        for (const Data::TeamRole role : {Data::TeamRole::Member, Data::TeamRole::Elder})
            Ask([&](const auto& done) { TeamDataObject::Promote(other.Id(), role, done); });
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, Clans, kAllScreensAndLobbies);
INSTANTIATE_TEST_SUITE_P(LongWindow, Clans, testing::Values(PlayedOn{2100, 900}));

TEST_P(Clans, AreFoundedChangedAndLeft) {
    TakePicture("clans_1_lobby");
    m_player.Tap(Lobby()->Find(LobbyControl::Clan));
    m_player.WaitFor("OK");
    TakePicture("popup_clans_lesson");
    m_player.Tap("OK");
    m_player.Wait(1);
    TakePicture("clans_2_inbox");
    m_player.Tap("Create");
    m_player.Wait(0.5);
    // The form is still empty. The name is checked before the tag, so the two messages come one by
    // one as the fields are filled.
    TapFound();
    m_player.WaitFor("A clan's name has 6 to 20 characters.");
    Write(0, "Night Owls");
    TapFound();
    m_player.WaitFor("A clan's tag has 2 to 3 characters.");
    Write(1, "OWL");
    TakePicture("clans_3_form");
    TapFound();
    WaitForClan("Night Owls");
    TakePicture("clans_4_own");
    // 5000 coins less the price of 1000 leave 4000.
    EXPECT_EQ(Self().resources->coins, m_coins - 1000);

    m_player.Tap("Edit");
    m_player.Wait(1);
    TakePicture("popup_clan_settings");
    // Added to the old name, which gives "Night Owls II". A new name costs gems, so the save
    // button carries a price and a confirmation follows.
    Write(0, " II");
    m_player.Tap(PriceLabel("clan_settins_save_button_label_price", 200, "gems"));
    m_player.Wait(1);
    TakePicture("popup_clan_price");
    m_player.Tap("ACTION_CONFIRM_PAYMENT");
    WaitForClan("Night Owls II");
    TakePicture("clans_5_changed");
    // 1000 gems less 200 for the change.
    EXPECT_EQ(Self().resources->gems, 800);

    m_player.Tap("Leave");
    m_player.WaitFor("You are the last member. When you leave, Night Owls II is gone for good.");
    m_player.Wait(1);
    TakePicture("popup_clan_leave");
    m_player.TapTwice("Leave");
    m_player.WaitUntil([] { return !IsOpen(); }, "the lobby");
    EXPECT_FALSE(Self().team);
    // The account in the backend can be compared only once no answer is outstanding.
    WaitForAnswers();
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
}

TEST_P(Clans, AreJoinedAsTheyAre) {
    Open();
    m_player.Tap("Show more");
    m_player.Wait(0.5);
    // Escaped letters are shown as they were typed.
    const auto isApplication = [this] { return m_player.Sees("By application"); };
    // Seen in the list after "Show more". Such a clan offers "Apply" on its page, where an open
    // one offers "Join".
    EXPECT_TRUE(isApplication());
    TapClan("Nine Sails");
    m_player.WaitFor("Apply");
    m_player.Wait(1);
    TakePicture("clans_6_other");
    m_player.Tap("Raid score");
    m_player.WaitFor(I18n::Translate("raid_score_explanation_popup_header"));
    TakePicture("popup_clan_raid_score");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    m_player.Tap("Apply");
    m_player.Wait(1);
    TakePicture("popup_clan_apply");
    m_player.Tap("Send");
    m_player.WaitFor("Applied");
    // The button stays after the application and now explains why a second one isn't sent.
    m_player.Tap("Applied");
    m_player.WaitFor("You have applied already. Give them some time to answer.");
    m_player.Tap("Report");
    m_player.Wait(1);
    m_player.TapTwice("Report");
    m_player.WaitFor("Please give a reason.");
    Write(0, "Too many sails");
    m_player.Tap("Report");
    m_player.WaitFor("Thank you. We will look at this clan.");
    m_player.Wait(0.5);

    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);

    TapClan("Brothers of the Ford");
    m_player.Tap("Join");
    WaitForClan("Brothers of the Ford");
    TakePicture("clans_7_joined");
    m_player.Wait(1);  // its members come
    // Whoever joins an open clan is a plain member, so the tap brings an explanation and no form.
    m_player.Tap("Edit");
    m_player.WaitFor("Only leaders and co-leaders can edit the clan.");
    Close();
    TakePicture("clans_8_button");
}

class FoundersOfClans : public Clans {
  protected:
    std::string BeInvitedBy(SecondPlayer& bela);
};
INSTANTIATE_TEST_SUITE_P(WideScreen, FoundersOfClans, kWide);

TEST_P(FoundersOfClans, ReadWhatTheyLack) {
    Open();
    // One below the rank that is needed. The value is changed in the running game, and the tab
    // reads it when it is tapped.
    Self().rank = 2;
    m_player.Tap("Create");
    m_player.WaitFor("Reach rank 3 to create a clan. Until then, many clans would be glad to have you.");
    m_player.Tap("Join");
    m_player.Wait(0.5);

    Self().rank = 3;
    // 100 coins short of the price, so a form that is filled in correctly leads to the shop popup.
    Lobby()->m_inventory->m_coins->SetCurrentValue(900);
    m_player.Tap("Create");
    m_player.Wait(0.5);
    Write(0, "Night Owls");
    Write(1, "OWL");
    TapFound();
    m_player.WaitForState<GoToShopPopupState>();
    TakePicture("clans_b_poor");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    // What was typed has to outlast a change of tabs, and further below also closing and reopening
    // the clans.
    m_player.Tap("Join");
    m_player.Wait(0.5);
    m_player.Tap("Create");
    m_player.WaitFor("Night Owls");
    Close();

    Open();
    m_player.Tap("Create");
    m_player.WaitFor("Night Owls");
    Close();
    // The draft must not pass to whoever plays after a new start.
    StartAnew();
    Open();
    m_player.Tap("Create");
    m_player.Wait(0.5);
    EXPECT_FALSE(m_player.Sees("Night Owls")) << "nothing is left of the player before";
    Close();
}

TEST_P(FoundersOfClans, CantGoToTheShopInAFight) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    Lobby()->m_inventory->m_coins->SetCurrentValue(900);
    // Open would tap the button in the lobby, but a battle is in front here, so the action is
    // called directly and the rest of Open's steps follow by hand.
    Lobby()->CallAction(ClanState::ACTION_OPEN);
    m_player.WaitForState<ClanState>();
    m_player.Wait(1);
    if (m_player.Sees("OK")) m_player.Tap("OK");
    m_player.Wait(1);
    m_player.Tap("Create");
    m_player.Wait(0.5);
    Write(0, "Night Owls");
    Write(1, "OWL");
    TapFound();
    // In a battle the shop can't be entered, so the tap brings a message and the clan screen stays
    // open.
    m_player.Tap("To the shop");
    m_player.WaitFor("The shop isn't open yet");
    m_player.Wait(1);
    Close();
    // Goes on to the battle's result, which shows that the visit to the clans hasn't broken it.
    LookAtResult(battle);
}

TEST_P(FoundersOfClans, FindTheirClanOnTheBoard) {
    const auto isThere = [this](const char* name) {
        // Empty at each call, so the wait below ends with the answer to this request and not with
        // an earlier one.
        Ref<ClanLeaderboardEntries> board;
        Leaderboards::Current().m_clans->GetEntries(
            0, {&TheGame(), [&](ClanLeaderboardEntries* loaded) { board = loaded; }});
        m_player.WaitUntil([&] { return board; }, "the board");
        // Exactly one entry counts. A clan that stood on the board twice, say under its old and
        // new data, would fail as well as one that is missing.
        return std::ranges::count(board->clans, name, [](const auto& clan) { return clan->name; }) == 1;
    };
    EXPECT_FALSE(isThere("Night Owls"));
    FoundClan("Night Owls", "OWL");
    // The board was already loaded once without the clan, so a list kept from then would fail
    // here. The same goes for the new name at the end.
    EXPECT_TRUE(isThere("Night Owls"));
    Open();
    m_player.Tap("clan_info_header");
    m_player.Tap("Edit");
    m_player.Wait(1);
    Write(0, "!");
    m_player.Tap(PriceLabel("clan_settins_save_button_label_price", 200, "gems"));
    m_player.Tap("ACTION_CONFIRM_PAYMENT");
    m_player.WaitUntil([] { return Self().teamData->name == "Night Owls!"; }, "the new name");
    EXPECT_TRUE(isThere("Night Owls!"));
}

TEST_P(FoundersOfClans, AskNothingBeforeTheyLookAtClans) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    // Made while the address still is the real one, which it is given. Only then does the next
    // line put its own address in the place of the real one, so the order of the two matters.
    TroubledServer server(address, {.delay = 0.001}, "");  // which notes all paths
    const ScopedValue troubled(address, server.Address());
    StartAnew();
    m_player.Wait(3);
    const std::set<std::string> paths = server.Mend();
    // Shows that the login did go through this server. With no paths noted, the loop below would
    // pass without checking anything.
    EXPECT_GT(paths.size(), 2u);
    for (const std::string& path : paths)
        EXPECT_EQ(path.find("/team/"), path.npos) << path;
}

TEST_P(FoundersOfClans, KeepACountryAndATagThatNobodyCouldChoose) {
    Open();
    m_player.Tap("Create");
    m_player.Wait(0.5);
    Write(0, "Night Owls");
    Write(1, "OWL");
    TapFound();
    WaitForClan("Night Owls");
    // Set only in the game's own copy. The form has no such country and shows the one for "XX" in
    // its place.
    Self().teamData->location = "ZZ";
    m_player.Tap("Edit");
    m_player.WaitFor(ClanCountries::NameOf("XX"));
    // The country shown in place of the unknown one must not count as a change, or saving would
    // overwrite what the clan had.
    m_player.Tap("Save");
    m_player.WaitFor("You have changed nothing.");
    m_player.Wait(1);
    Self().teamData->location = "DE";
    // Four characters, where the form allows 2 to 3. As the tag isn't touched, it must not keep
    // the description from being saved.
    Self().teamData->clanTag = "OWLS";
    m_player.Tap("Edit");
    m_player.Wait(1);
    // The third field is the description, after name and tag.
    Write(2, "We sleep late.");
    m_player.Tap("Save");
    m_player.WaitUntil([] { return Self().teamData->desc == "We sleep late."; }, "the change");
    m_player.Wait(1);
    Close();
}

TEST_P(FoundersOfClans, SeeTheirMembersAsTheyAreNow) {
    Open();
    FoundClan("Night Owls", "OWL");
    WaitForClan("Night Owls");
    m_player.Tap("clan_chat_header");
    // A member that the server knows nothing of. The row goes as soon as the list is loaded again,
    // which is how the test notices the loading.
    auto* ghost = New<Data::PlayerProfileData>();
    ghost->name = "Ghost";
    ghost->team = New<Data::TeamMembership>();
    Self().teamData->members.Edit().emplace_back(ghost);
    m_player.Tap("clan_info_header");
    m_player.WaitFor("Ghost");
    m_player.Tap("Rating info");
    // Makes the next loading of members due at once, while the explanation is open. It has to stay
    // open, and once it is closed the new list without Ghost appears.
    ClanNotes::Current().m_nextMemberLoad = 1;  // long ago
    m_player.Wait(1);
    EXPECT_TRUE(m_player.Sees("The trophies of all members together.")) << "whoever reads it isn't disturbed";
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([this] { return !m_player.Sees("Ghost"); }, "the new list");
    m_player.Wait(1);
    Close();
}

TEST_P(FoundersOfClans, HearAtOnceWhatAnotherLeaderHasChanged) {
    SecondPlayer bela("Bela");
    LeadClanWith(bela);
    // A copy, so that Self().teamData keeps its old values and the checks below can succeed only
    // through news from the server.
    const Ref<TeamDataObject> changed = Self().teamData->DeepCopy<TeamDataObject>();
    changed->name = changed->clanTag = nullptr;  // they stay
    changed->bannerID = Data::ClanBannerId(7);
    changed->desc = "We sleep late.";
    bela.Ask("/v1/team/update", ReadBson(changed->ToBSON()).value());
    EXPECT_EQ(bela.m_error, "");
    // No clan screen has been opened yet, so the change has to reach the player in the lobby.
    m_player.WaitUntil([&] { return Self().team->bannerId == changed->bannerID; }, "the banner");
    Open();
    m_player.Tap("clan_info_header");
    m_player.WaitFor("We sleep late.");
    // This time the clan is on the screen, and the new name has to appear in it without a tap.
    bela.Ask("/v1/player/paidChangeName", {{"name", "Belinda"}, {"gemPrice", 0}});
    EXPECT_EQ(bela.m_error, "");
    m_player.WaitFor("Belinda");
    Close();
}

/// Answers to which clan.
std::string FoundersOfClans::BeInvitedBy(SecondPlayer& bela) {
    LeadClanWith(bela);
    // Read before the player leaves, since Self().team is gone after that.
    const std::string clan = Self().team->teamId;
    const Ref<TeamDataObject> changed = Self().teamData->DeepCopy<TeamDataObject>();
    changed->name = changed->clanTag = nullptr;
    // The clan was founded open. From now on one gets in by applying or by invitation, which the
    // tests that follow need.
    changed->joinType = TeamDataObject::JoinType::Apply;
    bela.Ask("/v1/team/update", ReadBson(changed->ToBSON()).value());
    Ask([](const auto& done) { TeamDataObject::LeaveTeam(done); });
    // LeaveTeam was called without the screen, so the game has to be told here that the player is
    // out.
    ClanState::Left(Lobby());
    bela.Ask("/v1/team/invite?playerId=" + Self().playerId);
    EXPECT_EQ(bela.m_error, "");
    return clan;
}

TEST_P(FoundersOfClans, AreInvitedAsLongAsThereIsAClan) {
    SecondPlayer bela("Bela");
    BeInvitedBy(bela);
    Open();
    TapClan("Night Owls");
    m_player.WaitFor("Accept");
    // Bela is the last member by now, so the clan ends with this while its page is still open with
    // "Accept" on it.
    bela.Ask("/v1/team/leave");
    m_player.Tap("Accept");
    m_player.Tap("OK");
    m_player.Press(Engine::Key::Escape);
    // The invitation to a clan that is gone has to vanish from the list too.
    m_player.WaitUntilGone("You are invited");
}

TEST_P(FoundersOfClans, HearAtOnceThatOthersWantThem) {
    SecondPlayer bela("Bela");
    const std::string clan = BeInvitedBy(bela);
    m_player.WaitUntil([&] { return m_player.TextOf(Lobby()->Find(LobbyControl::Clan)) == "1"; }, "a badge");

    // Filled by the callback. Bela can let the player in only with the id that the server gives
    // the application.
    std::string application;
    const auto applied = [&](HttpC* answer) {
        application = Corbeline::AnswerOf<Data::TeamApplicationDataObject>(answer)->id;
    };
    Data::TeamApplicationDataObject::Apply(clan, "Please!", {.ok = {&TheGame(), applied}});
    m_player.WaitUntil([&] { return !application.empty(); }, "the application");
    bela.Ask("/v1/team/acceptApplication?applicationId=" + application);
    EXPECT_EQ(bela.m_error, "");
    m_player.WaitUntil([] { return Self().teamData; }, "the clan");
    // The clan can be there before its members, and reading their number needs the list. It is 2
    // then: Bela and the player.
    m_player.WaitUntil([] { return !Self().teamData->members.IsNull(); }, "its members");
    EXPECT_EQ(Self().teamData->members->size(), 2u);
    m_player.Tap(Lobby()->Find(LobbyControl::Clan));
    m_player.WaitFor("Bela has let you into Night Owls.");
}

TEST_P(FoundersOfClans, CanAcceptAnInvitationThatComesWhileTheyLookAtTheClan) {
    SecondPlayer bela("Bela");
    LeadClanWith(bela);
    // Taken before leaving, as the popup needs a clan to show. The join type is changed in this
    // copy alone, so the refusal below comes from what the popup was given.
    const Ref<TeamDataObject> clan = Self().teamData->DeepCopy<TeamDataObject>();
    clan->joinType = TeamDataObject::JoinType::Invitation;
    Ask([](const auto& done) { TeamDataObject::LeaveTeam(done); });
    ClanState::Left(Lobby());
    New<OtherClanPopup>(Lobby(), clan);
    m_player.Tap("Join");
    m_player.WaitFor(I18n::Translate("clan_cant_join_clan_need_invitation_floating_error"));
    bela.Ask("/v1/team/invite?playerId=" + Self().playerId);
    EXPECT_EQ(bela.m_error, "");
    // The popup stays open all along and has to change its button by itself when the invitation
    // arrives.
    m_player.WaitFor("Accept");
    TakePicture("clans_invited_meanwhile");
    m_player.Tap("Accept");
    m_player.WaitUntil([] { return Self().team; }, "the clan");
}

TEST_P(FoundersOfClans, FindClansOnceTheServerIsBack) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    // Just the list of recommended clans is refused, so the screen opens but has nothing to show
    // except "Retry".
    TroubledServer server(address, {.status = 503}, "/v1/team/recommended");
    const ScopedValue troubled(address, server.Address());
    m_player.Tap(Lobby()->Find(LobbyControl::Clan));
    m_player.WaitFor("Retry");
    server.MendAll();
    m_player.Tap("Retry");
    m_player.WaitFor("Show more");
}

/// All that can stand in a clan's view.
class ClanViews : public Clans {
  protected:
    // Makes a clan that the server doesn't know, and leaves its members in ClanNotes under the
    // clan's id, where the popup looks for them. The name makes the id, so a second clan of the
    // same name takes the place of the first one's notes.
    static TeamDataObject* Clan(const char* name, const char* tag, int members,
                                TeamDataObject::JoinType joinType) {
        auto* clan = New<TeamDataObject>();
        clan->id = std::string("clan of ") + name;
        clan->uniqueTag = "abc123";
        clan->name = name;
        clan->clanTag = tag;
        // Stays between 1 and 10: 20 members give 1, and 4 give 5.
        clan->bannerID = Data::ClanBannerId(members % 10 + 1);
        clan->joinType = joinType;
        clan->memberCount = members;
        clan->location = "GS";  // the longest name
        clan->mmr = 123456;
        std::vector<Ref<Data::PlayerProfileData>> all;
        for (int i = 0; i < members; ++i) {
            auto* member = New<Data::PlayerProfileData>();
            member->playerId = std::to_string(i);
            // Wide names take turns with names that mix scripts and carry a closing tag, which has
            // to be shown as text and not end the markup around it.
            member->name = i % 2 ? "WWWWWWWWWWWWWWWW" : "</noparse>강철 Ж月";
            // Falls with each member, from 4000 for the leader to 2100 for the twentieth.
            member->mmr = 4000 - 100 * i;
            member->team = New<Data::TeamMembership>();
            member->team->role = i ? Data::TeamRole::CoLeader : Data::TeamRole::Leader;
            all.emplace_back(member);
        }
        ClanNotes::Current().KeepMembers(clan->id, all, 1000);
        return clan;
    }
    /// One of those that the server has.
    Ref<TeamDataObject> ClanTagged(const char* tag) {
        Ref<TeamDataObject> clan;
        Ask([&](Corbeline::RequestCallbacks done) {
            // Puts a callback of its own in front of the one that Ask passed. The old one is
            // copied into told before done.ok is overwritten, and calling it afterwards ends the
            // wait in Ask, by which time clan is set. Without that call the wait wouldn't end.
            done.ok = {&TheGame(), [&clan, told = done.ok](HttpC* answer) {
                           // The first hit is taken, and at throws when there is none.
                           clan = Corbeline::AnswerOf<Data::TeamList>(answer)->data.at(0);
                           told(answer);
                       }};
            Data::TeamSearchDataObject::SearchTeamByTag(tag, done);
        });
        return clan;
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, ClanViews, kWide);

TEST_P(ClanViews, ShowNamesAsTheyWereTyped) {
    for (const char* locale : {"ru-RU", "ko-KR", "zh-TW", "en-US"}) {
        Corbeline::LanguageManager::SetLocale(locale);

        using enum TeamDataObject::JoinType;
        // The extremes of the view: a full list under a name made of markup, and an empty, closed
        // clan whose name and tag have the greatest length, 20 and 3 characters.
        const Ref<TeamDataObject> clans[] = {Clan("</b><size=500%>X", "<b>", 20, Apply),
                                             Clan("WWWWWWWWWWWWWWWWWWWW", "WWW", 0, Closed)};
        for (const Ref<TeamDataObject>& clan : clans) {
            // Both pieces have ten characters, so an empty description reaches 170 after 17
            // rounds.
            while (clan->desc.size() < 170)
                clan->desc += clan->memberCount ? "WWWWWWWWWW" : "We fight. ";
            auto* popup = New<OtherClanPopup>(Lobby(), clan);
            TakePicture(std::string("popup_clan_view_") + (clan->memberCount ? "full_" : "closed_") + locale);
            m_player.ExpectTextsInPlace();
            popup->Close();
            m_player.Wait(1);
        }
    }
}

TEST_P(ClanViews, AskAgainWhenSomebodyHasJoined) {
    const Ref<TeamDataObject> clan = ClanTagged("TBO");
    const std::string id = clan->id;
    // A single blank member stands for a list from before others joined. It has to be noted before
    // the popup opens, which then finds that it doesn't fit the clan's memberCount and asks for a
    // new one.
    ClanNotes::Current().KeepMembers(id, {New<Data::PlayerProfileData>()}, 1000);
    New<OtherClanPopup>(Lobby(), clan);
    const auto isUpToDate = [&] {
        return std::ssize(*ClanNotes::Current().FindMembers(id)) == clan->memberCount;
    };
    m_player.WaitUntil(isUpToDate, "the members");
}

TEST_P(ClanViews, MayGetTheirMembersWhileANewLoginRuns) {
    const Ref<TeamDataObject> clan = ClanTagged("TBO");
    New<OtherClanPopup>(Lobby(), clan);
    // Follows the popup without a wait, so its request for members may still be under way when the
    // game starts anew. The answer must do no harm then.
    StartAnew();
    EXPECT_TRUE(Lobby());
}

TEST_P(ClanViews, ShowWhoWasThereWhenNoNewerListComes) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    for (const char* error : {"team_unknown_error", "VALIDATION_ERROR"}) {
        // An answer that arrives but refuses, unlike a server that fails. Both errors must be
        // treated alike.
        const TestAnswer refused{
            .headers = {{"play_status", "ERROR"}, {"play_error", error}, {"play_hash", ""}}};
        TroubledServer server(address, refused, "/v1/team/members");
        const ScopedValue troubled(address, server.Address());
        const Ref<TeamDataObject> clan = Clan("Night Owls", "OWL", 2, TeamDataObject::JoinType::Open);
        // Three members against the two in the notes, so the popup asks for a new list and is
        // refused.
        ++clan->memberCount;  // since then
        auto* popup = New<OtherClanPopup>(Lobby(), clan);
        m_player.Tap("OK");
        m_player.Wait(1);
        // The name of the second of the noted members, so the old list is still shown after the
        // message.
        EXPECT_TRUE(m_player.Sees("WWWWWWWWWWWWWWWW"));
        EXPECT_FALSE(m_player.Sees("OK")) << "it was told once";
        popup->Close();
    }
}

TEST_P(ClanViews, HaveSixOrdersOfMembers) {
    using enum Data::TeamRole;
    const struct {
        const char* name;
        Data::TeamRole role;
        int mmr, donations, daysAway, daysInClan;
    } rows[] = {
        {"Ada", Leader, 100, 1, 3, 30},
        {"bela", Member, 900, 5, 1, 20},
        {"Cato", CoLeader, 500, 9, 2, 10},
        {"Dora", Member, 300, 3, 4, 40},
    };
    const Ref<TeamDataObject> clan = Clan("Night Owls", "OWL", 4, TeamDataObject::JoinType::Open);
    ClanNotes::Members members;
    for (const auto& row : rows) {
        const DateTime now = DateTime::UtcNow();
        auto* member = New<Data::PlayerProfileData>();
        member->playerId = member->name = row.name;
        member->mmr = row.mmr;
        member->lastLogin = now - TimeSpan::FromSeconds(24 * 3600 * row.daysAway);
        member->team = New<Data::TeamMembership>();
        member->team->role = row.role;
        member->team->joinDate = now - TimeSpan::FromSeconds(24 * 3600 * row.daysInClan);
        member->team->IncreaceSeasonDonationValue(row.donations);
        members.emplace_back(member);
    }
    // Takes the place of the four members that Clan has just noted under the same id, so it has to
    // come after that call and before the popup.
    ClanNotes::Current().KeepMembers(clan->id, members, 1000);
    New<OtherClanPopup>(Lobby(), clan);
    // Trophies 900, 500, 300 and 100 give bela, Cato, Dora, Ada. "Last seen" begins with the
    // latest login, "Joined" with the longest membership. The last row shows that the sixth tap
    // leads back to the first order.
    for (const auto& [button, expected] : {std::pair("Role", "Ada Cato bela Dora "),
                                           {"Trophies", "bela Cato Dora Ada "},
                                           {"Fragments", "Cato bela Dora Ada "},
                                           {"Last seen", "bela Cato Ada Dora "},
                                           {"Name", "Ada bela Cato Dora "},
                                           {"Joined", "Dora Ada bela Cato "},
                                           {"Role", "Ada Cato bela Dora "}}) {
        m_player.Wait(1);
        std::string order;
        for (const std::string& text : m_player.Texts())
            for (const auto& row : rows)
                if (text == row.name) order += text + " ";
        // The four names with a space after each make 4 + 5 + 5 + 5 = 19 characters. Whatever
        // follows is cut off, such as a name that is also shown elsewhere on the screen.
        EXPECT_EQ(order.substr(0, 19), expected) << button;
        // Tapped after the check, so the first round looks at the order that the popup opens with.
        m_player.Tap("PressSortButton");
    }
}

/// Who is in a clan, and hears of it what the server tells whoever looks for an opponent.
class ClanNews : public Clans {
  protected:
    void SetUp() override {
        Clans::SetUp();
        Open();
        TapClan("Brothers of the Ford");
        m_player.Tap("Join");
        WaitForClan("Brothers of the Ford");
        Close();
    }
    // Hands the news to the player as if the server had sent it, then sends the event that tells
    // the game to look at the clan again. The event has to come second, when Self() has changed.
    static void Hear(Data::ClanUpdateDataObject& news) {
        news.clanUpdate = true;
        Self().UpdateClan(news);
        EventS::SendEvent(UICPlayerBanner::EVENT_SOURCE, UICPlayerBanner::EVENT_PLAYER_CLAN_BANNER_CHANGED);
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, ClanNews, kBothLobbies);

TEST_P(ClanNews, OfAKickClosesTheScreenOverABattleThatGoesOn) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    Lobby()->CallAction(ClanState::ACTION_OPEN);  // as a message over the battle does
    m_player.WaitForState<ClanState>();
    m_player.Wait(1);
    TakePicture("clans_a_battle");
    // The count of ticks must be the same after ten seconds, so the battle stands still under the
    // clan screen.
    const int ticks = battle->m_ticks;
    m_player.Wait(10);
    EXPECT_EQ(battle->m_ticks, ticks) << "it waits";
    const Ref<Data::ClanUpdateDataObject> news = New<Data::ClanUpdateDataObject>();
    news->kicked = New<KickReason>();
    news->kicked->reason = "Snores.";
    Hear(*news);
    // Nobody closes the screen here. The kick does, and the battle behind it can then be played to
    // its result.
    m_player.WaitUntil([] { return !IsOpen(); }, "the battle");
    LookAtResult(battle);

    // Not through Open, which would tap the OK of this message away before it could be checked.
    // The second visit below avoids Open for the same reason.
    m_player.Tap(Lobby()->Find(LobbyControl::Clan));
    m_player.WaitFor("You were removed from your clan. “Snores.”");
    TakePicture("popup_clan_kicked");
    m_player.Tap("OK");
    m_player.Wait(1);
    Close();
    m_player.Tap(Lobby()->Find(LobbyControl::Clan));
    m_player.WaitForState<ClanState>();
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("OK")) << "they know";
}

TEST_P(ClanNews, TellOfAKickWithTheNextOpponent) {
    // SetUp has put the player into a clan already, and one has to leave it before founding
    // another.
    Ask([](const auto& done) { TeamDataObject::LeaveTeam(done); });
    SecondPlayer bela("Bela");
    LeadClanWith(bela);
    Ask([&](const auto& done) {
        // Bela has to lead the clan before she can remove the player who founded it.
        TeamDataObject::TransferLeadership(bela.Id(), Data::TeamRole::CoLeader, done);
    });
    bela.Ask("/v1/team/kick", {{"playerId", Self().playerId}, {"reason", ""}});
    EXPECT_EQ(bela.m_error, "");

    const BattleState* battle = BeginBattle();
    // Nothing is sent by hand here. The search for an opponent brings the news, and Self().team is
    // cleared by it.
    m_player.WaitUntil([] { return !Self().team; }, "the news");
    LookAtResult(battle);
    m_player.Tap(Lobby()->Find(LobbyControl::Clan));
    m_player.WaitFor("You were removed from your clan.");
}

/// Members of two clans have asked the player to join.
class InvitedToClans : public Clans {
  protected:
    // Writes the invitations into the backend's own data, which works because SetUp calls Prepare
    // before the game starts.
    void Prepare() override {
        const Ref<Backend::SampleGame> game =
            Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
        Backend::Realm realm(Backend::ServerFolder());
        realm.Open(DateTime::UtcNow().ToUnixMilliseconds());
        const std::string self = realm.Find<Backend::Commons>("")->ownPlayer;
        auto* standing = realm.Edit<Backend::Standing>(self);
        // A player may have no such record yet, in which case Edit gives null and one is added.
        if (!standing) standing = &realm.Add<Backend::Standing>(self);
        for (const Ref<Backend::SampleClan>& clan : game->clans) {
            if (clan->name != "Iron Thistle" && clan->name != "Quiet Company") continue;
            auto* invitation = New<Data::TeamInviteDataObject>();
            // The clan's id with its first eight digits replaced: still 24 digits long, as an
            // ObjectId must be, and different for each clan as long as the rest of their ids
            // differs.
            invitation->_id = ObjectId::Parse("7fffffff" + clan->id.substr(8)).value();
            invitation->clanId = clan->id;
            invitation->inviterId = clan->members[0];
            invitation->inviteeId = self;
            standing->invites.emplace_back(invitation);
        }
        // Comes after all changes, so that both invitations are kept.
        realm.Keep();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, InvitedToClans, kAllScreens);

TEST_P(InvitedToClans, DeclineAndAccept) {
    EXPECT_EQ(m_player.TextOf(Lobby()->Find(LobbyControl::Clan)), "2");
    // Emptied in the game alone, so opening the clans has to fetch the invitations again. The old
    // list is put aside for the end of the test.
    const auto invitations = std::exchange(Self().teamInvites, {});  // as if they had come after the login
    Open();
    m_player.WaitFor("You are invited");
    m_player.WaitFor("Show more");
    TakePicture("clans_9_invited");
    m_player.Tap("Decline Quiet Company");
    m_player.WaitUntil([] { return Self().teamInvites.size() == 1; });
    m_player.Wait(0.5);
    TapClan("Iron Thistle");
    m_player.Tap("Accept");
    WaitForClan("Iron Thistle");
    // Only Quiet Company was declined, so the other invitation has to go by being accepted.
    EXPECT_TRUE(Self().teamInvites.empty());

    // Who has accepted one still hears of the others with each login, and has no list of them.
    Close();
    const std::string badge = m_player.TextOf(Lobby()->Find(LobbyControl::Clan));
    // Both are put back while the player is in a clan, and the badge must not count them.
    Self().teamInvites = invitations;
    m_player.Wait(0.5);
    EXPECT_EQ(m_player.TextOf(Lobby()->Find(LobbyControl::Clan)), badge);
}

}  // namespace
}  // namespace Brindlemark
