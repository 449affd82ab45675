#pragma once

#include <span>

#include "base/Delegate.h"
#include "base/Factory.h"
#include "base/Random.h"
#include "engine/Audio.h"
#include "engine/Curve.h"
#include "engine/Scene.h"
#include "engine/Skeleton.h"

// The first scene: two logos, behind which the game's scene is loaded.

/// Changes to the game's scene once the publisher's logo has played. The logos leave the time to make ready
/// what that scene begins with.
class SplashSceneScript final : public Engine::Component {
  public:
    COMPONENT(SplashSceneScript)
    void ActivateGameScene();

  private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override;
    void OnDisabled() override;
    void ReadFields(const Engine::TemplateFields& fields) override;
    void PrepareDevice();

    std::string m_gameScene;
    std::vector<std::string> m_gamePictures;
    Ref<Engine::SceneLoad> m_gameSceneLoadOperation;
};

/// Plays the animation of its object's skeleton, which is the publisher's logo.
class PelbrookLogoAnimation final : public Engine::Component {
  public:
    COMPONENT(PelbrookLogoAnimation)
    /// The animation has ended. Its last picture stands still for a while, so longer frames aren't seen.
    static inline DelegateList<void()> OnSplashStandsStill;
    /// That was seen for long enough.
    static inline DelegateList<void()> OnSplashAnimationComplete;

  private:
    void OnCreated() override;
    void OnStart() override;
    void ReadFields(const Engine::TemplateFields& fields) override;
    void AnimationStateComplete();
    void Complete() { OnSplashAnimationComplete(); }

    std::string playAnimationName;
    Handle<Engine::SoundSource> audioSource;
    /// In seconds.
    float animationHoldDelay = 0;
};

/// The maker's logo: children whose names begin with "Letter" or "Block" flash up once, each when it likes.
class QuillaneLogoFlasher final : public Engine::Component {
  public:
    COMPONENT(QuillaneLogoFlasher)
    /// Calls back once nothing is seen any more.
    void FadeOut(Delegate<void()> done);
    /// How much of it is still seen.
    float Alpha() const { return fadeOutStarted ? std::max(fadeOutTimeLeft / fadeOutTime, 0.0f) : 1; }

  private:
    struct Piece {
        Ref<Engine::Material> material;
        bool isLetter = false;
        Engine::Gradient colors;
        float delay = 0, flashTime = 0, timeLeft = 0;
    };
    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;
    void ReadFields(const Engine::TemplateFields& fields) override;
    void Unlink() override { m_fadeOutDoneCallback = nullptr; }
    void UpdateFadeOut();

    std::vector<Piece> m_pieces;
    /// One is picked for each letter, and for each block.
    std::vector<Engine::Gradient> magentaGradients, yellowGradients;
    /// All in seconds.
    float minStartDelay = 0, maxStartDelay = 0.25f;
    float minFlashTime = 0.2f, maxFlashTime = 0.5f;
    float fadeOutTime = 0.6f;
    bool fadeOutStarted = false, fadeOutDone = false;
    float fadeOutTimeLeft = 0;
    Delegate<void()> m_fadeOutDoneCallback;
    Random m_random{ClockSeed()};
};

/// Shows the maker's logo, and what stands with it, until the game has something to show itself.
class SplashCamera final : public Engine::Component {
  public:
    COMPONENT(SplashCamera)
    /// None once the logo is fading.
    static inline Handle<SplashCamera> Instance;
    void FadeOut();

  private:
    void OnCreated() override;
    void OnUpdate() override;
    void AfterCopy(const Engine::CopiedParts& parts) override;
    void ReadFields(const Engine::TemplateFields& fields) override;
    void DestroySplash();

    Handle<QuillaneLogoFlasher> m_logo;
    /// Sprites and skeletons.
    std::vector<Handle<Engine::SceneObject>> m_surroundings;
};

/// For Engine::AddComponentClasses.
std::span<const Maker<Engine::Component>> SplashComponents();
