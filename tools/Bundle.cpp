#include <cstdio>
#include <cstring>
#include <map>
#include <set>
#include <stdexcept>

#include "base/Document.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Bundle.h"
#include "engine/Files.h"
#include "engine/Texture.h"
#include "engine/WordLines.h"

using namespace Engine;

static constexpr const char* kUsage =
    "varnhold-bundle pack [FOLDER BUNDLE]...\n"
    "                                     packs each folder's files in alphabetical order and\n"
    "                                     writes their names into BUNDLE.manifest\n"
    "varnhold-bundle figure ATLAS SKELETON [PICTURE BUNDLE]...\n"
    "                                     packs a figure, with its atlas fitted to each picture's size\n"
    "varnhold-bundle list BUNDLE          shows what a bundle holds\n"
    "varnhold-bundle texts JSON I18N COUNTRIES [WORDS]\n"
    "                                     turns a language's texts into the form that the game reads, and "
    "adds\n"
    "                                     the names of countries from a list, in the words of a catalogue\n";

static Bundle::Kind KindOf(const std::string& path) {
    if (path.ends_with(".png") || path.ends_with(".jpg")) return Bundle::Kind::Texture;
    if (path.ends_with(".material")) return Bundle::Kind::Material;
    const std::string stem = path.substr(0, path.rfind('.'));
    const bool hasPicture = Files::Exists(stem + ".png") || Files::Exists(stem + ".jpg");
    return path.ends_with(".json") && hasPicture ? Bundle::Kind::Sprites : Bundle::Kind::Text;
}

/// Also writes what it holds into a text beside it.
static bool Write(const std::string& target, const std::vector<Bundle::Entry>& entries) {
    std::string manifest = "Assets:\n";
    for (const Bundle::Entry& entry : entries)
        manifest += "- Assets/" + entry.name + "\n";
    return Bundle::Write(target, entries) && Files::Write(target + ".manifest", manifest);
}

static bool Pack(const std::string& folder, const std::string& target) {
    const std::vector<std::string> paths = Files::List(folder, true);
    if (paths.empty()) {
        std::fprintf(stderr, "There are no files in %s\n", folder.c_str());
        return false;
    }
    std::vector<Bytes> contents;
    std::vector<Bundle::Entry> entries;
    for (const std::string& path : paths) {
        std::optional<Bytes> content = Files::Read(folder + "/" + path);
        if (!content) return false;
        contents.push_back(std::move(*content));
        entries.push_back({std::string(Files::NameOf(path)), KindOf(folder + "/" + path), contents.back()});
    }
    return Write(target, entries);
}

/// "bounds:8,8,80,232" and the like, for a picture of another size.
static std::string Scale(const std::string& line, double scale) {
    const size_t colon = line.find(':');
    if (colon == std::string::npos) return line;
    std::vector<std::string> numbers = Split(std::string_view(line).substr(colon + 1), ',');
    for (std::string& number : numbers)
        number = DoubleText(ParseDouble(number).value_or(0) * scale);
    return line.substr(0, colon + 1) + Join(numbers, ",");
}

/// Throws for a part of the skeleton that no region of the atlas shows: the figure would lack it.
static void ExpectRegions(std::string_view skeleton, const std::set<std::string, std::less<>>& regions) {
    for (WordLines line(skeleton); line.Next();) {
        if (line.Word(0, "") != "part") continue;
        const std::string_view region = line.Word(2, "region");
        if (!regions.contains(region)) line.Fail("the atlas has no region " + std::string(region));
    }
}

static bool PackFigure(const std::string& atlasPath, const std::string& skeletonPath,
                       const std::string& picturePath, const std::string& target) {
    const std::optional<Bytes> picture = Files::Read(picturePath), atlas = Files::Read(atlasPath),
                               skeleton = Files::Read(skeletonPath);
    const Ref<Texture> texture = picture ? Texture::FromPicture(*picture, picturePath) : nullptr;
    if (!texture || !atlas || !skeleton) return false;

    // The first two lines are the picture's name and size; then come a name and "bounds" for each region.
    std::vector<std::string> lines = Split(AsText(*atlas), '\n');
    const double width = lines.size() > 1 ? ParseDouble(Split(lines[1], ',')[0].substr(5)).value_or(0) : 0;
    Document::Array frames;
    std::set<std::string, std::less<>> names;
    for (size_t i = 1; i < lines.size(); ++i) {
        lines[i] = Scale(lines[i], texture->Width() / width);
        if (!lines[i].starts_with("bounds:")) continue;
        const std::vector<std::string> bounds = Split(lines[i].substr(7), ',');
        Document frame;
        for (size_t side = 0; side < bounds.size(); ++side)
            frame.Set(std::string_view("xywh").substr(side, 1), ParseDouble(bounds[side]).value_or(0));
        frames.push_back({{"filename", lines[i - 1] + ".png"}, {"frame", frame}});
        names.insert(lines[i - 1]);
    }
    try {
        ExpectRegions(AsText(*skeleton), names);
    } catch (const std::runtime_error& error) {
        std::fprintf(stderr, "%s: %s\n", skeletonPath.c_str(), error.what());
        return false;
    }

    const std::string name(Files::NameOf(picturePath).substr(0, Files::NameOf(picturePath).rfind('.')));
    const std::string sprites = WriteJson({{"frames", frames}}), regions = Join(lines, "\n");
    return Write(target, {{name + ".png", Bundle::Kind::Texture, *picture},
                          {name + ".json", Bundle::Kind::Sprites, AsBytes(sprites)},
                          {name + ".atlas", Bundle::Kind::Text, AsBytes(regions)},
                          {name + ".rig", Bundle::Kind::Text, *skeleton}});
}

/// The words of a language for those of another one, from a catalogue as gettext makes them.
static std::map<std::string, std::string, std::less<>> ReadWords(const std::string& path) {
    if (path.empty()) return {};
    const Bytes bytes = Files::Read(path).value_or(Bytes());
    const auto number = [&](size_t place) {
        uint32_t value = 0;
        if (place + sizeof value <= bytes.size()) std::memcpy(&value, bytes.data() + place, sizeof value);
        return size_t{value};
    };
    // A table for each of both languages has the length and the place of each text.
    const auto text = [&](size_t table, size_t index) {
        const size_t entry = number(table) + 8 * index, length = number(entry), place = number(entry + 4);
        return place + length <= bytes.size() ? std::string(AsText(bytes).substr(place, length)) : "";
    };
    std::map<std::string, std::string, std::less<>> words;
    for (size_t i = 0; i < number(8); ++i)
        words[text(12, i)] = text(16, i);
    return words;
}

/// Texts that are there already stay.
static bool AddCountries(Document& texts, const std::string& list, const std::string& catalogue) {
    const std::optional<Bytes> json = Files::Read(list);
    const std::optional<Document> countries = json ? ReadJson(AsText(*json)) : std::nullopt;
    if (!countries) return false;
    const auto words = ReadWords(catalogue);
    for (const Document& country : (*countries)["3166-1"].AsArray()) {
        const std::string key = "country_" + country["alpha_2"].AsText();
        if (!texts[key].AsText().empty()) continue;
        std::string name = country["common_name"].AsText();
        if (name.empty()) name = country["name"].AsText();
        const auto translated = words.find(name);
        texts.Set(key, translated == words.end() ? name : translated->second);
    }
    return true;
}

static bool WriteTexts(const std::string& source, const std::string& target, const std::string& countries,
                       const std::string& words) {
    const std::optional<Bytes> json = Files::Read(source);
    std::optional<Document> texts = json ? ReadJson(AsText(*json), true) : std::nullopt;
    if (texts && AddCountries(*texts, countries, words)) return Files::Write(target, WriteBson(*texts));
    std::fprintf(stderr, "%s is no JSON\n", (texts ? countries : source).c_str());
    return false;
}

static bool List(const std::string& path) {
    static constexpr const char* kKinds[] = {"texture", "sprites", "material", "text"};
    const Ref<Bundle> bundle = Bundle::Open(path);
    if (!bundle) return false;
    for (const Bundle::Entry& entry : bundle->Entries())
        std::printf("%-8s %9zu  %s\n", kKinds[static_cast<int>(entry.kind)], entry.content.size(),
                    entry.name.c_str());
    return true;
}

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    // Calls `pack` for each source and its bundle, which begin there.
    const auto packAll = [&](size_t first, const auto& pack) {
        for (size_t i = first; i < words.size(); i += 2) {
            if (!pack(words[i], words[i + 1])) return 1;
        }
        return 0;
    };
    if (words.size() >= 3 && words.size() % 2 == 1 && words[0] == "pack") return packAll(1, Pack);
    if (words.size() >= 5 && words.size() % 2 == 1 && words[0] == "figure")
        return packAll(3, [&](const std::string& picture, const std::string& target) {
            return PackFigure(words[1], words[2], picture, target);
        });
    if (words.size() == 2 && words[0] == "list") return List(words[1]) ? 0 : 1;
    if ((words.size() == 4 || words.size() == 5) && words[0] == "texts")
        return WriteTexts(words[1], words[2], words[3], words.size() == 5 ? words[4] : "") ? 0 : 1;
    std::fputs(kUsage, stderr);
    return 2;
}
