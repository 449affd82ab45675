#pragma once

#include "engine/Renderer.h"

namespace Brindlemark {

/// What a breeze moves in a camp: flags wave and fires flicker, over those that its picture shows standing
/// still.
class Breeze final : public Engine::Component {
  public:
    COMPONENT(Breeze)
    /// For the player's camp at that rank. They hang on the camp's picture.
    static std::vector<Engine::Renderer*> AddTo(const Engine::SpriteRenderer& camp, int rank);

  private:
    void OnUpdate() override;
    void Shape();

    bool m_isFlag = false;
    Rect m_box;           ///< at rest
    float m_seconds = 0;  ///< within a round: camps are there for days
};

}  // namespace Brindlemark
