#pragma once

#include "meta/events/EventView.h"

namespace Brindlemark {

namespace Data {
class SkirmishEventDataObject;
}

/// A day of the skirmish, by what can be done with it now.
enum class SkirmishDay {
    Completed,
    Current,
    Next,  ///< opens when its time has come, since the player is up to date
    Locked,
    Bought,  ///< after it was missed
    Missed,
};

/// A row of the skirmish's menu. Its buttons call the state's actions with the day's number, from 0.
class UICSkirmishChallenge final : public UICanvas {
  public:
    TYPE_NAME(UICSkirmishChallenge)
    static constexpr const char* ACTION_OPEN_UNLOCK_POPUP = "ACTION_OPEN_UNLOCK_POPUP";
    static SkirmishDay StateOf(const Data::SkirmishEventDataObject& skirmish, int day);

    void Construct(UIComponent* parent, int day);

    Handle<UICanvas> m_notificationParent;

  private:
    void AddStatus(SkirmishDay state, int day);
    void AddUnlockButton(int day);
};

class UIMenuSkirmish final : public UIEventView {
  public:
    TYPE_NAME(UIMenuSkirmish)
    /// The day that has begun gets a badge if the player hasn't seen it yet.
    void Construct(UIComponent* container, State* state, int playerRank, bool isNotificationActive);

  private:
    void AddDays(bool isNotificationActive);
};

class MenuSkirmishState final : public EventViewState {
  public:
    TYPE_NAME(MenuSkirmishState)
    void Construct(Lobby* lobby, UIComponent* container);
    void Enter() override;
    void Execute() override;

  private:
    void InviteToCommunity();
    UIEventView* CreateView(UIComponent* container) override;
    void OpenUnlockPopup(int day);

    int m_shownDay = 0;
};

}  // namespace Brindlemark
