#include "ui/widgets/UITextInput.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UITextCursor.h"

using Corbeline::UICButton;
using Corbeline::UICTextbox;
using Engine::ScreenKeyboard;
using enum RelativeTo;

namespace {

FontData Dark(float size) {
    return {ResourceManager::GetFont(RESOURCE_FRAMEWORK::HurmeRegularSDF_FontAsset), size, {"000000"}};
}

/// As a value of the field's kind; none when the text is no such value.
Any ReadLike(const Any& present, const std::string& text) {
    const auto found = [](const auto& value) { return value ? Any(*value) : Any(); };
    if (present.Is<int>()) return found(ParseInt32(text));
    if (present.Is<float>()) return found(ParseFloat(text));
    if (present.Is<bool>()) return found(ParseBool(text));
    return text;
}

/// A sheet to write on.
void DrawPaper(UIComponent* c) {
    UIPainter painter(c);
    const Points outline = painter.FlatTopRect(UIConfig::StoneMaterial()->m_roundedRectRadiusDefault, true);
    painter.Fill(outline, VerticalGradient{"d9c69c", "f3e6c4"}, {.depth = 1});
}

}  // namespace

// --- A text that fills the screen

void UITextInput::Construct(const std::string& label, TextCallback doneCallback,
                            Delegate<void()> cancelCallback, TextCallback keyPressedCallback,
                            Kind keyboardType, bool hideOtherUIComponents, int maxCharacterCount) {
    if (hideOtherUIComponents) {
        for (Entity* hidden : EntityManager::SetVisibilityOfEntitiesWithTag("UIComponent", false))
            m_hiddenEntities.emplace_back(hidden);
    }
    UIScrollableCanvas::Construct(nullptr, "TextInput");
    m_maxScrollInertialY = 0;
    m_doneCallback = std::move(doneCallback);
    m_cancelCallback = std::move(cancelCallback);
    m_keyPressedCallback = std::move(keyPressedCallback);
    m_keyboard =
        New<Keyboard>(TextCallback(this, &UITextInput::Done), Delegate<void()>(this, &UITextInput::Cancelled),
                      Delegate<void()>(this, &UITextInput::TooShort),
                      TextCallback(this, &UITextInput::KeyPressed), keyboardType);
    m_keyboard->SetMaxCharacterCount(maxCharacterCount);
    CreateView(label);
}

void UITextInput::Construct(const std::string& label, UIModel* model, const std::string& fieldName,
                            Kind keyboardType, bool hideOtherUIComponents, int maxCharacterCount) {
    const auto write = [model = Ref<UIModel>(model), fieldName](const std::string& text) {
        const Any value = ReadLike(model->GetValue(fieldName), text);
        if (!value.IsNone()) model->SetValue(value, fieldName);
    };
    Construct(label, {model, write}, {}, {}, keyboardType, hideOtherUIComponents, maxCharacterCount);
}

void UITextInput::CreateView(const std::string& label) {
    auto* panel = Add<UICanvas>(this, {.height = 0.4 * ScreenHeight, .align = {.y = 1}});
    panel->SetDrawHandler(&DrawPaper);
    auto* lines = Add<UIVerticalList>(panel, {.width = 0.618 * ScreenWidth});
    lines->SetSpacing(0.01f, ScreenHeight);
    const auto addLine = [&](const std::string& text, float size) {
        auto* line = New<UICTextbox>(lines, text, Dark(size));
        line->AdjustHeightToTextHeight(true);
        return line;
    };
    if (!label.empty()) addLine("<color=#464646>" + label + "</color>", 0.035f);
    m_textbox = addLine({}, 0.055f);
    New<UITextCursor>(m_textbox, Dark(0.025f), m_keyboard->m_maxCharacterCount);
}

void UITextInput::CreateTouchAreas() {
    UIScrollableCanvas::CreateTouchAreas();
    m_TAC->m_letTouchesThrough = false;  // nobody taps what is hidden
}

void UITextInput::SetText(const std::string& text) {
    m_keyboard->SetValue(text);
    UpdateView();
}

void UITextInput::SetPlaceholderText(const std::string& placeholder) {
    m_keyboard->SetPlaceholderText(placeholder);
    UpdateView();
}

void UITextInput::UpdateView() {
    m_shownText = m_keyboard->m_text;
    m_textbox->SetText(m_shownText.empty() ? m_keyboard->m_placeholderText : m_shownText);
    if (m_wasOpened) m_textbox->m_parent->Update();
}

void UITextInput::Layout() {
    if (!std::exchange(m_wasOpened, true)) m_keyboard->OpenKeyboard();
    UIScrollableCanvas::Layout();
}

void UITextInput::Step() {
    if (m_wasOpened && !m_errorPopup) {
        // A text that is given up may be short.
        if (ScreenKeyboard::IsCancelled()) m_keyboard->SetMinCharacterCount(-1);
        m_keyboard->UpdateKeyboard();
    }
    if (!IsRetired()) UIScrollableCanvas::Step();
}

void UITextInput::CloseKeyboard(bool cancel) {
    if (cancel) m_keyboard->SetMinCharacterCount(-1);
    m_keyboard->CloseKeyboard(cancel);
}

void UITextInput::KeyPressed(const std::string& text) {
    const std::string kept = Keyboard::RemoveSurrogatePairs(text);
    if (kept != text) {
        ScreenKeyboard::SetText(kept);
        m_keyboard->SetValue(kept);
    }
    if (kept == m_shownText) return;
    UpdateView();
    if (m_keyPressedCallback) m_keyPressedCallback(kept);
}

void UITextInput::Done(const std::string& text) {
    if (m_doneCallback) m_doneCallback(text);
    Destroy();
}

void UITextInput::Cancelled() {
    if (m_cancelCallback) m_cancelCallback();
    Destroy();
}

void UITextInput::TooShort() {
    if (m_errorPopup) return;
    m_errorPopup = New<UITooShortNamePopup>(m_keyboard->m_minCharacterCount,
                                            Delegate<void()>(this, &UITextInput::ErrorPopupClosed));
}

void UITextInput::ErrorPopupClosed() {
    m_errorPopup = nullptr;
    m_keyboard->OpenKeyboard();
}

void UITextInput::DestroyNow(bool removeFromManager) {
    for (const Handle<Entity>& hidden : std::exchange(m_hiddenEntities, {}))
        if (hidden) EntityManager::SetVisibilityOfEntity(hidden, true);
    UIScrollableCanvas::DestroyNow(removeFromManager);
}

void UITooShortNamePopup::Construct(int minLength, Delegate<void()> closeCallback) {
    UIScrollableCanvas::Construct(nullptr, "Popup");
    m_maxScrollInertialY = 0;
    m_closeCallback = std::move(closeCallback);
    auto* sheet = Add<UICanvas>(this, {.width = 0.5 * ScreenWidth, .height = 0.4 * ScreenHeight});
    sheet->SetDrawHandler({UIConfig::StoneMaterial(), &UIMaterial::PopupContentDrawHandler});
    Add<UICTextbox>(sheet, {.width = 0.8 * ParentWidth, .height = 0.4 * ParentHeight, .align = {.y = 0.85f}},
                    I18n::Translate("Type at least {0} characters.", {minLength}),
                    UIConfig::GetBodyFontData(UIConfig::StoneMaterial()), Align::Center);
    auto* button = Add<UICButton>(
        sheet, {.width = 0.4 * ParentWidth, .height = 0.3 * ParentHeight, .align = {.y = 0.1f}},
        Delegate<void()>(this, &UITooShortNamePopup::Close));
    button->SetText(I18n::Translate("OK"), UIConfig::GetButtonFontData(UIConfig::StoneMaterial()));
    Update();
}

void UITooShortNamePopup::Close() {
    if (m_closeCallback) m_closeCallback();
    Destroy();
}

// --- A text in a popup

namespace {

/// None for an empty text.
UIFittedText* AddPlaceholder(UITextbox* box, const UIInputStyle& style) {
    if (style.placeholder.empty()) return nullptr;
    FontData font = style.font;
    font.colors = {"000000"};
    auto* placeholder =
        Add<UIFittedText>(box, {.depth = 1}, style.placeholder, font, style.fontSizeRelativeTo);
    placeholder->SetTextAlign(Align::Left);
    return placeholder;
}

void ShowWhen(bool isShown, UIComponent* component) {
    if (!component || isShown != component->m_hidden) return;
    isShown ? component->Show() : static_cast<void>(component->Hide());
}

std::string Without(std::string_view text, std::string_view characters) {
    std::string kept;
    for (size_t i = 0; i < text.size();) {
        const size_t start = i;
        NextCharacter(text, i);
        const std::string_view character = text.substr(start, i - start);
        if (characters.find(character) == std::string_view::npos) kept += character;
    }
    return kept;
}

}  // namespace

void UIInput::Construct(const std::string& text, const UIInputStyle& style,
                        Keyboard::TextCallback doneCallback, Delegate<void()> backCallback) {
    UIPopup::Construct(nullptr, false);
    m_text = text;
    m_style = style;
    m_doneCallback = std::move(doneCallback);
    SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    auto* list =
        Add<UIVerticalList>(m_content, {.width = 1 * ParentWidth, .margins = 0.05, .align = {.y = 1}});
    list->SetSpacing(0.015f, ScreenShortest);
    if (!style.title.empty()) New<UIText>(list, style.title, style.font, style.fontSizeRelativeTo);
    m_input = Add<UITextbox>(list, {.height = 0.1 * ScreenShortest}, text, style.font, Align::Left,
                             style.fontSizeRelativeTo);
    m_input->EnableWordWrapping(false);
    m_input->UseDotsWhenWrapping(true);
    m_placeholder = AddPlaceholder(m_input, style);
    FontData lengthStyle = style.font;
    lengthStyle.size *= 0.6f;
    New<UITextCursor>(m_input, lengthStyle, style.maxCharacters);
    ShowWhen(text.empty(), m_placeholder);
    if (!style.subtitle.empty()) New<UIText>(list, style.subtitle, style.font, style.fontSizeRelativeTo);

    const UIDrawDelegate look(UIConfig::DefaultMaterial(), &UIMaterial::ButtonDrawHandler);
    m_doneButton = New<UIButton>(list, 1.0f, ParentWidth);
    m_doneButton->SetText(I18n::Translate("Done"));
    m_doneButton->SetHitAction({this, &UIInput::Done});
    m_doneButton->SetDrawHandler(look);
    m_backButton = Add<UIButton>(m_content, {.align = {1, 1}}, 1.0f, OwnHeight);
    m_backButton->SetText("x");
    m_backButton->SetHitAction(std::move(backCallback));
    m_backButton->SetDrawHandler(look);
}

void UIInput::Layout() {
    OpenKeyboard();
    UIPopup::Layout();
}

void UIInput::OpenKeyboard() {
    if (std::exchange(m_wasOpened, true)) return ScreenKeyboard::Reopen();
    ScreenKeyboard::Open(m_text,
                         {.kind = m_style.keyboardType, .multiline = m_style.multiline, .alert = true});
}

void UIInput::Step() {
    if (m_wasOpened) UpdateKeyboard();
    UIPopup::Step();
}

void UIInput::UpdateKeyboard() {
    std::string text = Without(ScreenKeyboard::Text(), m_style.ignoreCharacters);
    if (m_style.maxCharacters >= 0) text = Utf16Substring(text, 0, m_style.maxCharacters);
    if (text != ScreenKeyboard::Text()) ScreenKeyboard::SetText(text);
    if (ScreenKeyboard::IsDone()) ScreenKeyboard::Close();  // the buttons decide
    if (text.starts_with(' ')) text.erase(0, 1);
    if (text == m_text) return;
    m_text = text;
    ShowWhen(text.empty(), m_placeholder);
    m_input->SetText(text);
}

void UIInput::DestroyNow(bool removeFromManager) {
    ScreenKeyboard::Close();
    UIPopup::DestroyNow(removeFromManager);
}

void UIInputField::Construct(UIComponent* parent, const UIInputStyle& style, const std::string& text) {
    UITextbox::Construct(parent, text, style.font, Align::Left, style.fontSizeRelativeTo, "UIInputField");
    m_style = style;
    UseDotsWhenWrapping(true);
    m_phText = AddPlaceholder(this, style);
    ShowWhen(text.empty(), m_phText);
    SetTouchable();
    SetHitAction({this, &UIInputField::OpenInput});
}

void UIInputField::OpenInput() {
    auto* input = New<UIInput>(Text(), m_style, Keyboard::TextCallback(this, &UIInputField::InputDone),
                               Delegate<void()>(this, &UIInputField::InputCancelled));
    if (m_inputDrawhandler) input->m_input->SetDrawHandler(m_inputDrawhandler);
    input->m_input->SetWidth(m_width, m_widthRelativeTo);
    input->m_input->SetHeight(m_height, m_heightRelativeTo);
    input->Update();
    m_input = input;
}

void UIInputField::SetText(const std::string& text) {
    UITextbox::SetText(text);
    ShowWhen(text.empty(), m_phText);
}

void UIInputField::InputDone(const std::string& text) {
    SetText(text);
    SendToListeners(text);
    InputCancelled();
}

void UIInputField::InputCancelled() {
    if (m_input) m_input->Destroy();
    m_input = nullptr;
}

void UIInputField::DestroyNow(bool removeFromManager) {
    InputCancelled();
    UITextbox::DestroyNow(removeFromManager);
}
