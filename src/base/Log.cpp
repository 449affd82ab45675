#include "base/Log.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <set>
#include <string>

#include "base/Guard.h"
#include "base/Object.h"

namespace {

void WriteToStandardError(LogLevel level, std::string_view text) {
    static constexpr const char* kNames[] = {"info", "warning", "error"};
    std::fprintf(stderr, "%s: %.*s\n", kNames[static_cast<int>(level)], static_cast<int>(text.size()),
                 text.data());
}

std::atomic<LogSink> g_sink = WriteToStandardError;

}  // namespace

void Log(LogLevel level, std::string_view text) {
    g_sink.load()(level, text);
}

void LogMissing(std::string_view what) {
    static std::mutex lock;
    static std::set<std::string, std::less<>> reported;
    {
        std::scoped_lock guard(lock);
        if (!reported.emplace(what).second) return;
    }
    LogInfo("there are no " + std::string(what) + " yet");
}

void SetLogSink(LogSink sink) {
    g_sink = sink ? sink : WriteToStandardError;
}

void ReportCaught(const char* place, const std::exception& error) {
    static std::mutex lock;
    static std::set<std::string> reported;
    std::string line = std::string(place) + ": " + error.what();
    {
        std::scoped_lock guard(lock);
        if (!reported.insert(line).second) return;
    }
    LogError(line);
}

void ReportCaught(const Object* item, const char* step, const std::exception& error) {
    const std::string owner = item ? std::string(item->TypeName()) + "::" : "";
    ReportCaught((owner + step).c_str(), error);
}
