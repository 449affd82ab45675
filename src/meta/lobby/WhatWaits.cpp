#include "meta/lobby/WhatWaits.h"

#include <algorithm>

#include "data/Player.h"
#include "framework/TouchAreaS.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/news/MessageCenter.h"
#include "meta/news/ReviewState.h"
#include "meta/offers/OfferCarouselState.h"
#include "meta/offers/WebshopOfferState.h"
#include "meta/player/ShopDataManager.h"
#include "meta/progression/PreviousSeason.h"
#include "meta/progression/SeasonPassOffer.h"
#include "meta/progression/SeasonTimer.h"
#include "meta/shop/StorePurchases.h"
#include "net/IAPManager.h"

namespace Brindlemark {

namespace {

using Corbeline::IAPManager;

struct Waiting {
    /// There is something for this player.
    bool (*isThere)(LobbyBaseState& lobby);
    /// In the screen's own machine, or as a popup of it.
    void (*open)(LobbyBaseState& lobby, BmState* screen);
    /// The screen has been open for so long: the camp is at rest then, and the shop's chests roll no more.
    float seconds = 1.5f;
    bool endsAutoplay = false;
};

/// Once the player has seen all that was to be had.
void OfferPass(BmState* screen) {
    if (!screen->IsRetired() && screen->m_playerData->webshopNotifications.empty())
        OfferSeasonPassByChance(screen);
}

const Waiting kTable[] = {
    {[](LobbyBaseState& lobby) { return static_cast<bool>(lobby.m_playerData->previousSeasonRewards); },
     [](LobbyBaseState&, BmState* screen) { ShowPreviousSeasonRewards(screen, {}); }, 0, true},
    {[](LobbyBaseState&) {
         return RequestReviewState::s_isDue && RequestReviewState::AbleToShowRequestForReviewPopup();
     },
     [](LobbyBaseState&, BmState* screen) {
         screen->m_subStateMachine->ChangeStateImmediately(New<RequestReviewState>(*screen));
     }},
    {[](LobbyBaseState& lobby) { return MessageState::IsThereNewest(*lobby.m_playerData); },
     [](LobbyBaseState&, BmState* screen) {
         screen->m_subStateMachine->ChangeStateImmediately(MessageState::ForNewest(*screen));
     }},
    {[](LobbyBaseState&) {
         return ShopDataManager::IsShopDataAvailable() && IAPManager::HavePendingPurchases() &&
                !IAPManager::m_inProgress;
     },
     [](LobbyBaseState&, BmState* screen) {
         screen->m_subStateMachine->ChangeStateImmediately(New<FinishPendingPurchasesState>(screen));
     }},
    {[](LobbyBaseState&) { return ShopDataManager::IsShopDataAvailable() && AreThereOffers(); },
     [](LobbyBaseState&, BmState* screen) {
         OpenOffers(screen, {screen, [screen = Ref(screen)] { OfferPass(screen); }});
     }},
    {[](LobbyBaseState& lobby) {
         return ShopDataManager::IsShopDataAvailable() && !lobby.m_playerData->webshopNotifications.empty();
     },
     [](LobbyBaseState&, BmState* screen) {
         screen->m_subStateMachine->ChangeStateImmediately(New<WebshopOfferState>(
             screen, Delegate<void()>(screen, [screen = Ref(screen)] { OfferPass(screen); })));
     }},
    // Only to players who look at the lobby.
    {[](LobbyBaseState& lobby) {
         const UIComponent* button = lobby.Find(LobbyControl::SeasonPath);
         return WhatWaits::s_tellsSeasonsEnd && button && button->m_TAC && button->m_TAC->m_active;
     },
     [](LobbyBaseState& lobby, BmState*) {
         WhatWaits::s_tellsSeasonsEnd = false;
         ShowSeasonTimer(lobby.Find(LobbyControl::SeasonPath));
     },
     4.5f},
};

}  // namespace

void WhatWaits::Open(LobbyBaseState& lobby, BmState* screen, float secondsOpen) {
    const auto first = std::ranges::find_if(
        kTable, [&](const Waiting& row) { return secondsOpen >= row.seconds && row.isThere(lobby); });
    if (first != std::end(kTable)) first->open(lobby, screen);
}

bool WhatWaits::EndsAutoplay(LobbyBaseState& lobby) {
    return std::ranges::any_of(kTable,
                               [&](const Waiting& row) { return row.endsAutoplay && row.isThere(lobby); });
}

}  // namespace Brindlemark
