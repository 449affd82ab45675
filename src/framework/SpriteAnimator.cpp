#include "framework/SpriteAnimator.h"

#include "base/Numbers.h"
#include "base/VisualRandom.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "framework/Main.h"

using Engine::SpriteRenderer;

static std::vector<Ref<Engine::Sprite>> ReadSprites(const Engine::TemplateFields& fields) {
    std::vector<std::string> paths;
    fields.Read("sprites", paths);
    std::vector<Ref<Engine::Sprite>> sprites;
    for (const std::string& path : paths)
        sprites.emplace_back(Engine::Sprite::Load(path));
    return sprites;
}

static void ShowOn(SpriteRenderer* renderer, const Ref<Engine::Sprite>& sprite) {
    if (renderer) renderer->m_sprite = sprite;
}

// --- SpriteAnimator

void SpriteAnimator::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("FPS", FPS);
    fields.Read("assetName", assetName);
}

void SpriteAnimator::AfterCopy(const Engine::CopiedParts& parts) {
    currentSpriteRenderer = parts.Of(currentSpriteRenderer.Get());
    animationEndEvents.Clear();  // they are the original's owner's
}

void SpriteAnimator::Initialize(std::string_view _assetName) {
    if (!_assetName.empty()) assetName = _assetName;
    currentSpriteRenderer = Owner()->FindInHierarchy<SpriteRenderer>();
    Init();
}

void SpriteAnimator::Init() {
    if (assetName.empty()) return;
    const SpriteAnimations* found = s_findAnimations ? s_findAnimations(assetName) : nullptr;
    m_anims = found ? *found : SpriteAnimations();
    if (playAnimation) PlayAnimation(currentAnimation.animationName, loop, true);
}

float SpriteAnimator::FrameTime() const {
    return 60 / FPS * Main::m_dt;
}

int SpriteAnimator::LastFrame() const {
    return static_cast<int>(currentAnimation.sprites.size()) - 1;
}

void SpriteAnimator::ShowFrame() {
    if (currentFrame < 0 || currentFrame > LastFrame()) return;
    ShowOn(currentSpriteRenderer, currentAnimation.sprites[static_cast<size_t>(currentFrame)].sprite);
}

void SpriteAnimator::PlayAnimation(std::string_view _name, bool _loop, bool _continueFromPreviousFrame,
                                   float _startPosition) {
    const SpriteAnimation* animation = m_anims.Find(_name);
    if (!animation) return;
    currentAnimation = *animation;
    if (LastFrame() < 0 || !currentSpriteRenderer) return;
    if (!_continueFromPreviousFrame)
        currentFrame = TruncToInt32(static_cast<float>(LastFrame()) * _startPosition);
    currentFrame = std::min(currentFrame, LastFrame());
    loop = _loop;
    playAnimation = true;
    animationEnded = false;
    animationTimer = FrameTime();
    ShowFrame();
}

void SpriteAnimator::SetFrame(std::string_view _name, bool _randomize) {
    const SpriteAnimation* animation = m_anims.Find(_name);
    if (!animation) return;
    currentAnimation = *animation;
    currentFrame = _randomize ? VisualRandom().Range(0, LastFrame() + 1) : 0;
    loop = playAnimation = animationEnded = false;
    animationTimer = FrameTime();
    ShowFrame();
}

void SpriteAnimator::SetAnimationEndEvent(std::string_view _name, Delegate<void()> _action) {
    animationEndEvents.Set(std::string(_name), std::move(_action));
}

float SpriteAnimator::GetTimeLeft() const {
    return FrameTime() * static_cast<float>(LastFrame() - currentFrame);
}

void SpriteAnimator::UpdateAnimation(float _dt) {
    if (!playAnimation || LastFrame() < 0) return;
    animationTimer -= animationSpeed * _dt;
    while (animationTimer <= 0 && !animationEnded) {
        if (++currentFrame > LastFrame()) {
            animationEnded = !loop;
            if (!loop) break;
            currentFrame = 0;
        }
        animationTimer += FrameTime();
        ShowFrame();
    }
    if (!animationEnded) return;
    const Delegate<void()>* action = animationEndEvents.Find(currentAnimation.animationName);
    if (action && *action) (*action)();
}

// --- SingleSpriteAnimation

void SingleSpriteAnimation::ReadFields(const Engine::TemplateFields& fields) {
    sprites = ReadSprites(fields);
}

void SingleSpriteAnimation::AfterCopy(const Engine::CopiedParts& parts) {
    m_shadowRenderer = parts.Of(m_shadowRenderer.Get());
}

void SingleSpriteAnimation::PlayAnimation() {
    m_currentFrame = 0;
    m_animationTimer = Main::m_dt;
    m_playAnimation = true;
}

void SingleSpriteAnimation::OnUpdate() {
    if (!m_playAnimation || sprites.empty()) return;
    m_animationTimer -= Main::m_gameDeltaTime * m_animationSpeed;
    if (m_animationTimer > 0) return;
    while (m_animationTimer <= 0) {
        m_currentFrame = (m_currentFrame + 1) % sprites.size();
        m_animationTimer += Main::m_dt;
    }
    ShowOn(Owner()->Find<SpriteRenderer>(), sprites[m_currentFrame]);
    ShowOn(m_shadowRenderer, sprites[m_currentFrame]);
}

// --- ThresholdSpriteChanger

void ThresholdSpriteChanger::ReadFields(const Engine::TemplateFields& fields) {
    sprites = ReadSprites(fields);
    fields.Read("thresholds", thresholds);
    thresholds.resize(sprites.size());
}

void ThresholdSpriteChanger::SetSpriteByThreshold(float _value) {
    const bool isRising = thresholds.size() > 1 && thresholds[0] < thresholds[1];
    for (size_t i = 0; i < thresholds.size(); ++i) {
        const bool isLast = i + 1 == thresholds.size();
        const bool isHere = isRising ? _value >= thresholds[i] && (isLast || _value < thresholds[i + 1])
                                     : _value <= thresholds[i] && (isLast || thresholds[i + 1] < _value);
        if (!isHere) continue;
        return ShowOn(Owner()->Find<SpriteRenderer>(), sprites[i]);
    }
}
