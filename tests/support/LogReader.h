#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "base/Log.h"

/// Collects the log while it lives; one at a time.
class LogReader {
  public:
    LogReader() {
        Clear();
        SetLogSink([](LogLevel, std::string_view text) {
            const std::scoped_lock guard(s_lock);
            s_lines.emplace_back(text);
        });
    }
    ~LogReader() { SetLogSink(nullptr); }
    LogReader(const LogReader&) = delete;
    LogReader& operator=(const LogReader&) = delete;

    std::vector<std::string> Lines() const {
        const std::scoped_lock guard(s_lock);
        return s_lines;
    }
    /// All lines in one text.
    std::string Text() const {
        std::string text;
        for (const std::string& line : Lines())
            text += line + "\n";
        return text;
    }
    void Clear() {
        const std::scoped_lock guard(s_lock);
        s_lines.clear();
    }

  private:
    static inline std::mutex s_lock;  // workers log, too
    static inline std::vector<std::string> s_lines;
};
