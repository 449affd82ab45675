#pragma once

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "engine/Time.h"

/// A test with a scene of its own, which goes when the test ends.
class SceneTest : public testing::Test {
  protected:
    SceneTest() {
        Engine::Time::Reset();
        Engine::Input::Reset();
    }
    ~SceneTest() override { Engine::Scene::Reset(); }
};

/// Collects the log while it lives.
class LogReader {
  public:
    LogReader() {
        s_lines.clear();
        SetLogSink([](LogLevel, std::string_view text) { s_lines.emplace_back(text); });
    }
    ~LogReader() { SetLogSink(nullptr); }
    const std::vector<std::string>& Lines() const { return s_lines; }

  private:
    static inline std::vector<std::string> s_lines;
};
