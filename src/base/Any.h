#pragma once

#include <cstdint>
#include <string>
#include <type_traits>
#include <variant>

#include "base/Object.h"

/// One untyped argument of an action, event, button or tween. It gives back exactly the type that was put in:
/// an int asked for as a float is absent. Enumerations travel as themselves; records as counted objects.
class Any {
  public:
    Any();
    Any(std::nullptr_t);
    Any(const char* text);
    Any(std::string_view text);
    Any(const Any&);
    Any(Any&&) noexcept;
    Any& operator=(const Any&);
    Any& operator=(Any&&) noexcept;
    ~Any();
    template <class T>
        requires(std::is_arithmetic_v<T> || std::is_same_v<T, std::string>)
    Any(T value) : m_value(std::move(value)) {}
    template <class T>
        requires std::is_enum_v<T>
    Any(T value) : m_value(Enumerator{TagOf<T>(), static_cast<int64_t>(value)}) {}
    template <std::convertible_to<Object*> T>
    Any(const T& object) {
        if (Object* held = object) m_value = Ref<Object>(held);
    }

    bool IsNone() const { return std::holds_alternative<std::monostate>(m_value); }

    template <class T>
    bool Is() const {
        if constexpr (std::is_enum_v<T>) {
            const Enumerator* held = std::get_if<Enumerator>(&m_value);
            return held && held->type == TagOf<T>();
        } else {
            return std::holds_alternative<T>(m_value);
        }
    }

    /// The value, or `fallback` when something else is held.
    template <class T>
    T Get(T fallback = {}) const {
        if (!Is<T>()) return fallback;
        if constexpr (std::is_enum_v<T>) {
            return static_cast<T>(std::get<Enumerator>(m_value).value);
        } else {
            return std::get<T>(m_value);
        }
    }

    /// The held object when it is a T or derived from it, else none.
    template <class T>
    T* As() const {
        const Ref<Object>* held = std::get_if<Ref<Object>>(&m_value);
        return held ? dynamic_cast<T*>(held->Get()) : nullptr;
    }

    bool operator==(const Any& other) const;

  private:
    template <class T>
    static const void* TagOf() {
        static const char tag = 0;
        return &tag;
    }
    struct Enumerator {
        const void* type;
        int64_t value;
        bool operator==(const Enumerator&) const = default;
    };

    std::variant<std::monostate, bool, int32_t, uint32_t, int64_t, uint64_t, float, double, std::string,
                 Enumerator, Ref<Object>>
        m_value;
};
