/*
 * Passes log lines on to the functions of base/Log.h and builds a text of live counts. A line's
 * switch is tested here, before that call. Exceptions and important errors go through LogError and
 * so obey its switch, while the two format methods test none. The counts are taken afresh for each
 * report from EntityManager, the physics wrapper and the engine, so the entity manager must be
 * initialized by then.
 */
#include "framework/Debug.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Scene.h"
#include "engine/Sdk.h"
#include "framework/Entity.h"
#include "native/ChipmunkProWrapper.h"

namespace {

std::string Line(std::string_view label, const std::string& count) {
    return std::string(label) + ": " + count + "\n";
}

// Goes through the components of all live entities for one number, so the report makes such a walk
// for each kind it lists. Only attached components are found; those waiting in a pool don't count.
std::string Count(ComponentType type) {
    return IntText(std::ssize(EntityManager::GetComponentsByType(type)));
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

// The leading :: is needed here and in the next two methods, which would otherwise call themselves
// without end. Log writes by the same function as this one and differs only in its switch.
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

std::string Debug::GetSystemStats() {
    constexpr std::pair<const char*, ComponentType> kSystems[] = {{"Prefabs", ComponentType::Prefab},
                                                                  {"Sprites", ComponentType::Sprite},
                                                                  {"Sounds", ComponentType::Sound},
                                                                  {"Text meshes", ComponentType::TextMesh},
                                                                  {"Tweens", ComponentType::Tween},
                                                                  {"Projectors", ComponentType::Projector},
                                                                  {"Touch areas", ComponentType::TouchArea},
                                                                  {"Timers", ComponentType::Timer},
                                                                  {"Http", ComponentType::Http}};
    // Puts the attached components first and the native count in brackets: 3 components and 5
    // native bodies read "3(5)". Differing numbers show that the two sides don't match one to one.
    const auto withNative = [](ComponentType type, int native) {
        return Count(type) + "(" + IntText(native) + ")";
    };
    std::string stats = "FULL FRAMEWORK STATS: \n";
    stats += Line("Entities", IntText(EntityManager::LiveCount()));
    for (const auto& [label, type] : kSystems)
        stats += Line(label, Count(type));
    stats += Line("Chipmunk bodies",
                  withNative(ComponentType::ChipmunkBody, ChipmunkProWrapper::ucpGetTotalBodyCount()));
    stats += Line("Chipmunk constraints", withNative(ComponentType::ChipmunkConstraint,
                                                     ChipmunkProWrapper::ucpGetTotalConstraintCount()));
    stats += "\nENGINE STATS: \n";
    stats += Line("Scene objects", IntText(Engine::Scene::ObjectCount()));
    stats += Line("Materials", IntText(Engine::Material::Living()));
    stats += Line("Meshes", IntText(Engine::Mesh::Living()));
    return stats;
}
