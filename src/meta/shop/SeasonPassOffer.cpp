#include "meta/shop/SeasonPassOffer.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "meta/field/Lobby.h"
#include "meta/player/ShopDataManager.h"
#include "meta/shop/OfferCards.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "meta/widgets/Tooltips.h"
#include "net/Metrics.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

static constexpr const char* kPass = "season_pass";

void UISeasonPassOfferState::Construct(BmState* screen, Delegate<void()> goToShop) {
    UIFramedPopup::Construct(screen, PopupSize::PURCHASE_WIDE,
                             I18n::Translate("purchase_season_pass_popup_header"));
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    if (const PurchasableItem* pass = shop ? shop->GetItemWithOfferPopupId(kPass) : nullptr)
        New<UIBundleOfferShopItem>(Add<UICanvas>(m_content.Get(), {.width = 0.94 * ParentWidth,
                                                                   .height = 0.74 * ParentHeight,
                                                                   .align = {.y = 0.7},
                                                                   .depth = -4}),
                                   ShopOffer::Of(*pass, *screen), OfferForm::Showcase);
    AddSeasonPassInfo(m_content);
    Metrics::SendOfferEvent("popup_offer_shown", "popup_offer", kPass);
    SetCloseAction(
        {nullptr, [] { Metrics::SendOfferEvent("popup_closed_without_buying", "shop_offer", kPass); }});
    const auto lead = [this, goToShop = std::move(goToShop)] {
        if (GameConfig::m_seasonConfig->HasEnded())  // meanwhile
            return UIForegroundText::AddDefaultFloatingTextToUIElement(this, "season_has_ended");
        SetCloseAction({});
        Close();
        goToShop();
    };
    AddButton(I18n::Translate("get_season_pass_text"), {this, lead})->Place({.width = 5 * OwnHeight});
    Open();
    New<TemporaryResourceBar>(*screen, this);
    FreezeBackground();
}

void AddSeasonPassInfo(UIComponent* place) {
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    const PurchasableItem* pass = shop ? shop->GetItemWithOfferPopupId(kPass) : nullptr;
    const std::string value = FloatText(pass ? static_cast<float>(pass->offerValue) : 0);
    std::string text;
    for (const char* line : {"season_pass_description_0", "season_pass_description_1",
                             "season_pass_description_2", "season_pass_description_3"})
        text += (text.empty() ? "" : "\n") + I18n::Translate(line, {"<color=#FFA800>", "</color>", value});
    Add<UIInfoButton>(place,
                      {.width = 0.045 * ScreenAverage,
                       .height = 0.045 * ScreenAverage,
                       .align = {1, 0},
                       .offset = {-0.3, 0.45, OwnHeight},
                       .depth = -6},
                      UICToolTip::Paragraph{{}, text});
}

void ShowSeasonPassInShop() {
    if (auto* lobby = Lobby::Current())
        lobby->GoTo({.kind = LobbyPlace::Shop, .shopTab = ShopTab::offers, .block = "seasonPass"});
}

void OfferSeasonPass(BmState* screen, const Delegate<void()>& goToShop) {
    constexpr int kFirstRank = 3;
    const Data::PlayerData& player = *screen->m_playerData;
    if (!player.seasonData || player.seasonData->seasonPass || player.rank < kFirstRank ||
        GameConfig::m_seasonConfig->HasEnded() || GameManager::m_ftueManager->RunFtue())
        return;
    New<UISeasonPassOfferState>(screen, goToShop);
}

void OfferSeasonPassByChance(BmState* screen) {
    if (Random(ClockSeed()).Value() < GameManager::GetSeasonPassPopupPercentage()) OfferSeasonPass(screen);
}

}  // namespace Brindlemark
