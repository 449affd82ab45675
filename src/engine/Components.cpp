#include "engine/Components.h"

#include "engine/Animator.h"
#include "engine/Camera.h"
#include "engine/Collider.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "engine/Skeleton.h"
#include "engine/Template.h"

namespace Engine {

std::span<const Maker<Component>> EngineComponents() {
    static constexpr Maker<Component> kClasses[] = {
        ComponentMaker<Animator>(),          ComponentMaker<Camera>(),
        ComponentMaker<ClipPlayer>(),        ComponentMaker<MeshCollider>(),
        ComponentMaker<MeshRenderer>(),      ComponentMaker<ParticleSystem>(),
        ComponentMaker<SkeletonAnimation>(), ComponentMaker<SpriteRenderer>(),
    };
    return kClasses;
}

}  // namespace Engine
