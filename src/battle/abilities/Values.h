#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/OrderedMap.h"

namespace Brindlemark {

/// Reads the free-form values of effects, abilities, buffs, projectiles and skins. A missing value leaves the
/// member as it is, so members state the defaults:
///
///     values.Read("maxTargets", m_maxTargets);
///
/// A text of the wrong form also leaves it, and counts as a fault; Fault() tells the first one.
class Values {
  public:
    using Names = std::set<std::string, std::less<>>;
    /// Adds each name that is asked for to `asked`, whether it is there or not.
    explicit Values(const OrderedMap<std::string, std::string>& values, Names* asked = nullptr)
        : m_values(values), m_asked(asked) {}

    void Read(std::string_view key, bool& member);  ///< "true" or "false", in any letter case
    void Read(std::string_view key, int& member);
    void Read(std::string_view key, float& member);
    void Read(std::string_view key, std::string& member);
    /// Between commas; blanks and empty parts count.
    void Read(std::string_view key, std::vector<std::string>& member);
    void Read(std::string_view key, std::set<std::string>& member);
    void Read(std::string_view key, std::vector<float>& member);
    /// Bit n for each number n.
    void ReadBits(std::string_view key, int& member);
    /// Counts the fault when the key is missing or empty.
    void Require(std::string_view key, std::string& member);
    /// A text of the wrong form counts as missing.
    void ReadLeniently(std::string_view key, float& member);
    void ReadLeniently(std::string_view key, int& member);
    /// A number of things that is used as a size: from 0 to 1024.
    void ReadCount(std::string_view key, int& member);

    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    const std::string* Find(std::string_view key) const {
        if (m_asked) m_asked->emplace(key);
        return m_values.Find(key);
    }
    void AddFault(std::string_view key, std::string_view text);
    /// Empty when all was well.
    const std::string& Fault() const { return m_fault; }

  private:
    const OrderedMap<std::string, std::string>& m_values;
    Names* m_asked;
    std::string m_fault;
};

}  // namespace Brindlemark
