#include "ui/widgets/UIRig.h"

#include <algorithm>

#include "common/UnitAssets.h"
#include "content/ResourceManager.h"
#include "engine/Camera.h"
#include "engine/Material.h"
#include "engine/Skeleton.h"
#include "engine/Template.h"
#include "framework/PrefabS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"

using Engine::SkeletonAnimation;

void UISkeleton::Construct(UIComponent* parent, const std::string& tag, bool fitted, float offsetY) {
    UICanvas::Construct(parent, false, tag);
    m_fitted = fitted;
    m_rigOffset.y = offsetY;
}

SkeletonAnimation* UISkeleton::Animation() const {
    return m_character && m_character->p_skeletalAnimation ? m_character->p_skeletalAnimation.Get() : nullptr;
}

void UISkeleton::ShowCharacter(PrefabC* character, const std::string& skinName,
                               const std::string& animationName) {
    m_character = character;
    PrefabS::SetCamera(character, m_camera);
    SkeletonAnimation* animation = Animation();
    if (!animation || !animation->Data()) return;
    const Engine::SkeletonData& data = *animation->Data();
    if (!skinName.empty() && data.FindSkin(skinName)) animation->m_initialSkin = skinName;
    animation->Initialize();
    animation->m_onComplete.Add({this, &UISkeleton::OnAnimationEnd});
    SetLoopingAnimation(animationName);
    m_importSize = Vector2(data.Width(), data.Height()) * data.ImportScale();
}

// --- Animations

void UISkeleton::SetLoopingAnimation(const std::string& animationName) {
    if (animationName.empty()) return;
    if (!m_queuedLoopAnim.empty()) m_queuedLoopAnim = animationName;
    SetAnimationForTrack(0, animationName, true);
}

void UISkeleton::SetAnimationForTrack(int trackNumber, const std::string& animationName, bool loop) {
    if (SkeletonAnimation* animation = Animation()) animation->Play(trackNumber, animationName, loop);
}

void UISkeleton::PlayOneTimeAnimation(const std::string& animationName,
                                      const std::string& animationNameAfterFinished,
                                      bool forceNewAnimationAfterFinished) {
    SkeletonAnimation* animation = Animation();
    if (!animation) return;
    if (m_queuedLoopAnim.empty() || forceNewAnimationAfterFinished) {
        const Engine::SkeletonTrack* current = animation->Current(0);
        m_queuedLoopAnim = animationNameAfterFinished;
        if (m_queuedLoopAnim.empty() && current) m_queuedLoopAnim = current->AnimationName();
    }
    if (Engine::SkeletonTrack* track = animation->Play(0, animationName, false)) m_oneTimeTrack = track;
}

void UISkeleton::OnAnimationEnd(Engine::SkeletonTrack* track) {
    if (track != m_oneTimeTrack) return;
    m_oneTimeTrack = nullptr;
    SetLoopingAnimation(std::exchange(m_queuedLoopAnim, {}));
}

// --- Layout

float UISkeleton::GetAssetWidthToHeightRatio() const {
    return m_importSize.y > 0 ? m_importSize.x / m_importSize.y : 1;
}

Vector2 UISkeleton::PlaceOf(std::string_view bone) const {
    const SkeletonAnimation* animation = Animation();
    if (!animation || !animation->Data()) return Vector2(0);
    const Engine::SceneObject* figure = animation->Owner();
    return Vector2(figure->LocalPosition()) +
           Vector2(figure->LocalScale()) * animation->BonePosition(animation->Data()->FindBone(bone));
}

void UISkeleton::UpdateSize() {
    UICanvas::UpdateSize();
    SkeletonAnimation* animation = Animation();
    if (!animation || m_importSize.x <= 0 || m_importSize.y <= 0) return;
    Vector2 scale = Vector2(m_actualWidth, m_actualHeight) / m_importSize;
    if (m_fitted) {
        scale = Vector2(std::min(scale.x, scale.y));
        m_actualWidth = m_actualHeight = std::min(m_actualWidth, m_actualHeight);
        if (m_TAC) UpdateCollider();
    }
    animation->Owner()->SetLocalScale({scale, 1});
}

void UISkeleton::Layout() {
    UICanvas::Layout();
    if (SkeletonAnimation* animation = Animation())
        animation->Owner()->SetLocalPosition({m_rigOffset * GetRelativeSize(m_rigOffsetRelativeTo), 0});
}

// --- From the resources

void UIRig::Construct(UIComponent* parent, const std::string& resourceName, const std::string& skinName,
                      const std::string& animationName, bool fitted, float offsetY) {
    Construct(parent, ResourceManager::GetObjectTemplate(resourceName), skinName, animationName, fitted,
              offsetY);
}

void UIRig::Construct(UIComponent* parent, const Engine::ObjectTemplate* character,
                      const std::string& skinName, const std::string& animationName, bool fitted,
                      float offsetY) {
    UISkeleton::Construct(parent, "UIRig", fitted, offsetY);
    ShowCharacter(PrefabS::AddComponent(m_TC, Vector3(0), character), skinName, animationName);
}

void UIRig::EnableSkins(const std::vector<std::string>& skins) {
    SkeletonAnimation* animation = Animation();
    if (!animation || !animation->Data()) return;
    auto* combined = New<Engine::SkeletonSkin>("character-combined");
    for (const std::string& name : skins)
        if (const Engine::SkeletonSkin* skin = animation->Data()->FindSkin(name)) combined->Add(*skin);
    animation->SetSkin(combined);
}

// --- From bundles

void UIBundleSpline::Construct(UIComponent* parent, const std::string& resourceName,
                               const std::string& skinName, const std::string& animationName, bool fitted,
                               float offsetY) {
    UISkeleton::Construct(parent, "UIBundleSpline", fitted, offsetY);
    const auto skin = Brindlemark::UnitAssets::ParseUIRigSkinAsset(resourceName);
    if (skin.isBundleReferenced)
        m_bundle = Corbeline::BundleReference::ToBundle(resourceName.substr(0, resourceName.find('-')));
    auto* skeleton = Brindlemark::UnitGraphics::GetRuntimeSkeletonAsset(skin.realAssetName);
    if (!skeleton) return;
    ShowCharacter(PrefabS::AddComponent(m_TC, Vector3(0), skeleton, resourceName), skinName, animationName);
    Animation()->SetSharedMaterial(ResourceManager::GetMaterial("CharacterMaterial_Material"));
    SetColor({0, 0, 0, 1});
}

void UIBundleSpline::DestroyNow(bool removeFromManager) {
    m_bundle = {};
    UISkeleton::DestroyNow(removeFromManager);
}

void UIBundleSpline::SetColor(Color color) {
    if (SkeletonAnimation* animation = Animation()) animation->m_color = color;
}

void UIBundleSpline::SetAlpha(float alpha) {
    if (SkeletonAnimation* animation = Animation()) animation->m_color.a = alpha;
}

float UIBundleSpline::CurrentAlpha() const {
    const SkeletonAnimation* animation = Animation();
    return animation ? animation->m_color.a : 1;
}
