/*
 * Builds the scene objects that show a unit and keeps them in step with its skin, size, drawing
 * order and height in the air. Creation lays out the transforms, hangs the body on them, adds the
 * aura and then adjusts the size, so later calls find what earlier ones made. The body is a rig or
 * a sprite, decided when it is built, and ChangeSkin takes the branch that fits it. The shadow is
 * borrowed from UnitObjectPool and has to go back there. Resizing, shrinking and the height of
 * rigs share one graphical scale, and fading the shadow respects a shared alpha limit.
 */
#include "battle/units/UnitLooks.h"

#include <cmath>

#include "base/Random.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/EtherealVisuals.h"
#include "battle/abilities/Values.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/HealthBar.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitQuestions.h"
#include "common/UnitAssets.h"
#include "content/AssetBundleManager.h"
#include "content/ResourceManager.h"
#include "data/Cosmetics.h"
#include "engine/Renderer.h"
#include "engine/Skeleton.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/SpriteAnimator.h"

namespace Brindlemark {

namespace {

// Higher than the default order of shadows, 40, so a skull is drawn over them.
constexpr int kFallenSortingOrder = 45;
constexpr int kAuraOrder = -32;  // behind the body
constexpr float kFramesPerSecond = 20;
constexpr const char* kSkullAtlas = "SkullAtlas";

// The part before the first dash, so "wolf-red" gives "wolf". Without a dash, find returns npos
// and substr takes the whole name.
std::string SkeletonName(const std::string& assetName) {
    return assetName.substr(0, assetName.find('-'));
}

// Prefers a bundle made for this very skin and falls back to that of its skeleton. On a low-end
// device "wolf-red" is looked for as "wolf-red_sd" and otherwise becomes "wolf_sd". The fallback's
// existence isn't checked.
std::string BundleName(const std::string& assetName) {
    const std::string size = Main::IsLowEndDevice() ? "_sd" : "";
    const std::string own = assetName + size;
    return Corbeline::AssetBundleManager::ContainsBundle(own) ? own : SkeletonName(assetName) + size;
}

// The prefab may bring its own sprite renderer, so one is added only if it is lacking. Later code
// finds the renderer and the animator on this object.
PrefabC* AddSpriteBody(TransformC* parent, const std::string& name) {
    PrefabC* body = PrefabS::AddComponent(parent, Vector3(0), name, true);
    if (!body->p_object->Find<Engine::SpriteRenderer>()) body->p_object->Add<Engine::SpriteRenderer>();
    body->p_object->Add<SpriteAnimator>();
    PrefabS::SetCamera(body, CameraS::m_mainCamera);
    return body;
}

void ShowEthereal(Unit* unit) {
    if (unit->m_sideDependantValues && unit->m_sideDependantValues->m_applyEtherealVisualEffectsAtCreation)
        AddEtherealVisualOnlyVersionToUnit(unit);
}

TransformC* AddTransform(Unit& unit, std::string_view name, TransformC* parent, Vector3 place) {
    TransformC* tc = TransformS::AddComponent(unit.m_entity, place);
    tc->transform->SetName(std::string(name));
    TransformS::ParentComponent(tc, parent, place);
    return tc;
}

void ForceTilt(TransformC* tc, float degrees) {
    tc->forceRotation = true;
    tc->forcedRotation = FromEuler({degrees, 0, 0});
    TransformS::SetGlobalRotation(tc, {degrees, 0, 0});
}

}  // namespace

// GFXBase hangs on the unit, and the skull and GFX are siblings beneath it. Because the skull
// isn't under GFX, neither the tilt nor the graphical scale of the body reaches it.
void UnitLooks::CreateTransforms() {
    const UnitData& data = *m_unit.m_data;
    if (!data.unitTags.contains("disableShadow"))
        CreateShadow(data.colliderSizeWidth * 1.5f, data.colliderSizeWidth, Vector3(0), m_unit.m_TC);
    const auto* node = dynamic_cast<UnitGroupNode*>(m_unit.m_graphElement.Get());
    // A turned unit lies on its side, so its width takes the part of its height.
    const float height = node && node->m_rotated ? data.colliderSizeWidth : data.colliderSizeHeight;
    // A rect's base is moved down by half its height: a height of 2 gives -1. Other shapes keep
    // their base at the unit's own position.
    const float base = data.colliderShape == "rect" ? -height / 2 : 0;
    m_graphicsTransformBaseTC = AddTransform(m_unit, "GFXBase", m_unit.m_TC, {0, base, 0});
    m_unit.m_skullTC = AddTransform(m_unit, "skullTC", m_graphicsTransformBaseTC, Vector3(0));
    ForceTilt(m_unit.m_skullTC, -45);
    m_unit.m_graphicsTransformC = AddTransform(m_unit, "GFX", m_graphicsTransformBaseTC, Vector3(0));
    ForceTilt(m_unit.m_graphicsTransformC, data.customRotation);
}

// Effects are taken off while the prefab can still be reached, and assigning an empty reference
// lets go of the skin's bundle.
void UnitLooks::Destroy() {
    ReturnShadow();
    if (m_prefab) ParticleEffectManager::RemoveAllEffectsFromObject(m_prefab->p_object);
    m_skinBundle = {};
}

// The bundle is held before anything is loaded from it. The AnimationManager needs the finished
// prefab, and SetupRendererAndAnim needs the AnimationManager, so these steps can't change places.
void UnitLooks::InitGraphics() {
    if (!m_baseMat) m_baseMat = ResourceManager::GetMaterial("CharacterMaterial_Material");
    const std::string assetName = m_unit.m_skin ? m_unit.m_skin->assetName : std::string();
    const UnitAssets::Skin skin = UnitAssets::ParseSkinAsset(assetName);
    HoldBundle(skin.isBundleReferenced);
    InitPrefab(assetName, skin.realAssetName, skin.isRig);
    m_unit.m_animation = New<AnimationManager>(m_prefab.Get(), assetName);
    m_renderer = m_prefab->p_object->Find<Engine::Renderer>();
    m_renderer->m_sortingOrder = m_unit.m_data->sortingOrder;
    SetupRendererAndAnim(skin.realAssetName, skin.isRig);
}

// Here spineAssetName finds the skeleton and assetName the skin within it. A rig whose skeleton
// can't be found gets a sprite body instead, so p_skeletalAnimation, and not the rig flag, tells
// later which kind was built.
void UnitLooks::InitPrefab(const std::string& assetName, const std::string& spineAssetName, bool rig) {
    Engine::SkeletonData* skeleton = rig ? UnitDatabase::GetRuntimeSkeletonAsset(spineAssetName) : nullptr;
    if (skeleton) {
        m_prefab =
            PrefabS::AddComponent(m_unit.m_graphicsTransformC, Vector3(0), skeleton, m_unit.m_data->name);
        m_prefab->p_skeletalAnimation->SetSkin(assetName);
        PrefabS::SetCamera(m_prefab, CameraS::m_mainCamera);
    } else {
        m_prefab = AddSpriteBody(m_unit.m_graphicsTransformC, m_unit.m_data->name);
    }
    // Without a death picture no corpse is made here, and the flag tells others not to count on
    // one.
    if (m_unit.m_data->deathGfx.empty()) {
        m_unit.m_disableCorpseSpawn = true;
        return;
    }
    m_unit.m_corpse = AddSpriteBody(m_unit.m_skullTC, "Skull");
    auto* renderer = m_unit.m_corpse->p_object->Find<Engine::SpriteRenderer>();
    renderer->m_sortingOrder = kFallenSortingOrder;
    renderer->SetSharedMaterial(ResourceManager::GetMaterial("MiscMat_Material"));
    // The skull's sprites are registered under a shared key, so only the first unit to need them
    // loads the atlas. This must come before the animator is initialized with that key.
    if (!UnitGraphics::GetSprites(kSkullAtlas))
        if (auto* atlas = ResourceManager::GetResource<Engine::SpriteAtlas>("SkullAtlas_SpriteAtlas"))
            UnitGraphics::AddSpriteData(kSkullAtlas, atlas->m_sprites);
    m_unit.m_corpse->p_object->Find<SpriteAnimator>()->Initialize(kSkullAtlas);
    m_unit.m_corpse->p_object->SetActive(false);
}

void UnitLooks::SetupRendererAndAnim(const std::string& assetName, bool isRig) {
    const SpriteList* sprites = UnitGraphics::GetSprites(assetName);
    auto* renderer = m_prefab->p_object->Find<Engine::SpriteRenderer>();
    // The first picture is the default, and it stays if the unit can't be turned.
    if (!isRig && sprites && !sprites->empty() && renderer) {
        renderer->m_sprite = sprites->front();
        // Things that can be turned have a picture for each way.
        const auto* node = dynamic_cast<UnitGroupNode*>(m_unit.m_graphElement.Get());
        if (node && m_unit.m_parent && m_unit.m_parent->m_data->HasTag("rotateable")) {
            // Stops at the first picture whose name fits the way the node is turned: one with
            // "Rotated" if it is turned, one without if it isn't. If none fits, the last one in
            // the list stays.
            for (const Ref<Engine::Sprite>& sprite : *sprites) {
                renderer->m_sprite = sprite;
                if ((sprite->Name().find("Rotated") != std::string::npos) == node->m_rotated) break;
            }
        }
    }
    // One or two pictures are still images, the two perhaps being a pair for turning. Only from
    // three on are they played as an animation.
    if (sprites && sprites->size() > 2 && !isRig) {
        m_unit.m_animation->SetAssetName(assetName);
        m_unit.m_animation->Enable();
        m_unit.m_animation->SetFPS(kFramesPerSecond);
        m_unit.m_animation->ReInit();
    }
    m_unit.m_animation->SetColor(m_unit.m_fillColor);
    m_unit.m_animation->SetSharedMat(m_baseMat);
    // Flipping is only ever switched on here, so running this again after a change of skin leaves
    // an enemy flipped and doesn't turn it back.
    if (m_unit.m_enemy && !m_unit.m_data->preventFlip) {
        m_unit.m_flipped = true;
        m_unit.m_animation->FlipX(true);
    }
}

// The skeleton's data is set again even if the skin is the same, which ChangeRigSkin would skip.
// The idle animation is restarted after that because it has to run on the new data.
void UnitLooks::ReInitGFX() {
    if (m_unit.m_removed || !m_unit.m_skin) return;
    const UnitAssets::Skin skin = UnitAssets::ParseSkinAsset(m_unit.m_skin->assetName);
    if (skin.isRig && m_prefab->p_skeletalAnimation) {
        if (Engine::SkeletonData* skeleton = UnitDatabase::GetRuntimeSkeletonAsset(skin.realAssetName)) {
            m_prefab->p_skeletalAnimation->SetData(skeleton);
            m_prefab->p_skeletalAnimation->SetSkin(m_unit.m_skin->assetName);
            m_unit.m_animation->Play("Idle", true, true);
        }
    }
    SetupRendererAndAnim(skin.realAssetName, skin.isRig);
    HoldBundle(skin.isBundleReferenced);
    ShowEthereal(&m_unit);
}

/// Of the skin that is shown from now on. That of the one before is given back.
void UnitLooks::HoldBundle(bool isReferenced) {
    // The new reference is built before the old one is overwritten, so a bundle that both skins
    // use stays held throughout. The name comes from the unit's skin, which therefore must be set
    // when isReferenced is true.
    m_skinBundle = isReferenced ? Corbeline::BundleReference::ToBundle(BundleName(m_unit.m_skin->assetName))
                                : Corbeline::BundleReference();
}

// The old idle effect goes first, because it is found through the skin the unit still has. The new
// skin's values are read before its effect is shown, since they hold the effect's offset. The skin
// must not be null: the branches below read its asset name.
void UnitLooks::ChangeSkin(Data::SkinDataObject* skin) {
    RemoveIdleEffect();
    m_unit.m_skin = skin;
    ReadSkinValues();
    if (m_prefab->p_skeletalAnimation) {
        ChangeRigSkin();
    } else {
        ChangeSpriteSkin();
    }
    ShowIdleEffect();
    // Launchers among the unit's abilities are told as well, so that their projectiles can follow
    // the new skin.
    for (const Ref<Ability>& ability : m_unit.m_abilities)
        for (const Ref<Effect>& effect : ability->m_effects)
            if (auto* launcher = dynamic_cast<ShootProjectileBase*>(effect.Get())) launcher->ChangeSkin();
    ShowEthereal(&m_unit);
}

void UnitLooks::ChangeSpriteSkin() {
    const UnitAssets::Skin skin = UnitAssets::ParseSkinAsset(m_unit.m_skin->assetName);
    HoldBundle(skin.isBundleReferenced);
    SetupRendererAndAnim(skin.realAssetName, false);
}

// Needs a body that was built as a rig. If the new skin uses the skeleton already shown, only the
// skin is exchanged and the running animation isn't restarted. The skin is set last so that it
// applies to the new skeleton.
void UnitLooks::ChangeRigSkin() {
    const UnitAssets::Skin skin = UnitAssets::ParseSkinAsset(m_unit.m_skin->assetName);
    HoldBundle(skin.isBundleReferenced);
    Engine::SkeletonAnimation& figure = *m_prefab->p_skeletalAnimation;
    Engine::SkeletonData* skeleton = UnitDatabase::GetRuntimeSkeletonAsset(skin.realAssetName);
    if (skeleton && skeleton != figure.Data()) {  // a skin can be a figure of its own
        figure.SetData(skeleton);
        m_unit.m_animation->Play("Idle", true, true);
        SetupRendererAndAnim(skin.realAssetName, true);
    }
    figure.SetSkin(m_unit.m_skin->assetName);
}

// Lighter than ChangeSkin: sounds, idle effect and projectiles are left as they are. It takes the
// sprite branch without asking, so the caller has to know the body is a sprite.
void UnitLooks::ChangeSkinDuringBattle(Data::SkinDataObject* skin) {
    m_unit.m_skin = skin;
    ChangeSpriteSkin();
}

// The counterpart for rigs, which reads p_skeletalAnimation unchecked and so must not be called
// for a sprite body.
void UnitLooks::ChangeRigSkinDuringBattle(Data::SkinDataObject* skin) {
    m_unit.m_skin = skin;
    ChangeRigSkin();
}

void UnitLooks::ShowIdleEffect() {
    if (!m_unit.m_skin || m_unit.m_skin->idleEffect.empty()) return;
    ParticleEffectManager::AddEffectForUnit(m_prefab->p_object, &m_unit, m_idleOffset,
                                            m_unit.m_skin->idleEffect);
}

void UnitLooks::RemoveIdleEffect() {
    if (!m_unit.m_skin || m_unit.m_skin->idleEffect.empty() || !m_prefab) return;
    ParticleEffectManager::RemoveEffectFromUnit(m_prefab->p_object, m_unit.m_skin->idleEffect);
}

// The handle is overwritten, so a shadow the unit already has must be returned first. Place, size
// and rotation are all set because a pooled shadow may still have those of its last user.
void UnitLooks::CreateShadow(float width, float height, Vector3 offset, TransformC* parent) {
    m_shadow = UnitObjectPool::Instance->GetShadowSprite();
    m_shadow->m_sortingOrder = SHADOW_DEFAULT_SORTING_ORDER;
    UpdateShadowAlphaLimit();
    Engine::SceneObject& object = *m_shadow->Owner();
    object.SetParent(parent->transform, false);
    object.SetLocalScale({width, height, 1});
    object.SetLocalPosition(offset);
    object.SetLocalRotation(kNoRotation);
}

// Clearing the handle makes a second call harmless; otherwise the same shadow would enter the pool
// twice and be given to two units.
void UnitLooks::ReturnShadow() {
    if (m_shadow) UnitObjectPool::Instance->ReturnShadow(m_shadow);
    m_shadow = nullptr;
}

// The colour is cleared too, so EnableShadow alone doesn't make it visible again; its alpha has to
// be raised as well.
void UnitLooks::HideShadow() {
    if (!m_shadow) return;
    m_shadow->m_color = kClear;
    m_shadow->SetEnabled(false);
}

void UnitLooks::SetShadowAlpha(float alpha) {
    if (m_shadow) m_shadow->m_color.a = std::min(alpha, m_shadowAlphaLimit);
}

void UnitLooks::UpdateShadowAlphaLimit() {
    if (!m_shadow) return;
    if (m_unit.m_data->useLighterShadow) {
        m_shadowAlphaLimit = 0.5f;
    } else if (IsEthereal(&m_unit)) {
        m_shadowAlphaLimit *= ETHEREL_FACTION_SHADOW_ALPHA;
    }
    m_shadow->m_color.a = m_shadowAlphaLimit;
}

// The new scale is multiplied by the unit's own random proportions, so these survive each change.
// With a scale of 1.5 and proportions of 0.9 by 1.1, the body is drawn at 1.35 by 1.65.
void UnitLooks::ChangeGraphicalScale(float newScale) {
    if (!m_unit.m_graphicsTransformC) return;
    m_graphicalScale = newScale;
    TransformS::SetScale(m_unit.m_graphicsTransformC, Vector3(m_originalScale * newScale, 1));
    // The same proportions as in CreateTransforms, times the new scale. The shadow of a dead unit
    // keeps its size.
    if (m_shadow && !m_unit.m_dead)
        m_shadow->Owner()->SetLocalScale({m_unit.m_data->colliderSizeWidth * 1.5f * newScale,
                                          m_unit.m_data->colliderSizeWidth * newScale, 1});
    if (!m_unit.m_healthBar) return;
    m_unit.m_healthBar->m_offset.y = m_unit.m_data->hitpointsBarVerticalOffset * newScale;
    m_unit.m_healthBar->m_offset.z = -m_unit.m_healthBar->m_offset.y;
    m_unit.m_healthBar->SetYPosition(m_unit.m_graphicsTransformC->transform->LocalPosition());
}

// Called again and again, it brings an enlarged unit back to 1 and stops exactly there. From 1.25,
// at 0.33 a second, this takes about 0.76 seconds. Scales of 1 or less are left alone.
void UnitLooks::ShrinkToSize(float deltaTime) {
    if (m_graphicalScale > 1)
        ChangeGraphicalScale(
            std::max(m_graphicalScale - EDITOR_MODE_UPGRADE_SCALING_DECAY_PER_SECOND * deltaTime, 1.0f));
}

// Attached renderers are placed relative to the body's new order. With an order of 100 and a unit
// sorting order of 5, the body gets 105 and its aura 73. Handles whose renderer is gone are
// skipped.
void UnitLooks::SetDrawingOrders(int order) {
    if (m_shadow) m_shadow->m_sortingOrder = order + SHADOW_DEFAULT_SORTING_ORDER;
    if (!m_renderer) return;
    m_renderer->m_sortingOrder = order + m_unit.m_data->sortingOrder;
    for (const UnitAttachedRenderer& attached : m_attachedRenderer)
        if (attached.m_renderer)
            attached.m_renderer->m_sortingOrder =
                m_renderer->m_sortingOrder + attached.m_sortingOrderRelativeToParent;
}

void UnitLooks::EnableShadow(bool enabled) {
    if (m_shadow) m_shadow->SetEnabled(enabled);
}

void UnitLooks::EnableUnitRendering(bool enabled) {
    EnableShadow(enabled);
    m_unit.m_animation->EnableRendering(enabled);
}

// Only the number is stored; no transform changes yet. The next ShrinkToSize applies it, already
// reduced by one step, so a target above 1 is needed for anything to show.
void UnitLooks::StartUpgradeAndFlashAnimation(float targetScale) {
    m_unit.m_colors.FlashUnit();
    m_graphicalScale = targetScale;
}

void UnitLooks::ReadSkinValues() {
    const Data::SkinDataObject* skin = m_unit.m_skin;
    if (!skin) return;
    UnitSounds& sounds = m_unit.m_sounds;
    sounds.m_movementLoop = skin->audioUnitMovementLoop;
    sounds.m_scatterLoop = skin->audioUnitFlavorLoop;
    sounds.m_deathSound = skin->audioUnitDeath;
    Values values(skin->values);
    values.Read("audioSingleMove", sounds.m_audioSingleMove);
    values.Read("battleMusic", sounds.m_musicSound);
    values.ReadLeniently("gender", m_unit.m_gender);
    values.Read("idleOffsetX", m_idleOffset.x);
    values.Read("idleOffsetY", m_idleOffset.y);
    values.Read("idleOffsetZ", m_idleOffset.z);
    // Faults are gathered over all the reads and reported together, and the skin is used all the
    // same.
    if (!values.Fault().empty()) LogOnce(LogLevel::Warning, "skin " + skin->skinID + ": " + values.Fault());
}

// The renderers are also entered in m_attachedRenderer, or SetDrawingOrders would move the body
// and leave the aura behind at its old order.
void UnitLooks::CreateAura() {
    if (m_unit.m_data->auraGfxPrefab.empty()) return;
    PrefabC* aura =
        PrefabS::AddComponent(m_unit.m_TC, {0, 0.1f, 0},
                              ResourceManager::GetObjectTemplate(m_unit.m_data->auraGfxPrefab + "_Template"));
    aura->p_object->SetLocalScale(Vector3(m_unit.m_auraScale));
    m_extraPrefabs.push_back(aura);
    for (Engine::Renderer* renderer : aura->p_object->FindAll<Engine::Renderer>()) {
        renderer->m_sortingOrder = m_unit.m_data->sortingOrder + kAuraOrder;
        m_attachedRenderer.push_back({renderer, kAuraOrder});
    }
}

void UnitLooks::AdjustSize(const UnitGroup* parent) {
    if (m_unit.m_data->useEffectScale) m_prefab->p_object->SetLocalScale(Vector3(2 * m_unit.m_effectRange));
    if (m_unit.m_data->smallRandomScale) {
        const auto* node = dynamic_cast<UnitGroupNode*>(m_unit.m_graphElement.Get());
        // The seed depends on the formation and on how many units the group has so far, so the
        // same formation gets the same sizes again while its members differ. Where there is a
        // node, the parent must not be null.
        Random random(node ? node->m_formationSeed + static_cast<int>(parent->m_children.size()) : -1);
        const float width = random.Range(0.9f, 1.1f);
        // Height is drawn around the width to keep the figure in proportion: a width of 1 allows
        // heights from 0.9 to 1.2.
        m_originalScale = {width, std::max(width + random.Range(-0.1f, 0.2f), 0.1f)};
        ChangeGraphicalScale(1);
    }
    // Comes after useEffectScale and sets the same local scale, so a fixed graphical scale wins if
    // both are given.
    if (m_unit.m_data->graphicalScale > 0)
        m_prefab->p_object->SetLocalScale({m_unit.m_data->graphicalScale, m_unit.m_data->graphicalScale, 1});
}

// For a rig the height comes from its data, shortened by the tilt. A height of 400 with an import
// scale of 0.01 is 4 units, half of it 2, and a tilt of 60 degrees leaves 1. A sprite is measured
// by its bounds, with the prefab's scale divided out so that both kinds give the same measure.
float UnitLooks::GetSpriteHalfHeight() const {
    if (!m_renderer || !m_prefab) return 0;
    // Figures move, and how they stand just now must not decide when something hits them.
    if (const Engine::SkeletonAnimation* rig = m_prefab->p_skeletalAnimation; rig && rig->Data())
        return rig->Data()->Height() * rig->Data()->ImportScale() / 2 *
               std::cos(glm::radians(m_unit.m_data->customRotation)) * m_originalScale.y * m_graphicalScale;
    return m_renderer->WorldBounds().Extents().y / m_prefab->p_object->LocalScale().x;
}

float UnitLooks::GetDrawnHalfHeight() const {
    return m_prefab ? GetSpriteHalfHeight() * m_prefab->p_object->LocalScale().x : 0;
}

// The higher the unit, the fainter its shadow, reckoned in ninths of z. At a z of 4.5 the height
// is 0.5: a living unit gets an alpha of 0.5, if its limit allows, and a corpse that can't roll
// gets 0.425. The sign of z doesn't matter, and the alpha limit applies only to the living.
void UnitLooks::UpdateShadowTransparencyWhenInAir(float graphicTransformZ) {
    if (!m_shadow) return;
    const float height = std::abs(graphicTransformZ / 9);
    if (m_unit.m_dead) {
        m_shadow->m_color.a =
            1 - (m_unit.m_rollableCorpse ? std::clamp(height, 0.0f, 0.8f) : std::clamp(height, 0.575f, 0.9f));
    } else {
        const float least = m_unit.m_data->useLighterShadow ? 0.5f : 0;
        m_shadow->m_color.a = std::min(1 - std::clamp(height, least, 0.8f), m_shadowAlphaLimit);
    }
}

}  // namespace Brindlemark
