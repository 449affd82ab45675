#pragma once

#include <span>
#include <vector>

#include "base/Random.h"
#include "engine/Curve.h"
#include "engine/Renderer.h"

namespace Engine {

class Sprite;

/// A number that particles take: fixed, by chance, or changing with time.
struct ParticleValue {
    enum class Kind {
        Constant,      ///< max
        Between,       ///< by chance from min to max
        Curve,         ///< maxCurve times the multiplier
        BetweenCurves  ///< by chance from minCurve to maxCurve, times the multiplier
    };
    Kind kind = Kind::Constant;
    float min = 0, max = 0;
    Curve minCurve, maxCurve;
    float multiplier = 1;

    ParticleValue(float constant = 0) : max(constant) {}
    ParticleValue(float lowest, float highest) : kind(Kind::Between), min(lowest), max(highest) {}
    ParticleValue(Curve curve, float times)
        : kind(Kind::Curve), maxCurve(std::move(curve)), multiplier(times) {}

    /// `chance` chooses from 0, the lowest, to 1.
    float At(float time, float chance) const;
    bool IsZero() const { return kind == Kind::Constant && max == 0; }
};

/// In object templates: 5, [3, 6], {"curve": CURVE, "times": 10} or {"from": CURVE, "to": CURVE, "times":
/// 10}.
bool ReadValue(const Document& node, ParticleValue& value);

/// One particle as a plain record, which may be read and written. Positions and speeds are in the system's
/// space.
struct Particle {
    Vector3 position{0}, velocity{0};
    float life = 0;  ///< seconds that are left; below 0 it is gone
    float lifetime = 1;
    Vector3 size{1};
    Vector3 rotation{0};  ///< degrees
    Color color;
    uint32_t seed = 0;  ///< decides what chance does to it
};

/// Many small pictures that are sent out, move and fade. Values are plain and may change while it plays.
class ParticleSystem final : public Renderer {
  public:
    COMPONENT(ParticleSystem)

    // --- Playing. The calls reach the systems below the object, too, unless they are told not to.
    /// Begins to send out, or goes on after a pause.
    void Play(bool withChildren = true);
    /// Everything stands still.
    void Pause(bool withChildren = true);
    /// Sends nothing out any more; what flies lives on.
    void Stop(bool withChildren = true);
    /// Takes all particles away.
    void Clear(bool withChildren = true);
    /// Sends out that many at once, also when it is stopped.
    void Emit(int count);
    /// Moves this system on by hand.
    void Simulate(float seconds);

    bool IsPlaying() const { return m_playing && !m_paused; }
    bool IsPaused() const { return m_paused; }
    bool IsStopped() const { return !m_playing && !m_paused; }
    /// It may still send out, or some fly.
    bool IsAlive() const { return m_playing || !m_particles.empty(); }

    const std::vector<Particle>& Particles() const { return m_particles; }
    void SetParticles(std::span<const Particle> particles);
    /// Each system has a seed of its own from the start.
    void SetSeed(int32_t seed) { m_random.Seed(seed); }

    // --- What is sent out.
    bool m_playsFromStart = true;
    bool m_emits = true;  ///< off, only Emit sends out
    float m_duration = 5;
    bool m_loops = true;  ///< else it stops after the duration
    float m_simulationSpeed = 1;
    int m_maximum = 1000;
    /// Particles for each second, over the duration.
    ParticleValue m_rate = 10;
    struct Burst {
        float time = 0;
        int min = 1, max = 1;  ///< how many, both ends included
        int times = 1;         ///< 0 repeats it to the end
        float interval = 0.01f;
    };
    std::vector<Burst> m_bursts;

    // --- How they begin. Values over time follow the duration.
    ParticleValue m_lifetime = 5, m_speed = 5;
    /// x is for all axes unless they are separate.
    ParticleValue m_size[3] = {1, 1, 1};
    bool m_sizeByAxis = false;
    /// In degrees; z is the turn on the screen, and the only one unless they are separate.
    ParticleValue m_rotation[3];
    bool m_rotationByAxis = false;
    Color m_color, m_otherColor;  ///< by chance between the two

    // --- How they live. Values over time follow each particle's life.
    /// Speed gained downwards for each second.
    float m_gravity = 0;
    ParticleValue m_force[3];
    ParticleValue m_spin;  ///< degrees for each second
    Gradient m_colorOverLife;
    ParticleValue m_sizeOverLife = 1;
    /// Particles stay where they are when the object moves on; else they move with it.
    bool m_inWorld = true;

    // --- Where they begin, in the object's space, and which way they go.
    struct Shape {
        enum class Kind {
            Point,   ///< upwards
            Circle,  ///< outwards, in the x-y plane
            Box,     ///< upwards
            Cone,    ///< upwards within the angle, from a line of twice the radius
            Mesh     ///< anywhere on the triangles, away from the mesh's origin
        };
        Kind kind = Kind::Point;
        Vector3 position{0}, scale{1};
        float radius = 1;
        float thickness = 1;  ///< share of the radius that is used: 0 only the edge, 1 all
        float angle = 25;
        Ref<Mesh> mesh;
    };
    Shape m_shape;

    // --- How they look.
    /// Shown for each particle; none shows squares that face the camera.
    Ref<Mesh> m_mesh;
    /// The part of the texture that is used; none uses all of it.
    Ref<Sprite> m_sprite;
    /// The texture holds frames in rows, from the top left. Those from the first to the last run through once
    /// in a life, or each particle keeps one by chance.
    int m_columns = 1, m_rows = 1;
    int m_firstFrame = 0, m_lastFrame = -1;  ///< -1: the last of the texture
    bool m_keepsFrame = false;

    Bounds WorldBounds() const override;
    void Draw(DrawList& list) override;

  private:
    void OnCreated() override;
    void OnUpdate() override;
    void ReadFields(const TemplateFields& fields) override;

    template <class Call>
    void ForChildren(Call call);
    void SendOut(float from, float to);
    void AddOne();
    std::pair<Vector3, Vector3> Begin();
    void Move(float seconds);
    glm::mat3 AxesOf(const Particle& particle, const glm::mat3& camera, Vector3 scale, float age) const;
    Vector2 FrameOf(const Particle& particle, float age) const;
    void BuildMesh(Mesh& shown, const SceneObject& camera) const;

    std::vector<Particle> m_particles;
    Random m_random;
    Ref<Mesh> m_shown;
    float m_time = 0;
    float m_due = 0;  ///< the part of a particle that the rate has saved up
    bool m_playing = false, m_paused = false;
};

}  // namespace Engine
