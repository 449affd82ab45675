#include "engine/Components.h"

#include "engine/Camera.h"
#include "engine/Collider.h"
#include "engine/Renderer.h"
#include "engine/Template.h"

namespace Engine {

std::span<const Maker<Component>> EngineComponents() {
    static constexpr Maker<Component> kClasses[] = {
        ComponentMaker<Camera>(),
        ComponentMaker<MeshCollider>(),
        ComponentMaker<MeshRenderer>(),
        ComponentMaker<SpriteRenderer>(),
    };
    return kClasses;
}

}  // namespace Engine
