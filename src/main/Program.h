#pragma once

#include "engine/Application.h"

namespace Brindlemark {

/// Begins with the logos, whose scene brings the game's, and tells the game what happens to its window.
class Program final : public Engine::Application {
  public:
    void OnStart() override;
    void OnFocusChanged(bool focused) override;
    void OnPauseChanged(bool paused) override;
    void OnQuit() override;
};

}  // namespace Brindlemark
