#pragma once

#include <string>
#include <vector>

#include "base/Maths.h"
#include "base/Object.h"
#include "content/BundleReference.h"

class PrefabC;
class TransformC;

namespace Engine {
class Material;
class Renderer;
class SpriteRenderer;
}  // namespace Engine

namespace Brindlemark {

class Unit;
class UnitGroup;
namespace Data {
class SkinDataObject;
}

/// A renderer that keeps its place in the drawing order before or behind the unit's body.
struct UnitAttachedRenderer {
    Handle<Engine::Renderer> m_renderer;
    int m_sortingOrderRelativeToParent = 0;
};

/// The figure that stands for a unit: in its skin, with shadow and aura, and how large. What moves its limbs
/// is the AnimationManager, and what colours it UnitColors.
class UnitLooks {
  public:
    static constexpr int SHADOW_DEFAULT_SORTING_ORDER = 40;
    static constexpr float ETHEREL_FACTION_SHADOW_ALPHA = 0.7f;
    static constexpr float EDITOR_MODE_UPGRADE_SCALING_DECAY_PER_SECOND = 0.33f,
                           EDITOR_MODE_UPGRADE_SCALING_SIZE_NORMAL = 1.25f,
                           EDITOR_MODE_UPGRADE_SCALING_SIZE_MAJOR = 1.5f;

    explicit UnitLooks(Unit& unit) : m_unit(unit) {}

    // --- Made with the unit, in this order
    /// Also how it sounds.
    void ReadSkinValues();
    void CreateTransforms();
    void InitGraphics();
    void CreateAura();
    void AdjustSize(const UnitGroup* parent);
    void Destroy();

    // --- Skins
    void ChangeSkin(Data::SkinDataObject* skin);
    void ChangeSkinDuringBattle(Data::SkinDataObject* skin);
    void ChangeRigSkinDuringBattle(Data::SkinDataObject* skin);
    /// Its pictures were unloaded, and are back.
    void ReInitGFX();
    /// Particles around it while it lives.
    void ShowIdleEffect();
    void RemoveIdleEffect();

    // --- Shadow
    void CreateShadow(float width, float height, Vector3 offset, TransformC* parent);
    void ReturnShadow();
    void HideShadow();
    void EnableShadow(bool enabled);
    void SetShadowAlpha(float alpha);
    void UpdateShadowAlphaLimit();
    void UpdateShadowTransparencyWhenInAir(float graphicTransformZ);

    // --- Size
    void ChangeGraphicalScale(float newScale);
    /// A group that rises a level swells for a moment.
    void StartUpgradeAndFlashAnimation(float targetScale);
    void ShrinkToSize(float deltaTime);
    /// How far the middle of its figure, which leans back, is up the screen: without the scale of its kind,
    /// and with it.
    float GetSpriteHalfHeight() const;
    float GetDrawnHalfHeight() const;

    void EnableUnitRendering(bool enabled);
    void SetDrawingOrders(int order);
    void SetBattleDrawingOrders() { SetDrawingOrders(0); }

    Handle<PrefabC> m_prefab;
    Handle<Engine::Renderer> m_renderer;
    Ref<Engine::Material> m_baseMat;
    std::vector<Handle<PrefabC>> m_extraPrefabs;  ///< its aura
    Handle<Engine::SpriteRenderer> m_shadow;
    float m_shadowAlphaLimit = 1;
    float m_graphicalScale = 1;

  private:
    void InitPrefab(const std::string& assetName, const std::string& spineAssetName, bool rig);
    void SetupRendererAndAnim(const std::string& assetName, bool isRig);
    void ChangeRigSkin();
    void ChangeSpriteSkin();
    void HoldBundle(bool isReferenced);

    Unit& m_unit;
    Handle<TransformC> m_graphicsTransformBaseTC;
    std::vector<UnitAttachedRenderer> m_attachedRenderer;
    Vector2 m_originalScale{1, 1};  // some kinds have units of all sizes
    Vector3 m_idleOffset{0};        // where its skin's particles are
    Corbeline::BundleReference m_skinBundle;
};

}  // namespace Brindlemark
