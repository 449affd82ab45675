#include "ui/widgets/InfiniteScroll.h"

#include <algorithm>

#include "content/ResourceManager.h"
#include "engine/Camera.h"
#include "engine/Material.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/widgets/UISprite.h"

using enum RelativeTo;
using Direction = UIInfiniteScrollableCanvas::ScrollDirection;

void UIInfiniteScrollableCanvas::Construct(UIComponent* parent, UIPoolController* uiPoolController,
                                           IDataProvider* dataProvider, ScrollDirection direction,
                                           Align elementAlign, bool hibernate) {
    UIScrollableCanvas::Construct(parent, "Infinite scrolling canvas");
    m_uiPoolController = uiPoolController;
    m_dataProvider = dataProvider;
    m_direction = direction;
    m_elementAlign = elementAlign;
    m_hibernateItemsOnDestroy = hibernate;
}

void UIInfiniteScrollableCanvas::DestroyNow(bool removeFromManager) {
    if (const Ref<UIPoolController> pools = std::exchange(m_uiPoolController, nullptr)) {
        for (const Row& row : std::exchange(m_rows, {}))
            for (IPoolableUI* item : row.items)
                pools->ReleaseContent(item);
        pools->ParkItems(this);
        if (m_hibernateItemsOnDestroy) pools->HibernateItems();
    }
    UIScrollableCanvas::DestroyNow(removeFromManager);
}

void UIInfiniteScrollableCanvas::SetSpacing(float spacing, RelativeTo relativeTo) {
    SetHorizontalSpacing(spacing, relativeTo);
    SetVerticalSpacing(spacing, relativeTo);
}

void UIInfiniteScrollableCanvas::SetStartIndex(int index, int itemsPerRow, float itemHeight, int totalItems) {
    m_itemsPerRow = std::max(itemsPerRow, 1);
    m_itemHeight = itemHeight;
    m_totalItems = totalItems;
    m_firstVisibleIndex = m_lastVisibleIndex = std::max(index, 0) / m_itemsPerRow * m_itemsPerRow;
    m_earlierRows.clear();
    for (int first = 0; first < m_firstVisibleIndex; first += m_itemsPerRow)
        m_earlierRows.push_back(first);
}

// --- Layout

void UIInfiniteScrollableCanvas::ArrangeContents() {
    UIScrollableCanvas::ArrangeContents();
    if (m_contentHeight < 0) m_contentWidth = m_contentHeight = 0;
}

void UIInfiniteScrollableCanvas::Layout() {
    if (m_updated) return;
    const auto header = std::ranges::find(m_childs, false, &UIComponent::m_rogue);
    if (header != m_childs.end()) (*header)->SetVerticalAlign(m_direction == Direction::Down ? 1 : 0);
    UIScrollableCanvas::Layout();
    if (IsRetired()) return;
    m_updated = true;
    m_staticContentHeight = m_contentHeight;
    m_spacing = Length(m_rowSpacing);
    // A finger has to get as far as that.
    if (m_actualHeight > 0)
        m_maxStretchAgainsLimitY =
            std::max(m_maxStretchAgainsLimitY, 2 * Length(m_refreshPull) / m_actualHeight);
    UpdateRange();
    if (m_direction == Direction::Up) SetScrollPosition(0, 1);
}

float UIInfiniteScrollableCanvas::WindowStart() const {
    return Sign() * m_scrollTC->transform->LocalPosition().y;
}

void UIInfiniteScrollableCanvas::MoveWindowTo(float start) {
    SetWindowPosition({m_scrollTC->transform->LocalPosition().x, Sign() * start});
    m_allowScroll = true;
}

void UIInfiniteScrollableCanvas::UpdateRange() {
    m_contentHeight = m_rows.empty() ? m_staticContentHeight + Length(m_startMargin)
                                     : m_rows.back().start + m_rows.back().height + m_spacing;
    m_contentCenterY = Sign() * (m_contentHeight - m_actualHeight) / 2;
    const float margins = m_actualMargins.t + m_actualMargins.b;
    m_rangeMin.y = -std::max(m_contentHeight + margins - m_actualHeight, 0.0f);
    m_rangeMax.y = 0;
    // The beginning stays pulled while the data are loaded.
    if (!m_isRefreshing) return;
    (m_direction == Direction::Down ? m_rangeMax.y : m_rangeMin.y) -= Sign() * Length(m_refreshPull);
}

void UIInfiniteScrollableCanvas::Step() {
    UIScrollableCanvas::Step();
    if (!m_updated || IsRetired()) return;
    UpdateDragRefresh();
    PoolFarRows();
    FillEnd();
    if (IsRetired()) return;
    FillBeginning();
    if (!IsRetired()) UpdateRange();
}

// --- Rows come when they are a gap away from the window, and go when they are a row and three gaps away.

void UIInfiniteScrollableCanvas::PoolItems(const Row& row) {
    for (IPoolableUI* item : row.items)
        m_uiPoolController->ReleaseContent(item);
}

void UIInfiniteScrollableCanvas::PoolFarRows() {
    while (m_rows.size() > 1) {
        const Row& first = m_rows.front();
        if (first.start + 2 * first.height + 3 * m_spacing >= WindowStart()) break;
        m_firstVisibleIndex += static_cast<int>(first.items.size());
        m_earlierRows.push_back(first.firstIndex);
        PoolItems(first);
        m_rows.erase(m_rows.begin());
    }
    while (m_rows.size() > 1) {
        const Row& last = m_rows.back();
        if (last.start - last.height - 3 * m_spacing <= WindowStart() + m_actualHeight) break;
        m_lastVisibleIndex -= static_cast<int>(last.items.size());
        PoolItems(last);
        m_rows.pop_back();
    }
}

void UIInfiniteScrollableCanvas::PoolAllContent() {
    for (const Row& row : std::exchange(m_rows, {}))
        PoolItems(row);
    m_firstVisibleIndex = m_lastVisibleIndex = 0;
    m_earlierRows.clear();
    m_totalItems = 0;
    m_allowScroll = true;
    if (m_updated) UpdateRange();
}

void UIInfiniteScrollableCanvas::FillEnd() {
    const bool beginsElsewhere = m_itemsPerRow > 0;
    while (m_rows.empty() || m_rows.back().start <= WindowStart() + m_actualHeight + m_spacing) {
        const IPoolableUI* item = AddAtEnd();
        if (!item || IsRetired()) return;
        // Without height, no number of them fills the window.
        if (item->m_actualHeight <= 0 || (item->LimitAllocating() && !beginsElsewhere)) return;
    }
}

void UIInfiniteScrollableCanvas::FillBeginning() {
    while (!m_rows.empty() && m_rows.front().start + m_rows.front().height >= WindowStart() - m_spacing) {
        const IPoolableUI* item = AddAtBeginning();
        if (!item || IsRetired() || item->LimitAllocating()) return;
    }
}

IPoolableUI* UIInfiniteScrollableCanvas::AddAtEnd() {
    IPoolableUI* item = m_uiPoolController->GetContent(m_dataProvider->GetData(m_lastVisibleIndex), this);
    if (!item || IsRetired()) return nullptr;
    if (m_rows.empty() || !HasRoom(m_rows.back(), item)) {
        const float start =
            m_rows.empty() ? JumpToStart() : m_rows.back().start + m_rows.back().height + m_spacing;
        m_rows.push_back({.firstIndex = m_lastVisibleIndex, .start = start});
    }
    ++m_lastVisibleIndex;
    Row& row = m_rows.back();
    row.items.emplace_back(item);
    row.height = std::max(row.height, item->m_actualHeight);
    PlaceItems(row);
    return item;
}

IPoolableUI* UIInfiniteScrollableCanvas::AddAtBeginning() {
    const int index = m_firstVisibleIndex - 1;
    if (index < 0) return nullptr;
    IPoolableUI* item = m_uiPoolController->GetContent(m_dataProvider->GetData(index), this);
    if (!item || IsRetired() || m_rows.empty()) return nullptr;
    m_firstVisibleIndex = index;
    if (index < m_rows.front().firstIndex) {
        const float end = m_rows.front().start - m_spacing;
        m_rows.insert(m_rows.begin(), Row{.firstIndex = m_earlierRows.back(), .start = end});
        m_earlierRows.pop_back();
    }
    Row& row = m_rows.front();
    const float end = row.start + row.height;
    row.items.insert(row.items.begin(), item);
    row.height = std::max(row.height, item->m_actualHeight);
    row.start = end - row.height;
    PlaceItems(row);
    return item;
}

float UIInfiniteScrollableCanvas::JumpToStart() {
    const float first = m_staticContentHeight + Length(m_startMargin);
    if (m_totalItems == 0) return first;
    const float step = m_itemHeight + m_spacing;
    const int rows = (std::exchange(m_totalItems, 0) + m_itemsPerRow - 1) / m_itemsPerRow;
    const float end = first + step * static_cast<float>(rows);
    const float start = first + step * static_cast<float>(m_earlierRows.size());
    const float middle = start + (m_itemHeight - m_actualHeight) / 2;
    MoveWindowTo(WindowStart() + std::max(std::min(end - m_actualHeight, middle), 0.0f));
    return start;
}

bool UIInfiniteScrollableCanvas::HasRoom(const Row& row, const IPoolableUI* item) const {
    if (m_itemsPerRow > 0 && row.items.size() >= static_cast<size_t>(m_itemsPerRow)) return false;
    float width = item->m_actualWidth;
    for (const IPoolableUI* other : row.items)
        width += other->m_actualWidth + Length(m_columnSpacing);
    return width <= m_actualWidth;
}

void UIInfiniteScrollableCanvas::PlaceItems(const Row& row) const {
    const float gap = Length(m_columnSpacing);
    float width = -gap;
    for (const IPoolableUI* item : row.items)
        width += item->m_actualWidth + gap;
    float x = -width / 2;
    if (m_elementAlign == Align::Left) x = -m_actualWidth / 2;
    if (m_elementAlign == Align::Right) x = m_actualWidth / 2 - width;
    for (const IPoolableUI* item : row.items) {
        const float y = row.start + (item->m_actualHeight - m_actualHeight) / 2;
        const float depth = item->m_TC->transform->LocalPosition().z;
        TransformS::SetPosition(item->m_TC, {x + item->m_actualWidth / 2, Sign() * y, depth});
        x += item->m_actualWidth + gap;
    }
}

// --- Loading the data anew

void UIInfiniteScrollableCanvas::SetDragRefreshWithDefaultIndicator(float dragAmount, RelativeTo relativeTo,
                                                                    const std::string& frameName) {
    AddDragRefreshIndicator(New<UIDragRefresh>(this, dragAmount, relativeTo, m_direction, frameName));
    SetDragRefresh(dragAmount, relativeTo);
}

void UIInfiniteScrollableCanvas::AddDragRefreshIndicator(IDragRefreshIndicator* indicator) {
    m_dragRefreshIndicators.emplace_back(indicator);
}

void UIInfiniteScrollableCanvas::ManualRefresh() {
    if (!m_updated) return;
    MoveWindowTo(-Length(m_refreshPull));
    DragRefresh();
}

void UIInfiniteScrollableCanvas::DragRefresh() {
    if (m_isRefreshing || !m_dataProvider->Refresh()) return;
    m_isRefreshing = true;
    PoolAllContent();
    for (const Held<IDragRefreshIndicator>& indicator : m_dragRefreshIndicators)
        indicator->LoadingStart();
}

float UIInfiniteScrollableCanvas::Pull() const {
    const float y = m_scrollTC->transform->LocalPosition().y - BasePosition().y;
    return m_direction == Direction::Down ? y - m_rangeMax.y : m_rangeMin.y - y;
}

void UIInfiniteScrollableCanvas::UpdateDragRefresh() {
    if (m_isRefreshing) {
        if (m_dataProvider->LoadingData()) return;
        m_isRefreshing = false;
        m_allowScroll = true;
        for (const Held<IDragRefreshIndicator>& indicator : m_dragRefreshIndicators)
            indicator->LoadingFinished();
        return;
    }
    const float whole = Length(m_refreshPull);
    if (whole <= 0) return;
    const float progress = std::max(Pull(), 0.0f) / whole;
    for (const Held<IDragRefreshIndicator>& indicator : m_dragRefreshIndicators)
        indicator->LoadingDragProgress(progress);
    if (m_TAC && m_TAC->m_touchCount > 0) {
        m_isPulled = progress >= 1;
    } else if (std::exchange(m_isPulled, false)) {
        DragRefresh();
    }
}

// --- The turning picture

void UIDragRefresh::Construct(UIInfiniteScrollableCanvas* list, float loadingScreenHeight,
                              RelativeTo relativeTo, Direction scrollDirection,
                              const std::string& frameName) {
    UIComponent::Construct(list, false, "DragRefreshIndicatorUI");
    const bool isAbove = scrollDirection == Direction::Down;
    const float away = (isAbove ? 0.5f : -0.5f) * loadingScreenHeight;
    SetRogue();
    Place({.height = 0 * ParentHeight,
           .margins = {0, 0, -away, away, relativeTo},
           .align = {.y = isAbove ? 1.0f : 0.0f}});
    m_loadingIcon = Add<UIFittedSprite>(this, {.height = loadingScreenHeight * relativeTo, .depth = -5},
                                        SpriteS::GetFrame(frameName));
    m_loadingIcon->SetOverrideShader(
        ResourceManager::GetShader(RESOURCE_FRAMEWORK::ColorUnlitTransparent_Shader));
}

void UIDragRefresh::LoadingStart() {
    if (m_twc || !m_loadingIcon) return;
    m_twc = TweenS::AddTransformTween(m_loadingIcon->m_TC, TweenedProperty::Rotation, TweenStyle::QuadInOut,
                                      Vector3(0), Vector3(0, 0, 360), 0.75f, 0, false);
    TweenS::SetAdditionalTweenProperties(m_twc, -1, false, TweenStyle::QuadInOut);
}

void UIDragRefresh::LoadingFinished() {
    if (!m_twc) return;
    TweenS::RemoveComponent(m_twc, false);
    TransformS::SetRotation(m_loadingIcon->m_TC, Vector3(0));
}
