#pragma once

#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

class TransformC;

namespace Brindlemark {

/// Lets something of the interface ride on a slide that scrolls behind it. Followers form a tree, so that
/// what stands on a thing moves along with it. The screen gives the slide's way to the root in each frame:
///
///     auto* root = New<ScrollFollower>(nullptr, m_TC);
///     New<ScrollFollowerPhysics>(root, chest->m_TC);
///     ...
///     root->CalculateValues(pixelsUp);
///     root->UpdatePosition();
///
/// The tree lives until its root is destroyed. Transforms that go earlier are left out.
class ScrollFollower : public Object {
  public:
    TYPE_NAME(ScrollFollower)
    void Construct(ScrollFollower* parent, TransformC* tc);
    /// With all followers below it. Their transforms stay where they are.
    void Destroy();

    /// To be called after something else has moved the transform or one above it: the slide is at rest now.
    virtual void ReCalculateBasePos();
    /// Works out where all of them go ...
    void CalculateValues(float uiDeltaY);
    /// ... and puts them there.
    void UpdatePosition();

    /// What is false stays as it is.
    void Disable(bool itself, bool children);
    void EnableAll() { m_disabled = m_childrenDisabled = false; }

  protected:
    virtual void CalcValue(float uiDeltaY);
    virtual void SetPos();

    Handle<TransformC> m_tc;
    /// Its height in the world while the slide is at rest.
    float m_baseYPos = 0;
    Vector3 m_newPos{0};

  private:
    bool m_disabled = false, m_childrenDisabled = false;
    Ref<ScrollFollower> m_parent;
    std::vector<Ref<ScrollFollower>> m_children;
};

/// A value that runs after another one with limited speed and acceleration.
struct PhysicValueChanger {
    float m_maxSpeed, m_maxNegativeSpeed;
    /// While it wants to rise, and to fall.
    float m_accerelation, m_deAccerelation;
    float m_speed = 0;

    /// The value after that time; without any, the present one.
    float UpdateCurrentValue(float dt, float currentValue, float targetValue);
};

/// One that lies loosely on the slide: it is pushed up and squashed, and falls when the slide sinks away.
class ScrollFollowerPhysics final : public ScrollFollower {
  public:
    TYPE_NAME(ScrollFollowerPhysics)
    void ReCalculateBasePos() override;

  protected:
    void CalcValue(float uiDeltaY) override;
    void SetPos() override;

  private:
    PhysicValueChanger m_yPosition{5000, 6250, 8000, 15000}, m_scale{10, 5, 20, 10};
    float m_newScale = 1;
    bool m_firstTime = true;
};

}  // namespace Brindlemark
