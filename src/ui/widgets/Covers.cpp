#include "ui/widgets/Covers.h"

#include "base/Guard.h"
#include "common/State.h"
#include "content/ResourceManager.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

void Cover::Construct(State* state, const std::string& tag) {
    UIRootContainer::Construct(state, false, false, false, false, tag);
    CoverAll();
    HoldBack();
}

void Cover::MakeChange() {
    // A login that began meanwhile has ended the screens.
    if (const Delegate<void()> change = std::exchange(m_change, nullptr); change && !m_state->IsRetired())
        Guarded("change of screens", [&change] { change(); });
    if (IsRetired()) return;
    CameraS::BringToFront(m_camera);
    TakeTouches();
}

void Cover::DestroyNow(bool removeFromManager) {
    const Ref<Cover> running = this;
    UIRootContainer::DestroyNow(removeFromManager);
    MakeChange();
    if (const Delegate<void()> end = std::exchange(m_end, nullptr))
        Guarded("end of a change of screens", [&end] { end(); });
}

void UIWholeScreen::Construct(State* state, const std::string& tag) {
    UIRootContainer::Construct(state, false, false, true, false, tag);  // what opens over it leaves it there
    CreateUniqueCamera();  // those of canvases on it have to come in front
    m_disabledCameras = CameraS::DisableCamerasOfLowerDepth(m_camera->m_depth);
    m_ground = Add<UICanvas>(this, {.depth = 50, .stopsTouches = true});
}

void UIWholeScreen::Pave(const std::array<UIColor, 3>& colors) {
    const auto draw = [colors](UIComponent* c) {
        const auto& [light, middle, dark] = colors;
        const float x = c->m_actualWidth / 2, y = c->m_actualHeight / 2;
        GGData ground({{-x, -y},
                       {-x, y},
                       {-0.8f * x, y},
                       {0.8f * x, y},
                       {x, y},
                       {x, -y},
                       {0.3f * x, -y},
                       {-0.3f * x, -y},
                       {-x, -y}},
                      kWhite, Rect(0.15f, 0, 3, 3 * y / x));
        const UIColor corners[] = {dark, middle, light, light, middle, dark, middle, middle, dark};
        for (size_t i = 0; i < ground.m_vertices.size(); ++i)
            ground.m_vertices[i].color = corners[i];
        UIPainter(c).Show(GeometryGenerator::GenerateFlatMesh(ground),
                          {.material = ResourceManager::GetMaterial(BM_RESOURCE::StoneMaterial_Material)});
    };
    m_ground->SetDrawHandler(UIDrawDelegate(nullptr, draw));
}

/// A popup that has frozen the background switches all cameras on when it closes.
void UIWholeScreen::Step() {
    UIRootContainer::Step();
    for (Engine::Camera* camera : m_disabledCameras)
        if (camera) camera->SetEnabled(false);
}

void UIWholeScreen::DestroyNow(bool removeFromManager) {
    CameraS::EnableDisabledCameras(std::exchange(m_disabledCameras, {}));
    UIRootContainer::DestroyNow(removeFromManager);
}

void UIScreenFader::Construct(State* state) {
    Cover::Construct(state, "UIScreenFader");
}

void UIScreenFader::FadeOutAndIn(Color fadeColor, float inDuration, float outDuration,
                                 Delegate<void()> actionInBetween, Delegate<void()> endAction) {
    constexpr float kHold = 0.05f;  // the screen changes unseen
    m_change = std::move(actionInBetween);
    m_end = std::move(endAction);
    AddMask(fadeColor);
    const auto seenAgain = [this, inDuration] {
        MakeChange();
        if (!IsRetired()) FadeIn(inDuration);
    };
    const auto hold = [this, seenAgain] { TimerS::CallLater(m_entity, "covered", kHold, {this, seenAgain}); };
    m_fadeMask->Appear({.seconds = outDuration, .then = {this, hold}});
}

void UIScreenFader::AddMask(Color color) {
    if (m_fadeMask) return;
    m_fadeMask = Add<UICanvas>(this, {.depth = -100});
    m_fadeMask->SetDrawHandler(UIDrawHandlers::Filled(color));
    Update();
}

void UIScreenFader::FadeOut(float duration, Color fadeColor) {
    AddMask(fadeColor);
    m_fadeMask->Appear({.seconds = duration});
}

void UIScreenFader::FadeIn(float duration, Color fadeColor) {
    AddMask(fadeColor);
    m_fadeMask->FadeTo({.to = 0, .seconds = duration, .then = {this, [this] { DestroyNow(); }}});
}

}  // namespace Brindlemark
