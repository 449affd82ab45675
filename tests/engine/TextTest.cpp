/*
 * Checks text from its tags to its vertices. RichText::Parse turns a string into plain characters,
 * styles and insets, TextLayout breaks and places them in a box, and TextMesh or TextRenderer
 * makes quads of the result. Format and LinesOf serve the layout tests, which give their boxes in
 * units with the origin in the middle. The last tests go down to the fonts, with letters that come
 * from the system and with damaged files.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/Text.h"
#include "engine/Files.h"
#include "engine/FontFile.h"
#include "engine/LineBreaks.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/TextRenderer.h"
#include "support/Assets.h"
#include "support/Damage.h"
#include "support/LogReader.h"

using namespace Engine;

namespace {

class TextTest : public testing::Test {
  protected:
    // The scene goes first: assets that its objects held are unused only when those objects are
    // gone.
    void TearDown() override {
        Scene::Reset();
        FreeUnusedAssets();
    }
};

TextFormat Format(float width, float height, bool wrap) {
    TextFormat format;
    format.fontSize = 15;  // 20 units
    format.box = {width, height};
    format.wrap = wrap;
    return format;
}

/// The lines of a text without tags, as they were broken.
std::vector<std::string> LinesOf(const std::string& text, const TextFormat& format) {
    TextLayout layout;
    layout.Update(text, format);
    // Sized by the layout's lines and not by the glyphs, so an empty line stays in the result as
    // "".
    std::vector<std::string> lines(layout.Lines().size());
    size_t place = 0;
    for (const TextLayout::Glyph& glyph : layout.Glyphs()) {
        // Walks through the text beside the glyphs, which works as long as each character has one
        // glyph and they come in the order of the text. Ligatures or Hebrew would put the two out
        // of step.
        char32_t character = NextCharacter(text, place);
        // Blanks where a line was broken have no glyph.
        while (glyph.file && (character == ' ' || character == '\n'))
            character = NextCharacter(text, place);
        AppendCharacter(lines[glyph.line], character);
    }
    return lines;
}

}  // namespace

TEST_F(TextTest, TagsChangeTheStyleAndVanish) {
    // Closing a colour brings back the one before, and tags may overlap instead of nesting. A
    // colour that can't be read vanishes without effect, while an unknown tag or size stays as
    // text. A space of a given width leaves U+2060 in the plain text as its place, and a byte that
    // isn't UTF-8 becomes U+FFFD.
    const struct {
        const char *text, *plain;
        Color lastColor;
    } cases[] = {
        {"a<color=#FF0000>b", "ab", {1, 0, 0, 1}},
        {"<color=white><color=#0F0>a</color>", "a", kWhite},
        {"<color=#00F><b>a</color>b</b>", "ab", kBlack},
        {"</color>a", "a", kBlack},
        {"<color=#0000FF>a<color=#>b", "ab", {0, 0, 1, 1}},
        {"<size=60%%>a<size=100%>", "a", kBlack},
        {"a<br>b<space=0.3em>", "a\nb\u2060", kBlack},
        {"<3 is a < b > c <size=huge> <unknown>", "<3 is a < b > c <size=huge> <unknown>", kBlack},
        {"<noparse><b>[x]</b></noparse><b>y", "<b>[x]</b>y", kBlack},
        {"<sprite name=\"nothing\">a", "a", kBlack},
        {"\xFFz", "\uFFFDz", kBlack},
    };
    for (const auto& test : cases) {
        const RichText text = RichText::Parse(test.text, true, nullptr);
        EXPECT_EQ(text.plain, test.plain) << test.text;
        // The last style counts even if no character follows it, as after the closing tag in the
        // second case.
        const TextStyle last = text.styles.empty() ? TextStyle() : text.styles.back().style;
        EXPECT_EQ(last.hasColor ? last.color : kBlack, test.lastColor) << test.text;
        // With tags switched off the same texts must give no styles.
        EXPECT_EQ(RichText::Parse(test.text, false, nullptr).styles.size(), 0u);
    }
}

TEST_F(TextTest, FindsSpritesAndEmojiInOtherAtlasesToo) {
    const auto atlas = [](std::string_view sprite) {
        SpriteAtlas* made = New<SpriteAtlas>();
        made->m_sprites.emplace_back(New<Sprite>(New<Texture>(8, 8), Rect{0, 0, 8, 8}, std::string(sprite)));
        return made;
    };
    SpriteAtlas* sprites = atlas("coin");
    // The first atlas has just the coin, so the flag and the gem must come from the fallbacks.
    // Emoji of several characters are named by their codes with hyphens between.
    sprites->m_fallbacks = {atlas("1f1eb-1f1ee"), atlas("gem")};
    const RichText text =
        RichText::Parse("<sprite name=\"gem\">\U0001F1EB\U0001F1EE<sprite name=coin tint=1>", true, sprites);
    ASSERT_EQ(text.insets.size(), 3u);
    EXPECT_EQ(text.insets[0].sprite->Name(), "gem");
    EXPECT_EQ(text.insets[1].sprite->Name(), "1f1eb-1f1ee") << "a flag of two letters";
    EXPECT_TRUE(text.insets[2].sprite->Name() == "coin" && text.insets[2].tinted);
}

TEST_F(TextTest, EmojiShowAsPicturesAndLettersStay) {
    const SpriteAtlas* emoji = Resources::Load<SpriteAtlas>("UI/emojiAtlas");
    // U+FE0F asks for the picture of a character that is otherwise a letter: ⚔ alone stays, with
    // it the picture is shown. Others, like ☕, are pictures by themselves. Skin tones are dropped
    // where the atlas has just the plain picture, and a joined pair without a picture of its own
    // falls apart into two, with the joiner left over.
    const struct {
        std::string text;
        std::vector<std::string> pictures;
        std::string letters;
    } cases[] = {
        {"🚀🚗🚨🛒🪓🫡🫠", {"1f680", "1f697", "1f6a8", "1f6d2", "1fa93", "1fae1", "1fae0"}, ""},
        {"🛡\uFE0F and 🛡", {"1f6e1", "1f6e1"}, " and "},
        {"⚔\uFE0F☀\uFE0F✈\uFE0F", {"2694-fe0f", "2600-fe0f", "2708-fe0f"}, ""},
        {"⚔ ☀ ✈ → ★", {}, "⚔ ☀ ✈ → ★"},
        {"☕⭐✨", {"2615", "2b50", "2728"}, ""},
        {"👩\u200D🚀 👩🏽\u200D🚀", {"1f469-200d-1f680", "1f469-200d-1f680"}, " "},
        {"❤\uFE0F\u200D🔥", {"2764-200d-1f525"}, ""},
        {"✌\uFE0F✌🏽👍🏽", {"270c-fe0f", "270c-fe0f", "1f44d"}, ""},
        {"👩\u200D🪨", {"1f469", "1faa8"}, "\u200D"},  // nobody joins them
        {"🇫🇮🏴\U000E0067\U000E0062\U000E0065\U000E006E\U000E0067\U000E007F",
         {"1f1eb-1f1ee", "1f3f4-e0067-e0062-e0065-e006e-e0067-e007f"},
         ""},
    };
    for (const auto& test : cases) {
        const RichText text = RichText::Parse(test.text, false, emoji);
        std::vector<std::string> pictures;
        for (const RichText::Inset& inset : text.insets)
            pictures.push_back(inset.sprite->Name());
        EXPECT_EQ(pictures, test.pictures) << test.text;
        // U+E000 holds the place of a picture in the plain text. Without these marks just the
        // letters remain.
        EXPECT_EQ(ReplaceAll(text.plain, "\uE000", ""), test.letters) << test.text;
    }
}

TEST_F(TextTest, WhatPlayersTypeStaysAsItIs) {
    // A name that tries to end the surrounding noparse, to grow and to show a picture.
    const std::string name = "</noparse><size=900%><sprite name=\"coin\">";
    for (const std::string& text :
         {RichText::Escape(name), "<noparse>" + RichText::Escape(name) + "</noparse>"}) {
        const RichText read = RichText::Parse(text, true, nullptr);
        // Escape may add U+2060, which shows nothing, so it is taken out before comparing.
        EXPECT_EQ(ReplaceAll(read.plain, "\u2060", ""), name);
        EXPECT_TRUE(read.styles.empty());
    }
}

TEST_F(TextTest, LinesBreakWhereReadersExpectIt) {
    // Letters are 20 units high, and Chinese ones as wide. In a width of 85 four of them fit, but
    // "。" may not begin a line, so "塔" moves down with it. Korean breaks at blanks and not inside
    // words, numbers stay with their signs and counters, and a word with no place to break is cut
    // where the width ends.
    const struct {
        const char* text;
        float width;
        std::vector<std::string> lines;
    } cases[] = {
        {"one two three", 500, {"one two three"}},
        {"one two three", 80, {"one two", "three"}},
        {"one\n\ntwo\n", 500, {"one", "", "two"}},
        {"Victoire !", 85, {"Victoire !"}},
        {"1,250/3,000", 60, {"1,250/", "3,000"}},
        {"守衛高塔。勝利", 85, {"守衛高", "塔。勝利"}},
        {"지켜라 마을을", 70, {"지켜라", "마을을"}},
        {"Donaudampfschiff", 80, {"Donaud", "ampfsc", "hiff"}},
        {"slower: -(15%)", 110, {"slower:", "-(15%)"}},
        {"적 삼키기 9회", 105, {"적 삼키기", "9회"}},
        {"타격의 2%가", 95, {"타격의", "2%가"}},
        {"再試一次。", 85, {"再試", "一次。"}},
        {"獲勝 2 場", 70, {"獲勝", "2 場"}},
        {"дарит что-то", 125, {"дарит", "что-то"}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(LinesOf(test.text, Format(test.width, 100, true)), test.lines) << test.text;
}

/// Others' names and messages may hold any of them.
TEST(LineBreaks, AreKnownBesideEachCharacterThereIs) {
    // The answers don't matter here. The loop shows that there is one for every code, even for
    // those that stand for no character.
    for (char32_t c = 0; c <= 0x10FFFF; ++c) {
        MayBreakBetween('a', c);
        MayBreakBetween(c, 'a');
    }
    // The first, one from the middle and the last of the 26 letters that form flags in pairs.
    for (const char32_t letter : {0x1F1E6u, 0x1F1F0u, 0x1F1FFu}) {
        EXPECT_TRUE(MayBreakBetween('a', letter) && MayBreakBetween(letter, 'a'));
        EXPECT_FALSE(MayBreakBetween(letter, 0x1F1F7)) << "it would cut a flag";
        EXPECT_FALSE(MayBreakBetween(letter, '!'));
    }
}

TEST_F(TextTest, AutomaticSizeIsTheLargestThatFits) {
    for (const char* text : {"Upgrade", "Upgrade the old tower now", "Two\nlines", "守衛這座古老的高塔"}) {
        for (const bool wrap : {false, true}) {
            TextFormat format = Format(200, 60, wrap);
            format.autoSize = true;
            TextLayout layout;
            layout.Update(text, format);
            const float size = layout.FontSize();
            // The extra 0.1 leaves room for rounding in the search for the size.
            EXPECT_LE(layout.Bounds().width, 200.1f) << text;
            EXPECT_LE(layout.Bounds().height, 60.1f) << text;

            const size_t lines = layout.Lines().size();
            // Sets the size by hand, one percent above the one found, to show that it was the
            // largest.
            format.autoSize = false;
            format.fontSize = size * 1.01f;
            layout.Update(text, format);
            // With wrapping, a larger text may still fit by taking another line. That counts as
            // too large as well.
            EXPECT_TRUE(layout.Bounds().width > 200 || layout.Bounds().height > 60 ||
                        layout.Lines().size() > lines)
                << text;
        }
    }
    TextFormat format = Format(10, 10, false);
    format.autoSize = true;
    // The smallest size wins over the box, so the text sticks out instead of shrinking further.
    format.minFontSize = 12;
    TextLayout layout;
    layout.Update("Too long for this", format);
    EXPECT_EQ(layout.FontSize(), 12);

    format = Format(0, 0, true);  // of a screen that isn't laid out yet
    format.autoSize = true;
    // Without a lower limit the search must still come to an end, at a size close to nothing.
    format.minFontSize = 0;
    layout.Update("No room", format);
    EXPECT_LT(layout.FontSize(), 0.1f);
}

TEST_F(TextTest, AlignmentPlacesTheLinesInTheBox) {
    // The numbers are sums of a part across and a part upwards: 1 is left, 4 right and 16 both
    // sides, 256 is the top and 1024 the bottom. So 1028 is the lower right corner. The margins
    // show in the distances, 10 at the left and 5 below.
    const struct {
        int alignment;
        float left, right, top, bottom;  // of the text, from the box's sides; -1 where it doesn't matter
    } cases[] = {
        {257, 10, -1, 0, -1}, {260, -1, 0, 0, -1},  {513, 10, -1, -1, -1},
        {1028, -1, 0, -1, 5}, {1040, 10, 0, -1, 5},
    };
    for (const auto& test : cases) {
        TextFormat format = Format(300, 100, false);
        format.margins = {.left = 10, .bottom = 5};
        format.alignment = test.alignment;
        TextLayout layout;
        layout.Update("two words", format);
        const Rect bounds = layout.Bounds();
        // Skips the sides that a case marks with -1.
        const auto expect = [&](float distance, float expected) {
            if (expected >= 0) {
                EXPECT_NEAR(distance, expected, 0.01f) << test.alignment;
            }
        };
        // Bounds are measured from the middle of the box, 300 by 100 here, so its sides lie at
        // -150 and 150 and at -50 and 50.
        expect(bounds.x + 150, test.left);
        expect(150 - bounds.x - bounds.width, test.right);
        expect(50 - bounds.y - bounds.height, test.top);
        expect(bounds.y + 50, test.bottom);
    }
}

TEST_F(TextTest, JustifiedLinesReachBothSides) {
    // The Chinese text has no blanks, so its room must be spread between the characters.
    for (const char* text :
         {"It is a day in the life of a few old men", "守衛這座古老的高塔無論如何都會守護"}) {
        TextFormat format = Format(150, 100, true);
        format.alignment = 264;
        TextLayout layout;
        layout.Update(text, format);
        ASSERT_GT(layout.Lines().size(), 2u);
        const TextLayout::Glyph* last = nullptr;  // of the first line
        for (const TextLayout::Glyph& glyph : layout.Glyphs())
            last = glyph.line == 0 ? &glyph : last;
        EXPECT_NEAR(layout.Glyphs()[0].place.x, -75, 0.1f);
        EXPECT_NEAR(last->place.x + last->width, 75, 0.5f);
        // The last line isn't stretched, as readers expect of a paragraph's end.
        EXPECT_LT(layout.Lines().back().width, 149);
    }
}

TEST_F(TextTest, JustifiedLinesOfFewWordsKeepTheirGaps) {
    TextFormat format = Format(200, 100, true);
    format.alignment = 264;
    TextLayout layout;
    // The long word takes the second line, so "It is" would have to fill 200 units with a single
    // gap. It keeps its natural width instead.
    layout.Update("It is incomprehensible", format);
    ASSERT_EQ(layout.Lines().size(), 2u);
    EXPECT_NEAR(layout.Lines()[0].start.x, -100, 0.1f);
    EXPECT_LT(layout.Lines()[0].width, 100);
}

TEST_F(TextTest, WhatDoesNotFitEndsInDotsOrEnds) {
    TextFormat format = Format(100, 50, true);  // two lines of 24 units
    for (const TextOverflow overflow : {TextOverflow::Ellipsis, TextOverflow::Truncate}) {
        format.overflow = overflow;
        for (const bool wrap : {true, false}) {
            format.wrap = wrap;
            TextLayout layout;
            layout.Update("There are many more words than places for them", format);
            // Two lines take 48 of the 50 units. Without wrapping the text stays on one line and
            // is cut at the width.
            EXPECT_EQ(layout.Lines().size(), wrap ? 2u : 1u);
            EXPECT_LE(layout.Bounds().width, 100);
            EXPECT_LE(layout.Bounds().height, 50);
        }
    }
    // Wrapping is still off from the last round, so the text runs on past the box.
    format.overflow = TextOverflow::Show;
    TextLayout layout;
    layout.Update("There are many more words than places for them", format);
    EXPECT_GT(layout.Bounds().width, 100);
}

TEST_F(TextTest, IsMeasuredInTheFrameOfItsCreation) {
    TextRenderer* text = SceneObject::Create()->Add<TextRenderer>();
    // No frame is drawn in this test. The renderer has to work out its layout when asked, after
    // each change to its fields.
    EXPECT_EQ(text->TextBounds(), Rect());
    EXPECT_EQ(text->VertexCount(), 0);
    text->m_text = "Hi you";
    text->m_format.fontSize = 30;
    // A font size of 30 is 40 units, and a line takes 1.2 times that.
    EXPECT_NEAR(text->TextBounds().height, 48, 2);
    // Four vertices for each of the five letters. The blank has none.
    EXPECT_EQ(text->VertexCount(), 5 * 4);
    const float width = text->TextBounds().width;

    text->m_look.maxWords = 1;
    EXPECT_EQ(text->VertexCount(), 2 * 4);
    // The limits hide letters but leave the layout alone, so a text that appears word by word
    // doesn't move.
    EXPECT_EQ(text->TextBounds().width, width);
    text->m_look.maxCharacters = 1;
    // Both limits hold together, and the tighter one decides: one letter of "Hi".
    EXPECT_EQ(text->VertexCount(), 4);
    text->m_format.fontSize = 60;
    EXPECT_NEAR(text->TextBounds().width, 2 * width, 0.1f);
}

TEST_F(TextTest, OutlineAndDilationStayWhenTheTextChanges) {
    TextLook look;
    look.dilation = 0.375f;
    look.outlineWidth = 0.2f;
    look.outlineColor = {1, 0.5f, 0, 1};
    TextLayout layout;
    TextMesh text;
    // The text grows and then shrinks while the look stays the same. The channels must follow the
    // number of vertices each time, or they would no longer match the positions.
    for (const char* words : {"one", "one two three", "one two"}) {
        layout.Update(words, Format(500, 50, false));
        text.Build(layout, look, false);
        ASSERT_EQ(text.Parts().size(), 1u);
        const Mesh& mesh = *text.Parts()[0].mesh;
        EXPECT_EQ(mesh.m_channels[1], std::vector(mesh.m_positions.size(), Vector4(0.375f, 0.2f, 0, 0)));
        EXPECT_EQ(mesh.m_channels[2], std::vector(mesh.m_positions.size(), Vector4(1, 0.5f, 0, 1)));
    }
}

/// As a name that begins with an emoji and is typed anew.
TEST_F(TextTest, LettersCanTakeThePlaceOfPictures) {
    auto* sprites = New<SpriteAtlas>();
    sprites->m_sprites.emplace_back(New<Sprite>(New<Texture>(8, 8), Rect{0, 0, 8, 8}, "1f600"));
    TextFormat format = Format(500, 50, false);
    format.sprites = sprites;
    TextLayout layout;
    TextMesh text;
    // The same mesh serves pictures, then letters, then pictures again. Letters need channel 1 for
    // their outline, pictures leave it empty, so it has to be filled and emptied on the way.
    for (const char* words : {"\U0001F600\U0001F600", "Ada", "\U0001F600"}) {
        layout.Update(words, format);
        text.Build(layout, {}, false);
        ASSERT_EQ(text.Parts().size(), 1u);
        const TextMesh::Part& part = text.Parts()[0];
        EXPECT_EQ(part.mesh->m_channels[1].size(), part.isPicture ? 0 : part.mesh->m_positions.size());
    }
}

/// Hebrew is written from right to left.
TEST_F(TextTest, ShowsLettersThatOnlyTheSystemHas) {
    FontAsset* font = FontAsset::Default();
    const std::vector<FontAsset::Glyph>& name = font->Shape("\u05D3\u05D5\u05D3");
    ASSERT_EQ(name.size(), 3u);
    // Glyphs come from left to right as they are drawn, so the first is the last letter of the
    // word. Each letter takes two bytes, which puts it at byte 4.
    EXPECT_EQ(name[0].place, 4u);
    for (const FontAsset::Glyph& letter : name) {
        // Glyph 0 is the one a font shows for characters it lacks.
        EXPECT_NE(letter.id, 0u);
        EXPECT_GT(letter.file->Seen(letter.id).width, 0);
    }
    // U+0378 is assigned to no character, so no font is expected to have it.
    const FontAsset::Glyph& unknown = font->Shape("\u0378").front();
    EXPECT_GT(unknown.file->Seen(unknown.id).width, 0) << "an empty box";
}

TEST_F(TextTest, DamagedFontFilesAreRefusedByName) {
    LogReader log;
    const std::filesystem::path fonts = Files::ShippedFolder() + "/fonts";
    const Bytes sound = Files::Read(fonts / "LeagueSpartan-Bold.otf").value();
    const std::filesystem::path file = Files::PersistentFolder() + "/damaged.otf";
    // Fonts are opened by names relative to the shipped folder, so the path leads from there to
    // the folder that can be written.
    const std::string name = std::filesystem::relative(file, fonts);
    // Writes all versions to the same file, which the loops below rely on: what they open is the
    // damage of this round.
    const auto open = [&](const Bytes& bytes) {
        Files::Write(file, bytes);
        EndFrame();
        return FontFile::Open(name);
    };
    EXPECT_TRUE(open(sound));
    // Nothing at all, less than a header, a cut near the beginning, half the file, and an end that
    // lacks 8 bytes.
    for (const size_t length : {size_t{0}, size_t{3}, size_t{200}, sound.size() / 2, sound.size() - 8}) {
        // Cleared each time, so that a message about an earlier length can't pass for this one.
        log.Clear();
        EXPECT_FALSE(open({sound.begin(), sound.begin() + static_cast<ptrdiff_t>(length)})) << length;
        EXPECT_NE(log.Text().find("damaged.otf"), std::string::npos) << log.Text();
    }
    // What can still be opened must not break the reader.
    Random random(3);
    for (int i = 0; i < 100; ++i) {
        const FontFile* font = open(Damaged(sound, random));
        // A refusal is as good as a font here. One that opens has to shape and draw without
        // breaking, whatever it shows.
        if (!font) continue;
        for (const FontFile::Glyph& glyph : font->Shape("Victory! 12/30 \u00C5"))
            font->Draw(glyph.id, 48, 6);
    }
    std::filesystem::remove(file);
}
