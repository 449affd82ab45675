#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UIBackgroundGlow;

/// Brings a component to its place from that far away, in heights of the screen.
void SlideIn(const UIComponent* component, Vector2 from);

/// The buttons of battles that players begin themselves, once they have seen the opponent. One of them leaves
/// the battle.
class UIBattleStart final : public UICanvas {
  public:
    TYPE_NAME(UIBattleStart)
    static constexpr const char *ACTION_START_BATTLE_MANUALLY = "ACTION_START_BATTLE_MANUALLY",
                                *ACTION_EXIT_BATTLE_BEFORE_STARTING = "ACTION_EXIT_BATTLE_BEFORE_STARTING";

    void Construct(UIComponent* parent, bool isBattleEnabled, bool isExitEnabled);
    /// Without an army that can fight, the button only says so.
    void SetBattleButtonEnabled(bool enabled);
    /// The battle begins: the one goes at once, the other shrinks away.
    void Destroy() override;

  private:
    void CreateExitButton();
    void CreateStartBattleButton();
    void StartBattle();
    void Unlink() override;

    Ref<Corbeline::UICButton> m_exitButton, m_startBattleButton;
    Ref<Corbeline::UICTextFitted> m_battleText;
    Ref<UIBackgroundGlow> m_battleButtonGlow;
    bool m_isEnabled = false;
};

}  // namespace Brindlemark
