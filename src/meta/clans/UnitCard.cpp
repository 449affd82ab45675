/*
 * Builds a unit card from a picture and a canvas below it, which holds a fragment bar, a maxed
 * plate or a plain count. Both Construct overloads set up the button first and then call AddUnit,
 * which makes the two parts that later calls use unchecked. The fuller overload goes on to skin,
 * name and level, and ends in AddProgress unless the player has nothing.
 */
#include "meta/clans/UnitCard.h"

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Economy.h"
#include "content/I18n.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/UILevelIndicator.h"
#include "meta/widgets/UnitPicture.h"

namespace Brindlemark {

using Corbeline::UICTextFitted;
using enum RelativeTo;

void UIUnitCard::AddUnit(const std::string& unitGroup) {
    // Strips margins and drawing from the button, so this has to come after UICButton::Construct.
    SetMargins(0);
    RemoveDrawHandler();
    m_unit = Add<UIUnitFragment>(this, {.height = 1.25 * ParentWidth, .align = {.y = 1}}, unitGroup);
    m_progress = Add<UICanvas>(
        this, {.width = 0.9 * ParentWidth, .height = 0.2 * ParentWidth, .align = {.y = 0.12}, .depth = -12});
}

void UIUnitCard::Construct(UIComponent* parent, const std::string& unitGroup) {
    UICButton::Construct(parent);
    AddUnit(unitGroup);
    SetTouchableOff();
}

void UIUnitCard::Construct(UIComponent* parent, const std::string& unitGroup,
                           const Data::SkinDataObject* skin, int level, PlayerInventoryData* inventory) {
    UICButton::Construct(parent);
    AddUnit(unitGroup);
    m_unit->m_unit->SetSkin(skin);
    auto* name =
        Add<UICTextFitted>(this,
                           {.width = 1.35 * ParentWidth,
                            .height = 0.17 * ParentWidth,
                            .align = {.y = 0},
                            .offset = {0, 0.39, ParentWidth},
                            .depth = -12},
                           I18n::Translate(unitGroup + "_singular"), ClansStateUI::ClanButtonLabelFont());
    name->Hide();
    // Kept before the early return below, so a grey card can show its name too.
    m_name = name;
    if (level <= NOTHING) {
        m_unit->SetGrayscale();
        SetTouchableOff();
        return;
    }
    // ONLY_FRAGMENTS (-1) gets no level indicator but still goes on to its bar.
    if (level >= 0)
        New<UILevelIndicator>(Add<UICanvas>(this, {.width = 0.42 * ParentWidth,
                                                   .height = 0.42 * ParentWidth,
                                                   .align = {1, 1},
                                                   .offset = {0.06, 0.04, ParentWidth},
                                                   .depth = -12}),
                              level);
    AddProgress(unitGroup, level, inventory);
}

void UIUnitCard::AddProgress(const std::string& unitGroup, int level, PlayerInventoryData* inventory) {
    // Tested before the inventory, so a maxed unit has its plate even without one.
    if (level >= Economy::MaxUpgradeLevel()) {
        New<UIMaxedPlate>(m_progress);
        return;
    }
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(unitGroup);
    if (!inventory || !group) return;
    // A unit not yet owned aims at 1 fragment; one at level 3 aims at the cost of level 4.
    const int needed = level < 0 ? 1 : Economy::GetUpgradeFragmentCost(group->rarity, level + 1);
    // At least 1, so that the bar's maximum can't be zero.
    New<UICUnitProgressBar>(m_progress, inventory->GetUnitFragments(unitGroup), std::max(needed, 1),
                            FragmentBarLook{.whenFull = FragmentBarLook::WhenFull::Arrow});
}

void UIUnitCard::SetSimpleCount(int count) {
    // Clearing first keeps repeated calls from stacking texts.
    m_progress->DestroyChildren();
    Add<UICTextFitted>(m_progress, {.height = 1.5 * ParentHeight}, "+" + IntText(count),
                       ClansStateUI::ClanNameBannerFont());
}

void UIUnitCard::UnitNameVisibility(bool isVisible) {
    // Plain cards have no name, so the call does nothing for them.
    if (m_name) isVisible ? m_name->Show() : static_cast<void>(m_name->Hide());
}

}  // namespace Brindlemark
