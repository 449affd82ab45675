#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UIBackgroundGlow;

/// Brings a component to its place from that far away, in heights of the screen.
void SlideIn(const UIComponent* component, Vector2 from);
/// Grows it to its size as the change says. Before that it can't be seen.
TweenC* PopIn(UIComponent* component, const UIChange& change, const char* sound = nullptr);

/// The buttons of battles that players begin themselves, once they have seen the opponent. One of them leaves
/// the battle.
class UIBattleStart final : public UICanvas {
  public:
    TYPE_NAME(UIBattleStart)
    static constexpr const char *ACTION_START_BATTLE_MANUALLY = "ACTION_START_BATTLE_MANUALLY",
                                *ACTION_EXIT_BATTLE_BEFORE_STARTING = "ACTION_EXIT_BATTLE_BEFORE_STARTING";

    void Construct(UIComponent* parent, bool isBattleEnabled, bool isExitEnabled);
    const UIComponent* BattleButton() const { return m_startBattleButton.Get(); }
    /// Without an army that can fight, the button only says so.
    void SetBattleButtonEnabled(bool enabled);
    /// Of the fight, beside the word. An ad has no text.
    void ShowPrice(const std::string& text, const std::string& icon);
    /// The battle begins: the one goes at once, the other shrinks away.
    void Destroy() override;

  private:
    void CreateExitButton();
    void CreateStartBattleButton();
    void StartBattle();
    void ShowTexts();

    Link<Corbeline::UICButton> m_exitButton{Self()}, m_startBattleButton{Self()};
    Handle<UICanvas> m_texts;
    std::string m_price, m_priceIcon;
    Link<UIBackgroundGlow> m_battleButtonGlow{Self()};
    bool m_isEnabled = false;
};

}  // namespace Brindlemark
