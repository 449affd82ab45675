#pragma once

#include <functional>

#include "base/EnumNames.h"
#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark {

class GenericItemData;

namespace Data {
class ClaimedGachaData;
class PlayerData;
class PlayerInventoryItem;
class PlayerResources;
}  // namespace Data

enum class PurchasableItemCategory {
    unknown,
    cosmetic,
    resource,
    wagon,
    dailyWagon,
    cosmeticWagon,
    cosmeticBundle,
    offerBundle,
    seasonPass,
    directShard,
    starterPack
};
ENUM_NAMES(PurchasableItemCategory, unknown, cosmetic, resource, wagon, dailyWagon, cosmeticWagon,
           cosmeticBundle, offerBundle, seasonPass, directShard, starterPack)

enum class ShopTab { offers, wagons, cosmetics, resources, seasonPass, all, none };
ENUM_NAMES(ShopTab, offers, wagons, cosmetics, resources, seasonPass, all, none)

/// An item of the shop. It is a plain value.
struct PurchasableItem {
    VALUE_RECORD
    static constexpr std::string_view COSMETIC_WAGON_IDENTIFIER = "cosmeticWagon";

    std::string identifier;
    std::vector<Ref<Data::PlayerInventoryItem>> content;
    Nullable<std::vector<Ref<GenericItemData>>> itemContent;  ///< the same as items that are given
    int price = 0;  ///< before the discount and the rank's multiplier
    std::string shopItemType;
    std::string currency;  ///< "iap" for real money, "ad" for watching one
    bool useGoldRankMultiplier = false;
    std::vector<double> goldRankMultipliers;  ///< from rank 1
    int displayOrder = 0;
    std::string sticker;
    int discountPercent = 0;
    int extraAmount = 0;  ///< on top of the first content
    std::string backgroundGfx;
    bool giveMaxRankFragments = false;
    int unlocksAtRank = 0;
    bool useMinimumGachaRank = false;
    std::optional<int64_t> resetTime;  ///< when it can be had again, in milliseconds since 1970
    std::optional<bool> isClaimable;
    std::string iapId;  ///< in the store
    std::string uiCategory;
    bool oneTimePurchase = false;
    double offerValue = 0;
    std::string offerHeader;
    std::string offerHeaderGfx;
    std::string offerValueStickerGfx;
    bool useRewardGoldMultiplier = false;
    int purchaseLimit = 0;
    PurchasableItemCategory itemCategory = PurchasableItemCategory::unknown;
    std::string offerValueVisualization;
    // Of offers that follow each other.
    int currentSequenceIndex = 0;
    int sequenceLength = 0;
    std::string tutorialVideoUrl;
    std::string headerColorTop;
    std::string headerColorBottom;
    int highlightedContent = 0;  ///< the place in `content`
    std::string headerBannerGfx;

    /// `itemCategory`, or else what `uiCategory` names.
    PurchasableItemCategory ItemCategory() const;
    /// `itemContent`, or else what `content` gives.
    std::vector<Ref<GenericItemData>> ItemContent() const;

    /// 1 for ranks that have none.
    double GetGoldRankMultiplier(int rank) const;
    int GetFinalPrice(int playerRank) const;
    /// Coins among the content are given so many times, as `ofRank` tells for the game's ranks. What is paid
    /// with money counts as bought at the least of them.
    double GetRewardMultiplier(int playerRank, int leastPaidRank,
                               const std::function<double(int rank)>& ofRank) const;
    /// Until a timed item can be had again, and 10 seconds more.
    int TimeLeftInSeconds() const;
};

/// How the game writes prices of real money.
class CurrencySymbolLookUp {
  public:
    /// Takes the number from the store's text and puts the currency behind it: "4,99 €", "5.00 CHF".
    static std::string FormatPrice(std::string_view storePrice, std::string_view currencyCode);
};

/// A section of a shop tab.
class ShopBlock : public Corbeline::DataObject {
  public:
    RECORD(ShopBlock)
    static constexpr std::string_view NORMAL_TYPE = "normal", FIXED_OFFER = "fixedOffer",
                                      RANDOM_OFFER = "randomOffer";

    std::string identifier;
    std::vector<PurchasableItem> items;
    int displayOrder = 0;
    DateTime startTime;
    DateTime endTime;       ///< the first moment of all means never
    int gemCountIndex = 0;  ///< the price of the next refresh
    std::string offerHeader;
    std::string offerHeaderGfx;
    std::string specialOfferId;
    std::string shopBlockType;
    int skinOffersRemaining = 0;

    /// What a bundle gives for a look that the player has already: ten times what it costs alone in the same
    /// block. None when it isn't sold there.
    std::optional<int> GoldForOwned(std::string_view look) const;
};

/// How often an item can be bought.
class PurchaseLimitDataObject : public Corbeline::DataObject {
  public:
    RECORD(PurchaseLimitDataObject)
    int purchaseLimit = 0;
    int purchasesLeft = 0;
};

/// What it costs in gems to refresh the direct offers, by how often it was done.
class ShopRotationGemsDeductionConfig : public Corbeline::DataObject {
  public:
    RECORD(ShopRotationGemsDeductionConfig)
    std::vector<int> unitShardsGemConfig;
    std::vector<int> artifactsGemConfig;
    std::vector<int> skinsGemConfig;
};

namespace Data {

using Corbeline::DataObject;

/// Where an item of the shop stands, in the order in which the shop is searched: -1 when there is none.
struct ShopPosition {
    int tab = -1;
    int block = -1;
    int item = -1;
    explicit operator bool() const { return item >= 0; }
    bool operator==(const ShopPosition&) const = default;
};

/// All that the shop offers. An item can stand in several places; the first one counts.
class ShopData : public DataObject {
  public:
    RECORD(ShopData)
    using Tab = std::vector<Ref<ShopBlock>>;

    Tab offerShop;
    Tab wagonShop;
    Tab cosmeticsShop;
    Tab resourceShop;
    OrderedMap<std::string, Ref<PurchaseLimitDataObject>> purchases;  ///< by item
    OrderedMap<std::string, int> offerPopups;  ///< items that the player has yet to see, with their rotation
    OrderedMap<std::string, int> offerPopUpsCachedSortOrder;
    DateTime nextRefreshDate;

    // --- What there is.
    /// None for a number that no tab has.
    const Tab* GetTabContentByIndex(int tabIndex) const;
    ShopPosition GetPurchasableItemIndexes(std::string_view identifier) const;
    ShopPosition GetPurchasableItemIndexes(PurchasableItemCategory category) const;
    /// ShopTab::none when no tab has the item.
    ShopTab GetShopTabForId(std::string_view identifier) const;
    ShopBlock* GetShopBlockWithItem(std::string_view identifier) const;
    const PurchasableItem* GetItemWithOfferPopupId(std::string_view identifier) const;
    /// An item for each identifier, empty where the shop has none.
    std::vector<PurchasableItem> GetPurchasableItemsFromIdList(const std::vector<std::string>& ids) const;

    /// The identifiers of the first tab, each once.
    std::vector<std::string> GetAllOfferShopItems(bool excludeSeasonPass) const;
    bool ThereAreOffersToShowInCarousel() const { return !GetAllOfferShopItems(true).empty(); }
    /// With `onlySoftCurrencyOnes`, without those for real money.
    std::vector<PurchasableItem> GetAllWagonShopItems(bool onlySoftCurrencyOnes) const;
    /// From tab to tab. Items may be changed.
    void ForEachItem(const std::function<void(int tabIndex, PurchasableItem& item)>& visit) const;

    // --- Changes. What the shop doesn't have isn't added.
    /// Blocks and items get the order in which they are shown.
    void Sort();
    void UpdatePurchasableItemWithMatchingId(const PurchasableItem& updatedItem);
    /// The new item may have another identifier.
    void UpdatePurchasableItemWithMatchingIdentifier(std::string_view identifier,
                                                     const PurchasableItem& updatedItem);
    void UpdatePurchasableItemWithMatchingCategory(const PurchasableItem& updatedItem);

    // --- Offers that the player has yet to see, from the lowest sort order: that of their block.
    void AddOfferPopUp(const std::string& key, int sortOrder);
    /// In that order if sorted.
    std::vector<std::string> GetOfferPopupIdentifiers(bool sort) const;
    /// The first one; empty when there is none, or when the shop doesn't have it any more.
    PurchasableItem GetNextPopupItem(bool setOfferAsSeen);
    std::vector<PurchasableItem> GetAllOfferPopupsAndSetThemSeen();
    void SetAllOfferPopupsAsSeen();

    // --- Requests. The shop is answered as such a record, purchases as a ClaimedPlayerGachaData.
    using HttpCallback = Corbeline::HttpCallback;
    using Callbacks = Corbeline::RequestCallbacks;
    static HttpC* GetFromServer(HttpCallback ok, HttpCallback fail);
    static HttpC* GetSingleTabFromServer(ShopTab shopTab, HttpCallback ok);
    /// For the game's own currencies. `ftueStep` is the tutorial's step that it completes.
    static HttpC* PurchaseItem(std::string_view identifier, const Callbacks& callbacks,
                               std::optional<int> ftueStep = {});
    /// Of items that are free once a day or cost an ad.
    HttpC* OpenDailyWagon(std::string_view identifier, const Callbacks& callbacks) const;
    /// Has the server choose other direct offers, for the price that the player was told. The answer is the
    /// whole shop.
    static HttpC* RefreshDirectShopOffers(std::string_view specialOfferId, int gemCountIndex,
                                          const Callbacks& callbacks);
    static HttpC* SetOfferToSeen(std::string_view offerId, int rotationNumber, HttpCallback ok = {});
    // For a review of the game.
    static HttpC* AcceptRequestForReviewReward(const Callbacks& callbacks);
    static HttpC* DeclineRequestForReviewReward(const Callbacks& callbacks);

  private:
    PurchasableItem* At(const ShopPosition& position) const;
    /// The identifier of the next offer. There must be one.
    std::string ChooseOfferPopup();
    void SetOfferPopupAsSeen(const std::string& key);
};

/// The shop's tabs from the first to the last, as `ShopTab` counts them. A new one is a row here, a member of
/// ShopData, and a word of `ShopTab`.
struct ShopTabRow {
    ShopData::Tab ShopData::* blocks;
    std::string_view member;  ///< the same in the content
    const char *label, *icon;
    /// Of the tab and of its button, for the analytics.
    std::string_view screenKey, screen;
    const char* button;
};
inline constexpr ShopTabRow SHOP_TABS[] = {
    {&ShopData::offerShop, "offerShop", "deals", "shop_tab_icon_offers", "SHOP_OFFERS_STATE_NAME",
     "menu_shop_offers", "offer"},
    {&ShopData::wagonShop, "wagonShop", "gachas", "shop_tab_icon_wagons", "SHOP_WAGONS_STATE_NAME",
     "menu_shop_wagons", "wagons"},
    {&ShopData::cosmeticsShop, "cosmeticsShop", "cosmetics", "shop_tab_icon_cosmetics",
     "SHOP_COSMETICS_STATE_NAME", "menu_shop_cosmetic", "cosmetics"},
    {&ShopData::resourceShop, "resourceShop", "resources", "shop_tab_icon_resources",
     "SHOP_RESOURCES_STATE_NAME", "menu_shop_resources", "resources"},
};
inline constexpr size_t SHOP_TAB_COUNT = std::size(SHOP_TABS);

/// How the shop is shown.
class ShopConfig : public DataObject {
  public:
    RECORD(ShopConfig)
    bool offerCarouselEnabled = false;
};

/// What a player has bought with real money.
class PurchaseDataObject : public DataObject {
  public:
    RECORD(PurchaseDataObject)
    int count = 0;
    double dollarValue = 0;
};

/// What the wheel of fortune gives, and what a spin costs.
class WheelOfFortuneConfig : public DataObject {
  public:
    RECORD(WheelOfFortuneConfig)
    bool featureEnabled = false;
    std::vector<int> gemConfig;  ///< the prices of one spin after the other
    int dailyAdsLimit = 0;
    int dailyFreeSpinLimit = 0;
    // In the order of the wheel.
    std::vector<std::string> wheelGachaRewards;
    std::vector<float> wheelGachaProbabilities;
};

/// What the next spin takes.
enum class WheelOfFortuneSpinButtonState { FREE, ADS, GEMS };

/// The spins of today.
class PlayerWheelOfFortune : public DataObject {
  public:
    RECORD(PlayerWheelOfFortune)
    int freeSpins = 0;
    int watchedAd = 0;
    int usedGemIndex = 0;  ///< the place of the next price
};

/// What follows from a spin.
class WheelOfFortuneResponseDataObject : public DataObject {
  public:
    RECORD(WheelOfFortuneResponseDataObject)
    Ref<PlayerWheelOfFortune> playerWheelOfFortune;
    Ref<PlayerData> player;
    std::vector<Ref<ClaimedGachaData>> claimedGachas;
    Ref<PlayerResources> resources;

    /// "free", "ad" or "gem", and how many of these there were today. The answer is such a record.
    static HttpC* Spin(std::string_view type, int count, const Corbeline::RequestCallbacks& callbacks);
};

}  // namespace Data
}  // namespace Brindlemark

/// A product that was bought on the web.
class WebShopItems : public Corbeline::DataObject {
  public:
    RECORD(WebShopItems)
    std::string sku;
    int quantity = 1;
    float price = 0;
    std::string category;
    std::vector<Ref<Brindlemark::GenericItemData>> content;  ///< of one piece
};

/// How a purchase on the web was paid.
class WebShopTransaction : public Corbeline::DataObject {
  public:
    RECORD(WebShopTransaction)
    std::string id;
    std::string date;
    std::string mode;
    std::string currency;
    float amount = 0;
    std::string status;
    std::string platform;
    std::string currency_type;
};

/// A purchase on the web that the player has yet to see in the game.
class WebShopDataObject : public Corbeline::DataObject {
  public:
    RECORD(WebShopDataObject)
    std::vector<Ref<WebShopItems>> items;
    Ref<WebShopTransaction> transaction;
    std::string playerId;
    std::string notificationShown;
};

/// Whether the lobby shows the way to the web shop.
class WebShopConfig : public Corbeline::DataObject {
  public:
    RECORD(WebShopConfig)
    bool showWebshopButton = false;
    std::string webshopLink;
};
