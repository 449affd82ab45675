/*
 * Runs the battle against a raid's boss on top of the general BattleState, while the RaidKind
 * supplies what differs between modes. SearchOpponent asks the kind to begin, and its answer leads
 * to MeetBoss, which notes the time, the armour and the player's earlier totals. During the fight
 * each update counts the time down and watches the armour; once it is gone a bolt flies, and its
 * hit settles whether a heart is taken. At the end the damage is frozen and sent, and the result
 * screen shows what the totals have gained since MeetBoss.
 */
#include "meta/raids/RaidBattleState.h"

#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArmyEffects.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/modes/BossDamage.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitGroup.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Artifacts.h"
#include "data/Definitions.h"
#include "data/Match.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "engine/Line.h"
#include "engine/Renderer.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "meta/field/BackgroundManager.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/BossInfo.h"
#include "meta/raids/UIRaidBattleState.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Artifacts::ArmyEffects, Artifacts::ArtifactEffect;

// --- The bolt's way

Vector3 BoltFlight::PlaceAt(Vector3 start, Vector3 target, float share) {
    // The share that is still to go: 1 at the start, 0 at the target. Clamping lets a share
    // outside 0 to 1 rest at the nearer end.
    const float left = 1 - std::clamp(share, 0.0f, 1.0f);
    // Goes from 0 up to 1 halfway and back to 0. The factor (1 - left) below moves the highest
    // point behind the middle: a quarter of the way gives about 0.19 of HEIGHT, half gives 0.5 and
    // three quarters give 0.56. Height and depth are measured from the target.
    const float rise = 1 - 2 * std::abs(left - 0.5f);
    return {target.x + (start.x - target.x) * left, target.y + HEIGHT * rise * (2 - rise) * (1 - left),
            target.z};
}

// Takes the direction between two points shortly before and after the share. At either end the
// clamping in PlaceAt leaves one half of that step, which still has a direction. The factor turns
// radians into degrees.
float BoltFlight::AngleAt(Vector3 start, Vector3 target, float share) {
    constexpr float kStep = 0.05f;
    const Vector3 way = PlaceAt(start, target, share + kStep) - PlaceAt(start, target, share - kStep);
    return std::atan2(way.y, way.x) * 57.29578f;
}

// --- Before the fight

void RaidBattleState::Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                                const RaidKind& kind) {
    BattleState::Construct(shared, lobby, rightSlide);
    // Only the address is kept, so the kind must outlive this state.
    m_kind = &kind;
    m_matchData = New<Data::MatchStartDataObject>();
    SetAction(UIRaidBossBanner::ACTION_INFO, {this, &RaidBattleState::ExplainBoss});
}

// The cast isn't checked. It relies on CreateMenu making a UIRaidBattleState.
UIRaidBattleState& RaidBattleState::Menu() const {
    return static_cast<UIRaidBattleState&>(*m_menu);
}

/// Stones take the army to the boss: it passes and lands by other things than on a road.
void RaidBattleState::Enter() {
    m_parentBasestate->m_rightScroller->m_landingSound = "/Sliding_Stop_Raid";
    m_parentBasestate->m_backgroundManager->SetBlurTexture(
        ResourceManager::GetTexture(BM_RESOURCE::scroll_teleport_Texture2D));
    BattleState::Enter();
}

UIBattleState* RaidBattleState::CreateMenu() {
    return New<UIRaidBattleState>(this, *m_kind);
}

void RaidBattleState::SearchOpponent() {
    // Runs only if the kind could begin the raid. After a refusal no elixirs are shown as drunk
    // and no boss is met.
    const auto begun = [this] {
        Menu().ShowDrunkElixirs();
        MeetBoss();
    };
    m_kind->Begin(this, ArmiesFor(m_kind->mode), {this, begun}, {this, &RaidBattleState::Refused});
}

// Sets the time, the armour and the earlier totals before the opponent is handed over, since
// CreateOpponentLevel builds the boss from them.
void RaidBattleState::MeetBoss() {
    const Data::RaidState* raid = Raid();
    if (!raid || !raid->HasCompleteData()) return Refused("raid_unknown_error");
    m_timeLeft = static_cast<float>(raid->raid->battleDurationSeconds);
    for (const Ref<Data::LevelConsumableSlot>& slot : m_currentLevelData->elixirs) {
        // Elixirs of this one type lengthen the battle, each by its own value: 60 seconds and an
        // elixir of 10 give 70. A name without a definition is passed over.
        const auto* elixir = Definitions::GetRaidConsumableMetaData(slot->elixirId);
        if (elixir && elixir->effectType == ArmyEffects::kRaidTimeElixir)
            m_timeLeft += elixir->mainGameplayValue;
    }
    m_armor = static_cast<float>(raid->ArmorOfBoss());
    if (const Data::RaidParticipation* own = raid->Own(m_playerData->playerId)) {
        // Kept between 0 and the whole armour, so the boss can't start below zero: of 1000 with
        // 300 broken earlier, 700 are left.
        m_armorBefore = std::clamp(own->ArmorDamage(), 0.0f, m_armor);
        m_totalBefore = m_kind->TotalDamage(*own);
        m_heartsBefore = own->lifeDamage;
    }
    AddModifiers();
    m_kind->PutUpHelpers(*m_currentLevel, *raid, m_playerData->rank);
    auto* boss = New<Data::PlayerProfileData>();
    boss->name = "BOSS";
    boss->rank = m_playerData->rank;
    TakeOpponent(m_kind->ArmyOf(*raid, m_playerData->rank)->ToLevelData(), boss);
}

void RaidBattleState::AddModifiers() {
    int place = 0;
    for (const std::string& id : Raid()->Encounter()->modifiers) {
        // The place is counted before the modifier is looked up, because the scale belongs to the
        // place in the list. If the second of three is unknown, the third still gets the scale of
        // place 2.
        const float scale = m_kind->Rules()->GetModifierScaleValue(place++, Raid()->StarRating());
        const Data::RaidModifierData* modifier = Definitions::GetRaidModifierMetaData(id);
        if (!modifier) continue;
        ArtifactEffect* effect = ArtifactEffect::GetArtifactEffect(modifier->effectType, modifier->values);
        effect->InitializeUniqueInstance(scale * modifier->primaryGameplayValue,
                                         scale * modifier->secondaryGameplayValue, true, this, id);
        ArmyEffects::ProcessArtifactEffectTriggerTypes(effect, modifier->targetingTypes);
    }
}

/// Asking again would pay again.
void RaidBattleState::Refused(const Any& code) {
    // The answer can arrive after this state was left; then there is no menu to write on and
    // nowhere to go back from.
    if (IsRetired()) return;
    const std::string text = code.Get(std::string("raid_unknown_error"));
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_menu, text);
    CallExitAction();
}

void RaidBattleState::CreateOpponentLevel() {
    BattleState::CreateOpponentLevel();
    OpenGround();
    // The boss can be looked up only after the general part has built the field. Without one the
    // rest is skipped, which is why other methods test m_boss.
    if (Raid()) m_boss = m_opponentLevel->GetBossUnitOnLevel();
    if (!m_boss) return;
    UnitLevelInfo& strength = m_boss->m_uli;
    // The armour is played as the boss's health: the whole of it is the maximum, and what the
    // player broke in earlier battles is already missing.
    strength.maxHealth = strength.originalMaxHealth = m_armor;
    strength.health = m_armor - m_armorBefore;
    strength.attackPower =
        Data::AtStars(Raid()->raid->bossUnitAttackPower, Raid()->StarRating(), strength.attackPower);
    ShowHearts(Raid()->LivesLeft());
}

/// Where both worlds touch. It rolls in with the boss's field.
void RaidBattleState::OpenGround() {
    constexpr float kLength = 30;
    TransformC* place = TransformS::AddComponent(m_stateEntity);
    TransformS::ParentComponent(place, m_scrollParentRight);
    // Put at the origin of the world to learn where that lies under the scrolling parent. Only the
    // height is then set to 0 in the parent's own measure. The parent has to be set first, or the
    // local position would mean something else.
    TransformS::SetGlobalPosition(place, Vector3(0));
    const Vector3 seam = place->transform->LocalPosition();
    TransformS::SetPosition(place, {seam.x, 0, seam.z});
    const PrefabC* crack = PrefabS::AddComponent(
        place, Vector3(0), ResourceManager::GetObjectTemplate(BM_RESOURCE::TeleportCrackEffect_Template));
    // The effect is taken as 30 long, so an area 45 high scales it by 1.5.
    crack->p_object->SetLocalScale(Vector3(m_areaHeight / kLength));
}

void RaidBattleState::ScrollFinished() {
    BattleState::ScrollFinished();
    CreateBannersIfNeeded();
    Menu().ShowFight(m_boss, m_boss ? m_boss->m_uli.health / m_armor : 0);
}

bool RaidBattleState::ExplainsItself() const {
    return m_kind->mode == GameMode::PVE &&
           !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::raidBattle);
}

bool RaidBattleState::MayCountDown() const {
    // Outside the explained battle the countdown may run at once. In it, the field must have
    // settled and the teaching must have ended.
    return !ExplainsItself() || (m_hasSettled && !GameManager::m_ftueManager->m_isTeaching);
}

void RaidBattleState::ExplainBoss() {
    const bool isFighting = m_subState == BattleSubState::COUNTDOWN || m_subState == BattleSubState::BATTLE;
    if (isFighting && Raid()) New<UIBossInfo>(this, *m_kind, Raid(), m_takesHeart);
}

// --- The fight

int64_t RaidBattleState::Damage() const {
    // Once the fight has ended the frozen value counts, whatever happens to the boss afterwards.
    if (m_result) return *m_result;
    // Of 1000 armour with 300 broken earlier and 450 left now, this battle has dealt 250. A boss
    // healed above its starting value gives 0, not less.
    return m_boss ? std::max<int64_t>(std::llround(m_armor - m_boss->m_uli.health - m_armorBefore), 0) : 0;
}

void RaidBattleState::BattleStateUpdate() {
    if (m_subState == BattleSubState::BATTLE) {
        m_timeLeft = std::max(m_timeLeft - Main::m_gameDeltaTime, 0.0f);
        StepArmor();
        // Without a boss the count is 0 and the loop doesn't run. Counting down means that an
        // effect leaving the list wouldn't shift those still to come.
        for (size_t i = m_boss ? m_battleWideEffects.size() : 0; i-- > 0;)
            m_battleWideEffects[i].Update(m_boss, *m_currentLevel);
    }
    // Stands outside the test for the battle, so a bolt that was shot keeps flying in other
    // sub-states too. One shot by StepArmor just now already moves in this update.
    StepBolt();
    BattleState::BattleStateUpdate();
    // Compares by order, so the sub-states from PACKING on have to stay behind those before the
    // field has settled.
    m_hasSettled = m_subState >= BattleSubState::PACKING;
}

void RaidBattleState::StepArmor() {
    if (!m_boss) return;
    const float left = std::clamp(m_boss->m_uli.health / m_armor, 0.0f, 1.0f);
    constexpr float kImmune = 0.251f;
    // A multiplier of 0.25 counts as reduced, one of 0.3 doesn't. The boss is shown as immune if
    // the one for all damage is that low, or both those for melee and ranged; one of these two
    // isn't enough.
    const auto isReduced = [](const FloatArrayWithIDs& values) { return values.m_rexpo <= kImmune; };
    Menu().UpdateFight(left, isReduced(m_boss->m_reduceAllTypeDamageMultipliers) ||
                                 (isReduced(m_boss->m_reduceMeleeDamageMultipliers) &&
                                  isReduced(m_boss->m_reduceRangedDamageMultipliers)));
    // Shooting needs a waiting bolt, and the bolt only goes on from waiting to flying to having
    // hit, so there is one shot in a battle.
    if (left <= 0 && m_bolt == Bolt::Waits) Shoot();
}

void RaidBattleState::Shoot() {
    // Set at once, so that StepArmor can't shoot again. For the time below: in a battle of 60
    // seconds with 10 more from an elixir, armour that breaks with 40 left gives 20.
    m_bolt = Bolt::Flies;
    // What elixirs have added to the time comes first.
    m_brokenAfter = static_cast<float>(Raid()->raid->battleDurationSeconds) - m_timeLeft;
    const auto* bolt = ResourceManager::GetObjectTemplate(BM_RESOURCE::BallistaBolt_Template);
    m_boltPrefab = PrefabS::AddComponent(TransformS::AddComponent(m_stateEntity), Vector3(0), bolt);
    m_boltShadow = PrefabS::AddComponent(TransformS::AddComponent(m_stateEntity), Vector3(0), bolt);
    // The shadow is a second copy of the bolt, made black and half transparent and without a
    // trail. Both parts are looked up first, since the template may lack them.
    if (auto* sprite = m_boltShadow->p_object->Find<Engine::SpriteRenderer>())
        sprite->m_color = {0, 0, 0, 0.5f};
    if (auto* trail = m_boltShadow->p_object->Find<Engine::TrailRenderer>()) trail->SetEnabled(false);
    SoundManager::PlayUISound(SoundEventNameConstants::BALLISTA_LAUNCH_SOUND_EVENT);
}

void RaidBattleState::StepBolt() {
    constexpr Vector3 kStart{-80, 20, 0};
    if (m_bolt != Bolt::Flies || !m_boss) return;
    // Counts shares of the flight, not seconds, and so reaches 1 after BoltFlight::SECONDS.
    m_flown += Main::m_gameDeltaTime / BoltFlight::SECONDS;
    // Found anew at each step, so the bolt still meets a boss that moves. It aims half the drawn
    // height above the boss's position.
    const Vector3 ground = m_boss->m_TC->transform->Position(),
                  target = ground + Vector3(0, m_boss->m_looks.GetDrawnHalfHeight(), 0),
                  place = BoltFlight::PlaceAt(kStart, target, m_flown);
    TransformS::SetGlobalPosition(m_boltPrefab->p_parentTC, place);
    // The shadow follows the bolt but stays at the height of the ground.
    TransformS::SetGlobalPosition(m_boltShadow->p_parentTC, {place.x, ground.y, place.z});
    for (const Handle<PrefabC>& shown : {m_boltPrefab, m_boltShadow})
        TransformS::SetRotation(shown->p_parentTC, {-45, 0, BoltFlight::AngleAt(kStart, target, m_flown)});
    // PlaceAt clamps the share, so even a long last step leaves the bolt exactly on the target.
    if (m_flown >= 1) Hit(target);
}

void RaidBattleState::Hit(Vector3 target) {
    m_bolt = Bolt::HasHit;
    PrefabS::RemoveComponent(m_boltPrefab.Get());
    PrefabS::RemoveComponent(m_boltShadow.Get());
    const int hearts = Raid() ? Raid()->LivesLeft() : 0;
    const bool isClans = m_kind->mode == GameMode::PVE;
    if (isClans) m_boss->AddBuff("BossStun", m_boss);
    // All players of the world may have taken the last one before; to a clan more than that still counts.
    m_takesHeart = isClans || hearts > 0;
    // Added to what is there, so that a shake already going on isn't cut short.
    GameplayCameraScreenShakeState::Intensity() +=
        GameplayCameraScreenShakeState::BALLISTA_IMPACT_SCREEN_SHAKE_AMOUNT;
    ParticleEffectManager::PlayEffectAtPosition("BallistaImpact", target);
    SoundManager::PlayUISound(SoundEventNameConstants::BALLISTA_IMPACT_SOUND_EVENT);
    SoundManager::PlayUISound("/BossHeartShatter");
    // The armour breaks in any case. The heart follows only if this hit takes one.
    Menu().BreakArmor();
    if (!Raid() || !m_takesHeart) return;
    // The raid's own data isn't changed here; only the shown number goes down. A clan's hit with
    // no heart left stays at 0.
    ShowHearts(std::max(hearts - 1, 0));
    Menu().BreakHeart(std::max(hearts - 1, 0));
}

/// The boss of the world fights in another way when few are left.
void RaidBattleState::ShowHearts(int left) {
    m_boss->UpdateBossHeart(static_cast<float>(left), static_cast<float>(Raid()->Lives()));
}

int RaidBattleState::Phase() const {
    // Before the hearts have been set there is nothing to divide by, and the first phase holds.
    if (!m_boss || m_boss->m_maxBossHeart <= 0) return 1;
    return std::max(PhaseAt(PhasesOf(m_boss->m_data), m_boss->m_currentBossHeart / m_boss->m_maxBossHeart),
                    1);
}

/// Armour that breaks in the last moment still calls the bolt.
bool RaidBattleState::IsFightOver() const {
    const bool isBroken = m_boss && m_boss->m_uli.health <= 0;
    // Even with no time left the fight goes on while the bolt is in the air or about to be shot.
    // After the hit the time counts again.
    if (m_bolt == Bolt::Flies || (m_bolt == Bolt::Waits && isBroken)) return false;
    return m_timeLeft <= 0 || BattleState::IsFightOver();
}

/// Whoever has lost doesn't stand there when the other side celebrates.
void RaidBattleState::BeforeEnd() {
    ForEachUnit([this](Unit* unit) {
        // After a taken heart the enemies fall, otherwise the player's own units. The boss is left
        // out in both cases.
        if (!unit->m_data->boss && unit->m_enemy == HasTakenHeart()) unit->EmergencyKill();
    });
}

BattleFight::EndResult RaidBattleState::GetEndResult() const {
    if (!m_ended) return EndResult::InProgress;
    // Victory means a taken heart, not surviving or using up the time.
    return HasTakenHeart() ? EndResult::Victory : EndResult::Defeat;
}

void RaidBattleState::FightEnded(EndResult result) {
    constexpr float kVictory = 9;
    // Frozen before the general part ends the fight, because SendResults asks for the damage only
    // later.
    m_result = Damage();
    Menu().EndFight();
    BattleState::FightEnded(result);
    if (!HasTakenHeart() || Settings::muteMusic) return;
    SoundManager::StopMusic();
    SoundManager::PlayMusic(kVictory);
}

// --- The result

void RaidBattleState::SendResults() {
    // The player can't go back while the answer is awaited.
    RemoveAction(Actions::BACK);
    if (!Raid() || !Raid()->Run()) return CallExitAction();
    auto* metrics = New<Data::RaidBattleResultMetrics>();
    const auto& dealt = BossDamage::OfBattle().byGroup;
    for (const auto& [group, damage] : dealt)
        metrics->damagePerUnitGroup.emplace_back(damage);
    // Groups that never hurt the boss are missing above. They are added with their equipment and
    // without any damage; the test keeps the others from being listed twice.
    for (const auto& [group, entry] : *StatsOf(false)) {
        if (dealt.Contains(group)) continue;
        auto* damage = New<Data::UnitBossDamageEntry>();
        damage->unitGroupType = entry->unitName;
        std::ranges::copy_if(entry->powerStonesOnUnit, std::back_inserter(damage->powerStonesOnUnit),
                             [](const std::string& tome) { return !tome.empty(); });
        damage->unitLevel = entry->unitLevel;
        metrics->damagePerUnitGroup.emplace_back(damage);
    }
    metrics->timeToBreakArmor = m_brokenAfter;
    metrics->forfeited = m_surrender;
    metrics->enemiesKilled = m_amountOfEnemyUnitsThatHaveDied;
    Data::RaidBattleResultMessage result;
    result.damage = static_cast<double>(Damage());
    // Both are needed: the bolt must have done its work, and there must have been a heart for it
    // to take.
    result.damageThresholdMet = HasTakenHeart() && m_takesHeart;
    result.metrics = metrics;
    m_menu->CreateLoadingIcon();
    // Success only sets a flag. A failure leaves the battle in the same way as a refused start.
    m_kind->Finish(this, result, {this, [this] { m_hasResult = true; }}, {this, &RaidBattleState::Refused});
}

void RaidBattleState::CreateResultUI() {
    if (!Raid()) return CallExitAction();
    const Data::RaidParticipation* own = Raid()->Own(m_playerData->playerId);
    const int64_t total = own ? m_kind->TotalDamage(*own) : 0;
    // All others together may have taken the last heart before.
    const bool hasTakenHeart = own && own->lifeDamage > m_heartsBefore;
    // The totals now include this battle, so the difference is what it has added: 900 before and
    // 1300 now show 400.
    Menu().ShowRaidResults(*m_playerData, std::max<int64_t>(total - m_totalBefore, 0), hasTakenHeart);
}

// The early ways out above also end here: a refusal, no run to report and no raid to show.
void RaidBattleState::CallExitAction() {
    m_parentBasestate->GoHome(m_kind->mode);
}

}  // namespace Brindlemark
