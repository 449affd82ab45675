#pragma once

#include "base/DateTime.h"
#include "common/BmState.h"
#include "data/Clan.h"

class UIComponent;
class UIVerticalList;

namespace Corbeline {
class UIContainerScrollableVertical;
}

namespace Brindlemark {

/// The tab with the clans that the player can join: those that ask them to, and some that would suit them.
class ClanRecommendationAndInvitesInboxState final : public BmState {
  public:
    TYPE_NAME(ClanRecommendationAndInvitesInboxState)
    void Construct(const IBmState& shared, UIComponent* content);
    void Enter() override;
    /// Asks who has invited the player, and shows it where this is open.
    static void Refresh(Data::PlayerData* player);

  private:
    using Invite = Data::TeamInviteDataObject::InviteData;

    void LoadInvites();
    void ShowInvites();
    void AddInvite(const Invite& invite);
    void Decline(const std::string& inviteId);
    void LoadClans();
    void ShowMoreClans();

    Link<UIComponent> m_content{Self()};
    Handle<Corbeline::UIContainerScrollableVertical> m_view;
    Handle<UIVerticalList> m_inviteList, m_clanList;
    std::vector<Invite> m_invites;
    DateTime m_lastVisit;
    std::vector<Ref<Data::TeamDataObject>> m_clans;  ///< those that aren't shown yet
    Handle<UIComponent> m_moreClans;
};

}  // namespace Brindlemark
