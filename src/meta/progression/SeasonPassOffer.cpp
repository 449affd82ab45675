#include "meta/progression/SeasonPassOffer.h"

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "content/I18n.h"
#include "data/Player.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "framework/EventS.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/TemporaryResourceBar.h"
#include "meta/shop/OfferCards.h"
#include "meta/shop/ShopDataManager.h"
#include "meta/widgets/Tooltips.h"
#include "net/Metrics.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Navigation.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

static constexpr const char* kPass = "season_pass";

static const PurchasableItem* PassInShop() {
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    return shop ? shop->GetItemWithOfferPopupId(kPass) : nullptr;
}

void UISeasonPassOfferState::Construct(BmState* screen, const PurchasableItem& pass,
                                       Delegate<void()> goToShop) {
    UIFramedPopup::Construct(screen, PopupSize::PURCHASE_WIDE,
                             I18n::Translate("purchase_season_pass_popup_header"));
    auto* area = Add<UICanvas>(
        m_content,
        {.width = 0.94 * ParentWidth, .height = 0.78 * ParentHeight, .align = {.y = 0.9}, .depth = -3});
    New<UIBundleOfferShopItem>(area, ShopOffer::Of(pass, *screen), OfferForm::Question);
    AddSeasonPassInfo(m_content);
    Metrics::SendOfferEvent("popup_offer_shown", "popup_offer", kPass);
    SetCloseAction(
        {nullptr, [] { Metrics::SendOfferEvent("popup_closed_without_buying", "shop_offer", kPass); }});
    const auto lead = [this, goToShop = std::move(goToShop)] {
        SetCloseAction({});
        Close();
        goToShop();
    };
    AddButton(I18n::Translate("get_season_pass_text"), {this, lead})->Place({.width = 5 * OwnHeight});
    Open();
    m_resourceBar = New<TemporaryResourceBar>(*screen, this);
}

void UISeasonPassOfferState::Unlink() {
    UIFramedPopup::Unlink();
    m_resourceBar = nullptr;
}

void UISeasonPassOfferState::DestroyNow(bool removeFromManager) {
    if (const Ref<TemporaryResourceBar> bar = std::exchange(m_resourceBar, nullptr)) bar->Destroy();
    UIFramedPopup::DestroyNow(removeFromManager);
}

void AddSeasonPassInfo(UIComponent* place) {
    const PurchasableItem* pass = PassInShop();
    const double value = pass ? pass->offerValue : 0;
    std::string text;
    for (const std::string line : {"season_pass_description_0", "season_pass_description_1",
                                   "season_pass_description_2", "season_pass_description_3"}) {
        if (line == "season_pass_description_2" && value <= 0) continue;
        text += (text.empty() ? "" : "\n") +
                I18n::Translate(line, {"<color=#FFA800>", "</color>", ShortText(value, 1)});
    }
    Add<UIInfoButton>(place,
                      {.width = 0.045 * ScreenAverage,
                       .height = 0.045 * ScreenAverage,
                       .align = {1, 0},
                       .offset = {-0.3, 0.45, OwnHeight},
                       .depth = -6},
                      UICToolTip::Paragraph{{}, text});
}

void ShowSeasonPassInShop() {
    EventS::SendEvent(UINavigationTabsMainRight::EVENT_SOURCE, UINavigationTabsMainRight::EVENT_CHANGE_TAB,
                      New<ChangeTabEventData>(MenuState::SubMenuState::SHOP, 0, false, "seasonPass"));
}

void OfferSeasonPass(BmState* screen, const Delegate<void()>& goToShop) {
    constexpr int kFirstRank = 3;
    const Data::PlayerData& player = *screen->m_playerData;
    if (!player.seasonData || player.seasonData->seasonPass || player.rank < kFirstRank ||
        GameManager::m_ftueManager->RunFtue())
        return;
    if (const PurchasableItem* pass = PassInShop()) New<UISeasonPassOfferState>(screen, *pass, goToShop);
}

void OfferSeasonPassByChance(BmState* screen) {
    if (Random(ClockSeed()).Value() < GameManager::GetSeasonPassPopupPercentage()) OfferSeasonPass(screen);
}

}  // namespace Brindlemark
