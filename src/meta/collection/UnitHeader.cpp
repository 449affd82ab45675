#include "meta/collection/UnitHeader.h"

#include <algorithm>

#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "meta/widgets/ArmyPowerMeter.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Tooltips.h"
#include "meta/widgets/UnitPicture.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;

std::vector<ImmunityTypes> ImmunitiesOf(const UnitData& unit) {
    static constexpr std::pair<std::string_view, ImmunityTypes> kAbilities[] = {
        {"ImmuneToStun", ImmunityTypes::STUN},
        {"ImmuneToMindControl", ImmunityTypes::MINDCONTROL},
        {"ImmutablyImmuneToMC", ImmunityTypes::MINDCONTROL},
        {"ImmuneToFreeze", ImmunityTypes::FREEZE},
        {"ImmutablyImmuneToFreeze", ImmunityTypes::FREEZE},
        {"ImmuneToBurn", ImmunityTypes::BURN},
        {"ImmutablyImmuneToBurn", ImmunityTypes::BURN},
        {"ImmuneToPlague", ImmunityTypes::PLAGUE},
        {"ImmutablyImmuneToPlague", ImmunityTypes::PLAGUE},
        {"ImmuneToForce", ImmunityTypes::FORCE},
        {"ImmuneToSlow", ImmunityTypes::SLOW},
        {"ImmuneToFear", ImmunityTypes::FEAR},
        {"ImmuneToDemoralized", ImmunityTypes::DEMORALIZED},
        {"ImmuneToCharm", ImmunityTypes::CHARM},
        {"ImmuneToTeleport", ImmunityTypes::TELEPORT},
    };
    std::vector<ImmunityTypes> immunities;
    for (size_t i = unit.abilities.size(); i-- > 0;)
        for (const auto& [ability, immunity] : kAbilities)
            if (ability == unit.abilities[i]) immunities.push_back(immunity);
    return immunities;
}

namespace {

/// A sign and what it means.
using Sign = std::pair<std::string, std::string>;

struct SignButton {
    const char *header, *headerColor;
    ButtonColors colors;
    std::vector<Sign> signs;
};

template <class Kind>
std::vector<Sign> SignsOf(const std::vector<Kind>& all, std::string (*picture)(Kind),
                          std::string (*text)(Kind)) {
    std::vector<Sign> signs;
    for (const Kind kind : all)
        signs.emplace_back(picture(kind), text(kind));
    return signs;
}

std::vector<SignButton> ButtonsFor(const UnitGroupData& group) {
    std::vector<UnitRoles> roles = group.unitRoles;
    const UnitData* unit = UnitDatabase::GetUnit(group.unitName);
    std::vector<SignButton> buttons;
    buttons.push_back({"roles_tooltip_header",
                       "#71A3FF",
                       {"7d6c4e",
                        "a7916c",
                        {"a28c69", "b19b75", "b8a17c", "b19b75", "a28c69", "827052", "7b694d", "827052"}},
                       SignsOf(UnitRoleHelpers::SortUnitRolesForDisplayOnUI(roles),
                               &UnitRoleHelpers::GetUISpriteFrameNameForRoleEnum,
                               &UnitRoleHelpers::GeTranslationKeyForRoleEnum)});
    buttons.push_back(
        {"factions_tooltip_header",
         "#ebf2c1",
         {"545953",
          "909586",
          {"83887c", "969b8c", "a3a796", "969b8c", "83887c", "686b63", "61635c", "686b63"}},
         SignsOf(UnitFactionHelpers::UnrollFactionBitmapIntoIndividualFactions(group.unitFactionBitmap),
                 &UnitFactionHelpers::UnitFactionToUnitFactionSpriteFrameName,
                 &UnitFactionHelpers::UnitFactionToLocalizationString)});
    buttons.push_back({"immunities_tooltip_header",
                       "#71A3FF",
                       {"39607e",
                        "5c88a3",
                        {"497596", "497596", "6f97ab", "497596", "497596", "2c5471", "274c69", "2c5471"}},
                       SignsOf(unit ? ImmunitiesOf(*unit) : std::vector<ImmunityTypes>{},
                               &UnitDebuffImmunities::GetUIElementForImmunityType,
                               &UnitDebuffImmunities::GetTranslationKeyForImmunityType)});
    std::erase_if(buttons, [](const SignButton& button) { return button.signs.empty(); });
    return buttons;
}

void AddSignButton(UIComponent* row, const SignButton& look, double size) {
    const auto count = static_cast<double>(look.signs.size());
    auto* button = Add<Corbeline::UICButton>(
        row, {.width = (1.2 * count + 0.4) * OwnHeight, .height = size * ParentHeight, .margins = 0});
    UIButtonDrawer::DrawCustomColoredButton(button, look.colors, ButtonBevelSize::Medium,
                                            ButtonEdgeSize::Small, false);
    std::string text;
    for (double i = 0; const auto& [picture, meaning] : look.signs) {
        const double middle = (i++ - (count - 1) / 2) * 1.2;
        Add<UICSpriteFitted>(button,
                             {.width = 1.1 * ParentHeight,
                              .height = 1.1 * ParentHeight,
                              .offset = {middle, 0, ParentHeight},
                              .depth = -5},
                             SpriteS::GetFrame(picture));
        text += (text.empty() ? "" : "\n") + I18n::Translate(meaning);
    }
    button->SetHitAction({button, [button, text, header = look.header, color = look.headerColor] {
                              New<UICToolTip>(button, text, I18n::Translate(header), color)->Open();
                          }});
}

}  // namespace

void AddUnitHeader(UIFramedPopup* popup, const UnitGroupData& group) {
    UIComponent* header = popup->m_header;
    UITextBase* title = popup->m_header->m_text;
    title->Place({.width = 0.5 * ParentWidth, .height = 0.55 * ParentHeight, .align = {.y = 0.95}});
    title->AdjustWidthToTextWidth(true);  // the set's icon stands beside the name
    if (const std::string color = GameManager::GetHeaderColorForUnitView(group.unitSet); !color.empty())
        title->SetFontColors({.color = color});
    if (UIUnitSetIcon* set = UIUnitSetIcon::CreateForUnit(title, group.name))
        set->Place(
            {.height = 1.1 * ParentHeight, .align = {0, 0.5}, .offset = {-1.15, 0, OwnWidth}, .depth = -6});
    auto* cost = Add<UICanvas>(
        header,
        {.width = 0.2 * ParentWidth, .height = 0.45 * ParentHeight, .align = {0.03, 0.6}, .depth = -5});
    Add<ArmyPowerIconList>(cost, {.align = {.x = 0}}, group.cost, ArmyPowerIconType::FILL);

    const std::vector<SignButton> buttons = ButtonsFor(group);
    double signs = 0;
    for (const SignButton& button : buttons)
        signs += 1.2 * static_cast<double>(button.signs.size()) + 0.6;
    auto* strip = Add<UICanvas>(
        header,
        {.height = 0.5 * ParentHeight, .align = {.y = 0}, .offset = {0, -0.42, OwnHeight}, .depth = -12});
    auto* row = Add<UIHorizontalList>(strip, {.height = 1 * ParentHeight});
    static_cast<UIList&>(*row).SetSpacing(0.2f, ParentHeight);
    // Those with very many get smaller, so that all of them fit.
    for (const SignButton& button : buttons)
        AddSignButton(row, button, std::min(1.0, 13 / signs));
}

}  // namespace Brindlemark
