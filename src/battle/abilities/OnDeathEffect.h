/*
 * Calls Died for a target after its death: the callback added on applying takes itself off first,
 * so one registration gives one call.
 */
#pragma once

#include "battle/abilities/Effect.h"
#include "battle/units/Unit.h"

namespace Brindlemark {

/// The base of effects that wait for the death of their targets.
class OnDeathEffect : public Effect {
  public:
    void ApplyTo(Unit* unit) override {
        // Applying again must not leave two callbacks on the unit.
        unit->m_callbacks.RemoveAfterDeathCallback(Callback());
        unit->m_callbacks.AddAfterDeathCallback(Callback());
    }
    void RemoveFrom(Unit* unit) override {
        // On a dead unit the callback stays, or Died could be missed.
        if (!unit->m_dead) unit->m_callbacks.RemoveAfterDeathCallback(Callback());
    }
    bool WorksOn() const override { return true; }

  protected:
    virtual void Died(Unit* unit) = 0;

  private:
    AfterDeathCallback Callback() { return {this, &OnDeathEffect::OnDeath}; }
    void OnDeath(Unit* unit) {
        unit->m_callbacks.RemoveAfterDeathCallback(Callback());
        Died(unit);
    }
};

}  // namespace Brindlemark
