/*
 * Runs the battle's small visual changes from four lists in battle memory: health bars keyed by
 * renderer, and sizes, side steps and remains keyed by unit. The Add methods put in an entry or
 * take over the one under the same key. TickTweens moves them all on by the passed time, writes
 * the results to meshes and units, and drops what is done. The lists are walked backwards so that
 * removing an entry skips none.
 */
#include "battle/units/BattleTweenProcessor.h"

#include <algorithm>

#include "base/Memory.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/StaggeredRanks.h"
#include "battle/units/Unit.h"
#include "engine/Renderer.h"

namespace Brindlemark {

namespace {

constexpr float kSlideTime = 0.4f, kStepTime = 0.5f;

// alphaT and greenChannelT are seconds left and count down; either may run out first.
struct TweenData {
    float alphaStart, alphaEnd, alphaT;
    float greenChannelStart, greenChannelEnd, greenChannelT;
    float startRed;
    Ref<Engine::Mesh> meshToChange;
    Handle<Engine::MeshRenderer> renderer;

    float Green() const {
        // Stays at the start until 0.4 seconds are left, then slides: from 0.8 to 0.5, with 0.2
        // seconds left, it gives 0.65.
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

struct StepTween {
    float aside, left;
    Ref<Unit> unit;
};

struct RemainsTween {
    Color color;
    float age;
    Ref<Unit> unit;
};

struct Tweens {
    KeyedPackedArray<Engine::MeshRenderer*, TweenData> bars{300};
    KeyedPackedArray<Unit*, SizeTween> sizes{20};
    KeyedPackedArray<Unit*, StepTween> steps{300};
    KeyedPackedArray<Unit*, RemainsTween> remains{300};
};

Tweens& Running() {
    return BattleMemory::Of<Tweens>();
}

void TickSteps(float delta) {
    auto& steps = Running().steps;
    for (int i = steps.Count() - 1; i >= 0; --i) {
        StepTween& step = steps.At(i);
        step.left = std::max(step.left - delta, 0.0f);
        const float share = step.left / kStepTime;
        // Eases in and out: with 0.125 of the 0.5 seconds gone, share is 0.75 and the figure still
        // stands at about 0.84 of aside. Since left stops at 0, the last call puts it exactly in
        // place.
        ShowAside(*step.unit, step.aside * share * share * (3 - 2 * share));
        if (share <= 0) steps.RemoveByIndex(i);
    }
}

void TickRemains(float delta) {
    constexpr float kLies = 1.5f, kFades = 0.5f, kDarkness = 1.0f / 3;
    auto& remains = Running().remains;
    for (int i = remains.Count() - 1; i >= 0; --i) {
        RemainsTween& tween = remains.At(i);
        tween.age += delta;
        // Nothing changes for 1.5 seconds, then it darkens over half a second: at age 1.75 share
        // is 0.5 and light about 0.83. It ends at two thirds.
        const float share = std::clamp((tween.age - kLies) / kFades, 0.0f, 1.0f);
        const float light = 1 - kDarkness * share;
        const Color& color = tween.color;
        if (tween.unit->m_corpseIsActive)  // else it was brought back
            tween.unit->m_animation->SetColor({color.r * light, color.g * light, color.b * light, color.a});
        if (share >= 1 || !tween.unit->m_corpseIsActive) remains.RemoveByIndex(i);
    }
}

}  // namespace

void BattleTweenProcessor::AddDamageTween(Engine::MeshRenderer* renderer, Engine::Mesh* mesh, float startRed,
                                          float startGreen, float damageLenght, float alphaLenght) {
    const TweenData* running = Running().bars.Find(renderer);
    // A hit that lands while the last one still slides goes on from there.
    const float green = running ? std::max(running->Green(), startGreen) : startGreen;
    // The slide ends at startRed, where the health already stands.
    Running().bars.AddOrReplace(renderer,
                                {1, 0, alphaLenght, green, startRed, damageLenght, startRed, mesh, renderer});
}

void BattleTweenProcessor::AddAlphaTweenOnly(Engine::MeshRenderer* renderer, Engine::Mesh* mesh,
                                             float startRed, float alphaStart, float alphaEnd,
                                             float alphaLenght) {
    // A bar that is already moving keeps its health share and its slide; only its opacity changes.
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
    // With equal ends Alpha() gives 1 throughout, so the bar goes out at the end without a fade.
    running->alphaStart = running->alphaEnd = 1;
    running->alphaT = newLifeTime;
}

void BattleTweenProcessor::RemoveAllExistingTweens(Engine::MeshRenderer* renderer) {
    Running().bars.RemoveIfExists(renderer);
}

void BattleTweenProcessor::AddScaleTween(Unit* unit, float lenght, float targetScale, float startScale) {
    Running().sizes.AddOrReplace(unit, {targetScale, startScale, lenght, lenght, unit});
}

void BattleTweenProcessor::AddStepTween(Unit* unit, float aside) {
    Running().steps.AddOrReplace(unit, {aside, kStepTime, unit});
}

void BattleTweenProcessor::AddRemainsTween(Unit* unit, Color color) {
    Running().remains.AddOrReplace(unit, {color, 0, unit});
}

// Health bars are not touched, as they are keyed by renderer; RemoveAllExistingTweens takes those.
void BattleTweenProcessor::RemoveAllTweensRelatedToUnit(Unit* unit) {
    Running().sizes.RemoveIfExists(unit);
    Running().steps.RemoveIfExists(unit);
    Running().remains.RemoveIfExists(unit);
}

void BattleTweenProcessor::TickTweens(float delta) {
    auto& bars = Running().bars;
    auto& sizes = Running().sizes;
    for (int i = bars.Count() - 1; i >= 0; --i) {
        TweenData& tween = bars.At(i);
        tween.greenChannelT -= delta;
        tween.alphaT -= delta;
        tween.meshToChange->m_colors.assign(4, {tween.startRed, tween.Green(), 1, tween.Alpha()});
        // The entry stays until both times have run out, whichever is longer.
        if (tween.alphaT > 0 || tween.greenChannelT > 0) continue;
        if (tween.renderer) tween.renderer->SetEnabled(false);
        bars.RemoveByIndex(i);
    }
    for (int i = sizes.Count() - 1; i >= 0; --i) {
        SizeTween& tween = sizes.At(i);
        tween.currentT -= delta;
        // currentT starts at lenght, so share runs from 1, which is startSize, down to 0, which is
        // targetSize.
        const float share = tween.currentT / tween.lenght;
        tween.transformToChange->m_looks.ChangeGraphicalScale(
            tween.targetSize + (tween.startSize - tween.targetSize) * std::clamp(share, 0.0f, 1.0f));
        if (share <= 0) sizes.RemoveByIndex(i);
    }
    TickSteps(delta);
    TickRemains(delta);
}

void BattleTweenProcessor::ClearProcessor() {
    Tweens& running = Running();
    // The lists not named here start afresh from their defaults, while remains is carried over, so
    // the dead go on darkening after the clearing.
    running = {.remains = std::move(running.remains)};
}

}  // namespace Brindlemark
