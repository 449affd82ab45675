#pragma once

#include "meta/army/ArmyEditHost.h"
#include "meta/lobby/LobbyHomeState.h"

class EventC;
class UIComponent;

namespace Corbeline {
class ChangeTabEventData;
}

namespace Brindlemark {

class BaseState;
class FlyingResourcesManager;
class UICSidetabHighlighter;
class UIMainMenu;

/// What the lobby shows between battles: the player's army on its field, the camp beside it, and the tabs of
/// all kinds of battles. The open tab runs in it.
class MenuState final : public LobbyHomeState, public ArmyEditHost {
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

    /// The season's button will tell how long the season lasts. It does so once while the program runs.
    static inline bool s_tellsSeasonsEnd = true;

    /// Opens the mode's tab.
    void Construct(const IBmState& shared, BaseState* lobby, GameMode mode);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    void StateDataUpdated() override;

    UIMenuComponents* Components() const override;
    bool IsFieldMoving() const override;
    void EditorOpened() override;
    void EditorClosed() override;

    Ref<BaseState> m_lobby;
    Ref<UIMainMenu> m_menu;

  private:
    void ChangeMainMenuTab(const Any& data);
    BmState* CreateTab(const Corbeline::ChangeTabEventData& change);
    void RollToBattleStarted();
    void TriedToRollInvalidArmy();
    void EnableArmyPresets();
    bool CanTouchArmy() const override;
    void GroupSelected(UnitGroupNode* group) override;
    void TweenInMenuUI();
    void ShowWhatWaits();
    void TellSeasonsEnd();
    static void ExitGame();
    void Unlink() override;

    Ref<FlyingResourcesManager> m_flyingResourcesManager;
    GameMode m_startMode = GameMode::PVP;
    Handle<UICSidetabHighlighter> m_tabLight;  // while the army is edited
    int m_currentTabIndex = SubMenuState::NONE;
    int m_ticksFromStateChange = 0;  // since another tab was opened
};

}  // namespace Brindlemark
