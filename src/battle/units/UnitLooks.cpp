#include "app/GameManager.h"
#include "app/UnitAssets.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/EtherealVisuals.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/modes/BattleFight.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/DashedRing.h"
#include "battle/units/HealthBar.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitQuestions.h"
#include "content/AssetBundleManager.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Cosmetics.h"
#include "engine/Renderer.h"
#include "engine/Skeleton.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/SpriteAnimator.h"
#include "framework/TweenS.h"

namespace Brindlemark {

namespace {

constexpr int kCorpseSortingOrder = 45;
constexpr float kFramesPerSecond = 20;
constexpr const char* kSkullAtlas = "SkullAtlas";

std::string SkeletonName(const std::string& assetName) {
    return assetName.substr(0, assetName.find('-'));
}

std::string BundleName(const std::string& assetName) {
    const std::string size = Main::IsLowEndDevice() ? "_sd" : "";
    const std::string own = assetName + size;
    return Corbeline::AssetBundleManager::ContainsBundle(own) ? own : SkeletonName(assetName) + size;
}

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

}  // namespace

void Unit::InitGraphics() {
    if (!m_baseMat) m_baseMat = ResourceManager::GetMaterial("CharacterMaterial_Material");
    const std::string assetName = m_skin ? m_skin->assetName : std::string();
    const UnitAssets::Skin skin = UnitAssets::ParseSkinAsset(assetName);
    m_assetReferenced = skin.isBundleReferenced;
    InitPrefab(assetName, skin.realAssetName, skin.isRig);
    m_animation = New<AnimationManager>(m_prefab.Get(), assetName);
    m_renderer = m_prefab->p_object->Find<Engine::Renderer>();
    m_renderer->m_sortingOrder = m_data->sortingOrder;
    SetupRendererAndAnim(skin.realAssetName, skin.isRig);
}

void Unit::InitPrefab(const std::string& assetName, const std::string& spineAssetName, bool rig) {
    Engine::SkeletonData* skeleton = rig ? UnitDatabase::GetRuntimeSkeletonAsset(spineAssetName) : nullptr;
    if (skeleton) {
        m_prefab = PrefabS::AddComponent(m_graphicsTransformC, Vector3(0), skeleton, m_data->name);
        m_prefab->p_skeletalAnimation->SetSkin(assetName);
        PrefabS::SetCamera(m_prefab, CameraS::m_mainCamera);
    } else {
        m_prefab = AddSpriteBody(m_graphicsTransformC, m_data->name);
    }
    if (m_data->deathGfx.empty()) {
        m_disableCorpseSpawn = true;
        return;
    }
    m_corpse = AddSpriteBody(m_skullTC, "Skull");
    auto* renderer = m_corpse->p_object->Find<Engine::SpriteRenderer>();
    renderer->m_sortingOrder = kCorpseSortingOrder;
    renderer->SetSharedMaterial(ResourceManager::GetMaterial("MiscMat_Material"));
    if (!UnitGraphics::GetSprites(kSkullAtlas))
        if (auto* atlas = ResourceManager::GetResource<Engine::SpriteAtlas>("SkullAtlas_SpriteAtlas"))
            UnitGraphics::AddSpriteData(kSkullAtlas, atlas->m_sprites);
    m_corpse->p_object->Find<SpriteAnimator>()->Initialize(kSkullAtlas);
    m_corpse->p_object->SetActive(false);
}

void Unit::SetupRendererAndAnim(const std::string& assetName, bool isRig) {
    const SpriteList* sprites = UnitGraphics::GetSprites(assetName);
    auto* renderer = m_prefab->p_object->Find<Engine::SpriteRenderer>();
    if (!isRig && sprites && !sprites->empty() && renderer) {
        renderer->m_sprite = sprites->front();
        // Things that can be turned have a picture for each way.
        const auto* node = dynamic_cast<UnitGroupNode*>(m_graphElement.Get());
        if (node && m_parent && m_parent->m_data->HasTag("rotateable")) {
            for (const Ref<Engine::Sprite>& sprite : *sprites) {
                renderer->m_sprite = sprite;
                if ((sprite->Name().find("Rotated") != std::string::npos) == node->m_rotated) break;
            }
        }
    }
    if (sprites && sprites->size() > 2 && !isRig) {
        m_animation->SetAssetName(assetName);
        m_animation->Enable();
        m_animation->SetFPS(kFramesPerSecond);
        m_animation->ReInit();
    }
    m_animation->SetColor(m_fillColor);
    m_animation->SetSharedMat(m_baseMat);
    if (m_enemy && !m_data->preventFlip) {
        m_flipped = true;
        m_animation->FlipX(true);
    }
}

void Unit::ReInitGFX() {
    if (m_removed || !m_skin) return;
    const UnitAssets::Skin skin = UnitAssets::ParseSkinAsset(m_skin->assetName);
    if (skin.isRig && m_prefab->p_skeletalAnimation) {
        if (Engine::SkeletonData* skeleton = UnitDatabase::GetRuntimeSkeletonAsset(skin.realAssetName)) {
            m_prefab->p_skeletalAnimation->SetData(skeleton);
            m_prefab->p_skeletalAnimation->SetSkin(m_skin->assetName);
            m_animation->Play("Idle", true, true);
        }
    }
    SetupRendererAndAnim(skin.realAssetName, skin.isRig);
    if (m_assetReferenced) ReleaseSkinBundle();
    m_assetReferenced = skin.isBundleReferenced;
    ShowEthereal(this);
}

void Unit::ReleaseSkinBundle() {
    Corbeline::AssetBundleManager::RemoveBundleRef(BundleName(m_skin->assetName));
}

void Unit::ChangeSkin(Data::SkinDataObject* skin) {
    if (m_assetReferenced) ReleaseSkinBundle();
    ParticleEffectManager::RemoveEffectFromUnit(m_prefab->p_object, m_skin->idleEffect);
    m_skin = skin;
    ReadSkinValues();
    if (m_prefab->p_skeletalAnimation) {
        ChangeRigSkin();
    } else {
        ChangeSpriteSkin();
    }
    if (!m_skin->idleEffect.empty())
        ParticleEffectManager::AddEffectForUnit(m_prefab->p_object, this, m_idleOffset, m_skin->idleEffect);
    for (const Ref<Ability>& ability : m_abilities)
        for (const Ref<Effect>& effect : ability->m_effects)
            if (auto* launcher = dynamic_cast<ShootProjectileBase*>(effect.Get())) launcher->ChangeSkin();
    ShowEthereal(this);
}

void Unit::ChangeSpriteSkin() {
    const UnitAssets::Skin skin = UnitAssets::ParseSkinAsset(m_skin->assetName);
    m_assetReferenced = skin.isBundleReferenced;
    SetupRendererAndAnim(skin.realAssetName, false);
}

void Unit::ChangeRigSkin() {
    const UnitAssets::Skin skin = UnitAssets::ParseSkinAsset(m_skin->assetName);
    m_assetReferenced = skin.isBundleReferenced;
    Engine::SkeletonAnimation& figure = *m_prefab->p_skeletalAnimation;
    Engine::SkeletonData* skeleton = UnitDatabase::GetRuntimeSkeletonAsset(skin.realAssetName);
    if (skeleton && skeleton != figure.Data()) {  // a skin can be a figure of its own
        figure.SetData(skeleton);
        m_animation->Play("Idle", true, true);
        SetupRendererAndAnim(skin.realAssetName, true);
    }
    figure.SetSkin(m_skin->assetName);
}

void Unit::ChangeSkinDuringBattle(Data::SkinDataObject* skin) {
    if (m_assetReferenced) ReleaseSkinBundle();
    m_skin = skin;
    ChangeSpriteSkin();
}

void Unit::ChangeRigSkinDuringBattle(Data::SkinDataObject* skin) {
    if (m_assetReferenced) ReleaseSkinBundle();
    m_skin = skin;
    ChangeRigSkin();
}

void Unit::CreateShadow(float width, float height, Vector3 offset, TransformC* parent) {
    m_shadow = UnitObjectPool::Instance->GetShadowSprite();
    m_shadow->m_sortingOrder = SHADOW_DEFAULT_SORTING_ORDER;
    UpdateShadowAlphaLimit();
    Engine::SceneObject& object = *m_shadow->Owner();
    object.SetParent(parent->transform, false);
    object.SetLocalScale({width, height, 1});
    object.SetLocalPosition(offset);
    object.SetLocalRotation(kNoRotation);
}

void Unit::UpdateShadowAlphaLimit() {
    if (!m_shadow) return;
    if (m_data->useLighterShadow) {
        m_shadowAlphaLimit = 0.5f;
    } else if (IsEthereal(this)) {
        m_shadowAlphaLimit *= ETHEREL_FACTION_SHADOW_ALPHA;
    }
    m_shadow->m_color.a = m_shadowAlphaLimit;
}

void Unit::ChangeGraphicalScale(float newScale) {
    if (!m_graphicsTransformC) return;
    m_graphicalScale = newScale;
    TransformS::SetScale(m_graphicsTransformC, Vector3(m_originalScale * newScale, 1));
    if (m_shadow && !m_dead)
        m_shadow->Owner()->SetLocalScale(
            {m_data->colliderSizeWidth * 1.5f * newScale, m_data->colliderSizeWidth * newScale, 1});
    if (!m_healthBar) return;
    m_healthBar->m_offset.y = m_data->hitpointsBarVerticalOffset * newScale;
    m_healthBar->m_offset.z = -m_healthBar->m_offset.y;
    m_healthBar->SetYPosition(m_graphicsTransformC->transform->LocalPosition());
}

void Unit::CreateRangeVisuals() {
    if (m_removed) return;
    DeleteRangeVisuals();
    std::vector<float> ranges;
    if (m_data->showAbilityRange) ranges.push_back(m_baseAbilityRange);
    if (m_data->showEffectRange) ranges.push_back(m_effectRange);
    if (m_data->showProjectileRange) ranges.push_back(m_projectileRange);
    if (ranges.empty()) return;
    m_rangeTC = EntityManager::AddEntityWithTC("range");
    m_rangeVisualEntity = m_rangeTC->p_entity;
    TransformS::ParentComponent(m_rangeTC, m_TC, Vector3(0));
    float sum = 0;
    for (const float range : ranges) {
        sum += range;
        CreateRangeVisuals(range);
    }
    TweenC* turn = TweenS::AddTransformTween(m_rangeTC, TweenedProperty::Rotation, TweenStyle::Linear,
                                             Vector3(0), Vector3(0, 0, -360),
                                             27 + 2.5f * sum / static_cast<float>(ranges.size()), 0, false);
    TweenS::SetAdditionalTweenProperties(turn, -1, false, TweenStyle::Linear);
}

void Unit::CreateRangeVisuals(float range) {
    constexpr int kSegments = 360;
    const int about = static_cast<int>(kSegments / (4 * range));
    const int period = about > 0 ? about + kSegments % about : kSegments;
    AddDashedRing(m_rangeTC, {.radius = range,
                              .width = 0.215f,
                              .color = "fada5e",
                              .segments = kSegments,
                              .period = period,
                              .dash = RoundToInt32(0.6f * static_cast<float>(period))});
}

void Unit::DeleteRangeVisuals() {
    if (m_rangeVisualEntity) EntityManager::RemoveEntity(m_rangeVisualEntity);
    m_rangeVisualEntity = nullptr;
    m_rangeTC = nullptr;
}

void Unit::SetDrawingOrders(int order) {
    if (m_shadow) m_shadow->m_sortingOrder = order + SHADOW_DEFAULT_SORTING_ORDER;
    if (!m_renderer) return;
    m_renderer->m_sortingOrder = order + m_data->sortingOrder;
    for (const UnitAttachedRenderer& attached : m_attachedRenderer)
        if (attached.m_renderer)
            attached.m_renderer->m_sortingOrder =
                m_renderer->m_sortingOrder + attached.m_sortingOrderRelativeToParent;
}

void Unit::ShowHealthBarDuringSlowDown() {
    if (!m_dead && m_healthBar && !m_data->trap) m_healthBar->ShowDuringSlowdown();
}

void Unit::AddToOnSpawnEffects() {
    if (!m_battleState || !m_battleState->m_started) return;
    SoundManager::AddToScatter(m_scatterLoop);
    SoundManager::AddToMusic(m_musicSound);
    m_battleState->ApplyOnSpawnEffects(this);
}

void Unit::SetRaidBossStartPosition() {
    Vector3 place = m_parent->m_TC->transform->LocalPosition();
    place.y = -3;
    TransformS::SetPosition(m_parent->m_TC, place);
}

}  // namespace Brindlemark
