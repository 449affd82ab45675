#include "meta/widgets/UnitGain.h"

#include "base/Text.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Economy.h"
#include "content/I18n.h"
#include "data/Gacha.h"
#include "framework/TransformS.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/Tooltips.h"
#include "meta/widgets/UILevelIndicator.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

UnitGain GainOf(PlayerInventoryData& inventory, const GenericItemData& item) {
    UnitGain gain;
    const ObservableValue* fragments = inventory.GetUnitFragments(item.name);
    gain.fragments = fragments ? fragments->GetCurrentValue() : 0;
    gain.offered = item.amount;
    const Data::InventoryUnit* best = inventory.GetHighestLevelUnit(item.name);
    gain.isOwned = best != nullptr;
    gain.isNew = !best && gain.fragments < 1;
    if (const UnitGroupData* group = UnitDatabase::GetUnitGroup(item.name)) gain.set = group->unitSet;
    if (!best) return gain;

    const Data::InventoryUnit* rising = inventory.GetHighestLevelUnit(item.name, false, true);
    gain.level = (rising ? rising : best)->unitLevel;
    gain.isMaxed = gain.level >= Economy::MaxUpgradeLevel();
    if (gain.isMaxed) return gain;
    gain.needed = std::max(Economy::GetUpgradeFragmentCost(
                               GenericItemData::GetItemRarity(item.category, item.name, 0), gain.level + 1),
                           1);
    gain.canUpgrade = gain.fragments + gain.offered >= gain.needed;
    return gain;
}

void UINewLabel::Construct(UIComponent* parent, float degrees) {
    UICTextFitted::Construct(parent, ToUpper(I18n::Translate("New")), BMUIConfig::GetRewardNewTextFontData());
    SetTextAlign(Align::Left);
    SetMinMaxFontSize(0, 1, OwnHeight);
    m_degrees = degrees;
}

void UINewLabel::ExplainOnTap(UIComponent* label) {
    label->Place({.stopsTouches = true});
    label->SetHitAction({label, [label] {
                             New<UICToolTip>(label, I18n::Translate("new_unit_tooltip_description"),
                                             I18n::Translate("new_unit_tooltip_header"), "95ff00")
                                 ->Open();
                         }});
}

void UINewLabel::ShowForUnit(const std::string& set) {
    const std::string sign = "set_icon_" + set;
    const bool hasSign = !set.empty() && SpriteS::GetFrame(sign, false);
    SetText("<sprite name=\"" + (hasSign ? sign : "gacha_pool_icon") + "\">" + Text());
    if (!hasSign) return ExplainOnTap(this);
    Place({.stopsTouches = true});
    SetHitAction({this, [this, set] { UIUnitSetIcon::Explain(this, set); }});
}

void UINewLabel::Layout() {
    UICTextFitted::Layout();
    TransformS::SetRotation(m_TC, {0, 0, m_degrees});
}

void UIUnitGain::Construct(UIComponent* parent, const UnitGain& gain, const UnitGainPlaces& places,
                           Offer offer) {
    UICanvas::Construct(parent);
    if (gain.isNew) {
        if (offer != Offer::Closed) Add<UINewLabel>(this, places.newLabel)->ShowForUnit(gain.set);
        return;
    }
    if (gain.isOwned) {
        auto* holder = Add<UICanvas>(this, places.level);
        New<UILevelIndicator>(holder, gain.level, offer == Offer::Closed);
        if (gain.canUpgrade && offer == Offer::Open)
            Add<UIUpgradeArrow>(holder, {.width = 0.6 * ParentHeight,
                                         .height = 0.8 * ParentHeight,
                                         .offset = {0, 0.75, ParentHeight},
                                         .depth = -10});
    }
    if (offer == Offer::Closed || (offer == Offer::Taken && gain.isOwned)) return;
    if (gain.isMaxed) {
        Add<UIMaxedPlate>(this, places.bar);
        return;
    }
    Add<UICUnitProgressBar>(
        this, places.bar, New<ObservableValue>(gain.fragments), gain.needed,
        FragmentBarLook{
            .whenFull = FragmentBarLook::WhenFull::Nothing, .offered = gain.offered, .isSmooth = true});
}

}  // namespace Brindlemark
