#include "meta/events/EventSlot.h"

#include "app/BmState.h"
#include "data/Events.h"
#include "data/Player.h"
#include "framework/EventS.h"
#include "meta/events/EventLooks.h"
#include "meta/player/EventNotifications.h"
#include "meta/widgets/Badges.h"
#include "net/LoginState.h"
#include "ui/Screen.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::LoginState, Corbeline::UICBundledFittedTexture;

using Slot = UICEventSlot;

Slot::EventState Slot::GetEventState(const Data::EventDataObject* data) {
    if (!data || data->SecondsLeftTeaserStart() > 0 || data->SecondsLeftEvent() < 1)
        return EventState::NoEvent;
    return data->SecondsLeftEventStart() > 0 ? EventState::TeaseEvent : EventState::EventActive;
}

void Slot::Construct(UIComponent* parent, const Data::EventDataObject* data, int index) {
    UICButton::Construct(parent);
    RemoveDrawHandler();
    m_data = data;
    m_index = index;
    if (data) EntityManager::AddTagForEntity(m_entity, "Event " + data->eventType);
    SetMargins({Between(0.025, 0.125), 0, OwnWidth});
    for (const char* event : {LoginState::EVENT_START_RELOGIN, LoginState::EVENT_RELOGIN_FINISHED}) {
        EventS::SubscribeToEvent(m_entity, LoginState::EVENT_SOURCE, event,
                                 {this, [this](EventC*, const Any&) {
                                      CreateUI();
                                      Update();
                                  }});
    }
    CreateUI();
}

void Slot::Unlink() {
    UICButton::Unlink();
    m_data = nullptr;
}

void Slot::UpdateUnlockedStatus() {
    const auto* screen = dynamic_cast<const BmState*>(GetState());
    const ModeRow* mode = m_data ? ModeRow::Find(m_data->eventType) : nullptr;
    m_isunlocked = screen && mode && !LoginState::m_loggingIn &&
                   screen->m_playerData->rank >= m_data->minRank &&
                   WhyLocked(mode->mode, *screen->m_playerData).empty();
}

void Slot::CreateUI() {
    DestroyChildren();
    SetHitStateActionCall("");
    m_touchTweeningComponent = nullptr;
    UpdateUnlockedStatus();
    const ModeRow* mode = m_data ? ModeRow::Find(m_data->eventType) : nullptr;
    // The raid of all players has no end that the game knows before it has come.
    const bool isRaid = mode && mode->mode == GameMode::GRB;
    m_eventState = isRaid ? EventState::EventActive : GetEventState(m_data);
    Add<UICBundledFittedTexture>(this,
                                 {.width = 0.96 * ParentWidth,
                                  .height = 0.48 * ParentWidth,
                                  .align = {.y = 0},
                                  .offset = {0, 0.22, ParentHeight},
                                  .depth = 5},
                                 m_index % 2 == 0 ? "circle_A" : "circle_B")
        ->flipX = m_index == 2 || m_index == 3;
    if (!mode || m_eventState == EventState::NoEvent) return;
    AddBanner(*mode);
    if (m_eventState == EventState::TeaseEvent) return;
    AddCharacter(*mode);
    SetHitStateActionCall(ACTION_EVENT_BUTTON_PRESSED, mode->mode);
    if (EventNotifications::IsAnythingNew(mode->Kind()))
        Add<UICNotificationEvent>(this, {.align = {0.9, 0.95}, .depth = -50});
}

void Slot::AddCharacter(const ModeRow& mode) {
    // They stand on their place: the feet are a quarter of their size above its lower edge.
    const double size = 1.25 * mode.figureSize;
    const double below = 0.63 - 0.26 * size;
    m_rigCharacter = Add<UIBundleSpline>(this,
                                         {.width = size * ParentWidth,
                                          .height = size * ParentWidth,
                                          .align = {.y = 0},
                                          .offset = {0, below, ParentHeight},
                                          .depth = -3},
                                         mode.figure, "", "Idle");
    m_rigCharacter->SetAlpha(m_isunlocked ? 1 : 0.5f);
    m_touchTweeningComponent = m_rigCharacter.Get();
    // They stand out above their place.
    auto* body = Add<UICButton>(this, {.width = 0.8 * ParentWidth,
                                       .height = 0.5 * ParentWidth,
                                       .align = {.y = 1},
                                       .offset = {0, 1, OwnHeight},
                                       .depth = -4});
    body->RemoveDrawHandler();
    body->SetHitStateActionCall(ACTION_EVENT_BUTTON_PRESSED, mode.mode);
    body->m_touchTweeningComponent = m_rigCharacter.Get();
}

void Slot::AddBanner(const ModeRow& mode) {
    const bool isTeaser = m_eventState == EventState::TeaseEvent;
    auto* banner = AddModeBanner(this,
                                 {.width = 1.1 * ParentWidth,
                                  .height = 0.22 * OwnWidth,
                                  .align = {.y = 0},
                                  .offset = {0, 0.2, ParentHeight},
                                  .depth = -20},
                                 mode);
    if (isTeaser) AddTeaserGlow(banner);
    if (mode.mode != GameMode::GRB) {
        const Data::EventDataObject* event = m_data;
        Add<UIEventCountdown>(
            banner,
            {.width = 0.62 * ParentWidth,
             .height = 0.72 * ParentHeight,
             .align = {.y = 0},
             .offset = {0, -0.95, OwnHeight},
             .depth = -4},
            "",
            UIEventCountdown::Counted{.secondsLeft = {this,
                                                      [event, isTeaser] {
                                                          return isTeaser ? event->SecondsLeftEventStart()
                                                                          : event->SecondsLeftEvent();
                                                      }},
                                      .finished = {this,
                                                   [this] {
                                                       CreateUI();
                                                       Update();
                                                   }},
                                      .isUrgent = !isTeaser});
    }
    if (!m_isunlocked) banner->FadeTo({.to = 0.5f});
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
