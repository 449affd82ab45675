#pragma once

#include <exception>
#include <string>
#include <string_view>
#include <vector>

/// Where the game and its framework log, with a switch for each kind of line. The layers below log by
/// base/Log.h.
class Debug {
  public:
    static void Initialize(bool log, bool logError, bool logWarning, bool logInfo);

    static void Log(std::string_view message);
    static void LogInfo(std::string_view message);
    static void LogWarning(std::string_view message);
    static void LogError(std::string_view message);
    static void LogException(const std::exception& exception);
    /// Also goes along with the next crash report, whatever the switches.
    static void LogImportantLiveError(const std::string& message);

    /// Whatever the switches. "{0}" stands for the first argument, "{1}" for the second ...
    static void LogFormat(std::string_view format, const std::vector<std::string>& arguments);
    static void LogWarningFormat(std::string_view format, const std::vector<std::string>& arguments);

    static inline bool m_filterLog = true;
    static inline bool m_filterLogError = true;
    static inline bool m_filterLogWarning = true;
    static inline bool m_filterLogInfo = true;

    /// What there is of everything, for people: a line for each system.
    static std::string GetSystemStats();
};
