#include "meta/battle/AbilityButton.h"

#include <algorithm>
#include <cmath>

#include "base/VisualRandom.h"
#include "battle/abilities/BattleAbility.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Abilities.h"
#include "data/Match.h"
#include "framework/CameraS.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "meta/battle/AbilityManager.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIBattleState.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

constexpr float kHomeSize = 0.95f;

/// The share of the way that is left after a frame.
void Approach(float& value, float target, float share) {
    value += (target - value) * share;
}

float ShareOfFrame(float speed) {
    return std::clamp(Main::m_gameDeltaTime * speed, 0.0f, 1.0f);
}

void PlaySoftly(std::string_view sound) {
    SoundManager::PlaySingleShot(sound, CameraS::m_mainCamera->Owner()->Position(), 0.8f);
}

float Height(float share) {
    return share * static_cast<float>(UIManager::ScreenHeight);
}

}  // namespace

void UICAbilityButton::Construct(UIComponent* parent, AbilityManager* manager,
                                 const Data::BattleAbilityDataObject* data) {
    UICanvas::Construct(parent, true, "Ability " + data->abilityType);
    m_stopsTouches = true;
    m_abilityManager = manager;
    m_baData = data;
    m_abilityMetricData = New<Data::AbilityMetricData>();
    m_abilityMetricData->abilityId = data->abilityType;
    m_currentCooldown = data->startsReady ? 0 : data->coolDown;
    m_battleAbility = BattleAbility::Make(*data, manager->m_battleState->GetPlayerRank(), m_TC);
    if (m_battleAbility) m_battleAbility->m_ended = {this, [this] { m_stays = 0; }};
    CreateUI();
}

void UICAbilityButton::CreateUI() {
    m_glow = Add<UICSpriteFitted>(this, {.width = 1 * OwnHeight, .height = 1 * ParentHeight, .depth = 2},
                                  SpriteS::GetFrame("quest_reward_glow"));
    TransformS::Rotate(m_glow->m_TC, {0, 0, VisualRandom().Range(0.0f, 360.0f)});
    TransformS::SetScale(m_glow->m_TC, Vector3(m_glowSize));
    Add<UICSpriteFitted>(this,
                         {.width = 1 * OwnHeight,
                          .height = 1.2 * ParentHeight,
                          .offset = {0, -0.05, ParentHeight},
                          .depth = 1},
                         SpriteS::GetFrame("unit_lvl_ultra"));
    m_abilityIcon = Add<UICSpriteFitted>(this, {.width = 1 * OwnHeight, .height = 0.9 * ParentHeight},
                                         SpriteS::GetFrame(m_baData->iconName));
    m_abilityIcon->SetOverrideShader(
        ResourceManager::GetShader(BM_RESOURCE::BrindlemarkRadialCooldownIndicator_Shader));
    WriteBoundsOfFrame(m_abilityIcon);
    ShowProgress();
    if (IsLocked()) return ShowLock();

    const FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    m_cooldownText = Add<UICTextFitted>(this, {.height = 0.6 * ParentHeight, .depth = -3}, "", font);
    if (m_baData->hasUseCount) {
        m_usesText =
            Add<UICTextFitted>(this, {.height = 0.3 * ParentHeight, .align = {0, 0}, .depth = -4}, "", font);
        ShowUsesLeft();
    }
    if (!m_baData->hasManaCost) return;
    auto* cost = Add<UICanvas>(this, {.width = 1 * OwnHeight,
                                      .height = 0.5 * ParentHeight,
                                      .align = {1, 1},
                                      .offset = {0.05, 0.05, ParentHeight},
                                      .depth = -4});
    m_manaIcon = New<UICSpriteFitted>(cost, SpriteS::GetFrame("abilities_mana_manacost"));
    m_manaText = Add<UICTextFitted>(cost, {.height = 0.55 * ParentHeight, .depth = -2},
                                    std::to_string(ManaCost()), font);
    ShowManaCost();
}

void UICAbilityButton::DestroyNow(bool removeFromManager) {
    End();
    if (m_battleAbility) m_battleAbility->Destroy();
    UICanvas::DestroyNow(removeFromManager);
}

// --- When it can be used

int UICAbilityButton::ManaCost() const {
    return m_baData->manaCost + m_baData->manaCostInc * m_abilityMetricData->useCount;
}

bool UICAbilityButton::IsManaShort() const {
    return m_baData->hasManaCost && m_abilityManager->GetPlayerCurrentMana() < ManaCost();
}

bool UICAbilityButton::IsLocked() const {
    return m_abilityManager->m_battleState->GetPlayerRank() < m_baData->unlockRank;
}

bool UICAbilityButton::IsUsedUp() const {
    return m_baData->hasUseCount && m_abilityMetricData->useCount >= m_baData->useCount;
}

void UICAbilityButton::ShowLock() {
    Add<UICSpriteFitted>(this,
                         {.width = 1 * OwnHeight,
                          .height = 0.55 * ParentHeight,
                          .offset = {0, 0.12, ParentHeight},
                          .depth = -2},
                         SpriteS::GetFrame("lock"));
    Add<UICTextFitted>(
        this, {.height = 0.25 * ParentHeight, .offset = {0, -0.2, ParentHeight}, .depth = -3},
        I18n::Translate("rank_requirement_rank_only", {" " + std::to_string(m_baData->unlockRank)}),
        BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UICAbilityButton::ShowUsesLeft() {
    if (!m_usesText) return;
    m_usesText->SetText(std::to_string(m_baData->useCount - m_abilityMetricData->useCount));
    m_usesText->SetFontColors(BMUIConfig::GetUpgradeCostFontData(!IsUsedUp()).colors);
    m_usesText->Update();
}

bool UICAbilityButton::CanBeCast() const {
    return !m_hasEnded && m_battleAbility && !IsManaShort() && !IsUsedUp() && !IsLocked();
}

bool UICAbilityButton::HasSharedCooldown() const {
    return m_baData->sharedCooldown;
}

void UICAbilityButton::StartActivateAbility() {
    m_isActive = CanBeCast();
}

void UICAbilityButton::UpdateValuesOtherwise() {
    ShowManaCost();
    ShowUsesLeft();
    const bool wasActive = std::exchange(m_isActive, CanBeCast());
    if (m_isActive || !wasActive) return;
    m_readyToUse = false;
    ShowCooldown();
    SetProgress(0);
}

void UICAbilityButton::SetProgress(float progress) {
    m_abilityIcon->m_overrideMaterial->m_properties.SetFloat(
        "_Progress", IsManaShort() || IsUsedUp() || IsLocked() ? 0 : progress);
}

void UICAbilityButton::ShowProgress() {
    SetProgress(1 - std::max(m_currentCooldown, 0.0f) / m_baData->coolDown);
}

void UICAbilityButton::ShowManaCost() {
    if (!m_manaText) return;
    ShowProgress();
    m_manaText->SetText(std::to_string(ManaCost()));
    m_manaText->SetFontColors(BMUIConfig::GetUpgradeCostFontData(!IsManaShort()).colors);
    m_manaText->Update();
    ShowAs(m_manaIcon, IsManaShort() ? PictureLook::Grey : PictureLook::Plain);
}

void UICAbilityButton::ShowCooldown() {
    const int seconds = m_isActive ? static_cast<int>(std::ceil(std::max(m_currentCooldown, 0.0f))) : 0;
    if (std::exchange(m_cooldownShown, seconds) == seconds) return;
    m_cooldownText->SetText(seconds > 0 ? std::to_string(seconds) : "");
    m_cooldownText->Update();
}

void UICAbilityButton::ResetCooldown() {
    m_currentCooldown = m_baData->coolDown;
    m_readyToUse = false;
    ShowCooldown();
}

void UICAbilityButton::UpdateCooldown() {
    if (m_readyToUse) return;
    m_currentCooldown -= Main::m_gameDeltaTime;
    ShowCooldown();
    ShowProgress();
    if (m_currentCooldown >= 0) return;
    m_readyToUse = true;
    m_glowSpeed = 15;
    PlaySoftly("/PremiumRewardsReveal");
}

void UICAbilityButton::UpdateGlow() {
    constexpr float kIdle = 0.35f, kReady = 1.65f, kTurn = 1.5f, kBreath = 0.125f;
    Approach(m_glowSpeed, kTurn, ShareOfFrame(3.5f));
    Approach(m_glowSize, m_readyToUse ? kReady : kIdle, ShareOfFrame(15));
    const auto time = static_cast<float>(Main::m_gameplayTimeSinceAppStart);
    TransformS::Rotate(m_glow->m_TC, {0, 0, m_glowSpeed});
    TransformS::SetScale(m_glow->m_TC, Vector3(m_glowSize + kBreath * std::cos(2.5f * time)));

    constexpr float kPulse = 0.08f;
    Approach(m_pulse, m_began ? kPulse : 0, ShareOfFrame(15));
    TransformS::SetScale(m_abilityIcon->m_TC, Vector3(1 + m_pulse * (0.5f * std::sin(20 * time) + 0.5f)));
}

void UICAbilityButton::Step() {
    UICanvas::Step();
    if (IsRetired() || m_abilityManager->m_battleState->m_paused) return;
    if (m_isActive) UpdateCooldown();
    UpdateGlow();
    if (m_battleAbility) m_battleAbility->Update();
    if (m_began) m_abilityManager->m_battleState->ApplyDragAbilitySlow();
    UpdateDrag();
    UpdateCircle();
}

bool UICAbilityButton::ApplyAbility() {
    if (!m_isActive || !m_readyToUse || !m_battleAbility) return false;
    SoundManager::PlayUISound("/UIAbilityActivate");
    m_battleAbility->TakeEffect();
    const int cost = m_baData->hasManaCost ? ManaCost() : 0;
    ++m_abilityMetricData->useCount;
    m_abilityMetricData->manaUsed += cost;
    ResetCooldown();
    if (m_baData->sharedCooldown) m_abilityManager->ResetAllSharedCooldowns();
    m_abilityManager->ChangePlayerMana(-cost);
    return true;
}

void UICAbilityButton::End() {
    m_hasEnded = true;
    m_isActive = m_readyToUse = false;
    if (m_began) Cancel();
    EndDrag();
    RemoveCancelButton();
    m_circleSize = m_markerSize = m_stays = 0;
    if (!m_battleAbility) return;
    m_battleAbility->ShowCircle(m_target, 0);
    m_battleAbility->ShowMarker(0);
}

// --- The drag

void UICAbilityButton::TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                    const std::vector<Ref<QLTouch>>& touches) {
    UICanvas::TouchHandler(area, phase, isSecondary, touches);
    if (isSecondary || touches.empty() || m_touchesDisabled || m_hasEnded) return;
    const QLTouch& touch = *touches.front();
    using enum TouchAreaPhase;
    if (static_cast<UseTypes>(m_baData->useType) == UseTypes::NonTargetable) {
        if (phase == ReleaseIn && !touch.m_cancelled) ApplyAbility();
        return;
    }
    if (phase == Began && m_readyToUse) return BeginDrag(touch);
    if (!m_began) return;
    m_finger = touch.m_currentPosition;
    if (phase == DragStart) {
        m_aims = true;
        SoundManager::PlayUISound("/UIAbilityDragStart");
    } else if (phase == ReleaseOut && m_aims && !touch.m_cancelled) {
        Drop();
    } else if (phase == RollIn || phase == ReleaseIn || phase == ReleaseOut) {
        if (phase != RollIn && !m_aims && !touch.m_cancelled) SayHow();
        Cancel();
    }
}

void UICAbilityButton::BeginDrag(const QLTouch& touch) {
    EndDrag();
    m_began = true;
    m_finger = touch.m_currentPosition;
    m_abilitySprite =
        Add<UICSpriteFitted>(this, {.width = 1 * OwnHeight, .height = 1 * ParentHeight, .depth = -30},
                             SpriteS::GetFrame(m_baData->iconName));
    m_abilitySprite->SetRogue();
    m_abilitySprite->Update();
    m_spritePlace = m_TC->transform->Position();
    m_spriteLift = 0;
    m_spriteSize = kHomeSize;
    m_circleSize = m_markerSize = m_stays = 0;
    SetProgress(0);
    m_abilityManager->SetTouchesOfOthers(this, false);
}

/// To those who only tap it.
void UICAbilityButton::SayHow() {
    if (UIForegroundText* text = UIForegroundText::m_foregroundTextCamera)
        text->AddMessage(I18n::Translate("Drag it onto the battlefield."), 0.7f, 0.5f, {0.76f, 0.5f}, 0.36f);
}

/// The icon flies home.
void UICAbilityButton::Cancel() {
    m_began = m_aims = false;
    m_fliesHome = true;
    m_abilityManager->SetTouchesOfOthers(this, true);
}

void UICAbilityButton::Drop() {
    // A finger that is flicked is further on than the circle.
    m_target = UIBattleState::TouchPosToBattlefieldGroundPos(m_finger);
    m_battleAbility->ShowCircle(m_target, m_circleSize);
    const bool isCast = ApplyAbility();
    Cancel();
    if (!isCast) return;
    EndDrag();
    m_stays = m_baData->targetingShowTime;
    if (static_cast<UseTypes>(m_baData->useType) == UseTypes::Command) CreateCancelButton();
}

/// Over the marker on the field: a tap there calls the army back.
void UICAbilityButton::CreateCancelButton() {
    RemoveCancelButton();
    m_cancelButton = Add<UICanvas>(this, {.depth = -40}, true, "Cancel " + m_baData->abilityType);
    m_cancelButton->SetRogue();
    m_cancelButton->m_stopsTouches = true;
    m_cancelButton->SetHitAction({this, [this] {
                                      m_battleAbility->RemoveEffect();
                                      m_stays = 0;
                                  }});
    m_cancelButton->Update();
    TransformS::SetGlobalPosition(
        m_cancelButton->m_TC,
        UIBattleState::BattleFieldPosToScreenUIPos(m_target, m_cancelButton->m_TC->transform->Position().z) +
            Vector3(0, Height(0.055f), 0));
}

void UICAbilityButton::RemoveCancelButton() {
    if (m_cancelButton) m_cancelButton->DestroyNow();
    m_cancelButton = nullptr;
}

void UICAbilityButton::EndDrag() {
    m_fliesHome = false;
    if (m_abilitySprite) m_abilitySprite->DestroyNow();
    m_abilitySprite = nullptr;
}

void UICAbilityButton::UpdateDrag() {
    constexpr float kBegan = 0.75f, kOnField = 0.55f, kSizeShare = 0.12f, kPlaceShare = 0.25f;
    if (!m_abilitySprite) return;
    const Vector2 half = Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight) / 2.0f;
    const Vector2 target = m_fliesHome ? Vector2(m_TC->transform->Position()) : m_finger - half;
    m_spritePlace += (target - m_spritePlace) * kPlaceShare;
    Approach(m_spriteLift, m_fliesHome ? 0 : Height(m_aims ? 0.15f : 0.03f), kPlaceShare);
    Approach(m_spriteSize, m_fliesHome ? kHomeSize : m_aims ? kOnField : kBegan, kSizeShare);
    const float depth = m_abilitySprite->m_TC->transform->Position().z;
    TransformS::SetGlobalPosition(m_abilitySprite->m_TC,
                                  Vector3(m_spritePlace + Vector2(0, m_spriteLift), depth));
    TransformS::SetScale(m_abilitySprite->m_TC, Vector3(m_spriteSize));
    if (!m_fliesHome || m_spriteSize < kHomeSize * kHomeSize) return;
    EndDrag();
    SetProgress(1);
    PlaySoftly("/UIDropUnit");
}

void UICAbilityButton::UpdateCircle() {
    constexpr float kGrow = 0.12f, kShrink = 0.24f, kMarker = 0.36f;
    if (!m_battleAbility || static_cast<UseTypes>(m_baData->useType) == UseTypes::NonTargetable) return;
    if (m_aims) m_target = UIBattleState::TouchPosToBattlefieldGroundPos(m_finger);
    if (m_stays > 0) m_stays -= Main::m_gameDeltaTime;
    const bool stays = m_stays > 0;
    if (m_aims || stays) {
        Approach(m_circleSize, m_baData->targetingSize, kGrow);
    } else {
        Approach(m_circleSize, 0, kShrink);
    }
    if (!stays) RemoveCancelButton();
    Approach(m_markerSize, stays ? 1 : 0, kMarker);
    m_battleAbility->ShowCircle(m_target, m_circleSize);
    m_battleAbility->ShowMarker(m_markerSize);
}

}  // namespace Brindlemark
