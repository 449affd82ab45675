#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/Bson.h"
#include "base/Bytes.h"
#include "base/DateTime.h"
#include "base/OrderedMap.h"

/// A document of any shape, or one value in it:
///
///     Document order{{"id", 7}, {"items", Document::Array{"sword", "shield"}}};
///     int id = order["id"].AsInt32();
///     std::string first = order["items"][0].AsText();
///
/// Reading what isn't there gives a null value, so that paths can be followed without asking at each step.
class Document {
  public:
    using Fields = OrderedMap<std::string, Document>;
    using Array = std::vector<Document>;

    Document();
    Document(std::nullptr_t);
    Document(bool value);
    Document(int32_t value);
    Document(int64_t value);
    Document(double value);
    Document(const char* text);
    Document(std::string_view text);
    Document(std::string text);
    Document(Bytes binary);
    Document(const ObjectId& id);
    Document(const DateTime& time);
    Document(Fields fields);
    Document(Array items);
    Document(std::initializer_list<Fields::Item> fields);
    Document(const Document&);
    Document(Document&&) noexcept;
    Document& operator=(const Document&);
    Document& operator=(Document&&) noexcept;
    ~Document();

    ValueKind Kind() const { return static_cast<ValueKind>(m_value.index()); }
    bool IsNull() const { return Kind() == ValueKind::Null; }

    // The value, or the fallback when it is of another kind. An integer is also read from another kind of
    // number that is whole and fits, a double from every number.
    bool AsBool(bool fallback = false) const;
    int32_t AsInt32(int32_t fallback = 0) const;
    int64_t AsInt64(int64_t fallback = 0) const;
    double AsDouble(double fallback = 0) const;
    DateTime AsTime(DateTime fallback = {}) const;

    // The value, or an empty one when it is of another kind.
    const std::string& AsText() const;
    const Bytes& AsBinary() const;
    const ObjectId& AsObjectId() const;
    const Fields& AsFields() const;
    const Array& AsArray() const;

    /// The field of that name, or a null value.
    const Document& operator[](std::string_view name) const;
    /// The item at that place, or a null value.
    const Document& operator[](int index) const;

    /// Adds a field or replaces it in its place. A value that is no document becomes one.
    void Set(std::string_view name, Document value);
    /// The field's value, in whose place the document keeps a null value.
    Document Take(std::string_view name);
    /// Answers whether there was such a field.
    bool Remove(std::string_view name);
    /// Adds an item at the end. A value that is no array becomes one.
    void Add(Document value);

    /// Equal in kind and value; fields must also be in the same order.
    friend bool operator==(const Document& a, const Document& b);

  private:
    template <class T>
    const T& Or(const T& fallback) const {
        const T* value = std::get_if<T>(&m_value);
        return value ? *value : fallback;
    }

    // In the order of ValueKind.
    std::variant<std::monostate, bool, int32_t, int64_t, double, std::string, Bytes, ObjectId, DateTime,
                 Fields, Array>
        m_value;
};

/// Absent when the bytes are no whole and sound document.
std::optional<Document> ReadBson(ByteView bytes);

/// Throws when the value is no document, since BSON knows nothing else at its root.
Bytes WriteBson(const Document& document);

/// The value in the reader's current field; absent when it is damaged.
std::optional<Document> ReadBsonValue(const BsonReader& field);
void WriteBsonValue(BsonWriter& writer, std::string_view name, const Document& value);

/// Strict JSON in UTF-8; absent for anything else. Only files that people write may hold comments. Whole
/// numbers become Int32 where they fit, else Int64; those beyond it and all others Double. `faultAt` gets the
/// place in the text that can't be read.
std::optional<Document> ReadJson(std::string_view text, bool allowComments = false,
                                 size_t* faultAt = nullptr);

/// Binaries are written in Base64, object ids as hexadecimal digits, times in ISO form, and numbers that JSON
/// doesn't know (infinity) as null. With `indented`, every field has a line of its own.
std::string WriteJson(const Document& document, bool indented = false);
