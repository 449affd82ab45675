#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>

#include "battle/units/UnitBase.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitGroupData.h"
#include "framework/TouchAreaS.h"
#include "native/ChipmunkProWrapper.h"

class PrefabC;
class TextMeshC;
class TweenC;

namespace Brindlemark {

class Formation;
namespace Data {
class InventorySkill;
class SkinDataObject;
}  // namespace Data

/// One squad: the units that an entry of an army, or an effect, puts on the field.
class UnitGroup : public UnitBase {
  public:
    TYPE_NAME(UnitGroup)
    static constexpr float UPGRADE_PLAQUE_Z_OFFSET = 400;
    static constexpr int REFRESH_TICKS = 60;
    static inline int CUMULATOR = 0;

    struct Options {
        int upgradeLevel = 1;
        int boostedUpgradeLevel = -1;
        std::optional<Vector2> position;  ///< else the element's
        bool useFormation = true;         ///< else all stand on one spot
        std::optional<bool> enemy;        ///< else the element's side
        bool useOppositeSideSkinConfiguration = false;
        int unitCount = 0;  ///< above 0: instead of the definition's
    };
    void Construct(GraphElement* graphElement, const UnitGroupData* groupData, const Options& options);
    void Destroy() override;

    void SetupFormation();
    void SetupFormationUsingOverridenUnitAmount(int count);
    /// A unit died or came back: the others close up.
    void RecalculateFormation();

    /// Once per tick of a battle.
    void GamePlayUpdate();
    void StartBattle() override;
    void StartHaka() override;
    void StartCelebration() override;
    void CreatePhysics() override;
    void RemoveChild(UnitBase* unit) override;

    Unit* AddUnitToGroup(Vector3 forcedPos);
    void RecreateUnits();
    /// Levels of 0 or less stay as they are.
    void SetUpgradeLevel(int level, int boostedLevel, bool upgradeEffects, bool onlyRedrawPlaque,
                         bool ableToUpgrade);
    void AddNewSkillsAndTomesToUnitAndApplyAnyInEditorEffectsInTheMeanWhile(
        const std::map<int, Ref<Data::InventorySkill>>& newSkillsOnUnitGroup);
    void ForceMergeIfNeeded();

    // --- For all of its units.
    void ChangeUnitSkin(Data::SkinDataObject* skin);
    void ReInitGFX();
    void SetUnitsAlpha(float alpha);
    void SetUnitsAlphaImmediately(float alpha);
    void FlashUnits();

    bool IsBoosted() const { return m_boostedLevel != -1 && m_upgradeLevel < m_boostedLevel; }
    int LevelUsedForUnitInfo() const { return std::max(m_upgradeLevel, m_boostedLevel); }
    bool ShowUpgradeArrows() const;

    // --- While the army is arranged.

    struct LevelBounds2D {
        float yMin = 0, yMax = 0, xMin = 0, xMax = 0;
    };
    void CreateEditPhysics();
    /// Around the group's place.
    LevelBounds2D GetEditBoundSize() const;
    void SetCollision(bool value);
    void EditModeUpdate();
    void SetPosition(Vector3 pos);
    void SelectionTouchHandler(TouchAreaC* touchArea, TouchAreaPhase touchPhase, bool touchIsSecondary,
                               const TouchList& touches) override;
    void EnableTouches();
    void DisableTouches();
    void PreventDeselection() { m_preventDeselection = true; }

    // --- The badge with the level, above the group on the screen.
    void CreateSpriteTC();
    void CreateUpgradePlaque(bool showUpgradeArrows, bool tweenIn, bool boostingForceDisabled);
    void UpdateUpgradePlaque();
    void RemoveUpgradeIcon(bool tweenOut);
    Vector3 GetGroupOffset() const { return m_offset; }
    static bool IsUnitLevelAMajorThreshold(int level) { return level % 10 == 0; }
    static std::string GetBadgeGraphicsNameByLevel(int level, bool isElite);
    static std::string GetSmallBadgeGraphicsNameByLevel(int level, bool isBoosted, bool isElite);

    int m_upgradeLevel = 0;
    int m_boostedLevel = -1;
    Ref<const UnitGroupData> m_data;
    GroupLevelInfo m_group;  ///< with the number of units that were made
    std::map<int, Ref<Data::InventorySkill>> m_tomesAttachedToGroup;  ///< by skill slot, 0 to 3
    Ref<const UnitData> m_unit;
    Ref<Formation> m_formation;
    Vector2 m_groupTarget{0};  ///< found once in REFRESH_TICKS
    Vector2 m_groupPos{0};     ///< the middle of those that lived then
    ucpShapeFilter m_filter;
    int m_targetTick = 0;
    bool m_groupTargetFound = false;
    bool m_searchGrouptTarget = true;
    bool m_groupDead = false;
    int m_childAliveCount = 0;
    bool m_mergeHasBeenApplied = false;
    bool m_showUpgradeArrows = false;
    bool m_levelJustChanged = false, m_boostedLevelJustChanged = false;
    bool m_preventDeselection = false;
    Ref<Unit> m_groupLeader;
    Handle<ChipmunkBodyC> m_editCmb;
    float m_xMax = 0, m_yMax = 0, m_xMin = 0, m_yMin = 0;  ///< of the units, while they are arranged
    float m_editW = 0, m_editH = 0;
    int m_uniqueIndentifier = 0;           ///< in the battle
    int m_mainSpawnerUnitIdentifier = -1;  ///< of the group that spawned the first of the chain

  protected:
    void Unlink() override;

  private:
    /// Where the plaque belongs on the screen, from its middle.
    Vector2 PlaqueOnScreen() const;
    Vector3 CalculatePlaqueOffset() const;
    void UpdateUpgradeAlphaTween();
    void RemovePlaque();
    void PlacePlaque();
    void AddLevelNumber(float badgeHeight, bool isBoosted, bool isElite);
    void PlaceLevelTexts(float depth);
    void RemoveLevelTexts();
    void AddUpgradeArrow(float badgeHeight);
    void RemoveUpgradeIconTweens();
    void DestroyUpgradeIconPrefabs();
    /// Half of a unit's size on the field.
    Vector2 UnitExtents() const;
    Vector2 MiddleOfLiving() const;
    bool SearchTarget();
    Unit* CreateUnit(int slot, const Options& options);
    void ReplaceUnits();
    template <class Tell>
    void ForEachUnit(Tell tell);

    bool m_isRebuilding = false;  // then it stays although it has no units for a moment
    Handle<PrefabC> m_upgradeIconPrefabC, m_upgradeArrowPrefabC;
    Vector3 m_plaqueOrigLocalPos{0};
    Handle<TransformC> m_spriteTC, m_arrowSpriteTC;
    std::array<Handle<TextMeshC>, 2> m_levelTexts;  ///< the shadow and the number
    Handle<TweenC> m_upgradeIconScaleTween, m_upgradeIconAlphaTween, m_arrowTween;
    Vector3 m_offset{0};
};

}  // namespace Brindlemark
