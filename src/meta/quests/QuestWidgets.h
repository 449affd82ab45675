#pragma once

#include "data/Quests.h"
#include "meta/widgets/ProgressBars.h"
#include "ui/draw/Colors.h"
#include "ui/widgets/FrameworkComponents.h"

class PrefabC;

namespace Brindlemark {

class GenericItemData;
class UIAnimatedClock;
class UIItemPicture;
struct QuestNotificationQueueEntry;

/// How the quests of a day, a week or a season look, and achievements.
struct QuestLook {
    std::string_view questType;
    const char* title;  ///< of their tab
    const char *points, *icon;
    /// On the button of a quest that was claimed.
    const char* claimedMark;
    const char *barTop, *barBottom;
    /// Of claimed quests: the panel, its text and the word "Completed", the reward's number and tint.
    const char *panel, *text, *completed, *number, *tint;
    /// By direction, from straight up clockwise.
    const char* bevels[8];

    static const QuestLook& Of(std::string_view questType);
    ProgressBarColors Bar() const { return {barTop, barBottom, barTop}; }
};

/// The text of that key with the goal in its place.
std::string DescribeQuest(const std::string& key, int goal);

/// The panel of a quest, by how far it is.
class UICQuestBackground final : public UICanvas {
  public:
    TYPE_NAME(UICQuestBackground)
    void Construct(UIComponent* parent, Data::QuestTierState state);
    /// For buttons that look the same.
    static void GoldDrawHandler(UIComponent* c);
};

/// A light behind what can be claimed, and a burst when it is.
class UICQuestClaimParticles final : public UICanvas {
  public:
    TYPE_NAME(UICQuestClaimParticles)
    void Construct(UIComponent* parent);
    void ClaimBurst();

  protected:
    void Layout() override;

  private:
    PrefabC* CreateParticle(const char* name, float scale);
    Handle<PrefabC> m_idleParticles;
};

/// "12 / 20", or "Completed".
class UICQuestProgressbar final : public UICanvas {
  public:
    TYPE_NAME(UICQuestProgressbar)
    void Construct(UIComponent* parent, int amount, int goal, const ProgressBarColors& colors);
};

/// What a quest gives, with its amount.
class UICQuestReward final : public UICanvas {
  public:
    TYPE_NAME(UICQuestReward)
    void Construct(UIComponent* parent, const GenericItemData* reward, bool isClaimed, const QuestLook& look);
    /// It swells, flies there and is gone.
    void MoveRewardToPos(Vector3 target, Delegate<void()> arrived);
};

/// Time until there are new quests.
class UIQuestTimerBanner final : public UICanvas {
  public:
    TYPE_NAME(UIQuestTimerBanner)
    void Construct(UIComponent* parent, const DateTime& end, UIColor color);
    void ShowThatSeasonHasEnded();

  private:
    Handle<UICanvas> m_content;
};

/// Slides in from below when something is complete.
class UICQuestNotificationBanner final : public UICanvas {
  public:
    TYPE_NAME(UICQuestNotificationBanner)
    void Construct(UIComponent* parent, const QuestNotificationQueueEntry& entry);
};

}  // namespace Brindlemark
