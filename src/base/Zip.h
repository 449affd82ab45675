#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"

struct ZipEntry {
    std::string name;
    Bytes content;
};

/// A zip archive of the entries in their order. The level runs from 0 (stored) to 9 (smallest); -1 leaves it
/// to the library. Equal entries give equal archives.
Bytes WriteZip(const std::vector<ZipEntry>& entries, int level = -1);

/// The bytes as web servers pack them, which browsers and web requests unpack by themselves. It is quick:
/// half a megabyte takes some 3 ms.
Bytes Gzip(ByteView bytes);

/// Reads a zip archive that lies in memory.
class ZipReader {
  public:
    explicit ZipReader(Bytes archive);
    ~ZipReader();
    ZipReader(const ZipReader&) = delete;

    /// False for bytes that are no zip archive; it then has no entries.
    bool IsOpen() const { return m_archive != nullptr; }

    /// In the archive's order.
    const std::vector<std::string>& Names() const { return m_names; }

    /// An entry's content; absent when it is missing, damaged or larger than `maximumSize`.
    std::optional<Bytes> Read(std::string_view name, size_t maximumSize = size_t{1} << 30) const;

  private:
    Bytes m_bytes;
    struct zip* m_archive = nullptr;
    std::vector<std::string> m_names;
};
