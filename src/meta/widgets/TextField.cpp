#include "meta/widgets/TextField.h"

#include "content/SoundManager.h"
#include "engine/RichText.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UITextCursor.h"

namespace Brindlemark {

using Corbeline::UICTextbox;
using enum RelativeTo;

void TextField::Construct(UIComponent* parent, Style style, const std::string& text) {
    UICanvas::Construct(parent, true, "TextField");
    m_stopsTouches = true;
    m_style = std::move(style);
    m_text = text;
    SetDrawHandler(std::exchange(m_style.ground, {}));
    SetHitAction({this, &TextField::BeginTyping});
    m_textbox = Add<UICTextbox>(this, {.depth = -2}, "", m_style.font, m_style.align);
    constexpr float kReadable = 0.02f;
    if (m_style.hasSeveralLines)
        m_textbox->SetMinMaxFontSize(kReadable, m_style.font.size, ScreenShortest);
    else
        m_textbox->EnableWordWrapping(false);
    ShowText();
}

void TextField::ShowText() {
    const bool isEmpty = m_text.empty() && !IsTyping();
    m_textbox->SetText(Engine::RichText::Escape(isEmpty ? m_style.placeholder : m_text));
    m_textbox->SetAlpha(isEmpty ? 0.6f : 1);
    if (m_cursor) m_cursor->Update();  // it stands where this text does
}

void TextField::BeginTyping() {
    if (IsTyping()) return;
    if (!m_whyNot.empty()) return UIForegroundText::AddDefaultFloatingTextToUIElement(this, m_whyNot);
    SoundManager::PlayUISound("/UIButtonGeneral");
    GoOnTyping();
}

void TextField::GoOnTyping() {
    if (IsTyping()) return;
    auto* cover = Add<UICanvas>(this, {.depth = -6, .ignoreParentMargins = true, .stopsTouches = true});
    if (!m_style.outlivesTouches) cover->CloseOnTouchElsewhere();
    m_cover = cover;
    m_cursor = New<UITextCursor>(m_textbox, m_style.lengthFont, m_style.maxCharacters);
    m_keyboard = New<Keyboard>(New<TextModel>(m_text));
    m_keyboard->SetMaxCharacterCount(m_style.maxCharacters);
    m_keyboard->OpenKeyboard();
    ShowText();
    Update();
}

void TextField::EndTyping(bool isEnter) {
    const Ref<Keyboard> keyboard = std::exchange(m_keyboard, nullptr);
    if (!keyboard) return;
    keyboard->CloseKeyboard();
    if (m_cover) m_cover->DestroyNow();
    if (m_cursor) m_cursor->DestroyNow();
    ShowText();
    if (m_done) m_done(isEnter);
}

void TextField::Step() {
    UICanvas::Step();
    if (!IsTyping()) return;
    const Ref<TextModel> typed = m_keyboard->m_textModel;
    m_keyboard->UpdateKeyboard();
    if (typed->m_text != m_text) {
        m_text = typed->m_text;
        ShowText();
        if (m_changed) m_changed();
    }
    const bool isEnter = typed->m_done, isBack = typed->m_cancelled;
    if (IsRetired() || !(isEnter || isBack || !m_cover)) return;
    EndTyping(isEnter);
    if (isBack && m_back) m_back();
}

void TextField::DestroyNow(bool removeFromManager) {
    m_done = nullptr;
    if (IsTyping()) std::exchange(m_keyboard, nullptr)->CloseKeyboard();
    UICanvas::DestroyNow(removeFromManager);
}

}  // namespace Brindlemark
