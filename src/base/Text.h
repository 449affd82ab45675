#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// Text is UTF-8 in std::string. Lengths and positions that players, the server or data see count UTF-16
// units.

/// Text that may be absent, which differs from being empty. Reads as "" when absent.
class NullableText {
  public:
    NullableText() = default;
    NullableText(std::nullptr_t) {}
    NullableText(const char* text) : m_text(text), m_present(true) {}
    NullableText(std::string text) : m_text(std::move(text)), m_present(true) {}
    NullableText(std::string_view text) : m_text(text), m_present(true) {}

    bool IsNull() const { return !m_present; }
    const std::string& Value() const { return m_text; }
    operator const std::string&() const { return m_text; }
    operator std::string_view() const { return m_text; }

    friend bool operator==(const NullableText& a, const NullableText& b) = default;
    friend bool operator==(const NullableText& a, std::string_view b) { return a.m_present && a.m_text == b; }
    friend bool operator==(const NullableText& a, const std::string& b) { return a == std::string_view(b); }
    friend bool operator==(const NullableText& a, const char* b) { return a == std::string_view(b); }

  private:
    std::string m_text;
    bool m_present = false;
};

/// Without the blanks, tabs and line ends at both ends.
std::string_view Trim(std::string_view text);

/// The parts between separators, as they stand; empty ones are kept. Empty text gives one empty part.
std::vector<std::string> Split(std::string_view text, char separator);

std::string Join(const std::vector<std::string>& parts, std::string_view separator);
/// The pattern with the first value in place of "{0}", the second in place of "{1}" ... What has no value
/// stays, and "{{" and "}}" stand for single braces.
std::string FormatText(std::string_view pattern, const std::vector<std::string>& values);
std::string ReplaceAll(std::string_view text, std::string_view what, std::string_view with);

/// Compares ASCII letters without case.
bool EqualsIgnoreCase(std::string_view a, std::string_view b);

/// Letter case of all scripts, the same in every locale.
std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);

/// Reads the character at `position` and moves on; bytes that are no UTF-8 give U+FFFD each.
char32_t NextCharacter(std::string_view text, size_t& position);
void AppendCharacter(std::string& text, char32_t character);

std::u16string ToUtf16(std::string_view text);
/// Lone surrogates give U+FFFD.
std::string FromUtf16(std::u16string_view units);

int Utf16Length(std::string_view text);
/// A part counted in UTF-16 units, cut to what is there.
std::string Utf16Substring(std::string_view text, int start, int count);
