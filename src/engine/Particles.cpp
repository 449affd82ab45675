/*
 * Simulates small pictures or meshes that are sent out, move, age and vanish, and draws them as
 * one mesh. In each frame Simulate() first moves the living particles and then lets the system's
 * own clock run on, sending out new ones by rate and by bursts. What is fixed at birth is drawn
 * from the system's random numbers; what varies later comes from the age and from a hash of the
 * particle's seed. Particles live in the world or in the object's space, as m_inWorld says, and
 * that decides whether places and scales are converted at birth or when drawn.
 */
#include "engine/Particles.h"

#include <algorithm>
#include <cmath>

#include "base/Document.h"
#include "engine/Camera.h"
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "engine/Time.h"

namespace Engine {

namespace {

/// What chance decides for a particle all its life; one number for each use.
enum Use : uint32_t { kForceX, kForceY, kForceZ, kSpin, kSize, kFrame };

// Mixes the seed and the use into a number from 0 up to but not including 1. The same pair gives
// the same number in every frame, so nothing but the seed has to be stored. The shift leaves 24
// bits, which a float holds exactly; more could round up to 1.
float Chance(uint32_t seed, uint32_t use) {
    uint32_t mixed = (seed + use) * 0x9E3779B1u;
    mixed = (mixed ^ mixed >> 15) * 0x85EBCA77u;
    return static_cast<float>(mixed >> 8) * 0x1p-24f;
}

/// Three values, for x, y and z.
void ReadAxes(const TemplateFields& fields, std::string_view name, ParticleValue (&axes)[3], bool& byAxis) {
    std::vector<ParticleValue> values;
    fields.Read(name, values);
    for (size_t i = 0; i < std::min(values.size(), std::size(axes)); ++i)
        axes[i] = values[i];
    byAxis = !values.empty();
}

constexpr Vector3 kSquare[] = {{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}};
constexpr Vector2 kSquareUvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
constexpr uint32_t kSquareTriangles[] = {0, 1, 2, 0, 2, 3};

}  // namespace

// The time goes from 0 to 1 and only matters to curves; the chance picks a place between two ends,
// so Between 2 and 4 gives 2.5 at 0.25. A constant is kept in max.
float ParticleValue::At(float time, float chance) const {
    switch (kind) {
        case Kind::Constant:
            return max;
        case Kind::Between:
            return Lerp(min, max, chance);
        case Kind::Curve:
            return maxCurve.Evaluate(time) * multiplier;
        case Kind::BetweenCurves:
            return Lerp(minCurve.Evaluate(time), maxCurve.Evaluate(time), chance) * multiplier;
    }
    return 0;
}

// Tries a number, then a pair for chance to choose between, then an object with one curve or two.
// On false the value already has another kind and multiplier.
bool ReadValue(const Document& node, ParticleValue& value) {
    if (TemplateFields::ReadPart(node, value.max)) {
        value.kind = ParticleValue::Kind::Constant;
        return true;
    }
    if (Vector2 ends; TemplateFields::ReadPart(node, ends)) {
        value = ParticleValue(ends.x, ends.y);
        return true;
    }
    value.multiplier = static_cast<float>(node["times"].AsDouble(1));
    value.kind = ParticleValue::Kind::Curve;
    if (ReadValue(node["curve"], value.maxCurve)) return true;
    value.kind = ParticleValue::Kind::BetweenCurves;
    return ReadValue(node["from"], value.minCurve) && ReadValue(node["to"], value.maxCurve);
}

void ParticleSystem::OnCreated() {
    // Copies begin anew, too.
    m_shown = nullptr;
    m_particles.clear();
    m_time = m_due = 0;
    m_paused = false;
    m_playing = m_playsFromStart;
    m_random.Seed(static_cast<int32_t>(CreationOrder()));
}

// --- Playing

template <class Call>
void ParticleSystem::ForChildren(Call call) {
    for (ParticleSystem* system : Owner()->FindAll<ParticleSystem>()) {
        if (system != this) call(*system);
    }
}

// A paused system goes on where it was, a stopped one begins at time 0, and one that plays isn't
// disturbed. Particles still alive stay in each case.
void ParticleSystem::Play(bool withChildren) {
    if (withChildren) ForChildren([](ParticleSystem& child) { child.Play(false); });
    if (m_paused) {
        m_paused = false;
    } else if (!m_playing) {
        m_playing = true;
        m_time = m_due = 0;
    }
}

void ParticleSystem::Pause(bool withChildren) {
    if (withChildren) ForChildren([](ParticleSystem& child) { child.Pause(false); });
    m_paused = true;
}

// Ends the sending only: Simulate() goes on while particles are left, so they live out their time.
void ParticleSystem::Stop(bool withChildren) {
    if (withChildren) ForChildren([](ParticleSystem& child) { child.Stop(false); });
    m_playing = m_paused = false;
}

void ParticleSystem::Clear(bool withChildren) {
    if (withChildren) ForChildren([](ParticleSystem& child) { child.Clear(false); });
    m_particles.clear();
}

// The span must not view this system's own list, which is emptied first. Particles with a negative
// life are dropped, and the maximum isn't applied here.
void ParticleSystem::SetParticles(std::span<const Particle> particles) {
    m_particles.clear();
    for (const Particle& particle : particles) {
        if (particle.life >= 0) m_particles.push_back(particle);
    }
}

void ParticleSystem::OnUpdate() {
    Simulate(Time::Delta());
}

void ParticleSystem::Simulate(float seconds) {
    if (m_paused || (!m_playing && m_particles.empty())) return;
    float left = seconds * m_simulationSpeed;
    // Before the sending, so that new particles don't move in the step that sends them out.
    Move(left);
    // With no duration the loop below would never use up the time.
    const float duration = std::max(m_duration, 0.01f);
    // One step can cross the end, even several times: with a duration of 2, a step of 1 from 1.5
    // sends out from 1.5 to 2 and, if the system loops, from 0 to 0.5.
    while (m_playing && left > 0) {
        const float end = std::min(m_time + left, duration);
        if (m_emits) SendOut(m_time, end);
        left -= end - m_time;
        m_time = end;
        if (m_time < duration) break;
        m_time = 0;
        m_playing = m_loops;
    }
}

void ParticleSystem::SendOut(float from, float to) {
    // The fraction is carried on: at 30 a second and 60 steps a second each step adds 0.5, and
    // every second one sends out a particle.
    m_due += m_rate.At(from / std::max(m_duration, 0.01f), m_random.Value()) * (to - from);
    const float whole = std::floor(m_due);
    m_due -= whole;
    // Limited before the cast, since a float beyond the range of int has no defined result.
    Emit(static_cast<int>(std::min(whole, static_cast<float>(m_maximum))));

    for (const Burst& burst : m_bursts) {
        const float interval = std::max(burst.interval, 0.001f);
        // The first round at or after from; to is left out, so that a burst on the border of two
        // steps happens once. With time 0 and interval 0.5, a step from 0.4 to 1.1 starts at round
        // 1 and sends out at 0.5 and 1.
        int round = std::max(static_cast<int>(std::ceil((from - burst.time) / interval)), 0);
        for (; burst.times <= 0 || round < burst.times; ++round) {
            if (burst.time + static_cast<float>(round) * interval >= to) break;
            Emit(m_random.Range(burst.min, burst.max + 1));
        }
    }
}

void ParticleSystem::Emit(int count) {
    const int room = m_maximum - static_cast<int>(m_particles.size());
    for (int i = std::min(count, room); i > 0; --i)
        AddOne();
}

void ParticleSystem::AddOne() {
    const float time = m_time / std::max(m_duration, 0.01f);
    const auto draw = [&](const ParticleValue& value) { return value.At(time, m_random.Value()); };
    Particle& particle = m_particles.emplace_back();
    particle.seed = static_cast<uint32_t>(m_random.Next() >> 32);
    // Ages divide by the lifetime, which must not be 0.
    particle.life = particle.lifetime = std::max(draw(m_lifetime), 0.001f);
    particle.color = Lerp(m_color, m_otherColor, m_random.Value());
    particle.size = Vector3(draw(m_size[0]));
    if (m_sizeByAxis) particle.size = {particle.size.x, draw(m_size[1]), draw(m_size[2])};
    if (m_rotationByAxis) particle.rotation = {draw(m_rotation[0]), draw(m_rotation[1]), 0};
    particle.rotation.z = draw(m_rotation[2]);

    const auto [position, direction] = Begin();
    particle.position = position;
    particle.velocity = direction * draw(m_speed);
    if (!m_inWorld) return;
    const SceneObject& object = *Owner();
    const Vector3 scale = object.WorldScale();
    particle.position = object.PointToWorld(particle.position);
    // The 3 by 3 part turns and scales without the object's place, which a velocity must not get.
    particle.velocity = glm::mat3(object.ToWorld()) * particle.velocity;
    particle.size *= scale;
    if (scale.x < 0) particle.rotation.z = -particle.rotation.z;
}

/// A place on the shape, and the way from there.
std::pair<Vector3, Vector3> ParticleSystem::Begin() {
    const Shape& shape = m_shape;
    const float inner = 1 - shape.thickness;
    Vector3 place(0), direction(0, 1, 0);
    switch (shape.kind) {
        case Shape::Kind::Point:
            break;
        case Shape::Kind::Circle: {
            const float angle = m_random.Range(0.0f, 6.2831853f);
            direction = {std::cos(angle), std::sin(angle), 0};
            // The root spreads places evenly over the area: on a full circle a quarter of them
            // lies within half the radius.
            place = direction * (shape.radius * std::sqrt(m_random.Range(inner * inner, 1.0f)));
            break;
        }
        case Shape::Kind::Box:
            place = Vector3(m_random.Value(), m_random.Value(), m_random.Value()) - 0.5f;
            break;
        case Shape::Kind::Cone: {
            // The same share sets place and lean: at 0.5 with an angle of 30 degrees a particle
            // begins halfway out and leans 15 degrees to the right.
            const float side = m_random.Value() < 0.5f ? -1.0f : 1.0f,
                        share = side * m_random.Range(inner, 1.0f);
            const float angle = share * shape.angle * kDegreesToRadians;
            direction = {std::sin(angle), std::cos(angle), 0};
            place.x = share * shape.radius;
            break;
        }
        case Shape::Kind::Mesh: {
            const Mesh* mesh = Alive(shape.mesh);
            if (!mesh || mesh->m_triangles.size() < 3) break;
            const int triangle = m_random.Range(0, static_cast<int>(mesh->m_triangles.size() / 3)) * 3;
            const auto corner = [&](int i) {
                return mesh->m_positions.at(mesh->m_triangles[static_cast<size_t>(triangle + i)]);
            };
            float a = m_random.Value(), b = m_random.Value();
            // Both numbers span a parallelogram; its far half is folded back onto the triangle, as
            // 0.75 and 0.5 become 0.25 and 0.5.
            if (a + b > 1) a = 1 - a, b = 1 - b;
            place = corner(0) + (corner(1) - corner(0)) * a + (corner(2) - corner(0)) * b;
            // Away from the mesh's origin; a place on it has no direction and keeps upwards.
            if (glm::dot(place, place) > 1e-8f) direction = glm::normalize(place);
            break;
        }
    }
    return {shape.position + place * shape.scale, direction};
}

void ParticleSystem::Move(float seconds) {
    const bool forced = !m_force[0].IsZero() || !m_force[1].IsZero() || !m_force[2].IsZero();
    // Survivors close up in place and in order. kept never passes the particle being read, so
    // nothing unread is overwritten.
    size_t kept = 0;
    for (Particle& particle : m_particles) {
        particle.life -= seconds;
        if (particle.life < 0) continue;
        const float age = 1 - particle.life / particle.lifetime;
        particle.velocity.y -= m_gravity * seconds;
        if (forced) {
            const Vector3 force(m_force[0].At(age, Chance(particle.seed, kForceX)),
                                m_force[1].At(age, Chance(particle.seed, kForceY)),
                                m_force[2].At(age, Chance(particle.seed, kForceZ)));
            particle.velocity += force * seconds;
        }
        particle.position += particle.velocity * seconds;
        if (!m_spin.IsZero()) particle.rotation.z += m_spin.At(age, Chance(particle.seed, kSpin)) * seconds;
        m_particles[kept++] = particle;
    }
    m_particles.resize(kept);
}

// --- Showing

Bounds ParticleSystem::WorldBounds() const {
    const SceneObject& object = *Owner();
    Bounds bounds{object.Position(), object.Position()};
    for (const Particle& particle : m_particles) {
        const Vector3 position = m_inWorld ? particle.position : object.PointToWorld(particle.position);
        const float reach =
            std::max({std::abs(particle.size.x), std::abs(particle.size.y), std::abs(particle.size.z)});
        bounds.Add(position - reach);
        bounds.Add(position + reach);
    }
    return bounds;
}

void ParticleSystem::Draw(DrawList& list) {
    if (m_particles.empty() || !Alive(m_material)) return;
    if (!m_shown) m_shown = New<Mesh>("Particles");
    m_shown->m_moves = true;
    BuildMesh(*m_shown, *list.For().Owner());
    // Identity, as BuildMesh() has already put the corners into the world.
    list.Add(*m_shown, *m_material, Matrix4(1), &m_properties);
}

/// The axes that a particle's corners lie on: its size and turn on the camera's axes.
glm::mat3 ParticleSystem::AxesOf(const Particle& particle, const glm::mat3& camera, Vector3 scale,
                                 float age) const {
    const Vector3 size = particle.size * scale * m_sizeOverLife.At(age, Chance(particle.seed, kSize));
    const Vector3 rotation = particle.rotation;
    // Only turns around x or y need the full rotation; the rest turn in the picture's plane, where
    // 90 degrees take the right axis to the camera's up.
    if (rotation.x != 0 || rotation.y != 0) {
        const glm::mat3 turned = camera * glm::mat3_cast(FromEuler(rotation));
        return {turned[0] * size.x, turned[1] * size.y, turned[2] * size.z};
    }
    const float angle = rotation.z * kDegreesToRadians, cosine = std::cos(angle), sine = std::sin(angle);
    return {(camera[0] * cosine + camera[1] * sine) * size.x,
            (camera[1] * cosine - camera[0] * sine) * size.y, camera[2] * size.z};
}

/// Where the particle's frame begins in the texture.
Vector2 ParticleSystem::FrameOf(const Particle& particle, float age) const {
    const int columns = std::max(m_columns, 1), rows = std::max(m_rows, 1), all = columns * rows;
    if (all == 1) return Vector2(0);
    const int first = std::clamp(m_firstFrame, 0, all - 1);
    // The last frame is included, so 2 to 5 are 4 frames; a negative one means the sheet's end.
    const int count = (m_lastFrame < 0 ? all : std::clamp(m_lastFrame + 1, first + 1, all)) - first;
    const float chosen = m_keepsFrame ? Chance(particle.seed, kFrame) : age;
    // At age 1 the product is count itself, one too far.
    const int frame = first + std::min(static_cast<int>(chosen * static_cast<float>(count)), count - 1);
    // Frames run from the top left while v runs upwards: on 4 columns and 2 rows frame 5 is the
    // second of the lower row, at (0.25, 0).
    return {static_cast<float>(frame % columns) / static_cast<float>(columns),
            static_cast<float>(rows - 1 - frame / columns) / static_cast<float>(rows)};
}

void ParticleSystem::BuildMesh(Mesh& shown, const SceneObject& camera) const {
    const Mesh* model = Alive(m_mesh);
    const std::span<const Vector3> corners = model ? std::span<const Vector3>(model->m_positions) : kSquare;
    const std::span<const Vector2> uvs = model ? std::span<const Vector2>(model->m_uvs) : kSquareUvs;
    const std::span<const uint32_t> triangles =
        model ? std::span<const uint32_t>(model->m_triangles) : kSquareTriangles;
    const size_t count = m_particles.size();
    // Set to full length first, since the loop writes through plain pointers that a growing list
    // would invalidate.
    shown.m_positions.resize(count * corners.size());
    shown.m_colors.resize(count * corners.size());
    shown.m_uvs.resize(count * uvs.size());
    shown.m_triangles.resize(count * triangles.size());
    Vector3* position = shown.m_positions.data();
    Color* color = shown.m_colors.data();
    Vector2* uv = shown.m_uvs.data();
    uint32_t* index = shown.m_triangles.data();

    const SceneObject& object = *Owner();
    const glm::mat3 cameraAxes(camera.Right(), camera.Up(), camera.Forward());
    // Particles in the world took the object's scale into their size at birth.
    const Vector3 scale = m_inWorld ? Vector3(1) : object.WorldScale();
    const bool fades = !m_colorOverLife.Colors().empty() || !m_colorOverLife.Alphas().empty();
    const Sprite* sprite = Alive(m_sprite);
    const Rect part = sprite ? sprite->UvRect() : Rect{0, 0, 1, 1};
    const Vector2 begin(part.x, part.y), size(part.width, part.height);
    const Vector2 frameSize = size / Vector2(std::max(m_columns, 1), std::max(m_rows, 1));
    uint32_t first = 0;
    for (const Particle& particle : m_particles) {
        // SetParticles() may bring a life longer than the lifetime, which would make the age
        // negative.
        const float age = std::clamp(1 - particle.life / particle.lifetime, 0.0f, 1.0f);
        const Color tint = fades ? particle.color * m_colorOverLife.Evaluate(age) : particle.color;
        const Vector3 center = m_inWorld ? particle.position : object.PointToWorld(particle.position);
        const glm::mat3 axes = AxesOf(particle, cameraAxes, scale, age);
        for (const Vector3& corner : corners) {
            *position++ = center + axes[0] * corner.x + axes[1] * corner.y + axes[2] * corner.z;
            *color++ = tint;
        }
        const Vector2 frame = begin + FrameOf(particle, age) * size;
        for (const Vector2& corner : uvs)
            *uv++ = frame + corner * frameSize;
        for (const uint32_t corner : triangles)
            *index++ = first + corner;
        first += static_cast<uint32_t>(corners.size());
    }
}

void ParticleSystem::ReadFields(const TemplateFields& fields) {
    Renderer::ReadFields(fields);
    fields.Read("playsFromStart", m_playsFromStart);
    fields.Read("emits", m_emits);
    fields.Read("duration", m_duration);
    fields.Read("loops", m_loops);
    fields.Read("simulationSpeed", m_simulationSpeed);
    fields.Read("maximum", m_maximum);
    fields.Read("inWorld", m_inWorld);
    fields.Read("rate", m_rate);
    for (const TemplateFields& group : fields.Groups("bursts")) {
        Burst& burst = m_bursts.emplace_back();
        group.Read("time", burst.time);
        group.Read("min", burst.min);
        // A burst without max sends out exactly min; this has to stand between the two reads.
        burst.max = burst.min;
        group.Read("max", burst.max);
        group.Read("times", burst.times);
        group.Read("interval", burst.interval);
    }

    fields.Read("lifetime", m_lifetime);
    fields.Read("speed", m_speed);
    fields.Read("size", m_size[0]);
    // "size" fills the first axis, which serves all three; "sizes" replaces it and lets each axis
    // have its own.
    ReadAxes(fields, "sizes", m_size, m_sizeByAxis);
    fields.Read("rotation", m_rotation[2]);
    ReadAxes(fields, "rotations", m_rotation, m_rotationByAxis);
    fields.Read("color", m_color);
    // Without another colour both ends are the same and chance changes nothing.
    m_otherColor = m_color;
    fields.Read("otherColor", m_otherColor);

    fields.Read("gravity", m_gravity);
    bool forceByAxis;
    ReadAxes(fields, "force", m_force, forceByAxis);
    fields.Read("spin", m_spin);
    fields.Read("colorOverLife", m_colorOverLife);
    fields.Read("sizeOverLife", m_sizeOverLife);

    const TemplateFields shape = fields.Group("shape");
    shape.Read("kind", m_shape.kind, {"point", "circle", "box", "cone", "mesh"});
    shape.Read("position", m_shape.position);
    shape.Read("scale", m_shape.scale);
    shape.Read("radius", m_shape.radius);
    shape.Read("thickness", m_shape.thickness);
    shape.Read("angle", m_shape.angle);

    std::string sprite;
    fields.Read("sprite", sprite);
    if (!sprite.empty()) m_sprite = Sprite::Load(sprite);
    const TemplateFields sheet = fields.Group("sheet");
    sheet.Read("columns", m_columns);
    sheet.Read("rows", m_rows);
    sheet.Read("first", m_firstFrame);
    sheet.Read("last", m_lastFrame);
    sheet.Read("keepsFrame", m_keepsFrame);
}

}  // namespace Engine
