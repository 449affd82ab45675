#pragma once

#include "data/ClanRules.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class BmState;
class ClanInformationStateUI;

namespace Data {
class TeamDataObject;
}

/// A clan that the player looks at from outside, and can join.
class OtherClanPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(OtherClanPopup)
    void Construct(BmState* screen, Data::TeamDataObject* clan);
    void Step() override;

  private:
    void ShowClan(Data::TeamDataObject* clan);
    void ShowHeader();
    void ShowJoinButton();
    Data::Newcomer Player() const;
    void LoadClan();
    void LoadMembers();
    void Join();
    void Apply();
    void Report();

    Link<Data::TeamDataObject> m_clan{Self()};
    Handle<ClanInformationStateUI> m_view;
    Handle<Corbeline::UICButton> m_joinButton;
    Data::Newcomer m_shownFor;          ///< as the button has it
    bool m_hasAskedForMembers = false;  ///< once for each opening, unless they aren't known
};

}  // namespace Brindlemark
