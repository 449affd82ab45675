#include "meta/events/EventSlot.h"

#include <algorithm>

#include "common/BmState.h"
#include "data/Events.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "engine/Skeleton.h"
#include "framework/EventS.h"
#include "framework/PrefabS.h"
#include "framework/ServerTime.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/EventNotifications.h"
#include "meta/raids/RaidKind.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/EventLooks.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/UnitPicture.h"
#include "net/LoginState.h"
#include "ui/Screen.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::LoginState, Corbeline::ServerTime, Corbeline::UICBundledFittedTexture;

using Slot = UICEventSlot;

Slot::EventState Slot::GetEventState(const Data::EventDataObject* data) {
    if (!data || data->SecondsLeftTeaserStart() > 0 || data->SecondsLeftEvent() < 1)
        return EventState::NoEvent;
    return data->SecondsLeftEventStart() > 0 ? EventState::TeaseEvent : EventState::EventActive;
}

/// Lengths are widths of the slot, and ways up from its lower edge are heights.
struct Slot::Look {
    bool isOnMap;
    double figure;  ///< of an ordinary one
    double feet;    ///< where they stand
    double bannerWidth, bannerHeight, banner;
};

void Slot::Begin(UIComponent* parent, const ModeRow* mode, const Look& look) {
    UICButton::Construct(parent);
    RemoveDrawHandler();
    m_mode = mode;
    m_look = &look;
    if (mode) EntityManager::AddTagForEntity(m_entity, "Event " + std::string(mode->event));
    for (const char* event : {LoginState::EVENT_START_RELOGIN, LoginState::EVENT_RELOGIN_FINISHED}) {
        EventS::SubscribeToEvent(m_entity, LoginState::EVENT_SOURCE, event,
                                 {this, [this](EventC*, const Any&) {
                                      CreateUI();
                                      Update();
                                  }});
    }
}

void Slot::Construct(UIComponent* parent, const Data::EventDataObject* data, int index) {
    static constexpr Look kAtFountain{false, 1.25, 0.63, 1.1, 0.22, 0.2};
    Begin(parent, data ? ModeRow::Find(data->eventType) : nullptr, kAtFountain);
    m_data = data;
    m_index = index;
    SetMargins({Between(0.025, 0.125), 0, OwnWidth});
    CreateUI();
}

void Slot::Construct(UIComponent* parent, const ModeRow& mode) {
    static constexpr Look kOnMap{true, 1, 0.41, 1.35, 0.26, -0.09};
    Begin(parent, &mode, kOnMap);
    m_data = EventConfigDataLoader::GetEventConfigData(mode.Kind());
    SetMargins(0);
    CreateUI();
}

bool Slot::IsUnlocked() const {
    const Ref<BmState> screen = ScreenOf(*this);
    return screen && m_mode && !LoginState::m_loggingIn &&
           (!m_data || screen->m_playerData->rank >= m_data->minRank) &&
           WhyLocked(m_mode->mode, *screen->m_playerData).empty();
}

int Slot::SecondsLeft() const {
    if (m_eventState == EventState::TeaseEvent) return m_data->SecondsLeftEventStart();
    const bool isRaid = m_mode->mode == GameMode::PVE || m_mode->mode == GameMode::GRB;
    if (isRaid) return SecondsLeftOfRaid();
    return m_data && m_eventState == EventState::EventActive ? m_data->SecondsLeftEvent() : 0;
}

int Slot::SecondsLeftOfRaid() const {
    const Ref<BmState> screen = ScreenOf(*this);
    if (!screen) return 0;
    const Data::PlayerData& player = *screen->m_playerData;
    const Data::RaidState* raid = player.raidData;
    if (m_mode->mode == GameMode::GRB) raid = player.globalRaidData;
    const bool hasBegun = raid && ServerTime::SecondsLeft(raid->StartTime()) < 1;
    return hasBegun ? std::max(ServerTime::SecondsLeft(raid->ResultsReady()), 0) : 0;
}

Slot::EventState Slot::StateNow() const {
    // Of the others the game knows no end before it has come.
    return m_mode && !m_mode->comesAndGoes ? EventState::EventActive : GetEventState(m_data);
}

/// What begins or ends does so in sight.
void Slot::Step() {
    UICButton::Step();
    if (!m_mode || (StateNow() == m_eventState && static_cast<bool>(m_countdown) == (SecondsLeft() > 0)))
        return;
    CreateUI();
    Update();
}

void Slot::CreateUI() {
    DestroyChildren();
    SetHitStateActionCall("");
    m_touchTweeningComponent = nullptr;
    m_eventState = StateNow();
    if (!m_look->isOnMap) AddGround();
    if (!m_mode || (m_eventState == EventState::NoEvent && !m_look->isOnMap)) return AddStall();
    AddBanner();
    const bool isOn = m_eventState == EventState::EventActive;
    if (!isOn && !m_look->isOnMap) return;
    AddCharacter();
    const char* action = isOn ? ACTION_EVENT_BUTTON_PRESSED : ACTION_EVENT_TEMP_BUTTON_PRESSED;
    SetHitStateActionCall(action, m_mode->mode);
    // They stand out above their place.
    auto* body = Add<UICButton>(this, {.width = 0.8 * ParentWidth,
                                       .height = 0.5 * ParentWidth,
                                       .align = {.y = 1},
                                       .offset = {0, m_look->isOnMap ? 0.3 : 1, OwnHeight},
                                       .depth = -4});
    body->RemoveDrawHandler();
    body->SetHitStateActionCall(action, m_mode->mode);
    body->m_touchTweeningComponent = m_rigCharacter.Get();
    if (m_look->isOnMap && isOn)
        for (UIComponent* touched : {static_cast<UIComponent*>(this), static_cast<UIComponent*>(body)})
            touched->SetAnalyticsParams("click", "game_mode_screen", std::string(m_mode->event), "button");
    if (isOn && IsUnlocked() && EventNotifications::IsAnythingNew(m_mode->Kind()))
        Add<UICNotificationEvent>(this, {.align = {0.9, 0.95}, .depth = -50});
    if (isOn && m_look->isOnMap) AddRaidNews();
}

/// A raid has begun or ended while the player was elsewhere.
void Slot::AddRaidNews() {
    const Ref<BmState> screen = ScreenOf(*this);
    if (!screen || (m_mode->mode != GameMode::PVE && m_mode->mode != GameMode::GRB)) return;
    const NotificationPackage news = RaidKind::Of(m_mode->mode).News(*screen->m_playerData);
    if (news.TotalNotificationCount() > 0)
        Add<UICNotificationSingle>(this, {.align = {0.9, 0.95}, .depth = -50}, news.GetNotificationType(),
                                   news.TotalNotificationCount());
}

void Slot::AddGround() {
    Add<UICBundledFittedTexture>(this,
                                 {.width = 0.96 * ParentWidth,
                                  .height = 0.48 * ParentWidth,
                                  .align = {.y = 0},
                                  .offset = {0, 0.22, ParentHeight},
                                  .depth = 5},
                                 m_index % 2 == 0 ? "circle_A" : "circle_B")
        ->flipX = m_index == 2 || m_index == 3;
}

/// As long as no event needs the place, a trader has it, and guests look at the goods.
void Slot::AddStall() {
    constexpr const char* kGuests[] = {"SpearmanGroup", "BerserkerGroup", "PriestGroup"};
    constexpr int kBelowFountain = 4;
    const auto number = static_cast<size_t>(m_index) % std::size(kGuests);
    const double size = m_index == kBelowFountain ? 1.1 : 1.35;
    Add<UICBundledFittedTexture>(this,
                                 {.width = size * ParentWidth,
                                  .height = size * ParentWidth,
                                  .align = {.y = 0},
                                  .offset = {-0.05, 0.38 - 0.11 * size, ParentWidth},
                                  .depth = -1},
                                 "event_stall_" + std::to_string(number + 1));
    const Data::SkinDataObject* guest = DefaultSkinOf(kGuests[number]);
    if (!guest) return;
    auto* place = Add<UICanvas>(this, {.width = 0.72 * ParentWidth,
                                       .height = 1 * ParentWidth,
                                       .align = {1, 0},
                                       .offset = {0.4 * size - 0.16, 0.29, ParentWidth},
                                       .depth = -3});
    New<UIUnitPicture>(place, guest)->flipX = true;
}

void Slot::AddCharacter() {
    const bool comesOrRuns = m_eventState != EventState::NoEvent, isLocked = comesOrRuns && !IsUnlocked();
    // The feet are a quarter of their size above its lower edge.
    const double size = m_look->figure * m_mode->figureSize;
    m_rigCharacter = Add<UIBundleSpline>(this,
                                         {.width = size * ParentWidth,
                                          .height = size * ParentWidth,
                                          .align = {.y = 0},
                                          .offset = {0, m_look->feet - 0.26 * size, ParentHeight},
                                          .depth = -3},
                                         m_mode->figure, "", "Idle");
    // Grey rather than see-through, which would show its parts through each other.
    if ((isLocked || !comesOrRuns) && m_rigCharacter->m_character &&
        m_rigCharacter->m_character->p_skeletalAnimation)
        m_rigCharacter->m_character->p_skeletalAnimation->OwnProperties().SetFloat("_Saturation", -1);
    m_touchTweeningComponent = m_rigCharacter.Get();
    if (m_look->isOnMap && isLocked)
        Add<Corbeline::UICSpriteFitted>(this,
                                        {.width = 0.36 * ParentWidth,
                                         .height = 0.36 * ParentWidth,
                                         .align = {.y = 0},
                                         .offset = {0, m_look->feet, ParentHeight},
                                         .depth = -22},
                                        SpriteS::GetFrame("lock"));
}

void Slot::AddBanner() {
    const bool isTeaser = m_eventState == EventState::TeaseEvent;
    auto* banner = AddModeBanner(this,
                                 {.width = m_look->bannerWidth * ParentWidth,
                                  .height = m_look->bannerHeight * ParentWidth,
                                  .align = {.y = 0},
                                  .offset = {0, m_look->banner, ParentHeight},
                                  .depth = -20},
                                 *m_mode);
    if (isTeaser) AddTeaserGlow(banner);
    if (SecondsLeft() > 0) {
        m_countdown = Add<UIEventCountdown>(
            banner,
            {.width = 0.76 * ParentWidth,  // Russian hours and minutes are long
             .height = 0.72 * ParentHeight,
             .align = {.y = 0},
             .offset = {0, -0.95, OwnHeight},
             .depth = -4},
            "", UIEventCountdown::Counted{.secondsLeft = {this, &Slot::SecondsLeft}, .isUrgent = !isTeaser});
    }
    if (m_eventState == EventState::NoEvent || !IsUnlocked()) banner->SetOpacity(0.5f);
}

/// Behind the countdown.
void Slot::AddTeaserGlow(UIComponent* banner) {
    auto* glow = Add<Corbeline::UICSprite>(banner,
                                           {.width = 1.2 * ParentWidth,
                                            .height = 1.6 * ParentHeight,
                                            .align = {.y = 0},
                                            .offset = {0, -0.72, OwnHeight},
                                            .depth = 2},
                                           SpriteS::GetFrame("event_teaser_timer_glow"));
    SwingForEver(glow->ScaleTo({.to = 1.5f, .seconds = 3}));
}

bool Slot::HasCharacter() const {
    return m_rigCharacter;
}

void Slot::PlayAnim() {
    if (m_rigCharacter) m_rigCharacter->PlayOneTimeAnimation("Haka");
}

}  // namespace Brindlemark
