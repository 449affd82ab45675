#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"
#include "base/Guard.h"
#include "base/OrderedMap.h"
#include "level/GraphElement.h"

/// The keys of one object in a stored level. An object lists them once, in the order in which they are
/// written; each takes its value from the file, or writes it there:
///
///     void UnitGroupNode::Store(StoredKeys& keys) {
///         GraphNode::Store(keys);
///         keys.Key("groupName", m_groupName);
///         keys.Optional("rotated", m_rotated);
///     }
///
/// A key that is missing or of another kind makes the whole level unreadable. Numbers may have any width that
/// holds them, and those that are not finite are read as 0.
class StoredKeys {
  public:
    virtual ~StoredKeys() = default;
    virtual bool IsReading() const = 0;

    virtual void Key(std::string_view key, bool& value) = 0;
    virtual void Key(std::string_view key, int& value) = 0;
    virtual void Key(std::string_view key, uint32_t& value) = 0;
    virtual void Key(std::string_view key, float& value) = 0;
    virtual void Key(std::string_view key, double& value) = 0;
    virtual void Key(std::string_view key, std::string& value) = 0;
    virtual void Key(std::string_view key, Bytes& value) = 0;
    virtual void Key(std::string_view key, std::vector<int>& value) = 0;
    virtual void Key(std::string_view key, std::vector<Vector3>& value) = 0;

    /// When it is missing or of another kind, the value stays.
    template <class T>
    void Optional(std::string_view key, T& value) {
        ScopedValue<bool> mayLack(m_mayLack, true);
        Key(key, value);
    }

    /// An enumeration as a number; `last` is the highest one.
    template <class E>
    void Number(std::string_view key, E& value, E last) {
        uint32_t number = static_cast<uint32_t>(value);
        Key(key, number);
        Take(key, number, value, last);
    }
    /// An enumeration as an object of its own.
    template <class E>
    void Enumeration(std::string_view key, std::string_view className, E& value, E last) {
        int number = static_cast<int>(value);
        Part(key, className, [&](StoredKeys& part) { part.Key("value__", number); });
        Take(key, static_cast<uint32_t>(number), value, last);
    }

    /// An object that belongs to this one.
    virtual void Part(std::string_view key, std::string_view className,
                      const std::function<void(StoredKeys&)>& store) = 0;
    /// Texts by their names. Reading leaves out whatever else there is, and takes a missing table for empty.
    virtual void Texts(std::string_view key, std::string_view className,
                       OrderedMap<std::string, std::string>& texts) = 0;
    /// A list of elements, all of them of the named class or derived from it.
    virtual void Elements(std::string_view key, std::string_view className,
                          std::vector<Ref<GraphElement>>& elements) = 0;

    /// Makes the whole level unreadable.
    virtual void Refuse(const std::string& why) = 0;

  protected:
    bool m_mayLack = false;

  private:
    template <class E>
    void Take(std::string_view key, uint32_t number, E& value, E last) {
        if (number <= static_cast<uint32_t>(last)) {
            value = static_cast<E>(number);
        } else {
            Refuse("no such " + std::string(key));
        }
    }
};
