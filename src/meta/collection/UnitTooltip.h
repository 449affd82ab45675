#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UICToolTipCustomizable;
class UnitGroup;

/// Lies over an opponent's group on the field. A tap tells what the group is, and shows what can't harm it
/// and which tomes it was trained with; a button beside each of these also lists their names.
class UICUnitTooltipHandler final : public UICanvas {
  public:
    TYPE_NAME(UICUnitTooltipHandler)
    void Construct(UIComponent* parent, UnitGroup* group);
    const UnitGroup& Group() const { return *m_group; }

  private:
    enum class Named { Nothing, Immunities, Tomes };
    /// A picture and a name.
    using Signs = std::vector<std::pair<std::string, std::string>>;
    void Open(Named named);
    void AddTitle(UICToolTipCustomizable* tooltip) const;
    void AddSigns(UICToolTipCustomizable* tooltip, const char* header, const Signs& signs, Named kind,
                  bool isNamed);
    Signs Immunities() const;
    Signs Tomes() const;

    Link<UnitGroup> m_group{Self()};
};

}  // namespace Brindlemark
