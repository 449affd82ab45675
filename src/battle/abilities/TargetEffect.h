#pragma once

#include "battle/abilities/Effect.h"

class PrefabC;
class TransformC;

namespace Brindlemark {

/// The base of effects that choose targets for those after them.
class TargetEffect : public Effect {
  public:
    static constexpr int kAllFactions = (1 << 28) - 1;

    void ReadValues(Values& values) override;
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override;
    void SwitchTeam() override { CreateTargetFilter(); }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {}

    virtual float GetRangeByAttackPower(int attackPower) const { return static_cast<float>(attackPower); }
    virtual void AddRange(float amount) { m_range += amount; }
    /// From the target mask, as the applier's side sees it.
    virtual void CreateTargetFilter();
    /// Whether the shared filters let the unit through: charm, tags and factions.
    bool Accepts(const Unit* unit) const;

    int m_maxResults = 0;
    float m_range = 0;
    float m_originalRange = 1;
    std::string m_targetMask;
    bool m_invertedPositions = false;
    bool m_useApplierGroup = false;  ///< never finds the applier
    std::vector<std::string> m_ignoreUnitTags;
    int m_factionFilter = 0;                      ///< bits of factions to leave out
    int m_factionInclusionFilter = kAllFactions;  ///< a unit needs one of these
    bool m_useAttackPower = false;
    bool m_ignoreMonsterHunter = false;

  protected:
    /// Where the line from one point to the other meets the height.
    static Vector3 InterpolateToGround(Vector3 from, Vector3 to, float targetZ);
    void CheckForAndActivateAoEArtifactTotalTargetAmountEffect(int targetAmount);
};

/// Everybody within a circle.
class TargetCircleEffect : public TargetEffect {
  public:
    EFFECT(TargetCircleEffect)
    void ReadValues(Values& values) override;
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override;
    float GetRangeByAttackPower(int attackPower) const override;
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override;
    void Destroy() override;

    /// The units that a circle touches; with one result, the nearest. Replaces the list.
    static void MakeCircleChipmunkQuery(TargetList& targets, int maxResults, Vector3 from, float range,
                                        const ucpShapeFilter& filter);
    /// Leaves out units with one of the tags, and of that faction (-1: none).
    static void MakeCircleChipmunkQuery(TargetList& targets, int maxResults, Vector3 from, Vector3 to,
                                        float range, const ucpShapeFilter& filter,
                                        const std::vector<std::string>& ignoreUnitTags,
                                        bool invertedPositions, int unitFactionFilter);

  protected:
    bool m_doNotTargetSelf = false;  ///< nor any unit in the applier's skin

  private:
    std::string m_particleEffect;
    bool m_particleInstance = false;
    Handle<TransformC> m_tc;
    Handle<PrefabC> m_pe;
    float m_attackPowerRangeMultiplier = 0.5f;
    bool m_findClosest = false;
    std::vector<int> m_checkIgnoredBuffTags;
    std::vector<int> m_filterBuffTags;
};

}  // namespace Brindlemark
