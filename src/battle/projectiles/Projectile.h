#pragma once

#include "base/Object.h"

namespace Brindlemark {

/// What units shoot or throw. Projectiles aren't there yet.
class Projectile : public Object {
  public:
    TYPE_NAME(Projectile)
    virtual Projectile* GetCopy() const { return New<Projectile>(*this); }

    std::string m_name;
};

}  // namespace Brindlemark
