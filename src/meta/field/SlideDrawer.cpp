#include "meta/field/SlideDrawer.h"

#include "battle/field/BrindlemarkLevel.h"
#include "content/ResourceManager.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Texture.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/field/BackgroundManager.h"
#include "meta/field/Breeze.h"
#include "meta/field/Lobby.h"
#include "ui/core/UIManager.h"

namespace Brindlemark {

namespace {

/// Lies across the camera's view, which looks down at the ground.
constexpr Vector3 kUpright{-45, 0, 0};

/// In the order in which they cover each other. Units stand between the first ones and the last.
enum Order {
    kGroundOrder = -1000,  // under what lies on any panel
    kCrackOrder = -9,
    kEdgeOrder = -8,
    kOverlayOrder = -6,
    kBottomBorderOrder = 1,
    kTopDecorationOrder = 5,
    kTopBorderOrder = 6,
    kBottomDecorationOrder = 60,
    kTentOrder = 96,
    kEventRoadOrder = -19999,
    kFarBehindOrder = -20000,
};

Engine::Sprite* WholeTexture(Engine::Texture* texture) {
    if (!texture) return nullptr;
    const Rect all(0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height()));
    return New<Engine::Sprite>(texture, all, texture->Name());
}

bool IsLobbyZoomingFast() {
    const auto* lobby = Lobby::Current();
    return lobby && lobby->m_isFastZoomChangeInProgress;
}

}  // namespace

// --- Life

void SlideDrawerNormal::Construct(SlideDataBase* data, SlideArea* area) {
    m_data = data;
    m_area = area;
}

void SlideDrawerNormal::CreateSlide() {
    m_entity = EntityManager::AddEntity("SlideDrawer");
    m_area->m_rootTC = AddTransform("SlideRootTC");
    CreateTransforms();
    MoveTransforms(false);
    CreateParts();
    MoveAndScaleParts(false);
}

void SlideDrawerNormal::ChangeSlideSize(bool tween) {
    MoveTransforms(tween);
    MoveAndScaleParts(tween);
}

void SlideDrawerNormal::DestroySlide() {
    if (m_entity) EntityManager::RemoveEntity(m_entity, true, true, false);
    m_entity = nullptr;
    Retire();
}

void SlideDrawerNormal::SetSlidingDrawOrders() {
    SetDrawOrders(m_area->m_sortingOrderOffset);
}

void SlideDrawerNormal::SetDrawOrders(int offset) {
    for (const Ordered& part : m_renderers)
        if (part.renderer) part.renderer->m_sortingOrder = part.order + (part.isFixed ? 0 : offset);
}

void SlideDrawerNormal::SetEnabled(bool enabled) {
    for (const Ordered& part : m_renderers)
        if (part.renderer) part.renderer->SetEnabled(enabled);
}

float SlideDrawerNormal::Zoom() const {
    return BackgroundManager::GetOrthoSizeForRank(m_area->m_rank) / BackgroundManager::GetOrthoSizeForRank(1);
}

// --- Places

TransformC* SlideDrawerNormal::AddTransform(const char* name, Vector3 rotation, Vector2 flip) {
    TransformC* c = TransformS::AddComponent(m_entity);
    c->transform->SetName(name);
    TransformC* parent =
        m_area->m_rootTC && m_area->m_rootTC->p_entity == m_entity ? m_area->m_rootTC : m_area->m_parentTC;
    TransformS::ParentComponent(c, parent, Vector3(0));
    TransformS::SetRotation(c, rotation);
    TransformS::SetScale(c, Vector3(flip, 1));
    return c;
}

void SlideDrawerNormal::MoveTransform(TransformC* c, Vector3 position, bool tween) {
    if (!tween)
        TransformS::SetPosition(c, position);
    else if (IsLobbyZoomingFast())
        TweenS::AddTransformTween(c, TweenedProperty::Position, TweenStyle::CubicOut, position, 0.25f, 0.1f,
                                  true);
    else
        TweenS::AddTransformTween(c, TweenedProperty::Position, TweenStyle::CubicInOut, position, 0.5f, 0.5f,
                                  true);
}

void SlideDrawerNormal::CreateTransforms() {
    m_backgroundTC = AddTransform("SlideBackgroundTC", kUpright);
    m_topEdgeTC = AddTransform("SlideTopEdgeTC");
    m_bottomEdgeTC = AddTransform("SlideBottomEdgeTC");
    m_leftEdgeTC = AddTransform("SlideLeftBorderTC", {0, 0, 90}, {-1, 1});
    m_rightEdgeTC = AddTransform("SlideRightBorderTC", {0, 0, 90}, {-1, -1});
    m_topArmyBorderTC = AddTransform("SlideTopArmyLimitBorderTC", kUpright);
    m_bottomArmyBorderTC = AddTransform("SlideBottomArmyLimitBorderTC", kUpright);
    m_topDecorationTC = AddTransform("SlideTopDecorationTC", kUpright);
    m_bottomDecorationTC = AddTransform("SlideBottomDecorationTC", kUpright);
    m_overlayTC = AddTransform("SlideOverlayTC");
}

void SlideDrawerNormal::MoveTransforms(bool tween) {
    const float top = m_area->m_height / 2, armyTop = m_area->m_editHeight / 2, side = m_area->m_width / 2;
    MoveTransform(m_topEdgeTC, {0, top, 0}, tween);
    MoveTransform(m_bottomEdgeTC, {0, -top, 0}, tween);
    MoveTransform(m_leftEdgeTC, {-side, 0, 0}, false);
    MoveTransform(m_rightEdgeTC, {side, 0, 0}, false);
    MoveTransform(m_topArmyBorderTC, {0, armyTop, 0}, tween);
    MoveTransform(m_bottomArmyBorderTC, {0, -armyTop, 0}, tween);
    MoveTransform(m_topDecorationTC, {0, armyTop, 0}, tween);
    MoveTransform(m_bottomDecorationTC, {0, -armyTop, 0}, tween);
}

// --- Parts

void SlideDrawerNormal::CreateParts() {
    const auto* data = DataAs<SlideData>();
    CreateGround();
    CreateEdges();
    CreateCrack();
    CreateArmyBorders();
    CreateDecorations(data->m_decorationSprite, data->m_decorationSprite);
    CreateOverlay();
}

void SlideDrawerNormal::MoveAndScaleParts(bool tween) {
    constexpr float kBottomDecorationUp = 4.6f;
    ScaleGround(tween);
    ScaleEdges();
    ScaleCrack();
    PlaceDecoration(m_topDecoration, DecorationWidth(), kDecorationHeight / 2);
    PlaceDecoration(m_bottomDecoration, DecorationWidth(), -kDecorationHeight / 2 + kBottomDecorationUp);
    ScaleOverlay(tween);
    ScaleArmyBorders();
}

void SlideDrawerNormal::AddRenderer(Engine::Renderer* renderer, int order, bool isFixed) {
    m_renderers.push_back({renderer, order, isFixed});
    renderer->m_sortingOrder = order + (isFixed ? 0 : m_area->m_sortingOrderOffset);
}

SlideDrawerNormal::Part SlideDrawerNormal::AddSprite(TransformC* parent, Engine::Sprite* sprite,
                                                     const char* name, int order, bool isFixedOrder) {
    const PrefabC* prefab = PrefabS::AddComponent(parent, Vector3(0), name, true);
    auto* renderer = prefab->p_object->Find<Engine::SpriteRenderer>();
    renderer->m_sprite = sprite;
    AddRenderer(renderer, order, isFixedOrder);
    PrefabS::SetCamera(prefab, CameraS::m_mainCamera);
    return renderer;
}

void SlideDrawerNormal::ScaleSprite(const Part& part, float width, float height, bool mirror, float depth) {
    if (!part || !part->m_sprite) return;
    const Vector2 size = part->m_sprite->Size();
    const float aspect = size.x / size.y;
    if (width <= 0) width = aspect * height;
    if (height <= 0) height = width / aspect;
    part->m_mode = Mode::Simple;
    part->m_flipX = mirror;
    part->Owner()->SetLocalScale({width / size.x, height / size.y, 1});
    const Vector3 place = part->Owner()->LocalPosition();
    part->Owner()->SetLocalPosition({place.x, place.y, depth});
}

void SlideDrawerNormal::TileSprite(const Part& part, float width, float height, Vector2 tiling, bool mirror) {
    if (!part || !part->m_sprite) return;
    part->m_mode = Mode::Tiled;
    part->m_flipX = mirror;
    part->m_size = Vector2(width, height) / tiling;
    part->Owner()->SetLocalScale(Vector3(tiling, 1));
}

float SlideDrawerNormal::DecorationWidth() const {
    const Engine::Sprite* sprite = DataAs<SlideData>()->m_decorationSprite;
    return sprite ? sprite->Size().x / sprite->Size().y * kDecorationHeight : 0;
}

/// On a wide phone it is larger, so that it reaches the screen's edge, and grows away from the field.
void SlideDrawerNormal::PlaceDecoration(const Part& part, float width, float y, bool mirror) {
    if (!part || !part->m_sprite) return;
    const Vector2 size = part->m_sprite->Size();
    const float missing = std::max(m_area->m_width - width, 0.0f);
    width += missing;
    ScaleSprite(part, width, kKeepAspect, mirror);
    part->Owner()->SetLocalPosition(
        {-Side() * (width - m_area->m_width) / 2, y + std::copysign(missing * size.y / size.x / 2, y), 0});
}

void SlideDrawerNormal::ScaleRoad(const Part& road, const TransformC* place, float width) {
    const float toMiddle = m_area->m_width + 2 * std::abs(place->transform->LocalPosition().x);
    ScaleSprite(road, std::max(width * Zoom(), toMiddle), kKeepAspect, m_area->m_flipX);
}

// --- The ground

void SlideDrawerNormal::CreateGround() {
    const auto* data = DataAs<SlideData>();
    m_groundMaterial = New<Engine::Material>(Engine::Shader::Find("Brindlemark/TerrainTransition"));
    const auto set = [this](const char* property, Engine::Texture* texture, Engine::Wrap wrap) {
        if (texture) texture->SetWrap(wrap);
        m_groundMaterial->m_properties.SetTexture(property, texture);
    };
    set("_TopTerrain", data->m_backgroundTextureTop, Engine::Wrap::Repeat);
    set("_BottomTerrain", data->m_backgroundTextureBottom, Engine::Wrap::Repeat);
    set("_MaskA", data->m_backgroundMaskTexture, Engine::Wrap::Clamp);
    set("_MaskB", data->m_backgroundMaskTexture, Engine::Wrap::Clamp);
    m_ground = PrefabS::AddMeshComponent(m_backgroundTC, Vector3(0), Engine::Mesh::Quad(), m_groundMaterial,
                                         CameraS::m_mainCamera);
    AddRenderer(m_ground->p_object->Find<Engine::Renderer>(), kGroundOrder, true);
}

void SlideDrawerNormal::ScaleGround(bool tween) {
    constexpr float kTiling = 1.5f;
    const float side = m_isGroundMirrored ? -1.0f : 1.0f;
    const float width = m_area->m_width, height = m_area->m_height * BackgroundManager::ORTOGRAPHIC_SCALE;
    m_ground->p_object->SetLocalScale({side * width, side * height, 1});
    const Vector2 scale(Side() * kTiling * Zoom(), kTiling * height / width * Zoom());
    for (const char* terrain : {"_TopTerrain", "_BottomTerrain"})
        m_groundMaterial->SetTextureScale(terrain, scale);
    if (m_area->m_flipX) m_groundMaterial->SetTextureOffset("_TopTerrain", Vector2(0.3f));
    PlaceMask(tween);
}

std::pair<Vector2, Vector2> SlideDrawerNormal::MaskScaleAndOffset(float width) const {
    constexpr float kMaskAspect = 1.412109375f;
    const float edges =
        m_topEdgeTC->transform->LocalPosition().y - m_bottomEdgeTC->transform->LocalPosition().y;
    const Vector2 scale(width / (m_area->m_editHeight * kMaskAspect), edges / m_area->m_editHeight);
    return {{Side() * scale.x, scale.y}, {m_area->m_flipX ? 1 : scale.x / 2, 0.5f - scale.y / 2}};
}

/// With a tween, the ground goes over from the old place to the new one.
void SlideDrawerNormal::PlaceMask(bool tween) {
    const auto [scale, offset] = MaskScaleAndOffset(m_area->m_width);
    const char* mask = tween ? "_MaskB" : "_MaskA";
    m_groundMaterial->SetTextureScale(mask, scale);
    m_groundMaterial->SetTextureOffset(mask, offset);
    if (!tween) return;
    TweenC* change = TweenS::AddFloatTween(m_entity, TweenStyle::CubicInOut, 0, 1, 0.5f, 0.5f,
                                           {this, [this](float amount) {
                                                m_groundMaterial->m_properties.SetFloat(
                                                    "_Amount", std::clamp(amount, 0.0f, 1.0f));
                                            }});
    TweenS::SetRemoveComponentAtFinish(change, true);
    TweenS::AddTweenEndEventListener(change,
                                     {this, [this] {
                                          Engine::Material& ground = *m_groundMaterial;
                                          ground.SetTextureScale("_MaskA", ground.TextureScale("_MaskB"));
                                          ground.SetTextureOffset("_MaskA", ground.TextureOffset("_MaskB"));
                                          ground.m_properties.SetFloat("_Amount", 0);
                                      }});
}

// --- What lies on it

void SlideDrawerNormal::CreateEdges() {
    Engine::Sprite* border = WholeTexture(ResourceManager::GetTexture(BM_RESOURCE::field_border_Texture2D));
    m_topEdge = AddSprite(m_topEdgeTC, border, "SlideTopEdge", kEdgeOrder);
    m_bottomEdge = AddSprite(m_bottomEdgeTC, border, "SlideBottomEdge", kEdgeOrder);
}

void SlideDrawerNormal::ScaleEdges() {
    ScaleSprite(m_topEdge, m_area->m_width, kKeepAspect);
    ScaleSprite(m_bottomEdge, m_area->m_width, kKeepAspect);
}

void SlideDrawerNormal::CreateCrack() {
    m_crack = AddSprite(m_area->m_flipX ? m_leftEdgeTC : m_rightEdgeTC,
                        DataAs<SlideData>()->m_crackRotatedSprite, "Crack", kCrackOrder);
}

void SlideDrawerNormal::ScaleCrack() {
    m_crack->Owner()->SetLocalPosition({m_area->m_flipX ? 0 : 1, -0.5f, 0});
    TileSprite(m_crack, m_area->m_height, 1, {2.5f, 1.5625f});
}

void SlideDrawerNormal::CreateArmyBorders() {
    const auto* data = DataAs<SlideData>();
    m_topArmyBorder = AddSprite(m_topArmyBorderTC, data->m_borderSpriteTop, "Top border", kTopBorderOrder);
    if (data->m_borderSpriteBottom)
        m_bottomArmyBorder =
            AddSprite(m_bottomArmyBorderTC, data->m_borderSpriteBottom, "Bottom border", kBottomBorderOrder);
}

/// As wide as the decorations.
void SlideDrawerNormal::ScaleArmyBorders() {
    constexpr float kUsualAspect = 2;
    const Engine::Sprite* sprite = m_topDecoration ? m_topDecoration->m_sprite.Get() : nullptr;
    const float aspect = sprite ? sprite->Size().x / sprite->Size().y : kUsualAspect;
    const float width = aspect * kDecorationHeight;
    for (const Part& border : {m_topArmyBorder, m_bottomArmyBorder})
        if (border) PlaceDecoration(border, width, -aspect / (2 * width));
}

void SlideDrawerNormal::CreateDecorations(Engine::Sprite* top, Engine::Sprite* bottom) {
    m_topDecoration = AddSprite(m_topDecorationTC, top, "sprite", kTopDecorationOrder);
    m_bottomDecoration = AddSprite(m_bottomDecorationTC, bottom, "sprite", kBottomDecorationOrder);
}

// --- The shade around the army's place

void SlideDrawerNormal::CreateOverlay() {
    auto* mesh = New<Engine::Mesh>("Full screen gradient");
    mesh->m_triangles = {0, 1, 11, 11, 1, 10, 1, 2, 10, 10, 2, 9, 3, 4, 8, 8, 4, 7, 4, 5, 7, 7, 5, 6};
    const Color shade = DataAs<SlideData>()->m_solidColor;
    const Color clear{shade.r, shade.g, shade.b, 0};
    mesh->m_positions.resize(12);
    mesh->m_colors.assign(12, shade);
    for (const size_t inside : {2, 3, 8, 9})
        mesh->m_colors[inside] = clear;
    m_overlay = PrefabS::AddMeshComponent(m_overlayTC, Vector3(0), mesh,
                                          ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::SolidMat_Material),
                                          CameraS::m_mainCamera);
    m_overlay->p_object->SetLocalScale(Vector3(1));  // it may come while the field is still zoomed
    AddRenderer(m_overlay->p_object->Find<Engine::Renderer>(), kOverlayOrder, false);
}

/// Width and height of the panel, and height of the army's place.
void SlideDrawerNormal::ShapeOverlay(Vector3 size) {
    m_overlaySize = size;
    const float x = size.x / 2, y = size.y / 2, army = size.z;
    const float heights[] = {y, army / 2, 0.4f * army, -0.2f * army, -army / 2, -y};
    Engine::Mesh& mesh = *m_overlay->p_mesh;
    for (size_t i = 0; i < 6; ++i) {
        mesh.m_positions[i] = {-x, heights[i], 0};
        mesh.m_positions[11 - i] = {x, heights[i], 0};
    }
    mesh.RecalculateBounds();
}

void SlideDrawerNormal::ScaleOverlay(bool tween) {
    const Vector3 target(m_area->m_width, m_area->m_height, m_area->m_editHeight);
    if (!tween) return ShapeOverlay(target);
    ShapeOverlay({target.x, target.y, m_overlaySize.z});
    const bool isFast = IsLobbyZoomingFast();
    TweenC* change = TweenS::AddVector3Tween(m_entity, isFast ? TweenStyle::CubicOut : TweenStyle::CubicInOut,
                                             m_overlaySize, target, isFast ? 0.25f : 0.5f,
                                             isFast ? 0.2f : 0.5f, {this, &SlideDrawerNormal::ShapeOverlay});
    TweenS::SetRemoveComponentAtFinish(change, true);
}

// --- The other panels

namespace {

/// The camp and the saga's map: their grounds are mirrored, and the mask lies always in the same place.
class MirroredDrawer : public SlideDrawerNormal {
  protected:
    MirroredDrawer() { m_isGroundMirrored = true; }
    std::pair<Vector2, Vector2> MaskScaleAndOffset(float) const override {
        return {{1, ForScreen({1.5f, 2, 2})}, {0, ForScreen({-0.315f, -0.575f, -0.575f})}};
    }
};

class SagaMapDrawer final : public MirroredDrawer {
  public:
    TYPE_NAME(SlideDrawerSagaMap)
    void Show() override {}
    void Hide() override {}
};

class CampDrawer final : public MirroredDrawer {
  public:
    TYPE_NAME(SlideDrawerCamp)
    void Show() override {}
    void Hide() override {}

  private:
    void CreateTransforms() override {
        SlideDrawerNormal::CreateTransforms();
        m_tentTC = AddTransform("tent TC", kUpright);
        m_roadTC = AddTransform("road TC", kUpright);
    }
    void MoveTransforms(bool tween) override {
        constexpr float kNotch = -1.1f;
        SlideDrawerNormal::MoveTransforms(tween);
        const float besideNotch = UIManager::HasNotch() ? kNotch : 0;
        MoveTransform(m_roadTC, {besideNotch + 2.5f * Zoom(), 0.5f * Zoom(), 0}, false);
        const int rank = DataAs<SlideDataCamp>()->m_rank;
        MoveTransform(m_tentTC, Vector3(SlideDataCamp::TentOffset(rank, -1), 0), false);
    }
    void CreateParts() override {
        const auto* data = DataAs<SlideDataCamp>();
        CreateGround();
        CreateOverlay();
        m_road = AddSprite(m_roadTC, data->m_campRoadSprite, "Road", kCrackOrder);
        CreateCrack();
        // The theme's trees are the camp's horizon, too.
        m_topDecoration =
            AddSprite(m_topDecorationTC, data->m_decorationSprite, "sprite", kTopDecorationOrder);
        m_tent = AddSprite(m_tentTC, data->m_tentSprite, "Tent", kTentOrder);
        for (Engine::Renderer* part : Breeze::AddTo(*m_tent, data->m_rank))
            AddRenderer(part, kTentOrder + 1, false);
    }
    void MoveAndScaleParts(bool tween) override {
        ScaleGround(tween);
        ScaleRoad(m_road, m_roadTC, 20);
        PlaceDecoration(m_topDecoration, DecorationWidth(), kDecorationHeight / 2);
        ScaleSprite(m_tent, SlideDataCamp::TentScale(m_area->m_rank, -1), kKeepAspect, false, -10);
        ScaleCrack();
        ScaleOverlay(false);
    }

    Handle<TransformC> m_tentTC, m_roadTC;
    Part m_road, m_tent;
};

/// The camps for events and for battles that several players share.
class EventCampDrawer final : public SlideDrawerNormal {
  public:
    TYPE_NAME(SlideDrawerEventCamp)
    void Show() override {}
    void Hide() override {}

  private:
    bool IsMultiEvent() const { return m_data->TypeID() == SlideData::Type::MULTIEVENT_CAMP; }

    void CreateTransforms() override {
        SlideDrawerNormal::CreateTransforms();
        m_roadTC = AddTransform("road TC", kUpright);
    }
    void MoveTransforms(bool tween) override {
        SlideDrawerNormal::MoveTransforms(tween);
        const Vector2 road = IsMultiEvent() ? Vector2(4.2f, 1) : Vector2(3.8f, 0.5f);
        MoveTransform(m_roadTC, Vector3(road * Zoom(), 0), false);
    }
    void CreateParts() override {
        const auto* data = DataAs<SlideDataEventCamp>();
        const bool isMulti = IsMultiEvent();
        m_background = AddSprite(m_backgroundTC, data->m_backgroundSprite, "CampBG",
                                 isMulti ? kGroundOrder : kFarBehindOrder, isMulti);
        m_road = AddSprite(m_roadTC, data->m_campRoadSprite, "Road", isMulti ? kCrackOrder : kEventRoadOrder,
                           isMulti);
        CreateEdges();
        CreateCrack();
        CreateDecorations(data->m_topDecorationSprite, data->m_bottomDecorationSprite);
        CreateOverlay();
    }
    void MoveAndScaleParts(bool) override {
        const bool isMulti = IsMultiEvent();
        TileSprite(m_background, m_area->m_width, m_area->m_height * BackgroundManager::ORTOGRAPHIC_SCALE,
                   Vector2(isMulti ? 3.5f : 1.5f), m_area->m_flipX);
        ScaleRoad(m_road, m_roadTC, isMulti ? 23 : 20);
        if (isMulti) m_road->Owner()->SetLocalPosition({ForScreen({-0.5f, -0.5f, -2}), 0, 0});
        ScaleEdges();
        ScaleCrack();
        ScaleCampDecorations(isMulti);
        ScaleOverlay(false);
    }
    void ScaleCampDecorations(bool isMulti) {
        constexpr float kMiddle = kDecorationHeight / 2, kMultiEventHeight = 18.45f;
        const Engine::Sprite* sprite = DataAs<SlideDataEventCamp>()->m_topDecorationSprite;
        if (!sprite) return;
        const float aspect = sprite->Size().x / sprite->Size().y;
        const auto scaled = &UIManager::ScaleValueByAspectRatio;
        if (!isMulti) {
            const float width = aspect * kDecorationHeight, rank = static_cast<float>(m_area->m_rank);
            PlaceDecoration(m_topDecoration, 1.5f * width, kMiddle + 0.1f * rank - 2, m_area->m_flipX);
            PlaceDecoration(m_bottomDecoration, width, -kMiddle + 2.8f, m_area->m_flipX);
            return;
        }
        const auto zoom = static_cast<float>(BrindlemarkLevel::TranslateRankToZoomLevel(m_area->m_rank));
        const float width =
            aspect * scaled(0.8f * kMultiEventHeight, kMultiEventHeight) * 0.85f * (1 + 0.18f * zoom);
        PlaceDecoration(m_topDecoration, width, kMiddle + 0.1f * zoom - 6.5f, m_area->m_flipX);
        PlaceDecoration(m_bottomDecoration, width, -kMiddle + scaled(4.4f, 4) + scaled(0, -0.275f) * zoom,
                        m_area->m_flipX);
    }

    Handle<TransformC> m_roadTC;
    Part m_background, m_road;
};

}  // namespace

/// It lies on the ground: upright it would be so high that the next one stood behind the camera.
void SlideDrawerSimple::CreateTransforms() {
    m_backgroundTC = AddTransform("SlideBackgroundTC");
}

void SlideDrawerSimple::CreateParts() {
    m_picture = AddSprite(m_backgroundTC, WholeTexture(DataAs<SlideDataSimple>()->m_tex2D), "texture",
                          kFarBehindOrder, true);
}

void SlideDrawerSimple::MoveAndScaleParts(bool) {
    ScaleSprite(m_picture, m_area->m_width, m_area->m_height, DataAs<SlideDataSimple>()->m_flipped);
}

void SlideDrawerSimple::ChangeSlideSize(bool tween) {
    if (const Engine::Texture* texture = DataAs<SlideDataSimple>()->m_tex2D)
        m_area->m_height =
            m_area->m_width * static_cast<float>(texture->Height()) / static_cast<float>(texture->Width());
    MoveAndScaleParts(tween);
}

void SlideDrawerSimple::ChangeSpriteTexture(Engine::Texture* texture) {
    m_picture->m_sprite = WholeTexture(texture);
    MoveAndScaleParts(false);
}

SlideDrawerNormal* SlideDrawerNormal::Create(SlideDataBase* data, SlideArea* area) {
    using Type = SlideDataBase::Type;
    switch (data->TypeID()) {
        case Type::NORMAL:
            return New<SlideDrawerNormal>(data, area);
        case Type::CAMP:
            return New<CampDrawer>(data, area);
        case Type::PVE:
        case Type::MULTIEVENT_CAMP:
            return New<EventCampDrawer>(data, area);
        case Type::SAGA:
            return New<SagaMapDrawer>(data, area);
        case Type::SIMPLE:
            return New<SlideDrawerSimple>(data, area);
    }
    return nullptr;
}

}  // namespace Brindlemark
