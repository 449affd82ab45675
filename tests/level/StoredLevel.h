/*
 * Builds the bytes of a small stored level in memory, as input for tests of reading. A test may
 * change the public fields, to get a level that has to be refused, and then calls Write. That puts
 * down the level, its lists, one layer and two nodes through small writers, which append to the
 * same buffer and return the object so that calls can be chained. Records refer to one another by
 * id, so ids, counts and the order of keys have to agree between the writers.
 */
#pragma once

#include <cmath>
#include <string>
#include <vector>

#include "base/Bytes.h"

/// Writes a level record by record, as other programs do it: objects follow the lists that refer to them, and
/// later objects of a class refer to the first one's description.
class StoredLevel {
  public:
    // The gaps leave room: the element 20 also uses 21 for its name, 22 for its list of children
    // and -20 for its enumeration. Ids up to 5 are taken by the first records in Write.
    static constexpr int kLevel = 1, kLayer = 10, kNode = 20, kSecondNode = 30;

    /// What the lists of elements hold, by the ids above.
    std::vector<int> inLayer{kNode, kSecondNode}, inNode;
    // Written with the first node; the second refers to that description and so changes class with
    // it.
    std::string nodeClass = "GraphNode";
    /// Leaves a key out of the nodes.
    std::string lackingKey;
    std::vector<int> layers{kLayer};

    // Appends without emptying the buffer first, so an object is good for one call.
    Bytes Write() {
        Header();
        Byte(12).Int(2).Text("Other");
        Byte(5).Int(kLevel).Text("Level").Int(2).Text("settings").Text("layers");
        Byte(3).Byte(4);
        Text("KeyedTable");
        Text("LevelLayer[]").Int(2);
        Int(2);
        // The values of settings and layers, in the order of their names above; both records
        // follow below.
        Reference(3).Reference(4);
        Byte(4).Int(3).Text("KeyedTable").Int(2).Text("Size").Text("Keys").Byte(0).Byte(5).Byte(8);
        Int(3).Reference(5);
        Byte(16).Int(5).Int(7).Byte(13).Byte(5).Byte(10).Byte(8).Byte(8).Int(77);  // six nones and a number
        List(4, "LevelLayer", layers);
        Element(kLayer, "LevelLayer", 1, 1, inLayer, true);
        Element(kNode, nodeClass, 2, 40, inNode, false);
        // Names the first node for its description, which therefore has to be written earlier.
        // Just the values follow.
        Byte(1).Int(kSecondNode).Int(kNode);
        Values(kSecondNode, 2, 39, {}, false);
        Byte(11);
        return m_bytes;
    }

  private:
    StoredLevel& Add(const void* data, size_t size) {
        const auto* bytes = static_cast<const uint8_t*>(data);
        m_bytes.insert(m_bytes.end(), bytes, bytes + size);
        return *this;
    }
    StoredLevel& Byte(int value) {
        m_bytes.push_back(static_cast<uint8_t>(value));
        return *this;
    }
    // Copies the four bytes as they lie in memory, thus in the machine's own byte order.
    StoredLevel& Int(int value) { return Add(&value, 4); }
    StoredLevel& Float(float value) { return Add(&value, 4); }
    // The length takes one byte, so texts have to stay short: one of 256 bytes would be announced
    // as 0.
    StoredLevel& Text(const std::string& text) {
        Byte(static_cast<int>(text.size()));
        return Add(text.data(), text.size());
    }
    StoredLevel& Reference(int id) { return Byte(9).Int(id); }
    void Header() { Byte(0).Int(kLevel).Int(-1).Int(1).Int(0); }

    // The count goes ahead of the entries and must match them. An id of 0 writes a none.
    void List(int id, const std::string& type, const std::vector<int>& ids) {
        Byte(7).Int(id).Byte(0).Int(1).Int(static_cast<int>(ids.size())).Byte(4).Text(type).Int(2);
        for (const int item : ids)
            item ? Reference(item) : Byte(10);
    }

    void Element(int id, const std::string& type, int elementType, int elementId,
                 const std::vector<int>& children, bool isLayer) {
        struct Key {
            const char* name;
            int type, primitive;
        };
        // The order is binding, because Values writes the values in the same one and without
        // names.
        std::vector<Key> keys{{"elementType", 4, 0}, {"name", 1, 0}, {"id", 0, 15}};
        for (const char* number : {"pX", "pY", "pZ", "rX", "rY", "rZ", "sX", "sY", "sZ", "width", "height"})
            keys.push_back({number, 0, 11});
        for (const char* flag : {"flipped", "isRect", "disabled"})
            keys.push_back({flag, 0, 1});
        keys.insert(keys.end(), {{"nodeType", 0, 15}, {"elements", 4, 0}, {"assembleClassType", 1, 0}});
        if (isLayer)
            keys.insert(keys.end(), {{"layerType", 0, 15}, {"layerWidth", 0, 8}, {"layerHeight", 0, 8}});
        Byte(5).Int(id).Text(type).Int(static_cast<int>(keys.size()));
        // A lacking key is renamed, not dropped, so that count and values still fit. This goes for
        // the layer too.
        for (const Key& key : keys)
            Text(key.name == lackingKey ? "other" : key.name);
        for (const Key& key : keys)
            Byte(key.type);
        for (const Key& key : keys) {
            if (key.type == 0) Byte(key.primitive);
            if (key.type == 4)
                Text(key.name == std::string("elements") ? "GraphElement[]" : "GraphElementType").Int(2);
        }
        Int(2);
        Values(id, elementType, elementId, children, isLayer);
    }

    /// Enumerations stand within their element, under ids below 0.
    void Values(int id, int elementType, int elementId, const std::vector<int>& children, bool isLayer) {
        Byte(5)
            .Int(-id)
            .Text("GraphElementType")
            .Int(1)
            .Text("value__")
            .Byte(0)
            .Byte(8)
            .Int(2)
            .Int(elementType);
        Byte(6).Int(id + 1).Text("N" + std::to_string(id));
        Int(elementId);
        Float(NAN).Float(5).Float(0);
        for (int i = 0; i < 3; ++i)
            Float(0);
        for (int i = 0; i < 3; ++i)
            Float(1);
        Float(50).Float(30);
        // Sets flipped and leaves the other two flags off.
        Byte(1).Byte(0).Byte(0);
        Int(0).Reference(id + 2).Byte(10);
        if (isLayer) Int(0).Int(36).Int(20);
        List(id + 2, "GraphElement", children);
    }

    Bytes m_bytes;
};
