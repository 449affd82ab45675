#pragma once

#include <string>
#include <vector>

#include "base/Log.h"

/// Collects the log while it lives; one at a time.
class LogReader {
  public:
    LogReader() {
        Clear();
        SetLogSink([](LogLevel, std::string_view text) { s_lines.emplace_back(text); });
    }
    ~LogReader() { SetLogSink(nullptr); }
    LogReader(const LogReader&) = delete;
    LogReader& operator=(const LogReader&) = delete;

    const std::vector<std::string>& Lines() const { return s_lines; }
    /// All lines in one text.
    std::string Text() const {
        std::string text;
        for (const std::string& line : s_lines)
            text += line + "\n";
        return text;
    }
    void Clear() { s_lines.clear(); }

  private:
    static inline std::vector<std::string> s_lines;
};
