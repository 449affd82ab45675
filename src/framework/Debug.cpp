#include "framework/Debug.h"

#include <array>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Scene.h"
#include "engine/Sdk.h"

namespace {

using Statistic = Debug::Statistic;

std::array<int (*)(), static_cast<size_t>(Statistic::NativeConstraints) + 1> g_counters{};

std::string Count(Statistic what) {
    const auto counter = g_counters[static_cast<size_t>(what)];
    return IntText(counter ? counter() : 0);
}

std::string Line(std::string_view label, const std::string& count) {
    return std::string(label) + ": " + count + "\n";
}

}  // namespace

void Debug::Initialize(bool log, bool logError, bool logWarning, bool logInfo) {
    m_filterLog = log;
    m_filterLogError = logError;
    m_filterLogWarning = logWarning;
    m_filterLogInfo = logInfo;
}

void Debug::Log(std::string_view message) {
    if (m_filterLog) ::LogInfo(message);
}

void Debug::LogInfo(std::string_view message) {
    if (m_filterLogInfo) ::LogInfo(message);
}

void Debug::LogWarning(std::string_view message) {
    if (m_filterLogWarning) ::LogWarning(message);
}

void Debug::LogError(std::string_view message) {
    if (m_filterLogError) ::LogError(message);
}

void Debug::LogException(const std::exception& exception) {
    LogError(exception.what());
}

void Debug::LogImportantLiveError(const std::string& message) {
    LogError(message);
    Engine::Sdk::crashReports->Log(message);
}

void Debug::LogFormat(std::string_view format, const std::vector<std::string>& arguments) {
    ::LogInfo(FormatText(format, arguments));
}

void Debug::LogWarningFormat(std::string_view format, const std::vector<std::string>& arguments) {
    ::LogWarning(FormatText(format, arguments));
}

void Debug::SetCounter(Statistic what, int (*count)()) {
    g_counters[static_cast<size_t>(what)] = count;
}

std::string Debug::GetSystemStats() {
    constexpr std::pair<const char*, Statistic> kSystems[] = {
        {"Entities", Statistic::Entities},      {"Prefabs", Statistic::Prefabs},
        {"Sprites", Statistic::Sprites},        {"Sounds", Statistic::Sounds},
        {"Text meshes", Statistic::TextMeshes}, {"Tweens", Statistic::Tweens},
        {"Projectors", Statistic::Projectors},  {"Touch areas", Statistic::TouchAreas},
        {"Timers", Statistic::Timers},          {"Http", Statistic::Http}};
    std::string stats = "FULL FRAMEWORK STATS: \n";
    for (const auto& [label, what] : kSystems)
        stats += Line(label, Count(what));
    stats += Line("Chipmunk bodies", Count(Statistic::Bodies) + "(" + Count(Statistic::NativeBodies) + ")");
    stats += Line("Chipmunk constraints",
                  Count(Statistic::Constraints) + "(" + Count(Statistic::NativeConstraints) + ")");
    stats += "\nENGINE STATS: \n";
    stats += Line("Scene objects", IntText(Engine::Scene::ObjectCount()));
    stats += Line("Materials", IntText(Engine::Material::LiveCount()));
    stats += Line("Meshes", IntText(Engine::Mesh::LiveCount()));
    return stats;
}
