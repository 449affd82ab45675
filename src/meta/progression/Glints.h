#pragma once

#include <optional>

#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark::Glints {

// The lights that pass over what can be claimed, and over what has just been won.

inline FlashSettings Claimable(float direction) {
    return {.color = "#FFC01C",
            .tintAmount = 0.3f,
            .brightness = 3.1f,
            .glowiness = 2.31f,
            .direction = direction,
            .biasColor = "#EEB611",
            .biasAmount = 8.4f,
            .biasSteepness = 4.6f,
            .length = 4,
            .duration = 4,
            .start = -2,
            .end = 4,
            .edgeSteepness = 20,
            .repeat = true};
}
inline FlashSettings ClaimableInLeague() {
    FlashSettings glint = Claimable(-75);
    glint.tintAmount = 0.4f;
    glint.glowiness = 1.45f;
    glint.biasColor = "#FFEC00";
    glint.biasAmount = 3.1f;
    return glint;
}
inline FlashSettings RewardPlate() {
    return {.color = "#FFE364",
            .tintAmount = 0.6f,
            .brightness = 5.5f,
            .glowiness = 1.96f,
            .direction = -70,
            .biasColor = "#FFAD28",
            .biasAmount = 10.5f,
            .biasSteepness = 7.3f,
            .length = 4,
            .duration = 4,
            .start = -1,
            .end = 4,
            .edgeSteepness = 6,
            .repeat = true};
}
/// Over a card that has turned round.
inline FlashSettings Revealed(UIColor biasColor) {
    return {.color = "#FFF6D0",
            .tintAmount = 0.3f,
            .brightness = 12,
            .glowiness = 1,
            .direction = -15,
            .biasColor = biasColor,
            .biasAmount = 15,
            .biasSteepness = 5,
            .length = 4,
            .duration = 12.25f,
            .delay = 1,
            .start = -1.5f,
            .end = 24,
            .edgeSteepness = 20};
}
/// Over the badge of a new rank.
inline FlashSettings NewBadge(UIColor biasColor) {
    return {.color = "#FFF5CB",
            .tintAmount = 0.9f,
            .brightness = 1.5f,
            .glowiness = 0.5f,
            .direction = -70,
            .biasColor = biasColor,
            .biasAmount = 3,
            .biasSteepness = 3.5f,
            .length = 5,
            .duration = 9,
            .start = -4,
            .end = 10,
            .edgeSteepness = 20,
            .repeat = true};
}
/// Over the lobby's badge while something waits behind it.
inline FlashSettings GoldenBadge() {
    return {.color = "#FFD93B",
            .tintAmount = 0.2f,
            .brightness = 3.1f,
            .glowiness = 2.05f,
            .direction = -70,
            .biasColor = "#FF9E00",
            .biasAmount = 18.7f,
            .biasSteepness = 1.1f,
            .length = 2,
            .duration = 2,
            .start = -2,
            .end = 2,
            .edgeSteepness = 10,
            .repeat = true};
}
/// A unit has risen: over its picture, its badge, and the ground of one that has come far.
inline FlashSettings RisenUnit() {
    return {.color = "FFD828",
            .tintAmount = 0.15f,
            .brightness = 2.75f,
            .glowiness = 2.75f,
            .direction = -15,
            .biasColor = "ADADAD",
            .biasAmount = 7,
            .biasSteepness = 0.6f,
            .length = 1,
            .duration = 0.8f,
            .end = 3,
            .edgeSteepness = 10};
}
inline FlashSettings RisenBadge() {
    FlashSettings glint = RisenUnit();
    glint.color = "FFDD34";
    glint.tintAmount = 0.8f;
    glint.brightness = 1.4f;
    glint.glowiness = 1.3f;
    glint.biasAmount = 2;
    glint.biasSteepness = 4.5f;
    return glint;
}
inline FlashSettings RisenGround() {
    return {.color = "FFCD3D",
            .tintAmount = 0.1f,
            .brightness = 8,
            .glowiness = 2,
            .direction = -15,
            .biasColor = "a4B078",
            .biasAmount = 13,
            .biasSteepness = 1,
            .length = 0.7f,
            .duration = 1,
            .end = 3,
            .edgeSteepness = 20};
}

/// Its light passes the middle so many seconds from now, if that is given.
inline UICDirectionalFlashEffect* Add(UIComponent* beside, UISpriteBase* sprite, const FlashSettings& glint,
                                      std::optional<float> passesAfter = {}) {
    auto* effect = New<UICDirectionalFlashEffect>(beside, sprite);
    effect->SetupEffect(glint);
    if (passesAfter) effect->AdjustDelayForWaveTopToReachMidpointAtGivenDelay(*passesAfter);
    effect->StartEffect();
    return effect;
}

}  // namespace Brindlemark::Glints
