#include "ui/widgets/PagedCanvas.h"

#include <cmath>

#include "engine/Camera.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"

using enum RelativeTo;

void UIPagedCanvas::Construct(UIComponent* parent, const std::string& tag) {
    UIScrollableCanvas::Construct(parent, tag);
    m_maxScrollInertialX = 50 * static_cast<float>(UIManager::ScreenWidth) / 1024;
}

void UIPagedCanvas::GoToPage(int pageIndex, bool immediate) {
    m_currentPage = pageIndex;
    m_changingPage = true;
    m_immediate = immediate;
}

void UIPagedCanvas::DestroyChildren() {
    UIScrollableCanvas::DestroyChildren();
    m_currentPage = 0;
}

void UIPagedCanvas::Step() {
    if (m_changingPage) m_allowScroll = true;
    UIScrollableCanvas::Step();
}

void UIPagedCanvas::Scroll() {
    if (!m_changingPage || m_overrideScrollPosition) return UIScrollableCanvas::Scroll();
    const float from = m_scrollTC->transform->LocalPosition().x - BasePosition().x;
    const float way = m_actualWidth * static_cast<float>(m_currentPage) - from;
    const float step = way * (1 - 0.618f * m_scrollFallOff);
    const bool arrives = m_immediate || std::abs(step) < 0.1f;
    TransformS::Move(m_scrollTC, {arrives ? way : step, 0, 0});
    if (arrives) Arrive();
}

void UIPagedCanvas::Arrive() {
    m_changingPage = m_immediate = false;
    StopScrollInertia();
    const size_t page = static_cast<size_t>(m_currentPage);
    if (page < m_childs.size()) m_childs[page]->Focus();
    if (!IsRetired()) EnableTouchAreas();
}

// --- With a header and a footer

static float HeightOf(const UIComponent* strip) {
    return strip ? strip->m_actualHeight : 0;
}

void UIPanel::Construct(UIComponent* parent, const std::string& tag, UIComponent* header,
                        UIComponent* footer) {
    m_container = Add<UICanvas>(parent, {.width = 1 * ScreenWidth}, false, tag + "Container");
    m_header = header;
    m_footer = footer;
    for (UIComponent* strip : {header, footer}) {
        if (!strip) continue;
        strip->Parent(m_container);
        strip->Place({.width = 1 * ScreenWidth, .align = {.y = strip == header ? 1.0f : 0.0f}});
    }
    UIPagedCanvas::Construct(m_container, tag);
    SetWidth(1, ScreenWidth);
    m_maxScrollInertialX = 50;
    m_maxScrollInertialY = 0;
}

void UIPanel::Layout() {
    const float above = HeightOf(m_header), below = HeightOf(m_footer), both = above + below;
    const float room = GetRelativeSize(ParentHeight);
    SetHeight(room > 0 ? 1 - both / room : 1, ParentHeight);
    SetVerticalAlign(both > 0 ? below / both : 0.5f);
    UIPagedCanvas::Layout();
}

void UIPanel::Destroy() {
    if (UICanvas* container = std::exchange(m_container, nullptr)) return container->Destroy();
    UIPagedCanvas::Destroy();
}

void UIHeaderedCanvas::Construct(UIComponent* parent, const std::string& tag, UILength headerHeight,
                                 UILength footerHeight) {
    m_container = Add<UICanvas>(parent, {.width = 1 * ScreenWidth}, false, tag + "Container");
    m_header =
        Add<UICanvas>(m_container, {.width = 1 * ScreenWidth, .height = headerHeight, .align = {.y = 1}});
    if (footerHeight.ratio > 0)
        m_footer = Add<UICanvas>(
            m_container, {.width = 1 * ScreenWidth, .height = footerHeight, .align = {.y = 0}, .depth = -50});
    UICanvas::Construct(m_container, false, tag);
    Place({.width = 1 * ScreenWidth, .align = {.y = 0}});
}

void UIHeaderedCanvas::Layout() {
    const float room = GetRelativeSize(ParentHeight);
    SetHeight(room > 0 ? 1 - HeightOf(m_header) / room : 1, ParentHeight);
    UICanvas::Layout();
}

void UIHeaderedCanvas::Destroy() {
    UICanvas* container = std::exchange(m_container, nullptr);
    if (container && !container->m_parent) return container->Destroy();
    UICanvas::Destroy();
}
