#pragma once

#include "content/ResourceManager.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// Plays an effect on a component that was laid out, so many times as large as it was made. It goes with the
/// component; none where there is no such effect.
PrefabC* ShowParticles(const UIComponent* place, ResourceManager::Key effect, float scale,
                       Vector3 offset = Vector3(0));

/// For what stands on a chest whose animation "Appear" lets it fall: it shows once the chest has landed.
void AppearOnFallenChest(UIComponent* thing, float opacity = 1);

/// How large things are that call for an upgrade. Once a second they grow by that share, all of them at once.
float BeatingScale(float growth);

/// A light that shimmers over one of the tabs at the side of the lobby, to lead players there.
class UICSidetabHighlighter final : public UICanvas {
  public:
    TYPE_NAME(UICSidetabHighlighter)
    /// The topmost tab has a larger corner.
    void Construct(UIComponent* tab, UIColor color, bool isTopTab);

  private:
    void HighlightTabDrawhandler(UIComponent* c);

    UIColor m_effectColor;
    bool m_isTopTab = false;
    Link<Engine::Material> m_highlightMat{Self()};
};

/// Splinters that fly where a lock opens, with a sound. They begin with the first layout.
class UICLockBreakParticles final : public UICanvas {
  public:
    TYPE_NAME(UICLockBreakParticles)
    /// Scale and offset count in heights of the parent.
    void Construct(UIComponent* parent, float scale = 0.4f, Vector2 offset = {0, 0.015f},
                   std::string sound = "/UITomeSlotUnlock");

  private:
    void Burst();

    float m_scale = 1;
    Vector2 m_offset{0};
    std::string m_soundEffect;
    bool m_hasBurst = false;
};

/// A padlock on something that is still to be opened:
///
///     m_lock = Add<UILock>(slot, {.width = 0.375 * ParentWidth, .align = {0, 1}});
///     m_lock->Break({this, &SkillSlot::ShowContent});
class UILock final : public Corbeline::UICSpriteFitted {
  public:
    TYPE_NAME(UILock)
    static constexpr float kBreakDelay = 1;
    void Construct(UIComponent* parent, const std::string& picture = "lock");

    /// For a touch on what can't be opened yet.
    void Wiggle();
    /// It shakes, bursts and is gone. The callback comes as it bursts. Splinters fly over the parent, or over
    /// what stays when that goes along.
    void Break(Delegate<void()> then = {}, UIComponent* over = nullptr);
    void Step() override;

  private:
    void Burst();

    Handle<TweenC> m_wiggle;
    Handle<UIComponent> m_over;
    bool m_isShaking = false;
    float m_time = 0, m_phase = 0, m_speed = 12, m_angle = 15;
    Dropped<Delegate<void()>> m_broken{Self()};
};

}  // namespace Brindlemark
