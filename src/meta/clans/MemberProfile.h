#pragma once

#include "data/Clan.h"
#include "meta/widgets/PopupFrames.h"

class HttpC;

namespace Brindlemark {

class BmState;
class ViewPlayerProfileStateUI;

namespace Data {
class PlayerProfileData;
}  // namespace Data

/// Any player's profile, also the player's own, with what the player can do about them: invite, promote,
/// demote or remove them, hand the clan over to them, or fight them for fun.
class ViewOwnClanMemberProfile final : public UIFramedPopup {
  public:
    TYPE_NAME(ViewOwnClanMemberProfile)
    /// Whoever shows a clan's members gives the clan. Else a tap leads to it.
    void Construct(BmState* screen, Data::PlayerProfileData* profile, Data::TeamDataObject* clan = nullptr);
    void Destroy() override;
    void Step() override;

  private:
    /// The player's in the clan, and theirs.
    using Roles = std::pair<Data::TeamRole, Data::TeamRole>;
    Roles CurrentRoles() const;
    bool IsOwn() const;
    bool IsClanMate() const;
    void AskForNewest();
    void ShowProfile();
    void AddDuelButton();
    void AddRoleButtons();
    void AddInviteButton();
    void AddClan();
    void ShowClan(Data::TeamDataObject* clan, bool isKnown);

    void Promote();
    void AskForReason();
    void MembersChanged(HttpC* answer);

    Link<Data::PlayerProfileData> m_playerProfileToView{Self()};
    Link<Data::TeamDataObject> m_teamData{Self()};
    Handle<ViewPlayerProfileStateUI> m_profileUI;
    Roles m_shownRoles;
    bool m_isShownOld = false;
};

}  // namespace Brindlemark
