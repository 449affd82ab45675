#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// The badge of a rank or a league. All keep their proportions, whatever their pictures' sizes are.
class UICShield : public Corbeline::UICBundledFittedTexture {
  public:
    /// For texts that callers put on it.
    Handle<UICanvas> m_rankTextCanvas, m_bigRankTextCanvas;

  protected:
    /// Answers how high the picture is, compared with that of the reference.
    float ShowPicture(UIComponent* parent, const std::string& picture, const std::string& reference);
    void AddTextPlaces(const UIPlace& small, const UIPlace& big);
};

/// Beyond the last rank it says that there will be more.
class UICRankShieldIcon final : public UICShield {
  public:
    TYPE_NAME(UICRankShieldIcon)
    void Construct(UIComponent* parent, int rank);
};

class UICLeagueShieldIcon final : public UICShield {
  public:
    TYPE_NAME(UICLeagueShieldIcon)
    void Construct(UIComponent* parent, int leagueNumber);
};

/// The crest of one of the saga's regions, with its number.
class UICSagaCrestIcon final : public UICShield {
  public:
    TYPE_NAME(UICSagaCrestIcon)
    void Construct(UIComponent* parent, int region);
};

}  // namespace Brindlemark
