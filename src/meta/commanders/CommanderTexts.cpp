#include "meta/commanders/CommanderTexts.h"

#include "base/Numbers.h"
#include "content/I18n.h"
#include "data/Commanders.h"
#include "data/Definitions.h"

namespace Brindlemark {

/// The text has the sign behind a percentage.
static std::string ValueText(const Data::CommanderEffectDataObject& effect, int level) {
    const float value = effect.ValueAt(level);
    if (effect.valueType == "percentage") return I18n::Number(ShortText(100.0 * value, 2));
    return effect.valueType == "integer" ? IntText(TruncToInt32(value)) : "";
}

std::string DescribeRune(std::string_view runeId) {
    const Data::RunesDataObject* rune = Definitions::GetRunesMetaData(runeId);
    if (!rune || rune->runeEffects.empty()) return "";
    const std::string value = ValueText(*rune->runeEffects.front(), rune->rank);
    return I18n::Translate(rune->runeId + "_description", {"<color=#F3EAAD>" + value + "</color>"});
}

std::string DescribeTalent(std::string_view talentId, int level) {
    const Data::TalentDataObject* talent = Definitions::GetTalentMetaData(talentId);
    if (!talent || talent->talentEffects.empty()) return "";
    return I18n::Translate(talent->talentId + "_description",
                           {ValueText(*talent->talentEffects.front(), level)});
}

}  // namespace Brindlemark
