#include "gallery/Gallery.h"

#include "base/Random.h"
#include "engine/Camera.h"
#include "engine/Graphics.h"
#include "engine/Line.h"
#include "engine/Particles.h"
#include "engine/Resources.h"
#include "engine/Skeleton.h"
#include "engine/TextRenderer.h"
#include "engine/Time.h"

using namespace Engine;

namespace {

/// Each camera draws one of them, the first one first.
enum Layer { kField, kScreen, kPortrait, kList, kFront };

constexpr Color FromHex(uint32_t rgb, float alpha = 1) {
    return {static_cast<float>(rgb >> 16) / 255, static_cast<float>(rgb >> 8 & 255) / 255,
            static_cast<float>(rgb & 255) / 255, alpha};
}
constexpr Color kInk = FromHex(0x38211a), kCream = FromHex(0xffefd0), kGold = FromHex(0xffd873),
                kWood = FromHex(0x9a6230), kPaper = FromHex(0xece3c5);

Material* NewMaterial(std::string_view shader, Texture* picture = nullptr) {
    Material* material = New<Material>(Shader::Find(shader));
    material->SetMainTexture(picture);
    return material;
}

Texture* Repeating(std::string_view path) {
    Texture* texture = Resources::Load<Texture>(path);
    if (texture) texture->SetWrap(Wrap::Repeat);
    return texture;
}

template <class T>
T* Add(Layer layer, Vector3 place) {
    SceneObject* object = SceneObject::Create();
    object->SetLayer(layer);
    object->SetPosition(place);
    return object->Add<T>();
}

/// Objects of the screen: places count from its upper left corner, in pixels, and higher depths lie behind.
Vector3 At(float x, float y, float depth = 0) {
    return {x - 800, 450 - y, depth};
}

Camera* AddCamera(Layer layer, Rect pixels) {
    Camera* camera = Add<Camera>(layer, {0, 0, -500});
    camera->m_depth = static_cast<float>(layer);
    camera->m_layers = uint64_t{1} << layer;
    camera->m_clear = Camera::Clear::Nothing;
    camera->m_viewport = {pixels.x / 1600, 1 - (pixels.y + pixels.height) / 900, pixels.width / 1600,
                          pixels.height / 900};
    camera->m_size = pixels.height / 2;
    camera->Owner()->SetPosition(At(pixels.x + pixels.width / 2, pixels.y + pixels.height / 2, -500));
    return camera;
}

// --- The battlefield, in units of 100 pixels around the screen's middle

void AddGround() {
    Material* ground = NewMaterial("Brindlemark/TerrainTransition");
    ground->m_properties.SetTexture("_TopTerrain", Repeating("ui/grass"));
    ground->m_properties.SetTexture("_BottomTerrain", Repeating("ui/earth"));
    ground->m_properties.SetTexture("_MaskA", Resources::Load<Texture>("ui/ground_mask"));
    ground->SetTextureScale("_TopTerrain", {3.6f, 2.2f});
    ground->SetTextureScale("_BottomTerrain", {3.6f, 2.2f});
    MeshRenderer* field = Add<MeshRenderer>(kField, {0, 0, 0});
    field->SetMesh(Mesh::Quad(16, 9));
    field->SetSharedMaterial(ground);
    field->m_sortingOrder = -1000;
}

/// What is nearer covers what is farther.
int OrderAt(float y) {
    return static_cast<int>(-y * 100);
}

SpriteRenderer* AddThing(const char* name, float x, float y, float scale = 1) {
    SpriteRenderer* thing = Add<SpriteRenderer>(kField, {x, y, 0});
    thing->m_sprite = Sprite::Load(std::string("ui/field#") + name);
    thing->m_sortingOrder = OrderAt(y);
    thing->Owner()->SetLocalScale({scale, std::abs(scale), 1});
    return thing;
}

void AddShadow(float x, float y, float width) {
    SpriteRenderer* shadow = AddThing("shadow", x, y, width / 1.28f);
    shadow->m_sortingOrder = -900;
}

void AddThings() {
    struct Thing {
        const char* name;
        float x, y, scale, shadow;
    };
    constexpr Thing kThings[] = {
        {"tower", -5.9f, 1.55f, 1.1f, 2.4f},
        {"oak", -7.3f, 1.5f, 1, 2.2f},
        {"pine", -4.3f, 2.3f, 0.9f, 1.6f},
        {"pine", -3.4f, 2.75f, 0.8f, 1.4f},
        {"oak", -2.1f, 2.6f, 0.85f, 1.8f},
        {"tent", -3.2f, 1.35f, 0.75f, 2.2f},
        {"rock", 0.2f, 2.7f, 0.8f, 1.4f},
        {"pine", 1.5f, 2.6f, 0.9f, 1.6f},
        {"oak", 2.9f, 2.4f, 0.95f, 2},
        {"fence", -7.2f, -2.0f, 0.8f, 0},
        {"fence", -5.6f, -2.1f, 0.8f, 0},
        {"crate", -6.6f, -1.35f, 0.6f, 0.8f},
        {"rock", 3.4f, -1.9f, 0.7f, 1.2f},
        {"tuft", -1.5f, -2.1f, 0.8f, 0},
        {"flowers", -0.8f, -2.4f, 0.8f, 0},
        {"tuft", 2.2f, 1.5f, 0.7f, 0},
        {"flowers", -4.9f, 1.2f, 0.7f, 0},
        {"tuft", 1.6f, -2.5f, 0.8f, 0},
        {"flowers", 2.8f, -2.3f, 0.7f, 0},
        {"pebbles", -2.6f, -0.9f, 0.8f, 0},
        {"pebbles", 1.5f, 0.6f, 0.7f, 0},
        {"tuft", -6.9f, 0.9f, 0.8f, 0},
        {"standard_red", -4.6f, -1.4f, 0.8f, 0.5f},
        {"standard_blue", 3.3f, 0.9f, -0.8f, 0.5f},
    };
    for (const Thing& thing : kThings) {
        AddThing(thing.name, thing.x, thing.y, thing.scale);
        if (thing.shadow > 0) AddShadow(thing.x + 0.15f, thing.y - 0.02f, thing.shadow);
    }
}

/// The shader reads everything from the mesh: the health, the side's colour and the opacity.
void AddHealthBar(Vector3 place, float health, float before, bool isEnemy) {
    MeshRenderer* bar = Add<MeshRenderer>(kField, place);
    Mesh* mesh = Mesh::Quad(0.62f, 0.11f);
    mesh->m_colors.assign(4, {health, before, 0, 1});
    mesh->m_channels[0].assign(4, isEnemy ? Vector4(0.89f, 0.09f, 0.16f, 0) : Vector4(0, 0.82f, 0.97f, 0));
    bar->SetMesh(mesh);
    bar->SetSharedMaterial(NewMaterial("Shaders/HealthBar"));
    bar->m_sortingOrder = 2000;
}

struct UnitLook {
    Color state{0, 0, 0, 1};  ///< what the units' shader reads
    Color tint;
    float tinted = 0, saturation = 0, brightness = 0, contrast = 0;
};
constexpr UnitLook kPlain, kHit{{0.75f, 0, 0, 1}}, kPoisoned{{0, 0.65f, 0, 1}}, kFrozen{{0, 0, 0.85f, 1}},
    kGhost{{0, 0, 0, 0.85f}, FromHex(0x7a4fc0), 0.35f, -0.45f, -0.05f, 0.1f},
    kGhostHit{{0.6f, 0, 0, 0.9f}, FromHex(0x7a4fc0), 0.35f, -0.45f},
    kStone{{0, 0, 0, 1}, FromHex(0x8f8f80), 0.3f, -1, 0.05f, 0.15f};

void AddUnits() {
    struct Unit {
        const char* rig;
        float x, y;
        const char* animation;
        float time;
        float health, before;
        bool isEnemy;
        UnitLook look;
    };
    const Unit kUnits[] = {
        {"archer", -4.0f, 0.55f, "Attack", 0.35f, 1, 1, false, kPlain},
        {"archer", -4.3f, -0.15f, "Attack", 0.5f, 1, 1, false, kPlain},
        {"archer", -3.9f, -0.9f, "Attack", 0.15f, 0.9f, 0.9f, false, kPlain},
        {"soldier", -2.5f, 0.8f, "Run", 0.1f, 1, 1, false, kPlain},
        {"soldier", -2.9f, 0.0f, "Run", 0.3f, 0.8f, 0.8f, false, kPoisoned},
        {"soldier", -1.5f, 0.35f, "Attack", 0.3f, 0.55f, 0.7f, false, kPlain},
        {"soldier", -1.7f, -0.5f, "Attack", 0.45f, 0.35f, 0.6f, false, kHit},
        {"soldier", -2.4f, -1.2f, "Run", 0.45f, 0.9f, 0.9f, false, kPlain},
        {"soldier", -0.3f, 0.4f, "Attack", 0.2f, 0.5f, 0.8f, true, kGhostHit},
        {"soldier", -0.5f, -0.45f, "ActiveIdle", 0.4f, 0.9f, 0.9f, true, kFrozen},
        {"soldier", 0.8f, 0.85f, "Run", 0.2f, 1, 1, true, kGhost},
        {"soldier", 0.6f, -0.1f, "Run", 0.35f, 0.7f, 0.7f, true, kGhost},
        {"soldier", 0.5f, -1.1f, "ActiveIdle", 0.1f, 0.6f, 0.6f, true, kStone},
        {"archer", 2.2f, 0.4f, "Attack", 0.4f, 1, 1, true, kGhost},
        {"archer", 2.4f, -0.4f, "Attack", 0.3f, 1, 1, true, kGhost},
        {"archer", 2.0f, -1.2f, "Attack", 0.55f, 0.8f, 0.8f, true, kGhost},
    };
    for (const Unit& unit : kUnits) {
        SkeletonData* data = Resources::Load<SkeletonData>(std::string("units/") + unit.rig);
        SkeletonAnimation* body = Add<SkeletonAnimation>(kField, {unit.x, unit.y, 0});
        body->SetData(data);
        body->SetSkin(unit.rig);
        body->Play(0, unit.animation, true)->SetTime(unit.time);
        body->m_flipX = unit.isEnemy;
        body->m_color = unit.look.state;
        body->m_sortingOrder = OrderAt(unit.y);

        Material* material = NewMaterial("Shaders/BrindlemarkMegaShader");
        material->m_properties.SetColor("_TintColor", unit.look.tint);
        material->m_properties.SetFloat("_TintAmount", unit.look.tinted);
        material->m_properties.SetFloat("_Saturation", unit.look.saturation);
        material->m_properties.SetFloat("_Brightness", unit.look.brightness);
        material->m_properties.SetFloat("_Contrast", unit.look.contrast);
        body->SetSharedMaterial(material);

        AddShadow(unit.x, unit.y, 0.9f);
        AddHealthBar({unit.x, unit.y + 1.4f, 0}, unit.health, unit.before, unit.isEnemy);
    }
}

/// Flies from one place to another and then anew, on an arc.
class Arrow final : public Component {
  public:
    COMPONENT(Arrow)
    Vector2 m_from{0}, m_to{0};
    float m_time = 0;

  private:
    void OnUpdate() override {
        m_time += Time::Delta() * 0.9f;
        if (m_time > 1) {
            m_time -= 1;
            Owner()->FindInHierarchy<TrailRenderer>()->Clear();
        }
        const float rise = 1.1f;
        const Vector2 place =
            m_from + (m_to - m_from) * m_time + Vector2(0, rise * 4 * m_time * (1 - m_time));
        const Vector2 way = m_to - m_from + Vector2(0, rise * 4 * (1 - 2 * m_time));
        Owner()->SetPosition({place, 0});
        Owner()->SetEuler({0, 0, std::atan2(way.y, way.x) * kRadiansToDegrees});
    }
};

void AddArrow(Vector2 from, Vector2 to, float time) {
    SpriteRenderer* picture = Add<SpriteRenderer>(kField, {from, 0});
    picture->m_sprite = Sprite::Load("ui/kit#arrow");
    picture->Owner()->SetLocalScale(Vector3(0.006f));
    picture->m_sortingOrder = 1900;
    TrailRenderer* trail = picture->Owner()->Add<TrailRenderer>();
    trail->m_time = 0.25f;
    trail->m_startWidth = 0.07f;
    trail->m_endWidth = 0;
    trail->m_colors = Gradient({{0, {1, 0.97f, 0.85f}}}, {{0, 0.8f}, {1, 0}});
    trail->m_sortingOrder = 1899;
    Arrow* arrow = picture->Owner()->Add<Arrow>();
    arrow->m_from = from;
    arrow->m_to = to;
    arrow->m_time = time;
}

ParticleSystem* AddParticles(const char* picture, Vector2 place, const char* shader = "Sprites/Default") {
    ParticleSystem* particles = Add<ParticleSystem>(kField, {place, 0});
    const Sprite* sprite = Sprite::Load(std::string("ui/kit#") + picture);
    Material* material = NewMaterial(shader, sprite->GetTexture());
    const Rect uv = sprite->UvRect();
    material->SetTextureScale("_MainTex", {uv.width, uv.height});
    material->SetTextureOffset("_MainTex", {uv.x, uv.y});
    particles->SetSharedMaterial(material);
    particles->m_sortingOrder = OrderAt(place.y) + 1;
    particles->SetSeed(static_cast<int32_t>(place.x * 100));
    return particles;
}

void AddFire(Vector2 place, float size) {
    AddThing("logs", place.x, place.y, 0.7f * size);
    ParticleSystem* smoke = AddParticles("puff", place + Vector2(0, 0.5f * size));
    smoke->m_rate = 5;
    smoke->m_lifetime = {1.4f, 2.2f};
    smoke->m_speed = {0.5f, 0.8f};
    smoke->m_shape.kind = ParticleSystem::Shape::Kind::Cone;
    smoke->m_shape.radius = 0.08f;
    smoke->m_shape.angle = 10;
    smoke->m_size[0] = {0.3f * size, 0.5f * size};
    smoke->m_sizeOverLife = {Curve::Line(0, 0.5f, 1, 1.5f), 1};
    smoke->m_spin = {-30, 30};
    smoke->m_colorOverLife =
        Gradient({{0, FromHex(0x8f8478)}, {1, FromHex(0xd8d2c4)}}, {{0, 0}, {0.2f, 0.5f}, {1, 0}});

    ParticleSystem* flames =
        AddParticles("glow", place + Vector2(0, 0.15f), "Shaders/BrindlemarkSpriteBlendAdd");
    flames->m_rate = 45;
    flames->m_lifetime = {0.35f, 0.7f};
    flames->m_speed = {0.7f, 1.2f};
    flames->m_shape = smoke->m_shape;
    flames->m_shape.radius = 0.16f * size;
    flames->m_size[0] = {0.3f * size, 0.55f * size};
    flames->m_sizeOverLife = {Curve::Line(0, 1, 1, 0.25f), 1};
    flames->m_colorOverLife =
        Gradient({{0, {1, 0.8f, 0.35f}}, {0.5f, {1, 0.4f, 0.1f}}, {1, {0.7f, 0.1f, 0.05f}}},
                 {{0, 0.3f}, {0.2f, 0.9f}, {1, 0}});
    ParticleSystem* sparks =
        AddParticles("spark", place + Vector2(0, 0.3f), "Shaders/BrindlemarkSpriteBlendAdd");
    sparks->m_rate = 14;
    sparks->m_lifetime = {0.6f, 1.3f};
    sparks->m_speed = {1, 2};
    sparks->m_shape = flames->m_shape;
    sparks->m_shape.angle = 25;
    sparks->m_size[0] = {0.06f, 0.13f};
    sparks->m_force[0] = {-0.8f, 0.8f};
    sparks->m_colorOverLife = Gradient({{0, {1, 0.85f, 0.4f}}, {1, {1, 0.3f, 0.1f}}}, {{0.7f, 1}, {1, 0}});
}

/// Where an ability will strike: a dashed ring, and lightning from above.
void AddTarget(Vector2 place) {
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
    ring->m_sortingOrder = -800;

    Random random(5);
    std::vector<Vector3> bolt{{place.x + 0.5f, place.y + 4.2f, 0}};
    for (int i = 1; i < 9; ++i) {
        const Vector3 next =
            Lerp(bolt[0].x, place.x, static_cast<float>(i) / 9) * Vector3(1, 0, 0) +
            Vector3(random.Range(-0.22f, 0.22f), Lerp(bolt[0].y, place.y, static_cast<float>(i) / 9), 0);
        bolt.push_back(next);
    }
    bolt.emplace_back(place, 0);
    for (const auto& [width, color] :
         {std::pair{0.34f, Color{0.55f, 0.4f, 1, 0.45f}}, {0.12f, {0.93f, 0.9f, 1, 1}}}) {
        LineRenderer* line = Add<LineRenderer>(kField, {0, 0, 0});
        line->m_points = bolt;
        line->m_startWidth = width * 0.6f;
        line->m_endWidth = width;
        line->m_colors = Gradient({{0, color}}, {{0, color.a}});
        line->m_sortingOrder = 1950;
    }
    ParticleSystem* flash = AddParticles("glow", place, "Shaders/BrindlemarkSpriteBlendAdd");
    flash->m_rate = 20;
    flash->m_lifetime = 0.3f;
    flash->m_speed = 0;
    flash->m_size[0] = {1.2f, 1.8f};
    flash->m_color = {0.6f, 0.45f, 1, 0.4f};
    flash->m_otherColor = {0.8f, 0.75f, 1, 0.5f};
}

// --- The screen, in pixels from its upper left corner

SpriteRenderer* AddPicture(Layer layer, const char* name, Vector3 middle, float scale = 1) {
    SpriteRenderer* picture = Add<SpriteRenderer>(layer, middle);
    picture->m_sprite = Sprite::Load(std::string("ui/kit#") + name);
    picture->Owner()->SetLocalScale(Vector3(scale));
    return picture;
}

/// A frame whose borders keep their size.
SpriteRenderer* AddFrame(Layer layer, const char* name, Rect box, Vector4 borders, float depth,
                         float scale = 1) {
    SpriteRenderer* frame =
        AddPicture(layer, name, At(box.x + box.width / 2, box.y + box.height / 2, depth), scale);
    frame->m_mode = SpriteRenderer::Mode::Sliced;
    frame->m_size = Vector2(box.width, box.height) / scale;
    frame->m_borders = borders;
    return frame;
}

/// Wood or paper: the grain runs on from one board to the next.
MeshRenderer* AddBoard(Layer layer, const char* texture, Rect box, Color top, Color bottom, float depth) {
    MeshRenderer* board = Add<MeshRenderer>(layer, At(box.x + box.width / 2, box.y + box.height / 2, depth));
    Mesh* mesh = Mesh::Quad(box.width, box.height);
    for (Vector2& uv : mesh->m_uvs)
        uv = (Vector2(box.x, -box.y - box.height) + uv * Vector2(box.width, box.height)) / 512.0f;
    mesh->m_colors = {bottom, top, top, bottom};
    board->SetMesh(mesh);
    board->SetSharedMaterial(NewMaterial("Sprites/Default", *texture ? Repeating(texture) : nullptr));
    return board;
}

struct Writing {
    const char* font = "AlphiiRg_Bold_SDF";
    float size = 20;
    Color color = kInk;
    int alignment = 513;  // left, middle
    bool isWrapped = false;
};

TextRenderer* AddText(Layer layer, std::string text, Rect box, const Writing& writing, float depth) {
    TextRenderer* renderer =
        Add<TextRenderer>(layer, At(box.x + box.width / 2, box.y + box.height / 2, depth));
    renderer->m_text = std::move(text);
    renderer->m_format.font = Resources::Load<FontAsset>(std::string("fonts/") + writing.font);
    renderer->m_format.sprites = Resources::Load<SpriteAtlas>("ui/kit");
    renderer->m_format.fontSize = writing.size * 0.75f;
    renderer->m_format.alignment = writing.alignment;
    renderer->m_format.wrap = writing.isWrapped;
    renderer->m_format.box = {box.width, box.height};
    renderer->m_look.color = writing.color;
    return renderer;
}

/// Letters with a dark outline and a shadow below.
TextRenderer* AddHeading(Layer layer, std::string text, Rect box, float size, Color color, float depth,
                         int alignment = 514) {
    TextRenderer* heading = AddText(layer, std::move(text), box, {"Rocher", size, color, alignment}, depth);
    heading->m_look.dilation = heading->m_look.outlineWidth = 0.2f;
    heading->m_look.outlineColor = kInk;
    TextRenderer* shadow = heading->Owner()->Copy()->Find<TextRenderer>();
    shadow->m_look = {.color = kInk, .dilation = 0.4f};
    shadow->Owner()->SetPosition(heading->Owner()->Position() + Vector3(0, -0.09f * size, 0.5f));
    return heading;
}

void SetGradient(TextRenderer* text, Color top, Color bottom) {
    text->m_look.color = kWhite;
    text->m_look.hasGradient = true;
    text->m_look.gradient = {top, top, bottom, bottom};
}

MeshRenderer* AddBar(Layer layer, const char* shader, Rect box, float depth) {
    MeshRenderer* bar = Add<MeshRenderer>(layer, At(box.x + box.width / 2, box.y + box.height / 2, depth));
    bar->SetMesh(Mesh::Quad(box.width, box.height));
    bar->SetSharedMaterial(NewMaterial(shader));
    bar->OwnProperties().SetFloat("_WidthToHeightRatio", box.width / box.height);
    return bar;
}

SkeletonAnimation* AddFigure(Layer layer, const char* rig, Vector3 feet, float scale) {
    SkeletonAnimation* figure = Add<SkeletonAnimation>(layer, feet);
    figure->SetData(Resources::Load<SkeletonData>(std::string("units/") + rig));
    figure->SetSkin(rig);
    figure->Play(0, "Idle", true);
    figure->Owner()->SetLocalScale(Vector3(scale / SkeletonData::kImportScale));
    return figure;
}

void AddCommander() {
    AddCamera(kPortrait, {36, 36, 100, 100});
    AddBoard(kPortrait, "", {36, 36, 100, 100}, FromHex(0x6fb6e8), FromHex(0x2a5f9e), 10);
    AddFigure(kPortrait, "soldier", At(84, 205), 1.25f);

    AddFrame(kScreen, "plate", {110, 44, 330, 56}, {24, 20, 24, 20}, 5);
    AddHeading(kScreen, "Ylva of the Watch", {176, 42, 260, 34}, 25, kCream, 2, 513);
    MeshRenderer* experience = AddBar(kScreen, "Shaders/BrindlemarkGradientProgress", {176, 77, 250, 14}, 2);
    experience->OwnProperties().SetFloat("_FillAmount", 0.64f);
    experience->OwnProperties().SetFloat("_StepCount", 5);

    AddPicture(kFront, "ring", At(86, 86), 0.86f);
    AddPicture(kFront, "badge", At(140, 132, -1), 0.62f);
    AddHeading(kFront, "25", {110, 116, 60, 28}, 24, kWhite, -2);
}

void AddCounters() {
    struct Counter {
        const char *icon, *text;
    };
    constexpr Counter kCounters[] = {{"coin", "12,450"}, {"gem", "320"}, {"food", "48/60"}};
    float x = 1010;
    for (const Counter& counter : kCounters) {
        AddFrame(kScreen, "plate", {x, 18, 168, 44}, {24, 20, 24, 20}, 5);
        AddPicture(kScreen, counter.icon, At(x + 6, 39), 0.6f);
        AddHeading(kScreen, counter.text, {x + 36, 20, 96, 38}, 23, kCream, 2);
        AddPicture(kScreen, "plus", At(x + 152, 39), 0.62f);
        x += 196;
    }
}

void AddSeason() {
    AddFrame(kScreen, "ribbon", {470, 10, 420, 92}, {100, 0, 100, 0}, 5, 0.82f);
    TextRenderer* title = AddHeading(kScreen, "Wave 25", {530, 12, 300, 66}, 52, kWhite, 2);
    SetGradient(title, FromHex(0xfff4b8), FromHex(0xffa62b));

    MeshRenderer* season = AddBar(kScreen, "Shaders/BrindlemarkPlayerProgressBar", {530, 106, 300, 26}, 2);
    Properties& values = season->OwnProperties();
    values.SetFloat("_PointProgress", 0.52f);
    values.SetFloat("_BonusProgress", 0.78f);
    values.SetFloat("_Flash", 1);
    values.SetFloat("_FlashStart", 0.52f);
    values.SetFloat("_FlashEnd", 0.38f);
    values.SetFloat("_FlashGlow", 20);
    AddHeading(kScreen, "1,040 / 2,000", {530, 106, 300, 25}, 17, kWhite, 0);
    AddPicture(kScreen, "star", At(528, 118), 0.62f);
}

/// A scrolled list: its camera shows only what lies in the window.
void AddArmy() {
    const Rect panel{1196, 96, 388, 624}, window{1222, 164, 322, 528};
    AddBoard(kScreen, "ui/wood", {1206, 106, 368, 604}, kWood, FromHex(0x7c4a22), 9);
    AddFrame(kScreen, "plate", {window.x - 8, window.y - 6, window.width + 14, window.height + 14},
             {24, 20, 24, 20}, 8);
    AddFrame(kScreen, "panel", panel, {52, 52, 52, 52}, 5);
    AddFrame(kFront, "ribbon", {1222, 78, 336, 84}, {100, 0, 100, 0}, 4, 0.72f);
    AddHeading(kFront, "Your army", {1250, 80, 280, 60}, 36, kCream, 2);

    struct Entry {
        const char *rig, *name, *level;
        float fragments;
        const char *count, *price;
    };
    constexpr Entry kEntries[] = {
        {"archer", "Forest archers", "Level 11", 0.3f, "3 / 10", "400"},
        {"soldier", "Tower guard", "Level 14", 0.7f, "7 / 10", "650"},
        {"archer", "Red feathers", "Level 9", 1, "12 / 10", "250"},
        {"soldier", "Old company", "Level 17", 0.45f, "9 / 20", "1,200"},
        {"archer", "Night watch", "Level 5", 0.8f, "4 / 5", "120"},
    };
    AddCamera(kList, window);
    float y = window.y - 46;
    for (const Entry& entry : kEntries) {
        const float x = window.x + 2;
        AddFrame(kList, "card", {x, y, 300, 126}, {24, 24, 24, 24}, 8);
        AddFrame(kList, "plate", {x + 14, y + 16, 88, 94}, {24, 20, 24, 20}, 6);
        AddFigure(kList, entry.rig, At(x + 58, y + 102, 4), 0.5f)->m_flipX = false;
        AddText(kList, entry.name, {x + 114, y + 12, 176, 28}, {.size = 20}, 4);
        AddText(kList, entry.level, {x + 114, y + 34, 176, 22}, {.size = 15, .color = FromHex(0x8a5a34)}, 4);
        MeshRenderer* bar =
            AddBar(kList, "Shaders/Brindlemark2ColorProgressBar", {x + 114, y + 60, 168, 18}, 4);
        const bool isFull = entry.fragments >= 1;
        Properties& values = bar->OwnProperties();
        values.SetFloat("_FillAmount1", entry.fragments);
        values.SetFloat("_FillAmount2", entry.fragments + 0.15f);
        if (isFull) {
            values.SetColor("_TopColorFill1", FromHex(0x8bff5d));
            values.SetColor("_BottomColorFill1", FromHex(0x35a813));
        }
        AddHeading(kList, entry.count, {x + 114, y + 60, 168, 17}, 14, kWhite, 2);
        SpriteRenderer* button =
            AddFrame(kList, "button", {x + 166, y + 82, 118, 36}, {24, 30, 24, 24}, 4, 0.6f);
        if (!isFull) button->SetSharedMaterial(NewMaterial("Shaders/BrindlemarkGreyscale"));
        AddHeading(kList, std::string("<sprite name=\"coin\"> ") + entry.price, {x + 166, y + 82, 118, 31},
                   18, kWhite, 2);
        y += 134;
    }
    AddFrame(kScreen, "plate", {1530, 172, 14, 512}, {24, 20, 24, 20}, 7, 0.28f);
    AddFrame(kScreen, "knob", {1528, 196, 18, 240}, {0, 30, 0, 30}, 6, 0.55f);
}

void AddAbilities() {
    struct Ability {
        const char *icon, *cost;
        float ready;
    };
    constexpr Ability kAbilities[] = {{"ability_fire", "3", 1},
                                      {"ability_frost", "2", 0.62f},
                                      {"ability_heal", "4", 0.2f},
                                      {"ability_storm", "5", 1}};
    float x = 500;
    for (const Ability& ability : kAbilities) {
        SpriteRenderer* icon = AddPicture(kScreen, ability.icon, At(x, 816, 4), 0.9f);
        Material* material = NewMaterial(ability.ready < 1 ? "Shaders/BrindlemarkRadialCooldownIndicator"
                                                           : "Shaders/BrindlemarkDirectionalFlash");
        const Rect uv = icon->m_sprite->UvRect();
        material->m_properties.SetFloat("_TextureUVBoundsMinX", uv.x);
        material->m_properties.SetFloat("_TextureUVBoundsMaxX", uv.x + uv.width);
        material->m_properties.SetFloat("_TextureUVBoundsMinY", uv.y);
        material->m_properties.SetFloat("_TextureUVBoundsMaxY", uv.y + uv.height);
        material->m_properties.SetFloat("_Progress", ability.ready);
        material->m_properties.SetFloat("_FlashStart", 0.2f);
        material->m_properties.SetFloat("_FlashLength", 1);
        icon->SetSharedMaterial(material);
        AddPicture(kScreen, "tile_frame", At(x, 816, 3), 0.9f);
        AddPicture(kScreen, "gem", At(x + 42, 862, 2), 0.46f);
        AddHeading(kScreen, ability.cost, {x + 22, 846, 40, 30}, 26, kWhite, 1);
        x += 132;
    }
}

void AddMessages() {
    const Rect panel{16, 632, 392, 252};
    AddBoard(kScreen, "ui/paper", {26, 642, 372, 232}, kPaper, FromHex(0xdcc796), 9);
    AddFrame(kScreen, "panel", panel, {52, 52, 52, 52}, 5, 0.7f);
    AddText(kScreen,
            "<color=#B23A28>Ylva:</color> Hold the <b>old tower</b>, <i>whatever comes</i>! "
            "<sprite name=\"star\"><sprite name=\"star\">\n"
            "<color=#2A5F9E>Анна:</color> Победа близко, держитесь!\n"
            "<color=#5B7F1E>민준:</color> 궁수 부대가 곧 도착합니다.\n"
            "<color=#7A4FC0>小龍:</color> 多謝你的 <u>援軍</u>！送你 50 <sprite name=\"coin\">",
            {46, 662, 336, 150}, {.font = "HurmeRegularSDF", .size = 18, .alignment = 257, .isWrapped = true},
            4);
    AddFrame(kScreen, "plate", {44, 822, 250, 36}, {24, 20, 24, 20}, 4, 0.7f);
    AddText(kScreen, "Write to your clan ...", {60, 822, 220, 34}, {.size = 16, .color = FromHex(0xb99f83)},
            3);
    AddFrame(kScreen, "button", {302, 818, 80, 42}, {24, 30, 24, 24}, 4, 0.6f);
    AddHeading(kScreen, "Send", {302, 818, 80, 36}, 20, kWhite, 3);
}

void AddBattleButton() {
    SpriteRenderer* button = AddFrame(kScreen, "button", {1206, 738, 368, 132}, {26, 34, 26, 28}, 5, 1.3f);
    Material* material = NewMaterial("Shaders/BrindlemarkDirectionalFlash");
    const Rect uv = button->m_sprite->UvRect();
    material->m_properties.SetFloat("_TextureUVBoundsMinX", uv.x);
    material->m_properties.SetFloat("_TextureUVBoundsMaxX", uv.x + uv.width);
    material->m_properties.SetFloat("_TextureUVBoundsMinY", uv.y);
    material->m_properties.SetFloat("_TextureUVBoundsMaxY", uv.y + uv.height);
    material->m_properties.SetFloat("_FlashStart", 0.15f);
    material->m_properties.SetFloat("_FlashLength", 0.8f);
    material->m_properties.SetFloat("_FlashBrightness", 1.6f);
    material->m_properties.SetFloat("_FlashTintAmount", 0.2f);
    button->SetSharedMaterial(material);
    AddHeading(kScreen, "To battle!", {1206, 738, 368, 116}, 62, kWhite, 3);
}

}  // namespace

void BuildGallery() {
    Camera* field = AddCamera(kField, {0, 0, 1600, 900});
    field->m_clear = Camera::Clear::Color;
    field->m_size = 4.5f;
    field->Owner()->SetPosition({0, 0, -500});
    AddGround();
    AddThings();
    AddUnits();
    AddArrow({-3.6f, 0.9f}, {1.9f, 0.6f}, 0.1f);
    AddArrow({-3.9f, 0.2f}, {2.2f, -0.2f}, 0.45f);
    AddArrow({1.9f, 0.9f}, {-2.7f, 0.3f}, 0.7f);
    AddFire({-5.5f, -0.9f}, 1);
    AddTarget({1.4f, -0.75f});

    AddCamera(kScreen, {0, 0, 1600, 900});
    AddCamera(kFront, {0, 0, 1600, 900});
    AddCommander();
    AddCounters();
    AddSeason();
    AddArmy();
    AddAbilities();
    AddMessages();
    AddBattleButton();
}
