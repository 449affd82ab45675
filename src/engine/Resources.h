#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Asset.h"

namespace Engine {

/// A file that an asset is read from.
struct AssetSource {
    std::string path;  ///< as asked for, without ending: "UI/ui_atlas"
    std::string ending;
    std::vector<uint8_t> bytes;
    std::string_view Text() const { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }
    /// The last part of the path, which becomes the asset's name.
    std::string Name() const;
};

/// The shipped assets by path without ending; letter case counts. A class of assets T states the endings it
/// is read from and how:
///
///     static constexpr std::string_view kEndings[] = {".png", ".jpg"};
///     static T* Read(const AssetSource& source);   // none when the bytes are damaged
namespace Resources {

/// The asset at the path, read on first use and shared from then on. None, with one log line, when the file
/// is missing, damaged or of another kind.
template <class T>
T* Load(std::string_view path);

/// Forgets the assets that nobody but this table holds. What only they held goes with the next frame's call.
void UnloadUnused();

/// Forgets one asset; those who hold it keep it.
void Unload(const Asset* asset);

// For Load.
Asset* Loaded(std::string_view kind, std::string_view path);
void Keep(std::string_view kind, std::string_view path, Asset* asset);
/// Finds and reads the first file path + ending; answers whether there was one.
bool ReadSource(std::string_view path, std::span<const std::string_view> endings, AssetSource& source);
void ReportMissing(std::string_view kind, std::string_view path, bool damaged);

template <class T>
T* Load(std::string_view path) {
    if (Asset* loaded = Loaded(T::kTypeName, path)) return static_cast<T*>(loaded);
    AssetSource source;
    const bool found = ReadSource(path, T::kEndings, source);
    T* asset = found ? T::Read(source) : nullptr;
    if (!asset) {
        ReportMissing(T::kTypeName, path, found);
        return nullptr;
    }
    asset->SetName(source.Name());
    Keep(T::kTypeName, path, asset);
    return asset;
}

}  // namespace Resources
}  // namespace Engine
