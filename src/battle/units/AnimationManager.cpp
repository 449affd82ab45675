/*
 * Plays a unit's animations through one interface, whether its body is a skeleton rig, a sprite
 * animator or neither. The constructor finds the parts and collects the names the body knows; Play
 * looks a name up there and hands it to the rig if there is one, else to the sprite animator.
 * TickAnimation then moves the body on and runs the rig's end callbacks. While
 * m_currentOverrideAnimation is set, new plays are refused. GetCorpse and PlayRandomDead show the
 * remains at the end.
 */
#include "battle/units/AnimationManager.h"

#include "engine/Renderer.h"
#include "engine/Skeleton.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

AnimationManager::AnimationManager(PrefabC* body, const std::string& assetName)
    : m_rig(body->p_skeletalAnimation), m_go(body->p_object) {
    m_sprite = m_go->Find<Engine::SpriteRenderer>();
    m_animation = m_go->Find<SpriteAnimator>();
    if (m_animation) m_animation->Initialize(assetName);
    m_rigControlled = static_cast<bool>(m_rig);
    // TickAnimation moves the rig on, so it must not do so by itself as well, or time would pass
    // twice for it.
    if (m_rig) m_rig->m_updatesItself = false;
    // While this is false there is a rig or a sprite animator, which is why branches without a rig
    // go straight to m_animation.
    m_unanimated = !m_rig && !m_animation;
    InitAnimationNames();
}

void AnimationManager::InitAnimationNames() {
    m_animationNames.Clear();
    if (m_rig && m_rig->Data()) {
        for (const std::string& name : m_rig->Data()->AnimationNames())
            m_animationNames.Set(name, name);
    } else if (m_animation) {
        for (const auto& animation : m_animation->m_anims)
            m_animationNames.Set(animation.key, animation.key);
    }
    const std::string* idle = m_animationNames.Find("Idle");
    if (!idle) return;
    // A copy, because the Set calls below change the map that idle points into. A body with only
    // Idle and Run gets ActiveIdle and Haka mapped to Idle, while Run stays its own.
    const std::string instead = *idle;
    for (const char* name : {"ActiveIdle", "Run", "Haka"})
        if (!m_animationNames.Contains(name)) m_animationNames.Set(name, instead);
}

void AnimationManager::Destroy() {
    Disable();
    m_onRigEnd.clear();
    Retire();
}

void AnimationManager::ReInit() {
    if (m_animation) m_animation->Init();
    InitAnimationNames();
}

void AnimationManager::SetAssetName(const std::string& assetName) {
    if (m_animation) m_animation->SetAssetName(assetName);
}

void AnimationManager::SetFPS(float fps) {
    if (m_animation) m_animation->FPS = fps;
}

std::string_view AnimationManager::GetAnimationName(std::string_view name) const {
    const std::string* own = m_animationNames.Find(name);
    return own ? std::string_view(*own) : std::string_view();
}

void AnimationManager::FlipX(bool value) {
    if (m_rig) m_rig->m_flipX = value;
    if (m_sprite) m_sprite->m_flipX = value;
    m_flipped = value;
}

void AnimationManager::FlipY(bool value) {
    if (m_rig) m_rig->m_flipY = value;
    if (m_sprite) m_sprite->m_flipY = value;
}

// Needs a rig, which the callers check. Update(0) lets no time pass; it is needed only when track
// 0 was empty.
Engine::SkeletonTrack* AnimationManager::PlayOnRig(const std::string& animation, bool loop) {
    const bool wasStill = !m_rig->Current(0);
    Engine::SkeletonTrack* track = m_rig->Play(0, animation, loop);
    if (wasStill) m_rig->Update(0);  // shows the pose at once
    return track;
}

void AnimationManager::Play(std::string_view name, bool loop, bool continueFromPrevAnimFrame,
                            float startPos) {
    if (m_unanimated || !m_currentOverrideAnimation.empty()) return;
    const std::string* animation = m_animationNames.Find(name);
    if (!animation) return;
    m_currentAnimation = *animation;
    m_loop = loop;
    if (!m_rig) return m_animation->PlayAnimation(*animation, loop, continueFromPrevAnimFrame, startPos);
    Engine::SkeletonTrack* track = PlayOnRig(*animation, loop);
    // A startPos of 0.5 in an animation of 2 seconds begins at 1 second. With
    // continueFromPrevAnimFrame the time that the rig gave the track is left alone.
    if (track && !continueFromPrevAnimFrame) track->SetTime(track->Length() * startPos);
}

void AnimationManager::PlayOverrideAnimation(std::string_view name, bool loop) {
    // Play comes first: once the override's name is set, Play would refuse this animation too.
    Play(name, loop);
    m_currentOverrideAnimation = name;
}

void AnimationManager::StopOverrideAnimation() {
    // Cleared before Play, which would otherwise return at once and leave the override on show.
    m_currentOverrideAnimation.clear();
    Play("Idle", true);
}

void AnimationManager::StopSpecificOverrideAnimation(std::string_view name) {
    if (name == m_currentAnimation) StopOverrideAnimation();
}

void AnimationManager::PlayUnloopingAnimationWithoutEndEventsCallbackAddition(std::string_view name,
                                                                              float startPos) {
    if (m_unanimated || !m_currentOverrideAnimation.empty()) return;
    const std::string* animation = m_animationNames.Find(name);
    if (!animation) return;
    m_currentAnimation = *animation;
    m_loop = false;
    if (!m_rig) return m_animation->PlayAnimation(*animation, false, false, startPos);
    // The track loops although m_loop is false, so TickAnimation takes it for a loop and runs no
    // end callback for it.
    if (Engine::SkeletonTrack* track = PlayOnRig(*animation, true))
        track->SetTime(track->Length() * startPos);
}

void AnimationManager::SetRigAnimationTimeToTimeRelativeToAnimationLength(float ratio) {
    if (Engine::SkeletonTrack* track = m_rig ? m_rig->Current(0) : nullptr)
        track->SetTime(track->Length() * ratio);
}

bool AnimationManager::AnimationFinished() const {
    if (m_unanimated) return true;
    if (!m_rig) return m_animation->animationEnded;
    const Engine::SkeletonTrack* track = m_rig->Current(0);
    return !track || track->IsComplete();
}

float AnimationManager::Timeleft() const {
    if (m_unanimated) return 0;
    if (!m_rig) return m_animation->GetTimeLeft();
    const Engine::SkeletonTrack* track = m_rig->Current(0);
    return track ? track->Length() - track->AnimationTime() : 0;
}

void AnimationManager::Stop() {
    if (m_unanimated) return;
    if (!m_rig) return m_animation->StopAnimation();
    // Freezes just this track, so the rig's own m_timeScale, which SetSpeed sets, is untouched.
    if (Engine::SkeletonTrack* track = m_rig->Current(0)) track->m_timeScale = 0;
}

void AnimationManager::SetAnimationEndEvent(std::string_view name, Delegate<void()> action) {
    if (m_unanimated) return;
    if (!m_rig) return m_animation->SetAnimationEndEvent(name, std::move(action));
    const std::string_view own = GetAnimationName(name);
    // One callback is kept per animation, and a later one replaces it. The key is the body's own
    // name because TickAnimation compares it with the track's; a Run that falls back to Idle
    // therefore shares Idle's place.
    std::erase_if(m_onRigEnd, [own](const auto& event) { return event.first == own; });
    m_onRigEnd.emplace_back(own, std::move(action));
}

void AnimationManager::SetSpeed(float speed) {
    if (m_unanimated) return;
    if (m_rig) {
        m_rig->m_timeScale = speed;
    } else {
        m_animation->SetAnimationSpeed(speed);
    }
}

void AnimationManager::TickAnimation(float deltaTime) {
    if (m_unanimated) return;
    if (!m_rig) return m_animation->UpdateAnimation(deltaTime);
    m_rig->Update(deltaTime);
    if (m_onRigEnd.empty()) return;
    const Engine::SkeletonTrack* track = m_rig->Current(0);
    if (!track || track->IsLooping() || !track->IsComplete()) return;
    const auto ended = std::ranges::find(m_onRigEnd, track->AnimationName(),
                                         &std::pair<std::string, Delegate<void()>>::first);
    if (ended == m_onRigEnd.end()) return;
    // Taken out of the list before it runs: so it runs only once, and may set a new end event
    // without upsetting the entry in use.
    const Delegate<void()> action = std::move(ended->second);
    m_onRigEnd.erase(ended);
    action();
}

void AnimationManager::SetSharedMat(Engine::Material* material) {
    if (m_rig) {
        m_rig->SetSharedMaterial(material);
    } else if (m_sprite) {
        m_sprite->SetSharedMaterial(material);
    }
}

void AnimationManager::SetColor(Color color) {
    if (m_rig) {
        m_rig->m_color = color;
    } else if (m_sprite) {
        m_sprite->m_color = color;
    }
    if (m_deathSprite) m_deathSprite->m_color = color;
}

void AnimationManager::EnableRendering(bool enabled) {
    if (m_rig) {
        m_rig->SetEnabled(enabled);
    } else if (m_sprite) {
        m_sprite->SetEnabled(enabled);
    }
}

void AnimationManager::SetAnimationEnabled(bool enabled) {
    if (m_rig) {
        m_rig->SetEnabled(enabled);
    } else if (m_animation) {
        m_animation->SetEnabled(enabled);
    }
}

void AnimationManager::Hide() {
    if (m_sprite) m_sprite->SetEnabled(false);
    if (m_rig) m_rig->SetEnabled(false);
}

void AnimationManager::Show() {
    if (m_sprite) m_sprite->SetEnabled(true);
    if (m_rig) m_rig->SetEnabled(true);
}

namespace {

// Puts the remains on the given frame and answers whether they may roll. They may not when the
// sprite's name contains one of the words: with "bone", a sprite called bone_2 answers false.
// Having no sprite answers true. The renderer must not be null.
bool ShowFrame(Engine::SpriteRenderer* renderer, SpriteAnimator* animator, std::string_view frame,
               std::initializer_list<std::string_view> thoseThatLie) {
    if (animator) {
        animator->SetEnabled(true);
        animator->SetFrame(frame);
    }
    if (!renderer->m_sprite) return true;
    for (std::string_view word : thoseThatLie)
        if (renderer->m_sprite->Name().find(word) != std::string::npos) return false;
    return true;
}

}  // namespace

bool AnimationManager::GetCorpse(PrefabC* skullPrefab, std::string_view deathFrame, bool flipped) {
    if (m_unanimated) return false;
    m_deathSprite = skullPrefab->p_object->Find<Engine::SpriteRenderer>();
    if (!m_deathSprite) return true;
    const bool rolls =
        ShowFrame(m_deathSprite, skullPrefab->p_object->Find<SpriteAnimator>(), deathFrame, {"bone"});
    if (flipped) m_deathSprite->m_flipX = true;
    return rolls;
}

bool AnimationManager::PlayRandomDead(PrefabC* skullPrefab, std::string_view deathFrame) {
    if (m_unanimated) return false;
    // Both act on the old body, so they have to come before the members are pointed at the
    // remains.
    Hide();
    Disable();
    m_sprite = skullPrefab->p_object->Find<Engine::SpriteRenderer>();
    m_animation = skullPrefab->p_object->Find<SpriteAnimator>();
    m_rig = nullptr;
    m_rigControlled = false;
    if (!m_sprite) return true;
    const bool rolls = ShowFrame(m_sprite, m_animation, deathFrame, {"bone", "Mechanical"});
    // Off again once the frame is set, so that the animator does not move on from it.
    if (m_animation) m_animation->SetEnabled(false);
    return rolls;
}

}  // namespace Brindlemark
