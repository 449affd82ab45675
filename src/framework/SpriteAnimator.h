#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "engine/Renderer.h"
#include "framework/SpriteAnimation.h"

/// Shows the movements of an atlas on a sprite renderer. Its owner steps it.
class SpriteAnimator final : public Engine::Component {
  public:
    COMPONENT(SpriteAnimator)

    /// For the layer above, which has the movements of all atlases: finds them, or makes them of the atlas's
    /// sprites; none when it has none.
    static inline Delegate<const SpriteAnimations*(const std::string& assetName)> s_findAnimations;

    /// Takes the first sprite renderer of the object and what is below it. Without a name, the atlas stays.
    void Initialize(std::string_view _assetName);
    /// Looks the atlas's movements up; one that plays goes on with its new sprites.
    void Init();
    void SetSpriteRenderer(Engine::SpriteRenderer* _renderer) { currentSpriteRenderer = _renderer; }
    void SetAssetName(std::string _assetName) { assetName = std::move(_assetName); }

    /// Unknown names are ignored. _startPosition is a share of the movement, unless it goes on from the frame
    /// that is shown.
    void PlayAnimation(std::string_view _name, bool _loop, bool _continueFromPreviousFrame = false,
                       float _startPosition = 0);
    /// Shows the first frame, or any one, and stays there.
    void SetFrame(std::string_view _name, bool _randomize = false);
    void StopAnimation() { playAnimation = false; }
    void ContinueAnimation() { playAnimation = true; }
    void SetAnimationSpeed(float _speed) { animationSpeed = _speed; }

    /// Runs in each update from the movement's end on, until something else is played or it is stopped. Those
    /// that loop have no end.
    void SetAnimationEndEvent(std::string_view _name, Delegate<void()> _action);
    /// Seconds at normal speed.
    float GetTimeLeft() const;
    void UpdateAnimation(float _dt);

    /// Frames for each second.
    float FPS = 20;
    std::string assetName;
    float animationSpeed = 1;
    /// A movement that doesn't loop is over.
    bool animationEnded = false;
    Handle<Engine::SpriteRenderer> currentSpriteRenderer;
    SpriteAnimations m_anims;

  private:
    void AfterCopy(const Engine::CopiedParts& parts) override;
    void ReadFields(const Engine::TemplateFields& fields) override;
    void Unlink() override { animationEndEvents.Clear(); }
    float FrameTime() const;
    int LastFrame() const;
    void ShowFrame();

    OrderedMap<std::string, Delegate<void()>> animationEndEvents;
    SpriteAnimation currentAnimation;
    int currentFrame = 0;
    float animationTimer = 0;  // seconds left on the frame
    bool playAnimation = false, loop = false;
};

/// Plays one row of sprites again and again, one in each tick at normal speed.
class SingleSpriteAnimation final : public Engine::Component {
  public:
    COMPONENT(SingleSpriteAnimation)
    /// From the first sprite.
    void PlayAnimation();
    void Stop() { m_playAnimation = false; }
    void SetAnimationSpeed(float _speed) { m_animationSpeed = _speed; }
    /// Shows the same sprites.
    void SetShadowRenderer(Engine::SpriteRenderer* _renderer) { m_shadowRenderer = _renderer; }

  private:
    void OnUpdate() override;
    void AfterCopy(const Engine::CopiedParts& parts) override;
    void ReadFields(const Engine::TemplateFields& fields) override;

    std::vector<Ref<Engine::Sprite>> sprites;
    Handle<Engine::SpriteRenderer> m_shadowRenderer;
    size_t m_currentFrame = 0;
    float m_animationTimer = 0, m_animationSpeed = 1;
    bool m_playAnimation = false;
};

/// Shows one of several sprites by a value, such as what is left of a shield.
class ThresholdSpriteChanger final : public Engine::Component {
  public:
    COMPONENT(ThresholdSpriteChanger)
    /// With falling thresholds a sprite is shown from its own down to the next one; with rising ones from its
    /// own up to the next. What lies before the first changes nothing.
    void SetSpriteByThreshold(float _value);

  private:
    void ReadFields(const Engine::TemplateFields& fields) override;

    std::vector<Ref<Engine::Sprite>> sprites;
    std::vector<float> thresholds;  // as many as sprites
};
