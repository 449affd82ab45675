#pragma once

#include <string>
#include <utility>

#include "engine/Application.h"

namespace Brindlemark {

/// Begins with the logos, whose scene brings the game's, and tells the game what happens to its window.
class Program final : public Engine::Application {
  public:
    /// Another scene stands on its own, without the game.
    explicit Program(std::string scene = "") : m_scene(std::move(scene)) {}
    void OnStart() override;
    void OnFocusChanged(bool focused) override;
    void OnPauseChanged(bool paused) override;
    void OnHidden() override;
    void OnQuit() override;

  private:
    const std::string m_scene;
};

}  // namespace Brindlemark
