/*
 * Turns stored bytes back into levels and nodes. ReadRoot parses the bytes into a graph of
 * objects, and a KeyReader for each object answers the keys that its Store asks for, making the
 * elements below it on the way down. Parents are linked and AfterRead is called only when all of
 * that is done. Refused data throws UnreadableLevel, which ReadRoot catches and turns into null,
 * so a half-read level doesn't reach the caller.
 */
#include <cmath>
#include <limits>
#include <unordered_set>

#include "base/Log.h"
#include "engine/Files.h"
#include "engine/Resources.h"
#include "level/LevelClasses.h"
#include "level/LevelManager.h"
#include "level/LevelSerializer.h"
#include "level/ObjectGraph.h"
#include "level/StoredKeys.h"

namespace {

// Counts over the whole level and not per list, since Reading::elements gathers them all.
constexpr size_t kMaximumElements = 4096;
// A layer, or the root of a stored graph, has depth 1, so depth 32 is still read and 33 is
// refused. Elements are read by recursion, and this bounds how deep it goes.
constexpr int kMostNestedElements = 32;

/// What the objects of one level share while it is read.
struct Reading {
    explicit Reading(ByteView bytes) : graph(bytes) {}

    // Readers hold references into this graph, so it has to outlive them.
    const ObjectGraph graph;
    /// All that were read; an element stands before those below it.
    std::vector<Ref<GraphElement>> elements;
    /// Each element and each list has one place: else a few bytes could stand for millions of elements, and
    /// some for endlessly many.
    std::unordered_set<const StoredObject*> placed;
    // How many calls of ReadElement are open at the moment.
    int depth = 0;

    void Place(const StoredObject* object) {
        // An empty list may be shared, as reading it twice costs nothing. An object with members
        // never counts as empty, because each time it is read an element is made.
        const bool isEmpty =
            object->kind != StoredObject::Kind::Members && object->values.empty() && object->bytes.empty();
        if (!isEmpty && !placed.insert(object).second) throw UnreadableLevel("something is in two places");
    }
};

class KeyReader final : public StoredKeys {
  public:
    KeyReader(Reading& reading, const StoredObject& object) : m_reading(reading), m_object(object) {}

    bool IsReading() const override { return true; }

    void Key(std::string_view key, bool& value) override {
        if (const bool* stored = Find<bool>(key)) value = *stored;
    }
    void Key(std::string_view key, int& value) override { TakeWhole(key, value); }
    void Key(std::string_view key, uint32_t& value) override { TakeWhole(key, value); }
    void Key(std::string_view key, float& value) override {
        // Goes through double so that whole numbers are accepted too. The old value is passed in
        // and survives when the key may lack.
        double number = value;
        Key(key, number);
        // The range is checked before the cast, since a double beyond the range of float has no
        // defined conversion: 1e300 becomes 0.
        value = std::abs(number) <= std::numeric_limits<float>::max() ? static_cast<float>(number) : 0;
    }
    void Key(std::string_view key, double& value) override {
        const StoredValue* stored = FindValue(key);
        const double* number = stored ? std::get_if<double>(stored) : nullptr;
        const int64_t* whole = stored ? std::get_if<int64_t>(stored) : nullptr;
        if (number) {
            // Infinity and NaN don't refuse the level but become 0, so later arithmetic doesn't
            // start from them.
            value = std::isfinite(*number) ? *number : 0;
        } else if (whole) {
            value = static_cast<double>(*whole);
        } else {
            Lacks(key);
        }
    }
    void Key(std::string_view key, std::string& value) override {
        const StoredValue* stored = FindValue(key);
        if (stored && std::holds_alternative<std::monostate>(*stored)) {  // a text that is none
            // A stored null is a valid empty text, so it is handled before FindObject, which
            // accepts only a text object.
            value.clear();
        } else if (const StoredObject* text = FindObject(key, StoredObject::Kind::Text)) {
            value = text->text;
        }
    }
    void Key(std::string_view key, Bytes& value) override {
        const StoredObject* bytes = FindObject(key, StoredObject::Kind::Bytes);
        if (!bytes) return;
        m_reading.Place(bytes);
        value = bytes->bytes;
    }
    void Key(std::string_view key, std::vector<int>& value) override {
        const StoredObject* list = FindObject(key, StoredObject::Kind::List);
        if (!list) return;
        m_reading.Place(list);
        value.clear();
        for (const StoredValue& item : list->values) {
            const int64_t* number = std::get_if<int64_t>(&item);
            // Refuse throws, so the line below is reached only with a number that fits an int.
            if (!number || !std::in_range<int>(*number)) Refuse(std::string(key) + " has something else");
            value.push_back(static_cast<int>(*number));
        }
    }
    void Key(std::string_view key, std::vector<Vector3>& value) override {
        const StoredObject* list = FindObject(key, StoredObject::Kind::List);
        if (!list) return;
        m_reading.Place(list);
        value.clear();
        for (const StoredValue& item : list->values) {
            // Each point gets a reader of its own, so its coordinates pass the same checks as
            // other floats. The list is placed but its points are not, so one point may stand in
            // it several times.
            KeyReader point(m_reading, ClassObject(item, key));
            Vector3& added = value.emplace_back(0);
            point.Key("x", added.x);
            point.Key("y", added.y);
            point.Key("z", added.z);
        }
    }

    void Part(std::string_view key, std::string_view className,
              const std::function<void(StoredKeys&)>& store) override {
        const StoredObject* part = FindObject(key, StoredObject::Kind::Members);
        if (!part) return;
        // The store function asks for the keys of one certain class, so a part of another class is
        // refused before it runs.
        if (part->type->name != className) Refuse(std::string(key) + " is something else");
        KeyReader reader(m_reading, *part);
        store(reader);
    }

    void Texts(std::string_view key, std::string_view /*className*/,
               OrderedMap<std::string, std::string>& texts) override {
        // Holds for this whole function: a level stored without the table just gets no texts.
        const ScopedValue<bool> mayLack(m_mayLack, true);
        const StoredObject* table = FindObject(key, StoredObject::Kind::Members);
        // Counts in bytes over the whole table. With one text of 600,000 bytes under two names,
        // room falls from 1,048,576 to 448,576, and the second name is refused.
        size_t room = 1 << 20;  // since one text may stand under many names
        for (size_t i = 0; table && i < table->values.size(); ++i) {
            const StoredObject* text = m_reading.graph.ObjectOf(table->values[i]);
            // Members that are no text are passed over, without refusing the level.
            if (!text || text->kind != StoredObject::Kind::Text) continue;
            if (text->text.size() > room) Refuse(std::string(key) + " has too much text");
            room -= text->text.size();
            texts.Set(table->type->keys[i], text->text);
        }
    }

    void Elements(std::string_view key, std::string_view /*className*/,
                  std::vector<Ref<GraphElement>>& elements) override {
        const StoredObject* list = FindObject(key, StoredObject::Kind::List);
        if (!list) return;
        // The list itself isn't placed, because its items are: reading a filled list a second time
        // fails at its first element.
        elements.clear();
        for (const StoredValue& item : list->values)
            elements.push_back(ReadElement(m_reading, ClassObject(item, key)));
    }

    void Refuse(const std::string& why) override { throw UnreadableLevel(why); }

    static GraphElement* ReadElement(Reading& reading, const StoredObject& object) {
        // Comes before anything is made, so an element that contains itself is refused on its
        // second visit instead of recursing.
        reading.Place(&object);
        if (reading.elements.size() >= kMaximumElements) throw UnreadableLevel("it has too many elements");
        GraphElement* element = MakeElement(object.type->name);
        if (!element) throw UnreadableLevel("its elements can't be of the class " + object.type->name);
        reading.elements.push_back(element);
        // Before Store, so that stored values replace the defaults and a key that may lack leaves
        // its default in place.
        element->SetPropertyDefaults();

        // Set back when this call ends, so that siblings are all read at the same depth.
        const ScopedValue<int> deeper(reading.depth, reading.depth + 1);
        if (reading.depth > kMostNestedElements) throw UnreadableLevel("its elements are nested too deeply");
        KeyReader reader(reading, object);
        element->Store(reader);
        return element;
    }

  private:
    // Either throws or returns. After it returns, the lookups give null and their callers leave
    // the value as it was.
    void Lacks(std::string_view key) {
        if (!m_mayLack) Refuse("there is no " + std::string(key) + ", or it is something else");
    }

    /// None when the object has no such key.
    const StoredValue* FindValue(std::string_view key) {
        // The names belong to the type and the values to the object, both in the same order, so
        // the index found in one serves for the other. If a name stands there twice, the first
        // counts.
        const std::vector<std::string>& keys = m_object.type->keys;
        const auto found = std::find(keys.begin(), keys.end(), key);
        return found == keys.end() ? nullptr : &m_object.values[static_cast<size_t>(found - keys.begin())];
    }
    template <class T>
    const T* Find(std::string_view key) {
        const StoredValue* value = FindValue(key);
        const T* stored = value ? std::get_if<T>(value) : nullptr;
        if (!stored) Lacks(key);
        return stored;
    }
    const StoredObject* FindObject(std::string_view key, StoredObject::Kind kind) {
        const StoredValue* value = FindValue(key);
        const StoredObject* object = value ? m_reading.graph.ObjectOf(*value) : nullptr;
        // An object of another kind is treated like a missing key, so callers needn't check the
        // kind again.
        if (object && object->kind == kind) return object;
        Lacks(key);
        return nullptr;
    }
    const StoredObject& ClassObject(const StoredValue& item, std::string_view key) {
        const StoredObject* object = m_reading.graph.ObjectOf(item);
        // A wrong item is refused even where keys may lack, because the reference returned below
        // needs an object.
        if (!object || object->kind != StoredObject::Kind::Members)
            Refuse(std::string(key) + " has something else");
        return *object;
    }
    template <class T>
    void TakeWhole(std::string_view key, T& value) {
        const int64_t* stored = Find<int64_t>(key);
        if (!stored) return;
        // Numbers are not wrapped around: -1 for a uint32_t, or 3,000,000,000 for a 32-bit int,
        // counts as lacking.
        if (std::in_range<T>(*stored)) {
            value = static_cast<T>(*stored);
        } else {
            Lacks(key);
        }
    }

    Reading& m_reading;
    const StoredObject& m_object;
};

/// Calls `read` with the root, and makes ready what it has read. None when there is nothing to read.
template <class Read>
auto ReadRoot(ByteView bytes, Read read)
    -> decltype(read(std::declval<Reading&>(), std::declval<const StoredObject&>())) {
    const uint32_t idsBefore = LevelManager::m_uniqueID;
    try {
        Reading reading(bytes);
        const StoredObject* root = reading.graph.Root();
        // Gives null without the warning that refused data gets.
        if (!root) return nullptr;
        if (root->kind != StoredObject::Kind::Members) throw UnreadableLevel("it begins with something else");
        auto* result = read(reading, *root);
        // Those below may ask for what is above them.
        for (const Ref<GraphElement>& element : reading.elements) {
            // Not every element is a node, and only nodes have the child list that is walked here.
            auto* node = dynamic_cast<GraphNode*>(element.Get());
            if (!node) continue;
            for (const Ref<GraphElement>& child : node->m_childElements)
                child->m_parentElement = node;
        }
        // Runs backwards, so an element's AfterRead comes after those of all below it: with a
        // root, its child and a grandchild, the order is 2, 1, 0. The test comes before the
        // decrement, so an empty list is not entered.
        for (size_t i = reading.elements.size(); i-- > 0;)
            reading.elements[i]->AfterRead();
        return result;
    } catch (const UnreadableLevel& error) {
        LogWarning(std::string("a stored level can't be read: ") + error.what());
        // Elements made before the failure may have raised the count, and none of them is handed
        // out.
        LevelManager::m_uniqueID = idsBefore;
        return nullptr;
    }
}

Bytes BytesOf(const std::string& path) {
    const Engine::TextAsset* asset = Engine::Resources::Load<Engine::TextAsset>(path);
    // A missing asset gives empty bytes, which the callers below answer with null before any
    // parsing.
    return asset ? asset->GetBytes() : Bytes();
}

}  // namespace

Level* LevelSerializer::DeSerializeLevelFromBytes(ByteView bytes) {
    return ReadRoot(bytes, [](Reading& reading, const StoredObject& root) {
        Level* level = MakeLevel(root.type->name);
        if (!level) throw UnreadableLevel("a level can't be of the class " + root.type->name);
        KeyReader reader(reading, root);
        // The layers are made in here, as Level::Store asks the reader for its elements.
        level->Store(reader);
        return level;
    });
}

GraphElement* LevelSerializer::DeSerializeGraphFromBytes(ByteView bytes) {
    // The root goes through MakeElement, so its class must be in the element tables and not in
    // those for levels.
    return ReadRoot(bytes, KeyReader::ReadElement);
}

Level* LevelSerializer::DeSerializeLevelFromFile(const std::string& path) {
    if (!Engine::Files::Exists(path)) return nullptr;
    // A file that exists but can't be read becomes empty bytes, and ReadRoot deals with them.
    return DeSerializeLevelFromBytes(Engine::Files::Read(path).value_or(Bytes()));
}

GraphNode* LevelSerializer::DeSerializeGraph(const std::string& path) {
    if (!Engine::Files::Exists(path)) return nullptr;
    const Bytes bytes = Engine::Files::Read(path).value_or(Bytes());
    // Also null when the bytes hold a readable element that is no GraphNode.
    return dynamic_cast<GraphNode*>(DeSerializeGraphFromBytes(bytes));
}

Level* LevelSerializer::DeSerializeResourceLevel(const std::string& path) {
    const Bytes bytes = BytesOf(path);
    return bytes.empty() ? nullptr : DeSerializeLevelFromBytes(bytes);
}

GraphNode* LevelSerializer::DeSerializeResourceGraph(const std::string& path) {
    const Bytes bytes = BytesOf(path);
    return bytes.empty() ? nullptr : dynamic_cast<GraphNode*>(DeSerializeGraphFromBytes(bytes));
}
