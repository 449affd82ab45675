#include "battle/units/BattleTweenProcessor.h"

#include <algorithm>

#include "battle/units/Unit.h"
#include "engine/Renderer.h"

namespace Brindlemark {

namespace {

constexpr float kSlideTime = 0.4f;

struct TweenData {
    float alphaStart, alphaEnd, alphaT;
    float greenChannelStart, greenChannelEnd, greenChannelT;
    float startRed;
    Ref<Engine::Mesh> meshToChange;
    Handle<Engine::MeshRenderer> renderer;

    float Green() const {
        return greenChannelEnd +
               (greenChannelStart - greenChannelEnd) * std::clamp(greenChannelT / kSlideTime, 0.0f, 1.0f);
    }
    /// Holds until the last half second.
    float Alpha() const { return alphaEnd + (alphaStart - alphaEnd) * std::clamp(alphaT * 2, 0.0f, 1.0f); }
};

struct SizeTween {
    float targetSize, startSize, lenght, currentT;
    Ref<Unit> transformToChange;
};

KeyedPackedArray<Engine::MeshRenderer*, TweenData> s_hpBarTweens(300);
KeyedPackedArray<Unit*, SizeTween> s_scaleTweens(20);

}  // namespace

void BattleTweenProcessor::AddDamageTween(Engine::MeshRenderer* renderer, Engine::Mesh* mesh, float startRed,
                                          float startGreen, float damageLenght, float alphaLenght) {
    const TweenData* running = s_hpBarTweens.Find(renderer);
    // A hit that lands while the last one still slides goes on from there.
    const float green = running ? std::max(running->Green(), startGreen) : startGreen;
    s_hpBarTweens.AddOrReplace(renderer,
                               {1, 0, alphaLenght, green, startRed, damageLenght, startRed, mesh, renderer});
}

void BattleTweenProcessor::AddAlphaTweenOnly(Engine::MeshRenderer* renderer, Engine::Mesh* mesh,
                                             float startRed, float alphaStart, float alphaEnd,
                                             float alphaLenght) {
    if (TweenData* running = s_hpBarTweens.Find(renderer)) {
        running->alphaStart = alphaStart;
        running->alphaEnd = alphaEnd;
        running->alphaT = alphaLenght;
    } else {
        s_hpBarTweens.Add(renderer, {alphaStart, alphaEnd, alphaLenght, 0, 0, 0, startRed, mesh, renderer});
    }
}

void BattleTweenProcessor::ChangeExistingAlphaTweenTime(Engine::MeshRenderer* renderer, float newLifeTime) {
    TweenData* running = s_hpBarTweens.Find(renderer);
    if (!running) return;
    running->alphaStart = running->alphaEnd = 1;
    running->alphaT = newLifeTime;
}

void BattleTweenProcessor::RemoveAllExistingTweens(Engine::MeshRenderer* renderer) {
    s_hpBarTweens.RemoveIfExists(renderer);
}

void BattleTweenProcessor::AddScaleTween(Unit* unit, float lenght, float targetScale, float startScale) {
    s_scaleTweens.AddOrReplace(unit, {targetScale, startScale, lenght, lenght, unit});
}

void BattleTweenProcessor::RemoveAllTweensRelatedToUnit(Unit* unit) {
    s_scaleTweens.RemoveIfExists(unit);
}

void BattleTweenProcessor::TickTweens(float delta) {
    for (int i = s_hpBarTweens.Count() - 1; i >= 0; --i) {
        TweenData& tween = s_hpBarTweens.At(i);
        tween.greenChannelT -= delta;
        tween.alphaT -= delta;
        tween.meshToChange->m_colors.assign(4, {tween.startRed, tween.Green(), 1, tween.Alpha()});
        if (tween.alphaT > 0 || tween.greenChannelT > 0) continue;
        if (tween.renderer) tween.renderer->SetEnabled(false);
        s_hpBarTweens.RemoveByIndex(i);
    }
    for (int i = s_scaleTweens.Count() - 1; i >= 0; --i) {
        SizeTween& tween = s_scaleTweens.At(i);
        tween.currentT -= delta;
        const float share = tween.currentT / tween.lenght;
        tween.transformToChange->ChangeGraphicalScale(
            tween.targetSize + (tween.startSize - tween.targetSize) * std::clamp(share, 0.0f, 1.0f));
        if (share <= 0) s_scaleTweens.RemoveByIndex(i);
    }
}

void BattleTweenProcessor::ClearProcessor() {
    s_hpBarTweens.Clear();
    s_scaleTweens.Clear();
}

}  // namespace Brindlemark
