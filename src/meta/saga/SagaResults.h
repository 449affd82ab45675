#pragma once

#include "meta/battle/UIModeResults.h"

class UIRig;

namespace Brindlemark {

class SagaBattleState;
class SagaEncounterConfig;
class UICGachaRewardBase;

/// Stands over the result of an encounter: its region's crest and its name, between ornaments that go with
/// the outcome.
class UIDebriefAnimation final : public UICanvas {
  public:
    TYPE_NAME(UIDebriefAnimation)
    void Construct(UIComponent* parent, bool won, const SagaEncounterConfig& encounter);
    void PlayExit();

  private:
    std::string Animation(const char* part) const;
    bool m_won = false;
    Handle<UIRig> m_rig;
};

/// What both results of the saga have: the ornaments, and below them a header over the rest.
class UIBlockSagaBattleResults : public UIModeResults {
  public:
    TYPE_NAME(UIBlockSagaBattleResults)
    void Construct(UIComponent* container, SagaBattleState* battle);
    void StartExitAnimations() override;

  protected:
    /// Answers the room below the header.
    UICanvas* CreateFrame(bool won, const std::string& header);
    /// Everything is there at once.
    void FinishStage() override;

    Link<SagaBattleState> m_battle{Self()};

  private:
    Handle<UIDebriefAnimation> m_debriefUI;
};

/// What the encounter has given, in a row of cards that pop up one after the other.
class UIBlockSagaBattleWonResults final : public UIBlockSagaBattleResults {
  public:
    TYPE_NAME(UIBlockSagaBattleWonResults)
    void Open() override;
};

/// What the player could do about a defeat.
class UIBlockSagaBattleLostResults final : public UIBlockSagaBattleResults {
  public:
    TYPE_NAME(UIBlockSagaBattleLostResults)
    void Open() override;

  protected:
    void FinishStage() override;
};

}  // namespace Brindlemark
