/*
 * Copies a component's placement into plain fields and back. LoadUIC takes the ratios as they were
 * asked for, before any reference size is applied; UpdateUIC hands them to Place, and the other
 * two methods then run a layout, from the component itself or from its root.
 */
#include "ui/core/UIComponentHelper.h"

#include "ui/core/UIComponent.h"

void UIComponentHelper::LoadUIC() {
    const UIComponent& c = *m_UIC;
    m_width = c.m_width;
    m_height = c.m_height;
    m_widthRelativeTo = c.m_widthRelativeTo;
    m_heightRelativeTo = c.m_heightRelativeTo;
    m_marginLeft = c.m_margins.l;
    m_marginRight = c.m_margins.r;
    m_marginTop = c.m_margins.t;
    m_marginBottom = c.m_margins.b;
    m_marginRelativeTo = c.m_marginsRelativeTo;
    m_horizontalAlign = c.m_horizontalAlign;
    m_verticalAlign = c.m_verticalAlign;
    m_horizontalOffset = c.m_offset.x;
    m_verticalOffset = c.m_offset.y;
    m_horizontalOffsetRelativeTo = c.m_offsetXRelativeTo;
    m_verticalOffsetRelativeTo = c.m_offsetYRelativeTo;
}

void UIComponentHelper::UpdateUIC() {
    m_UIC->Place({.width = m_width * m_widthRelativeTo,
                  .height = m_height * m_heightRelativeTo,
                  .margins = {m_marginLeft, m_marginRight, m_marginTop, m_marginBottom, m_marginRelativeTo},
                  .align = {m_horizontalAlign, m_verticalAlign},
                  .offset = {m_horizontalOffset * m_horizontalOffsetRelativeTo,
                             m_verticalOffset * m_verticalOffsetRelativeTo}});
}

void UIComponentHelper::UpdateUIComponent() {
    UpdateUIC();
    m_UIC->Update();
}

// A pass from the root ends in UpdateSpecial, which calls LoadUIC, so a reference that the setters
// replaced shows up in the fields.
void UIComponentHelper::UpdateUIRoot() {
    UpdateUIC();
    m_UIC->GetRoot()->Update();
}
