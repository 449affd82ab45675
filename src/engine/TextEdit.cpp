/*
 * Edits a text with a cursor and an anchor; what lies between them is the selection, and there is
 * none when they are equal. Typing and erasing both go through Insert, which replaces the
 * selection and sets both places behind the new text. The clipboard is SDL's while its video part
 * runs, else a string of this program.
 */
#include "engine/TextEdit.h"

#include <SDL.h>

#include "base/Signs.h"

namespace Engine {

namespace {

/// The last place between two signs that doesn't lie behind another.
size_t LastPlace(std::string_view text, size_t place) {
    // Signs differ in length, so this walks from the start. With signs of one and two bytes the
    // places are 0, 1 and 3: 2 gives 1, and 9 gives 3.
    size_t last = 0;
    for (size_t next = 0; next <= place; NextSign(text, next)) {
        last = next;
        if (next >= text.size()) break;
    }
    return last;
}

std::string g_copied;  // without a display

}  // namespace

void TextEdit::SetText(std::string text) {
    m_text = std::move(text);
    for (size_t* place : {&m_cursor, &m_anchor})
        *place = LastPlace(m_text, *place);
}

std::string TextEdit::Selected() const {
    return m_text.substr(SelectionBegin(), SelectionEnd() - SelectionBegin());
}

void TextEdit::SelectAll() {
    m_anchor = 0;
    m_cursor = m_text.size();
}

size_t TextEdit::Before(size_t place, Move by) const {
    if (by == Move::All) return 0;
    const auto isBlank = [this](size_t i) { return m_text[i] == ' '; };
    if (by == Move::Word) {
        // Blanks first, then the word: from the end of "one two  " this goes from 9 over 7 to 4.
        while (place > 0 && isBlank(place - 1))
            --place;
        while (place > 0 && !isBlank(place - 1))
            --place;
        return place;
    }
    // One byte back lies within the previous sign, and LastPlace goes down to its start.
    return place > 0 ? LastPlace(m_text, place - 1) : 0;
}

size_t TextEdit::Behind(size_t place, Move by) const {
    if (by == Move::All) return m_text.size();
    if (by == Move::Word) {
        // From 1 in "one two" this finds the blank at 3, then the word at 4. Without a match, npos
        // is cut to the text's end.
        place = std::min(m_text.find(' ', place), m_text.size());
        return std::min(m_text.find_first_not_of(' ', place), m_text.size());
    }
    place = LastPlace(m_text, place);
    if (place < m_text.size()) NextSign(m_text, place);
    return place;
}

void TextEdit::MoveTo(size_t place, bool selects) {
    m_cursor = place;
    if (!selects) m_anchor = place;
}

void TextEdit::MoveBack(Move by, bool selects) {
    // With 2 to 5 selected, a step back goes to 2 and a step on to 5, wherever the cursor is.
    const bool leavesSelection = !selects && m_cursor != m_anchor && by == Move::Character;
    MoveTo(leavesSelection ? SelectionBegin() : Before(m_cursor, by), selects);
}

void TextEdit::MoveOn(Move by, bool selects) {
    const bool leavesSelection = !selects && m_cursor != m_anchor && by == Move::Character;
    MoveTo(leavesSelection ? SelectionEnd() : Behind(m_cursor, by), selects);
}

void TextEdit::EraseBack(Move by) {
    // The anchor stays, so what was passed becomes the selection that Insert replaces with
    // nothing.
    if (m_cursor == m_anchor) m_cursor = Before(m_cursor, by);
    Insert({});
}

void TextEdit::EraseOn(Move by) {
    if (m_cursor == m_anchor) m_cursor = Behind(m_cursor, by);
    Insert({});
}

void TextEdit::Insert(std::string_view text) {
    const size_t begin = SelectionBegin();
    m_text.replace(begin, SelectionEnd() - begin, text);
    m_cursor = m_anchor = begin + text.size();
}

std::string Clipboard::Text() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return g_copied;
    char* text = SDL_GetClipboardText();
    std::string copied(text ? text : "");
    // SDL hands over a copy that the caller has to free.
    SDL_free(text);
    return copied;
}

void Clipboard::SetText(const std::string& text) {
    g_copied = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

}  // namespace Engine
