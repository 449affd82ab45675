#pragma once

#include "base/Held.h"
#include "framework/TextMeshS.h"
#include "ui/widgets/ScrollableCanvas.h"
#include "ui/widgets/UIPool.h"

class UIFittedSprite;

/// What a long list shows.
class IDataProvider : public Object {
  public:
    /// None beyond the end.
    virtual Any GetData(int index) = 0;
    /// Answers whether it has begun to load the data anew ...
    virtual bool Refresh() { return false; }
    /// ... and whether it still does.
    virtual bool LoadingData() { return false; }
};

/// Shows that a pull at the list's beginning will load it anew, and that it does.
class IDragRefreshIndicator {
  public:
    /// From 0 on; at 1 the list is loaded anew when the finger lifts.
    virtual void LoadingDragProgress(float progress) = 0;
    virtual void LoadingStart() = 0;
    virtual void LoadingFinished() = 0;

  protected:
    ~IDragRefreshIndicator() = default;
};

/// A list of any length, of which only those pieces exist that are near the window. They stand in rows, as
/// many beside each other as there is room for. Its own children, such as a header, stand before the first
/// row; the list lays them out once.
class UIInfiniteScrollableCanvas final : public UIScrollableCanvas {
  public:
    TYPE_NAME(UIInfiniteScrollableCanvas)
    /// Where the rows after the first one lie.
    enum class ScrollDirection { Down, Up };
    /// Rows are aligned Left, Center or Right. With `hibernate`, all of the controller's pieces are parked
    /// when the list goes, those of other lists too.
    void Construct(UIComponent* parent, UIPoolController* uiPoolController, IDataProvider* dataProvider,
                   ScrollDirection direction = ScrollDirection::Down, Align elementAlign = Align::Center,
                   bool hibernate = false);

    // --- To be set before the first layout.

    /// Begins at that piece's row. All pieces have the same height then.
    void SetStartIndex(int index, int itemsPerRow, float itemHeight, int totalItems);
    void SetStartMargin(float margin, RelativeTo relativeTo) { m_startMargin = {margin, relativeTo}; }
    void SetHorizontalSpacing(float spacing, RelativeTo relativeTo) {
        m_columnSpacing = {spacing, relativeTo};
    }
    void SetVerticalSpacing(float spacing, RelativeTo relativeTo) { m_rowSpacing = {spacing, relativeTo}; }
    void SetSpacing(float spacing, RelativeTo relativeTo);

    /// Has a pull of that length beyond the beginning load the data anew.
    void SetDragRefresh(float dragAmount, RelativeTo relativeTo) { m_refreshPull = {dragAmount, relativeTo}; }
    /// Also shows a picture there, which turns meanwhile.
    void SetDragRefreshWithDefaultIndicator(float dragAmount, RelativeTo relativeTo,
                                            const std::string& frameName);
    void AddDragRefreshIndicator(IDragRefreshIndicator* indicator);
    /// As if it had been pulled.
    void ManualRefresh();

    /// Builds the list anew from its first piece on.
    void PoolAllContent();

    void DestroyNow(bool removeFromManager = true) override;
    void ArrangeContents() override;
    void Step() override;

  protected:
    void Layout() override;

  private:
    /// Lengths count from the list's beginning, whichever way it goes.
    struct Row {
        int firstIndex;
        float start = 0, height = 0;
        std::vector<Ref<IPoolableUI>> items;
    };

    float Length(UILength length) const { return length.ratio * GetRelativeSize(length.relativeTo); }
    /// 1 for lists that go up.
    float Sign() const { return m_direction == ScrollDirection::Up ? 1.0f : -1.0f; }
    /// Of the window.
    float WindowStart() const;
    void MoveWindowTo(float start);
    void UpdateRange();

    void PoolFarRows();
    void PoolItems(const Row& row);
    void FillEnd();
    void FillBeginning();
    IPoolableUI* AddAtEnd();
    IPoolableUI* AddAtBeginning();
    /// Where the first row begins.
    float JumpToStart();
    bool HasRoom(const Row& row, const IPoolableUI* item) const;
    void PlaceItems(const Row& row) const;

    void DragRefresh();
    void UpdateDragRefresh();
    /// How far the window is beyond the beginning.
    float Pull() const;

    Ref<UIPoolController> m_uiPoolController;
    Link<IDataProvider> m_dataProvider{Self()};
    ScrollDirection m_direction = ScrollDirection::Down;
    Align m_elementAlign = Align::Center;
    bool m_hibernateItemsOnDestroy = false;
    UILength m_startMargin{}, m_rowSpacing{}, m_columnSpacing{}, m_refreshPull{};

    std::vector<Row> m_rows;
    /// Of the rows before them: the first index of each, so that they come back as they were.
    std::vector<int> m_earlierRows;
    int m_firstVisibleIndex = 0, m_lastVisibleIndex = 0;  // the second is the one after the last
    float m_staticContentHeight = 0, m_spacing = 0;
    bool m_updated = false;

    // Of a list that begins elsewhere; then it isn't built piece by piece.
    int m_itemsPerRow = 0, m_totalItems = 0;
    float m_itemHeight = 0;

    Dropped<std::vector<Held<IDragRefreshIndicator>>> m_dragRefreshIndicators{Self()};
    bool m_isRefreshing = false, m_isPulled = false;
};

/// The picture beyond a list's beginning that turns while the list is loaded.
class UIDragRefresh final : public UIComponent, public IDragRefreshIndicator {
  public:
    TYPE_NAME(UIDragRefresh)
    void Construct(UIInfiniteScrollableCanvas* list, float loadingScreenHeight, RelativeTo relativeTo,
                   UIInfiniteScrollableCanvas::ScrollDirection scrollDirection, const std::string& frameName);
    void LoadingDragProgress(float progress) override {}
    void LoadingStart() override;
    void LoadingFinished() override;

  private:
    Handle<UIFittedSprite> m_loadingIcon;
    Handle<TweenC> m_twc;
};
