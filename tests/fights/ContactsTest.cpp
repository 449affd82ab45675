/*
 * Lets random things happen to units from within the collision callbacks of Chipmunk, and checks
 * that bodies and units still match. Fate is registered for pairs of unit types and, on some
 * contacts, kills, destroys, revives, converts or hurls one of the two units. After each tick the
 * bodies are counted against the units, and after each battle their number must be what it was
 * before the armies came. The handlers are global, so every battle takes its own away again.
 */
#include <cmath>

#include "EffectsTest.h"
#include "Long.h"
#include "battle/abilities/ForceEffects.h"
#include "battle/units/UnitDatabase.h"
#include "support/LogReader.h"

namespace Brindlemark {
namespace {

using namespace ChipmunkProWrapper;

/// Does anything to units that touch each other.
class Fate final : public Object {
  public:
    TYPE_NAME(Test.Fate)
    explicit Fate(int seed) : m_random(seed) {}

    void Strike(const ucpCollisionPair& pair, ucpCollisionPhase) {
        const int index = m_random.Range(0, 2) ? pair.ucpComponentIndexA : pair.ucpComponentIndexB;
        const ChipmunkBodyC* body = ChipmunkProS::GetBodyByIndex(index);
        // The Ref holds the unit while the deed below may destroy it.
        const Ref<Unit> unit = body ? Unit::From(body->customObject) : nullptr;
        // Seven of eight contacts pass without a deed, which leaves enough of the armies for the
        // battle to go on.
        if (!unit || unit->m_removed || m_random.Range(0, 8) > 0) return;
        ++m_deeds;
        // The first two still fit into a float, but multiplying them by a few units more makes
        // them infinite; the others are not finite to begin with.
        constexpr float kBeyondAll[] = {1e38f, -1e38f, INFINITY, NAN};
        const float force = kBeyondAll[m_random.Range(0, 4)];
        TargetList targets{{unit.Get(), Vector3(0), Vector3(0)}};
        switch (m_random.Range(0, 15)) {
            case 0:
                return unit->Die(nullptr, DamageType::Melee, false, false, true);
            case 1:
                return unit->Kill(true);
            case 2:
                return unit->Disable();
            case 3:
                return unit->Destroy();
            case 4:
                return unit->m_parent ? unit->m_parent->Destroy() : void();
            case 5:
                return unit->ConsumeAliveUnit(unit);
            case 6:
                return unit->Resurrect(unit, 0.5f);
            case 7:
                return m_effects[0]->Apply(Vector3(0), Vector3(0), targets);
            case 8:
                return m_effects[0]->Remove(targets);
            case 9:
            case 10:
                // Spawned units touch others and may cause more spawning, so this stops once there
                // are more than 100 bodies.
                if (ucpGetTotalBodyCount() > 100) return;
                // The effect was made without an applier; the unit that was struck becomes the one
                // that calls the skeletons.
                m_effects[1]->SetApplier(unit);
                return m_effects[1]->Apply(Vector3(0), Vector3(0), targets);
            case 11:
                return unit->m_body.RecreatePhysicsForEarthWardenStoneMode(m_random.Range(0, 2) == 0);
            case 12:
                return Knockback::ApplyKnockBackForceToUnit(unit, force, {1, force});
            case 13:
                // Puts the body itself beyond all bounds, past the unit's own methods. CheckBodies
                // still expects a finite place after the tick.
                return ucpBodySetPos(body->body, {force, 0});
            case 14:
                unit->Damage(force, nullptr, DamageType::Melee);
                return;
        }
    }

    // Counted before the deed is chosen, so a spawn that is refused for too many bodies counts
    // too.
    int m_deeds = 0;
    std::vector<Ref<Effect>> m_effects;  ///< one that switches sides, and one that spawns

  private:
    // Lets go of the effects, which may still refer to a unit of the battle as their applier.
    void Unlink() override { m_effects.clear(); }
    Random m_random;
};

class ContactsTest : public EffectsTest {
  protected:
    /// Each body of the battle is that of a unit which knows it, or the field's edge.
    static void CheckBodies() {
        // Begins at 1 for the field's edge, which belongs to no unit. A body left behind by its
        // unit makes the total at the end too high, and a unit whose body is gone makes it too
        // low.
        int bodies = 1;
        auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (const Unit* unit : units) {
            if (!unit->m_cmb) continue;
            ++bodies;
            EXPECT_EQ(unit->m_cmb->customObject.Get(), unit);
            const Vector2 place = ucpBodyGetPos(unit->m_cmb->body);
            EXPECT_TRUE(std::isfinite(place.x) && std::isfinite(place.y));
        }
        EXPECT_EQ(ucpGetTotalBodyCount(), bodies);
    }
};

TEST_F(ContactsTest, LeaveNoBodyBehindWhateverTheyDoToUnits) {
    LogReader log;
    int deeds = 0;
    const int battles = WholeOrShort(60, 4);
    for (int battle = 0; battle < battles && !HasFailure(); ++battle) {
        NewBattle();
        // Taken when the battle exists but has no armies, which is the state LeaveBattle has to
        // return to.
        const int before = ucpGetTotalBodyCount();
        for (const float y : {-3.0f, 0.0f, 3.0f})
            for (const Side side : {Side::Left, Side::Right})
                AddGroup(y == 0 ? "WolfGroup" : "SpearmanGroup", 3, {-2, y}, side);
        Start();
        const Ref<Fate> fate = New<Fate>(battle);
        fate->m_effects = {Make("SwitchTeam", "", nullptr),
                           Make("SpawnUnits", R"("unitGroupNames": "SkeletonGroup")", nullptr)};
        const std::initializer_list<ucpCollisionPhase> phases{ucpCollisionPhase::Begin,
                                                              ucpCollisionPhase::Separate};
        // Three types against two give six pairs. The dead are listed on one side only, so
        // contacts between two dead units bring no deeds.
        for (const int type : {CollisionType::PlayerUnit, CollisionType::EnemyUnit, CollisionType::DeadUnit})
            for (const int other : {CollisionType::PlayerUnit, CollisionType::EnemyUnit})
                ChipmunkProS::AddGlobalCollisionHandler({fate.Get(), &Fate::Strike}, type, other, phases);
        for (int tick = 0; tick < 600 && !m_battle->m_ended && !HasFailure(); ++tick) {
            Tick();
            CheckBodies();
        }
        deeds += fate->m_deeds;
        // The same six pairs are taken away before fate goes out of scope at the end of the round,
        // since the handlers call into it.
        for (const int type : {CollisionType::PlayerUnit, CollisionType::EnemyUnit, CollisionType::DeadUnit})
            for (const int other : {CollisionType::PlayerUnit, CollisionType::EnemyUnit})
                ChipmunkProS::RemoveGlobalCollisionHandler(type, other, phases);
        LeaveBattle();
        EXPECT_EQ(ucpGetTotalBodyCount(), before);
    }
    // Without enough deeds the matching counts would prove nothing.
    EXPECT_GT(deeds, 100);
    EXPECT_EQ(log.Text().find("read through"), std::string::npos) << log.Text();
}

}  // namespace
}  // namespace Brindlemark
