#include "common/TrackedBundleVersion.h"

#include <algorithm>
#include <cctype>

#include "base/Numbers.h"
#include "base/Text.h"

namespace {

/// The places of the releases by name.
enum Place {
#define RELEASE(name, text) kPlace_##name,
#include "common/Releases.inc"
#undef RELEASE
};

/// Two to four numbers; empty when the text is no such version.
std::vector<int> ParseVersion(std::string_view text) {
    std::vector<int> numbers;
    for (const std::string& part : Split(text, '.')) {
        const std::optional<int> number = ParseInt32(part);
        if (!number || *number < 0) return {};
        numbers.push_back(*number);
    }
    return numbers.size() >= 2 && numbers.size() <= 4 ? numbers : std::vector<int>();
}

int Sign(std::weak_ordering order) {
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}

}  // namespace

#define RELEASE(name, text) \
    const TrackedBundleVersionInfo TrackedBundleVersion::Version_##name{text, kPlace_##name};
#include "common/Releases.inc"
#undef RELEASE

std::vector<const TrackedBundleVersionInfo*> TrackedBundleVersion::History() {
    return {
#define RELEASE(name, text) &Version_##name,
#include "common/Releases.inc"
#undef RELEASE
    };
}

int TrackedBundleVersionInfo::DefaultCompareTo(const TrackedBundleVersionInfo* a,
                                               const TrackedBundleVersionInfo* b) {
    if (!a || !b) return (a ? 1 : 0) - (b ? 1 : 0);
    if (a->index < 0 && b->index < 0) return StringBasedCompareTo(a, b);
    return Sign(a->index <=> b->index);
}

int TrackedBundleVersionInfo::StringBasedCompareTo(const TrackedBundleVersionInfo* a,
                                                   const TrackedBundleVersionInfo* b) {
    return Sign(ParseVersion(a->version) <=> ParseVersion(b->version));
}

int TrackedBundleVersionInfo::CompareTexts(std::string_view a, std::string_view b) {
    // Signs come before digits, and these before letters.
    const auto rank = [](char c) {
        return std::isalnum(static_cast<unsigned char>(c)) ? static_cast<unsigned char>(c) + 256 : c;
    };
    return Sign(std::lexicographical_compare_three_way(
        a.begin(), a.end(), b.begin(), b.end(),
        [&](char left, char right) { return rank(left) <=> rank(right); }));
}

std::string TrackedBundleVersionInfo::ToString() const {
    return version + "-" + IntText(index);
}
