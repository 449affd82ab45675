#include "meta/battle/GoldAdButton.h"

#include "base/Text.h"
#include "common/BmState.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Ads.h"
#include "data/Match.h"
#include "data/Player.h"
#include "meta/ads/AdManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Awaited.h"
#include "net/Requests.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

void UIGoldAdButton::Construct(UIComponent* cell, BmState* screen, const Data::MatchStartDataObject* match,
                               Delegate<void(int)> earned) {
    m_screen = screen;
    m_match = match;
    m_earned = std::move(earned);
    const Ref<Data::PlayerData> player = screen->m_playerData;
    UIAdOfferButton::Construct(
        cell, {this, &UIGoldAdButton::WatchAd},
        DoubleText(player->configAdPlacement->victoryRewardsMultiplier) + "x", "resource_gold",
        {this,
         [player] { return player->playerAdPlacement->SecondsToVictoryAd(*player->configAdPlacement); }});
    Place({.width = 0.9 * ParentWidth,
           .height = 0.4 * OwnWidth,
           .align = {.y = 0},
           .offset = {-1.08, 0.1, ParentWidth},
           .depth = -3});
}

void UIGoldAdButton::WatchAd() {
    if (GameManager::GetAutoplayEnabled())
        return UIForegroundText::AddDefaultFloatingTextToUIElement(this, "autospin_on");
    if (AdManager::AdsAvailable()) Hide();  // however it ends, there is no other
    AdManager::Watch(this, "AdMatchEndPvP", {this, &UIGoldAdButton::AskForGold});
}

void UIGoldAdButton::AskForGold() {
    if (IsRetired()) return;
    const Ref<BmState> screen = m_screen;
    const auto taken = [this, screen](HttpC* c) {
        const Ref<Data::AdResultResponseData> answer = AnswerOf<Data::AdResultResponseData>(c);
        if (!answer) return GenericFailureCallback(c);
        screen->m_playerData->playerAdPlacement = answer->playerAdPlacement;
        screen->m_inventory->Gain(Data::PlayerResources::RESOURCE_GOLD, answer->goldGain);
        if (m_earned) m_earned(answer->goldGain);
    };
    m_match->AdResultRewardMultiply(Awaited(m_screen, {this, taken}));
}

}  // namespace Brindlemark
