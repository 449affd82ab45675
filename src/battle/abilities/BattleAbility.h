#pragma once

#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "base/Maths.h"
#include "base/Object.h"

class PrefabC;
class TransformC;

namespace Brindlemark {

class Ability;
class BattleFight;
class Unit;
enum class IndicatorTypes;

namespace Data {
class BattleAbilityDataObject;
}

/// What the player casts in a battle: spells at a place, commands to go there, and spurs for the own army.
class BattleAbility : public Object {
  public:
    using Units = std::vector<Ref<Unit>>;

    /// None for a type that there isn't, and for a spell whose record is missing. What shows where it will
    /// strike hangs under `place`.
    static BattleAbility* Make(const Data::BattleAbilityDataObject& data, int playerRank, TransformC* place);
    void Destroy();

    virtual void TakeEffect();
    /// Takes back what lasts. Nothing happens when it has ended already.
    virtual void RemoveEffect() {}
    /// Once per tick.
    virtual void Update();

    // --- Where it will strike. Sizes are the radius, and from 0 to 1 for the marker in its middle.
    void ShowCircle(Vector3 place, float size);
    void ShowMarker(float size);

    /// What lasts has ended.
    Delegate<void()> m_ended;

  protected:
    enum class Which { Own, OwnMelee, OwnRanged, Enemies };
    /// Those who live, in the order in which they joined.
    static Units FindUnits(Which which);
    void StartTimer(float seconds);
    bool IsRunning() const { return m_timer > 0; }
    /// For indicators; another one with each cast.
    int CastId() const { return m_castId; }
    void Unlink() override;

    Vector3 m_place{0};
    float m_circleSize = 0;
    const int m_id = NextId();  ///< under which units have what it gives them

  private:
    static int NextId();
    void MakeCircle(TransformC* place, std::string_view color, float alpha, const char* marker);

    static inline int s_casts = 0;
    int m_castId = 0;
    float m_timer = 0;
    Handle<PrefabC> m_circle, m_marker;
};

}  // namespace Brindlemark
