#include "meta/events/EventView.h"

#include "base/Numbers.h"
#include "battle/field/BrindlemarkLevel.h"
#include "common/Actions.h"
#include "common/Settings.h"
#include "data/Events.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/army/UpgradeMarks.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/RankBadges.h"
#include "ui/Screen.h"
#include "ui/draw/Drawers.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;

static const Data::EventDataObject* EventOf(GameMode mode) {
    return EventConfigDataLoader::GetEventConfigData(ModeRow::Of(mode).Kind());
}
/// Each answer brings new records, so the event is looked up each time.
static Delegate<int()> SecondsUntil(UIComponent* view, GameMode mode,
                                    int (Data::EventDataObject::*time)() const) {
    return {view, [mode, time] {
                const Data::EventDataObject* event = EventOf(mode);
                return event ? (event->*time)() : 0;
            }};
}

void UIEventView::Construct(UIComponent* container, State* state, GameMode mode) {
    UIContainer::Construct(container, nullptr, "ContainerScaleToParent");
    m_state = state;
    m_mode = mode;
    const Delegate<void()> leave = {state, [state] { state->CallAction(Actions::BACK); }};
    New<UIMainMenuBGDarkener>(this, BackgroundDarkenerState::MENU_SCREEN_HALF_GRADIENT);
    Add<UICanvas>(this, {.depth = 3, .stopsTouches = true}, true, "Beside the event")->SetHitAction(leave);

    const bool isWide = UIManager::ScreenAspectRatio() > 16.0f / 9;
    auto* board = Add<UICanvas>(
        this, {.width = isWide ? 0.8 * ScreenHeight : 0.98 * ParentWidth, .height = 1.1 * OwnWidth});
    m_contentHolder = Add<UICanvas>(board, {.width = 0.88 * ParentWidth,
                                            .height = 0.86 * ParentHeight,
                                            .align = {.y = 0},
                                            .stopsTouches = true});
    m_contentHolder->SetDrawHandler(
        {UIConfig::WoodMaterial(), &UIMaterial::PopupScrollableContentDrawHandler});
    auto* frame = New<NineSliceDrawHandler>("ui_element_border_event_", 0.0115f, ScreenAverage);
    frame->m_depthOffset = -10;
    m_contentHolder->m_drawer = frame;

    const Data::EventDataObject* event = EventOf(mode);
    const bool isStarted = event && event->SecondsLeftEventStart() < 1;
    auto* header = Add<UIEventHeader>(board, {.height = 0.15 * OwnWidth, .align = {.y = 1}, .depth = -20},
                                      ModeRow::Of(mode), isStarted);
    const UIPlace small{
        .width = 0.45 * ParentHeight, .height = 0.45 * ParentHeight, .margins = 0, .depth = -10};
    auto* exit = Add<UICButton>(header, small, leave);
    exit->Place({.align = {1, 1}, .offset = {-1.1, -0.25, OwnWidth}});
    UIButtonDrawer::SetExitButtonDrawhandler(exit, "be9b75");
    EntityManager::AddTagForEntity(exit->m_entity, "Leave event");
    if (!isStarted) return;
    auto* info = Add<UICButton>(header, small, ACTION_OPEN_INFO_POPUP);
    info->Place({.align = {0, 0}, .offset = {2.2, 0.1, OwnWidth}});
    info->RemoveDrawHandler();
    info->SetIcon("shop_wooden_info_button");
    Add<UIEventCountdown>(header,
                          {.width = 0.46 * ParentWidth,
                           .height = 0.3 * ParentHeight,
                           .align = {.y = 0},
                           .offset = {0, -0.35, OwnHeight},
                           .depth = -6},
                          "ends_in_timer_text",
                          UIEventCountdown::Counted{.secondsLeft = SecondsUntil(
                                                        this, mode, &Data::EventDataObject::SecondsLeftEvent),
                                                    .isUrgent = true});
}

bool UIEventView::ShowObstacle(int playerRank) {
    const Data::EventDataObject& event = *EventOf(m_mode);
    const bool hasBegun = event.SecondsLeftEventStart() < 1;
    if (hasBegun && playerRank >= event.minRank) return false;
    hasBegun ? ShowRankRequirement(event.minRank) : ShowStart();
    return true;
}

void UIEventView::ShowStart() {
    const ModeRow& mode = ModeRow::Of(m_mode);
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors.color = "e1d3aa";
    Add<UICTextFitted>(
        m_contentHolder.Get(),
        {.width = 0.8 * ParentWidth, .height = 0.1 * ParentHeight, .align = {.y = 0.8}, .depth = -4},
        I18n::Translate(m_mode == GameMode::SKIRMISH ? "skirmish_week" : mode.title), font);
    Add<UICSpriteFitted>(m_contentHolder.Get(), {.height = 0.4 * ParentHeight, .depth = -4},
                         SpriteS::GetFrame("side_tab_icon_event_skirmish_on"));
    Add<UIEventCountdown>(
        m_contentHolder.Get(),
        {.width = 0.7 * ParentWidth, .height = 0.07 * ParentHeight, .align = {.y = 0.15}, .depth = -4},
        "starts_in_timer_text",
        UIEventCountdown::Counted{
            .secondsLeft = SecondsUntil(this, m_mode, &Data::EventDataObject::SecondsLeftEventStart),
            .finished = {this, [] { EventConfigDataLoader::TellChange(); }}});
}

void UIEventView::ShowRankRequirement(int rank) {
    auto* place = Add<UICanvas>(m_contentHolder.Get(),
                                {.height = 0.4 * ParentHeight, .align = {.y = 0.4}, .depth = -4});
    auto* badge = New<UICRankShieldIcon>(place, rank);
    New<UICTextFitted>(badge->m_rankTextCanvas, IntText(rank), BMUIConfig::GetBannerRankFontData());
    Add<UICTextFitted>(
        m_contentHolder.Get(),
        {.width = 0.85 * ParentWidth, .height = 0.08 * ParentHeight, .align = {.y = 0.8}, .depth = -4},
        I18n::Translate("event_rank_requirement", {rank}),
        BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

// --- The screen

void EventViewState::Construct(Lobby* lobby, UIComponent* container, GameMode mode,
                               const char* battleAction) {
    LobbyScreen::Construct(lobby, container);
    m_mode = mode;
    PassAction(battleAction);
    LeaveOnBack();
    SetAction(UIEventView::ACTION_OPEN_INFO_POPUP, {this, [this] { ShowEventInfo(this, m_mode); }});
    EventS::SubscribeToEvent(m_stateEntity, EventConfigDataLoader::EVENT_SOURCE,
                             EventConfigDataLoader::EVENT_DATA_CHANGED, {this, &EventViewState::Show});
}

void EventViewState::Enter() {
    LobbyScreen::Enter();
    ShowOnField(m_mode, m_lobby->m_eventArmies);
    ShowArmy();
    Show();
    if (!m_view) return;
    // In the lobby with tabs they were pointed out beside the list of events.
    if (Corbeline::Settings::isChinaUI) PointAtUpgrades(this);
}

/// Before an event begins there may be none.
void EventViewState::ShowArmy() {
    const bool hasArmy = GetArmySlotsType() != GameMode::NONE;
    ShowButtons({.showRank = true,
                 .showAutospins = m_mode == GameMode::HUNT,
                 .showArmyEdit = hasArmy,
                 .showWebShopButton = true});
    TellWhatArmyLacks(hasArmy);
}

void EventViewState::Show() {
    if (IsRetired() || !m_stateMachine) return;
    if (m_view) m_view->DestroyNow();
    m_shownGems = m_inventory->m_gems->GetCurrentValue();
    const Data::EventDataObject* event = EventOf(m_mode);
    if (!event) return (void)CallAction(ACTION_LEAVE);
    const bool isOpen = event->IsRunning() && m_playerData->rank >= event->minRank;
    if (isOpen && GetArmySlotsType() != m_mode) {
        m_lobby->m_eventArmies = m_mode;
        m_lobby->ChangeToDifferentArmyslots(m_mode);
        ShowArmy();
    }
    m_view = CreateView(m_container);
    m_view->Update();
}

void EventViewState::Execute() {
    LobbyScreen::Execute();
    if (IsRetired()) return;
    const Data::EventDataObject* event = EventOf(m_mode);
    if (event && event->HasEnded()) EventConfigDataLoader::ResetData(ModeRow::Of(m_mode).Kind());
    // Prices tell what can be paid, and the player comes from the quests with more, for example.
    const bool isOnTop = !m_subStateMachine->GetCurrentState();
    if (isOnTop && m_inventory->m_gems->GetCurrentValue() != m_shownGems) Show();
}

void EventViewState::Exit() {
    LobbyScreen::Exit();
    m_currentLevel->RemoveUpgradeLevelPlaques(true);
    if (m_view) m_view->DestroyNow();
}

}  // namespace Brindlemark
