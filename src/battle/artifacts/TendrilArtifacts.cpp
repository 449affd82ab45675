/*
 * Runs the eyes that take over enemy units, and two effects that go with them. The main effect
 * owns the eyes and steps each through appearing, watching and vanishing; a watching eye picks the
 * nearest unit, holds it while a timer runs down, then gives it a buff. The death effect queues a
 * place with the main effect, which may open an eye there when it next takes effect. The random
 * effect gives its buff without any eye. An eye's scene objects live in EyePicture and must be
 * removed explicitly.
 */
#include <limits>

#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/UnitVector.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/projectiles/StretchedLine.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitObjectPool.h"
#include "content/ResourceManager.h"
#include "engine/Line.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "framework/SpriteAnimator.h"

// Eyes of the void stand on the field. Each looks for somebody near, and whom it holds long enough changes
// sides.

namespace Brindlemark::Artifacts {

using namespace ChipmunkProWrapper;

namespace {

constexpr float kFadeTime = 0.7f;

Vector2 SeenPlace(const Unit* unit) {
    return unit->m_graphicsTransformC->transform->Position();
}

/// As it is seen: the eye comes out of the ground and goes back, and its beam ends at a unit.
class EyePicture {
  public:
    // If a template is missing its handle stays null and the later methods skip that part, so an
    // eye can do its work unseen. The shadow is borrowed from the pool. Opacity starts at 0
    // because the owner fades the eye in.
    EyePicture(Vector2 place, bool flipped) : m_place(place) {
        if (const auto* eye = ResourceManager::GetObjectTemplate(BM_RESOURCE::VoidEye_Template))
            m_eye = eye->Instantiate();
        if (const auto* beam = ResourceManager::GetObjectTemplate(BM_RESOURCE::MindControlBeam_Template))
            m_beam = beam->Instantiate();
        if (m_eye) {
            m_eye->SetPosition(Vector3(place, 0));
            m_eye->SetEuler({-45, 0, 0});  // towards the camera
        }
        m_movements = m_eye ? m_eye->Find<SpriteAnimator>() : nullptr;
        if (m_movements) m_movements->Initialize(SkinName());
        m_shadow = UnitObjectPool::Instance->GetShadowSprite();
        m_shadow->Owner()->SetPosition(Vector3(place, 0));
        m_shadow->Owner()->SetLocalScale(Vector3(1.6f));
        Play("Special1", false);
        SetOpacity(0);
        Look(flipped);
        HideBeam();
    }
    void Play(std::string_view movement, bool loop) const {
        if (m_movements) m_movements->PlayAnimation(movement, loop);
    }
    /// The eye belongs to no unit, so its animation is stepped here.
    void Move() const {
        if (m_movements) m_movements->UpdateAnimation(Main::m_gameDeltaTime);
    }
    // The clamp is needed because callers divide a timer that runs past zero: with -0.01 left of
    // 0.7, the fade-in comes to about 1.014.
    void SetOpacity(float opacity) const {
        for (Engine::SpriteRenderer* picture :
             {m_eye ? m_eye->Find<Engine::SpriteRenderer>() : nullptr, m_shadow.Get()})
            if (picture) picture->m_color.a = std::clamp(opacity, 0.0f, 1.0f);
    }
    void Look(bool flipped) const {
        if (auto* picture = m_eye ? m_eye->Find<Engine::SpriteRenderer>() : nullptr)
            picture->m_flipX = flipped;
    }
    // The beam starts above the eye's place: for an eye at (3, 1) it runs from (3, 3.6) to the
    // target.
    void ShowBeam(Vector3 target) const {
        auto* line = m_beam ? m_beam->Find<Engine::LineRenderer>() : nullptr;
        if (!line) return;
        constexpr float kEyeHeight = 2.6f;
        line->m_points = StretchedLine({m_place.x, m_place.y + kEyeHeight, 0}, target);
        m_beam->SetActive(true);
    }
    void HideBeam() const {
        if (m_beam) m_beam->SetActive(false);
    }
    // No destructor does this, and copies share the same handles, so the owner must call it once
    // before it forgets the eye.
    void Remove() const {
        if (m_eye) m_eye->Destroy();
        if (m_beam) m_beam->Destroy();
        if (m_shadow) UnitObjectPool::Instance->ReturnShadow(m_shadow);
    }

  private:
    // The sprites are registered by the first call that finds the atlas; later calls see them
    // through GetSprites. The name is returned even if the atlas doesn't load.
    static const std::string& SkinName() {
        static const std::string name = "voideye-1";
        const auto* atlas = Engine::Resources::Load<Engine::SpriteAtlas>("projectiles/voideye");
        if (atlas && !UnitGraphics::GetSprites(name)) UnitGraphics::AddSpriteData(name, atlas->m_sprites);
        return name;
    }
    Vector2 m_place;
    Handle<Engine::SceneObject> m_eye, m_beam;
    Handle<SpriteAnimator> m_movements;
    Handle<Engine::SpriteRenderer> m_shadow;
};

// The primary value is the number of eyes at the start, the secondary value the time an eye
// watches. Step holds a reference into m_eyes, so the vector may only grow or shrink outside the
// loops over it.
class ControlWinConditionArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(ControlWinConditionArtifactMainEffect)
    void ReadValues(Values& values) override {
        values.Read("maxActiveTendrilCount", m_maxActiveTendrilCount);
        values.Read("tendrilQueryRange", m_tendrilQueryRange);
        values.Read("tendrilSpawnTime", m_tendrilSpawnTime);
        values.Read("mindControlTimeLenght", m_mindControlTimeLenght);
        values.Read("tendrilTargetLostRetargettingCooldown", m_tendrilTargetLostRetargettingCooldown);
    }
    // One call steps all eyes, whatever the unit. Closed ones are erased after the loop, since
    // erasing inside it would break the iteration. Without a battle, queued places stay queued.
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!battle) return;
        bool hasNew = false;
        // The queue is emptied at once, so places that find no room are dropped. With a limit of
        // 10, 8 open eyes and 4 queued places, two get an eye and two are lost.
        const std::vector<Vector2> places = std::exchange(m_waitingToSpawn, {});
        for (const Vector2& place : Backwards(places)) {
            // Counted anew for each place, as AddEye may just have added one. Eyes that are fading
            // out don't use up the limit.
            const auto open = std::ranges::count_if(m_eyes, [](const Eye& eye) { return !eye.Vanishes(); });
            if (open >= m_maxActiveTendrilCount) break;
            AddEye(place);
            hasNew = true;
        }
        if (hasNew) Pulse(battle);
        for (Eye& eye : Backwards(m_eyes))
            Step(eye, OtherSide(*battle));
        RemoveClosed();
    }
    // Only notes the place: a unit may die while the eyes are being stepped, and growing m_eyes
    // then could move the elements under the loop.
    void OpenAt(Vector2 place) { m_waitingToSpawn.push_back(place); }

  private:
    enum class Phase { Appearing, Watching, Vanishing };
    // AddEye fills the first three members by position, so their order matters. The time left is
    // that of the current phase: fade-in, watch or fade-out.
    struct Eye {
        Vector2 place;
        EyePicture picture;
        float timeLeft;
        Phase phase = Phase::Appearing;
        // Null while the eye has nobody; Step chooses between Hold and Search by it.
        Ref<Unit> target;
        float pollingTimer = 0, controlTimer = 0, targetHeight = 0;
        bool Vanishes() const { return phase == Phase::Vanishing; }
    };
    static constexpr float TENDRIL_TARGET_POLLING_FREQUENCY = 0.2f;

    void Prepare(BattleFight* battle) override {
        if (!battle) return;
        AtBattleStart({this, &ControlWinConditionArtifactMainEffect::OpenFirst});
        BrindlemarkUnitSystem::Registry& system = BrindlemarkUnitSystem::Get();
        system.m_afterBattleCleanUpActions.emplace_back(
            this, &ControlWinConditionArtifactMainEffect::CleanUpResources);
        system.m_battleCelebrationUpdateActions.emplace_back(
            this, &ControlWinConditionArtifactMainEffect::AfterBattleUpdate);
    }
    // The first eyes aren't held to the maximum, but they count towards it later. A primary value
    // of 3.7 opens 3.
    void OpenFirst(BattleFight* battle) {
        ShowActive(battle);
        for (int i = TruncToInt32(m_primaryValue); i > 0; --i)
            AddEye(RandomPlaceOnField());
        Pulse(battle);
    }
    void AddEye(Vector2 place) {
        m_eyes.push_back({place, EyePicture(place, m_enemyArtifactEffect), m_tendrilSpawnTime});
    }
    // The phase must be tested too, as the time also reaches zero at the end of the other phases.
    // The predicate runs once for each eye, so each picture is removed once.
    void RemoveClosed() {
        std::erase_if(m_eyes, [](const Eye& eye) {
            const bool isClosed = eye.Vanishes() && eye.timeLeft <= 0;
            if (isClosed) eye.picture.Remove();
            return isClosed;
        });
    }

    // Age comes first, so a phase ends in the same call in which its time runs out. An eye that
    // has just begun to watch does its first search in the next call.
    void Step(Eye& eye, const SideDependantUnitValues& victims) {
        Age(eye);
        switch (eye.phase) {
            case Phase::Appearing:
                if (eye.timeLeft > 0) return;
                eye.picture.Play("Idle", true);
                eye.phase = Phase::Watching;
                eye.timeLeft = m_secondaryValue;
                return;
            case Phase::Watching:
                // This also cuts off a hold that is under way, and its progress is lost.
                if (eye.timeLeft <= 0) return Close(eye);
                return eye.target ? Hold(eye, victims) : Search(eye);
            case Phase::Vanishing:
                return;
        }
    }
    // With 0.35 of 0.7 left, fade-in and fade-out both give 0.5. A watching eye keeps the opacity
    // it has reached.
    void Age(Eye& eye) const {
        eye.timeLeft -= Main::m_gameDeltaTime;
        eye.picture.Move();
        if (eye.phase == Phase::Appearing) eye.picture.SetOpacity(1 - eye.timeLeft / m_tendrilSpawnTime);
        if (eye.Vanishes()) eye.picture.SetOpacity(eye.timeLeft / kFadeTime);
    }
    // Called only when the fade-in is complete, so the fade-out can begin at full opacity without
    // a jump.
    static void Close(Eye& eye) {
        LetGo(eye, 0);
        eye.picture.Play("Special2", false);
        eye.phase = Phase::Vanishing;
        eye.timeLeft = kFadeTime;
    }
    // The control timer is left alone because Search sets it anew: time spent on a lost target
    // doesn't count for the next one.
    static void LetGo(Eye& eye, float wait) {
        eye.picture.HideBeam();
        eye.target = nullptr;
        eye.pollingTimer = wait;
    }
    // Hold asks this again at each step, so an eye also drops its target when something else takes
    // control of it first.
    static bool CanBeHeld(const Unit* unit) {
        return !unit->m_buffManager->HasBuffWithTag(BuffTag::MIND_CONTROLLED_TAG_ID) &&
               !unit->m_buffManager->HasIgnoreTag(BuffTag::MIND_CONTROLLED_TAG_ID);
    }

    void Search(Eye& eye) const {
        eye.pollingTimer -= Main::m_gameDeltaTime;
        // The timer starts at 0, so a new eye searches at its first watching step, and then about
        // every 0.2 of game time.
        if (eye.pollingTimer >= 0) return;
        eye.pollingTimer = TENDRIL_TARGET_POLLING_FREQUENCY;
        constexpr int TENDRIL_QUERY_MAX_AMOUNT = 60;
        const uint32_t victims =
            m_enemyArtifactEffect
                ? CollisionLayers::PlayerGroundLayer | CollisionLayers::PlayerGroundBuffLayer
                : CollisionLayers::EnemyGroundLayer | CollisionLayers::EnemyGroundBuffLayer;
        const std::vector<ucpPointQueryInfo> hits =
            FindNear(eye.place, m_tendrilQueryRange, {0, CollisionLayers::TargetingSensorLayer, victims},
                     TENDRIL_QUERY_MAX_AMOUNT);
        Unit* nearest = nullptr;
        float shortest = std::numeric_limits<float>::max();
        for (const auto& hit : Backwards(hits)) {
            Unit* unit = Unit::FromShape(hit.shape);
            // At an immunity of 1 or more the timer in Hold would never run down, so such a unit
            // would block the eye for nothing.
            if (!unit || unit->m_immunities.GetEffectiveMCImmunityRate() >= 1 || !CanBeHeld(unit)) continue;
            const float distance = SquaredDistance(eye.place, SeenPlace(unit));
            if (distance >= shortest) continue;
            nearest = unit;
            shortest = distance;
        }
        // Only the nearest unit is tried. If it is shielded, the eye doesn't turn to the second
        // nearest but waits for the next poll.
        if (!nearest || IsShielded(eye, nearest)) return;
        eye.target = nearest;
        eye.targetHeight = nearest->m_looks.GetSpriteHalfHeight();
        eye.controlTimer = m_mindControlTimeLenght;
    }

    void Hold(Eye& eye, const SideDependantUnitValues& victims) {
        // A reference of its own, because LetGo clears the eye's target while Give still needs the
        // unit.
        const Ref<Unit> unit = eye.target;
        // IsShielded plays an effect when it says yes, so it comes last, after the tests that rule
        // a target out silently.
        if (unit->m_dead || unit->m_removed || !CanBeHeld(unit) ||
            SquaredDistance(eye.place, SeenPlace(unit)) > m_tendrilQueryRange * m_tendrilQueryRange ||
            IsShielded(eye, unit))
            return LetGo(eye, m_tendrilTargetLostRetargettingCooldown);
        // Immunity slows the hold and the victims' sanity multiplier speeds it up. A timer of 4
        // with immunity 0.5 and multiplier 0 lasts 8; with multiplier 1 the factor is 0.5 * 2 = 1
        // and it lasts 4.
        eye.controlTimer -= (1 - unit->m_immunities.GetEffectiveMCImmunityRate()) *
                            (1 + victims.m_sanityDamageMultiplier) * Main::m_gameDeltaTime;
        if (eye.controlTimer <= 0) {
            LetGo(eye, TENDRIL_TARGET_POLLING_FREQUENCY);
            Give(unit, "TendrilMC");
            return;
        }
        const Vector3 seen = unit->m_graphicsTransformC->transform->Position();
        eye.picture.ShowBeam(seen + Vector3(0, eye.targetHeight, 0));
        eye.picture.Look(seen.x < eye.place.x);
    }

    /// Something stops the beam on its way, and shows it.
    bool IsShielded(const Eye& eye, const Unit* unit) const {
        const Vector2 end = SeenPlace(unit), way = eye.place - end;
        const auto show = [](Vector2 place) {
            ParticleEffectManager::PlayEffectAtPosition("BarrierHit", Vector3(place, 0));
            return true;
        };
        // The vector points from the unit to the eye, so the effect shows on the side that faces
        // the eye.
        if (unit->m_immuneToEnemyProjectiles)
            return show(end + UnitVector(way) * unit->m_data->colliderSizeWidth);
        constexpr int kMostHits = 2;
        constexpr float kBeamRadius = 0.1f;
        const ucpShapeFilter shields{0, CollisionLayers::TargetingSensorLayer,
                                     m_enemyArtifactEffect ? CollisionLayers::PlayerProjectileShieldLayer
                                                           : CollisionLayers::EnemyProjectileShieldLayer};
        for (const ucpSegmentQueryInfo& hit : Find<ucpSegmentQueryInfo>(kMostHits, [&](auto results) {
                 return ucpSpaceSegmentQuery(eye.place, end, kBeamRadius, shields, results);
             })) {
            const ChipmunkBodyC* body = ChipmunkProS::GetBodyByShape(hit.shape);
            // Bodies that belong to units don't stop the beam; one with another kind of object
            // does.
            if (body && body->customObject && !Unit::From(body->customObject)) return show(hit.point);
        }
        return false;
    }

    // Ages the eyes without any search or hold. Watching eyes close at once, while appearing ones
    // first finish their fade-in.
    void AfterBattleUpdate() {
        for (Eye& eye : m_eyes) {
            if (eye.phase == Phase::Watching) Close(eye);
            Age(eye);
            if (eye.phase == Phase::Appearing && eye.timeLeft <= 0) Close(eye);
        }
        RemoveClosed();
    }
    void CleanUpResources() {
        for (const Eye& eye : m_eyes)
            eye.picture.Remove();
        m_eyes.clear();
    }
    void Unlink() override { m_eyes.clear(); }

    int m_maxActiveTendrilCount = 10;
    float m_tendrilQueryRange = 8, m_tendrilSpawnTime = 0.7f, m_mindControlTimeLenght = 4,
          m_tendrilTargetLostRetargettingCooldown = 0.25f;
    std::vector<Eye> m_eyes;
    std::vector<Vector2> m_waitingToSpawn;
};

/// Eyes open where units die whose mind the army controls.
class ControlWinConditionArtifactDeathSpawnEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(ControlWinConditionArtifactDeathSpawnEffect)
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit)
            unit->m_callbacks.AddBeforeDeathCallback(
                {this, &ControlWinConditionArtifactDeathSpawnEffect::Dies});
    }

  private:
    void Prepare(BattleFight* /*battle*/) override {
        // The first main effect offered is kept and further ones are ignored. With none, deaths
        // open no eyes.
        ForEachMain<ControlWinConditionArtifactMainEffect>(*this, [this](auto& main) {
            if (!m_mainEffect) m_mainEffect = &main;
        });
    }
    // The roll must be below the primary value: at 0.25, a roll of 0.2 passes and 0.25 does not.
    void Dies(Unit* unit) {
        if (RollNext(Main::m_gameTicks) < m_primaryValue && m_mainEffect && IsOwn(unit) &&
            unit->m_buffManager->HasBuffWithTag(BuffTag::MIND_CONTROLLED_TAG_ID))
            m_mainEffect->OpenAt(SeenPlace(unit));
    }
    void Unlink() override { m_mainEffect = nullptr; }
    Ref<ControlWinConditionArtifactMainEffect> m_mainEffect;
};

/// Now and then somebody loses their mind, wherever they are.
class ControlWinConditionArtifactRandomMCEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(ControlWinConditionArtifactRandomMCEffect)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.Read("effectInterval", m_effectInterval);
    }
    // The roll is drawn only when the interval has passed, so the chance applies per interval and
    // not per call. The pulse comes even if no victim is found.
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!m_interval.Passes(m_effectInterval) || RollNext(Main::m_gameTicks) > m_primaryValue) return;
        if (Unit* unit = FindVictim()) Give(unit, m_buffName);
        Pulse(battle);
    }

  private:
    // Walks once round the ring of units from a random start. With 5 units and a roll of 0.5,
    // first is 2 and the order is 1, 0, 4, 3, 2. With no units the loop doesn't run, so there is
    // no division by zero.
    Unit* FindVictim() const {
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        const int count = units.Count();
        const int first =
            TruncToInt32(RollNext(int64_t{123} * Main::m_gameTicks) * static_cast<float>(count));
        for (int i = count; i > 0; --i) {
            Unit* unit = units.At((first + i - 1) % count);
            if (!IsOwn(unit) && !unit->m_dead && !unit->m_removed &&
                unit->m_immunities.GetEffectiveMCImmunityRate() < 1 &&
                !unit->m_buffManager->HasIgnoreTag(BuffTag::MIND_CONTROLLED_TAG_ID))
                return unit;
        }
        return nullptr;
    }
    std::string m_buffName = "ControlArtifactRandomMC";
    float m_effectInterval = 2;
    Interval m_interval;
};

}  // namespace

ArtifactMakers TendrilArtifacts() {
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<ControlWinConditionArtifactMainEffect>(),
        Row<ControlWinConditionArtifactDeathSpawnEffect>(),
        Row<ControlWinConditionArtifactRandomMCEffect>(),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
