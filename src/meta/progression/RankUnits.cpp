#include "meta/progression/RankUnits.h"

#include <algorithm>

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "content/I18n.h"
#include "data/Definitions.h"
#include "meta/collection/UnitCard.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/RankBadges.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

void UIBlockRankUnits::Construct(UIComponent* container, PlayerInventoryData* inventory, int rank,
                                 bool isUnlocked) {
    static constexpr const char* kColors[] = {"4F6A80", "6D5F50", "56684D", "5E544E", "455259", "58454A",
                                              "40574B", "466361", "655C4D", "746F67", "575967", "7C5242",
                                              "3D5970", "4B7171", "75474A", "325D4B", "287164"};
    constexpr int kUnitsPerRow = 3;
    UIBlockScaleToContentHeight::Construct(container);
    const UIColor color =
        isUnlocked ? kColors[std::clamp(rank, 0, static_cast<int>(std::size(kColors)) - 1)] : "3F3E3E";
    SetDrawHandler(UIDrawHandlers::Filled(color));

    auto* header = Add<UICanvas>(this, {.width = 0.94 * ParentWidth, .height = 0.12 * OwnWidth});
    auto* shield = Add<UICRankShieldIcon>(
        header, {.width = 1.4 * OwnHeight, .height = 1.5 * ParentHeight, .align = {.x = 0}, .depth = -3},
        rank);
    New<Corbeline::UICTextFitted>(shield->m_rankTextCanvas, IntText(rank),
                                  BMUIConfig::GetBannerRankFontData());
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    if (!isUnlocked) font.colors = BMUIConfig::UnitInventoryDisabledRankHeaderFontColors;
    auto* name = Add<Corbeline::UICTextFitted>(
        header, {.width = 0.76 * ParentWidth, .height = 0.6 * ParentHeight, .align = {.x = 1}, .depth = -4},
        I18n::Translate(std::to_string(rank) + "_rank_name"), font);
    name->SetTextAlign(Align::Left);

    std::vector<const UnitGroupData*> groups = UnitDatabase::GetUnitGroupsInRank(rank, "hideInventory");
    UnitGroupSorting::SortUnitList(groups);
    AddGrid(this, kUnitsPerRow, groups,
            [inventory](UIComponent* row, const UnitGroupData* group) {
                return New<UICUnit>(row, group, DefaultSkinOf(group->name), inventory);
            },
            {.cellHeight = 1.4 * OwnWidth});
}

}  // namespace Brindlemark
