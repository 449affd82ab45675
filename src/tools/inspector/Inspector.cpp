/*
 * Defines the inspector's rows: numbers, switches, texts, lists, choices and tables. Each row
 * works on an EditedValue, and rows for parts wrap the one they were given, so that a change in an
 * inner row travels out to the model's field. Rows that open a page say how many rows it has and
 * add them by index. Members that a row's own overrides use are set before the base is
 * constructed.
 */
#include "tools/inspector/Inspector.h"

#include <algorithm>

#include "base/Numbers.h"
#include "framework/TouchAreaS.h"
#include "ui/draw/DebugDraw.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/UITextbox.h"

using enum RelativeTo;
using Kind = Keyboard::Kind;

namespace {

// Counts from 0, as the index does: the first row is [0].
std::string IndexLabel(int index) {
    return "[" + IntText(index) + "]";
}

/// 0 when the value is none any more.
template <class List>
int SizeOf(const Any& list) {
    // Without this check Unbox would throw for a list whose table entry has been removed.
    return list.IsNone() ? 0 : static_cast<int>(Unbox<List>(list).size());
}

}  // namespace

// --- Numbers

void UIIntPropertyButton::Construct(UIComponent* parent, const std::string& tag, const std::string& label,
                                    EditedValue value, int min, int max) {
    UINumberRow::Construct(parent, tag, label, std::move(value),
                           {.isWhole = true, .keyboard = Kind::NumberPad}, min, max);
}

void UIFloatPropertyButton::Construct(UIComponent* parent, const std::string& tag, const std::string& label,
                                      EditedValue value, float min, float max) {
    UINumberRow::Construct(parent, tag, label, std::move(value), {.slowness = 10}, min, max);
}

void UIPercentagePropertyButton::Construct(UIComponent* parent, const std::string& tag,
                                           const std::string& label, EditedValue value, float min, float max,
                                           InspectorCanvases canvases) {
    // Its text can't be typed over, unlike that of the whole and decimal numbers above.
    UINumberRow::Construct(parent, tag, label, std::move(value), {.isPercentage = true, .canBeTyped = false},
                           min, max, canvases);
}

void UIHashtableFloatPropertyButton::Construct(UIComponent* parent, const std::string& tag,
                                               const std::string& label, EditedValue table,
                                               const std::string& key, float min, float max) {
    // Wraps the table, so the row deals with a single number while each change writes the whole
    // table back.
    UINumberRow::Construct(parent, tag, label, EntryOf(std::move(table), key),
                           {.slowness = 10, .hidesOthers = false}, min, max);
}

// --- Switches

void UIBoolPropertyButton::Construct(UIComponent* parent, const std::string& tag, const std::string& label,
                                     EditedValue value, std::vector<std::string> valueLabels) {
    // Comes before the base's Construct, so that a call of ValueText from there would find the
    // labels.
    m_valueLabels = std::move(valueLabels);
    UIPropertyRow::Construct(parent, tag, label, std::move(value));
}

std::string UIBoolPropertyButton::ValueText() {
    // The label for off is first and the one for on second; with fewer than two, at() throws.
    return GetValue().IsNone() ? "-" : m_valueLabels.at(IsOn());
}

void UIBoolPropertyButton::OnTap() {
    SetValue(!IsOn());
    ShowValue();
}

void UIBoolPropertyButton::OnValueDragStart() {
    m_candidate = IsOn();
    // Starts 0.1 from the middle, so a drag of a little over a tenth of the row's width switches
    // the value.
    m_position = m_candidate ? 0.6f : 0.4f;
}

void UIBoolPropertyButton::OnTouchMove(QLTouch* touch, bool inside) {
    UIPropertyRow::OnTouchMove(touch, inside);
    if (!m_isDraggingValue) return;
    // In a row 200 wide that is off, 25 to the right gives 0.4 + 0.125 = 0.525, which means on.
    // The lower limit of 1 avoids a division by zero in a row without a width.
    const float position = m_position + touch->m_deltaPosition.x / std::max(m_actualWidth, 1.0f);
    // Dragging on past the limit isn't added up, so the way back is just as short.
    m_position = std::clamp(position, 0.4f, 0.6f);
    m_candidate = position > 0.5f;
    // Shows the candidate only; the model hears of it on release.
    ShowText(m_valueLabels.at(m_candidate));
}

void UIBoolPropertyButton::OnTouchRelease(QLTouch* touch, bool inside) {
    // Comes before the base's handler, while m_isDraggingValue still tells of this drag. A drag
    // that ends where it began writes nothing.
    if (m_isDraggingValue && m_candidate != IsOn()) SetValue(m_candidate);
    UIPropertyRow::OnTouchRelease(touch, inside);
}

void UIStringListSelectorButton::Construct(UIComponent* parent, const std::string& tag, EditedValue list,
                                           std::string option, const std::string& optionLabel) {
    m_option = std::move(option);
    UIPropertyRow::Construct(parent, tag, optionLabel, std::move(list));
}

bool UIStringListSelectorButton::IsSelected() {
    // Throws when the field holds no list of texts, and so does OnTap.
    const TextList chosen = Unbox<TextList>(GetValue());
    return std::ranges::find(chosen, m_option) != chosen.end();
}

void UIStringListSelectorButton::OnTap() {
    TextList chosen = Unbox<TextList>(GetValue());
    // Removes all copies of the option, or adds it when there was none. The list keeps the order
    // of choosing: from a, b, two taps on a give b, a.
    if (std::erase(chosen, m_option) == 0) chosen.push_back(m_option);
    SetValue(Box(std::move(chosen)));
}

void UIStringListSelectorButton::Highlight(bool value) {
    UIPropertyRow::Highlight(value);
    // Before the row has a width there is nothing to draw on.
    if (m_actualWidth > 0) Draw();
}

void UIStringListSelectorButton::DrawHandler(UIComponent* c) {
    // Grey when not chosen and green when chosen, each followed by its darker, highlighted shade:
    // chosen and highlighted is 2 + 1 = 3. The height of 0.95 leaves a gap to the next row.
    const Color colors[] = {
        {0.4f, 0.4f, 0.4f, 1}, {0.3f, 0.3f, 0.3f, 1}, {0.3f, 0.6f, 0.3f, 1}, {0.2f, 0.5f, 0.2f, 1}};
    UIPainter(c).Fill(DebugDraw::GetRect(m_actualWidth, 0.95f * m_actualHeight),
                      colors[2 * IsSelected() + m_highlight]);
}

// --- Texts

void UIStringArrayEditButton::Construct(UIComponent* parent, const std::string& tag, EditedValue list,
                                        int index) {
    // Takes the whole list and picks its own text, so callers must not wrap it with ElementOf
    // first.
    UITextRow::Construct(parent, tag, IndexLabel(index), ElementOf(std::move(list), index));
}

// --- Lists

int UIBoolArrayEditorPropertyButton::RowCount() {
    return SizeOf<FlagList>(GetValue());
}

void UIBoolArrayEditorPropertyButton::AddRow(UIComponent* parent, int index, UIScrollableCanvas*) {
    // The row gets its one flag, yet a change writes the whole list back. "No" has to come first,
    // as false picks label 0.
    New<UIBoolPropertyButton>(parent, "BoolEditButton", IndexLabel(index), ElementOf(m_edited, index),
                              std::vector<std::string>{"No", "Yes"});
}

int UIStringArrayEditorPropertyButton::RowCount() {
    return SizeOf<TextList>(GetValue());
}

void UIStringArrayEditorPropertyButton::AddRow(UIComponent* parent, int index, UIScrollableCanvas*) {
    // Passes the list itself, since the row's Construct picks the element.
    New<UIStringArrayEditButton>(parent, "ArrayEditButton", m_edited, index);
}

void UIStringListSelectorPropertyButton::Construct(UIComponent* parent, const std::string& tag,
                                                   const std::string& label, EditedValue list,
                                                   InspectorCanvases canvases,
                                                   std::vector<std::string> options,
                                                   std::vector<std::string> optionLabels) {
    // The two lists run in parallel: option 2 is shown with label 2. A shorter list of labels
    // makes AddRow throw.
    m_options = std::move(options);
    m_optionLabels = std::move(optionLabels);
    UIPageRow::Construct(parent, tag, label, std::move(list), canvases);
}

void UIStringListSelectorPropertyButton::AddRow(UIComponent* parent, int index, UIScrollableCanvas*) {
    const size_t place = static_cast<size_t>(index);
    // All rows share the one list, and each adds or removes just its own option.
    New<UIStringListSelectorButton>(parent, "ArraySelectorButton", m_edited, m_options.at(place),
                                    m_optionLabels.at(place));
}

// --- One of several

void UIArraySelectionButton::Construct(UIComponent* parent, const std::string& tag, EditedValue value,
                                       InspectorCanvases canvases, InspectorChoice choice) {
    m_choice = std::move(choice);
    UIPropertyRow::Construct(parent, tag, "", std::move(value), canvases);
}

void UIArraySelectionButton::OnTap() {
    // The value is written before the page closes, because the row belongs to that page. Without a
    // canvas there is no page to close and the row only sets its value.
    SetValue(m_choice.value);
    if (m_scrollableCanvas) CloseInspectorPage(m_pagedCanvas, m_scrollableCanvas);
}

void UIArrayPropertyButton::Construct(UIComponent* parent, const std::string& tag, const std::string& label,
                                      EditedValue value, InspectorCanvases canvases,
                                      std::vector<InspectorChoice> values) {
    m_values = std::move(values);
    UIPageRow::Construct(parent, tag, label, std::move(value), canvases);
}

void UIArrayPropertyButton::AddRow(UIComponent* parent, int index, UIScrollableCanvas* page) {
    // Hands on the page itself, which lets a choice close it; the other kinds of AddRow here leave
    // that argument unused.
    New<UIArraySelectionButton>(parent, "ListSelectorButton", m_edited,
                                InspectorCanvases{page, m_pagedCanvas},
                                m_values.at(static_cast<size_t>(index)));
}

std::string UIArrayPropertyButton::ValueText() {
    const Any value = GetValue();
    for (const InspectorChoice& choice : m_values) {
        // The first choice with an equal value gives the label, so of two equal values the second
        // label is never shown. A value that isn't among the choices falls back to the base's
        // text.
        if (choice.value == value) return choice.label;
    }
    return UIPageRow::ValueText();
}

void UIListPropertySelectionPopup::Construct(EditedValue value) {
    UIScrollableCanvas::Construct(nullptr, "UIListPropertySelectionPopup");
    m_maxScrollInertialY = 0;
    m_edited = std::move(value);
    // Both sides are measured by the screen's height, so the sheet keeps its shape on wide and
    // narrow screens: at a height of 1000 it is 500 x 850.
    auto* sheet = Add<UICanvas>(this, {.width = 0.5 * ScreenHeight, .height = 0.85 * ScreenHeight});
    auto* list = New<UIScrollableCanvas>(sheet);
    m_scrollableCanvas = list;
    m_verticalArea = Add<UIVerticalList>(
        list, {.width = 1 * ParentWidth, .margins = {0.05, ScreenHeight}, .align = {.y = 1}});
    m_upperLeftArea = Add<UIHorizontalList>(
        this, {.margins = {0.025, ScreenHeight}, .align = {0, 1}, .depth = -50}, "UpperLeft");
    Update();
}

void UIListPropertyButton::Construct(UIComponent* parent, const std::string& tag, const std::string& label,
                                     EditedValue value, Open open) {
    m_open = std::move(open);
    UIPropertyRow::Construct(parent, tag, label, std::move(value));
}

void UIListPropertyButton::OnTap() {
    // Hands over the edited value, not a copy of its content, so whatever opens can write to the
    // same field. Without a function the tap does nothing.
    if (m_open) m_open(m_edited);
}

// --- Tables of lists

using Table = UIHashtableArrayPropertyButton;

void Table::Construct(UIComponent* parent, const std::string& tag, const std::string& label,
                      EditedValue table, InspectorCanvases canvases, std::string key) {
    // Names the list whose length stands for that of all lists in the first row.
    m_key = std::move(key);
    UIPageRow::Construct(parent, tag, label, std::move(table), canvases);
}

int Table::RowCount() {
    // One more than the keys, for the length: three lists make four rows.
    return 1 + Unbox<TextListTable>(GetValue()).Count();
}

void Table::AddRow(UIComponent* parent, int index, UIScrollableCanvas*) {
    if (index == 0) {
        New<UIArrayLengthButton>(parent, m_edited, m_key, 0, 20);
        return;
    }
    // Row 3 shows the entry at place 2, because the length takes row 0. The row is bound to the
    // key, so it still edits the same entry when places shift.
    New<UIStringArrayEditorButton>(parent, m_edited, InspectorCanvases{m_scrollableCanvas, m_pagedCanvas},
                                   Unbox<TextListTable>(GetValue()).ItemAt(index - 1).key);
}

void Table::UIArrayLengthButton::Construct(UIComponent* parent, EditedValue table, const std::string& key,
                                           int min, int max) {
    // One number sets the length of every list in the table, and shortening cuts texts off all of
    // them.
    UINumberRow::Construct(parent, "", "LENGTH", LengthOf(std::move(table), key),
                           {.isWhole = true, .canBeDragged = false, .hidesOthers = false}, min, max);
}

void Table::UIHashtableStringArrayEditButton::Construct(UIComponent* parent, EditedValue list, int index) {
    // The list is itself an entry of a table, so a change passes through the list and then the
    // table on its way to the model.
    UITextRow::Construct(parent, "", IndexLabel(index), ElementOf(std::move(list), index), "0",
                         Kind::NumbersAndPunctuation, false);
}

void Table::UIStringArrayEditorButton::Construct(UIComponent* parent, EditedValue table,
                                                 InspectorCanvases canvases, const std::string& key) {
    UIPageRow::Construct(parent, "", key, EntryOf(std::move(table), key), canvases);
}

int Table::UIStringArrayEditorButton::RowCount() {
    // The entry may have been removed, which counts as no rows.
    return SizeOf<TextList>(GetValue());
}

void Table::UIStringArrayEditorButton::AddRow(UIComponent* parent, int index, UIScrollableCanvas*) {
    New<UIHashtableStringArrayEditButton>(parent, m_edited, index);
}

std::string Table::UIStringArrayEditorButton::ValueText() {
    const std::string text = TextOf(GetValue());
    // An entry that is gone, an empty list and a list of one empty text all show "0". Two empty
    // texts are joined to a lone comma and show that.
    return text.empty() ? "0" : text;
}
