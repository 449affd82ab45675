#include "meta/lobby/WhatWaits.h"

#include <algorithm>

#include "base/Memory.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/Clan.h"
#include "data/Donations.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "meta/battle/ModeBattles.h"
#include "meta/chat/FragmentPopups.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/news/MessageCenter.h"
#include "meta/news/ReviewState.h"
#include "meta/offers/OfferCarouselState.h"
#include "meta/offers/WebshopOfferState.h"
#include "meta/player/ShopDataManager.h"
#include "meta/progression/PreviousSeason.h"
#include "meta/shop/MenuShopState.h"
#include "meta/shop/SeasonPassOffer.h"
#include "meta/shop/StorePurchases.h"
#include "meta/startup/StartUpPopups.h"
#include "meta/widgets/SeasonTimer.h"
#include "net/IAPManager.h"

namespace Brindlemark {

namespace {

using Corbeline::IAPManager;

constexpr float kBeforeHome = -1;

struct Waiting {
    /// There is something for this player. Not any more once it was opened.
    bool (*isThere)(LobbyBaseState& lobby);
    /// Runs in the screen's own machine, or is a popup of it. Those that come before the home screen have to
    /// call back when they are closed.
    void (*open)(LobbyBaseState& lobby, BmState* screen, const Delegate<void()>& then);
    /// How long the screen has to be open: by then the camp is at rest.
    float seconds = 1.5f;
    bool endsAutoplay = false;
    /// All else comes once the player has left the shop.
    bool alsoInShop = false;
};

/// Not to players who have just got the last season's rewards, until they come back from elsewhere.
LobbyMemory::Value<bool> g_offers = true;
/// By chance the newer lobby offers the season's pass once.
LobbyMemory::Value<bool> g_rollsPass = true;

/// Of those who run the game.
Corbeline::MessageData* UnreadMessage(const LobbyBaseState& lobby) {
    for (Corbeline::MessageData* message : lobby.m_playerData->messages)
        if (message && !message->hasRead) return message;
    return nullptr;
}

/// Once the player has seen all that was to be had.
void OfferPass(BmState* screen) {
    if (WhatWaits::s_offersPass && !Corbeline::Settings::isChinaUI && !screen->IsRetired() &&
        screen->m_playerData->webshopNotifications.empty())
        OfferSeasonPassByChance(screen);
}

/// The home screen in which offers came one by one. Those that are left after a purchase wait for the next.
LobbyMemory::Value<Handle<State>> g_offeredAt;

bool IsOfferDue(const LobbyBaseState& lobby) {
    return g_offers && *g_offeredAt != lobby.m_subStateMachine->GetCurrentState() &&
           ShopDataManager::IsShopDataAvailable() && AreThereOffers();
}

const Waiting kTable[] = {
    {[](LobbyBaseState&) { return ModeBattles::IsFirstBattleDue(); },
     [](LobbyBaseState& lobby, BmState*, const Delegate<void()>&) { lobby.m_modeBattles->ShowFirstBattle(); },
     0},
    {[](LobbyBaseState& lobby) { return static_cast<bool>(lobby.m_playerData->previousSeasonRewards); },
     [](LobbyBaseState&, BmState* home, const Delegate<void()>& then) {
         constexpr double kUntilTitleIsGone = 0.25;
         TimerS::CallLater(home->m_stateEntity, "season's rewards", kUntilTitleIsGone,
                           {home, [home, then] { ShowPreviousSeasonRewards(home, then); }});
     },
     kBeforeHome, true},
    {[](LobbyBaseState& lobby) { return UnreadMessage(lobby) != nullptr; },
     [](LobbyBaseState& lobby, BmState* screen, const Delegate<void()>&) {
         UIPopupOpsMessage::ShowUnread(screen, UnreadMessage(lobby));
     }},
    {[](LobbyBaseState&) {
         return RequestReviewState::s_isDue && RequestReviewState::AbleToShowRequestForReviewPopup();
     },
     [](LobbyBaseState&, BmState* screen, const Delegate<void()>&) {
         screen->m_subStateMachine->ChangeStateImmediately(New<RequestReviewState>(*screen));
     },
     1.5f, true},
    {[](LobbyBaseState& lobby) {
         return GameManager::GetAutoplayDisabled() && MessageState::IsThereNewest(*lobby.m_playerData);
     },
     [](LobbyBaseState&, BmState* screen, const Delegate<void()>&) {
         screen->m_subStateMachine->ChangeStateImmediately(MessageState::ForNewest(*screen));
     }},
    {[](LobbyBaseState& lobby) {
         const Data::FragmentRequestDataObject* request = lobby.m_playerData->fragmentRequest;
         return lobby.m_tellsOfGifts && !IsOfferDue(lobby) && request && request->HasUnseenDonors();
     },
     [](LobbyBaseState& lobby, BmState* screen, const Delegate<void()>&) {
         lobby.m_tellsOfGifts = false;
         // Who has left the clan needn't know.
         const Data::PlayerData& player = *lobby.m_playerData;
         if (!player.team || player.team->teamId != player.fragmentRequest->clanId)
             return player.fragmentRequest->AcknowledgeDonors();
         screen->m_subStateMachine->ChangeStateImmediately(New<FragmentDonorsState>(*screen));
     }},
    {[](LobbyBaseState&) {
         return ShopDataManager::IsShopDataAvailable() && IAPManager::HavePendingPurchases() &&
                !IAPManager::m_inProgress;
     },
     [](LobbyBaseState&, BmState* screen, const Delegate<void()>&) {
         screen->m_subStateMachine->ChangeStateImmediately(New<FinishPendingPurchasesState>(screen));
     },
     1.5f, false, true},
    {[](LobbyBaseState& lobby) { return IsOfferDue(lobby); },
     [](LobbyBaseState& lobby, BmState* screen, const Delegate<void()>&) {
         if (!GameManager::UseOfferCarousel()) g_offeredAt = lobby.m_subStateMachine->GetCurrentState();
         lobby.m_tellsOfGifts = false;  // on the next visit
         OpenOffers(screen, {screen, [screen = Ref(screen)] { OfferPass(screen); }});
     }},
    {[](LobbyBaseState& lobby) {
         return g_offers && ShopDataManager::IsShopDataAvailable() &&
                !GameManager::m_ftueManager->RunFtue() && !lobby.m_playerData->webshopNotifications.empty();
     },
     [](LobbyBaseState&, BmState* screen, const Delegate<void()>&) {
         screen->m_subStateMachine->ChangeStateImmediately(New<WebshopOfferState>(
             screen, Delegate<void()>(screen, [screen = Ref(screen)] { OfferPass(screen); })));
     }},
    {[](LobbyBaseState&) {
         return g_rollsPass && WhatWaits::s_offersPass && ShopDataManager::IsShopDataAvailable();
     },
     [](LobbyBaseState&, BmState* screen, const Delegate<void()>&) {
         g_rollsPass = false;
         OfferSeasonPassByChance(screen);
     }},
    {[](LobbyBaseState& lobby) {
         return lobby.m_modeBattles->IsInvited() && lobby.m_modeBattles->MayWatchBattles() &&
                lobby.IsCampFree();
     },
     [](LobbyBaseState& lobby, BmState*, const Delegate<void()>&) {
         lobby.m_modeBattles->FollowInvitation();
     }},
    // Only to players who look at the lobby.
    {[](LobbyBaseState& lobby) {
         const UIComponent* button = lobby.Find(LobbyControl::SeasonPath);
         return WhatWaits::s_tellsSeasonsEnd && button && button->m_TAC && button->m_TAC->m_active;
     },
     [](LobbyBaseState& lobby, BmState*, const Delegate<void()>&) {
         WhatWaits::s_tellsSeasonsEnd = false;
         ShowSeasonTimer(lobby.Find(LobbyControl::SeasonPath));
     },
     4.5f},
};

template <class Fits>
const Waiting* First(LobbyBaseState& lobby, Fits fits) {
    const auto row =
        std::ranges::find_if(kTable, [&](const Waiting& r) { return fits(r) && r.isThere(lobby); });
    return row == std::end(kTable) ? nullptr : row;
}

/// The page of an event and a tab of the shop run in their screen. None while something lies over it, or the
/// player is looking at something new.
BmState* PageOf(BmState* screen) {
    const auto* lobbyScreen = dynamic_cast<const LobbyScreen*>(screen);
    if (lobbyScreen && lobbyScreen->IsShowingNews()) return nullptr;
    if (!screen->m_subStateMachine) New<StateMachine>(screen);
    State* open = screen->m_subStateMachine->GetCurrentState();
    if (!open) return screen;
    const bool isPage = dynamic_cast<LobbyScreen*>(open) || dynamic_cast<ShopSubMenuState*>(open);
    return isPage ? PageOf(static_cast<BmState*>(open)) : nullptr;
}

/// As touches do. Who pressed the back key for what was open before would close it unread. The layer's own
/// timers stand still once something covers it.
void HoldBackForAMoment(const LobbyBaseState& lobby) {
    UILayer* layer = UIManager::m_uiLayers.empty() ? nullptr : UIManager::m_uiLayers.back();
    if (!layer || layer->m_holdsBack) return;
    layer->HoldBack();
    TimerS::CallLater(lobby.m_stateEntity, "back key", TouchAreaS::m_moment,
                      {layer, [layer] { layer->m_holdsBack = false; }});
}

}  // namespace

static void OpenBeforeHome(LobbyBaseState& lobby, BmState* home, const Delegate<void()>& then) {
    const Waiting* row = First(lobby, [](const Waiting& r) { return r.seconds == kBeforeHome; });
    if (!row) return then();
    row->open(lobby, home, {home, [lobby = Ref(&lobby), home = Ref(home), then] {
                                if (!home->IsRetired()) OpenBeforeHome(*lobby, home, then);
                            }});
}

void WhatWaits::OpenFirst(LobbyBaseState& lobby, BmState* home, const Delegate<void()>& then) {
    g_offers = !Corbeline::Settings::isChinaUI || !lobby.m_playerData->previousSeasonRewards;
    *g_rollsPass &= g_offers && Corbeline::Settings::isChinaUI;
    OpenBeforeHome(lobby, home, then);
}

void WhatWaits::Open(LobbyBaseState& lobby, BmState* screen, float secondsOpen) {
    BmState* page = PageOf(screen);
    if (!page) return;
    const bool isShop = dynamic_cast<ShopSubMenuState*>(page);
    const bool isCovered = lobby.IsPlayerBusy();
    const Waiting* row = First(lobby, [=](const Waiting& r) {
        return r.seconds != kBeforeHome && secondsOpen >= r.seconds && !(isCovered && r.seconds > 0) &&
               (r.alsoInShop || !isShop);
    });
    if (!row) return;
    row->open(lobby, page, {});
    TouchAreaS::AwaitPause(true);
    HoldBackForAMoment(lobby);
}

bool WhatWaits::EndsAutoplay(LobbyBaseState& lobby) {
    return First(lobby, [](const Waiting& r) { return r.endsAutoplay; });
}

}  // namespace Brindlemark
