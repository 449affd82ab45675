#pragma once

#include <map>

#include "ui/widgets/FrameworkComponents.h"

class UIRig;

namespace Brindlemark {

class GachaRewardData;
class GachaState;
class GenericItemData;
class ItemConversionInfo;
class UICGachaCounter;
class UICGachaRewardBase;

/// A chest that gives one thing after another, as the player taps. What they see for the first time can't be
/// tapped away at once.
class UIBlockOpenGacha final : public UICanvas {
  public:
    TYPE_NAME(UIBlockOpenGacha)
    static constexpr float FIRST_REWARD_DELAY = 0.27f, REWARD_DELAY = 0.15f, POSITION_TWEEN_DURATION = 0.45f,
                           SCALE_TWEEN_DURATION = 0.65f, REWARD_TWEEN_IN_START_SCALE = 0.35f,
                           REWARD_TWEEN_IN_END_SCALE = 1;
    static constexpr double DELAY_BEFORE_PLAYER_CAN_SKIP_NEVER_SEEN_GACHA_ITEM = 1.5;
    static constexpr int TAPS_BEFORE_FORCE_SKIP = 4;

    /// The fragments are those that the player had before this chest, by unit group.
    void Construct(UIComponent* container, GachaState* reveal, const GachaRewardData& chest,
                   std::map<std::string, int> fragmentsBefore, float chestAlign,
                   Delegate<void()> endListener);

    /// What a tap does.
    void ContinueFlow();
    bool HasChest() const { return m_rigGfx; }

  private:
    /// A thing, or one that the player had already.
    struct Reward {
        Ref<GenericItemData> item;
        Ref<ItemConversionInfo> duplicate;
    };
    static std::vector<Reward> InOrder(const GachaRewardData& chest);
    void CreateLight(float chestAlign);
    void CreateChest(UIComponent* column, const GachaRewardData& chest);
    void NextReward();
    void CurrentRewardTweenFinished();
    bool AbleToContinueFlow();
    bool IsNewToPlayer(const GenericItemData& item) const;

    Link<GachaState> m_reveal{Self()};
    std::vector<Reward> m_rewards;
    size_t m_next = 0;
    std::map<std::string, int> m_unitFragments;
    Dropped<Delegate<void()>> m_endListener{Self()};
    Handle<UICanvas> m_rewardCanvas, m_gachaCanvas, m_light;
    Handle<UIRig> m_rigGfx;
    Handle<UICGachaCounter> m_rewardCountText;
    /// For players who have never opened one.
    Handle<UIComponent> m_tapToOpen;
    Handle<UICGachaRewardBase> m_currentReward;
    Handle<TweenC> m_rewardTweenIn;
    bool m_isPouch = false;
    int m_currentTapCount = 0;
    double m_lastContinueTime = 0;
};

/// How many things are still in a chest.
class UICGachaCounter final : public UICanvas {
  public:
    TYPE_NAME(UICGachaCounter)
    void Construct(UIComponent* parent, int count, bool withIcon);
    void UpdateCountText(int newCount);

  private:
    Handle<Corbeline::UICTextFitted> m_count;
    Handle<UISpriteBase> m_icon;
};

}  // namespace Brindlemark
