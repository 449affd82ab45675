#include <cstdio>

#include "base/Document.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Bundle.h"
#include "engine/Files.h"
#include "engine/Texture.h"

using namespace Engine;

static constexpr const char* kUsage =
    "varnhold-bundle pack FOLDER BUNDLE   packs a folder's files in alphabetical order and\n"
    "                                     writes their names into BUNDLE.manifest\n"
    "varnhold-bundle figure PICTURE ATLAS SKELETON BUNDLE\n"
    "                                     packs a figure, with its atlas fitted to the picture's size\n"
    "varnhold-bundle list BUNDLE          shows what a bundle holds\n"
    "varnhold-bundle texts JSON I18N      turns a language's texts into the form that the game reads\n";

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

static bool PackFigure(const std::string& picturePath, const std::string& atlasPath,
                       const std::string& skeletonPath, const std::string& target) {
    const std::optional<Bytes> picture = Files::Read(picturePath), atlas = Files::Read(atlasPath),
                               skeleton = Files::Read(skeletonPath);
    const Ref<Texture> texture = picture ? Texture::FromPicture(*picture, picturePath) : nullptr;
    if (!texture || !atlas || !skeleton) return false;

    // The first two lines are the picture's name and size; then come a name and "bounds" for each region.
    std::vector<std::string> lines = Split(AsText(*atlas), '\n');
    const double width = lines.size() > 1 ? ParseDouble(Split(lines[1], ',')[0].substr(5)).value_or(0) : 0;
    Document::Array frames;
    for (size_t i = 1; i < lines.size(); ++i) {
        lines[i] = Scale(lines[i], texture->Width() / width);
        if (!lines[i].starts_with("bounds:")) continue;
        const std::vector<std::string> bounds = Split(lines[i].substr(7), ',');
        Document frame;
        for (size_t side = 0; side < bounds.size(); ++side)
            frame.Set(std::string_view("xywh").substr(side, 1), ParseDouble(bounds[side]).value_or(0));
        frames.push_back({{"filename", lines[i - 1] + ".png"}, {"frame", frame}});
    }

    const std::string name(Files::NameOf(picturePath).substr(0, Files::NameOf(picturePath).rfind('.')));
    const std::string sprites = WriteJson({{"frames", frames}}), regions = Join(lines, "\n");
    return Write(target, {{name + ".png", Bundle::Kind::Texture, *picture},
                          {name + ".json", Bundle::Kind::Sprites, AsBytes(sprites)},
                          {name + ".atlas", Bundle::Kind::Text, AsBytes(regions)},
                          {name + ".rig", Bundle::Kind::Text, *skeleton}});
}

static bool WriteTexts(const std::string& source, const std::string& target) {
    const std::optional<Bytes> json = Files::Read(source);
    const std::optional<Document> texts = json ? ReadJson(AsText(*json), true) : std::nullopt;
    if (texts) return Files::Write(target, WriteBson(*texts));
    std::fprintf(stderr, "%s is no JSON\n", source.c_str());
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
    if (words.size() == 3 && words[0] == "pack") return Pack(words[1], words[2]) ? 0 : 1;
    if (words.size() == 5 && words[0] == "figure")
        return PackFigure(words[1], words[2], words[3], words[4]) ? 0 : 1;
    if (words.size() == 2 && words[0] == "list") return List(words[1]) ? 0 : 1;
    if (words.size() == 3 && words[0] == "texts") return WriteTexts(words[1], words[2]) ? 0 : 1;
    std::fputs(kUsage, stderr);
    return 2;
}
