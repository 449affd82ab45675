#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// Walks through text made of lines of words, as rigs and animators are written. "#" begins a comment. What
/// is wrong with a line is thrown as a std::runtime_error that names it.
class WordLines {
  public:
    explicit WordLines(std::string_view text) : m_text(text) {}

    /// Goes to the next line that has words; false at the end.
    bool Next();

    size_t Count() const { return m_words.size(); }
    /// `what` names the word in the error about its absence.
    std::string_view Word(size_t index, std::string_view what) const;
    float Number(size_t index, std::string_view what) const;
    float Number(size_t index, std::string_view what, float fallback) const;

    float ToNumber(std::string_view word, std::string_view what) const;
    [[noreturn]] void Fail(std::string_view problem) const;

  private:
    std::string_view m_text;
    std::vector<std::string_view> m_words;
    int m_line = 0;
};

}  // namespace Engine
