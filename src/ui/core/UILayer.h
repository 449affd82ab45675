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

    /// What the back key does while the layer lies on top. Without one the key is the open screen's.
    void SetBackAction(Delegate<void()> action) { m_backAction = std::move(action); }
    /// The back key does nothing until the layer is gone.
    void HoldBack() { m_holdsBack = true; }

    /// Keeps the world and the screens behind the layer as a still picture, with the game paused, until the
    /// last layer that asked for it closes. The layer needs a camera of its own.
    void FreezeBackground();

    // The tag is the m_guid of the layer that asks; "" stands for nobody.
    void HideDisableLayer(const std::string& hideTag);
    void DisableLayer(const std::string& hideTag);
    void ShowLayer(const std::string& hideTag);
    void EnableLayer(const std::string& hideTag);
    void ShowEnableLayer(const std::string& hideTag) {
        ShowLayer(hideTag);
        EnableLayer(hideTag);
    }

    void Destroy() override;
    void DestroyNow(bool removeFromManager = true) override;

    std::string m_guid;
    /// Who hid or disabled this one.
    std::string m_hideTag;
    bool m_hideOtherLayers = false, m_disableOtherLayers = false;
    bool m_nonHideable = false, m_nonDisableable = false;
    Dropped<Delegate<void()>> m_backAction{Self()};
    bool m_holdsBack = false;

  private:
    void InitLayer();
    void UnfreezeBackground();
    bool m_freezesBackground = false;
    static inline int s_frozen = 0;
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
