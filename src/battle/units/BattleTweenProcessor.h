#pragma once

#include "base/Maths.h"
#include "base/Object.h"
#include "framework/KeyedPackedArray.h"

namespace Engine {
class Mesh;
class MeshRenderer;
}  // namespace Engine

namespace Brindlemark {

class Unit;

/// Moves all health bars of a battle in one pass, and what grows, steps aside or fades of its units.
class BattleTweenProcessor {
  public:
    /// The health drops to `startRed` at once, and a lighter part slides after it from `startGreen`.
    /// All are shares of the full bar. The bar fades in the last half second of `alphaLenght`.
    static void AddDamageTween(Engine::MeshRenderer* renderer, Engine::Mesh* mesh, float startRed,
                               float startGreen, float damageLenght, float alphaLenght);
    static void AddAlphaTweenOnly(Engine::MeshRenderer* renderer, Engine::Mesh* mesh, float startRed,
                                  float alphaStart, float alphaEnd, float alphaLenght);
    /// Fully visible for that long.
    static void ChangeExistingAlphaTweenTime(Engine::MeshRenderer* renderer, float newLifeTime);
    static void RemoveAllExistingTweens(Engine::MeshRenderer* renderer);

    static void AddScaleTween(Unit* unit, float lenght, float targetScale, float startScale);
    /// Its figure glides to its place from where it shows, that far to the side.
    static void AddStepTween(Unit* unit, float aside);
    /// What is left of a unit gets darker after a while, so that the living stand out from it.
    static void AddRemainsTween(Unit* unit, Color color);
    static void RemoveAllTweensRelatedToUnit(Unit* unit);

    static void TickTweens(float delta);
    static void ClearProcessor();
};

}  // namespace Brindlemark
