/*
 * Works out where the units of a group stand, as points relative to the group, together with their
 * mean. Create picks a kind by name, and Construct reads size, count and seed from the group
 * before it has the places calculated. The kinds append to m_formationPositions, so the list has
 * to be empty beforehand. Random kinds seed the shared generator first, which lets a group get the
 * same places again.
 */
#include "battle/units/Formation.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/units/UnitGroup.h"
#include "engine/Time.h"

namespace Brindlemark {

namespace {

/// Straight ranks, one behind the other.
class LineFormation : public Formation {
  public:
    TYPE_NAME(LineFormation)
    void CalculateFormation(int unitCount) override {
        if (unitCount < 2) return SetSingle();
        const int rankSize = RankSize(unitCount);
        const float spacing = m_collisionSize * 1.25f;
        Vector2 sum(0);
        // With 7 units and ranks of 4, the second rank starts at first = 4 and holds 3 units. Its
        // shift is (4 + 4 - 7) / 2 = 0.5, so they stand at -0.5, -1.5 and -2.5 spacings, centred
        // on the full rank's 0 to -3.
        for (int first = 0; first < unitCount; first += rankSize) {
            // A last rank that isn't full stands in the middle.
            const float shift = static_cast<float>(std::max(first + rankSize - unitCount, 0)) / 2;
            const float rank = static_cast<float>(first / rankSize);
            for (int i = 0; i < std::min(rankSize, unitCount - first); ++i) {
                const Vector2 place(-spacing * rank + Jitter(), -spacing * (shift + static_cast<float>(i)));
                m_formationPositions.push_back(place);
                sum += place;
            }
        }
        m_offset = sum / static_cast<float>(unitCount);
    }
    // Each second place of a rank counts as hidden: with ranks of 5, these are places 1 and 3,
    // then 6 and 8.
    bool IsHidden(int place) const override { return place % RankSize(m_unitCount) % 2 == 1; }

  protected:
    virtual float Jitter() { return 0; }

  private:
    // Up to 8 units stand in ranks of 4, 9 to 11 in ranks of 5, more in ranks of 6. The result is
    // at least 1, because callers divide by it and step with it.
    static int RankSize(int unitCount) {
        return std::min(unitCount < 9 ? 4 : unitCount < 12 ? 5 : 6, std::max(unitCount, 1));
    }
};

/// Ranks in which nobody stands quite in line.
class UnEvenLineFormation final : public LineFormation {
  public:
    TYPE_NAME(UnEvenLineFormation)
    void CalculateFormation(int unitCount) override {
        // Must come before the base's loop, which draws one jitter for each place in order.
        SeedGenerator();
        LineFormation::CalculateFormation(unitCount);
    }

  private:
    // Turns a draw of 0 into a quarter of the collision size backwards, 0.5 into no shift and 1
    // into a quarter forwards.
    float Jitter() override { return m_collisionSize * 0.25f * ((SharedRandom().Value() - 0.5f) * 2); }
};

/// A crowd.
class LooseCircleFormation final : public Formation {
  public:
    TYPE_NAME(LooseCircleFormation)
    LooseCircleFormation() { m_looseFormation = true; }
    // The crowd keeps the places it first drew when its number changes, so the list isn't cleared
    // here.
    void ReCalculateFormation(int) override {}
    void CalculateFormation(int unitCount) override {
        SeedGenerator();
        if (unitCount < 2) return SetSingle();
        Vector2 sum(0);
        for (int i = 0; i < unitCount; ++i) {
            // The circle widens with each unit to leave room: 1.65 collision sizes for the first,
            // 2.55 for the tenth.
            const Vector2 place = FreePlace(m_collisionSize * (1.65f + 0.1f * static_cast<float>(i)));
            m_formationPositions.push_back(place);
            sum += place;
        }
        m_offset = sum / static_cast<float>(unitCount);
    }

  private:
    Vector2 FreePlace(float radius) {
        constexpr int kDraws = 1000;
        Vector2 place(0);
        // After the last draw the place is taken even if it is too close to another, so that a
        // crowded circle can't hold up the loop.
        for (int i = 0; i < kDraws; ++i) {
            place = SharedRandom().InsideUnitCircle() * radius;
            if (IsFree(place)) break;
        }
        return place;
    }
    bool IsFree(Vector2 place) const {
        for (const Vector2 taken : m_formationPositions) {
            const Vector2 way = place - taken;
            if (glm::dot(way, way) < m_collisionSize * m_collisionSize) return false;
        }
        return true;
    }
};

}  // namespace

Formation* Formation::Create(const UnitGroup* group) {
    const std::string& name = group->m_data->formation;
    if (name == "unevenLine") return New<UnEvenLineFormation>(group);
    if (name == "looseCircle") return New<LooseCircleFormation>(group);
    if (name != "line")
        LogOnce(LogLevel::Warning,
                "unit group " + group->m_data->name + " has an unknown formation: " + name);
    return New<LineFormation>(group);
}

// Calls the virtual CalculateFormation, which from a constructor of Formation would reach its
// empty version instead of the derived one.
void Formation::Construct(const UnitGroup* group) {
    m_unitCount = group->m_group.unitCount;
    m_collisionSize = group->m_unit->colliderSizeWidth;
    const auto* node = dynamic_cast<UnitGroupNode*>(group->m_graphElement.Get());
    // Without a UnitGroupNode the seed is a fixed -1; 0 from a node asks SeedGenerator to draw
    // one.
    m_formationSeed = node ? node->m_formationSeed : -1;
    CalculateFormation(m_unitCount);
}

void Formation::ReCalculateFormation(int unitCount) {
    m_formationPositions.clear();
    m_offset = Vector2(0);
    CalculateFormation(unitCount);
}

void Formation::SeedGenerator() {
    // The drawn seed is stored, so later calculations repeat it. It starts at 1 because 0 stands
    // for not drawn yet, and the upper bound of at least 2 keeps the range valid when the product
    // is 0 or wraps to a negative number.
    if (m_formationSeed == 0) {
        const int64_t seconds = static_cast<int64_t>(Engine::Time::SinceStart());
        m_formationSeed = SharedRandom().Range(1, std::max(Wrap32(seconds * 21237), 2));
    }
    SharedRandom().Seed(m_formationSeed);
}

// Serves a count of 0 too, so there is one place even then.
void Formation::SetSingle() {
    m_formationPositions.assign(1, Vector2(0));
    m_offset = Vector2(0);
}

}  // namespace Brindlemark
