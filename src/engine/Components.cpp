#include "engine/Components.h"

#include "engine/Animator.h"
#include "engine/Audio.h"
#include "engine/Blur.h"
#include "engine/Camera.h"
#include "engine/Collider.h"
#include "engine/Line.h"
#include "engine/Particles.h"
#include "engine/Projector.h"
#include "engine/Renderer.h"
#include "engine/Skeleton.h"
#include "engine/Template.h"
#include "engine/TextRenderer.h"

namespace Engine {

std::span<const Maker<Component>> EngineComponents() {
    static constexpr Maker<Component> kClasses[] = {
        ComponentMaker<Animator>(),       ComponentMaker<Blur>(),         ComponentMaker<Camera>(),
        ComponentMaker<LineRenderer>(),   ComponentMaker<MeshCollider>(), ComponentMaker<MeshRenderer>(),
        ComponentMaker<ParticleSystem>(), ComponentMaker<Projector>(),    ComponentMaker<SkeletonAnimation>(),
        ComponentMaker<SoundListener>(),  ComponentMaker<SoundSource>(),  ComponentMaker<SpriteRenderer>(),
        ComponentMaker<TextRenderer>(),   ComponentMaker<TrailRenderer>()};
    return kClasses;
}

}  // namespace Engine
