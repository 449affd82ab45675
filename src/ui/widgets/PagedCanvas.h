#pragma once

#include "ui/widgets/ScrollableCanvas.h"

/// Glides to pages that stand beside each other, each as wide as the canvas.
class UIPagedCanvas : public UIScrollableCanvas {
  public:
    TYPE_NAME(UIPagedCanvas)
    void Construct(UIComponent* parent, const std::string& tag = "PagedCanvas");

    // These don't ask whether there is such a page. One that is there gets Focus() when it has come.
    void NextPage() { GoToPage(m_currentPage + 1); }
    void PreviousPage() { GoToPage(m_currentPage - 1); }
    void GoToPage(int pageIndex, bool immediate = false);
    int GetCurrentPage() const { return m_currentPage; }
    bool IsChangingPage() const { return m_changingPage; }

    using UIScrollableCanvas::DestroyChildren;
    void DestroyChildren() override;
    void Step() override;

  protected:
    void Scroll() override;

  private:
    void Arrive();

    int m_currentPage = 0;
    bool m_changingPage = false, m_immediate = false;
};

/// Pages between a header and a footer, which may both be none. All stand in a container, which is what other
/// components place, and which goes with the panel.
class UIPanel final : public UIPagedCanvas {
  public:
    TYPE_NAME(UIPanel)
    void Construct(UIComponent* parent, const std::string& tag, UIComponent* header, UIComponent* footer);
    void Destroy() override;

    Handle<UICanvas> m_container;

  protected:
    void Layout() override;

  private:
    Handle<UIComponent> m_header, m_footer;
};

/// A canvas below a header, and with a footer that lies over its lower end. All stand in a container, which
/// is what other components place. It goes with the canvas when it is a root, else it stays with its parent.
class UIHeaderedCanvas final : public UICanvas {
  public:
    TYPE_NAME(UIHeaderedCanvas)
    /// Without a height there is no footer.
    void Construct(UIComponent* parent, const std::string& tag, UILength headerHeight,
                   UILength footerHeight = {});
    void Destroy() override;

    Handle<UICanvas> m_container, m_header, m_footer;

  protected:
    void Layout() override;
};
