#pragma once

#include "common/BmState.h"
#include "meta/player/QuestEvents.h"
#include "meta/widgets/Badges.h"

class UIComponent;

namespace Corbeline {
class UIPopupTabs;
class UIRootContainer;
}  // namespace Corbeline

namespace Brindlemark {

class FlyingResourcesManager;
class GachaRewardData;
class Lobby;
class TemporaryResourceBar;
class UISeasonPathButton;

/// The quests of the day, the week and the season, and achievements, each in a tab over the frozen lobby.
class QuestAndAchievementParentState final : public BmState {
  public:
    TYPE_NAME(QuestAndAchievementParentState)
    void Construct(const IBmState& shared);
    void Enter() override;
    void Exit() override;
    void ExitQuestState();

    FlyingResourcesManager* Flights() const;
    // A chest may give some. They are shown once they have flown here.
    void AwaitSeasonPoints();
    void SeasonPointsCame();
    void ElixirsCame(const GachaRewardData& rewards);

  private:
    void ChangeSubState(UIComponent* container, std::string_view questType);
    void AddTab(std::string_view questType);

    Link<Corbeline::UIRootContainer> m_ui{Self()};
    Handle<Corbeline::UIPopupTabs> m_tabs;
    Link<TemporaryResourceBar> m_resources{Self()};
    Handle<UISeasonPathButton> m_seasonPath;
};

/// Has a badge count what can be claimed of that type of quests, or of all.
void ListenToQuests(UICNotificationMulti* badge, BmState* screen, std::string_view questType = {});

/// Opens the popup, and counts what can be claimed there.
class UIQuestPopupButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIQuestPopupButton)
    static constexpr const char* ACTION_OPEN = QuestEvents::ACTION_OPEN;
    void Construct(UIComponent* parent, BmState* screen);
    /// Points out what can be claimed.
    void Blink() { m_badge->Blink(0.3f, 1); }

  private:
    Handle<UICNotificationMulti> m_badge;
};

}  // namespace Brindlemark
