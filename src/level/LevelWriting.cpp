/*
 * Writes levels and nodes as a run of records. The Store of each object lists its keys to a
 * KeyWriter, which gathers names, types, details and values in separate buffers, because in the
 * finished record all names and types stand before the first value. WriteTo joins the buffers once
 * Store is done. Parts and texts stand within their owner's values, while lists go to a buffer
 * shared through Writing and are tied to their owner by an id.
 */
#include <cstring>

#include "engine/Files.h"
#include "level/LevelSerializer.h"
#include "level/ObjectGraph.h"
#include "level/StoredKeys.h"

namespace {

// Fixed in advance, since the header needs the root's id. All other ids are counted up from the
// library's, so the first one is 3.
constexpr int32_t kRootId = 1, kLibraryId = 2;

class Output {
  public:
    // Copies the value as it lies in memory, so its type decides how many bytes are written:
    // uint8_t{0} adds one, int32_t{1} adds four. Callers must therefore pass exactly the type that
    // the format has at that place.
    template <class T>
        requires(std::is_arithmetic_v<T> || std::is_enum_v<T>)
    void Add(T value) {
        const size_t end = m_bytes.size();
        m_bytes.resize(end + sizeof(T));
        std::memcpy(m_bytes.data() + end, &value, sizeof(T));
    }
    void Add(ByteView bytes) { m_bytes.insert(m_bytes.end(), bytes.begin(), bytes.end()); }
    /// Writes the length first, in groups of 7 bits.
    void Add(std::string_view text) {
        size_t length = text.size();
        // The high bit says that another byte follows, and the lowest bits come first. A length of
        // 300 gives 0xAC, then 300 >> 7 = 2 ends the loop and gives 0x02.
        for (; length > 0x7F; length >>= 7)
            Add(static_cast<uint8_t>(length | 0x80));
        Add(static_cast<uint8_t>(length));
        Add(AsBytes(text));
    }
    // Moves the content out, so a buffer can be taken only once, and a KeyWriter can be written
    // only once.
    Bytes Take() { return std::move(m_bytes); }

  private:
    Bytes m_bytes;
};

struct Writing {
    int32_t lastId = kLibraryId;
    /// Lists can't stand in other objects: they follow the root.
    Output lists;
};

class KeyWriter final : public StoredKeys {
  public:
    explicit KeyWriter(Writing& writing) : m_writing(writing) {}

    bool IsReading() const override { return false; }

    void Key(std::string_view key, bool& value) override { AddPrimitive(key, PrimitiveType::Bool, value); }
    void Key(std::string_view key, int& value) override { AddPrimitive(key, PrimitiveType::Int32, value); }
    void Key(std::string_view key, uint32_t& value) override {
        AddPrimitive(key, PrimitiveType::UInt32, value);
    }
    void Key(std::string_view key, float& value) override { AddPrimitive(key, PrimitiveType::Float, value); }
    void Key(std::string_view key, double& value) override {
        AddPrimitive(key, PrimitiveType::Double, value);
    }
    void Key(std::string_view key, std::string& value) override {
        AddMember(key, MemberType::Text);
        // A text stands directly among the values. It uses up an id, but no reference to it is
        // written.
        m_values.Add(RecordType::Text);
        m_values.Add(++m_writing.lastId);
        m_values.Add(std::string_view(value));
    }
    void Key(std::string_view key, Bytes& value) override {
        AddListOfPrimitives(key, PrimitiveType::Byte, value.size(), value);
    }
    void Key(std::string_view key, std::vector<int>& value) override {
        const auto* bytes = reinterpret_cast<const uint8_t*>(value.data());
        // The count is in items and the content in bytes: three ints of four bytes give 3 and 12.
        AddListOfPrimitives(key, PrimitiveType::Int32, value.size(), {bytes, value.size() * sizeof(int)});
    }
    void Key(std::string_view key, std::vector<Vector3>& value) override {
        AddListOfObjects(key, "Vertex3", value.size(), [&](Output& list, size_t i) {
            KeyWriter point(m_writing);
            point.Key("x", value[i].x);
            point.Key("y", value[i].y);
            point.Key("z", value[i].z);
            point.WriteTo(list, "Vertex3", ++m_writing.lastId);
        });
    }

    void Part(std::string_view key, std::string_view className,
              const std::function<void(StoredKeys&)>& store) override {
        AddMember(key, MemberType::Class);
        AddClass(m_details, className);
        KeyWriter part(m_writing);
        store(part);
        // The id is taken after store has run, so whatever lies inside the part has lower ids than
        // the part itself.
        part.WriteTo(m_values, className, ++m_writing.lastId);
    }

    void Texts(std::string_view key, std::string_view className,
               OrderedMap<std::string, std::string>& texts) override {
        // The names of the texts become member names of an object, which is the form that reading
        // takes them from.
        Part(key, className, [&texts](StoredKeys& part) {
            for (auto& [name, text] : texts)
                part.Key(name, text);
        });
    }

    void Elements(std::string_view key, std::string_view className,
                  std::vector<Ref<GraphElement>>& elements) override {
        AddListOfObjects(key, className, elements.size(), [&](Output& list, size_t i) {
            KeyWriter element(m_writing);
            elements[i]->Store(element);
            // Names the element's own class and not that of the list, since reading picks what to
            // make by this name.
            element.WriteTo(list, elements[i]->TypeName(), ++m_writing.lastId);
        });
    }

    // Nothing in the writing catches this, so it reaches whoever asked for the bytes.
    void Refuse(const std::string& why) override { throw UnreadableLevel(why); }

    /// The whole object, once all keys are listed.
    void WriteTo(Output& output, std::string_view className, int32_t id) {
        // The order of these blocks is part of the format: the types tell how the details and
        // values after them are to be taken.
        output.Add(RecordType::ClassWithTypes);
        output.Add(id);
        output.Add(className);
        output.Add(m_count);
        output.Add(m_keys.Take());
        output.Add(m_types.Take());
        output.Add(m_details.Take());
        output.Add(kLibraryId);
        output.Add(m_values.Take());
    }

  private:
    static void AddClass(Output& output, std::string_view className) {
        output.Add(className);
        output.Add(kLibraryId);
    }

    // Keeps the count, the names and the types in step. The caller then adds details, if the type
    // has them, and one value, before the next key.
    void AddMember(std::string_view key, MemberType type) {
        ++m_count;
        m_keys.Add(key);
        m_types.Add(type);
    }

    template <class T>
    void AddPrimitive(std::string_view key, PrimitiveType type, T value) {
        AddMember(key, MemberType::Primitive);
        m_details.Add(type);
        m_values.Add(value);
    }

    // Leaves a reference among the values and returns its id, which the list's own record must
    // carry so that the two can be matched.
    int32_t AddReference() {
        m_values.Add(RecordType::Reference);
        m_values.Add(++m_writing.lastId);
        return m_writing.lastId;
    }

    void AddListOfPrimitives(std::string_view key, PrimitiveType type, size_t count, ByteView content) {
        AddMember(key, MemberType::ListOfPrimitives);
        m_details.Add(type);
        // Can go straight into the shared buffer, because nothing else is written while this list
        // is.
        Output& list = m_writing.lists;
        list.Add(RecordType::ListOfPrimitives);
        list.Add(AddReference());
        list.Add(static_cast<int32_t>(count));
        list.Add(type);
        list.Add(content);
    }

    template <class AddItem>
    void AddListOfObjects(std::string_view key, std::string_view className, size_t count, AddItem addItem) {
        AddMember(key, MemberType::Class);
        // The member's type is the array, such as "LevelLayer[]", while the list's record names
        // the class of a single item.
        AddClass(m_details, std::string(className) + "[]");
        Output list;  // of its own, since the items have lists too
        list.Add(RecordType::List);
        list.Add(AddReference());
        list.Add(uint8_t{0});
        list.Add(int32_t{1});
        list.Add(static_cast<int32_t>(count));
        list.Add(MemberType::Class);
        AddClass(list, className);
        for (size_t i = 0; i < count; ++i)
            addItem(list, i);
        // The lists inside the items were added while the items were written, so inner lists stand
        // before the outer one. The ids join them, whatever the order.
        m_writing.lists.Add(list.Take());
    }

    Writing& m_writing;
    int32_t m_count = 0;
    Output m_keys, m_types, m_details, m_values;
};

template <class Root>
Bytes WriteRoot(Root& root) {
    Writing writing;
    KeyWriter keys(writing);
    // Runs before any output, and fills the shared lists along with the root's own buffers.
    root.Store(keys);

    Output output;
    output.Add(RecordType::Header);
    // The loop variable's type makes each of these four bytes wide.
    for (const int32_t value : {kRootId, -1, 1, 0})
        output.Add(value);
    output.Add(RecordType::Library);
    output.Add(kLibraryId);
    output.Add(std::string_view("Varnhold"));
    // Reading looks this name up in the class tables, so a class that is missing there can be
    // written but not read back.
    keys.WriteTo(output, root.TypeName(), kRootId);
    output.Add(writing.lists.Take());
    output.Add(RecordType::End);
    return output.Take();
}

}  // namespace

Bytes LevelSerializer::SerializeLevelToBytes(Level* level) {
    return WriteRoot(*level);
}

std::istringstream LevelSerializer::SerializeLevelToStream(Level* level) {
    // The stream gets a copy of its own, as the bytes are gone after this statement.
    return std::istringstream(std::string(AsText(SerializeLevelToBytes(level))), std::ios::binary);
}

Bytes LevelSerializer::SerializeGraphToBytes(GraphElement* graph) {
    return WriteRoot(*graph);
}

bool LevelSerializer::SerializeLevelToFile(const std::string& file, Level* level) {
    // The bytes are complete before Write is called, so an exception from Store leaves an existing
    // file untouched.
    return Engine::Files::Write(file, SerializeLevelToBytes(level));
}

bool LevelSerializer::SerializeGraph(const std::string& file, GraphNode* graph) {
    return Engine::Files::Write(file, SerializeGraphToBytes(graph));
}
