/*
 * Sends log lines to one replaceable sink, which is standard error until SetLogSink changes it.
 * The sink is atomic, so it can be swapped while other threads log. ReportCaught builds its text
 * from place and error and goes through LogOnce, so an error repeated in every pass is logged
 * once.
 */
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

void LogOnce(LogLevel level, const std::string& text) {
    static std::mutex lock;
    static std::set<std::string> logged;
    {
        // The lock covers only the set; the sink runs after its release and may itself call
        // LogOnce without deadlock.
        std::scoped_lock guard(lock);
        if (!logged.insert(text).second) return;
    }
    Log(level, text);
}

void SetLogSink(LogSink sink) {
    g_sink = sink ? sink : WriteToStandardError;
}

void ReportCaught(const char* place, const std::exception& error) {
    LogOnce(LogLevel::Error, std::string(place) + ": " + error.what());
}

void ReportCaught(const Object* item, const char* step, const std::exception& error) {
    const std::string owner = item ? std::string(item->TypeName()) + "::" : "";
    ReportCaught((owner + step).c_str(), error);
}
