#pragma once

#include "meta/raids/RaidKind.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class HideableUIElement;

/// The tier in which the player is right now, at the side of the lobby. It leads to the boards.
class UIRaidRewardsButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIRaidRewardsButton)
    void Construct(UIComponent* parent, const RaidKind& kind, Data::PlayerData* player, const char* action);
    /// After the player's record has changed.
    void Refresh();
    // It slides out at its edge, and back.
    void ShowButton(bool tween);
    void HideButton(bool tween);

  protected:
    void Layout() override;

  private:
    const RaidKind* m_kind = nullptr;
    Link<Data::PlayerData> m_player{Self()};
    int m_tier = 0, m_position = -1, m_stars = -1;  ///< as shown
    Link<HideableUIElement> m_hider{Self()};
};

/// Buttons for the two boards of the world's raid, one below the other.
class UIRaidBoardTabs final : public UICanvas {
  public:
    TYPE_NAME(UIRaidBoardTabs)
    void Construct(UIComponent* parent, const RaidKind& kind, Delegate<void(Data::RaidBoard)> chosen);
    void Choose(Data::RaidBoard board);

  private:
    Dropped<Delegate<void(Data::RaidBoard)>> m_chosen{Self()};
    std::optional<Data::RaidBoard> m_open;
    Dropped<std::vector<Handle<Corbeline::UICButton>>> m_buttons{Self()};
};

/// What the chest of each tier holds.
class UIRaidRewards final : public UIFramedPopup {
  public:
    TYPE_NAME(UIRaidRewards)
    /// Begins at the tier, counted from 1.
    void Construct(State* screen, const RaidKind& kind, Data::RaidState* raid, int tier = 1);

  private:
    void ShowBoard(Data::RaidBoard board);
    UIComponent* AddTier(UIComponent* list, const Data::RaidRewardTier& tier, const std::string& chest);

    const RaidKind* m_kind = nullptr;
    Link<Data::RaidState> m_raid{Self()};
    int m_tier = 1;
    bool m_areNew = false;
    Handle<UIRaidBoardTabs> m_tabs;
};

}  // namespace Brindlemark
