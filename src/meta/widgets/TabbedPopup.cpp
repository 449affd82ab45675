#include "meta/widgets/TabbedPopup.h"

#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

using enum RelativeTo;

void AddExitButton(Corbeline::UIPopupTabs& popup, Delegate<void()> pressed, float leftOfTabs) {
    const float height = popup.m_material->m_tabsHeaderHeight;
    popup.m_header->Tabs()->SetMargins({leftOfTabs * height, 1.2 * height, 0, 0});
    auto* corner = Add<UICanvas>(popup.m_header.Component(), {.width = height * ScreenShortest,
                                                              .height = height * ScreenShortest,
                                                              .align = {1, 1},
                                                              .depth = -5,
                                                              .ignoreParentMargins = true});
    corner->SetRogue();
    // It must leave the resource bar above it free.
    UIButtonDrawer::CreateExitButton(corner, std::move(pressed))->SetTouchAreaSizeMultipler(1.1f);
}

}  // namespace Brindlemark
