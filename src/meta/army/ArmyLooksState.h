#pragma once

#include "base/Memory.h"
#include "meta/army/ArmyScreen.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

class PlayerInventoryData;
class UICosmeticCard;

/// All looks that the player owns, by kind. They count as seen once they were in view.
class UIBannerCustomization final : public Corbeline::UIContainerScrollableVertical {
  public:
    TYPE_NAME(UIBannerCustomization)
    void Construct(UIComponent* container, const PlayerInventoryData& inventory);
    /// Marks what is worn now; nothing when there is no card for it. The category is one of ItemKinds.
    void SetSelection(std::string_view category, const std::string& id);
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    UIComponent* AddCell(UIComponent* row, std::string_view category, const std::string& id,
                         const PlayerInventoryData& inventory, bool isWide);

    std::vector<Handle<UICosmeticCard>> m_cards, m_unseen;
    static inline LobbyMemory::Value<float> s_previousScroll;
};

/// The editor's tab with what the player puts on their banner, and with the army's battlefield. What is
/// chosen shows at once.
class ArmyLooksState final : public ArmyScreen {
  public:
    TYPE_NAME(ArmyLooksState)
    void Construct(ArmyEditState* editor, UIComponent* container);
    void StateDataUpdated() override;

  private:
    struct BannerPart;
    static const BannerPart kBannerParts[];
    void Choose(const BannerPart& part, const std::string& id);
    void ChooseField(const std::string& name);
    void MarkChosen();

    Handle<UIBannerCustomization> m_looks;
};

}  // namespace Brindlemark
