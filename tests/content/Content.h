#pragma once

#include "app/GameManager.h"
#include "app/Settings.h"
#include "base/Log.h"
#include "data/Config.h"
#include "data/DataObject.h"
#include "data/FileVersions.h"
#include "engine/Files.h"
#include "engine/Platform.h"
#include "support/Framework.h"

/// Each test is a new installation of the game on the running framework, and reads what is logged.
template <class Base>
class Installed : public Base {
  protected:
    void SetUp() override {
        s_log.clear();
        SetLogSink([](LogLevel, std::string_view line) { (s_log += line) += "\n"; });
        Engine::Files::SetPersistentFolder(m_folder + "/" +
                                           testing::UnitTest::GetInstance()->current_test_info()->name());
        Base::SetUp();
        StartFiles();
    }

    void TearDown() override {
        Brindlemark::GameManager::Shutdown();
        Engine::Platform::Info() = m_device;
        Base::TearDown();
        Corbeline::Settings::Shutdown();
        StopFiles();
        for (int i = 0; i < 4; ++i) {  // assets hold others, which are unused only then
            Engine::Resources::UnloadUnused();
            EndFrame();
        }
        Engine::Files::DeleteFolder(Engine::Files::PersistentFolder());
        Engine::Files::SetPersistentFolder(m_folder);
        SetLogSink(nullptr);
    }

    void StartFiles() {
        Corbeline::Config::Initialize();
        Corbeline::FileVersions::Initialize();
    }
    void StopFiles() {
        Corbeline::FileVersions::Shutdown();
        Corbeline::Settings::Shutdown();
        Corbeline::Config::Shutdown();
    }

    static std::string Downloads(const std::string& file) {
        return Corbeline::DataFilePath("Downloads/" + file);
    }
    /// How often the text was logged since the test began.
    static int Logged(std::string_view text) {
        int count = 0;
        for (size_t at = s_log.find(text); at != s_log.npos; at = s_log.find(text, at + 1))
            ++count;
        return count;
    }

    static inline std::string s_log;
    const std::string m_folder = Engine::Files::PersistentFolder();
    const Engine::PlatformInfo m_device = Engine::Platform::Info();
};

using ContentTest = Installed<FrameworkTest>;
