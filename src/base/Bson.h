#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/Bytes.h"
#include "base/DateTime.h"

/// What a field of a document can hold. BSON's other kinds, which the game never writes, read as Null.
enum class ValueKind : uint8_t {
    Null,
    Bool,
    Int32,
    Int64,
    Double,
    Text,
    Binary,
    ObjectId,
    Time,
    Document,
    Array
};

/// Twelve bytes that name a thing the server keeps.
struct ObjectId {
    std::array<uint8_t, 12> bytes{};

    /// 24 lower-case hexadecimal digits.
    std::string Text() const { return HexText(bytes); }
    static std::optional<ObjectId> Parse(std::string_view digits);

    auto operator<=>(const ObjectId&) const = default;
};

/// Documents nested deeper are refused, so that reading them can't exhaust the stack.
inline constexpr int kMaxDocumentDepth = 100;

/// Walks the fields of a BSON document without copying anything:
///
///     BsonReader reader(bytes);
///     while (reader.Next())
///         if (reader.Name() == "level") level = reader.AsInt32().value_or(1);
///     if (reader.IsDamaged()) ...
///
/// Names, texts and binaries are views into the document's bytes.
class BsonReader {
  public:
    explicit BsonReader(ByteView document) : BsonReader(document, kMaxDocumentDepth) {}

    /// Steps to the first or next field; false at the end and at damage.
    bool Next();
    /// Steps on to the next field of that name; false when there is none.
    bool Find(std::string_view name) {
        while (Next()) {
            if (m_name == name) return true;
        }
        return false;
    }
    /// True once damaged bytes were met. What an inner document holds is only looked at by its own reader.
    bool IsDamaged() const { return m_damaged; }

    std::string_view Name() const { return m_name; }
    ValueKind Kind() const { return m_kind; }

    // The field's value, absent when it is of another kind. An integer is also read from another kind of
    // number that is whole and fits, a double from every number.
    std::optional<bool> AsBool() const;
    std::optional<int32_t> AsInt32() const;
    std::optional<int64_t> AsInt64() const;
    std::optional<double> AsDouble() const;
    std::optional<std::string_view> AsText() const;
    std::optional<ByteView> AsBinary() const;
    std::optional<ObjectId> AsObjectId() const;
    /// In UTC.
    std::optional<DateTime> AsTime() const;

    /// Reads the document or array in this field; damaged when the field holds something else.
    BsonReader Inner() const { return {IsParent() ? m_bytes : ByteView(), m_depthLeft - 1}; }

  private:
    BsonReader(ByteView document, int depthLeft);
    bool IsParent() const { return m_kind == ValueKind::Document || m_kind == ValueKind::Array; }

    alignas(128) std::byte m_iterator[128];  // the library's, whose header stays out of this one
    std::string_view m_name;
    ByteView m_bytes;  ///< of texts, binaries, object ids and inner documents
    int64_t m_whole = 0;
    double m_real = 0;
    int m_depthLeft;
    ValueKind m_kind = ValueKind::Null;
    bool m_damaged = false;
};

/// Writes a BSON document field by field. Fields of arrays are numbered; their names don't matter. Throws for
/// what no reader would take: more than 2 GB, too deep nesting, a zero byte in a name.
class BsonWriter {
  public:
    BsonWriter();
    ~BsonWriter();

    void AddNull(std::string_view name);
    void AddBool(std::string_view name, bool value);
    void AddInt32(std::string_view name, int32_t value);
    void AddInt64(std::string_view name, int64_t value);
    void AddDouble(std::string_view name, double value);
    void AddText(std::string_view name, std::string_view value);
    void AddBinary(std::string_view name, ByteView value);
    void AddObjectId(std::string_view name, const ObjectId& value);
    /// Written in UTC, to the millisecond.
    void AddTime(std::string_view name, const DateTime& value);

    /// What is written from here on belongs to the inner document or array, up to its End().
    void BeginDocument(std::string_view name) { Begin(name, false); }
    void BeginArray(std::string_view name) { Begin(name, true); }
    void End();

    /// The finished document; the writer is empty afterwards.
    Bytes Finish();

  private:
    struct Level;
    void Begin(std::string_view name, bool isArray);

    std::vector<std::unique_ptr<Level>> m_levels;  ///< deeper ones than the current are kept for later
    size_t m_depth = 0;
};
