#include "meta/artifacts/ArtifactTexts.h"

#include "base/Numbers.h"
#include "content/I18n.h"
#include "data/Artifacts.h"

namespace Brindlemark {

using Texts = ArtifactDescriptionTextFormatting;

namespace {

bool IsShare(std::string_view kind) {
    return kind == "percentage" || kind == "percentageInverse";
}

template <class Write>
std::string Format(double value, std::string_view kind, Write write) {
    if (kind == "percentage") return write(value * 100);
    if (kind == "percentageInverse") return write(value * -100);
    if (kind == "integer") return IntText(TruncToInt64(value));
    return kind == "seconds" ? write(value) : "";
}

}  // namespace

std::string Texts::FormatDescriptionVal(double value, std::string_view kind) {
    return Format(value, kind, [](double number) { return I18n::Number(ShortText(number, 2)); });
}

std::string Texts::FormatDescriptionVal(double value, std::string_view kind, int decimals) {
    return Format(value, kind,
                  [decimals](double number) { return I18n::Number(FixedText(number, decimals)); });
}

std::string Texts::UnitOf(std::string_view kind) {
    return IsShare(kind) ? "%" : "";
}

std::string Texts::FormatValueChangeDescriptionVal(double from, double to, std::string_view kind,
                                                   Change change) {
    const std::string before = FormatDescriptionVal(from, kind), after = FormatDescriptionVal(to, kind);
    if (change == Change::None) return after;
    const bool isBetter = change == Change::Better;
    return before + UnitOf(kind) + "</color> <size=80%><sprite name=\"" +
           (isBetter ? "upgrade_stat_arrow" : "downgrade_stat_arrow") + "\"><size=100%> <color=#" +
           (isBetter ? "00FF00" : "FF6B5E") + ">" + after;
}

std::string Texts::MainEffect(const Artifacts::ArtifactItemMetaData& kind,
                              const Artifacts::ArtifactInventoryItem& item, bool withNextStep) {
    using enum Artifacts::ArtifactLevelUpStatus;
    const Artifacts::ArtifactPrimaryEffectMetaData& effect = *kind.primaryEffect;
    const auto status = withNextStep ? item.GetLevelUpStatus() : MaxLevel;
    // Several levels may make one step that is seen.
    const auto text = [](float now, float next, const std::string& as, bool grows) {
        const std::string shown = FormatDescriptionVal(now, as);
        const bool changes = grows && FormatDescriptionVal(next, as) != shown;
        return changes ? FormatValueChangeDescriptionVal(now, next, as) : shown;
    };
    return I18n::Translate(kind.artifactId + "_main_effect_description",
                           {text(effect.GetTierValue(item.tier), effect.GetTierValue(item.tier + 1),
                                 effect.tierUIType, status == CanTierUp),
                            text(effect.GetArtifactLevelIncrementValue(item.tier, item.level),
                                 effect.GetArtifactLevelIncrementValue(item.tier, item.level + 1),
                                 effect.levelUIType, status == CanLevelUp)});
}

}  // namespace Brindlemark
