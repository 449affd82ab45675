#pragma once

#include "data/Gacha.h"
#include "meta/player/ShopDataManager.h"
#include "meta/shop/Plates.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UIItemPicture;

/// What a card sells to its player, as it is now. A copy: the catalogue may change.
struct ShopOffer {
    PurchasableItem item;
    Ref<ShopBlock> block;  ///< none for an item that has left the shop
    ShopItemAvailabilityState state;
    int rank = 0;
    std::vector<Ref<GenericItemData>> content;
    bool isPaid = false;  ///< elsewhere: all of it is the player's already

    static ShopOffer Of(const PurchasableItem& item, const BmState& screen);

    int Price() const { return item.GetFinalPrice(rank); }
    /// As much as arrives, since some grow with the player's rank. With the extra amount if that is wanted.
    int AmountOf(size_t index, bool withExtra = true) const;
    int ExtraOf(size_t index) const { return AmountOf(index) - AmountOf(index, false); }
    /// A free chest that fills again.
    bool IsWaiting() const { return item.isClaimable == false; }
    bool IsForAd() const;
    /// An ad has to be watched for it, and there is none now.
    bool LacksAd() const;
    /// Nothing of it would be new. Piles that there is no room for aren't owned.
    bool IsOwned() const;
    /// Which the platform's store takes.
    bool IsForMoney() const;
    /// Of offers that have one of their own.
    std::string Title() const;
    /// "-15 %" or "Popular"; "" for most.
    std::string Ribbon() const;
    /// Of a chest: the rank at which it is opened.
    int ChestRank() const;
};

/// What the price of an item looks like.
struct PriceLook {
    std::string text;
    FontData font;
    bool hasAdIcon = false;
};
PriceLook PriceOf(const ShopOffer& offer);

/// A block with one item is called like that.
std::string NameOf(const ShopBlock& block);
/// What an item is called. Looks that have no name of their own are called by their kind.
std::string NameOf(const GenericItemData& item);
/// "" for most things.
std::string DescriptionOf(const GenericItemData& item);

/// The texts below an item's picture: rarity, name, amount and what comes on top of it, as far as it has
/// them. They stand in the middle of the place, of which they take as much as they need. Answers how high
/// they are, in widths of the place.
double AddItemTexts(UIComponent* place, const GenericItemData& item, const std::string& amount, bool isGrey,
                    int extra = 0);
/// "120", "+8" for what grows, or "x3" for chests.
std::string AmountText(const GenericItemData& item, int amount);

/// The last line of a card: the amount, or for looks that are called otherwise what they are.
std::string AmountOrKindText(const GenericItemData& item, int amount);

/// The thing itself, in the upper part of a card.
UIItemPicture* AddItemPicture(UIComponent* card, const ShopOffer& offer, double height, double align,
                              size_t index = 0);
/// Behind something, in the colour of its rarity. It turns slowly.
void AddRarityGlow(UIComponent* picture, const std::string& rarity);
/// The tier and level of the player's own copy, on an artifact's picture.
void AddArtifactBadge(UIItemPicture& picture, const std::string& artifact);
/// On a picture of its own: what the thing would do for the player, or else the glow of its rarity.
void AddGain(UIItemPicture* picture, const GenericItemData& item, bool isGrey = false);

/// A dark strip with the price, or why there is none.
UICanvas* AddPriceTag(UIComponent* parent, const UIPlace& place, const ShopOffer& offer);
/// Hangs from the card's edge. "" adds none.
void AddRibbon(UIComponent* card, const std::string& text, const char* picture);

/// The base of the shop's cards: a button that has its state take the player to the purchase.
class UIShopItemBase : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIShopItemBase)
    /// Gets the item's identifier.
    static constexpr const char* SELECTED_ITEM = "SELECTED_ITEM";
    void Construct(UIComponent* parent, const ShopOffer& offer);
    /// The card is empty at first, since a shop has more than anybody sees at once.
    void Fill();
    const std::string& Identifier() const { return m_offer.item.identifier; }
    /// Until the player comes back.
    void MarkAsNew();

  protected:
    virtual void AddContent() = 0;
    /// What can't be bought. A season pass that the player has keeps its colours.
    virtual bool IsGrey() const;
    void DrawAs(const PlateLook& look, float footer = 0);
    Dropped<ShopOffer> m_offer{Self()};
};

/// One thing or a pile of something, a third of the shop's width. Several things take turns.
class UISingleShopItem final : public UIShopItemBase {
  public:
    TYPE_NAME(UISingleShopItem)
    static constexpr float kHeight = 1.28f;  ///< in widths
    void Construct(UIComponent* parent, const ShopOffer& offer);
    void Step() override;

  private:
    void AddContent() override;
    /// Looks that the player has keep their colours.
    bool IsGrey() const override;
    /// The plate is grey, and all on it.
    bool IsAllGrey() const;
    /// One of its things, with what it is called.
    void AddFace(size_t index);
    UIItemPicture* AddPicture(UIComponent* face, size_t index);
    void AddStep();
    void AddCountdown();

    std::vector<Handle<UIComponent>> m_faces;
    double m_age = 0;
};

}  // namespace Brindlemark
