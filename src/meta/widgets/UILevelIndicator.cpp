#include "meta/widgets/UILevelIndicator.h"

#include "base/Numbers.h"
#include "battle/units/HealthBar.h"
#include "battle/units/UnitGroup.h"
#include "content/I18n.h"
#include "engine/Camera.h"
#include "engine/Renderer.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using enum RelativeTo;

void UILevelIndicator::Construct(UIComponent* parent, int level, bool isGrey) {
    UICanvas::Construct(parent);
    Place({.depth = -8});
    m_badgeBackground = New<Corbeline::UICSpriteFitted>(
        this, SpriteS::GetFrame(UnitGroup::GetBadgeGraphicsNameByLevel(level, false)));
    FontData font = BMUIConfig::GetUnitLevelFontData(level, false);
    if (isGrey) {
        Apply(m_badgeBackground, kGreyLook);
        font.colors = {.color = "b4b4b4", .shadow = "383838"};
    }
    const auto addText = [&](const std::string& text, const UIPlace& place, float size) {
        auto* line = New<Corbeline::UICTextFitted>(Add<UICanvas>(this, place), text, font);
        line->SetFontSize(size, ParentHeight);
        line->SetMinMaxFontSize(0.1f, size);
    };
    addText(IntText(level),
            {.width = 0.6 * ParentHeight,
             .height = 0.92 * ParentHeight,
             .align = {.y = 1},
             .offset = {0, 0.075, ParentHeight}},
            0.55f);
    addText(I18n::Translate("lvl"),
            {.width = 5 * OwnHeight, .height = 0.45 * ParentHeight, .align = {.y = 0.125f}}, 0.5f);
}

void UIHealthBar::Layout() {
    UIComponent::Layout();
    if (!m_bar.m_healthBarTransform) {
        m_bar = UnitObjectPool::Instance->GetHPBar();
        m_layerInBattle = m_bar.m_healthBarTransform->Layer();
        m_bar.m_healthBarRenderer->SetEnabled(true);
        m_bar.m_healthBarRenderer->m_sortingOrder = 0;
    }
    Engine::SceneObject& object = *m_bar.m_healthBarTransform;
    object.SetLayer(m_camera->Owner()->Layer());
    object.SetParent(m_TC->transform, false);
    object.SetLocalPosition(Vector3(0));
    object.SetLocalRotation(kNoRotation);
    object.SetLocalScale(Vector3(1));
    const float w = m_actualWidth / 2, h = m_actualHeight / 2;
    Engine::Mesh& mesh = *m_bar.m_healthBarMesh;
    mesh.m_positions = {{-w, -h, 0}, {-w, h, 0}, {w, h, 0}, {w, -h, 0}};
    mesh.m_uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    mesh.m_triangles = {0, 1, 2, 0, 2, 3};
    const Color side = HealthBar::ENEMY_HP_BAR_COLOR;
    mesh.m_channels[0].assign(4, {side.r, side.g, side.b, 0});
    mesh.m_colors.assign(4, {m_shown, 0, 0, 1});
}

void UIHealthBar::SetHealthPercentage(float share) {
    constexpr float kSlides = 0.4f;
    const float before = std::exchange(m_shown, std::max(share, 0.0f));
    TweenS::RemoveAllTweensFromEntity(m_entity);
    const auto show = [this](float lighter) {
        if (m_bar.m_healthBarMesh) m_bar.m_healthBarMesh->m_colors.assign(4, {m_shown, lighter, 1, 1});
    };
    TweenS::SetRemoveComponentAtFinish(
        TweenS::AddFloatTween(m_entity, TweenStyle::Linear, before, m_shown, kSlides, 0, {this, show}), true);
}

void UIHealthBar::DestroyNow(bool removeFromManager) {
    if (const HealthBarObject bar = std::exchange(m_bar, {}); bar.m_healthBarTransform) {
        bar.m_healthBarTransform->SetParent(nullptr);
        bar.m_healthBarTransform->SetLayer(m_layerInBattle);
        UnitObjectPool::Instance->ReturnHPBar(bar);
    }
    UIComponent::DestroyNow(removeFromManager);
}

}  // namespace Brindlemark
