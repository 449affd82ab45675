#pragma once

#include "meta/army/ArmyScreen.h"

namespace Brindlemark {

class UICosmeticCard;
class UnitGroupData;

/// All skins of a unit. The army wears the one that is chosen at once; units that this one summons dress to
/// match.
class MenuStateUnitSkins final : public ArmyDialogState {
  public:
    TYPE_NAME(MenuStateUnitSkins)
    void Construct(const ArmyScreen& above, const UnitGroupData* group);
    void Enter() override;

  private:
    void Choose(const std::string& skin);

    Ref<const UnitGroupData> m_group;
    std::vector<Handle<UICosmeticCard>> m_cards;
};

}  // namespace Brindlemark
