#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <tuple>
#include <vector>

#include "base/Guard.h"
#include "base/Object.h"

class Any;

template <class Signature>
class Delegate;

/// Events and actions come from somebody and bring data.
template <class... Args>
constexpr bool BRINGS_DATA = false;
template <class From>
constexpr bool BRINGS_DATA<From, const Any&> = true;

/// A callback that keeps its object alive. Two delegates are equal when they name the same object and the
/// same method, so a listener is removed with a newly made delegate. Closures equal only their own copies.
///
/// Who is called may leave the arguments out: all of them, or one of the two that events and actions have.
template <class R, class... Args>
class Delegate<R(Args...)> {
    enum class Takes { All, Data, From, Nothing, Other };

    /// Of a function, or of a method and its object.
    template <class... Callee>
    static consteval Takes WhatTakes() {
        if constexpr (std::is_invocable_r_v<R, Callee..., Args...>) return Takes::All;
        if constexpr (BRINGS_DATA<Args...>) {
            if constexpr (std::is_invocable_r_v<R, Callee..., const Any&>) return Takes::Data;
            using From = std::tuple_element_t<0, std::tuple<Args...>>;
            if constexpr (std::is_invocable_r_v<R, Callee..., From>) return Takes::From;
        }
        return std::is_invocable_r_v<R, Callee...> ? Takes::Nothing : Takes::Other;
    }

    template <class... Callee>
    static R Call(Args&&... args, Callee&&... callee) {
        constexpr Takes takes = WhatTakes<Callee...>();
        if constexpr (takes == Takes::Nothing) {
            return std::invoke(callee...);
        } else if constexpr (takes == Takes::Data || takes == Takes::From) {
            return std::invoke(callee..., std::get < takes == Takes::Data > (std::forward_as_tuple(args...)));
        } else {
            return std::invoke(callee..., std::forward<Args>(args)...);
        }
    }

  public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    /// A method of a counted object, given as a pointer, Ref or Handle.
    template <class Pointer, class Method>
        requires std::is_member_function_pointer_v<Method>
    Delegate(const Pointer& object, Method method) {
        using T = std::remove_cvref_t<decltype(*object)>;
        m_object = static_cast<T*>(object);
        if (!m_object) ThrowNone("object of a delegate");
        Store(method);
        m_call = [](const Delegate& self, Args... args) -> R {
            T* target = static_cast<T*>(self.m_object.Get());
            return Call(std::forward<Args>(args)..., self.template Load<Method>(), *target);
        };
    }

    /// A method of an interface that is no Object itself: `holder` is the counted object that implements it.
    template <class C, class Result, class... Params>
    Delegate(Object* holder, C* interface, Result (C::*method)(Params...)) {
        using Method = Result (C::*)(Params...);
        struct Target {
            C* interface;
            Method method;
        };
        m_object = holder;
        Store(Target{interface, method});
        m_call = [](const Delegate& self, Args... args) -> R {
            Target target = self.template Load<Target>();
            return Call(std::forward<Args>(args)..., target.method, *target.interface);
        };
    }

    /// A plain function; static systems pass their operations so.
    template <class Result, class... Params>
    Delegate(Result (*function)(Params...)) {
        using Function = Result (*)(Params...);
        if (!function) return;
        Store(function);
        m_call = [](const Delegate& self, Args... args) -> R {
            return Call(std::forward<Args>(args)..., self.template Load<Function>());
        };
    }

    /// A closure that works for `owner` and keeps it alive. Objects that the closure uses beside its owner
    /// are captured as Ref or Handle.
    template <class F>
        requires(!std::is_member_pointer_v<F> && WhatTakes<F&>() != Takes::Other)
    Delegate(Object* owner, F function) {
        struct Closure final : Object {
            Closure(Object* worksFor, F&& body) : m_owner(worksFor), m_function(std::move(body)) {}
            std::string_view TypeName() const override { return "Closure"; }
            Ref<Object> m_owner;
            F m_function;
        };
        m_object = New<Closure>(owner, std::move(function));
        m_call = [](const Delegate& self, Args... args) -> R {
            return Call(std::forward<Args>(args)..., static_cast<Closure*>(self.m_object.Get())->m_function);
        };
    }

    /// A delegate that takes fewer of the arguments.
    template <class Signature>
        requires(WhatTakes<const Delegate<Signature>&>() != Takes::Other)
    Delegate(const Delegate<Signature>& other) {
        if (other) *this = Delegate(other.Target(), other);
    }

    R operator()(Args... args) const {
        if (!m_call) ThrowNone("delegate");
        Delegate running = *this;  // the call may drop the listener that holds this delegate
        return running.m_call(running, std::forward<Args>(args)...);
    }

    explicit operator bool() const { return m_call != nullptr; }

    /// The object whose method is called, or the closure itself; none for plain functions.
    Object* Target() const { return m_object; }

    friend bool operator==(const Delegate& a, const Delegate& b) {
        return a.m_object.Get() == b.m_object.Get() && a.m_method == b.m_method && !a.m_call == !b.m_call;
    }

  private:
    template <class Value>
    void Store(const Value& value) {
        static_assert(sizeof(Value) <= sizeof(m_method) && std::is_trivially_copyable_v<Value>);
        std::memcpy(m_method.data(), &value, sizeof(Value));
    }
    template <class Value>
    Value Load() const {
        Value value;
        std::memcpy(&value, m_method.data(), sizeof(Value));
        return value;
    }

    Ref<Object> m_object;
    std::array<uintptr_t, 3> m_method{};
    R (*m_call)(const Delegate&, Args...) = nullptr;
};

/// Listeners in the order in which they were added.
template <class Signature>
class DelegateList;

template <class R, class... Args>
class DelegateList<R(Args...)> {
  public:
    using Listener = Delegate<R(Args...)>;

    void Add(Listener listener) {
        if (listener) m_listeners.push_back(std::move(listener));
    }

    /// Takes out the equal listener that was added last; answers whether there was one.
    bool Remove(const Listener& listener) {
        for (size_t i = m_listeners.size(); i-- > 0;) {
            if (!(m_listeners[i] == listener)) continue;
            m_listeners.erase(m_listeners.begin() + static_cast<ptrdiff_t>(i));
            return true;
        }
        return false;
    }

    bool Contains(const Listener& listener) const {
        for (const Listener& other : m_listeners) {
            if (other == listener) return true;
        }
        return false;
    }

    void Clear() { m_listeners.clear(); }
    int Count() const { return static_cast<int>(m_listeners.size()); }
    explicit operator bool() const { return !m_listeners.empty(); }

    /// Calls those who listen now, also when a listener adds or removes others; gives the last one's result.
    /// An error in one is logged and keeps nobody else from being called.
    R operator()(Args... args) const {
        const std::vector<Listener> listeners = m_listeners;
        if constexpr (std::is_void_v<R>) {
            for (const Listener& listener : listeners)
                Guarded(listener.Target(), "listener", [&] { listener(args...); });
        } else {
            R result{};
            for (const Listener& listener : listeners)
                Guarded(listener.Target(), "listener", [&] { result = listener(args...); });
            return result;
        }
    }

  private:
    std::vector<Listener> m_listeners;
};
