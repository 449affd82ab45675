#pragma once

#include <string>
#include <string_view>

#include "engine/Camera.h"
#include "engine/Renderer.h"

/// Helpers for the gallery's scene.
namespace Stage {

/// Each camera draws one of them, the first one first.
enum Layer { kField, kScreen, kPortrait, kList, kFront };

constexpr Color FromHex(uint32_t rgb, float alpha = 1) {
    return {static_cast<float>(rgb >> 16) / 255, static_cast<float>(rgb >> 8 & 255) / 255,
            static_cast<float>(rgb & 255) / 255, alpha};
}
constexpr Color kInk = FromHex(0x38211a), kCream = FromHex(0xffefd0), kGold = FromHex(0xffd873);

template <class T>
T* Add(Layer layer, Vector3 place) {
    Engine::SceneObject* object = Engine::SceneObject::Create();
    object->SetLayer(layer);
    object->SetPosition(place);
    return object->Add<T>();
}

Engine::Material* NewMaterial(std::string_view shader, Engine::Texture* picture = nullptr);
/// For shaders that need the sprite's place in its sheet.
Engine::Material* NewMaterial(std::string_view shader, const Engine::Sprite& sprite);
Engine::Texture* Repeating(std::string_view path);

/// Lets a value of the renderer's own run from one number to another, again and again.
void Repeat(Engine::Renderer* renderer, const char* property, float from, float to, float seconds);

/// The battlefield, in units of 100 pixels around the screen's middle.
void BuildField();
/// What lies over it, in pixels.
void BuildScreen();

}  // namespace Stage
