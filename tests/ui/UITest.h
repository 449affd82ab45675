#pragma once

#include "base/Guard.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Settings.h"
#include "common/State.h"
#include "engine/Audio.h"
#include "engine/Material.h"
#include "support/Framework.h"
#include "support/Player.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UICanvas.h"

/// The interface on a screen of 400 x 300, whose middle is the origin.
class UITest : public ScreenTest {
  protected:
    void SetUp() override {
        ScreenTest::SetUp();
        UIManager::Initialize();
        UIManager::m_config = New<BMUIConfig>();
    }

    void TearDown() override {
        Player::NoteWidgets();
        UIManager::Shutdown();
        Brindlemark::Settings::Shutdown();
        ScreenTest::TearDown();
        Engine::Audio::Close();
    }

    void DuringStates() override { UIManager::Update(); }

    /// Gives parts of the gallery's picture "UI/kit" names for sprites.
    static void AddPictures(std::initializer_list<std::pair<std::string, Rect>> pictures) {
        std::string frames;
        for (const auto& [name, part] : pictures) {
            const std::vector<std::string> values{name, FloatText(part.x), FloatText(part.y),
                                                  FloatText(part.width), FloatText(part.height)};
            frames += (frames.empty() ? "" : ", ") +
                      FormatText(
                          R"({{"filename": "{0}.png", "frame": {{"x": {1}, "y": {2}, "w": {3}, "h": {4}}}}})",
                          values);
        }
        auto* material = New<Engine::Material>(Engine::Shader::Find("Framework/ColorUnlitTransparent"));
        material->SetMainTexture(Engine::Resources::Load<Engine::Texture>("UI/kit"));
        SpriteS::AddSpriteSheet(CameraS::m_uiCamera, material,
                                TextureAtlas::FromText("{\"frames\": [" + frames + "]}"));
    }

    /// These tests touch things as soon as they are there.
    ScopedValue<float> m_sees{TouchAreaS::m_moment, 0};

    static Vector2 PixelOf(const UIComponent* component) {
        return Vector2(component->m_camera->WorldToScreen(component->m_TC->transform->Position()));
    }

    /// A finger comes down on a component's middle, moves and lifts, a frame each.
    void Tap(const UIComponent* component, Vector2 movedBy = Vector2(0)) {
        const Vector2 pixel = PixelOf(component);
        Engine::Input::FingerDown(0, pixel);
        Step();
        if (movedBy != Vector2(0)) {
            Engine::Input::FingerMove(0, pixel + movedBy);
            Step();
        }
        Engine::Input::FingerUp(0, pixel + movedBy);
        Step(2);
    }

    /// As "x y width height" in whole pixels, from the middle of the screen to that of the component.
    static std::string PlaceOf(const UIComponent* component) {
        const Vector3 middle = component->m_TC->transform->Position();
        std::string text;
        for (const float value : {middle.x, middle.y, component->m_actualWidth, component->m_actualHeight})
            text += (text.empty() ? "" : " ") + std::to_string(static_cast<int>(std::lround(value)));
        return text;
    }
};

/// Notes what happens to it.
struct Notes : Object {
    void Add(const std::string& text) { m_text += (m_text.empty() ? "" : ", ") + text; }
    std::string Take() { return std::exchange(m_text, {}); }
    std::string m_text;
};
