#include "meta/army/UnitAdButton.h"

#include "battle/units/UnitGroupData.h"
#include "content/I18n.h"
#include "data/Inventory.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/FragmentBar.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"

namespace Brindlemark {

using enum RelativeTo;

void UICAdButton::Construct(UIComponent* parent, const UnitGroupData* group, Data::InventoryUnit* unit,
                            PlayerInventoryData* inventory, const char* deployAction,
                            const char* upgradeAction) {
    UICButton::Construct(parent, unit ? upgradeAction : deployAction, nullptr,
                         unit ? Any(unit->inventoryId) : Any());
    SetMargins(0);
    m_unit = unit;
    m_inventory = inventory;
    m_fragments = inventory->GetUnitFragments(group->name);
    m_fragments->AddListener(this);
    const bool isMaxed = unit && inventory->UnitLevelIsMaxed(unit);
    if (isMaxed) SetTouchableOff();
    AddContents(isMaxed);
    Color(isMaxed);
}

void UICAdButton::DestroyNow(bool removeFromManager) {
    if (m_fragments) m_fragments->RemoveListener(this);
    UICButton::DestroyNow(removeFromManager);
}

void UICAdButton::AddContents(bool isMaxed) {
    Add<Corbeline::UICTextFitted>(
        this,
        {.width = 0.9 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.y = isMaxed ? 0.5 : 0.85}},
        I18n::Translate(isMaxed  ? "max_level"
                        : m_unit ? "FREE"
                                 : "deploy_unit_button"),
        BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    if (isMaxed) return;
    Add<Corbeline::UICSpriteFitted>(this, {.height = 0.4 * ParentHeight, .align = {.y = 0.1}},
                                    SpriteS::GetFrame("resource_gold_pile"));
}

void UICAdButton::Color(bool isMaxed) {
    if (isMaxed)
        return UIButtonDrawer::DrawCustomColoredButton(this, MaxLevelColors(), ButtonBevelSize::Medium,
                                                       ButtonEdgeSize::Small);
    const bool canRise = m_unit && m_inventory->CanAffordUpgradeWithFragments(m_unit);
    UIButtonDrawer::DrawButton(this, canRise ? ButtonColorScheme::Orange : ButtonColorScheme::Gray);
}

void UICAdButton::UIValueChanged(ObservableValue*) {
    Color(m_unit && m_inventory->UnitLevelIsMaxed(m_unit));
    Update();
}

}  // namespace Brindlemark
