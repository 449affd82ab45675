#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Object.h"

class BasicComponent;
class IScene;
class SceneManager;
class State;
class StateMachine;

/// Through which the root object and the framework reach the game.
class IGame : public Object {
  public:
    virtual void Initialize(IScene* scene) = 0;
    virtual void Update() = 0;
    virtual void LateUpdate() = 0;
    virtual void OnApplicationPause(bool pauseStatus) = 0;
    virtual void OnApplicationFocus(bool focusStatus) = 0;
    /// Units, physics and game logic stand still behind a full screen, and go on.
    virtual void PauseAll() = 0;
    virtual void ResumeAll() = 0;
    /// Makes the physics' world anew, once the one before it was freed.
    virtual void InitPhysics() {}

    /// The innermost screen; none when nothing runs.
    virtual State* GetCurrentState() { return nullptr; }

    /// Takes back a component of a kind that the framework doesn't know.
    virtual void RemoveComponent(BasicComponent* component) = 0;
    /// The running state that is of that class or derived from it, at the top of a machine; or none.
    template <class T>
    T* GetActiveStateOfType() {
        return static_cast<T*>(
            FindActiveState([](State* state) -> void* { return dynamic_cast<T*>(state); }));
    }

    virtual void CreateConfig() = 0;
    /// Logs the player in anew; with `restart` all of the start-up runs again.
    virtual void Login(bool restart) = 0;

    /// Set whenever the game goes to the background or comes back; who has seen it clears it.
    static inline bool isApplicationPaused = false;

    std::string m_projectCode = "Corbeline";
    Ref<IScene> m_currentScene;
    Ref<SceneManager> m_sceneManager;
    Ref<StateMachine> m_stateMachine;

  protected:
    /// The first result that is not none, over the states that run now.
    virtual void* FindActiveState(void* (*match)(State*)) = 0;
};

/// The game's clock, which every system reads, and the game that runs. Game time goes in fixed steps of 1/60
/// s, one per rendered frame; the time scale slows the game down, but not timers and tweens.
class Main {
  public:
    static inline double m_EPOCHSeconds = 0;
    /// Scaled game time since the start, and since the last ResetTemporaryTime().
    static inline double m_gameTimeSinceAppStarted = 0;
    static inline float m_resettingGameTime = 0;
    static inline double m_gameplayTimeSinceAppStart = 0;
    /// Scaled length of this tick.
    static inline float m_gameDeltaTime = 0;
    static inline int m_gameTicks = 0;
    /// Trails the tick count by six.
    static inline float m_realtimeRenderTick = -6;
    static inline int m_logicFPS = 60;
    static constexpr float m_dt = 0.016666668f;
    static constexpr double m_dtD = 1.0 / 60;
    static inline int m_renderFPS = 60;
    static inline int m_ticksPerFrame = 1;
    static inline float m_timeScale = 1;
    static inline double m_timeScaleD = 1;

    static inline Ref<IGame> m_currentGame;

    /// Also scales the engine's time.
    static void SetTimeScale(float scale);
    /// The unscaled length of this tick.
    static float GetDeltaTime();
    static void ResetTemporaryTime();
    /// 30 frames per second when on; the game still makes one step per frame.
    static void SetPerfMode(bool on);

    /// Such devices get smaller pictures and simpler effects.
    static bool IsLowEndDevice();
    /// Whether an Android package of exactly that name is installed.
    static bool CheckPackageAppIsPresent(const std::string& package);

    /// One tick of the clock.
    static void AdvanceClock();
    static void SetEPOCHTime();
    /// The clock as it stands at the program's start, for tests.
    static void ResetClock();

  private:
    static inline double s_temporaryTimeStart = 0;
};
