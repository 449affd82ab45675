#pragma once

#include "meta/battle/UIBattleEntryCard.h"
#include "meta/battle/UIBattleState.h"

namespace Brindlemark {

class UIModeResults;

/// What battles of the saga and of events show, as far as it differs from ranked ones: the entry card and the
/// frame of their results.
class UIModeBattleState : public UIBattleState {
  public:
    TYPE_NAME(UIModeBattleState)
    /// Until the countdown.
    void ShowEntryCard(const UIBattleEntryCard::Content& content);
    void StartCountDown(Delegate<void()> callback) override;
    void TweenResultTextInPlace() override;

  protected:
    /// Slides in what `make` builds on a canvas. From then on it gets the player's taps, and its end is that
    /// of the screen. Some have a ground of their own instead of the dark torn one.
    void ShowResults(const std::function<UIModeResults*(UIComponent*)>& make, bool hasOwnGround = false);
    /// The player is done with the results.
    virtual void EndResults();

    Link<UIModeResults> m_results{Self()};

  private:
    void DecorateSides(UIComponent* band) const;

    Handle<UIBattleEntryCard> m_entryCard;
};

}  // namespace Brindlemark
