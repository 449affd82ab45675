#include "framework/Debug.h"

#include "base/Guard.h"
#include "base/Log.h"
#include "engine/Mesh.h"
#include "engine/Sdk.h"
#include "support/Framework.h"

namespace {

std::string g_lines;

struct CrashReader final : Engine::CrashReports {
    void Log(const std::string& line) override { m_lines += line + ";"; }
    std::string m_lines;
};

class DebugTest : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        g_lines.clear();
        SetLogSink([](LogLevel level, std::string_view text) {
            g_lines += std::string(text) + (level == LogLevel::Info      ? ";"
                                            : level == LogLevel::Warning ? "?"
                                                                         : "!");
        });
    }
    void TearDown() override {
        SetLogSink(nullptr);
        Debug::Initialize(true, true, true, true);
        FrameworkTest::TearDown();
    }
};

TEST_F(DebugTest, SwitchesKeepLinesOutOfTheLog) {
    CrashReader crashes;
    ScopedValue<Engine::CrashReports*> replaced(Engine::Sdk::crashReports, &crashes);
    const auto logAll = [] {
        g_lines.clear();
        Debug::Log("log");
        Debug::LogInfo("info");
        Debug::LogWarning("warning");
        Debug::LogError("error");
        Debug::LogImportantLiveError("live");
        Debug::LogFormat("{1} {0} {2}", {"a", "{0}"});
        Debug::LogWarningFormat("{0}", {"b"});
        return g_lines;
    };
    EXPECT_EQ(logAll(), "log;info;warning?error!live!{0} a {2};b?");
    Debug::Initialize(false, true, false, false);
    EXPECT_EQ(logAll(), "error!live!{0} a {2};b?");
    Debug::Initialize(true, false, false, false);
    EXPECT_EQ(logAll(), "log;{0} a {2};b?");
    EXPECT_EQ(crashes.m_lines, "live;live;live;");
}

TEST_F(DebugTest, StatisticsCountWhatLives) {
    Entity* entity = EntityManager::AddEntity();
    TimerS::AddComponent(entity, "one", 1, 0, false, {});
    TimerS::AddComponent(entity, "two", 1, 0, false, {});
    const Ref<Engine::Mesh> mesh = New<Engine::Mesh>();
    const Ref<Engine::Mesh> copy = New<Engine::Mesh>(*mesh);
    const std::string stats = Debug::GetSystemStats();
    for (const char* line : {"FULL FRAMEWORK STATS: \nEntities: 1\n", "\nTimers: 2\n", "\nSprites: 0\n",
                             "\nChipmunk bodies: 0(0)\n", "\nMeshes: 2\n"})
        EXPECT_NE(stats.find(line), std::string::npos) << line << "is missing in\n" << stats;
}

}  // namespace
