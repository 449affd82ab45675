/*
 * Lends out shadows, health bars and buff indicators and takes them back, so that battles can
 * reuse scene objects. The constructor fills three lists; taking from an empty one makes a new
 * object first, so the starting numbers aren't limits. Objects rest in the pool switched off and
 * are switched on when they are handed out. IndicatorHandler is a client of the pool: it borrows
 * icons for one parent, remembers them by id and keeps them in a centred row.
 */
#include "battle/units/UnitObjectPool.h"

#include "base/Walk.h"
#include "content/ResourceManager.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "framework/CameraS.h"
#include "framework/ToolBox.h"
#include "framework/TransformS.h"
#include "framework/VisualHelpers.h"
#include "ui/draw/DebugDraw.h"
#include "ui/draw/GGData.h"

namespace Brindlemark {

namespace {

struct Indicator {
    const char* picture;
    const char* color;
};
// Indexed by the value of IndicatorTypes, so the order here must match that enum. The last two
// share a picture and differ only in colour.
constexpr Indicator kIndicators[] = {
    {"Misc/indicators#buff_icon_attack", "FFFFFF"},
    {"Misc/indicators#buff_icon_defence", "FFFFFF"},
    {"Misc/indicators#buff_icon_ranged", "FFFFFF"},
    {"Misc/indicators#buff_icon_movement", "FFFFFF"},
    {"Misc/indicators#buff_icon_ability", "FFFFFF"},
    {"Misc/indicators#artifact_attunement_effect_downgrade", "52D4FF"},
    {"Misc/indicators#artifact_attunement_effect_downgrade", "FF654A"},
};

// The pool must not be empty, since back() and pop_back() are undefined then; the callers add an
// object first. What was returned last is handed out first.
template <class T>
T Take(std::vector<T>& pool) {
    T last = std::move(pool.back());
    pool.pop_back();
    return last;
}

}  // namespace

UnitObjectPool::UnitObjectPool(int shadows, const Engine::ObjectTemplate* shadowTemplate, int healthBars,
                               int indicators)
    : m_hpBarLayer(CameraS::m_mainCameraLayer) {
    Instance = this;
    Engine::SceneObject* shadow =
        shadowTemplate ? shadowTemplate->Instantiate() : Engine::SceneObject::Create("Shadow");
    // This one shadow is the pattern for all copies and stays out of the pool. A template without
    // a sprite renderer is given one, because copies are found by that component.
    m_shadowPrefab = shadow->Find<Engine::SpriteRenderer>();
    if (!m_shadowPrefab) m_shadowPrefab = shadow->Add<Engine::SpriteRenderer>();
    // Remembered so that ReturnShadow can undo a change of picture by the last user.
    m_defaultShadowSprite = m_shadowPrefab->m_sprite;
    shadow->SetLayerOfAll(m_hpBarLayer);
    shadow->SetActive(false);
    m_buffIndicatorPrefab = ResourceManager::GetObjectTemplate("BuffIndicator_Template");
    for (const Indicator& indicator : kIndicators)
        m_indicatorSprites.push_back(Engine::Sprite::Load(indicator.picture));
    for (int i = 0; i < shadows; ++i)
        m_shadowPool.push_back(m_shadowPrefab->Owner()->Copy()->Find<Engine::SpriteRenderer>());
    for (int i = 0; i < healthBars; ++i)
        m_hpBarPool.push_back(AddHpBarToPool());
    for (int i = 0; i < indicators; ++i)
        m_indicatorPool.push_back(AddIndicator());
}

void UnitObjectPool::Shutdown() {
    // Instance is cleared before anything is destroyed, while the local reference keeps the pool
    // alive to the end of the function. A second call finds null and returns. Objects still lent
    // out aren't in the lists and so aren't destroyed here.
    const Ref<UnitObjectPool> pool = std::exchange(Instance, nullptr);
    if (!pool) return;
    const auto remove = [](Engine::SceneObject* object) {
        if (object) object->Destroy();
    };
    // The pattern joins the others so that the loop removes it too.
    pool->m_shadowPool.push_back(pool->m_shadowPrefab);
    for (const Handle<Engine::SpriteRenderer>& shadow : pool->m_shadowPool)
        if (shadow) remove(shadow->Owner());
    for (const HealthBarObject& bar : pool->m_hpBarPool)
        remove(bar.m_healthBarTransform);
    for (const Handle<Engine::SceneObject>& indicator : pool->m_indicatorPool)
        remove(indicator);
}

// The mesh is generated anew for each bar and handed over with it, so that a bar can be changed
// without touching the others.
HealthBarObject UnitObjectPool::AddHpBarToPool() {
    Engine::SceneObject* object = Engine::SceneObject::Create("HPBar_parent");
    object->SetLayer(m_hpBarLayer);
    auto* renderer = object->Add<Engine::MeshRenderer>();
    renderer->SetSharedMaterial(ResourceManager::GetMaterial("HealthBarMaterial_Material"));
    Engine::Mesh* mesh = GeometryGenerator::GeneratePlaneMesh({1, 1}, Color{1, 0, 0, 1}, Rect{0, 0, 1, 1});
    mesh->m_channels[0].assign(4, Vector4(1));
    renderer->SetMesh(mesh);
    object->SetActive(false);
    return {object, mesh, renderer};
}

// Without the template this is an empty object. It has no sprite renderer then, which is why
// IndicatorHandler looks for one before it sets the picture.
Engine::SceneObject* UnitObjectPool::AddIndicator() {
    Engine::SceneObject* object =
        m_buffIndicatorPrefab ? m_buffIndicatorPrefab->Instantiate() : Engine::SceneObject::Create();
    object->SetName("BuffIndicator");
    object->SetLayerOfAll(m_hpBarLayer);
    object->SetActive(false);
    return object;
}

HealthBarObject UnitObjectPool::GetHPBar() {
    if (m_hpBarPool.empty()) m_hpBarPool.push_back(AddHpBarToPool());
    HealthBarObject object = Take(m_hpBarPool);
    object.m_healthBarTransform->SetActive(true);
    return object;
}

// Bars whose object is gone are dropped. A bar may be returned only once, or two units would later
// be given the same one.
void UnitObjectPool::ReturnHPBar(const HealthBarObject& object) {
    if (!object.m_healthBarTransform) return;
    object.m_healthBarTransform->SetActive(false);
    m_hpBarPool.push_back(object);
}

Engine::SpriteRenderer* UnitObjectPool::GetShadowSprite() {
    if (m_shadowPool.empty())
        m_shadowPool.push_back(m_shadowPrefab->Owner()->Copy()->Find<Engine::SpriteRenderer>());
    Engine::SpriteRenderer* shadow = Take(m_shadowPool);
    // Shadows of the dead come back to the pool switched off, and clear or grey.
    shadow->Owner()->SetActive(true);
    shadow->SetEnabled(true);
    shadow->m_color = kWhite;
    return shadow;
}

// Picture and flips are reset here, while colour and visibility are reset when the shadow is next
// taken. It is detached so that it no longer belongs to the unit's object. The renderer must not
// be null.
void UnitObjectPool::ReturnShadow(Engine::SpriteRenderer* renderer) {
    renderer->m_sprite = m_defaultShadowSprite;
    renderer->m_flipX = renderer->m_flipY = false;
    renderer->Owner()->SetParent(nullptr);
    renderer->Owner()->SetActive(false);
    m_shadowPool.push_back(renderer);
}

Engine::SceneObject* UnitObjectPool::GetBuffIndicator() {
    if (m_indicatorPool.empty()) m_indicatorPool.push_back(AddIndicator());
    Engine::SceneObject* object = Take(m_indicatorPool);
    object->SetActive(true);
    return object;
}

void UnitObjectPool::ReturnBuffIndicator(Engine::SceneObject* object) {
    object->SetParent(nullptr);
    object->SetActive(false);
    m_indicatorPool.push_back(object);
}

// A type beyond the table throws here, because at() checks the index.
Engine::Sprite* UnitObjectPool::GetIndicatorSprite(IndicatorTypes type) const {
    return m_indicatorSprites.at(static_cast<size_t>(type));
}

IndicatorHandler::IndicatorHandler(TransformC* parent, Vector3 offset)
    : m_parentT(parent), m_mainOffset(offset) {}

// An id may be added more than once; DestroyIndicator then removes all icons that have it. The
// whole row is arranged again because its middle shifts with each icon.
void IndicatorHandler::AddIndicator(IndicatorTypes type, int id) {
    Engine::SceneObject* object = UnitObjectPool::Instance->GetBuffIndicator();
    object->SetParent(m_parentT->transform, false);
    object->SetLocalScale(Vector3(3));
    object->SetEuler({-45, 0, 0});
    if (auto* icon = object->Find<Engine::SpriteRenderer>()) {
        icon->m_sprite = UnitObjectPool::Instance->GetIndicatorSprite(type);
        icon->m_color = GetIndicatorColor(type);
        icon->m_sortingOrder = 100;
    }
    m_indicators.push_back({id, object});
    Arrange();
}

// Icons go back to the pool before their entries are erased, since the entries hold the only
// handles to them. The row is arranged again only if something was removed.
void IndicatorHandler::DestroyIndicator(int id) {
    for (const UnitBuffIndicator& indicator : m_indicators)
        if (indicator.m_id == id && indicator.m_go)
            UnitObjectPool::Instance->ReturnBuffIndicator(indicator.m_go);
    if (std::erase_if(m_indicators, [id](const auto& indicator) { return indicator.m_id == id; })) Arrange();
}

void IndicatorHandler::DestroyAllIndicators() {
    // The pool hands out the last one returned first, so going backwards means the first icon here
    // is also the first to be taken again.
    for (const auto& indicator : Backwards(m_indicators))
        if (indicator.m_go) UnitObjectPool::Instance->ReturnBuffIndicator(indicator.m_go);
    m_indicators.clear();
}

void IndicatorHandler::SetYPosition(Vector3 position) {
    m_bodyPlace = position;
    Arrange();
}

Color IndicatorHandler::GetIndicatorColor(IndicatorTypes type) {
    return ToolBox::HexToColor(kIndicators[static_cast<size_t>(type)].color);
}

void IndicatorHandler::Arrange() {
    constexpr float kSpacing = 0.5f;
    // Centres the row on the offset. Three icons start at -0.5 and stand at -0.5, 0 and 0.5; a
    // single one stands at 0. The count is cast before the subtraction because an unsigned 1 - 3
    // would wrap round.
    const float first = kSpacing * (1 - static_cast<float>(m_indicators.size())) / 2;
    for (size_t i = 0; i < m_indicators.size(); ++i)
        if (m_indicators[i].m_go)
            m_indicators[i].m_go->SetLocalPosition(m_bodyPlace + m_mainOffset +
                                                   Vector3(first + kSpacing * static_cast<float>(i), 0, 0));
}

}  // namespace Brindlemark
