#pragma once

#include "ui/core/Keyboard.h"
#include "ui/core/UILayer.h"
#include "ui/widgets/ScrollableCanvas.h"
#include "ui/widgets/UITextbox.h"

class UIButton;

/// Says that a text is too short.
class UITooShortNamePopup final : public UIScrollableCanvas {
  public:
    TYPE_NAME(UITooShortNamePopup)
    void Construct(int minLength, Delegate<void()> closeCallback);

  private:
    void Close();
    Dropped<Delegate<void()>> m_closeCallback{Self()};
};

/// Fills the screen while a text is typed on the device's keyboard, and shows it at the top. It begins with
/// its first Update(), and destroys itself at the end of typing.
class UITextInput : public UIScrollableCanvas {
  public:
    TYPE_NAME(UITextInput)
    using Kind = Keyboard::Kind;
    using TextCallback = Keyboard::TextCallback;

    /// Only the first callback is needed. A negative number of characters sets no limit.
    void Construct(const std::string& label, TextCallback doneCallback, Delegate<void()> cancelCallback = {},
                   TextCallback keyPressedCallback = {}, Kind keyboardType = Kind::AsciiCapable,
                   bool hideOtherUIComponents = true, int maxCharacterCount = 128);
    /// The text becomes the value of a model's field.
    void Construct(const std::string& label, UIModel* model, const std::string& fieldName,
                   Kind keyboardType = Kind::AsciiCapable, bool hideOtherUIComponents = true,
                   int maxCharacterCount = 128);

    void SetText(const std::string& text);
    /// Shown until something is typed.
    void SetPlaceholderText(const std::string& placeholder);
    void SetMaxCharacterCount(int value) { m_keyboard->SetMaxCharacterCount(value); }
    void SetMinCharacterCount(int value) { m_keyboard->SetMinCharacterCount(value); }
    /// A text that is too short stays open to be typed on, unless typing is cancelled.
    void CloseKeyboard(bool cancel = false);

    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;
    void CreateTouchAreas() override;

    const std::string& Text() const { return m_keyboard->m_text; }

  protected:
    void Layout() override;

  private:
    void CreateView(const std::string& label);
    void UpdateView();
    void KeyPressed(const std::string& text);
    void Done(const std::string& text);
    void Cancelled();
    void TooShort();
    void ErrorPopupClosed();

    Link<Keyboard> m_keyboard{Self()};
    Dropped<TextCallback> m_doneCallback{Self()}, m_keyPressedCallback{Self()};
    Dropped<Delegate<void()>> m_cancelCallback{Self()};
    Handle<UITooShortNamePopup> m_errorPopup;
    Handle<UITextbox> m_textbox;
    /// What was hidden meanwhile.
    std::vector<Handle<Entity>> m_hiddenEntities;
    std::string m_shownText;
    bool m_wasOpened = false;
};

/// How a text is typed in a popup, and how it looks. Texts may be "".
struct UIInputStyle {
    FontData font;
    RelativeTo fontSizeRelativeTo = RelativeTo::ScreenShortest;
    std::string placeholder = {}, title = {}, subtitle = {};
    /// A negative number sets no limit.
    int maxCharacters = -1;
    /// Characters that can't be typed.
    std::string ignoreCharacters = {};
    Keyboard::Kind keyboardType = Keyboard::Kind::AsciiCapable;
    bool multiline = false;
};

/// Edits a text in a popup. The owner destroys it once it hears of the end.
class UIInput : public UIPopup {
  public:
    TYPE_NAME(UIInput)
    void Construct(const std::string& text, const UIInputStyle& style, Keyboard::TextCallback doneCallback,
                   Delegate<void()> backCallback);
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

    Ref<UITextbox> m_input;
    Ref<UIButton> m_doneButton, m_backButton;

  protected:
    void Layout() override;

  private:
    void OpenKeyboard();
    void UpdateKeyboard();
    void Done() { m_doneCallback(m_text); }

    UIInputStyle m_style;
    std::string m_text;
    Dropped<Keyboard::TextCallback> m_doneCallback{Self()};
    Handle<UIComponent> m_placeholder;
    bool m_wasOpened = false;
};

/// A text that can be typed anew when it is tapped. Its listeners get what was typed.
class UIInputField : public UITextbox {
  public:
    TYPE_NAME(UIInputField)
    void Construct(UIComponent* parent, const UIInputStyle& style, const std::string& text = {});
    using UITextbox::SetText;
    void SetText(const std::string& text) override;
    void OpenInput();
    /// Draws the popup's text box.
    void SetInputFieldDrawhandler(UIDrawDelegate drawhandler) { m_inputDrawhandler = std::move(drawhandler); }
    void DestroyNow(bool removeFromManager = true) override;

    Handle<UIInput> m_input;

  private:
    void InputDone(const std::string& text);
    void InputCancelled();

    UIInputStyle m_style;
    Handle<UIComponent> m_phText;
    Dropped<UIDrawDelegate> m_inputDrawhandler{Self()};
};
