#pragma once

#include <gtest/gtest.h>

#include "data/Config.h"
#include "support/Installation.h"

/// A test on the files of a game that was just installed.
class InstallationTest : public testing::Test {
  protected:
    void SetUp() override { Corbeline::Config::Initialize(); }
    void TearDown() override {
        Corbeline::Config::Shutdown();
        EndFrame();
    }

  private:
    const Installation m_installation;
};
