#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class PlayerInventoryData;
class UIUnitFragment;

namespace Data {
class SkinDataObject;
}

/// A unit group where fragments are asked for and given: its unit, its level, and below them how near the
/// next level is.
class UIUnitCard final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIUnitCard)
    // Levels of those that the player doesn't have.
    static constexpr int ONLY_FRAGMENTS = -1, NOTHING = -2;

    /// One with nothing is grey and takes no touches. Without an inventory there is no bar.
    void Construct(UIComponent* parent, const std::string& unitGroup, const Data::SkinDataObject* skin,
                   int level, PlayerInventoryData* inventory);
    /// Plain, for what somebody asks for or has got.
    void Construct(UIComponent* parent, const std::string& unitGroup);

    /// "+3" in place of what stands below the unit.
    void SetSimpleCount(int count);
    void UnitNameVisibility(bool isVisible);

  private:
    void AddUnit(const std::string& unitGroup);
    void AddProgress(const std::string& unitGroup, int level, PlayerInventoryData* inventory);

    Handle<UIUnitFragment> m_unit;
    Handle<UIComponent> m_progress, m_name;
};

}  // namespace Brindlemark
