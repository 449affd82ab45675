#include "meta/widgets/UnitPicture.h"

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Economy.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Cosmetics.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "meta/widgets/Tooltips.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;

const Data::SkinDataObject* DefaultSkinOf(const std::string& unitGroup) {
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(unitGroup);
    return group ? UnitDatabase::GetDefaultSkinData(group->unitName) : nullptr;
}

void UIUnitPicture::Construct(UIComponent* parent, const Data::SkinDataObject* skin, float scale) {
    UICBundledFittedTexture::Construct(parent, skin ? skin->uiAssetName : "");
    m_scale = scale;
    PlaceFor(skin);
}

void UIUnitPicture::SetSkin(const Data::SkinDataObject* skin) {
    SetTextureUsingAssetName(skin ? skin->uiAssetName : "");
    PlaceFor(skin);
}

void UIUnitPicture::PlaceFor(const Data::SkinDataObject* skin) {
    const Vector2 offset = skin ? skin->UiOffset() : Vector2(0);
    Place({.width = (skin ? skin->UiWidthMpl() : 1) * m_scale * ParentWidth,
           .align = {.y = 0},
           .offset = {offset.x, offset.y, ParentWidth}});
}

// --- Unit sets

void UIUnitSetIcon::Construct(UIComponent* parent, Frame* frame, const std::string& setName) {
    UICSpriteFitted::Construct(parent, frame);
    m_setName = setName;
}

UIUnitSetIcon* UIUnitSetIcon::CreateForUnit(UIComponent* parent, const std::string& unitGroupName) {
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(unitGroupName);
    return group ? CreateUnitSetIcon(parent, group->unitSet) : nullptr;
}

UIUnitSetIcon* UIUnitSetIcon::CreateForGacha(UIComponent* parent, const std::string& gachaId) {
    const Data::GachaConfigDataObject* chest = UnitDatabase::GetGacha(gachaId);
    return chest ? CreateUnitSetIcon(parent, chest->customPool, "contains_special_rewards") : nullptr;
}

UIUnitSetIcon* UIUnitSetIcon::CreateUnitSetIcon(UIComponent* parent, const std::string& setName,
                                                const char* description) {
    Frame* frame = setName.empty() ? nullptr : SpriteS::GetFrame("set_icon_" + setName, false);
    if (!frame) return nullptr;
    auto* icon = New<UIUnitSetIcon>(parent, frame, setName);
    icon->m_description = description;
    icon->Place({.stopsTouches = true});
    icon->SetHitAction({icon, [icon] { Explain(icon, icon->m_setName, icon->m_description); }});
    return icon;
}

void UIUnitSetIcon::Explain(UIComponent* explained, const std::string& setName, const char* description) {
    const std::string color = GameManager::GetTooltipHeaderColor(setName);
    New<UICToolTip>(explained, I18n::Translate(description), I18n::Translate("unitset_" + setName),
                    color.empty() ? UIColor(kWhite) : UIColor(color))
        ->Open();
}

// --- Fragments

Frame* FragmentTile(std::string_view rarity) {
    static constexpr const char* kRarities[] = {"common", "common", "rare", "mythic"};
    return SpriteS::GetFrame("unit_fragment_background_" +
                             std::string(kRarities[ItemKinds::GetRarityValue(rarity)]));
}

void UIUnitFragment::Construct(UIComponent* parent, const std::string& unitGroup, int count, float unitSize) {
    UICanvas::Construct(parent, false, "UIUnitFragment");
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(unitGroup);
    m_background = New<UICSpriteFitted>(this, FragmentTile(group ? group->rarity : ""));
    m_background->SetMargins({0, 0, 0, 0.25, OwnWidth});
    auto* place = Add<UICanvas>(
        m_background,
        {.width = 0.9 * ParentWidth, .height = 1.2 * OwnWidth, .offset = {0, 0.075, ParentWidth}});
    m_unit = New<UIUnitPicture>(place, unitGroup, unitSize);
    m_setIcon = UIUnitSetIcon::CreateForUnit(m_background, unitGroup);
    if (m_setIcon)
        m_setIcon->Place({.width = 0.325 * ParentWidth,
                          .align = {0, 1},
                          .offset = {-0.17, -0.08, ParentWidth},
                          .depth = -10});
    if (count > 0) CreateFragmentCounter(count);
}

void UIUnitFragment::CreateFragmentCounter(int count) {
    auto* place = Add<UICanvas>(m_background, {.width = 0.85 * ParentWidth,
                                               .height = 0.3 * ParentWidth,
                                               .align = {.y = 0},
                                               .offset = {0, -0.08, ParentWidth},
                                               .depth = -2});
    New<Corbeline::UICTextFitted>(place, IntText(count), BMUIConfig::GetFragmentCounterFontColors())
        ->SetMinMaxFontSize(0, 1);
}

void UIUnitFragment::SetGrayscale() {
    Apply(m_background, {.saturation = -1, .brightness = -0.25f, .contrast = -0.4f});
    Apply(m_unit, {.saturation = -1, .brightness = -0.1f, .contrast = -0.25f});
}

// --- The podium

namespace {

constexpr double kPile = 0.29, kFoot = 0.05;

double SlabHeight(const std::string& rarity) {
    return kPile / Economy::GetMaximumUnits(rarity);
}

}  // namespace

void UICUnitPodiumLayout::Construct(UIComponent* parent, const std::string& rarity, int slabs) {
    UICanvas::Construct(parent);
    m_rarity = rarity;
    m_unitCanvas = Add<UICanvas>(
        this, {.width = 1.15 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.y = 1}, .depth = -2});
    m_costCanvas = Add<UICanvas>(
        this,
        {.height = 0.25 * ParentWidth, .align = {0, 0}, .offset = {-0.055, 0.1, ParentWidth}, .depth = -3});
    SetSlabs(slabs);
}

void UICUnitPodiumLayout::SetSlabs(int slabs) {
    const double slab = SlabHeight(m_rarity);
    m_unitCanvas->Place({.offset = {0, slab * slabs + kFoot - kPile, ParentWidth}});
    if (m_slabs) m_slabs->DestroyNow();
    m_slabs = nullptr;
    UIComponent* below = this;
    for (int i = 0; i < slabs; ++i) {
        auto* next = Add<UICSpriteFitted>(
            below,
            {.align = {.y = 0}, .offset = {0, i == 0 ? 0 : slab, ParentWidth}, .depth = i == 0 ? 0 : -0.1f},
            SpriteS::GetFrame("podium_" + m_rarity));
        next->SetSharedMaterial(GameManager::m_sharedUIAtlasTransparentMaterial);
        if (i == 0) {
            m_slabs = next;
            auto* shadow = Add<UICanvas>(next, {.width = 1.13 * ParentWidth,
                                                .height = 1.13 * ParentHeight,
                                                .offset = {0.065, -0.24, ParentWidth},
                                                .depth = 2});
            New<UICSpriteFitted>(shadow, SpriteS::GetFrame("podium_shadow"));
        }
        below = next;
    }
}

}  // namespace Brindlemark
