#pragma once

#include <vector>

#include "base/Object.h"

namespace Engine {
class ObjectTemplate;
}
class PrefabC;
class SoundC;
class TransformC;

namespace Brindlemark {

/// What covers a half of the battlefield, or all of it: the blizzard that an artifact brings.
class BattleWholeScreenEffects final : public Object {
  public:
    TYPE_NAME(BattleWholeScreenEffects)
    /// Over that side's half, from the next tick on. What both sides ask for in one tick comes together.
    void ShowBlizzard(bool enemy, bool withWind);
    void Update(TransformC* field);
    void Destroy();
    /// Such weather over the whole field, from the left or, turned, from the right.
    PrefabC* AddOverBothSides(TransformC* field, const Engine::ObjectTemplate& drawn, bool isTurned);

  private:
    enum class Weather { None, Snow, SnowAndWind };
    void Add(TransformC* field);

    Weather m_player = Weather::None, m_enemy = Weather::None;
    bool m_isWaiting = false;
    std::vector<Handle<PrefabC>> m_shown;
    Handle<SoundC> m_sound;
};

}  // namespace Brindlemark
