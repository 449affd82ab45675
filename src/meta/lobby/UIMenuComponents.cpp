#include "meta/lobby/UIMenuComponents.h"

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
        New<HideableUIElement>(m_resources, Vector2(0, 3 * BMUIConfig::ResourcesBarHeight), ScreenHeight);
}

void UIMenuComponents::DestroyResourceBar() {
    if (m_resources) m_resources->DestroyNow();
    m_resources = nullptr;
    m_resourceBar = nullptr;
    m_resourceSlider = nullptr;
}

void UIMenuComponents::SetResourceVisibility(bool visible, bool tween) {
    if (!m_resourceSlider) return;
    if (visible)
        m_resourceSlider->ShowUI(tween);
    else
        m_resourceSlider->HideUI(tween);
}

void UIMenuComponents::CreatePlayerBanner(GameMode gameMode, bool tweenIn, bool touchable) {
    if (m_playerBanner) return m_playerBanner->m_banner->ChangeGameMode(gameMode);
    m_playerBanner = New<PlayerCanvas>(m_leftContainer, false, "player banner canvas", m_playerData, gameMode,
                                       tweenIn, touchable);
}

void UIMenuComponents::DestroyPlayerBanner() {
    if (m_playerBanner) m_playerBanner->DestroyNow();
    m_playerBanner = nullptr;
}

}  // namespace Brindlemark
