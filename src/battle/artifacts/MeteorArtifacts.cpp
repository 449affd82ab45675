/*
 * Throws stones at random places on the field at a fixed interval, lets them fall, and applies
 * burn, knockback and damage where they land. A Size describes the big or the small kind and owns
 * its stones in flight. TakeEffectOnUnits drives it all: Throw adds a stone, Falls moves it,
 * Impact does the harm, and Land shows and removes it. Three smaller effects only write their
 * values into the main one in Prepare. During the celebration stones still come down without harm,
 * and the cleanup after the battle removes the rest.
 */
#include <unordered_set>

#include "base/VisualRandom.h"
#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/UnitVector.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/ForceEffects.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/ScreenShake.h"
#include "battle/units/UnitObjectPool.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "engine/Renderer.h"
#include "engine/Template.h"
#include "framework/CameraS.h"

// Stones fall from the sky all through the battle. They burn whom they hit, and may call smaller ones.

namespace Brindlemark::Artifacts {

// Rolls from 0 to 1 become places around the middle of the field: 0.75 lies a quarter of the width
// to the right of it, and 0 on the left edge. The rolls are separate statements so that x is
// always drawn before y.
Vector2 RandomPlaceOnField() {
    const float x = RollNext(Main::m_gameTicks);
    const float y = Roll(int64_t{NextSeed(Main::m_gameTicks)} * 78498 + 156996);
    return {(x - 0.5f) * BattleFight::m_areaWidth, (y - 0.5f) * BattleFight::m_areaHeight};
}

namespace {

/// One falling stone, with its shadow.
class Meteorite {
  public:
    static constexpr float FALL_TIME = 0.3f;

    // A missing template or object leaves m_stone empty, and the meteorite then falls unseen with
    // only its shadow; the impact doesn't depend on it. Show runs at the end so that both are in
    // place before the first update.
    Meteorite(Vector2 start, Vector2 target, ResourceManager::Key asset, float shadowScale)
        : m_start(start), m_target(target), m_shadowScale(shadowScale) {
        const Engine::ObjectTemplate* stone = ResourceManager::GetObjectTemplate(asset);
        if (stone) m_stone = stone->Instantiate();
        if (m_stone) m_stone->SetEuler({-45, 0, 0});  // towards the camera
        m_shadow = UnitObjectPool::Instance->GetShadowSprite();
        // The shadow waits at the target during the whole fall, and only its opacity changes.
        m_shadow->Owner()->SetPosition(Vector3(m_target, 0));
        Show();
    }
    /// Answers whether it has landed.
    bool Falls() {
        m_lifeTime -= Main::m_gameDeltaTime;
        if (m_lifeTime <= 0) return true;
        Show();
        return false;
    }
    // Must be called before a Meteorite is dropped, since no destructor does it. The vector copies
    // Meteorites about when it grows or erases, and a destructor would release the handles too
    // early. The shadow is borrowed from the pool and goes back there.
    void Remove() const {
        if (m_stone) m_stone->Destroy();
        if (m_shadow) UnitObjectPool::Instance->ReturnShadow(m_shadow);
    }
    Vector2 Target() const { return m_target; }

  private:
    void Show() const {
        // Runs from 1 at the start to 0 on landing. With 0.15 of 0.3 seconds left it is 0.5: the
        // stone is halfway along its path and the shadow half opaque.
        const float height = std::clamp(m_lifeTime / FALL_TIME, 0.0f, 1.0f);
        if (m_stone) m_stone->SetPosition(Vector3(m_target + (m_start - m_target) * height, 0));
        m_shadow->Owner()->SetLocalScale({m_shadowScale, 0.7f * m_shadowScale, m_shadowScale});
        m_shadow->m_color = Color(1, 1, 1, 1 - height);
    }

    float m_lifeTime = FALL_TIME;
    Vector2 m_start, m_target;
    float m_shadowScale;
    Handle<Engine::SceneObject> m_stone;
    Handle<Engine::SpriteRenderer> m_shadow;
};

class LuckyWinConditionArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(LuckyWinConditionArtifactMainEffect)
    void ReadValues(Values& values) override {
        values.Read("meteoriteBurnBuffName", m_meteoriteBurnBuffName);
        values.ReadLeniently("meteoriteImpactRadius", m_big.radius);
        values.ReadLeniently("bigMeteoriteKnockback", m_big.knockback);
        values.ReadLeniently("smallMeteoriteDamageMultiplier", m_small.damage);
        values.ReadLeniently("smallMeteoriteRadiusMultiplier", m_small.radius);
        values.ReadLeniently("smallMeteoriteKnockBackMultiplier", m_small.knockback);
        values.Read("meteoriteSoundEvent", m_big.sound);
        values.Read("smallMeteoriteSoundEvent", m_small.sound);
        // Turns the shares into real sizes: with the default values the radius becomes 0.6 * 5 = 3
        // and the knockback 0.5 * 250 = 125. It has to follow the reading of both kinds. The
        // damage stays a share, as Hit uses it as one.
        m_small.radius *= m_big.radius;
        m_small.knockback *= m_big.knockback;
    }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (m_interval.Passes(m_primaryValue)) Throw(m_big, battle);
        for (Size* size : {&m_big, &m_small}) {
            // Goes backwards because Land erases at i, which moves only entries that were already
            // handled. A small stone thrown in the meantime is appended at the end and doesn't
            // disturb the lower indices either.
            for (size_t i = size->flying.size(); i-- > 0;) {
                if (!size->flying[i].Falls()) continue;
                // Before Land, which erases the stone and its target with it.
                Impact(*size, size->flying[i].Target());
                Land(*size, i);
                // Asked for every landing, so small stones can call further small ones. With a
                // chance of 0.25 a roll of 0.1 throws one; with 0 no stone follows.
                if (m_smallMeteoriteSpawnChance > RollNext(Main::m_gameTicks)) Throw(m_small, battle);
            }
        }
    }

    // These four are written by the smaller effects. Their defaults switch the extras off.
    float m_smallMeteoriteSpawnChance = 0;
    Ref<ArtifactEffect> m_additionalFriendlyImpactEffect;
    float m_friendlyResurrectionChance = 0, m_friendlyResurrectionHealthValue = 0;

  private:
    struct Size {
        ResourceManager::Key asset;
        float radius, knockback, damage;
        const char* particles;
        float screenShake, volume, shadowScale;
        std::string sound;
        std::vector<Meteorite> flying;
    };

    void Prepare(BattleFight* battle) override {
        if (!battle) return;
        BrindlemarkUnitSystem::Registry& system = BrindlemarkUnitSystem::Get();
        system.m_afterBattleCleanUpActions.emplace_back(
            this, &LuckyWinConditionArtifactMainEffect::CleanUpArtifact);
        // Once the battle is won, this takes over from TakeEffectOnUnits, so stones in the air
        // don't stop there.
        system.m_battleCelebrationUpdateActions.emplace_back(
            this, &LuckyWinConditionArtifactMainEffect::UpdateMeteorFallingWithoutGameplayImpact);
    }

    void Throw(Size& size, BattleFight* battle) {
        const Vector2 target = RandomPlaceOnField();
        const float height = 2 * CameraS::m_mainCamera->m_size;
        // The start lies to the side by 0.15 to 0.3 of the height: with a camera size of 10 the
        // height is 20 and the shift 3 to 6. It leans right for the opponent and left otherwise.
        // VisualRandom is used so that a mere matter of looks takes no roll from the battle.
        const float tilt = height * (0.15f * VisualRandom().Value() + 0.15f);
        const Vector2 start = target + Vector2(m_enemyArtifactEffect ? tilt : -tilt, height);
        size.flying.emplace_back(start, target, size.asset, size.shadowScale);
        Pulse(battle);
    }
    // Does only what is seen and heard, which lets the celebration use it too. Erasing shifts the
    // later stones, so callers must walk backwards.
    static void Land(Size& size, size_t index) {
        const Vector3 place(size.flying[index].Target(), 0);
        GameplayCameraScreenShakeState::Intensity() += size.screenShake;
        ParticleEffectManager::PlayEffectAtPosition(size.particles, place);
        // An impact is heard alike wherever it is.
        if (!size.sound.empty())
            SoundManager::PlaySingleShot(size.sound, CameraS::m_mainCamera->Owner()->Position(), size.volume);
        size.flying[index].Remove();
        size.flying.erase(size.flying.begin() + static_cast<ptrdiff_t>(index));
    }

    // Searches up to three times around the same place: the other side for harm, the own side for
    // the friendly effect, and the dead for resurrection. The masks name fixed sides, so which one
    // is hostile depends on whose artifact this is.
    void Impact(const Size& size, Vector2 place) {
        const uint32_t left = CollisionMasks::PlayerAllGroundMask, right = CollisionMasks::EnemyAllGroundMask;
        ForEachNear(place, size.radius, m_enemyArtifactEffect ? left : right,
                    [&](Unit* unit, Vector2 where) { Hit(size, unit, where - place); });
        // The local Ref holds the effect while it works through the units, even if the member is
        // cleared. The effect gets no battle and must do without one.
        if (const Ref<ArtifactEffect> forFriends = m_additionalFriendlyImpactEffect)
            ForEachNear(place, size.radius, m_enemyArtifactEffect ? right : left,
                        [&](Unit* unit, Vector2) { forFriends->TakeEffectOnUnits(unit, nullptr); });
        if (m_friendlyResurrectionChance > 0)
            ForEachNear(place, size.radius, CollisionLayers::DeadUnitsGroundLayer, [&](Unit* unit, Vector2) {
                // Compares addresses, so a Size must always be passed by reference; a copy would
                // never count as big.
                if (CameWithArmy(unit)) TryResurrect(unit, &size == &m_big);
            });
    }
    template <class Tell>
    static void ForEachNear(Vector2 place, float radius, uint32_t mask, Tell tell) {
        constexpr int MAX_RESULT_AMOUNT = 90;
        const std::vector<ucpPointQueryInfo> hits =
            FindNear(place, radius, {0, CollisionLayers::TargetingSensorLayer, mask}, MAX_RESULT_AMOUNT);
        // Shapes that belong to no unit are skipped.
        for (const ucpPointQueryInfo& hit : Backwards(hits))
            if (Unit* unit = Unit::FromShape(hit.shape)) tell(unit, Vector2(hit.point));
    }
    void Hit(const Size& size, Unit* unit, Vector2 way) {
        Give(unit, m_meteoriteBurnBuffName);
        // The direction leads from the impact to the point that was hit, so units are pushed
        // outwards.
        Knockback::ApplyKnockBackForceToUnit(unit, size.knockback, UnitVector(way));
        const float share = SufferedShare(*unit, size.damage);
        unit->m_a = nullptr;
        // Damage is a share of the unit's own maximum health: if SufferedShare gives 0.3, a
        // maximum of 200 and a m_secondaryValue of 0.1 make 6.
        unit->Damage(Rounded(share * unit->m_uli.maxHealth * m_secondaryValue), nullptr,
                     DamageType::Undefined);
    }
    /// By chance a large stone brings back a dead unit that it hits, each once. Small stones don't.
    void TryResurrect(Unit* unit, bool isBig) {
        // Rolled before the checks, so each dead unit of the army in range uses one roll, whether
        // the stone is big or small.
        const float roll = RollNext(Main::m_gameTicks);
        // The insertion stands last on purpose: a unit is noted only when its roll has succeeded,
        // so after a failed one a later stone may try again.
        if (!isBig || roll >= m_friendlyResurrectionChance || !m_resurrectedUnits.insert(unit).second) return;
        unit->Resurrect(nullptr, m_friendlyResurrectionHealthValue);
    }

    // Neither throws nor hits; it only lets the stones already in the air come down.
    void UpdateMeteorFallingWithoutGameplayImpact() {
        for (Size* size : {&m_big, &m_small})
            for (size_t i = size->flying.size(); i-- > 0;)
                if (size->flying[i].Falls()) Land(*size, i);
    }
    // Releases each object and shadow before the lists are cleared, as clearing alone would leave
    // them on the scene.
    void CleanUpArtifact() {
        for (Size* size : {&m_big, &m_small}) {
            for (const Meteorite& meteorite : size->flying)
                meteorite.Remove();
            size->flying.clear();
        }
    }
    void Unlink() override {
        m_additionalFriendlyImpactEffect = nullptr;
        m_resurrectedUnits.clear();
    }

    std::string m_meteoriteBurnBuffName = "LuckyArtifactBurn";
    Size m_big{BM_RESOURCE::LuckyArtifactMeteor_Template, 5, 250, 1, "MeteorImpact", 0.8f, 1, 2, {}, {}};
    /// Radius and knockback as shares of the big one's, until they are read.
    Size m_small{BM_RESOURCE::LuckyArtifactSmallMeteor_Template,
                 0.6f,
                 0.5f,
                 0.3f,
                 "SmallMeteorImpact",
                 0.2f,
                 1.5f,
                 1,
                 {},
                 {}};
    Interval m_interval;
    // Units brought back once already. They stay here until Unlink, even if they die again.
    std::unordered_set<Ref<Unit>> m_resurrectedUnits;
};

using Storm = LuckyWinConditionArtifactMainEffect;

class LuckyWinConditionArtifactSmallMeteorEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(LuckyWinConditionArtifactSmallMeteorEffect)

  private:
    void Prepare(BattleFight* /*battle*/) override {
        // Only sets a number: m_primaryValue is the chance that a landing calls a small stone. If
        // several are prepared, the last one counts.
        ForEachMain<Storm>(*this,
                           [this](Storm& storm) { storm.m_smallMeteoriteSpawnChance = m_primaryValue; });
    }
};

/// For the own units near an impact.
class LuckyWinConditionArtifactFriendlyBuffEffect final : public AddBuffToUnit {
  public:
    TYPE_NAME(LuckyWinConditionArtifactFriendlyBuffEffect)

  private:
    void Prepare(BattleFight* /*battle*/) override {
        // The storm calls TakeEffectOnUnits, inherited from AddBuffToUnit, on own units in the
        // radius of an impact.
        ForEachMain<Storm>(*this, [this](Storm& storm) { storm.m_additionalFriendlyImpactEffect = this; });
    }
};

class LuckyWinConditionResurrectEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(LuckyWinConditionResurrectEffect)
    void ReadValues(Values& values) override { values.Read("resurrectChance", m_resurrectChance); }

  private:
    void Prepare(BattleFight* /*battle*/) override {
        ForEachMain<Storm>(*this, [this](Storm& storm) {
            // Here m_primaryValue is the health given at resurrection, while the chance has a
            // field of its own. A chance above 0 is what makes Impact search for the dead at all.
            storm.m_friendlyResurrectionHealthValue = m_primaryValue;
            storm.m_friendlyResurrectionChance = m_resurrectChance;
        });
    }
    float m_resurrectChance = 1;
};

}  // namespace

ArtifactMakers MeteorArtifacts() {
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<LuckyWinConditionArtifactMainEffect>(),
        Row<LuckyWinConditionArtifactSmallMeteorEffect>(),
        Row<LuckyWinConditionArtifactFriendlyBuffEffect>(),
        Row<LuckyWinConditionResurrectEffect>(),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
