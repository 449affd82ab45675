#pragma once

#include "common/GameMode.h"
#include "meta/widgets/ResourceBar.h"
#include "ui/materials/UIMaterial.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class HideableUIElement;
class PlayerCanvas;
class PlayerInventoryData;
class UIArmyInstructionText;
class UICArmyPowerMeter;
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

    /// With so many cells at most, beside what stands at the right edge, in shares of the screen's shortest
    /// side.
    void CreateResourceBar(int mostCells = UICResourceBar::ALL,
                           float besideRight = UIMaterial::TabsMainSideWidth());
    void DestroyResourceBar();
    /// Slides it in or out.
    void SetResourceVisibility(bool visible, bool tween);
    /// Shows it with that camera, and answers which one it had.
    Engine::Camera* ChangeResourceUICamera(Engine::Camera* camera);

    void CreateArmyPowerTextIfNeeded(bool isBesideLevels = false);
    void DestroyArmyInstructionText();
    void HideArmyPowerInstructionText();
    void BounceArmyPowerInstructionText();

    /// Slides out what tells the player's armies apart.
    void DestroyArmyPresets();

    /// With the army's artifacts, which the player can change unless a battle has begun. A banner that is
    /// there already changes to the mode.
    void CreatePlayerBanner(GameMode gameMode, bool tweenIn, bool touchable, bool inBattle = false);
    void DestroyPlayerBanner();

    /// How much of its power the army of the open mode uses, with a button that takes all units back.
    void CreateArmyPower(ObservableValue* power, ObservableValue* most);
    void DestroyArmyPower();

    Link<UICResourceBar> m_resourceBar{Self()};
    Link<UIArmyInstructionText> m_armyInstructionText{Self()};
    Link<PlayerCanvas> m_playerBanner{Self()};
    Link<Corbeline::UIContainer> m_leftContainer{Self()};
    Handle<UICArmyPowerMeter> m_powerMeterUI;
    Handle<UIComponent> m_armyPresets;

  private:
    void DrawArmyPower(UIComponent* c) const;
    Link<Data::PlayerData> m_playerData{Self()};
    Link<PlayerInventoryData> m_inventory{Self()};
    Link<Corbeline::UIContainer> m_resources{Self()};
    Link<HideableUIElement> m_resourceSlider{Self()}, m_armyPowerSlider{Self()};
    Handle<UICanvas> m_armyPower;
};

}  // namespace Brindlemark
