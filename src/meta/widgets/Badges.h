#pragma once

#include "common/BmState.h"
#include "meta/player/NotificationManager.h"
#include "ui/widgets/FrameworkComponents.h"

class EventC;

namespace Brindlemark {

class UICPulsatingColorEffect;

namespace Data {
class PlayerData;
}

/// How a badge looks. Sizes are shares of the screen's average side, the text's offset one of the badge.
struct NotificationType {
    const char* m_iconFrame;
    float m_notificationSize, m_textYOffset;
};
inline constexpr NotificationType NewNotification{"new_tag", 0.025f, 0.05f},
    RewardNotification{"new_tag_reward", 0.028f, 0.04f}, ShopNotification{"new_tag_shop", 0.028f, 0.04f};

/// What a button's badge counts, by kind.
struct NotificationPackage {
    int news = 0, rewards = 0, shop = 0;
    int TotalNotificationCount() const { return news + rewards + shop; }
    const NotificationType& GetNotificationType() const {
        return rewards > 0 ? RewardNotification : NewNotification;
    }
};

/// A dot at the upper right of its parent that can blink, and shrinks away when it is destroyed.
class UICNotificationDot : public Corbeline::UICSpriteFitted {
  public:
    TYPE_NAME(UICNotificationDot)
    void Construct(UIComponent* parent, const char* iconFrame);
    void Blink(float delay, int blinkCount);
    void Destroy() override;

  protected:
    TweenC* Shrink();

  private:
    Link<UICPulsatingColorEffect> m_blinkEffect{Self()};
};

/// Something goes on in an event.
class UICNotificationEvent final : public UICNotificationDot {
  public:
    TYPE_NAME(UICNotificationEvent)
    void Construct(UIComponent* parent);
};

/// Shows a number, or "!" for 0.
class UICNotificationSingle : public UICNotificationDot {
  public:
    TYPE_NAME(UICNotificationSingle)
    void Construct(UIComponent* parent, const NotificationType& type, int notificationCount);
    virtual void SetNotification(int notificationCount);

  protected:
    Link<Corbeline::UICTextFitted> m_notificationText{Self()};
};

/// Counts what is new by itself, and is only seen when there is something:
///
///     auto* badge = New<UICNotificationMulti>(unitsTab, NewNotification);
///     badge->Listen(NotificationManager::Kind::UnitGroup);
class UICNotificationMulti final : public UICNotificationSingle {
  public:
    TYPE_NAME(UICNotificationMulti)
    using Event = std::pair<std::string_view, std::string_view>;  ///< its source and its name

    void Construct(UIComponent* parent, const NotificationType& type);

    // Each of them adds to the number.
    void Listen(NotificationManager::Kind kind);
    /// The unit group itself, or the skins for it.
    void ListenToUnitGroup(NotificationManager::Kind kind, const std::string& unitGroup);
    void ListenAllShopNotifications();
    void ListenShopTabNotifications(int tabIndex);
    /// Counts again with each of the events.
    void Listen(Delegate<int()> count, std::initializer_list<Event> events);

    int Count() const { return m_notificationCount; }
    void HideNotification(bool tween);
    void ShowNotification();
    // No event reaches it while something covers it.
    void Enable(bool affectChildren = true) override;
    void Show(bool affectChildren = true) override;

  protected:
    void Layout() override;

  private:
    void CalculateNotificationCount();

    Dropped<std::vector<Delegate<int()>>> m_sources{Self()};
    int m_notificationCount = 0;
    bool m_isShrunk = false;
    Handle<TweenC> m_shrinkTween;
};

/// At the upper left of what leads to the support, while an answer waits there.
class UISupportBadge final : public UICanvas {
  public:
    TYPE_NAME(UISupportBadge)
    void Construct(UIComponent* button);
    void Step() override;

  private:
    Handle<UICNotificationSingle> m_badge;
};

/// News that came since the player last looked.
int CountUnseenNews(const Data::PlayerData& player);

/// Opens the news, and tells how many are new.
class UIMessageCenterButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIMessageCenterButton)
    static constexpr const char *ACTION_OPEN = "ENTER_MESSAGECENTER_STATE", *EVENT_SOURCE = "MessageCenter",
                                *EVENT_NEWS_SEEN = "EVENT_NEWS_SEEN";
    /// Counts those of the lobby's player.
    void Construct(UIComponent* parent, const IBmState* lobby);
};

/// A row of the options menu: an icon, which can have a badge, and a text.
class UISettingsComponent final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UISettingsComponent)
    /// The icon is so many times as large as the row.
    void Construct(UIComponent* parent, const std::string& text, const char* iconFrame, FontData fontData,
                   float scaleMultiplier, const char* hitAction);
    /// Of the news.
    void SetNotifications(const Data::PlayerData* player);
    /// Unless the player looked into the web shop today.
    void SetWebShopNotification();

  private:
    Link<UICanvas> m_iconPlace{Self()};
    Link<UICNotificationSingle> m_notification{Self()};
};

}  // namespace Brindlemark
