/*
 * Times the scene with Google Benchmark: making, copying, stepping, moving and dropping objects.
 * What stands before or after the loop over `state` is not timed, so setup is kept out of it. The
 * benchmarks share one scene, so those that make objects also reset it; otherwise the next one
 * would carry the leftovers along.
 */
#include <benchmark/benchmark.h>

#include "engine/Renderer.h"
#include "engine/Scene.h"
#include "engine/Time.h"

namespace Engine {
namespace {

class Spinner : public Component {
  public:
    COMPONENT(Spinner)
    float m_angle = 0;

  private:
    void OnUpdate() override { m_angle += Time::Delta(); }
};

void MakeAndDropMeshes(benchmark::State& state) {
    SceneObject* parent = SceneObject::Create();
    for (auto _ : state) {
        // All 10,000 objects are alive together before the first is destroyed, unlike in
        // CopyObjects, where a copy is destroyed as soon as it is made.
        std::vector<Handle<SceneObject>> made;
        for (int i = 0; i < 10000; ++i) {
            SceneObject* object = SceneObject::Create("Mesh");
            object->SetParent(parent, false);
            object->SetLocalPosition({1, 2, 3});
            object->Add<MeshRenderer>()->SetMesh(Mesh::Quad());
            made.emplace_back(object);
        }
        for (const Handle<SceneObject>& object : made)
            object->Destroy();
        // Inside the loop, so that the removal counts and objects do not pile up under the parent
        // from round to round.
        Scene::DestroyMarked();
        EndFrame();
    }
    Scene::Reset();
    EndFrame();
}
BENCHMARK(MakeAndDropMeshes)->Unit(benchmark::kMillisecond);

void MakeObjects(benchmark::State& state) {
    for (auto _ : state) {
        for (int i = 0; i < 10000; ++i)
            SceneObject::Create("Mesh");
        // The reset is timed too: a round is making 10,000 objects and clearing them all away.
        Scene::Reset();
        EndFrame();
    }
}
BENCHMARK(MakeObjects)->Unit(benchmark::kMillisecond);

// The same number of quads as in MakeAndDropMeshes without any objects, which tells how much of
// that time is due to the meshes.
void MakeMeshesOnly(benchmark::State& state) {
    for (auto _ : state) {
        for (int i = 0; i < 10000; ++i)
            Mesh::Quad();
        EndFrame();
    }
}
BENCHMARK(MakeMeshesOnly)->Unit(benchmark::kMillisecond);

void StepObjects(benchmark::State& state) {
    for (int i = 0; i < 2000; ++i)
        SceneObject::Create()->Add<Spinner>();
    for (auto _ : state)
        Scene::Update();
    Scene::Reset();
    EndFrame();
}
BENCHMARK(StepObjects)->Unit(benchmark::kMicrosecond);

// The counterpart of StepObjects: as many objects, but with a renderer that is given no mesh in
// place of a Spinner.
void IdleObjects(benchmark::State& state) {
    for (int i = 0; i < 2000; ++i)
        SceneObject::Create()->Add<MeshRenderer>();
    for (auto _ : state)
        Scene::Update();
    Scene::Reset();
    EndFrame();
}
BENCHMARK(IdleObjects)->Unit(benchmark::kMicrosecond);

// The original is a tree of four objects, a renderer at the root and three spinning children.
void CopyObjects(benchmark::State& state) {
    SceneObject* original = SceneObject::Create();
    original->Add<MeshRenderer>();
    for (int i = 0; i < 3; ++i) {
        SceneObject* child = SceneObject::Create();
        child->SetParent(original);
        child->Add<Spinner>();
    }
    for (auto _ : state) {
        for (int i = 0; i < 1000; ++i)
            original->Copy()->Destroy();
        Scene::DestroyMarked();
        EndFrame();
    }
    Scene::Reset();
    EndFrame();
}
BENCHMARK(CopyObjects)->Unit(benchmark::kMillisecond);

void MoveUnits(benchmark::State& state) {
    SceneObject* field = SceneObject::Create();
    std::vector<SceneObject*> units;
    for (int i = 0; i < 2000; ++i) {
        SceneObject* unit = SceneObject::Create();
        unit->SetParent(field);
        SceneObject* picture = SceneObject::Create();
        picture->SetParent(unit);
        units.push_back(unit);
    }
    float x = 0;
    for (auto _ : state) {
        for (SceneObject* unit : units) {
            unit->SetPosition({x += 0.01f, 0, 0});
            // The child is asked right after its parent has moved, so the move has to reach it in
            // every turn. DoNotOptimize keeps the otherwise unused result from being optimized
            // away.
            benchmark::DoNotOptimize(unit->Child(0)->ToWorld());
        }
    }
    Scene::Reset();
    EndFrame();
}
BENCHMARK(MoveUnits)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
