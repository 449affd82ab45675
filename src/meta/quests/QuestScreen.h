#pragma once

#include "common/BmState.h"
#include "meta/quests/QuestWidgets.h"
#include "meta/widgets/PopupFrames.h"

// Achievements as a screen of their own, for later menus: players find them in a tab of the quests' popup.

namespace Brindlemark {

class QuestData;
class TemporaryResourceBar;

/// What a card that is claimed calls its screen with.
class QuestClaimData final : public Object {
  public:
    TYPE_NAME(QuestClaimData)
    QuestClaimData(QuestData* quest, UICQuestReward* reward) : questData(quest), shown(reward) {}

    const Ref<QuestData> questData;
    const Handle<UICQuestReward> shown;
};

/// An achievement at the tier that comes next. A tap claims it, or tells of all its tiers.
class UICQuest final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICQuest)
    /// Called with a QuestClaimData, and with the QuestData.
    static constexpr const char *ACTION_CLAIM_REWARD = "ACTION_CLAIM_REWARD",
                                *ACTION_OPEN_QUEST_INFO = "ACTION_OPEN_QUEST_INFO";
    void Construct(UIComponent* list, QuestData* quest);

  private:
    void Fill();
    void Pressed();
    void Turn();

    Link<QuestData> m_quest{Self()};
    bool m_isClaiming = false;
    Handle<UICQuestReward> m_reward;
};

/// Those of a category, one below the other.
class UIBlockQuestCategory final : public UIVerticalList {
  public:
    TYPE_NAME(UIBlockQuestCategory)
    void Construct(UIComponent* list, const std::vector<Ref<QuestData>>& quests);
};

/// All tiers of an achievement. That on which the player works stands out.
class UIQuestInfoPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(UIQuestInfoPopup)
    void Construct(State* screen, const QuestData& quest);
};

/// A frame for the screen.
class UIQuestContainer final : public UIFramedPopup {
  public:
    TYPE_NAME(UIQuestContainer)
    void Construct(State* screen);

    Handle<UIVerticalList> m_list;
};

/// All achievements in their four categories. No battle begins beneath them.
class QuestState final : public BmState {
  public:
    TYPE_NAME(QuestState)
    /// Called in the screen above when something was claimed here.
    static constexpr const char* ACTION_EXIT_QUEST_STATE_WITH_CHANGED_RESOURCES =
        "ACTION_EXIT_QUEST_STATE_WITH_CHANGED_RESOURCES";
    void Construct(const BmState& above);
    void Enter() override;
    void Exit() override;

  private:
    void ClaimQuestReward(const QuestClaimData& claim);

    Link<UIQuestContainer> m_frame{Self()};
    Link<TemporaryResourceBar> m_resources{Self()};
    bool m_hasClaimed = false;
};

}  // namespace Brindlemark
