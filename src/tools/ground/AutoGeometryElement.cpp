#include "tools/ground/AutoGeometryElement.h"

#include <algorithm>
#include <vector>

namespace Corbeline {

namespace {

using Kinds = std::span<const Maker<AutoGeometryElement>>;

std::vector<Kinds>& Tables() {
    static constexpr Maker<AutoGeometryElement> kKinds[] = {
        MakerOf<AutoGeometryElement, AutoGeometryElement>()};
    static std::vector<Kinds> tables{kKinds};
    return tables;
}

}  // namespace

void AddGroundKinds(Kinds kinds) {
    const auto isSame = [&](Kinds other) { return other.data() == kinds.data(); };
    if (std::ranges::none_of(Tables(), isSame)) Tables().push_back(kinds);
}

AutoGeometryElement* MakeGroundKind(std::string_view name) {
    for (const Kinds table : Tables()) {
        if (AutoGeometryElement* kind = MakeByName(table, name)) return kind;
    }
    return nullptr;
}

}  // namespace Corbeline
