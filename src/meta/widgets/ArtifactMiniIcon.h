#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

namespace Artifacts {
class ArtifactInventoryItem;
}

/// An artifact on a player's banner. During battles it shows what the artifact does.
class ArtifactMiniIcon final : public Corbeline::UICSpriteFitted {
  public:
    TYPE_NAME(ArtifactMiniIcon)
    void Construct(UIComponent* parent, const Artifacts::ArtifactInventoryItem& item);
    void Step() override;

    /// The artifact does something now.
    void Pulse() { m_pulseAnimationState = ACTIVATION_PULSE_LENGTH; }

    std::string m_stringID;  ///< the artifact's
    /// The artifact goes on doing something: the frame glows.
    bool m_artifactFrameActive = false;

  private:
    static constexpr float ARTIFACT_FRAME_PULSE_FREQUENCY = 1.5f, ARTIFACT_FRAME_PULSE_STRENGTH = 0.6f;
    static constexpr float ACTIVATION_PULSE_LENGTH = 0.8f, ACTIVATION_PULSE_SIZE_ANIMATION_LENGTH = 0.4f,
                           ACTIVATION_PULSE_SIZE_ANIMATION_SCALE_ADDITION = 0.2f;

    Link<UICSpriteFitted> m_icon{Self()};
    float m_pulseAnimationState = 0;  ///< in seconds that are left
};

}  // namespace Brindlemark
