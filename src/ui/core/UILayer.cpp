/*
 * Keeps the open screens and popups in UIManager::m_uiLayers, where a new layer may hide or
 * disable those before it and gives them back when it goes. The m_guid of the taker is stored as
 * m_hideTag in the layer it took, and only a call with that same tag brings the layer back.
 * Requests to freeze the background are counted over all layers, so the first one freezes it and
 * the last to go releases it.
 */
#include "ui/core/UILayer.h"

#include "base/Crypto.h"
#include "common/State.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TweenS.h"
#include "ui/core/UITweenDelegates.h"
#include "ui/widgets/UICanvas.h"

using enum RelativeTo;

void UILayer::Construct(State* state, bool hideOtherLayers, bool disableOtherLayers, bool markNonHideable,
                        bool markNonDisableable, const std::string& tag, Engine::Camera* camera) {
    UIComponent::Construct(nullptr, false, tag, camera);
    m_state = state;
    m_hideOtherLayers = hideOtherLayers;
    m_disableOtherLayers = disableOtherLayers;
    m_nonHideable = markNonHideable;
    m_nonDisableable = markNonDisableable;
    // Comes last, because it reads the flags set above.
    InitLayer();
}

/// What it has hidden or disabled.
static void GiveBack(const UILayer& layer) {
    std::vector<Ref<UILayer>>& layers = UIManager::m_uiLayers;
    for (size_t i = 0; i < layers.size(); ++i) {
        if (layer.m_hideOtherLayers) {
            // Shows and enables, since a layer that isn't to be hidden was disabled instead.
            layers[i]->ShowEnableLayer(layer.m_guid);
        } else if (layer.m_disableOtherLayers) {
            layers[i]->EnableLayer(layer.m_guid);
        }
    }
}

void UILayer::InitLayer() {
    Place({.width = 1 * ScreenWidth, .height = 1 * ScreenHeight});
    EntityManager::AddTagForEntity(m_entity, "UILayer");
    m_guid = NewGuid();
    std::vector<Ref<UILayer>>& layers = UIManager::m_uiLayers;
    const bool takesOthersAway = m_hideOtherLayers || m_disableOtherLayers;
    for (size_t i = 0; takesOthersAway && i < layers.size(); ++i) {
        // A layer taken once refuses a second taker. Without this, those beneath would keep the
        // tag of the closing layer and come back with its end, while this one is still open.
        if (layers[i]->m_outTween) GiveBack(*layers[i]);  // what lies beneath is this one's from now on
    }
    for (size_t i = 0; i < layers.size(); ++i) {
        if (layers[i]->m_outTween) continue;  // it would stand still while it closes
        if (m_hideOtherLayers) {
            layers[i]->HideDisableLayer(m_guid);
        } else if (m_disableOtherLayers) {
            layers[i]->DisableLayer(m_guid);
        }
    }
    // Added after the loops, so it doesn't take itself away.
    layers.emplace_back(this);
}

void UILayer::CreateUniqueCamera(const std::string& name) {
    SetCamera(CameraS::AddCamera(name, true, Engine::Camera::Clear::DepthOnly), true, true);
}

void UILayer::HideDisableLayer(const std::string& hideTag) {
    // The first taker keeps it. If B hides A and C then hides B, A still carries B's tag, so
    // closing C brings back B alone.
    if (m_hidden || m_disabled) return;
    if (m_nonHideable) return DisableLayer(hideTag);
    Hide();
    m_hideTag = hideTag;
}

void UILayer::DisableLayer(const std::string& hideTag) {
    if (m_disabled || m_hidden || m_nonDisableable) return;
    Disable();
    m_hideTag = hideTag;
}

void UILayer::ShowLayer(const std::string& hideTag) {
    if (!m_hidden || m_hideTag != hideTag) return;
    Show();
    m_hideTag.clear();
}

void UILayer::EnableLayer(const std::string& hideTag) {
    if (!m_disabled || m_hideTag != hideTag) return;
    Enable();
    m_hideTag.clear();
}

/// What was frozen before, as behind a battle's results, stays so.
static bool g_hasBegunFreeze = false;

void UILayer::FreezeBackground() {
    // Each layer counts once, however often it asks.
    if (std::exchange(m_freezesBackground, true)) return;
    if (++s_frozen > 1) return;
    g_hasBegunFreeze = !RenderTextureManager::IsOn();
    if (g_hasBegunFreeze) RenderTextureManager::SwitchMainAndUICameraToRenderTexture();
}

void UILayer::UnfreezeBackground() {
    if (std::exchange(m_freezesBackground, false) && --s_frozen == 0 && g_hasBegunFreeze)
        RenderTextureManager::SwitchMainAndUICameraFromRenderTexture();
}

/// What opens while it fades may freeze the background anew.
void UILayer::Destroy() {
    UnfreezeBackground();
    UIComponent::Destroy();
}

void UILayer::DestroyNow(bool removeFromManager) {
    UIComponent::DestroyNow(removeFromManager);
    // Does nothing if Destroy has already released it, but a layer may also be destroyed without
    // that call.
    UnfreezeBackground();
    std::erase(UIManager::m_uiLayers, this);
    GiveBack(*this);
}

void UIPopup::Construct(State* state, bool hideOtherLayers, bool disableOtherLayers, const std::string& tag) {
    UILayer::Construct(state, hideOtherLayers, disableOtherLayers, false, false, tag);
    CreateUniqueCamera("UIPopupCamera");
    m_content = Add<UICanvas>(this, {.width = 1 * ScreenWidth, .height = 1 * ScreenHeight}, true);
    // The tweens belong to the content, so the layer itself stays in place while its content pops
    // up or shrinks.
    m_content->SetTweenIn(UITweenDelegates::PopupTweenInDelegate);
    m_content->SetTweenOut(UITweenDelegates::PopupTweenOutDelegate);
}
