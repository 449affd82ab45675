#include "meta/widgets/PointingHand.h"

#include <glm/common.hpp>

#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "engine/Camera.h"
#include "engine/Skeleton.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "meta/widgets/Tooltips.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

namespace {

/// Of the skeleton, in widths of the screen.
constexpr float kScale = 0.03f;
constexpr float kInFront = 25;

float Scale() {
    return kScale * static_cast<float>(UIManager::ScreenWidth);
}

}  // namespace

void UIPointingHand::Construct(UIComponent* parent, const std::string& gesture) {
    UICanvas::Construct(parent, false, "Hand");
    Place({.depth = -kInFront});
    SetRogue();
    m_gesture = gesture;
    m_hand = PrefabS::AddComponent(m_TC, Vector3(0),
                                   ResourceManager::GetObjectTemplate(BM_RESOURCE::TutorialHand_Template));
    m_hand->p_object->SetLocalScale(Vector3(Scale()));
    PrefabS::SetCamera(m_hand, m_camera);
    if (m_hand->p_skeletalAnimation) m_hand->p_skeletalAnimation->Play(0, gesture, true);
}

Vector2 UIPointingHand::Size() {
    constexpr Vector2 kDrawn{235, 410};  // from the fingertip to the end of the sleeve
    return kDrawn * Engine::SkeletonData::kImportScale * Scale();
}

Rect UIPointingHand::Covered() const {
    const Vector2 size = Size();
    const Engine::SkeletonAnimation* drawn = m_hand->p_skeletalAnimation;
    return {m_start.x - (drawn && drawn->m_flipX ? size.x : 0),
            m_start.y - (drawn && drawn->m_flipY ? 0 : size.y), size.x, size.y};
}

void UIPointingHand::Mirror(bool horizontally, bool vertically) {
    if (!m_hand->p_skeletalAnimation) return;
    m_hand->p_skeletalAnimation->m_flipX = horizontally;
    m_hand->p_skeletalAnimation->m_flipY = vertically;
}

void UIPointingHand::TellToLetGo() {
    using enum RelativeTo;
    if (IsTelling()) return;
    // Left of the camp's gold wagon, where the hand passes.
    auto* words = Add<UICanvas>(this, {.width = 0.235 * ScreenWidth,
                                       .height = 0.031 * ScreenWidth,
                                       .offset = {-0.005, Between(-0.145, -0.149, -0.1015), ScreenWidth},
                                       .depth = -15});
    words->SetDrawHandler(&UIDrawHandlers::BlackBackgroundDrawhandler);
    Add<Corbeline::UICTextFitted>(
        words, {.width = 0.93 * ParentWidth, .height = 0.72 * ParentHeight, .depth = -1},
        I18n::Translate("ftue_let_go"), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    words->Update();
    words->Appear({.seconds = 0.2f});
    *s_words = words;
}

void UIPointingHand::PointAt(Vector2 place, Vector2 end) {
    m_start = place;
    m_end = end;
}

/// How far a drag has come, the skeleton tells by a bone that goes from 0 to 100.
void UIPointingHand::Step() {
    UICanvas::Step();
    // Camps explain themselves where the words stand.
    const bool isCovered = UICToolTipCustomizable::IsOneOpen();
    if (UIComponent* words = *s_words; words && !m_hidden && words->m_hidden != isCovered)
        isCovered ? static_cast<void>(words->Hide()) : words->Show();
    float way = 0;
    if (const Engine::SkeletonAnimation* animation = m_hand ? m_hand->p_skeletalAnimation.Get() : nullptr) {
        const int end = animation->Data() ? animation->Data()->FindBone("End_bone") : -1;
        way = std::abs(animation->BoneLocalPosition(end).x) / (100 * Engine::SkeletonData::kImportScale);
    }
    TransformS::SetGlobalPosition(m_TC,
                                  Vector3(glm::mix(m_start, m_end, way), m_TC->transform->Position().z));
}

}  // namespace Brindlemark
