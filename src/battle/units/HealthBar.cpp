/*
 * Runs a unit's health bar on a quad borrowed from UnitObjectPool. The constructor shapes and
 * colours the quad and hides it; damage and healing then change m_currentHealth and pass through
 * ShowChange, which makes the bar visible and leaves the sliding and fading to
 * BattleTweenProcessor. Health reaches the tweens as a share of m_maxHealth. Destroy hands the
 * quad back, after which the bar must not be used.
 */
#include "battle/units/HealthBar.h"

#include <cmath>

#include "battle/units/BattleTweenProcessor.h"
#include "engine/Camera.h"
#include "engine/Renderer.h"
#include "framework/CameraS.h"
#include "framework/TransformS.h"

namespace Brindlemark {

namespace {

constexpr float kForever = 99999;
constexpr float kShowThreshold = 0.25f;  // of the health; below it the bar stays
constexpr int kSortingOrder = 150;

Vector4 SideColor(bool enemy) {
    const Color color = enemy ? HealthBar::ENEMY_HP_BAR_COLOR : HealthBar::PLAYER_HP_BAR_COLOR;
    return {color.r, color.g, color.b, 0};
}

}  // namespace

// The width for the first maximum is kept in m_compareValueForWidthChanges, as later changes of
// the maximum only scale the quad against it. The camera's zoom is read just here, so it doesn't
// follow the camera afterwards.
HealthBar::HealthBar(TransformC* parent, Vector3 offset, float maxHealth, bool enemy, bool eliteBar)
    : m_offset(offset),
      m_maxHealth(maxHealth),
      m_currentHealth(maxHealth),
      m_eliteBar(eliteBar),
      m_poolObject(UnitObjectPool::Instance->GetHPBar()),
      m_compareValueForWidthChanges(CalculateBaseWidth(maxHealth)) {
    Engine::SceneObject& object = *m_poolObject.m_healthBarTransform;
    object.SetParent(parent->transform, false);
    object.SetLocalScale(Vector3(1));
    object.SetLocalPosition(m_offset);
    object.SetLocalRotation(kNoRotation);

    const float zoom = CameraAdjustedWidthFactor();
    const float w = zoom * m_compareValueForWidthChanges * 0.5f, h = zoom * (eliteBar ? 0.7f : 0.4f) * 0.5f;
    Engine::Mesh& mesh = *m_poolObject.m_healthBarMesh;
    mesh.m_positions = {{-w, -h, 0}, {-w, h, 0}, {w, h, 0}, {w, -h, 0}};
    mesh.m_uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    mesh.m_triangles = {0, 1, 2, 0, 2, 3};
    mesh.m_channels[0].assign(4, SideColor(enemy));
    SetColors({1, 0, 0, 1});
    m_poolObject.m_healthBarRenderer->m_sortingOrder = kSortingOrder;
    SetVisible(false);
}

void HealthBar::Destroy() {
    // A second call does nothing, so the same quad can't go back to the pool twice.
    if (IsRetired()) return;
    if (m_poolObject.m_healthBarRenderer) {
        // Tweens go first: one that still ran would change the quad after the pool has lent it to
        // another unit.
        BattleTweenProcessor::RemoveAllExistingTweens(m_poolObject.m_healthBarRenderer);
        m_poolObject.m_healthBarTransform->SetParent(nullptr);
        UnitObjectPool::Instance->ReturnHPBar(m_poolObject);
    }
    Retire();
}

void HealthBar::SetColors(Color color) {
    m_poolObject.m_healthBarMesh->m_colors.assign(4, color);
}

void HealthBar::SetVisible(bool visible) {
    // Hiding works at any health, showing just while some is left.
    if (visible && m_currentHealth <= 0) return;
    m_visible = visible && m_renderHealthBar;
    m_poolObject.m_healthBarRenderer->SetEnabled(m_visible);
    StayUpright();
}

// Expects m_currentHealth to be changed already. With a maximum of 100, a drop from 60 to 40
// slides from 0.6 to 0.4 and holds for 1; a drop from 40 to 20 ends at 0.2, below the threshold,
// and holds for kForever.
void HealthBar::ShowChange(float oldHealth) {
    SetVisible(true);
    const float share = std::max(m_currentHealth / m_maxHealth, 0.0f);
    const float hold = share < kShowThreshold || m_showAlways || m_eliteBar ? kForever : 1;
    BattleTweenProcessor::AddDamageTween(m_poolObject.m_healthBarRenderer, m_poolObject.m_healthBarMesh,
                                         share, oldHealth / m_maxHealth, 0.4f, hold);
}

// The blow that uses up the health still slides the bar down to 0, since ShowChange cuts off a
// negative share. A further one finds no health left and hides the bar.
void HealthBar::TakeDamage(float damage) {
    if (m_currentHealth <= 0) return SetVisible(false);
    const float old = m_currentHealth;
    m_currentHealth -= damage;
    ShowChange(old);
}

void HealthBar::Heal(float amount) {
    // At full health nothing is shown, so healing that has no effect doesn't bring up the bar.
    if (m_maxHealth <= m_currentHealth) return;
    const float old = m_currentHealth;
    m_currentHealth = std::min(old + amount, m_maxHealth);
    ShowChange(old);
}

void HealthBar::SetToValue(int value) {
    m_currentHealth = static_cast<float>(value);
    // A tween that still runs would go on from the old value, so it is removed before the share is
    // written into the red channel.
    BattleTweenProcessor::RemoveAllExistingTweens(m_poolObject.m_healthBarRenderer);
    SetColors({std::max(m_currentHealth / m_maxHealth, 0.0f), 0, 0, 1});
    SetVisible(true);
}

void HealthBar::ShowDuringSlowdown() {
    BattleTweenProcessor::AddAlphaTweenOnly(m_poolObject.m_healthBarRenderer, m_poolObject.m_healthBarMesh,
                                            m_currentHealth / m_maxHealth, 1, 1, kForever);
    m_showAlways = true;
    SetVisible(true);
}

void HealthBar::HideFromSlowDown() {
    m_showAlways = false;
    const float share = m_currentHealth / m_maxHealth;
    // Leaves up what would be visible without slow motion: an ordinary bar with less than a
    // quarter of its health, or an elite one that isn't full. Empty bars fade in both cases.
    if (share <= 0 || share >= (m_eliteBar ? 1 : kShowThreshold)) TweenOut(0, false);
}

void HealthBar::TweenOut(float delay, bool instant) {
    if (!m_visible) return;
    BattleTweenProcessor::AddAlphaTweenOnly(m_poolObject.m_healthBarRenderer, m_poolObject.m_healthBarMesh,
                                            m_currentHealth / m_maxHealth, 1, 0,
                                            instant ? delay : delay + 0.5f);
}

// Replaces just the side's colour in the mesh channel; the share in the vertex colours stays.
void HealthBar::SwitchTeam(bool enemy) {
    m_poolObject.m_healthBarMesh->m_channels[0].assign(4, SideColor(enemy));
}

// Going from a maximum of 100 to 400 scales the bar to about 1.6 times its width, because widths
// grow far more slowly than health.
void HealthBar::AdjustHealthBarSizeToMatchCurrentMaxHealth(float currentMaxHealth) {
    m_poolObject.m_healthBarTransform->SetLocalScale(
        {CalculateBaseWidth(currentMaxHealth) / m_compareValueForWidthChanges, 1, 1});
}

void HealthBar::SetYPosition(Vector3 position) {
    m_poolObject.m_healthBarTransform->SetLocalPosition(position + m_offset);
}

// Mirrors the bar by the sign of its x scale, so a second call undoes the first.
void HealthBar::FlipTheHealthBar() {
    Vector3 scale = m_poolObject.m_healthBarTransform->LocalScale();
    scale.x = -scale.x;
    m_poolObject.m_healthBarTransform->SetLocalScale(scale);
}

// Hidden bars are skipped; SetVisible calls this again when one is shown, which makes up for turns
// in between.
void HealthBar::StayUpright() {
    if (m_visible) m_poolObject.m_healthBarTransform->SetRotation(kNoRotation);
}

// A health of 10 gives (1 + 0.3) * 0.175 = 0.2275. The exponent below 1 keeps the bars of very
// strong units from growing out of proportion.
float HealthBar::CalculateBaseWidth(float health) {
    return (std::pow(health / 10, 0.38f) + 0.3f) * 0.175f;
}

// Goes from 0.44 at a camera size of 5 or less to 0.58 at 20 or more. Without a camera the size
// counts as 0, which gives 0.44.
float HealthBar::CameraAdjustedWidthFactor() {
    const float size = CameraS::m_mainCamera ? CameraS::m_mainCamera->m_size : 0;
    return 0.44f + 0.14f * std::clamp((size - 5) / 15, 0.0f, 1.0f);
}

}  // namespace Brindlemark
