#pragma once

#include "base/Object.h"

/// Holds an object by an interface that is no Object itself.
template <class Interface>
class Held {
  public:
    Held() = default;
    Held(std::nullptr_t) {}
    template <std::derived_from<Object> T>
        requires std::derived_from<T, Interface>
    Held(T* object) : m_object(object), m_interface(object) {}
    /// Of an interface that has virtual operations.
    Held(Interface* object) : m_object(dynamic_cast<Object*>(object)), m_interface(object) {}

    Interface* Get() const { return m_interface; }
    Interface* operator->() const {
        if (!m_interface) ThrowNone("interface");
        return m_interface;
    }
    explicit operator bool() const { return m_interface; }
    bool operator==(const Held& other) const { return m_interface == other.m_interface; }
    /// The object that implements it.
    Object* Holder() const { return m_object; }

  private:
    Ref<Object> m_object;
    Interface* m_interface = nullptr;
};
