#pragma once

#include "app/GameMode.h"
#include "meta/widgets/ResourceBar.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class HideableUIElement;
class PlayerCanvas;
class PlayerInventoryData;
class UIArmyInstructionText;
struct IBmState;

namespace Data {
class PlayerData;
}

/// What the menu and battles show beside their own: the player's banner and what the army lacks on the left,
/// and the resources on the right. Each is there once it was created.
class UIMenuComponents final : public Corbeline::UIContainer {
  public:
    TYPE_NAME(UIMenuComponents)
    void Construct(UIComponent* root, const IBmState& shared);

    void CreateResourceBar();
    void DestroyResourceBar();
    /// Slides it in or out.
    void SetResourceVisibility(bool visible, bool tween);

    void CreateArmyPowerTextIfNeeded();
    void HideArmyPowerInstructionText();
    void BounceArmyPowerInstructionText();

    /// With the army's artifacts. A banner that is there already changes to the mode.
    void CreatePlayerBanner(GameMode gameMode, bool tweenIn, bool touchable);
    void DestroyPlayerBanner();

    Ref<UICResourceBar> m_resourceBar;
    Ref<UIArmyInstructionText> m_armyInstructionText;
    Ref<PlayerCanvas> m_playerBanner;
    Ref<Corbeline::UIContainer> m_leftContainer;

  private:
    void Unlink() override;
    Ref<Data::PlayerData> m_playerData;
    Ref<PlayerInventoryData> m_inventory;
    Ref<Corbeline::UIContainer> m_resources;
    Ref<HideableUIElement> m_resourceSlider;
};

}  // namespace Brindlemark
