#pragma once

#include <functional>
#include <initializer_list>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace detail {
struct TextHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class Key>
using HashFor = std::conditional_t<std::is_same_v<Key, std::string>, TextHash, std::hash<Key>>;
}  // namespace detail

/// A map that is walked and written in the order in which its keys were first added. Adding may move the
/// values, so keep no references into it.
template <class Key, class Value>
class OrderedMap {
  public:
    struct Item {
        Key key;
        Value value;
        bool operator==(const Item&) const = default;
    };

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Item> items) {
        for (const Item& item : items)
            Set(item.key, item.value);
    }

    /// The value under the key, or none.
    template <class K>
    Value* Find(const K& key) {
        const auto found = m_places.find(key);
        return found == m_places.end() ? nullptr : &m_items[found->second].value;
    }
    template <class K>
    const Value* Find(const K& key) const {
        return const_cast<OrderedMap*>(this)->Find(key);
    }
    template <class K>
    bool Contains(const K& key) const {
        return Find(key) != nullptr;
    }

    /// The value under the key; throws when there is none.
    template <class K>
    const Value& At(const K& key) const {
        const Value* value = Find(key);
        if (!value) throw std::out_of_range("key not found");
        return *value;
    }

    /// The value under the key, made when missing.
    Value& operator[](const Key& key) {
        const auto [place, added] = m_places.try_emplace(key, m_items.size());
        if (added) m_items.push_back({key, Value{}});
        return m_items[place->second].value;
    }

    /// Adds the value, or replaces it in its old place.
    void Set(const Key& key, Value value) { (*this)[key] = std::move(value); }

    /// Takes the key out; those behind it move up. Answers whether it was there.
    template <class K>
    bool Remove(const K& key) {
        const auto found = m_places.find(key);
        if (found == m_places.end()) return false;
        const size_t place = found->second;
        m_places.erase(found);
        m_items.erase(m_items.begin() + static_cast<ptrdiff_t>(place));
        for (size_t i = place; i < m_items.size(); ++i)
            m_places.find(m_items[i].key)->second = i;
        return true;
    }

    void Clear() {
        m_items.clear();
        m_places.clear();
    }

    int Count() const { return static_cast<int>(m_items.size()); }
    bool IsEmpty() const { return m_items.empty(); }
    const Item& ItemAt(int index) const { return m_items.at(static_cast<size_t>(index)); }

    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

    bool operator==(const OrderedMap& other) const { return m_items == other.m_items; }

  private:
    std::vector<Item> m_items;
    std::unordered_map<Key, size_t, detail::HashFor<Key>, std::equal_to<>> m_places;
};
