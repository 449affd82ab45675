#pragma once

#include "base/Log.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"

namespace Brindlemark {

class Unit;

/// What an ability, a buff or a projectile does. Effects aren't there yet: there are only those whose
/// prototypes the database was given.
class Effect : public Object {
  public:
    /// None for an effect without a prototype.
    static Effect* GetEffect(const Data::EffectDataObject* data, Unit* /*applier*/) {
        Effect* effect = UnitDatabase::GetEffectClass(data->effectID);
        if (!effect) LogMissing("effects");
        return effect;
    }
    virtual Effect* GetCopy() const = 0;

    std::string m_name;  ///< the record's id
};

/// States an effect's class.
#define EFFECT(name)                   \
    TYPE_NAME(name)                    \
    Effect* GetCopy() const override { \
        return New<name>(*this);       \
    }

}  // namespace Brindlemark
