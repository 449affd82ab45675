#pragma once

#include <optional>
#include <string_view>

#include "ui/widgets/UICanvas.h"

/// A burst behind a reward, and the light that stays, in the colours of its rarity.
class UICRarityGlow final : public UICanvas {
  public:
    TYPE_NAME(UICRarityGlow)
    /// "Common", "Rare", "Mythic" or "RankUp"; all else is common.
    void Construct(UIComponent* parent, std::string_view rarity, float scale = 1);
    /// Else the rays have the rarity's. Dark colours shine as bright as others.
    void SetRayColor(const Color& color);
    /// Once the component has its place.
    void CreateParticles();

  private:
    void ShowEffect(const char* effect);

    std::string m_burst, m_glow;
    float m_scale = 1;
    std::optional<Color> m_rayColor;
};
