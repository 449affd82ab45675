#pragma once

#include "meta/quests/QuestWidgets.h"

class UIRig;

namespace Brindlemark {

class UICNotificationSingle;

/// A chest on the track. A touch calls the state's action with the chest's number.
class UIDailyQuestListingRewardChest final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIDailyQuestListingRewardChest)
    /// The number stands below it, and makes room for "OPEN!".
    void Construct(UIComponent* parent, int index, int pointsRequired, UITextBase* number,
                   Data::QuestTierState state);
    void UpdateState(Data::QuestTierState state);

  private:
    void ShowChest();

    Data::QuestTierState m_state{};
    int m_pointsRequired = 0;
    Link<UITextBase> m_number{Self()};
    Handle<UIRig> m_chest;
    Handle<UICNotificationSingle> m_badge;
};

/// The points of a day's, a week's or a season's quests, and the chests that they open.
class UIQuestTrack final : public UICanvas {
  public:
    TYPE_NAME(UIQuestTrack)
    static constexpr const char* ACTION_QUEST_PROGRESSION_REWARD_CHEST_PRESSED =
        "QuestProgressionRewardChestPressed";

    void Construct(UIComponent* parent, const Data::QuestPeriod& period,
                   const Data::QuestProgressDataObject& progress);

    /// Lets the number run and the bar follow; then the chests open that are reached.
    void StartExperienceGainAnimation();
    void UpdateChestStates();
    /// Points fly here.
    UIComponent* Target() const { return m_icon; }
    UIComponent* Chest(int index) const { return m_chests[static_cast<size_t>(index)]; }
    void Step() override;

  private:
    using Chests = std::vector<Ref<Data::QuestChestDataObject>>;
    const Chests& Definitions() const;
    /// Each refresh brings another one.
    const Data::PlayerQuestProgressionsDataObject& State() const { return *m_progress->questState; }
    float ShareOf(int points) const;
    void AddChest(UIComponent* chests, UIComponent* bar, size_t index);
    UITextBase* AddNumber(UIComponent* bar, int number, float share, double height);
    void ShowPoints();

    const Data::QuestPeriod* m_period = nullptr;
    Link<const Data::QuestProgressDataObject> m_progress{Self()};
    int m_length = 0;
    Handle<UISimpleProgressBarChunk> m_bar;
    Handle<UITextBase> m_points;
    Handle<UIComponent> m_icon;
    std::vector<Handle<UIDailyQuestListingRewardChest>> m_chests;

    /// Seconds until the number begins to run; less than 0 while nothing moves.
    float m_delay = -1;
    /// What is shown now, in points.
    float m_number = 0, m_second = 0, m_main = 0;
    float m_countFrom = 0;
};

}  // namespace Brindlemark
