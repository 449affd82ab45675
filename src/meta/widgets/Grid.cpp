#include "meta/widgets/Grid.h"

#include "content/I18n.h"
#include "meta/widgets/Dividers.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using enum RelativeTo;

UIFixedWidthHList* AddGridRow(UIComponent* list, int perRow, const GridLook& look) {
    auto* row = Add<UIFixedWidthHList>(
        list, {.height = 0 * ScreenWidth, .margins = look.margins, .depth = look.depth}, perRow,
        "Horizontal arranger");
    row->SetSpacing(look.spacing.ratio, look.spacing.relativeTo);
    return row;
}

UICanvas* AddGridHeader(UIComponent* list, const std::string& key, const GridHeaderLook& look) {
    constexpr int kSeveral = 2;  // some languages have a form for them
    FontData font = BMUIConfig::GetItemInventorySubHeaderFontData();
    if (!look.color.empty()) font.colors.color = look.color;
    auto* header =
        Add<UICanvas>(list, {.height = 0.055 * ScreenAverage, .depth = -10, .ignoreParentMargins = true});
    New<UIWoodenDivider>(header);
    auto* place = Add<UICanvas>(header, {.height = 0.5 * ParentHeight,
                                         .margins = {look.left, 1, 0, 0, OwnHeight},
                                         .align = {.y = 0.8},
                                         .offset = {0, -0.2, ParentHeight}});
    Add<Corbeline::UICTextbox>(place, {.width = look.width * ParentWidth, .align = {.x = 0}},
                               I18n::Translate(key, {kSeveral}), font, Align::TopLeft)
        ->SetMinMaxFontSize(0.01f, 1);
    return header;
}

void AddGridEnd(UIComponent* list) {
    Add<UICanvas>(list, {.height = 0.05 * OwnWidth});
}

}  // namespace Brindlemark
