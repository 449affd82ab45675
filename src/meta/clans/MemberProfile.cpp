/*
 * Shows one player's profile in a popup, with what the viewer may do about them: challenge,
 * invite, promote, demote or kick. ShowProfile() builds everything from the profile and the
 * viewer's own data, and it runs again whenever these have changed. Changes come in by three ways:
 * the newest profile from the server, the member list that follows a change of role or a kick, and
 * Step(), which compares the profile with the viewer's clan. Answers can arrive after the popup
 * has gone, so those that touch it check IsRetired() first. Buttons for which there is a reason
 * against stay visible but grey, and tell that reason when tapped.
 */
#include "meta/clans/MemberProfile.h"

#include <algorithm>

#include "battle/field/BrindlemarkLevel.h"
#include "common/BmState.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Abilities.h"
#include "data/ClanRules.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "engine/Input.h"
#include "meta/battle/ModeBattles.h"
#include "meta/clans/ClanEntryUI.h"
#include "meta/clans/ClanPopups.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/OtherClan.h"
#include "meta/clans/OwnClan.h"
#include "meta/clans/ViewPlayerProfileStateUI.h"
#include "meta/field/Lobby.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "net/Requests.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using Corbeline::AnswerOf;
using Data::PlayerProfileData, Data::TeamDataObject;
using enum RelativeTo;

// The profile and the clan have to be set before ShowProfile(), which reads both. For the player's
// own id the given profile is replaced by one made from the player's data, so there is nothing to
// ask the server for. `clan` is the one whose screen led here, if any; AddClan() gives its row no
// tap.
void ViewOwnClanMemberProfile::Construct(BmState* screen, PlayerProfileData* profile, TeamDataObject* clan) {
    UIFramedPopup::Construct(screen, PopupSize::PAPER, I18n::Translate("clan_profile_popup_header"));
    m_playerProfileToView = profile;
    if (IsOwn()) m_playerProfileToView = New<PlayerProfileData>(*screen->m_playerData);
    m_teamData = clan;
    ShowProfile();
    Open();
    if (!IsOwn()) AskForNewest();
}

/// They may have fought, left their clan or joined another since the list was made that led here. It holds
/// this profile, and may open it again.
void ViewOwnClanMemberProfile::AskForNewest() {
    const auto loaded = [this](Data::PlayerProfileList* answer) {
        if (IsRetired() || !answer || answer->data.empty()) return;
        const Ref<PlayerProfileData> now = answer->data.front();
        // These aren't shown here.
        m_playerProfileToView->lastLogin = now->lastLogin;
        m_playerProfileToView->lastSpin = now->lastSpin;
        // The two times were copied over first, so a difference in them alone doesn't count as a
        // change. Nothing is rebuilt here: the flag makes Step() do it once no finger is down. The
        // profile is then overwritten in place, which lets its other holders see the new state
        // too.
        m_isShownOld = now->ToJSON() != m_playerProfileToView->ToJSON();
        *m_playerProfileToView = *now;
    };
    // A list leaves out who isn't found, where a single profile would be an error that the player reads.
    PlayerProfileData::GetManyFromServer({m_playerProfileToView->playerId}, {this, loaded}, {this, [] {}});
}

void ViewOwnClanMemberProfile::Destroy() {
    ClansStateUI::ClearMessage();
    UIFramedPopup::Destroy();
}

// Compares ids and not pointers, as the player's own profile is an object of its own here.
bool ViewOwnClanMemberProfile::IsOwn() const {
    return m_playerProfileToView->playerId == m_screen->m_playerData->playerId;
}

// True only if both have a team, so whoever has checked this may dereference both. The player is
// no clan mate of their own, which keeps the role buttons off their own profile.
bool ViewOwnClanMemberProfile::IsClanMate() const {
    const Data::TeamMembership *own = m_screen->m_playerData->team, *theirs = m_playerProfileToView->team;
    return !IsOwn() && own && theirs && own->teamId == theirs->teamId;
}

// Someone without a clan gets the default role, so that Step() can compare the pair without
// looking for null.
ViewOwnClanMemberProfile::Roles ViewOwnClanMemberProfile::CurrentRoles() const {
    const Data::TeamMembership *own = m_screen->m_playerData->team, *theirs = m_playerProfileToView->team;
    return {own ? own->role : Data::TeamRole{}, theirs ? theirs->role : Data::TeamRole{}};
}

/// Others of the clan may change who can do what, and those who are shown may come or leave. So may the
/// player.
void ViewOwnClanMemberProfile::Step() {
    UIFramedPopup::Step();
    // ShowProfile() destroys all buttons, and one that is being pressed would vanish under the
    // finger. The change isn't lost, as the comparison below is made again at the next step
    // without a touch.
    if (IsRetired() || !Engine::Input::Touches().empty()) return;
    const Data::PlayerData& self = *m_screen->m_playerData;
    const TeamDataObject* clan = self.teamData;
    // Without a member list, nobody's absence from it means anything, and the profile keeps the
    // team it has.
    const bool isKnown = clan && !clan->members.IsNull();
    // Someone who isn't on the list has lost their team only if the profile still places them in
    // this clan. Members of other clans are never on it, and keep theirs.
    if (IsOwn())
        m_playerProfileToView->team = self.team;
    else if (const PlayerProfileData* member =
                 isKnown ? clan->FindMember(m_playerProfileToView->playerId) : nullptr)
        m_playerProfileToView->team = member->team;
    else if (isKnown && IsClanMate())
        m_playerProfileToView->team = nullptr;
    if (m_shownRoles == CurrentRoles() && !m_isShownOld) return;
    ShowProfile();
    Update();
}

// Builds the content anew, so pointers to earlier buttons or areas are dead afterwards. Roles and
// flag are noted first, else Step() would rebuild at each step. The caller has to lay it out:
// Construct() by Open(), the others by Update(). The clan's area holds the clan, or an invite
// button for others without one; a player without a clan sees neither on their own profile.
void ViewOwnClanMemberProfile::ShowProfile() {
    m_shownRoles = CurrentRoles();
    m_isShownOld = false;
    m_content->DestroyChildren();
    m_profileUI =
        New<ViewPlayerProfileStateUI>(m_content, m_playerProfileToView.Get(),
                                      IsOwn() ? m_screen->m_playerData.Get() : nullptr, IsClanMate());
    AddDuelButton();
    if (IsClanMate()) AddRoleButtons();
    if (m_playerProfileToView->team)
        AddClan();
    else if (!IsOwn())
        AddInviteButton();
}

// --- Their clan

void ViewOwnClanMemberProfile::AddClan() {
    const std::string& id = m_playerProfileToView->team->teamId;
    const Data::PlayerData& self = *m_screen->m_playerData;
    // The two clans at hand are tried before the server is asked: first the one that led here,
    // then the player's own.
    if (m_teamData && m_teamData->id.Value() == id) return ShowClan(m_teamData, true);
    if (self.teamData && self.teamData->id.Value() == id) return ShowClan(self.teamData, false);
    // Turns until ShowClan() empties the area.
    Add<UILoadingCircle>(m_profileUI->m_clanInformationArea.Get(),
                         {.width = 0.07 * ScreenShortest, .height = 0.07 * ScreenShortest});
    const auto loaded = [this](HttpC* answer) {
        const Ref<TeamDataObject> clan = AnswerOf<TeamDataObject>(answer);
        if (!IsRetired()) ShowClan(clan, false);
    };
    // All but the clan's name is there in any case.
    TeamDataObject::GetTeam(id, {.ok = {this, loaded}, .error = {this, [this] {
                                                                     // With `true` the row gets no tap, since there is no
                                                                     // loaded clan that a popup could show.
                                                                     if (!IsRetired())
                                                                         ShowClan(nullptr, true);
                                                                 }}});
}

// Can run long after it was asked for. It therefore takes area and membership as they are now, and
// does nothing if the player has lost their team in the meantime.
void ViewOwnClanMemberProfile::ShowClan(TeamDataObject* clan, bool isKnown) {
    UIComponent* area = m_profileUI ? m_profileUI->m_clanInformationArea.Get() : nullptr;
    const Data::TeamMembership* membership = m_playerProfileToView->team;
    if (!area || !membership) return;
    area->DestroyChildren();
    Ref<TeamDataObject> shown = clan;
    // The membership knows banner and tag, which is enough for a row without the clan's name.
    if (!clan) {
        shown = New<TeamDataObject>();
        shown->bannerID = membership->bannerId;
        shown->clanTag = membership->clanTag;
    }
    auto* row = New<ClanEntryUI>(
        area, *shown,
        ClanEntryUI::BuildConfig{.role = ClansStateUI::GetFormattedStringFromTeamRole(membership->role)});
    // The action holds the reference, so the clan lives as long as the row can be tapped.
    if (!isKnown) row->SetHitAction({this, [this, shown] { New<OtherClanPopup>(m_screen, shown); }});
    area->Update();
}

void ViewOwnClanMemberProfile::AddInviteButton() {
    const Data::PlayerData& self = *m_screen->m_playerData;
    if (!self.team) return;
    const UIPlace place{.width = 0.4 * ParentWidth, .height = 0.075 * ScreenShortest};
    UIComponent* area = m_profileUI->m_clanInformationArea;
    auto* button = ClansStateUI::AddButton(area, place, I18n::Translate("clan_invite_button_label"), {});
    // The answer may come after ShowProfile() has destroyed this button, even while the popup is
    // still open. The handle is empty then. Otherwise the button turns grey, and a second tap
    // tells that an invitation is pending.
    const auto invited = [button = Handle(button)] {
        if (!button) return;
        ClansStateUI::Offer(button, "team_info_inviteSendFailedAlreadyPending", {});
        button->Update();
    };
    // The action is given only now because it captures `invited`, which needs the finished button.
    ClansStateUI::Offer(button, Data::WhyNotInvite(self.team, self.teamData),
                        {this, [this, invited] {
                             SoundManager::PlayUISound("/UIButtonGeneral");
                             Data::TeamInviteDataObject::Invite(m_playerProfileToView->playerId,
                                                                Errand(m_screen, {this, invited}));
                         }});
}

// --- What is done to clan mates

void ViewOwnClanMemberProfile::AddRoleButtons() {
    // Both teams are there because ShowProfile() calls this for clan mates only.
    const Data::TeamMembership &own = *m_screen->m_playerData->team, &theirs = *m_playerProfileToView->team;
    const auto add = [this](const char* text, ButtonColorScheme scheme, std::string_view whyNot,
                            const Delegate<void()>& action) {
        auto* button = ClansStateUI::AddButton(m_profileUI->m_clanActionButtonsArea, {.width = 1 * Siblings},
                                               I18n::Translate(text), {}, scheme);
        // They may leave while the finger is on it.
        ClansStateUI::Offer(button, whyNot, {this, [this, action] {
                                                 // An answer from the server can take the team away
                                                 // between two rebuilds. The actions read the role
                                                 // out of it, so this check also keeps them from
                                                 // dereferencing null.
                                                 if (IsClanMate()) action();
                                             }});
    };
    add("clan_promote", ButtonColorScheme::Green, Data::WhyNotPromote(own, theirs),
        {this, &ViewOwnClanMemberProfile::Promote});
    add("clan_demote", ButtonColorScheme::Orange, Data::WhyNotDemote(own, theirs),
        {this, [this] {
             SoundManager::PlayUISound("/UIButtonGeneral");
             // The role is read at the tap and not when the button was made.
             TeamDataObject::Demote(m_playerProfileToView->playerId, m_playerProfileToView->team->role,
                                    Errand(m_screen, {this, &ViewOwnClanMemberProfile::MembersChanged}));
         }});
    add("clan_kick", ButtonColorScheme::Red, Data::WhyNotKick(own, theirs),
        {this, &ViewOwnClanMemberProfile::AskForReason});
}

// An ordinary promotion is sent at once. One that hands over the leadership asks first, and then
// goes out as a request of its own. Both end in MembersChanged().
void ViewOwnClanMemberProfile::Promote() {
    const Data::TeamMembership& theirs = *m_playerProfileToView->team;
    if (!Data::IsHandover(*m_screen->m_playerData->team, theirs)) {
        SoundManager::PlayUISound("/UIButtonGeneral");
        TeamDataObject::Promote(m_playerProfileToView->playerId, theirs.role,
                                Errand(m_screen, {this, &ViewOwnClanMemberProfile::MembersChanged}));
        return;
    }
    AskClanQuestion(m_screen,
                    {I18n::Translate("clan_confirm_leadership_change_popup_header"),
                     I18n::Translate("clan_confirm_leadership_change_popup_content"),
                     I18n::Translate("clan_confirm_leadership_change_popup_ok_button_label")},
                    {this, [this] {
                         TeamDataObject::TransferLeadership(
                             m_playerProfileToView->playerId, Data::TeamRole::CoLeader,
                             Errand(m_screen, {this, &ViewOwnClanMemberProfile::MembersChanged}));
                     }});
}

// The kick is sent only from the popup's callback, together with the reason, so closing the
// question without an answer leaves the member where they are.
void ViewOwnClanMemberProfile::AskForReason() {
    New<ClanTextPopup>(m_screen,
                       ClanTextPopup::Question{
                           .title = I18n::Translate("clan_kick_reason_popup_header"),
                           .instruction = I18n::Translate("clan_kick_reason_popup_explanation"),
                           .placeholder = I18n::Translate("clan_kick_reason_popup_input_textbox_placeholder"),
                           .button = I18n::Translate("clan_kick_reason_popup_ok_button_label"),
                           .maxCharacters = Data::ClanLimits::kLongestReason,
                           .scheme = ButtonColorScheme::Red},
                       Delegate<void(const std::string&)>(this, [this](const std::string& reason) {
                           TeamDataObject::Kick(
                               m_playerProfileToView->playerId, reason,
                               Errand(m_screen, {this, &ViewOwnClanMemberProfile::MembersChanged}));
                       }));
}

// Takes the member list with which the server answers a promotion, demotion, handover or kick. If
// it can't be read, everything stays as shown.
void ViewOwnClanMemberProfile::MembersChanged(HttpC* answer) {
    const Ref<Data::TeamMembers> list = AnswerOf<Data::TeamMembers>(answer);
    if (!list || IsRetired()) return;
    // The player's data comes first, because Step() takes the team from there.
    ViewOwnClanInfoState::TakeMembers(*m_screen->m_playerData, list->members);
    // After a kick the player isn't found, so their team becomes null: the role buttons go, and
    // the invite button takes the place of the clan.
    const auto found =
        std::ranges::find(list->members, m_playerProfileToView->playerId, &PlayerProfileData::playerId);
    // The list that the player came from holds this profile, and may open it again.
    m_playerProfileToView->team = found == list->members.end() ? nullptr : (*found)->team;
    ShowProfile();
    Update();
}

// --- A match for fun

static std::string_view WhyNotDuel(bool isClanMate) {
    // Answers with the key of the first reason that applies, or "" if there is none. The rules
    // come before the army, so nobody is told to mend their army for a match that they couldn't
    // have anyway.
    const Lobby& lobby = *Lobby::Current();
    const Data::BattleConfigDataObject& rules = *GameConfig::m_battleConfig;
    if (!isClanMate && !rules.friendlyGlobalBattles)
        return "friendly_match_cant_challenge_non_clan_mate_error";
    // Each kind of opponent has its own switch. With teammate battles off and global ones on, a
    // clan mate is refused here while a stranger passes.
    const bool mayBe = isClanMate ? rules.friendlyTeammateBattles : rules.friendlyGlobalBattles;
    if (!mayBe || !lobby.m_modeBattles->MayWatchBattles())
        return "friendly_match_can_only_challenge_on_pvp_menu_error";
    const BrindlemarkLevel& army = *lobby.m_currentLevel;
    return army.m_isValidArmy ? "" : WhatArmyLacks(army);
}

void ViewOwnClanMemberProfile::AddDuelButton() {
    const Data::BattleConfigDataObject& rules = *GameConfig::m_battleConfig;
    // With both switches off there is no button at all. With one on, everybody's profile has it,
    // grey where WhyNotDuel() objects.
    if (!rules.friendlyTeammateBattles && !rules.friendlyGlobalBattles) return;
    auto* button = ClansStateUI::AddButton(
        m_profileUI->m_besideBanner,
        {.width = 0.26 * ScreenShortest, .height = 0.09 * ScreenShortest, .align = {.x = 1}},
        I18n::Translate("friendly_match_button_label"), {}, ButtonColorScheme::Green);
    ClansStateUI::Offer(
        button, WhyNotDuel(IsClanMate()),
        {this, [this] {
             SoundManager::PlayUISound("/UIButtonGeneral");
             Lobby::Current()->m_modeBattles->StartFriendlyMatch(m_playerProfileToView->playerId);
         }});
}

}  // namespace Brindlemark
