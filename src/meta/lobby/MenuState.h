#pragma once

#include "meta/army/ArmyFieldState.h"

class EventC;
class UIComponent;

namespace Corbeline {
class UINoticePopup;
}

namespace Brindlemark {

class BaseState;
class FlyingResourcesManager;
class UIMainMenu;

/// What the lobby shows between battles: the player's army on its field, the camp beside it, and the tabs of
/// all kinds of battles. The open tab runs in it.
class MenuState final : public ArmyFieldState {
  public:
    TYPE_NAME(MenuState)
    /// The tabs, counted from the top. Where there is no saga, the later ones move up.
    struct SubMenuState {
        static constexpr int NONE = -1, BATTLE = 0;
        static inline int SAGA = 1, EVENT = 2, RAID = 3, SHOP = 4;
        static void Init(bool sagaEnabled);
    };

    void Construct(const IBmState& shared, BaseState* lobby);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    void StateDataUpdated() override;

    /// A touch of the army leads to its editor. Until there is one, the army can't be touched here.
    static inline bool m_hasArmyEditor = false;

    /// The game has to start anew. The player is told first.
    bool shouldRelogin = false;
    Ref<BaseState> m_lobby;
    Ref<UIMainMenu> m_menu;

  private:
    void ChangeMainMenuTab(EventC*, const Any& data);
    BmState* CreateTab(int tab, UIComponent* container);
    void RollToBattleStarted();
    void TriedToRollInvalidArmy();
    void EnableArmyPresets();
    void OpenReloginDialogue();
    bool CanTouchArmy() const override;
    void GroupSelected(UnitGroupNode* group) override;
    void TweenInMenuUI();
    /// What the battle has brought flies to the resource bar.
    void VisualizeResourceChangesAfterBattling();
    static void ExitGame();
    void Unlink() override;

    Ref<FlyingResourcesManager> m_flyingResourcesManager;
    int m_currentTabIndex = SubMenuState::NONE;
    int m_ticksFromStateChange = 0;  // since another tab was opened
    Handle<Corbeline::UINoticePopup> m_reloginUI;
};

}  // namespace Brindlemark
