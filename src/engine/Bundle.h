#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"
#include "base/Object.h"

namespace Engine {

/// A file that holds many assets' files, such as all of a unit's graphics. The program `varnhold-bundle`
/// packs them; ARCHITECTURE.md describes the format.
class Bundle final : public Object {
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

  private:
    bool ReadEntries();

    Bytes m_bytes;
    std::vector<Entry> m_entries;
};

}  // namespace Engine
