#pragma once

/// Runs the framework's systems without a game, for tests and for scenes that stand on their own.
class FrameworkLoop {
  public:
    virtual ~FrameworkLoop() = default;
    void StartSystems();
    void StopSystems();
    /// One tick, in the order of the game's own frame.
    void StepSystems();

    /// The systems of what entities consist of, without requests, which may outlive them.
    static void StartComponents();
    static void StopComponents();

  protected:
    /// Where the state machines run.
    virtual void DuringStates() {}
    /// Where what the layers above do last in a tick is done.
    virtual void AfterSystems() {}
};
