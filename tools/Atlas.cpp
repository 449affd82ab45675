#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdio>
#include <map>
#include <optional>
#include <thread>

#include "Emoji.h"
#include "base/Document.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/DevicePixels.h"
#include "engine/Files.h"
#include "engine/Texture.h"

using namespace Engine;

static constexpr const char* kUsage =
    "varnhold-atlas draw PROGRAM SHEET PALETTE FOLDER\n"
    "                                                draws each sprite of a sheet, with varnhold-draw\n"
    "varnhold-atlas standins NAMES TARGET SHEET...   makes a sheet with a stand-in for each name that has "
    "no\n"
    "                                                sprite, and writes those names beside it\n"
    "varnhold-atlas pack NAMES ATLAS FOLDER SHEET... packs the named sprites, or \"all\", into ATLAS.png\n"
    "                                                and ATLAS.json, and as the device takes them\n"
    "varnhold-atlas emoji FONT ATLAS                 does so with the emoji of a font\n"
    "The sprite \"name\" is FOLDER/name/name.png, and \"bundle.name\" is FOLDER/bundle/name.png.\n";

/// An <svg id="name" x="0" y="0" width="96" height="96" ...> within a sheet.
struct DrawnSprite {
    std::string name;
    int x, y, width, height;
    std::string drawing;

    std::string Picture(const std::string& folder) const {
        const size_t dot = name.find('.');
        return folder + "/" + name.substr(0, dot) + "/" + name.substr(dot + 1) + ".png";
    }
    bool IsPartOfBundle() const { return name.find('.') != std::string::npos; }
};

static std::string Attribute(std::string_view tag, const std::string& name) {
    const size_t begin = tag.find(" " + name + "=\"");
    if (begin == std::string_view::npos) return {};
    const size_t value = begin + name.size() + 3;
    return std::string(tag.substr(value, tag.find('"', value) - value));
}

/// Behind the end of the drawing that begins there. It may hold others.
static size_t EndOfDrawing(std::string_view text, size_t begin) {
    constexpr std::string_view kBegin = "<svg", kEnd = "</svg>";
    size_t end = text.find(kEnd, begin);
    for (size_t inner = text.find(kBegin, begin + 1); inner < end; inner = text.find(kBegin, inner + 1))
        end = text.find(kEnd, end + 1);
    return end == std::string_view::npos ? end : end + kEnd.size();
}

/// `shared`, if given, receives the sheet's definitions.
static std::vector<DrawnSprite> SpritesOf(const std::string& sheet, std::string* shared = nullptr) {
    const Bytes bytes = Files::Read(sheet).value_or(Bytes());
    const std::string_view text = AsText(bytes);
    if (const size_t definitions = text.find("<defs>"); shared && definitions != std::string_view::npos)
        *shared = text.substr(definitions, text.find("</defs>") + 7 - definitions);

    constexpr std::string_view kBegin = "<svg id=";
    std::vector<DrawnSprite> sprites;
    for (size_t at = text.find(kBegin); at != std::string_view::npos; at = text.find(kBegin, at + 1)) {
        const std::string_view drawing = text.substr(at, EndOfDrawing(text, at) - at);
        const std::string_view tag = drawing.substr(0, drawing.find('>'));
        const auto number = [&](const char* name) {
            return static_cast<int>(ParseDouble(Attribute(tag, name)).value_or(0));
        };
        sprites.push_back({Attribute(tag, "id"), number("x"), number("y"), number("width"), number("height"),
                           std::string(drawing)});
    }
    return sprites;
}

/// Runs `varnhold-draw` for some drawings at a time, since it takes longer to start than to draw most of
/// them.
class Painters {
  public:
    explicit Painters(std::string program) : m_program(std::move(program)) {}

    /// As the name of the drawing, with ".png" in place of ".svg".
    bool Draw(const std::string& drawing) {
        constexpr size_t kAtOnce = 16;
        m_waiting.insert(m_waiting.end(), {drawing, "1", drawing.substr(0, drawing.rfind('.')) + ".png"});
        return m_waiting.size() < 3 * kAtOnce || Start();
    }
    bool Finish() {
        bool success = m_waiting.empty() || Start();
        while (m_running > 0)
            success &= WaitForOne();
        return success;
    }

  private:
    bool Start() {
        std::vector<char*> words{m_program.data()};
        for (std::string& word : m_waiting)
            words.push_back(word.data());
        words.push_back(nullptr);
        pid_t process = 0;
        if (m_running == m_most && !WaitForOne()) return false;
        if (posix_spawn(&process, words[0], nullptr, nullptr, words.data(), environ) != 0) return false;
        ++m_running;
        m_waiting.clear();
        return true;
    }
    bool WaitForOne() {
        --m_running;
        int status = 0;
        return waitpid(-1, &status, 0) > 0 && status == 0;
    }

    std::string m_program;
    std::vector<std::string> m_waiting;
    const unsigned m_most = std::max(1u, std::thread::hardware_concurrency());
    unsigned m_running = 0;
};

/// Filters take the drawing's edge for that of the things in it, so there is room around each.
constexpr int kRoom = 24;

static std::string TextOf(const DrawnSprite& sprite, const std::string& shared) {
    const std::string width = IntText(sprite.width + 2 * kRoom), height = IntText(sprite.height + 2 * kRoom);
    return "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\""
           " width=\"" +
           width + "\" height=\"" + height + "\" viewBox=\"" + IntText(sprite.x - kRoom) + " " +
           IntText(sprite.y - kRoom) + " " + width + " " + height + "\">" + shared + sprite.drawing +
           "</svg>";
}

static Ref<Texture> WithoutRoom(const DrawnSprite& sprite, const std::string& picture) {
    const std::optional<Bytes> bytes = Files::Read(picture);
    const Ref<Texture> whole = bytes ? Texture::FromPicture(*bytes, picture) : nullptr;
    if (!whole) return nullptr;
    const Ref<Texture> cut = New<Texture>(sprite.width, sprite.height);
    cut->SetPixels(0, 0, sprite.width, sprite.height,
                   whole->Pixels(kRoom, kRoom, sprite.width, sprite.height));
    return cut;
}

/// Each for itself, since a filter takes as long as the whole drawing is large.
static bool Draw(const std::string& program, const std::string& sheet, const std::string& palette,
                 const std::string& folder) {
    const std::string_view file = Files::NameOf(sheet);
    const std::string work = folder + "/drawing-" + std::string(file.substr(0, file.rfind('.')));
    const std::optional<Bytes> colors = Files::Read(palette);
    if (!colors || !Files::MakeFolder(work) || !Files::Write(work + "/palette.svg", *colors)) return false;

    std::string shared;
    const std::vector<DrawnSprite> sprites = SpritesOf(sheet, &shared);
    Painters painters(program);
    for (const DrawnSprite& sprite : sprites) {
        const std::string drawing = work + "/" + sprite.name + ".svg";
        if (sprite.width <= 0 || sprite.height <= 0 || !Files::Write(drawing, TextOf(sprite, shared)) ||
            !painters.Draw(drawing)) {
            std::fprintf(stderr, "%s: \"%s\" can't be drawn\n", sheet.c_str(), sprite.name.c_str());
            return false;
        }
    }
    if (!painters.Finish()) {
        std::fprintf(stderr, "%s can't be drawn\n", sheet.c_str());
        return false;
    }
    for (const DrawnSprite& sprite : sprites) {
        const std::string path = sprite.Picture(folder);
        const Ref<Texture> picture = WithoutRoom(sprite, work + "/" + sprite.name + ".png");
        if (!picture || !Files::MakeFolder(path.substr(0, path.rfind('/'))) ||
            !Files::Write(path, picture->ToPng())) {
            std::fprintf(stderr, "%s: \"%s\" can't be kept\n", sheet.c_str(), sprite.name.c_str());
            return false;
        }
        if (!sprite.IsPartOfBundle()) continue;
        // The game looks for sprites there, not for textures.
        const Document frame{{"x", 0}, {"y", 0}, {"w", sprite.width}, {"h", sprite.height}};
        const Document atlas{
            {"frames", Document::Array{{{"filename", std::string(Files::NameOf(path))}, {"frame", frame}}}}};
        if (!Files::Write(path.substr(0, path.rfind('.')) + ".json", WriteJson(atlas))) return false;
    }
    return true;
}

/// The lines of a list, without comments.
static std::vector<std::string> ReadNames(const std::string& path) {
    std::vector<std::string> names = Split(AsText(Files::Read(path).value_or(Bytes())), '\n');
    std::erase_if(names, [](const std::string& name) { return name.empty() || name.starts_with('#'); });
    return names;
}

static std::string StandIn(const std::string& name, int x, int y) {
    std::string text;
    int baseline = 20;
    for (const std::string& word : Split(name, '_')) {
        text += "<text x=\"48\" y=\"" + IntText(baseline) + "\">" + word + "</text>";
        baseline += 14;
    }
    return "<svg id=\"" + name + "\" x=\"" + IntText(x) + "\" y=\"" + IntText(y) +
           "\" width=\"96\" height=\"96\" font-family=\"League Spartan\" font-size=\"12\" "
           "text-anchor=\"middle\" fill=\"#38211a\"><rect x=\"2\" y=\"2\" width=\"92\" height=\"92\" "
           "rx=\"8\" "
           "fill=\"#ece3c5\" stroke=\"#38211a\" stroke-width=\"3\"/>" +
           text + "</svg>\n";
}

static bool DrawStandIns(const std::string& namesPath, const std::string& target,
                         const std::vector<std::string>& sheets) {
    std::map<std::string, bool> drawn;
    for (const std::string& sheet : sheets) {
        for (const DrawnSprite& sprite : SpritesOf(sheet))
            drawn[sprite.name] = true;
    }
    const std::string list = target.substr(0, target.rfind('.')) + ".txt";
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
           Files::Write(target, "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"1600\" height=\"" +
                                    IntText((count / 16 + 1) * 100) + "\">\n" + sprites + "</svg>\n");
}

/// Repeats a picture's outermost pixels around it, so that it doesn't fade towards its edges when it is drawn
/// smaller or stretched.
static std::vector<Color32> WithBorder(const Texture& picture, int border) {
    const int width = picture.Width(), height = picture.Height();
    const std::vector<Color32> pixels = picture.Pixels(0, 0, width, height);
    std::vector<Color32> result;
    for (int y = -border; y < height + border; ++y) {
        const int row = std::clamp(y, 0, height - 1) * width;
        for (int x = -border; x < width + border; ++x)
            result.push_back(pixels[static_cast<size_t>(row + std::clamp(x, 0, width - 1))]);
    }
    return result;
}

/// Sprites begin on a multiple of this, so that the texture's smaller versions don't mix neighbours.
constexpr int kBorder = 4;

/// A sprite with its border in the texture. `y` counts down from the top.
struct Placed {
    std::string name;
    Ref<Texture> picture;
    int x = 0, y = 0;

    int Width() const { return Room(picture->Width()); }
    int Height() const { return Room(picture->Height()); }
    static int Room(int size) { return (size + 3 * kBorder - 1) / kBorder * kBorder; }
};

/// The sprites of the sheets that the file `names` lists, or all. None, with a message, when one is missing
/// or drawn twice.
static std::optional<std::vector<Placed>> ReadSprites(const std::string& names, const std::string& folder,
                                                      const std::vector<std::string>& sheets) {
    std::vector<std::string> wanted = names == "all" ? std::vector<std::string>() : ReadNames(names);
    std::map<std::string, std::string> owners;
    std::vector<Placed> all;
    for (const std::string& sheet : sheets) {
        for (const DrawnSprite& sprite : SpritesOf(sheet)) {
            if (const auto [owner, isNew] = owners.emplace(sprite.name, sheet); !isNew) {
                std::fprintf(stderr, "\"%s\" is drawn in %s and in %s\n", sprite.name.c_str(),
                             owner->second.c_str(), sheet.c_str());
                return std::nullopt;
            }
            if (names != "all" && std::erase(wanted, sprite.name) == 0) continue;
            const std::string path = sprite.Picture(folder);
            const std::optional<Bytes> bytes = Files::Read(path);
            const Ref<Texture> picture = bytes ? Texture::FromPicture(*bytes, path) : nullptr;
            if (!picture) return std::nullopt;
            all.push_back({sprite.name, picture});
        }
    }
    if (!wanted.empty()) {
        std::fprintf(stderr, "%s names \"%s\", which no sheet draws\n", names.c_str(), wanted[0].c_str());
        return std::nullopt;
    }
    return all;
}

/// In rows, the highest ones first. Returns the texture's width and height.
static std::pair<int, int> Arrange(std::vector<Placed>& all) {
    std::stable_sort(all.begin(), all.end(), [](const Placed& a, const Placed& b) {
        return a.Height() != b.Height() ? a.Height() > b.Height() : a.Width() > b.Width();
    });
    double area = 0;
    int side = 0;
    for (const Placed& placed : all) {
        area += placed.Width() * placed.Height();
        side = std::max(side, placed.Width());
    }
    side = std::max(side, static_cast<int>(std::sqrt(area)));
    const int width = static_cast<int>(std::bit_ceil(static_cast<uint32_t>(side)));
    int x = 0, y = 0, row = 0;
    for (Placed& placed : all) {
        if (x + placed.Width() > width) {
            x = 0;
            y += row;
            row = 0;
        }
        placed.x = x;
        placed.y = y;
        x += placed.Width();
        row = std::max(row, placed.Height());
    }
    return {width, y + row};
}

static bool Pack(const std::string& names, const std::string& target, const std::string& folder,
                 const std::vector<std::string>& sheets) {
    constexpr int kLargest = 4096;
    std::optional<std::vector<Placed>> all = ReadSprites(names, folder, sheets);
    if (!all) return false;
    const auto [width, height] = Arrange(*all);
    if (width > kLargest || height > kLargest) {
        std::fprintf(stderr, "The interface's pictures don't fit into %d x %d\n", kLargest, kLargest);
        return false;
    }

    const Ref<Texture> atlas = New<Texture>(width, height);
    Document::Array frames;
    for (const Placed& placed : *all) {
        const int w = placed.picture->Width(), h = placed.picture->Height();
        atlas->SetPixels(placed.x, height - placed.y - h - 2 * kBorder, w + 2 * kBorder, h + 2 * kBorder,
                         WithBorder(*placed.picture, kBorder));
        const Document frame{{"x", placed.x + kBorder}, {"y", placed.y + kBorder}, {"w", w}, {"h", h}};
        frames.push_back(
            {{"filename", placed.name + ".png"}, {"frame", frame}, {"rotated", false}, {"trimmed", false}});
    }
    return Files::Write(target + ".json", WriteJson({{"frames", frames}})) &&
           Files::Write(target + ".png", atlas->ToPng()) &&
           Files::Write(target + ".pixels", DevicePixels::Write(*atlas));
}

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    const auto from = [&](size_t first) {
        return std::vector<std::string>(words.begin() + static_cast<ptrdiff_t>(first), words.end());
    };
    if (words.size() == 5 && words[0] == "draw") return Draw(words[1], words[2], words[3], words[4]) ? 0 : 1;
    if (words.size() >= 4 && words[0] == "standins") return DrawStandIns(words[1], words[2], from(3)) ? 0 : 1;
    if (words.size() >= 5 && words[0] == "pack") return Pack(words[1], words[2], words[3], from(4)) ? 0 : 1;
    if (words.size() == 3 && words[0] == "emoji") return DrawEmoji(words[1], words[2]) ? 0 : 1;
    std::fputs(kUsage, stderr);
    return 2;
}
