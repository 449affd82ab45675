#include "meta/events/EventsMenu.h"

#include <cmath>

#include "base/Random.h"
#include "data/Events.h"
#include "data/Player.h"
#include "framework/TimerS.h"
#include "meta/events/EventSlot.h"
#include "meta/field/Lobby.h"
#include "meta/player/EventConfigDataLoader.h"
#include "ui/Screen.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;

/// The raid of all players runs nearly always, and is no event of the server's list.
static Data::EventDataObject* GlobalRaidAsEvent() {
    auto* raid = New<Data::EventDataObject>();
    raid->eventType = EnumText(Data::EventTypeBl::grb);
    return raid;
}

void UIEventsMenu::Construct(UIComponent* container, Lobby* lobby) {
    constexpr int kOfRaid = 5;
    // The event for each place, row by row. The middle ones stand further out, so that all form a ring.
    constexpr struct {
        int event;
        double x, y;
    } kPlaces[kSlots] = {{0, 0.02, 0.73}, {kOfRaid, 0.5, 0.87}, {1, 0.98, 0.73},
                         {3, 0.02, 0.24}, {2, 0.5, 0.07},       {4, 0.98, 0.24}};
    UICampGround::Construct(container, lobby);
    auto* board = Add<UICanvas>(
        this, {.width = Between(0.86, 0.8) * ParentWidth, .height = Between(0.7, 0.86) * ParentHeight});
    AddFountain();
    if (lobby->GetArmySlotsType() == GameMode::NONE) AddFeast();
    for (int i = 0; i < kSlots; ++i) {
        const auto& [event, x, y] = kPlaces[i];
        auto* place = Add<UICanvas>(board, {.width = 0.29 * ParentWidth,
                                            .height = 0.95 * OwnWidth,
                                            .align = {x, y},
                                            .depth = y < 0.5 ? -30.0f : -1.0f});
        m_eventSlots.at(static_cast<size_t>(i)) = New<UICEventSlot>(
            place,
            event == kOfRaid ? GlobalRaidAsEvent() : EventConfigDataLoader::GetEventConfigDataByIndex(event),
            i);
    }
    SoundManager::SetAmbientParameter(1);
    CharacterAnimation();
    Update();
}

void UIEventsMenu::DestroyNow(bool removeFromManager) {
    SoundManager::SetAmbientParameter(0);
    UICampGround::DestroyNow(removeFromManager);
}

void UIEventsMenu::AddFountain() {
    auto* place = Add<UICanvas>(this, {.width = 0.24 * ParentWidth,
                                       .height = 1 * OwnWidth,
                                       .offset = {0, 0.03, ParentHeight},
                                       .depth = -15});
    m_fountain = Add<UIRig>(place, {}, "MultieventFountain_Template", "", "Idle");
    Add<UICanvas>(place, {.height = 0.8 * ParentHeight, .stopsTouches = true})
        ->SetHitAction({this, &UIEventsMenu::FountainHit});
}

void UIEventsMenu::FountainHit() {
    m_fountain->PlayOneTimeAnimation("Burst");
    SoundManager::PlayUISound("/FountainSplash");
}

void UIEventsMenu::CharacterAnimation() {
    static Random s_chance(ClockSeed());
    if (!m_toCheer.empty()) {
        const auto next = m_toCheer.begin() + s_chance.Range(0, static_cast<int>(m_toCheer.size()));
        m_eventSlots.at(*next)->PlayAnim();
        m_toCheer.erase(next);
    }
    std::vector<size_t> characters;
    for (size_t slot = 0; slot < m_eventSlots.size(); ++slot) {
        if (m_eventSlots.at(slot)->HasCharacter()) characters.push_back(slot);
    }
    if (m_toCheer.empty()) m_toCheer = characters;
    const float wait = s_chance.Range(12.5f, 25.0f) * std::pow(0.8f, static_cast<float>(characters.size()));
    TimerS::CallLater(m_entity, "Cheer", wait, {this, &UIEventsMenu::CharacterAnimation});
}

}  // namespace Brindlemark
