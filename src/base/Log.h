#pragma once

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

/// Says once that the game lacks a part that was asked for: "there are no web pictures yet".
void LogMissing(std::string_view what);

/// Who receives the lines; a null sink brings the standard error stream back. Tests use it to read the log.
using LogSink = void (*)(LogLevel level, std::string_view text);
void SetLogSink(LogSink sink);
