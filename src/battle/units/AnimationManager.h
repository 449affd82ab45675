#pragma once

#include <string>
#include <string_view>

#include "base/Delegate.h"
#include "base/Maths.h"
#include "base/OrderedMap.h"
#include "framework/SpriteAnimator.h"

class PrefabC;

namespace Engine {
class Material;
class SceneObject;
class SkeletonAnimation;
class SkeletonTrack;
class SpriteRenderer;
}  // namespace Engine

namespace Brindlemark {

/// A unit's movements, whether its body is a skeleton, a row of sprites or stands still. "Idle" takes the
/// place of "ActiveIdle", "Run" and "Haka" when a body has none.
class AnimationManager : public Object {
  public:
    TYPE_NAME(AnimationManager)
    AnimationManager(PrefabC* body, const std::string& assetName);
    void Destroy();

    // --- Only bodies of sprites listen to these.
    void ReInit();
    void SetAssetName(const std::string& assetName);
    void SetFPS(float fps);

    bool HasAnimation(std::string_view name) const { return m_animationNames.Contains(name); }
    /// The body's own name for an animation; empty when it has none.
    std::string_view GetAnimationName(std::string_view name) const;
    void FlipX(bool value);
    void FlipY(bool value);

    /// startPos is a share of the animation. Unknown names are ignored, and all while an override plays.
    void Play(std::string_view name, bool loop, bool continueFromPrevAnimFrame = false, float startPos = 0);
    /// Nothing else plays until it is stopped.
    void PlayOverrideAnimation(std::string_view name, bool loop);
    void StopOverrideAnimation();
    void StopSpecificOverrideAnimation(std::string_view name);
    /// For bodies that are posed frame by frame.
    void PlayUnloopingAnimationWithoutEndEventsCallbackAddition(std::string_view name, float startPos);
    void SetRigAnimationTimeToTimeRelativeToAnimationLength(float ratio);

    bool AnimationFinished() const;
    /// Whether it has ended and shows its last pose, until something else is played.
    bool HoldsLastPose() const { return !m_loop && AnimationFinished(); }
    float Timeleft() const;
    void Stop();
    /// Runs once when the animation ends; those that loop never do.
    void SetAnimationEndEvent(std::string_view name, Delegate<void()> action);
    void SetSpeed(float speed);
    /// Moves the body on: nothing else does.
    void TickAnimation(float deltaTime);

    void SetSharedMat(Engine::Material* material);
    /// What the unit's shader takes for its effects: r flashes, g and b tint, a is the opacity.
    void SetColor(Color color);
    void EnableRendering(bool enabled);
    void Disable() { SetAnimationEnabled(false); }
    void Enable() { SetAnimationEnabled(true); }
    void Hide();
    void Show();

    /// Shows what is left of the unit; answers whether it may roll.
    bool GetCorpse(PrefabC* skullPrefab, std::string_view deathFrame, bool flipped);
    /// The body itself becomes what is left of it.
    bool PlayRandomDead(PrefabC* skullPrefab, std::string_view deathFrame);

    bool m_flipped = false;
    bool m_rigControlled = false;
    bool m_unanimated = false;
    bool m_loop = false;
    Handle<Engine::SkeletonAnimation> m_rig;
    Handle<SpriteAnimator> m_animation;
    Handle<Engine::SpriteRenderer> m_sprite, m_deathSprite;
    Handle<Engine::SceneObject> m_go;
    std::string m_currentOverrideAnimation;
    std::string m_currentAnimation;

  private:
    void InitAnimationNames();
    void SetAnimationEnabled(bool enabled);
    Engine::SkeletonTrack* PlayOnRig(const std::string& animation, bool loop);

    std::vector<std::pair<std::string, Delegate<void()>>> m_onRigEnd;
    OrderedMap<std::string, std::string> m_animationNames;  // as bodies call them
};

}  // namespace Brindlemark
