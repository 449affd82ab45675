#pragma once

#include <exception>

class Object;

/// Logs an error that a guarded call threw, once for each place and text.
void ReportCaught(const char* place, const std::exception& error);
void ReportCaught(const Object* item, const char* step, const std::exception& error);

/// Runs one item's share of a pass; an error in it is logged and the pass goes on with the next item.
/// Answers whether the call came through.
template <class Call>
bool Guarded(const char* place, Call&& call) {
    try {
        call();
        return true;
    } catch (const std::exception& error) {
        ReportCaught(place, error);
        return false;
    }
}

/// The same for a step of an object; the log names its class.
template <class Call>
bool Guarded(const Object* item, const char* step, Call&& call) {
    try {
        call();
        return true;
    } catch (const std::exception& error) {
        ReportCaught(item, step, error);
        return false;
    }
}

/// Gives a variable a value for a scope and restores the old one, also when the scope is left by an error.
template <class T>
class ScopedValue {
  public:
    ScopedValue(T& variable, T value) : m_variable(variable), m_old(variable) { variable = value; }
    ~ScopedValue() { m_variable = m_old; }
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;

  private:
    T& m_variable;
    T m_old;
};
