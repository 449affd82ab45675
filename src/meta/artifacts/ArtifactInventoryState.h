#pragma once

#include "meta/army/ArmyScreen.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/ItemDrag.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

class ArtifactArmySpecificSlots;
class PlayerInventoryData;
class UIArtifactInventoryItem;

namespace Artifacts {
class ArtifactInventoryItem;
}

/// All artifacts of the game, those that the player has first, from common to mythic.
class ArtifactInventoryUI final : public Corbeline::UIContainerScrollableVertical {
  public:
    TYPE_NAME(ArtifactInventoryUI)
    void Construct(UIComponent* container, PlayerInventoryData* inventory, ItemPlaces* places);
    /// After artifacts, or what the army carries of them, have changed.
    void Refresh(const std::vector<Ref<Artifacts::ArtifactInventoryItem>>& equipped);
    /// None for an unknown artifact.
    UIArtifactInventoryItem* CellOf(std::string_view artifactId) const;
    void ScrollToArtifactPosition(std::string_view artifactId, Delegate<void()> scrollEndAction);

  private:
    std::vector<Handle<UIArtifactInventoryItem>> m_artifactItems;
};

/// The army editor's tab with the artifacts. They are dragged to the army's slots over the field, and back. A
/// tap opens one of them.
class ArtifactInventoryState final : public ArmyScreen, public AsksForArtifacts {
  public:
    TYPE_NAME(ArtifactInventoryState)
    void Construct(ArmyEditState* editor, UIComponent* container);
    void Enter() override;
    void Exit() override;

    void ChangeToSingleArtifactView(Artifacts::ArtifactInventoryItem* item, bool isBack = false);
    void ChangeToArtifactAttuneState(Artifacts::ArtifactInventoryItem* item);
    /// After the player has raised or attuned one: the army carries it as it is now.
    void ArtifactsChanged();
    /// None for an unknown artifact.
    UIArtifactInventoryItem* CellOf(std::string_view artifactId) const;

    /// For all cells from which artifacts can be dragged.
    Link<ItemPlaces> m_places{Self()};

  private:
    void ShowArmysArtifacts();
    void Introduce();
    /// None empties the slot.
    void PutIntoSlot(int slot, Artifacts::ArtifactInventoryItem* item);
    void StartDraggingFromArtifactSlot(int slot, QLTouch* touch);
    void ArtifactPressedOnArmyArtifactSlot(Artifacts::ArtifactInventoryItem* item);
    Artifacts::ArtifactInventoryItem* Own(Artifacts::ArtifactInventoryItem* item) const;

    Handle<ArtifactInventoryUI> m_artifactInventoryUI;
    Link<ArtifactArmySpecificSlots> m_slots{Self()};
};

}  // namespace Brindlemark
