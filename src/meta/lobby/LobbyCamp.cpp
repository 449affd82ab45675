#include "app/GameManager.h"
#include "battle/field/BrindlemarkLevel.h"
#include "data/Player.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/ServerTime.h"
#include "framework/TransformS.h"
#include "meta/field/BackgroundManager.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/lobby/LobbyBaseState.h"
#include "ui/materials/BMUIConfig.h"

// How much of the camp is seen, and what gathers in it.

namespace Brindlemark {

// --- The camera

float LobbyBaseState::CalculateCamOrthoSize(float levelWidth) {
    constexpr float kWidest = 0.5625f;
    return (levelWidth + 1) * std::max(1 / UIManager::ScreenAspectRatio(), kWidest) * 0.5f;
}

/// The menu covers the top of the screen, so the field's middle lies a little lower.
void LobbyBaseState::PlaceCamera(float orthoSize) {
    CameraS::m_mainCamera->m_size = orthoSize;
    const float up =
        orthoSize * BMUIConfig::MainMenuLeftTopContentHeight / BackgroundManager::ORTOGRAPHIC_SCALE;
    TransformS::SetGlobalPosition(CameraS::m_mainCameraRotateTC, {0, up, 0});
}

void LobbyBaseState::SetupCamera(float levelWidth) {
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

void LobbyBaseState::TweenCamera(float levelWidth, Delegate<void()> ready, TweenStyle style, float duration) {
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

void LobbyBaseState::UpdateCamera() {
    if (m_cameraZoomTwc) PlaceCamera(m_cameraZoomTwc->currentValue.x);
}

float LobbyBaseState::GetValueBetweenRelativeToCurrentZoom(float min, float max) const {
    const auto sizeOf = [](int rank) {
        return CalculateCamOrthoSize(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(rank)));
    };
    const float smallest = sizeOf(0), largest = sizeOf(GameManager::MaxRank());
    const float zoom = m_cameraZoomTwc ? m_cameraZoomTwc->endValue.x : CameraS::m_mainCamera->m_size;
    return glm::mix(min, max, std::clamp((zoom - smallest) / (largest - smallest), 0.0f, 1.0f));
}

// --- Pools

namespace {

/// Whole ticks since a time in milliseconds.
int64_t TicksSince(int64_t lastClaim, int64_t secondsPerTick) {
    return secondsPerTick > 0 ? (Corbeline::ServerTime::Epoch() - lastClaim) / (secondsPerTick * 1000) : 0;
}

}  // namespace

int LobbyBaseState::GetCurrentGold() const {
    const Data::PlayerData& player = *m_playerData;
    const double multiplier = GameManager::GetGoldMultiplierForRank(player.rank);
    const auto times = [&](int64_t amount) {
        return static_cast<int64_t>(static_cast<double>(amount) * multiplier);
    };
    const int64_t accrued = times(TicksSince(player.lastGoldPileClaim, GameManager::GetGoldTickRate()));
    const int64_t full =
        std::min<int64_t>(accrued + player.goldPile, GameManager::GetMaxGoldPile(player.rank));
    const int64_t allowed = times(player.goldPoolLeft) + player.goldPile;
    return static_cast<int>(std::max<int64_t>(std::min(full, allowed), 0));
}

int LobbyBaseState::GetCurrentBonusRP() const {
    const Data::PlayerData& player = *m_playerData;
    const int64_t pool =
        TicksSince(player.lastBRPoolClaim, GameManager::GetBrpTickRate()) + player.bonusRankPointsPool;
    return static_cast<int>(std::clamp<int64_t>(pool, 0, std::max(GameManager::GetMaxRPPile(), 0)));
}

int LobbyBaseState::GetCurrentAutoRollPoolAmount() const {
    const int64_t lastClaim = m_playerData->lastAutoRollClaim;
    if (lastClaim == 0) return GameManager::GetInitialAutoRollPile();
    return static_cast<int>(std::min<int64_t>(GameManager::GetMaxAutoRollPile(),
                                              TicksSince(lastClaim, GameManager::GetAutoRollTickRate())));
}

int LobbyBaseState::GetCurrentAutoRollClaimableAmount() const {
    const int room =
        GameManager::GetMaxAutoRollResourceAmount() - m_inventory->m_autoRolls->GetCurrentValue();
    return room <= 0 ? 0 : std::min(GetCurrentAutoRollPoolAmount(), room);
}

void LobbyBaseState::ResetLastGoldClaimed() {
    m_playerData->lastGoldPileClaim = Corbeline::ServerTime::Epoch();
    m_playerData->goldPile = 0;
}

void LobbyBaseState::ResetLastRPClaimed() {
    m_playerData->lastBRPoolClaim = Corbeline::ServerTime::Epoch();
    m_playerData->bonusRankPointsPool = 0;
}

void LobbyBaseState::ResetLastAutoRollsClaimed() {
    const int64_t kept = GetCurrentAutoRollPoolAmount() - GetCurrentAutoRollClaimableAmount();
    m_playerData->lastAutoRollClaim =
        Corbeline::ServerTime::Epoch() - kept * GameManager::GetAutoRollTickRate() * 1000;
}

}  // namespace Brindlemark
