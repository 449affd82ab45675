#include "data/FileVersions.h"

#include "data/Members.h"
#include "engine/Files.h"
#include "engine/Platform.h"

namespace Corbeline {

namespace {

class FileVersionsData : public DataObject {
  public:
    RECORD(FileVersionsData)
    OrderedMap<std::string, std::string> fileVersions;
    OrderedMap<std::string, std::string> fileHashes;
    NullableText clientVersion;
};

RECORD_MEMBERS(FileVersionsData, DataObject, fileVersions, fileHashes, clientVersion)

struct Registry {
    Ref<FileVersionsData> data;
    /// By file name, the game's version under which the file was seen.
    OrderedMap<std::string, NullableText> existingFiles;
    bool modified = false;
};
std::unique_ptr<Registry> g_registry;

constexpr char kFile[] = "fileVersions";

template <class Map>
NullableText Find(const Map& map, std::string_view key) {
    const auto* value = map.Find(key);
    return value ? NullableText(*value) : NullableText();
}

}  // namespace

void FileVersions::Initialize() {
    g_registry = std::make_unique<Registry>();
    g_registry->data = DataObject::LoadFromDisk<FileVersionsData>(kFile, true);
    if (!g_registry->data) g_registry->data = New<FileVersionsData>();

    NullableText& clientVersion = g_registry->data->clientVersion;
    for (const std::string& path : Engine::Files::List(DataFilePath("Downloads/"), true))
        g_registry->existingFiles.Set(std::string(Engine::Files::NameOf(path)), clientVersion);
    clientVersion = Engine::Platform::Info().applicationVersion;
}

void FileVersions::Shutdown() {
    g_registry.reset();
}

NullableText FileVersions::GetClientVersion() {
    return g_registry->data->clientVersion;
}

NullableText FileVersions::GetFileVersion(std::string_view file) {
    return Find(g_registry->data->fileVersions, file);
}

NullableText FileVersions::GetFileClientVersion(std::string_view file) {
    return Find(g_registry->existingFiles, file);
}

void FileVersions::AddFileVersion(std::string_view file, std::string_view version, std::string_view md5Hash,
                                  bool saveToDisk) {
    const std::string name(file);
    g_registry->data->fileVersions.Set(name, std::string(version));
    g_registry->data->fileHashes.Set(name, std::string(md5Hash));
    g_registry->existingFiles.Set(name, g_registry->data->clientVersion);
    g_registry->modified = true;
    if (saveToDisk) SaveToDisk();
}

void FileVersions::FileRemoved(std::string_view file) {
    g_registry->existingFiles.Remove(std::string(file));
}

void FileVersions::SaveToDisk() {
    if (g_registry->modified) g_registry->modified = !g_registry->data->SaveToDisk(kFile, true);
}

bool FileVersions::VersionIsNewer(std::string_view newVersion, std::string_view file) {
    const std::string* version = g_registry->data->fileVersions.Find(file);
    if (!version || !FileExists(file) || !g_registry->data->fileHashes.Contains(file)) return true;
    return IsNewerVersion(newVersion, *version);
}

bool FileVersions::HashMatch(std::string_view file, std::string_view newHash) {
    return Find(g_registry->data->fileHashes, file) == newHash;
}

bool FileVersions::FileExists(std::string_view file) {
    return g_registry->existingFiles.Contains(file);
}

bool FileVersions::HasAnyWithExtension(std::string_view extension) {
    for (const auto& [file, version] : g_registry->data->fileVersions) {
        if (file.ends_with(extension)) return true;
    }
    return false;
}

}  // namespace Corbeline
