#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"

/// Keeps a number of files on the disk, in a folder of its own. One more takes the place of the one that
/// wasn't used for the longest. Keys are names of files.
class ByteArrayDiskCache {
  public:
    /// Goes on with what an earlier cache of that name has kept.
    ByteArrayDiskCache(const std::string& name, int maxItems);

    /// Adds the item, or replaces its content, which doesn't count as use. Empty content changes nothing.
    void AddItem(const std::string& key, ByteView content);
    void RemoveItem(const std::string& key);
    void Clear();

    /// Counts as use.
    void Touch(const std::string& key);
    bool HasItem(std::string_view key) const;
    /// Absent when there is no such item or its file can't be read.
    std::optional<Bytes> GetContent(const std::string& key) const;
    int GetItemCount() const { return static_cast<int>(m_fileList.size()); }

  private:
    void SaveFileList() const;

    std::string m_directory;
    size_t m_maxItems;
    std::vector<std::string> m_fileList;  // least recently used first
};
