/*
 * Shows a named scene of the tools off screen and steps the engine frame by frame, so that tests
 * can watch it. SetUp makes the component classes known before it loads the template that names
 * them, and resets the clocks so that tests start at the same time. TearDown empties scene and
 * input before it frees unused assets.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/Camera.h"
#include "engine/Graphics.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/Main.h"
#include "support/Assets.h"
#include "support/Installation.h"
#include "support/Player.h"
#include "tools/ToolComponents.h"

/// For templates that name them.
inline void AddToolComponents() {
    // A static local is set once per process, so later calls don't add the classes again.
    static const bool areKnown = (Engine::AddComponentClasses(ToolComponents()), true);
    (void)areKnown;
}

/// A scene of the tools as `./play --scene NAME` shows it.
class ToolScene : public testing::Test {
  protected:
    explicit ToolScene(std::string scene) : m_scene(std::move(scene)) {}

    void SetUp() override {
        AddToolComponents();
        ASSERT_TRUE(Engine::Graphics::OpenOffScreen(m_width, m_height));
        Engine::Time::Reset();
        Main::ResetClock();
        const auto* scene = Engine::Resources::Load<Engine::ObjectTemplate>("scenes/" + m_scene);
        ASSERT_TRUE(scene);
        scene->Instantiate();
        Step();
    }
    void TearDown() override {
        Engine::Scene::Reset();
        Engine::Input::Reset();
        FreeUnusedAssets();
    }

    static void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i)
            Engine::StepFrame(nullptr);
    }
    /// The component on the object of that name.
    template <class T>
    static T* Get(std::string_view name) {
        const Engine::SceneObject* object = Engine::Scene::Find(name);
        return object ? object->Find<T>() : nullptr;
    }
    // A derived constructor may still change the size, as SetUp reads it later.
    int m_width = 1600, m_height = 900;
    Player m_player{[] { Step(); }};

  private:
    const Installation m_installation;
    const std::string m_scene;
};
