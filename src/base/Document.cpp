#include "base/Document.h"

#include <stdexcept>
#include <utility>

#include "base/Numbers.h"

// Written out here once, since they take long to compile.
Document::Document() = default;
Document::Document(std::nullptr_t) {}
Document::Document(bool value) : m_value(value) {}
Document::Document(int32_t value) : m_value(value) {}
Document::Document(int64_t value) : m_value(value) {}
Document::Document(double value) : m_value(value) {}
Document::Document(const char* text) : m_value(std::string(text)) {}
Document::Document(std::string_view text) : m_value(std::string(text)) {}
Document::Document(std::string text) : m_value(std::move(text)) {}
Document::Document(Bytes binary) : m_value(std::move(binary)) {}
Document::Document(const ObjectId& id) : m_value(id) {}
Document::Document(const DateTime& time) : m_value(time) {}
Document::Document(Fields fields) : m_value(std::move(fields)) {}
Document::Document(Array items) : m_value(std::move(items)) {}
Document::Document(std::initializer_list<Fields::Item> fields) : m_value(Fields(fields)) {}
Document::Document(const Document&) = default;
Document::Document(Document&&) noexcept = default;
Document& Document::operator=(const Document&) = default;
Document& Document::operator=(Document&&) noexcept = default;
Document::~Document() = default;

bool Document::AsBool(bool fallback) const {
    return Or(fallback);
}

int32_t Document::AsInt32(int32_t fallback) const {
    const int64_t whole = AsInt64(fallback);
    return whole == static_cast<int32_t>(whole) ? static_cast<int32_t>(whole) : fallback;
}

int64_t Document::AsInt64(int64_t fallback) const {
    if (Kind() == ValueKind::Int32) return std::get<int32_t>(m_value);
    if (Kind() == ValueKind::Double) return ToWholeNumber(std::get<double>(m_value)).value_or(fallback);
    return Or(fallback);
}

double Document::AsDouble(double fallback) const {
    if (Kind() == ValueKind::Int32) return std::get<int32_t>(m_value);
    if (Kind() == ValueKind::Int64) return static_cast<double>(std::get<int64_t>(m_value));
    return Or(fallback);
}

DateTime Document::AsTime(DateTime fallback) const {
    return Or(fallback);
}

const std::string& Document::AsText() const {
    static const std::string empty;
    return Or(empty);
}

const Bytes& Document::AsBinary() const {
    static const Bytes empty;
    return Or(empty);
}

const ObjectId& Document::AsObjectId() const {
    static const ObjectId empty;
    return Or(empty);
}

const Document::Fields& Document::AsFields() const {
    static const Fields empty;
    return Or(empty);
}

const Document::Array& Document::AsArray() const {
    static const Array empty;
    return Or(empty);
}

static const Document& NullValue() {
    static const Document null;
    return null;
}

const Document& Document::operator[](std::string_view name) const {
    const Document* value = AsFields().Find(name);
    return value ? *value : NullValue();
}

const Document& Document::operator[](int index) const {
    const Array& items = AsArray();
    return index >= 0 && static_cast<size_t>(index) < items.size() ? items[index] : NullValue();
}

void Document::Set(std::string_view name, Document value) {
    if (Kind() != ValueKind::Document) m_value = Fields();
    std::get<Fields>(m_value).Set(std::string(name), std::move(value));
}

Document Document::Take(std::string_view name) {
    Fields* fields = std::get_if<Fields>(&m_value);
    Document* value = fields ? fields->Find(name) : nullptr;
    return value ? std::exchange(*value, {}) : Document();
}

bool Document::Remove(std::string_view name) {
    Fields* fields = std::get_if<Fields>(&m_value);
    return fields && fields->Remove(name);
}

void Document::Add(Document value) {
    if (Kind() != ValueKind::Array) m_value = Array();
    std::get<Array>(m_value).push_back(std::move(value));
}

bool operator==(const Document& a, const Document& b) {
    return a.m_value == b.m_value;
}

// BSON

/// Reads the fields of a document or the items of an array; false when damaged.
static bool ReadInner(BsonReader&& reader, Document& parent);

static bool ReadValue(const BsonReader& reader, Document& value) {
    switch (reader.Kind()) {
        case ValueKind::Null:
            return true;
        case ValueKind::Bool:
            value = *reader.AsBool();
            return true;
        case ValueKind::Int32:
            value = *reader.AsInt32();
            return true;
        case ValueKind::Int64:
            value = *reader.AsInt64();
            return true;
        case ValueKind::Double:
            value = *reader.AsDouble();
            return true;
        case ValueKind::Text:
            value = *reader.AsText();
            return true;
        case ValueKind::Binary:
            value = Bytes(reader.AsBinary()->begin(), reader.AsBinary()->end());
            return true;
        case ValueKind::ObjectId:
            value = *reader.AsObjectId();
            return true;
        case ValueKind::Time:
            value = *reader.AsTime();
            return true;
        case ValueKind::Document:
            value = Document::Fields();
            return ReadInner(reader.Inner(), value);
        case ValueKind::Array:
            value = Document::Array();
            return ReadInner(reader.Inner(), value);
    }
    return false;
}

static bool ReadInner(BsonReader&& reader, Document& parent) {
    const bool isArray = parent.Kind() == ValueKind::Array;
    while (reader.Next()) {
        Document value;
        if (!ReadValue(reader, value)) return false;
        if (isArray)
            parent.Add(std::move(value));
        else
            parent.Set(reader.Name(), std::move(value));
    }
    return !reader.IsDamaged();
}

std::optional<Document> ReadBson(ByteView bytes) {
    Document document = Document::Fields();
    if (!ReadInner(BsonReader(bytes), document)) return {};
    return document;
}

std::optional<Document> ReadBsonValue(const BsonReader& field) {
    Document value;
    if (!ReadValue(field, value)) return {};
    return value;
}

void WriteBsonValue(BsonWriter& writer, std::string_view name, const Document& value) {
    switch (value.Kind()) {
        case ValueKind::Null:
            return writer.AddNull(name);
        case ValueKind::Bool:
            return writer.AddBool(name, value.AsBool());
        case ValueKind::Int32:
            return writer.AddInt32(name, value.AsInt32());
        case ValueKind::Int64:
            return writer.AddInt64(name, value.AsInt64());
        case ValueKind::Double:
            return writer.AddDouble(name, value.AsDouble());
        case ValueKind::Text:
            return writer.AddText(name, value.AsText());
        case ValueKind::Binary:
            return writer.AddBinary(name, value.AsBinary());
        case ValueKind::ObjectId:
            return writer.AddObjectId(name, value.AsObjectId());
        case ValueKind::Time:
            return writer.AddTime(name, value.AsTime());
        case ValueKind::Document:
            writer.BeginDocument(name);
            for (const auto& [field, inner] : value.AsFields())
                WriteBsonValue(writer, field, inner);
            return writer.End();
        case ValueKind::Array:
            writer.BeginArray(name);
            for (const Document& item : value.AsArray())
                WriteBsonValue(writer, {}, item);
            return writer.End();
    }
}

Bytes WriteBson(const Document& document) {
    if (document.Kind() != ValueKind::Document)
        throw std::invalid_argument("BSON not written: the root must be a document");
    BsonWriter writer;
    for (const auto& [name, value] : document.AsFields())
        WriteBsonValue(writer, name, value);
    return writer.Finish();
}
