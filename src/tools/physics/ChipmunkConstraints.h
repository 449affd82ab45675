#pragma once

#include <optional>
#include <string_view>

#include "tools/physics/ChipmunkBody.h"

namespace ChipmunkEditor {

/// What a kind of joint lets templates and live changes set, by the names that templates use.
class JointSettings {
  public:
    using SendNumber = void (*)(ucpConstraintId, float);
    using SendPoint = void (*)(ucpConstraintId, Vector2);

    void Number(std::string_view name, float& value, SendNumber send) {
        m_rows.push_back({name, &value, send});
    }
    /// Degrees here, radians in the joint.
    void Degrees(std::string_view name, float& value, SendNumber send) {
        m_rows.push_back({name, &value, send, kDegreesToRadians});
    }
    /// A point that a built joint takes as it stands.
    void Point(std::string_view name, Vector2& value, SendPoint send) {
        m_rows.push_back({.name = name, .point = &value, .sendPoint = send});
    }
    /// A point that goes to a built joint only when it is set by name; without `send` the joint is made anew.
    void Anchor(std::string_view name, Vector2& value, SendPoint send = nullptr) {
        m_rows.push_back({.name = name, .point = &value, .sendPoint = send, .isAnchor = true});
    }

  private:
    friend class ChipmunkConstraint;
    struct Row {
        std::string_view name;
        float* number = nullptr;
        SendNumber sendNumber = nullptr;
        float factor = 1;
        Vector2* point = nullptr;
        SendPoint sendPoint = nullptr;
        bool isAnchor = false;

        void Send(ucpConstraintId joint) const;
    };
    std::vector<Row> m_rows;
};

/// Ties the body that it is on, or on an object below, to another one. Points lie in the coordinates of the
/// joint's own object.
class ChipmunkConstraint : public ChipmunkBase {
  public:
    Handle<ChipmunkConstraintC> m_constraint;
    /// Set by the body that builds the joint.
    Handle<ChipmunkBody> m_bodyA;
    Handle<ChipmunkBody> m_bodyB;

    float m_maxForce = std::numeric_limits<float>::infinity();
    float m_errorBias = 0.0017970074f;
    float m_maxBias = std::numeric_limits<float>::infinity();

    static constexpr Color GizmoColor{0.5f, 1, 0.5f, 1};

    /// Both bodies have to be built, else the joint is left out.
    void CreateChipmunkConstraint();
    void UpdateConstraint();

    /// Sets what templates call by that name; a built joint takes it at once. Answers whether there is such a
    /// setting.
    bool Set(std::string_view name, float value);
    bool Set(std::string_view name, Vector2 value);

    /// The points on both bodies between which a joint reaches, in the world. Those without any have none,
    /// and so has one that isn't built.
    std::vector<Vector2> Outline();

  protected:
    virtual void List(JointSettings& settings) = 0;
    virtual ChipmunkConstraintC* Make() = 0;
    /// A built joint's points, each on its own body.
    virtual std::vector<Vector2> PointsOn(ucpConstraintId joint, bool ofSecondBody) { return {}; }

    ChipmunkBodyC* A() const { return m_bodyA->m_body; }
    ChipmunkBodyC* B() const { return m_bodyB->m_body; }
    /// A transform that stands in the world where the point is.
    TransformC* AnchorAt(Vector2 point) const;
    TransformC* AnchorOnB(Vector2 point) const;
    /// For joints without points.
    TransformC* AnchorHere() const;
    static float Radians(float degrees) { return degrees * kDegreesToRadians; }

  private:
    JointSettings Settings();
    template <class T>
    bool Change(std::string_view name, T value, T* JointSettings::Row::* field);
    void OnDestroyed() override;
    void AfterCopy(const Engine::CopiedParts& parts) override;
    void ReadFields(const Engine::TemplateFields& fields) override;
};

class ChipmunkDampedRotarySpring final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkDampedRotarySpring)
    float m_restAngle = 0, m_stiffness = 0, m_damping = 0;

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
};

class ChipmunkDampedSpring final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkDampedSpring)
    Vector2 m_anchr1{0, 0.5f}, m_anchr2{0, 1};
    float m_restLength = 0, m_stiffness = 10, m_damping = 0;

    /// 0 until it is built.
    float GetCurrentLength();

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
    std::vector<Vector2> PointsOn(ucpConstraintId joint, bool ofSecondBody) override;
};

class ChipmunkGearJoint final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkGearJoint)
    float m_phase = 0;  ///< radians
    float m_ratio = 1;

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
};

/// A point of the second body slides along a line on the first.
class ChipmunkGrooveJoint final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkGrooveJoint)
    Vector2 m_grooveA{1, 1}, m_grooveB{-1, 1}, m_anchr2{0, 1};

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
    std::vector<Vector2> PointsOn(ucpConstraintId joint, bool ofSecondBody) override;
};

/// Two points keep their distance.
class ChipmunkPinJoint final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkPinJoint)
    Vector2 m_anchr1{0, 0.5f}, m_anchr2{0, 1};

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
    std::vector<Vector2> PointsOn(ucpConstraintId joint, bool ofSecondBody) override;
};

/// Both bodies turn about the point at which they were joined.
class ChipmunkPivotJoint final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkPivotJoint)
    Vector2 m_pivot{0, 1};

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
    std::vector<Vector2> PointsOn(ucpConstraintId joint, bool ofSecondBody) override;
};

/// Pulls two points together.
class ChipmunkPivotJoint2 final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkPivotJoint2)
    Vector2 _anchr1{0, 0.5f}, _anchr2{0, 1};

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
    std::vector<Vector2> PointsOn(ucpConstraintId joint, bool ofSecondBody) override;
};

/// Turns one way only, and catches at each step.
class ChipmunkRatchetJoint final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkRatchetJoint)
    float m_angle = 0, m_phase = 0, m_ratchet = 0;

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
};

class ChipmunkRotaryLimitJoint final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkRotaryLimitJoint)
    float m_min = -180, m_max = 180;

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
};

/// Keeps up a turn in degrees per second, as far as its greatest force reaches.
class ChipmunkSimpleMotor final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkSimpleMotor)
    float m_rate = 0;

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
};

/// The distance of two points stays between two bounds.
class ChipmunkSlideJoint final : public ChipmunkConstraint {
  public:
    COMPONENT(ChipmunkSlideJoint)
    Vector2 m_anchr1{0, 0.5f}, m_anchr2{0, 1};
    float m_min = 0.5f, m_max = 1;

  private:
    void List(JointSettings& settings) override;
    ChipmunkConstraintC* Make() override;
    std::vector<Vector2> PointsOn(ucpConstraintId joint, bool ofSecondBody) override;
};

}  // namespace ChipmunkEditor
