#pragma once

#include "meta/lobby/LobbyHomeState.h"

namespace Corbeline {
class ChangeTabEventData;
}

namespace Brindlemark {

class BaseState;
class UICSidetabHighlighter;
class UIMainMenu;

/// The screen between battles with a tab for each kind of them, and one for the shop.
class MenuState final : public LobbyHomeState {
  public:
    TYPE_NAME(MenuState)
    /// The tabs, counted from the top. Where there is no saga, the later ones move up.
    struct SubMenuState {
        static constexpr int NONE = -1, BATTLE = 0;
        static inline int SAGA = 1, EVENT = 2, RAID = 3, SHOP = 4;
        static void Init(bool sagaEnabled);
        /// Where the mode's battles begin.
        static int Of(GameMode mode);
    };

    /// Opens the mode's tab.
    void Construct(const IBmState& shared, BaseState* lobby, GameMode mode);
    void Execute() override;
    void Exit() override;

    UIMenuComponents* Components() const override;
    UIComponent* View() const override;
    void EditorOpened() override;
    void EditorClosed() override;

    Link<UIMainMenu> m_menu{Self()};

  private:
    void CreateView() override;
    void SlideViewIn() override;
    void ChangeMainMenuTab(const Any& data);
    LobbyScreen* CreateTab(const Corbeline::ChangeTabEventData& change);

    GameMode m_startMode = GameMode::PVP;
    Handle<UICSidetabHighlighter> m_tabLight;  // while the army is edited
    int m_currentTabIndex = SubMenuState::NONE;
};

}  // namespace Brindlemark
