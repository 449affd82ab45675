#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"
#include "engine/Asset.h"
#include "engine/FileContent.h"

namespace Engine {

struct AssetSource;

/// A file that holds many assets' files, such as all of a unit's graphics. The program `varnhold-bundle`
/// packs them; assets/README.md describes the format. Destroy() closes it, with all assets that were read
/// from it.
class Bundle final : public Asset {
  public:
    TYPE_NAME(Bundle)

    enum class Kind {
        Texture,   ///< a PNG or JPEG picture
        Sprites,   ///< the JSON that names the sprites in the texture of the same name
        Material,  ///< a material's description
        Text       ///< anything else
    };

    struct Entry {
        std::string name;  ///< of the file, with its ending
        Kind kind;
        ByteView content;  ///< as long as the bundle lives
    };

    /// None, with one log line that names the file, when it is missing or damaged.
    static Bundle* Open(const std::string& path);

    /// Answers whether the file was written; two entries may not share a name.
    static bool Write(const std::string& path, const std::vector<Entry>& entries);

    /// In stored order.
    const std::vector<Entry>& Entries() const { return m_entries; }

    /// The entry of that file name, or none.
    const Entry* Find(std::string_view name) const;

    /// What the file of that name holds, read on first use: a Texture, SpriteAtlas, Material or TextAsset.
    /// None when it is missing or, with a log line, damaged.
    Asset* Load(std::string_view name);
    /// Everything in stored order, with its sprites in an atlas's place. Texts keep the ending in their name,
    /// since it tells what they are.
    std::vector<Ref<Asset>> LoadAll();

  protected:
    void Clear() override;

  private:
    bool ReadEntries();
    AssetSource SourceOf(const Entry& entry) const;
    Asset* Read(const Entry& entry);

    FileContent m_file;
    std::vector<Entry> m_entries;
    std::vector<Ref<Asset>> m_assets;  // one for each entry, none until it is read
};

}  // namespace Engine
