/*
 * Runs a battle from its start to its clean-up. StartFight raises the walls, applies the effects
 * due at the start and starts both armies' groups. From then on BattleStateUpdate calls
 * FightUpdate, which lets artifacts, tweens, units, slow motion and the berserk timer take their
 * turns until the fight is over. EndFight fixes the result and CelebrationUpdate takes over, until
 * ClearField removes the armies. Units, projectiles and artifact effects are found in the registry
 * of BrindlemarkUnitSystem, while the phase, time scale and berserk count are kept here.
 */
#include "battle/modes/BattleFight.h"

#include "base/Memory.h"
#include "base/Walk.h"
#include "battle/abilities/Buff.h"
#include "battle/abilities/Effect.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/Walls.h"
#include "battle/modes/HuntManager.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/BattleTweenProcessor.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "common/Settings.h"
#include "content/SoundManager.h"
#include "data/Abilities.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Player.h"
#include "data/Tomes.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"

namespace Brindlemark {

namespace {

using System = BrindlemarkUnitSystem;

/// Tells all of a list, from the last one to the first: those who are told may leave it meanwhile.
template <class List, class Tell>
void ForEach(List& list, Tell tell) {
    for (int i = list.Count() - 1; i >= 0; --i) {
        // One call may remove several: if the last of 5 leaves only 2 behind, indexes 3 and 2 are
        // skipped and the walk goes on at 1. What is appended meanwhile isn't told.
        if (i >= list.Count()) continue;
        auto* item = list.At(i).Get();
        Guarded(item, "battle", [&] { tell(item); });
    }
}

template <class Tell>
void ForEachUnit(Tell tell) {
    ForEach(System::Get().m_singleUnits, tell);
}

/// A copy of the list, since they may change it.
void CallEach(const char* place, std::vector<Delegate<void()>> actions) {
    for (const Delegate<void()>& action : Backwards(actions))
        Guarded(place, action);
}

// Stops exactly at the target: from 0.95 towards 1 with a step of 0.1 it gives 1. UpdateSlowMotion
// relies on this to see that normal speed is reached.
float Moved(float value, float target, float step) {
    return value < target ? std::min(value + step, target) : std::max(value - step, target);
}

}  // namespace

int BattleFight::GetPlayerRank() const {
    return m_playerData ? m_playerData->rank : 0;
}

void BattleFight::BattleStateUpdate() {
    if (m_subState == BattleSubState::BATTLE) FightUpdate();
    // Not an else: EndFight sets RESULTS within FightUpdate, so the celebration can begin in the
    // same call.
    if (m_subState == BattleSubState::RESULTS) CelebrationUpdate();
}

void BattleFight::Pause(State* screen, bool paused) {
    // Not only the bodies: units that leap or were thrown into the air would go on otherwise.
    if (Main::m_currentGame) paused ? Main::m_currentGame->PauseAll() : Main::m_currentGame->ResumeAll();
    auto* fight = dynamic_cast<BattleFight*>(screen);
    // Other screens pause the game, too, but only a fight keeps the flag and silences its sounds.
    if (!fight) return;
    fight->m_paused = paused;
    paused ? SoundManager::PauseActiveSounds() : SoundManager::ResumeActiveSounds();
}

void BattleFight::StartBattle() {
    StartFight();
}

void BattleFight::Surrender(const std::string&) {
    // Counts only during the battle and only once, so the sound isn't repeated. The units fall in
    // the next FightUpdate.
    if (m_subState != BattleSubState::BATTLE || std::exchange(m_surrender, true)) return;
    SoundManager::PlayUISound("/UIButtonGeneral");
}

namespace {

// An empty side means that nobody asked for its statistics, which differs from statistics without
// entries.
struct BattleStats {
    std::optional<BattleFight::StatEntries> player, enemy;
};

}  // namespace

BattleFight::StatEntries* BattleFight::StatsOf(bool enemy) {
    auto& [player, opponent] = BattleMemory::Of<BattleStats>();
    auto& entries = enemy ? opponent : player;
    return entries ? &*entries : nullptr;
}

// Begins anew: entries from an earlier call are dropped.
void BattleFight::CountStats() {
    auto& [player, enemy] = BattleMemory::Of<BattleStats>();
    player.emplace();
    enemy.emplace();
}

// Counts up to one below the maximum and then goes on at 0, so an id comes back after a full
// round.
int BattleFight::GetUniqueEffectID() {
    Effect_Rolling_Identity = (Effect_Rolling_Identity + 1) % EFFECT_ROLLING_MAX_VALUE;
    return Effect_Rolling_Identity;
}

void BattleFight::FightUpdate() {
    CurrentAliveUnitCount = m_enemyUnitCount + m_ownUnitCount;
    // A draw kills both sides, a surrender only the player's. Neither ends the fight at this
    // point; that is left to the test at the bottom.
    if (m_surrender || m_draw) {
        ForEachUnit([this](Unit* unit) {
            if (m_draw || !unit->m_enemy) unit->EmergencyKill();
        });
    }
    System::Registry& system = System::Get();
    // These effects wait for the first update, unlike the once-on-start ones, which StartFight
    // applies before the groups start.
    if (m_ticks == 0)
        System::ActivateOnStartArtifactEffects(*system.m_playerArtifactEffects,
                                               *system.m_enemyArtifactEffects, this);
    Artifacts::TakeEffects(system.m_cooldownArtifactEffects, nullptr, this);
    BattleTweenProcessor::TickTweens(Main::m_gameDeltaTime);
    System::GamePlayUpdate();
    UpdateSlowMotion();
    ++m_ticks;
    BerserkTimerUpdate();
    SoundManager::Update();
    if (IsFightOver()) EndFight();
}

// Goes from normal speed to slowing at a touch, to accelerating at its release, and back to normal
// once the scale is 1. An update that switches the state leaves the scale as it is; the change
// begins with the next one.
void BattleFight::UpdateSlowMotion() {
    const bool touching = IsSlowDownAreaTouched();
    switch (m_slowDownState) {
        case SlowDownState::Slowing:
            if (!touching) {
                m_slowDownState = SlowDownState::Accelerating;
                break;
            }
            m_currentTimeScale = std::max(m_currentTimeScale - Main::GetDeltaTime() * TIMESCALE_CHANGE_SPEED,
                                          m_draggingAbilityTimeScaleFactor * MIN_SLOWDOWN_TIMESCALE);
            // The factor holds for one update, so a lower limit has to be asked for each time.
            // Without that, the next std::max lifts the scale straight back to the usual minimum.
            m_draggingAbilityTimeScaleFactor = 1;
            break;
        case SlowDownState::Accelerating:
            // Touched again before full speed: the health bars haven't been hidden yet, so they
            // needn't be shown anew.
            if (touching) {
                m_slowDownState = SlowDownState::Slowing;
                break;
            }
            m_currentTimeScale = Moved(m_currentTimeScale, 1, Main::m_dt * TIMESCALE_CHANGE_SPEED);
            if (m_currentTimeScale < 1) break;
            HideAllHealthBars();
            m_slowDownState = SlowDownState::NormalSpeed;
            break;
        case SlowDownState::NormalSpeed:
            if (!touching) break;
            m_slowDownState = SlowDownState::Slowing;
            ForEachUnit([](Unit* unit) { unit->ShowHealthBarDuringSlowDown(); });
            break;
    }
    Main::SetTimeScale(m_currentTimeScale);
}

void BattleFight::EndFight() {
    // Comes before the result is taken, so what it does to the unit counts still matters.
    BeforeEnd();
    ForEachUnit([](Unit* unit) { unit->EndBattle(); });
    BattleTweenProcessor::ClearProcessor();
    m_subState = BattleSubState::RESULTS;
    m_ended = true;
    // From here on GetEndResult returns this stored value, whatever happens to the units during
    // the celebration.
    m_endResult = GetEndResult();
    m_draw = m_endResult == EndResult::Draw;
    FightEnded(*m_endResult);
}

// The fight may have ended in slow motion, so the scale still has to climb back to 1.
// GamePlayUpdate is no longer called in this phase, which is why units and projectiles are updated
// here.
void BattleFight::CelebrationUpdate() {
    m_currentTimeScale = Moved(m_currentTimeScale, 1, Main::GetDeltaTime() * TIMESCALE_CHANGE_SPEED);
    Main::SetTimeScale(m_currentTimeScale);
    BattleTweenProcessor::TickTweens(Main::m_gameDeltaTime);
    CallEach("celebration", System::Get().m_battleCelebrationUpdateActions);
    ForEachUnit([](Unit* unit) { unit->BattleEndCelebrationUpdate(); });
    ForEach(System::Get().m_projectiles, [](Projectile* projectile) { projectile->Update(); });
}

// A stored result comes first, then a declared draw, then the counts: 2 own units against 0 are a
// victory, 0 against 3 a defeat, and 0 against 0 a draw.
BattleFight::EndResult BattleFight::GetEndResult() const {
    if (m_endResult) return *m_endResult;
    if (m_draw) return EndResult::Draw;
    if (m_ownUnitCount > 0) return m_enemyUnitCount > 0 ? EndResult::InProgress : EndResult::Victory;
    return m_enemyUnitCount > 0 ? EndResult::Defeat : EndResult::Draw;
}

void BattleFight::StartFight() {
    CreateLevelBounds();
    System::Registry& system = System::Get();
    System::ActivateOnceOnStartArtifactEffects(*system.m_playerArtifactEffects,
                                               *system.m_enemyArtifactEffects, this);
    // Tomes work on the units before their groups start the battle.
    ApplyOnMatchStartTomeEffects();
    for (const Ref<UnitGroup>& group : GroupsOf(m_currentLevel))
        group->StartBattle();
    for (const Ref<UnitGroup>& group : GroupsOf(m_opponentLevel)) {
        group->StartBattle();
        if (group->m_TC->parent) TransformS::UnparentComponent(group->m_TC, true);
    }
    System::ReverseUnitOrdering();
    System::ResetUnitIds();
    System::IndexUnits();
    m_subState = BattleSubState::BATTLE;
    m_started = true;
    m_slowDownState = SlowDownState::NormalSpeed;
    m_currentTimeScale = 1;
}

// The levels and side values go first, then the clean-up actions run, and only then is the
// registry forgotten, since the actions are taken from it.
void BattleFight::ClearField() {
    if (m_currentLevel) LevelManager::ClearCurrentLevel(false);
    if (m_opponentLevel) m_opponentLevel->Destroy();
    m_opponentLevel = nullptr;
    for (Ref<SideDependantUnitValues>* side : {&m_playerSideValues, &m_opponentSideValues}) {
        if (*side) (*side)->Destroy();
        *side = nullptr;
    }
    CallEach("battle's end", std::move(System::Get().m_afterBattleCleanUpActions));
    System::ForgetBattle();
    if (m_berserkBuff) m_berserkBuff->Destroy();
    m_berserkBuff = nullptr;
    EntityManager::Update();
}

// Gives a list of its own, so a loop over it isn't disturbed when the level's list changes. A
// missing level counts as one without groups.
std::vector<Ref<UnitGroup>> BattleFight::GroupsOf(const BrindlemarkLevel* level) {
    return level ? level->GetAllUnitGroups() : std::vector<Ref<UnitGroup>>();
}

// Adds up the living units of all the player's groups with this name: two such groups with 4 and 3
// alive give 7.
int BattleFight::CurrentUnitCountForPlayer(const std::string& groupName) const {
    int count = 0;
    for (const Ref<UnitGroup>& group : GroupsOf(m_currentLevel))
        if (group->m_data->name == groupName) count += group->m_childAliveCount;
    return count;
}

void BattleFight::PopulateBattleStatEntries() {
    const auto fill = [](StatEntries& entries, const BrindlemarkLevel* level) {
        for (const Ref<UnitGroup>& group : GroupsOf(level)) {
            auto* entry = New<Data::BattleStatsData>();
            entry->unitGroupData = group->m_data;
            entry->unitName = group->m_data->name;
            entry->unitLevel = group->m_upgradeLevel;
            // Sized for every slot beforehand, so that a tome keeps its slot's index and empty
            // slots keep the default value. A slot beyond the range fails in at() instead of
            // writing past the end.
            entry->powerStonesOnUnit.resize(UnitGroupData::MAX_NUMBER_OF_SLOTS);
            for (const auto& [slot, tome] : group->m_tomesAttachedToGroup)
                entry->powerStonesOnUnit.at(static_cast<size_t>(slot)) = tome->tomeId;
            entries.Set(group->m_uniqueIndentifier, entry);
        }
    };
    // Fills only sides that are counted and still empty, so another call doesn't overwrite what
    // the battle has added to the entries.
    for (const bool enemy : {false, true})
        if (StatEntries* entries = StatsOf(enemy); entries && entries->Count() == 0)
            fill(*entries, enemy ? m_opponentLevel : m_currentLevel);
}

void BattleFight::ApplyOnMatchStartTomeEffects() {
    const auto take = [](Unit* unit, const std::vector<Ref<ITomeEffect>>& effects) {
        // Tests before it decrements, so the unsigned index neither wraps into the loop nor trips
        // over an empty list.
        for (size_t i = effects.size(); i-- > 0;)
            effects[i]->TakeEffect(unit, std::nullopt);
    };
    // Goes unit by unit: one unit's match-start effects run before the next unit's pre-match
    // effects. Units whose data asks for manual activation get only the pre-match ones here.
    ForEachUnit([&](Unit* unit) {
        take(unit, unit->m_tomes.m_preMatchStartEffects);
        if (!unit->m_data->activateOnMatchStartTomesManually) take(unit, unit->m_tomes.m_onMatchStartEffects);
    });
}

// The modifiers of the unit's side come first, then the artifacts of that side.
void BattleFight::ApplyOnSpawnEffects(Unit* unit) {
    ApplyOnSpawnModifierEffectsOnly(unit);
    const System::Registry& system = System::Get();
    const auto& listing = unit->m_enemy ? system.m_enemyArtifactEffects : system.m_playerArtifactEffects;
    Artifacts::TakeEffects(listing->m_onUnitSpawnEffects, unit, nullptr);
}

void BattleFight::ApplyOnSpawnModifierEffectsOnly(Unit* unit) {
    constexpr Vector3 kPlace(0, 1, 0);
    const auto& effects = unit->m_enemy ? m_onEnemySpawnEffects : m_onPlayerSpawnEffects;
    for (size_t i = effects.size(); i-- > 0;) {
        // Made anew for each effect, so whatever one does to its list doesn't reach the next.
        TargetList targets{{unit, kPlace, kPlace}};
        effects[i]->Apply(kPlace, kPlace, targets);
    }
}

void BattleFight::SetGenderValues() {
    // Shared by both calls of add below, so the second result covers both armies and their order
    // matters. With 3 and 1 units in the player's army and 1 and 3 in the opponent's, the values
    // are 1/4 and then 4/8.
    int first = 0, second = 0;
    const auto add = [&](const BrindlemarkLevel* army) {
        for (const Ref<UnitGroup>& group : GroupsOf(army)) {
            for (const Ref<UnitBase>& child : group->m_children) {
                const int gender = static_cast<const Unit*>(child.Get())->m_gender;
                first += gender == 1;
                second += gender == 2;
            }
        }
        // The test for 0 also keeps an empty field from dividing by zero.
        return second == 0 ? 0 : static_cast<float>(second) / static_cast<float>(first + second);
    };
    m_genderValuePlayerUnits = add(m_currentLevel);
    m_genderValueAllUnits = add(m_opponentLevel);
}

void BattleFight::HideAllHealthBars() {
    ForEachUnit([](Unit* unit) { unit->MakeHealthDisappearAfterSlowdown(); });
}

void BattleFight::HideAllHealthBarsInstant() {
    ForEachUnit([](Unit* unit) { unit->MakeHealthBarInvisibleInstant(); });
}

// Without a config the timer stays unset, and BerserkTimerUpdate does nothing either.
void BattleFight::StartBerserkTimer() {
    if (Data::BattleConfigDataObject* config = GameConfig::m_battleConfig)
        m_berserkingTimer =
            static_cast<float>(config->berserkingStart + config->GetBerserkingTimeAddByRank(FieldRank()));
}

void BattleFight::BerserkTimerUpdate() {
    const Data::BattleConfigDataObject* config = GameConfig::m_battleConfig;
    if (!config) return;
    m_berserkingTimer -= Main::m_gameDeltaTime;
    if (m_berserkingTimer > 0) return;
    // Done once, for the units that are there at this moment. Each of them gets an effect id of
    // its own.
    if (m_berserkStackCount == 0) {
        // From the first time that everybody grows wild nobody can hide any more.
        ForEachUnit([](Unit* unit) {
            unit->RemoveBuffWithTag(BuffTag::INVISIBLE_TAG_ID);
            unit->AddBuffIgnoreTag(BuffTag::INVISIBLE_TAG_ID, GetUniqueEffectID());
        });
    }
    ApplyBerserking();
    ++m_berserkStackCount;
    BerserkUp(m_berserkStackCount);
    m_berserkingTimer = static_cast<float>(TruncToInt32(config->berserkingTickInterval));
    const int iterations = TruncToInt32(config->berserkingIterations);
    // With 3 iterations, the first two stacks are followed by the usual interval and the third by
    // the final tick. When that runs out, the fourth stack exceeds 3 and the battle is declared a
    // draw.
    if (m_berserkStackCount < iterations) return;
    m_berserkingTimer = static_cast<float>(TruncToInt32(config->berserkingFinalTick));
    if (m_berserkStackCount > iterations) m_draw = true;
}

void BattleFight::ApplyBerserking() {
    // One buff is created and then applied again for each stack. If its data is missing nothing is
    // applied, but the caller goes on counting, so the draw still comes.
    if (!m_berserkBuff) {
        const BuffData* data = UnitDatabase::GetBuff("Berserking");
        if (!data) return;
        m_berserkBuff = Buff::Create(data, this);
    }
    m_berserkBuff->Apply();
}

void BattleFight::CreateLevelBounds() {
    m_areaWidth = BrindlemarkLevel::LayerWidthByRank(static_cast<float>(FieldRank()));
    m_areaHeight = BrindlemarkLevel::LayerHeightByRank(static_cast<float>(FieldRank()));
    constexpr uint32_t kEverybody = 0x47F8DB;
    // The size above is worked out at each call, but the walls are added only once; a second set
    // would lie on top of the first.
    if (std::exchange(m_boundsCreated, true)) return;
    AddWalls(m_stateEntity, Vector2(0), {m_areaWidth, m_areaHeight}, CollisionLayers::LevelBoundsLayer,
             kEverybody);
}

// The field's middle is the origin, so a width of 1000 turns an x of 620 into 500. The size comes
// from CreateLevelBounds, which has to run before; z passes unchanged.
Vector3 BattleFight::PositionLimitedByLevelBounds(Vector3 position) {
    return {std::clamp(position.x, -m_areaWidth / 2, m_areaWidth / 2),
            std::clamp(position.y, -m_areaHeight / 2, m_areaHeight / 2), position.z};
}

}  // namespace Brindlemark
