#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Factory.h"
#include "battle/abilities/Values.h"
#include "battle/units/ITomeEffect.h"

namespace Brindlemark {

namespace Data {
class TomeDataObject;
class TomeEffectDataObject;
}  // namespace Data

/// The base of what tomes do to units. Data names the class and gives its values, among them a number for
/// each level of the tome. A unit gets a copy of its own, with the sum of all its tomes that do the same.
class TomeEffect : public ITomeEffect {
  public:
    /// All that data may name.
    static std::span<const Maker<TomeEffect>> Classes();

    virtual TomeEffect* GetCopy() const = 0;
    virtual void ReadValues(Values& values) {}

    std::string m_effectId;
    std::vector<float> m_values;         ///< by level
    float m_amount = 0;                  ///< of all tomes together
    int m_tomeId = 0;                    ///< under which it files what it gives to the unit
    float m_healthThreshold = 0.5f;      ///< for those that need low health: the highest share
    std::optional<float> m_probability;  ///< in percent, where data has one
};

/// The same effect of one or several tomes of a family.
struct StackedTomeEffectDataObjects {
    const Data::TomeEffectDataObject* effect = nullptr;  ///< of the first of them
    int uniqueID = 0;                                    ///< the same
    std::vector<int> levels;                             ///< of all tomes
};

/// What the effects of all tomes do, read once when their definitions arrive. The first definition of an id
/// holds until the program ends.
class ParsedTomeEffectsTable {
  public:
    static void AddTome(const Data::TomeDataObject& tome);
    static void Shutdown();

    /// None when no tome has such an effect, or when its values are wrong.
    static const TomeEffect* Find(std::string_view type, std::string_view effectId);
    /// Seconds by level, or one number for all; none for effects that don't come again.
    static const std::vector<float>* FindCooldown(std::string_view effectId);

    /// A new one for one unit, or none.
    static TomeEffect* MakeStacked(const StackedTomeEffectDataObjects& stacked);
    /// Each tome adds the number of its level; levels beyond the list count as the highest.
    static float Sum(const std::vector<float>& byLevel, const std::vector<int>& levels);
};

}  // namespace Brindlemark
