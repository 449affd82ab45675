#pragma once

#include "ui/core/UIComponent.h"

class UICanvas;

/// The root of a screen or popup. While it is open it may hide or disable the layers beneath it; each of them
/// comes back only when the one that took it away is destroyed.
class UILayer : public UIComponent {
  public:
    TYPE_NAME(UILayer)
    /// A layer that isn't to be hidden is disabled instead, unless it isn't to be disabled either.
    void Construct(State* state, bool hideOtherLayers = true, bool disableOtherLayers = true,
                   bool markNonHideable = false, bool markNonDisableable = false, const std::string& tag = {},
                   Engine::Camera* camera = nullptr);

    /// Draws the layer with a camera of its own, over those that are there already.
    void CreateUniqueCamera(const std::string& name = "UILayer Camera");
    void BringToFront() { UIManager::BringToFront(this); }
    void MoveToBack() { UIManager::MoveToBack(this); }
    void MoveToIndex(int index) { UIManager::MoveToIndex(this, index); }

    // The tag is the m_guid of the layer that asks; "" stands for nobody.
    void HideDisableLayer(const std::string& hideTag);
    void DisableLayer(const std::string& hideTag);
    void ShowLayer(const std::string& hideTag);
    void EnableLayer(const std::string& hideTag);
    void ShowEnableLayer(const std::string& hideTag) {
        ShowLayer(hideTag);
        EnableLayer(hideTag);
    }

    void DestroyNow(bool removeFromManager = true) override;

    std::string m_guid;
    /// Who hid or disabled this one.
    std::string m_hideTag;
    bool m_hideOtherLayers = false, m_disableOtherLayers = false;
    bool m_nonHideable = false, m_nonDisableable = false;

  private:
    void InitLayer();
};

/// A layer whose content pops up and shrinks away, in front of what is open.
class UIPopup : public UILayer {
  public:
    TYPE_NAME(UIPopup)
    void Construct(State* state, bool hideOtherLayers = true, bool disableOtherLayers = true,
                   const std::string& tag = "UIPopup");

    /// Covers the screen.
    Ref<UICanvas> m_content;
};
