#include <cstdio>

#include "engine/Bundle.h"
#include "engine/Files.h"

using namespace Engine;

static constexpr const char* kUsage =
    "varnhold-bundle pack FOLDER BUNDLE   packs a folder's files in alphabetical order and\n"
    "                                     writes their names into BUNDLE.manifest\n"
    "varnhold-bundle list BUNDLE          shows what a bundle holds\n";

static Bundle::Kind KindOf(const std::string& path) {
    if (path.ends_with(".png") || path.ends_with(".jpg")) return Bundle::Kind::Texture;
    if (path.ends_with(".material")) return Bundle::Kind::Material;
    const std::string stem = path.substr(0, path.rfind('.'));
    const bool hasPicture = Files::Exists(stem + ".png") || Files::Exists(stem + ".jpg");
    return path.ends_with(".json") && hasPicture ? Bundle::Kind::Sprites : Bundle::Kind::Text;
}

static bool Pack(const std::string& folder, const std::string& target) {
    const std::vector<std::string> paths = Files::List(folder, true);
    if (paths.empty()) {
        std::fprintf(stderr, "There are no files in %s\n", folder.c_str());
        return false;
    }
    std::vector<Bytes> contents;
    std::vector<Bundle::Entry> entries;
    std::string manifest = "Assets:\n";
    for (const std::string& path : paths) {
        std::optional<Bytes> content = Files::Read(folder + "/" + path);
        if (!content) return false;
        contents.push_back(std::move(*content));
        entries.push_back({std::string(Files::NameOf(path)), KindOf(folder + "/" + path), contents.back()});
        manifest += "- Assets/" + path + "\n";
    }
    return Bundle::Write(target, entries) && Files::Write(target + ".manifest", manifest);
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
    if (words.size() == 2 && words[0] == "list") return List(words[1]) ? 0 : 1;
    std::fputs(kUsage, stderr);
    return 2;
}
