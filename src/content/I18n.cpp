#include "content/I18n.h"

#include "base/Numbers.h"
#include "base/Text.h"

namespace {

/// Unsigned numbers count things that no text tells of.
std::optional<double> NumberOf(const Any& value) {
    if (value.Is<int32_t>()) return value.Get<int32_t>();
    if (value.Is<int64_t>()) return static_cast<double>(value.Get<int64_t>());
    if (value.Is<float>()) return value.Get<float>();
    if (value.Is<double>()) return value.Get<double>();
    if (value.Is<bool>()) return value.Get<bool>();
    return {};
}

std::string_view PluralForm(const std::vector<Any>& arguments) {
    const double count = arguments.empty() ? 0 : NumberOf(arguments.front()).value_or(0);
    if (count == 0) return "zero";
    return std::abs(count) == 1 ? "one" : "other";
}

std::string TextOf(const Any& value) {
    if (value.Is<std::string>()) return value.Get<std::string>();
    if (value.Is<uint32_t>()) return IntText(value.Get<uint32_t>());
    if (value.Is<uint64_t>()) return std::to_string(value.Get<uint64_t>());
    if (value.Is<int64_t>()) return IntText(value.Get<int64_t>());
    if (value.Is<float>()) return I18n::Number(FloatText(value.Get<float>()));
    if (value.Is<bool>()) return value.Get<bool>() ? "True" : "False";
    const std::optional<double> number = NumberOf(value);
    return number ? I18n::Number(DoubleText(*number)) : "";
}

}  // namespace

std::string I18n::Translate(std::string_view key, const std::vector<Any>& arguments) {
    const Document* text = &s_texts[key];
    if (text->IsNull()) {
        if (s_onMissing) s_onMissing(std::string(key));
        return std::string(key);
    }
    if (text->Kind() == ValueKind::Document) text = &(*text)[PluralForm(arguments)];
    std::string found(text->Kind() == ValueKind::Text ? std::string_view(text->AsText()) : key);
    if (arguments.empty()) return found;
    std::vector<std::string> values;
    for (const Any& argument : arguments)
        values.push_back(TextOf(argument));
    return FormatText(found, values);
}

std::string I18n::Number(const std::string& digits) {
    const Document& sign = s_texts["decimal_sign"];
    return sign.IsNull() ? digits : ReplaceAll(digits, ".", sign.AsText());
}

void I18n::SetLocale(std::string locale, Document texts) {
    s_currentLocale = std::move(locale);
    s_texts = std::move(texts);
}

namespace Brindlemark {

std::string TimeToStringFormatting::timespan_to_user_readable_string_min_hour_one_entry(TimeSpan timeSpan) {
    const auto count = [](int number, const std::string& unit) {
        return IntText(number) + I18n::Translate(number == 1 ? unit : unit + "_plural");
    };
    if (timeSpan.Days() >= 14) return count(timeSpan.Days() / 7, "week");
    if (timeSpan.Days() >= 1) return count(timeSpan.Days(), "day");
    if (timeSpan.Hours() >= 1) return count(timeSpan.Hours(), "hour");
    if (timeSpan.Minutes() >= 1) return count(timeSpan.Minutes(), "minute");
    return count(timeSpan.Seconds(), "second");
}

std::string TimeToStringFormatting::seconds_to_user_readable_string_one_entry_min_hour(int seconds) {
    constexpr int kHour = 3600, kDay = 24 * kHour, kMonth = 30 * kDay;
    const auto count = [](int number, std::string_view unit) {
        return IntText(number) + I18n::Translate(unit);
    };
    if (seconds >= kMonth) return count(seconds / kMonth, "time_month_short");
    if (seconds >= kDay) return count(seconds / kDay, "time_day_short");
    return seconds > 0 ? count(seconds / kHour, "time_hour_short") : "";
}

}  // namespace Brindlemark
