#include "content/Downloads.h"

#include "base/Crypto.h"
#include "base/Text.h"
#include "base/ThreadPool.h"
#include "data/ClientConfig.h"
#include "data/FileVersions.h"
#include "engine/Audio.h"
#include "engine/Files.h"
#include "engine/WebRequest.h"
#include "framework/Debug.h"
#include "framework/SoundS.h"
#include "net/Requests.h"

namespace Files = Engine::Files;

namespace Corbeline {

static constexpr std::string_view kBankEnding = ".bank";
/// Of files that the game came with. All of the server's are newer.
static constexpr char kShippedVersion[] = "0";

// --- From the server

HttpC* FetchFile(FileMetaModel* file, Delegate<void(FileMetaModel*)> okCallback, bool queued) {
    const HttpTags tags = queued ? HttpTags{"FileMeta"} : HttpTags();
    const HttpCallback store(file, [file, okCallback, isSecondTry = false](HttpC* request) mutable {
        const Bytes& body = request->request->Body();
        if (!file->md5.empty() && Md5Hex(body) != file->md5) {
            if (std::exchange(isSecondTry, !isSecondTry)) return GenericFailureCallback(request);
            request->succeeded = false;
            return request->ReFireRequest();
        }
        file->data = body;
        okCallback(file);
    });
    return GET(New<S3URL>(file->url), store, {.tag = queued ? "FileMeta" : "", .queueTags = tags});
}

void BackgroundDownloader::StartDownloads(const std::vector<Ref<FileMetaModel>>& files) {
    for (FileMetaModel* file : files)
        HttpS::AddToDownloads(FetchFile(file, &DownloadHandler::HandleFile));
}

// --- To the disk

std::string DownloadHandler::GetSavePath(std::string_view fileName) {
    const bool leadsElsewhere = fileName.find_first_of("/\\") != fileName.npos;
    if (fileName.empty() || fileName == "." || fileName == ".." || leadsElsewhere) {
        Debug::LogError("no name for a file: \"" + std::string(fileName) + "\"");
        return {};
    }
    const bool isBundle = fileName.find(".bundle") != fileName.npos;
    return DataFilePath(isBundle ? "Downloads/AssetBundles/" : "Downloads/") + std::string(fileName);
}

bool DownloadHandler::Save(const std::string& path, ByteView data) {
    const bool isText = path.ends_with(".txt") || path.ends_with(".json");
    if (isText && FromUtf16(ToUtf16(AsText(data))) != AsText(data)) return false;
    constexpr int kAttempts = 11;
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        if (Files::Write(path, data)) return true;
    }
    return false;
}

void DownloadHandler::FileSaved(const FileMetaModel* file) {
    FileVersions::AddFileVersion(file->name, file->version, Md5Hex(file->data), !file->preload);
    if (!file->name.ends_with(kBankEnding) || !SoundS::m_initialized) return;
    AudioMiddlewareManager::UnloadBank(file->name);
    AudioMiddlewareManager::LoadBank(file->name);
}

void DownloadHandler::HandleFile(FileMetaModel* file) {
    const std::string path = GetSavePath(file->name);
    if (!path.empty() && Save(path, file->data)) FileSaved(file);
    file->data = {};
}

void DownloadHandler::RemoveDamaged() {
    std::vector<std::pair<std::string, std::future<std::string>>> digests;
    for (const std::string& file : Files::List(DataFilePath("Downloads/"), true)) {
        const std::string path = DataFilePath("Downloads/" + file);
        if (FileVersions::GetFileVersion(Files::NameOf(file)).IsNull()) continue;
        digests.emplace_back(path, SharedThreadPool().Run([path] {
            const std::optional<Bytes> content = Files::Read(path);
            return content ? Md5Hex(*content) : "";
        }));
    }
    for (auto& [path, digest] : digests) {
        const std::string_view name = Files::NameOf(path);
        if (FileVersions::HashMatch(name, digest.get())) continue;
        Debug::LogError(path + " is damaged");
        Files::Delete(path);
        FileVersions::FileRemoved(name);
    }
}

// --- From the game's own files

static std::string ShippedPath(std::string_view fileName) {
    return Files::ShippedFolder() + "/streaming/" + std::string(fileName);
}

/// Whether the game came with the file, and nothing as new lies at the path. What isn't registered may be
/// what a power cut has left of a copy.
static bool IsShippedNewer(std::string_view fileName, const std::string& path) {
    const std::string shipped = ShippedPath(fileName);
    if (!Files::Exists(shipped)) return false;
    const NullableText version = FileVersions::GetFileVersion(fileName);
    if (IsNewerVersion(version, kShippedVersion)) return false;
    return version.IsNull() || !Files::Exists(path) || Files::IsNewer(shipped, path) ||
           !(FileVersions::GetFileClientVersion(fileName) == FileVersions::GetClientVersion());
}

/// Answers the copy's digest; none when there is no copy.
static std::string CopyShipped(const std::string& fileName, const std::string& path) {
    const std::optional<Bytes> content = Files::Read(ShippedPath(fileName));
    return content && DownloadHandler::Save(path, *content) ? Md5Hex(*content) : "";
}

/// The registry is left to be saved. Answers whether there is a copy.
static bool RegisterCopy(const std::string& fileName, const std::string& digest) {
    if (!digest.empty()) FileVersions::AddFileVersion(fileName, kShippedVersion, digest, false);
    return !digest.empty();
}

std::string StreamingAssetManager::GetStreamingAssetPath(std::string_view fileName) {
    const std::string path = DownloadHandler::GetSavePath(fileName);
    if (path.empty()) return {};
    if (IsShippedNewer(fileName, path)) return ShippedPath(fileName);
    return Files::Exists(path) ? path : "";
}

std::string StreamingAssetManager::SaveBytesAndReturnPath(std::string_view fileName) {
    const std::string path = DownloadHandler::GetSavePath(fileName);
    const std::string source = GetStreamingAssetPath(fileName);
    if (source.empty() || source == path) return source;
    const std::string name(fileName);
    if (!RegisterCopy(name, CopyShipped(name, path))) return source;
    FileVersions::SaveToDisk();
    return path;
}

std::vector<std::string> StreamingAssetManager::CopyShippedBundles() {
    const std::string list = ShippedPath("files.txt");
    const std::optional<Bytes> names = Files::Exists(list) ? Files::Read(list) : std::nullopt;
    // The disk takes its time for each file, so workers wait for several at once.
    struct Copy {
        std::string name, digest;
        std::future<bool> isThere;
    };
    std::vector<Copy> copies;
    for (const std::string& line : Split(AsText(names.value_or(Bytes())), '\n')) {
        const size_t space = line.find(' ');  // behind the digest
        if (space == line.npos || line.find("bundle") == line.npos) continue;
        const std::string name(Trim(std::string_view(line).substr(space)));
        const std::string path = DownloadHandler::GetSavePath(name);
        if (path.empty() || !IsShippedNewer(name, path)) continue;
        copies.push_back({name, line.substr(0, space), SharedThreadPool().Run([name, path] {
                              return Files::Copy(ShippedPath(name), path);
                          })});
    }
    std::vector<std::string> left;
    for (Copy& copy : copies) {
        if (copy.isThere.get())
            RegisterCopy(copy.name, copy.digest);
        else
            left.push_back(ShippedPath(copy.name));
    }
    FileVersions::SaveToDisk();
    return left;
}

// --- Sound banks

void AudioMiddlewareManager::LoadBank(std::string_view fileName) {
    const std::string path = StreamingAssetManager::SaveBytesAndReturnPath(fileName);
    if (!path.empty()) Engine::Audio::LoadBank(path);
}

void AudioMiddlewareManager::UnloadBank(std::string_view fileName) {
    for (const std::string& path : Engine::Audio::LoadedBanks()) {
        if (Files::NameOf(path) == fileName) Engine::Audio::UnloadBank(path);
    }
}

}  // namespace Corbeline
