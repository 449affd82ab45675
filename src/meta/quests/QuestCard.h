#pragma once

#include <functional>

#include "meta/quests/QuestWidgets.h"

namespace Brindlemark {

class QuestData;

/// What a card tells, be it of a quest or of a tier of an achievement.
struct QuestCardContent {
    std::string id;
    /// Above the description, for achievements.
    std::string title;
    std::string description;
    int amount = 0, goal = 1;
    Data::QuestTierState state{};
    Ref<GenericItemData> reward;
    int tier = 0, tiers = 1;

    static QuestCardContent Of(const Data::QuestDataObject& quest,
                               const Data::DailyWeeklyQuestProgressionStatusDataObject& status);
    static QuestCardContent Of(const QuestData& achievement, int tier);
};

/// A quest in a list. Its buttons call these actions with the quest's id, a text.
class UIDailyQuestListElement final : public UICanvas {
  public:
    TYPE_NAME(UIDailyQuestListElement)
    static constexpr const char *QUEST_CARD_CLAIM_BUTTON_PRESSED = "ACTION_CLAIM_REWARD",
                                *ACTION_OPEN_QUEST_INFO = "ACTION_OPEN_QUEST_INFO";

    /// Cards that only inform have no buttons.
    void Construct(UIComponent* list, const QuestLook& look, const QuestCardContent& content,
                   bool hasButtons = true);

    const QuestCardContent& Content() const { return m_content; }
    /// At once. A card that turns will show it anyway.
    void ShowContent(const QuestCardContent& content);
    /// Can't be touched any more, and sparkles once.
    void BeginClaim();
    /// Shrinks away, and comes back with what is asked for then. None takes the card out of its list.
    void TurnTo(std::function<std::optional<QuestCardContent>()> next);

    Handle<UICQuestReward> m_reward;

  private:
    void Fill();
    void AddTexts(UIComponent* area);
    void AddButton();
    void AddTierBadge(UIComponent* panel);

    const QuestLook* m_look = nullptr;
    QuestCardContent m_content;
    bool m_hasButtons = true, m_isTurning = false;
    Handle<UICQuestClaimParticles> m_particles;
};

}  // namespace Brindlemark
