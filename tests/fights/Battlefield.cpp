/*
 * Sets up a whole battle without the real game around it, and drives it tick by tick for the fight
 * tests. SetUp loads the shipped definitions and assets, installs a small game object as the
 * current one and opens a first battle. A test then adds groups, artifacts, talents or casts to
 * either side, starts the battle and steps it, while DuringStates advances fight, casts, ground
 * and physics. NewBattle and TearDown both go through LeaveBattle, which takes the old battle
 * apart before its physics space is freed.
 */
#include "Battlefield.h"

#include "backend/core/Call.h"
#include "battle/artifacts/ArmyEffects.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/modes/ScreenShake.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitObjectPool.h"
#include "common/Settings.h"
#include "common/UnitAssets.h"
#include "content/AssetBundleManager.h"
#include "content/ResourceManager.h"
#include "data/Abilities.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Config.h"
#include "data/FileVersions.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "engine/Audio.h"
#include "engine/Files.h"
#include "engine/Template.h"
#include "framework/SpriteAnimator.h"
#include "framework/VisualHelpers.h"
#include "level/LevelManager.h"
#include "level/LevelSerializer.h"
#include "physics/ChipmunkProS.h"
#include "support/EmptyGame.h"
#include "tools/AutoGeometryManager.h"
#include "tools/ground/AutoGeometryNode.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

/// Only has the battle as its screen.
struct TestGame final : EmptyGame {
    TYPE_NAME(Test.Game)
    void RemoveComponent(BasicComponent* component) override {
        if (component->m_componentType == ComponentType::Unit) BrindlemarkUnitSystem::RemoveUnit(component);
    }
    // Between battles there is no state to offer, so the search yields null.
    void* FindActiveState(void* (*match)(State*)) override { return m_battle ? match(m_battle) : nullptr; }
    void Unlink() override { m_battle = nullptr; }

    Ref<BattleFight> m_battle;
};

TestGame* Game() {
    // The unchecked cast holds only while SetUp's TestGame is the current game.
    return static_cast<TestGame*>(Main::m_currentGame.Get());
}

}  // namespace

// The player and level data start out empty, so that a battle without artifacts or talents still
// has objects to read; GiveArtifacts and GiveTalents fill in or replace them.
void Battlefield::Battle::Construct(int rank) {
    m_rank = rank;
    m_stateEntity = EntityManager::AddEntityWithTC("battle")->p_entity;
    m_playerSideValues = New<SideDependantUnitValues>();
    m_opponentSideValues = New<SideDependantUnitValues>();
    m_playerData = New<Data::PlayerData>();
    m_playerData->resources = New<Data::PlayerResources>();
    m_currentLevelData = New<Data::LevelData>();
    m_opponentLevelData = New<Data::LevelData>();
    BrindlemarkUnitSystem::ForgetBattle();
    StartBerserkTimer();
}

void Battlefield::Battle::Begin() {
    const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    // Tomes are prepared for the units on the field at this moment, so armies have to be placed
    // before the battle begins.
    for (Unit* unit : units)
        unit->m_tomes.InitializeTomesForBattle(unit->m_parent);  // in the game, while they dance
    PopulateBattleStatEntries();
    StartFight();
}

void Battlefield::Battle::Leave() {
    ClearField();
    EntityManager::RemoveEntity(m_stateEntity);
    Retire();
}

void Battlefield::SetUp() {
    ScreenTest::SetUp();
    // A function-local static is initialized once per process, so the classes are added for the
    // first test only, though SetUp runs for each. The comma expression merely supplies a value to
    // store.
    [[maybe_unused]] static const bool areClassesKnown =
        (Engine::AddComponentClasses(FrameworkComponents()), true);
    BrindlemarkLevel::AddClasses();
    Corbeline::AddGroundClasses();
    UnitDatabase::Initialize();
    BrindlemarkUnitSystem::Initialize();
    BrindlemarkUnitSystem::StartFrom({});  // whatever fought before
    m_game = Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
    GameConfig::SetConfig(*m_game->definitions);
    Definitions::AddDefinitions(*m_game->definitions);
    Corbeline::Config::Initialize();
    Corbeline::FileVersions::Initialize();
    Corbeline::AssetBundleManager::Initialize();
    Corbeline::AssetBundleManager::LoadAssetBundles();
    // UnitAssets and SpriteAnimator reach the assets through these function pointers, which are
    // therefore set before the first battle.
    UnitAssets::s_containsBundle = &Corbeline::AssetBundleManager::ContainsBundle;
    UnitAssets::s_getBundleContent = &Corbeline::AssetBundleManager::GetResources;
    UnitAssets::s_addBundleReference = &Corbeline::AssetBundleManager::AddBundleRef;
    SpriteAnimator::s_findAnimations = &UnitAssets::FindAnimations;
    New<UnitObjectPool>(10, ResourceManager::GetObjectTemplate("Shadow_Template"), 10, 5);
    // NewBattle stores the battle in the current game, so the game has to be there first.
    Main::m_currentGame = New<TestGame>();
    NewBattle();
}

void Battlefield::TearDown() {
    // Comes first because leaving still needs the current game, the levels and the physics, all of
    // which are let go further down.
    LeaveBattle();
    Main::m_currentGame = nullptr;
    m_game = nullptr;
    UnitObjectPool::Shutdown();
    SideDependantUnitValues::Shutdown();
    GameConfig::Shutdown();
    UnitDatabase::Shutdown();
    Corbeline::AssetBundleManager::Shutdown();
    Corbeline::FileVersions::Shutdown();
    Corbeline::Settings::Shutdown();
    // GiveTalents turns this on; without the reset it would carry over into the next test.
    Corbeline::Settings::isChinaUI = false;
    Corbeline::Config::Shutdown();
    ScreenTest::TearDown();
    BrindlemarkUnitSystem::Shutdown();
    ChipmunkProS::Shutdown();
    Engine::Audio::Close();
}

void Battlefield::Define(const std::string& members) {
    auto* meta = Corbeline::DataObject::FromJSON<Data::MetaDataObject>("{" + members + "}");
    // A failed assertion returns from this function alone: the test is marked as failed, but the
    // caller goes on.
    ASSERT_TRUE(meta);
    Definitions::AddDefinitions(*meta);
}

// The name "Ox" gives a unit "OxUnit" and a group "OxGroup" that has one of them at level 1. Extra
// members are appended to the unit, and the comma before them is supplied here.
void Battlefield::DefineFigure(const std::string& name, const std::string& members) {
    Define(R"("units": [{"defaultSkin": "spearman", "movementType": "static", "colliderShape": "circle",
                "colliderSizeWidth": 1, "unitMass": 9, "baseHealth": 100, "name": ")" +
           name + R"(Unit")" + (members.empty() ? "" : ", ") + members + R"(}],
              "groups": [{"name": ")" +
           name + R"(Group", "unitName": ")" + name + R"(Unit", "formation": "line",
                          "parameters": [{"level": 1, "parameters": {"unitCount": "1"}}]}])");
}

// Empty bytes stand for an empty level; others must hold a serialized one, such as LevelWithRock
// returns. The physics space is made before the battle and levels, and the battle is known to the
// game before any level is built.
void Battlefield::NewBattle(ByteView stored, ByteView storedOpponent) {
    LeaveBattle();
    ChipmunkProS::Initialize();
    // Without gravity, bodies move only by what the battle and their collisions do to them.
    ucpSpaceSetGravity(Vector2(0));
    m_battle = New<Battle>(m_rank);
    Game()->m_battle = m_battle;
    BattleFight::CountStats();
    const auto levelOf = [this](ByteView bytes, bool isOpponent) {
        auto* level =
            bytes.empty()
                ? New<BrindlemarkLevel>(100, 100)
                : dynamic_cast<BrindlemarkLevel*>(LevelSerializer::DeSerializeLevelFromBytes(bytes));
        // The cast also gives null for a level of another class, so both that and a failed read
        // end here.
        if (!level) throw std::invalid_argument("that is no army");
        level->SetLevelSize(static_cast<float>(m_rank));
        level->UseLayer(0);
        // The side is marked before the stored elements are assembled.
        if (isOpponent) level->MarkAsOpponent();
        if (!bytes.empty()) level->m_currentLayer->Assemble();
        return level;
    };
    m_battle->m_currentLevel = levelOf(stored, false);
    m_battle->m_opponentLevel = levelOf(storedOpponent, true);
    LevelManager::NewLevel(m_battle->m_currentLevel.Get());
}

Bytes Battlefield::LevelWithRock(int rank, Vector2 place, float size) {
    using namespace Corbeline;
    Ref<BrindlemarkLevel> level = New<BrindlemarkLevel>(100, 100);
    level->SetLevelSize(static_cast<float>(rank));
    level->UseLayer(0);
    auto* ground = New<AutoGeometryNode>(New<AutoGeometryElement>());
    // A reference into the node's own layer, so sizing and painting it changes the ground that is
    // saved below.
    Mask& mask = ground->ActiveLayer()->m_data;
    mask = Mask(level->m_currentLayer->m_layerWidth, level->m_currentLayer->m_layerHeight);
    // Places count from the middle of the field: in a mask 100 wide, an x of -10 is painted at 40.
    const Vector2 middle = Vector2(mask.width, mask.height) * 0.5f;
    Paint(mask, Brush(size, false, 1, 0.8f), place + middle, AGDrawMode::ADD, true);
    level->m_currentLayer->AddElement(ground);
    const Bytes bytes = LevelSerializer::SerializeLevelToBytes(level);
    // The level served only to produce the bytes, which NewBattle can take for either side.
    level->Destroy();
    return bytes;
}

void Battlefield::LeaveBattle() {
    if (!m_battle) return;
    // Casts go before the battle, since their transforms hang on its state entity, which Leave
    // removes. The exchange leaves m_casts empty, so no later tick updates a destroyed cast.
    for (const Ref<BattleAbility>& cast : std::exchange(m_casts, {}))
        cast->Destroy();
    m_battle->Leave();
    LevelManager::DestroyCurrentLevel();
    Game()->m_battle = nullptr;
    m_battle = nullptr;
    // DuringStates returns at once while m_battle is null, so it advances neither fight nor
    // physics in these ticks. The space is freed only after them.
    Step(2);
    ChipmunkProS::Free();
}

UnitGroup* Battlefield::AddGroup(const std::string& name, int level, Vector2 place, Side side,
                                 const std::vector<std::string>& tomes) {
    const UnitGroupData* data = UnitDatabase::GetUnitGroup(name);
    if (!data) throw std::invalid_argument("no unit group " + name);
    BrindlemarkLevel* army = side == Side::Left ? m_battle->m_currentLevel : m_battle->m_opponentLevel;
    UnitGroupNode::Skills skills;
    // A tome's position in the list is its slot: the first goes to slot 0, the second to slot 1.
    for (size_t slot = 0; slot < tomes.size(); ++slot)
        skills[static_cast<int>(slot)] = New<Data::InventorySkill>(tomes[slot]);
    auto* node = New<UnitGroupNode>(data, Vector3(place, 0), level, "", skills, "");
    // Both flags follow from the side and are set before Assemble, after which the node's unit
    // group is fetched.
    node->m_enemy = node->m_flipped = side == Side::Right;
    army->m_currentLayer->AddElement(node);
    node->Assemble();
    return node->GetUnitGroup();
}

void Battlefield::AddArmy(const Backend::ArmyRows& rows, int level, Side side, float back) {
    AddArmy(*Backend::BuildArmy(*m_game->definitions, rows, level, ""), side, back);
}

void Battlefield::AddArmy(const Data::LevelMeta& army, Side side, float back) {
    // The shift has the same sign for both sides: with a back of 5, a group at x = -3 is placed at
    // -8.
    for (const Ref<UnitGroupLevelInfo>& group : army.unitGroupsOnSlide)
        AddGroup(group->unitType, group->unitLevel, {group->positionX - back, group->positionY}, side);
}

// Replaces the side's level data as a whole. On the right that object also holds the commander, so
// GiveArtifacts has to come before GiveTalents there, or the talents are lost. The result is
// returned so that a test can adjust it further.
Data::LevelData* Battlefield::GiveArtifacts(Side side, const std::vector<std::string>& artifacts) {
    auto* army = New<Data::LevelData>();
    for (const std::string& id : artifacts) {
        auto* item = New<Artifacts::ArtifactInventoryItem>();
        item->artifactId = id;
        item->tier = item->level = 9;
        item->attunements = New<Artifacts::ArtifactAttunementValues>();
        item->attunements->tier = item->tier;
        item->attunements->rolls = {5000, 9000, 9000};
        army->artifacts.emplace_back(item);
    }
    (side == Side::Left ? m_battle->m_currentLevelData : m_battle->m_opponentLevelData) = army;
    return army;
}

void Battlefield::GiveTalents(Side side, const std::vector<std::string>& talents) {
    constexpr int kLevel = 5;
    auto* commander = New<CommanderSlotConfig>();
    commander->commanderId = "captainAda";
    commander->active = true;
    commander->attachedTalents = talents;
    // Each talent needs two entries: its id among the attached ones and an upgrade record that
    // gives its level.
    for (const std::string& id : talents) {
        auto* talent = New<UpgradedTalentsConfig>();
        talent->talentId = id;
        talent->currentLevel = kLevel;
        commander->upgradedTalents.emplace_back(talent);
    }
    Corbeline::Settings::isChinaUI = true;  // else only opponents have commanders
    if (side == Side::Left) {
        // The left side's commander belongs to the player's resources, not to the level data, so
        // here the order with GiveArtifacts doesn't matter.
        m_battle->m_playerData->resources->commanders = {commander};
    } else {
        m_battle->m_opponentLevelData->commander = commander->Equipped();
    }
}

std::set<std::string> Battlefield::TakeUp(Side side) {
    std::set<std::string> called;
    Artifacts::ArmyEffects(*m_battle, side == Side::Right, called).ProcessArmy();
    return called;
}

void Battlefield::Cast(const std::string& type, Vector3 place) {
    Data::BattleAbilityDataObject data;
    data.abilityType = type;
    // Any type other than "FireBall" gets the skeleton ability, so a further type needs its own id
    // here.
    data.abilityAbilityId = type == "FireBall" ? "BattleAbilityFireballCast" : "BattleAbilitySpawnSkeletons";
    data.targetingSize = 3.5f;
    data.effectDuration = 5;
    const Ref<BattleAbility> cast =
        BattleAbility::Make(data, m_rank, TransformS::AddComponent(m_battle->m_stateEntity));
    ASSERT_TRUE(cast) << type;
    cast->ShowCircle(place, 3);
    cast->TakeEffect();
    // Kept so that DuringStates updates it in each tick and LeaveBattle destroys it.
    m_casts.push_back(cast);
}

void Battlefield::DuringStates() {
    if (!m_battle) return;
    // Before the start only the fight itself stands still; casts, ground and physics already run.
    if (m_battle->m_started) m_battle->BattleStateUpdate();
    for (const Ref<BattleAbility>& cast : m_casts)
        cast->Update();
    Corbeline::AutoGeometryManager::Update();
    // Physics comes last, so it moves the bodies after the fight and the casts have acted in this
    // tick.
    ChipmunkProS::Update(Main::m_gameDeltaTime);
}

BattleFight::EndResult Battlefield::FightToTheEnd() {
    // The limit is 18000 ticks, five minutes at 60 a second, so a battle that neither side can
    // finish doesn't hang the test. The result is then asked for all the same.
    for (int tick = 0; tick < 5 * 60 * 60 && !m_battle->m_ended; ++tick)
        Step();
    return m_battle->GetEndResult();
}

void Battlefield::WatchBlows() {
    m_blows.clear();
    auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    // Only units already on the field are watched, so this has to follow the placing of armies;
    // units that appear later go unrecorded.
    for (Unit* unit : units) {
        unit->m_callbacks.AddOnDamageDealtCallback(
            {unit, [this](Unit* by, Ability*, Unit* on) { m_blows.push_back({by, on}); }});
    }
}

uint64_t Battlefield::Digest() const {
    // Starting from the random state tells two runs apart when one drew more numbers, even if
    // their units look alike.
    uint64_t digest = SharedRandom().State();
    const auto add = [&digest](auto value) {
        // The multiplication after each xor makes the order of the values count. std::hash may
        // differ between standard libraries, so compare digests only within one build.
        digest = (digest ^ std::hash<decltype(value)>()(value)) * 0x100000001B3u;
    };
    const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    for (const Unit* unit : units) {
        add(unit->m_unitId);
        add(unit->m_uli.health);
        add(unit->m_dead);
        // Without m_cmb there is no body to ask for a place, so such a unit counts with its id,
        // health and death alone.
        if (!unit->m_cmb) continue;
        const Vector2 place = ucpBodyGetPos(unit->m_cmb->body);
        add(place.x);
        add(place.y);
    }
    return digest;
}

std::vector<Unit*> Battlefield::UnitsOf(const UnitGroup* group) {
    std::vector<Unit*> units;
    // The cast is unchecked: each child of the group has to be a Unit.
    for (const Ref<UnitBase>& child : group->m_children)
        units.push_back(static_cast<Unit*>(child.Get()));
    return units;
}

int Battlefield::Living(const UnitGroup* group) {
    // Counts by the m_dead flag, so the dead who are still among the group's children are left
    // out.
    return static_cast<int>(
        std::ranges::count_if(UnitsOf(group), [](const Unit* unit) { return !unit->m_dead; }));
}

}  // namespace Brindlemark
