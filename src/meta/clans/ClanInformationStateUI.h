#pragma once

#include <optional>
#include <set>

#include "data/Clan.h"
#include "meta/clans/ClanNotes.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

/// All about a clan: what it says of itself, its facts, and its members in an order that the player chooses.
class ClanInformationStateUI final : public Corbeline::UIContainerScrollableVertical {
  public:
    TYPE_NAME(ClanInformationStateUI)
    using Online = std::set<std::string, std::less<>>;
    using MemberAction = Delegate<void(Data::PlayerProfileData* member)>;

    /// A tap on a member's row calls the action.
    void Construct(UIComponent* container, const std::string& ownPlayerId, MemberAction memberAction);
    /// Takes the buttons away, too.
    void ShowClan(const Data::TeamDataObject& clan);
    /// One beside the other, below what the clan says.
    Corbeline::UICButton* AddClanButton(const std::string& label, Delegate<void()> action,
                                        ButtonColorScheme scheme = ButtonColorScheme::Orange);
    /// In the place of the members.
    void ShowThatItWaits();
    /// Of other clans nobody hears who is online.
    void ShowMembers(const ClanNotes::Members& members, std::optional<Online> online = {});

  private:
    void AddFacts(UIComponent* place, const Data::TeamDataObject& clan);
    void AddScores(UIComponent* place, const Data::TeamDataObject& clan);
    void ChangeOrder();
    void ShowRows();

    std::string m_ownPlayerId;
    Dropped<MemberAction> m_memberAction{Self()};
    Handle<UICanvas> m_header;
    Handle<UIFixedWidthHList> m_buttons;
    Handle<UIVerticalList> m_memberList;
    Handle<Corbeline::UICButton> m_order;
    Dropped<ClanNotes::Members> m_members{Self()};
    std::optional<Online> m_online;
};

}  // namespace Brindlemark
