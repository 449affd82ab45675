#include "engine/RichText.h"

#include <charconv>

#include "base/Numbers.h"
#include "base/Signs.h"
#include "base/Text.h"

namespace Engine {

namespace {

// Stand for insets in the plain text. Lines break around neither of them.
constexpr std::string_view kWordJoiner = "\u2060", kPictureMark = "\uE000", kGapMark = kWordJoiner;
constexpr size_t kLongestTag = 128;

struct NamedColor {
    std::string_view name;
    Color color;
};
constexpr NamedColor kColors[] = {
    {"black", kBlack},
    {"blue", {0, 0, 1, 1}},
    {"cyan", {0, 1, 1, 1}},
    {"green", {0, 0.5f, 0, 1}},
    {"grey", {0.5f, 0.5f, 0.5f, 1}},
    {"magenta", {1, 0, 1, 1}},
    {"orange", {1, 0.65f, 0, 1}},
    {"purple", {0.5f, 0, 0.5f, 1}},
    {"red", {1, 0, 0, 1}},
    {"white", kWhite},
    {"yellow", {1, 1, 0, 1}},
};

/// "#RGB", "#RRGGBB" or "#RRGGBBAA", or a name.
std::optional<Color> ReadColor(std::string_view value) {
    for (const NamedColor& known : kColors) {
        if (EqualsIgnoreCase(known.name, value)) return known.color;
    }
    if (!value.starts_with('#')) return std::nullopt;
    std::string digits(value.substr(1));
    if (digits.size() == 3) digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
    return ParseColor(digits);
}

/// "80%", "0.25em" or points.
std::optional<TextLength> ReadLength(std::string_view value) {
    float unit = 0;
    if (value.ends_with("em")) {
        value.remove_suffix(2);
        unit = 1;
    }
    while (value.ends_with('%')) {  // some texts double it
        value.remove_suffix(1);
        unit = 0.01f;
    }
    const std::optional<float> number = ParseFloat(value);
    if (!number || !std::isfinite(*number)) return std::nullopt;
    return unit > 0 ? TextLength{*number * unit, 0} : TextLength{0, *number};
}

/// What stands between "<" and ">": a name, perhaps a value, perhaps more names with values.
struct Tag {
    std::string_view name, value, rest;
    bool closes = false;

    /// The value of one of the further names, "" when it isn't there.
    std::string_view Find(std::string_view wanted) const {
        for (std::string_view left = rest; !left.empty();) {
            const Tag next = Read(left);
            if (next.name == wanted) return next.value;
            left = next.rest;
        }
        return {};
    }

    static Tag Read(std::string_view text) {
        Tag tag;
        text = Trim(text);
        tag.closes = text.starts_with('/');
        if (tag.closes) text.remove_prefix(1);
        const size_t end = std::min(text.find_first_of("= "), text.size());
        tag.name = text.substr(0, end);
        text.remove_prefix(end);
        if (text.starts_with('=')) {
            text.remove_prefix(1);
            const bool quoted = text.starts_with('"');
            const size_t close = std::min(quoted ? text.find('"', 1) : text.find(' '), text.size());
            tag.value = quoted ? text.substr(1, close - 1) : text.substr(0, close);
            text.remove_prefix(std::min(close + (quoted ? 1 : 0), text.size()));
        }
        tag.rest = Trim(text);
        return tag;
    }
};

/// Other atlases may hold what a text's own lacks.
Sprite* FindSprite(const SpriteAtlas* atlas, std::string_view name) {
    if (!atlas || name.empty()) return nullptr;
    Sprite* sprite = atlas->Find(name);
    for (size_t i = 0; !sprite && i < atlas->m_fallbacks.size(); ++i)
        sprite = atlas->m_fallbacks[i]->Find(name);
    return sprite;
}

/// Applies a tag that holds until its closing one; false when there is no such tag or its value makes no
/// sense.
bool Apply(const Tag& tag, TextStyle& style) {
    constexpr std::pair<std::string_view, TextStyle::Flag> kFlags[] = {{"b", TextStyle::Bold},
                                                                       {"i", TextStyle::Italic},
                                                                       {"u", TextStyle::Underline},
                                                                       {"s", TextStyle::Strikethrough}};
    for (const auto& [name, flag] : kFlags) {
        if (tag.name != name) continue;
        style.flags |= flag;
        return true;
    }
    if (tag.name == "color") {
        // One that can't be read changes nothing, but has its closing tag.
        if (const std::optional<Color> color = ReadColor(tag.value)) {
            style.hasColor = true;
            style.color = *color;
        }
        return true;
    }
    if (tag.name == "alpha") {
        const std::optional<uint32_t> alpha = ParseHex(tag.value.substr(tag.value.starts_with('#')));
        if (alpha) style.alpha = static_cast<float>(std::min(*alpha, 255u)) / 255;
        return alpha.has_value();
    }
    const std::optional<TextLength> length = ReadLength(tag.value);
    if (!length) return false;
    if (tag.name == "size") {
        style.size = *length;
    } else if (tag.name == "voffset") {
        style.rise = *length;
    } else {
        return false;
    }
    return true;
}

/// How much of the beginning surely means nothing but itself.
size_t PlainLength(std::string_view text) {
    const auto isPlain = [](char c) { return static_cast<unsigned char>(c) < 0x80 && c != '<' && c != '\r'; };
    return static_cast<size_t>(std::find_if_not(text.begin(), text.end(), isPlain) - text.begin());
}

/// Makes an emoji of the digit before it. There is no picture of it.
constexpr char32_t kKeycap = 0x20E3;

class Parser {
  public:
    Parser(RichText& result, const SpriteAtlas* sprites) : m_result(result), m_sprites(sprites) {}

    void Run(std::string_view text, bool withTags) {
        m_result.plain.reserve(text.size());
        for (size_t i = 0; i < text.size();) {
            const size_t tag = withTags && text[i] == '<' ? TakeTag(text.substr(i, kLongestTag)) : 0;
            if (tag > 0) {
                i += tag;
                continue;
            }
            const size_t plain = PlainLength(text.substr(i));
            if (plain > 0) {
                m_result.plain += text.substr(i, plain);
                i += plain;
                continue;
            }
            const size_t start = i;
            const char32_t character = NextCharacter(text, i);
            if (IsPictograph(character)) {
                const size_t emoji = TakeEmoji(text.substr(start));
                i = start + std::max(emoji, i - start);
                if (emoji > 0) continue;
            }
            if (character != '\r' && character != kKeycap) AppendCharacter(m_result.plain, character);
        }
    }

  private:
    /// Answers how long the tag is; 0 when there is none.
    size_t TakeTag(std::string_view text) {
        const size_t end = text.find('>');
        if (end == std::string_view::npos || text[1] == ' ') return 0;
        const Tag tag = Tag::Read(text.substr(1, end - 1));
        const bool obeyed = tag.name == "noparse" ? SetLiteral(!tag.closes)
                            : m_literal           ? false
                            : tag.closes          ? Close(tag)
                                                  : Open(tag);
        return obeyed ? end + 1 : 0;
    }

    /// Within <noparse> only its end is a tag.
    bool SetLiteral(bool literal) {
        if (literal && m_literal) return false;
        m_literal = literal;
        return true;
    }

    bool Open(const Tag& tag) {
        if (tag.name == "br") {
            m_result.plain += '\n';
        } else if (tag.name == "sprite") {
            Sprite* sprite = FindSprite(m_sprites, tag.Find("name"));
            if (sprite) Insert({m_result.plain.size(), sprite, tag.Find("tint") == "1", {}});
        } else if (tag.name == "space") {
            const std::optional<TextLength> width = ReadLength(tag.value);
            if (!width) return false;
            Insert({m_result.plain.size(), nullptr, false, *width});
        } else {
            if (!Apply(tag, m_style)) return false;
            m_open.push_back(tag);
            NoteStyle();
        }
        return true;
    }

    bool Close(const Tag& tag) {
        constexpr std::string_view kNames[] = {"b", "i", "u", "s", "color", "alpha", "size", "voffset"};
        if (std::find(std::begin(kNames), std::end(kNames), tag.name) == std::end(kNames)) return false;
        const auto opening =
            std::find_if(m_open.rbegin(), m_open.rend(), [&](const Tag& o) { return o.name == tag.name; });
        if (opening == m_open.rend()) return true;
        m_open.erase(std::next(opening).base());
        m_style = {};
        for (const Tag& open : m_open)
            Apply(open, m_style);
        NoteStyle();
        return true;
    }

    void NoteStyle() {
        std::vector<RichText::StyleChange>& styles = m_result.styles;
        const size_t place = m_result.plain.size();
        if (!styles.empty() && styles.back().place == place) {
            styles.back().style = m_style;
        } else {
            styles.push_back({place, m_style});
        }
    }

    void Insert(RichText::Inset inset) {
        m_result.plain += inset.sprite ? kPictureMark : kGapMark;
        m_result.insets.push_back(std::move(inset));
    }

    /// Answers how much of the emoji at the beginning a sprite shows; 0 when none does.
    size_t TakeEmoji(std::string_view text) {
        constexpr char32_t kJoiner = 0x200D, kAsPicture = 0xFE0F, kFirstTone = 0x1F3FB, kLastTone = 0x1F3FF;
        std::string name;
        size_t length = 0, end = 0;
        Sprite* found = nullptr;
        NextSign(text, end);
        for (size_t i = 0; i < end;) {
            const char32_t c = NextCharacter(text, i);
            const std::string before = name;
            if (c != kAsPicture) name += (name.empty() ? "" : "-") + HexText(c);
            Sprite* sprite = c == kJoiner ? nullptr : FindSprite(m_sprites, name);
            // Either makes a picture of what would else be a letter. Where there is none of that tone, the
            // yellow one has to do.
            const bool asksForPicture =
                c == kAsPicture || (c >= kFirstTone && c <= kLastTone && !before.empty());
            if (!sprite && asksForPicture) {
                name = before;
                sprite = FindSprite(m_sprites, name + "-fe0f");
            }
            if (!sprite && !asksForPicture) continue;
            if (sprite) found = sprite;
            if (found) length = i;
        }
        if (!found) return 0;
        // Pictures are higher than letters, so they begin below the line.
        const TextStyle letters = m_style;
        m_style.rise.share -= 0.14f;
        NoteStyle();
        Insert({m_result.plain.size(), found, false, {}});
        m_style = letters;
        NoteStyle();
        return length;
    }

    static std::string HexText(char32_t c) {
        char digits[9];
        return {digits, std::to_chars(digits, digits + sizeof digits, static_cast<uint32_t>(c), 16).ptr};
    }

    RichText& m_result;
    const SpriteAtlas* m_sprites;
    std::vector<Tag> m_open;
    TextStyle m_style;
    bool m_literal = false;
};

}  // namespace

RichText RichText::Parse(std::string_view text, bool withTags, const SpriteAtlas* sprites) {
    RichText result;
    Parser(result, sprites).Run(text, withTags);
    return result;
}

std::string RichText::Escape(std::string_view text) {
    return ReplaceAll(text, "<", "<" + std::string(kWordJoiner));
}

}  // namespace Engine
