#include "meta/collection/UnitTooltip.h"

#include "base/Text.h"
#include "battle/units/TomeDescription.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "content/I18n.h"
#include "data/Inventory.h"
#include "data/Tomes.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "meta/collection/UnitHeader.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/TomePicture.h"
#include "meta/widgets/Tooltips.h"
#include "meta/widgets/UILevelIndicator.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Lists.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

/// A saga's own groups are called like the usual ones, behind four more letters.
std::string UsualName(const std::string& group) {
    constexpr std::string_view kSaga = "Saga";
    return group.find(kSaga) != std::string::npos ? group.substr(kSaga.size()) : group;
}

}  // namespace

void UICUnitTooltipHandler::Construct(UIComponent* parent, UnitGroup* group) {
    constexpr float kSize = 1.45f;  // in the world
    m_group = group;
    UICanvas::Construct(parent, true, "ToolTipHandler");
    const Engine::Camera& camera = *CameraS::m_mainCamera;
    const Vector3 place = group->m_TC->transform->Position();
    // The group's place is where its units stand.
    const Vector2 middle = Vector2(camera.WorldToScreen(place)) -
                           Vector2(UIManager::ScreenWidth, 0.95f * UIManager::ScreenHeight) / 2.0f -
                           Vector2(parent->m_TC->transform->Position());
    const double size =
        2 * kSize * (camera.WorldToScreen(place + Vector3(1, 0, 0)).x - camera.WorldToScreen(place).x);
    Place(
        {.width = size * World, .height = size * World, .offset = {middle.x, middle.y, World}, .depth = 50});
    SetHitAction({this, [this] { Open(Named::Nothing); }});
}

UICUnitTooltipHandler::Signs UICUnitTooltipHandler::Immunities() const {
    Signs signs;
    for (const ImmunityTypes immunity : ImmunitiesOf(*m_group->m_unit))
        signs.emplace_back(UnitDebuffImmunities::GetUIElementForImmunityType(immunity),
                           I18n::Translate(UnitDebuffImmunities::GetTranslationKeyForImmunityType(immunity)));
    return signs;
}

UICUnitTooltipHandler::Signs UICUnitTooltipHandler::Tomes() const {
    Signs signs;
    for (const auto& [slot, skill] : m_group->m_tomesAttachedToGroup) {
        const Data::TomeDataObject* tome = skill ? UnitDatabase::GetTome(skill->tomeId) : nullptr;
        if (tome)
            signs.emplace_back(tome->tomeId, TomeDescription::GetTranslatedTomeName(
                                                 tome->tomeId, tome->family, tome->tomeLevel));
    }
    return signs;
}

/// Long enough to be read, and once more for those who want the names.
void UICUnitTooltipHandler::Open(Named named) {
    constexpr float kLetter = 0.06f, kSign = 0.8f, kKind = 0.7f;
    const std::string name = UsualName(m_group->m_data->name);
    const std::string description = I18n::Translate(name + "Description");
    const std::string title = I18n::Translate(name) + UnitFactionHelpers::UnitFactionBitmapToLocalizedString(
                                                          m_group->m_data->unitFactionBitmap);
    const Signs immunities = Immunities(), tomes = Tomes();
    const auto count = static_cast<float>(immunities.size() + tomes.size());
    TooltipForm form;
    form.seconds = kLetter * static_cast<float>(2 * Utf16Length(title) + Utf16Length(description)) +
                   kKind * static_cast<float>(!immunities.empty() + !tomes.empty()) + kSign * (count + 1);
    auto* tooltip = New<UICToolTipCustomizable>(this, form);
    static_cast<UIList&>(*tooltip->m_contentList).SetSpacing(0.015f, ParentWidth);
    AddTitle(tooltip);
    tooltip->AddText(description)->SetColor("ad995f");
    AddSigns(tooltip, "immunities_tooltip_header", immunities, Named::Immunities, named == Named::Immunities);
    AddSigns(tooltip, "skill_tomes", tomes, Named::Tomes, named == Named::Tomes);
    tooltip->Open();
}

void UICUnitTooltipHandler::AddTitle(UICToolTipCustomizable* tooltip) const {
    const UnitGroupData& group = *m_group->m_data;
    auto* row = Add<UICanvas>(tooltip->m_contentList.Get(),
                              {.width = 1 * ParentWidth, .height = 0.15 * ParentWidth, .depth = -2});
    const auto addText = [row](const std::string& text, double height, double y, const char* color) {
        FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
        font.colors.color = color;
        Add<UICTextFitted>(row,
                           {.width = 0.68 * ParentWidth, .height = height * ParentHeight, .align = {.y = y}},
                           text, font);
    };
    addText(I18n::Translate(UsualName(group.name)), 0.58, 1, "f2de85");
    addText(UnitFactionHelpers::UnitFactionBitmapToLocalizedString(group.unitFactionBitmap), 0.36, 0,
            "d0bd9f");
    auto* badge =
        Add<UICanvas>(row, {.width = 1.33 * OwnHeight, .height = 0.9 * ParentHeight, .align = {.x = 1}});
    const int level = m_group->LevelUsedForUnitInfo();
    auto* indicator = New<UILevelIndicator>(badge, level);
    if (group.HasTag("elite"))
        indicator->m_badgeBackground->SetFrame(
            SpriteS::GetFrame(UnitGroup::GetBadgeGraphicsNameByLevel(level, true)));
}

void UICUnitTooltipHandler::AddSigns(UICToolTipCustomizable* tooltip, const char* header, const Signs& signs,
                                     Named kind, bool isNamed) {
    if (signs.empty()) return;
    Add<UITooltipDivider>(tooltip->m_contentList.Get(), {}, I18n::Translate(header), "6782a6");
    const auto count = static_cast<double>(signs.size());
    auto* row = Add<UICanvas>(tooltip->m_contentList.Get(),
                              {.width = 1 * ParentWidth, .height = 0.11 * ParentWidth, .depth = -2});
    std::string names;
    for (double i = 0; const auto& [picture, name] : signs) {
        auto* place = Add<UICanvas>(
            row, {.width = 1 * OwnHeight, .offset = {1.1 * (i++ - (count - 1) / 2), 0, ParentHeight}});
        if (kind == Named::Tomes)
            New<UITomePicture>(place, picture, UITomePicture::Form::Stone);
        else
            New<UICSpriteFitted>(place, SpriteS::GetFrame(picture));
        names += (names.empty() ? "" : "\n") + name;
    }
    if (isNamed) {
        tooltip->AddText(names);
        return;
    }
    auto* info = Add<UICButton>(
        row,
        {.width = 1 * OwnHeight, .height = 0.8 * ParentHeight, .margins = 0, .align = {.x = 1}, .depth = -4},
        Delegate<void()>(this, [this, kind] { Open(kind); }));
    info->RemoveDrawHandler();
    EntityManager::AddTagForEntity(info->m_entity, header);
    New<UICSpriteFitted>(info, SpriteS::GetFrame("shop_wooden_info_button"));
}

}  // namespace Brindlemark
