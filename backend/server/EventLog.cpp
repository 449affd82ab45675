#include "backend/server/EventLog.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "backend/core/Call.h"
#include "base/Log.h"

namespace Backend {

EventLog::EventLog(const std::string& folder)
    : m_file(folder + "/events.jsonl"), m_oldFile(folder + "/events.old.jsonl") {}

void EventLog::Add(ByteView event) const {
    constexpr size_t kLongest = 20'000, kFull = 5'000'000;
    const std::optional<Document> document = event.size() <= kLongest ? ReadBson(event) : std::nullopt;
    Demand(document && !(*document)["eventName"].AsText().empty());
    const Document::Fields& values = (*document)["values"].AsFields();
    Demand(
        std::ranges::all_of(values, [](const auto& value) { return value.value.Kind() == ValueKind::Text; }));
    const std::string line = WriteJson({{"eventName", (*document)["eventName"]}, {"values", values}}) + "\n";

    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(m_file, error);
    if (!error && size + line.size() > kFull) std::filesystem::rename(m_file, m_oldFile, error);
    // A full disk has no room for events, but players can go on.
    if (!(std::ofstream(m_file, std::ios::app) << line << std::flush))
        LogOnce(LogLevel::Warning, "Events can't be written to " + m_file);
}

}  // namespace Backend
