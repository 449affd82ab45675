#pragma once

#include <string>
#include <string_view>

enum class LogLevel { Info, Warning, Error };

/// Writes one line to the log; may be called from any thread. Games log through `Debug`, which has switches.
void Log(LogLevel level, std::string_view text);

inline void LogInfo(std::string_view text) {
    Log(LogLevel::Info, text);
}
inline void LogWarning(std::string_view text) {
    Log(LogLevel::Warning, text);
}
inline void LogError(std::string_view text) {
    Log(LogLevel::Error, text);
}

/// Leaves out a line that the log has already.
void LogOnce(LogLevel level, const std::string& text);

/// Who receives the lines; a null sink brings the standard error stream back. Tests use it to read the log.
using LogSink = void (*)(LogLevel level, std::string_view text);
void SetLogSink(LogSink sink);
