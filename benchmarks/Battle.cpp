#include "benchmarks/Ratio.h"
#include "common/UnitAssets.h"
#include "fights/Battlefield.h"
#include "native/Library.h"
#include "physics/ChipmunkProS.h"
#include "tools/AutoGeometryManager.h"

namespace Brindlemark {
namespace {

using namespace ChipmunkProWrapper;
using namespace Chipmunk;

/// Two armies of all kinds of units in the thick of a fight in which nobody falls. Their figures have no
/// skeletons: `skeleton_pose` has what those cost.
class Melee final : public Battlefield {
  public:
    explicit Melee(int units, bool hasGround = false) {
        m_rank = 15;
        SetUp();
        if (hasGround) NewBattle(LevelWithRock(m_rank, {0, 0}, 8), LevelWithRock(m_rank, {-4, 9}, 6));
        UnitAssets::s_containsBundle = +[](std::string_view) { return true; };
        UnitAssets::s_getBundleContent = +[](std::string_view) { return UnitAssets::BundleContent(); };
        AddArmies(units);
        for (std::vector<Unit*> all = Units(); static_cast<int>(all.size()) > units; all.pop_back())
            all.back()->Destroy();
        Start();
        ucpSpaceSetIterations(3);
        ucpSpaceSetCollisionSlop(0.0001f);
        for (Unit* unit : Units())
            unit->m_uli.health = unit->m_uli.maxHealth = 1e6f;
        for (int i = 0; i < 600; ++i)
            Fight();
    }
    ~Melee() override { TearDown(); }
    void TestBody() override {}

    void Fight() {
        Main::AdvanceClock();
        m_battle->BattleStateUpdate();
        Corbeline::AutoGeometryManager::Update();
        ChipmunkProS::Update(Main::m_gameDeltaTime);
        TransformS::Update();
        EntityManager::Update();
        EndFrame();
    }

    static std::vector<Unit*> Units() {
        std::vector<Unit*> all;
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (Unit* unit : units)
            all.push_back(unit);
        return all;
    }

  private:
    void AddArmies(int units) {
        constexpr const char* kNames[] = {
            "SpearmanGroup", "SwordsmanGroup", "ArcherGroup",    "CrossbowmanGroup",  "WolfGroup",
            "PriestGroup",   "KnightGroup",    "BerserkerGroup", "ShieldbearerGroup", "FrostMageGroup",
            "FireMageGroup", "AssassinGroup",  "BallistaGroup",  "GolemGroup",        "GiantGroup"};
        for (int i = 0; static_cast<int>(Units().size()) < units; ++i) {
            const Vector2 place(-4.0f - static_cast<float>(i / 12) * 3.5f,
                                static_cast<float>(i % 12) * 3 - 16.5f);
            for (const Side side : {Side::Left, Side::Right})
                AddGroup(kNames[static_cast<size_t>(i) % std::size(kNames)], 8, place, side);
        }
    }
};

/// The bodies of the fight in the physics library alone: they are put where they are in the fight, and step
/// on from there.
class Playback {
  public:
    explicit Playback(const std::vector<Unit*>& units) : m_space(cpSpaceNew()) {
        cpSpaceSetIterations(m_space, 3);
        cpSpaceSetCollisionSlop(m_space, 0.0001);
        cpSpaceSetCollisionBias(m_space, 0.001);
        for (const Unit* unit : units) {
            if (!unit->m_cmb || !unit->m_cmb->m_isDynamic) continue;
            cpBody* body = cpSpaceAddBody(m_space, cpBodyNew(unit->m_data->unitMass, INFINITY));
            for (const ChipmunkBodyShape& record : unit->m_cmb->shapes) {
                const bool sensor = &record != &unit->m_cmb->shapes.front();
                cpShape* shape = cpSpaceAddShape(
                    m_space, cpCircleShapeNew(body, unit->m_data->colliderSizeWidth / 2 + (sensor ? 0.1f : 0),
                                              cpvzero));
                cpShapeSetSensor(shape, sensor);
                cpShapeSetElasticity(shape, 0.5);
                m_shapes.push_back({&record, shape});
            }
            m_bodies.push_back({unit->m_cmb->body, body});
        }
    }
    Playback(const Playback&) = delete;

    void Step() {
        for (const auto& [source, body] : m_bodies) {
            cpBodySetPosition(body, ToLibrary(ucpBodyGetPos(source)));
            cpBodySetVelocity(body, ToLibrary(ucpBodyGetVel(source)));
        }
        for (const auto& [source, shape] : m_shapes)
            cpShapeSetFilter(shape, {0, source->categories, source->mask});
        cpSpaceStep(m_space, 1 / 60.0);
    }

  private:
    cpSpace* m_space;
    std::vector<std::pair<ucpBodyId, cpBody*>> m_bodies;
    std::vector<std::pair<const ChipmunkBodyShape*, cpShape*>> m_shapes;
};

Contest Compare(int units, bool hasGround = false) {
    auto melee = std::make_shared<Melee>(units, hasGround);
    auto playback = std::make_shared<Playback>(Melee::Units());
    return {.measured = [melee] { melee->Fight(); }, .baseline = [playback] { playback->Step(); }};
}

/// A tick of a battle with all that units do in it.
const bool g_battles = CompareTimes("battle_tick_500", [] { return Compare(500); }) &&
                       CompareTimes("battle_tick_1495", [] { return Compare(1495); }) &&
                       CompareTimes("battle_tick_ground", [] { return Compare(500, true); });

}  // namespace
}  // namespace Brindlemark
