/*
 * Keeps the registry of all entities: their pool, their tags, the queue of pending removals and
 * the links that make one entity go with another. Initialize must run first, since everything
 * reaches the registry through AllEntities. Entities list their components, but the components
 * belong to their systems, so a removal asks each system to take its own back before the entity
 * returns to the pool. A deferred removal only switches the entity off and queues it; Update later
 * does the rest through the same RemoveEntity. Handlers may remove further entities in the
 * meantime, which is why handles are tested again after such calls.
 */
#include "framework/Entity.h"

#include "base/Guard.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"

namespace {

// Holds handles, so a link left over from an entity that is gone doesn't apply to the next one in
// its slot.
struct DestroyLink {
    Handle<Entity> primary, secondary;
    bool bothWays;
};

struct EntityRegistry {
    DynamicArray<Entity> entities{100};
    /// By the entity's slot, since thousands of entities may go in one frame. One may carry a tag twice.
    std::vector<std::vector<std::string>> tags;
    // May hold the same entity more than once; Update drops all its entries together.
    std::vector<Handle<Entity>> removeList;
    std::vector<DestroyLink> destroyLinks;
};
std::unique_ptr<EntityRegistry> g_entities;

EntityRegistry& AllEntities() {
    if (!g_entities) ThrowNone("entity manager");
    return *g_entities;
}

// Tags belong to the slot and Entity::Reset doesn't clear them, so RemoveEntity must do it before
// the slot is used again. The table grows to the length of the whole pool at once. Growing moves
// the lists, so don't keep the reference across calls for other entities.
std::vector<std::string>& TagsOf(const Entity* entity) {
    std::vector<std::vector<std::string>>& tags = AllEntities().tags;
    const size_t slot = static_cast<size_t>(entity->m_index);
    if (slot >= tags.size()) tags.resize(static_cast<size_t>(AllEntities().entities.Length()));
    return tags[slot];
}

// Works from the component attached last to the first. It reads the list anew each time, since
// taking one component back can remove others or the entity itself.
void RemoveComponents(const Handle<Entity>& entity, bool removeSharedMaterials) {
    while (entity && !entity->m_components.empty()) {
        // A reference of its own, because the removal erases the entry from the list while the
        // component is still needed below.
        Ref<IComponent> last = entity->m_components.back();
        Guarded(last.Get(), "removal", [&] { last->RemoveFromSystem(removeSharedMaterials); });
        if (!entity) return;  // handlers heard of a body's end and removed the entity themselves
        // Some systems refuse: a body while collisions are handled, a transform without its scene object.
        if (last->p_entity == entity) EntityManager::RemoveComponentFromEntity(last);
        // Drops an entry that is still there after all that; otherwise the loop would meet the
        // same component forever.
        if (!entity->m_components.empty() && entity->m_components.back() == last)
            entity->m_components.pop_back();
    }
}

}  // namespace

// Without a current game this does nothing, and RemoveComponents then detaches the component
// itself.
void BasicComponent::RemoveFromSystem(bool) {
    if (Main::m_currentGame) Main::m_currentGame->RemoveComponent(this);
}

void Entity::Reset() {
    m_components.clear();
    m_componentsChecksum = 0;
    m_persistent = false;
    m_visible = true;
}

void EntityManager::Initialize() {
    g_entities = std::make_unique<EntityRegistry>();
}

// Takes persistent entities as well, unlike RemoveAllEntities. The registry goes last because
// RemoveEntity works on it. Without a registry it does nothing, so a second call does no harm.
void EntityManager::Shutdown() {
    if (!g_entities) return;
    Update();
    for (Entity* entity : AllEntities().entities.ToArray())
        RemoveEntity(entity, true, true);
    g_entities.reset();
}

Entity* EntityManager::AddEntity(const std::vector<std::string>& _tags) {
    Entity* entity = AllEntities().entities.AddItem();
    for (const std::string& tag : _tags)
        AddTagForEntity(entity, tag);
    // Reset leaves m_active alone, so it is set here for each new entity.
    entity->m_active = true;
    return entity;
}

Entity* EntityManager::AddEntity(std::string_view _tag) {
    return _tag.empty() ? AddEntity() : AddEntity(std::vector{std::string(_tag)});
}

TransformC* EntityManager::AddEntityWithTC(const std::vector<std::string>& _tags) {
    return TransformS::AddComponent(AddEntity(_tags));
}

TransformC* EntityManager::AddEntityWithTC(std::string_view _tag) {
    return AddEntityWithTC(std::vector{std::string(_tag)});
}

// The timer sits on the effect's own entity, so the two go together if the entity is removed
// early. The prefab is added to the transform, which therefore has to be made first.
TransformC* EntityManager::AddTimedFXEntity(const Engine::ObjectTemplate* _resource, Vector3 _pos,
                                            Vector3 _rotation, float _destroyAfterSecs, std::string_view _tag,
                                            TransformC* _parentTC) {
    Entity* entity = AddEntity(_tag);
    TimerS::AddComponent(entity, "Timer", _destroyAfterSecs, 0, true);
    TransformC* tc = TransformS::AddComponent(entity, _pos, _rotation);
    PrefabS::AddComponent(tc, Vector3(0), _resource);
    if (_parentTC) TransformS::ParentComponent(tc, _parentTC);
    return tc;
}

void EntityManager::AddTagForEntity(Entity* _entity, std::string_view _tag) {
    if (_entity) TagsOf(_entity).emplace_back(_tag);
}

// Takes out one occurrence only: an entity tagged twice with the same word still has the tag
// afterwards. RemoveTagFromAllEntities takes out every occurrence.
void EntityManager::RemoveTagFromEntity(Entity* _entity, std::string_view _tag) {
    if (!_entity) return;
    std::vector<std::string>& tags = TagsOf(_entity);
    const auto found = std::ranges::find(tags, _tag);
    if (found != tags.end()) tags.erase(found);
}

void EntityManager::RemoveAllTagsFromEntity(Entity* _entity, bool _includeTransformChildren) {
    if (!_entity) return;
    if (_includeTransformChildren) {
        for (TransformC* transform : GetComponentsByEntity<TransformC>(_entity)) {
            for (size_t i = 0; i < transform->childs.size(); ++i) {
                Entity* child = transform->childs[i]->p_entity;
                // A child transform can sit on the same entity. Following it would recurse without
                // end, and the outer loop visits it anyway.
                if (child != _entity) RemoveAllTagsFromEntity(child, true);
            }
        }
    }
    TagsOf(_entity).clear();
}

void EntityManager::RemoveTagFromAllEntities(std::string_view _tag) {
    for (std::vector<std::string>& tags : AllEntities().tags)
        std::erase(tags, _tag);
}

bool EntityManager::EntityHasTag(const Entity* _entity, std::string_view _tag) {
    return _entity && std::ranges::count(TagsOf(_entity), _tag) > 0;
}

std::vector<std::string> EntityManager::GetAllTagsFromEntity(const Entity* _entity) {
    return _entity ? TagsOf(_entity) : std::vector<std::string>();
}

std::vector<Entity*> EntityManager::GetEntitiesByTag(std::string_view _tag) {
    std::vector<Entity*> entities;
    for (Entity* entity : AllEntities().entities.ToArray())
        entities.insert(entities.end(), static_cast<size_t>(std::ranges::count(TagsOf(entity), _tag)),
                        entity);
    return entities;
}

Entity* EntityManager::GetEntityByIndex(int _entityIndex) {
    return AllEntities().entities.InSlot(_entityIndex);
}

// Switches the component on even if the entity is off. It doesn't take the component off an
// earlier entity, so the component must be on none.
void EntityManager::AddComponentToEntity(Entity* _e, IComponent* _c) {
    if (!_e || !_c) return;
    _c->m_active = _c->m_wasActive = true;
    _c->p_entity = _e;
    _e->m_components.push_back(_c);
    ++_e->m_componentsChecksum;
}

// Only detaches; giving the component back to its pool is up to the system, as
// ComponentPool::Remove does right after this call. The cleared p_entity makes a second Remove do
// nothing. The component must not be null.
void EntityManager::RemoveComponentFromEntity(IComponent* _c) {
    if (Entity* entity = _c->p_entity) {
        const auto found = std::find(entity->m_components.begin(), entity->m_components.end(), _c);
        if (found != entity->m_components.end()) entity->m_components.erase(found);
        ++entity->m_componentsChecksum;
    }
    _c->m_active = false;
    _c->m_wasActive = true;
    _c->p_entity = nullptr;
}

// The result is a list of its own, so the caller may detach components while walking it.
std::vector<IComponent*> EntityManager::GetComponentsByEntity(ComponentType _componentType,
                                                              const Entity* _e) {
    std::vector<IComponent*> found;
    if (!_e) return found;
    for (const Ref<IComponent>& component : _e->m_components) {
        if (component->m_componentType == _componentType) found.push_back(component);
    }
    return found;
}

IComponent* EntityManager::GetComponentByEntity(ComponentType _componentType, const Entity* _e) {
    if (!_e) return nullptr;
    for (const Ref<IComponent>& component : _e->m_components) {
        if (component->m_componentType == _componentType) return component;
    }
    return nullptr;
}

std::vector<IComponent*> EntityManager::GetComponentsByType(ComponentType _componentType) {
    std::vector<IComponent*> found;
    const DynamicArray<Entity>& entities = AllEntities().entities;
    for (int i = 0; i < entities.Count(); ++i) {
        for (IComponent* component : GetComponentsByEntity(_componentType, entities.At(i)))
            found.push_back(component);
    }
    return found;
}

// Needs an entity, unlike the searches by type. Components that were given no identifier have -1,
// so asking for -1 finds the first of those.
IComponent* EntityManager::GetComponentByIdentifier(const Entity* _e, int _identifier) {
    for (const Ref<IComponent>& component : _e->m_components) {
        if (component->m_identifier == _identifier) return component;
    }
    return nullptr;
}

std::vector<IComponent*> EntityManager::GetComponentsByIdentifier(const Entity* _e, int _identifier) {
    std::vector<IComponent*> found;
    for (const Ref<IComponent>& component : _e->m_components) {
        if (component->m_identifier == _identifier) found.push_back(component);
    }
    return found;
}

// Removes what is linked first, then either queues the entity or strips it of tags and components
// and gives it back. Persistence isn't looked at here.
void EntityManager::RemoveEntity(Entity* _e, bool _removeFromList, bool _removeImmediately,
                                 bool _removeSharedMaterials) {
    if (!_e) return;
    _e->m_active = false;
    std::vector<DestroyLink>& links = AllEntities().destroyLinks;
    for (size_t i = links.size(); i-- > 0;) {
        if (i >= links.size()) continue;  // a removal took links out as well
        const DestroyLink link = links[i];
        if (link.primary != _e && link.secondary != _e) continue;
        // The link goes before the removal it causes, so links in a ring come to an end: with A
        // and B linked both ways, removing A removes B, which finds no link back to A.
        links.erase(links.begin() + static_cast<ptrdiff_t>(i));
        if (link.primary == _e) {
            RemoveEntity(link.secondary, _removeFromList, _removeImmediately, true);
        } else if (link.bothWays) {
            RemoveEntity(link.primary, _removeFromList, _removeImmediately, true);
        }
    }
    // Until Update runs, a queued entity keeps its components and tags, so searches by tag still
    // find it. Its links are used up already, and the linked entities were queued by their own
    // calls above.
    if (!_removeImmediately) {
        for (const Ref<IComponent>& component : _e->m_components)
            component->m_active = false;
        AllEntities().removeList.push_back(_e);
        return;
    }
    // Handlers may remove the entity while its components go, after which _e must not be used; the
    // handle tells.
    const Handle<Entity> entity = _e;
    RemoveAllTagsFromEntity(_e, false);
    RemoveComponents(entity, _removeSharedMaterials);
    if (!entity || !_removeFromList) return;
    _e->m_persistent = false;
    AllEntities().entities.RemoveItem(
        _e);  // queued removals hold handles, so they don't reach the slot's next entity
}

void EntityManager::RemoveEntitiesByTag(std::string_view _tag, bool _removeImmediately) {
    for (const Handle<Entity> entity : GetEntitiesByTag(_tag))
        RemoveEntity(entity, true, _removeImmediately);
}

// Goes down to the deepest children first, always taking the last child until none is left.
void EntityManager::RemoveEntitiesByTransformComponentHierarchy(TransformC* _tc, bool _removeParents,
                                                                bool _removeImmediately) {
    if (!_tc) return;
    if (_removeParents) _tc = TransformS::GetRootTransformComponent(_tc);
    while (!_tc->childs.empty()) {
        Ref<TransformC> child = _tc->childs.back();
        RemoveEntitiesByTransformComponentHierarchy(child, false, _removeImmediately);
        // A deferred removal leaves the child in the list, so it is taken out here, or the loop
        // would never end. An immediate one may have taken it out already, hence the test.
        if (!_tc->childs.empty() && _tc->childs.back() == child) _tc->childs.pop_back();
    }
    RemoveEntity(_tc->p_entity, true, _removeImmediately);
}

// Always defers the removal, and needs a transform, unlike the method above. Without
// _removeChildren the child entities aren't removed here.
void EntityManager::RemoveEntityByTransformComponent(TransformC* _tc, bool _removeChildren) {
    while (_removeChildren && !_tc->childs.empty()) {
        Ref<TransformC> child = _tc->childs.front();
        RemoveEntitiesByTransformComponentHierarchy(child, false);
        if (!_tc->childs.empty() && _tc->childs.front() == child) _tc->childs.erase(_tc->childs.begin());
    }
    RemoveEntity(_tc->p_entity);
}

void EntityManager::RemoveAllEntities() {
    // Finishes the queued removals first. A persistent entity that was queued goes here too, since
    // Update doesn't look at m_persistent.
    Update();
    std::vector<Handle<Entity>> removed;
    for (Entity* entity : AllEntities().entities.ToArray()) {
        if (entity->m_persistent) continue;
        removed.push_back(entity);
        // Strips the entity but keeps its slot taken, also for what is linked to it, so the
        // pointers still to come in this walk aren't given back by it. The slots are returned in
        // the second loop.
        RemoveEntity(entity, false, true);
    }
    for (size_t i = removed.size(); i-- > 0;) {
        if (removed[i]) AllEntities().entities.RemoveItem(removed[i]);
    }
}

void EntityManager::AddDestroyLink(Entity* _primary, Entity* _secondary, bool _bothWays) {
    AllEntities().destroyLinks.push_back({_primary, _secondary, _bothWays});
}

void EntityManager::RemoveDestroyLinks(Entity* _entity) {
    std::erase_if(AllEntities().destroyLinks, [&](const DestroyLink& link) {
        return link.primary == _entity || link.secondary == _entity;
    });
}

// Removes the newest link that matches in this order only: a link from A to B isn't found by
// asking for B and A, even if it works both ways.
void EntityManager::RemoveDestroyLink(Entity* _primary, Entity* _secondary) {
    std::vector<DestroyLink>& links = AllEntities().destroyLinks;
    for (size_t i = links.size(); i-- > 0;) {
        if (links[i].primary != _primary || links[i].secondary != _secondary) continue;
        links.erase(links.begin() + static_cast<ptrdiff_t>(i));
        return;
    }
}

void EntityManager::SetVisibilityOfEntity(Entity* _e, bool _visible) {
    _e->m_visible = _visible;
    // Counts by index and reads the size each time, since a component's handler may change the
    // list.
    for (size_t i = 0; i < _e->m_components.size(); ++i)
        _e->m_components[i]->OnEntityVisibility(_visible);
}

std::vector<Entity*> EntityManager::SetVisibilityOfEntitiesWithTag(std::string_view _tag, bool _visible) {
    std::vector<Entity*> changed;
    for (Entity* entity : GetEntitiesByTag(_tag)) {
        // Also skips the second listing of an entity that carries the tag twice, so it is reported
        // once.
        if (entity->m_visible == _visible) continue;
        SetVisibilityOfEntity(entity, _visible);
        changed.push_back(entity);
    }
    return changed;
}

// Hands the whole switch on to the components, which find there the options not read here, such as
// physics and tcChildren.
void EntityManager::SetActivityOfEntity(Entity* _e, const ActivitySwitch& _how) {
    if (!_e) return;
    _e->m_active = _how.active;
    if (_how.visibility) _e->m_visible = _how.active;
    for (size_t i = 0; i < _e->m_components.size(); ++i) {
        Ref<IComponent> component = _e->m_components[i];
        // A component that was switched off on its own is passed over entirely: turning the entity
        // off and on again leaves it off, and its handler isn't called.
        if (!_how.setWasActive && !component->m_wasActive) continue;
        // A touch area keeps its m_active without affectTouchAreas, but its handler is still
        // called below.
        if (component->m_componentType != ComponentType::TouchArea || _how.affectTouchAreas) {
            component->m_active = _how.active;
        }
        component->OnEntityActivity(_how);
        // After switching off with setWasActive, a plain switch on passes over all these
        // components; only another one with setWasActive wakes them.
        if (_how.setWasActive) component->m_wasActive = _how.active;
    }
}

// Goes by entity and not by tag, so one with several of the tags is switched once. An entity
// already in the wanted state is left out, even if the other options would change something.
std::vector<Entity*> EntityManager::SetActivityOfEntitiesWithTag(const std::vector<std::string>& _tags,
                                                                 const ActivitySwitch& _how) {
    std::vector<Entity*> changed;
    for (Entity* entity : AllEntities().entities.ToArray()) {
        const bool isMeant = std::ranges::any_of(
            _tags, [entity](const std::string& tag) { return EntityHasTag(entity, tag); });
        if (!isMeant || entity->m_active == _how.active) continue;
        SetActivityOfEntity(entity, _how);
        changed.push_back(entity);
    }
    return changed;
}

// Takes the entity queued last first and goes on until the queue is empty, so what handlers queue
// meanwhile goes in the same call.
void EntityManager::Update() {
    std::vector<Handle<Entity>>& queue = AllEntities().removeList;
    while (!queue.empty()) {
        const Handle<Entity> last = queue.back();
        RemoveEntity(last, true, true);
        // Removals may have queued more; those go next, and this one is none by now.
        std::erase(queue, last);
    }
}

// Counts queued entities too, until Update has removed them.
int EntityManager::LiveCount() {
    return AllEntities().entities.Count();
}
