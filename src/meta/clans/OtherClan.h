#pragma once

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

  private:
    void ShowClan(Data::TeamDataObject* clan);
    void ShowJoinButton();
    void LoadClan();
    void LoadMembers();
    void Join();
    void Apply();
    void Report();
    void Unlink() override;

    Ref<Data::TeamDataObject> m_clan;
    Handle<ClanInformationStateUI> m_view;
    Handle<Corbeline::UICButton> m_joinButton;
    bool m_hasAskedForMembers = false;  ///< once for each opening, unless they aren't known
};

}  // namespace Brindlemark
