#include "meta/battle/UIBattleStart.h"

#include "battle/field/BrindlemarkLevel.h"
#include "common/Actions.h"
#include "common/BmState.h"
#include "common/State.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UIBackgroundShadow.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;

void SlideIn(const UIComponent* component, Vector2 from) {
    constexpr float kDuration = 0.4f;
    const Vector3 place = component->m_TC->transform->LocalPosition();
    const Vector3 start = place + Vector3(from * static_cast<float>(UIManager::ScreenHeight), 0);
    TweenS::AddTransformTween(component->m_TC, TweenedProperty::Position, TweenStyle::ExpoOut, start, place,
                              kDuration, 0, true);
}

TweenC* PopIn(UIComponent* component, const UIChange& change, const char* sound) {
    TweenC* tween = component->ScaleTo(change);
    TransformS::SetScale(component->m_TC, 0);
    if (sound)
        TweenS::AddTweenStartEventListener(
            tween, {component, [sound](TweenC*) { SoundManager::PlayUISound(sound); }});
    return tween;
}

void UIBattleStart::Construct(UIComponent* parent, bool isBattleEnabled, bool isExitEnabled) {
    UICanvas::Construct(parent);
    CreateStartBattleButton();
    SetBattleButtonEnabled(isBattleEnabled);
    if (isExitEnabled) CreateExitButton();
    Update();
    SlideIn(m_startBattleButton, {0, -0.25f});
    if (m_exitButton) SlideIn(m_exitButton, {-0.25f, 0});
}

void UIBattleStart::CreateExitButton() {
    const double size = UIManager::ScaleValueByAspectRatio(0.07f, 0.09f),
                 inwards = UIManager::XOffSetWithoutNotch();
    m_exitButton = Add<UICButton>(this,
                                  {.width = size * ScreenShortest,
                                   .height = size * ScreenShortest,
                                   .align = {0, 1},
                                   .offset = {inwards, -inwards, ScreenShortest}},
                                  ACTION_EXIT_BATTLE_BEFORE_STARTING);
    m_exitButton->SetIcon("army_editor_button_exit_icon");
    New<UIBackgroundShadow>(m_exitButton);
    GetState()->AddKeyToAction(ACTION_EXIT_BATTLE_BEFORE_STARTING, Actions::BACK);
}

void UIBattleStart::CreateStartBattleButton() {
    const double height = UIManager::ScaleValueByAspectRatio(0.12f, 0.14f);
    m_startBattleButton = Add<UICButton>(this,
                                         {.width = 4.5 * OwnHeight,
                                          .height = height * ScreenShortest,
                                          .margins = {0.1, OwnHeight},
                                          .align = {.y = 0},
                                          .offset = {0.25 * ScreenWidth, 0.2 * OwnHeight},
                                          .depth = -10},
                                         Delegate<void()>(this, &UIBattleStart::StartBattle));
    m_startBattleButton->RemoveDrawHandler();
    EntityManager::AddTagForEntity(m_startBattleButton->m_entity, "Start battle");
    New<ThreePieceHorizontalSprite>(m_startBattleButton,
                                    StripPictures::Of("saga_battle_button", DrawnEnd::Right));
    Add<UICSpriteFitted>(m_startBattleButton,
                         {.width = 3 * ParentHeight,
                          .height = 0.75 * ParentHeight,
                          .offset = {0, 0.72, ParentHeight},
                          .depth = -2},
                         SpriteS::GetFrame("saga_battle_button_crown"));
    New<UIBackgroundShadow>(m_startBattleButton, 1.15f, 0.4f, 3.0f, 0.5f);
}

void UIBattleStart::SetBattleButtonEnabled(bool enabled) {
    constexpr float kIn = 1.75f, kOut = 0.7f, kCycle = 2.5f;
    if (m_texts && enabled == m_isEnabled) return;
    m_isEnabled = enabled;
    m_startBattleButton->m_touchTweeningComponent = enabled ? m_startBattleButton.Get() : nullptr;
    ShowTexts();
    if (!enabled) {
        if (m_battleButtonGlow) m_battleButtonGlow->TweenGlowOut(kOut, 0);
    } else if (m_battleButtonGlow) {
        m_battleButtonGlow->TweenGlowIn(kIn, 0);
    } else {
        m_battleButtonGlow = New<UIBackgroundGlow>(
            m_startBattleButton, UIBackgroundGlow::Colors{{1, 0.973f, 0.659f, 1}, {1, 0.945f, 0.149f, 0}},
            UIBackgroundGlow::Form{
                .size = 1.15f, .cornerSize = 0.4f, .cornerVertCount = 4, .drawInnerMesh = false},
            true, kCycle);
        m_battleButtonGlow->StartGlowEffect({{1, 0.973f, 0.659f, 0.5f}, {1, 0.604f, 0.149f, 0}}, kCycle);
    }
}

void UIBattleStart::ShowPrice(const std::string& text, const std::string& icon) {
    m_price = text;
    m_priceIcon = icon;
    m_startBattleButton->Place({.width = 5.2 * OwnHeight});
    m_startBattleButton->Update();
    m_startBattleButton->SetNeedsPause(icon == "resource_diamond" ? NeedsPause::Always
                                                                  : NeedsPause::AfterEnds);
    ShowTexts();
}

void UIBattleStart::ShowTexts() {
    if (m_texts) m_texts->DestroyNow();
    m_texts = Add<UICanvas>(m_startBattleButton, {.depth = -3});
    const FontData font = m_isEnabled ? BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow()
                                      : BMUIConfig::GetCustomFontDataWithOutline("b9bab2");
    const bool isFree = m_priceIcon.empty();
    Add<UICTextFitted>(m_texts,
                       {.width = (isFree ? 1 : 0.45) * ParentWidth,
                        .height = 0.6 * ParentHeight,
                        .offset = {isFree ? 0 : -0.6, 0, ParentHeight}},
                       I18n::Translate("Battle"), font);
    if (!isFree) {
        Add<UICTextFitted>(
            m_texts,
            {.width = 0.9 * ParentHeight, .height = 0.55 * ParentHeight, .offset = {0.95, 0, ParentHeight}},
            m_price, font);
        Add<UICSpriteFitted>(m_texts,
                             {.width = 0.6 * ParentHeight,
                              .height = 0.6 * ParentHeight,
                              .offset = {m_price.empty() ? 1.25 : 1.65, 0, ParentHeight},
                              .depth = -10},
                             SpriteS::GetFrame(m_priceIcon));
    }
    m_texts->Update();
}

void UIBattleStart::StartBattle() {
    constexpr float kFloat = 0.7f, kFade = 0.5f;
    if (m_isEnabled) {
        GetState()->CallAction(ACTION_START_BATTLE_MANUALLY);
    } else if (UIForegroundText* text = UIForegroundText::m_foregroundTextCamera) {
        text->AddMessage(I18n::Translate(WhatArmyLacks(*ScreenOf(*this)->m_currentLevel)), kFloat, kFade,
                         {0.75f, 0.25f}, UIManager::ScaleValueByAspectRatio(0.4f, 0.35f));
        SoundManager::PlayUISound("/UIError2");
    }
}

void UIBattleStart::Destroy() {
    constexpr float kShrink = 0.25f;
    DisableTouchAreas();
    if (m_exitButton) m_exitButton->DestroyNow();
    TweenC* shrink = TweenS::AddTransformTween(m_startBattleButton->m_TC, TweenedProperty::Scale,
                                               TweenStyle::QuintIn, Vector3(0), kShrink, 0, true);
    TweenS::AddTweenEndEventListener(shrink, {this, [this] { DestroyNow(); }});
}

}  // namespace Brindlemark
