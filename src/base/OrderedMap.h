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
/// values, so keep no references into it. Most maps have few keys, which are found faster without a table.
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
        const size_t place = PlaceOf(key);
        return place == m_items.size() ? nullptr : &m_items[place].value;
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
        const size_t place = PlaceOf(key);
        if (place == m_items.size()) Add({key, Value{}});
        return m_items[place].value;
    }

    /// Adds the value, or replaces it in its old place.
    void Set(Key key, Value value) {
        const size_t place = PlaceOf(key);
        if (place == m_items.size())
            Add({std::move(key), std::move(value)});
        else
            m_items[place].value = std::move(value);
    }

    /// Takes the key out; those behind it move up. Answers whether it was there.
    template <class K>
    bool Remove(const K& key) {
        const size_t place = PlaceOf(key);
        if (place == m_items.size()) return false;
        if (!m_places.empty()) m_places.erase(m_items[place].key);
        m_items.erase(m_items.begin() + static_cast<ptrdiff_t>(place));
        if (!m_places.empty()) {
            for (size_t i = place; i < m_items.size(); ++i)
                m_places.find(m_items[i].key)->second = i;
        }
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
    static constexpr size_t kFew = 16;

    /// The place behind all items when there is no such key.
    template <class K>
    size_t PlaceOf(const K& key) const {
        if (!m_places.empty()) {
            const auto found = m_places.find(key);
            return found == m_places.end() ? m_items.size() : found->second;
        }
        size_t place = 0;
        while (place < m_items.size() && !(m_items[place].key == key))
            ++place;
        return place;
    }

    void Add(Item item) {
        m_items.push_back(std::move(item));
        if (m_items.size() <= kFew && m_places.empty()) return;
        for (size_t i = m_places.size(); i < m_items.size(); ++i)
            m_places.emplace(m_items[i].key, i);
    }

    std::vector<Item> m_items;
    std::unordered_map<Key, size_t, detail::HashFor<Key>, std::equal_to<>> m_places;  ///< of more than a few
};
