#include "meta/lobby/ModeMap.h"

#include "app/State.h"
#include "data/Events.h"
#include "framework/Entity.h"
#include "meta/events/EventLooks.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/EventNotifications.h"
#include "meta/widgets/Badges.h"
#include "ui/Screen.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton;
using Data::EventTypeBl;

namespace {

/// Hunts and skirmishes come and go; all else is always there.
bool IsOn(EventTypeBl kind) {
    const bool comesAndGoes = kind == EventTypeBl::hunt || kind == EventTypeBl::skirmish;
    const Data::EventDataObject* event = EventConfigDataLoader::GetEventConfigData(kind);
    return !comesAndGoes || (event && event->IsRunning());
}

}  // namespace

void UIGameModeSelection::Construct(State* state, const Data::PlayerData& player) {
    constexpr double kForm = 16.0 / 9;
    UIRootContainer::Construct(state, false, false, false, false, "Map of modes");
    CoverAll();
    const Delegate<void()> leave = {state, [state] { state->CallAction("Back"); }};
    SetBackAction(leave);
    SetDrawHandler(UIDrawHandlers::Filled(UIColor("2a5f9e")));
    // It fills the screen, and what doesn't fit lies beyond the edges.
    const bool isWide = UIManager::ScreenAspectRatio() > static_cast<float>(kForm);
    auto* world =
        isWide ? Add<UICanvas>(this, {.width = 1 * ScreenWidth, .height = 1 / kForm * OwnWidth, .depth = -2})
               : Add<UICanvas>(this, {.width = kForm * OwnHeight, .height = 1 * ScreenHeight, .depth = -2});
    m_world = world;
    New<Corbeline::UICBundledFittedTexture>(world, "modes_map");
    for (const ModeRow& mode : ModeRow::All())
        AddSlot(mode, player);
    auto* exit = Add<UICButton>(this,
                                {.width = Between(0.09, 0.11) * ScreenShortest,
                                 .height = 1 * OwnWidth,
                                 .margins = 0,
                                 .align = {0.98, 0.03},
                                 .depth = -60},
                                leave);
    UIButtonDrawer::DrawButton(exit, ButtonColorScheme::Toffee);
    Add<Corbeline::UICSpriteFitted>(exit,
                                    {.width = 0.7 * ParentWidth, .height = 0.7 * ParentHeight, .depth = -2},
                                    SpriteS::GetFrame("army_editor_button_exit_icon"));
    Update();
}

void UIGameModeSelection::AddSlot(const ModeRow& mode, const Data::PlayerData& player) {
    constexpr float kFaint = 0.45f;
    const EventTypeBl kind = mode.Kind();
    const bool isOn = IsOn(kind), isOpen = isOn && WhyLocked(mode.mode, player).empty();
    auto* slot = Add<UICButton>(m_world.Get(),
                                {.width = 0.2 * ParentHeight,
                                 .height = 1 * OwnWidth,
                                 .margins = 0,
                                 .align = {0, 0},
                                 .offset = {(mode.x - 0.056) * ParentWidth, (mode.y - 0.1) * ParentHeight},
                                 .depth = static_cast<float>(-40 + 30 * mode.y)},
                                isOn ? ACTION_EVENT_BUTTON_PRESSED : ACTION_EVENT_TEMP_BUTTON_PRESSED,
                                nullptr, mode.mode);
    slot->RemoveDrawHandler();
    EntityManager::AddTagForEntity(slot->m_entity, "Event " + std::string(mode.event));
    auto* figure = Add<UIBundleSpline>(slot,
                                       {.width = mode.figureSize * ParentWidth,
                                        .height = mode.figureSize * ParentWidth,
                                        .align = {.y = 0},
                                        .offset = {0, 0.15, ParentHeight},
                                        .depth = -2},
                                       mode.figure, "", "Idle");
    figure->SetAlpha(isOpen ? 1 : kFaint);
    slot->m_touchTweeningComponent = figure;
    auto* banner = AddModeBanner(slot,
                                 {.width = 1.35 * ParentWidth,
                                  .height = 0.26 * OwnWidth,
                                  .align = {.y = 0},
                                  .offset = {0, -0.35, OwnHeight},
                                  .depth = -10},
                                 mode);
    if (!isOpen) banner->FadeTo({.to = kFaint});
    if (EventNotifications::IsAnythingNew(kind))
        Add<UICNotificationEvent>(slot, {.align = {0.5, 1}, .depth = -50});
}

}  // namespace Brindlemark
