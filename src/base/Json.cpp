/*
 * Turns JSON text into a Document tree and back. For reading, the library's push parser calls
 * TreeBuilder, which keeps a stack of the containers still open and hands each finished value to
 * the one around it; the last value out becomes the root. For writing, TreeWriter walks the tree
 * recursively and appends to one string, with a depth and a first-item flag deciding commas and
 * line breaks. Both ends agree on how numbers look, so that a finite Double comes back as a Double
 * and not as an integer.
 */
#include <boost/json/basic_parser_impl.hpp>
#include <boost/json/error.hpp>

#include <charconv>
#include <cmath>
#include <limits>

#include "base/Crypto.h"
#include "base/Document.h"
#include "base/Numbers.h"
#include "base/Text.h"

namespace {

namespace json = boost::json;

/// Builds the tree while the library parses.
class TreeBuilder {
  public:
    // The parser demands these four limits of its handler. At the largest size_t they set no bound
    // of their own; nesting is bounded separately, by max_depth in ReadJson.
    static constexpr size_t max_array_size = std::numeric_limits<size_t>::max();
    static constexpr size_t max_object_size = max_array_size;
    static constexpr size_t max_string_size = max_array_size;
    static constexpr size_t max_key_size = max_array_size;

    using Error = json::error_code;
    using View = json::string_view;

    bool on_document_begin(Error&) { return true; }
    bool on_document_end(Error&) { return true; }
    bool on_object_begin(Error&) { return Begin(Document::Fields()); }
    bool on_object_end(size_t, Error&) { return End(); }
    bool on_array_begin(Error&) { return Begin(Document::Array()); }
    bool on_array_end(size_t, Error&) { return End(); }

    bool on_key_part(View part, size_t, Error&) { return Collect(part); }
    // The last piece of a key. The full name waits in the innermost level until Put stores the
    // value that follows, which may be a whole container finished much later.
    bool on_key(View part, size_t, Error&) {
        Collect(part);
        m_open.back().name = std::exchange(m_text, {});
        return true;
    }
    bool on_string_part(View part, size_t, Error&) { return Collect(part); }
    bool on_string(View part, size_t, Error&) {
        Collect(part);
        return Put(std::exchange(m_text, {}));
    }

    bool on_number_part(View part, Error&) { return Collect(part); }
    // The value is already complete here, so pieces gathered by on_number_part are dropped; left
    // in m_text, they would run into the next key or string. A number such as 2147483648 changes
    // when cast to 32 bits and therefore stays Int64.
    bool on_int64(int64_t value, View, Error&) {
        m_text.clear();
        if (value == static_cast<int32_t>(value)) return Put(static_cast<int32_t>(value));
        return Put(value);
    }
    // The parser comes here only for whole numbers above the largest int64_t, so
    // 9223372036854775808 is kept as a Double.
    bool on_uint64(uint64_t value, View, Error&) {
        m_text.clear();
        return Put(static_cast<double>(value));
    }
    bool on_double(double nearly, View part, Error& error) {
        Collect(part);
        // The library may miss the nearest number by a digit; it serves for what is too small to be told from
        // 0.
        const double value = ParseDouble(std::exchange(m_text, {})).value_or(nearly);
        // A number such as 1e400 has no finite double. The error must be set before returning
        // false, as the parser expects a handler that stops it to say why.
        if (std::isfinite(value)) return Put(value);
        error = json::error::exponent_overflow;
        return false;
    }
    bool on_bool(bool value, Error&) { return Put(value); }
    bool on_null(Error&) { return Put(nullptr); }
    bool on_comment_part(View, Error&) { return true; }
    bool on_comment(View, Error&) { return true; }

    Document m_root;

  private:
    // A container that has begun but not ended. Despite its name, `parent` is the container being
    // filled, the parent of the values to come.
    struct Level {
        Document parent;
        std::string name;  ///< of the field that comes next
    };

    bool Collect(View part) {
        m_text.append(part.data(), part.size());
        return true;
    }
    bool Begin(Document parent) {
        m_open.push_back({std::move(parent), {}});
        return true;
    }
    // The level is popped before Put, so that the finished container goes into the one around it
    // and not into itself. For {"a":[1]}, the array is popped, then set as "a" in the object; the
    // object's own end finds the stack empty and makes it the root.
    bool End() {
        Document done = std::move(m_open.back().parent);
        m_open.pop_back();
        return Put(std::move(done));
    }
    bool Put(Document value) {
        if (m_open.empty()) {
            m_root = std::move(value);
        } else if (Level& level = m_open.back(); level.parent.Kind() == ValueKind::Array) {
            level.parent.Add(std::move(value));
        } else {
            // Set replaces a field that exists, so for a repeated key the last value wins at the
            // first one's place: {"a":1,"b":2,"a":3} gives a = 3, then b = 2.
            level.parent.Set(level.name, std::move(value));
        }
        return true;
    }

    std::vector<Level> m_open;
    // Pieces of the key, string or number being read. Each handler that ends such a token must
    // leave this empty for the next.
    std::string m_text;
};

// Write calls itself through WriteFields and WriteItems for nested values. Every container goes
// through Begin, then BeginItem before each item, then End; skipping one of them would upset the
// commas or the indentation. One writer serves one document, since the text is only ever appended
// to.
class TreeWriter {
  public:
    explicit TreeWriter(bool indented) : m_indented(indented) {}

    void Write(const Document& value) {
        switch (value.Kind()) {
            case ValueKind::Null:
                m_text += "null";
                break;
            case ValueKind::Bool:
                m_text += value.AsBool() ? "true" : "false";
                break;
            case ValueKind::Int32:
            case ValueKind::Int64:
                m_text += std::to_string(value.AsInt64());
                break;
            case ValueKind::Double:
                WriteNumber(value.AsDouble());
                break;
            case ValueKind::Text:
                WriteText(value.AsText());
                break;
            case ValueKind::Binary:
                WriteText(Base64Encode(value.AsBinary()));
                break;
            case ValueKind::ObjectId:
                WriteText(value.AsObjectId().Text());
                break;
            case ValueKind::Time:
                // The Z in the format is what marks the time as UTC, hence the conversion before
                // it.
                WriteText(value.AsTime().ToUtc().Format("yyyy-MM-ddTHH:mm:ss.fffZ"));
                break;
            case ValueKind::Document:
                WriteFields(value.AsFields());
                break;
            case ValueKind::Array:
                WriteItems(value.AsArray());
                break;
        }
    }

    std::string m_text;

  private:
    void WriteFields(const Document::Fields& fields) {
        Begin('{');
        for (const auto& [name, value] : fields) {
            BeginItem();
            WriteText(name);
            m_text += m_indented ? ": " : ":";
            Write(value);
        }
        End('}');
    }

    void WriteItems(const Document::Array& items) {
        Begin('[');
        for (const Document& item : items) {
            BeginItem();
            Write(item);
        }
        End(']');
    }

    void Begin(char bracket) {
        m_text += bracket;
        ++m_depth;
        m_first = true;
    }
    void BeginItem() {
        if (!m_first) m_text += ',';
        m_first = false;
        BreakLine();
    }
    // If m_first is still true, nothing was written inside, and the brackets stay together as {}
    // or []. The depth drops before the line break so that the closing bracket lines up with the
    // line that opened it. Clearing the flag then tells the enclosing container that it has an
    // item: in [[],1] this is what brings the comma before 1.
    void End(char bracket) {
        --m_depth;
        if (!m_first) BreakLine();
        m_first = false;
        m_text += bracket;
    }
    void BreakLine() {
        if (m_indented) m_text.append(1, '\n').append(m_depth * 2, ' ');
    }

    /// The shortest digits that read back as the same number, always with a point or an exponent.
    void WriteNumber(double value) {
        if (!std::isfinite(value)) {
            m_text += "null";
            return;
        }
        const double size = std::abs(value);
        // Sizes from 0.00001 up to, but not including, 1e15 are written without an exponent. So
        // 0.5 gives 0.5 and 1e20 gives 1e+20, while 3 comes out as bare digits and gets .0 below,
        // without which it would be read back as Int32.
        const bool plain = size == 0 || (size >= 1e-5 && size < 1e15);
        char digits[40];
        const auto result = std::to_chars(digits, digits + sizeof digits, value,
                                          plain ? std::chars_format::fixed : std::chars_format::scientific);
        const std::string_view text(digits, result.ptr - digits);
        m_text += text;
        if (plain && text.find('.') == std::string_view::npos) m_text += ".0";
    }

    void WriteText(std::string_view text) {
        m_text += '"';
        for (size_t position = 0; position < text.size();) {
            const char32_t character = NextCharacter(text, position);  // makes broken UTF-8 sound
            switch (character) {
                case '"':
                    m_text += "\\\"";
                    break;
                case '\\':
                    m_text += "\\\\";
                    break;
                case '\n':
                    m_text += "\\n";
                    break;
                case '\r':
                    m_text += "\\r";
                    break;
                case '\t':
                    m_text += "\\t";
                    break;
                default:
                    // JSON forbids raw control characters in strings, so those without a short
                    // escape are written by their code.
                    if (character < 0x20)
                        m_text += "\\u00" + HexText(Bytes{static_cast<uint8_t>(character)});
                    else
                        AppendCharacter(m_text, character);
            }
        }
        m_text += '"';
    }

    bool m_indented;
    bool m_first = true;
    size_t m_depth = 0;
};

}  // namespace

std::optional<Document> ReadJson(std::string_view text, bool allowComments, size_t* faultAt) {
    json::parse_options options;
    options.allow_comments = allowComments;
    options.max_depth = kMaxDocumentDepth;
    json::basic_parser<TreeBuilder> parser(options);
    json::error_code error;
    const size_t read = parser.write_some(false, text.data(), text.size(), error);
    // The parser may stop without an error once a value is complete, so text left over after it,
    // as in "{} x", shows only in the count.
    if (error || read != text.size()) {
        if (faultAt) *faultAt = read;
        return {};
    }
    // The root is a member of the parser's handler and would be copied, tree and all, without the
    // explicit move.
    return std::move(parser.handler().m_root);
}

std::string WriteJson(const Document& document, bool indented) {
    TreeWriter writer(indented);
    writer.Write(document);
    return std::move(writer.m_text);
}
