#pragma once

#include "base/Object.h"

class Entity;
class TransformC;

namespace Brindlemark {

class Unit;

/// The dashed rings that turn around a unit while armies are arranged, and show how far it reaches.
class UnitRangeRings {
  public:
    explicit UnitRangeRings(Unit& unit) : m_unit(unit) {}

    void CreateRangeVisuals();
    void DeleteRangeVisuals();

  private:
    void CreateRangeVisuals(float range);

    Unit& m_unit;
    Handle<Entity> m_rangeVisualEntity;
    Handle<TransformC> m_rangeTC;
};

}  // namespace Brindlemark
