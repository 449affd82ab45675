#pragma once

#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/Object.h"
#include "base/Random.h"

/// Makes up names that sound like the given ones, and none of them twice.
class MarkovNameGenerator final : public Object {
  public:
    TYPE_NAME(MarkovNameGenerator)

    /// `order` is how many letters choose the next one: the more, the closer the names are to the samples, of
    /// which each may hold several between commas.
    MarkovNameGenerator(std::span<const std::string_view> sampleNames, int order, int minLength);

    /// When no new name of the least length turns up for long, the last try; "" without any usable samples.
    std::string NextName();

    /// One that followed the token, of as many characters as the order, somewhere in the samples; else '?'.
    char16_t GetLetter(const std::u16string& token);

    /// Earlier names may come again.
    void Reset() { m_used.clear(); }

  private:
    std::u16string MakeUp();

    std::unordered_map<std::u16string, std::u16string> m_chains;
    std::vector<std::u16string> m_samples;
    std::set<std::string> m_used;
    Random m_rnd;
    size_t m_order, m_minLength;
};

/// Names for the generator to start from.
struct SeedNames {
    static const std::span<const std::string_view> names;
};
