#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/Bytes.h"

namespace Engine {

/// What a file holds, for as long as somebody has it: another file that takes its place changes nothing. The
/// system reads what is looked at, and it takes memory until Forget(). Copies share it, on any thread.
class FileContent {
  public:
    /// None, with one log line, when the file can't be read.
    static std::optional<FileContent> Open(const std::string& path);

    FileContent() = default;
    /// Of what lies in no file.
    FileContent(Bytes bytes);

    operator ByteView() const { return m_bytes; }
    bool IsEmpty() const { return m_bytes.empty(); }
    FileContent Part(ByteView part) const;
    /// Until somebody looks at it again.
    void Forget() const;

  private:
    std::shared_ptr<const void> m_whole;
    ByteView m_bytes;
    bool m_isInFile = false;
};

}  // namespace Engine
