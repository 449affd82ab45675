#pragma once

#include <concepts>
#include <initializer_list>
#include <type_traits>
#include <vector>

#include "base/EnumNames.h"
#include "base/Numbers.h"
#include "data/DataObject.h"

class Document;

/// Lists the members that a record has beside those of its base, in the record's source file. A member named
/// like one of the base takes its place. Value records have the base NoBase. In the list
///
///     NotWritten(member)                      is read, but not written
///     Ordered<2>(member)                      is written behind those without an order
///     Property<&Record::GetLevel>("level")    is written, but not read
///
/// docs/DATA.md has an example.
#define RECORD_MEMBERS(Name, Base, ...)                                                       \
    UNCHECKED_MEMORY void Name::ListMembers(Corbeline::MemberTable& _table) const {           \
        Base::ListMembers(_table);                                                            \
        using namespace Corbeline::MemberMarks;                                               \
        _table.Add(#__VA_ARGS__, {__VA_ARGS__});                                              \
    }                                                                                         \
    const Corbeline::MemberTable& Name::Members() const {                                     \
        static const Corbeline::MemberTable* const table = Corbeline::MemberTable::Of(*this); \
        return *table;                                                                        \
    }                                                                                         \
    Corbeline::DataObject* Name::MakeRecord(const BsonReader& document) {                     \
        return Corbeline::NewRecord<Name>(document);                                          \
    }

/// With memory checks these lists would take longer to compile than all else in a record's file.
#define UNCHECKED_MEMORY __attribute__((no_sanitize("address")))

namespace Corbeline {

class RecordWriter : public BsonWriter {
  public:
    /// With `complete`, also what is absent or marked NotWritten.
    explicit RecordWriter(bool complete) : m_complete(complete) {}
    bool IsComplete() const { return m_complete; }

  private:
    bool m_complete;
};

/// How a type of members is written and read; there is one for each type that members can have. Reading
/// answers false when the field holds something else. Null is taken by what can be absent, lists and maps.
template <class T>
struct Value;

/// Leaves out what is absent, unless the writer is to be complete.
template <class T>
void WriteMember(RecordWriter& writer, std::string_view name, const T& member);

struct Codec {
    void (*write)(RecordWriter& writer, std::string_view name, const void* member);
    bool (*read)(const BsonReader& field, void* member);  ///< none for what is only written
};

template <class T>
inline constexpr Codec kCodec = {
    [](RecordWriter& writer, std::string_view name, const void* member) {
        WriteMember(writer, name, *static_cast<const T*>(member));
    },
    [](const BsonReader& field, void* member) { return Value<T>::Read(field, *static_cast<T*>(member)); }};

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

/// The members of one class of records.
class MemberTable {
  public:
    /// Made once for each class, and then kept for good.
    template <class Record>
    static const MemberTable* Of(const Record& record) {
        return Make(AddressOf(&record), [](const void* address, MemberTable& table) {
            RecordAt<Record>(address).ListMembers(table);
        });
    }

    void Add(std::string_view names, std::initializer_list<ListedMember> members);

    // `record` is what AddressOf() gives.
    void Write(RecordWriter& writer, const void* record) const;
    bool Read(const BsonReader& from, void* record) const;

    static const void* AddressOf(const DataObject* record) { return record; }
    static const void* AddressOf(const void* valueRecord) { return valueRecord; }
    template <class Record>
    static const Record& RecordAt(const void* address) {
        if constexpr (std::derived_from<Record, DataObject>)
            return *static_cast<const Record*>(static_cast<const DataObject*>(address));
        else
            return *static_cast<const Record*>(address);
    }

  private:
    struct Member {
        std::string_view name;
        const Codec* codec;
        ptrdiff_t offset;
        int order;
        bool isWritten;
    };
    static const MemberTable* Make(const void* record, void (*listMembers)(const void*, MemberTable&));
    const Member* Find(std::string_view name, size_t& expected) const;

    const void* m_record = nullptr;  ///< the one that lists its members
    std::vector<Member> m_members;
    std::vector<const Member*> m_byName;
};

/// How many fields this thread has passed over so far, since the records that it read have no such members.
int64_t CountIgnoredFields();

struct NoBase {
    static void ListMembers(MemberTable&) {}
};

/// An empty T to read the document into; none for value records. A class whose records are of several kinds
/// has a function `static T* ForDocument(BsonReader document)` that makes the fitting one, or none for an
/// unknown kind.
template <class T>
DataObject* NewRecord(const BsonReader& document) {
    if constexpr (requires { T::ForDocument(document); })
        return dynamic_cast<T*>(T::ForDocument(document));
    else if constexpr (std::derived_from<T, DataObject> && !std::is_abstract_v<T>)
        return New<T>();
    else
        return nullptr;
}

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

template <auto getter, class Record, class Result>
void WriteProperty(Result (Record::*)() const, RecordWriter& writer, std::string_view name,
                   const void* record) {
    WriteMember(writer, name, (MemberTable::RecordAt<Record>(record).*getter)());
}

template <auto getter>
ListedMember Property(std::string_view) {
    static constexpr Codec codec = {[](RecordWriter& writer, std::string_view name, const void* record) {
                                        WriteProperty<getter>(getter, writer, name, record);
                                    },
                                    nullptr};
    return ListedMember(&codec);
}

}  // namespace MemberMarks

// The types that members can have. What doesn't depend on them stands in functions of its own, since hundreds
// of lists and records are compiled.

template <class T>
struct PlainValue {
    static void Write(RecordWriter& writer, std::string_view name, const T& value);
    static bool Read(const BsonReader& field, T& value);
};

// clang-format off
template <> struct Value<bool> : PlainValue<bool> {};
// Whole numbers are also read from others, if they fit; halves go to the even neighbour.
template <> struct Value<int32_t> : PlainValue<int32_t> {};
template <> struct Value<int64_t> : PlainValue<int64_t> {};
template <> struct Value<float> : PlainValue<float> {};
template <> struct Value<double> : PlainValue<double> {};
template <> struct Value<std::string> : PlainValue<std::string> {};
template <> struct Value<NullableText> : PlainValue<NullableText> {};
// These three are also read from text, as JSON has them: Base64, hexadecimal digits, an ISO date.
template <> struct Value<Bytes> : PlainValue<Bytes> {};
template <> struct Value<ObjectId> : PlainValue<ObjectId> {};
template <> struct Value<DateTime> : PlainValue<DateTime> {};
template <> struct Value<Document> : PlainValue<Document> {};
// clang-format on

/// Enumerations are numbers, and names where they are the keys of a map.
template <class T>
    requires std::is_enum_v<T>
struct Value<T> {
    static void Write(RecordWriter& writer, std::string_view name, T value) {
        Value<int32_t>::Write(writer, name, static_cast<int32_t>(value));
    }
    static bool Read(const BsonReader& field, T& value) {
        int32_t number = 0;
        if (!Value<int32_t>::Read(field, number)) return false;
        value = static_cast<T>(number);
        return true;
    }
};

/// Value records.
template <class T>
    requires requires(const T& record) { record.Members(); }
struct Value<T> {
    static void Write(RecordWriter& writer, std::string_view name, const T& record) {
        writer.BeginDocument(name);
        record.Members().Write(writer, &record);
        writer.End();
    }
    static bool Read(const BsonReader& field, T& record) {
        return field.Kind() == ValueKind::Document && record.Members().Read(field.Inner(), &record);
    }
};

void WriteRecord(RecordWriter& writer, std::string_view name, const DataObject* record);
bool ReadRecord(const BsonReader& field, DataObject*& record,
                DataObject* (*make)(const BsonReader& document));

template <class T>
struct Value<Ref<T>> {
    static void Write(RecordWriter& writer, std::string_view name, const Ref<T>& record) {
        WriteRecord(writer, name, record.Get());
    }
    static bool Read(const BsonReader& field, Ref<T>& record) {
        DataObject* read = record.Get();
        if (!ReadRecord(field, read, T::MakeRecord)) return false;
        record = static_cast<T*>(read);
        return true;
    }
};

template <class T>
struct Value<std::optional<T>> {
    static void Write(RecordWriter& writer, std::string_view name, const std::optional<T>& value) {
        if (value)
            Value<T>::Write(writer, name, *value);
        else
            writer.AddNull(name);
    }
    static bool Read(const BsonReader& field, std::optional<T>& value) {
        value.reset();
        return field.Kind() == ValueKind::Null || Value<T>::Read(field, value.emplace());
    }
};

template <class T>
struct Value<Nullable<T>> {
    static void Write(RecordWriter& writer, std::string_view name, const Nullable<T>& value) {
        if (value.IsNull())
            writer.AddNull(name);
        else
            Value<T>::Write(writer, name, *value);
    }
    static bool Read(const BsonReader& field, Nullable<T>& value) {
        if (field.Kind() != ValueKind::Null) return Value<T>::Read(field, value.Edit());
        value = nullptr;
        return true;
    }
};

void WriteItems(RecordWriter& writer, std::string_view name, const void* items, size_t count, size_t itemSize,
                void (*write)(RecordWriter& writer, const void* item));
/// Calls `add` for each field of an inner document or array.
bool ReadItems(const BsonReader& field, ValueKind kind, void* items,
               bool (*add)(const BsonReader& item, void* items));

template <class T>
struct Value<std::vector<T>> {
    static void Write(RecordWriter& writer, std::string_view name, const std::vector<T>& list) {
        WriteItems(writer, name, list.data(), list.size(), sizeof(T),
                   [](RecordWriter& items, const void* item) {
                       Value<T>::Write(items, {}, *static_cast<const T*>(item));
                   });
    }
    static bool Read(const BsonReader& field, std::vector<T>& list) {
        if (field.Kind() == ValueKind::Null) list.clear();
        return ReadItems(field, ValueKind::Array, &list, [](const BsonReader& item, void* items) {
            return Value<T>::Read(item, static_cast<std::vector<T>*>(items)->emplace_back());
        });
    }
};

/// Lists of records, as above, but in less time for the compiler. What is none is left out: others' games
/// send lists, too, and whoever walks one needn't ask.
template <class T>
struct Value<std::vector<Ref<T>>> {
    static void Write(RecordWriter& writer, std::string_view name, const std::vector<Ref<T>>& list) {
        WriteItems(writer, name, list.data(), list.size(), sizeof(Ref<T>),
                   [](RecordWriter& items, const void* item) {
                       WriteRecord(items, {}, static_cast<const Ref<T>*>(item)->Get());
                   });
    }
    static bool Read(const BsonReader& field, std::vector<Ref<T>>& list) {
        if (field.Kind() == ValueKind::Null) list.clear();
        return ReadItems(field, ValueKind::Array, &list, [](const BsonReader& item, void* items) {
            DataObject* record = nullptr;
            if (!ReadRecord(item, record, T::MakeRecord)) return false;
            if (record) static_cast<std::vector<Ref<T>>*>(items)->emplace_back(static_cast<T*>(record));
            return true;
        });
    }
};

template <class K>
std::string KeyText(const K& key) {
    if constexpr (std::is_enum_v<K>)
        return std::string(EnumText(key));
    else if constexpr (std::is_integral_v<K>)
        return IntText(key);
    else
        return key;
}

template <class K>
std::optional<K> ParseKey(std::string_view text) {
    if constexpr (std::is_enum_v<K>)
        return ParseEnum<K>(text);
    else if constexpr (std::is_integral_v<K>)
        return ParseInt32(text);
    else
        return K(text);
}

template <class K, class V>
struct Value<OrderedMap<K, V>> {
    static void Write(RecordWriter& writer, std::string_view name, const OrderedMap<K, V>& map) {
        writer.BeginDocument(name);
        for (const auto& [key, value] : map)
            Value<V>::Write(writer, KeyText(key), value);
        writer.End();
    }
    static bool Read(const BsonReader& field, OrderedMap<K, V>& map) {
        if (field.Kind() == ValueKind::Null) map.Clear();
        return ReadItems(field, ValueKind::Document, &map, [](const BsonReader& entry, void* entries) {
            const std::optional<K> key = ParseKey<K>(entry.Name());
            V value{};
            if (!key || !Value<V>::Read(entry, value)) return false;
            static_cast<OrderedMap<K, V>*>(entries)->Set(*key, std::move(value));
            return true;
        });
    }
};

template <class T>
void WriteMember(RecordWriter& writer, std::string_view name, const T& member) {
    bool isAbsent = false;
    if constexpr (requires { member.IsNull(); })
        isAbsent = member.IsNull();
    else if constexpr (requires { member.has_value(); } || requires { member.Get(); })
        isAbsent = !member;
    if (writer.IsComplete() || !isAbsent) Value<T>::Write(writer, name, member);
}

}  // namespace Corbeline
