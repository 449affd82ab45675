#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "framework/Component.h"

class TransformC;

namespace Engine {
class ObjectTemplate;
}

/// A pooled record of the components that belong together. It has no behaviour of its own.
class Entity final : public IPoolable {
  public:
    TYPE_NAME(Entity)

    bool m_active = false;
    /// In the order in which they were attached.
    std::vector<Ref<IComponent>> m_components;
    /// Changes whenever a component is attached or detached.
    int m_componentsChecksum = 0;
    /// Survives RemoveAllEntities.
    bool m_persistent = false;
    bool m_visible = true;

    void Reset() override;

  private:
    void Unlink() override { m_components.clear(); }
};

/// All entities: makes, tags, finds, switches and removes them. Removal is deferred unless asked otherwise:
/// the entity is switched off at once and goes at the end of the frame, so it is safe inside any handler.
class EntityManager {
  public:
    static void Initialize();
    /// Gives everything back; a test or the program ends with it.
    static void Shutdown();

    static Entity* AddEntity(const std::vector<std::string>& _tags = {});
    /// "" makes an untagged entity.
    static Entity* AddEntity(std::string_view _tag);
    static Entity* AddEntity(const char* _tag) { return AddEntity(std::string_view(_tag)); }
    /// With a transform at the origin. The form for one tag makes a tag also of "".
    static TransformC* AddEntityWithTC(const std::vector<std::string>& _tags = {});
    static TransformC* AddEntityWithTC(std::string_view _tag);

    /// An effect that goes by itself after some seconds, perhaps under another transform.
    static TransformC* AddTimedFXEntity(const Engine::ObjectTemplate* _resource, Vector3 _pos,
                                        Vector3 _rotation, float _destroyAfterSecs,
                                        std::string_view _tag = {}, TransformC* _parentTC = nullptr);

    static void AddTagForEntity(Entity* _entity, std::string_view _tag);
    static void RemoveTagFromEntity(Entity* _entity, std::string_view _tag);
    static void RemoveAllTagsFromEntity(Entity* _entity, bool _includeTransformChildren);
    static void RemoveTagFromAllEntities(std::string_view _tag);
    static bool EntityHasTag(const Entity* _entity, std::string_view _tag);
    static std::vector<std::string> GetAllTagsFromEntity(const Entity* _entity);
    /// An entity that carries the tag twice is listed twice.
    static std::vector<Entity*> GetEntitiesByTag(std::string_view _tag);
    static Entity* GetEntityByIndex(int _entityIndex);

    static void AddComponentToEntity(Entity* _e, IComponent* _c);
    static void RemoveComponentFromEntity(IComponent* _c);

    /// In the order in which they were attached; empty also without an entity.
    static std::vector<IComponent*> GetComponentsByEntity(ComponentType _componentType, const Entity* _e);
    template <class T>
    static std::vector<T*> GetComponentsByEntity(const Entity* _e) {
        std::vector<T*> found;
        if (!_e) return found;
        for (const Ref<IComponent>& component : _e->m_components) {
            if (T* match = dynamic_cast<T*>(component.Get())) found.push_back(match);
        }
        return found;
    }
    static IComponent* GetComponentByEntity(ComponentType _componentType, const Entity* _e);
    template <class T>
    static T* GetComponentByEntity(const Entity* _e) {
        if (!_e) return nullptr;
        for (const Ref<IComponent>& component : _e->m_components) {
            if (T* match = dynamic_cast<T*>(component.Get())) return match;
        }
        return nullptr;
    }
    static std::vector<IComponent*> GetComponentsByType(ComponentType _componentType);
    static IComponent* GetComponentByIdentifier(const Entity* _e, int _identifier);
    static std::vector<IComponent*> GetComponentsByIdentifier(const Entity* _e, int _identifier);

    /// _removeFromList gives the entity back to the pool; without it an empty entity stays live.
    static void RemoveEntity(Entity* _e, bool _removeFromList = true, bool _removeImmediately = false,
                             bool _removeSharedMaterials = true);
    static void RemoveEntitiesByTag(std::string_view _tag, bool _removeImmediately = false);
    /// Children go before their parents. With _removeParents the whole hierarchy that _tc is part of goes.
    static void RemoveEntitiesByTransformComponentHierarchy(TransformC* _tc, bool _removeParents,
                                                            bool _removeImmediately = false);
    static void RemoveEntityByTransformComponent(TransformC* _tc, bool _removeChildren);
    /// All but the persistent ones.
    static void RemoveAllEntities();

    /// When the first goes, the second goes too, and with _bothWays the other way round.
    static void AddDestroyLink(Entity* _primary, Entity* _secondary, bool _bothWays);
    static void RemoveDestroyLinks(Entity* _entity);
    static void RemoveDestroyLink(Entity* _primary, Entity* _secondary);

    static void SetVisibilityOfEntity(Entity* _e, bool _visible);
    /// These give the entities whose state changed.
    static std::vector<Entity*> SetVisibilityOfEntitiesWithTag(std::string_view _tag, bool _visible);
    static void SetActivityOfEntity(Entity* _e, const ActivitySwitch& _how);
    static std::vector<Entity*> SetActivityOfEntitiesWithTag(const std::vector<std::string>& _tags,
                                                             const ActivitySwitch& _how);

    /// Near the end of each frame: removes what was queued.
    static void Update();

    static int LiveCount();
};
