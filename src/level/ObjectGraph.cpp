/*
 * Turns the bytes of a stored level into a graph of objects, in one pass from front to back. The
 * graph's constructor runs a parser that takes records off the front of a shrinking view and files
 * each object under its id before reading its contents, which may hold further objects. References
 * stay plain ids during the pass, because their targets may follow later; ObjectOf looks them up
 * afterwards. Objects and classes live in deques, which don't move their elements as they grow, so
 * pointers between them hold.
 */
#include "level/ObjectGraph.h"

#include <bit>
#include <cstring>

// Take copies raw bytes into numbers, so 2C 01 00 00 has to come out as 300 without any swapping.
static_assert(std::endian::native == std::endian::little, "numbers are stored with their lowest byte first");

namespace {

// Far above what levels have.
constexpr size_t kMaximumBytes = 8 << 20;
constexpr size_t kMaximumText = 4096;
// The limit on bytes alone would allow more: the smallest object, an empty text, takes 6 bytes, so
// 8 MiB could hold about 1.4 million.
constexpr size_t kMaximumObjects = 100'000;
// Counted over the whole graph. A ManyNones record needs only 5 bytes to ask for up to
// 2,147,483,647 values, so the size of the input doesn't bound them.
constexpr size_t kMaximumValues = 1'000'000;
// Nested values are read by recursion, so this bounds the use of the stack.
constexpr int kMaximumDepth = 64;

}  // namespace

/// Reads one record after the other.
class ObjectGraphParser {
  public:
    ObjectGraphParser(ObjectGraph& graph, ByteView bytes) : m_graph(graph), m_bytes(bytes) {}

    // The values of top-level records are dropped here, since Add has already put their objects
    // into the graph. Whether the root id has an object isn't checked.
    void Parse() {
        if (m_bytes.size() > kMaximumBytes) throw UnreadableLevel("it is too large");
        if (Take<RecordType>() != RecordType::Header) throw UnreadableLevel("it has no header");
        m_graph.m_rootId = Take<int32_t>();
        Take<int32_t>();
        if (Take<int32_t>() != 1 || Take<int32_t>() != 0) throw UnreadableLevel("its version is unknown");
        while (true) {
            const RecordType type = Take<RecordType>();
            if (type == RecordType::End) return;
            TakeValue(type);
        }
    }

  private:
    template <class T>
    T Take() {
        if (m_bytes.size() < sizeof(T)) throw UnreadableLevel("it is cut off");
        T value;
        // The view may start at any address, so the number is copied out rather than read through
        // a cast pointer.
        std::memcpy(&value, m_bytes.data(), sizeof(T));
        m_bytes = m_bytes.subspan(sizeof(T));
        return value;
    }

    ByteView TakeBytes(size_t count) {
        if (m_bytes.size() < count) throw UnreadableLevel("it is cut off");
        const ByteView taken = m_bytes.first(count);
        m_bytes = m_bytes.subspan(count);
        return taken;
    }

    // The count isn't compared with the bytes that are left. The loops that use it end by a throw
    // from Take or Append, so don't reserve memory by it.
    size_t TakeCount() {
        const int32_t count = Take<int32_t>();
        if (count < 0) throw UnreadableLevel("a list has a negative length");
        return static_cast<size_t>(count);
    }

    /// Reads a text. Its length comes first, in groups of 7 bits.
    std::string TakeText() {
        size_t length = 0;
        // The lowest group comes first, and the top bit says that another follows: AC 02 gives
        // 0x2C + (2 << 7) = 300.
        for (int shift = 0;; shift += 7) {
            const uint8_t group = Take<uint8_t>();
            length |= static_cast<size_t>(group & 0x7F) << shift;
            // The limit on the shift ends a run of 0x80 bytes, which add nothing to the length and
            // would pass the other check. At most five groups are accepted.
            if (length > kMaximumText || shift > 28) throw UnreadableLevel("a text is too long");
            if (!(group & 0x80)) break;
        }
        return std::string(AsText(TakeBytes(length)));
    }

    // Takes the id and files the object while it is still empty, so that objects nested in it can
    // already name its class by this id.
    StoredObject& Add(StoredObject::Kind kind) {
        const int32_t id = Take<int32_t>();
        if (m_graph.m_objects.size() >= kMaximumObjects) throw UnreadableLevel("it has too many objects");
        StoredObject& object = m_graph.m_objects.emplace_back();
        object.kind = kind;
        if (!m_graph.m_objectsById.emplace(id, &object).second)
            throw UnreadableLevel("two objects have the same id");
        return object;
    }

    void Append(StoredObject& object, StoredValue value) {
        if (++m_values > kMaximumValues) throw UnreadableLevel("it has too many values");
        object.values.push_back(value);
    }

    // Whole numbers widen to int64_t and Float to double, so readers meet one kind of each. Types
    // that come back as none still have their bytes taken, or the next value would start in the
    // wrong place.
    StoredValue TakePrimitive(PrimitiveType type) {
        switch (type) {
            case PrimitiveType::Bool:
                return Take<uint8_t>() != 0;
            case PrimitiveType::Byte:
                return int64_t{Take<uint8_t>()};
            case PrimitiveType::SByte:
                return int64_t{Take<int8_t>()};
            case PrimitiveType::Int16:
                return int64_t{Take<int16_t>()};
            case PrimitiveType::UInt16:
                return int64_t{Take<uint16_t>()};
            case PrimitiveType::Int32:
                return int64_t{Take<int32_t>()};
            case PrimitiveType::UInt32:
                return int64_t{Take<uint32_t>()};
            case PrimitiveType::Int64:
                return Take<int64_t>();
            case PrimitiveType::Float:
                return double{Take<float>()};
            case PrimitiveType::Double:
                return Take<double>();
            case PrimitiveType::UInt64:
            case PrimitiveType::TimeSpan:
            case PrimitiveType::DateTime:
                TakeBytes(8);
                return {};
            case PrimitiveType::Character: {  // UTF-8, whose first byte tells the length
                const uint8_t first = Take<uint8_t>();
                // A first byte of E2 lies between E0 and F0, so two more bytes follow it.
                TakeBytes(first < 0xC0 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3);
                return {};
            }
            case PrimitiveType::Decimal:
            case PrimitiveType::Text:
                TakeText();
                return {};
            // This takes no bytes, so only the count and Append's limit bound a list of these.
            case PrimitiveType::None:
                return {};
        }
        throw UnreadableLevel("a value has an unknown type");
    }

    /// Reads what follows the type of a member or list, and answers which primitive it holds, if any.
    PrimitiveType TakeTypeDetails(MemberType type) {
        switch (type) {
            case MemberType::Primitive:
            case MemberType::ListOfPrimitives:
                return Take<PrimitiveType>();
            case MemberType::SystemClass:
                TakeText();
                return PrimitiveType::None;
            case MemberType::Class:
                TakeText();
                Take<int32_t>();
                return PrimitiveType::None;
            case MemberType::Text:
            case MemberType::Object:
            case MemberType::ListOfObjects:
            case MemberType::ListOfTexts:
                return PrimitiveType::None;
        }
        throw UnreadableLevel("a member has an unknown type");
    }

    /// The part of a class's record that describes the class.
    const StoredClass* TakeClass(bool withTypes, bool withLibrary) {
        StoredClass& type = m_graph.m_classes.emplace_back();
        type.name = TakeText();
        const size_t count = TakeCount();
        for (size_t i = 0; i < count; ++i)
            type.keys.push_back(TakeText());
        if (withTypes) {
            for (size_t i = 0; i < count; ++i)
                type.types.push_back(Take<MemberType>());
            // The details stand after the list of all types, not beside each type, hence the
            // second loop. Members without details get None, so keys, types and primitives share
            // one index.
            for (const MemberType member : type.types)
                type.primitives.push_back(TakeTypeDetails(member));
        }
        if (withLibrary) Take<int32_t>();
        return &type;
    }

    // Takes the id of an earlier object and shares its class. A list or a text has no class and is
    // refused, and so is an object that names itself, since its type isn't set yet.
    const StoredClass* TakeKnownClass() {
        const auto found = m_graph.m_objectsById.find(Take<int32_t>());
        const StoredClass* type = found == m_graph.m_objectsById.end() ? nullptr : found->second->type;
        if (!type) throw UnreadableLevel("an object's class is missing");
        return type;
    }

    const StoredObject* TakeMembers(RecordType record) {
        StoredObject& object = Add(StoredObject::Kind::Members);
        const bool withTypes =
            record == RecordType::ClassWithTypes || record == RecordType::SystemClassWithTypes;
        const bool withLibrary = record == RecordType::ClassWithTypes || record == RecordType::Class;
        object.type = record == RecordType::ClassAgain ? TakeKnownClass() : TakeClass(withTypes, withLibrary);
        const StoredClass& type = *object.type;
        for (size_t i = 0; i < type.keys.size(); ++i) {
            // A member of a primitive type is stored as its bare value. Other members, and all
            // those of a class without types, begin with a record type.
            const bool isPrimitive = !type.types.empty() && type.types[i] == MemberType::Primitive;
            Append(object, isPrimitive ? TakePrimitive(type.primitives[i]) : TakeValue(Take<RecordType>()));
        }
        return &object;
    }

    const StoredObject* TakePrimitives(StoredObject& list, size_t count, PrimitiveType type) {
        // Bytes are copied in one go and leave values empty, so readers must look at the kind.
        // They don't count towards kMaximumValues; the size of the input bounds them.
        if (type == PrimitiveType::Byte) {
            const ByteView bytes = TakeBytes(count);
            list.kind = StoredObject::Kind::Bytes;
            list.bytes.assign(bytes.begin(), bytes.end());
            return &list;
        }
        for (size_t i = 0; i < count; ++i)
            Append(list, TakePrimitive(type));
        return &list;
    }

    const StoredObject* TakeList(RecordType record) {
        StoredObject& list = Add(StoredObject::Kind::List);
        size_t count = 0;
        if (record == RecordType::List) {
            const uint8_t form = Take<uint8_t>();
            if (form > 1 || Take<int32_t>() != 1) throw UnreadableLevel("a list has several dimensions");
            count = TakeCount();
            const MemberType type = Take<MemberType>();
            const PrimitiveType primitive = TakeTypeDetails(type);
            if (type == MemberType::Primitive) return TakePrimitives(list, count, primitive);
        } else {
            count = TakeCount();
            if (record == RecordType::ListOfPrimitives)
                return TakePrimitives(list, count, Take<PrimitiveType>());
        }
        while (list.values.size() < count) {
            const RecordType next = Take<RecordType>();
            size_t nones = 0;
            if (next == RecordType::FewNones) {
                nones = Take<uint8_t>();
            } else if (next == RecordType::ManyNones) {
                nones = TakeCount();
            } else {
                Append(list, TakeValue(next));
            }
            // The list never holds more than count values here, so the subtraction can't wrap.
            // With a count of 5 and 2 values read, 3 nones fit and 4 are refused.
            if (nones > count - list.values.size()) throw UnreadableLevel("a list is longer than it says");
            for (; nones > 0; --nones)
                Append(list, {});
        }
        return &list;
    }

    // A top-level record has depth 1, so 64 levels pass and the 65th is refused. A throw leaves
    // m_depth raised, which doesn't matter because it ends the whole pass.
    StoredValue TakeValue(RecordType record) {
        ++m_depth;
        if (m_depth > kMaximumDepth) throw UnreadableLevel("it is nested too deeply");
        const StoredValue value = TakeValueWithin(record);
        --m_depth;
        return value;
    }

    StoredValue TakeValueWithin(RecordType record) {
        switch (record) {
            case RecordType::Library:  // stands before the object that is the first to need it
                Take<int32_t>();
                TakeText();
                return TakeValue(Take<RecordType>());
            case RecordType::ClassAgain:
            case RecordType::SystemClass:
            case RecordType::Class:
            case RecordType::SystemClassWithTypes:
            case RecordType::ClassWithTypes:
                return TakeMembers(record);
            case RecordType::List:
            case RecordType::ListOfPrimitives:
            case RecordType::ListOfObjects:
            case RecordType::ListOfTexts:
                return TakeList(record);
            case RecordType::Text: {
                StoredObject& text = Add(StoredObject::Kind::Text);
                text.text = TakeText();
                return &text;
            }
            case RecordType::Primitive:
                return TakePrimitive(Take<PrimitiveType>());
            case RecordType::Reference:
                return StoredReference{Take<int32_t>()};
            case RecordType::None:
                return {};
            // Records that are valid only elsewhere end up here too: Parse handles End, TakeList
            // handles the runs of nones, and a second Header is refused.
            default:
                throw UnreadableLevel("it has an unknown record");
        }
    }

    ObjectGraph& m_graph;
    ByteView m_bytes;
    size_t m_values = 0;
    int m_depth = 0;
};

// A throw from the parser leaves the constructor as well, so no half-read graph remains.
ObjectGraph::ObjectGraph(ByteView bytes) {
    ObjectGraphParser(*this, bytes).Parse();
}

const StoredObject* ObjectGraph::Root() const {
    const auto found = m_objectsById.find(m_rootId);
    return found == m_objectsById.end() ? nullptr : found->second;
}

// Parse doesn't check references, so a missing target shows only here. References can form
// circles, such as object 1 with a member that refers to 1, so the nesting limit doesn't bound a
// walk through this method.
const StoredObject* ObjectGraph::ObjectOf(const StoredValue& value) const {
    if (const auto* object = std::get_if<const StoredObject*>(&value)) return *object;
    const auto* reference = std::get_if<StoredReference>(&value);
    if (!reference) return nullptr;
    const auto found = m_objectsById.find(reference->id);
    if (found == m_objectsById.end()) throw UnreadableLevel("an object is missing");
    return found->second;
}
