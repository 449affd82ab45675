/*
 * Reads and writes BSON through libbson, keeping the library's types out of the header. The reader
 * steps an iterator over the document: Next() stores the current field's kind and raw value in
 * members, and the As functions convert from these, so a value must be fetched before the next
 * step. The writer keeps a stack of levels, of which the one at m_depth receives the fields; Begin
 * and End move up and down it, and Finish is only allowed back at the root. Damaged input is
 * reported by a flag, whereas misuse of the writer throws.
 */
#include "base/Bson.h"

#include <bson/bson.h>

#include <stdexcept>

#include "base/Numbers.h"

std::optional<ObjectId> ObjectId::Parse(std::string_view digits) {
    // Only 24 digits give the 12 bytes that an id needs; other lengths are refused even when they
    // are valid hexadecimal.
    const std::optional<Bytes> bytes = ParseHexText(digits);
    ObjectId id;
    if (!bytes || bytes->size() != id.bytes.size()) return {};
    std::copy(bytes->begin(), bytes->end(), id.bytes.begin());
    return id;
}

// Reading

static bson_iter_t* Iterator(std::byte* storage) {
    return reinterpret_cast<bson_iter_t*>(storage);
}

BsonReader::BsonReader(ByteView document, int depthLeft) : m_depthLeft(depthLeft) {
    // The header reserves 128 bytes without knowing the iterator's type, so a library whose
    // iterator outgrows them fails to compile here.
    static_assert(sizeof(bson_iter_t) <= sizeof m_iterator && alignof(bson_iter_t) <= 128);
    // Inner() passes one level less each time, so the 100th nested reader still works and the
    // 101st starts out damaged. It also passes no bytes for a field that isn't a document or
    // array, which ends up here as well.
    m_damaged = depthLeft <= 0 || document.empty() ||
                !bson_iter_init_from_data(Iterator(m_iterator), document.data(), document.size());
}

bool BsonReader::Next() {
    if (m_damaged) return false;
    bson_iter_t* iterator = Iterator(m_iterator);
    if (!bson_iter_next(iterator)) {
        // The library returns false both at the end and at corrupt bytes; only the latter sets
        // err_off. The flag then makes later calls stop at once.
        m_damaged = iterator->err_off != 0;
        return false;
    }
    m_name = {bson_iter_key_unsafe(iterator), bson_iter_key_len(iterator)};

    // Numbers, times and nulls leave these untouched, so m_bytes becomes empty for them. m_whole
    // and m_real may keep an earlier field's value, which is why each As function checks the kind
    // first.
    uint32_t size = 0;
    const uint8_t* bytes = nullptr;
    switch (bson_iter_type_unsafe(iterator)) {
        case BSON_TYPE_BOOL:
            m_kind = ValueKind::Bool;
            m_whole = bson_iter_bool(iterator);
            break;
        case BSON_TYPE_INT32:
            m_kind = ValueKind::Int32;
            m_whole = bson_iter_int32(iterator);
            break;
        case BSON_TYPE_INT64:
            m_kind = ValueKind::Int64;
            m_whole = bson_iter_int64(iterator);
            break;
        case BSON_TYPE_DOUBLE:
            m_kind = ValueKind::Double;
            m_real = bson_iter_double(iterator);
            break;
        case BSON_TYPE_DATE_TIME:
            m_kind = ValueKind::Time;
            m_whole = bson_iter_date_time(iterator);
            break;
        case BSON_TYPE_UTF8:
            m_kind = ValueKind::Text;
            bytes = reinterpret_cast<const uint8_t*>(bson_iter_utf8(iterator, &size));
            break;
        case BSON_TYPE_BINARY:
            m_kind = ValueKind::Binary;
            bson_iter_binary(iterator, nullptr, &size, &bytes);
            break;
        case BSON_TYPE_OID:
            m_kind = ValueKind::ObjectId;
            // Points into the document like the other views, so it is valid only as long as the
            // document's bytes are.
            bytes = bson_iter_oid(iterator)->bytes;
            size = sizeof(ObjectId::bytes);
            break;
        case BSON_TYPE_DOCUMENT:
            m_kind = ValueKind::Document;
            bson_iter_document(iterator, &size, &bytes);
            break;
        case BSON_TYPE_ARRAY:
            m_kind = ValueKind::Array;
            bson_iter_array(iterator, &size, &bytes);
            break;
        default:
            m_kind = ValueKind::Null;
    }
    m_bytes = {bytes, size};
    return true;
}

std::optional<bool> BsonReader::AsBool() const {
    if (m_kind != ValueKind::Bool) return {};
    return m_whole != 0;
}

std::optional<int32_t> BsonReader::AsInt32() const {
    const std::optional<int64_t> whole = AsInt64();
    // Casting there and back shows whether the value fits: 4294967301 is cut to 5, differs, and is
    // reported as absent.
    if (!whole || *whole != static_cast<int32_t>(*whole)) return {};
    return static_cast<int32_t>(*whole);
}

std::optional<int64_t> BsonReader::AsInt64() const {
    if (m_kind == ValueKind::Int32 || m_kind == ValueKind::Int64) return m_whole;
    if (m_kind == ValueKind::Double) return ToWholeNumber(m_real);
    return {};
}

std::optional<double> BsonReader::AsDouble() const {
    if (m_kind == ValueKind::Double) return m_real;
    // Integers beyond 2^53 may be rounded: 9007199254740993 becomes 9007199254740992.
    if (m_kind == ValueKind::Int32 || m_kind == ValueKind::Int64) return static_cast<double>(m_whole);
    return {};
}

std::optional<std::string_view> BsonReader::AsText() const {
    if (m_kind != ValueKind::Text) return {};
    // The colons are needed, since the member function of the same name hides the free one.
    return ::AsText(m_bytes);
}

std::optional<ByteView> BsonReader::AsBinary() const {
    if (m_kind != ValueKind::Binary) return {};
    return m_bytes;
}

std::optional<ObjectId> BsonReader::AsObjectId() const {
    if (m_kind != ValueKind::ObjectId) return {};
    ObjectId id;
    std::copy(m_bytes.begin(), m_bytes.end(), id.bytes.begin());
    return id;
}

std::optional<DateTime> BsonReader::AsTime() const {
    if (m_kind != ValueKind::Time) return {};
    return DateTime::FromUnixMilliseconds(m_whole);
}

// Writing

struct BsonWriter::Level {
    // An open inner document refers to its outer one by address. Levels are therefore held by
    // pointer, so that they stay put when m_levels grows.
    bson_t fields = BSON_INITIALIZER;
    uint32_t arrayLength = 0;
    bool isArray = false;
};

namespace {

/// Adds a field with the library's function for its kind. In arrays the name is the next number.
template <class Level, class Append, class... Values>
void AddField(Level& level, std::string_view name, Append append, Values... values) {
    // Room for the ten digits of the largest uint32_t and the closing zero.
    char number[16];
    // An empty view may carry a null pointer, which the library doesn't accept as a name.
    const char* text = name.empty() ? "" : name.data();
    size_t size = name.size();
    if (level.isArray) size = bson_uint32_to_string(level.arrayLength++, &text, number, sizeof number);
    if (!append(&level.fields, text, static_cast<int>(size), values...))
        throw std::runtime_error("BSON not written: document too large, or a zero byte in a name");
}

int Size(size_t size) {
    // The limit is the largest int, so the cast below can't overflow.
    if (size > BSON_MAX_SIZE) throw std::length_error("BSON not written: value too large");
    return static_cast<int>(size);
}

}  // namespace

BsonWriter::BsonWriter() {
    m_levels.push_back(std::make_unique<Level>());
}

BsonWriter::~BsonWriter() {
    // Inner levels write into the root's buffer and own no memory, so destroying the root is
    // enough, even if some were never ended.
    bson_destroy(&m_levels.front()->fields);
}

void BsonWriter::AddNull(std::string_view name) {
    AddField(*m_levels[m_depth], name, bson_append_null);
}

void BsonWriter::AddBool(std::string_view name, bool value) {
    AddField(*m_levels[m_depth], name, bson_append_bool, value);
}

void BsonWriter::AddInt32(std::string_view name, int32_t value) {
    AddField(*m_levels[m_depth], name, bson_append_int32, value);
}

void BsonWriter::AddInt64(std::string_view name, int64_t value) {
    AddField(*m_levels[m_depth], name, bson_append_int64, value);
}

void BsonWriter::AddDouble(std::string_view name, double value) {
    AddField(*m_levels[m_depth], name, bson_append_double, value);
}

void BsonWriter::AddText(std::string_view name, std::string_view value) {
    // For a null pointer the library would write a null field instead of an empty text.
    const char* text = value.empty() ? "" : value.data();
    AddField(*m_levels[m_depth], name, bson_append_utf8, text, Size(value.size()));
}

void BsonWriter::AddBinary(std::string_view name, ByteView value) {
    // Gives the library a real address to go with length 0.
    static constexpr uint8_t kNothing = 0;
    const uint8_t* bytes = value.empty() ? &kNothing : value.data();
    AddField(*m_levels[m_depth], name, bson_append_binary, BSON_SUBTYPE_BINARY, bytes, Size(value.size()));
}

void BsonWriter::AddObjectId(std::string_view name, const ObjectId& value) {
    bson_oid_t id;
    bson_oid_init_from_data(&id, value.bytes.data());
    AddField(*m_levels[m_depth], name, bson_append_oid, &id);
}

void BsonWriter::AddTime(std::string_view name, const DateTime& value) {
    AddField(*m_levels[m_depth], name, bson_append_date_time, value.ToUnixMilliseconds());
}

void BsonWriter::Begin(std::string_view name, bool isArray) {
    // The root counts as a level, so 99 can be nested in it, which is just what BsonReader will
    // still read.
    if (m_depth + 1 >= kMaxDocumentDepth) throw std::length_error("BSON not written: nested too deeply");
    if (m_depth + 1 == m_levels.size()) m_levels.push_back(std::make_unique<Level>());
    Level& inner = *m_levels[m_depth + 1];
    AddField(*m_levels[m_depth], name, isArray ? bson_append_array_begin : bson_append_document_begin,
             &inner.fields);
    // A level may be left over from an earlier sibling, so its numbering has to start at 0 again.
    inner.arrayLength = 0;
    inner.isArray = isArray;
    // Raised last: if AddField throws, the writer is still at the outer level.
    ++m_depth;
}

void BsonWriter::End() {
    if (m_depth == 0) throw std::logic_error("BSON not written: nothing to end");
    bson_t& inner = m_levels[m_depth--]->fields;
    // Also closes arrays, which BSON stores as documents with numbered names.
    bson_append_document_end(&m_levels[m_depth]->fields, &inner);
}

Bytes BsonWriter::Finish() {
    if (m_depth > 0) throw std::logic_error("BSON not written: a document was not ended");
    bson_t& root = m_levels.front()->fields;
    const uint8_t* data = bson_get_data(&root);
    Bytes bytes(data, data + root.len);
    // Empties the document but keeps its buffer for the next one, so the bytes must have been
    // copied out before.
    bson_reinit(&root);
    return bytes;
}
