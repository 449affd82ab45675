#pragma once

#include <gtest/gtest.h>

#include "engine/Input.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "support/LogReader.h"

/// A test with a scene of its own, which goes when the test ends.
class SceneTest : public testing::Test {
  protected:
    SceneTest() {
        Engine::Time::Reset();
        Engine::Input::Reset();
    }
    ~SceneTest() override { Engine::Scene::Reset(); }
};
