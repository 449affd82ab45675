#include "data/Members.h"

#include <algorithm>
#include <cmath>

#include "base/Crypto.h"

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

void MemberTable::Finish() {
    std::ranges::stable_sort(m_members, {}, &Member::order);
    for (const Member& member : m_members)
        m_byName.push_back(&member);
    std::ranges::sort(m_byName, {}, &Member::name);
}

void MemberTable::Write(RecordWriter& writer, const void* record) const {
    for (const Member& member : m_members) {
        if (member.isWritten || writer.IsComplete())
            member.codec->write(writer, member.name, static_cast<const char*>(record) + member.offset);
    }
}

bool MemberTable::Read(BsonReader document, void* record) const {
    size_t expected = 0;
    while (document.Next()) {
        const Member* member = Find(document.Name(), expected);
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

void WriteValue(RecordWriter& writer, std::string_view name, bool value) {
    writer.AddBool(name, value);
}

void WriteValue(RecordWriter& writer, std::string_view name, int32_t value) {
    writer.AddInt32(name, value);
}

void WriteValue(RecordWriter& writer, std::string_view name, int64_t value) {
    writer.AddInt64(name, value);
}

void WriteValue(RecordWriter& writer, std::string_view name, double value) {
    writer.AddDouble(name, value);
}

void WriteValue(RecordWriter& writer, std::string_view name, const std::string& value) {
    writer.AddText(name, value);
}

void WriteValue(RecordWriter& writer, std::string_view name, const NullableText& value) {
    if (value.IsNull())
        writer.AddNull(name);
    else
        writer.AddText(name, value);
}

void WriteValue(RecordWriter& writer, std::string_view name, const Bytes& value) {
    writer.AddBinary(name, value);
}

void WriteValue(RecordWriter& writer, std::string_view name, const ObjectId& value) {
    writer.AddObjectId(name, value);
}

void WriteValue(RecordWriter& writer, std::string_view name, const DateTime& value) {
    writer.AddTime(name, value);
}

void WriteValue(RecordWriter& writer, std::string_view name, const Document& value) {
    WriteBsonValue(writer, name, value);
}

void WriteRecord(RecordWriter& writer, std::string_view name, const DataObject* record) {
    if (!record) return writer.AddNull(name);
    writer.BeginDocument(name);
    record->Members().Write(writer, record);
    writer.End();
}

// Reading values

namespace {

template <class T, class Read>
bool Take(const std::optional<Read>& read, T& value) {
    if (read) value = static_cast<T>(*read);
    return read.has_value();
}

}  // namespace

bool ReadValue(const BsonReader& field, bool& value) {
    return Take(field.AsBool(), value);
}

bool ReadValue(const BsonReader& field, int32_t& value) {
    int64_t whole = 0;
    if (!ReadValue(field, whole) || whole != static_cast<int32_t>(whole)) return false;
    value = static_cast<int32_t>(whole);
    return true;
}

bool ReadValue(const BsonReader& field, int64_t& value) {
    if (field.Kind() == ValueKind::Double)
        return Take(ToWholeNumber(RoundHalfEven(*field.AsDouble())), value);
    return Take(field.AsInt64(), value);
}

bool ReadValue(const BsonReader& field, float& value) {
    return Take(field.AsDouble(), value);
}

bool ReadValue(const BsonReader& field, double& value) {
    return Take(field.AsDouble(), value);
}

bool ReadValue(const BsonReader& field, std::string& value) {
    const std::optional<std::string_view> text = field.AsText();
    value = text.value_or("");
    return text || field.Kind() == ValueKind::Null;
}

bool ReadValue(const BsonReader& field, NullableText& value) {
    if (field.Kind() == ValueKind::Null) value = nullptr;
    return field.Kind() == ValueKind::Null || Take(field.AsText(), value);
}

bool ReadValue(const BsonReader& field, Bytes& value) {
    if (const std::optional<std::string_view> text = field.AsText()) return Take(Base64Decode(*text), value);
    const std::optional<ByteView> bytes = field.AsBinary();
    if (bytes) value.assign(bytes->begin(), bytes->end());
    return bytes || field.Kind() == ValueKind::Null;
}

bool ReadValue(const BsonReader& field, ObjectId& value) {
    if (const std::optional<std::string_view> text = field.AsText())
        return Take(ObjectId::Parse(*text), value);
    return Take(field.AsObjectId(), value);
}

bool ReadValue(const BsonReader& field, DateTime& value) {
    const std::optional<std::string_view> text = field.AsText();
    const std::optional<DateTime> time = text ? DateTime::ParseIso(*text) : field.AsTime();
    if (!time) return false;
    // The first moment of all means "never" and stays itself.
    value = time->Ticks() == 0 ? time->WithKind(DateTime::Kind::Local) : time->ToLocal();
    return true;
}

bool ReadValue(const BsonReader& field, Document& value) {
    return Take(ReadBsonValue(field), value);
}

}  // namespace Corbeline
