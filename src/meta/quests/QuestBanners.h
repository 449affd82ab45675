#pragma once

#include <deque>
#include <optional>
#include <string>

#include "data/Quests.h"

class Entity;

namespace Corbeline {
class UIRootContainer;
}

namespace Brindlemark {

class QuestData;
class UICQuestNotificationBanner;

/// What a banner tells of a quest or tier that was completed.
struct QuestNotificationQueueEntry {
    std::string id;
    /// "Slayer 2/3", for achievements.
    std::string header;
    std::string description;
    std::string questType;
    Ref<GenericItemData> reward;
};

/// Tells players over whatever they do what they have completed, one after the other.
class QuestBanners final : public Object {
  public:
    TYPE_NAME(QuestBanners)
    /// Hears of achievements for as long as the entity is there.
    explicit QuestBanners(Entity* listener);
    void Destroy();

    /// A quest of a day, a week or a season.
    void Tell(const Data::QuestDataObject& quest);

  private:
    void Tell(const QuestData& achievement);
    void Announce(QuestNotificationQueueEntry entry);
    void StandAside();
    void GiveWay();
    void ShowNext();
    void MoveOut(float seconds);
    void Shown();

    Handle<Entity> m_listener;
    std::deque<QuestNotificationQueueEntry> m_queue;
    QuestNotificationQueueEntry m_told;  ///< by the banner that is there
    Handle<Corbeline::UIRootContainer> m_place;
    Handle<UICQuestNotificationBanner> m_banner;
    std::optional<bool> m_isBesideCamp;
    float m_hiddenBelow = 0;
    bool m_isBannerLeaving = false, m_isWaiting = false;
};

}  // namespace Brindlemark
