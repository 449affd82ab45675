#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace Brindlemark {

class UnitGroupData;
namespace Data {
class TomeDataObject;
}

/// What players read about tomes.
class TomeDescription {
  public:
    /// Of the description. Without a unit group, what changes factions is described in another way.
    static std::string GetTranslationKeyForTomeDependingOnContext(const std::string& tomeId,
                                                                  const UnitGroupData* unitGroup);
    /// The family's own text when there is none for the key. "{0}" in it stands for the first variable.
    static std::string GetTranslatedTomeDescription(const std::string& key, const std::string& family,
                                                    const std::vector<std::string>& variables = {});
    /// That of the tome, or else that of its family with the level: "Block II".
    static std::string GetTranslatedTomeName(const std::string& tomeId, const std::string& family, int level);

    /// A unit group's tomes, with none for empty slots.
    using Slots = std::array<const Data::TomeDataObject*, 4>;
    /// The variables for one of the numbers in a description. With a selected tome they show what it would
    /// give in that slot, together with the others of its family; without one, what is there. Ids and the
    /// group may be missing.
    static std::vector<std::string> ListTomeParametersForStat(int stat, const std::string& tomeInSlot,
                                                              const std::string& selectedTome,
                                                              const UnitGroupData* unitGroup,
                                                              const Slots& slots, int selectedSlot,
                                                              bool forceWhite = false);
    /// The whole description with its numbers, of the selected tome or else of the one in the slot.
    static std::string TextFor(const std::string& tomeInSlot, const std::string& selectedTome,
                               const UnitGroupData* unitGroup, const Slots& slots, int selectedSlot,
                               bool forceWhite = false);
};

}  // namespace Brindlemark
