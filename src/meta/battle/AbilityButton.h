#pragma once

#include "ui/widgets/UICanvas.h"

namespace Corbeline {
class UICSpriteFitted;
class UICTextFitted;
}  // namespace Corbeline

namespace Brindlemark {

class AbilityManager;
class BattleAbility;

namespace Data {
class AbilityMetricData;
class BattleAbilityDataObject;
}  // namespace Data

/// Casts one of the player's abilities: with a tap, or dragged onto the battlefield, which slows down
/// meanwhile. Who lets go on the button, or whose touch is taken away, casts nothing.
class UICAbilityButton final : public UICanvas {
  public:
    TYPE_NAME(UICAbilityButton)
    enum class UseTypes { NonTargetable, Targetable, Command };

    void Construct(UIComponent* parent, AbilityManager* manager, const Data::BattleAbilityDataObject* data);
    void Step() override;
    void TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                      const std::vector<Ref<QLTouch>>& touches) override;
    void DestroyNow(bool removeFromManager = true) override;

    void StartActivateAbility();
    /// At the place that the circle shows. Nothing happens unless it is ready.
    bool ApplyAbility();
    void ResetCooldown();
    /// The player's mana has changed.
    void UpdateValuesOtherwise();
    /// The same before the fight.
    void ShowManaCost();
    bool HasSharedCooldown() const;
    /// A finger has taken it, to drag it onto the field.
    bool IsHeld() const { return m_began; }
    /// The fight is over.
    void End();

    bool m_readyToUse = false;
    bool m_touchesDisabled = false;  ///< another one is dragged
    Ref<Data::AbilityMetricData> m_abilityMetricData;

  private:
    void CreateUI();
    void SetProgress(float progress);
    void ShowProgress();
    void ShowCooldown();
    int ManaCost() const;
    bool IsManaShort() const;
    // None of today's abilities has to be unlocked or can only be used so many times; later ones may.
    bool IsLocked() const;
    bool IsUsedUp() const;
    void ShowLock();
    void ShowUsesLeft();
    bool CanBeCast() const;
    void UpdateCooldown();
    void UpdateGlow();

    // --- The drag.
    void BeginDrag(const QLTouch& touch);
    void EndDrag();
    void SayHow();
    void Cancel();
    void Drop();
    void CreateCancelButton();
    void RemoveCancelButton();
    void UpdateDrag();
    void UpdateCircle();

    Link<AbilityManager> m_abilityManager{Self()};
    Link<const Data::BattleAbilityDataObject> m_baData{Self()};
    Link<BattleAbility> m_battleAbility{Self()};
    Handle<Corbeline::UICSpriteFitted> m_abilityIcon, m_glow, m_manaIcon;
    Handle<Corbeline::UICTextFitted> m_cooldownText, m_manaText, m_usesText;

    bool m_isActive = false, m_hasEnded = false;
    float m_currentCooldown = 0;
    int m_cooldownShown = 0;
    float m_glowSize = 0, m_glowSpeed = 0, m_pulse = 0;

    /// The icon under the finger, or on its way home.
    Handle<Corbeline::UICSpriteFitted> m_abilitySprite;
    bool m_began = false, m_aims = false, m_fliesHome = false;
    Vector2 m_finger{0}, m_spritePlace{0};
    float m_spriteLift = 0, m_spriteSize = 0;
    Vector3 m_target{0};
    float m_circleSize = 0, m_markerSize = 0;
    Handle<UICanvas> m_cancelButton;
    float m_stays = 0;  // seconds for which the circle stays where it was dropped
};

}  // namespace Brindlemark
