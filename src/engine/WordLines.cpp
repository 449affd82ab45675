/*
 * Cuts borrowed text into lines and words without copying. Each word is a view into the caller's
 * text, so that text has to outlive the words. Next loads the words of one line in place of the
 * last one's, and the accessors then read them by index.
 */
#include "engine/WordLines.h"

#include <cmath>
#include <stdexcept>

#include "base/Numbers.h"

namespace Engine {

bool WordLines::Next() {
    m_words.clear();
    while (m_words.empty() && !m_text.empty()) {
        const size_t end = std::min(m_text.find('\n'), m_text.size());
        std::string_view line = m_text.substr(0, end);
        // The last line may lack its newline: for "a b", end is 3, and the limit removes 3
        // characters rather than 4.
        m_text.remove_prefix(std::min(end + 1, m_text.size()));
        // Blank and comment lines count too, so that Fail names the line as an editor numbers it.
        ++m_line;
        line = line.substr(0, line.find('#'));
        for (;;) {
            const size_t start = line.find_first_not_of(" \t\r");
            if (start == std::string_view::npos) break;
            line.remove_prefix(start);
            const size_t length = std::min(line.find_first_of(" \t\r"), line.size());
            m_words.push_back(line.substr(0, length));
            line.remove_prefix(length);
        }
    }
    return !m_words.empty();
}

std::string_view WordLines::Word(size_t index, std::string_view what) const {
    if (index >= m_words.size()) Fail("no " + std::string(what));
    return m_words[index];
}

float WordLines::Number(size_t index, std::string_view what) const {
    return ToNumber(Word(index, what), what);
}

// The fallback stands in only for an absent word; a malformed one still throws.
float WordLines::Number(size_t index, std::string_view what, float fallback) const {
    return index < m_words.size() ? Number(index, what) : fallback;
}

float WordLines::ToNumber(std::string_view word, std::string_view what) const {
    const std::optional<float> number = ParseFloat(word);
    if (!number || !std::isfinite(*number))
        Fail("\"" + std::string(word) + "\" is no number for the " + std::string(what));
    return *number;
}

void WordLines::Fail(std::string_view problem) const {
    throw std::runtime_error("line " + std::to_string(m_line) + ": " + std::string(problem));
}

}  // namespace Engine
