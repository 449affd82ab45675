#pragma once

#include "meta/widgets/UIRewardScreenContainer.h"

class UIHorizontalList;

namespace Brindlemark {

class GachaRewardData;
class GachaState;
class UIBlockOpenGacha;
struct RevealLook;

/// The screen of a reveal: shows one chest after another, and those that are still to come.
class UIGachaRewardScreenContainer final : public UIRewardScreenContainer {
  public:
    TYPE_NAME(UIGachaRewardScreenContainer)
    void Construct(GachaState* reveal, const RevealLook& look, Delegate<void()> endListener);

    void StartRewardSequence(const std::vector<Ref<GachaRewardData>>& rewards);

  private:
    void ShowNextReward();
    void ShowThatItWaits();
    void End();
    std::map<std::string, int> FragmentsBefore() const;
    void CreateQueueUI();
    void FillCell(size_t index, bool isClaimed);
    void MoveQueue();
    static void Bob(const UIComponent* cell);
    void DrawGround(UIComponent* c) override;

    Link<GachaState> m_reveal{Self()};
    std::vector<Ref<GachaRewardData>> m_rewards;
    size_t m_rewardIndex = 0;
    float m_chestAlign = 0;
    Dropped<Delegate<void()>> m_endListener{Self()};
    Handle<UIBlockOpenGacha> m_gachaBlock;
    Handle<UIHorizontalList> m_queueList;
    std::vector<Handle<UICanvas>> m_cells;
    Handle<UIComponent> m_waiting;
};

}  // namespace Brindlemark
