#pragma once

#include <optional>

#include "tools/inspector/EditedValue.h"
#include "ui/core/Keyboard.h"
#include "ui/widgets/ElementLists.h"

class UITextBase;

// The kinds of rows that an inspector has. What they edit is an EditedValue, and the rows for single fields
// are in Inspector.h.

/// Where a row that opens a page opens it.
struct InspectorCanvases {
    UIScrollableCanvas* scrollable = nullptr;
    UIPagedCanvas* paged = nullptr;
};

/// Shows a label and the value, and grows with a long text.
class UIPropertyRow : public UIVerticalListButton {
  public:
    TYPE_NAME(UIPropertyRow)
    void OnTouchDragStart(QLTouch* touch) override;
    void OnTouchRelease(QLTouch* touch, bool inside) override;
    void OnValueChange(const Any& newValue, const Any& oldValue) override { ShowValue(); }
    Any GetValue() override { return m_edited.read(); }
    void SetValue(const Any& value) override { m_edited.write(value); }

    Handle<UITextBase> m_label, m_value;

  protected:
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value,
                   InspectorCanvases canvases = {});
    /// A touch was lifted on the row where it began.
    virtual void OnTap() {}
    /// The finger moves sideways: the list behind the row stands still until it lifts.
    virtual void OnValueDragStart() {}
    /// "-" without a value.
    virtual std::string ValueText();
    void ShowValue() { ShowText(ValueText()); }
    void ShowText(const std::string& text);
    /// Has a text typed that begins with the value's.
    void OpenTextInput(const std::string& text, Keyboard::Kind keyboard, bool hidesOthers);
    virtual void Typed(const std::string& text) {}

    void Layout() override;
    void Unlink() override;

    Dropped<EditedValue> m_edited{Self()};
    bool m_isDraggingValue = false;

  private:
    float NeededHeight() const;
};

/// How a row shows numbers and lets them be changed.
struct NumberStyle {
    /// Over how many units of the world the finger moves at least for a unit of the value.
    float slowness = 1;
    bool isWhole = false, isPercentage = false;
    bool canBeDragged = true, canBeTyped = true;
    Keyboard::Kind keyboard = Keyboard::Kind::NumbersAndPunctuation;
    /// While a number is typed.
    bool hidesOthers = true;
};

/// Changes a number between two bounds. The row's width is the whole way between them.
class UINumberRow : public UIPropertyRow {
  public:
    TYPE_NAME(UINumberRow)
    void OnTouchMove(QLTouch* touch, bool inside) override;
    void OnTouchRelease(QLTouch* touch, bool inside) override;

  protected:
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value,
                   const NumberStyle& style, double min, double max, InspectorCanvases canvases = {});
    void OnTap() override;
    void OnValueDragStart() override;
    std::string ValueText() override;
    void Typed(const std::string& text) override;

  private:
    std::optional<double> Number();
    std::string TextFor(double number) const;
    void Store(double number);

    NumberStyle m_style;
    double m_min = 0, m_max = 0;
    double m_current = 0;  ///< while it is dragged
};

/// Changes a text.
class UITextRow : public UIPropertyRow {
  public:
    TYPE_NAME(UITextRow)

  protected:
    void Construct(UIComponent* parent, const std::string& tag, const std::string& label, EditedValue value,
                   std::string emptyText = "-", Keyboard::Kind keyboard = Keyboard::Kind::AsciiCapable,
                   bool hidesOthers = true);
    void OnTap() override;
    std::string ValueText() override;
    void Typed(const std::string& text) override { SetValue(text); }

  private:
    std::string m_emptyText;
    Keyboard::Kind m_keyboard = Keyboard::Kind::AsciiCapable;
    bool m_hidesOthers = true;
};

/// Opens a page with further rows. A tap on the page's title leads back.
class UIPageRow : public UIPropertyRow {
  public:
    TYPE_NAME(UIPageRow)

  protected:
    using UIPropertyRow::Construct;
    void OnTap() override;
    virtual int RowCount() = 0;
    virtual void AddRow(UIComponent* parent, int index, UIScrollableCanvas* page) = 0;

  private:
    void AddRows(UICanvas* group, int first, int end, UIScrollableCanvas* page);
};

/// Leads back from the page that is open, and destroys it.
void CloseInspectorPage(UIPagedCanvas* pages, UIComponent* page);
