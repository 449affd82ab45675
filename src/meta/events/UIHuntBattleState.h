#pragma once

#include "meta/battle/UIModeBattleState.h"
#include "meta/battle/UIModeResults.h"

namespace Brindlemark {

class UICHuntContract;
class UICTownProgression;

namespace Data {
class HuntContractDataObject;
class HuntEventDataObject;
class PlayerHuntDataObject;
}  // namespace Data

/// Tells which contract the battle is fought for, and then what it has done for all of them.
class UIHuntBattleState final : public UIModeBattleState {
  public:
    TYPE_NAME(UIHuntBattleState)
    void Construct(BattleState* state, Data::HuntContractDataObject* contract);
    void CreateHuntResultUI(const Data::HuntEventDataObject& hunt, const Data::PlayerHuntDataObject& before,
                            const Data::PlayerHuntDataObject& now, bool earnedRewards);
    void Destroy() override;

    /// The way to the town stays below the result, and below the rewards when there are any.
    UICTownProgression* Town() const;
    void BringTownToFront();
    void SlideTownOut();

  protected:
    UICPlayerBanner* MakeOpponentBanner(const UIPlace& place, Data::PlayerProfileData* profile) override;

  private:
    void SlideTownIn(const Data::HuntEventDataObject& hunt, const Data::PlayerHuntDataObject& before);

    Link<Data::HuntContractDataObject> m_contract{Self()};
    Handle<Corbeline::UIRootContainer> m_strip;
    Handle<UICTownProgression> m_town;
};

/// The contracts as they were, which fill with what the battle has brought.
class UIBlockHunthBattleResults final : public UIModeResults {
  public:
    TYPE_NAME(UIBlockHunthBattleResults)
    /// Ends by itself when the player lets battles go on and there is nothing to look at.
    void Construct(UIComponent* container, const Data::HuntEventDataObject& hunt,
                   const Data::PlayerHuntDataObject& before, const Data::PlayerHuntDataObject& now,
                   bool continuesAutomatically);
    void Open() override;
    void StartExitAnimations() override;

    /// The battle's result makes room.
    Dropped<Delegate<void()>> m_tweenResultText{Self()};
    /// For what stands beside it and goes with it; may be none.
    Dropped<Delegate<void()>> m_leaves{Self()};

  private:
    void ShowGain(UICHuntContract* card, const Data::HuntContractDataObject& before,
                  const Data::HuntContractDataObject& now, float delay);

    Link<const Data::HuntEventDataObject> m_hunt{Self()};
    Link<const Data::PlayerHuntDataObject> m_oldProgress{Self()}, m_progressedHuntState{Self()};
    bool m_continueAutomatically = false;
};

}  // namespace Brindlemark
