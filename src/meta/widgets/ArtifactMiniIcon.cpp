#include "meta/widgets/ArtifactMiniIcon.h"

#include "common/GameManager.h"
#include "data/Artifacts.h"
#include "data/Definitions.h"
#include "data/PictureValues.h"
#include "framework/Easing.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

namespace {

/// The material turns pictures white by that much.
Color Glow(float strength) {
    return {strength, 0, 0, 1};
}

std::string FrameOf(const Artifacts::ArtifactItemMetaData* artifact) {
    const std::string rarity = artifact ? artifact->rarity : "";
    if (rarity == "bronze") return "artifact_background_common_small";
    if (rarity == "silver") return "artifact_background_rare_small";
    if (rarity == "gold") return "artifact_background_mythic_small";
    return "artifact_background_common_small_empty";
}

}  // namespace

void ArtifactMiniIcon::Construct(UIComponent* parent, const Artifacts::ArtifactInventoryItem& item) {
    const Artifacts::ArtifactItemMetaData* artifact = Definitions::GetArtifactItemMetaData(item.artifactId);
    UICSpriteFitted::Construct(parent, SpriteS::GetFrame(FrameOf(artifact)));
    m_stringID = item.artifactId;

    const OrderedMap<std::string, std::string> values =
        artifact ? artifact->values : OrderedMap<std::string, std::string>();
    const Vector2 offset = Data::UiOffset(values);
    auto* box =
        Add<UICanvas>(this, {.width = 0.65 * ParentWidth, .offset = {-0.025, 0.06, ParentHeight}}, false);
    m_icon = Add<UICSpriteFitted>(box,
                                  {.width = Data::UiWidthMpl(values) * ParentWidth,
                                   .height = 2 * ParentHeight,
                                   .align = {0.5f, 0},
                                   .offset = {offset.x, offset.y, ParentWidth}},
                                  SpriteS::GetFrame(m_stringID + "_icon_small"));
    Add<Corbeline::UICTextbox>(this,
                               {.width = 0.45 * ParentHeight,
                                .height = 1 * OwnWidth,
                                .align = {0.5f, 1},
                                .offset = {0.352, 0.025, ParentHeight},
                                .depth = -3},
                               IntText(item.tier), BMUIConfig::GetDefaultWhiteFontDataWithOutline(),
                               Align::Midline);
    for (UICSpriteFitted* picture : {static_cast<UICSpriteFitted*>(this), m_icon.Get()}) {
        picture->SetColor(Glow(0));
        picture->SetSharedMaterial(GameManager::m_sharedUIAtlasArtifactGlowMaterial);
    }
}

void ArtifactMiniIcon::Step() {
    UICSpriteFitted::Step();
    const auto turn =
        static_cast<float>(std::fmod(Main::m_gameTimeSinceAppStarted, ARTIFACT_FRAME_PULSE_FREQUENCY) /
                           ARTIFACT_FRAME_PULSE_FREQUENCY);
    SetColor(Glow(m_artifactFrameActive ? std::abs(2 * turn - 1) * ARTIFACT_FRAME_PULSE_STRENGTH : 0));

    m_pulseAnimationState = std::max(m_pulseAnimationState - Main::m_gameDeltaTime, 0.0f);
    const float passed = ACTIVATION_PULSE_LENGTH - m_pulseAnimationState;
    const auto fading = [passed](float duration) {
        return Easing::easeOutQuad(1 - std::min(passed / duration, 1.0f), 0, 1, 1);
    };
    m_icon->SetColor(Glow(fading(ACTIVATION_PULSE_LENGTH)));
    const float size =
        1 + ACTIVATION_PULSE_SIZE_ANIMATION_SCALE_ADDITION * fading(ACTIVATION_PULSE_SIZE_ANIMATION_LENGTH);
    TransformS::SetScale(m_icon->m_TC, {size, size, 1});
}

}  // namespace Brindlemark
