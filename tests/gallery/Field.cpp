#include "base/Random.h"
#include "engine/Line.h"
#include "engine/Particles.h"
#include "engine/Resources.h"
#include "engine/Skeleton.h"
#include "engine/Time.h"
#include "gallery/Stage.h"

using namespace Engine;
using namespace Stage;

namespace {

constexpr const char* kAdd = "Shaders/BrindlemarkSpriteBlendAdd";

/// What lies flat on the ground is drawn first, then what stands on it: nearer things cover farther ones.
enum Order { kGround = -1000, kLight = -950, kFlat = -900, kAbove = 2000 };
int OrderAt(float y) {
    return static_cast<int>(-y * 100);
}

MeshRenderer* AddMesh(Mesh* mesh, Material* material, Vector2 place, int order) {
    MeshRenderer* renderer = Add<MeshRenderer>(kField, {place, 0});
    renderer->SetMesh(mesh);
    renderer->SetSharedMaterial(material);
    renderer->m_sortingOrder = order;
    return renderer;
}

void AddGround() {
    Material* ground = NewMaterial("Brindlemark/TerrainTransition");
    ground->m_properties.SetTexture("_TopTerrain", Repeating("ui/grass"));
    ground->m_properties.SetTexture("_BottomTerrain", Repeating("ui/earth"));
    ground->m_properties.SetTexture("_MaskA", Resources::Load<Texture>("ui/ground_mask"));
    ground->SetTextureScale("_TopTerrain", {3.6f, 2.2f});
    ground->SetTextureScale("_BottomTerrain", {3.6f, 2.2f});
    AddMesh(Mesh::Quad(16, 9), ground, {0, 0}, kGround);

    // Darker towards the edges, so that buttons stand out.
    for (const float side : {-1, 1}) {
        Mesh* shade = Mesh::Quad(16, 2.4f);
        const Color dark = FromHex(0x1e2a10, 0.5f), clear = FromHex(0x1e2a10, 0);
        const Color bottom = side < 0 ? dark : clear, top = side < 0 ? clear : dark;
        shade->m_colors = {bottom, top, top, bottom};
        AddMesh(shade, NewMaterial("Framework/Shaders/UpdatedShaders/VertexColorNoTex"), {0, 3.3f * side},
                kLight);
    }
}

SpriteRenderer* AddThing(const char* name, Vector2 place, float scale) {
    SpriteRenderer* thing = Add<SpriteRenderer>(kField, {place, 0});
    thing->m_sprite = Sprite::Load(std::string("ui/field#") + name);
    thing->m_sortingOrder = OrderAt(place.y);
    thing->Owner()->SetLocalScale(Vector3(scale));
    return thing;
}

void AddShadow(Vector2 place, float width) {
    AddThing("shadow", place, width / 1.28f)->m_sortingOrder = kFlat;
}

void AddThings() {
    struct Thing {
        const char* name;
        Vector2 place;
        float scale, shadow;
    };
    const Thing kThings[] = {
        {"tower", {-5.9f, 1.55f}, 1.1f, 2.4f},    {"oak", {-7.3f, 1.5f}, 1, 2.2f},
        {"pine", {-4.3f, 2.3f}, 0.9f, 1.6f},      {"pine", {-3.4f, 2.75f}, 0.8f, 1.4f},
        {"oak", {-2.1f, 2.6f}, 0.85f, 1.8f},      {"tent", {-3.2f, 1.35f}, 0.75f, 2.2f},
        {"rock", {0.2f, 2.7f}, 0.8f, 1.4f},       {"pine", {1.5f, 2.6f}, 0.9f, 1.6f},
        {"oak", {2.9f, 2.4f}, 0.95f, 2},          {"standard_red", {-4.6f, -1.4f}, 0.8f, 0.5f},
        {"standard_blue", {3, 0.9f}, 0.8f, 0.5f}, {"fence", {-7.2f, -1.75f}, 0.8f, 0},
        {"fence", {-5.6f, -1.85f}, 0.8f, 0},      {"crate", {-6.6f, -1.2f}, 0.6f, 0.8f},
        {"rock", {3.3f, -2.2f}, 0.7f, 1.2f},      {"tuft", {-6.9f, 0.9f}, 0.8f, 0},
        {"flowers", {-4.9f, 1.2f}, 0.7f, 0},      {"tuft", {2.2f, 1.5f}, 0.7f, 0},
        {"tuft", {-1.5f, -2.2f}, 0.8f, 0},        {"flowers", {-0.8f, -2.5f}, 0.8f, 0},
        {"tuft", {1.6f, -2.5f}, 0.8f, 0},         {"flowers", {2.6f, -2.6f}, 0.7f, 0},
        {"tuft", {-3.2f, -2.6f}, 0.7f, 0},        {"pebbles", {-2.6f, -0.9f}, 0.8f, 0},
        {"pebbles", {1.5f, 0.6f}, 0.7f, 0},
    };
    for (const Thing& thing : kThings) {
        AddThing(thing.name, thing.place, thing.scale);
        if (thing.shadow > 0) AddShadow(thing.place + Vector2(0.08f * thing.shadow, -0.02f), thing.shadow);
    }
}

// --- Units

struct Look {
    Color state{0, 0, 0, 1};  ///< red: just hit, green and blue: under a spell, alpha: opacity
    Color tint;
    float tinted = 0, saturation = 0, contrast = 0;
};
constexpr Look kPlain, kHit{{0.7f, 0, 0, 1}}, kPoisoned{{0, 0.55f, 0, 1}}, kFrozen{{0, 0, 0.8f, 1}},
    kGhost{{0, 0, 0, 1}, FromHex(0x7a4fc0), 0.35f, -0.45f, 0.1f},
    kHitGhost{{0.55f, 0, 0, 1}, FromHex(0x7a4fc0), 0.35f, -0.45f},
    kStone{{0, 0, 0, 1}, FromHex(0x8f8f80), 0.3f, -1, 0.15f};

/// The mesh says all: the health now and before the last blow, the opacity, and the side's colour.
void AddHealthBar(Vector2 place, float health, float before, bool isEnemy) {
    Mesh* mesh = Mesh::Quad(0.62f, 0.11f);
    mesh->m_colors.assign(4, {health, before, 0, 1});
    mesh->m_channels[0].assign(4, isEnemy ? Vector4(0.89f, 0.09f, 0.16f, 0) : Vector4(0, 0.82f, 0.97f, 0));
    AddMesh(mesh, NewMaterial("Shaders/HealthBar"), place, kAbove);
}

void AddUnits() {
    struct Unit {
        const char* rig;
        Vector2 place;
        const char* animation;
        float time, health, before;
        Look look;
        bool isEnemy = false;
    };
    const Unit kUnits[] = {
        {"archer", {-4.0f, 0.55f}, "Attack", 0.35f, 1, 1, kPlain},
        {"archer", {-4.3f, -0.15f}, "Attack", 0.5f, 1, 1, kPlain},
        {"archer", {-3.9f, -0.9f}, "Attack", 0.15f, 0.9f, 0.9f, kPlain},
        {"soldier", {-2.5f, 0.8f}, "Run", 0.1f, 1, 1, kPlain},
        {"soldier", {-2.9f, 0.0f}, "Run", 0.3f, 0.8f, 0.8f, kPoisoned},
        {"soldier", {-1.5f, 0.35f}, "Attack", 0.3f, 0.55f, 0.7f, kPlain},
        {"soldier", {-1.7f, -0.5f}, "Attack", 0.45f, 0.35f, 0.6f, kHit},
        {"soldier", {-2.4f, -1.2f}, "Run", 0.45f, 0.9f, 0.9f, kPlain},
        {"soldier", {-0.3f, 0.4f}, "Attack", 0.2f, 0.5f, 0.8f, kHitGhost, true},
        {"soldier", {-0.5f, -0.45f}, "ActiveIdle", 0.4f, 0.9f, 0.9f, kFrozen, true},
        {"soldier", {0.8f, 0.85f}, "Run", 0.2f, 1, 1, kGhost, true},
        {"soldier", {0.6f, -0.1f}, "Run", 0.35f, 0.7f, 0.7f, kGhost, true},
        {"soldier", {0.4f, -1.1f}, "ActiveIdle", 0.1f, 0.6f, 0.6f, kStone, true},
        {"archer", {2.3f, 0.4f}, "Attack", 0.4f, 1, 1, kGhost, true},
        {"archer", {2.7f, -0.4f}, "Attack", 0.3f, 1, 1, kGhost, true},
        {"archer", {2.9f, -1.2f}, "Attack", 0.55f, 0.8f, 0.8f, kGhost, true},
    };
    for (const Unit& unit : kUnits) {
        SkeletonAnimation* body = Add<SkeletonAnimation>(kField, {unit.place, 0});
        body->SetData(Resources::Load<SkeletonData>(std::string("units/") + unit.rig));
        body->SetSkin(std::string(unit.rig) + "-1");
        body->Play(0, unit.animation, true)->SetTime(unit.time);
        body->m_flipX = unit.isEnemy;
        body->m_color = unit.look.state;
        body->m_sortingOrder = OrderAt(unit.place.y);

        Material* material = NewMaterial("Shaders/BrindlemarkMegaShader");
        material->m_properties.SetColor("_TintColor", unit.look.tint);
        material->m_properties.SetFloat("_TintAmount", unit.look.tinted);
        material->m_properties.SetFloat("_Saturation", unit.look.saturation);
        material->m_properties.SetFloat("_Contrast", unit.look.contrast);
        body->SetSharedMaterial(material);
        AddShadow(unit.place, 0.9f);
        AddHealthBar(unit.place + Vector2(0, 1.4f), unit.health, unit.before, unit.isEnemy);
    }
}

// --- What flies and burns

/// Goes from one place to another on an arc, and then anew.
class Flight final : public Component {
  public:
    COMPONENT(Flight)
    Vector2 m_from{0}, m_to{0};
    float m_part = 0;

  private:
    void OnUpdate() override {
        m_part += Time::Delta() * 0.9f;
        if (m_part > 1) {
            m_part -= 1;
            Owner()->Find<TrailRenderer>()->Clear();
        }
        constexpr float kRise = 4.4f;
        const Vector2 way = m_to - m_from;
        const Vector2 place = m_from + way * m_part + Vector2(0, kRise * m_part * (1 - m_part));
        Owner()->SetPosition({place, 0});
        Owner()->SetEuler({0, 0, std::atan2(way.y + kRise * (1 - 2 * m_part), way.x) * kRadiansToDegrees});
    }
};

void AddArrow(Vector2 from, Vector2 to, float part) {
    SpriteRenderer* picture = Add<SpriteRenderer>(kField, {from, 0});
    picture->m_sprite = Sprite::Load("ui/kit#arrow");
    picture->m_sortingOrder = kAbove;
    picture->Owner()->SetLocalScale(Vector3(0.006f));
    TrailRenderer* trail = picture->Owner()->Add<TrailRenderer>();
    trail->m_time = 0.25f;
    trail->m_startWidth = 0.07f;
    trail->m_endWidth = 0;
    trail->m_colors = Gradient({{0, kCream}}, {{0, 0.8f}, {1, 0}});
    trail->m_sortingOrder = kAbove - 1;
    Flight* flight = picture->Owner()->Add<Flight>();
    flight->m_from = from;
    flight->m_to = to;
    flight->m_part = part;
}

ParticleSystem* AddParticles(const char* picture, Vector2 place, const char* shader) {
    ParticleSystem* particles = Add<ParticleSystem>(kField, {place, 0});
    const Sprite* sprite = Sprite::Load(std::string("ui/kit#") + picture);
    const Rect part = sprite->UvRect();
    Material* material = NewMaterial(shader, sprite->GetTexture());
    material->SetTextureScale("_MainTex", {part.width, part.height});
    material->SetTextureOffset("_MainTex", {part.x, part.y});
    particles->SetSharedMaterial(material);
    particles->m_sortingOrder = OrderAt(place.y) + 1;
    particles->SetSeed(static_cast<int32_t>(place.x * 100));
    particles->m_shape.kind = ParticleSystem::Shape::Kind::Cone;
    return particles;
}

void AddFire(Vector2 place) {
    AddThing("logs", place, 0.7f);
    ParticleSystem* smoke = AddParticles("puff", place + Vector2(0, 0.7f), "Sprites/Default");
    smoke->m_rate = 5;
    smoke->m_lifetime = {1.4f, 2.2f};
    smoke->m_speed = {0.5f, 0.8f};
    smoke->m_shape.radius = 0.08f;
    smoke->m_shape.angle = 10;
    smoke->m_size[0] = {0.3f, 0.5f};
    smoke->m_sizeOverLife = {Curve::Line(0, 0.5f, 1, 1.5f), 1};
    smoke->m_spin = {-30, 30};
    smoke->m_colorOverLife =
        Gradient({{0, FromHex(0x8f8478)}, {1, FromHex(0xd8d2c4)}}, {{0, 0}, {0.2f, 0.45f}, {1, 0}});

    ParticleSystem* flames = AddParticles("glow", place + Vector2(0, 0.18f), kAdd);
    flames->m_rate = 60;
    flames->m_lifetime = {0.4f, 0.8f};
    flames->m_speed = {0.7f, 1.3f};
    flames->m_shape.radius = 0.17f;
    flames->m_shape.angle = 8;
    flames->m_size[0] = {0.4f, 0.65f};
    flames->m_sizeOverLife = {Curve::Line(0, 1, 1, 0.2f), 1};
    flames->m_colorOverLife =
        Gradient({{0, {1, 0.75f, 0.3f}}, {0.5f, {1, 0.4f, 0.1f}}, {1, {0.7f, 0.1f, 0.05f}}},
                 {{0, 0.3f}, {0.2f, 0.9f}, {1, 0}});

    ParticleSystem* sparks = AddParticles("spark", place + Vector2(0, 0.3f), kAdd);
    sparks->m_rate = 16;
    sparks->m_lifetime = {0.6f, 1.3f};
    sparks->m_speed = {1, 2};
    sparks->m_shape.radius = 0.15f;
    sparks->m_size[0] = {0.07f, 0.14f};
    sparks->m_force[0] = {-0.8f, 0.8f};
    sparks->m_colorOverLife = Gradient({{0, {1, 0.85f, 0.4f}}, {1, {1, 0.3f, 0.1f}}}, {{0.7f, 1}, {1, 0}});
}

void AddLightning(Vector2 from, Vector2 to, float width) {
    Random random(static_cast<int32_t>(to.x * 100));
    std::vector<Vector3> bolt;
    const int steps = static_cast<int>(glm::distance(from, to) * 5);
    for (int i = 0; i <= steps; ++i) {
        const float reach = i % steps ? 0.09f : 0;
        const float part = static_cast<float>(i) / static_cast<float>(steps);
        bolt.emplace_back(from + (to - from) * part + Vector2(random.Range(-reach, reach), 0), 0);
    }
    const auto addLine = [&](float wide, Color color, Texture* picture) {
        LineRenderer* line = Add<LineRenderer>(kField, {0, 0, 0});
        line->m_points = bolt;
        line->m_startWidth = wide * 0.5f;
        line->m_endWidth = wide;
        line->m_colors = Gradient({{0, color}}, {});
        line->OwnMaterial()->SetMainTexture(picture);
        line->m_sortingOrder = kAbove;
    };
    std::vector<Color32> across;  // brightest in the middle
    for (int i = 0; i < 16; ++i) {
        const float part = std::sin((static_cast<float>(i) + 0.5f) / 16 * 3.1415927f);
        across.push_back({255, 255, 255, static_cast<uint8_t>(200 * part * part)});
    }
    Texture* glow = New<Texture>(1, 16);
    glow->SetPixels(0, 0, 1, 16, across);
    addLine(width * 5, {0.5f, 0.35f, 1, 1}, glow);
    addLine(width, {0.95f, 0.92f, 1, 1}, nullptr);
}

/// A spell strikes within a dashed ring.
void AddStrike(Vector2 place) {
    Texture* dashes = New<Texture>(16, 1);
    dashes->SetPixels(0, 0, 10, 1, std::vector<Color32>(10, {255, 255, 255, 255}));
    dashes->SetWrap(Wrap::Repeat);
    LineRenderer* ring = Add<LineRenderer>(kField, {0, 0, 0});
    for (int i = 0; i <= 64; ++i) {
        const float angle = static_cast<float>(i) / 64 * 6.2831853f;
        ring->m_points.emplace_back(place.x + 1.1f * std::cos(angle), place.y + 0.62f * std::sin(angle), 0);
    }
    ring->m_startWidth = ring->m_endWidth = 0.07f;
    ring->m_pictureLength = 0.3f;
    ring->m_colors = Gradient({{0, kGold}}, {});
    ring->OwnMaterial()->SetMainTexture(dashes);
    ring->m_sortingOrder = kFlat;

    AddLightning(place + Vector2(0.6f, 4.6f), place, 0.09f);
    AddLightning(place + Vector2(0.3f, 2.3f), place + Vector2(0.95f, 0.4f), 0.035f);
    AddLightning(place + Vector2(0.2f, 1.5f), place + Vector2(-0.7f, 0.2f), 0.035f);
    ParticleSystem* flash = AddParticles("glow", place, kAdd);
    flash->m_sortingOrder = kAbove + 1;
    flash->m_shape.kind = ParticleSystem::Shape::Kind::Point;
    flash->m_rate = 10;
    flash->m_lifetime = 0.3f;
    flash->m_speed = 0;
    flash->m_size[0] = {1.1f, 1.7f};
    flash->m_color = {0.6f, 0.45f, 1, 0.4f};
    flash->m_otherColor = {0.8f, 0.75f, 1, 0.5f};
}

}  // namespace

void Stage::BuildField() {
    Camera* camera = Add<Camera>(kField, {0, 0, -500});
    camera->m_layers = 1 << kField;
    camera->m_size = 4.5f;
    camera->m_aspect = 16 / 9.0f;
    AddGround();
    AddThings();
    AddUnits();
    AddArrow({-3.6f, 0.9f}, {1.9f, 0.6f}, 0.1f);
    AddArrow({-3.9f, 0.2f}, {2.2f, -0.2f}, 0.45f);
    AddArrow({1.9f, 0.9f}, {-2.7f, 0.3f}, 0.7f);
    AddFire({-5.6f, -0.9f});
    AddStrike({1.4f, -0.85f});
}
