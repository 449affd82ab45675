#include "meta/field/Lobby.h"

#include "battle/field/BrindlemarkLevel.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "meta/field/BackgroundManager.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/SlideData.h"
#include "meta/player/ModeLocks.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

Lobby* Lobby::Current() {
    return Main::m_currentGame->GetActiveStateOfType<Lobby>();
}

void Lobby::ShowCamp(GameMode mode) {
    m_shownCamp = mode;
    // Both raids have the same place.
    if (mode == GameMode::PVE || mode == GameMode::GRB)
        m_backgroundManager->SetRightSlideBG(Camps::RAIDS, mode == GameMode::GRB
                                                               ? SlideDataManager::GLOBAL_RAID_CAMP_SLIDE_NAME
                                                               : SlideDataManager::PVE_CAMP_SLIDE_NAME);
    m_rightScroller->MoveToCamp(ModeRow::Of(mode).camp);
}

const char* Lobby::WhyAutoRollWaits(GameMode mode) {
    if (GameManager::GetAutoplayDisabled()) m_autoRollStop = {};
    return m_autoRollStop.mode == mode ? m_autoRollStop.why : nullptr;
}

// --- The camera

float Lobby::CalculateCamOrthoSize(float levelWidth) {
    constexpr float kWidest = 0.5625f;
    return (levelWidth + 1) * std::max(1 / UIManager::ScreenAspectRatio(), kWidest) * 0.5f;
}

/// The menu covers the top of the screen, so the field's middle lies a little lower.
void Lobby::PlaceCamera(float orthoSize) {
    CameraS::m_mainCamera->m_size = orthoSize;
    const float up =
        orthoSize * BMUIConfig::MainMenuLeftTopContentHeight / BackgroundManager::ORTOGRAPHIC_SCALE;
    TransformS::SetGlobalPosition(CameraS::m_mainCameraRotateTC, {0, up, 0});
}

void Lobby::SetupCamera(float levelWidth) {
    constexpr float kDistance = 50, kFarthest = 1000;
    TransformS::SetPosition(CameraS::m_mainCameraTC, Vector3(0));
    Engine::Camera& camera = *CameraS::m_mainCamera;
    camera.m_orthographic = true;
    camera.m_far = kFarthest;
    camera.Owner()->SetLocalPosition({0, 0, -kDistance});
    TransformS::SetGlobalRotation(CameraS::m_mainCameraRotateTC, {-45, 0, 0});
    PlaceCamera(CalculateCamOrthoSize(levelWidth));
    UpdateCamera();
}

void Lobby::TweenCamera(float levelWidth, Delegate<void()> ready, TweenStyle style, float duration) {
    constexpr float kSame = 0.025f;
    AllowEntryToClanAndSettingsState = false;
    const float now = CameraS::m_mainCamera->m_size, target = CalculateCamOrthoSize(levelWidth);
    if (std::abs(target - now) < kSame) {
        if (ready) ready();
        return;
    }
    if (m_cameraZoomTwc) TweenS::RemoveComponent(m_cameraZoomTwc);
    m_zoomReady = std::move(ready);
    m_cameraZoomTwc = TweenS::AddTween(m_stateEntity, style, now, target, duration, 0);
    TweenS::AddTweenEndEventListener(m_cameraZoomTwc, {this, [this](TweenC* tween) {
                                                           PlaceCamera(tween->endValue.x);
                                                           TweenS::RemoveComponent(tween);
                                                           const Delegate<void()> action =
                                                               std::exchange(m_zoomReady, {});
                                                           if (action) action();
                                                       }});
}

void Lobby::UpdateCamera() {
    if (m_cameraZoomTwc) PlaceCamera(m_cameraZoomTwc->currentValue.x);
}

float Lobby::GetValueBetweenRelativeToCurrentZoom(float min, float max) const {
    const auto sizeOf = [](int rank) {
        return CalculateCamOrthoSize(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(rank)));
    };
    const float smallest = sizeOf(0), largest = sizeOf(RankLadders::MaxRank());
    const float zoom = m_cameraZoomTwc ? m_cameraZoomTwc->endValue.x : CameraS::m_mainCamera->m_size;
    return glm::mix(min, max, std::clamp((zoom - smallest) / (largest - smallest), 0.0f, 1.0f));
}

}  // namespace Brindlemark
