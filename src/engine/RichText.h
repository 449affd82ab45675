#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "engine/Sprite.h"

namespace Engine {

/// A length in texts: a share of the font size, or points.
struct TextLength {
    float share = 0, points = 0;
    bool operator==(const TextLength&) const = default;
    /// In points.
    float At(float fontSize) const { return share * fontSize + points; }
};

/// How a part of a text differs from the rest.
struct TextStyle {
    enum Flag : uint8_t { Bold = 1, Italic = 2, Underline = 4, Strikethrough = 8 };

    TextLength size{1, 0};
    TextLength rise;  ///< above the baseline, of the part's own size
    bool hasColor = false;
    Color color = kWhite;
    float alpha = 1;
    uint8_t flags = 0;
    bool operator==(const TextStyle&) const = default;
};

/// A text without its tags, and what they said:
///
///     <color=#RRGGBB> (also with alpha, or a colour's name)   <alpha=#80>
///     <size=80%> or <size=24> in points                       <voffset=0.1em> or in points
///     <b> <i> <u> <s>                                         each ends with its "</...>"
///     <sprite name="..."> (tint=1 takes the text's colour)    <space=0.3em> or in points
///     <br>                                                    <noparse> shows tags as they stand
///
/// What is no tag stands as it is. A closing tag without an opening one does nothing.
struct RichText {
    /// From here on the style holds.
    struct StyleChange {
        size_t place;
        TextStyle style;
    };
    /// A picture or gap among the letters. In the plain text a character of no meaning stands for it.
    struct Inset {
        size_t place;
        Ref<Sprite> sprite;  ///< none for gaps
        bool tinted = false;
        TextLength width;  ///< of gaps
    };
    std::string plain;
    std::vector<StyleChange> styles;
    std::vector<Inset> insets;

    /// Emoji among the sprites, named by their codes in hexadecimal ("1f1eb-1f1ee"), also show without tags.
    /// One whose name ends in "-fe0f" shows only where the text asks for a picture.
    static RichText Parse(std::string_view text, bool withTags, const SpriteAtlas* sprites);

    /// The text in a form that shows as it stands wherever it is put, also within <noparse>: for what players
    /// type.
    static std::string Escape(std::string_view text);
};

}  // namespace Engine
