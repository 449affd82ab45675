#pragma once

#include <exception>
#include <span>
#include <string>
#include <string_view>

#include "base/Bytes.h"
#include "engine/Asset.h"
#include "engine/FileContent.h"

namespace Engine {

/// A file that an asset is read from.
struct AssetSource {
    std::string path;  ///< as asked for, without ending: "UI/ui_atlas"
    std::string ending;
    FileContent bytes;
    std::string_view Text() const { return AsText(bytes); }
    /// The last part of the path, which becomes the asset's name.
    std::string Name() const;
};

/// A file that the game reads by itself: a list, a level, a skeleton's text ...
class TextAsset final : public Asset {
  public:
    TYPE_NAME(TextAsset)
    static constexpr std::string_view kEndings[] = {".txt", ".json", ".bytes"};
    static TextAsset* Read(const AssetSource& source);
    explicit TextAsset(Bytes bytes) : m_bytes(std::move(bytes)) {}

    std::string_view Text() const { return AsText(m_bytes); }
    const Bytes& GetBytes() const { return m_bytes; }

  protected:
    void Clear() override;

  private:
    Bytes m_bytes;
};

/// The shipped assets by path without ending; letter case counts only in the last part. A class of assets T
/// states the endings it is read from and how:
///
///     static constexpr std::string_view kEndings[] = {".png", ".jpg"};
///     /// Throws when the bytes are damaged; none when something else is missing, which has its log line.
///     static T* Read(const AssetSource& source);
namespace Resources {

/// The asset at the path, read on first use and shared from then on. None, with one log line, when the file
/// is missing, damaged or of another kind.
template <class T>
T* Load(std::string_view path);

/// Begins to read the asset on a worker. The next Load() of the path takes it over, and waits if need be. For
/// pictures, which need nothing else.
template <class T>
void LoadAhead(std::string_view path);

/// An asset of its own from bytes that come from elsewhere, such as a bundle. None, with a log line, when
/// they are damaged.
template <class T>
T* Read(const AssetSource& source);

/// Forgets the assets that nobody but this table holds. What only they held goes with the next frame's call.
/// What is read ahead stays for its Load(): waiting for a busy worker would hold up the frame.
void UnloadUnused();

/// For the game's end: forgets what was read ahead and nobody has asked for.
void UnloadAhead();

/// Forgets one asset; those who hold it keep it.
void Unload(const Asset* asset);

// --- For readers of assets.

/// Finds and reads the first file path + ending; answers whether there was one.
bool ReadSource(std::string_view path, std::span<const std::string_view> endings, AssetSource& source);

/// Puts an asset at a path, in the place of the file that lies there.
void Keep(std::string_view kind, std::string_view path, Asset* asset);

/// Logs what is wrong with an asset, once for each problem: Texture "UI/wood" is missing.
void Report(std::string_view kind, std::string_view name, std::string_view problem);

/// What read() gives; an error that it throws is logged as damage to the asset, and gives none.
template <class Read>
auto ReadOrReport(std::string_view kind, std::string_view name, const Read& read) -> decltype(read()) {
    try {
        return read();
    } catch (const std::exception& error) {
        Report(kind, name, std::string("is damaged: ") + error.what());
        return nullptr;
    }
}

struct Kind {
    std::string_view name;
    std::span<const std::string_view> endings;
    Asset* (*read)(const AssetSource& source);
};
Asset* Load(const Kind& kind, std::string_view path);
void LoadAhead(const Kind& kind, std::string_view path);
Asset* Read(const Kind& kind, const AssetSource& source);

template <class T>
constexpr Kind KindOf() {
    return {T::kTypeName, T::kEndings, [](const AssetSource& source) -> Asset* { return T::Read(source); }};
}

template <class T>
T* Load(std::string_view path) {
    return static_cast<T*>(Load(KindOf<T>(), path));
}

template <class T>
void LoadAhead(std::string_view path) {
    LoadAhead(KindOf<T>(), path);
}

template <class T>
T* Read(const AssetSource& source) {
    return static_cast<T*>(Read(KindOf<T>(), source));
}

}  // namespace Resources
}  // namespace Engine
