/*
 * Compares two kinds of engine motion, posing skeletons and simulating particles, with the bare
 * arithmetic behind them. Each function resets the scene, builds the engine's objects and a plain
 * copy of the workload, and returns both as closures. The plain sides keep their arrays inside
 * mutable closures, so their results carry over from call to call.
 */
#include "benchmarks/Ratio.h"
#include "engine/Camera.h"
#include "engine/Particles.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Skeleton.h"
#include "engine/SkeletonPose.h"

using namespace Engine;

namespace {

using Place = SkeletonPose::Place;

// Multiplies up * local: the local offset is turned and scaled by the parent before the parent's
// offset is added. If up doubles everything and is offset by 1 along x, a local x of 3 ends at 2 *
// 3 + 1 = 7. Swapping the arguments gives another result.
Place Times(const Place& up, const Place& local) {
    return {up.a * local.a + up.b * local.c,        up.a * local.b + up.b * local.d,
            up.c * local.a + up.d * local.c,        up.c * local.b + up.d * local.d,
            up.a * local.x + up.b * local.y + up.x, up.c * local.x + up.d * local.y + up.y};
}

/// An army that runs, against multiplying as many matrices that are there already.
Contest PoseSkeletons() {
    Scene::Reset();
    SkeletonData* data = Resources::Load<SkeletonData>("units/soldier");
    std::vector<SkeletonAnimation*> army;
    for (int i = 0; i < 1500; ++i) {
        // Each soldier starts 0.01 seconds after the one before, so soldier 100 is a second ahead
        // of the first and they do not all share one pose.
        army.push_back(SkeletonAnimation::Create(data));
        army.back()->Play(0, "Run", true)->SetTime(static_cast<float>(i) * 0.01f);
    }
    const std::vector<SkeletonModel::Bone>& bones = data->Model().bones;
    std::vector<int> parents;
    for (const SkeletonModel::Bone& bone : bones)
        parents.push_back(bone.parent);
    // The first four numbers are a pure rotation, since 0.8 * 0.8 + 0.6 * 0.6 = 1, so products do
    // not grow or shrink along a chain of bones.
    std::vector<Place> locals(army.size() * bones.size(), Place{0.8f, -0.6f, 0.6f, 0.8f, 0.1f, 0.2f});
    std::vector<Place> places(locals.size());

    return {[army] {
                for (SkeletonAnimation* body : army) {
                    body->Update(1 / 60.0f);
                    body->BonePosition(0);  // makes the pose
                }
            },
            [=]() mutable {
                for (size_t start = 0; start < places.size(); start += parents.size()) {
                    for (size_t i = 0; i < parents.size(); ++i) {
                        const size_t up = static_cast<size_t>(parents[i]);
                        // A parent must come before its children in the list, as its place is read
                        // from this same pass. For a root the index is negative and its cast is
                        // meaningless, but the condition keeps it from being used.
                        places[start + i] =
                            parents[i] < 0 ? locals[start + i] : Times(places[start + up], locals[start + i]);
                    }
                }
            }};
}

// Takes the draws and drops them, so that the time is that of making the mesh. The camera must not
// be null, because For() dereferences it.
struct Taker : DrawList {
    explicit Taker(const Camera* looks) : camera(looks) {}
    void Add(const Mesh&, const Material&, const Matrix4&, const Properties*, Texture*) override {}
    const Camera& For() const override { return *camera; }
    const Camera* camera;
};

/// 5,000 particles that move, fade and are made into a mesh, against moving as many points and writing four
/// corners for each.
Contest MoveParticles() {
    Scene::Reset();
    const Camera* camera = SceneObject::Create()->Add<Camera>();
    ParticleSystem* system = SceneObject::Create()->Add<ParticleSystem>();
    system->SetSharedMaterial(New<Material>(nullptr));
    // With no new particles and a lifetime of 1e6 seconds, or 60 million calls of 1/60 second, the
    // number stays at the 5,000 emitted below.
    system->m_maximum = 5000;
    system->m_rate = 0;
    system->m_lifetime = 1e6f;
    system->m_gravity = 0.1f;
    system->m_colorOverLife = Gradient({{0, kWhite}, {1, kBlack}}, {{0, 1}, {1, 0}});
    system->Emit(5000);

    struct Point {
        Vector3 position{0}, velocity{1};
    };
    std::vector<Point> points(5000);
    std::vector<Vector3> corners(20000);
    std::vector<Color> colors(20000);
    return {[=] {
                system->Simulate(1 / 60.0f);
                Taker taker(camera);
                system->Draw(taker);
            },
            [=]() mutable {
                for (size_t i = 0; i < points.size(); ++i) {
                    points[i].position += points[i].velocity * (1 / 60.0f);
                    for (size_t corner = 0; corner < 4; ++corner) {
                        // All four corners get the same point: the baseline counts the writes, not
                        // the shaping of a quad.
                        corners[i * 4 + corner] = points[i].position;
                        colors[i * 4 + corner] = kWhite;
                    }
                }
            }};
}

const bool registered =
    CompareTimes("skeleton_pose", PoseSkeletons) && CompareTimes("particles_move", MoveParticles);

}  // namespace
