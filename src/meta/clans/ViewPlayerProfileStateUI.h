#pragma once

#include "data/Player.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// Who a player is, what they have reached in battles, and how much they have given. What can be done about
/// them has its places between that.
class ViewPlayerProfileStateUI final : public UIFixedHeightVList {
  public:
    TYPE_NAME(ViewPlayerProfileStateUI)
    /// The player's own profile follows what they change about themselves.
    void Construct(UIComponent* parent, Data::PlayerProfileData* profile, Data::PlayerData* self,
                   bool isClanMate);

    /// Beside the player's banner.
    Handle<UICanvas> m_besideBanner;
    /// For buttons; only clan mates have it.
    Handle<UIFixedWidthHList> m_clanActionButtonsArea;
    /// For their clan, or the way into one. The player's own profile has none without a clan.
    Handle<UICanvas> m_clanInformationArea;

  private:
    void AddBattles(const Data::PlayerProfileData& profile);
    void AddDonations(const Data::PlayerProfileData& profile);
};

}  // namespace Brindlemark
