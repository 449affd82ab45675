#pragma once

#include "ui/widgets/PagedCanvas.h"

class UIModel;

// Parts of long lists that are changed while they are looked at, as editors have them.

/// The base of lists whose elements all have the same size. Such a list is laid out only when something of it
/// has changed, and of its elements only those that are new.
class UIFixedList : public UIComponent {
  public:
    void SetSpacing(float value, RelativeTo relativeTo = UIManager::DefaultRelativeTo);

    void RemoveChild(UIComponent* child) override;
    void SetWidth(float ratio, RelativeTo relativeTo = UIManager::DefaultRelativeTo) override;
    void SetHeight(float ratio, RelativeTo relativeTo = UIManager::DefaultRelativeTo) override;
    void SetMargins(const UIMargins& margins = UIManager::DefaultMargin) override;
    void SetHorizontalAlign(float horizontal) override;
    void SetVerticalAlign(float vertical) override;
    void SetDepthOffset(float offset) override;
    void SetDrawHandler(UIDrawDelegate handler) override;

  protected:
    void Layout() override;
    /// Takes the list's size from its elements, of which there is at least one.
    virtual void Measure(float spacings) = 0;
    virtual void PlaceElements(float spacing) = 0;
    bool m_markForUpdate = true;

  private:
    UILength m_spacing{};
    size_t m_updatedChildCount = 0;
};

/// From top to bottom, as wide as it was told.
class UIFixedVList final : public UIFixedList {
  public:
    TYPE_NAME(UIFixedVList)
    void Construct(UIComponent* parent, const std::string& tag = "FixedVList");
    /// The list's own height counts that of an element so often; without one, that of the first.
    void SetElementHeight(float value, RelativeTo relativeTo);

  protected:
    void Measure(float spacings) override;
    void PlaceElements(float spacing) override;

  private:
    UILength m_elementHeight{};
};

/// From left to right, as high as the first element.
class UIFixedHList final : public UIFixedList {
  public:
    TYPE_NAME(UIFixedHList)
    void Construct(UIComponent* parent, const std::string& tag = "FixedHList");

  protected:
    void Measure(float spacings) override;
    void PlaceElements(float spacing) override;
};

/// A bar at the top of a scrolling list. It leaves with the content, and is back as soon as the list scrolls
/// up.
class UIHidingVerticalListBar final : public UIComponent {
  public:
    TYPE_NAME(UIHidingVerticalListBar)
    void Construct(UIComponent* parent, const std::string& tag = "HidingBar");
    void Step() override;
    void DrawHandler(UIComponent* c) override;

  protected:
    void Layout() override;

  private:
    /// In the list, which places it after its own layout.
    std::optional<Vector3> m_place;
    /// Between them the window moves without the bar.
    float m_lowestCameraPosition = 0, m_highestCameraPosition = 0;
};

/// A row that shows or changes a field of a model, on a plain ground. The list behind it still scrolls.
class UIVerticalListButton : public UIComponent {
  public:
    TYPE_NAME(UIVerticalListButton)
    /// Rows that open a page of their own need the canvases.
    void Construct(UIComponent* parent, UIScrollableCanvas* scrollableCanvas, UIPagedCanvas* pagedCanvas,
                   const std::string& tag, UIModel* model, const std::string& fieldName);
    void CreateTouchAreas() override;
    void DrawHandler(UIComponent* c) override;

    Link<UIModel> m_model{Self()};
    Handle<UIScrollableCanvas> m_scrollableCanvas;
    Handle<UIPagedCanvas> m_pagedCanvas;
};
