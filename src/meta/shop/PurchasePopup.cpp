#include "meta/shop/PurchasePopup.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/State.h"
#include "content/I18n.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/shop/ChestContents.h"
#include "meta/shop/ContentPreviews.h"
#include "meta/shop/OfferCards.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/SeasonPassOffer.h"
#include "meta/widgets/ItemPicture.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;
using enum RelativeTo;
using Kind = ItemKinds;
using Category = PurchasableItemCategory;

namespace {

const Data::GachaConfigDataObject* ChestOf(const ShopOffer& offer) {
    if (offer.content.size() != 1) return nullptr;
    const GenericItemData& item = *offer.content.front();
    const bool isChest = item.category == Kind::GACHA || item.category == Kind::DAILY_GACHA;
    return isChest ? Definitions::GetGacha(item.name) : nullptr;
}

std::string TitleOf(const ShopOffer& offer) {
    if (offer.item.ItemCategory() == Category::seasonPass)
        return I18n::Translate("purchase_season_pass_popup_header");
    if (offer.item.ItemCategory() == Category::starterPack)
        return I18n::Translate("buy_generic_confirmation", {I18n::Translate(KindOfPack(offer.item))});
    if (HasLargeCard(offer.item) && offer.item.ItemCategory() != Category::cosmeticWagon)
        return offer.Title();
    if (offer.content.empty()) return "";
    const GenericItemData& item = *offer.content.front();
    if (offer.IsForAd() || (offer.Price() == 0 && !offer.IsForMoney())) return NameOf(item);
    if (ChestOf(offer) || offer.item.ItemCategory() == Category::resource)
        return I18n::Translate("buy_generic_confirmation", {NameOf(item)});
    return I18n::Translate("buy_with_rarity_confirmation",
                           {RarityInWords(item.category, item.rarity), I18n::Translate(item.category)});
}

}  // namespace

void AddChestPreviewButton(UIComponent* contents, const std::string& chest, int rank) {
    Add<UIPreviewButton>(contents,
                         {.width = 0.09 * ScreenShortest,
                          .height = 0.09 * ScreenShortest,
                          .align = {1, 1},
                          .offset = {0.015, 0.015, ScreenShortest},
                          .depth = -12},
                         chest, rank);
}

// --- Answers

UIComponent* UIPriceQuestion::AddAnswers(double width, double height) {
    auto* row = Add<UIFixedWidthHList>(m_content, {.width = width * ParentWidth,
                                                   .height = height * ScreenShortest,
                                                   .align = {.y = 0},
                                                   .offset = {0, -0.3, OwnHeight},
                                                   .depth = -8,
                                                   .ignoreParentMargins = true});
    row->SetSpacing(0.03f, ScreenShortest);
    m_cancelButton =
        Add<UICButton>(row, {.width = 1 * Siblings}, Delegate<void()>(this, &UIFramedPopup::Close));
    UIButtonDrawer::DrawButton(m_cancelButton, ButtonColorScheme::Gray);
    m_cancelButton->SetText(I18n::Translate("no_thanks"), BMUIConfig::GetBannerNameFontData());
    return row;
}

void UIPriceQuestion::ShowThatItWaits() {
    StayOpen();
    m_cancelButton->Disable();
    m_price->ShowThatItWaits();
    m_shield = Add<UICanvas>(this, {.depth = -200, .ignoreParentMargins = true, .stopsTouches = true});
    Update();
}

void UIPriceQuestion::ShowThatItFailed() {
    if (m_shield) m_shield->DestroyNow();
    m_content->DestroyChildren();
    m_header->m_text->SetText(I18n::Translate("purchase_confirmation_error_header"));
    m_header->m_exitButton->Show();
    SetMayClose({});
    AddText(I18n::Translate("purchase_failed"));
    Update();
}

// --- What is for sale

void UIConfirmPurchaseState::Construct(State* state, const ShopOffer& offer) {
    const bool isWide = HasLargeCard(offer.item) || ChestOf(offer);
    UIFramedPopup::Construct(state, isWide ? PopupSize::PURCHASE_WIDE : PopupSize::PURCHASE, TitleOf(offer));
    SetCloseAction({state, [state] { state->CallAction(ACTION_CANCEL); }});
    AddGoods(offer);
    AddButtons(offer);
    Open();
}

void UIConfirmPurchaseState::AddGoods(const ShopOffer& offer) {
    const bool isDescribed = !offer.content.empty() && !HasLargeCard(offer.item);
    const std::string description = isDescribed ? DescriptionOf(*offer.content.front()) : "";
    auto* area = Add<UICanvas>(m_content, {.width = 0.94 * ParentWidth,
                                           .height = (description.empty() ? 0.78 : 0.66) * ParentHeight,
                                           .align = {.y = description.empty() ? 0.9 : 0.95},
                                           .depth = -3});
    if (!description.empty())
        Add<UICTextbox>(
            m_content,
            {.width = 0.92 * ParentWidth, .height = 0.13 * ParentHeight, .align = {.y = 0.18}, .depth = -3},
            description, BMUIConfig::GetQuestCompletedFontData(), Align::Center)
            ->SetMinMaxFontSize(0.2f, 0.5f, OwnHeight);
    if (HasLargeCard(offer.item)) {
        New<UIBundleOfferShopItem>(area, offer, OfferForm::Question);
        if (offer.item.ItemCategory() == Category::seasonPass) AddSeasonPassInfo(m_content);
        return;
    }
    if (offer.content.empty()) return;
    if (const Data::GachaConfigDataObject* chest = ChestOf(offer)) {
        AddThing(Add<UICanvas>(area, {.width = 0.8 * OwnHeight, .align = {.x = 0.04}}), offer, 0);
        auto* contents = Add<UICanvas>(
            area, {.width = 0.52 * ParentWidth, .height = 0.96 * ParentHeight, .align = {.x = 1}});
        AddChestContents(contents, *chest, offer.ChestRank(), std::max(offer.content.front()->amount, 1));
        AddChestPreviewButton(contents, chest->name, offer.ChestRank());
        return;
    }
    auto* row = Add<UIHorizontalList>(area, {.height = 0.96 * ParentHeight});
    row->SetSpacing(0.03f, ParentWidth);
    const double width = std::min(0.8, 1.7 / static_cast<double>(offer.content.size()));
    for (size_t i = 0; i < offer.content.size(); ++i)
        AddThing(Add<UICanvas>(row, {.width = width * ParentHeight}), offer, i);
}

/// One of what is sold.
void UIConfirmPurchaseState::AddThing(UIComponent* card, const ShopOffer& offer, size_t index) {
    const GenericItemData& item = *offer.content[index];
    GenericItemData shown = item;
    shown.amount = offer.AmountOf(index);
    card->SetDrawHandler(DrawPlate(PlateLook::Of(item)));
    AddGain(AddItemPicture(card, offer, 0.5, 0.86, index), shown);
    AddItemTexts(
        Add<UICanvas>(
            card,
            {.width = 0.92 * ParentWidth, .height = 0.34 * ParentHeight, .align = {.y = 0.05}, .depth = -4}),
        item, AmountOrKindText(item, offer.AmountOf(index, false)), false, offer.ExtraOf(index));
    if (!ChestOf(offer)) New<UICGenericItemTooltipHandler>(card, shown, offer.ChestRank());
}

void UIConfirmPurchaseState::AddButtons(const ShopOffer& offer) {
    // The popup is lower on tablets.
    UIComponent* row =
        AddAnswers(0.84, UIManager::ScaleValueTo16by9DownFromTallerAspectRatios(0.09f, 0.115f));
    const PriceLook price = PriceOf(offer);
    m_price = price.hasAdIcon
                  ? Add<UIPriceButton>(row, {.width = 1 * Siblings}, 0, std::string(Kind::RESOURCE_ADS), true,
                                       ACTION_CONFIRM_PURCHASE)
                  : Add<UIPriceButton>(row, {.width = 1 * Siblings}, price.text,
                                       offer.IsForAd() || offer.IsForMoney() || offer.state.canAffordItem,
                                       ACTION_CONFIRM_PURCHASE);
}

}  // namespace Brindlemark
