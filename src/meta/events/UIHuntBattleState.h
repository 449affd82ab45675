#pragma once

#include "meta/battle/UIModeBattleState.h"
#include "meta/battle/UIModeResults.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class HideableUIElement;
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

    /// The town's strip stays over the rewards that are revealed after the results, until it is told to go.
    void KeepTownInFront();
    void TweenOutTownProgression();
    Handle<UICTownProgression> m_townProgression;

  protected:
    UICPlayerBanner* MakeOpponentBanner(const UIPlace& place, Data::PlayerProfileData* profile) override;
    void Unlink() override;

  private:
    void CreateTownProgressionUI(const Data::HuntEventDataObject& hunt,
                                 const Data::PlayerHuntDataObject& before);

    Ref<Data::HuntContractDataObject> m_contract;
    Handle<Corbeline::UIRootContainer> m_townRootContainer;
    Ref<HideableUIElement> m_townSlide;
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

    /// The battle's result makes room.
    Delegate<void()> m_tweenResultText;

  protected:
    void Unlink() override;

  private:
    void ShowGain(UICHuntContract* card, const Data::HuntContractDataObject& before,
                  const Data::HuntContractDataObject& now, float delay);

    Ref<const Data::HuntEventDataObject> m_hunt;
    Ref<const Data::PlayerHuntDataObject> m_oldProgress, m_progressedHuntState;
    bool m_continueAutomatically = false;
};

}  // namespace Brindlemark
