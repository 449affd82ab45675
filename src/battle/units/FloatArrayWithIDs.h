#pragma once

#include <algorithm>
#include <limits>
#include <vector>

#include "base/Walk.h"

namespace Brindlemark {

/// What changes one stat of a unit or side, each under the id of whatever applied it. Stats are read all the
/// time, so the combined values are kept up to date.
class FloatArrayWithIDs {
  public:
    explicit FloatArrayWithIDs(int startArraySize) { m_members.reserve(static_cast<size_t>(startArraySize)); }

    /// Adds another one even when the key has one already.
    void AddItem(float item, int key) {
        m_members.push_back({key, item});
        CalculateValues();
    }

    /// Answers whether the key was new.
    bool AddOrReplace(float item, int key) {
        Member* member = Find(key);
        if (!member) {
            AddItem(item, key);
            return true;
        }
        member->value = item;
        CalculateValues();
        return false;
    }

    /// Takes out one member; of several with the key, the one in the last position.
    void RemoveIfExists(int key) {
        Member* member = Find(key);
        if (!member) return;
        *member = m_members.back();
        m_members.pop_back();
        CalculateValues();
    }

    int Count() const { return static_cast<int>(m_members.size()); }
    int KeyAt(int position) const { return m_members[static_cast<size_t>(position)].key; }
    float At(int position) const { return m_members[static_cast<size_t>(position)].value; }

    // For reading.
    float m_expo = 1;    ///< the factor of all of them: 0.2 is a fifth more
    float m_rexpo = 1;   ///< the part that reductions let through: 0.3 lets 0.7 through, 1 nothing
    float m_linear = 0;  ///< the sum

  protected:
    /// In m_expo, no member counts for less than `floor`.
    void SetFloor(float floor) {
        m_minExpodentialRate = floor;
        CalculateValues();
    }

  private:
    struct Member {
        int key;
        float value;
    };

    Member* Find(int key) {
        for (Member& member : Backwards(m_members)) {
            if (member.key == key) return &member;
        }
        return nullptr;
    }

    void CalculateValues() {
        m_linear = 0;
        m_expo = m_rexpo = 1;
        for (const Member& member : Backwards(m_members)) {
            const float value = member.value;
            m_linear += value;
            m_expo *= std::max(m_minExpodentialRate, value) + 1;
            m_rexpo *= std::max(1 - value, 0.0f);
        }
    }

    float m_minExpodentialRate = std::numeric_limits<float>::lowest();
    std::vector<Member> m_members;
};

/// The same for speeds, which never turn around: -1 and less stand still.
class KeyedFloatArrayWithMinMemberValue final : public FloatArrayWithIDs {
  public:
    explicit KeyedFloatArrayWithMinMemberValue(int startArraySize) : FloatArrayWithIDs(startArraySize) {
        SetFloor(-1);
    }
    /// With 0, nothing slows any more.
    using FloatArrayWithIDs::SetFloor;
};

}  // namespace Brindlemark
