#include "data/Members.h"

#include <algorithm>
#include <cmath>

#include "base/Crypto.h"
#include "base/Document.h"

namespace Corbeline {

// The table

void MemberTable::Add(std::string_view names, std::initializer_list<ListedMember> members) {
    for (const ListedMember& member : members) {
        // "NotWritten(level)" and "Property<...>("level")" are about "level".
        std::string_view name = TakeListedName(names);
        name = name.substr(0, name.find_last_not_of("\")") + 1);
        name.remove_prefix(name.find_last_of("(\"") + 1);
        std::erase_if(m_members, [name](const Member& inherited) { return inherited.name == name; });
        const ptrdiff_t offset =
            member.address ? static_cast<const char*>(member.address) - static_cast<const char*>(m_record)
                           : 0;
        m_members.push_back({name, member.codec, offset, member.order, member.isWritten});
    }
}

const MemberTable* MemberTable::Make(const void* record, void (*listMembers)(const void*, MemberTable&)) {
    MemberTable* table = new MemberTable;
    table->m_record = record;
    listMembers(record, *table);
    std::ranges::stable_sort(table->m_members, {}, &Member::order);
    for (const Member& member : table->m_members)
        table->m_byName.push_back(&member);
    std::ranges::sort(table->m_byName, {}, &Member::name);
    return table;
}

void MemberTable::Write(RecordWriter& writer, const void* record) const {
    for (const Member& member : m_members) {
        if (member.isWritten || writer.IsComplete())
            member.codec->write(writer, member.name, static_cast<const char*>(record) + member.offset);
    }
}

static thread_local int64_t s_ignoredFields = 0;

int64_t CountIgnoredFields() {
    return s_ignoredFields;
}

bool MemberTable::Read(const BsonReader& from, void* record) const {
    BsonReader document = from;
    size_t expected = 0;
    while (document.Next()) {
        const Member* member = Find(document.Name(), expected);
        if (!member) ++s_ignoredFields;
        if (!member || !member->codec->read) continue;
        if (!member->codec->read(document, static_cast<char*>(record) + member->offset)) return false;
    }
    return !document.IsDamaged();
}

/// Documents mostly have their fields in the order of the members.
const MemberTable::Member* MemberTable::Find(std::string_view name, size_t& expected) const {
    if (expected < m_members.size() && m_members[expected].name == name) return &m_members[expected++];
    const auto found = std::ranges::lower_bound(m_byName, name, {}, &Member::name);
    if (found == m_byName.end() || (*found)->name != name) return nullptr;
    expected = static_cast<size_t>(*found - m_members.data()) + 1;
    return *found;
}

// Writing values

template <>
void PlainValue<bool>::Write(RecordWriter& writer, std::string_view name, const bool& value) {
    writer.AddBool(name, value);
}

template <>
void PlainValue<int32_t>::Write(RecordWriter& writer, std::string_view name, const int32_t& value) {
    writer.AddInt32(name, value);
}

template <>
void PlainValue<int64_t>::Write(RecordWriter& writer, std::string_view name, const int64_t& value) {
    writer.AddInt64(name, value);
}

template <>
void PlainValue<float>::Write(RecordWriter& writer, std::string_view name, const float& value) {
    writer.AddDouble(name, value);
}

template <>
void PlainValue<double>::Write(RecordWriter& writer, std::string_view name, const double& value) {
    writer.AddDouble(name, value);
}

template <>
void PlainValue<std::string>::Write(RecordWriter& writer, std::string_view name, const std::string& value) {
    writer.AddText(name, value);
}

template <>
void PlainValue<NullableText>::Write(RecordWriter& writer, std::string_view name, const NullableText& value) {
    if (value.IsNull())
        writer.AddNull(name);
    else
        writer.AddText(name, value);
}

template <>
void PlainValue<Bytes>::Write(RecordWriter& writer, std::string_view name, const Bytes& value) {
    writer.AddBinary(name, value);
}

template <>
void PlainValue<ObjectId>::Write(RecordWriter& writer, std::string_view name, const ObjectId& value) {
    writer.AddObjectId(name, value);
}

template <>
void PlainValue<DateTime>::Write(RecordWriter& writer, std::string_view name, const DateTime& value) {
    writer.AddTime(name, value);
}

template <>
void PlainValue<Document>::Write(RecordWriter& writer, std::string_view name, const Document& value) {
    WriteBsonValue(writer, name, value);
}

void WriteRecord(RecordWriter& writer, std::string_view name, const DataObject* record) {
    if (!record) return writer.AddNull(name);
    writer.BeginDocument(name);
    record->Members().Write(writer, record);
    writer.End();
}

void WriteItems(RecordWriter& writer, std::string_view name, const void* items, size_t count, size_t itemSize,
                void (*write)(RecordWriter& writer, const void* item)) {
    writer.BeginArray(name);
    for (size_t i = 0; i < count; ++i)
        write(writer, static_cast<const char*>(items) + i * itemSize);
    writer.End();
}

// Reading values

bool ReadRecord(const BsonReader& field, DataObject*& record,
                DataObject* (*make)(const BsonReader& document)) {
    if (field.Kind() == ValueKind::Null) {
        record = nullptr;
        return true;
    }
    if (field.Kind() != ValueKind::Document) return false;
    const BsonReader document = field.Inner();
    if (!record) record = make(document);
    if (!record) ++s_ignoredFields;  // of an unknown kind
    return !record || record->Read(document);
}

bool ReadItems(const BsonReader& field, ValueKind kind, void* items, bool (*add)(const BsonReader&, void*)) {
    if (field.Kind() == ValueKind::Null) return true;
    if (field.Kind() != kind) return false;
    BsonReader inner = field.Inner();
    while (inner.Next()) {
        if (!add(inner, items)) return false;
    }
    return !inner.IsDamaged();
}

namespace {

template <class T, class Read>
bool Take(const std::optional<Read>& read, T& value) {
    if (read) value = static_cast<T>(*read);
    return read.has_value();
}

}  // namespace

template <>
bool PlainValue<bool>::Read(const BsonReader& field, bool& value) {
    return Take(field.AsBool(), value);
}

template <>
bool PlainValue<int64_t>::Read(const BsonReader& field, int64_t& value) {
    if (field.Kind() == ValueKind::Double)
        return Take(ToWholeNumber(RoundHalfEven(*field.AsDouble())), value);
    return Take(field.AsInt64(), value);
}

template <>
bool PlainValue<int32_t>::Read(const BsonReader& field, int32_t& value) {
    int64_t whole = 0;
    if (!Value<int64_t>::Read(field, whole) || whole != static_cast<int32_t>(whole)) return false;
    value = static_cast<int32_t>(whole);
    return true;
}

template <>
bool PlainValue<float>::Read(const BsonReader& field, float& value) {
    return Take(field.AsDouble(), value);
}

template <>
bool PlainValue<double>::Read(const BsonReader& field, double& value) {
    return Take(field.AsDouble(), value);
}

template <>
bool PlainValue<std::string>::Read(const BsonReader& field, std::string& value) {
    const std::optional<std::string_view> text = field.AsText();
    value = text.value_or("");
    return text || field.Kind() == ValueKind::Null;
}

template <>
bool PlainValue<NullableText>::Read(const BsonReader& field, NullableText& value) {
    if (field.Kind() == ValueKind::Null) value = nullptr;
    return field.Kind() == ValueKind::Null || Take(field.AsText(), value);
}

template <>
bool PlainValue<Bytes>::Read(const BsonReader& field, Bytes& value) {
    if (const std::optional<std::string_view> text = field.AsText()) return Take(Base64Decode(*text), value);
    const std::optional<ByteView> bytes = field.AsBinary();
    if (bytes) value.assign(bytes->begin(), bytes->end());
    return bytes || field.Kind() == ValueKind::Null;
}

template <>
bool PlainValue<ObjectId>::Read(const BsonReader& field, ObjectId& value) {
    if (const std::optional<std::string_view> text = field.AsText())
        return Take(ObjectId::Parse(*text), value);
    return Take(field.AsObjectId(), value);
}

template <>
bool PlainValue<DateTime>::Read(const BsonReader& field, DateTime& value) {
    const std::optional<std::string_view> text = field.AsText();
    const std::optional<DateTime> time = text ? DateTime::ParseIso(*text) : field.AsTime();
    // Older games west of Greenwich wrote "never" as an hour of the first day.
    if (time) value = time->Year() > 1 ? time->ToLocal() : DateTime();
    return time.has_value();
}

template <>
bool PlainValue<Document>::Read(const BsonReader& field, Document& value) {
    return Take(ReadBsonValue(field), value);
}

}  // namespace Corbeline
