#pragma once

#include <string>
#include <string_view>

#include "base/Maths.h"
#include "base/Object.h"

class PrefabC;
class TransformC;

namespace Engine {
class Camera;
class Mesh;
class ObjectTemplate;
class ParticleSystem;
class SceneObject;
}  // namespace Engine

namespace Brindlemark {

/// What faces the other way on the enemy's side, as units and projectiles do. The classes that have it are
/// Objects, too.
class Flippable {
  public:
    virtual ~Flippable() = default;
    bool m_flipped = false;
};

/// The effects of the battlefield by name. Each is one object with particle systems, which is put wherever
/// particles are wanted and sends some out there: playing an effect makes nothing and costs next to nothing.
/// Names that aren't registered are ignored.
class ParticleEffectManager {
  public:
    /// A second call does nothing.
    static void Initialize();
    static void Shutdown();

    /// For the rest of the program; the first effect of a name stays. Without a camera, it is seen by those
    /// that see the template's layers.
    static void AddEffect(Engine::ObjectTemplate* _asset, std::string_view _name,
                          const Engine::Camera* _camera = nullptr);
    /// Its systems draw squares with the material that all particles share.
    static void AddEffectWithParticleSystemAtlasMaterial(Engine::ObjectTemplate* _asset,
                                                         std::string_view _name,
                                                         const Engine::Camera* _camera = nullptr);
    /// What the effect was made of, or none.
    static Engine::ObjectTemplate* GetAsset(std::string_view _name);

    /// Sends out one burst of each system. Those without bursts send nothing.
    static void PlayEffectAtPosition(std::string_view _name, Vector3 _position, bool _flipX = false);
    /// Turned by angles in degrees. Systems that begin on a mesh take this one from now on.
    static void PlayEffectAtPosition(std::string_view _name, Vector3 _position, Vector3 _rotation,
                                     Engine::Mesh* _mesh, bool _applyStartRotation);

    // --- Effects that follow an object until they are removed, at an offset that is mirrored while the unit
    // is flipped. They go with the object.
    /// An object carries one of these; as long as it does, others are ignored.
    static void AddEffectForUnit(Engine::SceneObject* _object, Flippable* _unit, Vector3 _offset,
                                 std::string_view _name);
    static void RemoveEffectFromUnit(const Engine::SceneObject* _object, std::string_view _name);
    /// An object may carry several of these, also of the same name.
    static void AddEffectForObject(Engine::SceneObject* _object, Flippable* _unit, Vector3 _offset,
                                   std::string_view _name);
    /// The first one of that name.
    static void RemoveEffectFromObject(const Engine::SceneObject* _object, std::string_view _name);
    /// Of both kinds. An effect of the first kind still keeps others away until it is removed by name.
    static void RemoveAllEffectsFromObject(const Engine::SceneObject* _object);

    /// Once per frame while there are battles.
    static void Update();
    /// Ends all effects that follow objects, and takes all particles away.
    static void Clear();

    // --- Effects of their own, which need no name.
    /// The particle system is that of the object itself, or none. The turn is one in the world.
    static PrefabC* CreateFreeParticleEffectSystemForCustomUse(
        std::string _name, TransformC* _parentTC, const Engine::Camera* _camera,
        const Engine::ObjectTemplate* _asset, Handle<Engine::ParticleSystem>& _particleSystem,
        Vector3 _localPosition, Vector3 _scale, Vector3 _rotation);
    /// Goes after some seconds. Nothing without a template.
    static void PlayParticlesSimple(const Engine::ObjectTemplate* _asset, Vector3 _position,
                                    const Engine::Camera* _camera, float _removeDelay);
};

}  // namespace Brindlemark
