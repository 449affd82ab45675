/*
 * Runs the frames of one static scene state: root objects, lists of components by step, waiting
 * callbacks, marked objects and loads. Component::UpdateWorking lists a component through Join,
 * and the passes of Update call it until it stops working. Calls may add to these lists while they
 * run, so loops go by index or over a copy. DestroyMarked carries out what was marked and then
 * moves the loads on, which swap the scene.
 */
#include "engine/Scene.h"

#include "base/Guard.h"
#include "engine/Camera.h"
#include "engine/Template.h"
#include "engine/Time.h"

namespace Engine {

namespace {

// Due once both its frame and its time are reached; the one not asked for is 0. An empty callback
// marks a spent entry.
struct LaterCall {
    Ref<Component> owner;
    int64_t frame;
    double time;
    bool atFrameEnd;
    Delegate<void()> callback;
};

struct SceneState {
    ObjectList roots;
    std::vector<Ref<SceneObject>> toDestroy;
    std::vector<Ref<Component>> starting, updating, lateUpdating, willDraw;
    std::vector<LaterCall> laterCalls;
    std::vector<Ref<SceneLoad>> loads;
};

SceneState& TheScene() {
    static SceneState* state = new SceneState;  // outlives static objects that still hold scene objects
    return *state;
}

SceneObject* FindBelow(const std::vector<Ref<SceneObject>>& objects, std::string_view name) {
    for (const Ref<SceneObject>& object : objects) {
        if (object->Name() == name) return object;
        if (SceneObject* found = FindBelow(object->Children(), name)) return found;
    }
    return nullptr;
}

int CountAll(const std::vector<Ref<SceneObject>>& objects) {
    int count = static_cast<int>(objects.size());
    for (const Ref<SceneObject>& object : objects)
        count += CountAll(object->Children());
    return count;
}

}  // namespace

ObjectList& Scene::RootList() {
    return TheScene().roots;
}

const std::vector<Ref<SceneObject>>& Scene::Roots() {
    return RootList().Items();
}

SceneObject* Scene::Find(std::string_view name) {
    return FindBelow(Roots(), name);
}

int Scene::ObjectCount() {
    return CountAll(Roots());
}

// --- Steps

void Scene::Join(Component* component) {
    SceneState& scene = TheScene();
    // The bit in m_listed stands for the entry. A component switched off and on again between
    // passes is still listed, and without the bit it would be listed twice.
    const auto join = [component](uint8_t step, std::vector<Ref<Component>>& list) {
        if (!(component->m_steps & step) || component->m_listed & step) return;
        component->m_listed |= step;
        list.emplace_back(component);
    };
    if (!component->m_started) join(Component::kStart, scene.starting);
    join(Component::kUpdate, scene.updating);
    join(Component::kLateUpdate, scene.lateUpdating);
    join(Component::kWillDraw, scene.willDraw);
}

// Calls and compacts in one go: of four entries whose second has stopped, the third and fourth
// move to slots 1 and 2, `kept` ends at 3 and slot 3 is erased. Newcomers from slot 4 on close up.
template <class Call>
void Scene::ForWorking(std::vector<Ref<Component>>& list, uint8_t step, Call&& call) {
    // Those that stopped working leave the list on the way; those that join now stand behind `count`.
    const size_t count = list.size();
    size_t kept = 0;
    for (size_t i = 0; i < count; ++i) {
        Component* component = list[i];
        if (component->m_working) call(component);
        if (!component->m_working) {
            component->m_listed &= static_cast<uint8_t>(~step);
            continue;
        }
        if (kept != i) list[kept] = std::move(list[i]);
        ++kept;
    }
    list.erase(list.begin() + static_cast<ptrdiff_t>(kept), list.begin() + static_cast<ptrdiff_t>(count));
}

void Scene::Start(Component* component) {
    if (component->m_started || !(component->m_steps & Component::kStart)) return;
    component->m_started = true;
    component->Run("OnStart", &Component::OnStart);
}

void Scene::RunStarts() {
    // Takes the list out first, so newcomers wait for the next run. A component that isn't working
    // loses its entry but stays unstarted, and Join lists it again later.
    for (Component* component : std::exchange(TheScene().starting, {})) {
        component->m_listed &= static_cast<uint8_t>(~Component::kStart);
        if (component->m_working) Start(component);
    }
}

void Scene::Update() {
    SceneState& scene = TheScene();
    RunStarts();
    ForWorking(scene.updating, Component::kUpdate, [](Component* component) {
        // Components that an OnStart in RunStarts brought in are already in this pass but not
        // started. OnStart may also switch the component off, hence the check after it.
        Start(component);
        if (component->m_working) component->Run("OnUpdate", &Component::OnUpdate);
    });
    RunLaterCalls(false);
    RunStarts();
    ForWorking(scene.lateUpdating, Component::kLateUpdate, [](Component* component) {
        Start(component);
        if (component->m_working) component->Run("OnLateUpdate", &Component::OnLateUpdate);
    });
    RunLaterCalls(true);
    // Calls nothing and just drops what stopped working, as WillDraw never shortens this list.
    ForWorking(scene.willDraw, Component::kWillDraw, [](Component*) {});
}

void Scene::WillDraw(Camera& camera) {
    // What is called may let another camera draw.
    const std::vector<Ref<Component>>& list = TheScene().willDraw;
    for (size_t i = 0; i < list.size(); ++i) {
        Component* component = list[i];
        if (!component->m_working || !(camera.m_layers >> component->m_owner->Layer() & 1)) continue;
        Guarded(component, "OnWillDraw", [&] { component->OnWillDraw(camera); });
    }
}

// --- Calls that come later

void Component::CallAfterFrames(int frames, Delegate<void()> callback) {
    // Asked for in frame 10 with 2 frames, it is due from frame 12 on. With 0 it waits for the
    // next pass at a frame's end.
    TheScene().laterCalls.push_back({this, Time::Frame() + frames, 0, frames <= 0, std::move(callback)});
}

void Component::CallAfterSeconds(float seconds, Delegate<void()> callback) {
    TheScene().laterCalls.push_back(
        {this, 0, Time::ScaledSinceStart() + seconds, false, std::move(callback)});
}

void Scene::RunLaterCalls(bool atFrameEnd) {
    std::vector<LaterCall>& calls = TheScene().laterCalls;
    const size_t count = calls.size();
    for (size_t i = 0; i < count; ++i) {
        if (calls[i].owner->IsRetired()) {
            calls[i].callback = nullptr;
            continue;
        }
        if (calls[i].atFrameEnd != atFrameEnd || Time::Frame() < calls[i].frame ||
            Time::ScaledSinceStart() < calls[i].time)
            continue;
        // Runs from a copy, since the callback may add later calls and so make the vector move its
        // entries.
        const Delegate<void()> callback = calls[i].callback;
        calls[i].callback = nullptr;
        Guarded(calls[i].owner.Get(), "later call", callback);
    }
    std::erase_if(calls, [](const LaterCall& call) { return !call.callback; });
}

// --- Destruction

void Scene::MarkForDestruction(SceneObject* object) {
    TheScene().toDestroy.emplace_back(object);
}

void Scene::DestroyMarked() {
    std::vector<Ref<SceneObject>>& list = TheScene().toDestroy;
    // The size is read anew, so what last steps mark goes in this same pass. The local Ref holds
    // the object when the list grows.
    for (size_t i = 0; i < list.size(); ++i)
        Ref<SceneObject>(list[i])->DestroyNow();
    list.clear();

    std::vector<Ref<SceneLoad>>& loads = TheScene().loads;
    for (size_t i = 0; i < loads.size(); ++i)
        Ref<SceneLoad>(loads[i])->Step();
    std::erase_if(loads, [](const Ref<SceneLoad>& load) { return load->IsDone(); });
}

void Scene::Clear() {
    // A copy, since destruction changes the list. Roots made by last steps aren't in it and stay.
    const std::vector<Ref<SceneObject>> roots = Roots();
    for (const Ref<SceneObject>& root : roots) {
        if (!root->m_survivesSceneChange) root->DestroyNow();
    }
}

void Scene::Reset() {
    // The last steps of some may make new objects.
    while (!Roots().empty()) {
        const std::vector<Ref<SceneObject>> roots = Roots();
        for (const Ref<SceneObject>& root : roots)
            root->DestroyNow();
    }
    TheScene() = {};
}

// --- Changes of the scene

SceneLoad* SceneLoad::Begin(std::string path, bool holdBack) {
    SceneLoad* load = New<SceneLoad>();
    load->m_path = std::move(path);
    load->m_heldBack = holdBack;
    TheScene().loads.emplace_back(load);
    return load;
}

void SceneLoad::Step() {
    // One stage a call: the first loads, a later one changes the scene. With nothing at the path
    // the load is done and the present scene stays.
    if (!m_template) {
        m_template = Resources::Load<ObjectTemplate>(m_path);
        m_done = !m_template;
        return;
    }
    if (m_heldBack) return;
    m_done = true;
    // Clearing comes first, or the new scene's roots would go with the old ones.
    Scene::Clear();
    m_template->Instantiate();
}

}  // namespace Engine
