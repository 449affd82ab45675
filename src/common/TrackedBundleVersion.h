#pragma once

#include <compare>
#include <string>
#include <string_view>
#include <vector>

/// A version of the game. Releases compare by their order, not by their numbers.
class TrackedBundleVersionInfo {
  public:
    static constexpr std::string_view UndefinedVersionString = "_undefined";

    TrackedBundleVersionInfo() = default;
    explicit TrackedBundleVersionInfo(std::string text, int place = -1)
        : version(std::move(text)), index(place) {}

    std::string version{UndefinedVersionString};
    /// Among the releases; -1 for a version that is none of them.
    int index = -1;

    /// Negative when the first is older, positive when the second is. A version that is no release is older
    /// than all that are; no version is older than any.
    static int DefaultCompareTo(const TrackedBundleVersionInfo* a, const TrackedBundleVersionInfo* b);
    /// By the numbers between the dots. "1.0" is older than "1.0.0"; text of another form is oldest.
    static int StringBasedCompareTo(const TrackedBundleVersionInfo* a, const TrackedBundleVersionInfo* b);
    /// What the operators between versions use.
    static inline int (*compareTo)(const TrackedBundleVersionInfo*,
                                   const TrackedBundleVersionInfo*) = &DefaultCompareTo;

    friend std::weak_ordering operator<=>(const TrackedBundleVersionInfo& a,
                                          const TrackedBundleVersionInfo& b) {
        return compareTo(&a, &b) <=> 0;
    }
    friend bool operator==(const TrackedBundleVersionInfo& a, const TrackedBundleVersionInfo& b) {
        return compareTo(&a, &b) == 0;
    }
    /// Text compares as text: "2.4.11" comes before "2.4.2".
    friend std::weak_ordering operator<=>(const TrackedBundleVersionInfo& a, std::string_view text) {
        return CompareTexts(a.version, text) <=> 0;
    }
    friend bool operator==(const TrackedBundleVersionInfo& a, std::string_view text) {
        return a.version == text;
    }

    bool AtLeast(const TrackedBundleVersionInfo& other) const { return *this >= other; }
    bool Before(const TrackedBundleVersionInfo& other) const { return *this < other; }
    /// "2.0.1-7"
    std::string ToString() const;

  private:
    static int CompareTexts(std::string_view a, std::string_view b);
};

/// The game's releases.
class TrackedBundleVersion {
  public:
#define RELEASE(name, text) static const TrackedBundleVersionInfo Version_##name;
#include "common/Releases.inc"
#undef RELEASE

    /// The running build's.
    static const TrackedBundleVersionInfo& Current() { return Version_0_0_1; }
    /// In their order.
    static std::vector<const TrackedBundleVersionInfo*> History();

    static constexpr int CurrentAndroidBundleVersionCode = 1;
    static constexpr std::string_view bundleIdentifier = "game.varnhold";
};
