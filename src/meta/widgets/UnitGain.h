#pragma once

#include "ui/core/UIPlace.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class GenericItemData;
class PlayerInventoryData;

/// What fragments of a unit group would do for the player.
struct UnitGain {
    /// The player has the unit; else this is how many fragments make one.
    bool isOwned = false;
    /// Neither the unit nor a fragment of it.
    bool isNew = false;
    /// Of the best unit that can still rise.
    int level = 1;
    int fragments = 0, offered = 0, needed = 1;
    bool canUpgrade = false;
    bool isMaxed = false;  ///< all of them have the highest level
    /// The themed family of the unit's group; "" for most.
    std::string set;
};
/// For an item that gives a unit or its fragments.
UnitGain GainOf(PlayerInventoryData& inventory, const GenericItemData& item);

/// "New" in the corner of something that the player doesn't know yet.
class UINewLabel final : public Corbeline::UICTextFitted {
  public:
    TYPE_NAME(UINewLabel)
    void Construct(UIComponent* parent, float degrees = 15);
    /// Lets a tap on something tell what is done with a new unit.
    static void ExplainOnTap(UIComponent* label);
    /// Adds the sign of the unit's family, or that of units that all chests hold. A tap explains it.
    void ShowForUnit(const std::string& set);

  protected:
    void Layout() override;

  private:
    float m_degrees = 0;
};

/// Where the parts of a gain stand over the item's picture.
struct UnitGainPlaces {
    UIPlace level{.width = 0.33 * RelativeTo::ParentWidth,
                  .height = 1 * RelativeTo::OwnWidth,
                  .align = {1, 1},
                  .depth = -5};
    UIPlace bar{.width = 0.635 * RelativeTo::ParentWidth,
                .height = 0.125 * RelativeTo::ParentWidth,
                .align = {.y = 0},
                .offset = {0, 0.14, RelativeTo::ParentWidth},
                .depth = -5};
    UIPlace newLabel{.width = 0.95 * RelativeTo::ParentWidth,
                     .height = 0.2 * RelativeTo::ParentWidth,
                     .align = {0, 1},
                     .depth = -5};
};

/// Shows a gain over an item's picture: the unit's level with an arrow if it can rise, and a bar with its
/// fragments, or that it is maxed; or "New".
class UIUnitGain final : public UICanvas {
  public:
    TYPE_NAME(UIUnitGain)
    /// Of what can't be had only the level is left; of what was taken, that of a unit which the player has.
    enum class Offer { Open, Closed, Taken };
    void Construct(UIComponent* parent, const UnitGain& gain, const UnitGainPlaces& places = {},
                   Offer offer = Offer::Open);
};

}  // namespace Brindlemark
