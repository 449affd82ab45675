#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <vector>

#include "native/ChipmunkProWrapper.h"

namespace Native {

/// Finds out when shapes of watched types begin and cease to touch. The library could tell as well, but it
/// would compare all sensors in a crowd for that, at three times the cost of the whole simulation.
class Contacts {
  public:
    static constexpr int kTypes = 64;

    void Watch(int typeA, int typeB, bool begin, bool persist, bool separate);

    /// To be called when a shape's type changes: what it touches already is no news.
    void ForgetTypes() { m_isStale = true; }

    void BeforeStep();
    void AfterStep();

    /// Lists the contacts of a shape that is being removed as separated.
    void Remove(uint32_t shape);

    std::vector<ucpCollisionPair>& List(ucpCollisionPhase phase) { return m_lists[static_cast<int>(phase)]; }

  private:
    /// Two shapes that touch, in the order in which contacts are listed.
    struct Touch {
        std::array<int, 2> componentIndexes;
        std::array<uint32_t, 2> serials;
        std::array<uint32_t, 2> shapes;
        auto operator<=>(const Touch&) const = default;
    };

    static Touch TouchOf(uint32_t shapeA, uint32_t shapeB);
    uint8_t& Phases(int typeA, int typeB) { return m_phases[typeA * kTypes + typeB]; }
    template <class FilterOf>
    std::vector<Touch> FindTouching(FilterOf filterOf) const;
    void Report(const Touch& touch, ucpCollisionPhase phase);

    std::array<uint8_t, kTypes * kTypes> m_phases{};  // a bit for each phase in which two types are watched
    std::vector<std::array<int, 2>> m_watched;
    std::vector<Touch> m_touching;
    bool m_isStale = false;
    std::array<std::vector<ucpCollisionPair>, 3> m_lists;
};

}  // namespace Native
