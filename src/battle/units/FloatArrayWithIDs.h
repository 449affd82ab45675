#pragma once

#include <algorithm>
#include <vector>

namespace Brindlemark {

/// Changes of one of a unit's stats, each under the id of what gave it. Readers take the combined values, which
/// are kept up to date.
class FloatArrayWithIDs {
  public:
    explicit FloatArrayWithIDs(int startArraySize) { m_members.reserve(static_cast<size_t>(startArraySize)); }

    /// Also when the key has a member already.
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

    /// Takes out the one that was added last.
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

    void CalculateValues() {
        m_linear = 0;
        m_expo = m_rexpo = 1;
        for (size_t i = m_members.size(); i-- > 0;) {
            const float value = m_members[i].value;
            m_linear += value;
            m_expo *= std::max(m_minExpodentialRate, value) + 1;
            m_rexpo *= std::max(1 - value, 0.0f);
        }
    }

    float m_expo = 1;    ///< all of them as percentages: 0.2 is a fifth more
    float m_rexpo = 1;   ///< what they let through: of 0.3 it is 0.7
    float m_linear = 0;  ///< their sum

  protected:
    /// No member counts for less in m_expo.
    float m_minExpodentialRate = -3.4028235e38f;

  private:
    struct Member {
        int key;
        float value;
    };
    Member* Find(int key) {
        for (size_t i = m_members.size(); i-- > 0;)
            if (m_members[i].key == key) return &m_members[i];
        return nullptr;
    }
    std::vector<Member> m_members;
};

/// The same with a floor: at -1 nothing turns the speed around, at 0 nothing slows.
class KeyedFloatArrayWithMinMemberValue final : public FloatArrayWithIDs {
  public:
    explicit KeyedFloatArrayWithMinMemberValue(int startArraySize) : FloatArrayWithIDs(startArraySize) {
        m_minExpodentialRate = -1;
    }
    void SetFloor(float floor) {
        m_minExpodentialRate = floor;
        CalculateValues();
    }
};

}  // namespace Brindlemark
