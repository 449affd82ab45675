/*
 * Holds the shared state of the interface: the screen size, the root components and the stack of
 * layers. Initialize must run before the scaling functions, because the aspect ratio divides by
 * ScreenHeight. These turn the ratio into a share between reference ratios and blend values by it.
 * Layer moves reorder m_uiLayers and then have UpdateLayersTags adapt the layers to the new order;
 * PressBack searches the same stack from the top.
 */
#include "ui/core/UIManager.h"

#include "common/State.h"
#include "engine/Graphics.h"
#include "engine/Platform.h"
#include "ui/core/UILayer.h"
#include "ui/widgets/UICanvas.h"

using Engine::ScreenOrientation;
using Engine::Platform::Info;

void UIManager::Initialize() {
    ScreenWidth = Engine::Graphics::Width();
    ScreenHeight = Engine::Graphics::Height();
}

void UIManager::Shutdown() {
    DestroyUI();
    m_canvas = nullptr;
    m_config = nullptr;
}

void UIManager::Update() {
    UIComponent::CallEach(m_uiComponents, "step of the interface", &UIComponent::Step);
}

void UIManager::ScreenSizeChanged() {
    UIComponent::CallEach(m_uiComponents, "layout of the interface", &UIComponent::Update);
}

void UIManager::DestroyUI() {
    while (!m_uiComponents.empty()) {
        // Holds the root while the list changes. Erasing it below makes the loop end whether or
        // not DestroyNow has taken it off the list.
        const Ref<UIComponent> last = m_uiComponents.back();
        last->DestroyNow(false);
        std::erase(m_uiComponents, last);
    }
    m_uiLayers.clear();
}

// --- The screen

bool UIManager::HasNotch() {
    const Rect safe = Info().safeArea;
    // Measures along the longer side. If 2250 of 2400 pixels of width are in the safe area, the
    // share is 0.9375, below 0.95, and that counts as a notch.
    const float share = ScreenWidth < ScreenHeight ? safe.height / static_cast<float>(ScreenHeight)
                                                   : safe.width / static_cast<float>(ScreenWidth);
    return share < 1 - DefaultNotchWidth;
}

bool UIManager::OrientationIsLandscapeLeft() {
    return Info().orientation == ScreenOrientation::LandscapeLeft;
}

bool UIManager::OrientationIsLandscapeRight() {
    return Info().orientation == ScreenOrientation::LandscapeRight;
}

namespace {

constexpr float k4by3 = 1.3333334f, k16by9 = k4by3 + 0.44444442f, k19by9 = k4by3 + 0.7777778f;

/// How far the screen is from one aspect ratio to another.
float ShareBetween(float from, float to) {
    // Equal ratios give 0 instead of a division by zero. At 16:9, between 4:3 and 19:9, the result
    // is 0.4444 / 0.7778, about 0.57; outside the two ratios it leaves the range from 0 to 1.
    return from == to ? 0 : (UIManager::ScreenAspectRatio() - from) / (to - from);
}

float ClampedBetween(float from, float to, float min, float max) {
    return Lerp(min, max, std::clamp(ShareBetween(from, to), 0.0f, 1.0f));
}

}  // namespace

float UIManager::ScaleValueByAspectRatio(float min, float max) {
    return ClampedBetween(k4by3, k19by9, min, max);
}

float UIShare::OnScreen() const {
    if (m_isStraight) return UIManager::ScaleValueByAspectRatio(m_narrow, m_wide);
    return UIManager::ScaleValueByAspectRatioThreeReferencePoints({1.33f, 1.7777778f, 2.3333333f},
                                                                  {m_narrow, m_middle, m_wide});
}

float UIManager::ScaleValueByAspectRatioUnclamped(float min, float max) {
    return Lerp(min, max, ShareBetween(k4by3, k19by9));
}

float UIManager::ScaleValueTo16by9DownFromTallerAspectRatios(float min, float max) {
    return ClampedBetween(k4by3, k16by9, min, max);
}

float UIManager::ScaleValueByAspectRatioTwoReferencePoints(Vector2 ratios, Vector2 values) {
    return ClampedBetween(ratios.x, ratios.y, values.x, values.y);
}

float UIManager::ScaleValueByAspectRatioThreeReferencePoints(Vector3 ratios, Vector3 values) {
    // At the middle ratio both branches give values.y, so there is no jump.
    return ScreenAspectRatio() < ratios.y ? ClampedBetween(ratios.x, ratios.y, values.x, values.y)
                                          : ClampedBetween(ratios.y, ratios.z, values.y, values.z);
}

float UIManager::ScaleValueByAspectRatioParabola(Vector3 ratios, Vector3 values) {
    float sum = 0;
    for (int i = 0; i < 3; ++i) {
        const float next = ratios[(i + 1) % 3], last = ratios[(i + 2) % 3], r = ScreenAspectRatio();
        // Each value's weight is 1 at its own ratio and 0 at the other two, so the ratios must
        // differ. Ratios 1, 2, 3 with values 0, 1, 4 give 0.75 + 1.5 = 2.25 at 2.5.
        sum += values[i] * (r - next) * (r - last) / ((ratios[i] - next) * (ratios[i] - last));
    }
    return sum;
}

float UIManager::DefaultXOffSet() {
    return (HasNotch() ? 0.075f : 0) + XOffSetWithoutNotch();
}

float UIManager::XOffSetWithoutNotch() {
    return ScaleValueByAspectRatio(0.0175f, 0.0225f);
}

float UIManager::DefaultYOffSet() {
    return ScaleValueByAspectRatio(0.035f, 0.045f);
}

// --- Layers

namespace {

/// Places a layer anew. What lay on top before keeps being hidden; what does so now is shown.
void Move(UILayer* layer, int index) {
    const Ref<UILayer> moved = layer;
    std::vector<Ref<UILayer>>& layers = UIManager::m_uiLayers;
    std::erase(layers, moved);
    // The size is read after the erase: with three layers BringToFront passes 3, which is clamped
    // to 2, the end of the remaining two.
    layers.insert(layers.begin() + std::clamp(index, 0, static_cast<int>(layers.size())), moved);
    layers.back()->m_hideTag.clear();
    UIManager::UpdateLayersTags();
}

}  // namespace

void UIManager::BringToFront(UILayer* layer) {
    Move(layer, static_cast<int>(m_uiLayers.size()));
}

void UIManager::MoveToBack(UILayer* layer) {
    Move(layer, 0);
}

void UIManager::MoveToIndex(UILayer* layer, int index) {
    Move(layer, index);
}

void UIManager::UpdateLayersTags() {
    for (size_t i = 0; i + 1 < m_uiLayers.size(); ++i) {
        const UILayer& above = *m_uiLayers[i + 1];
        // Hiding wins when the layer above asks for both.
        if (above.m_hideOtherLayers) {
            m_uiLayers[i]->HideDisableLayer(above.m_guid);
        } else if (above.m_disableOtherLayers) {
            m_uiLayers[i]->DisableLayer(above.m_guid);
        }
    }
    if (!m_uiLayers.empty()) m_uiLayers.back()->ShowEnableLayer("");
}

bool UIManager::PressBack(const State* openScreen) {
    // A holding layer uses up the key wherever it is in the stack.
    for (const UILayer* layer : m_uiLayers) {
        if (layer->m_holdsBack) return true;
    }
    for (size_t i = m_uiLayers.size(); i-- > 0;) {
        const UILayer& layer = *m_uiLayers[i];
        // The copy stays intact if the action changes the layers. The open screen's own layer
        // still has its turn, as the check for it comes afterwards.
        if (const Delegate<void()> action = layer.m_backAction) {
            action();
            return true;
        }
        if (layer.m_state == openScreen) return false;
    }
    return false;
}
