#include "meta/field/BackgroundScroller.h"

#include "battle/field/BrindlemarkLevel.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "engine/Particles.h"
#include "engine/Window.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/SoundS.h"
#include "framework/TransformS.h"
#include "meta/field/Lobby.h"
#include "ui/core/UIManager.h"

namespace Brindlemark {

using State = BackgroundScrollerRight::DraggingState;
using Visibility = SlideVisibilityData;

namespace {

constexpr float kMaxSpeed = 30, kAcceleration = 3.95f, kAutomaticSpeed = -120;
constexpr float kStill = 0.05f, kHome = 0.01f;  // below this it has come to rest
constexpr float kReleaseSpeed = 0.25f;          // of the way that it was dragged
constexpr float kDragThreshold = 0.3f;
constexpr float kLandingJump = 20;
constexpr int kTabs = 5;
constexpr int kTicksUntilRelease = 15;  // without a word of the finger

/// Of the world, for each pixel of the screen.
float UnitsToPixels() {
    return 2 * CameraS::m_mainCamera->m_size / static_cast<float>(UIManager::ScreenHeight);
}

void PlayAtCamera(const char* sound) {
    SoundManager::PlaySingleShot(sound, CameraS::m_mainCamera->Owner()->Position());
}

}  // namespace

// --- Life

void BackgroundScrollerRight::Construct(BackgroundManager* manager) {
    m_backgroundManager = manager;
    if (!m_slideTC) m_slideTC = manager->m_rightSlideTC;
    m_entity = EntityManager::AddEntity("scroller");
    m_slidingLoop = SoundS::AddComponent(TransformS::AddComponent(m_entity), "/Sliding_Loop");
    CreateDust();
    Subscribe(m_entity);
}

void BackgroundScrollerRight::Destroy() {
    SetTouchArea(nullptr);
    EntityManager::RemoveEntity(m_entity, true, true, true);
    Retire();
}

void BackgroundScrollerRight::Send(const char* event, const Any& data) {
    EventS::SendEventImmidiately(EVENT_SOURCE, event, data);
}

void BackgroundScrollerRight::Subscribe(Entity* entity) {
    const auto on = [&](const char* event, auto handler) {
        EventS::SubscribeToEvent(entity, EVENT_SOURCE, event, {this, handler});
    };
    const auto isThisSide = [this](const Any& data) { return data.Is<Side>() && data.Get<Side>() == m_side; };
    on(EVENT_RESET_SCROLLER_STATE, [this, isThisSide](const Any& data) {
        if (data.IsNone() || isThisSide(data)) ResetState();
    });
    on(EVENT_DISABLE_SCROLLER, [this, isThisSide](const Any& data) {
        if (!m_tac || !isThisSide(data)) return;
        TouchAreaS::RemoveTouchEventListener(m_tac, Listener());
        ResetState();
        m_backgroundManager->leftChangeDisabled = false;
    });
    on(EVENT_ENABLE_SCROLLER, [this, isThisSide](const Any& data) {
        if (m_tac && isThisSide(data) && !m_tac->d_TouchEventDelegate)
            TouchAreaS::AddTouchEventListener(m_tac, Listener());
    });
    on(m_side == Side::RIGHT ? EVENT_PREPARE_OPPONENT_SLIDE_BG : EVENT_PREPARE_PLAYER_SLIDE_BG,
       [this](const Any& slide) {
           Stop(slide, m_side == Side::RIGHT ? EVENT_CHANGE_RIGHT_SLIDE : EVENT_CHANGE_LEFT_SLIDE);
       });
}

void BackgroundScrollerRight::ResetState() {
    if (m_draggingState != State::IDLE) TouchAreaS::EnableAllTouchAreas();  // the drag had all touches
    m_dragY = m_dragStartPosY = 0;
    m_draggingState = State::IDLE;
}

// --- Where it is

float BackgroundScrollerRight::Scaled(float value) const {
    return value / BackgroundManager::GetOrthoSizeForRank(1) * m_backgroundManager->CurrentOrthoSize();
}

float BackgroundScrollerRight::AbsSlideYPos() const {
    return m_slideTC ? m_slideTC->transform->LocalPosition().y : 0;
}

float BackgroundScrollerRight::SlideYPos() const {
    return AbsSlideYPos() - SlideYOffset();
}

void BackgroundScrollerRight::SetSlideYPos(float value) {
    if (!m_slideTC) return;
    const Vector3 place = m_slideTC->transform->LocalPosition();
    TransformS::SetPosition(m_slideTC, {place.x, value + SlideYOffset(), place.z});
}

BackgroundScrollerRight::Range BackgroundScrollerRight::GetRange() const {
    const BackgroundManager& strips = *m_backgroundManager;
    return {strips.m_rightMaxEdgeY, strips.m_rightMinEdgeY, strips.m_rightMaxLoopY, strips.m_rightMinLoopY};
}

void BackgroundScrollerRight::ShowSlides(Visibility::SlideVisibility extra,
                                         Visibility::SlideVisibility blurred) const {
    Send(EVENT_CHANGE_SLIDES_VISIBILITY, New<SlideVisibilityData>(m_side, Visibility::EXTRA, extra));
    Send(EVENT_CHANGE_SLIDES_VISIBILITY, New<SlideVisibilityData>(m_side, Visibility::BLUR, blurred));
}

// --- Each tick

void BackgroundScrollerRight::Update() {
    if (!m_slidingLoop) return;  // a restart of the game ends all sounds before it ends the lobby
    const bool isHeld = m_draggingState == State::GRAB || m_draggingState == State::DRAG;
    if (++m_ticksWithoutTouch > kTicksUntilRelease && isHeld) m_draggingState = State::TRANSITION_TO_RELEASE;

    switch (m_draggingState) {
        case State::TRANSITION_TO_ROLL_HOME:
            DoTransitionToRollHome();
            break;
        case State::ROLL_HOME:
            DoRollHome();
            break;
        case State::TRANSITION_TO_IDLE:
            DoTransitionToIdle();
            break;
        case State::IDLE:
            m_currentYSpeed = m_dragY = 0;
            SetSlideYPos(0);
            if (m_slidingLoop->isPlaying) SoundS::StopSound(m_slidingLoop);
            break;
        case State::TRANSITION_TO_GRAB:
            m_draggingState = State::GRAB;
            m_currentYSpeed = 0;
            SoundS::StopSound(m_slidingLoop);
            break;
        case State::TRANSITION_TO_DRAG:
            DoTransitionToDrag();
            break;
        case State::DRAG:
            SetSoundSpeed();
            SetSlideYPos(m_dragY * DraggingFactor());
            break;
        case State::TRANSITION_TO_ROLL:
            DoTransitionToRoll();
            break;
        case State::ROLL:
            DoRoll();
            break;
        case State::TRANSITION_TO_STOP:
            m_isMovedByMenu = false;
            m_draggingState = State::LAST_RUN_BEFORE_STOP;
            break;
        case State::LAST_RUN_BEFORE_STOP:
            if (MoveAround(m_currentYSpeed > 0 ? 1.0f : -1.0f, true))
                m_draggingState = State::TRIGGER_LANDING_JUMP;
            break;
        case State::TRIGGER_LANDING_JUMP:
            DoTriggerLandingJump();
            break;
        case State::STOP:
            DoStop();
            break;
        case State::TRANSITION_TO_RELEASE:
            StartRelease();
            break;
        case State::RELEASE:
            DoRelease();
            break;
        case State::TRANSITION_TO_BATTLE:
            m_draggingState = State::BATTLE;
            m_currentYSpeed = 0;
            SetSlideYPos(0);
            ShowSlides(Visibility::HIDDEN, Visibility::HIDDEN);
            Send(EVENT_BATTLE_DRAW_ORDERS);
            break;
        case State::GRAB:
        case State::BATTLE:
            break;
    }
    PlayDust();
}

void BackgroundScrollerRight::DoTransitionToIdle() {
    m_isMovedByMenu = false;
    TouchAreaS::EnableAllTouchAreas();
    m_currentYSpeed = m_dragY = 0;
    SetSlideYPos(0);
    m_draggingState = State::IDLE;
    SoundS::StopSound(m_slidingLoop);
    ShowSlides(Visibility::SHOWN, Visibility::HIDDEN);
    m_backgroundManager->leftChangeDisabled = false;
    Send(EVENT_RIGHT_SLIDE_BATTLE_DRAW_ORDERS);
}

// --- The finger

void BackgroundScrollerRight::SetTouchArea(TouchAreaC* area) {
    if (m_tac == area) return;
    if (area) {
        area->m_cancelOtherTouches = true;
        area->m_allowSecondary = true;
        TouchAreaS::RemoveAllTouchEventListeners(area);
        TouchAreaS::AddTouchEventListener(area, Listener());
    } else {
        if (m_tac) TouchAreaS::RemoveAllTouchEventListeners(m_tac);
        if (m_draggingState == State::DRAG) m_draggingState = State::TRANSITION_TO_RELEASE;
    }
    m_tac = area;
}

void BackgroundScrollerRight::TouchHandler(TouchAreaC*, TouchAreaPhase phase, bool isSecondary,
                                           const TouchList& touches) {
    m_ticksWithoutTouch = 0;
    const auto own = std::ranges::find_if(
        touches, [this](const Ref<QLTouch>& touch) { return touch->m_fingerId == m_fingerId; });
    QLTouch& touch = own == touches.end() ? *touches.front() : **own;
    m_fingerId = touch.m_fingerId;
    if (isSecondary && phase == TouchAreaPhase::RollIn && !touch.m_lockedSecondary)
        TouchAreaS::LockSecondaryTouchArea(&touch);
    if (phase == TouchAreaPhase::Began) m_lastSteps.fill(0);
    if (phase == TouchAreaPhase::MoveIn || phase == TouchAreaPhase::MoveOut)
        RememberStep(Scaled(touch.m_deltaPosition.y * UnitsToPixels()));
    if (phase == TouchAreaPhase::StationaryIn || phase == TouchAreaPhase::StationaryOut) RememberStep(0);
    HandleTouch(touch, phase, isSecondary);
}

void BackgroundScrollerRight::RememberStep(float step) {
    std::ranges::rotate(m_lastSteps, m_lastSteps.begin() + 1);
    m_lastSteps.back() = step;
}

void BackgroundScrollerRight::HandleTouch(QLTouch& touch, TouchAreaPhase phase, bool isSecondary) {
    using Phase = TouchAreaPhase;
    const float height = touch.m_currentPosition.y * UnitsToPixels();
    const bool begins = phase == Phase::Began || phase == Phase::RollIn;
    const bool moves = phase == Phase::MoveIn || phase == Phase::MoveOut;
    const bool lifts = phase == Phase::ReleaseIn || phase == Phase::ReleaseOut;
    switch (m_draggingState) {
        case State::IDLE:
        case State::RELEASE:
            if (!begins) break;
            m_dragStartPosY = height;
            m_draggingState =
                m_draggingState == State::IDLE ? State::TRANSITION_TO_GRAB : State::TRANSITION_TO_DRAG;
            break;
        case State::GRAB:
            if (begins) m_dragStartPosY = height;
            if ((moves || phase == Phase::DragStart) && Drags(touch))
                m_draggingState = State::TRANSITION_TO_DRAG;
            if (!lifts) break;
            m_draggingState = State::TRANSITION_TO_RELEASE;
            // What lies over the field may have been meant instead.
            if (m_side == Side::RIGHT && !isSecondary) Send(EVENT_TAPPED);
            break;
        case State::TRANSITION_TO_GRAB:
        case State::TRANSITION_TO_DRAG:
            if (lifts) m_draggingState = State::TRANSITION_TO_RELEASE;
            break;
        case State::DRAG:
            if (moves) {
                m_currentYSpeed = m_lastSteps.back();
                m_dragY = height - m_dragStartPosY;
            } else if (phase == Phase::StationaryIn || phase == Phase::StationaryOut) {
                m_currentYSpeed /= 2;
            } else if (phase == Phase::DragEnd) {
                DragEnded();
            } else if (lifts) {
                m_draggingState = State::TRANSITION_TO_RELEASE;
                if (m_side == Side::RIGHT) Send(EVENT_THROW_FELL_BACK);
            }
            break;
        default:
            break;
    }
}

/// Whoever taps a button over the strip may slip further than on free ground.
bool BackgroundScrollerRight::Drags(const QLTouch& touch) const {
    const TouchAreaC* area = touch.m_primaryArea;
    const bool isOnButton = area && area != m_tac && area->m_hasToBeSeen;  // as all of the interface
    const float way = std::abs(touch.m_currentPosition.y * UnitsToPixels() - m_dragStartPosY);
    return way > (isOnButton ? kSlip * 2 * CameraS::m_mainCamera->m_size : kDragThreshold);
}

void BackgroundScrollerRight::DoTransitionToDrag() {
    TouchAreaS::DisableAllTouchAreas(m_tac);
    m_draggingState = State::DRAG;
    m_backgroundManager->leftChangeDisabled = true;
    SoundManager::PlaySound(m_slidingLoop);
    SoundS::SetSoundParameter(m_slidingLoop, "RaidPortal", m_campSlideIndex == Camps::RAIDS ? 1 : 0);
}

/// A finger throws as fast as it is when it lifts, also when all of its way came with the first picture. It
/// takes longer to let go of a button, so with a mouse the fastest of the last steps counts, unless it was
/// taken back.
bool BackgroundScrollerRight::IsFlick(float share) {
    constexpr float kFlick = 0.36f;
    m_currentYSpeed = 0;
    for (const float step : m_lastSteps)
        m_currentYSpeed = step != 0 ? step : m_currentYSpeed / 2;
    if (m_fingerId == Engine::Window::kMouse) {
        const float fastest = std::ranges::max(m_lastSteps, {}, [](float step) { return std::abs(step); });
        m_currentYSpeed = fastest * m_currentYSpeed < 0 ? 0 : fastest;
    }
    return std::abs(m_currentYSpeed) > share * Scaled(kFlick * UIManager::ScreenAspectRatio());
}

void BackgroundScrollerRight::DragEnded() {
    // A mouse or a touchpad goes a shorter way than a finger on the screen.
    constexpr float kShareOfMouse = 0.45f;
    m_draggingState = State::TRANSITION_TO_RELEASE;
    if (!IsFlick(m_fingerId == Engine::Window::kMouse ? kShareOfMouse : 1))
        return Send(EVENT_THROW_FELL_BACK);
    const auto* lobby = Lobby::Current();
    if (lobby && lobby->m_currentLevel && lobby->m_currentLevel->m_isValidArmy)
        m_draggingState = State::TRANSITION_TO_ROLL;
    else
        Send(EVENT_TRIED_TO_ROLL_INVALID_ARMY);
}

// --- Springing home

/// Answers whether it has come to rest. Else it is for the caller to move it.
bool BackgroundScrollerRight::PullHome(const Spring& spring) {
    const float pull = std::min(Scaled(SlideYPos() * spring.strength), spring.maxPull);
    m_currentYSpeed =
        std::clamp((1 - spring.damping) * (m_currentYSpeed - pull), -spring.maxSpeed, spring.maxSpeed);
    if (std::abs(m_currentYSpeed) >= Scaled(kStill) || std::abs(SlideYPos()) >= Scaled(kHome)) return false;
    m_currentYSpeed = 0;
    SetSlideYPos(0);
    return true;
}

BackgroundScrollerRight::Spring BackgroundScrollerRight::HomeSpring() const {
    const bool isGentle = m_side == Side::LEFT || m_isMovedByMenu;
    return isGentle ? Spring{0.4f, 0.3f, 6, 8} : Spring{0.45f, 0.75f, 16, 28};
}

void BackgroundScrollerRight::StartRelease() {
    m_draggingState = State::RELEASE;
    m_currentYSpeed = m_dragY * Scaled(kReleaseSpeed);
    m_dragY = 0;
}

void BackgroundScrollerRight::DoRelease() {
    const Spring home = HomeSpring();
    if (PullHome({0.4f, 0.3f, home.maxPull, home.maxSpeed})) {
        m_draggingState = State::TRANSITION_TO_IDLE;
        return;
    }
    SetSlideYPos(SlideYPos() + m_currentYSpeed);
    SetSoundSpeed();
}

void BackgroundScrollerRight::ResetDragState() {
    m_draggingState = State::TRANSITION_TO_ROLL_HOME;
    if (m_side == Side::RIGHT) m_ySlideIndex = m_campSlideIndex;
}

void BackgroundScrollerRight::DoTransitionToRollHome() {
    ShowSlides(Visibility::SHOWN, Visibility::HIDDEN);
    const bool comesFromBattle = m_side == Side::RIGHT && m_backgroundManager->SetBattleGroundToBottom();
    if (m_side == Side::RIGHT) {
        if (m_campSlideIndex == Camps::SAGA)
            Send(EVENT_CHANGE_RIGHT_SAGA_SLIDE, SlideDataManager::SAGA_MAP_SLIDE_NAME);
        else
            Send(EVENT_CHANGE_RIGHT_SLIDE, SlideDataManager::CAMP_SLIDE_NAME);
    }
    if (!comesFromBattle) {
        m_draggingState = State::TRANSITION_TO_IDLE;
        return;
    }
    m_draggingState = State::ROLL_HOME;
    SetSlideYPos(m_backgroundManager->m_cutHeight * static_cast<float>(kTabs - 1 - m_ySlideIndex));
    Send(EVENT_ROLL_TO_HOME_STARTED);
    if (GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::spinIntroduction))
        PlayAtCamera("/MenuAppear");
}

void BackgroundScrollerRight::DoRollHome() {
    if (PullHome(HomeSpring())) {
        m_draggingState = State::TRANSITION_TO_IDLE;
        Send(EVENT_ROLL_TO_HOME_FINISHED);
    } else {
        SetSlideYPos(SlideYPos() + m_currentYSpeed);
    }
}

bool BackgroundScrollerRight::MoveToCamp(int index) {
    constexpr float kSpeed = 100;
    if (m_ySlideIndex == index) return false;
    m_deltaIndexOfPreviousSlideChange = index - m_ySlideIndex;
    m_isMovedByMenu = true;
    Send(EVENT_RIGHT_SLIDE_MOVING_SLIDE_DRAW_ORDERS);
    m_draggingState = State::TRANSITION_TO_RELEASE;
    m_currentYSpeed = index != Camps::SAGA && m_ySlideIndex < index ? -kSpeed : kSpeed;
    m_ySlideIndex = m_campSlideIndex = index;
    if (index == Camps::SAGA)
        Send(EVENT_CHANGE_RIGHT_SAGA_SLIDE, SlideDataManager::SAGA_MAP_SLIDE_NAME);
    else if (index == Camps::PVP)
        Send(EVENT_CHANGE_RIGHT_SLIDE, SlideDataManager::CAMP_SLIDE_NAME);
    PlayAtCamera("/SlideTransition");
    return true;
}

// --- Rolling

void BackgroundScrollerRight::DoTransitionToRoll() {
    StartRolling({.startsBattle = true});
}

void BackgroundScrollerRight::PlaySliding(float speed, float gear) {
    if (!m_slidingLoop->isPlaying) SoundManager::PlaySound(m_slidingLoop);
    SoundS::SetSoundParameter(m_slidingLoop, "Speed", speed);
    SoundS::SetSoundParameter(m_slidingLoop, "MuteGear", gear);
}

void BackgroundScrollerRight::StartRolling(const Roll& roll) {
    m_ySlideIndex = 0;
    m_landingSound = kLandingSound;
    RenderTextureManager::SwitchRenderTextureToMainCamera();
    TouchAreaS::EnableAllTouchAreas();
    m_draggingState = State::ROLL;
    if (roll.isAutomatic) m_currentYSpeed = Scaled(kAutomaticSpeed);
    PlaySliding(1.2f, roll.muteGearSound ? 1 : 0);
    SoundManager::FadeOutMusic();
    SoundManager::FadeOutAmbientNoise();
    ShowSlides(Visibility::SHOWN, Visibility::SHOWN);
    if (roll.startsBattle) Send(EVENT_SCROLL_STARTED, roll.isAutomatic);
    if (!roll.resetsLeftStrip) return;
    Send(EVENT_BATTLE_DRAW_ORDERS);
    Send(EVENT_RIGHT_SCROLL_STARTED);
}

void BackgroundScrollerRight::DoRoll() {
    const float direction = m_currentYSpeed > 0 ? 1.0f : -1.0f;
    if (std::abs(m_currentYSpeed) < Scaled(kMaxSpeed)) m_currentYSpeed += direction * Scaled(kAcceleration);
    m_currentYSpeed = std::clamp(m_currentYSpeed, -Scaled(kMaxSpeed), Scaled(kMaxSpeed));
    MoveAround(direction, false);
}

/// Answers whether it has gone past an end. There it goes on from the other one; on the last run it lands.
bool BackgroundScrollerRight::MoveAround(float direction, bool isLastRun) {
    const Range range = GetRange();
    float place = AbsSlideYPos() + m_currentYSpeed;
    const bool isPastEnd = -place < range.min || -place > range.max;
    if (isPastEnd) {
        if (isLastRun)
            place = direction > 0 ? std::abs(-place - range.min) - range.max
                                  : -std::abs(-place - range.max) - range.min;
        else
            place +=
                direction > 0 ? -(range.max - range.maxLoop) : std::abs(range.min) - std::abs(range.minLoop);
    }
    SetSlideYPos(place - SlideYOffset());
    return isPastEnd;
}

// --- Landing

void BackgroundScrollerRight::Stop(const Any& slide, const char* changeEvent) {
    // A strip that stands still is there already, and whoever waits for it has to hear so.
    if (IsMoving())
        m_draggingState = State::TRANSITION_TO_STOP;
    else
        m_draggingState = State::TRANSITION_TO_BATTLE;
    Send(changeEvent, slide);
    if (m_draggingState == State::TRANSITION_TO_BATTLE && m_side == Side::RIGHT) Landed();
}

void BackgroundScrollerRight::Landed() {
    Send(EVENT_LANDING_JUMP_RIGHT, kLandingJump);
    PlayAtCamera(m_landingSound);
}

constexpr float kLandingDamping = 0.55f, kLandingStrength = 0.55f, kAnyPull = 10000;

void BackgroundScrollerRight::DoTriggerLandingJump() {
    constexpr float kPreparationTime = 0.3f;
    PullHome({kLandingDamping, kLandingStrength, kAnyPull, HomeSpring().maxSpeed});
    const bool isThere =
        m_currentYSpeed == 0 || SlideYPos() / (0.5f * m_currentYSpeed) <= Scaled(kPreparationTime);
    if (!isThere) {
        SetSlideYPos(SlideYPos() + m_currentYSpeed);
        return;
    }
    m_draggingState = State::STOP;
    SoundS::StopSound(m_slidingLoop);
    Landed();
}

void BackgroundScrollerRight::DoStop() {
    if (PullHome({kLandingDamping, kLandingStrength, kAnyPull, kAnyPull}))
        m_draggingState = State::TRANSITION_TO_BATTLE;
    else
        SetSlideYPos(SlideYPos() + m_currentYSpeed);
}

// --- Dust and sound

void BackgroundScrollerRight::SetSoundSpeed() const {
    SoundS::SetSoundParameter(m_slidingLoop, "Speed", std::abs(m_currentYSpeed / 5));
}

void BackgroundScrollerRight::CreateDust() {
    constexpr int kOverField = 200;
    TransformC* c = TransformS::AddComponent(m_entity, Vector3(0), {0, 0, -90});
    const PrefabC* dust = PrefabS::AddComponent(
        c, Vector3(0), ResourceManager::GetObjectTemplate(BM_RESOURCE::EffectSlidePuff_Template));
    for (auto* system : dust->p_object->FindAll<Engine::ParticleSystem>()) {
        system->m_sortingOrder += kOverField;
        m_dust.push_back(system);
    }
    if (!m_dust.empty()) m_dust.front()->Stop();
}

void BackgroundScrollerRight::PlayDust() const {
    constexpr float kForce = 50, kMaxForce = 100, kLeast = 0.8f, kMinMovement = 0.005f;
    if (m_dust.empty()) return;
    const float force =
        std::clamp(static_cast<float>(RoundHalfEven(m_currentYSpeed * kForce)), -kMaxForce, kMaxForce);
    Engine::ParticleSystem& main = *m_dust.front();
    main.m_force[0] = -force;
    for (size_t i = 1; i < m_dust.size(); ++i)
        m_dust[i]->m_force[0] = {std::min(-force, kLeast * -force), std::max(-force, kLeast * -force)};
    const bool moves = std::abs(m_currentYSpeed) > Scaled(kMinMovement);
    if (moves && !main.IsPlaying()) main.Play();
    if (!moves && main.IsPlaying()) main.Stop();
}

// --- The left strip

void BackgroundScrollerLeft::Construct(BackgroundManager* manager) {
    m_side = Side::LEFT;
    m_slideTC = manager->m_leftSlideTC;
    BackgroundScrollerRight::Construct(manager);
    m_ySlideIndex = manager->VisualArmySlotIndex();
}

void BackgroundScrollerLeft::Subscribe(Entity* entity) {
    BackgroundScrollerRight::Subscribe(entity);
    EventS::SubscribeToEvent(entity, EVENT_SOURCE, EVENT_RIGHT_SCROLL_STARTED, {this, [this] {
                                                                                    SetSlideYPos(0);
                                                                                    m_currentYSpeed = 0;
                                                                                    ResetToIdleState();
                                                                                }});
}

BackgroundScrollerRight::Range BackgroundScrollerLeft::GetRange() const {
    const BackgroundManager& strips = *m_backgroundManager;
    return {strips.m_leftMaxY, -strips.m_leftMaxY, strips.m_leftLoopY, -strips.m_leftLoopY};
}

/// The first and the last army give way less and less.
float BackgroundScrollerLeft::DraggingFactor() const {
    constexpr float kFarthest = 40 / 1.15f;
    const bool isBeyondEnd = (m_ySlideIndex >= 1 && m_dragY > 0) || (m_ySlideIndex <= -1 && m_dragY < 0);
    return isBeyondEnd ? 1 - std::min(std::abs(m_dragY) / Scaled(kFarthest), 1.0f) : 1;
}

void BackgroundScrollerLeft::TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                          const TouchList& touches) {
    if (!m_backgroundManager->leftChangeDisabled)
        return BackgroundScrollerRight::TouchHandler(area, phase, isSecondary, touches);
    ResetState();
    TouchAreaS::CancelTouch(touches.front());
}

void BackgroundScrollerLeft::DoTransitionToDrag() {
    Send(EVENT_RESET_SCROLLER_STATE, Side::RIGHT);
    TouchAreaS::DisableAllTouchAreas(m_tac);
    m_draggingState = State::DRAG;
    PlaySliding(0);
    Send(EVENT_BATTLE_DRAW_ORDERS);
    Send(EVENT_LEFT_SIDE_SCROLLING_STARTED);
}

void BackgroundScrollerLeft::DragEnded() {
    m_draggingState = State::TRANSITION_TO_RELEASE;
    if (!IsFlick(0.5f)) return;
    const int step = m_currentYSpeed > 0 ? 1 : -1;
    const bool can =
        step > 0 ? m_backgroundManager->CanRollUpLeftSlide() : m_backgroundManager->CanRollDownLeftSlide();
    if (!can) return;
    const int army = m_backgroundManager->CurrentArmyIndex() + step;
    m_ySlideIndex = army - 1;
    Send(EVENT_CHANGE_PRESET, army);
}

/// The army rides along until it hears of the end.
void BackgroundScrollerLeft::ResetState() {
    if (!IsIdle()) DoTransitionToIdle();
}

void BackgroundScrollerLeft::DoTransitionToIdle() {
    BackgroundScrollerRight::ResetState();
    m_currentYSpeed = 0;
    SetSlideYPos(0);
    ShowSlides(Visibility::SHOWN, Visibility::HIDDEN);
    Send(EVENT_BATTLE_DRAW_ORDERS);
    Send(EVENT_LEFT_SLIDE_SCROLLING_ENDED);
}

void BackgroundScrollerLeft::StartRolling(const Roll& roll) {
    TouchAreaS::EnableAllTouchAreas();
    m_draggingState = State::ROLL;
    if (roll.isAutomatic) m_currentYSpeed = Scaled(kAutomaticSpeed);
    PlaySliding(1.2f, roll.muteGearSound ? 1 : 0);
    ShowSlides(Visibility::SHOWN, Visibility::SHOWN);
    Send(EVENT_BATTLE_DRAW_ORDERS);
}

void BackgroundScrollerLeft::Landed() {
    Send(EVENT_LANDING_JUMP_LEFT, kLandingJump);
    PlayAtCamera(kLandingSound);
}

}  // namespace Brindlemark
