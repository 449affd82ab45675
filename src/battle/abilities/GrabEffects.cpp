#include <algorithm>

#include "base/Walk.h"
#include "battle/abilities/AbilityLookup.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/units/SideDependantUnitValues.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "engine/Template.h"
#include "framework/Main.h"

namespace Brindlemark {

namespace {

/// Holds on to units around its own, hurts them from time to time, and lets go of the dead and of those who
/// got away. What happens to them is up to three abilities of the unit.
class ApplyPersistentBuff final : public TargetEffect {
  public:
    EFFECT(ApplyPersistentBuff)
    void ReadValues(Values& values) override {
        TargetEffect::ReadValues(values);
        if (!values.Has("maxTargets")) m_maxResults = 1;
        values.ReadCount("maxTargets", m_maxTargets);
        values.Read("hitFrequency", HIT_FREQUENCY);
        values.Read("weightLimit", m_weightLimit);
        values.Read("queryFrequency", QUERY_FREQUENCY);
        values.Read("rootSoundEvent", m_rootSoundEvent);
        values.Read("onReleaseAbility", m_onReleaseAbility);
        values.Read("onGrabAbility", m_onGrabAbility);
        values.Read("onTickAbility", m_onTickAbility);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        TargetEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (!applier) return;
        if (applier->m_sideDependantValues)
            m_range = m_originalRange * applier->m_sideDependantValues->m_aoeRangeMultiplier;
        applier->m_callbacks.m_onDeathCleanUpAction = {this, &ApplyPersistentBuff::ReleaseAll};
    }
    void Apply(Vector3 from, Vector3, TargetList& targets) override {
        if (!Present(m_applier)) return;
        const bool letsGo = m_applier->m_preventAbilities > 0;
        targets.clear();
        for (size_t i = m_targets.size(); i-- > 0;)
            if (letsGo || !IsStillHeld(m_targets[i])) Release(i, targets);
        Use(m_onReleaseAbility, targets);
        if (letsGo) return;
        targets.clear();
        HurtHeld(targets);
        if (!targets.empty()) Use(m_onTickAbility, targets);
        targets.clear();
        m_queryTimer -= Main::m_gameDeltaTime;
        if (m_queryTimer > 0 || IsFull()) return;
        m_queryTimer += QUERY_FREQUENCY;
        GrabAround(from, targets);
        Use(m_onGrabAbility, targets);
    }
    void Destroy() override {
        for (const Held& held : m_targets) {
            held.unit->m_callbacks.RemoveAfterDeathCallback(DeathCallback());
            if (held.roots) held.roots->Destroy();
        }
        m_targets.clear();
        for (const Handle<Engine::SceneObject>& roots : m_rootsPool)
            if (roots) roots->Destroy();
        m_rootsPool.clear();
        TargetEffect::Destroy();
    }

  private:
    struct Held {
        Ref<Unit> unit;
        float hitTimer;
        float animationTimer;  // since it was grabbed
        Handle<Engine::SceneObject> roots;
        Vector2 place;  ///< where it was in the last tick
    };

    bool IsFull() const { return static_cast<int>(m_targets.size()) >= m_maxTargets; }
    /// Roots don't reach who has jumped away, but a tree that walks on keeps whom it holds.
    bool IsStillHeld(Held& held) const {
        constexpr float kFarthest = 2;
        const Unit* unit = held.unit;
        if (unit->m_removed || unit->m_dead || !(unit->m_cmb->shapes.front().categories & m_filter.mask))
            return false;
        const Vector2 place(unit->m_TC->transform->Position());
        return glm::distance(std::exchange(held.place, place), place) <= kFarthest;
    }
    void Use(const std::string& name, TargetList& targets) const {
        const Ref<Ability> ability = m_applier ? LastNamed(m_applier->m_noTriggerAbilities, name) : nullptr;
        if (ability) ability->UseAbility(&targets);
    }
    AfterDeathCallback DeathCallback() { return {this, &ApplyPersistentBuff::AfterGrabTargetDeathCallback}; }

    void Release(size_t index, TargetList& released) {
        const Held held = m_targets[index];
        m_targets[index] = m_targets.back();
        m_targets.pop_back();
        released.emplace_back(held.unit.Get(), Vector3(0), Vector3(0));
        held.unit->m_callbacks.RemoveAfterDeathCallback(DeathCallback());
        if (!held.roots) return;
        held.roots->SetActive(false);
        m_rootsPool.push_back(held.roots);
    }
    void ReleaseAll() {
        TargetList released;
        for (size_t i = m_targets.size(); i-- > 0;)
            Release(i, released);
        Use(m_onReleaseAbility, released);
    }
    void AfterGrabTargetDeathCallback(Unit* unit) {
        const auto held = std::ranges::find(m_targets, unit, [](const Held& h) { return h.unit.Get(); });
        if (held == m_targets.end()) return;
        TargetList released;
        Release(static_cast<size_t>(held - m_targets.begin()), released);
        Use(m_onReleaseAbility, released);
    }

    void HurtHeld(TargetList& hurt) {
        const float dt = Main::m_gameDeltaTime, speed = m_applier->GetAbilitySpeedMultiplier(true);
        for (Held& held : Backwards(m_targets)) {
            held.hitTimer -= dt * speed;
            held.animationTimer += dt;
            if (held.hitTimer <= 0) {
                hurt.emplace_back(held.unit.Get(), Vector3(0), Vector3(0));
                held.hitTimer += HIT_FREQUENCY;
            }
            ShowRoots(held);
        }
    }
    void ShowRoots(const Held& held) const {
        if (!held.roots) return;
        constexpr float ROOT_ANIMATION_LENGHT = 0.3f, ROOT_MAX_WIDTH = 2.5f;
        const float scale = std::min(held.unit->m_data->colliderSizeWidth, ROOT_MAX_WIDTH) *
                            std::clamp(held.animationTimer / ROOT_ANIMATION_LENGHT, 0.0f, 1.0f);
        held.roots->SetLocalScale({scale, scale, 1});
        held.roots->SetPosition(held.unit->m_TC->transform->Position());
    }

    void GrabAround(Vector3 from, TargetList& grabbed) {
        for (const ucpPointQueryInfo& hit : NearShapes(from, m_range, m_filter, m_maxResults)) {
            Unit* unit = Unit::FromShape(hit.shape);
            if (!unit || unit->m_data->unitMass > m_weightLimit ||
                std::ranges::any_of(m_targets, [unit](const Held& held) { return held.unit == unit; }))
                continue;
            grabbed.emplace_back(unit, Vector3(0), Vector3(0));
            m_targets.push_back(
                {unit, HIT_FREQUENCY, 0, TakeRoots(), Vector2(unit->m_TC->transform->Position())});
            ShowRoots(m_targets.back());
            if (!m_rootSoundEvent.empty())
                SoundManager::PlaySingleShot("/" + m_rootSoundEvent, unit->m_TC->transform->Position());
            unit->m_callbacks.AddAfterDeathCallback(DeathCallback());
            if (IsFull()) return;
        }
    }
    Engine::SceneObject* TakeRoots() {
        if (m_rootsPool.empty()) {
            const Engine::ObjectTemplate* roots =
                ResourceManager::GetObjectTemplate(BM_RESOURCE::AncientTreeRoots_Template);
            return roots ? roots->Instantiate() : nullptr;
        }
        const Handle<Engine::SceneObject> roots = m_rootsPool.back();
        m_rootsPool.pop_back();
        if (roots) roots->SetActive(true);
        return roots;
    }
    void Unlink() override {
        TargetEffect::Unlink();
        m_targets.clear();
        m_rootsPool.clear();
    }

    int m_maxTargets = 1;
    float HIT_FREQUENCY = 1, QUERY_FREQUENCY = 1, m_weightLimit = 100;
    std::string m_rootSoundEvent, m_onReleaseAbility, m_onGrabAbility, m_onTickAbility;
    float m_queryTimer = 0;
    std::vector<Held> m_targets;
    std::vector<Handle<Engine::SceneObject>> m_rootsPool;
};

}  // namespace

EffectMakers GrabEffects() {
    static constexpr Maker<Effect> kEffects[] = {MakerOf<Effect, ApplyPersistentBuff>()};
    return kEffects;
}

}  // namespace Brindlemark
