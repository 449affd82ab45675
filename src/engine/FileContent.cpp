#include "engine/FileContent.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "base/Log.h"

namespace Engine {

std::optional<FileContent> FileContent::Open(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    struct stat info = {};
    void* start = MAP_FAILED;
    const bool isOpen = file >= 0 && fstat(file, &info) == 0;
    const size_t size = static_cast<size_t>(info.st_size);
    if (isOpen && size > 0) start = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    const bool isRead = start != MAP_FAILED || (isOpen && size == 0);
    if (!isRead) LogWarning("Reading failed: " + path + ": " + std::strerror(errno));
    if (file >= 0) close(file);
    if (!isRead) return {};

    FileContent content;
    if (size == 0) return content;
    content.m_whole = {start, [size](void* mapped) { munmap(mapped, size); }};
    content.m_bytes = {static_cast<const uint8_t*>(start), size};
    content.m_isInFile = true;
    return content;
}

FileContent::FileContent(Bytes bytes) {
    const auto kept = std::make_shared<const Bytes>(std::move(bytes));
    m_bytes = *kept;
    m_whole = kept;
}

FileContent FileContent::Part(ByteView part) const {
    FileContent content = *this;
    content.m_bytes = part;
    return content;
}

void FileContent::Forget() const {
    if (!m_isInFile || IsEmpty()) return;
    // Whole pages: whatever else lies there is read again, too.
    const auto begin = reinterpret_cast<uintptr_t>(m_bytes.data());
    const uintptr_t before = begin % static_cast<uintptr_t>(sysconf(_SC_PAGESIZE));
    madvise(reinterpret_cast<void*>(begin - before), m_bytes.size() + before, MADV_DONTNEED);
}

}  // namespace Engine
