#include "battle/units/BattleTweenProcessor.h"

#include <algorithm>

#include "base/Memory.h"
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

struct Tweens {
    KeyedPackedArray<Engine::MeshRenderer*, TweenData> bars{300};
    KeyedPackedArray<Unit*, SizeTween> sizes{20};
};

Tweens& Running() {
    return BattleMemory::Of<Tweens>();
}

}  // namespace

void BattleTweenProcessor::AddDamageTween(Engine::MeshRenderer* renderer, Engine::Mesh* mesh, float startRed,
                                          float startGreen, float damageLenght, float alphaLenght) {
    const TweenData* running = Running().bars.Find(renderer);
    // A hit that lands while the last one still slides goes on from there.
    const float green = running ? std::max(running->Green(), startGreen) : startGreen;
    Running().bars.AddOrReplace(renderer,
                                {1, 0, alphaLenght, green, startRed, damageLenght, startRed, mesh, renderer});
}

void BattleTweenProcessor::AddAlphaTweenOnly(Engine::MeshRenderer* renderer, Engine::Mesh* mesh,
                                             float startRed, float alphaStart, float alphaEnd,
                                             float alphaLenght) {
    if (TweenData* running = Running().bars.Find(renderer)) {
        running->alphaStart = alphaStart;
        running->alphaEnd = alphaEnd;
        running->alphaT = alphaLenght;
    } else {
        Running().bars.Add(renderer, {alphaStart, alphaEnd, alphaLenght, 0, 0, 0, startRed, mesh, renderer});
    }
}

void BattleTweenProcessor::ChangeExistingAlphaTweenTime(Engine::MeshRenderer* renderer, float newLifeTime) {
    TweenData* running = Running().bars.Find(renderer);
    if (!running) return;
    running->alphaStart = running->alphaEnd = 1;
    running->alphaT = newLifeTime;
}

void BattleTweenProcessor::RemoveAllExistingTweens(Engine::MeshRenderer* renderer) {
    Running().bars.RemoveIfExists(renderer);
}

void BattleTweenProcessor::AddScaleTween(Unit* unit, float lenght, float targetScale, float startScale) {
    Running().sizes.AddOrReplace(unit, {targetScale, startScale, lenght, lenght, unit});
}

void BattleTweenProcessor::RemoveAllTweensRelatedToUnit(Unit* unit) {
    Running().sizes.RemoveIfExists(unit);
}

void BattleTweenProcessor::TickTweens(float delta) {
    auto& [bars, sizes] = Running();
    for (int i = bars.Count() - 1; i >= 0; --i) {
        TweenData& tween = bars.At(i);
        tween.greenChannelT -= delta;
        tween.alphaT -= delta;
        tween.meshToChange->m_colors.assign(4, {tween.startRed, tween.Green(), 1, tween.Alpha()});
        if (tween.alphaT > 0 || tween.greenChannelT > 0) continue;
        if (tween.renderer) tween.renderer->SetEnabled(false);
        bars.RemoveByIndex(i);
    }
    for (int i = sizes.Count() - 1; i >= 0; --i) {
        SizeTween& tween = sizes.At(i);
        tween.currentT -= delta;
        const float share = tween.currentT / tween.lenght;
        tween.transformToChange->m_looks.ChangeGraphicalScale(
            tween.targetSize + (tween.startSize - tween.targetSize) * std::clamp(share, 0.0f, 1.0f));
        if (share <= 0) sizes.RemoveByIndex(i);
    }
}

void BattleTweenProcessor::ClearProcessor() {
    Running().bars.Clear();
    Running().sizes.Clear();
}

}  // namespace Brindlemark
