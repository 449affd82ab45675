#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class BrindlemarkLevel;
class UITextGround;

/// The last two leave the text as it is.
enum class ArmyPowerTextState {
    NoText,
    RankUp,
    ArmyPointsNotSpent,
    NotValidArmy,
    OnlyHealers,
    ArmyIsFull,
    CanEquipArtifact,
    TouchedBattleField,
    Paused
};

// Screens over the field change what is said there by deriving from one of these.
class AsksForArtifacts {};    ///< as long as a slot is free that one would fit into
class KeepsArmyTextEmpty {};  ///< whatever the army lacks

/// What an army lacks that can't fight.
const char* WhatArmyLacks(const BrindlemarkLevel& army);

/// Tells the player what the army lacks. It looks at the army of its screen in each frame.
class UIArmyInstructionText final : public UICanvas {
  public:
    TYPE_NAME(UIArmyInstructionText)
    void Construct(UIComponent* parent, bool isBesideLevels = false);

    /// Shows what the army lacks, if that has changed or `forced` is set.
    void UpdateArmyPowerText(bool forced = false);
    /// Only what changes from now on is told.
    void PassOverWhatLacks();
    /// The army counts again after so many frames.
    void ForceArmyPowerState(ArmyPowerTextState state, int ticks);
    void ShowTextForState(ArmyPowerTextState state, bool withFade = false);
    void ShowArmyPowerInstructionText(const std::string& text, const FontColors& colors, bool withFade);
    void HideArmyPowerInstructionText();
    /// The player tried to begin a battle with this army.
    void BounceArmyPowerInstructionText();
    void Step() override;
    /// Where the army's power is shown all the time, what is left of it is told for a moment only.
    void SetPowerShown(bool isShown);

    ArmyPowerTextState m_armyPowerTextState = ArmyPowerTextState::NoText;

  private:
    void PlaceIt();
    void FadeSoon();
    ArmyPowerTextState StateOfArmy() const;
    void SetAlpha(float alpha);
    void OnBounced(TweenC* tween);

    ArmyPowerTextState m_previousPowerTextState = ArmyPowerTextState::NoText;
    Link<Corbeline::UICTextFitted> m_armyPowerText{Self()};
    Handle<UITextGround> m_ground;
    bool m_isBesideLevels = false;
    bool m_isPowerShown = false;
    bool m_isBouncing = false;
    bool m_passesOverLack = false;
    int m_textCounter = 0;
};

}  // namespace Brindlemark
