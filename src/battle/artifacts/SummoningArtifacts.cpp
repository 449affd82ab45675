/*
 * Brings new units into a battle, or dead ones back, mostly from callbacks that run when a unit
 * kills or dies. Effects hook themselves onto units in TakeEffectOnUnits and use Prepare for what
 * concerns the whole battle, such as its start and clean-up. Some work through each other: the
 * construct stun is left as a pointer in the side's values for the rebuild to find, while the
 * sacrifice add-ons look up the main sacrifice effect in Prepare, then raise its attack multiplier
 * or join its spawn callbacks. Those links must exist before enough units have fallen, since a
 * main effect summons its devourer only once.
 */
#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/SpawnEffects.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitDatabase.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "engine/Particles.h"
#include "engine/Template.h"
#include "framework/PrefabS.h"

// Artifacts that bring new units, or bring the dead back.

namespace Brindlemark::Artifacts {

/// A rebuilt unit stuns those around it. The side's values name it.
class ConstructArtifactStunEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(ConstructArtifactStunEffect)
    void ReadValues(Values& values) override { values.Read("stunRange", m_stunRange); }
    // Leaves this effect in the side's values, where the rebuild in
    // ConstructFactionArtifactMainEffect::Died looks for it. Running this again stores the same
    // pointer, but a second effect of this kind on the same side would take the first one's place.
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (battle) OwnSide(*battle).m_reconstructArtifactStunRange = this;
    }
    // The side is read from the rebuilt unit at this moment: an enemy centre searches with the
    // player mask, a player centre with the enemy mask. At most 25 hits are asked for, so a denser
    // crowd isn't stunned in full.
    void StunAround(Unit* center) {
        constexpr int MAX_RESULT_AMOUNT = 25;
        const ucpShapeFilter filter{
            0, CollisionLayers::TargetingSensorLayer,
            center->m_enemy ? CollisionMasks::PlayerAllGroundMask : CollisionMasks::EnemyAllGroundMask};
        for (const ucpPointQueryInfo& hit :
             FindNear(center->m_TC->transform->Position(), m_stunRange, filter, MAX_RESULT_AMOUNT))
            if (Unit* unit = Unit::FromShape(hit.shape)) Give(unit, "StunArtifactPrimValLenght");
    }

  private:
    float m_stunRange = 3;
};

namespace {

/// How to put up a group beside a unit, in the colours of the army that the unit came with.
UnitGroup::Options Like(const Unit* unit, int level, Vector2 place) {
    UnitGroup::Options options = OnSideOf(unit, level, place);
    // True when exactly one of the two flags is set. A unit that switched teams but wears its
    // usual skin gives true, so the group looks like the army it left; one that switched and
    // already wears the opposite skin gives false, because the two reversals cancel out.
    options.useOppositeSideSkinConfiguration = unit->m_teamSwitched != unit->m_useOppositeSideLevelSkinConfig;
    return options;
}

// --- Chaos raises skeletons from those whom it kills, and from its own dead

class ChaosFactionArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(ChaosFactionArtifactMainEffect)
    void GetUnitsAddedInByArtifact(std::set<std::string>& unitNames) override {
        unitNames.insert("SkeletonUnit");
    }
    // Both callbacks end in Killed, so a kill and the unit's own death face the same corpse check
    // and the same chance.
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (!unit || !IsOf(unit, UnitTypes::CHAOS)) return;
        unit->m_callbacks.AddOnKillCallback({this, &ChaosFactionArtifactMainEffect::Killed});
        unit->m_callbacks.AddAfterDeathCallback({this, &ChaosFactionArtifactMainEffect::Died});
    }

  private:
    void Prepare(BattleFight* battle) override {
        if (battle) AtBattleStart({this, &ChaosFactionArtifactMainEffect::StrengthenSkeletons});
    }
    void StrengthenSkeletons(BattleFight* battle) {
        // The secondary value is the skeletons' strength for the whole side; the primary value is
        // kept for the chance in Killed.
        OwnSide(*battle).m_skeletonAtkAndHPBuff = m_secondaryValue;
        ShowActive(battle);
    }
    // The dead unit stands in as its own killer, so the skeletons take its side, level and skin.
    // The state is checked again because another after-death callback may already have revived or
    // removed the unit.
    void Died(Unit* unit) {
        if (unit->m_corpse && unit->m_dead && !unit->m_removed) Killed(unit, unit);
    }
    void Killed(Unit* killer, Unit* killed) {
        // Checked before the rolls, so a victim that can't give skeletons draws no random number
        // here.
        if (!killed->m_corpse || killed->m_buffManager->HasBuff("PreventSkeleton")) return;
        // The roll has to be below the primary value: with 0.25, a roll of 0.24 raises skeletons
        // and one of exactly 0.25 doesn't.
        if (RollNext() >= m_primaryValue) return;
        // A second, separate roll picks the kind of group. Its chance comes from the killer's
        // side, not from this artifact.
        const bool isOther = RollNext(Main::m_gameTicks) <
                             killer->m_sideDependantValues->m_alternativeSkeletonGroupSummonChance;
        const UnitGroupData* skeletons =
            UnitDatabase::GetUnitGroup(isOther ? "SkeletonGroupWithCorpse" : "SkeletonGroup");
        if (!skeletons) return;
        Vector2 place = killed->m_TC->transform->Position();
        // Scatters the groups a little so that they don't all rise on one spot: a roll of 0.75
        // shifts x by 0.25 * 0.12 = 0.03.
        place.x += (RollNext() - 0.5f) * 0.12f;
        place.y += (SharedRandom().Value() - 0.5f) * 0.12f;
        // One above the upgrade level of the killer's group, so 4 gives level 5. A killer without
        // a parent counts as 0 and gives level 1.
        const int level = (killer->m_parent ? killer->m_parent->m_upgradeLevel : 0) + 1;
        auto* group = New<UnitGroup>(killer->m_graphElement.Get(), skeletons, Like(killer, level, place));
        // The first group lends its identifier to the later ones, which name it as their main
        // spawner. A negative value means that no group has risen yet.
        if (m_firstSkeletonSpawnedIdentifier < 0) {
            m_firstSkeletonSpawnedIdentifier = group->m_uniqueIndentifier;
        } else {
            group->m_mainSpawnerUnitIdentifier = m_firstSkeletonSpawnedIdentifier;
        }
    }
    int m_firstSkeletonSpawnedIdentifier = -1;  // of their group, which counts for all of them
};

/// Skeletons can't be hurt when they have just risen.
class ChaosArtifactSkeletonSpawnImmunity final : public ArtifactEffect {
  public:
    TYPE_NAME(ChaosArtifactSkeletonSpawnImmunity)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        // Only marks the side: what rises later has to look for this pointer in the side's values.
        // The unit plays no part.
        if (battle) OwnSide(*battle).m_spawnSkeletonsWithImmunityPeriodArtifact = this;
    }
};

// --- Constructs rebuild themselves, and perhaps another one opposite

class ConstructFactionArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(ConstructFactionArtifactMainEffect)
    void ReadValues(Values& values) override {
        values.Read("reconstructSoundEvent", m_soundEventName);
        values.Read("reconstructCooldownBuffName", m_cooldownBuffName);
    }
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit && IsOf(unit, UnitTypes::CONSTRUCT))
            unit->m_callbacks.AddAfterDeathCallback({this, &ConstructFactionArtifactMainEffect::Died});
    }

  private:
    void Prepare(BattleFight* battle) override {
        if (battle) ShowActiveFromStart();
    }
    void Died(Unit* unit) {
        // m_dead can be false by now if another after-death callback has revived the unit, and
        // then there is nothing to rebuild. Removed and petrified units stay down, as do those
        // that die once the battle has ended.
        if (unit->m_battleEnded || !unit->m_dead || unit->m_removed || unit->m_petrified) return;
        // The roll comes first, so it is drawn even when the cooldown buff then forbids the
        // rebuild. Swapping the two conditions would change how many random numbers are used.
        if (RollNext(Main::m_gameTicks) >= m_primaryValue || unit->m_buffManager->HasBuff(m_cooldownBuffName))
            return;
        unit->Resurrect(nullptr, m_secondaryValue);
        // Given after the unit has been revived. While the buff lasts, the check above turns down
        // another rebuild, which keeps a unit from rising over and over.
        Give(unit, m_cooldownBuffName);
        const SideDependantUnitValues& side = *unit->m_sideDependantValues;
        // Null unless a ConstructArtifactStunEffect has registered itself for this side.
        if (side.m_reconstructArtifactStunRange) side.m_reconstructArtifactStunRange->StunAround(unit);
        const Vector3 place = unit->m_TC->transform->Position();
        ParticleEffectManager::PlayEffectAtPosition("Reconstruct", place);
        if (!m_soundEventName.empty()) SoundManager::PlaySingleShot(m_soundEventName, place);
        constexpr int kSeeds = 3247;
        // A roll of its own, made only after a successful rebuild, so the chance of a copy is a
        // share of the rebuilds and not of the deaths.
        if (RollNext(SharedRandom().Range(0, kSeeds)) < side.m_reconstructArtifactMirrorCopyChance)
            AddMirrored(unit, place);
        Pulse(unit->m_battleState);
    }
    // Puts one copy on the other side of the line x = 0: a unit rebuilt at x = -3 gets its copy
    // near x = 3, at the same height. A unit without a parent has no group data to copy from and
    // gets none. The place comes by value, so flipping it here leaves the caller's untouched.
    static void AddMirrored(Unit* unit, Vector3 place) {
        if (!unit->m_parent) return;
        place.x = -place.x;
        // Drawn in a declaration, where x surely takes the first number and y the second. As
        // arguments of one call, their order would be unspecified.
        const float x = SharedRandom().Range(-0.05f, 0.05f), y = SharedRandom().Range(-0.05f, 0.05f);
        UnitGroup::Options options =
            Like(unit, unit->m_parent->m_upgradeLevel, Vector2(place) + Vector2(x, y));
        // The parent's data may describe a larger group, but only one unit was rebuilt.
        options.unitCount = 1;
        const auto* group = New<UnitGroup>(unit->m_graphElement.Get(), unit->m_parent->m_data.Get(), options);
        for (const Ref<UnitBase>& copy : group->m_children)
            static_cast<Unit*>(copy.Get())->m_colors.SetResurrectColorFlash();
        ParticleEffectManager::PlayEffectAtPosition("ReconstructMirrorSpawn", place);
    }
    std::string m_soundEventName, m_cooldownBuffName;
};

// --- When enough units have fallen, a devourer comes for them

class SacrificeArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(SacrificeArtifactMainEffect)
    void GetUnitsAddedInByArtifact(std::set<std::string>& unitNames) override {
        unitNames.insert("DevourerUnit");
    }
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit) unit->m_callbacks.AddAfterDeathCallback({this, &SacrificeArtifactMainEffect::Died});
    }

    // Filled by other sacrifice effects in their Prepare, and run once for each summoned unit.
    std::vector<Delegate<void(Unit*)>> m_onDevourerSpawnedEffects;
    // Raised by SacrificeArtifactKillEffect with each death. It is read when the devourer is
    // summoned, so later additions don't reach it.
    float m_devourererAttackPowerMultiplier = 0;

  private:
    void Prepare(BattleFight* battle) override {
        if (!battle) return;
        AtBattleStart({this, &SacrificeArtifactMainEffect::ShowSwamp});
        BrindlemarkUnitSystem::Get().m_afterBattleCleanUpActions.emplace_back(
            this, &SacrificeArtifactMainEffect::CleanUp);
    }
    // A quarter of the field's width from the middle, on the artifact's own side: with a width of
    // 16, x is 4 for the enemy and -4 for the player. Swamp and devourer share it, so that one
    // comes out of the other.
    float PlaceOnField() const { return (m_enemyArtifactEffect ? 0.25f : -0.25f) * BattleFight::m_areaWidth; }

    void ShowSwamp(BattleFight* battle) {
        ShowActive(battle);
        if (const Engine::ObjectTemplate* swamp =
                ResourceManager::GetObjectTemplate(BM_RESOURCE::ArtifactEffectDevourerPending_Template))
            m_swamp = swamp->Instantiate();
        if (m_swamp) m_swamp->SetPosition({PlaceOnField(), 0, 0});
        SoundManager::AddToLoop("Devourer");
        m_isHeard = true;
    }
    // Expects a progress from 0 to 1; bubbles come faster and live shorter as it rises. At 0.5 the
    // plague bubbles get a rate of 2.75 and lifetimes of 0.75 to 1.5, the other particles a rate
    // of 1.15 and lifetimes of 2 to 3.25.
    void GrowSwamp(float progress) const {
        if (!m_swamp) return;
        for (Engine::ParticleSystem* particles : m_swamp->FindAll<Engine::ParticleSystem>()) {
            if (particles->Owner()->Name() == "PlagueBubbles") {
                particles->m_rate = 4.5f * progress + 0.5f;
                particles->m_lifetime = {1 - 0.5f * progress, 2 - progress};
            } else {
                particles->m_rate = 0.7f * progress + 0.8f;
                particles->m_lifetime = {2.5f - progress, 4 - 1.5f * progress};
            }
        }
    }
    void Quieten() {
        // Reads and clears the flag in one step, so the sound leaves the loop once, although both
        // the summoning and CleanUp call this.
        if (std::exchange(m_isHeard, false)) SoundManager::RemoveFromLoop("Devourer");
    }
    void CleanUp() {
        Quieten();
        if (m_swamp) m_swamp->Destroy();
    }

    // Counts deaths until the truncated secondary value is reached, then summons at the average
    // level of the fallen plus the primary value. With a secondary value of 3.9, three deaths are
    // enough; levels 10, 11 and 14 average 11.67, cut to 11, and a primary value of 5 makes level
    // 16.
    void Died(Unit* unit) {
        if (m_hasActivated) return;
        ++m_deathCounter;
        m_totalLevelsOnDiedUnits += static_cast<float>(unit->m_uli.level);
        const auto deaths = static_cast<float>(m_deathCounter);
        const float needed = static_cast<float>(TruncToInt32(m_secondaryValue));  // as players read it
        // The division is reached only while needed is greater than deaths, so it can't be by
        // zero. If needed is 0, the first death summons at once.
        if (deaths < needed) return GrowSwamp(deaths / needed);

        const UnitGroupData* devourer = UnitDatabase::GetUnitGroup("DevourerGroup");
        if (!devourer) return;
        // Set before the group is built, so deaths that happen while the spawn effects run are no
        // longer counted and can't summon a second devourer. Without group data the flag stays
        // unset, and the next death tries again.
        m_hasActivated = true;
        constexpr int kHighestLevel = 260;
        const int level = std::clamp(
            TruncToInt32(m_totalLevelsOnDiedUnits / deaths) + TruncToInt32(m_primaryValue), 0, kHighestLevel);
        const Vector2 place(PlaceOnField(), 0.1f);
        UnitGroup::Options options = OnSideOf(unit, level, place);
        // The dead unit supplies the other options, but the side is the artifact's, which can
        // differ from that of a unit that has changed teams.
        options.enemy = m_enemyArtifactEffect;
        const auto* group = New<UnitGroup>(unit->m_graphElement.Get(), devourer, options);
        // A copy, so the walk stays valid if a spawn effect changes the group's children. It goes
        // from last to first, which leaves the first child as the last one that the spawn effects
        // see.
        const std::vector<Ref<UnitBase>> children = group->m_children;
        for (const Ref<UnitBase>& child : Backwards(children)) {
            auto* summoned = static_cast<Unit*>(child.Get());
            summoned->m_attackPowerMultipliers.AddItem(m_devourererAttackPowerMultiplier, m_effectID);
            for (size_t j = 0; j < m_onDevourerSpawnedEffects.size(); ++j)
                m_onDevourerSpawnedEffects[j](summoned);
        }
        Pulse(unit->m_battleState);
        ShowActive(unit->m_battleState, false);
        // Only stops the particles. The swamp object itself stays until CleanUp destroys it.
        if (m_swamp)
            for (Engine::ParticleSystem* particles : m_swamp->FindAll<Engine::ParticleSystem>())
                particles->Stop();
        ParticleEffectManager::PlayEffectAtPosition("DevourerSpawn", Vector3(place, 0));
        Quieten();
    }
    void Unlink() override { m_onDevourerSpawnedEffects.clear(); }

    int m_deathCounter = 0;
    float m_totalLevelsOnDiedUnits = 0;
    bool m_hasActivated = false, m_isHeard = false;
    Handle<Engine::SceneObject> m_swamp;
};

/// What adds to the sacrifice.
class SacrificeEffect : public ArtifactEffect {
  protected:
    // Calls tell for each main sacrifice effect listed for this effect's army, and not at all when
    // there is none. The add-ons call it from Prepare, so the main effect must be listed by then.
    template <class Tell>
    void ForEachSacrifice(Tell tell) const {
        ForEachOfArmy<SacrificeArtifactMainEffect>(
            TeamArtifactEffectListing::Of(m_enemyArtifactEffect).m_onUnitSpawnEffects, m_enemyArtifactEffect,
            tell);
    }
};

/// The devourer is stronger for each that has fallen before it came.
class SacrificeArtifactKillEffect final : public SacrificeEffect {
  public:
    TYPE_NAME(SacrificeArtifactKillEffect)
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit) unit->m_callbacks.AddAfterDeathCallback({this, &SacrificeArtifactKillEffect::Died});
    }

  private:
    void Prepare(BattleFight* /*battle*/) override {
        // Should there be several main effects, the last one visited is kept and only that one
        // grows stronger.
        ForEachSacrifice([this](auto& main) { m_mainEffect = &main; });
    }
    void Died(Unit* /*unit*/) {
        // Adds up in a straight line: with a primary value of 0.1, six deaths add 0.6.
        if (m_mainEffect) m_mainEffect->m_devourererAttackPowerMultiplier += m_primaryValue;
    }
    void Unlink() override { m_mainEffect = nullptr; }
    Ref<SacrificeArtifactMainEffect> m_mainEffect;
};

/// The devourer brings the plague.
class SacrificeArtifactOnSpawnExplosionEffect final : public SacrificeEffect {
  public:
    TYPE_NAME(SacrificeArtifactOnSpawnExplosionEffect)

  private:
    void Prepare(BattleFight* /*battle*/) override {
        ForEachSacrifice([this](auto& main) {
            main.m_onDevourerSpawnedEffects.emplace_back(
                this, &SacrificeArtifactOnSpawnExplosionEffect::OnSpawnCallback);
        });
    }
    // The devourer's collider width is added to the radius, so a bigger one reaches further: 2
    // plus a width of 0.5 searches 2.5. Both armies' masks are joined, so its own side catches the
    // plague as well. No more than 200 hits are asked for.
    void OnSpawnCallback(Unit* devourer) {
        constexpr int MAX_RESULT_AMOUNT = 200;
        constexpr ucpShapeFilter kEverybody{
            0, CollisionLayers::TargetingSensorLayer,
            CollisionMasks::PlayerAllGroundMask | CollisionMasks::EnemyAllGroundMask};
        for (const ucpPointQueryInfo& hit :
             FindNear(devourer->m_TC->transform->Position(),
                      m_primaryValue + devourer->m_data->colliderSizeWidth, kEverybody, MAX_RESULT_AMOUNT))
            if (Unit* unit = Unit::FromShape(hit.shape)) unit->m_buffManager->AddBuff("Plague", devourer);
    }
};

/// The devourer feeds on the plagued who die.
class SacrificeArtifactPlagueDeathHeal final : public SacrificeEffect {
  public:
    TYPE_NAME(SacrificeArtifactPlagueDeathHeal)
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit) unit->m_callbacks.AddBeforeDeathCallback({this, &SacrificeArtifactPlagueDeathHeal::Dies});
    }

  private:
    void Prepare(BattleFight* /*battle*/) override {
        ForEachSacrifice([this](auto& main) {
            // Each summoned unit overwrites the one before, so with several children the one told
            // last is the one that gets healed.
            main.m_onDevourerSpawnedEffects.emplace_back(this, [this](Unit* unit) { m_devourer = unit; });
        });
    }
    // The share is taken from the devourer's maximum health, not from the victim's: 2000 with a
    // primary value of 0.05 heals 100. Nothing happens before a devourer has come, and the
    // reference outlives its death, hence the check of m_dead.
    void Dies(Unit* unit) {
        if (m_devourer && !m_devourer->m_dead && unit->m_buffManager->HasBuffWithTag(BuffTag::PLAGUE_TAG_ID))
            m_devourer->Heal(Rounded(m_devourer->m_uli.maxHealth * m_primaryValue), nullptr);
    }
    void Unlink() override { m_devourer = nullptr; }
    Ref<Unit> m_devourer;
};

}  // namespace

ArtifactMakers SummoningArtifacts() {
    // Static, so the rows are still there after the return, whether the result copies them or
    // points at them. An effect class without a row isn't offered by this function.
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<ChaosFactionArtifactMainEffect>(),
        Row<ChaosArtifactSkeletonSpawnImmunity>(),
        Row<ConstructFactionArtifactMainEffect>(),
        Row<ConstructArtifactStunEffect>(),
        Row<SacrificeArtifactMainEffect>(),
        Row<SacrificeArtifactKillEffect>(),
        Row<SacrificeArtifactOnSpawnExplosionEffect>(),
        Row<SacrificeArtifactPlagueDeathHeal>(),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
