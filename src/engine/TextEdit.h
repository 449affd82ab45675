#pragma once

#include <string>
#include <string_view>

#include "base/Maths.h"

namespace Engine {

/// A text that is being typed, with a cursor and a selection, as every desktop has them. Places are bytes,
/// always between two signs.
class TextEdit {
  public:
    TextEdit() = default;
    explicit TextEdit(std::string text) : m_text(std::move(text)) {}

    const std::string& Text() const { return m_text; }
    /// The cursor stays where it was, as far as the text goes.
    void SetText(std::string text);

    size_t Cursor() const { return m_cursor; }
    size_t SelectionBegin() const { return std::min(m_cursor, m_anchor); }
    size_t SelectionEnd() const { return std::max(m_cursor, m_anchor); }
    std::string Selected() const;
    void SelectAll();
    /// As a click there does.
    void MoveTo(size_t place, bool selects);

    enum class Move { Character, Word, All };
    /// With `selects`, what it passes is selected; else a selection ends.
    void MoveBack(Move by, bool selects);
    void MoveOn(Move by, bool selects);
    /// Both take the selection when there is one.
    void EraseBack(Move by);
    void EraseOn(Move by);
    /// In place of the selection.
    void Insert(std::string_view text);

  private:
    size_t Before(size_t place, Move by) const;
    size_t Behind(size_t place, Move by) const;

    std::string m_text;
    size_t m_cursor = 0, m_anchor = 0;
};

/// What keys do with a text beside typing and Backspace.
enum class TextCommand {
    Back,
    On,
    WordBack,
    WordOn,
    ToBegin,
    ToEnd,
    SelectAll,
    EraseOn,
    EraseWordBack,
    EraseWordOn,
    Copy,
    Cut,
    Paste,
    Settle  ///< what an input method composes stays as it is
};

/// The screen keyboard's text.
const TextEdit& KeyboardText();
void MoveKeyboardCursor(size_t place, bool selects);

/// Where its cursor shows, in pixels from the bottom left: an input method lists its signs below.
void SetKeyboardPlace(const Rect& place);
const Rect& KeyboardPlace();

namespace Input {
/// Reported by the window or by a test player, for the screen keyboard. `selects` is for those that move.
void EditText(TextCommand command, bool selects = false);
}  // namespace Input

/// What was copied: the system's, where there is one.
namespace Clipboard {
std::string Text();
void SetText(const std::string& text);
}  // namespace Clipboard

}  // namespace Engine
