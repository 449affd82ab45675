#pragma once

#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

class TransformC;
namespace Engine {
class Mesh;
class MeshRenderer;
class ObjectTemplate;
class SceneObject;
class Sprite;
class SpriteRenderer;
}  // namespace Engine

namespace Brindlemark {

/// The quad that a health bar is drawn on.
struct HealthBarObject {
    Handle<Engine::SceneObject> m_healthBarTransform;
    Ref<Engine::Mesh> m_healthBarMesh;
    Handle<Engine::MeshRenderer> m_healthBarRenderer;
};

/// What a player's ability does to a unit, as an icon above it.
enum class IndicatorTypes {
    damageBuff,
    defenseBuff,
    rangeBuff,
    movementSpeedBuff,
    abilitySpeedBuff,
    targetMarkerMelee,
    targetMarkerRanged,
};

/// Shadows, health bars and icons, which battles need by the hundred. They are made when the lobby starts and
/// go with it.
class UnitObjectPool : public Object {
  public:
    TYPE_NAME(UnitObjectPool)
    UnitObjectPool(int shadows, const Engine::ObjectTemplate* shadowTemplate, int healthBars, int indicators);
    static void Shutdown();

    HealthBarObject GetHPBar();
    void ReturnHPBar(const HealthBarObject& object);
    Engine::SpriteRenderer* GetShadowSprite();
    void ReturnShadow(Engine::SpriteRenderer* renderer);
    Engine::SceneObject* GetBuffIndicator();
    void ReturnBuffIndicator(Engine::SceneObject* object);
    Engine::Sprite* GetIndicatorSprite(IndicatorTypes type) const;

    static inline Ref<UnitObjectPool> Instance;

  private:
    HealthBarObject AddHpBarToPool();
    Engine::SceneObject* AddIndicator();

    std::vector<Handle<Engine::SpriteRenderer>> m_shadowPool;
    std::vector<HealthBarObject> m_hpBarPool;
    std::vector<Handle<Engine::SceneObject>> m_indicatorPool;
    Handle<Engine::SpriteRenderer> m_shadowPrefab;
    Ref<Engine::Sprite> m_defaultShadowSprite;
    Ref<Engine::ObjectTemplate> m_buffIndicatorPrefab;
    std::vector<Ref<Engine::Sprite>> m_indicatorSprites;  // by type
    int m_hpBarLayer = 0;
};

/// The row of icons above a unit.
class IndicatorHandler : public Object {
  public:
    TYPE_NAME(IndicatorHandler)
    IndicatorHandler(TransformC* parent, Vector3 offset);

    void AddIndicator(IndicatorTypes type, int id);
    /// Takes away all icons of that id, whatever their types.
    void DestroyIndicator(int id);
    void DestroyAllIndicators();
    /// Follows the unit's body when that leaves the ground.
    void SetYPosition(Vector3 position);
    static Color GetIndicatorColor(IndicatorTypes type);

  private:
    void Arrange();

    struct UnitBuffIndicator {
        int m_id;
        Handle<Engine::SceneObject> m_go;
    };
    Handle<TransformC> m_parentT;
    std::vector<UnitBuffIndicator> m_indicators;
    Vector3 m_mainOffset;  ///< from the unit's body
    Vector3 m_bodyPlace{0};
};

}  // namespace Brindlemark
