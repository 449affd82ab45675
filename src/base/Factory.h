#pragma once

#include <string_view>

#include "base/Object.h"

/// One row of a table that makes the objects of a family by class name:
///
///     constexpr Maker<Effect> kEffects[] = {MakerOf<Effect, DamageEffect>(), MakerOf<Effect, HealEffect>()};
///     Effect* effect = MakeByName(kEffects, name);
template <class Base>
struct Maker {
    std::string_view name;
    Base* (*make)();
};

template <class Base, class T>
constexpr Maker<Base> MakerOf(std::string_view name = T::kTypeName) {
    return {name, []() -> Base* { return New<T>(); }};
}

/// A new object of the named class, or none for a name that the table does not hold.
template <class Table>
auto MakeByName(const Table& table, std::string_view name) -> decltype(std::begin(table)->make()) {
    for (const auto& row : table) {
        if (row.name == name) return row.make();
    }
    return nullptr;
}
