/*
 * Turns the texts stored under keys into typed members. A missing key leaves the member as it was,
 * so callers set defaults beforehand. Text that can't be parsed is recorded as a fault by the
 * strict single-value readers, while the lenient ones and the lists go on without one.
 */
#include "battle/abilities/Values.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"

namespace Brindlemark {

namespace {

constexpr int kMostThings = 1024;

}  // namespace

// Only the first fault is kept; later ones don't replace it.
void Values::AddFault(std::string_view key, std::string_view text) {
    if (m_fault.empty())
        m_fault = "value \"" + std::string(key) + "\" is wrong: \"" + std::string(text) + "\"";
}

void Values::Read(std::string_view key, bool& member) {
    const std::string* text = Find(key);
    if (!text) return;
    const auto value = ParseBool(*text);
    if (!value) return AddFault(key, *text);
    member = *value;
}

void Values::Read(std::string_view key, int& member) {
    const std::string* text = Find(key);
    if (!text) return;
    const auto value = ParseInt32(*text);
    if (!value) return AddFault(key, *text);
    member = *value;
}

void Values::Read(std::string_view key, float& member) {
    const std::string* text = Find(key);
    if (!text) return;
    const auto value = ParseFloat(*text);
    if (!value) return AddFault(key, *text);
    member = *value;
}

void Values::Read(std::string_view key, std::string& member) {
    if (const std::string* text = Find(key)) member = *text;
}

void Values::Read(std::string_view key, std::vector<std::string>& member) {
    if (const std::string* text = Find(key)) member = Split(*text, ',');
}

void Values::Read(std::string_view key, std::set<std::string>& member) {
    std::vector<std::string> parts;
    Read(key, parts);
    if (!parts.empty()) member = {parts.begin(), parts.end()};
}

void Values::Read(std::string_view key, std::vector<float>& member) {
    const std::string* text = Find(key);
    if (!text) return;
    const std::vector<std::string> parts = Split(*text, ',');
    // Sized beforehand, so "1,x,3" gives 1, 0, 0 and the length still matches the text.
    member.assign(parts.size(), 0);
    for (size_t i = 0; i < parts.size(); ++i) {
        const auto value = ParseFloat(parts[i]);
        if (!value) break;  // it and all after it stay 0
        member[i] = *value;
    }
}

void Values::ReadBits(std::string_view key, int& member) {
    const std::string* text = Find(key);
    if (!text) return;
    uint32_t bits = 0;
    for (const std::string& part : Split(*text, ',')) {
        const auto number = ParseInt32(part);
        if (!number) break;
        // Each number names a bit: "1,3" gives 2 + 8 = 10. The mask keeps the shift below 32, so
        // 33 sets bit 1. A part that isn't a number ends the list, and the bits before it count.
        bits |= 1u << (*number & 31);
    }
    member = static_cast<int>(bits);
}

void Values::Require(std::string_view key, std::string& member) {
    Read(key, member);
    // Looks at the member, not the key, so a default that isn't empty passes without any value.
    if (member.empty()) AddFault(key, "");
}

void Values::ReadLeniently(std::string_view key, float& member) {
    if (const std::string* text = Find(key)) member = ParseFloat(*text).value_or(member);
}

void Values::ReadLeniently(std::string_view key, int& member) {
    if (const std::string* text = Find(key)) member = ParseInt32(*text).value_or(member);
}

void Values::ReadCount(std::string_view key, int& member) {
    Read(key, member);
    // Also bounds a default that no value replaced: -5 becomes 0 and 5000 becomes 1024.
    member = std::clamp(member, 0, kMostThings);
}

}  // namespace Brindlemark
