#pragma once

#include <span>
#include <string_view>

#include "base/Factory.h"
#include "level/Level.h"

// The classes that stored levels and their nodes may name; nothing else is made of what they say. The layers
// above add theirs when the game starts, each with one call for its table:
//
//     constexpr Maker<GraphElement> kNodes[] = {LevelClass<GraphElement, UnitGroupNode>()};
//     AddElementClasses(kNodes);

template <class Base, class T>
constexpr Maker<Base> LevelClass() {
    static_assert(!requires(T object) { object.Construct(); }, "what is read must not be constructed");
    return MakerOf<Base, T>();
}

struct AssemblageMaker {
    std::string_view name;
    IAssemblage* (*make)(GraphElement* element);
};

template <class T>
constexpr AssemblageMaker AssemblageClass() {
    return {T::kTypeName, [](GraphElement* element) -> IAssemblage* { return New<T>(element); }};
}

void AddLevelClasses(std::span<const Maker<Level>> classes);
void AddElementClasses(std::span<const Maker<GraphElement>> classes);
void AddAssemblageClasses(std::span<const AssemblageMaker> classes);

// None for a name that no table has.
Level* MakeLevel(std::string_view className);
GraphElement* MakeElement(std::string_view className);
bool HasAssemblageClass(std::string_view className);
IAssemblage* MakeAssemblage(std::string_view className, GraphElement* element);
