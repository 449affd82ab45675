#pragma once

#include "ui/core/Keyboard.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// A text that players type: a tap begins it, Enter or a touch elsewhere ends it.
class TextField : public UICanvas {
  public:
    TYPE_NAME(TextField)
    struct Style {
        std::string placeholder = {};  ///< shown while there is no text
        int maxCharacters = 20;        ///< UTF-16 units
        bool hasSeveralLines = false;
        bool outlivesTouches = false;  ///< those elsewhere don't end the typing
        Align align = Align::Left;
        FontData font = {}, lengthFont = {};  ///< of the text, and of its longest length once that is reached
        UIDrawDelegate ground = {};
    };
    void Construct(UIComponent* parent, Style style, const std::string& text = {});

    const std::string& Text() const { return m_text; }
    /// Called with each letter.
    void SetChangedAction(Delegate<void()> action) { m_changed = std::move(action); }
    /// Called when typing ends. Enter says that the player is done with it.
    void SetDoneAction(Delegate<void(bool isEnter)> action) { m_done = std::move(action); }
    /// Called after that when a key ended it that leads back.
    void SetBackAction(Delegate<void()> action) { m_back = std::move(action); }
    /// Nobody can type then, and a tap shows why: the key of a text. "" lets players type.
    void SetWhyNot(std::string_view reason) { m_whyNot = reason; }

    void BeginTyping();
    /// Without a sound, after another one.
    void GoOnTyping();
    void EndTyping(bool isEnter = false);
    bool IsTyping() const { return static_cast<bool>(m_keyboard); }
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    void ShowText();

    Style m_style;
    std::string m_text, m_whyNot;
    Dropped<Delegate<void()>> m_changed{Self()}, m_back{Self()};
    Dropped<Delegate<void(bool)>> m_done{Self()};
    Handle<Corbeline::UICTextbox> m_textbox;
    Link<Keyboard> m_keyboard{Self()};      // while it is typed in
    Handle<UIComponent> m_cover, m_cursor;  // the same
};

}  // namespace Brindlemark
