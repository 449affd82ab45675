#include "meta/progression/SeasonPassOffer.h"

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "content/I18n.h"
#include "data/Player.h"
#include "data/Season.h"
#include "data/SeasonPath.h"
#include "data/Shop.h"
#include "framework/EventS.h"
#include "meta/lobby/MenuState.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/progression/SeasonReward.h"
#include "meta/progression/SeasonTimer.h"
#include "meta/shop/ShopDataManager.h"
#include "meta/widgets/Tooltips.h"
#include "net/Metrics.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Navigation.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

static constexpr const char* kPass = "season_pass";

void UISeasonPassOfferState::Construct(BmState* screen, Delegate<void()> goToShop) {
    UIFramedPopup::Construct(screen, PopupSize::PURCHASE_WIDE,
                             I18n::Translate("purchase_season_pass_popup_header"));
    AddRewards(*screen);
    Add<UICTextFitted>(
        m_content,
        {.width = 0.92 * ParentWidth, .height = 0.075 * ParentHeight, .align = {.y = 0.34}, .depth = -4},
        I18n::Translate("season_pass_popup_text"), BMUIConfig::GetGoldFontData(false));
    AddSeasonTimer(
        m_content,
        {.width = 0.8 * ParentWidth, .height = 0.065 * ParentHeight, .align = {.y = 0.24}, .depth = -4},
        BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(), I18n::Translate("season_ends_in") + " ");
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
}

/// The next ones on the path.
void UISeasonPassOfferState::AddRewards(const BmState& screen) {
    constexpr size_t kShown = 3;
    const Data::SeasonConfigDataObject& season = *GameManager::m_seasonConfig;
    const Data::PlayerData& player = *screen.m_playerData;
    auto* row = Add<UIFixedWidthHList>(
        m_content,
        {.width = 0.94 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.y = 0.86}, .depth = -4});
    row->SetSpacing(0.03f, ParentWidth);
    Add<UICSeasonPassIcon>(Add<UICanvas>(row, {.width = 1 * Siblings}), {}, true);
    const size_t last = season.premiumRewards.size();
    const size_t first = std::min(static_cast<size_t>(SeasonPath(season).StepAt(player.rankPoints)),
                                  last - std::min(last, kShown));
    for (size_t step = first; step < std::min(first + kShown, last); ++step) {
        auto* reward = Add<UISeasonReward>(
            Add<UICanvas>(row, {.width = 1 * Siblings}), {.height = 1 * OwnWidth},
            UISeasonReward::Kind{
                .chest = season.premiumRewards[step]->gacha, .rank = player.rank, .isPremium = true},
            UISeasonReward::Status());
        reward->Fill();
    }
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
    EventS::SendEvent(UINavigationTabsMainRight::EVENT_SOURCE, UINavigationTabsMainRight::EVENT_CHANGE_TAB,
                      New<ChangeTabEventData>(MenuState::SubMenuState::SHOP, 0, false, "seasonPass"));
}

void OfferSeasonPass(BmState* screen, const Delegate<void()>& goToShop) {
    constexpr int kFirstRank = 3;
    const Data::PlayerData& player = *screen->m_playerData;
    if (!player.seasonData || player.seasonData->seasonPass || player.rank < kFirstRank ||
        GameManager::m_ftueManager->RunFtue())
        return;
    New<UISeasonPassOfferState>(screen, goToShop);
}

void OfferSeasonPassByChance(BmState* screen) {
    if (Random(ClockSeed()).Value() < GameManager::GetSeasonPassPopupPercentage()) OfferSeasonPass(screen);
}

}  // namespace Brindlemark
