/*
 * Two benchmarks set the framework's work against plain code that does a similar job. Each
 * preparing lambda starts the framework, builds its scene and returns a Contest, whose closures
 * share that scene through captured pointers. The first compares whole frames with a loop over
 * plain structures. The second compares meshes added as components with the same meshes on bare
 * scene objects, and both of its sides hang them on the same 200 entities.
 */
#include "base/Random.h"
#include "benchmarks/Ratio.h"
#include "benchmarks/RunningFramework.h"
#include "engine/Material.h"
#include "engine/Renderer.h"

using namespace Engine;

namespace {

// The entities must be a multiple of the active ones. With 2000 / 200 = 10, every tenth entity
// gets a tween and a timer. With 2005 entities the step would still be 10, and entity 2000 would
// ask for move 200 of a list that ends at 199.
constexpr int kEntities = 2000, kActive = 200, kFrames = 10;
/// Tweens go back and forth, and timers never run out, so that all frames cost the same.
constexpr float kTweenSeconds = 5;
constexpr double kTimerSeconds = 1e12;

/// The same as plain data.
struct Place {
    Vector3 position{0}, scale{1};
    Quaternion rotation = kNoRotation;
    bool updatePosition = true, updatedPosition = false;
};
struct Move {
    Vector3 start{0}, end{0};
    float time = 0;
    // Step() follows this without a check, so each move needs its target before the first step.
    Place* target = nullptr;
};
struct Alarm {
    double time = 0;
};

struct PlainWorld {
    std::vector<Place> places = std::vector<Place>(kEntities);
    std::vector<Move> moves = std::vector<Move>(kActive);
    std::vector<Alarm> alarms = std::vector<Alarm>(kActive);
    int rung = 0;

    void Step() {
        for (Move& move : moves) {
            move.time += Main::m_dt;
            if (move.time >= kTweenSeconds) {
                // Subtracting keeps the overshoot: a time of 5.01 goes on at 0.01 in the new
                // direction. One subtraction is enough while a frame is shorter than the tween.
                move.time -= kTweenSeconds;
                std::swap(move.start, move.end);
            }
            for (int axis = 0; axis < 3; ++axis) {
                // The tween takes a start and a change, not an end. From 0 to 10 the change is 10,
                // and after the swap it is -10.
                move.target->position[axis] =
                    Easing::tween(TweenStyle::QuadInOut, move.time, kTweenSeconds, move.start[axis],
                                  move.end[axis] - move.start[axis]);
            }
            // Set before the places are visited, so that the change shows in this same step.
            move.target->updatePosition = true;
        }
        // The request becomes the result and is cleared. A place without a move is reported once,
        // in the first step, because its flag starts as true.
        for (Place& place : places)
            place.updatedPosition = std::exchange(place.updatePosition, false);
        for (Alarm& alarm : alarms) {
            alarm.time += Main::m_dt;
            if (alarm.time >= kTimerSeconds) ++rung;
        }
    }
};

/// A frame of 2,000 entities with transforms and sprites, 200 tweens and 200 timers, against a bare loop over
/// the same data.
const bool g_frame = CompareTimes("framework_frame", [] {
    StartFramework();
    SpriteSheet* sheet = SpriteS::AddSpriteSheet(CameraS::m_uiCamera, nullptr, nullptr);
    // The moves point into this world's places, so the closure must share the world. A copy would
    // leave its moves aimed at the places of the original.
    auto plain = std::make_shared<PlainWorld>();
    for (int i = 0; i < kEntities; ++i) {
        TransformC* tc = EntityManager::AddEntityWithTC();
        SpriteS::AddComponent(tc, New<Frame>(0.0f, 0.0f, 32.0f, 32.0f, sheet));
        if (i % (kEntities / kActive)) continue;
        const Vector3 end(i, 10, 0);
        TweenC* tween = TweenS::AddTransformTween(tc, TweenedProperty::Position, TweenStyle::QuadInOut, end,
                                                  kTweenSeconds, 0, false);
        TweenS::SetAdditionalTweenProperties(tween, -1, true, TweenStyle::QuadInOut);
        TimerS::AddComponent(tc->p_entity, "", kTimerSeconds, 0, false);
        Move& move = plain->moves[static_cast<size_t>(i / (kEntities / kActive))];
        move.target = &plain->places[static_cast<size_t>(i)];
        move.end = end;
    }
    // One frame runs untimed, so that what only a first frame does is not measured.
    StepFramework();
    return Contest{
        .measured =
            [] {
                for (int i = 0; i < kFrames; ++i)
                    StepFramework();
            },
        .baseline =
            [plain] {
                for (int i = 0; i < kFrames; ++i)
                    plain->Step();
            },
    };
});

Mesh* NewPanel() {
    Mesh* mesh = Mesh::Quad(20, 10);
    mesh->m_colors.assign(4, kWhite);
    return mesh;
}

/// A screen is built anew: 200 elements drop their 10 meshes each and make new ones, against the same meshes
/// on objects of the engine alone.
const bool g_prefabs = CompareTimes("prefab_meshes", [] {
    StartFramework();
    Ref<Material> material = New<Material>(Shader::Find("Sprites/Default"));
    auto elements = std::make_shared<std::vector<TransformC*>>();
    for (int i = 0; i < 200; ++i)
        elements->push_back(EntityManager::AddEntityWithTC());
    // What the baseline made in its last call. It is empty at first, so the first call has nothing
    // to destroy.
    auto objects = std::make_shared<std::vector<SceneObject*>>();
    return Contest{
        .measured =
            [=] {
                for (TransformC* element : *elements) {
                    PrefabS::RemoveComponentsByEntity(element->p_entity);
                    for (int i = 0; i < 10; ++i) {
                        PrefabS::AddMeshComponent(element, {0, 0, i}, NewPanel(), material,
                                                  CameraS::m_uiCamera);
                    }
                }
                Scene::DestroyMarked();
                EndFrame();
            },
        .baseline =
            [=] {
                for (SceneObject* object : *objects)
                    object->Destroy();
                // The pointers must go before the list is filled again, or the next call would
                // destroy the same objects twice.
                objects->clear();
                for (TransformC* element : *elements) {
                    for (int i = 0; i < 10; ++i) {
                        SceneObject* object = objects->emplace_back(SceneObject::Create());
                        object->SetParent(element->transform, false);
                        object->SetLocalPosition({0, 0, i});
                        object->SetLayer(15);
                        MeshRenderer* renderer = object->Add<MeshRenderer>();
                        renderer->SetSharedMaterial(material);
                        renderer->SetMesh(NewPanel());
                    }
                }
                Scene::DestroyMarked();
                EndFrame();
            },
    };
});

}  // namespace
