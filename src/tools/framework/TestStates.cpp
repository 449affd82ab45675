#include "tools/framework/TestStates.h"

#include "base/Random.h"
#include "engine/Camera.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/SpriteS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "tools/framework/FrameworkTestScene.h"
#include "tools/inspector/Inspector.h"
#include "ui/draw/DebugDraw.h"
#include "ui/widgets/Lists.h"

using enum RelativeTo;

void FrameworkTestState::Exit() {
    State::Exit();
    EntityManager::RemoveAllEntities();
}

// --- Touch areas

namespace {

constexpr Color kGreen{0, 1, 0, 1}, kYellow{1, 0.922f, 0.016f, 1}, kCyan{0, 1, 1, 1},
    kGrey{0.5f, 0.5f, 0.5f, 1};

void ShowTouches(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary, const TouchList&) {
    using enum TouchAreaPhase;
    const auto show = [area](Color color) {
        PrefabS::ColorizeByTransformComponent(area->m_TC, color, false, false);
    };
    const bool isFirst = area->m_touchCount == 1, isLeft = area->m_touchCount == 0;
    if (isSecondary) {
        if (phase == RollIn && isFirst) show(kCyan);
        if ((phase == ReleaseOut || phase == RollOut) && isLeft) show(kGrey);
        return;
    }
    if ((phase == Began || phase == RollIn) && isFirst) show(kGreen);
    if (phase == RollOut) show(kYellow);
    if ((phase == ReleaseIn || phase == ReleaseOut) && isLeft) show(kGrey);
}

TransformC* AddPlace(Vector3 place) {
    return TransformS::AddComponent(EntityManager::AddEntity(), place);
}

TouchAreaC* AddSquare(const char* name, Vector3 place, float size, bool takesFirst, bool takesSecondary) {
    const Engine::Camera* camera = CameraS::m_mainCamera;
    TransformC* tc = AddPlace(place);
    DebugDraw::CreateBox(camera, tc, Vector3(0), size, size);
    TouchAreaC* area = TouchAreaS::AddRectArea(tc, name, size, size, CameraS::m_mainCamera);
    area->m_allowPrimary = takesFirst;
    area->m_allowSecondary = takesSecondary;
    TouchAreaS::AddTouchEventListener(area, &ShowTouches);
    return area;
}

}  // namespace

void TouchAreaTestState::Enter() {
    FrameworkTestState::Enter();
    TransformC* tc = AddPlace({0, 100, -20});
    DebugDraw::CreateCircle(CameraS::m_mainCamera, tc, Vector3(0), 100, false, 16);
    TouchAreaC* circle = TouchAreaS::AddCircleArea(tc, "circle", 100, CameraS::m_mainCamera);
    circle->m_maxTouches = 2;
    TouchAreaS::AddTouchEventListener(circle, &ShowTouches);

    AddSquare("rect LEFT", {-50, 0, 0}, 100, true, true);
    AddSquare("rect RIGHT", {50, 0, 0}, 100, false, true);
    const TouchAreaC* small = AddSquare("rect SMALL", {25, 50, -40}, 50, true, true);
    TweenC* way = TweenS::AddTransformTween(small->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut,
                                            {25, -200, -10}, 3, 0, false);
    TweenS::SetAdditionalTweenProperties(way, -1, true, TweenStyle::CubicInOut);
}

// --- The interface

void UITestState::Enter() {
    FrameworkTestState::Enter();
    // So that one sees what the rows change.
    Engine::Camera* camera = CameraS::m_mainCamera;
    camera->m_orthographic = true;
    camera->m_size = 200;
    TransformC* scenery = AddPlace(Vector3(0));
    for (const float radius : {50.0f, 150.0f, 450.0f})
        DebugDraw::CreateCircle(camera, scenery, Vector3(0), radius, true, 64);

    auto* canvas = Add<UICanvas>(nullptr, {.margins = {0.01, ScreenHeight}}, false, "BaseCanvas");
    UIManager::m_canvas = canvas;
    auto* panel = New<UIPanel>(canvas, "PropertyPanel", nullptr, nullptr);
    panel->m_container->Place({.width = 0.382 * ScreenHeight, .height = 1 * ScreenHeight, .align = {.x = 1}});
    panel->SetWidth(1, ParentWidth);
    auto* area = Add<UIHorizontalList>(panel, {.align = {0, 1}}, "HorizontalArea");
    auto* list = Add<UIVerticalList>(
        area, {.width = 1 * ParentWidth, .margins = {0, 0.04, ScreenHeight}, .align = {.y = 1}},
        "VerticalArea");
    list->SetSpacing(0.04f, ScreenHeight);

    static constexpr UIModel::Field kCameraFields[] = {UIModel::FieldOf<&Engine::Camera::m_size>("m_size")};
    m_model = New<UIModel>(camera, kCameraFields);
    New<UIPercentagePropertyButton>(list, "View", "View", FieldOf(m_model, "m_size"), 50, 1000);
    New<UIFloatPropertyButton>(list, "Size", "Size", FieldOf(m_model, "m_size"), 50, 1000);
    canvas->Update();
}

void UITestState::Exit() {
    UIManager::DestroyUI();
    UIManager::m_canvas = nullptr;
    CameraS::m_mainCamera->m_orthographic = false;
    FrameworkTestState::Exit();
}

// --- Sprites

namespace {

Random g_random;  // of its own, since it only has to look so

SpriteC* AddSprite(TransformC* tc) {
    const auto share = [] { return g_random.Value(); };
    SpriteC* sprite = SpriteS::AddComponent(tc, New<Frame>(0, 0, 5, 5, FrameworkTestScene::m_spriteSheet));
    SpriteS::SetDimensions(sprite, 10, 10);
    SpriteS::SetColor(sprite, {share(), share(), share(), 0.5f + share() / 2});
    return sprite;
}

void AddSprites(const char* tag, int count, int reach) {
    for (int i = 0; i < count; ++i) {
        const auto place = [reach] { return static_cast<float>(g_random.Range(-reach, reach)); };
        TransformC* tc = TransformS::AddComponent(EntityManager::AddEntity(tag), {place(), place(), 0});
        AddSprite(tc);
        SpriteS::ConvertSpritesToPrefabComponent(tc, true);
    }
}

}  // namespace

void MassCreateTestState::Execute() {
    FrameworkTestState::Execute();
    ++ticker;
    ticker % 2 == 0 ? AddSprites("SmallStack", 100, 50) : EntityManager::RemoveEntitiesByTag("SmallStack");
    if (ticker % 200 == 0) AddSprites("BigStack", 500, 200);
    if (ticker % 200 == 100) EntityManager::RemoveEntitiesByTag("BigStack");
}

void SpriteSortingTestState::Enter() {
    FrameworkTestState::Enter();
    m_sprites = EntityManager::AddEntityWithTC("spriteEnt")->p_entity;
}

void SpriteSortingTestState::Execute() {
    FrameworkTestState::Execute();
    TransformC* tc = EntityManager::GetComponentByEntity<TransformC>(m_sprites);
    ++ticker;
    if (ticker % 2 != 0) return;
    SpriteC* added = AddSprite(tc);
    const int n = spriteNum++;
    SpriteS::SetOffset(added, Vector3(4 * (n % 50) - 100, n - 60 * (n / 50) + 30, 0), 0);
    SpriteS::SetSortValue(added, static_cast<float>(dir * n));
    SpriteS::SetVisibility(added, dir > 0);
    if (ticker % 60 == 0) {
        dir = -dir;
        float order = 0;
        for (SpriteC* sprite : EntityManager::GetComponentsByEntity<SpriteC>(m_sprites))
            SpriteS::SetSortValue(sprite, static_cast<float>(dir) * order++);
    }
    // Only one mesh of all has an order; the one before goes.
    PrefabS::RemoveComponentsByTransform(tc);
    SpriteS::ConvertSpritesToPrefabComponent(tc, false);
}
