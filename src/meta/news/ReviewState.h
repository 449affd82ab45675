#pragma once

#include "base/Memory.h"
#include "common/BmState.h"
#include "data/DataObject.h"

namespace Corbeline {
class UICButton;
}

namespace Brindlemark {

class UIFramedPopup;

/// Somebody on this device was asked what they think of the game.
class RequestReviewShownEntry : public Corbeline::DataObject {
  public:
    RECORD(RequestReviewShownEntry)
    std::string playerId;  ///< the player's name
    std::string gameVersion;
};

class RequestForReviewSettings : public Corbeline::DataObject {
  public:
    RECORD(RequestForReviewSettings)
    std::vector<Ref<RequestReviewShownEntry>> entries;
};

/// Asks once whether players like the game. Who does gets gems and may rate it, who doesn't is offered help.
class RequestReviewState final : public BmState {
  public:
    TYPE_NAME(RequestReviewState)
    /// Nobody on this device was asked before.
    static bool AbleToShowRequestForReviewPopup();
    /// A battle's result says that it is time to ask. The lobby does.
    static inline PlayerMemory::Value<bool> s_isDue;

    void Enter() override;
    void Exit() override;

  private:
    void Show(int page);
    void Press(int answer);
    void Rate(int stars);
    void Pressed(const char* step, int reaction);
    void Reward();
    void AskSupport() const;
    void NoteAsked() const;
    void End();

    Handle<UIFramedPopup> m_popup;
    Handle<Corbeline::UICButton> m_answer;  ///< the last one on the page
    int m_page = 0, m_rating = 0;
};

}  // namespace Brindlemark
