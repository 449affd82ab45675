#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdio>
#include <map>

#include "base/Document.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Files.h"
#include "engine/Texture.h"

using namespace Engine;

static constexpr const char* kUsage =
    "varnhold-atlas standins NAMES SHEET LIST DRAWING...   draws a stand-in for each name without a sprite\n"
    "varnhold-atlas pack NAMES ATLAS FOLDER DRAWING...     packs the named sprites of sheets, or \"all\", "
    "into\n"
    "                                                      ATLAS.png and ATLAS.json; FOLDER has the sheets'\n"
    "                                                      pictures\n"
    "varnhold-atlas cut PICTURE DRAWING FOLDER             writes each sprite of a sheet to "
    "FOLDER/NAME/NAME.png\n";

/// A sprite is an <svg id="name" x="0" y="0" width="96" height="96" ...> within a sheet's drawing.
struct DrawnSprite {
    std::string name;
    int x, y, width, height;
};

static std::string Attribute(std::string_view tag, const std::string& name) {
    const size_t begin = tag.find(" " + name + "=\"");
    if (begin == std::string_view::npos) return {};
    const size_t value = begin + name.size() + 3;
    return std::string(tag.substr(value, tag.find('"', value) - value));
}

static std::vector<DrawnSprite> SpritesOf(const std::string& path) {
    const Bytes drawing = Files::Read(path).value_or(Bytes());
    const std::string_view text = AsText(drawing);
    std::vector<DrawnSprite> sprites;
    for (size_t tag = text.find("<svg "); tag != std::string_view::npos; tag = text.find("<svg ", tag + 1)) {
        const std::string_view attributes = text.substr(tag, text.find('>', tag) - tag);
        const auto number = [&](const char* name) {
            return static_cast<int>(ParseDouble(Attribute(attributes, name)).value_or(0));
        };
        const std::string name = Attribute(attributes, "id");
        if (!name.empty())
            sprites.push_back({name, number("x"), number("y"), number("width"), number("height")});
    }
    return sprites;
}

/// The lines of a list, without comments.
static std::vector<std::string> ReadNames(const std::string& path) {
    std::vector<std::string> names = Split(AsText(Files::Read(path).value_or(Bytes())), '\n');
    std::erase_if(names, [](const std::string& name) { return name.empty() || name.starts_with('#'); });
    return names;
}

static std::string StandIn(const std::string& name, int x, int y) {
    constexpr int kSize = 96, kLine = 14;
    std::string text;
    int baseline = 20;
    for (const std::string& word : Split(name, '_')) {
        text += "<text x=\"48\" y=\"" + IntText(baseline) + "\">" + word + "</text>";
        baseline += kLine;
    }
    return "<svg id=\"" + name + "\" x=\"" + IntText(x) + "\" y=\"" + IntText(y) + "\" width=\"" +
           IntText(kSize) + "\" height=\"" + IntText(kSize) +
           "\"><rect x=\"2\" y=\"2\" width=\"92\" height=\"92\" rx=\"8\" fill=\"#ece3c5\" stroke=\"#38211a\" "
           "stroke-width=\"3\"/>" +
           text + "</svg>\n";
}

static bool DrawStandIns(const std::string& namesPath, const std::string& sheet, const std::string& list,
                         const std::vector<std::string>& drawings) {
    std::map<std::string, bool> drawn;
    for (const std::string& path : drawings) {
        for (const DrawnSprite& sprite : SpritesOf(path))
            drawn[sprite.name] = true;
    }
    std::string missing, sprites;
    int count = 0;
    for (const std::string& name : ReadNames(namesPath)) {
        if (drawn[name]) continue;
        sprites += StandIn(name, count % 16 * 100, count / 16 * 100);
        missing += name + "\n";
        ++count;
    }
    if (count > 0)
        std::printf("%d pictures of the interface have no drawing yet; %s names them\n", count, list.c_str());
    return Files::Write(list, missing) &&
           Files::Write(sheet,
                        "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"1600\" height=\"" +
                            IntText((count / 16 + 1) * 100) +
                            "\" font-family=\"League Spartan\" font-size=\"12\" text-anchor=\"middle\" "
                            "fill=\"#38211a\">\n" +
                            sprites + "</svg>\n");
}

/// Repeats its outermost pixels around a picture, so that it doesn't fade towards its edges when it is drawn
/// smaller or stretched.
static std::vector<Color32> WithBorder(const Texture& sheet, const DrawnSprite& sprite, int border) {
    const int width = sprite.width + 2 * border, height = sprite.height + 2 * border;
    const std::vector<Color32> pixels =
        sheet.Pixels(sprite.x, sheet.Height() - sprite.y - sprite.height, sprite.width, sprite.height);
    std::vector<Color32> result;
    for (int y = 0; y < height; ++y) {
        const int row = std::clamp(y - border, 0, sprite.height - 1) * sprite.width;
        for (int x = 0; x < width; ++x)
            result.push_back(pixels[static_cast<size_t>(row + std::clamp(x - border, 0, sprite.width - 1))]);
    }
    return result;
}

static bool Pack(const std::string& names, const std::string& target, const std::string& folder,
                 const std::vector<std::string>& drawings) {
    // Sprites begin on a multiple of this, so that the texture's smaller versions don't mix neighbours.
    constexpr int kBorder = 4, kLargest = 4096;
    struct Placed {
        DrawnSprite sprite;
        const Texture* sheet;
        int x = 0, y = 0;
    };
    std::vector<Ref<Texture>> sheets;
    std::vector<Placed> all;
    std::map<std::string, std::string> owners;
    const std::vector<std::string> wanted = names == "all" ? std::vector<std::string>() : ReadNames(names);
    for (const std::string& path : drawings) {
        const std::string_view file = Files::NameOf(path);
        const std::string picture = folder + "/" + std::string(file.substr(0, file.rfind('.'))) + ".png";
        const std::optional<Bytes> bytes = Files::Read(picture);
        sheets.push_back(bytes ? Texture::FromPicture(*bytes, picture) : nullptr);
        if (!sheets.back()) return false;
        for (const DrawnSprite& sprite : SpritesOf(path)) {
            const std::string& owner = owners.emplace(sprite.name, path).first->second;
            if (sprite.width <= 0 || sprite.height <= 0 || owner != path) {
                std::fprintf(stderr, "%s: \"%s\" has no size, or stands in %s too\n", path.c_str(),
                             sprite.name.c_str(), owner.c_str());
                return false;
            }
            if (names == "all" || std::ranges::count(wanted, sprite.name) > 0)
                all.push_back({sprite, sheets.back()});
        }
    }
    if (names != "all" && all.size() != wanted.size()) {
        std::fprintf(stderr, "%s names pictures that no sheet draws\n", names.c_str());
        return false;
    }

    std::ranges::stable_sort(all, [](const Placed& a, const Placed& b) {
        return a.sprite.height != b.sprite.height ? a.sprite.height > b.sprite.height
                                                  : a.sprite.width > b.sprite.width;
    });
    const auto room = [](int size) { return (size + 2 * kBorder + kBorder - 1) / kBorder * kBorder; };
    int64_t area = 0;
    int widest = 0;
    for (const Placed& placed : all) {
        area += int64_t{room(placed.sprite.width)} * room(placed.sprite.height);
        widest = std::max(widest, room(placed.sprite.width));
    }
    const int side = std::max(widest, static_cast<int>(std::sqrt(static_cast<double>(area))));
    const int width = std::min(kLargest, static_cast<int>(std::bit_ceil(static_cast<uint32_t>(side))));
    int x = 0, y = 0, row = 0;
    for (Placed& placed : all) {
        if (x + room(placed.sprite.width) > width) {
            x = 0;
            y += row;
            row = 0;
        }
        placed.x = x;
        placed.y = y;
        x += room(placed.sprite.width);
        row = std::max(row, room(placed.sprite.height));
    }
    const int height = y + row;
    if (height > kLargest) {
        std::fprintf(stderr, "The interface's pictures don't fit into %d x %d\n", kLargest, kLargest);
        return false;
    }

    const Ref<Texture> atlas = New<Texture>(width, height);
    Document::Array frames;
    for (const Placed& placed : all) {
        const DrawnSprite& sprite = placed.sprite;
        atlas->SetPixels(placed.x, height - placed.y - sprite.height - 2 * kBorder,
                         sprite.width + 2 * kBorder, sprite.height + 2 * kBorder,
                         WithBorder(*placed.sheet, sprite, kBorder));
        frames.push_back({{"filename", sprite.name + ".png"},
                          {"frame",
                           {{"x", placed.x + kBorder},
                            {"y", placed.y + kBorder},
                            {"w", sprite.width},
                            {"h", sprite.height}}},
                          {"rotated", false},
                          {"trimmed", false}});
    }
    return Files::Write(target + ".json", WriteJson({{"frames", frames}})) &&
           Files::Write(target + ".png", atlas->ToPng());
}

static bool Cut(const std::string& picture, const std::string& drawing, const std::string& folder) {
    const std::optional<Bytes> bytes = Files::Read(picture);
    const Ref<Texture> sheet = bytes ? Texture::FromPicture(*bytes, picture) : nullptr;
    if (!sheet) return false;
    for (const DrawnSprite& sprite : SpritesOf(drawing)) {
        const Ref<Texture> cut = New<Texture>(sprite.width, sprite.height);
        cut->SetPixels(0, 0, sprite.width, sprite.height, WithBorder(*sheet, sprite, 0));
        if (!Files::Write(folder + "/" + sprite.name + "/" + sprite.name + ".png", cut->ToPng()))
            return false;
    }
    return true;
}

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (words.size() >= 5 && words[0] == "standins")
        return DrawStandIns(words[1], words[2], words[3], {words.begin() + 4, words.end()}) ? 0 : 1;
    if (words.size() >= 5 && words[0] == "pack")
        return Pack(words[1], words[2], words[3], {words.begin() + 4, words.end()}) ? 0 : 1;
    if (words.size() == 4 && words[0] == "cut") return Cut(words[1], words[2], words[3]) ? 0 : 1;
    std::fputs(kUsage, stderr);
    return 2;
}
