#include "engine/Resources.h"

#include <map>

#include "base/Log.h"
#include "base/Text.h"
#include "base/ThreadPool.h"
#include "engine/Files.h"
#include "engine/Graphics.h"

namespace Engine {

std::string AssetSource::Name() const {
    return path.substr(path.rfind('/') + 1);
}

TextAsset* TextAsset::Read(const AssetSource& source) {
    const ByteView bytes = source.bytes;
    return New<TextAsset>(Bytes(bytes.begin(), bytes.end()));
}

void TextAsset::Clear() {
    m_bytes = {};
}

namespace Resources {

namespace {

using AssetsByPath = std::map<std::string, Ref<Asset>>;

std::map<std::string, AssetsByPath, std::less<>>& AllKinds() {
    static auto* kinds = new std::map<std::string, AssetsByPath, std::less<>>;  // outlives other statics
    return *kinds;
}

AssetsByPath& Loaded(std::string_view kind) {
    auto& kinds = AllKinds();
    const auto known = kinds.find(kind);
    return known == kinds.end() ? kinds[std::string(kind)] : known->second;
}

/// What workers read just now, by kind and path.
std::map<std::pair<std::string, std::string>, std::future<Ref<Asset>>>& Ahead() {
    static auto* ahead = new std::map<std::pair<std::string, std::string>, std::future<Ref<Asset>>>;
    return *ahead;
}

/// Paths also come from data of the server; they stay within the shipped folder.
bool LeavesFolder(std::string_view path) {
    return path.starts_with('/') || path.starts_with("../") || path.find("/../") != std::string_view::npos;
}

/// The shipped folders are in lower case; data and tables write them as they like.
std::string AsShipped(std::string_view path) {
    const size_t name = path.rfind('/') + 1;
    return ToLower(path.substr(0, name)) + std::string(path.substr(name));
}

Asset* ReadShipped(const Kind& kind, std::string_view path) {
    AssetSource source;
    if (ReadSource(path, kind.endings, source)) return Read(kind, source);
    Report(kind.name, path, "is missing");
    return nullptr;
}

}  // namespace

Asset* Load(const Kind& kind, std::string_view path) {
    const AssetsByPath& assets = Loaded(kind.name);
    const auto known = assets.find(AsShipped(path));
    if (known != assets.end() && Alive(known->second)) return known->second;
    auto ahead = Ahead().extract({std::string(kind.name), AsShipped(path)});
    const Ref<Asset> asset = ahead ? ahead.mapped().get() : Ref<Asset>(ReadShipped(kind, path));
    if (asset) Keep(kind.name, path, asset);
    return asset;
}

void LoadAhead(const Kind& kind, std::string_view path) {
    const auto read = [kind, path = std::string(path)] {
        const Ref<Asset> asset = ReadShipped(kind, path);
        auto* picture = dynamic_cast<Texture*>(asset.Get());
        if (picture && Graphics::isWatched) Texture::DecodeTogether({picture});
        return asset;
    };
    Ahead()[{std::string(kind.name), AsShipped(path)}] = SharedThreadPool().Run(read);
}

Asset* Read(const Kind& kind, const AssetSource& source) {
    Asset* asset = ReadOrReport(kind.name, source.path, [&] { return kind.read(source); });
    if (asset) asset->SetName(source.Name());
    return asset;
}

void Keep(std::string_view kind, std::string_view path, Asset* asset) {
    Loaded(kind)[AsShipped(path)] = asset;
}

bool ReadSource(std::string_view path, std::span<const std::string_view> endings, AssetSource& source) {
    if (LeavesFolder(path)) return false;
    source.path = path;
    for (const std::string_view ending : endings) {
        const std::string file = Files::ShippedFolder() + "/" + AsShipped(path) + std::string(ending);
        if (!Files::Exists(file)) continue;
        source.ending = ending;
        source.bytes = FileContent::Open(file).value_or(FileContent());
        return true;
    }
    return false;
}

void Report(std::string_view kind, std::string_view name, std::string_view problem) {
    LogOnce(LogLevel::Error, std::string(kind) + " \"" + std::string(name) + "\" " + std::string(problem));
}

void Unload(const Asset* asset) {
    for (auto& [kind, assets] : AllKinds())
        std::erase_if(assets, [asset](const auto& item) { return item.second.Get() == asset; });
}

void UnloadAhead() {
    for (auto& [name, asset] : std::exchange(Ahead(), {}))
        asset.get();  // else its worker could outlive the game, or what it has read could
}

void UnloadUnused() {
    for (auto& [kind, assets] : AllKinds())
        std::erase_if(assets, [](const auto& item) { return ObjectLifetime::References(item.second) == 1; });
}

}  // namespace Resources
}  // namespace Engine
