#pragma once

#include <string>
#include <string_view>

namespace Brindlemark {

namespace Artifacts {
class ArtifactInventoryItem;
class ArtifactItemMetaData;
}  // namespace Artifacts

/// What artifacts do, in words. How a value reads, its kind says: "percentage", "percentageInverse",
/// "integer" or "seconds".
class ArtifactDescriptionTextFormatting {
  public:
    /// With two decimals at most. "" for an unknown kind.
    static std::string FormatDescriptionVal(double value, std::string_view kind);
    /// With exactly so many, unless it is an integer.
    static std::string FormatDescriptionVal(double value, std::string_view kind, int decimals);
    /// From one to another, for texts that have a colour tag around the value. The arrow's direction is that
    /// of the change, or none.
    enum class Change { Better, Worse, None };
    static std::string FormatValueChangeDescriptionVal(double from, double to, std::string_view kind,
                                                       Change change = Change::Better);
    /// "%" for shares.
    static std::string UnitOf(std::string_view kind);

    /// With what the next level or tier would change, if there is one.
    static std::string MainEffect(const Artifacts::ArtifactItemMetaData& kind,
                                  const Artifacts::ArtifactInventoryItem& item, bool withNextStep);
};

}  // namespace Brindlemark
