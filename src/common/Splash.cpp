#include "common/Splash.h"

#include "engine/Graphics.h"
#include "engine/Preferences.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "engine/Time.h"

static bool IsSoundOn() {
    return Engine::Preferences::GetInt("muteSound") == 0;
}

// --- The scene

void SplashSceneScript::OnCreated() {
    for (const std::string& picture : m_gamePictures)
        Engine::Resources::LoadAhead<Engine::Texture>(picture);
}

void SplashSceneScript::OnEnabled() {
    PelbrookLogoAnimation::OnSplashStandsStill.Add({this, &SplashSceneScript::PrepareDevice});
    PelbrookLogoAnimation::OnSplashAnimationComplete.Add({this, &SplashSceneScript::ActivateGameScene});
}

void SplashSceneScript::OnDisabled() {
    PelbrookLogoAnimation::OnSplashStandsStill.Remove({this, &SplashSceneScript::PrepareDevice});
    PelbrookLogoAnimation::OnSplashAnimationComplete.Remove({this, &SplashSceneScript::ActivateGameScene});
}

void SplashSceneScript::OnStart() {
    // The logos are to be seen before loading holds anything up.
    CallAfterFrames(
        3, {this, [this] { m_gameSceneLoadOperation = Engine::SceneLoad::Begin(m_gameScene, true); }});
}

/// One after the other: the clock leaves out most of a very long frame, and the logo would stand longer.
void SplashSceneScript::PrepareDevice() {
    if (!Engine::Graphics::isWatched) return;
    int frame = 0;
    for (const std::string& picture : m_gamePictures) {
        const auto send = [picture] {
            auto* texture = Engine::Resources::Load<Engine::Texture>(picture);
            if (texture && Engine::Graphics::IsOpen()) texture->DeviceTexture(true);
        };
        CallAfterFrames(++frame, {this, send});
    }
    CallAfterFrames(++frame, &Engine::Shader::WarmUp);
}

void SplashSceneScript::ActivateGameScene() {
    if (m_gameSceneLoadOperation) m_gameSceneLoadOperation->Activate();
}

void SplashSceneScript::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("gameScene", m_gameScene);
    fields.Read("gamePictures", m_gamePictures);
}

// --- The publisher's logo

void PelbrookLogoAnimation::OnCreated() {
    if (audioSource && IsSoundOn()) audioSource->Play();
}

void PelbrookLogoAnimation::OnStart() {
    Engine::SkeletonAnimation* figure = Owner()->Find<Engine::SkeletonAnimation>();
    if (figure && figure->Play(0, playAnimationName, false)) {
        figure->m_onComplete.Add({this, &PelbrookLogoAnimation::AnimationStateComplete});
    } else {
        AnimationStateComplete();  // a logo that can't be shown must not keep the game from starting
    }
}

void PelbrookLogoAnimation::AnimationStateComplete() {
    if (Engine::SkeletonAnimation* figure = Owner()->Find<Engine::SkeletonAnimation>())
        figure->m_onComplete.Remove({this, &PelbrookLogoAnimation::AnimationStateComplete});
    CallAfterSeconds(animationHoldDelay, {this, &PelbrookLogoAnimation::Complete});
    OnSplashStandsStill();
}

void PelbrookLogoAnimation::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("animation", playAnimationName);
    fields.Read("sound", audioSource);
    fields.Read("holdDelay", animationHoldDelay);
}

// --- The maker's logo

void QuillaneLogoFlasher::OnCreated() {
    Engine::SoundSource* sound = Owner()->Find<Engine::SoundSource>();
    if (sound && IsSoundOn()) sound->Play();
    m_pieces.clear();
    for (const Ref<Engine::SceneObject>& child : Owner()->Children()) {
        const bool isLetter = child->Name().starts_with("Letter");
        if (!isLetter && !child->Name().starts_with("Block")) continue;
        if (Engine::Renderer* renderer = child->Find<Engine::Renderer>())
            m_pieces.push_back({renderer->OwnMaterial(), isLetter});
    }
}

void QuillaneLogoFlasher::OnStart() {
    for (Piece& piece : m_pieces) {
        const std::vector<Engine::Gradient>& gradients = piece.isLetter ? magentaGradients : yellowGradients;
        if (gradients.empty()) continue;
        piece.delay = m_random.Range(minStartDelay, maxStartDelay);
        piece.flashTime = piece.timeLeft = m_random.Range(minFlashTime, maxFlashTime);
        piece.colors = gradients[static_cast<size_t>(m_random.Range(0, static_cast<int>(gradients.size())))];
    }
}

void QuillaneLogoFlasher::OnUpdate() {
    for (Piece& piece : m_pieces) {
        if (piece.delay > 0) {
            piece.delay -= Engine::Time::Delta();
        } else if (piece.timeLeft > 0) {
            piece.timeLeft -= Engine::Time::Delta();
            piece.material->SetMainColor(piece.colors.Evaluate(1 - piece.timeLeft / piece.flashTime));
        }
    }
    if (fadeOutStarted && !fadeOutDone) UpdateFadeOut();
}

void QuillaneLogoFlasher::FadeOut(Delegate<void()> done) {
    m_fadeOutDoneCallback = std::move(done);
    fadeOutStarted = true;
    fadeOutTimeLeft = fadeOutTime;
}

void QuillaneLogoFlasher::UpdateFadeOut() {
    fadeOutTimeLeft -= Engine::Time::Delta();
    for (Piece& piece : m_pieces) {
        Color color = piece.material->MainColor();
        color.a = Alpha();
        piece.material->SetMainColor(color);
    }
    if (fadeOutTimeLeft >= 0) return;
    fadeOutDone = true;
    if (const auto done = std::exchange(m_fadeOutDoneCallback, nullptr)) done();
}

void QuillaneLogoFlasher::OnDestroyed() {
    for (Piece& piece : m_pieces)
        piece.material->Destroy();
}

void QuillaneLogoFlasher::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("letterColors", magentaGradients);
    fields.Read("blockColors", yellowGradients);
    fields.Read("minStartDelay", minStartDelay);
    fields.Read("maxStartDelay", maxStartDelay);
    fields.Read("minFlashTime", minFlashTime);
    fields.Read("maxFlashTime", maxFlashTime);
    fields.Read("fadeOutTime", fadeOutTime);
}

// --- The camera

void SplashCamera::OnCreated() {
    Instance = this;
    // Only objects without parent survive the change of the scene.
    std::vector<Handle<Engine::SceneObject>> kept = m_surroundings;
    kept.emplace_back(Owner());
    if (m_logo) kept.emplace_back(m_logo->Owner());
    for (const Handle<Engine::SceneObject>& object : kept) {
        if (!object) continue;
        object->SetParent(nullptr);
        object->m_survivesSceneChange = true;
    }
}

void SplashCamera::OnUpdate() {
    const float alpha = m_logo ? m_logo->Alpha() : 1;
    if (alpha == 1) return;
    for (const Handle<Engine::SceneObject>& object : m_surroundings) {
        if (!object) continue;
        if (auto* sprite = object->Find<Engine::SpriteRenderer>()) sprite->m_color.a = alpha;
        if (auto* figure = object->Find<Engine::SkeletonAnimation>()) figure->m_color.a = alpha;
        if (auto* sound = object->Find<Engine::SoundSource>()) sound->SetLoudness(alpha);
    }
}

void SplashCamera::FadeOut() {
    Instance = nullptr;
    if (m_logo) {
        m_logo->FadeOut({this, &SplashCamera::DestroySplash});
    } else {
        DestroySplash();
    }
}

void SplashCamera::DestroySplash() {
    if (m_logo) m_logo->Owner()->Destroy();
    for (const Handle<Engine::SceneObject>& object : m_surroundings)
        if (object) object->Destroy();
    Owner()->Destroy();
}

void SplashCamera::AfterCopy(const Engine::CopiedParts& parts) {
    m_logo = parts.Of(m_logo.Get());
    for (Handle<Engine::SceneObject>& object : m_surroundings)
        object = parts.Of(object.Get());
}

void SplashCamera::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("logo", m_logo);
    fields.Read("surroundings", m_surroundings);
}

std::span<const Maker<Engine::Component>> SplashComponents() {
    static constexpr Maker<Engine::Component> kClasses[] = {
        Engine::ComponentMaker<SplashSceneScript>(), Engine::ComponentMaker<PelbrookLogoAnimation>(),
        Engine::ComponentMaker<QuillaneLogoFlasher>(), Engine::ComponentMaker<SplashCamera>()};
    return kClasses;
}
