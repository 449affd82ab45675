#include "content/ByteArrayDiskCache.h"

#include <algorithm>

#include "base/Text.h"
#include "data/DataObject.h"
#include "engine/Files.h"

namespace Files = Engine::Files;

static constexpr char kFileList[] = "filelist.txt";

ByteArrayDiskCache::ByteArrayDiskCache(const std::string& name, int maxItems)
    : m_directory(Corbeline::DataFilePath("Cache/" + name + "/")), m_maxItems(static_cast<size_t>(maxItems)) {
    const std::string path = m_directory + kFileList;
    const std::optional<Bytes> list = Files::Exists(path) ? Files::Read(path) : std::nullopt;
    for (const std::string& line : Split(AsText(list.value_or(Bytes())), '\n')) {
        if (!line.empty()) m_fileList.push_back(line);
    }
}

void ByteArrayDiskCache::AddItem(const std::string& key, ByteView content) {
    if (content.empty() || !Files::Write(m_directory + key, content) || HasItem(key)) return;
    if (m_fileList.size() >= m_maxItems) {
        Files::Delete(m_directory + m_fileList.front());
        m_fileList.erase(m_fileList.begin());
    }
    m_fileList.push_back(key);
    SaveFileList();
}

void ByteArrayDiskCache::RemoveItem(const std::string& key) {
    if (std::erase(m_fileList, key) == 0) return;
    Files::Delete(m_directory + key);
    SaveFileList();
}

void ByteArrayDiskCache::Clear() {
    m_fileList.clear();
    Files::DeleteFolder(m_directory);
    Files::MakeFolder(m_directory);
}

void ByteArrayDiskCache::Touch(const std::string& key) {
    std::erase(m_fileList, key);
    m_fileList.push_back(key);
    SaveFileList();
}

bool ByteArrayDiskCache::HasItem(std::string_view key) const {
    return std::ranges::find(m_fileList, key) != m_fileList.end();
}

std::optional<Bytes> ByteArrayDiskCache::GetContent(const std::string& key) const {
    return HasItem(key) ? Files::Read(m_directory + key) : std::nullopt;
}

void ByteArrayDiskCache::SaveFileList() const {
    Files::Write(m_directory + kFileList, Join(m_fileList, "\n"));
}
