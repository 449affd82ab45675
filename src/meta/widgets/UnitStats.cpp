#include "meta/widgets/UnitStats.h"

#include <cmath>

#include "base/Numbers.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Economy.h"
#include "content/I18n.h"
#include "framework/TransformS.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

/// Large numbers have no decimals. Both lines of a stat have as many as the next amount.
std::string StatText(double value, double next, const UnitData::Stat& stat) {
    const int decimals = next >= 100 ? 0 : next > 9 ? 1 : 2;
    const std::string text = I18n::Number(ShortText(value, decimals));
    if (stat.isSeconds) return text + "<size=85%>" + I18n::Translate("seconds_short") + "</size>";
    return stat.isPercentage ? text + "<size=75%> %</size>" : text;
}

/// How far icons stand from the left, since they aren't equally wide.
double IconMargin(std::string_view icon) {
    static constexpr std::pair<std::string_view, double> kMargins[] = {
        {"upgrade_stat_health", 0.1},      {"upgrade_stat_buff", 0.04},  {"upgrade_stat_group_size", 0.14},
        {"upgrade_stat_damage", 0.04},     {"upgrade_stat_reach", 0.12}, {"upgrade_stat_range", 0.04},
        {"upgrade_stat_area_damage", 0.07}};
    const auto* margin = std::ranges::find(kMargins, icon, &std::pair<std::string_view, double>::first);
    return margin == std::end(kMargins) ? 0 : margin->second;
}

void AddLine(UIComponent* list, const std::string& text, bool isCurrent) {
    auto* place = Add<UICanvas>(list, {.height = 1 * Siblings, .align = {.x = 0}});
    auto* line = New<UICTextFitted>(place, text, BMUIConfig::GetStatsFontData(isCurrent));
    line->SetTextAlign(Align::Left);
    line->SetMinMaxFontSize(0.3f, 0.9f, ParentHeight);
}

}  // namespace

void UICUnitUpgradeUIStats::Construct(UIComponent* parent, const UnitGroupData* group,
                                      Data::InventoryUnit* unit) {
    UICanvas::Construct(parent);
    m_group = group;
    m_unit = unit;
    CreateStatsList();
}

void UICUnitUpgradeUIStats::CreateStatsList() {
    m_arrows.clear();
    m_grown.clear();
    const UnitData* unit = UnitDatabase::GetUnit(m_group->unitName);
    if (!unit) return;
    const int level = m_unit ? m_unit->unitLevel : Economy::GetUnitMinimumLevel(m_group->rarity);
    const auto count = static_cast<double>(unit->iconStatPairs.Count());
    // Few stats stand together in the middle.
    const double margin = count <= 1 ? 0.375 : std::max((count == 2 ? 0.05 : 0) + (6 - count) * 0.055, 0.0);
    m_row = Add<UIFixedWidthHList>(this, {.margins = {margin, 0, ParentWidth}, .depth = -8}, 0,
                                   "Horizontal arranger");
    for (const auto& [tag, icon] : unit->iconStatPairs) {
        const auto at = [&, &name = tag](int wanted) { return unit->GetStatAmount(name, *m_group, wanted); };
        const UnitData::Stat old = at(std::max(level - 1, 1)), now = at(level),
                             next = at(m_unit ? level + 1 : level);
        const bool grows = !Approximately(now.amount, next.amount) && level < Economy::MaxUpgradeLevel();

        auto* entry = Add<UICanvas>(m_row.Get(), {.width = 1 * Siblings});
        auto* left = Add<UICanvas>(entry, {.width = 0.5 * ParentWidth, .align = {.x = 0}});
        auto* holder = Add<UICanvas>(left, {.width = 0.9 * ParentHeight,
                                            .height = 0.9 * ParentHeight,
                                            .align = {1, grows ? 0.425f : 0.5f},
                                            .depth = -1});
        auto* iconPlace = Add<UICanvas>(holder, {.margins = {IconMargin(icon), 0, 0, 0, OwnWidth}});
        New<UICSpriteFitted>(iconPlace, SpriteS::GetFrame(icon));
        if (grows)
            m_arrows.emplace_back(Add<UICSpriteFitted>(iconPlace,
                                                       {.width = 0.6 * ParentHeight,
                                                        .height = 0.6 * ParentHeight,
                                                        .offset = {0, 0.45, ParentHeight},
                                                        .depth = -2},
                                                       SpriteS::GetFrame("upgrade_stat_up_arrow")));
        auto* lines = Add<UIFixedHeightVList>(
            entry,
            {.width = 0.42 * ParentWidth,  // leaves long amounts away from the next icon
             .height = (grows ? 0.8 : 0.4) * ParentHeight,
             .align = {.x = 0.86f}});
        if (grows) AddLine(lines, StatText(next.amount, next.amount, next), false);
        AddLine(lines, StatText(now.amount, next.amount, next), true);
        if (now.amount > old.amount) m_grown.emplace_back(entry);
    }
}

void UICUnitUpgradeUIStats::UpdateStats() {
    DestroyChildren();
    CreateStatsList();
    Update();
    for (const Handle<UIComponent>& entry : m_grown)
        ShowParticles(entry, BM_RESOURCE::UpgradeUnitStatUIEffect_Template, 0.3f * m_actualHeight,
                      {0, 0, -15});
}

void UICUnitUpgradeUIStats::Step() {
    UICanvas::Step();
    for (const Handle<UIComponent>& arrow : m_arrows)
        if (arrow) TransformS::SetScale(arrow->m_TC, BeatingScale(0.25f));
}

// --- In a line

void UICStatRow::Construct(UIComponent* parent, const std::string& icon, const Change& change) {
    UICanvas::Construct(parent);
    const bool rises = change.canAfford && change.next;
    const std::string unit = change.isPercentage ? "<size=75%>%</size>"
                             : change.isSeconds  ? "<size=75%>s</size>"
                                                 : "";
    auto* picture = Add<UICSpriteFitted>(this, {.align = {.x = 0}}, SpriteS::GetFrame(icon));
    if (!rises) ShowAs(picture, PictureLook::Grey);
    auto* amounts = Add<UIFixedWidthHList>(this, {.width = 0.8 * ParentWidth, .align = {.x = 1}}, 0,
                                           "Horizontal arranger");
    const auto addAmount = [&](double amount, const FontData& font) {
        auto* text = New<UICTextFitted>(Add<UICanvas>(amounts, {.width = 1 * Siblings}),
                                        I18n::Number(ShortText(amount, 2)) + unit, font);
        text->SetTextAlign(Align::Right);
        text->SetMinMaxFontSize(0, 0.75f, ParentHeight);
    };
    addAmount(change.amount, BMUIConfig::GetStatFontData(rises));
    if (!change.next) return;
    auto* arrow =
        Add<UICSpriteFitted>(Add<UICanvas>(amounts, {.width = 0.5 * Siblings}),
                             {.height = 0.45 * ParentHeight}, SpriteS::GetFrame("upgrade_stat_arrow"));
    if (!rises) ShowAs(arrow, PictureLook::Grey);
    addAmount(*change.next, BMUIConfig::GetStatUpgradeFontData(change.canAfford));
}

}  // namespace Brindlemark
