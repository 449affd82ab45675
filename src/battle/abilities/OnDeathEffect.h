#pragma once

#include "battle/abilities/Effect.h"
#include "battle/units/Unit.h"

namespace Brindlemark {

/// The base of effects that wait for the death of their targets.
class OnDeathEffect : public Effect {
  public:
    void ApplyTo(Unit* unit) override {
        unit->RemoveAfterDeathCallback(Callback());
        unit->AddAfterDeathCallback(Callback());
    }
    void RemoveFrom(Unit* unit) override {
        if (!unit->m_dead) unit->RemoveAfterDeathCallback(Callback());
    }
    bool WorksOn() const override { return true; }

  protected:
    virtual void Died(Unit* unit) = 0;

  private:
    AfterDeathCallback Callback() { return {this, &OnDeathEffect::OnDeath}; }
    void OnDeath(Unit* unit) {
        unit->RemoveAfterDeathCallback(Callback());
        Died(unit);
    }
};

}  // namespace Brindlemark
