#include "meta/widgets/ArmyInstructionText.h"

#include "battle/field/BrindlemarkLevel.h"
#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Level.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/core/ObservableValue.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using enum RelativeTo;

const char* WhatArmyLacks(const BrindlemarkLevel& army) {
    return army.m_hasHealers ? "army_has_only_healers" : "No active units on the field.";
}

void UIArmyInstructionText::Construct(UIComponent* parent, bool isBesideLevels) {
    UICanvas::Construct(parent);
    m_isBesideLevels = isBesideLevels;
    m_armyPowerText = New<Corbeline::UICTextFitted>(this, "", BMUIConfig::GetArmyPowerErrorFontData());
    m_ground = Add<UITextGround>(m_armyPowerText, {.height = 2 * ParentHeight, .depth = 3});
    m_ground->SetAlpha(0);
    PlaceIt();
}

/// Over the field's upper edge. Groups that show their levels would be hidden there, so while the army is
/// edited, or waits for a battle to begin, it stands below the field, beside the button for that.
void UIArmyInstructionText::PlaceIt() {
    const auto byAspect = [](Vector3 values) {
        return UIManager::ScaleValueByAspectRatioThreeReferencePoints({4.0f / 3, 16.0f / 9, 22.0f / 9},
                                                                      values);
    };
    // Between tablets and phones the elixir that works stands beside it.
    const float room = byAspect({0.5f, 0.5f, 0.3725f}), longest = room * byAspect({0.92f, 0.65f, 0.92f});
    const bool isBelow = m_isPowerShown || m_isBesideLevels;
    // The button is as wide as the screen's height has it, so it takes more of the squarest screens.
    const float left =
        isBelow ? std::max(0.226f, 0.31f / UIManager::ScreenAspectRatio()) : 0.5f - (room + longest) / 2;
    Place({.width = (isBelow ? 0.49f - left : longest) * ParentWidth,
           .height = UIManager::ScaleValueByAspectRatio(0.035f, 0.05f) * ParentHeight,
           .align = {0, isBelow ? 0.02f : byAspect({0.685f, 0.78f, 0.745f})},
           .offset = {left, 0, ParentWidth}});
}

void UIArmyInstructionText::Step() {
    if (m_textCounter > 0) --m_textCounter;
    if (m_textCounter == 0) UpdateArmyPowerText();
    UICanvas::Step();
}

/// One of the player's artifacts fits into a slot that is free.
static bool CanEquipArtifact(const BmState& screen) {
    const ArtifactSlotConfig& slots = *GameConfig::m_artifactSlotConfig;
    for (int slot = 0; slot < std::ssize(slots.artifactSlots); ++slot) {
        if (Data::LevelMeta::GetArtifactInventoryItemBasedOnSlotIndex(screen.m_currentLevelData->artifacts,
                                                                      slot))
            continue;
        for (const auto& [id, artifact] : screen.m_inventory->m_playerArtifactDictionary)
            if (slots.Accepts(slot, *artifact, screen.m_playerData->rank)) return true;
    }
    return false;
}

ArmyPowerTextState UIArmyInstructionText::StateOfArmy() const {
    const Ref<BmState> screen = ScreenOf(*this);
    if (!screen || !screen->m_currentLevel) return m_armyPowerTextState;
    if (Main::m_currentGame->GetActiveStateOfType<KeepsArmyTextEmpty>()) return ArmyPowerTextState::NoText;
    if (Main::m_currentGame->GetActiveStateOfType<AsksForArtifacts>() && CanEquipArtifact(*screen))
        return ArmyPowerTextState::CanEquipArtifact;
    if (!screen->m_currentLevel->m_isValidArmy)
        return screen->m_currentLevel->m_hasHealers ? ArmyPowerTextState::OnlyHealers
                                                    : ArmyPowerTextState::NotValidArmy;
    const bool hasPowerLeft =
        screen->m_levelArmyPower->GetCurrentValue() < screen->GetArmySensitiveMaxPower()->GetCurrentValue();
    return hasPowerLeft && GameManager::m_ftueManager->IsFirstFtueCompleted()
               ? ArmyPowerTextState::ArmyPointsNotSpent
               : ArmyPowerTextState::NoText;
}

void UIArmyInstructionText::UpdateArmyPowerText(bool forced) {
    m_armyPowerTextState = StateOfArmy();
    const bool hasChanged =
        std::exchange(m_previousPowerTextState, m_armyPowerTextState) != m_armyPowerTextState;
    const bool isNews = !std::exchange(m_passesOverLack, false) && hasChanged;
    if (isNews || forced) ShowTextForState(m_armyPowerTextState);
}

void UIArmyInstructionText::PassOverWhatLacks() {
    HideArmyPowerInstructionText();
    m_passesOverLack = true;  // until the next frame, since a screen that is being left still counts
}

void UIArmyInstructionText::ForceArmyPowerState(ArmyPowerTextState state, int ticks) {
    m_armyPowerTextState = m_previousPowerTextState = state;
    m_textCounter = ticks;
    ShowTextForState(state);
}

void UIArmyInstructionText::ShowTextForState(ArmyPowerTextState state, bool withFade) {
    const auto show = [&](const char* text, const FontColors& colors) {
        ShowArmyPowerInstructionText(I18n::Translate(text), colors, withFade);
    };
    switch (state) {
        case ArmyPowerTextState::NoText:
            return HideArmyPowerInstructionText();
        case ArmyPowerTextState::RankUp:
            return show("army_point_acquired", BMUIConfig::ArmyPowerWarningTextFontColor);
        case ArmyPowerTextState::ArmyPointsNotSpent:
            show("Army power not fully used.", BMUIConfig::ArmyPowerErrorTextFontColor);
            if (m_isPowerShown) FadeSoon();
            return;
        case ArmyPowerTextState::NotValidArmy:
        case ArmyPowerTextState::OnlyHealers:
            return show(WhatArmyLacks(*ScreenOf(*this)->m_currentLevel),
                        BMUIConfig::ArmyPowerErrorTextFontColor);
        case ArmyPowerTextState::ArmyIsFull:
            return show("army_is_full", BMUIConfig::ArmyPowerErrorTextFontColor);
        case ArmyPowerTextState::CanEquipArtifact:
            return show("Drag an Artifact to equip it.",
                        BMUIConfig::CanEquipArtifactArmyInformationTextColor);
        case ArmyPowerTextState::TouchedBattleField:
        case ArmyPowerTextState::Paused:
            return;
    }
}

void UIArmyInstructionText::ShowArmyPowerInstructionText(const std::string& text, const FontColors& colors,
                                                         bool withFade) {
    HideArmyPowerInstructionText();  // the text before may be fading
    m_armyPowerText->SetText(text);
    m_armyPowerText->SetFontColors(colors);
    m_armyPowerText->Update();
    // It lies over whatever is on the field.
    m_ground->SetWidth(1.6f * TextMeshS::GetTextSize(m_armyPowerText->m_tmc).x, World);
    m_ground->Update();
    SetAlpha(withFade ? 0 : 1);
    if (!withFade) return;
    TweenC* tween = TweenS::AddFloatTween(m_armyPowerText->m_entity, TweenStyle::Linear, 0, 1, 0.7f, 1,
                                          {this, &UIArmyInstructionText::SetAlpha});
    TweenS::SetRemoveComponentAtFinish(tween, true);
}

void UIArmyInstructionText::FadeSoon() {
    constexpr float kSeconds = 0.5f, kShown = 3;
    TweenC* tween = TweenS::AddFloatTween(m_armyPowerText->m_entity, TweenStyle::Linear, 1, 0, kSeconds,
                                          kShown, {this, &UIArmyInstructionText::SetAlpha});
    TweenS::AddTweenEndEventListener(tween, {this, &UIArmyInstructionText::HideArmyPowerInstructionText});
}

void UIArmyInstructionText::SetPowerShown(bool isShown) {
    m_isPowerShown = isShown;
    PlaceIt();
    Update();
    // It may have faded, and now nothing else tells it.
    if (!isShown && m_armyPowerTextState == ArmyPowerTextState::ArmyPointsNotSpent)
        ShowTextForState(m_armyPowerTextState);
}

void UIArmyInstructionText::SetAlpha(float alpha) {
    constexpr float kGround = 0.85f;  // groups behind it stay visible
    m_armyPowerText->SetAlpha(alpha);
    m_ground->SetAlpha(kGround * alpha);
}

void UIArmyInstructionText::HideArmyPowerInstructionText() {
    TweenS::RemoveAllTweensFromEntity(m_armyPowerText->m_entity);
    m_isBouncing = false;
    m_armyPowerText->SetText("");
    m_ground->SetAlpha(0);
}

void UIArmyInstructionText::BounceArmyPowerInstructionText() {
    if (std::exchange(m_isBouncing, true)) return;
    TransformC* place = m_armyPowerText->m_TC;
    const Vector3 up(0, static_cast<float>(UIManager::ScreenHeight) / 90, 0);
    TweenC* tween = TweenS::AddTransformTween(place, TweenedProperty::Position, TweenStyle::CubicIn,
                                              place->transform->LocalPosition() + up, 0.12f, 0, false);
    TweenS::SetAdditionalTweenProperties(tween, 5, true, TweenStyle::CubicIn);
    TweenS::AddTweenEndEventListener(tween, {this, &UIArmyInstructionText::OnBounced});
}

void UIArmyInstructionText::OnBounced(TweenC* tween) {
    TweenS::RemoveComponent(tween);
    m_isBouncing = false;
}

}  // namespace Brindlemark
