#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "base/Text.h"

/// States the names of an enumeration's values as data knows them. It stands beside the enumeration:
///
///     enum class TeamRole { Member = 10, Elder = 20 };
///     ENUM_NAMES(TeamRole, Member, Elder)
#define ENUM_NAMES(Enum, ...)                           \
    inline EnumNames<Enum> NamesOf(Enum) {              \
        using enum Enum;                                \
        static constexpr Enum values[] = {__VA_ARGS__}; \
        return {#__VA_ARGS__, values};                  \
    }

template <class Enum>
struct EnumNames {
    std::string_view list;
    std::span<const Enum> values;
};

/// Takes the first name off a list such as "Member, Elder".
inline std::string_view TakeListedName(std::string_view& list) {
    const size_t comma = list.find(',');
    const std::string_view name = Trim(list.substr(0, comma));
    list = comma == list.npos ? std::string_view() : list.substr(comma + 1);
    return name;
}

/// The value's name, or "" for a number that has none.
template <class Enum>
std::string_view EnumText(Enum value) {
    EnumNames<Enum> names = NamesOf(value);
    for (const Enum other : names.values) {
        const std::string_view name = TakeListedName(names.list);
        if (other == value) return name;
    }
    return {};
}

enum class LetterCase { Matters, Ignored };

/// The value of that name, or absent.
template <class Enum>
std::optional<Enum> ParseEnum(std::string_view text, LetterCase letterCase = LetterCase::Matters) {
    EnumNames<Enum> names = NamesOf(Enum());
    for (const Enum value : names.values) {
        const std::string_view name = TakeListedName(names.list);
        if (name == text || (letterCase == LetterCase::Ignored && EqualsIgnoreCase(name, text))) return value;
    }
    return {};
}
