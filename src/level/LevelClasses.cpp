/*
 * Turns class names into new objects by means of three lists of tables: for levels, elements and
 * assemblages. The first two start with the classes given here, the third is empty until a table
 * is added. The Make functions search the tables in the order they were added and give null for an
 * unknown name, so these tables decide what a stored name can create.
 */
#include "level/LevelClasses.h"

#include <algorithm>
#include <vector>

namespace {

constexpr Maker<Level> kLevels[] = {LevelClass<Level, Level>()};
constexpr Maker<GraphElement> kElements[] = {
    LevelClass<GraphElement, LevelLayer>(),         LevelClass<GraphElement, GraphNode>(),
    LevelClass<GraphElement, GraphSlotNode>(),      LevelClass<GraphElement, Pool>(),
    LevelClass<GraphElement, GraphConnection>(),    LevelClass<GraphElement, StateConnection>(),
    LevelClass<GraphElement, ResourceConnection>(), LevelClass<GraphElement, ResourceGraphNode>(),
};

/// A table that is added again, by a game that is started again, counts once.
template <class Row>
void AddTable(std::vector<std::span<const Row>>& tables, std::span<const Row> table) {
    // Tables are told apart by the address of their first row, not by content. Only the span is
    // kept, so the rows must live as long as lookups are made.
    const auto isSame = [&](std::span<const Row> other) { return other.data() == table.data(); };
    if (std::none_of(tables.begin(), tables.end(), isSame)) tables.push_back(table);
}

template <class Row>
const Row* FindRow(const std::vector<std::span<const Row>>& tables, std::string_view name) {
    for (const std::span<const Row> table : tables) {
        for (const Row& row : table) {
            // Points into the table itself, so it stays valid after the loop. When two tables have
            // the same name, the earlier one wins.
            if (row.name == name) return &row;
        }
    }
    return nullptr;
}

std::vector<std::span<const Maker<Level>>>& Levels() {
    // Made on the first call, so adding a table doesn't depend on the order in which source files
    // are initialised.
    static std::vector<std::span<const Maker<Level>>> tables{kLevels};
    return tables;
}

std::vector<std::span<const Maker<GraphElement>>>& Elements() {
    static std::vector<std::span<const Maker<GraphElement>>> tables{kElements};
    return tables;
}

std::vector<std::span<const AssemblageMaker>>& Assemblages() {
    static std::vector<std::span<const AssemblageMaker>> tables;
    return tables;
}

}  // namespace

void AddLevelClasses(std::span<const Maker<Level>> classes) {
    AddTable(Levels(), classes);
}

void AddElementClasses(std::span<const Maker<GraphElement>> classes) {
    AddTable(Elements(), classes);
}

void AddAssemblageClasses(std::span<const AssemblageMaker> classes) {
    AddTable(Assemblages(), classes);
}

Level* MakeLevel(std::string_view className) {
    const Maker<Level>* row = FindRow(Levels(), className);
    return row ? row->make() : nullptr;
}

GraphElement* MakeElement(std::string_view className) {
    const Maker<GraphElement>* row = FindRow(Elements(), className);
    return row ? row->make() : nullptr;
}

bool HasAssemblageClass(std::string_view className) {
    return FindRow(Assemblages(), className) != nullptr;
}

IAssemblage* MakeAssemblage(std::string_view className, GraphElement* element) {
    const AssemblageMaker* row = FindRow(Assemblages(), className);
    return row ? row->make(element) : nullptr;
}
