/*
 * Turns a tome's effects into the text a player reads. TextFor translates the description once
 * without values to count its numbered places, asks ListTomeParametersForStat for the strings of
 * each place, then translates again with them. The numbers come from StatValue, which goes by the
 * tome's uiParsingLogic, and CombinedValue sums them over the slots for a family. Color and sprite
 * tags are put around them last. Nothing is stored between calls.
 */
#include "battle/units/TomeDescription.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Text.h"
#include "base/Walk.h"
#include "battle/units/TomeEffects.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitFactions.h"
#include "battle/units/UnitGroupData.h"
#include "content/I18n.h"
#include "data/Abilities.h"
#include "data/Tomes.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

namespace {

using Data::TomeDataObject;

// Tomes of this family give a faction instead of a number, so they leave the usual path early.
constexpr const char* kChangeFaction = "changeFaction";

// --- Numbers

float AtLevel(const std::vector<float>* byLevel, const TomeDataObject& tome) {
    // A negative level counts as 0, but one past the end gives 0 and not the last value: with
    // three values, level 3 yields 0.
    const auto level = static_cast<size_t>(std::max(tome.tomeLevel, 0));
    return byLevel && level < byLevel->size() ? (*byLevel)[level] : 0;
}

/// The last one that `accepts` takes, or none.
template <class Accepts>
const TomeEffect* FindEffect(const TomeDataObject& tome, std::string_view type, Accepts accepts) {
    for (const auto& part : Backwards(tome.effects)) {
        const TomeEffect* effect = ParsedTomeEffectsTable::Find(type, part->effectID);
        if (effect && accepts(*effect)) return effect;
    }
    return nullptr;
}

// Looks at effects of whatever type, and the last one with a cooldown wins. The result may be
// null, which AtLevel accepts.
const std::vector<float>* FindCooldown(const TomeDataObject& tome) {
    for (const auto& part : Backwards(tome.effects))
        if (const auto* cooldown = ParsedTomeEffectsTable::FindCooldown(part->effectID)) return cooldown;
    return nullptr;
}

/// The seconds from one attack of the group's units to the next: chances are shown for each second.
float AttackInterval(const UnitGroupData* group) {
    const UnitData* unit = group ? UnitDatabase::GetUnit(group->unitName) : nullptr;
    // 1 is the neutral factor: without a known unit or an attack, the number it multiplies stays
    // as it is.
    if (!unit) return 1;
    for (const std::string& name : Backwards(unit->abilities)) {
        const Data::AbilityDataObject* ability = UnitDatabase::GetAbilityData(name);
        // A cooldown of 1.5 and an ability speed of 0.5 make 2 seconds. If several abilities are
        // attacks, the last one listed counts.
        if (ability && ability->animationName == "Attack") return ability->cooldown + ability->abilitySpeed;
    }
    return 1;
}

/// `logic` is how the number is found. The first stat is that of the tome's last effect.
float StatValue(std::string_view logic, int stat, const UnitGroupData* group, const TomeDataObject& tome) {
    // Without effects `last` would be -1, and std::clamp is undefined when its upper bound lies
    // below the lower one.
    if (tome.effects.empty()) return 0;
    const int last = static_cast<int>(tome.effects.size()) - 1;
    // Counts from the back: of three effects, stat 0 takes index 2, stat 1 index 1, and stat 2 or
    // higher index 0.
    const std::string& effectId =
        tome.effects[static_cast<size_t>(std::clamp(last - stat, 0, last))]->effectID;
    // Reads just the effect picked for this stat, and gives 0 when it is not of the asked type.
    const auto own = [&](std::string_view type) {
        const TomeEffect* effect = ParsedTomeEffectsTable::Find(type, effectId);
        return AtLevel(effect ? &effect->m_values : nullptr, tome);
    };
    // Ignores the stat and searches the whole tome, so the logics that use it give the same number
    // for each place in the text.
    const auto first = [&](std::string_view type) {
        const TomeEffect* effect =
            FindEffect(tome, type, [](const TomeEffect& e) { return !e.m_values.empty(); });
        return AtLevel(effect ? &effect->m_values : nullptr, tome);
    };
    if (logic == "changeBaseStatNoPercentage") return own("ChangeBaseStat");
    // One effect type is read in two units: here as a fraction shown in percent, 0.25 as 25, and
    // below as plain seconds.
    if (logic == "addAbility") return own("AddAbilityToUnit") * 100;
    if (logic == "addAbilitySeconds") return own("AddAbilityToUnit");
    if (logic == "addEffectForAbilityUnNormalized") return own("AddEffectForAbility") * 100;
    if (logic == "addEffectForAbility")
        return std::min(own("AddEffectForAbility") * AttackInterval(group), 100.0f) * 100;
    if (logic == "berserk") return first("BuffAttackOnDamage") * 100;
    if (logic == "addBuff") return first("AddBuffToUnit") * 100;
    if (logic == "immunity") return AtLevel(FindCooldown(tome), tome) * 100;
    if (logic == "cooldown") {
        const std::vector<float>* cooldown = FindCooldown(tome);
        return cooldown ? cooldown->front() : 0;
    }
    if (logic == "addAbilityProbability") {
        const TomeEffect* effect = FindEffect(
            tome, "AddAbilityToUnit", [](const TomeEffect& e) { return e.m_probability.has_value(); });
        return effect ? *effect->m_probability : 0;
    }
    // Also reached by a logic that matches none of the names above.
    return own("ChangeBaseStat") * 100;
}

// The count is needed beside the sum, since a sum of 0 does not tell whether other tomes are
// there, and the form of the text depends on that.
struct Combined {
    float value = 0;
    int tomes = 0;
};

/// Of all tomes of the family but that in one slot.
Combined CombinedValue(const std::string& family, const UnitGroupData* group,
                       const TomeDescription::Slots& slots, int withoutSlot, std::string_view logic,
                       int stat) {
    Combined all;
    for (size_t slot = 0; slot < slots.size(); ++slot) {
        // A `withoutSlot` of -1 matches no slot, so all of them count.
        if (!slots[slot] || static_cast<int>(slot) == withoutSlot) continue;
        for (const std::string& own : slots[slot]->GetTomeFamilies()) {
            if (own != family) continue;
            // The logic is that of the tome being shown, not of the one in this slot, so tomes of
            // one family need effects which that logic can read.
            all.value += StatValue(logic, stat, group, *slots[slot]);
            ++all.tomes;
        }
    }
    // These sums stop at 100: two tomes of 60 give 100, not 120.
    if (family == "burn" || family == "freeze" || family == "reload") all.value = std::min(all.value, 100.0f);
    return all;
}

// --- Texts

const std::string kWhiteTag = "<color=#FFFFFF>";
// An opening tag rather than a closing one, so that the words after a number go on in the
// description's color.
const std::string kNormalTag = std::string("<color=#") + BMUIConfig::TomeDescriptionColorString + ">";

// Zero counts as a gain, which the faction text uses to get its green color and upward arrow.
std::string ColorTag(float value) {
    return value >= 0 ? "<color=#00FF00>" : "<color=#ff0000>";
}

std::string Arrow(float value) {
    const std::string picture = value >= 0 ? "upgrade_stat_arrow" : "downgrade_stat_arrow";
    return " <size=80%><sprite name=\"" + picture + "\"><size=100%> ";
}

/// With two decimals at most.
std::string NumberText(float value) {
    // 12.346 becomes 12.35, while 0.125 lies exactly halfway and goes to the even 0.12.
    return I18n::Number(FloatText(static_cast<float>(RoundHalfEven(value * 100)) / 100));
}

// Drops the sign, so -15 reads 15.
std::string WhiteNumber(float value, const std::string& colorAfter = kNormalTag) {
    return kWhiteTag + NumberText(std::abs(value)) + colorAfter;
}

std::string FactionName(UnitTypes faction) {
    return I18n::Translate(UnitFactionHelpers::UnitFactionToLocalizationString(faction));
}

// Any id not listed here ends up as ORDER, so a tome for another faction needs a line of its own.
UnitTypes FactionOfTome(const std::string& tomeId) {
    if (tomeId == "faction_chaos") return UnitTypes::CHAOS;
    if (tomeId == "faction_construct") return UnitTypes::CONSTRUCT;
    if (tomeId == "faction_nature") return UnitTypes::NATURE;
    return UnitTypes::ORDER;
}

std::string CurrentFactions(const UnitGroupData& group, const TomeDescription::Slots& slots,
                            bool countTomes) {
    // A faction tome in a slot hides the group's own factions, and the first such slot wins.
    for (const TomeDataObject* tome : slots)
        if (countTomes && tome && tome->ContainsFamily(kChangeFaction))
            return FactionName(FactionOfTome(tome->tomeId));
    std::vector<std::string> names;
    for (const UnitTypes faction :
         UnitFactionHelpers::UnrollFactionBitmapIntoIndividualFactions(group.unitFactionBitmap))
        names.push_back(FactionName(faction));
    return Join(names, ",");
}

// Levels start at 0, so level 1 gives " II". Levels outside the table add nothing to the name.
std::string LevelNumeral(int level) {
    constexpr const char* kNumerals[] = {" I", " II", " III", " IV", " V"};
    return level >= 0 && level < 5 ? kNumerals[level] : "";
}

// Stats beyond the last family use the last one. The list must not be empty, or its size less one
// would wrap around, and it must outlive the returned reference.
const std::string& FamilyOfStat(const std::vector<std::string>& families, int stat) {
    return families[std::min(static_cast<size_t>(std::max(stat, 0)), families.size() - 1)];
}

}  // namespace

std::string TomeDescription::GetTranslationKeyForTomeDependingOnContext(const std::string& tomeId,
                                                                        const UnitGroupData* unitGroup) {
    // With a group the lookup is skipped, and the null tome leads to the plain key.
    const TomeDataObject* tome = unitGroup ? nullptr : UnitDatabase::FindTome(tomeId);
    const bool isForAnyUnit = tome && tome->ContainsFamily(kChangeFaction);
    return tomeId + "_tome_description" + (isForAnyUnit ? "_no_unit" : "");
}

std::string TomeDescription::GetTranslatedTomeDescription(const std::string& key, const std::string& family,
                                                          const std::vector<std::string>& variables) {
    const std::vector<Any> arguments(variables.begin(), variables.end());
    std::string text = I18n::Translate(key, arguments);
    // A result equal to the key is taken to mean that there is no translation.
    return text == key ? I18n::Translate(family + "_tome_description", arguments) : text;
}

std::string TomeDescription::GetTranslatedTomeName(const std::string& tomeId, const std::string& family,
                                                   int level) {
    const std::string key = tomeId + "_tome_name";
    std::string name = I18n::Translate(key);
    if (name != key) return name;
    // A numeral would tell nothing in a family with a single tome.
    const bool hasLevels = UnitDatabase::GetAmountOfTomesInThisFamily(family) >= 2;
    return I18n::Translate(family + "_tome_name") + (hasLevels ? LevelNumeral(level) : "");
}

std::vector<std::string> TomeDescription::ListTomeParametersForStat(int stat, const std::string& tomeInSlot,
                                                                    const std::string& selectedTome,
                                                                    const UnitGroupData* unitGroup,
                                                                    const Slots& slots, int selectedSlot,
                                                                    bool forceWhite) {
    // A slot outside the range, such as -1, means that no tome is present.
    const TomeDataObject* present = selectedSlot >= 0 && selectedSlot < static_cast<int>(slots.size())
                                        ? slots[static_cast<size_t>(selectedSlot)]
                                        : nullptr;
    if (selectedTome.empty()) {
        if (tomeInSlot.empty() || !present) return {};
        const std::vector<std::string> families = present->GetTomeFamilies();
        // Nothing would be replaced here, so the slot's own tome counts in the sum too.
        return {WhiteNumber(
            CombinedValue(FamilyOfStat(families, stat), unitGroup, slots, -1, present->uiParsingLogic, stat)
                .value)};
    }

    const Ref<const TomeDataObject> tome = UnitDatabase::GetTome(selectedTome);
    const std::vector<std::string> families = tome->GetTomeFamilies();
    const std::string& family = FamilyOfStat(families, stat);
    if (family == kChangeFaction) {
        const std::string added = FactionName(FactionOfTome(selectedTome));
        if (!unitGroup) return {added};
        // Three strings for three places: before, arrow, after. If the slot already holds the
        // selected tome, slots are ignored, or it would seem to change a faction into itself.
        return {CurrentFactions(*unitGroup, slots, tomeInSlot != selectedTome), Arrow(0),
                ColorTag(0) + added};
    }

    std::vector<std::string> parameters;
    // This tome's text has the health threshold ahead of its value, so one call gives two strings;
    // a threshold of 0.5 reads 50.
    if (selectedTome == "berserk") {
        const TomeEffect* rage =
            FindEffect(*tome, "BuffAttackOnDamage", [](const TomeEffect&) { return true; });
        parameters.push_back(kWhiteTag + NumberText(rage ? rage->m_healthThreshold * 100 : 0) + kNormalTag);
    }
    const float own = StatValue(tome->uiParsingLogic, stat, unitGroup, *tome);
    // The selected slot is left out because its tome would be replaced. With 15 from the others
    // and 10 of its own, the total is 25.
    const Combined others = CombinedValue(family, unitGroup, slots, selectedSlot, tome->uiParsingLogic, stat);
    const float total = others.value + own;
    // Alone or unique, a tome shows just its own number. One already in the slot shows the total,
    // and a new one shows its own number, then an arrow and the total.
    if (others.tomes == 0 || tome->unique) {
        parameters.push_back(WhiteNumber(own, forceWhite ? kWhiteTag : kNormalTag));
    } else if (present && present->tomeId == selectedTome) {
        parameters.push_back(WhiteNumber(total));
    } else {
        parameters.push_back(WhiteNumber(own) + ColorTag(total) + Arrow(total) + NumberText(total) +
                             kNormalTag);
    }
    return parameters;
}

std::string TomeDescription::TextFor(const std::string& tomeInSlot, const std::string& selectedTome,
                                     const UnitGroupData* unitGroup, const Slots& slots, int selectedSlot,
                                     bool forceWhite) {
    const std::string& shown = selectedTome.empty() ? tomeInSlot : selectedTome;
    const Ref<const TomeDataObject> tome = UnitDatabase::GetTome(shown);
    const std::string key = GetTranslationKeyForTomeDependingOnContext(shown, unitGroup);
    const std::string form = GetTranslatedTomeDescription(key, tome->family);
    // As many numbers as it has places for, which may ask for one twice.
    size_t count = 0;
    // The highest place decides, not how many there are: "{0} {0}" needs one value, "{1}" alone
    // needs two. Braces without a number are passed over, and a negative one adds nothing.
    for (size_t open = form.find('{'); open != std::string::npos; open = form.find('{', open + 1))
        if (const std::optional<int32_t> place =
                ParseInt32(form.substr(open + 1, form.find('}', open) - open - 1)))
            count = std::max(count, static_cast<size_t>(std::max(*place, -1) + 1));
    std::vector<std::string> numbers;
    for (int stat = 0; stat < static_cast<int>(count); ++stat)
        for (std::string& number : ListTomeParametersForStat(stat, tomeInSlot, selectedTome, unitGroup, slots,
                                                             selectedSlot, forceWhite))
            numbers.push_back(std::move(number));
    // A stat can give several strings or none, so the list is cut or filled up with empty ones.
    // With two places, the first call for "berserk" already fills both, and what the second adds
    // is cut off.
    numbers.resize(count);
    std::string text = GetTranslatedTomeDescription(key, tome->family, numbers);
    // Translations mark line breaks with this sign. It is replaced last, so one within an inserted
    // value breaks the line as well.
    std::ranges::replace(text, '|', '\n');
    return text;
}

}  // namespace Brindlemark
