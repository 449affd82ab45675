#pragma once

#include <concepts>
#include <functional>
#include <initializer_list>
#include <type_traits>
#include <vector>

#include "base/Document.h"
#include "base/EnumNames.h"
#include "base/Numbers.h"
#include "data/DataObject.h"

/// Lists the members that a record has beside those of its base, in the record's source file. A member named
/// like one of the base takes its place. Value records have the base NoBase. In the list
///
///     NotWritten(member)                      is read, but not written
///     Ordered<2>(member)                      is written behind those without an order
///     Property<&Record::GetLevel>("level")    is written, but not read
///
/// ARCHITECTURE.md has an example.
#define RECORD_MEMBERS(Name, Base, ...)                            \
    void Name::ListMembers(Corbeline::MemberTable& _table) const { \
        Base::ListMembers(_table);                                 \
        using namespace Corbeline::MemberMarks;                    \
        _table.Add(#__VA_ARGS__, {__VA_ARGS__});                   \
    }                                                              \
    const Corbeline::MemberTable& Name::Members() const {          \
        static const Corbeline::MemberTable table(*this);          \
        return table;                                              \
    }

namespace Corbeline {

class RecordWriter : public BsonWriter {
  public:
    /// With `complete`, also what is absent or marked NotWritten.
    explicit RecordWriter(bool complete) : m_complete(complete) {}
    bool IsComplete() const { return m_complete; }

  private:
    bool m_complete;
};

// The types that members can have. A record's file may add WriteValue and ReadValue for one more. Reading
// answers false when the field holds something else; null is taken by what can be absent, lists and maps.

void WriteValue(RecordWriter& writer, std::string_view name, bool value);
void WriteValue(RecordWriter& writer, std::string_view name, int32_t value);
void WriteValue(RecordWriter& writer, std::string_view name, int64_t value);
void WriteValue(RecordWriter& writer, std::string_view name, double value);
void WriteValue(RecordWriter& writer, std::string_view name, const std::string& value);
void WriteValue(RecordWriter& writer, std::string_view name, const NullableText& value);
void WriteValue(RecordWriter& writer, std::string_view name, const Bytes& value);
void WriteValue(RecordWriter& writer, std::string_view name, const ObjectId& value);
void WriteValue(RecordWriter& writer, std::string_view name, const DateTime& value);
void WriteValue(RecordWriter& writer, std::string_view name, const Document& value);

bool ReadValue(const BsonReader& field, bool& value);
// Whole numbers are also taken from others, with halves going to the even neighbour, if they fit.
bool ReadValue(const BsonReader& field, int32_t& value);
bool ReadValue(const BsonReader& field, int64_t& value);
bool ReadValue(const BsonReader& field, float& value);
bool ReadValue(const BsonReader& field, double& value);
bool ReadValue(const BsonReader& field, std::string& value);
bool ReadValue(const BsonReader& field, NullableText& value);
// These three also from text, as JSON has them: Base64, hexadecimal digits, an ISO date.
bool ReadValue(const BsonReader& field, Bytes& value);
bool ReadValue(const BsonReader& field, ObjectId& value);
bool ReadValue(const BsonReader& field, DateTime& value);
bool ReadValue(const BsonReader& field, Document& value);

template <class T>
concept ValueRecord = !std::derived_from<T, Object> && requires(const T& record) {
    record.Members();
};

// clang-format off
template <class E> requires std::is_enum_v<E> void WriteValue(RecordWriter& writer, std::string_view name, E value);
template <ValueRecord T> void WriteValue(RecordWriter& writer, std::string_view name, const T& record);
template <class T> void WriteValue(RecordWriter& writer, std::string_view name, const Ref<T>& record);
template <class T> void WriteValue(RecordWriter& writer, std::string_view name, const std::optional<T>& value);
template <class T> void WriteValue(RecordWriter& writer, std::string_view name, const Nullable<T>& value);
template <class T> void WriteValue(RecordWriter& writer, std::string_view name, const std::vector<T>& list);
template <class K, class V> void WriteValue(RecordWriter& writer, std::string_view name, const OrderedMap<K, V>& map);

template <class E> requires std::is_enum_v<E> bool ReadValue(const BsonReader& field, E& value);
template <ValueRecord T> bool ReadValue(const BsonReader& field, T& record);
template <class T> bool ReadValue(const BsonReader& field, Ref<T>& record);
template <class T> bool ReadValue(const BsonReader& field, std::optional<T>& value);
template <class T> bool ReadValue(const BsonReader& field, Nullable<T>& value);
template <class T> bool ReadValue(const BsonReader& field, std::vector<T>& list);
template <class K, class V> bool ReadValue(const BsonReader& field, OrderedMap<K, V>& map);
// clang-format on

template <class T>
bool IsAbsent(const T&) {
    return false;
}
template <class T>
requires requires(const T& value) {
    value.IsNull();
}
bool IsAbsent(const T& value) {
    return value.IsNull();
}
template <class T>
bool IsAbsent(const std::optional<T>& value) {
    return !value;
}
template <class T>
bool IsAbsent(const Ref<T>& value) {
    return !value;
}

/// Leaves out what is absent, unless the writer is to be complete.
template <class T>
void WriteMember(RecordWriter& writer, std::string_view name, const T& value) {
    if (writer.IsComplete() || !IsAbsent(value)) WriteValue(writer, name, value);
}

/// How the members of one type are written and read.
struct Codec {
    void (*write)(RecordWriter& writer, std::string_view name, const void* member);
    bool (*read)(const BsonReader& field, void* member);  ///< none for what is only written
};

template <class T>
inline constexpr Codec kCodec = {
    [](RecordWriter& writer, std::string_view name, const void* member) {
        WriteMember(writer, name, *static_cast<const T*>(member));
    },
    [](const BsonReader& field, void* member) { return ReadValue(field, *static_cast<T*>(member)); }};

/// A member in the list of a record.
struct ListedMember {
    template <class T>
    ListedMember(const T& member) : address(&member), codec(&kCodec<T>) {}
    explicit ListedMember(const Codec* property) : codec(property) {}

    const void* address = nullptr;  ///< none for a property
    const Codec* codec;
    int order = 0;
    bool isWritten = true;
};

/// The members of one class of records. It is made from the first record that needs it.
class MemberTable {
  public:
    template <class Record>
    explicit MemberTable(const Record& record) : m_record(AddressOf(&record)) {
        record.ListMembers(*this);
        Finish();
    }
    MemberTable(const MemberTable&) = delete;

    void Add(std::string_view names, std::initializer_list<ListedMember> members);

    // `record` is what AddressOf() gives.
    void Write(RecordWriter& writer, const void* record) const;
    bool Read(BsonReader document, void* record) const;

    static const void* AddressOf(const DataObject* record) { return record; }
    static const void* AddressOf(const void* valueRecord) { return valueRecord; }

  private:
    struct Member {
        std::string_view name;
        const Codec* codec;
        ptrdiff_t offset;
        int order;
        bool isWritten;
    };
    void Finish();
    const Member* Find(std::string_view name, size_t& expected) const;

    const void* m_record;  ///< the one that lists its members
    std::vector<Member> m_members;
    std::vector<const Member*> m_byName;
};

struct NoBase {
    static void ListMembers(MemberTable&) {}
};

namespace MemberMarks {

inline ListedMember NotWritten(ListedMember member) {
    member.isWritten = false;
    return member;
}

template <int order>
ListedMember Ordered(ListedMember member) {
    member.order = order;
    return member;
}

template <class Record, class Value>
const Record& OwnerOf(Value (Record::*)() const, const void* record) {
    if constexpr (std::derived_from<Record, DataObject>)
        return *static_cast<const Record*>(static_cast<const DataObject*>(record));
    else
        return *static_cast<const Record*>(record);
}

template <auto getter>
ListedMember Property(std::string_view) {
    static constexpr Codec codec = {[](RecordWriter& writer, std::string_view name, const void* record) {
                                        WriteMember(writer, name,
                                                    std::invoke(getter, OwnerOf(getter, record)));
                                    },
                                    nullptr};
    return ListedMember(&codec);
}

}  // namespace MemberMarks

// Enumerations are written as numbers, and as names where they are the keys of a map.

template <class E>
requires std::is_enum_v<E>
void WriteValue(RecordWriter& writer, std::string_view name, E value) {
    WriteValue(writer, name, static_cast<int32_t>(value));
}

template <class E>
requires std::is_enum_v<E>
bool ReadValue(const BsonReader& field, E& value) {
    int32_t number = 0;
    if (!ReadValue(field, number)) return false;
    value = static_cast<E>(number);
    return true;
}

template <ValueRecord T>
void WriteValue(RecordWriter& writer, std::string_view name, const T& record) {
    writer.BeginDocument(name);
    record.Members().Write(writer, &record);
    writer.End();
}

template <ValueRecord T>
bool ReadValue(const BsonReader& field, T& record) {
    return field.Kind() == ValueKind::Document && record.Members().Read(field.Inner(), &record);
}

void WriteRecord(RecordWriter& writer, std::string_view name, const DataObject* record);

template <class T>
void WriteValue(RecordWriter& writer, std::string_view name, const Ref<T>& record) {
    WriteRecord(writer, name, record.Get());
}

template <class T>
bool ReadValue(const BsonReader& field, Ref<T>& record) {
    if (field.Kind() == ValueKind::Null) {
        record = nullptr;
        return true;
    }
    if (field.Kind() != ValueKind::Document) return false;
    const BsonReader document = field.Inner();
    if (!record) record = NewRecord<T>(document);
    return !record || record->Read(document);
}

template <class T>
void WriteValue(RecordWriter& writer, std::string_view name, const std::optional<T>& value) {
    if (value)
        WriteValue(writer, name, *value);
    else
        writer.AddNull(name);
}

template <class T>
bool ReadValue(const BsonReader& field, std::optional<T>& value) {
    value.reset();
    return field.Kind() == ValueKind::Null || ReadValue(field, value.emplace());
}

template <class T>
void WriteValue(RecordWriter& writer, std::string_view name, const Nullable<T>& value) {
    if (value.IsNull())
        writer.AddNull(name);
    else
        WriteValue(writer, name, *value);
}

template <class T>
bool ReadValue(const BsonReader& field, Nullable<T>& value) {
    if (field.Kind() != ValueKind::Null) return ReadValue(field, value.Edit());
    value = nullptr;
    return true;
}

template <class T>
void WriteValue(RecordWriter& writer, std::string_view name, const std::vector<T>& list) {
    writer.BeginArray(name);
    for (const T& item : list)
        WriteValue(writer, {}, item);
    writer.End();
}

template <class T>
bool ReadValue(const BsonReader& field, std::vector<T>& list) {
    if (field.Kind() == ValueKind::Null) {
        list.clear();
        return true;
    }
    if (field.Kind() != ValueKind::Array) return false;
    BsonReader items = field.Inner();
    while (items.Next()) {
        if (!ReadValue(items, list.emplace_back())) return false;
    }
    return !items.IsDamaged();
}

template <class Key>
std::string KeyText(const Key& key) {
    if constexpr (std::is_enum_v<Key>)
        return std::string(EnumText(key));
    else if constexpr (std::is_integral_v<Key>)
        return IntText(key);
    else
        return key;
}

template <class Key>
std::optional<Key> ParseKey(std::string_view text) {
    if constexpr (std::is_enum_v<Key>)
        return ParseEnum<Key>(text);
    else if constexpr (std::is_integral_v<Key>)
        return ParseInt32(text);
    else
        return Key(text);
}

template <class K, class V>
void WriteValue(RecordWriter& writer, std::string_view name, const OrderedMap<K, V>& map) {
    writer.BeginDocument(name);
    for (const auto& [key, value] : map)
        WriteValue(writer, KeyText(key), value);
    writer.End();
}

template <class K, class V>
bool ReadValue(const BsonReader& field, OrderedMap<K, V>& map) {
    if (field.Kind() == ValueKind::Null) {
        map.Clear();
        return true;
    }
    if (field.Kind() != ValueKind::Document) return false;
    BsonReader entries = field.Inner();
    while (entries.Next()) {
        const std::optional<K> key = ParseKey<K>(entries.Name());
        V value{};
        if (!key || !ReadValue(entries, value)) return false;
        map.Set(*key, std::move(value));
    }
    return !entries.IsDamaged();
}

}  // namespace Corbeline
