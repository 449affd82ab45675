/*
 * Moves a tree of followers up and down with a scrolled surface. Each keeps the height it has
 * without scrolling, and CalculateValues adds the scroll distance to it for the whole tree.
 * UpdatePosition has to come afterwards, as it applies the stored results. ScrollFollowerPhysics
 * puts itself between the two steps to let its follower lag behind and flatten.
 */
#include "ui/core/ScrollFollower.h"

#include <algorithm>

#include "framework/Main.h"
#include "framework/TransformS.h"
#include "ui/core/UIManager.h"

namespace Brindlemark {

void ScrollFollower::Construct(ScrollFollower* parent, TransformC* tc) {
    m_tc = tc;
    m_parent = parent;
    // Needs both fields above: the own height, and the parent to take the scrolling from.
    ReCalculateBasePos();
    if (parent) parent->m_children.emplace_back(this);
}

void ScrollFollower::Destroy() {
    // Each child takes itself out of m_children, so a loop over the list would lose its place.
    while (!m_children.empty())
        m_children.back()->Destroy();
    if (const Ref<ScrollFollower> parent = std::exchange(m_parent, nullptr))
        std::erase(parent->m_children, this);
    m_tc = nullptr;
}

void ScrollFollower::ReCalculateBasePos() {
    if (m_tc) m_baseYPos = m_tc->transform->Position().y;
    const ScrollFollower* moved = m_parent;
    // A disabled ancestor is not moved, so its height says nothing about the scrolling.
    while (moved && (moved->m_disabled || !moved->m_tc))
        moved = moved->m_parent;
    // Takes out the scrolling so far: if the ancestor has gone from 100 to 130, a child now at 80
    // has its base at 50. Children come last because they read the base set here.
    if (moved) m_baseYPos -= moved->m_tc->transform->Position().y - moved->m_baseYPos;
    for (ScrollFollower* child : m_children)
        child->ReCalculateBasePos();
}

void ScrollFollower::CalculateValues(float uiDeltaY) {
    if (m_tc) CalcValue(uiDeltaY);
    for (ScrollFollower* child : m_children)
        child->CalculateValues(uiDeltaY);
}

void ScrollFollower::UpdatePosition() {
    if (m_tc && !m_disabled) SetPos();
    // A follower that is disabled itself still passes the update on; only this flag stops it.
    if (m_childrenDisabled) return;
    for (ScrollFollower* child : m_children)
        child->UpdatePosition();
}

void ScrollFollower::Disable(bool itself, bool children) {
    // Flags are only ever added here, so passing false does not enable anything again.
    m_disabled |= itself;
    m_childrenDisabled |= children;
}

void ScrollFollower::CalcValue(float uiDeltaY) {
    m_newPos = m_tc->transform->Position();
    m_newPos.y = m_baseYPos + uiDeltaY;
}

void ScrollFollower::SetPos() {
    TransformS::SetGlobalPosition(m_tc, m_newPos);
}

// --- Loose things

float PhysicValueChanger::UpdateCurrentValue(float dt, float currentValue, float targetValue) {
    if (dt <= 0) return currentValue;
    // The speed that would arrive in this one step. From rest at 0 towards 10 with dt 0.1 it is
    // 100; an acceleration of 50 allows 5, which moves the value by 0.5 if the top speed permits.
    const float wanted = (targetValue - currentValue) / dt;
    const float limit = (wanted < 0 ? m_deAccerelation : m_accerelation) * dt;
    m_speed += std::clamp(wanted - m_speed, -limit, limit);
    m_speed = std::clamp(m_speed, -m_maxNegativeSpeed, m_maxSpeed);
    return currentValue + m_speed * dt;
}

void ScrollFollowerPhysics::ReCalculateBasePos() {
    ScrollFollower::ReCalculateBasePos();
    // Makes the next CalcValue jump to the new place at full height instead of gliding there.
    m_firstTime = true;
}

void ScrollFollowerPhysics::CalcValue(float uiDeltaY) {
    ScrollFollower::CalcValue(uiDeltaY);
    if (std::exchange(m_firstTime, false)) {
        m_newScale = 1;
        return;
    }
    const float dt = Main::GetDeltaTime();
    const float slide = m_newPos.y;
    const float own = m_yPosition.UpdateCurrentValue(dt, m_tc->transform->Position().y, slide);

    // The further the slide pushes it, the flatter it gets.
    constexpr float kFirst = 0.05f, kLast = 0.2f, kMost = 0.25f;
    const float push = (slide - own) / static_cast<float>(UIManager::ScreenHeight);
    // A push of 0.125 of the screen height lies halfway between the first and last bounds, so the
    // squash is 0.125 and the scale aims at 0.875.
    const float squash = kMost * std::clamp((push - kFirst) / (kLast - kFirst), 0.0f, 1.0f);
    const float scale = m_scale.UpdateCurrentValue(dt, m_tc->transform->LocalScale().y, 1 - squash);
    m_newScale = std::clamp(scale, 0.6f, 1.05f);
    // The higher of the two wins: it keeps up with a rising slide and may lag above a falling one.
    m_newPos.y = std::max(slide, own);
}

void ScrollFollowerPhysics::SetPos() {
    ScrollFollower::SetPos();
    TransformS::SetScale(m_tc, {1, m_newScale, 1});
}

}  // namespace Brindlemark
