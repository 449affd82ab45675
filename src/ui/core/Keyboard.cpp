/*
 * Takes a text from the device's keyboard to whoever asked for it. OpenKeyboard shows the
 * keyboard, UpdateKeyboard fetches the text each frame, and CloseKeyboard settles whether it was
 * too short, confirmed or cancelled. The outcome goes to the callbacks or into a TextModel,
 * depending on the constructor. m_wasOpened links the steps: without it, closing confirms and
 * cancels nothing.
 */
#include "ui/core/Keyboard.h"

#include "base/Numbers.h"
#include "base/Text.h"

using Engine::ScreenKeyboard;

namespace {

// These names have to match those that Keyboard passes to the model's SetValue.
constexpr UIModel::Field kTextFields[] = {UIModel::FieldOf<&TextModel::m_text>("m_text"),
                                          UIModel::FieldOf<&TextModel::m_done>("m_done"),
                                          UIModel::FieldOf<&TextModel::m_cancelled>("m_cancelled")};

}  // namespace

TextModel::TextModel(std::string text, ValueChangeDelegate valueChangeDelegate)
    : UIModel(kTextFields, std::move(valueChangeDelegate)), m_text(std::move(text)) {}

Keyboard::Keyboard(TextCallback doneCallback, Delegate<void()> cancelCallback,
                   Delegate<void()> tooShortStringCallback, TextCallback keyPressedCallback,
                   Kind keyboardType, bool hideInput)
    : m_keyboardDataMode(KeyboardDataMode::Callback),
      m_keyboardType(keyboardType),
      m_doneCallback(std::move(doneCallback)),
      m_keyPressedCallback(std::move(keyPressedCallback)),
      m_cancelCallback(std::move(cancelCallback)),
      m_tooShortStringCallback(std::move(tooShortStringCallback)) {
    // This is static, not part of one keyboard, so it stays in force until somebody sets it again.
    ScreenKeyboard::s_hideInput = hideInput;
}

Keyboard::Keyboard(TextModel* model, Delegate<void()> tooShortStringCallback, Kind keyboardType,
                   bool hideInput)
    : m_keyboardDataMode(KeyboardDataMode::TextModel),
      m_keyboardType(keyboardType),
      m_text(model->m_text),
      m_textModel(model),
      m_tooShortStringCallback(std::move(tooShortStringCallback)) {
    ScreenKeyboard::s_hideInput = hideInput;
}

void Keyboard::OpenKeyboard() {
    m_active = true;
    // Only the first call hands over the text and the settings below; later ones just bring the
    // keyboard back.
    if (std::exchange(m_wasOpened, true)) return ScreenKeyboard::Reopen();
    ScreenKeyboard::Open(m_text, {.kind = m_keyboardType,
                                  .multiline = m_multiline,
                                  .alert = true,
                                  .placeholder = m_placeholderText,
                                  .characterLimit = std::max(m_maxCharacterCount, 0)});
}

void Keyboard::UpdateKeyboard() {
    std::string text = ScreenKeyboard::Text();
    // The cut text is written back so that the keyboard shows what is kept. With a limit of 3,
    // typing "abcd" after "abc" gives "abc" again, and no key press is reported.
    if (m_maxCharacterCount >= 0 && Utf16Length(text) > m_maxCharacterCount) {
        text = Utf16Substring(text, 0, m_maxCharacterCount);
        ScreenKeyboard::SetText(text);
    }
    if (text != m_text) {
        SetValue(text);
        if (m_keyPressedCallback) m_keyPressedCallback(text);
    }
    // Comes last, so that what was typed just before the end is already in m_text.
    if (ScreenKeyboard::IsDone()) CloseKeyboard(ScreenKeyboard::IsCancelled());
}

// Leaves out the key callback, which only UpdateKeyboard calls.
void Keyboard::SetValue(const std::string& value) {
    m_text = value;
    if (m_textModel) m_textModel->SetValue(m_text, "m_text");
}

void Keyboard::CloseKeyboard(bool cancel) {
    m_active = false;
    if (m_wasOpened) ScreenKeyboard::Close();
    // With the default minimum of -1 no text is too short. Without the callback a short text ends
    // like any other; with it, m_wasOpened is still true, so OpenKeyboard can bring the keyboard
    // back.
    if (Utf16Length(m_text) < m_minCharacterCount && m_tooShortStringCallback)
        return m_tooShortStringCallback();
    if (!m_wasOpened) return;
    if (!cancel && !ScreenKeyboard::IsCancelled()) return Confirm();
    if (m_cancelCallback) m_cancelCallback();
    if (m_textModel) m_textModel->SetValue(true, "m_cancelled");
}

void Keyboard::Confirm() {
    if (!m_textModel) {
        if (m_doneCallback) m_doneCallback(m_text);
        return;
    }
    if (m_keyboardType == Kind::NumbersAndPunctuation) {
        // The text is written anew from the parsed number; one that cannot be parsed stays as
        // typed.
        if (const auto number = ParseFloat(m_text)) SetValue(FloatText(*number));
    } else if (m_keyboardType == Kind::NumberPad) {
        if (const auto number = ParseInt32(m_text)) SetValue(IntText(*number));
    } else {
        SetValue(m_text);
    }
    // Set after the text, so that whoever hears of the end finds the final text in the model.
    m_textModel->SetValue(true, "m_done");
}

std::string Keyboard::RemoveSurrogatePairs(std::string_view str, std::string_view replacementCharacter) {
    std::string kept;
    for (size_t i = 0; i < str.size();) {
        const size_t start = i;
        // NextCharacter also moves i behind the character, which drives the loop and marks the end
        // of the piece to keep. U+1F600 is above 0xFFFF, so "a", that emoji and "b" become "a?b"
        // with "?" as replacement.
        const bool takesTwoUnits = NextCharacter(str, i) > 0xFFFF;
        kept += takesTwoUnits ? replacementCharacter : str.substr(start, i - start);
    }
    return kept;
}
