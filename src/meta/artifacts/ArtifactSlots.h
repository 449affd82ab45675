#pragma once

#include "framework/TouchAreaS.h"
#include "meta/widgets/ItemDrag.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

namespace Artifacts {
class ArtifactInventoryItem;
}
class HideableUIElement;

/// One of the army's places for artifacts: empty, filled, or locked until the player has the rank. A tap
/// calls ARTIFACT_ARMY_SLOT_PRESSED with what it holds.
class UIArmyArtifactSlot final : public ItemSlot {
  public:
    TYPE_NAME(UIArmyArtifactSlot)
    static constexpr const char* ARTIFACT_ARMY_SLOT_PRESSED = "ArtifactSlotPressed";
    using Pull = Delegate<void(int slot, QLTouch* touch)>;
    /// Told when a finger drags away what it holds.
    void Construct(UIComponent* parent, int index, Pull pull);

    void FillWithAnArtifact(Artifacts::ArtifactInventoryItem* item);
    void SetEmpty();
    void SetLocked(int unlockRank);
    void TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                      const std::vector<Ref<QLTouch>>& touches) override;

  private:
    void Clear();

    int m_index = 0;
    Dropped<Pull> m_pull{Self()};
    bool m_isDetecting = false;
    Handle<UIComponent> m_badge, m_lock, m_lockText;
};

/// The army's three, over the left half of the screen.
class ArtifactArmySpecificSlots final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(ArtifactArmySpecificSlots)
    using Carried = std::vector<Ref<Artifacts::ArtifactInventoryItem>>;
    void Construct(State* state, const UIArmyArtifactSlot::Pull& pull, const Carried& artifacts,
                   int playerRank);
    void UpdateArtifactSlots(const Carried& artifacts, int playerRank);
    /// Slides out of view, and ends.
    void Leave();

    std::vector<Handle<UIArmyArtifactSlot>> m_slots;

  private:
    Link<HideableUIElement> m_slider{Self()};
};

}  // namespace Brindlemark
