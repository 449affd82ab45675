#pragma once

#include "ui/widgets/Lists.h"

namespace Brindlemark {

/// How the cells of a grid stand. Lengths are widths of the list unless they say otherwise.
struct GridLook {
    UILength cellHeight = 1 * RelativeTo::OwnWidth;
    UILength spacing = 0.025 * RelativeTo::ParentWidth;
    UIMargins margins{0.025, RelativeTo::ParentWidth};
    float depth = -10;
};

/// A row of equal cells, which keeps empty places for those that are missing.
UIFixedWidthHList* AddGridRow(UIComponent* list, int perRow, const GridLook& look = {});

/// Fills a list with rows of equal cells:
///
///     AddGrid(list, 3, skins, [](UIComponent* row, const Skin& skin) { return New<UISkinButton>(row, skin);
///     });
template <class Items, class Make>
void AddGrid(UIComponent* list, int perRow, const Items& items, Make make, const GridLook& look = {}) {
    UIFixedWidthHList* row = nullptr;
    int count = 0;
    for (const auto& item : items) {
        if (count++ % perRow == 0) row = AddGridRow(list, perRow, look);
        UIComponent* cell = make(row, item);
        cell->Place({.width = 1 * RelativeTo::Siblings, .height = look.cellHeight});
    }
}

struct GridHeaderLook {
    float left = 1.05f;      ///< where the text begins, in its heights
    float width = 0.675f;    ///< of the text at most, as a share of the list's
    std::string color = {};  ///< in place of the usual one
};
/// Stands over a part of a list: a divider with the text of that key.
UICanvas* AddGridHeader(UIComponent* list, const std::string& key, const GridHeaderLook& look = {});
/// Some room below the last row.
void AddGridEnd(UIComponent* list);

}  // namespace Brindlemark
