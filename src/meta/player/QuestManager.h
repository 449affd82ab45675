#pragma once

#include <string>
#include <utility>
#include <vector>

#include "common/BmState.h"
#include "data/Quests.h"

namespace Brindlemark {

/// An achievement and how far the player is in it. Tiers count from 0.
class QuestData final : public Object {
  public:
    TYPE_NAME(QuestData)
    explicit QuestData(Data::AchievementData* achievement);

    int NumberOfTiers() const { return m_achievement->NumberOfTiers(); }
    int Amount() const { return m_progress->currentAmount; }
    const Data::AchievementTierData& GetTierData(int tier) const;
    Data::QuestTierState GetTierState(int tier) const;
    /// The first one whose goal isn't reached; one more than the last when all are.
    int ActiveTier() const;
    /// That the player works on or claims next. A line that is claimed whole stays on its last one.
    int CurrentTier() const;
    bool IsClaimable() const {
        return GetTierState(CurrentTier()) == Data::QuestTierState::COMPLETED_NOT_CLAIMED;
    }
    /// All tiers give the same title, which rises with each.
    bool IsTierTitleReward() const;

    const Ref<Data::AchievementData> m_achievement;
    /// Shared with the player's record.
    Ref<Data::PlayerQuestDataObject> m_progress;
    bool m_isDirty = false;
};

/// The player's achievements: counts what only the game sees, and tells the server. It belongs to the
/// inventory.
class QuestManager final : public Object {
  public:
    TYPE_NAME(QuestManager)
    static constexpr const char *EVENT_SOURCE = "QuestManager",
                                *EVENT_QUEST_COMPLETED = "EVENT_QUEST_COMPLETED",
                                *EVENT_QUEST_CLAIMED = "EVENT_QUEST_CLAIMED",
                                *EVENT_QUESTS_UPDATED = "EVENT_QUESTS_UPDATED";
    using Records = std::vector<Ref<Data::PlayerQuestDataObject>>;

    explicit QuestManager(const Records& records);

    /// With their titles.
    static constexpr std::pair<const char*, const char*> CATEGORIES[] = {{"journeyquest", "Journey quests"},
                                                                         {"sidequest", "Side quests"},
                                                                         {"eventquest", "Event quests"},
                                                                         {"socialquest", "Social quests"}};
    /// In the order in which they are shown.
    std::vector<Ref<QuestData>> GetCategory(std::string_view category) const;
    /// None for an unknown one.
    QuestData* Find(std::string_view id) const;
    int GetClaimableQuestsCount() const;

    /// Counts one more of what AchievementData::GetLogic() names.
    void ProgressQuest(std::string_view action);
    /// What was counted since the last time.
    void SendToServer();

    // What the server says. Records only take the player forward, so that what is still under way to the
    // server isn't lost. Those of a login aren't celebrated: they are the player's own.
    void SetUpdatedQuestDatas(const Records& records, bool areCelebrated);
    void ProgressQuestsUsingRealtimeConnectionData(std::string_view quest, int amount);

    /// Gives the current tier's reward at once. When the server refuses, it is taken back, and `refused` is
    /// called.
    void ClaimQuest(QuestData* quest, BmState* screen, Delegate<void()> refused = {});

  private:
    void Completed(QuestData& quest);

    Dropped<std::vector<Ref<QuestData>>> m_quests{Self()};
};

}  // namespace Brindlemark
