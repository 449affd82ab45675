#include "meta/collection/ChestEntries.h"

#include <algorithm>

#include "common/BmState.h"
#include "data/Gacha.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/widgets/Lists.h"

namespace Brindlemark {

using enum RelativeTo;

int CountRowsOfEntries(const Data::GachaConfigDataObject* chest, int perRow) {
    const int count = chest ? static_cast<int>(chest->gachaEntries.size()) : 0;
    return std::max((count + perRow - 1) / perRow, 1);
}

void AddChestEntries(UIComponent* place, const Data::GachaConfigDataObject& chest, int perRow,
                     const RewardSource& source) {
    auto* rows = New<UIFixedHeightVList>(place);
    UIFixedWidthHList* row = nullptr;
    int count = 0;
    for (const Ref<Data::GachaEntryDataObject>& entry : chest.gachaEntries) {
        if (count++ % perRow == 0) row = Add<UIFixedWidthHList>(rows, {.height = 1 * Siblings}, perRow);
        auto* single = chest.DeepCopy<Data::GachaConfigDataObject>();
        single->spriteAssetName.clear();
        single->gachaEntries = {entry};
        auto* cell = Add<UICanvas>(row, {.width = 1 * Siblings});
        auto* reward = Add<UICReward>(
            cell,
            {.width = 0.9 * ParentWidth, .height = 0.9 * ParentHeight, .align = {.y = 0.5}, .depth = -3},
            single, source);
        New<UICGenericItemTooltipHandler>(reward, ExplanationOf(*single, source, *ScreenOf(*place)));
    }
}

}  // namespace Brindlemark
