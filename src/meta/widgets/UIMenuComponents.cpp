#include "meta/widgets/UIMenuComponents.h"

#include "common/Actions.h"
#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Level.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/ArmyPowerMeter.h"
#include "meta/widgets/BoostMeter.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/ModeBanners.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIHoldToConfirmButton.h"

namespace Brindlemark {

using enum RelativeTo;

static float ByScreen(float tablet, float wide, float phone) {
    return UIManager::ScaleValueByAspectRatioThreeReferencePoints({4.0f / 3, 16.0f / 9, 21.0f / 9},
                                                                  {tablet, wide, phone});
}

/// Of the army's power, from the screen's upper edge.
static float PowerHeight() {
    return ByScreen(0.18f, 0.15f, 0.17f);
}

void UIMenuComponents::Construct(UIComponent* root, const IBmState& shared) {
    UIContainer::Construct(root, nullptr, "ContainerScaleToParent");
    m_playerData = shared.m_playerData;
    m_inventory = shared.m_inventory;
    m_leftContainer = Add<Corbeline::UIContainer>(this, {.width = 0.5 * ScreenWidth, .align = {.x = 0}},
                                                  UIConfig::StoneMaterial(), "ContainerScaleToParent");
}

void UIMenuComponents::CreateResourceBar(int mostCells, float besideRight) {
    m_resources = Add<Corbeline::UIContainer>(
        this,
        {.width = 0.5 * ScreenWidth, .margins = {0, besideRight, 0, 0, ScreenShortest}, .align = {.x = 1}},
        UIConfig::WoodMaterial(), "ContainerScaleToParent");
    auto* top = Add<UICanvas>(
        m_resources,
        {.height = BMUIConfig::ResourcesBarHeight * ScreenHeight, .align = {.y = 1}, .depth = -7});
    m_resourceBar = New<UICResourceBar>(
        top, ResourceValues(m_inventory, &PlayerInventoryData::GetObservableValue), mostCells);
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

Engine::Camera* UIMenuComponents::ChangeResourceUICamera(Engine::Camera* camera) {
    Engine::Camera* before = m_resources->m_camera;
    m_resources->SetCamera(camera, true, false);
    return before;
}

void UIMenuComponents::CreateArmyPowerTextIfNeeded(bool isBesideLevels) {
    if (m_armyInstructionText) return;
    m_armyInstructionText = New<UIArmyInstructionText>(this, isBesideLevels);
    if (m_actualWidth > 0) m_armyInstructionText->Update();
}

void UIMenuComponents::DestroyArmyInstructionText() {
    if (m_armyInstructionText) std::exchange(m_armyInstructionText, nullptr)->DestroyNow();
}

void UIMenuComponents::HideArmyPowerInstructionText() {
    if (m_armyInstructionText) m_armyInstructionText->HideArmyPowerInstructionText();
}

void UIMenuComponents::BounceArmyPowerInstructionText() {
    if (m_armyInstructionText) m_armyInstructionText->BounceArmyPowerInstructionText();
}

void UIMenuComponents::DestroyArmyPresets() {
    if (m_armyPresets) std::exchange(m_armyPresets, nullptr)->Destroy();
}

void UIMenuComponents::CreatePlayerBanner(GameMode gameMode, bool tweenIn, bool touchable, bool inBattle) {
    using enum FtueSteps;
    if (GameManager::m_ftueManager->NextFtueStepIsOneOfThese({massBattle, giveName})) return;  // no name yet
    if (m_playerBanner) {
        m_playerBanner->SetBannerTouchableStatus(touchable);
        return m_playerBanner->m_banner->ChangeGameMode(gameMode);
    }
    m_playerBanner = New<PlayerCanvas>(m_leftContainer, false, "player banner canvas", m_playerData, gameMode,
                                       tweenIn, touchable);
    if (!inBattle) m_playerBanner->m_banner->LetArtifactsBeChanged();
    if (const Ref<BmState> screen = ScreenOf(*this))
        m_playerBanner->m_banner->CreateArtifactSlotsOnBanner(screen->m_currentLevelData->artifacts);
}

void UIMenuComponents::DestroyPlayerBanner() {
    if (m_playerBanner) m_playerBanner->DestroyNow();
    m_playerBanner = nullptr;
}

// --- The army's power

namespace {

/// Events have a portrait in place of an icon.
struct ModeLook {
    GameMode mode;
    const char *label, *ribbon, *icon, *portrait = nullptr;
};
constexpr ModeLook kModes[] = {
    {GameMode::PVP, "Battle Army", "#48a9e0", "side_tab_icon_battle_on"},
    {GameMode::PVE, "Raid Army", "#8168c4", "side_tab_icon_event_on"},
    {GameMode::GRB, "Global Raid Army", "#8168c4", "side_tab_icon_event_on"},
    {GameMode::SKIRMISH, "Skirmish Army", "#dbb34b", nullptr, "event_skirmish_portrait"},
    {GameMode::HUNT, "Hunt Army", "#d1545a", nullptr, "event_hunt_portrait"},
    {GameMode::SAGA, "saga_army", "#00d8e5", "side_tab_icon_sagamap_on"},
};
static_assert(std::size(kModes) == GAME_MODES);

}  // namespace

void UIMenuComponents::CreateArmyPower(ObservableValue* power, ObservableValue* most) {
    if (m_armyPower) return;
    m_armyPower = Add<UICanvas>(m_leftContainer.Get(), {.width = 0.5 * ScreenWidth,
                                                        .height = PowerHeight() * ScreenHeight,
                                                        .align = {.y = 1},
                                                        .depth = -11});
    const auto shortest = static_cast<float>(UIManager::ScreenShortestSize());
    const float height = ByScreen(0.068f, 0.075f, 0.085f) * shortest;
    // All points have to fit into the left half, beside the button and the count.
    constexpr float kRoom = 0.46f, kCount = 0.1f;     // of the screen
    constexpr float kPoint = 0.635f, kBeside = 1.6f;  // of the row's height
    const float room =
        kRoom * static_cast<float>(UIManager::ScreenWidth) - kCount * shortest - kBeside * height;
    auto* row = Add<UIHorizontalList>(
        m_armyPower.Get(), {.height = height * World, .margins = {0.1, OwnHeight}, .align = {.y = 0}});
    row->SetDrawHandler({this, &UIMenuComponents::DrawArmyPower});
    auto* clear = Add<UIHoldToConfirmButton>(row, {.height = 1 * ParentHeight}, Actions::ACTION_CLEAR_ARMY);
    clear->CreateClearArmyButton();
    if (!GameManager::m_ftueManager->IsFirstFtueCompleted()) {  // the lessons need what stands there
        clear->m_clearButton->SetDrawHandler(
            {UIConfig::StoneMaterial(), &UIMaterial::ButtonDisabledDrawHandler});
        clear->m_clearButton->Disable();
    }
    m_powerMeterUI = New<UICArmyPowerMeter>(row, power, most, room / (kPoint * height));

    const bool isBoosting = GameManager::IsUnitBoostingActive(m_playerData->rank);
    if (m_armyInstructionText) m_armyInstructionText->SetPowerShown(true);
    if (isBoosting)
        Add<UICBoostMeter>(m_armyPower.Get(), {.width = 7 * OwnHeight,
                                               .height = 0.25 * ParentHeight,
                                               .align = {0.5, 0},
                                               .offset = {0, -1.2, OwnHeight}});

    const GameMode mode = m_inventory->m_armySlots->m_currentArmySlotsType;
    const auto look = std::ranges::find(kModes, mode, &ModeLook::mode);
    if (look != std::end(kModes)) {
        auto* header = Add<UICanvas>(
            m_armyPower.Get(), {.width = 8 * OwnHeight, .height = 0.4 * ParentHeight, .align = {.y = 1}});
        AddRibbon(header, look->ribbon);
        const UIPlace atEnd{
            .width = 1.2 * ParentHeight, .height = 1.2 * ParentHeight, .align = {.x = 0}, .depth = -3};
        if (look->portrait)
            Add<Corbeline::UICBundledFittedTexture>(header, atEnd, look->portrait);
        else
            Add<Corbeline::UICSpriteFitted>(header, atEnd, SpriteS::GetFrame(look->icon));
        Add<Corbeline::UICTextFitted>(header,
                                      {.width = 5.5 * ParentHeight,  // what the icon leaves
                                       .height = 0.6 * ParentHeight,
                                       .offset = {0, 0.08, ParentHeight},
                                       .depth = -4},
                                      I18n::Translate(look->label),
                                      BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    }
    m_armyPower->Update();
    m_armyPowerSlider = New<HideableUIElement>(m_armyPower.Get(), Vector2(0, 2), OwnHeight);
    m_armyPowerSlider->HideUI(false);
    m_armyPowerSlider->ShowUI(true);
}

void UIMenuComponents::DestroyArmyPower() {
    constexpr float kBehind = 20;  // of what takes its place
    if (m_armyPower && m_armyInstructionText) m_armyInstructionText->SetPowerShown(false);
    if (const Ref<HideableUIElement> slider = std::exchange(m_armyPowerSlider, nullptr))
        slider->HideUI(true, true, kBehind);
    m_armyPower = nullptr;
    m_powerMeterUI = nullptr;
}

/// A plate in a frame of the mode's colours.
void UIMenuComponents::DrawArmyPower(UIComponent* c) const {
    constexpr float kFrame = 0.15f, kCorner = 0.1f;
    const float height = c->GetActualHeight(), rim = kFrame * height;
    const auto [top, bottom] = m_inventory->m_armySlots->GetCurrentArmySlotArmyPowerBackgroundColors();
    UIPainter painter(c);
    painter.Fill(
        DebugDraw::GetRoundedRect(c->GetActualWidth() + rim, height + rim, kCorner * height + rim / 2, 2),
        VerticalGradient{top, bottom}, {.depth = 0.2f});
    painter.Fill(painter.CutRect(kCorner * height), "3c4442", {.depth = 0.1f});
}

}  // namespace Brindlemark
