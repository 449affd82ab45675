#include "meta/battle/UIBattleEntryCard.h"

#include "battle/units/UnitGroup.h"
#include "content/SoundManager.h"
#include "framework/TransformS.h"
#include "meta/battle/UIBattleStart.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using enum RelativeTo;

void UIBattleEntryCard::Construct(UIComponent* hud, const Content& content) {
    constexpr float kAppear = 0.175f, kBetween = 0.1f;
    UIVerticalList::Construct(hud, "Entry card");
    constexpr float kBehindLevels = UnitGroup::UPGRADE_PLAQUE_Z_OFFSET + 60;
    Place({.align = {.y = 0.6f}, .depth = kBehindLevels});
    auto* portrait = Add<UICanvas>(this, {.width = 1 * OwnHeight, .height = 0.175 * ScreenShortest});
    Add<Corbeline::UICBundledFittedTexture>(portrait, {.height = 1.5 * ParentHeight, .align = {.y = 0}},
                                            content.portrait);
    FontData title = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    title.colors.color = content.titleColor;
    FontData subtitle = BMUIConfig::GetCountDownFontData();
    subtitle.size = 1;
    subtitle.colors = {.color = "ffffff",
                       .shadow = "4242427a",
                       .outline = "a49283",
                       .gradientTop = "ece0d3",
                       .gradientBottom = "fefbf9",
                       .outlineWidth = 0.115f};
    m_rows = {portrait,
              Add<Corbeline::UICTextFitted>(this, {.width = 1 * ScreenWidth, .height = 0.06 * ScreenShortest},
                                            content.title, title),
              Add<Corbeline::UICTextFitted>(this, {.width = 1 * ScreenWidth, .height = 0.15 * ScreenShortest},
                                            content.subtitle, subtitle)};
    Update();
    for (size_t i = 0; i < m_rows.size(); ++i)
        PopIn(m_rows[i], {.from = 0.5f,
                          .seconds = kAppear,
                          .after = kBetween * static_cast<float>(i + 1),
                          .style = TweenStyle::BackOut});
    SoundManager::PlayUISound("/UIButtonGeneral");
    SoundManager::PlayUISound("/SkirmishWaveStart");
}

void UIBattleEntryCard::Leave() {
    constexpr float kShrink = 0.15f, kBetween = 0.25f;
    for (size_t i = 0; i < m_rows.size(); ++i) {
        const Handle<UIComponent> row = m_rows[i];
        if (!row) continue;
        const bool isLast = i + 1 == m_rows.size();
        row->ScaleTo({.to = 0.5f,
                      .seconds = kShrink,
                      .after = kBetween * static_cast<float>(i),
                      .style = TweenStyle::BackIn,
                      .then = {this, [this, row, isLast] {
                                   if (isLast) return DestroyNow();
                                   if (row) TransformS::SetScale(row->m_TC, 0);
                               }}});
    }
}

}  // namespace Brindlemark
