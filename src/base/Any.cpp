#include "base/Any.h"

// Written out here once, since nearly every file of the game passes arguments on.

Any::Any() = default;
Any::Any(std::nullptr_t) {}
Any::Any(const char* text) : m_value(std::string(text)) {}
Any::Any(std::string_view text) : m_value(std::string(text)) {}
Any::Any(const Any&) = default;
Any::Any(Any&&) noexcept = default;
Any& Any::operator=(const Any&) = default;
Any& Any::operator=(Any&&) noexcept = default;
Any::~Any() = default;

bool Any::operator==(const Any& other) const {
    return m_value == other.m_value;
}
