#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Engine {
class Material;
}

namespace Brindlemark {

struct BonusBarLook {
    UIColor bonusTop = "4c0d49", bonusBottom = "9F1799", bonusEdge = "16051580";
    /// By how much the ground is larger, in heights of the bar.
    float border = 0;
};

/// Rank points on their way through a step, with the bonus points that stand above them in a colour of their
/// own. A light follows points that rise.
class UICProgressBarWithBonus final : public UICanvas {
  public:
    TYPE_NAME(UICProgressBarWithBonus)
    /// How far each reaches, in lengths of the bar. More than 1 fills it.
    struct Progress {
        float points = 0;
        /// To where they are about to go.
        float target = 0;
        /// With the points.
        float bonus = 0;
        bool operator==(const Progress&) const = default;
    };
    /// The part of its way to the points that the light goes in each frame.
    void Construct(UIComponent* parent, const Progress& progress, const BonusBarLook& look = {},
                   float trailSpeed = 0.1f);

    void SetProgress(const Progress& progress);
    const Progress& Shown() const { return m_progress; }
    /// Grey from now on: there is nothing more to win, or not yet.
    void Seal();
    /// All of it lights up once.
    void Flash(float seconds);
    void Step() override;

  private:
    void Draw(UIComponent* c);
    void Set(std::initializer_list<std::pair<const char*, float>> values);
    void MoveTrail();

    Progress m_progress;
    float m_border = 0, m_trailSpeed = 0;
    /// Where the light ends; none once the bar has flashed.
    std::optional<float> m_trail;
    Handle<TweenC> m_flash;
    Link<Engine::Material> m_material{Self()};
};

/// The wooden frame around the steps of a season. They stand in what it answers.
UICanvas* AddSeasonFrame(UIComponent* parent);

}  // namespace Brindlemark
