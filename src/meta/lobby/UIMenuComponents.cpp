#include "meta/lobby/UIMenuComponents.h"

#include "app/BmState.h"
#include "data/Level.h"
#include "meta/army/ArmyInstructionText.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/PlayerBanner.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

void UIMenuComponents::Construct(UIComponent* root, const IBmState& shared) {
    UIContainer::Construct(root, nullptr, "ContainerScaleToParent");
    m_playerData = shared.m_playerData;
    m_inventory = shared.m_inventory;
    m_leftContainer = Add<Corbeline::UIContainer>(this, {.width = 0.5 * ScreenWidth, .align = {.x = 0}},
                                                  UIConfig::StoneMaterial(), "ContainerScaleToParent");
}

void UIMenuComponents::Unlink() {
    UIContainer::Unlink();
    m_playerData = nullptr;
    m_inventory = nullptr;
    m_resourceBar = nullptr;
    m_armyInstructionText = nullptr;
    m_playerBanner = nullptr;
    m_leftContainer = m_resources = nullptr;
    m_resourceSlider = nullptr;
}

void UIMenuComponents::CreateResourceBar() {
    const float besideTabs = UIMaterial::TabsMainSideWidth();
    m_resources = Add<Corbeline::UIContainer>(
        this,
        {.width = 0.5 * ScreenWidth, .margins = {0, besideTabs, 0, 0, ScreenShortest}, .align = {.x = 1}},
        UIConfig::WoodMaterial(), "ContainerScaleToParent");
    auto* top = Add<UICanvas>(
        m_resources,
        {.height = BMUIConfig::ResourcesBarHeight * ScreenHeight, .align = {.y = 1}, .depth = -7});
    m_resourceBar =
        New<UICResourceBar>(top, ResourceValues(m_inventory, &PlayerInventoryData::GetObservableValue));
    m_resources->Update();
    m_resourceSlider =
        New<HideableUIElement>(m_resources, Vector2(0, 1.5f * BMUIConfig::ResourcesBarHeight), ScreenHeight);
    m_resourceSlider->OverrideTweenProperties(TweenStyle::ExpoOut, 0.4f, TweenStyle::ExpoIn, 0.25f);
}

void UIMenuComponents::DestroyResourceBar() {
    if (m_resources) m_resources->DestroyNow();
    m_resources = nullptr;
    m_resourceBar = nullptr;
    m_resourceSlider = nullptr;
}

void UIMenuComponents::SetResourceVisibility(bool visible, bool tween) {
    constexpr float kDelay = 0.1f;
    if (!m_resourceSlider) return;
    if (visible)
        m_resourceSlider->ShowUI(tween, kDelay);
    else
        m_resourceSlider->HideUI(tween);
}

void UIMenuComponents::CreateArmyPowerTextIfNeeded() {
    if (m_armyInstructionText) return;
    const float height = UIManager::ScaleValueByAspectRatio(0.035f, 0.05f);
    const float up = UIManager::ScaleValueByAspectRatioThreeReferencePoints({4.0f / 3, 16.0f / 9, 22.0f / 9},
                                                                            {0.685f, 0.78f, 0.745f});
    m_armyInstructionText = Add<UIArmyInstructionText>(
        this, {.width = 0.5 * ParentWidth, .height = height * ParentHeight, .align = {0, up}});
}

void UIMenuComponents::HideArmyPowerInstructionText() {
    if (m_armyInstructionText) m_armyInstructionText->HideArmyPowerInstructionText();
}

void UIMenuComponents::BounceArmyPowerInstructionText() {
    if (m_armyInstructionText) m_armyInstructionText->BounceArmyPowerInstructionText();
}

void UIMenuComponents::CreatePlayerBanner(GameMode gameMode, bool tweenIn, bool touchable) {
    if (m_playerBanner) return m_playerBanner->m_banner->ChangeGameMode(gameMode);
    m_playerBanner = New<PlayerCanvas>(m_leftContainer, false, "player banner canvas", m_playerData, gameMode,
                                       tweenIn, touchable);
    if (const auto* screen = dynamic_cast<const BmState*>(GetState()))
        m_playerBanner->m_banner->CreateArtifactSlotsOnBanner(screen->m_currentLevelData->artifacts);
}

void UIMenuComponents::DestroyPlayerBanner() {
    if (m_playerBanner) m_playerBanner->DestroyNow();
    m_playerBanner = nullptr;
}

}  // namespace Brindlemark
