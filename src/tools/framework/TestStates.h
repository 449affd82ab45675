#pragma once

#include "common/State.h"

class TouchAreaC;
class UIModel;

/// What a test has made goes with it.
class FrameworkTestState : public State {
  public:
    void Exit() override;
};

/// Areas whose colours show which touches they have.
class TouchAreaTestState final : public FrameworkTestState {
  public:
    TYPE_NAME(TouchAreaTestState)
    void Enter() override;
};

/// A panel of the interface, with a row that sets how much the main camera sees.
class UITestState final : public FrameworkTestState {
  public:
    TYPE_NAME(UITestState)
    void Enter() override;
    void Exit() override;

  private:
    Link<UIModel> m_model{Self()};
};

class ServerTestState final : public FrameworkTestState {
  public:
    TYPE_NAME(ServerTestState)
};

/// Makes and removes many sprites.
class MassCreateTestState final : public FrameworkTestState {
  public:
    TYPE_NAME(MassCreateTestState)
    void Execute() override;

  private:
    int ticker = 0;
};

/// Sprites over each other, whose order turns round every second.
class SpriteSortingTestState final : public FrameworkTestState {
  public:
    TYPE_NAME(SpriteSortingTestState)
    void Enter() override;
    void Execute() override;

  private:
    Handle<Entity> m_sprites;
    int ticker = 0, dir = 1, spriteNum = 0;
};

class CameraTestState final : public State {
  public:
    TYPE_NAME(CameraTestState)
};
