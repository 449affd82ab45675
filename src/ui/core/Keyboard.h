#pragma once

#include "engine/Input.h"
#include "ui/core/UIModel.h"

/// A text that is being typed, and how that ended. Components bind to its fields "m_text", "m_done" and
/// "m_cancelled".
class TextModel final : public UIModel {
  public:
    TYPE_NAME(TextModel)
    explicit TextModel(std::string text, ValueChangeDelegate valueChangeDelegate = {});

    std::string m_text;
    bool m_done = false, m_cancelled = false;
};

/// Where the typed text goes.
enum class KeyboardDataMode { Callback = 0, Reflection = 1, ArrayReflection = 2, TextModel = 3 };

/// Types a text on the device's keyboard. Lengths count UTF-16 units.
class Keyboard : public Object {
  public:
    TYPE_NAME(Keyboard)
    using Kind = Engine::ScreenKeyboard::Kind;
    using TextCallback = Delegate<void(const std::string& text)>;

    /// Each callback may be none. `hideInput` leaves out the platform's own text field.
    Keyboard(TextCallback doneCallback, Delegate<void()> cancelCallback,
             Delegate<void()> tooShortStringCallback = {}, TextCallback keyPressedCallback = {},
             Kind keyboardType = Kind::Default, bool hideInput = false);
    /// Begins with the model's text and writes all that happens to the model.
    explicit Keyboard(TextModel* model, Delegate<void()> tooShortStringCallback = {},
                      Kind keyboardType = Kind::Default, bool hideInput = false);

    virtual void OpenKeyboard();
    /// For the owner to call each frame while the keyboard is open.
    virtual void UpdateKeyboard();
    /// A text that is too short stays open to be typed on if somebody hears of it.
    void CloseKeyboard(bool cancel = false);
    void SetValue(const std::string& value);

    void SetPlaceholderText(std::string placeholder) { m_placeholderText = std::move(placeholder); }
    /// A negative number sets no limit.
    void SetMaxCharacterCount(int value) { m_maxCharacterCount = value; }
    void SetMinCharacterCount(int value) { m_minCharacterCount = value; }

    /// Replaces emoji and whatever else takes two UTF-16 units.
    static std::string RemoveSurrogatePairs(std::string_view str, std::string_view replacementCharacter = "");

    const KeyboardDataMode m_keyboardDataMode;
    Kind m_keyboardType;
    bool m_multiline = false;
    int m_maxCharacterCount = 128, m_minCharacterCount = -1;
    std::string m_text, m_placeholderText;
    Ref<TextModel> m_textModel;
    /// Some keyboard is open.
    static inline bool m_active = false;

  private:
    void Confirm();

    TextCallback m_doneCallback, m_keyPressedCallback;
    Delegate<void()> m_cancelCallback, m_tooShortStringCallback;
    bool m_wasOpened = false;
};
