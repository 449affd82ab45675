#pragma once

#include "base/Delegate.h"
#include "base/Object.h"

class Entity;

namespace Engine {
class Material;
}

namespace Brindlemark {

class BrindlemarkLevel;
class Lobby;
class RaidKind;
class Unit;

namespace Data {
class RaidState;
}

/// What a raid's boss does when it isn't fighting.
enum class BossMove { Arrive, Fall, Escape };
void PlayBossMove(Unit* boss, BossMove move);

/// A raid's boss and its escort on the battlefield beside the army, before they are fought.
class BossPreview final : public Object {
  public:
    TYPE_NAME(BossPreview)
    BossPreview(Lobby* lobby, const RaidKind& kind, const Data::RaidState& raid, bool isBossAlone);
    void Destroy();

    /// None when the raid has none.
    Unit* Boss() const;
    /// Until it arrives.
    void Hide() { Show(0); }
    void Arrive(Delegate<void()> then) { Play(BossMove::Arrive, std::move(then)); }
    void Leave(bool isDefeated, Delegate<void()> then) {
        Play(isDefeated ? BossMove::Fall : BossMove::Escape, std::move(then));
    }
    /// Above each group.
    void ShowLevels();

  private:
    /// From 0 to 1.
    void Show(float share);
    void Play(BossMove move, Delegate<void()> then);

    Handle<Entity> m_entity;
    Link<BrindlemarkLevel> m_level{Self()};
    Link<Engine::Material> m_look{Self()};  ///< of all who stand there
};

/// The stones on the field that take the army to the boss. They glow while it can be fought.
class TeleportStones final : public Object {
  public:
    TYPE_NAME(TeleportStones)
    TeleportStones(Lobby* lobby, const RaidKind& kind, bool canFight);
    void Destroy();

  private:
    Handle<Entity> m_entity;
};

}  // namespace Brindlemark
