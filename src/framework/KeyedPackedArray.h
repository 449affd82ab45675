#pragma once

#include <stdexcept>
#include <unordered_map>
#include <vector>

#include "base/OrderedMap.h"

/// Values without holes, to be walked every frame, that are also found by key. Taking one out moves the last
/// one into its place, so a pass that takes out what it visits walks from the last position to the first.
/// Keys that are objects are kept as plain pointers: they compare by identity and must be taken out before
/// they go.
template <class Key, class Value>
class KeyedPackedArray {
  public:
    explicit KeyedPackedArray(int startArraySize) {
        m_keyArray.reserve(static_cast<size_t>(startArraySize));
        m_packedArray.reserve(static_cast<size_t>(startArraySize));
    }

    int Count() const { return static_cast<int>(m_packedArray.size()); }
    Value& At(int position) { return m_packedArray[static_cast<size_t>(position)]; }
    const Value& At(int position) const { return m_packedArray[static_cast<size_t>(position)]; }
    const Key& KeyAt(int position) const { return m_keyArray[static_cast<size_t>(position)]; }
    bool Contains(const Key& key) const { return m_positions.contains(key); }
    // For passes that neither add values nor take any out.
    auto begin() { return m_packedArray.begin(); }
    auto end() { return m_packedArray.end(); }
    auto begin() const { return m_packedArray.begin(); }
    auto end() const { return m_packedArray.end(); }

    /// Appends, also when the key is there already: it then leads to the new value.
    Value& Add(const Key& key, Value item) {
        m_positions[key] = Count();
        m_keyArray.push_back(key);
        m_packedArray.push_back(std::move(item));
        return m_packedArray.back();
    }

    void AddOrReplace(const Key& key, Value item) {
        if (Value* present = Find(key)) {
            *present = std::move(item);
        } else {
            Add(key, std::move(item));
        }
    }

    /// The value, or none. It may move when others are added or taken out.
    Value* Find(const Key& key) {
        const auto found = m_positions.find(key);
        return found == m_positions.end() ? nullptr : &m_packedArray[static_cast<size_t>(found->second)];
    }

    /// The value of a key that must be there; throws when it isn't.
    Value& GetItemByKey(const Key& key) {
        Value* item = Find(key);
        if (!item) throw std::out_of_range("key not found");
        return *item;
    }

    /// Throws, with nothing changed, when the key isn't there.
    void RemoveByKey(const Key& key) {
        if (!RemoveIfExists(key)) throw std::out_of_range("key not found");
    }

    bool RemoveIfExists(const Key& key) {
        const auto found = m_positions.find(key);
        if (found == m_positions.end()) return false;
        RemoveByIndex(found->second);
        return true;
    }

    void RemoveByIndex(int position) {
        // Goes last, since its end may run code that reads this array.
        [[maybe_unused]] const Value removed = std::move(At(position));
        m_positions.erase(m_keyArray[static_cast<size_t>(position)]);
        if (position < Count() - 1) {
            m_packedArray[static_cast<size_t>(position)] = std::move(m_packedArray.back());
            m_keyArray[static_cast<size_t>(position)] = std::move(m_keyArray.back());
            m_positions[m_keyArray[static_cast<size_t>(position)]] = position;
        }
        m_packedArray.pop_back();
        m_keyArray.pop_back();
    }

    void Clear() {
        m_positions.clear();
        m_keyArray.clear();
        m_packedArray.clear();
    }

  private:
    std::vector<Value> m_packedArray;
    std::vector<Key> m_keyArray;
    std::unordered_map<Key, int, detail::HashFor<Key>, std::equal_to<>> m_positions;
};
