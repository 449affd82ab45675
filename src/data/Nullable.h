#pragma once

#include <utility>

/// A list, map or bytes that may be absent, which differs from being empty. It reads as empty when absent.
template <class Container>
class Nullable {
  public:
    Nullable() = default;
    Nullable(std::nullptr_t) {}
    Nullable(Container content) : m_content(std::move(content)), m_present(true) {}

    bool IsNull() const { return !m_present; }

    const Container& operator*() const { return m_content; }
    const Container* operator->() const { return &m_content; }
    operator const Container&() const { return m_content; }
    auto begin() const { return m_content.begin(); }
    auto end() const { return m_content.end(); }

    /// For changing it; from then on it is there.
    Container& Edit() {
        m_present = true;
        return m_content;
    }

    friend bool operator==(const Nullable&, const Nullable&) = default;

  private:
    Container m_content;
    bool m_present = false;
};
