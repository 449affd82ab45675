#pragma once

#include <gtest/gtest.h>

#include "data/Config.h"
#include "data/DataObject.h"
#include "engine/Files.h"
#include "engine/Platform.h"

/// Each test finds a game that was just installed: an empty folder, a device identifier of its own.
class InstallationTest : public testing::Test {
  protected:
    void SetUp() override {
        Engine::Files::SetPersistentFolder(m_folder + "/" +
                                           testing::UnitTest::GetInstance()->current_test_info()->name());
        Corbeline::Config::Initialize();
    }
    void TearDown() override {
        Corbeline::Config::Shutdown();
        Engine::Files::DeleteFolder(Engine::Files::PersistentFolder());
        Engine::Files::SetPersistentFolder(m_folder);
        Engine::Platform::Info() = m_platform;
        EndFrame();
    }

  private:
    const std::string m_folder = Engine::Files::PersistentFolder();
    const Engine::PlatformInfo m_platform = Engine::Platform::Info();
};
