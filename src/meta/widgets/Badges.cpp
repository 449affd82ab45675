#include "meta/widgets/Badges.h"

#include "base/Numbers.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/News.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "net/SupportManager.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

// --- The dot

void UICNotificationDot::Construct(UIComponent* parent, const char* iconFrame) {
    UICSpriteFitted::Construct(parent, SpriteS::GetFrame(iconFrame));
    SetAlign(1, 1);
    SetSharedMaterial(GameManager::m_sharedUIAtlasTransparentMaterial);
}

void UICNotificationDot::Blink(float delay, int blinkCount) {
    constexpr float kCycle = 0.25f, kBrightest = 0.6f;
    const auto blink = [this, blinkCount] {
        if (!m_blinkEffect) m_blinkEffect = New<UICPulsatingColorEffect>(this, this);
        m_blinkEffect->SetupEffect(kCycle, {}, {.tintAmount = kBrightest}, 0, 1, blinkCount);
        m_blinkEffect->StartEffect();
    };
    TimerS::CallLater(m_entity, "Badge blinks", delay, {this, blink});
}

/// Only a badge that goes by itself shrinks: its parent doesn't wait for it. A second call ends it at once.
void UICNotificationDot::Destroy() {
    if (!m_outTween) SetTweenOut({this, &UICNotificationDot::Shrink});
    UICSpriteFitted::Destroy();
}

TweenC* UICNotificationDot::Shrink() {
    constexpr float kSeconds = 0.15f;
    return TweenS::AddTransformTween(m_TC, TweenedProperty::Scale, TweenStyle::CubicOut, Vector3(0), kSeconds,
                                     0, true);
}

void UICNotificationEvent::Construct(UIComponent* parent) {
    UICNotificationDot::Construct(parent, "event_notification_icon");
    Place({.width = 0.025 * ScreenAverage,
           .height = 0.0625 * ScreenAverage,
           .margins = {0.09, 0.09, 0, 0.05, OwnWidth},
           .depth = -4});
}

// --- With a number

void UICNotificationSingle::Construct(UIComponent* parent, const NotificationType& type,
                                      int notificationCount) {
    UICNotificationDot::Construct(parent, type.m_iconFrame);
    const UILength size = type.m_notificationSize * ScreenAverage;
    Place({.width = size, .height = size, .depth = -50});
    FontData font = BMUIConfig::GetEndScreenRankFontData();
    font.colors.shadow.clear();
    font.colors.outline = "6a1410";
    m_notificationText = Add<UICTextFitted>(this,
                                            {.width = 0.02 * ScreenAverage,
                                             .height = 0.025 * ScreenAverage,
                                             .offset = {0, type.m_textYOffset, ParentHeight}},
                                            "", font);
    UICNotificationSingle::SetNotification(notificationCount);
}

void UICNotificationSingle::SetNotification(int notificationCount) {
    m_notificationText->SetText(notificationCount < 1 ? "!" : IntText(notificationCount));
}

// --- With a number of its own

void UICNotificationMulti::Construct(UIComponent* parent, const NotificationType& type) {
    UICNotificationSingle::Construct(parent, type, 0);
}

void UICNotificationMulti::Listen(Delegate<int()> count, std::initializer_list<Event> events) {
    m_sources.push_back(std::move(count));
    const auto recount = [this] { CalculateNotificationCount(); };
    for (const auto& [source, name] : events)
        EventS::SubscribeToEvent(m_entity, source, name, {this, recount});
}

void UICNotificationMulti::Listen(NotificationManager::Kind kind) {
    Listen({this, [kind] { return NotificationManager::GetAllNotifications(kind); }},
           {{NotificationManager::EVENT_SOURCE, NotificationManager::EventOf(kind)}});
}

void UICNotificationMulti::ListenToUnitGroup(NotificationManager::Kind kind, const std::string& unitGroup) {
    const auto count = [kind, unitGroup]() -> int {
        return kind == NotificationManager::Kind::Skin
                   ? NotificationManager::GetSkinNotificationsByUnit(unitGroup)
                   : NotificationManager::IsNew(kind, unitGroup);
    };
    Listen({this, count}, {{NotificationManager::EVENT_SOURCE, NotificationManager::EventOf(kind)}});
}

void UICNotificationMulti::ListenAllShopNotifications() {
    Listen(&NotificationManager::GetAllShopNotifications,
           {{NotificationManager::EVENT_SOURCE, NotificationManager::EVENT_SHOP_NOTIFICATIONS_CHANGED}});
}

void UICNotificationMulti::ListenShopTabNotifications(int tabIndex) {
    Listen({this, [tabIndex] { return NotificationManager::GetShopTabNotificationCount(tabIndex); }},
           {{NotificationManager::EVENT_SOURCE, NotificationManager::EVENT_SHOP_NOTIFICATIONS_CHANGED}});
}

void UICNotificationMulti::Enable(bool affectChildren) {
    UICNotificationSingle::Enable(affectChildren);
    CalculateNotificationCount();
}

void UICNotificationMulti::Show(bool affectChildren) {
    UICNotificationSingle::Show(affectChildren);
    CalculateNotificationCount();
}

void UICNotificationMulti::Layout() {
    UICNotificationSingle::Layout();
    CalculateNotificationCount();
    if (m_notificationCount < 1 && !m_isShrunk) HideNotification(false);
}

void UICNotificationMulti::CalculateNotificationCount() {
    if (IsRetired()) return;
    int count = 0;
    for (const Delegate<int()>& source : m_sources)
        count += source();
    if (count > m_notificationCount) Blink(0.3f, 1);
    if (std::exchange(m_notificationCount, count) == count) return;
    if (count < 1) return HideNotification(true);
    if (m_isShrunk) ShowNotification();
    SetNotification(count);
    TweenS::AddTransformTween(m_notificationText->m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut,
                              {1.2f, 1.2f, 1}, Vector3(1), 0.3f, 0, true);
}

void UICNotificationMulti::HideNotification(bool tween) {
    m_isShrunk = true;
    if (tween) {
        m_shrinkTween = Shrink();
    } else {
        TransformS::SetScale(m_TC, 0);
    }
}

void UICNotificationMulti::ShowNotification() {
    m_isShrunk = false;
    if (m_shrinkTween) TweenS::RemoveComponent(m_shrinkTween);
    TransformS::SetScale(m_TC, 1);
}

// --- Of the support

void UISupportBadge::Construct(UIComponent* button) {
    UICanvas::Construct(button);
    Place({.ignoreParentMargins = true});
}

void UISupportBadge::Step() {
    UICanvas::Step();
    const bool isUnread = SupportManager::m_showNotification;
    if (isUnread && !m_badge) {
        m_badge = Add<UICNotificationSingle>(this, {.align = {0, 1}, .offset = {-0.35, 0.35, OwnHeight}},
                                             NewNotification, 0);
        EntityManager::AddTagForEntity(m_badge->m_entity, "Support badge");
        m_badge->Update();
    } else if (!isUnread && m_badge) {
        std::exchange(m_badge, nullptr)->Destroy();
    }
}

// --- Buttons

int CountUnseenNews(const Data::PlayerData& player) {
    return static_cast<int>(std::ranges::count_if(player.news, [&](const Data::MessageDataObject* news) {
        return news->releaseTime > player.lastSeenNews;
    }));
}

static UICNotificationSingle* AddCornerBadge(UIComponent* parent, int count) {
    auto* badge =
        Add<UICNotificationSingle>(parent, {.offset = {0.1, 0.1, ParentWidth}}, NewNotification, count);
    badge->Update();
    return badge;
}

/// Makes the badge, changes its number or takes it away.
static void ShowUnseenNews(Ref<UICNotificationSingle>& badge, UIComponent* parent,
                           const Data::PlayerData* player) {
    if (!player) return;
    const int count = CountUnseenNews(*player);
    if (count < 1) {
        if (badge) badge->Destroy();
        badge = nullptr;
        return;
    }
    if (badge) {
        badge->SetNotification(count);
    } else {
        badge = AddCornerBadge(parent, count);
    }
    badge->Blink(0.3f, 1);
}

void UIMessageCenterButton::Construct(UIComponent* parent, const IBmState* lobby) {
    UICButton::Construct(parent, ACTION_OPEN, UIConfig::WoodMaterial());
    SetMargins(0);
    Add<UICSpriteFitted>(this, {.width = 1.03 * ParentWidth, .height = 1.03 * ParentWidth},
                         SpriteS::GetFrame("button_message_center"));
    auto* badge = Add<UICNotificationMulti>(this, {.offset = {0.1, 0.1, ParentWidth}}, NewNotification);
    badge->Listen({badge, [lobby] { return CountUnseenNews(*lobby->m_playerData); }},
                  {{EVENT_SOURCE, EVENT_NEWS_SEEN}, {"GAME_EVENT_SOURCE", "RELOGIN_FINISHED_EVENT"}});
}

void UISettingsComponent::Construct(UIComponent* parent, const std::string& text, const char* iconFrame,
                                    FontData fontData, float scaleMultiplier, const char* hitAction) {
    UICButton::Construct(parent, hitAction);
    SetMargins(0);
    RemoveDrawHandler();
    auto* content = New<UICanvas>(this);
    m_touchTweeningComponent = content;
    m_iconPlace = Add<UICanvas>(content, {.width = 1 * ParentHeight,
                                          .height = 1 * ParentHeight,
                                          .align = {.x = 0},
                                          .offset = {0.2, 0, OwnWidth}});
    Add<UICSpriteFitted>(m_iconPlace,
                         {.width = scaleMultiplier * ParentWidth, .height = scaleMultiplier * ParentHeight},
                         SpriteS::GetFrame(iconFrame));
    auto* textPlace = Add<UICanvas>(
        content, {.width = 0.6 * ParentWidth, .align = {.x = 0}, .offset = {0.4, 0, ParentWidth}});
    auto* label = New<UICTextFitted>(textPlace, text, fontData);
    label->SetTextAlign(Align::Left);
    label->SetFontSize(0.2f, ParentWidth);
}

void UISettingsComponent::SetNotifications(const Data::PlayerData* player) {
    ShowUnseenNews(m_notification, m_iconPlace, player);
}

void UISettingsComponent::SetWebShopNotification() {
    const std::string today = ServerTime::UtcNow().Format("yyyy-MM-dd");
    if (m_notification || Settings::lastWebshopViewDate == today) return;
    m_notification = AddCornerBadge(m_iconPlace, 0);
    m_notification->Blink(0.3f, 1);
}

}  // namespace Brindlemark
