#include "meta/events/SkirmishMenu.h"

#include <algorithm>
#include <utility>

#include "base/Numbers.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Events.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "meta/battle/ModeBattles.h"
#include "meta/events/SkirmishBattleState.h"
#include "meta/events/SkirmishRewards.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/EventNotifications.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/settings/SocialLinks.h"
#include "meta/shop/PayQuestion.h"
#include "meta/shop/PriceButton.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/LessonPopup.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/Timers.h"
#include "net/Requests.h"
#include "ui/Screen.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using Data::EventTypeBl, Data::SkirmishEventDataObject;

// --- A day

SkirmishDay UICSkirmishChallenge::StateOf(const SkirmishEventDataObject& skirmish, int day) {
    const auto isIn = [](const std::vector<int>& days, int i) { return std::ranges::count(days, i) > 0; };
    if (isIn(skirmish.completedChallenges, day)) return SkirmishDay::Completed;
    if (!skirmish.HasDayBegun(day)) {
        const bool isNext = day > 0 && skirmish.HasDayBegun(day - 1);
        return isNext && isIn(skirmish.completedChallenges, day - 1) ? SkirmishDay::Next
                                                                     : SkirmishDay::Locked;
    }
    if (!skirmish.HasDayBegun(day + 1)) return SkirmishDay::Current;
    return isIn(skirmish.unlockedChallenges, day) ? SkirmishDay::Bought : SkirmishDay::Missed;
}

namespace {

constexpr const char *kGold = "6D3B1C", *kBrown = "20120b";

struct DayLook {
    const char *icon, *text;
    const char *color, *outline;
    bool isPlayable;
    double height;
};
const DayLook& LookOf(SkirmishDay state) {
    static constexpr DayLook kLooks[] = {
        {"debrief_event_success", "skirmish_completed", "ffffff", "47514F", false, 0.75},
        {"event_skirmish_battle_button_icon", "skirmish_unlocked", "ffffff", kGold, true, 0.96},
        {"lock_golden", "", "F3E6C8", kBrown, false, 0.82},
        {"lock_golden", "", "F3E6C8", kBrown, false, 0.82},
        {"event_skirmish_battle_button_icon", "skirmish_unlocked", "ffffff", kGold, true, 0.8},
        {"debrief_event_fail", "skirmish_missed", "ffffff", kBrown, false, 0.82},
    };
    return kLooks[static_cast<size_t>(state)];
}

FontData FontOf(const DayLook& look) {
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors.color = look.color;
    font.colors.outline = font.colors.shadow = look.outline;
    return font;
}

/// None when no more days can be bought.
std::optional<int> NextPrice(const SkirmishEventDataObject& skirmish) {
    const int paid = std::max(static_cast<int>(skirmish.unlockedChallenges.size()) - skirmish.freeUnlocks, 0);
    if (paid >= std::ssize(skirmish.unlockPrices)) return {};
    return skirmish.unlockPrices[static_cast<size_t>(paid)];
}

}  // namespace

void UICSkirmishChallenge::Construct(UIComponent* parent, int day) {
    UICanvas::Construct(parent, false, "Day " + IntText(day + 1));
    const SkirmishDay state = StateOf(*EventConfigDataLoader::Skirmish(), day);
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors.color = "E2D4AD";
    Add<UICTextFitted>(
        this, {.width = 0.11 * ParentWidth, .height = 0.9 * ParentHeight, .align = {.x = 0.01}, .depth = -2},
        IntText(day + 1), font);
    AddStatus(state, day);
    if (state == SkirmishDay::Missed) AddUnlockButton(day);
}

void UICSkirmishChallenge::AddStatus(SkirmishDay state, int day) {
    const DayLook& look = LookOf(state);
    const UIPlace place{.width = 0.6 * ParentWidth,
                        .height = look.height * ParentHeight,
                        .margins = 0,
                        .align = {.x = 0.36},
                        .depth = -3};
    UICanvas* plate = nullptr;
    if (look.isPlayable) {
        plate = Add<UICButton>(this, place, ModeBattles::ACTION_START_SKIRMISH, nullptr, day);
        UIButtonDrawer::DrawButton(plate, ButtonColorScheme::Gold);
        if (state == SkirmishDay::Current)
            New<UIBackgroundGlow>(plate, UIBackgroundGlow::Colors{UIColor("ffaa00cc"), UIColor("ffaa0000")},
                                  UIBackgroundGlow::Form{});
    } else {
        plate = Add<UICanvas>(this, place);
        if (state == SkirmishDay::Completed)
            UIButtonDrawer::DrawButton(plate, ButtonColorScheme::Gray, ButtonBevelSize::Small);
        else
            New<UISprite>(plate, SpriteS::GetFrame("skirmish_shutter"));
    }
    m_notificationParent = plate;
    Add<UICSpriteFitted>(
        plate, {.width = 0.95 * OwnHeight, .height = 0.84 * ParentHeight, .align = {.x = 0.04}, .depth = -3},
        SpriteS::GetFrame(look.icon));
    const bool isCurrent = state == SkirmishDay::Current, hasTime = isCurrent || state == SkirmishDay::Next;
    const UIPlace line{.width = 0.7 * ParentWidth,
                       .height = 0.6 * ParentHeight,
                       .align = {.x = look.isPlayable ? 0.85 : 0.5},
                       .depth = -3};
    if (!hasTime || isCurrent) {
        auto* text = Add<UICTextFitted>(
            plate, line, *look.text ? I18n::Translate(look.text) : I18n::Translate("skirmish_day", {day + 1}),
            FontOf(look));
        if (isCurrent) text->Place({.height = 0.5 * ParentHeight, .align = {.y = 0.9}});
    }
    if (!hasTime) return;
    const int counted = isCurrent ? day + 1 : day;
    const auto left = [counted] {
        const SkirmishEventDataObject* skirmish = EventConfigDataLoader::Skirmish();
        return skirmish ? skirmish->SecondsLeftChallengeToUnlock(counted) : 0;
    };
    FontData font = FontOf(look);
    if (isCurrent) font = BMUIConfig::GetDefaultWhiteFontData(), font.colors.color = "402008";
    auto* timer = Add<UICTimerText>(plate, line, left(), font);
    if (isCurrent) timer->Place({.height = 0.36 * ParentHeight, .align = {.y = 0.1}});
    timer->SetTimerDelegates({this, left});
}

void UICSkirmishChallenge::AddUnlockButton(int day) {
    const std::optional<int> price = NextPrice(*EventConfigDataLoader::Skirmish());
    if (!price) return;
    const Ref<BmState> screen = ScreenOf(*this);
    const std::string gems(ItemKinds::RESOURCE_GEM);
    Add<UIPriceButton>(
        this, {.width = 0.24 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 1}, .depth = -3},
        *price, gems, !screen || screen->m_inventory->CanAffordPurchase(*price, gems),
        ACTION_OPEN_UNLOCK_POPUP, day)
        ->SetNeedsPause(NeedsPause::Never);  // it only asks
}

// --- All of them

void UIMenuSkirmish::Construct(UIComponent* container, State* state, int playerRank,
                               bool isNotificationActive) {
    UIEventView::Construct(container, state, GameMode::SKIRMISH);
    if (ShowObstacle(playerRank)) return;
    AddDays(isNotificationActive);
    Add<UIWoodenDivider>(
        Add<UICanvas>(
            m_contentHolder.Get(),
            {.width = 0.96 * ParentWidth, .height = 0.02 * ParentHeight, .align = {.y = 0.2}, .depth = -4}),
        {});
    New<UICSkirmishRewards>(
        Add<UICanvas>(
            m_contentHolder.Get(),
            {.width = 0.94 * ParentWidth, .height = 0.16 * ParentHeight, .align = {.y = 0.025}, .depth = -4}),
        EventConfigDataLoader::Skirmish());
}

void UIMenuSkirmish::AddDays(bool isNotificationActive) {
    const SkirmishEventDataObject& skirmish = *EventConfigDataLoader::Skirmish();
    auto* list = Add<UIFixedHeightVList>(
        m_contentHolder.Get(),
        {.width = 0.92 * ParentWidth, .height = 0.7 * ParentHeight, .align = {.y = 0.88}, .depth = -4});
    static_cast<UIList*>(list)->SetSpacing(0.01f, ParentHeight);
    for (int day = 0; day < std::ssize(skirmish.rewards); ++day) {
        auto* row = Add<UICSkirmishChallenge>(list, {.height = 1 * Siblings}, day);
        if (isNotificationActive && UICSkirmishChallenge::StateOf(skirmish, day) == SkirmishDay::Current)
            Add<UICNotificationEvent>(row->m_notificationParent.Get(), {.align = {1, 1}, .depth = -20});
    }
}

// --- The screen

void MenuSkirmishState::Construct(Lobby* lobby, UIComponent* container) {
    EventViewState::Construct(lobby, container, GameMode::SKIRMISH, ModeBattles::ACTION_START_SKIRMISH);
    SetAction(UICSkirmishChallenge::ACTION_OPEN_UNLOCK_POPUP,
              {this, [this](const std::string&, const Any& day) { OpenUnlockPopup(day.Get<int>()); }});
    UIMenuSocialState::SetActions(this);
}

void MenuSkirmishState::Enter() {
    EventViewState::Enter();
    const bool wasLost = std::exchange(*SkirmishBattleState::s_wasLost, false);
    if (wasLost && !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::discordPopup))
        InviteToCommunity();
}

/// A day begins or ends: the rows are made anew with the list of events.
void MenuSkirmishState::Execute() {
    EventViewState::Execute();
    const SkirmishEventDataObject* skirmish = EventConfigDataLoader::Skirmish();
    if (IsRetired() || !skirmish) return;
    const int today = skirmish->CurrentDay();
    if (std::exchange(m_shownDay, today) != today) EventConfigDataLoader::TellChange();
}

/// Once, after a defeat: others know how to win.
void MenuSkirmishState::InviteToCommunity() {
    constexpr float kComesHome = 1;
    auto* popup = New<UILessonPopup>(this, "ftue_discord_popup", "tutorial_discord", FtueSteps::discordPopup,
                                     kComesHome);
    popup->AddButton(I18n::Translate("discord_popup_button_text"),
                     {popup, [inventory = m_inventory] { UIMenuSocialState::OpenDiscord(*inventory); }},
                     ButtonColorScheme::Gold);
}

UIEventView* MenuSkirmishState::CreateView(UIComponent* container) {
    const bool isNew = EventNotifications::IsAnythingNew(EventTypeBl::skirmish);
    m_shownDay = EventConfigDataLoader::Skirmish()->CurrentDay();
    auto* view = New<UIMenuSkirmish>(container, this, m_playerData->rank, isNew);
    if (m_playerData->rank >= EventConfigDataLoader::Skirmish()->minRank)
        EventNotifications::EventSeen(EventTypeBl::skirmish);
    return view;
}

void MenuSkirmishState::OpenUnlockPopup(int day) {
    const Ref<PlayerInventoryData> inventory = m_inventory;
    PayQuestionState::Open(
        this, {.title = I18n::Translate("skirmish_event") + " " + IntText(day + 1),
               .text = "unlock_skirmish_with_gems_description",
               .caption = "timer_skip_button_text",
               .price = {this,
                         [] {
                             const SkirmishEventDataObject* skirmish = EventConfigDataLoader::Skirmish();
                             return skirmish ? NextPrice(*skirmish) : std::nullopt;
                         }},
               .pay = {this,
                       [day](int, const Corbeline::RequestCallbacks& callbacks) {
                           SkirmishEventDataObject::UnlockDay(day, callbacks);
                       }},
               .done = {this, [inventory](HttpC* c) {
                            const auto* answer = Corbeline::AnswerOf<Data::SkirmishUnlockDataObject>(c);
                            if (!answer) return;
                            if (answer->playerResources)
                                inventory->m_playerData->resources = answer->playerResources;
                            inventory->ResourcesSync();
                            EventConfigDataLoader::SetUpdatedData(answer->skirmishEventData);
                        }}});
}

}  // namespace Brindlemark
