#pragma once

#include "base/Any.h"
#include "framework/TouchAreaS.h"
#include "meta/field/BackgroundManager.h"
#include "meta/player/ModeLocks.h"

class SoundC;

namespace Engine {
class ParticleSystem;
}

namespace Brindlemark {

/// Moves the right strip of battlefields with the player's finger. A flick sets it rolling, which begins a
/// battle; it rolls until the battle has an opponent, whose field it lands on. After the battle it rolls home
/// to the camp.
class BackgroundScrollerRight : public Object {
  public:
    TYPE_NAME(BackgroundScrollerRight)
    enum class DraggingState {
        TRANSITION_TO_ROLL_HOME,
        ROLL_HOME,
        TRANSITION_TO_IDLE,
        IDLE,
        TRANSITION_TO_GRAB,
        GRAB,
        TRANSITION_TO_DRAG,
        DRAG,
        TRANSITION_TO_ROLL,
        ROLL,
        TRANSITION_TO_STOP,
        LAST_RUN_BEFORE_STOP,
        TRIGGER_LANDING_JUMP,
        STOP,
        TRANSITION_TO_RELEASE,
        RELEASE,
        TRANSITION_TO_BATTLE,
        BATTLE,
    };
    using Side = SlideVisibilityData::SlideSide;

    // --- Events, all with this source.
    static constexpr const char* EVENT_SOURCE = "BACKGROUND_SCROLLER";
    // Told by the scrollers. The first one says whether nobody flicked.
    static constexpr const char *EVENT_SCROLL_STARTED = "EVENT_SCROLL_STARTED",
                                *EVENT_RIGHT_SCROLL_STARTED = "EVENT_RIGHT_SCROLL_STARTED",
                                *EVENT_ROLL_TO_HOME_STARTED = "EVENT_ROLL_TO_HOME_STARTED",
                                *EVENT_ROLL_TO_HOME_FINISHED = "EVENT_ROLL_TO_HOME_FINISHED",
                                *EVENT_LANDING_JUMP_LEFT = "EVENT_LANDING_JUMP_LEFT",
                                *EVENT_LANDING_JUMP_RIGHT = "EVENT_LANDING_JUMP_RIGHT",
                                *EVENT_THROW_FELL_BACK = "EVENT_THROW_FELL_BACK",  // it was too slow
                                    *EVENT_TAPPED = "EVENT_TAPPED",
                                *EVENT_TRIED_TO_ROLL_INVALID_ARMY = "EVENT_TRIED_TO_ROLL_INVALID_ARMY",
                                *EVENT_LEFT_SIDE_SCROLLING_STARTED = "EVENT_LEFT_SIDE_SCROLLING_STARTED",
                                *EVENT_LEFT_SLIDE_SCROLLING_ENDED = "EVENT_LEFT_SLIDE_SCROLLING_ENDED",
                                *EVENT_CHANGE_PRESET = "EVENT_CHANGE_PRESET";
    // Asked of the scrollers, with a side or the name of the field to land on.
    static constexpr const char *EVENT_RESET_SCROLLER_STATE = "EVENT_RESET_SCROLLER_STATE",
                                *EVENT_DISABLE_SCROLLER = "EVENT_DISABLE_SCROLLER",
                                *EVENT_ENABLE_SCROLLER = "EVENT_ENABLE_SCROLLER",
                                *EVENT_PREPARE_PLAYER_SLIDE_BG = "EVENT_PREPARE_PLAYER_SLIDE_BG",
                                *EVENT_PREPARE_OPPONENT_SLIDE_BG = "EVENT_PREPARE_OPPONENT_SLIDE_BG";
    // Asked of the strips.
    static constexpr const char *EVENT_CHANGE_SLIDES_VISIBILITY = "EVENT_CHANGE_SLIDES_VISIBILITY",
                                *EVENT_CHANGE_LEFT_SLIDE = "EVENT_CHANGE_LEFT_SLIDE",
                                *EVENT_CHANGE_RIGHT_SLIDE = "EVENT_CHANGE_RIGHT_SLIDE",
                                *EVENT_CHANGE_RIGHT_SAGA_SLIDE = "EVENT_CHANGE_RIGHT_SAGA_SLIDE",
                                *EVENT_PAUSE_EFFECTS = "EVENT_PAUSE_EFFECTS",
                                *EVENT_BATTLE_DRAW_ORDERS = "EVENT_BATTLE_DRAW_ORDERS",
                                *EVENT_RIGHT_SLIDE_BATTLE_DRAW_ORDERS =
                                    "EVENT_RIGHT_SLIDE_BATTLE_DRAW_ORDERS",
                                *EVENT_RIGHT_SLIDE_MOVING_SLIDE_DRAW_ORDERS =
                                    "EVENT_RIGHT_SLIDE_MOVING_SLIDE_DRAW_ORDERS";

    static constexpr const char* kLandingSound = "/Sliding_Stop";
    /// So far a finger may slip up or down that taps a button over a strip, as a share of the screen's
    /// height.
    static constexpr float kSlip = 0.02f;

    void Construct(BackgroundManager* manager);
    void Destroy();
    /// Once per tick.
    void Update();

    /// How a strip begins to roll.
    struct Roll {
        /// Nobody flicked, so it begins at full speed.
        bool isAutomatic = false;
        bool resetsLeftStrip = true;
        /// Has the lobby begin a battle.
        bool startsBattle = false;
        bool muteGearSound = false;
    };
    virtual void StartRolling(const Roll& roll);
    /// To where the menu last was.
    void ResetDragState();
    void ResetToIdleState() { m_draggingState = DraggingState::TRANSITION_TO_IDLE; }
    /// What the player touches to move the strip. None gives it free.
    void SetTouchArea(TouchAreaC* area);
    bool IsMoving() const { return std::abs(m_currentYSpeed) > 1e-6f; }
    bool IsIdle() const { return m_draggingState == DraggingState::IDLE; }
    /// To one of the camps. Answers whether it wasn't there already.
    bool MoveToCamp(int index);

    /// From where the current panel stands in its place.
    float SlideYPos() const;
    float AbsSlideYPos() const;
    float SlideYOffset() const {
        return m_backgroundManager->m_cutHeight * static_cast<float>(m_ySlideIndex);
    }

    /// The panel that it is at.
    int m_ySlideIndex = 0;
    /// How far the menu last moved it.
    int m_deltaIndexOfPreviousSlideChange = 0;
    float m_currentYSpeed = 0;
    DraggingState m_draggingState = DraggingState::TRANSITION_TO_ROLL_HOME;
    /// For this roll, which may end without a landing.
    const char* m_landingSound = kLandingSound;

  protected:
    /// The limits of the strip, and where it goes on beyond them.
    struct Range {
        float max, min, maxLoop, minLoop;
    };
    virtual Range GetRange() const;
    virtual float DraggingFactor() const { return 1; }
    virtual void DoTransitionToDrag();
    virtual void DragEnded();
    virtual void DoTransitionToRoll();
    virtual void DoTransitionToIdle();
    virtual void Landed();
    virtual void TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                              const TouchList& touches);
    virtual void Subscribe(Entity* entity);

    void SetSlideYPos(float value);
    /// Distances and speeds are those of the first rank, and grow with the view.
    float Scaled(float value) const;
    /// Whether the finger threw the strip; then that is how fast it moves. The last tenth of a second counts,
    /// since a hand comes to rest before it lets go of a mouse.
    bool IsFlick(float share = 1);
    void Stop(const Any& slide, const char* changeEvent);
    virtual void ResetState();
    void ShowSlides(SlideVisibilityData::SlideVisibility extra,
                    SlideVisibilityData::SlideVisibility blurred) const;
    static void Send(const char* event, const Any& data = {});
    void PlaySliding(float speed, float gear = 0);

    Side m_side = Side::RIGHT;
    Link<BackgroundManager> m_backgroundManager{Self()};
    Handle<TransformC> m_slideTC;
    Handle<TouchAreaC> m_tac;
    float m_dragY = 0;

  private:
    struct Spring {
        float damping, strength, maxPull, maxSpeed;
    };
    Spring HomeSpring() const;
    bool PullHome(const Spring& spring);
    bool MoveAround(float direction, bool isLastRun);
    void DoTransitionToRollHome();
    void DoRollHome();
    void DoRoll();
    void DoTriggerLandingJump();
    void DoStop();
    void DoRelease();
    void StartRelease();
    void HandleTouch(QLTouch& touch, TouchAreaPhase phase, bool isSecondary);
    bool Drags(const QLTouch& touch) const;
    void RememberStep(float step);
    void CreateDust();
    void PlayDust() const;
    void SetSoundSpeed() const;
    TouchEventDelegate Listener() { return {this, &BackgroundScrollerRight::TouchHandler}; }

    Handle<Entity> m_entity;
    Handle<SoundC> m_slidingLoop;
    std::vector<Handle<Engine::ParticleSystem>> m_dust;
    int m_campSlideIndex = Camps::PVP;
    /// The menu moves it, more gently than a flick.
    bool m_isMovedByMenu = false;
    float m_dragStartPosY = 0;
    /// How far the finger came in each tick of the last tenth of a second.
    std::array<float, 6> m_lastSteps{};
    int m_fingerId = -1;
    int m_ticksWithoutTouch = 0;
};

/// The same for the left strip, where a flick chooses another army.
class BackgroundScrollerLeft final : public BackgroundScrollerRight {
  public:
    TYPE_NAME(BackgroundScrollerLeft)
    void Construct(BackgroundManager* manager);
    void StartRolling(const Roll& roll) override;

  private:
    Range GetRange() const override;
    float DraggingFactor() const override;
    void DoTransitionToDrag() override;
    void DragEnded() override;
    void DoTransitionToRoll() override {}
    void DoTransitionToIdle() override;
    void ResetState() override;
    void Landed() override;
    void TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                      const TouchList& touches) override;
    void Subscribe(Entity* entity) override;
};

}  // namespace Brindlemark
