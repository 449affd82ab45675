#pragma once

#include "meta/field/SlideDrawer.h"
#include "meta/field/SlideEffect.h"

class EventC;

namespace Brindlemark {

class ArmySlotLevelManager;
class BackgroundScrollerRight;

/// A panel of the lobby's battlefields, in its place on one of the strips.
class BackgroundSlide final : public SlideArea {
  public:
    TYPE_NAME(BackgroundSlide)
    void ChangeSlideData(SlideDataBase* slideData);
    void ChangeSlideByName(const std::string& name) { ChangeSlideData(SlideDataManager::GetSlide(name)); }
    /// Takes over the area's new values.
    void ChangeSlideSize(bool tween);
    void MoveToPlace(float yOffset);
    void Destroy();

    Link<SlideDataBase> m_slideData{Self()};
    Link<SlideDrawerNormal> m_slideDrawer{Self()};

    /// What moves over the panel, if anything does.
    void ShowEffect(bool isShown, int order);
    void PauseEffect(bool paused);

  private:
    SlideEffect* MakeEffect() const;

    Link<SlideEffect> m_effect{Self()};
    float m_yOffset = 0;
};

/// Hides or shows panels of a strip, as an event tells it.
class SlideVisibilityData final : public Object {
  public:
    TYPE_NAME(SlideVisibilityData)
    enum SlideSide { LEFT, RIGHT };
    enum SlideType { EXTRA, BLUR };
    enum SlideVisibility { SHOWN, HIDDEN };
    SlideVisibilityData(SlideSide side, SlideType type, SlideVisibility state)
        : slideSide(side), slideType(type), visibility(state) {}

    SlideSide slideSide;
    SlideType slideType;
    SlideVisibility visibility;
};

/// The two strips of battlefields that the lobby shows side by side. On the left one the player's armies
/// stand one above the other; the right one has a camp for each kind of battle, and the opponent's field once
/// there is one. At their ends other fields go by while a strip rolls, and beyond them blurred ones.
class BackgroundManager final : public Object {
  public:
    TYPE_NAME(BackgroundManager)
    using Slides = std::vector<Ref<BackgroundSlide>>;
    /// Of heights on the ground, as the tilted camera sees them.
    static constexpr float ORTOGRAPHIC_SCALE = 0.70710677f;
    static constexpr int SORTING_ORDER_OFFSET = 100, RIGHT_SIDE_SLIDE_AMOUNT = 4;

    void Construct(ArmySlotLevelManager* armySlots, int rank);
    void Destroy();

    /// The sizes that belong to the rank. While the lobby zooms fast, the strips follow it.
    void ChangeSize(int rank);
    static float GetOrthoSizeForRank(int rank);
    float CurrentOrthoSize() const { return GetOrthoSizeForRank(m_rank); }

    /// Of the armies that can be chosen now.
    int NumberOfArmySlots() const;
    int CurrentArmyIndex() const;
    /// How far the left strip is moved, in panels.
    int VisualArmySlotIndex() const { return CurrentArmyIndex() - 1; }
    /// Where everything on the current panel begins while strips move.
    int BaseSortingOrder() const { return VisualArmySlotIndex() * SORTING_ORDER_OFFSET; }
    bool CanRollDownLeftSlide() const { return !leftChangeDisabled && CurrentArmyIndex() >= 1; }
    bool CanRollUpLeftSlide() const {
        return !leftChangeDisabled && CurrentArmyIndex() < NumberOfArmySlots() - 1;
    }
    float GetPresetArmyLocalPositionY(int presetArmyIndex) const {
        return m_cutHeight * static_cast<float>(1 - presetArmyIndex);
    }

    /// Other armies can be chosen now.
    void LeftSideArmiesChanged();
    /// Also puts everything on it in the order of battles.
    void ChangeLeftSlideBG(SlideData* data);
    /// Nothing for a battlefield that is shown already.
    void ChangeRightSlideBG(SlideData* data, int index);
    /// Nothing for one that is there already.
    void SetRightSlideBG(int index, const std::string& slideName);
    /// Has the field of the last battle go by under the camp; false when there was none.
    bool SetBattleGroundToBottom();
    /// What goes by in the distance.
    void SetBlurTexture(Engine::Texture* texture);

    Handle<TransformC> m_leftSlideTC, m_rightSlideTC;
    float m_cutWidth = 0, m_cutHeight = 0;  ///< of a panel
    Slides m_leftSlides, m_rightSlides;
    /// How far the strips roll until they begin anew.
    float m_leftMaxY = 0, m_leftLoopY = 0, m_rightMaxEdgeY = 0, m_rightMaxLoopY = 0, m_rightMinEdgeY = 0,
          m_rightMinLoopY = 0;
    /// The right strip is being moved.
    bool leftChangeDisabled = false;
    Link<BackgroundScrollerRight> m_rightScroller{Self()};

  private:
    void Subscribe();
    void TakeSizes(int rank);
    void PlaceStrips();
    void PlaceSlides();
    void PlaceExtras(const Slides& slides, float top, float bottom);
    void PlaceBlurredLeft();
    void PlaceBlurredRight();
    BackgroundSlide* AddSlide(Slides& slides, SlideDataBase* data, bool isRight, int order);
    void CreateArmySlotSlides();
    void CreateRightSlides();
    void CreateEnds(bool isRight, Slides& extra, Slides& blurred);
    void FollowZoom(float oldCutWidth);
    void EndTweens();
    BackgroundSlide* CurrentLeftSlide() const;
    BackgroundSlide* CurrentRightSlide() const;

    void ChangeSlidesVisibility(const SlideVisibilityData& change);
    void SetBattleDrawOrders();
    void SetMovingSliderDrawOrders();

    Link<ArmySlotLevelManager> m_armySlots{Self()};
    Handle<Entity> m_rootEntity;
    Handle<TransformC> m_rootTC;
    Link<SlideDataBase> m_rightSlideData{Self()};
    Slides m_leftExtraSlides, m_rightExtraSlides, m_leftBlurSlides, m_rightBlurSlides;
    float m_editHeight = 0;
    int m_rank = 0;
    std::vector<Handle<TweenC>> m_resizeTweens;
};

}  // namespace Brindlemark
