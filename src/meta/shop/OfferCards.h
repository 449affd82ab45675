#pragma once

#include "meta/shop/ShopCards.h"

namespace Brindlemark {

/// Several things don't fit on a small card.
bool HasLargeCard(const PurchasableItem& item);
/// The first item of a block decides for all of them. There bundles of looks are small, and their things take
/// turns.
bool HasLargeCards(const ShopBlock& block);
/// The key of what a pack is called: one for an army, or more for those who have that.
const char* KindOfPack(const PurchasableItem& pack);
/// What an offer is called, on its own picture and in its own colours.
void AddTitlePlate(UIComponent* parent, const UIPlace& place, const PurchasableItem& item,
                   const std::string& title, bool isGrey = false);

/// Where an offer stands.
enum class OfferForm {
    Shop,      ///< a button with its price
    Question,  ///< fills its place below a title; each thing can be tapped for an explanation
    Showcase,  ///< the same with a title of its own
};

/// A card as wide as the shop: several things for one price, a pack with its boosters, a chest of looks, or
/// the season pass.
class UIBundleOfferShopItem final : public UIShopItemBase {
  public:
    TYPE_NAME(UIBundleOfferShopItem)
    void Construct(UIComponent* parent, const ShopOffer& offer, OfferForm form = OfferForm::Shop);

  private:
    void AddContent() override;
    void AddBackground(const std::string& name);
    void AddBonus();
    void AddHeader(const std::string& title, const std::string& subtitle = {});
    /// Somebody explains the offer.
    void AddVideoButton();
    void AddPreviewButton();
    /// Things that stand in one row, or in cells.
    void AddBundle();
    void AddThings();
    void AddThing(UIComponent* place, size_t index, float textSize);
    void AddEraBanner();
    void AddSeasonPass();
    void AddTimeOfPass();
    void AddWagon();
    void ShowThatItIsComplete();
    void AddValue();
    void AddPrice();
    /// When it ends, and how many are left.
    void AddLimits();
    bool IsWide() const;

    bool IsInShop() const { return m_form == OfferForm::Shop; }
    OfferForm m_form = OfferForm::Shop;
    /// Says that the player has all that the chest can give.
    Handle<UICanvas> m_complete;
};

}  // namespace Brindlemark
