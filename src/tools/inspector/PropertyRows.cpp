#include "tools/inspector/PropertyRows.h"

#include <cmath>

#include "base/Numbers.h"
#include "content/ResourceManager.h"
#include "framework/TouchAreaS.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/UITextInput.h"
#include "ui/widgets/WhenSeen.h"

using enum RelativeTo;

namespace {

constexpr float kRowHeight = 0.05f;  // of the screen

FontData Letters() {
    return {ResourceManager::GetFont(RESOURCE_FRAMEWORK::HurmeRegularSDF_FontAsset), 0.02f, {"000000"}};
}

}  // namespace

// --- What all rows have

void UIPropertyRow::Construct(UIComponent* parent, const std::string& tag, const std::string& label,
                              EditedValue value, InspectorCanvases canvases) {
    UIVerticalListButton::Construct(parent, canvases.scrollable, canvases.paged, tag, value.model,
                                    value.field);
    SetWidth(1, ParentWidth);
    m_edited = std::move(value);
    if (m_model) m_model->GetValue(this);  // to hear of changes
    m_label = Add<UIText>(this, {.align = {0, 1}}, label, Letters(), ScreenHeight);
    m_value = Add<UITextbox>(this, {.width = 1 * ParentWidth, .align = {1, 0}}, ValueText(), Letters(),
                             Align::TopRight, ScreenHeight);
    m_value->EnableAutoSizing(false);
    m_value->AdjustHeightToTextHeight(true);
}

void UIPropertyRow::Unlink() {
    if (m_model) m_model->RemoveBinding(this);
    UIVerticalListButton::Unlink();
}

std::string UIPropertyRow::ValueText() {
    const std::string text = TextOf(GetValue());
    return text.empty() ? "-" : text;
}

void UIPropertyRow::ShowText(const std::string& text) {
    if (m_value->Text() == text) return;
    m_value->SetText(text);
    if (m_actualHeight <= 0) return;
    m_value->Update();
    const bool fits = std::abs(NeededHeight() - m_actualHeight) < 1;
    if (!fits) GetRoot()->Update();
}

float UIPropertyRow::NeededHeight() const {
    return std::max(kRowHeight * GetRelativeSize(ScreenHeight),
                    m_label->m_actualHeight + m_value->m_actualHeight);
}

void UIPropertyRow::Layout() {
    UIVerticalListButton::Layout();
    if (IsRetired() || std::abs(NeededHeight() - m_actualHeight) < 1) return;
    SetHeight(NeededHeight(), World);
    UIVerticalListButton::Layout();
}

void UIPropertyRow::OnTouchDragStart(QLTouch* touch) {
    UIVerticalListButton::OnTouchDragStart(touch);
    const Vector2 way = glm::abs(touch->m_currentPosition - touch->m_startPosition);
    if (way.x <= way.y) return;
    FreezeParentScroll();
    m_isDraggingValue = true;
    OnValueDragStart();
}

void UIPropertyRow::OnTouchRelease(QLTouch* touch, bool inside) {
    UIVerticalListButton::OnTouchRelease(touch, inside);
    m_isDraggingValue = false;
    UnfreezeParentScroll();
    if (inside && !touch->m_dragged && !touch->m_pressesNothing) OnTap();
}

void UIPropertyRow::OpenTextInput(const std::string& text, Keyboard::Kind keyboard, bool hidesOthers) {
    auto* input = New<UITextInput>(m_label->Text(), UITextInput::TextCallback(this, &UIPropertyRow::Typed),
                                   Delegate<void()>(), UITextInput::TextCallback(), keyboard, hidesOthers,
                                   hidesOthers ? 128 : 64);
    input->SetText(text);
    input->Update();
}

// --- Numbers

void UINumberRow::Construct(UIComponent* parent, const std::string& tag, const std::string& label,
                            EditedValue value, const NumberStyle& style, double min, double max,
                            InspectorCanvases canvases) {
    m_style = style;
    m_min = min;
    m_max = max;
    UIPropertyRow::Construct(parent, tag, label, std::move(value), canvases);
}

std::optional<double> UINumberRow::Number() {
    const Any value = GetValue();
    if (value.Is<int>()) return value.Get<int>();
    if (value.Is<float>()) return value.Get<float>();
    return std::nullopt;
}

std::string UINumberRow::ValueText() {
    const std::optional<double> number = Number();
    return number ? TextFor(*number) : "-";
}

std::string UINumberRow::TextFor(double number) const {
    if (m_style.isWhole) return IntText(RoundToInt32(number));
    if (!m_style.isPercentage) return FixedText(number, 3);
    return m_max > m_min ? FixedText(100 * (number - m_min) / (m_max - m_min), 0) + "%" : "-";
}

void UINumberRow::Store(double number) {
    if (!(m_min < m_max)) return;
    const double allowed = std::clamp(number, m_min, m_max);
    if (m_style.isWhole) return SetValue(RoundToInt32(allowed));
    SetValue(m_style.isPercentage ? static_cast<float>(allowed)
                                  : ParseFloat(FixedText(allowed, 3)).value_or(0));
}

void UINumberRow::OnValueDragStart() {
    const std::optional<double> number = Number();
    m_isDraggingValue = m_style.canBeDragged && number && m_min < m_max;
    m_current = number.value_or(0);
}

void UINumberRow::OnTouchMove(QLTouch* touch, bool inside) {
    UIPropertyRow::OnTouchMove(touch, inside);
    if (!m_isDraggingValue) return;
    const double range = m_max - m_min;
    const double way = std::max<double>(m_actualWidth, m_style.slowness * range);
    m_current = std::clamp(m_current + touch->m_deltaPosition.x * range / way, m_min, m_max);
    if (m_style.isPercentage) Store(m_current);
    ShowText(TextFor(m_current));
}

void UINumberRow::OnTouchRelease(QLTouch* touch, bool inside) {
    if (m_isDraggingValue) Store(m_current);
    UIPropertyRow::OnTouchRelease(touch, inside);
}

void UINumberRow::OnTap() {
    if (m_style.canBeTyped && Number()) OpenTextInput(ValueText(), m_style.keyboard, m_style.hidesOthers);
}

void UINumberRow::Typed(const std::string& text) {
    const std::optional<double> number = ParseDouble(text);
    if (number && !std::isnan(*number)) Store(*number);
    ShowValue();
}

// --- Texts

void UITextRow::Construct(UIComponent* parent, const std::string& tag, const std::string& label,
                          EditedValue value, std::string emptyText, Keyboard::Kind keyboard,
                          bool hidesOthers) {
    m_emptyText = std::move(emptyText);
    m_keyboard = keyboard;
    m_hidesOthers = hidesOthers;
    UIPropertyRow::Construct(parent, tag, label, std::move(value));
}

std::string UITextRow::ValueText() {
    const std::string text = TextOf(GetValue());
    return text.empty() ? m_emptyText : text;
}

void UITextRow::OnTap() {
    if (!GetValue().IsNone()) OpenTextInput(TextOf(GetValue()), m_keyboard, m_hidesOthers);
}

// --- Pages

void UIPageRow::OnTap() {
    if (!m_pagedCanvas || m_pagedCanvas->IsChangingPage()) return;
    UIPagedCanvas* pages = m_pagedCanvas;
    const int number = pages->GetCurrentPage() + 1;
    // Those that the user has left by dragging.
    while (static_cast<int>(pages->m_childs.size()) > number)
        pages->m_childs.back()->DestroyNow();

    auto* page = Add<UIScrollableCanvas>(pages, {.offset = {1.0 * number, 0, ParentWidth}}, "");
    auto* list = Add<UIVerticalList>(page, {.width = 1 * ParentWidth, .align = {.y = 1}}, "VerticalArea");
    auto* title = New<UIVerticalListButton>(list, page, pages, "Title", nullptr, "");
    title->SetWidth(1, ParentWidth);
    New<UIText>(title, m_label->Text(), Letters(), ScreenHeight);
    title->SetHitAction({page, [pages = Handle(pages), page] { CloseInspectorPage(pages, page); }});

    // A few at once, as they come into view.
    constexpr int kGroup = 25;
    const int count = RowCount();
    for (int first = 0; first < count; first += kGroup) {
        const int end = std::min(first + kGroup, count);
        auto* group = Add<UICanvas>(list, {.height = kRowHeight * (end - first) * ScreenHeight});
        New<UIWhenSeen>(group, Delegate<void()>(this, [this, group, first, end, page] {
                            AddRows(group, first, end, page);
                        }));
    }
    pages->NextPage();
    pages->Update();
}

void UIPageRow::AddRows(UICanvas* group, int first, int end, UIScrollableCanvas* page) {
    auto* rows = Add<UIVerticalList>(group, {.width = 1 * ParentWidth, .align = {.y = 1}});
    for (int i = first; i < end; ++i)
        AddRow(rows, i, page);
    rows->Update();
    if (std::abs(rows->m_actualHeight - group->m_actualHeight) < 1) return;
    group->SetHeight(rows->m_actualHeight, World);
    page->Update();
}

void CloseInspectorPage(UIPagedCanvas* pages, UIComponent* page) {
    page->Destroy();
    if (!pages) return;
    pages->PreviousPage();
    pages->Update();
}
