#pragma once

#include "common/BmState.h"
#include "data/Quests.h"
#include "meta/player/QuestEvents.h"
#include "meta/quests/QuestCard.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class GachaRewardData;
class QuestAndAchievementParentState;
class UIQuestTrack;

/// What a tab of the quests' popup shows: cards in a wooden list.
class QuestListState : public BmState {
  public:
    TYPE_NAME(QuestListState)
    /// Without a popup, a screen of its own.
    void Construct(const BmState& above, QuestAndAchievementParentState* popup, UIComponent* container);
    void Enter() override;

  protected:
    virtual void CreateUI() = 0;
    void Rebuild();
    UIComponent* CreateView();
    /// Fills so much of the view from below.
    UIComponent* CreateList(double height);
    void AddCard(UIComponent* list, const QuestLook& look, const QuestCardContent& content);
    /// None for what isn't in the list.
    UIDailyQuestListElement* FindCard(std::string_view id) const;
    /// Lets it fly from the card to where it belongs.
    void SendReward(const UIDailyQuestListElement& card, const GenericItemData& reward);

    Link<QuestAndAchievementParentState> m_popup{Self()};
    Handle<UIComponent> m_container, m_view;
    std::vector<Handle<UIDailyQuestListElement>> m_cards;
};

/// The quests of a day, a week or a season, with their points and the chests that these open.
class DailyQuestListingState final : public QuestListState {
  public:
    TYPE_NAME(DailyQuestListingState)
    static constexpr const char *DAILY_QUEST_LISTING_STATE_EVENT_SOURCE = QuestEvents::SOURCE,
                                *DAILY_QUEST_CLAIMED_EVENT = "DailyWeeklyQuestClaimed",
                                *QUEST_CHEST_CLAIMED = QuestEvents::CHEST_CLAIMED;

    void Construct(QuestAndAchievementParentState* popup, UIComponent* container,
                   const Data::QuestPeriod& period);

  private:
    using Status = Data::DailyWeeklyQuestProgressionStatusDataObject;
    void CreateUI() override;
    Data::PlayerQuestProgressionsDataObject& State() const;
    std::optional<QuestCardContent> ContentOf(const std::string& id) const;
    /// What is claimed in the last moment may come too late; the server gives it by itself.
    bool IsOver() const;
    bool IsSeasonal() const { return m_period->questType == "seasonal"; }
    void TellThatSeasonHasEnded() const;

    void NewQuestsReceivedFromServer();
    void QuestsProgressedEvent(const Any& data);
    void ShowProgress(UIDailyQuestListElement& card, const QuestCardContent& content);
    void QuestClaimButtonPressed(const std::string& id);
    void Claim(const Ref<Data::QuestDataObject>& quest, const Ref<Status>& status);
    void ClaimDailyQuestChest(int index);
    void CreateChestRewardContentPreviewTooltip(int index);

    const Data::QuestPeriod* m_period = nullptr;
    DateTime m_end;
    Handle<UIQuestTrack> m_track;
    Handle<UIQuestTimerBanner> m_timer;
    // Of the chest that was opened last.
    Ref<GachaRewardData> m_chestRewards;
};

/// Achievements by category, each at the tier that comes next.
class JourneyQuestListingState final : public QuestListState {
  public:
    TYPE_NAME(JourneyQuestListingState)
    void Construct(const BmState& above, QuestAndAchievementParentState* popup, UIComponent* container);

  private:
    void CreateUI() override;
    void ShowProgress();
    void QuestClaimButtonPressed(const std::string& id);
    void OpenTierViewForASingleQuest(const std::string& id);
};

/// All tiers of an achievement.
class UIQuestTiersPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(UIQuestTiersPopup)
    void Construct(State* screen, const QuestData& quest);
};

/// A reward that isn't counted flies from where it is shown to the editor that has what the player can wear.
void SendRewardToArmy(UIComponent* view, UICQuestReward* shown, const GenericItemData& reward,
                      Delegate<void()> arrived);

/// Closes the popup and leads to where that is done. When it can't be done yet, the player reads why.
void GoWhereQuestIsDone(std::string_view logic, QuestAndAchievementParentState& popup,
                        const UIComponent* view);

}  // namespace Brindlemark
