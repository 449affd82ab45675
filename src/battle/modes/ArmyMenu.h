#pragma once

namespace Brindlemark {

namespace Data {
class LevelMeta;
}

/// A screen outside of battles on which the player arranges an army.
class ArmyMenu {
  public:
    virtual ~ArmyMenu() = default;
};

/// A screen outside of battles that shows an opponent's army.
class ShownOpponent {
  public:
    virtual ~ShownOpponent() = default;
    virtual const Data::LevelMeta* OpponentLevelData() const = 0;
};

}  // namespace Brindlemark
